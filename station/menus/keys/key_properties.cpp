#include "station/menus/keys/key_properties.h"

#include "station/game/keys/admin_key_system.h"
#include "station/menus/keys/key_rules.h"
#include "station/menus/keys/key_slot.h"
#include "station/menus/menu_parts.h"

namespace {

constexpr int ROW = 593;
constexpr int NO_PRIORITY = 0, MASTER_PRIORITY = 6;

// A preset is what a key of that priority may do.
constexpr struct {
    int priority;
    TMenuButton button;
} PRESETS[] = {
    {NO_PRIORITY, {"btn14", 0, "Clear All", "[ 14 ]", 12, ROW}},
    {MASTER_PRIORITY, {"btn17", 0, "Set All", "[ 17 ]", 92, ROW}},
    {1, {"btn22", 0, "Preset 1", "[ 22 ]", 412, ROW}},
    {2, {"btn25", 0, "Preset 2", "[ 25 ]", 492, ROW}},
    {3, {"btn28", 0, "Preset 3", "[ 28 ]", 572, ROW}},
    {4, {"btn31", 0, "Preset 4", "[ 31 ]", 652, ROW}},
    {5, {"btn34", 0, "Preset 5", "[ 34 ]", 732, ROW}},
};

bool IsOffered(EKeyRight right) {
    return right != RIGHT_BONUS_SPIN_SETUP && MayGrant(TKeyProperties::OnEnterKeyRights, right);
}

}  // namespace

TKeyProperties::TKeyProperties(int keyNumber, gcn::Container* parent, int x, int y, int width, int height)
    : TSetupBase(parent, x, y, width, height, false), KeyNumber(keyNumber) {
    ShareParentsMessageBox(*this);
    pBtnExit->setCaption("Back");
    for (const TRightBox& box : RIGHT_BOXES)
        RightBoxes.push_back(AddCheckBox(box.caption, "", "", box.x, box.y, 38, 32));
    for (const auto& preset : PRESETS) AddSmallButton(*this, preset.button);
    AddSmallButton(*this, {"btn20", 0, "Copy", "[ 20 ]", 172, ROW});
    AddSmallButton(*this, {"btn23", 0, "Paste", "[ 23 ]", 252, ROW});
}

void TKeyProperties::setRightsFromString(const std::string& rights) {
    for (int i = 0; i < RIGHT_BOX_COUNT; ++i)
        if (static_cast<size_t>(RIGHT_BOXES[i].right) < rights.size())
            RightBoxes[i]->setValue(HasRight(rights, RIGHT_BOXES[i].right));
}

std::string TKeyProperties::getCurrentKeyRightsString() const {
    std::string rights = WritableRights(NO_RIGHTS);
    for (int i = 0; i < RIGHT_BOX_COUNT; ++i)
        if (RightBoxes[i]->isOn()) rights[RIGHT_BOXES[i].right] = 'y';
    return rights;
}

int TKeyProperties::OnShow() {
    pFocusWidget = nullptr;
    for (int i = 0; i < RIGHT_BOX_COUNT && !pFocusWidget; ++i)
        if (IsOffered(RIGHT_BOXES[i].right)) pFocusWidget = RightBoxes[i];
    UpdateButtons();
    return 0;
}

int TKeyProperties::Refresh() {
    SetCaption("PRIORITY SETTINGS FOR: Key " + std::to_string(KeyNumber) + ", \"" + KeyDescription + "\"");
    setRightsFromString(WritableRights(pAdminKeySystem->GetRightsByKeyNumber(KeyNumber)));
    return 0;
}

void TKeyProperties::UpdateButtons() {
    for (int i = 0; i < RIGHT_BOX_COUNT; ++i) {
        const EKeyRight right = RIGHT_BOXES[i].right;
        if (!MayGrant(OnEnterKeyRights, right)) RightBoxes[i]->setValue(false);
        RightBoxes[i]->setVisible(IsOffered(right));
    }
}

void TKeyProperties::action(const std::string& eventId, gcn::Widget* widget) {
    for (const auto& preset : PRESETS)
        if (eventId == preset.button.eventId)
            return setRightsFromString(RightsOfPriority(preset.priority).Rights);
    if (eventId == "btn20") {
        clipboardKeyRights = getCurrentKeyRightsString();
    } else if (eventId == "btn23") {
        setRightsFromString(clipboardKeyRights);
    } else if (eventId == "btnRepeat") {
        SaveKey();
    } else {
        TSetupBase::action(eventId, widget);
    }
}

void TKeyProperties::SaveKey() {
    if (!ReloadKeys(*this) || !MayChangeSlot(*this, KeyNumber, ONLY_MASTER_MAY_CHANGE)) return;
    const bool isSaved = WriteSlot(KeyNumber, getCurrentKeyRightsString(), KeyDescription);
    ShowSlotMessage(*this, KeyNumber, KeyDescription, isSaved ? "SAVED!" : "ERROR SAVING!!!");
}
