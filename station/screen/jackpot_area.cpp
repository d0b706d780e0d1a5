#include "station/screen/jackpot_area.h"

#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/jackpot_client.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/drawing/utf8_text.h"
#include "station/gui/numbers/roulette_numbers.h"
#include "station/screen/amount_text.h"
#include "station/screen/fitting_text.h"
#include "station/screen/player_keys.h"

using brix2::pApp;

namespace {

TStyleLabel* AddText(TPanelBase* panel, const char* place) {
    const TLabelPlace& label = LabelPlace(place);
    auto* text = new TFittingLabel(label);
    panel->add(text, label.area.x - panel->getX(), label.area.y - panel->getY());
    return text;
}

}  // namespace

TJackpotArea::TSide TJackpotArea::AddSide(gcn::Container* parent, const char* place) {
    const TScreenArea& area = PictureArea(place);
    auto* panel = new TPanelBase(parent, area.x, area.y, area.width, area.height);
    panel->setFocusable(false);
    return {panel, AddText(panel, "lblPot"), AddText(panel, "lblJackpotMinBet")};
}

TJackpotArea::TJackpotArea(gcn::Container* parent)
    : on(AddSide(parent, "jackpotPanel")),
      off(AddSide(parent, "jackpotPanelOff")),
      redBall(LoadPicture("LuckyNumberRed.png")),
      blackBall(LoadPicture("LuckyNumberBlk.png")),
      greenBall(LoadPicture("LuckyNumberGrn.png")) {
    on.panel->SetBackGroundImage(LoadPicture("JackpotBack.png", on.panel->getWidth(), on.panel->getHeight()));
    off.panel->SetBackGroundImage(
        LoadPicture("JackpotBackDisabled.png", off.panel->getWidth(), off.panel->getHeight()));

    const TScreenArea& place = PictureArea("luckyNumber");
    ball = on.panel->AddButton("", "", place.x - on.panel->getX(), place.y - on.panel->getY(), place.width,
                               place.height, nullptr, "", 0xFFFFFF);
    ball->setFont(LoadFont("AppFont.ttf", 22));
    ball->captionMargin = 1;
    ball->setAlignment(gcn::Graphics::CENTER);
    ball->disabledCaptionColor = ball->captionColor;
    ball->setEnabled(false);
    OnLanguageChange();
}

void TJackpotArea::OnLanguageChange() {
    wordPotUnit = MyUtils::ToLowercase(LanguageText(1011, "Credit"));
    wordCredit = MyUtils::ToLowercase(LanguageText(709, "Credit"));
    wordMinBet = MyUtils::ToLowercase(LanguageText(1526, "Min Bet"));
}

std::string TJackpotArea::PotText(bool inCredits) const {
    TGameClient& client = *TPanelBase::pClient;
    const int64_t cents = TPanelBase::pJackpotClient->getPotValueCents();
    const double money = static_cast<double>(cents) / 100.0;
    if (inCredits)
        return MyUtils::int2str(client.CreditToVirtualCredit(client.MoneyToCredit(money))) + " " +
               wordPotUnit;
    return source.PotInMoney();
}

std::string TJackpotArea::MinBetText(bool inCredits) const {
    TGameClient& client = *TPanelBase::pClient;
    const int credits = source.MinBetCredits();
    if (credits == 0) return "";
    return "Jackpot " + wordMinBet + " = " +
           (inCredits ? MyUtils::int2str(credits) + " " + wordCredit
                      : MoneyText(client, credits) + " " + InCapitals(TPanelBase::Currency));
}

void TJackpotArea::ShowBall(const std::string& caption, int number) {
    ball->setVisible(!caption.empty());
    ball->setCaption(caption);
    const TNumberColor color = NumberColor(number);
    ball->setDisabledImage(color == TNumberColor::Red     ? redBall
                           : color == TNumberColor::Green ? greenBall
                                                          : blackBall);
}

void TJackpotArea::Refresh(bool inCredits) {
    const TJackpotClient& jackpot = *TPanelBase::pJackpotClient;
    const TJackpotLook look = JackpotLook(source.Facts());
    on.panel->setVisible(look.takesPart);
    off.panel->setVisible(!look.takesPart);
    ShowBall(look.ball, jackpot.LuckyNumber);
    const std::string pot = look.showsPot ? PotText(inCredits) : "";
    const std::string minBet = look.showsPot ? MinBetText(inCredits) : "";
    for (const TSide& side : {on, off}) {
        side.pot->setCaption(pot);
        side.minBet->setCaption(minBet);
    }
}
