#pragma once

#include "station/gui/widgets/style_container.h"
#include "station/gui/widgets/style_label.h"

// A text field for one value of a configuration file on the master.
class TFileParamEdit : public TWidget<gcn::TextField>, public gcn::FocusListener {
public:
    enum TParseMode {
        KEY_VALUE = 0,   // KEY=value
        KEY_QUOTED = 1,  // KEY="value"
        WHOLE_FILE = 2,
    };

    static constexpr size_t LONGEST_VALUE = 1000;  // the master cuts its answers at 1024 bytes

    TFileParamEdit(TStyleContainer* parent, int x, int y, int width, int height, const std::string& file,
                   const std::string& key, int mode, const std::string& caption);

    void SetParseField(const std::string& field) { parseField = field; }
    void SetPrependString(const std::string& text) { prependText = text; }

    bool Reload();       // false when the master didn't answer
    void LeaveUnread();  // as if it hadn't answered
    bool IsKnown() const { return known; }
    const std::string& StoredText() const { return loadedText; }
    static constexpr int NOT_TOLD = -2;  // the master's answer comes late, or never
    // 0 stored; 1 nothing to do; -1 not stored, or NOT_TOLD, and the field stays marked as changed
    int Save();
    bool isModified() const { return getText() != loadedText; }
    virtual void BeforeSave(gcn::TextField*) {}

    void setVisible(bool visible) override;
    void draw(gcn::Graphics* graphics) override;
    void keyPressed(gcn::KeyEvent& event) override;
    void focusGained(const gcn::Event& event) override;
    void focusLost(const gcn::Event& event) override;

    std::string mask;  // "*" for a password

private:
    std::string ReadScript() const;
    std::string WriteScript() const;

    TStyleLabel* const captionLabel;  // the parent's
    const std::string file;
    const std::string key;
    const int mode;
    std::string loadedText;
    std::string parseField = "2";
    std::string prependText;
    bool known = false;  // what the file holds; nothing is stored over an unknown value
};
