#include "variants/station-1024/jackpot_info.h"

#include "framework/my_utils.h"
#include "station/data/jackpot_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/drawing/utf8_text.h"
#include "station/screen/amount_text.h"
#include "variants/station-1024/panel_places.h"
#include "variants/station-1024/text_line.h"

using namespace screen1024;

namespace {
constexpr int POT_SIZE = 22;
}

TJackpotInfo::TSide TJackpotInfo::AddSide(gcn::Container* parent, const char* picture, bool doubleZero) {
    auto* panel = new TPanelBase(parent, JACKPOT.x, JACKPOT.y, JACKPOT.width, JACKPOT.height);
    panel->setFocusable(false);
    panel->SetBackGroundImage(LoadPicture(picture, JACKPOT.width, JACKPOT.height));
    return {panel, AddTextLine(*panel, POT, POT_SIZE, gcn::Graphics::RIGHT),
            AddTextLine(*panel, JackpotBetLine(doubleZero), 0, gcn::Graphics::RIGHT,
                        doubleZero ? 0x000000 : 0xFFFFFF)};
}

TJackpotInfo::TJackpotInfo(gcn::Container* parent, bool doubleZero)
    : on(AddSide(parent, "JackpotBack.png", doubleZero)),
      off(AddSide(parent, "JackpotBackDisabled.png", doubleZero)),
      luckyNumber(AddTextLine(*on.panel, LUCKY_NUMBER, POT_SIZE, gcn::Graphics::CENTER)) {}

std::string TJackpotInfo::MinBetText(bool inCredits) const {
    const int credits = source.MinBetCredits();
    if (credits == 0) return "";
    return LanguageText(1526, "Min Bet") + " jp = " +
           (inCredits ? MyUtils::int2str(credits) + " " + MyUtils::ToLowercase(LanguageText(709, "Credit"))
                      : MoneyText(*TPanelBase::pClient, credits) + " " + InCapitals(TPanelBase::Currency));
}

void TJackpotInfo::Refresh(bool inCredits) {
    if (!TPanelBase::pJackpotClient) return;
    const TJackpotFacts facts = source.Facts();
    const TJackpotLook look = JackpotLook(facts);
    on.panel->setVisible(look.takesPart);
    off.panel->setVisible(!facts.isJackpotGame &&
                          (look.showsPot || TPanelBase::pJackpotClient->Available != 0));
    luckyNumber->setCaption(look.ball);
    const TSide& shown = look.takesPart ? on : off;
    shown.pot->setCaption(look.showsPot ? source.PotInMoney() : "");
    shown.minBet->setCaption(look.showsPot ? MinBetText(inCredits) : "");
}
