#pragma once

#include <cstdint>

#include "station/gui/widgets/style_label.h"

// A number that rolls towards its new value like an odometer. One task moves all of them.
class TStyleOdoValueLabel : public TStyleLabel {
public:
    TStyleOdoValueLabel(const std::string& caption, int x, int y, int width, int height,
                        const gcn::Color& color);
    ~TStyleOdoValueLabel() override;

    // Shown as value / divisor. Without continueFromShown the roll starts at the last target.
    virtual void setValue(int64_t value, int8_t divisor, bool continueFromShown);
    virtual int64_t getValue() const { return targetValue; }
    int64_t getShownValue() const { return shownValue; }
    virtual void setOdoConfig(int taskInterval, uint16_t fixedStep, bool rollUp, bool rollDown);
    // From now on, for so many ms, values roll although rolling is off; or jump although it is on.
    virtual void setOdoConfigWithExpireEnable(uint32_t upPeriod, uint32_t downPeriod);
    virtual void setOdoConfigWithExpireDisable(uint32_t upPeriod, uint32_t downPeriod);

    // For a stored picture of the screen.
    static void drawOdoLabelsWithFinalValuesOnNextDraw();

    void draw(gcn::Graphics* graphics) override;

    std::string prefix;
    std::string suffix;
    uint32_t fixedStep = 1;      // 0: a tenth of the way
    bool unroundedStep = false;  // else such a step is a multiple of the divisor
    int16_t decimals = 1;
    gcn::Widget* companion = nullptr;  // takes the same colours
    gcn::Color normalColor;
    gcn::Color risingColor{0x30CF3B};
    gcn::Color fallingColor{0xD92027};

    static int mAnimateTaskDelayForNextChange;
    static bool mIsAnimating;

private:
    struct Direction {
        bool roll = true;
        uint32_t period = 0;
        uint32_t enableStart = 0;
        uint32_t disableStart = 0;
    };

    static void AnimateTask();
    bool Animate();
    bool IsRolling(Direction& direction);
    void SetColor(const gcn::Color& color);

    bool showFinalOnNextDraw = false;
    int64_t shownValue = 0;
    int64_t targetValue = 0;
    int8_t divisor = 1;
    int64_t step = 1;
    Direction up;
    Direction down;
    bool hasValue = false;
};
