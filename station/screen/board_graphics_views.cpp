// What the board shows in the course of a game: the view, possible wins, and the result.

#include <algorithm>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/game/bets/bet_cells.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/screen/board_graphics_object.h"
#include "station/screen/outside_bets.h"

namespace {

// Bits of TBets::IsNumberCovered: what only one of the views can show as a chip
constexpr int COVERED_BY_NUMBER = 0x0002;
constexpr int COVERED_BY_NEIGHBOURS = 0x1000;

constexpr int WIN_ON_CHIP = 1;
constexpr int WIN_ON_NUMBER = 2;

constexpr int FADE_STEP = 7;

// Large amounts leave no room for the currency.
std::string MoneyText(double amount, const std::string& currency) {
    return MyUtils::currency2string(amount) + (amount < 1000 ? " " : "") + (amount < 10000 ? currency : "");
}

}  // namespace

std::string TBoardGraphicsObject::WinText(int credits) const {
    return captionsInCurrency ? MoneyText(pGameClient->CreditToMoney(credits), currency)
                              : MyUtils::itos(pGameClient->CreditToVirtualCredit(credits));
}

std::string TBoardGraphicsObject::PossibleWinText(int number) const {
    const int credits = pGameClient->GetPossibleWinCredits(number);
    return WinText(captionsInCurrency ? pGameClient->RoundCreditsForPayout(credits) : credits);
}

void TBoardGraphicsObject::clearButtons() {
    ForEachButton([](TBoardButton& button) {
        button.setNotWon();
        button.setNotHigh();
    });
}

// Bets that a view has no place for are shown as what they would win.
void TBoardGraphicsObject::ShowIncompatibleBetsAsWinsOnNumbers() {
    possibleWinsTask->Disable();
    if (wonNumber) return ShowWinOnNumber();
    MarkBetsWithoutChip();
}

void TBoardGraphicsObject::MarkBetsWithoutChip() {
    for (int number = 0; number < NUMBERS; ++number) {
        const int covered = pBets->IsNumberCovered(number);
        const std::string win = covered & ~COVERED_BY_NUMBER ? PossibleWinText(number) : "";
        if (const auto& button = Table.Buttons[number])
            button->SetButtonCaption(covered & COVERED_BY_NEIGHBOURS ? win : "");
        if (const auto& button = Track.Buttons[number])
            button->SetButtonCaption(covered & ~(COVERED_BY_NUMBER | COVERED_BY_NEIGHBOURS) ? win : "");
    }
}

void TBoardGraphicsObject::showPossibleWinsOnButtons(unsigned int milliseconds) {
    for (int number = 0; number < NUMBERS; ++number) {
        if (pGameClient->GetPossibleWinCredits(number) == 0) continue;
        for (const TView* view : {&Table, &Track})
            if (const auto& button = view->Buttons[number]) button->SetButtonCaption(PossibleWinText(number));
    }
    possibleWinsTask->Interval = milliseconds;
    possibleWinsTask->Enable();
}

void TBoardGraphicsObject::hidePossibleWinsOnButtons() {
    ForEachButton([](TBoardButton& button) { button.SetButtonCaption(""); });
    ShowIncompatibleBetsAsWinsOnNumbers();
}

// After the result only the won amount is true.
void TBoardGraphicsObject::togglePossibleWinsOnButtons(const std::string&, intptr_t milliseconds, intptr_t) {
    if (wonNumber) return;
    if (possibleWinsTask->Enabled) {
        hidePossibleWinsOnButtons();
    } else {
        showPossibleWinsOnButtons(static_cast<unsigned>(milliseconds));
    }
}

// After the result it would bring the lost chips back, and the next game waits until they are gone.
void TBoardGraphicsObject::toggleChipsTransparent(const std::string&, intptr_t milliseconds, intptr_t) {
    if (wonNumber) return;
    if (opaqueTask->Enabled) {
        setChipsOpaque();
    } else {
        setChipsTransparent(static_cast<unsigned>(milliseconds));
    }
}

void TBoardGraphicsObject::ToggleTrackVisibility(const std::string&, intptr_t wanted, intptr_t) {
    const int fits = pGameClient->CheckBetsBoardCompatibility();
    bool toTrack = wanted == WANTED_TRACK;
    if (wanted == WANTED_OTHER) toTrack = !trackShown;
    if (wanted == WANTED_FITTING) {
        const int needed = trackShown ? FITS_TABLE : FITS_TRACK;
        if (fits != needed) return;
        toTrack = !trackShown;
    }
    if (fits & (toTrack ? FITS_TRACK : FITS_TABLE)) ShowView(toTrack);
}

void TBoardGraphicsObject::ShowView(bool track) {
    trackShown = track;
    pApplication->GenerateAction(Action::OnTableTrackToggle, track ? SHOWN_TRACK : SHOWN_TABLE);
    const int x = pGameClient->GetCurrentBetX();
    const int y = pGameClient->GetCurrentBetY();
    const bool hasCell = TBetCells::IsOnGrid(x, y) && y < TABLE_ROWS && Shown().Spots[x][y];
    pGameClient->SetCurrentBet(hasCell ? x : -1, hasCell ? y : -1);
    ShowIncompatibleBetsAsWinsOnNumbers();
}

void TBoardGraphicsObject::OnBetsClose() {
    const int fits = pGameClient->CheckBetsBoardCompatibility();
    if (fits == 0) {
        pApplication->WriteLog(brix2::LT_WARNING, pGameClient->RegGameId,
                               "Current bet position is not compatible with board nor track.");
    } else {
        ToggleTrackVisibility("", WANTED_FITTING, 0);
    }
    ForEachSpot([this](THotSpot& spot, int x, int y) {
        spot.setButtonsNormal();
        const TChipText chip = ChipText(std::max(0, pBets->getBet(x, y)));
        spot.drawNormal(chip.value, chip.text);
    });
}

// A won chip may show what it won.
int TBoardGraphicsObject::ShownCredits(const THotSpot& spot, int x, int y) const {
    const bool showsWin = spot.GetLook() == TChipLook::Won && (winDisplay & WIN_ON_CHIP);
    return showsWin ? pBets->getWin(x, y) : pBets->getBet(x, y);
}

void TBoardGraphicsObject::AfterCalculateWins(const std::string&, intptr_t winner, intptr_t) {
    if (winner < 0 || winner >= NUMBERS) return;
    const int number = static_cast<int>(winner);
    wonNumber = number;
    setChipsOpaque();
    setButtonState(static_cast<EBoardButtons>(number), BUTTON_SET_WON);
    for (const TOutsideBet& bet : OUTSIDE_BETS)
        if (BetCells(doubleZero).Numbers(bet.x, bet.y) >> number & 1)
            setButtonState(bet.button, BUTTON_SET_WON);

    fadeTask->ExecutionCounter = 0;
    fadeTask->Enable();
    for (int x = 0; x < BET_COLUMNS; ++x) {
        for (int y = 0; y < BET_ROWS; ++y) {
            const int win = pBets->getWin(x, y);
            const int bet = pBets->getBet(x, y);
            if (win < 1) {
                drawLost(x, y, bet);
            } else {
                drawWon(x, y, winDisplay & WIN_ON_CHIP ? win : bet);
            }
        }
    }

    ShowIncompatibleBetsAsWinsOnNumbers();
}

void TBoardGraphicsObject::ShowWinOnNumber() {
    ForEachButton([](TBoardButton& button) { button.SetButtonCaption(""); });
    CaptionWonNumber();
}

void TBoardGraphicsObject::CaptionWonNumber() {
    const int total = pGameClient->GetPossibleWinCredits(*wonNumber);
    if (!(winDisplay & WIN_ON_NUMBER) || total == 0) return;
    for (const TView* view : {&Table, &Track})
        if (const auto& button = view->Buttons[*wonNumber])
            button->SetButtonCaption(WinText(total), TBoardButton::CAPTION_WON);
}

void TBoardGraphicsObject::FadeOutLostChips() {
    ChipsAlpha = std::max(0, 255 - FADE_STEP * static_cast<int>(fadeTask->ExecutionCounter));
}
