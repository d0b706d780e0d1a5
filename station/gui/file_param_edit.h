#pragma once

#include "station/gui/style_container.h"
#include "station/gui/style_label.h"

// A text field for one value of a configuration file on the master.
class TFileParamEdit : public TWidget<gcn::TextField>, public gcn::FocusListener {
public:
    enum TParseMode {
        KeyValue = 0,   // KEY=value
        KeyQuoted = 1,  // KEY="value"
        WholeFile = 2,
    };

    TFileParamEdit(TStyleContainer* parent, int x, int y, int width, int height, const std::string& file,
                   const std::string& key, int mode, const std::string& caption);

    void SetParseField(const std::string& field) { parseField = field; }
    void SetPrependString(const std::string& text) { prependText = text; }

    void Reload();
    int Save();  // 1: nothing to do; 0: stored; -1: not stored, and the field stays marked
    bool isModified() const { return getText() != loadedText; }
    virtual void BeforeSave(gcn::TextField*) {}

    void setVisible(bool visible) override;
    void draw(gcn::Graphics* graphics) override;
    void focusGained(const gcn::Event& event) override;
    void focusLost(const gcn::Event& event) override;

    std::string mask;  // "*" for a password

private:
    TStyleLabel* captionLabel;  // the parent's
    const int mode;
    const std::string file;
    const std::string key;
    std::string loadedText;
    std::string parseField = "2";
    std::string prependText;
    bool unread = true;  // what the file holds isn't known: nothing is stored over it
};
