#pragma once

#include <array>
#include <bitset>
#include <vector>

#include "station/game/bets/bet_cells.h"
#include "station/gui/widgets/style_container.h"
#include "station/screen/trimmed_picture.h"

class TBets;
class TStyleLightsButton;

// One lamp to each pocket of the wheel, in its order. A lamp is lit while a bet covers its number, and a
// running light circles until it is told where to stop.
class TStyleLights : public TStyleContainer {
public:
    enum EKind { IDLE, COVERED, RUNNING, KINDS };
    using TMarks = std::bitset<NUMBERS>;  // by lamp

    TStyleLights(gcn::Container* parent, int x, int y, int width, int height);

    // A picture of the whole widget in which only that lamp is to be seen.
    void SetImage(int light, int kind, const TPicture& image);
    // It can't be seen, and only takes touches.
    TStyleLightsButton* AddLightButton(const std::string& id, const std::string& caption, int x, int y,
                                       int width, int height);

    int LightCount() const { return static_cast<int>(lights.size()); }
    int LightOf(int number) const;  // -1: the wheel has no such number
    EKind KindOf(int light) const;

    void logic() override;
    void draw(gcn::Graphics* graphics) override;

    bool Running = false;
    int TargetNumber = -1;  // on which the running light stops, and stays
    TMarks ButtonMark;      // of the button that is pressed

private:
    struct TNumberLight {
        int number;
        std::array<TTrimmedPicture, KINDS> images;
    };

    void ProcessStateRun();
    void Check();

    TBets* const pBets;
    std::vector<TNumberLight> lights;  // none without the bets
    TMarks covered;
    TMarks runMark;
    size_t runPosition = 0;
};
