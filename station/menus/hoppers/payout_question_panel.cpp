#include "station/menus/hoppers/payout_question_panel.h"

#include <cstdlib>
#include <sstream>

#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"

namespace {

constexpr int LINES = 4;
constexpr size_t MOST_DIGITS = 5;

}  // namespace

// No two questions, nor the menu's "Unlock", share a place or a key: whoever presses twice answers once.
TPayoutQuestionPanel::TPayoutQuestionPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TMenuPanelBase(parent, x, y, width, height) {
    ShareParentsMessageBox(*this);
    for (int line = 0; line < LINES; ++line)
        lines.push_back(AddText(*this, "", {15, 18 + 23 * line, 273, 23}, gcn::Graphics::CENTER));
    lblQuestion = AddText(*this, "", {15, 110, 273, 23}, gcn::Graphics::CENTER, 0xFFD040);
    lblEntered = AddText(*this, "", {15, 141, 273, 30}, gcn::Graphics::CENTER);
    lblEntered->setFont(LoadFont("AppFont.ttf", 24));
    btnNext = AddBigButton(*this, {"btnPay", 0, "Next", "[ PAY ]", 80, 133});
    digits = AddDigitButtons(*this, QUESTION_DIGITS);
    const auto inPlaceOf = [this](int digit, int textId, const char* caption, const char* key) {
        const TStyleButton2& place = *digits[digit];
        return AddSmallButton(*this, {place.getActionEventId().c_str(), textId, caption, key, place.getX(),
                                      place.getY(), SOUND_VALIDATE});
    };
    btnYes = inPlaceOf(5, 755, "YES", "[ 5 ]");
    btnNo = inPlaceOf(8, 754, "NO", "[ 8 ]");
    btnExit = AddExitButton(*this);
    btnOk = AddSmallButton(*this, CONFIRM_BUTTON);
}

int TPayoutQuestionPanel::OnShow() {
    Ask();
    return 0;
}

void TPayoutQuestionPanel::Ask() {
    asked = pMoneyAcceptor->PayoutInDoubt().Question;
    entered.clear();
    std::istringstream text(asked.Text);
    for (TStyleLabel* line : lines) {
        std::string words;
        std::getline(text, words);
        line->setCaption(words);
    }
}

void TPayoutQuestionPanel::UpdateButtons() {
    const int open = pMoneyAcceptor->PayoutInDoubt().Question.Number;
    const bool isOpen = asked.IsOpen() && open == asked.Number;
    const bool isCounted = isOpen && IsCounted();
    lblQuestion->setCaption(isCounted                         ? "How many does the player have in all?"
                            : isOpen && asked.IsOfBillPutIn() ? "Did the player get the bill back?"
                            : isOpen                          ? "Does the player have all of it?"
                            : open != 0                       ? "There is one more question."
                                                              : "It has been settled.");
    lblEntered->setCaption(isCounted ? EnteredText() : "");
    for (TStyleLabel* line : lines) line->setVisible(isOpen);
    for (TStyleButton2* button : digits) button->setVisible(isCounted);
    btnOk->setVisible(isCounted);
    btnOk->setEnabled(!entered.empty() && IsPossible(std::atoi(entered.c_str())) && KeyHolds(RIGHT_UNLOCK));
    for (TStyleButton2* button : {btnYes, btnNo}) {
        button->setVisible(isOpen && !isCounted);
        button->setEnabled(KeyHolds(RIGHT_UNLOCK));
    }
    btnExit->setCaption(entered.empty() ? LanguageText(608, "Exit") : LanguageText(610, "Clear"));
    btnNext->setVisible(!isOpen && open != 0);
}

std::string TPayoutQuestionPanel::EnteredText() const {
    const std::string range = std::to_string(asked.Least) + " to " + std::to_string(asked.Most);
    if (entered.empty()) return range;
    const int count = std::atoi(entered.c_str());
    if (!IsPossible(count)) return entered + " ?  (" + range + ")";
    return entered + (asked.ValueCents == 0 ? "" : " = " + MoneyText(count * asked.ValueCents / 100.0));
}

void TPayoutQuestionPanel::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btnPay") return Ask();
    if (eventId == "btnClear") return entered.empty() ? Exit() : entered.clear();
    if (eventId == "btnRepeat") return Answer(std::atoi(entered.c_str()));
    if (!IsCounted()) return Answer(eventId == btnYes->getEventId() ? asked.Most : asked.Least);
    if (entered == "0") entered.clear();
    if (entered.size() < MOST_DIGITS) entered += eventId.back();
}

void TPayoutQuestionPanel::Answer(int count) {
    if (pMoneyAcceptor->AnswerPayoutQuestion(asked.Number, count) < 0)
        return ShowError("The answer was not booked.");
    entered.clear();
    if (pMoneyAcceptor->PayoutInDoubt().Question.IsOpen()) return;  // about another device
    pClient->UnlockClient();
    Exit();
}
