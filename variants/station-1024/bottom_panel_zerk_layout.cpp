#include <algorithm>

#include "framework/application.h"
#include "station/data/lang_messages.h"
#include "station/game/bets/bets.h"
#include "station/gui/drawing/language_caption.h"
#include "station/screen/statistics_frame.h"
#include "variants/station-1024/board_graphics_zerk.h"
#include "variants/station-1024/bottom_panel_zerk.h"
#include "variants/station-1024/style_lights_button.h"
#include "variants/station-1024/text_line.h"

using brix2::pApp;
using gcn::Graphics;
using namespace screen1024;

namespace {

constexpr int WHITE = 0xFFFFFF, BLACK = 0x000000;
constexpr int LINE_SIZE = 15, SMALL_LINE_SIZE = 11;
constexpr int BALANCE_SIZE = 18;
constexpr int CHIP_TEXT_SIZE = 23;
constexpr int CHIP_FACE = 46;  // the width of a chip that a text may take
constexpr int CAPTION_PICTURE_TOP = 8;
constexpr int NUMBERS_SHOWN = 10;

TPlayerScreenSettings ReadSettings() {
    TPlayerScreenSettings defaults;
    defaults.ChipFontSize = 13;
    defaults.MessageFontSize = 16;
    defaults.StatusFontSize = 18;
    defaults.BalanceFontSize = BALANCE_SIZE;
    return ReadPlayerScreenSettings(defaults);
}

}  // namespace

TBottomPanelZERK* TBottomPanelZERK::Make(gcn::Container* parent, int x, int y, int width, int height,
                                         const TPayoutPanelMaker& makePayoutPanel) {
    if (!parent) {
        std::puts("I need a parent!");
        return nullptr;
    }
    if (!LoadBoard(new TBoardGraphicsZERK)) return nullptr;
    return new TBottomPanelZERK(parent, x, y, width, height, makePayoutPanel);
}

// All displays are this panel's, so that the statistics and the jackpot's banner cover them.
TBottomPanelZERK::TBottomPanelZERK(gcn::Container* parent, int x, int y, int width, int height,
                                   const TPayoutPanelMaker& makePayoutPanel)
    : TBottomPanel(parent, x, y, width, height, ReadSettings),
      doubleZero(pApp->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0) {
    AddBoardPanel();
    AddKeys();
    AddWideBets();
    AddChips();
    AddLights();
    AddTimeBar(*this, TIME_BAR, false);
    AddBalance();
    AddStatusLines();
    AddHistory();
    AddLastWin();
    jackpot = std::make_unique<TJackpotInfo>(this, doubleZero);
    AddPopUps(parent, makePayoutPanel);

    RefreshWinNumberHistory();
    pLastWin->index = pHistoryBar->GetSlot(0).number;
    CaptionInLanguage();
    refreshChipsValues();
    ShowView(TScreenView::Table);
    SelectChip(1);
}

// --- Keys

TStyleButton2* TBottomPanelZERK::Key(const std::string& id, TScreenView view) const {
    return std::find_if(keys.begin(), keys.end(),
                        [&](const TKey& key) { return key.place.id == id && key.place.view == view; })
        ->button;
}

void TBottomPanelZERK::AddKeys() {
    for (const TKeyPlace& place : Keys(doubleZero)) {
        const auto [x, y, width, height] = place.area;
        TStyleButton2* button =
            place.view == TScreenView::Track
                ? AddButtonFromTrack(place.id, "", x, y, width, height, "", nullptr, 0, 0, WHITE)
                : AddButton(place.id, "", x, y, width, height, "", nullptr, 0, 0, WHITE);
        if (place.isSilent) button->sound.clear();
        button->captionImageY = CAPTION_PICTURE_TOP;
        keys.push_back({place, button});
    }
    btnLock = Key("btnLock");
    btnPay = Key("btnPay");
    btnTrack = Key("btnTrack", TScreenView::Table);
    btnTrack2 = Key("btnTrack", TScreenView::Track);
    btnStart = Key("btnStart");
    btnStart->setEnabled(false);
    btnDenomi = Key("btnDenomi");
    btnDenomi->setFont(LoadFont("PlayChipFont.ttf", 21));
    btnDenomi->captionColor = btnDenomi->disabledCaptionColor = BLACK;
}

void TBottomPanelZERK::AddWideBets() {
    for (const TWideBetPlace& place : WIDE_BET_KEYS) {
        const auto [x, y, width, height] = place.area;
        wideBets.push_back(
            AddRadioButtonFromTrack(place.id, "", "grpWideBets", x, y, width, height, nullptr, 0, 0, WHITE));
    }
    wideBets.front()->setMarked(true);
}

void TBottomPanelZERK::AddChips() {
    for (int i = 0; i < CHIP_BUTTONS; ++i) {
        const TChipKeyPlace& place = CHIP_KEYS[i];
        const auto [x, y, width, height] = place.area;
        chips[i] = AddRadioButton(place.id, "", "grpCHIPS", x, y, width, height, nullptr,
                                  place.captionOffset.x, place.captionOffset.y, BLACK);
        chips[i]->markOnPress = false;
    }
}

void TBottomPanelZERK::refreshChipsValues() {
    TBottomPanel::refreshChipsValues();
    for (TStyleRadioButton* chip : chips)
        chip->setFont(
            FittingFont(LoadFont("PlayChipFont.ttf", CHIP_TEXT_SIZE), chip->getCaption(), CHIP_FACE));
}

// --- Displays

// They lie over the start key, and pass its touches on.
void TBottomPanelZERK::AddLights() {
    static_assert(int{LAMP_IDLE} == TStyleLights::IDLE && int{LAMP_COVERED} == TStyleLights::COVERED &&
                  int{LAMP_RUNNING} == TStyleLights::RUNNING);
    numberLights = new TStyleLights(this, LIGHTS.x, LIGHTS.y, LIGHTS.width, LIGHTS.height);
    numberLights
        ->AddLightButton("btnStart", "", START_KEY.x - LIGHTS.x, START_KEY.y - LIGHTS.y, START_KEY.width,
                         START_KEY.height)
        ->addActionListener(this);
    numberLights->setVisible(doubleZero);
    if (!doubleZero) return;
    for (int light = 0; light < numberLights->LightCount(); ++light)
        for (int look = 0; look < LAMP_LOOKS; ++look)
            numberLights->SetImage(light, look, LoadPicture(LampFile(light, look), 1, 1));
}

// The size of the amounts is the whole wheel's, and may be meant for a larger screen: the words between them
// don't grow with it.
void TBottomPanelZERK::AddBalance() {
    balanceBox = new TStyleListBox(this, BALANCE.x, BALANCE.y, BALANCE.width, BALANCE.height, 1, BALANCE_ROWS,
                                   0, BALANCE_MARGIN);
    for (int row = 0; row < BALANCE_ROWS; ++row) {
        const bool isAmount = row % 2 == 1;
        const int size =
            isAmount ? settings.BalanceFontSize : std::min(settings.BalanceFontSize, BALANCE_SIZE);
        balanceBox->SetCellFont(0, row, LoadFont("AppFont.ttf", size));
        balanceBox->SetCellAligment(0, row, isAmount ? Graphics::RIGHT : Graphics::LEFT);
    }
    balanceBox->NShow();
    btnCreditToggle->setDimension(
        {CREDIT_TOGGLE.x, CREDIT_TOGGLE.y, CREDIT_TOGGLE.width, CREDIT_TOGGLE.height});
    btnCreditToggle->requestMoveToTop();
}

void TBottomPanelZERK::AddStatusLines() {
    lblStatus = AddTextLine(*this, STATUS_LINE, settings.StatusFontSize, Graphics::CENTER);
    AddTextLine(*this, VERSION_LINE, LINE_SIZE, Graphics::CENTER)->setCaption(pApp->VersionString);
    masterStatusLabel = AddTextLine(*this, MASTER_LINE, LINE_SIZE, Graphics::CENTER);
    stationLabel = AddTextLine(*this, STATION_LINE, LINE_SIZE, Graphics::LEFT);
    lblGameId = AddTextLine(*this, GAME_LINE, LINE_SIZE, Graphics::CENTER);
    disclaimerLabel = AddTextLine(*this, NOTICE_LINE, SMALL_LINE_SIZE, Graphics::LEFT);
    billStatusLabel = AddTextLine(*this, BILL_LINE, SMALL_LINE_SIZE, Graphics::LEFT);
    ticketStatusLabel = AddTextLine(*this, TICKET_LINE, SMALL_LINE_SIZE, Graphics::LEFT);
    coinStatusLabel = AddTextLine(*this, COIN_LINE, SMALL_LINE_SIZE, Graphics::LEFT);
}

// The language key names the language that it changes to.
void TBottomPanelZERK::CaptionInLanguage() {
    Key("btnLang")->captionLanguage = pLangMessages->GetNextLangID();
    Key("btnLang")->setCaption("SELECT LANGUAGE", 3);
    Key("btnHelp")->setCaption("Help", 677);
    btnLock->setCaption("Lock", 676);
    wordGame = LanguageText(768, "Game");
    disclaimerLabel->setCaption(LanguageText(765, "Malfunction voids all payments"));
    stationLabel->setCaption(LanguageText(715, "Playboard") + ": " +
                             pApp->GetParam("PLAYSTATION_NUMBER")->AsString());
}

void TBottomPanelZERK::AddHistory() {
    pHistoryBar = new TStyleNumberBar(this, HISTORY.x, HISTORY.y, HISTORY.width, HISTORY.height,
                                      LoadFont("AppFont.ttf", LINE_SIZE));
    const auto load = [](const char* file) {
        return LoadPicture(file, HISTORY_PICTURE.width, HISTORY_PICTURE.height);
    };
    const auto cut = [&](const char* file) {
        return SubImage(SurfaceOf(load(file).get()), HISTORY_TILE.x, HISTORY_TILE.y, HISTORY_TILE.width,
                        HISTORY_TILE.height);
    };
    pHistoryBar->SetBlkImage(cut("BlkNum.bmp"));
    pHistoryBar->SetRedImage(cut("RedNum.bmp"));
    pHistoryBar->SetGrnImage(cut("GrnNum.bmp"));
    pHistoryBar->SetBlkImageL(load("BlkNumL.bmp"));
    pHistoryBar->SetRedImageL(load("RedNumL.bmp"));
    pHistoryBar->SetGrnImageL(load("GrnNumL.bmp"));
    pHistoryBar->SetEmptyImage(load("EmptyNum.bmp"));
    pHistoryBar->firstSpacing = 1;
    pHistoryBar->spacing = 2;
    pHistoryBar->vertical = true;
    pHistoryBar->colorShift = 7;
    pHistoryBar->count = NUMBERS_SHOWN;
    AddButton("btnStatistics", "", STATISTICS_KEY.x, STATISTICS_KEY.y, STATISTICS_KEY.width,
              STATISTICS_KEY.height, nullptr, "", WHITE);
}

void TBottomPanelZERK::AddLastWin() {
    pLastWin = new TStyleImageList(this, LAST_WIN.x, LAST_WIN.y, LAST_WIN.width, LAST_WIN.height);
    for (int number = 0; BetCells(doubleZero).HasNumber(number); ++number)
        pLastWin->AddImage(LoadPicture(LastWinFile(number, doubleZero), LAST_WIN.width, LAST_WIN.height));
}

// --- Windows that open over the rest

void TBottomPanelZERK::AddPopUps(gcn::Container* parent, const TPayoutPanelMaker& makePayoutPanel) {
    pStatistics = new TStatisticsFrame(this, "", STATISTICS.x, STATISTICS.y, STATISTICS.width,
                                       STATISTICS.height, GAMES_IN_STATISTICS);
    pSelector = new TVirtualCreditSelect(this, 0, 0, getWidth(), getHeight(),
                                         settings.SelectWhilePlaying != 0, SELECTOR_KEYS);
    pSelector->setFocusable(false);
    pJackpotBanner = new TPanelBase(this, 0, 0, getWidth(), getHeight());
    pJackpotBanner->SetBackGroundImage(LoadPicture("JackpotWin.png", getWidth(), getHeight()));
    lblJackpotAmount = AddTextLine(*pJackpotBanner, JACKPOT_WIN_LINE, 100, Graphics::CENTER);

    AddKeypad(parent, makePayoutPanel, PAYOUT_KEYPAD);
    AddMessageBox(parent, MESSAGE_BOX);
    AddLockPicture(parent, LOCK_PICTURE);
}
