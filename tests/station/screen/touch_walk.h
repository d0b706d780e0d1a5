#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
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
    bool isGroup = false;  // one tap is many
};

template <class Layout>
class TTouchWalk : public TTouchedStationOf<Layout> {
public:
    using TTouchedStationOf<Layout>::TTouchedStationOf;

    void Walk(const std::vector<TTapPlace>& places, int taps) {
        constexpr uint32_t PAUSES[] = {50, 150, 300, 600, 1000};
        std::mt19937 random(7);
        std::string steps;
        size_t next = 0;
        for (int tap = 0; tap < taps; ++tap) {
            if (random() % 4 == 0) {
                isBrief = random() % 2 == 0;
                steps += isBrief ? "a brief message, " : "a message, ";
                this->GUI->ShowMessage("", "Bet limited", "", isBrief ? 200 : 1500, 0, 0, 0);
            }
            const uint32_t pause = PAUSES[random() % std::size(PAUSES)];
            Wait(pause);
            while (IsEitherRight()) Wait(this->FRAME_MS);

            if (random() % 3 != 0) next = random() % places.size();
            const TTapPlace& place = places[next];
            steps += std::to_string(pause) + " ms, " + place.name + ", ";
            const ETapEffect expected = Expected(place);
            const int before = this->Game.Bets.Count();
            const bool isSecond = IsSecondTap(place);
            const ETapEffect effect = Tap(place.point, static_cast<int>(random() % 3) * 4);
            ASSERT_EQ(static_cast<int>(effect), static_cast<int>(expected))
                << steps.substr(steps.size() - std::min<size_t>(steps.size(), 300));
            const bool hasClosed = effect == ETapEffect::ClosesMessage ||
                                   effect == ETapEffect::ClosesWindow ||
                                   effect == ETapEffect::BetsAndClosesWindow;
            sinceClosing = LONG_AGO;
            if (!isSecond && (hasClosed || MessageGoneFrom(place.point))) {
                closedAt = place.point;
                sinceClosing = 0;
                lastSeen.clear();
            }
            chosenAt = effect == ETapEffect::ChoosesChip ? &place : nullptr;
            sinceChoice = 0;

            if (place.isField && effect == ETapEffect::Bets) {
                EXPECT_EQ(this->Game.Bets.Count() - before, this->Game.Client.GetBettingChipValue())
                    << place.name;
            }
            if (this->Game.Bets.Count() != before) hasCursor = effect == ETapEffect::Bets && !place.isGroup;
            if (this->Game.Bets.Count() > 10 || random() % 4 == 0) {
                this->Game.Client.ClrBets();
                hasCursor = false;
            }
        }
    }

    // A touch that bet nothing at its time bets nothing later.
    void TouchInVain(TScreenPoint field, TScreenPoint chosenChip, TScreenPoint crown) {
        const struct {
            const char* name;
            std::function<void()> touch;
        } cases[] = {
            {"a hand that rested there when bets opened",
             [&] {
                 this->Game.Client.DenyBets();
                 this->Finger(SDL_MOUSEBUTTONDOWN, field);
                 this->Pass(1000);
                 this->Game.Client.AllowBets();
                 this->Pass(1000);
                 this->Finger(SDL_MOUSEBUTTONUP, field);
             }},
            {"a number was asked for",
             [&] {
                 Tap(crown, 0);
                 Tap(field, 0);
             }},
            {"no credit",
             [&] {
                 this->Game.GiveCredits(0, 0);
                 Tap(field, 0);
                 this->Game.GiveCredits(0, 1000);
             }},
        };
        for (const auto& one : cases) {
            one.touch();
            this->Pass(5000);
            Tap(chosenChip, 0);
            EXPECT_EQ(this->Game.Bets.Count(), 0) << one.name;
            this->Game.Client.ClrBets();
        }
        for (const TScreenPoint point : {field, chosenChip, chosenChip}) {
            const int staked = this->Game.Bets.Count();
            Tap(point, 0);
            EXPECT_GT(this->Game.Bets.Count(), staked) << "the last bet again";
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
        this->Pass(300);
        tell(1);
        EXPECT_EQ(Messages().size(), 0U) << "the player has closed it, also when it is renewed late";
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

    void Wait(uint32_t milliseconds) {
        for (uint32_t passed = 0; passed < milliseconds; passed += this->FRAME_MS) {
            this->Pass(this->FRAME_MS);
            if (isBrief) continue;
            for (const TMessageBox* message : Messages()) lastSeen[message] = platform::Ticks();
        }
        sinceClosing += milliseconds;
        sinceChoice += milliseconds;
    }
    // At the end of the time of a double tap, or of a hand on its way to a message.
    bool IsEitherRight() const {
        const auto isBetween = [](uint32_t time, uint32_t from, uint32_t to) {
            return time > from && time < to;
        };
        return isBetween(sinceClosing, 375, 525) || isBetween(sinceChoice, 375, 525) ||
               std::any_of(lastSeen.begin(), lastSeen.end(), [&](const auto& seen) {
                   return isBetween(platform::Ticks() - seen.second, 175, 275);
               });
    }
    // By itself, and so lately that the hand was on its way to it.
    bool MessageGoneFrom(TScreenPoint point) const {
        return std::any_of(lastSeen.begin(), lastSeen.end(), [&](const auto& seen) {
            const auto& [message, time] = seen;
            return !message->isVisible() && platform::Ticks() - time < 225 &&
                   message->getDimension().isPointInRect(point.x, point.y);
        });
    }

    static bool AreNear(TScreenPoint one, TScreenPoint other) {
        return std::abs(one.x - other.x) < 20 && std::abs(one.y - other.y) < 20;
    }
    bool IsSecondTap(const TTapPlace& place) const {
        return sinceClosing < 450 && AreNear(place.point, closedAt);
    }
    // On the same key, or just beside it on the table.
    bool BelongsToChoice(const TTapPlace& place) const {
        if (!chosenAt || sinceChoice >= 450) return false;
        return place.chip < 0 ? AreNear(place.point, chosenAt->point) : place.chip == chosenAt->chip;
    }

    ETapEffect Expected(const TTapPlace& place) {
        if (IsSecondTap(place) || BelongsToChoice(place) || MessageGoneFrom(place.point))
            return ETapEffect::Nothing;
        const auto [x, y] = place.point;
        const bool isWindowOpen = this->Panel->isPopUpVisible();
        for (const TMessageBox* message : Messages()) {
            if (isBrief || !message->getDimension().isPointInRect(x, y)) continue;
            EXPECT_FALSE(isWindowOpen && place.inWindow == ETapEffect::BetsAndClosesWindow)
                << "a message lies on " << place.name;
            return ETapEffect::ClosesMessage;
        }
        if (isWindowOpen) return place.inWindow;
        TGameClient& client = this->Game.Client;
        TBets& bets = this->Game.Bets;
        if (place.chip < 0 || client.GetBettingChipValue() != bets.pCurrentStake->ChipValue[place.chip])
            return place.onScreen;
        return hasCursor ? ETapEffect::Bets : ETapEffect::Nothing;
    }

    // By a finger that trembles so many pixels. A touch screen repeats its press.
    ETapEffect Tap(TScreenPoint point, int tremble) {
        const size_t messages = Messages().size();
        const bool hadWindow = this->Panel->isPopUpVisible();
        const int chip = this->Game.Client.GetBettingChipValue();
        const int bets = this->Game.Bets.Count();
        this->Finger(SDL_MOUSEBUTTONDOWN, point);
        if (tremble != 0) this->Finger(SDL_MOUSEBUTTONDOWN, {point.x + tremble, point.y});
        this->Finger(SDL_MOUSEBUTTONUP, {point.x - tremble, point.y + tremble});
        const bool hasBets = this->Game.Bets.Count() > bets;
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
    const TTapPlace* chosenAt = nullptr;  // by the last tap
    uint32_t sinceChoice = 0;
    bool hasCursor = false;  // the last bet was one chip
    bool isBrief = false;    // the last message: nobody can mean it
    std::map<const TMessageBox*, uint32_t> lastSeen;
};
