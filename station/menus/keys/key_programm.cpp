#include "station/menus/keys/key_programm.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/data/db_param.h"
#include "station/data/game_db_srv.h"
#include "station/game/keys/admin_key_system.h"
#include "station/game/wheel_setting.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/keys/key_properties.h"
#include "station/menus/keys/key_rules.h"
#include "station/menus/keys/key_slot.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr int NO_SLOT = 0;
constexpr uint32_t DELETE_MS = 3000, DELETE_ALL_MS = 2000;
constexpr int DELETED_MS = 2000, WARNING_MS = 4000, INFORMATION_MS = 3000;

void LetKeysOpenAndClose(bool enabled) {
    for (const char* name : {Action::OnAdminKeyIn, Action::OnAdminKeyOut, Action::HideAdminMenu})
        if (brix2::TAction* action = pApp->GetAction(name)) action->Enabled = enabled;
}

bool IsTaken(int slot) {
    return !TPanelBase::pAdminKeySystem->GetCodeByKeyNumber(slot).empty();
}

int FirstFreeSlot() {
    for (int slot = 1; slot <= KEY_SLOTS; ++slot)
        if (!IsTaken(slot)) return slot;
    return NO_SLOT;
}

}  // namespace

TKeyProgramm::TKeyProgramm(gcn::Container* parent, int x, int y, int width, int height)
    : TSetupBase(parent, x, y, width, height, true),
      AllowNoMasterKey(
          WheelSetting("ALLOW_KEY_PROGRAM_WITH_NO_MASTER_KEY", "0",
                       "Allow Key Programming With No Master Key",
                       "If parameter is true, software will not allow to leave the key programming menu "
                       "without having at least one key with ProgramMaster priority. Use STR value!") != 0) {
    NoRefreshOnShow = true;
    for (int number = 1; number <= KEY_SLOTS; ++number) slots.push_back(AddSlot(number));
    AddText(*this, "Key Code ", {22, 252, 84, 23}, gcn::Graphics::RIGHT);
    lblKeyCode = AddText(*this, "", {110, 252, 450, 23});
    edtKeyName = AddTextEdit("Key name", "", "", 110, 290, 160, 23, true);
    lblNoKey = AddText(*this, "", {20, 363, width - 40, 23}, gcn::Graphics::CENTER);
    btnDelete = AddBigButton(*this, {"btn0", 632, "Delete key", "[ 0 ]", 449, 420});
    btnDeleteAll = AddBigButton(*this, {"btnChip", 0, "Delete ALL keys", "[ CHIP ]", 665, 420});
    AddKeyWithoutButton("btnClear");  // it says why the panel can't be left
    Select(1);
    pApp->AddActionListener(Action::AdminMenuIsUnattended, this, &TKeyProgramm::GiveWay);
}

TKeyProgramm::TSlot TKeyProgramm::AddSlot(int number) {
    const int x = 12 + 80 * (number - 1);
    const std::string upperKey = std::to_string(9 + 3 * number), lowerKey = std::to_string(8 + 3 * number);
    TSlot slot;
    slot.selector = AddRadioButton("btn" + upperKey, "Key " + std::to_string(number), "grpKeyProgram", x, 100,
                                   80, 54, pPanelButtons, WHITE);
    slot.selector->caption2 = "[ " + upperKey + " ]";
    slot.edit =
        AddButton("btn" + lowerKey, "EDIT", x, 158, 80, 54, pPanelButtons, "[ " + lowerKey + " ]", WHITE);
    slot.program = AddSmallButton(*this, {"btnRepeat", 0, "PROGRAM", "[ RPT ]", x, 158});
    slot.editor = new TKeyProperties(number, this, 0, 0, getWidth(), getHeight());
    return slot;
}

bool TKeyProgramm::HoldsMenuOpen() {
    const brix2::TAction* hide = pApp->GetAction(Action::HideAdminMenu);
    return hide && !hide->Enabled;
}

int TKeyProgramm::Show() {
    return KeyHolds(RIGHT_KEY_PROGRAM) ? TSetupBase::Show() : -1;
}

int TKeyProgramm::OnShow() {
    TAdminKeySystem& keys = *pAdminKeySystem;
    SetCaption(LanguageText(919, "Key programing utility") + " - operating with key " + KeyDescription(keys));
    TKeyProperties::OnEnterKeyRights = keys.GetCurrentKeyRights();
    LetKeysOpenAndClose(false);
    nameShownFor.clear();
    return 0;
}

int TKeyProgramm::AfterShow() {
    HideMessage();
    ReloadKeys(*this);
    return 0;
}

int TKeyProgramm::OnHide() {
    LetKeysOpenAndClose(true);
    return 0;
}

// Without an attendant the next player could delete all keys.
void TKeyProgramm::GiveWay() {
    if (isVisible() && !MustStayOpen()) LetKeysOpenAndClose(true);
}

void TKeyProgramm::Select(int number) {
    if (number != selected) secondPress.Disarm();
    selected = number;
    slots[number - 1].selector->setMarked(true);
}

// The selection follows the card in the reader; a PIN has no slot.
void TKeyProgramm::UpdateButtons() {
    TAdminKeySystem& keys = *pAdminKeySystem;
    keys.ForgetUnknownKeys();
    const int present = keys.GetCurrentKeyNumber();
    const bool isNewKey = present == UNKNOWN_KEY;
    const int slotOfCard = isNewKey                               ? FirstFreeSlot()
                           : present > 0 && !keys.IsInternalKey() ? present
                                                                  : NO_SLOT;
    if (slotOfCard != NO_SLOT) Select(slotOfCard);

    for (int number = 1; number <= KEY_SLOTS; ++number) {
        const TSlot& slot = slots[number - 1];
        slot.selector->highlighted = IsTaken(number);
        slot.edit->setVisible(IsTaken(number));
        slot.program->setVisible(isNewKey && number == slotOfCard);
    }
    if (slotOfCard != NO_SLOT) {
        ShowKey(keys.GetCurrentKeyCode(), keys.GetCurrentKeyDescription(), isNewKey);
    } else {
        ShowKey(keys.GetCodeByKeyNumber(selected), keys.GetDescriptionByKeyNumber(selected), false);
    }
    lblNoKey->setCaption(present == NO_KEY ? "-No key present-"
                         : isNewKey && slotOfCard == NO_SLOT
                             ? "All slots are taken. Take this key out and delete another one first."
                             : "");
    btnDelete->setVisible(!isNewKey && IsTaken(selected));
    btnDelete->setCaption(LanguageText(632, "Delete key") + " " + std::to_string(selected));
    btnDeleteAll->setVisible(HasRight(TKeyProperties::OnEnterKeyRights, RIGHT_MASTER_KEY));
    pBtnExit->setEnabled(present != NO_KEY);
}

// A code is all it takes to copy a key.
void TKeyProgramm::ShowKey(const std::string& code, const std::string& name, bool isNewKey) {
    const std::string empty = "SLOT " + std::to_string(selected) + " EMPTY";
    lblKeyCode->setCaption(code.empty() ? empty : MaskedKeyCode(code));
    if (isNewKey && edtKeyName->isFocused())
        requestFocus();  // a disabled field would swallow the cabinet's keys
    edtKeyName->setEnabled(!isNewKey);

    const std::string key = std::to_string(selected) + " " + code + " " + name;
    if (key == nameShownFor) return;
    nameShownFor = key;
    // The field's own parameter, so that it is marked as changed only by typing.
    Params.front()->StrValue = code.empty() ? empty : name;
    edtKeyName->setText(Params.front()->StrValue);
}

void TKeyProgramm::action(const std::string& eventId, gcn::Widget* widget) {
    for (int number = 1; number <= KEY_SLOTS; ++number) {
        const TSlot& slot = slots[number - 1];
        if (eventId == slot.selector->getEventId()) return Select(number);
        if (eventId != slot.edit->getEventId()) continue;
        // The field belongs to the selected slot, which may be another one.
        slot.editor->KeyDescription =
            number == selected ? edtKeyName->getText() : pAdminKeySystem->GetDescriptionByKeyNumber(number);
        slot.editor->Show();
        return;
    }
    if (eventId == "btn0") return Delete();
    if (eventId == "btnChip") return DeleteAll();
    if (eventId == "btnRepeat") return Program();
    if (eventId == "btnClear") return Leave();
    TSetupBase::action(eventId, widget);
}

// Without one, nobody could ever program all keys again.
bool TKeyProgramm::LacksMasterKey() const {
    for (int number = 1; number <= KEY_SLOTS; ++number)
        if (IsMasterKey(pAdminKeySystem->GetRightsByKeyNumber(number))) return false;
    return !AllowNoMasterKey;
}

bool TKeyProgramm::MustStayOpen() const {
    return pAdminKeySystem->GetProgrammedKeysCount() > 0 && LacksMasterKey();
}

void TKeyProgramm::Program() {
    const std::string name = edtKeyName->getText();
    if (!ReloadKeys(*this)) return;
    const bool isNewKey = pAdminKeySystem->GetCurrentKeyNumber() == UNKNOWN_KEY;
    if (isNewKey == IsTaken(selected)) return ShowSlotMessage(*this, selected, name, "ERROR PROGRAMMING!!!");
    if (!MayChangeSlot(*this, selected, ONLY_MASTER_MAY_CHANGE)) return;

    const std::string rights = !isNewKey          ? pAdminKeySystem->GetRightsByKeyNumber(selected)
                               : LacksMasterKey() ? ALL_RIGHTS
                                                  : GrantableRights(TKeyProperties::OnEnterKeyRights);
    const bool isWritten = WriteSlot(selected, WritableRights(rights), name);
    ShowSlotMessage(*this, selected, name, isWritten ? "PROGRAMMED!" : "ERROR PROGRAMMING!!!");
}

void TKeyProgramm::Delete() {
    constexpr char REFUSAL[] = "You need to have MASTER KEY permission to delete this key.";
    const std::string number = std::to_string(selected);
    const std::string key = "Key " + number + ",  " + edtKeyName->getText();
    if (!MayChangeSlot(*this, selected, REFUSAL)) return;
    if (!secondPress.Confirms("delete", DELETE_MS, number))
        return ShowMessage("Press again to delete", "", key, DELETE_MS);
    if (!ReloadKeys(*this) || !MayChangeSlot(*this, selected, REFUSAL)) return;

    pDBSrv->DeleteKey("KEY\\_" + number + "\\_%");
    if (!ReloadKeys(*this)) return;
    if (IsTaken(selected))
        return ShowError(key + " was not deleted.");  // an owner's key shows in the last slots
    ShowMessage(key, "", "DELETED!", DELETED_MS);
}

void TKeyProgramm::DeleteAll() {
    if (!secondPress.Confirms("delete all", DELETE_ALL_MS))
        return ShowMessage("", "Press again to delete ALL Keys", "", DELETE_ALL_MS);
    const int result = pDBSrv->InTransaction([] {
        for (const char* pattern : {"KEY\\_%", "OWNER\\_KEY\\_%", "MASTER\\_KEY\\_%"})
            if (pDBSrv->DeleteKey(pattern) != 0) return -1;
        return 0;
    });
    if (result < 0) return ShowError("The keys were not deleted.");
    if (ReloadKeys(*this)) ShowMessage("", "All keys deleted!", "", DELETED_MS);
}

void TKeyProgramm::Leave() {
    if (MustStayOpen()) {
        ShowMessage("WARNING", "You can not leave KeyProgram menu until at least one key has permissions for",
                    "\"Key Program\" and \"Program MasterKey\".", WARNING_MS);
    } else if (pAdminKeySystem->GetCurrentKeyNumber() == NO_KEY) {
        ShowMessage("INFORMATION", "", "Please insert at least one key, to exit from this menu.",
                    INFORMATION_MS);
    } else {
        Hide();
    }
}
