#pragma once

#include <cstdint>
#include <vector>

#include "station/gui/style_button2.h"
#include "station/gui/style_container.h"

class TDBParam;

// One value out of a fixed list, stepped by two buttons. Usually bound to a parameter, which each step
// changes and the panel stores.
class TParamSlideValue : public TStyleContainer {
public:
    TParamSlideValue(gcn::Container* parent, int x, int y, int width, int height, TDBParam* param,
                     bool vertical, bool textMode);

    // Adding makes the first entry current and leaves the parameter as it is.
    void AddValue(const std::string& caption, const std::string& value, int64_t number);
    // In text mode the text counts, else the number. A value that isn't offered is added and marked.
    int SetValue(const std::string& value, int64_t number);
    void NextValue();
    void PrevValue();
    int64_t GetintValue() const;
    std::string GetstrValue() const;
    int Count() const { return static_cast<int>(entries.size()); }
    int getValueDB();  // shows the parameter, which stays as it is

    void setVisible(bool visible) override;
    void action(const std::string& eventId, gcn::Widget* widget) override;
    void draw(gcn::Graphics* graphics) override;

    // Shown and hidden with the selector; the panel's.
    gcn::Widget* captionLabel = nullptr;
    gcn::Widget* captionLabel2 = nullptr;

private:
    struct TValueDescriptor {
        std::string caption;
        std::string value;
        int64_t number;
    };

    bool Select(const std::string& value, int64_t number);
    void Step(int direction);
    void WriteToParam();
    void DrawHorizontal(gcn::Graphics* graphics);
    void DrawVertical(gcn::Graphics* graphics);

    TDBParam* const param;
    const bool textMode;
    const bool vertical;
    std::vector<TValueDescriptor> entries;
    size_t current = 0;
    bool unset = false;  // the parameter has no value yet: none of the entries is current
};
