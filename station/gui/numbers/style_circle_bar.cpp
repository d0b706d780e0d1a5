#include "station/gui/numbers/style_circle_bar.h"

#include <SDL_gfxPrimitives.h>
#include <SDL_rotozoom.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "station/gui/numbers/roulette_numbers.h"

namespace {

constexpr int SCALE = 2;  // painted larger and shrunk, for smooth edges

struct TSpikeColor {
    Uint8 red, green, blue;
};

TSpikeColor SpikeColor(int number) {
    switch (NumberColor(number)) {
        case TNumberColor::Red:
            return {200, 0, 0};
        case TNumberColor::Green:
            return {0, 200, 0};
        default:
            return {200, 200, 200};
    }
}

void MakeHalfTransparent(SDL_Surface* surface) {
    auto* pixel = static_cast<Uint32*>(surface->pixels);
    for (int i = 0; i < surface->h * surface->pitch / 4; ++i)
        pixel[i] = (pixel[i] & ~0xFFu) | (pixel[i] & 0xFF) / 2;
}

}  // namespace

TStyleCircleBar::TStyleCircleBar(gcn::Container* parent, int x, int y, int width, int height, int doubleZero,
                                 gcn::Font*)
    : TStyleContainer(parent, x, y, width, height),
      numbersCount(NumbersOnWheel(doubleZero != 0)),
      doubleZero(doubleZero) {
    setPosition(x, y);
    setTabInEnabled(false);
}

void TStyleCircleBar::addNumber(int number) {
    if (number < 0 || number >= numbersCount) return;
    if (!results.empty() && static_cast<int>(results.size()) >= memorySize) results.erase(results.begin());
    results.push_back(number);
    picture = nullptr;
}

void TStyleCircleBar::clearNumbers() {
    results.clear();
    picture = nullptr;
}

void TStyleCircleBar::SetNumbersCount(int count) {
    numbersCount = count;
    picture = nullptr;
}

int TStyleCircleBar::numToColor(int number) {
    return static_cast<int>(NumberColor(number));
}

int TStyleCircleBar::GetWinNumber(int start, int position) const {
    return NumberOnWheel(doubleZero != 0, position - start);
}

int TStyleCircleBar::GetWinNumberOffset(int number) const {
    for (int position = 0; position < 38; ++position)
        if (GetWinNumber(0, position) == number) return position;
    return -1;
}

std::vector<double> TStyleCircleBar::Shares() const {
    std::vector<double> shares(static_cast<size_t>(std::max(38, numbersCount)), 0);
    for (const int number : results) ++shares.at(static_cast<size_t>(number));
    const double most = *std::max_element(shares.begin(), shares.end());
    if (most > 0)
        for (double& share : shares) share /= most;
    return shares;
}

double TStyleCircleBar::getNumberPercentange(int number) const {
    const std::vector<double> shares = Shares();
    return number < 0 || number >= static_cast<int>(shares.size()) ? 0 : shares[static_cast<size_t>(number)];
}

SDL_Surface* TStyleCircleBar::Paint() const {
    SDL_Surface* large =
        SDL_CreateRGBSurface(SDL_SWSURFACE | SDL_SRCALPHA, SCALE * getWidth(), SCALE * getHeight(), 32,
                             0xFF000000, 0x00FF0000, 0x0000FF00, 0x000000FF);
    if (!large) return nullptr;
    const double centerX = getWidth();
    const double centerY = getHeight();
    const double radius = std::min(centerX, centerY);
    const double outer = 0.9 * radius;
    const double inner = 0.2 * radius;
    const double step = 2 * M_PI / numbersCount;
    const double half = step / 2;
    const double base = half + M_PI / 2;  // the first sector points up

    const std::vector<double> shares = Shares();
    const auto eachSpike = [&](auto paint) {
        for (int sector = 0; sector < numbersCount; ++sector) {
            const int number = NumberClockwiseFromZero(doubleZero != 0, sector);
            const double length = inner + shares[static_cast<size_t>(number)] * (outer - inner);
            const double left = sector * step - base;
            const std::pair<double, double> corners[] = {
                {0, 0}, {length, left}, {1.1 * length, left + half}, {length, left + step}};
            Sint16 xs[4], ys[4];
            for (int i = 0; i < 4; ++i) {
                xs[i] = static_cast<Sint16>(centerX + corners[i].first * std::cos(corners[i].second));
                ys[i] = static_cast<Sint16>(centerY + corners[i].first * std::sin(corners[i].second));
            }
            paint(xs, ys, SpikeColor(number));
        }
    };
    eachSpike([large](const Sint16* xs, const Sint16* ys, TSpikeColor color) {
        filledPolygonRGBA(large, xs, ys, 4, color.red, color.green, color.blue, 255);
    });
    MakeHalfTransparent(large);
    eachSpike([large](const Sint16* xs, const Sint16* ys, TSpikeColor) {
        aapolygonRGBA(large, xs, ys, 4, 0, 0, 0, 255);
    });
    SDL_Surface* small = zoomSurface(large, 1.0 / SCALE, 1.0 / SCALE, SMOOTHING_ON);
    SDL_FreeSurface(large);
    EncodeByRuns(small);
    return small;
}

void TStyleCircleBar::draw(gcn::Graphics* graphics) {
    if (!picture || picture->getWidth() != getWidth() || picture->getHeight() != getHeight())
        picture = MakePicture(Paint());
    if (picture) graphics->drawImage(picture.get(), drawAtOrigin ? 0 : getX(), drawAtOrigin ? 0 : getY());
}
