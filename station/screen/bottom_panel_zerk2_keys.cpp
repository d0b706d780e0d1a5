#include "framework/action_names.h"
#include "framework/application.h"
#include "platform/clock.h"
#include "station/game/client/game_client.h"
#include "station/screen/bottom_panel_zerk2.h"

using brix2::pApp;

namespace {

constexpr int SHOWN_FOR_MS = 5000;  // transparent chips and possible wins

// The racetrack's bands are named by their place, not by their bet.
const TBettingKey BETS[] = {
    {"btnOrphans1", [](TGameClient& client) { return client.TrackOrphans(false); }},
    {"btnBigSeriesTrack", [](TGameClient& client) { return client.TrackSerie58(true); }},
    {"btnOrphansTrack", [](TGameClient& client) { return client.TrackOrphans(true); }},
    {"btnSeries58Track", [](TGameClient& client) { return client.TrackBigSeries(true); }},
    {"btnUndo", [](TGameClient& client) { return client.BetsUndo(); }},
    {"btnAdditionalRedLeft", [](TGameClient& client) { return client.RedLeftTrack(); }},
    {"btnAdditionalBlackLeft", [](TGameClient& client) { return client.BlackLeftTrack(); }},
    {"btnAdditionalRedRight", [](TGameClient& client) { return client.RedRightTrack(); }},
    {"btnAdditionalBlackRight", [](TGameClient& client) { return client.BlackRightTrack(); }},
};

const struct {
    const char* id;
    const char* action;
    intptr_t data;
} REQUESTS[] = {
    {"btnShowPossibleWins", Action::TogglePossibleWinsOnNumbers, SHOWN_FOR_MS},
    {"btnShowChipsTransparent", Action::ToggleChipsTransparent, SHOWN_FOR_MS},
};

}  // namespace

// Every key beside the presets closes them, and those that bet do nothing else.
void TBottomPanelZERK2::action(const std::string& eventId, gcn::Widget* widget) {
    const bool hasPresets = pPresets->isVisible();
    TBottomPanel::action(eventId, widget);
    if (hasPresets) pPresets->hide();
}

void TBottomPanelZERK2::BetByKey(const std::string& eventId, gcn::Widget* widget) {
    // Touched, the key sees to that itself.
    if (eventId == "btnRepeat" && btnRepeat->longPressLocked) {
        repeatedAt = platform::Ticks();  // the second press may come before the next frame
        return EndAutoRepeat();
    }
    TBottomPanel::BetByKey(eventId, widget);
    for (const TBettingKey& bet : BETS)
        if (eventId == bet.id) bet.place(*pClient);
    if (eventId == "btnPresets") OpenPresets();
    if (eventId == "historyButton") RepeatGame(widget);
}

void TBottomPanelZERK2::OnKey(const std::string& eventId) {
    TBottomPanel::OnKey(eventId);
    for (const auto& request : REQUESTS)
        if (eventId == request.id) pApp->GenerateAction(request.action, request.data);
    if (eventId == "btnBetMode") OnBetModeKey();
}

// --- Chips

void TBottomPanelZERK2::PressChip(int chip) {
    if (chip != 0 || pClient->GetBettingChipValue() != ChipValue(0)) return TBottomPanel::PressChip(chip);
    selectedChip = 0;
    if (ChipValue(0) == CHIP_ERASER && pClient->AreBetsAllowed()) {
        PressEraser();
    } else {
        pClient->AddBet(pClient->GetCurrentBetX(), pClient->GetCurrentBetY());
    }
}

void TBottomPanelZERK2::PressEraser() {
    const int result = pClient->ButtonClear(eraser == EEraser::ClearAll);
    ShowEraser(EraserAfter(result, pClient->GetClientBetCredit()));
}

// --- Bets

void TBottomPanelZERK2::OpenPresets() {
    if (pClient->AreBetsAllowed()) return pPresets->show();
    pApp->GenerateAction(Action::ClientBetsDeniedNoneGiven);
}

void TBottomPanelZERK2::RepeatGame(gcn::Widget* historyButton) {
    const auto* button = dynamic_cast<const TStyleButton2*>(historyButton);
    if (button && button->tag != 0) pClient->RepeatBetsFromGame(button->tag);
}

void TBottomPanelZERK2::OnBetModeKey() {
    pApp->PlaySound("selection.wav", -1);
    SetBetMode(btnBetMode->isMarked());
}

void TBottomPanelZERK2::SetBetMode(bool drags) {
    dragsChips = drags;
    pApp->GenerateAction(drags ? Action::SetBetModeDragDrop : Action::SetBetModePaint);
}
