#pragma once

#include <string>

#include "station/gui/drawing/screen_area.h"
#include "station/gui/numbers/style_circle_bar.h"
#include "station/gui/numbers/style_number_block.h"
#include "station/gui/panels/panel_base.h"

// The player's statistics: how often each number came, the last numbers, and the hot and cold ones.
class TStatisticsFrame : public TPanelBase {
public:
    static constexpr int HOT_OR_COLD = 11;

    // `prefix` stands before the name of the background's file, `memory` is the number of games that the
    // circle counts. It starts hidden.
    TStatisticsFrame(gcn::Container* parent, const std::string& prefix, int x, int y, int width, int height,
                     int memory);

    void TogleVisible();
    void show();
    void hide();
    void action(const std::string& eventId, gcn::Widget* widget) override;  // of its close button

    void addNumber(int number);
    void addHotNumber(int number) { hot->AddNumber(number); }
    void addColdNumber(int number) { cold->AddNumber(number); }

private:
    TStyleLabel* AddHeading(const TScreenArea& area);
    void CaptionHeadings();

    TStyleLabel* historyHeading;
    TStyleLabel* hotHeading;
    TStyleLabel* coldHeading;
    TStyleCircleBar* circle;
    TStyleNumberBlock* history;
    TStyleNumberBlock* hot;
    TStyleNumberBlock* cold;
};
