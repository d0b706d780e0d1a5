#include "station/screen/virtual_credit_select.h"

#include <algorithm>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/human_input_devices.h"
#include "station/game/bets/bet_rules.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/screen/amount_text.h"
#include "station/screen/fitting_text.h"
#include "station/screen/shade.h"

using brix2::pApp;

namespace {

constexpr char KEY_FONT[] = "AppFont.ttf";

// Each answers to a key of the button keyboard too, which the second line names.
struct TSelectKey {
    const char* id;
    const char* keyboardKey;
};
constexpr TSelectKey DENOMINATION_KEYS[DENOMINATIONS] = {
    {"btn1st12", "[ 1st12 ]"}, {"btn2nd12", "[ 2nd12 ]"}, {"btn3rd12", "[ 3rd12 ]"}};
constexpr TSelectKey STAKE_KEYS[STAKES] = {{"btn1", "[ 1 ]"},   {"btn4", "[ 4 ]"},   {"btn7", "[ 7 ]"},
                                           {"btn10", "[ 10 ]"}, {"btn13", "[ 13 ]"}, {"btn16", "[ 16 ]"},
                                           {"btn19", "[ 19 ]"}, {"btn22", "[ 22 ]"}};

template <size_t Count>
int SlotOf(const TSelectKey (&keys)[Count], const std::string& id) {
    const auto key = std::find_if(keys, keys + Count, [&](const TSelectKey& one) { return id == one.id; });
    return key == keys + Count ? -1 : static_cast<int>(key - keys);
}

// Each line as large as the key allows.
void CaptionSelectKey(TStyleButton2& key, const TTwoLines& lines) {
    constexpr int FREE = 12;  // above and below the text
    const TScreenFont largest{KEY_FONT, (key.getHeight() - FREE) * 2 / 5};
    const auto sizeOf = [&](const std::string& line) {
        return Fitting(largest, line, key.getWidth() - 2 * KEY_MARGIN).size;
    };
    const auto [smaller, larger] = std::minmax({sizeOf(lines.first), sizeOf(lines.second)});
    const int size = larger - smaller <= 2 ? smaller : larger;  // nearly alike would look like a mistake
    CaptionKey(key, {KEY_FONT, size}, size, lines);
}

}  // namespace

TVirtualCreditSelect::TVirtualCreditSelect(gcn::Container* parent, int x, int y, int width, int height,
                                           bool hotChangeAllowed, const TSelectorPlaces& places)
    : TPanelBase(parent, x, y, width, height), HotChangeAllowed(hotChangeAllowed), places(places) {
    const TScreenArea& window = places.window;
    SetBackGroundImage(LoadPicture(places.background, window.width, window.height), window.x, window.y);
    ReadParameters();
    Apply(Denominations.coefficients[0]);
    AddDenominationButtons();
    AddStakeButtons();
    Caption();
    pApp->AddActionListener(Action::VirtualCreditSelectShow, this, &TVirtualCreditSelect::Show);
    pApp->AddActionListener(Action::OnPayOUT, this, &TVirtualCreditSelect::OnBetsOpen);
}

void TVirtualCreditSelect::ReadParameters() {
    if (!pDBSrv) return;
    const std::string station = pApp->GetParam("ClientIP")->AsString();
    const auto read = [&](const std::string& name, int defaultValue, const char* caption,
                          const char* description, int language) {
        return static_cast<int>(
            pDBSrv->ReadOrAddNumber(station, name, defaultValue, caption, description, language));
    };
    const auto coefficient = [&](const char* name, const char* caption, const char* description) {
        return std::max(1, read(name, 1, caption, description, PARAMETER_LANGUAGE));
    };
    pDBSrv->InTransaction([&] {
        Mode = DenominationMode(*pDBSrv, station);
        Denominations.coefficients = {
            coefficient("VIRTUAL_CREDIT_COEFF_1", "VirtualCreditCoefficient1",
                        "Koeficient, s katerim množimo osnovne kredite za prvo denominacijo"),
            coefficient("VIRTUAL_CREDIT_COEFF_2", "VirtualCreditCoefficient2",
                        "Koeficient, s katerim množimo osnovne kredite za drugo denominacijo"),
            coefficient("VIRTUAL_CREDIT_COEFF_3", "VirtualCreditCoefficient3",
                        "Koeficient, s katerim množimo osnovne kredite za tretjo denominacijo")};
        Denominations.allowIndivisible =
            read("ALLOW_INDIVISIBLE_DENOMINATIONS", 1, "AllowIndivisibleDenomies",
                 "If true, the player will be able to select the denomination although his credit balance "
                 "may not display well.",
                 DEFAULT_LANGUAGE) != 0;
        return 0;
    });
}

TStyleButton2* TVirtualCreditSelect::AddKey(const char* id, const char* pictures,
                                            const TScreenArea& areaInWindow) {
    const auto& [x, y, width, height] = areaInWindow;
    const TPanelButtonImages images =
        pictures ? LoadButtonImages(pictures, width, height) : TPanelButtonImages{};
    return AddButton(id, "", places.window.x + x, places.window.y + y, width, height, &images, "", 0xFFFFFF);
}

void TVirtualCreditSelect::AddDenominationButtons() {
    const auto lefts = DenominationPlaces(Denominations, places.window.width);
    std::vector<int> row;
    for (int i = 0; i < DENOMINATIONS; ++i)
        if (Denominations.IsOffered(i)) row.push_back(lefts[static_cast<size_t>(i)]);
    const TSelectKeys keys = PlaceSelectKeys(row, places.denominationY, places, places.window.width);
    const TSelectFrame& card = places.denominationFrame;
    auto area = keys.areas.begin();
    for (int i = 0; i < DENOMINATIONS; ++i) {
        const char* const id = DENOMINATION_KEYS[i].id;
        const bool isOffered = Denominations.IsOffered(i);
        const TScreenArea key = isOffered ? *area++ : keys.areas.front();
        if (card.picture)
            Cards[i] = AddKey(id, card.picture,
                              {key.x + card.area.x, key.y + card.area.y, card.area.width, card.area.height});
        DenomiButtons[i] = AddKey(id, card.picture ? nullptr : keys.pictures, key);
        DenomiButtons[i]->showCaption2 = true;
        if (Cards[i])  // without a picture a disabled key has no caption either
            DenomiButtons[i]->setDisabledImage(SubImage(SurfaceOf(Cards[i]->disabledImage.get()),
                                                        -card.area.x, -card.area.y, key.width, key.height));
        for (TStyleButton2* button : {Cards[i], DenomiButtons[i]}) {
            if (!button) continue;
            button->sound = "menu_validate.wav";
            button->setVisible(Mode == MODE_DENOMINATIONS && isOffered);
        }
    }
}

void TVirtualCreditSelect::AddStakeButtons() {
    const auto stake = [](int slot) { return pBets ? pBets->GetStake(slot) : nullptr; };
    for (int slot = 0; slot < STAKES; ++slot)
        if (stake(slot)) ++StakeButtonCount;
    if (const auto& [picture, place] = places.stakesFrame; Mode == MODE_STAKES && picture) {
        auto* frame = new TStyleContainer(this, place.x, place.y, place.width, place.height);
        frame->SetBackGroundImage(LoadPicture(picture, place.width, place.height));
        frame->setTabInEnabled(false);
    }
    const TSelectKeys keys =
        PlaceSelectKeys(StakePlaces(StakeButtonCount, places), places.stakeY, places, places.window.width);
    auto area = keys.areas.begin();
    for (int slot = 0; slot < STAKES; ++slot) {
        if (!stake(slot)) continue;
        StakeButtons[slot] = AddKey(STAKE_KEYS[slot].id, keys.pictures, *area++);
        StakeButtons[slot]->showCaption2 = true;
        StakeButtons[slot]->setVisible(Mode == MODE_STAKES);
    }
}

void TVirtualCreditSelect::Caption() {
    const bool hasKeyboard = pHID && pHID->GetKeyboardType() != 0;
    for (int i = 0; i < DENOMINATIONS; ++i) {
        const double worth = pClient->CreditToMoney(Denominations.coefficients[static_cast<size_t>(i)]);
        const std::string credit = "1 " + LanguageText(709, "Credit") + " =";
        const std::string money = MyUtils::currency2string(worth) + " " + Currency;
        CaptionSelectKey(*DenomiButtons[i],
                         hasKeyboard ? TTwoLines{credit + " " + money, DENOMINATION_KEYS[i].keyboardKey}
                                     : TTwoLines{credit, money});
    }
    for (int slot = 0; slot < STAKES; ++slot) {
        if (StakeButtons[slot])
            CaptionSelectKey(*StakeButtons[slot], LimitLines(*pClient, *pBets->GetStake(slot)));
    }
}

bool TVirtualCreditSelect::HasChoice() const {
    return Mode == MODE_STAKES ? StakeButtonCount > 1 : Denominations.HasChoice();
}

// The game client refuses it while credits are on the table.
void TVirtualCreditSelect::Apply(int coefficient) {
    pClient->SetVirtualCreditCoefficient(coefficient);
}

// It is announced only where it changes something.
void TVirtualCreditSelect::ApplyFirst() {
    const int first = Denominations.coefficients[0];
    if (pClient->GetVirtualCreditCoefficient() != first) Apply(first);
}

int TVirtualCreditSelect::OnShow() {
    Caption();
    return 0;
}

int TVirtualCreditSelect::AfterShow() {
    if (!StaysOpen()) Hide();
    return 0;
}

bool TVirtualCreditSelect::StaysOpen() {
    const bool hasFreeCredit = pClient->GetClientBetCredit() == 0 && pClient->GetClientPlayCredit() != 0;
    if (!hasFreeCredit || HotChangeAllowed || answeredInGame == pClient->RegGameId) return false;
    if (HasPlayableChoice()) return true;
    if (Mode != MODE_STAKES) ApplyFirst();
    return false;
}

bool TVirtualCreditSelect::HasPlayableChoice() const {
    const int credits = pClient->GetClientPlayCredit();
    if (Mode == MODE_STAKES) {
        for (int slot = 0; slot < STAKES && StakeButtonCount > 1; ++slot)
            if (IsEnoughToBet(pBets->GetStake(slot), credits, pClient->GetVirtualCreditCoefficient()))
                return true;
        return false;
    }

    const auto& [first, second, third] = Denominations.coefficients;
    const bool allEqual = first == second && second == third;
    if (Mode != MODE_DENOMINATIONS || !Denominations.HasChoice() || allEqual) return false;
    for (int i = 0; i < DENOMINATIONS; ++i)
        if (Denominations.IsOffered(i) && Denominations.Fits(i, credits) &&
            IsEnoughToBet(pBets->pCurrentStake, credits, Denominations.coefficients[static_cast<size_t>(i)]))
            return true;
    return false;
}

void TVirtualCreditSelect::logic() {
    if (!isVisible()) return;
    const int credits = pClient->GetClientPlayCredit();
    for (int i = 0; i < DENOMINATIONS; ++i)
        for (TStyleButton2* button : {Cards[i], DenomiButtons[i]})
            SetEnabled(button, Denominations.Fits(i, credits));
    logicChildren();
}

void TVirtualCreditSelect::draw(gcn::Graphics* graphics) {
    if (places.window.width < getWidth()) ShadeBelow(*graphics, *this, places.inView);
    TPanelBase::draw(graphics);
}

bool TVirtualCreditSelect::IsTouchable(const gcn::Widget& child) const {
    for (int i = 0; i < DENOMINATIONS; ++i)
        if (Cards[i] && &child == DenomiButtons[i]) return false;
    return true;
}

void TVirtualCreditSelect::action(const std::string& eventId, gcn::Widget*) {
    if (!isVisible()) return;
    if (const int slot = SlotOf(DENOMINATION_KEYS, eventId); slot >= 0) {
        if (!DenomiButtons[slot]->isVisible()) return;
        Apply(Denominations.coefficients[static_cast<size_t>(slot)]);
    } else if (const int stake = SlotOf(STAKE_KEYS, eventId); stake >= 0) {
        if (!StakeButtons[stake]) return;
        pBets->setStake(pBets->GetStake(stake)->StakeValue);
    } else if (eventId != "btnClear") {
        return;
    }
    answeredInGame = pClient->RegGameId;
    Hide();
}

void TVirtualCreditSelect::OnBetsOpen() {
    answeredInGame = -1;
    if (isNextDue) BeginAnew();
    if (pClient->GetClientPlayCredit() != 0) return;
    Hide();
    if (!pClient->IsPlayerPresent()) BeginAnew();
}

// With the first denomination, or the lowest stake. The last one's bets keep theirs until the next game, or
// REPEAT would bet another amount. The next player may have paid in by then.
void TVirtualCreditSelect::BeginAnew() {
    answeredInGame = -1;
    if (pBets->Count() == 0) ApplyFirst();
    isNextDue = pClient->GetVirtualCreditCoefficient() != Denominations.coefficients[0];
    if (Mode != MODE_STAKES || !pBets->pCurrentStake) return;
    const int lowest = pBets->getMinimalStakeValueCredits();
    isNextDue |= pBets->pCurrentStake->StakeValue != lowest && pBets->setStake(lowest) == 0;
}

void TVirtualCreditSelect::HotChange() {
    if (!HotChangeAllowed) return;
    if (Mode == MODE_STAKES) {
        const TBetStake* stake = pBets->pCurrentStake;
        // The bets of a finished game keep theirs until the next one.
        if (stake && pBets->setStake(pBets->getNextStakeValueCredits(stake->StakeValue)) == 0)
            pApp->GenerateAction(Action::ClientBetsDeniedNoneGiven);
        return;
    }
    if (pClient->GetClientBetCredit() == 0) isNextDue = false;  // he has chosen himself
    const int slot = Denominations.SlotAfter(pClient->GetVirtualCreditCoefficient());
    Apply(Denominations.ValidFrom(slot, pClient->GetClientPlayCredit()));
}
