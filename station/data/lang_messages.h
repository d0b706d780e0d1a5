#pragma once

#include <list>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>

#include "framework/app_module.h"

namespace gcn {
class Image;
}

class TGameDBSrv;

constexpr int DEFAULT_LANGUAGE = 11;    // has every text; other languages fall back to it
constexpr int PARAMETER_LANGUAGE = 14;  // in which most modules describe the parameters that they add
constexpr int CURRENT_LANGUAGE = -1;

// One language and its texts.
class TLangDescriptor {
public:
    TLangDescriptor(int id, std::string caption) : ID(id), Caption(std::move(caption)) {}

    // Of several texts with one id the first counts.
    int AddLangMessage(int id, int subId, const std::string& text);
    std::string GetMessage(int id) const;  // "?" when missing
    // In the default language a missing text is stored for good, in memory and in the database.
    std::string GetMessage2(int id, const std::string& defaultText, TGameDBSrv* database);

    const int ID;
    const std::string Caption;

private:
    std::unordered_map<int, std::string> messages;
};

// Every text that players and operators see, by message id. Module "LangMessages1".
class TLangMessages : public brix2::TAppModule {
public:
    TLangMessages();
    ~TLangMessages() override;

    int Load(void* data) override;
    int Unload() override { return 0; }

    int LoadLangDescriptions();
    int LoadLangMessages();
    int AddDescriptor(int id, const std::string& caption);
    TLangDescriptor* GetDescriptor(int id);
    std::string GetLangCaption(int id);

    // The language's text, else the default language's, else "?" or the given default.
    std::string GetMessage(int id, int language = CURRENT_LANGUAGE);
    std::string GetMessage2(int id, const std::string& defaultText, int language = CURRENT_LANGUAGE);
    // The text drawn as a picture; null when there is none. Stays ours.
    gcn::Image* GetImgMessage(int id, int language = CURRENT_LANGUAGE);

    int NextLanguage();    // raises "LanguageChanged"
    void BackToDefault();  // that of "DEF_LANGUAGE", for the next player; raises it too when this is another
    int GetNextLangID();

    int CurrentLangID = -1;

private:
    int InList(int id);
    int Chosen(int language);
    std::list<TLangDescriptor>::iterator NextInList();

    TGameDBSrv* pDBSrv = nullptr;
    int firstLanguage = -1;
    std::list<TLangDescriptor> languages;  // in the database's order
    std::map<std::pair<int, int>, std::unique_ptr<gcn::Image>> images;
};
