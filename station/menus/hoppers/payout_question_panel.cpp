#include "station/menus/hoppers/payout_question_panel.h"

#include "station/devices/money_acceptor.h"
#include "station/game/client/game_client.h"
#include "station/menus/menu_parts.h"

// Its keys are others than that of "Unlock", which may be pressed twice.
TPayoutQuestionPanel::TPayoutQuestionPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TMenuPanelBase(parent, x, y, width, height) {
    ShareParentsMessageBox(*this);
    AddText(*this, "Does the player have this money?", {10, 45, 280, 23}, gcn::Graphics::CENTER);
    lblPayout = AddText(*this, "", {10, 85, 280, 23}, gcn::Graphics::CENTER);
    btnYes = AddBigButton(*this, {"btn5", 755, "YES", "[ 5 ]", 80, 146, SOUND_VALIDATE});
    btnNo = AddBigButton(*this, {"btn8", 754, "NO", "[ 8 ]", 80, 227, SOUND_VALIDATE});
    AddExitButton(*this);
}

void TPayoutQuestionPanel::UpdateButtons() {
    lblPayout->setCaption(pMoneyAcceptor->PayoutInDoubt().Question.Text);
    for (TStyleButton2* button : {btnYes, btnNo}) button->setEnabled(KeyHolds(RIGHT_UNLOCK));
}

void TPayoutQuestionPanel::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btnClear") return Exit();
    if (eventId != "btn5" && eventId != "btn8") return;
    const TPayoutQuestion question = pMoneyAcceptor->PayoutInDoubt().Question;
    if (pMoneyAcceptor->AnswerPayoutQuestion(question.Number,
                                             eventId == "btn5" ? question.Most : question.Least) < 0)
        return ShowError("The answer was not booked.");
    if (pMoneyAcceptor->PayoutInDoubt().Question.IsOpen()) return;  // about another device
    pClient->UnlockClient();
    Exit();
}
