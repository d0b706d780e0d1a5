#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "station/gui/widgets/style_button2.h"
#include "station/gui/widgets/style_container.h"

class TDBParam;

// One value out of a fixed list, stepped by two buttons. Usually bound to a parameter, which each step
// changes and the panel stores.
class TParamSlideValue : public TStyleContainer {
public:
    // In text mode the entries' texts are the values, else their numbers.
    TParamSlideValue(gcn::Container* parent, int x, int y, int width, int height,
                     std::shared_ptr<TDBParam> param, bool vertical, bool textMode);
    ~TParamSlideValue() override;

    // Adding makes the first entry current and leaves the parameter as it is.
    void AddValue(const std::string& caption, const std::string& value, int64_t number);
    int SetValue(const std::string& value, int64_t number);  // one that isn't offered is added and marked
    bool Offers(const std::string& value) const;
    void ClearValues();
    void NextValue();
    void PrevValue();
    // Steps forward (1) or back (-1) to the first entry whose number fits; without one it stays as it is.
    void StepUntil(int direction, const std::function<bool(int64_t number)>& fits);
    bool IsBlank() const { return !Current(); }  // as when its parameter has no row
    int64_t GetintValue() const;
    std::string GetstrValue() const;
    int Count() const { return static_cast<int>(entries.size()); }
    int getValueDB();                           // shows the parameter, which stays as it is
    TDBParam& Param() const { return *param; }  // only of one that is bound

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
    static constexpr int UNSET = -1;  // there are no entries, or the parameter has no value yet

    void Select(const std::string& value, int64_t number);
    void WriteToParam();
    const TValueDescriptor* Current() const;
    void AddStepButton(const char* caption, const char* eventId, gcn::Rectangle place, int captionOffsetY);
    void DrawHorizontal(gcn::Graphics* graphics, const gcn::Color& focusColor);
    void DrawVertical(gcn::Graphics* graphics, const gcn::Color& focusColor);

    const std::shared_ptr<TDBParam> param;
    const bool vertical;
    const bool textMode;
    std::vector<TValueDescriptor> entries;
    int current = UNSET;
};
