#include "station/screen/board_graphics_object.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/surface.h"
#include "station/game/bets/bet_cells.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/game/wheel_setting.h"
#include "station/gui/drawing/gui_files.h"
#include "station/gui/drawing/style_graphics.h"
#include "station/gui/system_gui.h"
#include "station/screen/outside_bets.h"

namespace {

constexpr int SOLID = 255;
constexpr int TRANSPARENT_CHIPS = 90;
constexpr uint32_t SHOWN_FOR_MS = 3000;
constexpr uint32_t FADE_RUNS = 51;
constexpr int CURSOR_SIZE = 50;
constexpr uint32_t CURSOR_FRAME_MS = 100;

TSurface LoadOwn(const std::string& file, bool whiteIsTransparent = false) {
    return TSurface(
        brix2::TAppGuiModule::LoadImage(ImagePath(file), 0, whiteIsTransparent, SOLID, SOLID, SOLID));
}

// The board's part of a picture of the whole screen. The normal look covers everything below it.
TSurface CutBoard(SDL_Surface* screen, bool isSeeThrough) {
    const int key = isSeeThrough ? 255 : 0;
    TSurface board(brix2::TAppGuiModule::CreateLayer(screen, TBoardGraphics::pbW, TBoardGraphics::pbH,
                                                     isSeeThrough, key, 0, key, 16));
    SDL_Rect part =
        TScreenArea{TBoardGraphics::pbX, TBoardGraphics::pbY, TBoardGraphics::pbW, TBoardGraphics::pbH}
            .Rect();
    if (board) SDL_BlitSurface(screen, &part, board.get(), nullptr);
    return board;
}

}  // namespace

TBoardGraphicsObject::~TBoardGraphicsObject() {
    TBoardGraphicsObject::Unload();
}

void TBoardGraphicsObject::SetBoard(const TScreenArea& area, int chipSize, int chipTextColor) {
    pbX = area.x;
    pbY = area.y;
    pbW = area.width;
    pbH = area.height;
    TBoardChip::chipW = TBoardChip::chipH = chipSize;
    ChipFontColor = chipTextColor;
}

TBoardShape TBoardGraphicsObject::ShapeOf(const TScreenArea& area) {
    return TBoardShape(TScreenArea{BoardX(area.x), BoardY(area.y), area.width, area.height});
}

TBoardShape TBoardGraphicsObject::ShapeOf(const TScreenPolygon& polygon) {
    std::vector<MyUtils::TPoint> corners;
    for (const TScreenPoint& corner : polygon) corners.push_back({BoardX(corner.x), BoardY(corner.y)});
    return TBoardShape(std::move(corners));
}

THotSpot& TBoardGraphicsObject::AddSpot(TView& view, TScreenPoint cell, TBoardShape shape) {
    return *(view.Spots[cell.x][cell.y] = std::make_unique<THotSpot>(cell.x, cell.y, std::move(shape)));
}

void TBoardGraphicsObject::AddTableSpot(const TTableSpotPlace& place) {
    AddSpot(Table, place.cell, ShapeOf(place.area))
        .SetSnapPoint(place.chipCentre.x - place.area.x, place.chipCentre.y - place.area.y);
}

int TBoardGraphicsObject::Load(void*) {
    pBets = pApplication->FindModule<TBets>("Bets1");
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    if (!pBets || !pGameClient) {
        pApplication->RemoveModule(this);  // nobody may find a board that isn't there
        return -1;
    }

    doubleZero = pApplication->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0;
    currency = pApplication->GetParam("BILL_CURRENCY")->AsString();
    winDisplay = WheelSetting("SHOW_WIN_VALUES_AT_WIN", "2", "ShowWinValuesOnWinningChips",
                              "Prikaz vrednosti na zmagovalnih zetonih: 0- ob dobitku prikazana stavljena "
                              "vrednost, 1-prikaze se dobitna vrednost na zetonu, 2-prikaze se skupna "
                              "dobitna vrednost na stevilki, 3-oboje");
    const int chipFontSize =
        WheelSetting("FONT_SZ_CHIP", "13", "ChipSelect FontSize", "Velikost pisave [5..100]");

    LoadCaptionBackgrounds();
    InitBoardButtons();
    LoadView(Table, TSystemGUI::psfcNormal, TSystemGUI::psfcHover, TSystemGUI::psfcDisabled);
    InitTrackButtons();
    LoadView(Track, TSystemGUI::psfcTrackNormal, TSystemGUI::psfcTrackHover, TSystemGUI::psfcTrackDisabled);
    InitHotSpots();
    InitTrackHotSpots();
    LinkSpotsToButtons(Table);
    LinkSpotsToButtons(Track);
    LoadChips(std::clamp(chipFontSize, 5, 100));
    LoadCursor();

    const auto task = [this](auto member, uint32_t interval, const char* name) {
        auto* made = pApplication->RunEvery(interval, this, member, name);
        made->Disable();
        return made;
    };
    opaqueTask =
        task(&TBoardGraphicsObject::setChipsOpaque, SHOWN_FOR_MS, "TBoardGraphics::setChipsOpaque, 3000");
    possibleWinsTask = task(&TBoardGraphicsObject::hidePossibleWinsOnButtons, SHOWN_FOR_MS,
                            "TBoardGraphics::hidePossibleWinsOnButtons, 3000");
    fadeTask = task(&TBoardGraphicsObject::FadeOutLostChips, 1, "TBoardGraphics::FadeOutLostChips, 1");
    fadeTask->TaskType = brix2::TTimedTaskHandler::EXECUTE_COUNT_NO_FREE;
    fadeTask->ExecutionsLimit = FADE_RUNS;

    OnBetsClose();
    Listen();
    return 0;
}

int TBoardGraphicsObject::Unload() {
    if (!cursor) return 0;
    if (brix2::pApp) {
        brix2::pApp->RemoveActionListeners(this);
        brix2::pApp->RemoveTimedTasks(this);
    }
    Table = {};
    Track = {};
    cursor.reset();
    chips.reset();
    for (TPicture& background : captionBackgrounds) background.reset();
    return 0;
}

void TBoardGraphicsObject::LoadCaptionBackgrounds() {
    const TSurface file = LoadOwn("IndicoPremioPanel.png");
    if (!file) {
        std::printf("Can not load image file %s\n", ImagePath("IndicoPremioPanel.png").c_str());
        return;
    }
    for (int style = 0; style < TBoardButton::CAPTION_STYLES; ++style) {
        SDL_Surface* background =
            GetSlideFromImage(file.get(), file->w / TBoardButton::CAPTION_STYLES, file->h, style);
        if (background) SDL_SetColorKey(background, 0, 0);
        captionBackgrounds[style] = MakePicture(background);
    }
}

void TBoardGraphicsObject::LoadView(TView& view, SDL_Surface* normal, SDL_Surface* highlight,
                                    SDL_Surface* won) {
    view.Board = MakePicture(CutBoard(normal, false).release());
    const TSurface highlightBoard = CutBoard(highlight, true);
    const TSurface wonBoard = CutBoard(won, true);
    for (auto& button : view.Buttons)
        if (button) button->setResource(highlightBoard.get(), wonBoard.get(), captionBackgrounds);
}

void TBoardGraphicsObject::LoadChips(int fontSize) {
    chips = std::make_unique<TBoardChipResource>();
    chips->SetFont("BoardChipsFont.ttf", fontSize, ChipFontColor);
    for (int level = 0; level < TBoardChipResource::LEVELS; ++level) {
        const std::string name = "chips" + std::to_string(level) + ".png";
        TSurface file = LoadOwn(name);
        if (!file) file = LoadOwn("chips.png");
        if (!file) {
            std::printf("ERROR: Can not load: %s(tried also chips.png)\n", ImagePath(name).c_str());
            continue;
        }
        const auto slide = [&](int index) {
            return MakePicture(GetSlideFromImage(file.get(), TBoardChip::chipW, TBoardChip::chipH, index));
        };
        const TPicture normal = slide(0);
        if (!normal) std::printf("ERROR: Invalid image geometry: %s\n", ImagePath(name).c_str());
        chips->SetImages(level, normal, slide(1));
    }
    OnStakeChange();
    ForEachSpot([this](THotSpot& spot, int, int) { spot.setChipResource(chips.get()); });
}

void TBoardGraphicsObject::LoadCursor() {
    cursor = std::make_unique<TBoardCurrentChip>(CURSOR_SIZE, CURSOR_SIZE, CURSOR_FRAME_MS);
    const TSurface file = LoadOwn("CurrentChips.bmp", true);
    for (int frame = 0; SDL_Surface* slide = GetSlideFromImage(file.get(), CURSOR_SIZE, CURSOR_SIZE, frame);
         ++frame)
        cursor->addFrame(MakePicture(slide));
}

// A touched cell lights up what its bet covers.
void TBoardGraphicsObject::LinkSpotsToButtons(TView& view) {
    const TBetCells& cells = BetCells(doubleZero);
    for (int x = 0; x < BET_COLUMNS; ++x) {
        for (int y = 0; y < BET_ROWS; ++y) {
            THotSpot* spot = view.Spots[x][y].get();
            if (!spot) continue;
            for (const TOutsideBet& bet : OUTSIDE_BETS)
                if (bet.x == x && bet.y == y) spot->addButton(view.Buttons[bet.button].get());
            for (int number = 0; number < NUMBERS; ++number)
                if (cells.Numbers(x, y) >> number & 1) spot->addButton(view.Buttons[number].get());
        }
    }
}

void TBoardGraphicsObject::Listen() {
    using Self = TBoardGraphicsObject;
    for (const char* newGame : {Action::SAPrepareClientEnter, Action::SAGameInitExit}) {
        pApplication->AddActionListener(newGame, this, &Self::clearButtons);
        pApplication->AddActionListener(newGame, this, &Self::clearChips);
    }
    pApplication->AddActionListener(Action::SAOpenBetsCreate, this,
                                    &Self::ShowIncompatibleBetsAsWinsOnNumbers);
    pApplication->AddActionListener(Action::SACloseBetsEnter, this, &Self::OnBetsClose);
    pApplication->AddActionListener(Action::SACalculateWinsExecute, this, &Self::AfterCalculateWins);
    pApplication->AddActionListener(Action::ToggleTrackMode, this, &Self::ToggleTrackVisibility);
    pApplication->AddActionListener(Action::ToggleChipsTransparent, this, &Self::toggleChipsTransparent);
    pApplication->AddActionListener(Action::TogglePossibleWinsOnNumbers, this,
                                    &Self::togglePossibleWinsOnButtons);
    pApplication->AddActionListener(Action::OnBetsStakeChange, this, &Self::OnStakeChange);
    pApplication->AddActionListener(Action::OnSetVirtualCreditCoefficient, this, &Self::OnStakeChange);
}

void TBoardGraphicsObject::OnStakeChange() {
    if (pBets->pCurrentStake) chips->SetThresholds(pBets->pCurrentStake->ChipValue);
}

TBoardGraphicsObject::TChipText TBoardGraphicsObject::ChipText(int credits) const {
    const auto value = pGameClient->CreditToVirtualCredit(credits);
    return {static_cast<int>(value), chipsInCurrency
                                         ? MyUtils::currency2string(pGameClient->CreditToMoney(credits))
                                         : MyUtils::itos(value)};
}

int TBoardGraphicsObject::setBet(int x, int y, int credits) {
    const TChipText chip = ChipText(credits);
    ForSpotsOf(x, y, [&](THotSpot& spot) { spot.drawNormal(chip.value, chip.text); });
    ShowIncompatibleBetsAsWinsOnNumbers();
    return 0;
}

int TBoardGraphicsObject::drawWon(int x, int y, int credits) {
    const TChipText chip = ChipText(credits);
    ForSpotsOf(x, y, [&](THotSpot& spot) { spot.drawWon(chip.value, chip.text); });
    return 0;
}

int TBoardGraphicsObject::drawLost(int x, int y, int credits) {
    const TChipText chip = ChipText(credits);
    ForSpotsOf(x, y, [&](THotSpot& spot) { spot.drawLost(chip.value, chip.text); });
    return 0;
}

int TBoardGraphicsObject::clrBet(int x, int y) {
    ForSpotsOf(x, y, [](THotSpot& spot) { spot.drawEmpty(); });
    ShowIncompatibleBetsAsWinsOnNumbers();
    return 0;
}

int TBoardGraphicsObject::clearChips() {
    ForEachSpot([](THotSpot& spot, int, int) { spot.drawEmpty(); });
    fadeTask->Disable();
    wonNumber.reset();
    ChipsAlpha = SOLID;
    ShowIncompatibleBetsAsWinsOnNumbers();
    return 0;
}

void TBoardGraphicsObject::setShowValuesInCurrency(bool money) {
    captionsInCurrency = chipsInCurrency = money;
    ForEachSpot([this](THotSpot& spot, int x, int y) {
        if (spot.IsEmpty()) return;
        const TChipText chip = ChipText(ShownCredits(spot, x, y));
        spot.changeValue(chip.value, chip.text);
    });
    ShowIncompatibleBetsAsWinsOnNumbers();
}

int TBoardGraphicsObject::setCurrent(int x, int y) {
    const THotSpot* spot = TBetCells::IsOnGrid(x, y) ? Shown().Spots[x][y].get() : nullptr;
    if (spot && spot->IsCursorAllowed) {
        cursor->setCurrent(spot->GetSnapX(), spot->GetSnapY());
    } else {
        cursor->setCurrent(-1, -1);
    }
    return 0;
}

void TBoardGraphicsObject::setButtonState(EBoardButtons index, int operation) {
    if (index < 0 || index >= BOARD_BUTTONS) return;
    for (const TView* view : {&Table, &Track}) {
        TBoardButton* button = view->Buttons[index].get();
        if (!button) continue;
        switch (operation) {
            case BUTTON_NORMAL:
                button->setNotWon();
                button->setNotHigh();
                button->setNotMarked();
                break;
            case BUTTON_HIGHLIGHT:
                button->setHigh();
                break;
            case BUTTON_SET_WON:
                button->setWon();
                break;
            case BUTTON_MARK:
                button->setMarked();
                break;
            case BUTTON_UNHIGHLIGHT:
                button->setNotHigh();
                break;
            case BUTTON_CLEAR_WON:
                button->setNotWon();
                break;
            case BUTTON_CLEAR_MARK:
                button->setNotMarked();
                break;
        }
    }
}

void TBoardGraphicsObject::clearButtonsMarkedAll() {
    ForEachButton([](TBoardButton& button) { button.setNotMarked(); });
}

void TBoardGraphicsObject::setChipsTransparent(unsigned int milliseconds) {
    ChipsAlpha = TRANSPARENT_CHIPS;
    if (milliseconds == 0) return;
    opaqueTask->Interval = milliseconds;
    opaqueTask->Enable();
}

void TBoardGraphicsObject::setChipsOpaque() {
    ChipsAlpha = SOLID;
    opaqueTask->Disable();
}

THotSpotIF* TBoardGraphicsObject::getHotSpotGuiXY(int x, int y) {
    if (x < pbX || x > pbX + pbW || y < pbY || y > pbY + pbH) return nullptr;
    // The zeros reach over the bets beside them, and the streets over the dozens below their line.
    constexpr int STREET_ROWS = 7;
    for (const auto& [from, to] : {std::pair{0, STREET_ROWS}, {STREET_ROWS, BET_ROWS}})
        for (const auto& column : Shown().Spots)
            for (int row = from; row < to; ++row)
                if (column[row] && column[row]->checkHotSpotByXY(x - pbX, y - pbY)) return column[row].get();
    return nullptr;
}

THotSpotIF* TBoardGraphicsObject::getHotSpotXY(int x, int y) {
    return TBetCells::IsOnGrid(x, y) && y < TABLE_ROWS ? Shown().Spots[x][y].get() : nullptr;
}

void TBoardGraphicsObject::drawBoard(TStyleGraphics& graphics) {
    const TView& view = Shown();
    if (view.Board) graphics.drawImage(view.Board.get(), 0, 0);
    for (const auto& button : view.Buttons)
        if (button) button->drawButton(graphics);
}

// Only lost chips fade after a game. While the player looks through the chips, all but the dragged one do.
void TBoardGraphicsObject::drawChips(TStyleGraphics& graphics) {
    const bool isForPicture = std::exchange(DrawOpaqueOnce, false);
    const int alpha = isForPicture ? SOLID : ChipsAlpha;
    chips->SetAlpha(TChipLook::Lost, alpha, graphics);
    for (const TChipLook look : {TChipLook::Placed, TChipLook::Won})
        chips->SetAlpha(look, opaqueTask->Enabled ? alpha : SOLID, graphics);

    for (const bool moving : {false, true})
        for (const auto& column : Shown().Spots)
            for (const auto& spot : column)
                if (spot && spot->IsMoving() == moving) spot->draw(graphics);
    // The picture of the game shows every bet, also those that have lost.
    if (isForPicture && wonNumber) {
        MarkBetsWithoutChip();
        CaptionWonNumber();
    }
    for (const auto& button : Shown().Buttons)
        if (button) button->drawButtonCaption(graphics);
    if (isForPicture && wonNumber) ShowWinOnNumber();
    if (pGameClient->AreBetsAllowed()) cursor->draw(graphics);
}
