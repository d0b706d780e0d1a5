#include "station/gui/messages/action_messages.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/money_channels.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"

namespace {

constexpr int NO_TEXT = TActionMessage::NO_TEXT;
constexpr int AMOUNT = TActionMessage::AMOUNT;

std::string Money(int64_t credits, TGameClient* client) {
    return client ? MyUtils::currency2string(client->CreditToMoney(credits)) : "";
}

std::string WithCurrency(const std::string& money) {
    return money + " " + brix2::pApp->GetParam("BILL_CURRENCY")->AsString();
}

}  // namespace

const std::vector<TActionMessage> ACTION_MESSAGES = {
    {Action::ClientBetsTableMINLimited, 224, 214, 225, 8000},
    {Action::ClientBetsTooLate, NO_TEXT, 224, 225, 8000},
    {Action::ClientBetsUnknown, 786, 787, NO_TEXT, 8000},
    {Action::ClientBetsLimited, NO_TEXT, 213, NO_TEXT, 200},
    {Action::ClientNotEnoughCreditNoneGiven, NO_TEXT, 206, NO_TEXT, 3500},
    {Action::OnPayIN, 763, AMOUNT, NO_TEXT, 3500},
    {Action::OnErrorPayIN, 1539, 1540, AMOUNT, 4000},
    {Action::OnErrorPayOUT, 1539, 1540, AMOUNT, 4000},
    {Action::OnPayOUT, 764, AMOUNT, NO_TEXT, 3500},
    {Action::PayoutBelowACoin, NO_TEXT, 226, 788, 3500},
    {Action::ClientWrongBetTypeNoneGiven, NO_TEXT, 222, NO_TEXT, 3500},
    {Action::PlayboardLockOnNoneGiven, NO_TEXT, 223, NO_TEXT, 3000},
    {Action::ClientLockOnNoneGiven, NO_TEXT, 207, NO_TEXT, 3000},
    {Action::SAPowerRestartPlaystationEnter, NO_TEXT, 101, 787, 30000},
    {Action::SAPowerRestartRouletteEnter, NO_TEXT, 100, 787, 30000},
    {Action::SAPowerShutdownRouletteEnter, NO_TEXT, 106, 787, 30000},
    {Action::SAOnMoneyCollect, 794, 787, NO_TEXT, 2000},
    {Action::SAOnOnlineSystemCommunicationError, 780, 1532, 788, 2000},
    {Action::SAEnterErrorRPCError, 780, 1533, 788, 2000},
    {Action::SAEnterErrorClientRegistration, 781, 788, NO_TEXT, 4000},
    {Action::SAEnterErrorClientUnregister, 782, 788, NO_TEXT, 4000},
    {Action::SAOnRegistrationError, 781, 788, NO_TEXT, 2000},
    {Action::SAOnUnregisterError, 782, 788, NO_TEXT, 2000},
    {Action::SAOnGameIDError, 783, 787, NO_TEXT, 4000},
    {Action::SAOnRepairDBError, 784, 787, NO_TEXT, 2000},
    {Action::SAOnCalculateWinTilt, 1512, 788, 1544, 2000},
    {Action::SAOnTransferWinTilt, 1512, 788, 1544, 2000},
    {Action::DBSrvTransactionError, 804, 52, 803, 5000},
    {Action::TicketReturned, NO_TEXT, 228, NO_TEXT, 3500},
    {Action::BillWaitingUserEscrowComfirm, NO_TEXT, 1524, NO_TEXT, 4000},
    {Action::ClientBetsDeniedNoneGiven, NO_TEXT, 221, NO_TEXT, 500},
};

void StoreDefaultTexts() {
    LanguageText(1539, "TRANSACTION ERROR !!!");
    LanguageText(1540, "Failed for amount");
    LanguageText(1532, "Online System Communication Error !!!");
    LanguageText(1533, "Roulette(RPC) Communication Error !!!");
    LanguageText(224, "YOUR BETS DID NOT COUNT");
    LanguageText(225, "You have your stake back.");
    LanguageText(226, "This is less than one coin.");
    LanguageText(228, "This ticket was not accepted.");
}

std::optional<TScreenText> TextOf(const TActionMessage& message, int64_t credits, TGameClient* client) {
    if (message.textId == AMOUNT) {
        if (client && IsCoin(client->GetLastMonConvID())) return std::nullopt;
        return TScreenText{"", WithCurrency(Money(credits, client)), "", message.titleId, 0, 0};
    }
    // They are open, and a lock has refused the touch.
    if (message.action == Action::ClientBetsDeniedNoneGiven && client && client->AreBetsOpen())
        return std::nullopt;
    if (message.action == Action::ClientBetsTableMINLimited) {
        const std::string text =
            LanguageText(214, "Below table minimum") + ": " + WithCurrency(Money(credits, client));
        return TScreenText{"", text, "", message.titleId, 0, message.text2Id};
    }
    if (message.text2Id == AMOUNT) {
        const std::string amount = credits > 0 ? Money(credits, client) : "Unknown Amount";
        return TScreenText{"", "", amount, message.titleId, message.textId, 0};
    }
    return TScreenText{"", "", "", message.titleId, message.textId, message.text2Id};
}
