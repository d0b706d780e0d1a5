#pragma once

#include <vector>

#include "station/gui/widgets/style_container.h"

// How often each number came, as spikes in the order of the wheel.
class TStyleCircleBar : public TStyleContainer {
public:
    TStyleCircleBar(gcn::Container* parent, int x, int y, int width, int height, int doubleZero,
                    gcn::Font* font = nullptr);

    void addNumber(int number);
    void clearNumbers();
    void SetMemorySize(int size) { memorySize = size; }
    void SetNumbersCount(int count);

    static int numToColor(int number);  // 3 green, 1 red, 0 black, -1 no number
    int GetWinNumber(int start, int position) const;
    int GetWinNumberOffset(int number) const;       // -1 for a number that isn't on the wheel
    double getNumberPercentange(int number) const;  // of the most frequent one, 0 to 1

    void draw(gcn::Graphics* graphics) override;

    bool drawAtOrigin = false;

private:
    std::vector<double> Shares() const;
    SDL_Surface* Paint() const;

    int numbersCount;
    int memorySize = 100;
    std::vector<int> results;  // oldest first
    const int doubleZero;
    TPicture picture;  // of the results; null: to be painted
};
