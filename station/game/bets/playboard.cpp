#include "station/game/bets/playboard.h"

#include <SDL.h>

#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "platform/clock.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/data/player_input.h"
#include "station/game/bets/bet_cells.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/screen/board_graphics.h"

namespace {

// Places on the racetrack that bet a whole game: row 10 behind the racetrack's last cell.
constexpr int TRACK_GAMES_ROW = 10;
enum ECavals { AS_SET, CAVALS, NUMBERS };
const struct {
    int X;
    int (TGameClient::*Game)(bool cavals);
    ECavals Cavals;
} TRACK_GAMES[] = {
    {12, &TGameClient::TrackBigSeries, AS_SET},  {13, &TGameClient::TrackOrphans, AS_SET},
    {14, &TGameClient::TrackSerie58, AS_SET},    {15, &TGameClient::TrackZerroGame, AS_SET},
    {16, &TGameClient::TrackBigSeries, AS_SET},  {17, &TGameClient::TrackOrphans, AS_SET},
    {18, &TGameClient::TrackSerie58, AS_SET},    {23, &TGameClient::TrackZerroGame, AS_SET},
    {19, &TGameClient::TrackZerroGame, NUMBERS}, {20, &TGameClient::TrackBigSeries, NUMBERS},
    {21, &TGameClient::TrackOrphans, NUMBERS},   {22, &TGameClient::TrackSerie58, NUMBERS},
    {24, &TGameClient::TrackBigSeries, CAVALS},  {25, &TGameClient::TrackOrphans, CAVALS},
    {26, &TGameClient::TrackSerie58, CAVALS},
};

}  // namespace

int TPlayboard::Load(void*) {
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    pBoardGraphics = pApplication->FindModule<TBoardGraphics>("BoardGraphics1");
    pBets = pApplication->FindModule<TBets>("Bets1");
    auto* database = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    if (!pGameClient || !pBoardGraphics || !pBets || !database) return -1;

    const std::string client = pApplication->GetParam("ClientIP")->AsString();
    const auto read = [&](const char* name, int defaultValue, const char* caption, const char* description) {
        int64_t value = defaultValue;
        database->ReadOrAddParamPS(client, name, &value, nullptr, defaultValue, nullptr, caption, description,
                                   PARAMETER_LANGUAGE);
        return static_cast<uint32_t>(value);
    };
    betDelay =
        read("TOUCH_BET_DELAY", 200, "Bet delay",
             "Vsake koliko postavimo novo stavo, ce igralec drzi pritisnjeno na touch-u. Glej se parameter "
             "TOUCH_INITIAL_BET_DELAY.");
    initialBetDelay = read("TOUCH_INITIAL_BET_DELAY", 700, "Initial bet delay",
                           "Cas po katerem zacnemo s ponavljanjem stave. Glej se parameter TOUCH_BET_DELAY");
    liftoffDelay = read("TOUCH_BET_LIFTOFF_DELAY", 200, "Liftoff bet delay",
                        "Koliko casa mora uporabnik zadrzati prst na cipu, da se zacne premikanje cipa");
    trackGamesAsCavals =
        read("TRACK_GAMES_PLAIN_CHEVAL", 1, "TrackView Games Plain/Cheval",
             "Ali naj bodo igre v tracku kot polni zetoni ali kot kavali. 0-plain, 1-cheval") != 0;
    betMode = BET_MODE_DRAG;
    pApplication->AddActionListener(Action::SetBetModePaint, this, &TPlayboard::SetBetModePaint);
    pApplication->AddActionListener(Action::SetBetModeDragDrop, this, &TPlayboard::SetBetModeDrag);
    return 0;
}

int TPlayboard::Unload() {
    pApplication->RemoveActionListeners(this);
    return 0;
}

int TPlayboard::Ioctl(unsigned code, intptr_t data) {
    if (!Enabled || code != brix2::AIOCTL_HANDLE_SDL_EVENT || !data || !pBoardGraphics) return 0;
    const SDL_Event& event = *reinterpret_cast<const SDL_Event*>(data);
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
            if (!isDown || platform::Ticks() - lastPress > PRESS_IS_OVER_MS) BeginTouch();
            isDown = true;
            lastPress = platform::Ticks();
            return HandleInput(event.button.x, event.button.y, true, betMode, nullptr) == 0;
        case SDL_MOUSEBUTTONUP:
            isDown = false;
            return HandleInput(event.button.x, event.button.y, false, betMode, nullptr) == 0;
        case SDL_MOUSEMOTION:
            if (!(event.motion.state & SDL_BUTTON_LMASK)) return 0;
            return HandleInput(event.motion.x, event.motion.y, true, betMode, nullptr) == 0;
        case SDL_USEREVENT: {
            const auto x = reinterpret_cast<intptr_t>(event.user.data1);
            const auto y = reinterpret_cast<intptr_t>(event.user.data2);
            const TCell cell{static_cast<int>(x), static_cast<int>(y)};
            if (HasBits(event, EVENT_KEY_RELEASED) && cell == bettingKey) bettingKey = {};
            if (!IsKeyPress(event) || x < 0 || x >= BET_COLUMNS || y < 0 || y >= TABLE_ROWS) return 0;
            // One that is held since before bets opened, or was meant for a window, bets nothing. Nor does
            // one that has cleared its cell, though the chip is back by then.
            const bool isHeld = HasBits(event, EVENT_KEY_HELD);
            if (!isHeld) bettingKey = cell;
            if (!pGameClient->AreBetsAllowed() || pGameClient->GetBettingChipValue() == CHIP_ERASER)
                bettingKey = {};
            if (!isHeld || cell == bettingKey) HandleKeyInput(cell.X, cell.Y);
            return 0;  // the other listeners know keys that aren't cells
        }
    }
    return 0;
}

int TPlayboard::HandleKeyInput(int x, int y) {
    if (x == 0 && y == 3) pBets->GetNumberXY(NUMBER_ZERO, &x, &y);  // there it lies on a table without 00
    if (THotSpotIF* spot = pBoardGraphics->getHotSpotXY(x, y)) {
        BeginTouch();
        HandleInput(0, 0, true, BET_MODE_DRAG, spot);
        HandleInput(0, 0, false, BET_MODE_DRAG, spot);
    }
    return 0;
}

void TPlayboard::BeginTouch() {
    isErasing = isEraserTap = pGameClient->GetBettingChipValue() == CHIP_ERASER;
}

// A tap of the eraser may bring the chip back, and the same touch must not bet with it.
bool TPlayboard::MayBet(int x, int y) const {
    return !isErasing ||
           (pGameClient->GetBettingChipValue() == CHIP_ERASER && pGameClient->GetBet(x, y) != 0);
}

void TPlayboard::ShowLastBet() {
    pBoardGraphics->setCurrent(pGameClient->GetCurrentBetX(), pGameClient->GetCurrentBetY());
}

int TPlayboard::LeaveBoard(bool pressed) {
    if (currentSpot) currentSpot->setButtonsNormal();
    currentSpot = nullptr;
    if (!pressed && dragSpot) {
        dragSpot->MoveChip(-1, -1);
        dragSpot = nullptr;
    }
    if (!pressed) ShowLastBet();  // there is a gap between two places, too
    return -1;
}

void TPlayboard::HoldFinger(THotSpotIF* spot, bool pressed, int mode) {
    // A hand that still rests there when bets open means nothing by it.
    isRestingOnly |= !pGameClient->AreBetsAllowed();
    if (!pressed || !pGameClient->AreBetsAllowed()) return;
    const uint32_t now = platform::Ticks();
    const int x = spot->GetCellX();
    const int y = spot->GetCellY();
    if (mode == BET_MODE_DRAG) {
        if (now - pressTime < liftoffDelay || pGameClient->GetBet(x, y) <= 0) return;
        dragSpot = spot;
        pGameClient->SetCurrentBet(x, y);
    } else if (!isRestingOnly && now - pressTime >= initialBetDelay && now - lastRepeatTime >= betDelay &&
               MayBet(x, y)) {
        lastRepeatTime = now;
        PlaceBet(x, y);
    }
}

void TPlayboard::DragTo(THotSpotIF* spot, int x, int y, bool pressed) {
    const bool allowed = pGameClient->AreBetsAllowed();
    if (pressed && allowed) {
        dragSpot->MoveChip(x - TBoardGraphics::pbX, y - TBoardGraphics::pbY);
        return;
    }
    dragSpot->MoveChip(-1, -1);
    if (spot != dragSpot && allowed)
        pGameClient->MoveBet(dragSpot->GetCellX(), dragSpot->GetCellY(), spot->GetCellX(), spot->GetCellY());
    dragSpot = nullptr;
}

int TPlayboard::HandleInput(int x, int y, bool pressed, int mode, THotSpotIF* spot) {
    const bool isFirst = std::exchange(isEraserTap, false);
    if (!spot) spot = pBoardGraphics->getHotSpotGuiXY(x, y);
    if (!spot) return LeaveBoard(pressed);
    if (isErasing) mode = BET_MODE_PAINT;
    if (spot == currentSpot && pressed == lastPressed && !dragSpot && !isFirst) {
        HoldFinger(spot, pressed, mode);
        return 0;
    }

    const bool hasRested = !pressed && isRestingOnly && platform::Ticks() - pressTime >= initialBetDelay;
    lastPressed = pressed;
    if (currentSpot && currentSpot != spot) currentSpot->setButtonsNormal();
    currentSpot = spot;
    pressTime = lastRepeatTime = platform::Ticks();
    isRestingOnly = !pGameClient->AreBetsAllowed();
    if (pressed)
        spot->setButtonsHighlighted();
    else
        spot->setButtonsNormal();
    const int cellX = spot->GetCellX(), cellY = spot->GetCellY();
    if (dragSpot)
        DragTo(spot, x, y, pressed);
    else if (pressed == (mode == BET_MODE_PAINT) && !hasRested && (isFirst || MayBet(cellX, cellY)))
        PlaceBet(cellX, cellY);

    // The cursor shows where the finger would bet. Until then the keys mean the last bet.
    if (pressed && mode == BET_MODE_DRAG && pGameClient->AreBetsAllowed())
        pBoardGraphics->setCurrent(cellX, cellY);
    else
        ShowLastBet();
    return 0;
}

// The keys mean the bet that the player touched last. A place that took no chip has none.
int TPlayboard::PlaceBet(int x, int y) {
    const int lastX = pGameClient->GetCurrentBetX(), lastY = pGameClient->GetCurrentBetY();
    const int staked = pGameClient->GetClientBetCredit();
    pGameClient->SetCurrentBet(x, y);
    const int result = BetOn(x, y);
    if (pGameClient->GetClientBetCredit() == staked && pGameClient->GetBet(x, y) == 0)
        pGameClient->SetCurrentBet(lastX, lastY);
    return result;
}

int TPlayboard::BetOn(int x, int y) {
    if (y == TRACK_GAMES_ROW)
        for (const auto& game : TRACK_GAMES)
            if (game.X == x)
                return (pGameClient->*game.Game)(game.Cavals == AS_SET ? trackGamesAsCavals
                                                                       : game.Cavals == CAVALS);
    return pGameClient->AddBet(x, y);
}
