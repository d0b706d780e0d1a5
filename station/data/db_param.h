#pragma once

#include <string>
#include <vector>

class TDBPilot;

enum class TRefreshKind { Refresh = 0, Modified = 1 };

// Which of a parameter's two values its editor changes.
enum TValueKind : int { NUMBER_ONLY = 0, TEXT_ONLY = 1, NUMBER_AND_TEXT = 3 };

// One parameter of the wheel's database, as the widgets of the setup panels edit it: what is stored, and what
// shall be stored. Without a name it lives in memory only.
class TDBParam {
public:
    using Callback = int (*)(void* data, void* param);

    TDBParam(std::string name, TDBPilot* pilot) : Name(std::move(name)), Pilot(pilot) {}

    // Reads for the first address ever given, then runs the refresh actions. A missing parameter reads as "".
    int Read(const std::string& address, int langId);
    // Stores what was edited and raises "DBParameterChanged"; after -1 it is still modified.
    int Write();
    int Delete(const std::string& address);
    int Modified() const;
    // The last read broke off: whether there is such a parameter isn't known.
    bool HasReadFailed() const { return readFailed; }

    // Shows a value as if it had been read, so that it is no change.
    void ShowAsStored(const std::string& text);
    int setNumValue(const std::string& text);
    int setStringValue(const std::string& text);

    int AddRefeshAction(Callback callback, void* data);
    int AddModifiedAction(Callback callback, void* data);
    int RollActions(TRefreshKind kind);
    int ClearActions();
    void RemoveActions(void* data);  // for a widget that ends before the parameter does
    int SetReadOnly(int flag);

    std::string Address;
    std::string Name;
    std::string Caption;
    std::string Description;
    std::string StrValue;  // as stored
    std::string NewStrValue;
    std::string NumValue;  // as stored, in plain digits
    std::string NewNumValue;
    int LangID = 0;
    int ReadResult = -1;  // below 0: there was no such parameter
    int ReadOnly = 0;
    TDBPilot* Pilot;
    int ValueKind = NUMBER_AND_TEXT;
    int forceModified = 0;  // to be written although no value was edited

private:
    struct TRefreshAction {
        Callback callback;
        void* data;
        TRefreshKind kind;
    };

    int AddAction(Callback callback, void* data, TRefreshKind kind);
    void TakeOver();

    std::vector<TRefreshAction> actions;
    bool readFailed = false;
};
