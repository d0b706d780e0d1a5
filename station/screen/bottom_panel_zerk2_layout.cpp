#include <algorithm>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/jackpot_client.h"
#include "station/data/lang_messages.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/drawing/utf8_text.h"
#include "station/gui/numbers/roulette_numbers.h"
#include "station/gui/numbers/style_number_bar2.h"
#include "station/screen/board_graphics_zerk2.h"
#include "station/screen/bottom_panel_zerk2.h"
#include "station/screen/fitting_text.h"
#include "station/screen/statistics_frame.h"
#include "station/screen/trimmed_picture.h"

using brix2::pApp;

namespace {

enum EKeyLook : unsigned {
    ONE_LINE = 1,    // else the text goes on in a second line after its first blank
    AS_WRITTEN = 2,  // else in capitals
    SILENT = 4,      // what it does has a sound of its own
    ON_BOARD = 8,    // below the chips
};

// The keys that follow the racetrack's neighbour width.
constexpr struct {
    const char* name;
    int textId;
    const char* text;
} WIDE_BETS[] = {
    {"btnWideBet0", 1701, "+0"},
    {"btnWideBet1", 1702, "+1"},
    {"btnWideBet2", 1703, "+2"},
    {"btnWideBet4", 1704, "+4"},
};

constexpr int AMOUNT_CAPTION_WIDTH = 76;  // their places reach over the frame of the amounts
constexpr int STATUS_WIDTH = 790;         // between the ornaments of its bar

constexpr size_t FOOTER_LINE = 23;  // the first line holds at least so much

constexpr int LANGUAGE_WITH_LONG_ZERO_GAME = 23;
constexpr size_t ITS_SECOND_LINE = 8;

constexpr int PAINT_CHARACTERS = 10;
constexpr int PAINT_WIDTH = 58;  // beside the key's sign

constexpr int CHIP_FACE = 46;  // the width of a chip that a text may take
constexpr TScreenFont MAX_BET_FONT{"AppFont.ttf", 18};

TPicture LoadPlaced(const char* place, const std::string& file) {
    const TScreenArea& area = PictureArea(place);
    return LoadPicture(file, area.width, area.height);
}

}  // namespace

struct TBottomPanelZERK2::TKey {
    const char* name;
    int textId;  // 0: captioned elsewhere, or not at all
    const char* text;
    unsigned look;
    TStyleButton2* TBottomPanelZERK2::*member;
};

const TBottomPanelZERK2::TKey TBottomPanelZERK2::KEYS[] = {
    {"btnLock", 676, "Lock", ONE_LINE | AS_WRITTEN, &TBottomPanelZERK2::btnLock},
    {"btnStatistics", 624, "Info", ONE_LINE | AS_WRITTEN, nullptr},
    {"btnPay", 717, "Cash Out", ONE_LINE | AS_WRITTEN, &TBottomPanelZERK2::btnPay},
    {"btnDenomi", 0, "", SILENT, &TBottomPanelZERK2::btnDenomi},
    {"btnDenomiLimits", 0, "", SILENT, &TBottomPanelZERK2::btnDenomiLimits},
    {"btnLang", 0, "", 0, &TBottomPanelZERK2::btnLang},
    {"btnStart", 0, "", 0, &TBottomPanelZERK2::btnStart},
    {"btnHelp", 0, "", 0, nullptr},
    {"btnRepeat", 0, "", SILENT | ON_BOARD, &TBottomPanelZERK2::btnRepeat},
    {"btnUndo", 1714, "Undo", SILENT, nullptr},
    {"btnNeighb", 694, "Neighbor Bet", SILENT | ON_BOARD, nullptr},
    {"btnTrack", 697, "Track Layout", SILENT, &TBottomPanelZERK2::btnTrack},
    {"btnTrackToTable", 698, "Table View", SILENT, &TBottomPanelZERK2::btnTrackToTable},
    {"btnAdditionalRedLeft", 1722, "Left Reds", SILENT | ON_BOARD, nullptr},
    {"btnAdditionalBlackLeft", 1723, "Left Blacks", SILENT | ON_BOARD, nullptr},
    {"btnAdditionalRedRight", 1724, "Right Reds", SILENT | ON_BOARD, nullptr},
    {"btnAdditionalBlackRight", 1725, "Right Blacks", SILENT | ON_BOARD, nullptr},
    {"btnBigSeries", 1716, "Double Zero Game", SILENT, nullptr},
    {"btnSeries58", 1715, "Single Zero Game", SILENT, nullptr},
    {"btnOrphans", 691, "Orphans", SILENT, nullptr},
    {"btnBigSeriesTrack", 1716, "Double Zero Game", SILENT | ONE_LINE, nullptr},
    {"btnOrphansTrack", 691, "Orphans", SILENT | ONE_LINE, nullptr},
    {"btnSeries58Track", 1715, "Single Zero Game", SILENT | ONE_LINE, nullptr},
    {"btnMax", 693, "Crown", SILENT, nullptr},
    {"btnMem", 687, "Memory", SILENT, nullptr},
    {"btnPresets", 1720, "Presets", ONE_LINE, nullptr},
    {"btnShowChipsTransparent", 1734, "Hide Chips", ONE_LINE, nullptr},
    {"btnShowPossibleWins", 699, "Show Wins", ONE_LINE, nullptr},
};

TBottomPanelZERK2* TBottomPanelZERK2::Make(gcn::Container* parent, int x, int y, int width, int height,
                                           const TPayoutPanelMaker& makePayoutPanel) {
    if (!LoadBoard(new TBoardGraphicsZERK2)) return nullptr;
    return new TBottomPanelZERK2(parent, x, y, width, height, makePayoutPanel);
}

TBottomPanelZERK2::TBottomPanelZERK2(gcn::Container* parent, int x, int y, int width, int height,
                                     const TPayoutPanelMaker& makePayoutPanel)
    : TBottomPanel(parent, x, y, width, height, ReadLargeScreenSettings) {
    AddBoardPanel();
    AddTimeBar(*pBoardPanel, TIME_BAR_AREA, true);
    btnBesidePresets = AddButton("btnBesidePresets", "", 0, 0, width, height, nullptr, "", 0);
    btnBesidePresets->sound.clear();
    AddKeys();
    AddBetMode();
    AddWideBets();
    AddMiniatures();
    AddLastWin();
    AddJackpot();
    AddChips();
    AddTexts();
    AddHistoryBar();
    AddPopUps(parent, makePayoutPanel);

    RefreshWinNumberHistory();
    OnLanguageChange();
    ShowView(TScreenView::Table);
    pClient->SetBettingChipValue(ChipValue(selectedChip));
    KeepWinsOutOfCreditUntilShown();
    pApp->AddActionListener(Action::OnPayOUT, this, &TBottomPanelZERK2::OnPayOut);
    pApp->AddActionListener(Action::PayoutBelowACoin, this, &TBottomPanelZERK2::EndAutoRepeat);
    // Repeated, they would be refused in every game.
    pApp->AddActionListener(Action::ClientBetsTableMINLimited, this, &TBottomPanelZERK2::EndAutoRepeat);
}

// --- Keys

TStyleButton2* TBottomPanelZERK2::AddKey(const TKey& key) {
    const TButtonPlace& place = ButtonPlace(key.name);
    const TScreenArea& area = place.area;
    TPanelBase& panel = key.look & ON_BOARD ? static_cast<TPanelBase&>(*pBoardPanel) : *this;
    gcn::SDLTrueTypeFont* font = LoadFont(place.font.file, place.font.size);
    TStyleButton2* button =
        place.view == TScreenView::Track
            ? panel.AddButtonFromTrack(place.eventId, "", area.x, area.y, area.width, area.height, "", font,
                                       0, place.captionOffsetY, place.color)
            : panel.AddButton(place.eventId, "", area.x, area.y, area.width, area.height, "", font, 0,
                              place.captionOffsetY, place.color);
    if (&panel != this) button->addActionListener(this);
    if (key.look & SILENT) button->sound.clear();
    button->showCaption2 = true;
    return button;
}

void TBottomPanelZERK2::AddKeys() {
    for (const TKey& key : KEYS) {
        keys.push_back(AddKey(key));
        if (key.member) this->*key.member = keys.back();
    }
    btnStart->highImage = btnStart->downImage;
    btnStart->disabledCaptionColor = btnStart->captionColor;
    btnStart->setEnabled(false);

    const TScreenArea& repeat = ButtonPlace("btnRepeat").area;
    btnRepeat->highImage =
        SubImage(SurfaceOf(pimgDisableTrack.get()), repeat.x, repeat.y, repeat.width, repeat.height);
    btnRepeat->longPressInterval = 500;
}

void TBottomPanelZERK2::AddBetMode() {
    const TButtonPlace& place = ButtonPlace("btnBetMode");
    btnBetMode =
        AddRadioButton(place.eventId, "", "grpBetMode", place.area.x, place.area.y, place.area.width,
                       place.area.height, LoadFont(place.font.file, place.font.size), 0, 0, place.color);
    btnBetMode->showCaption2 = true;
    btnBetMode->lineSpacing = 32;
    btnBetMode->unmarkOnClick = true;
    btnBetMode->markOnPress = false;
    SetBetMode(settings.TouchBetMode == 0);
}

void TBottomPanelZERK2::AddWideBets() {
    for (const auto& wideBet : WIDE_BETS) {
        const TButtonPlace& place = ButtonPlace(wideBet.name);
        const TScreenArea& area = place.area;
        wideBets.push_back(
            AddRadioButtonFromTrack(place.eventId, "", "grpWideBets", area.x, area.y, area.width, area.height,
                                    LoadFont(place.font.file, place.font.size), 0, 0, place.color));
    }
    wideBets.front()->setMarked(true);
}

void TBottomPanelZERK2::AddChips() {
    for (int i = 0; i < CHIP_BUTTONS; ++i) {
        const TButtonPlace& place = CHIP_BUTTON_PLACES[static_cast<size_t>(i)];
        const TScreenArea& area = place.area;
        const std::string file = "chip" + std::to_string(i);
        const TPanelButtonImages images{LoadPicture(file + "_D.png", area.width, area.height), nullptr,
                                        LoadPicture(file + "_N.png", area.width, area.height), nullptr};
        chips[i] = AddRadioButtonCustom(place.eventId, "", "grpCHIPS", area.x, area.y, area.width,
                                        area.height, &images, LoadFont(place.font.file, place.font.size), 0,
                                        place.captionOffsetY, place.color);
        chips[i]->markOnPress = false;
        chips[i]->showCaption2 = true;
    }
    chips[selectedChip]->setMarked(true);
}

// --- Pictures

TStyleLights2* TBottomPanelZERK2::AddMiniature(const char* place, const std::string& folder,
                                               TScreenPoint offset) {
    const TScreenArea& area = PictureArea(place);
    auto* miniature = new TStyleLights2(LoadPlaced(place, folder + "Background.png"), this, area.x, area.y,
                                        area.width, area.height);
    for (int number = 0; number < NUMBERS; ++number) {
        const TTrimmedPicture light =
            Trimmed(LoadPicture(folder + "MiniLight_" + std::to_string(number) + ".png"));
        miniature->addLight(offset.x + light.x, offset.y + light.y, static_cast<unsigned>(number),
                            {nullptr, light.picture, nullptr, nullptr}, OUTSIDE_BET_KINDS);
    }
    return miniature;
}

void TBottomPanelZERK2::AddMiniatures() {
    pMiniTrack = AddMiniature("miniTrack", "00MiniTrack/", {41, 45});
    pMiniTable = AddMiniature("miniTable", "00MiniTable/", {4, 36});
}

void TBottomPanelZERK2::AddLastWin() {
    const TScreenArea& area = PictureArea("lastWin");
    pLastWin = new TStyleImageList(this, area.x, area.y, area.width, area.height);
    const auto load = [](const std::string& number) {
        return LoadPlaced("lastWin", "00_WinNumbers/LastWin" + number + ".png");
    };
    for (int number = 0; number < NUMBERS; ++number) pLastWin->AddImage(load(NumberCaption(number)));
    pLastWin->noneImage = load("None");
}

void TBottomPanelZERK2::AddJackpot() {
    if (!pJackpotClient || pJackpotClient->Available == 0) return;
    jackpot = std::make_unique<TJackpotArea>(this);
    pJackpotBanner = new TPanelBase(this, 0, 0, getWidth(), getHeight());
    pJackpotBanner->SetBackGroundImage(LoadPlaced("jackpotBanner", "JackpotWin.png"));
    const TLabelPlace& amount = LabelPlace("lblJackpotAmount");
    lblJackpotAmount = new TFittingLabel(amount);
    pJackpotBanner->add(lblJackpotAmount, amount.area.x, amount.area.y);
}

void TBottomPanelZERK2::AddHistoryBar() {
    const TScreenArea& area = PictureArea("historyBar");
    auto* bar = new TStyleNumberBar2(HISTORY_TILES, 4, 10, 53, 53, 0xCDCDCD, this, area.x, area.y, area.width,
                                     area.height, LoadFont("NumbersHistoryFont.ttf", 26));
    const auto load = [](const char* look) {
        const auto tile = [look](const char* name) {
            return LoadPicture(std::string(name) + look + ".png", 53, 53);
        };
        return TNumberTiles{nullptr,         tile("RedNum"),  tile("GrnNum"), tile("BlkNum"),
                            tile("RedNumL"), tile("GrnNumL"), tile("BlkNumL")};
    };
    bar->SetTiles(load("_full"));
    bar->altTiles = bar->downTiles = load("_empty");
    pHistoryBar = bar;
}

// --- Texts

TStyleLabel* TBottomPanelZERK2::AddText(const char* name, int fontSize, int textWidth) {
    const TLabelPlace& place = LabelPlace(name);
    auto* label = new TFittingLabel(place, fontSize, textWidth);
    add(label, place.area.x, place.area.y);
    return label;
}

// It counts up to what was won.
void TBottomPanelZERK2::AddWin() {
    const TLabelPlace& place = LabelPlace("lblWin");
    const TScreenArea& area = place.area;
    lblWin = new TStyleOdoValueLabel("", area.x, area.y, area.width, area.height + 1, place.color);
    lblWin->setFont(LoadFont(place.font.file, settings.BalanceFontSize));
    lblWin->setAlignment(gcn::Graphics::RIGHT);
    lblWin->setOdoConfig(WIN_STEP_MS, 0, true, false);
    lblWin->risingColor = lblWin->normalColor;
    lblWin->decimals = 2;
    add(lblWin);
}

void TBottomPanelZERK2::AddTexts() {
    lblStatus = AddText("lblStatus", settings.StatusFontSize, STATUS_WIDTH);
    lblCreditCaption = AddText("lblCreditCaption", 0, AMOUNT_CAPTION_WIDTH);
    lblCredit = AddText("lblCredit", settings.BalanceFontSize);
    lblBetCaption = AddText("lblBetCaption", 0, AMOUNT_CAPTION_WIDTH);
    lblBet = AddText("lblBet", settings.BalanceFontSize);
    lblWinCaption = AddText("lblWinCaption", 0, AMOUNT_CAPTION_WIDTH);
    AddWin();
    lblMaxWinCaption = AddText("lblMaxWinCaption");
    lblMaxWin = AddText("lblMaxWin", settings.BalanceFontSize);
    lblMaxWinCaption->setVisible(!jackpot);
    lblMaxWin->setVisible(!jackpot);

    lblStationCaption = AddText("lblStationCaption");
    AddText("lblStation")->setCaption(pApp->GetParam("PLAYSTATION_NUMBER")->AsString());
    lblGameId = AddText("lblGameId");
    lblGameId->setVisible(settings.ShowGameId != 0);
    lblFooter1 = AddText("lblFooter1");
    lblFooter2 = AddText("lblFooter2");
    lblWeb = AddText("lblWeb");
    lblNotice = AddText("lblNotice");

    const TScreenArea& toggle = PictureArea("creditToggle");
    btnCreditToggle->setPosition(toggle.x, toggle.y);
    btnCreditToggle->setSize(toggle.width, toggle.height);
    btnCreditToggle->requestMoveToTop();
}

// --- Windows that open over the rest

void TBottomPanelZERK2::AddPopUps(gcn::Container* parent, const TPayoutPanelMaker& makePayoutPanel) {
    const TScreenArea& presets = PictureArea("presetsPopUp");
    pPresets = new TPresetsPanelZERK2(this, presets.x, presets.y, presets.width, presets.height);

    const TScreenArea& statistics = PictureArea("statisticsWindow");
    pStatistics = new TStatisticsFrame(this, "", statistics.x, statistics.y, statistics.width,
                                       statistics.height, GAMES_IN_STATISTICS);
    pBoardPanel->window = pStatistics;

    pSelector = new TVirtualCreditSelect(this, getX(), getY(), getWidth(), getHeight(),
                                         settings.SelectWhilePlaying != 0);
    pSelector->setFocusable(false);

    AddKeypad(parent, makePayoutPanel, {getWidth() / 2 - 150, getHeight() / 2 - 250, 300, 500});
    AddMessageBox(parent, PictureArea("messageBox"));
    AddLockPicture(parent, PictureArea("lockPicture"));
}

void TBottomPanelZERK2::ShowView(TScreenView view) {
    const auto show = [view](gcn::Widget* widget, TScreenView in) {
        SetVisible(widget, in == TScreenView::Both || in == view);
    };
    for (size_t i = 0; i < keys.size(); ++i) show(keys[i], ButtonPlace(KEYS[i].name).view);
    for (TStyleRadioButton* wideBet : wideBets) show(wideBet, TScreenView::Track);
    show(pMiniTrack, TScreenView::Table);
    show(pLastWin, TScreenView::Table);
    show(pMiniTable, TScreenView::Track);
}

// --- Captions. The first default that is given for a text is the one that the database keeps.

void TBottomPanelZERK2::CaptionKeys() {
    for (size_t i = 0; i < keys.size(); ++i) {
        const TKey& key = KEYS[i];
        if (key.textId == 0) continue;
        std::string text = LanguageText(key.textId, key.text);
        if (!(key.look & AS_WRITTEN)) text = InCapitals(text);
        const TButtonPlace& place = ButtonPlace(key.name);
        const bool isLongZeroGame =
            key.textId == 1716 && btnLang->captionLanguage == LANGUAGE_WITH_LONG_ZERO_GAME;
        const TTwoLines lines = key.look & ONE_LINE
                                    ? TTwoLines{text, ""}
                                    : SplitAtBlank(text, isLongZeroGame ? ITS_SECOND_LINE : 0);
        const TScreenFont font = key.textId == 1720 ? PresetsKeyFont(text) : place.font;
        CaptionKey(*keys[i], font, place.secondLineSize, lines);
    }
}

void TBottomPanelZERK2::CaptionLimits() {
    const TButtonPlace& worth = ButtonPlace("btnDenomi");
    CaptionKey(*btnDenomi, worth.font, worth.secondLineSize, {CreditWorthText(), ""});
    if (!pBets || !pBets->pCurrentStake) return;
    const TButtonPlace& limits = ButtonPlace("btnDenomiLimits");
    CaptionKey(*btnDenomiLimits, limits.font, limits.secondLineSize,
               LimitLines(*pClient, *pBets->pCurrentStake));
}

void TBottomPanelZERK2::CaptionCredit() {
    lblCreditCaption->setCaption(showsCredits ? InCapitals(LanguageText(1011, "Credit")) : Currency);
}

void TBottomPanelZERK2::CaptionRepeat() {
    const std::string text = repeatText == ERepeatText::AutoRepeat ? LanguageText(1721, "Auto Repeat")
                             : repeatText == ERepeatText::Double   ? LanguageText(1717, "Double")
                                                                   : LanguageText(696, "Repeat");
    const TButtonPlace& place = ButtonPlace("btnRepeat");
    CaptionKey(*btnRepeat, place.font, place.secondLineSize, SplitAtBlank(InCapitals(text)));
}

void TBottomPanelZERK2::CaptionFooter() {
    const TTwoLines lines =
        SplitAtBlank(LanguageText(765, "Malfunction voids all plays and pays."), FOOTER_LINE);
    lblFooter1->setCaption(lines.first);
    lblFooter2->setCaption(lines.second);
    const std::string address = LanguageText(1790, "");  // the casino's, if it has entered one
    lblWeb->setCaption(address);
    lblNotice->setCaption(LanguageText(1794, "Players must be 18 or over."));
    lblNotice->setY(LabelPlace("lblNotice").area.y - (address.empty() ? 8 : 0));  // the middle of its plate
}

void TBottomPanelZERK2::refreshChipsValues() {
    TBottomPanel::refreshChipsValues();
    CaptionCredit();
    for (int i = 0; i < CHIP_BUTTONS; ++i) {
        const bool isMaxBet = ChipValue(i) == CHIP_MAX_BET;
        const TScreenFont& font = isMaxBet ? MAX_BET_FONT : CHIP_BUTTON_PLACES[static_cast<size_t>(i)].font;
        chips[i]->setFont(FittingFont(font, chips[i]->getCaption(), CHIP_FACE));
        chips[i]->caption2 = isMaxBet ? "bet" : "";
    }
    ShowEraser(eraser);
}

void TBottomPanelZERK2::ShowEraser(EEraser state) {
    eraser = state;
    if (ChipValue(0) != CHIP_ERASER) return;
    const std::string text = state == EEraser::ClearAll ? LanguageText(1718, "Clear All")
                             : state == EEraser::Denied ? LanguageText(1719, "Denied")
                                                        : LanguageText(695, "Clear");
    const TButtonPlace& place = CHIP_BUTTON_PLACES[0];
    SetSecondLine(*chips[0], {"AppFont.ttf", place.secondLineSize}, text);
}

void TBottomPanelZERK2::OnLanguageChange() {
    btnLang->captionLanguage = pLangMessages->CurrentLangID;
    btnLang->setCaption("SELECT LANGUAGE", 3);
    CaptionKeys();
    CaptionLimits();
    CaptionRepeat();
    CaptionFooter();
    refreshChipsValues();
    lblBetCaption->setCaption(InCapitals(LanguageText(1013, "BET")));
    lblWinCaption->setCaption(InCapitals(LanguageText(1012, "WIN")));
    lblMaxWinCaption->setCaption(InCapitals(LanguageText(1016, "MAX WIN")));
    lblStationCaption->setCaption(LanguageText(790, "Player"));
    wordGame = LanguageText(768, "Game");
    for (size_t i = 0; i < wideBets.size(); ++i) {
        const TButtonPlace& place = ButtonPlace(WIDE_BETS[i].name);
        CaptionKey(*wideBets[i], place.font, place.secondLineSize,
                   {InCapitals(LanguageText(WIDE_BETS[i].textId, WIDE_BETS[i].text)), ""});
    }
    CaptionBetMode();
    if (jackpot) jackpot->OnLanguageChange();
}

// The picture has its sign at the right of the first line: blanks push the text away from it.
void TBottomPanelZERK2::CaptionBetMode() {
    const TButtonPlace& place = ButtonPlace("btnBetMode");
    std::string paint = InCapitals(LanguageText(1707, "Paint"));
    const TScreenFont font = Fitting(place.font, paint, PAINT_WIDTH);
    const auto width = [&](const std::string& text) {
        return LoadFont(font.file, font.size)->getWidth(text);
    };
    const int textWidth = width(paint);
    paint.append(static_cast<size_t>(std::max(0, PAINT_CHARACTERS - CharacterCount(paint))), ' ');
    while (width(paint) < 2 * textWidth - PAINT_WIDTH / 2) paint += ' ';
    CaptionKey(*btnBetMode, font, place.secondLineSize, {paint, InCapitals(LanguageText(1706, "Drag&Drop"))});
}
