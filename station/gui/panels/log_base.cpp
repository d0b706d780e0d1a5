#include "station/gui/panels/log_base.h"

#include <ctime>
#include <utility>

#include "framework/application.h"
#include "station/data/log_pieces.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/language_caption.h"

using brix2::pApp;

namespace {

constexpr int WHITE = 0xFFFFFF;
constexpr int BUTTONS_Y = 648;
constexpr int TITLE_HEIGHT = 30;
constexpr int ROW_HEIGHT = 20;
constexpr int WHOLE_TEXT_LINES = 3;
constexpr int WHOLE_TEXT_HEIGHT = 17;

std::string CurrentTime() {
    char text[32];
    const std::time_t now = std::time(nullptr);
    std::strftime(text, sizeof text, "%F %R", std::localtime(&now));
    return text;
}

}  // namespace

TLogBase::TLogBase(gcn::Container* parent, int x, int y, int width, int height)
    : TMenuPanelBase(parent, x, y, width, height),
      pDataSet(new TDBDataSet),
      pFont(LoadFont("AppFontSlim.ttf", 13)) {
    SetBackGroundImage(LoadPicture("SetupPanel.png", width, height));
    pCaptionLabel = AddLabel("LOG SHOW ", 25, 22, width - 50, 23, WHITE);
    pCaptionLabel->setAlignment(gcn::Graphics::CENTER);
    pDataSet->Pilot = DBPilot;
    pGrid = NewPage();
    pFocusWidget = pGrid->getList();

    const auto addKey = [this](int x, const char* id, const std::string& caption, const char* line2,
                               const char* sound = "menu_select.wav") {
        TStyleButton2* button = AddButton(id, caption, x, BUTTONS_Y, 80, 54, pPanelButtons, line2, WHITE);
        button->sound = sound;
        return button;
    };
    pBtnRed = addKey(572, "btnRed", "<-", "[ RED ]");
    pBtnBlack = addKey(652, "btnBlack", "->", "[ BLK ]");
    pBtnEven = addKey(492, "btnEven", "Pg Up", "[ EVN ]");
    pBtnOdd = addKey(732, "btnOdd", "Pg Down", "[ ODD ]");
    pBtnPrevPage = addKey(492, "btnEven", "PrevPage", "[ EVN ]");
    pBtnNextPage = addKey(732, "btnOdd", "NextPage", "[ ODD ]");
    addKey(12, "btnClear", LanguageText(608, "Exit"), "[ CLR ]", "menu_back.wav");
    addKey(92, "btnRepeat", LanguageText(611, "Refresh"), "[ RPT ]", "menu_validate.wav");

    pFilter = new TParamSlideValue(this, 172, BUTTONS_Y, 178, 53, nullptr, false, false);
    pFilter->addActionListener(this);
    pFilter->addKeyListener(this);
    AddKeyWithoutButton("btnHelp");
    AddKeyWithoutButton("btnPay");
    pTimeLabel = AddLabel("", 22, 627, 400, 23, WHITE);
    pTimeLabel->setFont(pFont);
}

TDBGrid* TLogBase::NewPage() {
    auto* page =
        new TDBGrid(pDataSet.get(), TITLE_HEIGHT, ROW_HEIGHT, this, 6, 55, getWidth() - 13, 578, pFont);
    page->getList()->addActionListener(this);
    page->getList()->addKeyListener(this);
    Pages.push_back(page);
    return page;
}

TDBGrid* TLogBase::AddPage() {
    if (Pages.size() >= MAX_PAGES) {
        pApp->WriteLog(brix2::LS_GUI | brix2::LT_ERROR,
                       "A report has too many pages: " + pCaptionLabel->getCaption());
        return nullptr;
    }
    TDBGrid* page = NewPage();
    page->Place(pGrid->getDimension());
    page->setTitleBarHeight(pGrid->getTitleBarHeight());
    page->setVisible(false);
    return page;
}

void TLogBase::ShowWhole(const char* field) {
    const gcn::Rectangle table = pGrid->getDimension();
    const int height = WHOLE_TEXT_LINES * WHOLE_TEXT_HEIGHT;
    pGrid->Place({table.x, table.y, table.width, table.height - height});
    for (int line = 0; line < WHOLE_TEXT_LINES; ++line) {
        wholeText.push_back(AddLabel("", 22, table.y + table.height - height + line * WHOLE_TEXT_HEIGHT,
                                     getWidth() - 44, WHOLE_TEXT_HEIGHT, WHITE));
        wholeText.back()->setFont(pFont);
    }
    pDataSet->KeyField = field;
    pGrid->setOnSelectFunction(OnRowSelected, this);
}

int TLogBase::OnRowSelected(void* report, const TDBField* text) {
    auto& self = *static_cast<TLogBase*>(report);
    std::string whole = text ? text->asString() : "";
    TDBDataSet& rows = *self.pDataSet;  // at the selected one
    const auto writer = [&rows] {
        const TDBField* const client = rows.GetFieldByName("CLIENT");
        return client ? client->asString() : "";
    };
    const std::string own = writer();  // another station may have written at the same time
    while (text && rows.Next() && writer() == own &&
           JoinPiece(whole, rows.GetFieldByName(rows.KeyField)->asString())) {
    }
    const auto lines = TextLines(*self.pFont, whole, self.getWidth() - 44);
    for (size_t i = 0; i < self.wholeText.size(); ++i)
        self.wholeText[i]->setCaption(i < lines.size() ? lines[i] : "");
    return 0;
}

int TLogBase::SetNavVisible(bool visible) {
    for (TStyleButton2* button : {pBtnBlack, pBtnRed, pBtnOdd, pBtnEven}) button->setVisible(visible);
    return 0;
}

int TLogBase::OnShow() {
    pTimeLabel->setCaption("Current Time: " + CurrentTime());
    for (TDBGrid* page : Pages) page->setVisible(page == pGrid);
    CurrentPage = 0;
    pFocusWidget = pGrid->getList();
    OnPageChange();
    const bool hasPages = Pages.size() > 1;
    pBtnNextPage->setVisible(hasPages);
    pBtnPrevPage->setVisible(hasPages);
    if (hasPages) {  // they stand in the same places
        pBtnOdd->setVisible(false);
        pBtnEven->setVisible(false);
    }
    RefreshData();
    return 0;
}

void TLogBase::RefreshData() {
    // The query holds up everything, so the message has to be drawn before it.
    if (!std::exchange(isQueryDue, true))
        pApp->RunOnceAfter(ONE_FRAME_MS, this, &TLogBase::GridRefresh, "TLogBase::GridRefresh, 30");
    ShowPleaseWait();
    OnRefresh();
}

void TLogBase::GridRefresh() {
    isQueryDue = false;
    Read(*pGrid);
    OnAfterGridRefresh();
    if (CurrentPage != 0) Pages[CurrentPage]->getList()->setSelected(pGrid->getList()->getSelected());
}

void TLogBase::Read(TDBGrid& grid) {
    if (grid.Refresh() != 0) ShowDatabaseError();
}

void TLogBase::OnAfterGridRefresh() {
    pGrid->SelectFirst();
}

void TLogBase::logic() {
    if (!isVisible()) return;
    if (pFilter->isVisible() && pFilter->GetintValue() != FilterValue) {
        FilterValue = static_cast<int>(pFilter->GetintValue());
        RefreshData();
    }
    logicChildren();
}

void TLogBase::TurnPage(size_t steps) {
    TDBGrid* const before = Pages[CurrentPage];
    CurrentPage = (CurrentPage + steps) % Pages.size();
    TDBGrid* const page = Pages[CurrentPage];
    page->setVisible(true);
    page->getList()->setSelected(before->getList()->getSelected());
    before->setVisible(false);
    OnPageChange();
}

void TLogBase::action(const std::string& eventId, gcn::Widget*) {
    if (!isVisible()) return;
    const bool hasPages = Pages.size() > 1;
    TDBGrid* const page = Pages[CurrentPage];
    if (eventId == "btnOdd") {
        hasPages ? TurnPage(1) : void(page->PageDown());
    } else if (eventId == "btnEven") {
        hasPages ? TurnPage(Pages.size() - 1) : void(page->PageUp());
    } else if (eventId == "btnRed") {
        page->Previous();
    } else if (eventId == "btnBlack") {
        page->Next();
    } else if (eventId == "btnRepeat") {
        RefreshData();
    } else if (eventId == "btnClear") {
        Hide();
    } else if (eventId == "btnHelp") {
        pFilter->NextValue();
        FilterValue = static_cast<int>(pFilter->GetintValue());
        RefreshData();
    }
}
