#pragma once

#include <gtest/gtest.h>

#include <random>

#include "station/data/gui_message_data.h"
#include "tests/station/screen/touched_station.h"

// Long sequences of taps by fast and slow players, with a rule that knows what each tap must do.

enum class ETapEffect {
    Nothing,
    Bets,
    ChoosesChip,
    OpensWindow,
    ClosesWindow,
    BetsAndClosesWindow,
    ClosesMessage
};

struct TTapPlace {
    const char* name;
    TScreenPoint point;
    ETapEffect onScreen;  // when neither a window nor a message is open
    ETapEffect inWindow;
    int chip = -1;
    bool isField = false;  // one tap is one chip
};

template <class Layout>
class TTouchWalk : public TTouchedStationOf<Layout> {
public:
    using TTouchedStationOf<Layout>::TTouchedStationOf;

    void Walk(const std::vector<TTapPlace>& places, int taps) {
        constexpr uint32_t PAUSES[] = {50, 150, 300, 600, 1000};
        std::mt19937 random(7);
        std::string steps;
        for (int tap = 0; tap < taps; ++tap) {
            if (random() % 4 == 0) {
                steps += "a message, ";
                this->GUI->ShowMessage("", "Wrong bet type", "", 1500, 0, 0, 0);
            }
            uint32_t pause = PAUSES[random() % std::size(PAUSES)];
            // At the end of the time of a double tap either is right.
            if (sinceClosing + pause > 375 && sinceClosing + pause < 525) pause += 200;
            this->Pass(pause);
            sinceClosing += pause;

            const TTapPlace& place = places[random() % places.size()];
            steps += std::to_string(pause) + " ms, " + place.name + ", ";
            const ETapEffect expected = Expected(place);
            const ETapEffect effect = Tap(place.point, static_cast<int>(random() % 3) * 4);
            ASSERT_EQ(static_cast<int>(effect), static_cast<int>(expected))
                << steps.substr(steps.size() - std::min<size_t>(steps.size(), 300));
            if (effect == ETapEffect::ClosesMessage || effect == ETapEffect::ClosesWindow ||
                effect == ETapEffect::BetsAndClosesWindow) {
                closedAt = place.point;
                sinceClosing = 0;
            } else if (!IsSecondTap(place)) {
                sinceClosing = LONG_AGO;
            }
            if (place.isField && effect == ETapEffect::Bets) {
                EXPECT_EQ(this->Game.Bets.Count(), this->Game.Client.GetBettingChipValue()) << place.name;
            }
            this->Game.Client.ClrBets();
        }
    }

    std::vector<TMessageBox*> Messages() const {
        std::vector<TMessageBox*> shown;
        for (gcn::Widget* widget : dynamic_cast<TStyleContainer&>(*this->Panel->getParent()).Children())
            if (auto* message = dynamic_cast<TMessageBox*>(widget); message && message->isVisible())
                shown.push_back(message);
        return shown;
    }

    // A trouble of the printer is told every second.
    void LeavePrinterWithoutPaper(TScreenPoint underMessage) {
        TGUIMessageData trouble;
        trouble.set("OUT OF PAPER", 1100);
        const auto tell = [&](int seconds) {
            for (int second = 0; second < seconds; ++second) {
                brix2::pApp->GenerateAction("ShowTicketMessage", reinterpret_cast<intptr_t>(&trouble));
                this->Pass(1000);
            }
        };
        tell(1);
        EXPECT_EQ(Messages().size(), 1U);
        Tap(underMessage, 0);
        EXPECT_EQ(this->Game.Bets.Count(), 0);
        tell(5);
        EXPECT_EQ(Messages().size(), 0U) << "the player has closed it";
        trouble.set("PRINTER IS OFF", 1100);
        tell(1);
        EXPECT_EQ(Messages().size(), 1U) << "another one";
        tell(5);
        EXPECT_EQ(Messages().size(), 0U);
        EXPECT_TRUE(ShowsText("PRINTER IS OFF")) << "it stays beside the game's status";
        Tap(underMessage, 0);
        EXPECT_GT(this->Game.Bets.Count(), 0);
        this->Pass(2000);
        EXPECT_FALSE(ShowsText("PRINTER IS OFF"));
    }

private:
    bool ShowsText(const std::string& part) const {
        for (const gcn::Widget* widget : this->Panel->Children())
            if (const auto* label = dynamic_cast<const TStyleLabel*>(widget))
                if (label->getCaption().find(part) != std::string::npos) return true;
        return false;
    }

    static constexpr uint32_t LONG_AGO = 1000000;

    bool IsSecondTap(const TTapPlace& place) const {
        const auto isNear = [](int one, int other) { return std::abs(one - other) < 20; };
        return sinceClosing < 450 && isNear(place.point.x, closedAt.x) && isNear(place.point.y, closedAt.y);
    }

    ETapEffect Expected(const TTapPlace& place) {
        if (IsSecondTap(place)) return ETapEffect::Nothing;
        const auto [x, y] = place.point;
        const bool isWindowOpen = this->Panel->isPopUpVisible();
        for (const TMessageBox* message : Messages()) {
            if (!message->getDimension().isPointInRect(x, y)) continue;
            EXPECT_FALSE(isWindowOpen && place.inWindow == ETapEffect::BetsAndClosesWindow)
                << "a message lies on " << place.name;
            return ETapEffect::ClosesMessage;
        }
        if (isWindowOpen) return place.inWindow;
        TGameClient& client = this->Game.Client;
        TBets& bets = this->Game.Bets;
        if (place.chip < 0 || client.GetBettingChipValue() != bets.pCurrentStake->ChipValue[place.chip])
            return place.onScreen;
        const bool hasCursor = bets.checkBet(client.GetCurrentBetX(), client.GetCurrentBetY()) == 0;
        return hasCursor ? ETapEffect::Bets : ETapEffect::Nothing;
    }

    // By a finger that trembles so many pixels. A touch screen repeats its press.
    ETapEffect Tap(TScreenPoint point, int tremble) {
        const size_t messages = Messages().size();
        const bool hadWindow = this->Panel->isPopUpVisible();
        const int chip = this->Game.Client.GetBettingChipValue();
        this->Finger(SDL_MOUSEBUTTONDOWN, point);
        if (tremble != 0) this->Finger(SDL_MOUSEBUTTONDOWN, {point.x + tremble, point.y});
        this->Finger(SDL_MOUSEBUTTONUP, {point.x - tremble, point.y + tremble});
        const bool hasBets = this->Game.Bets.Count() != 0;
        if (Messages().size() < messages) return ETapEffect::ClosesMessage;
        if (hadWindow && !this->Panel->isPopUpVisible())
            return hasBets ? ETapEffect::BetsAndClosesWindow : ETapEffect::ClosesWindow;
        if (!hadWindow && this->Panel->isPopUpVisible()) return ETapEffect::OpensWindow;
        if (hasBets) return ETapEffect::Bets;
        return chip != this->Game.Client.GetBettingChipValue() ? ETapEffect::ChoosesChip
                                                               : ETapEffect::Nothing;
    }

    TScreenPoint closedAt{};
    uint32_t sinceClosing = LONG_AGO;
};
