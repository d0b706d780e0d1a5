#include "station/menus/keys/key_slot.h"

#include "station/game/keys/admin_key_system.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/keys/key_properties.h"
#include "station/menus/keys/key_rules.h"

namespace {

constexpr int FORBIDDEN_MS = 2000;
constexpr int OUTCOME_MS = 3000;

TAdminKeySystem& Keys() {
    return *TPanelBase::pAdminKeySystem;
}

}  // namespace

bool ReloadKeys(TMenuPanelBase& panel) {
    const bool isLoaded = Keys().LoadKeys() == 0;
    Keys().ForgetUnknownKeys();
    if (!isLoaded) panel.ShowDatabaseError();
    return isLoaded;
}

bool MayChangeSlot(TMenuPanelBase& panel, int slot, const char* refusal) {
    if (MayChange(TKeyProperties::OnEnterKeyRights, Keys().GetRightsByKeyNumber(slot))) return true;
    panel.ShowMessage("FORBIDDEN", "", refusal, FORBIDDEN_MS);
    return false;
}

bool WriteSlot(int slot, const std::string& rights, const std::string& name) {
    if (Keys().GetCurrentKeyNumber() == UNKNOWN_KEY)
        return Keys().ProgramCurrentKey(slot, rights, PROGRAMMED_COUNTER_ID, name) == 0;
    return Keys().ProgramKey(slot, Keys().GetCodeByKeyNumber(slot), rights, PROGRAMMED_COUNTER_ID, name) == 0;
}

void ShowSlotMessage(TMenuPanelBase& panel, int slot, const std::string& name, const char* outcome) {
    const std::string code = Keys().GetCodeByKeyNumber(slot);
    panel.ShowMessage(LanguageText(746, "Key") + " " + std::to_string(slot) + "  " + name, outcome,
                      "KEY CODE: " + (code.empty() ? "" : MaskedKeyCode(code)), OUTCOME_MS);
}
