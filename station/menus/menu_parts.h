#pragma once

#include <string>
#include <vector>

#include "framework/log_manager.h"
#include "station/gui/panels/menu_panel_base.h"
#include "station/menus/menu_places.h"

namespace whclientdrv {
struct TMyData;
}

// What the attendant's panels are put together from.

constexpr int WHITE = 0xFFFFFF;
constexpr int WARNING_RED = 0xFF5A4F;  // plain red can't be read on the dark panels

constexpr char SOUND_SELECT[] = "menu_select.wav";
constexpr char SOUND_BACK[] = "menu_back.wav";
constexpr char SOUND_VALIDATE[] = "menu_validate.wav";

// Types of the operators' log.
constexpr unsigned OPERATOR_NOTE = brix2::LS_OPERATOR_ACTIVITY | brix2::LT_INFO;
constexpr unsigned OPERATOR_COMMAND = brix2::LS_OPERATOR_ACTIVITY | brix2::LT_CRITICAL_INFO;
constexpr unsigned OPERATOR_WARNING = brix2::LS_OPERATOR_ACTIVITY | brix2::LT_WARNING;

constexpr char MASTER_AWAY[] = "The master computer does not answer.";
constexpr char MASTER_REFUSES[] = "The master refuses: check the access code.";

constexpr int UNTIL_HIDDEN = 0;  // the time of a message that has to be read

// A line of a panel's table of buttons.
struct TMenuButton {
    const char* eventId = "";  // of the cabinet's key that does the same, see gui/input/board_keys.h
    int textId = 0;            // the caption is the same in every language
    const char* caption = "";
    const char* key = "";  // of the cabinet
    int x = 0, y = 0;
    const char* sound = SOUND_SELECT;
};

// The small panels' keys that an attendant needs every day, for the panels and for the tests' attendant.
constexpr TMenuButton PAY_IN_BUTTON{"btnChip", 637, "PayIN", "[Chip]", 25, 70};
constexpr TMenuButton PAY_OUT_BUTTON{"btnNeighb", 639, "PayOUT", "[Lateral]", 200, 70};
constexpr TMenuButton CONTINUE_BUTTON{"btn0", 607, "Continue", "[ 0 ]", 200, 361, SOUND_VALIDATE};
constexpr TMenuButton UNLOCK_BUTTON{"btnRepeat", 759, "Unlock", "[ RPT ]", 113, 361};
constexpr TMenuButton OK_BUTTON{"btnRepeat", 609, "OK", "[ RPT ]", 113, 361, SOUND_VALIDATE};
constexpr TMenuButton CONFIRM_BUTTON{"btnRepeat", 609, "OK", "[ RPT ]", 200, 361, SOUND_VALIDATE};

TStyleButton2* AddSmallButton(TMenuPanelBase& panel, const TMenuButton& button);
TStyleButton2* AddBigButton(TMenuPanelBase& panel, const TMenuButton& button);
TStyleButton2* AddExitButton(TMenuPanelBase& smallPanel);

// From 0 to 9, in four rows: "btn0" to "btn9".
struct TDigitButtons {
    int y, rowHeight;
    constexpr TMenuPoint PlaceOf(int digit) const {
        constexpr int COLUMNS[] = {25, 113, 200};
        const int place = digit == 0 ? 10 : digit - 1;
        return {COLUMNS[place % 3], y + place / 3 * rowHeight};
    }
};
std::vector<TStyleButton2*> AddDigitButtons(TPanelBase& smallPanel, const TDigitButtons& digits);
constexpr TDigitButtons QUESTION_DIGITS{187, 58};  // YES and NO stand in the place of 5 and 8

TStyleLabel* AddText(TPanelBase& panel, const std::string& text, const gcn::Rectangle& place,
                     gcn::Graphics::Alignment alignment = gcn::Graphics::LEFT, int color = WHITE);
TStyleLabel* AddTitle(TPanelBase& smallPanel, const std::string& text);

// A small panel would cut its own message box off, so it takes that of the menu which it lies in.
void ShareParentsMessageBox(TMenuPanelBase& panel);

// What has to be read, also if the panel was closed meanwhile: then it stands on the player's screen when the
// whole menu has closed, too. False while nobody could see it, as under another panel: it is told later.
bool CanTellAttendant(TMenuPanelBase& panel);
bool TellAttendant(TMenuPanelBase& panel, const std::string& title, const std::string& text,
                   const std::string& text2);

// Lets a game that stands go on, and answers what the link says. A master who plays would take the order for
// a player's START, and isn't sent it.
constexpr int GAME_RUNS = 1;
int ContinueIfStopped(whclientdrv::TMyData* link);

// Whether the master has the order, by what the link said. If not, the attendant reads why.
bool IsSentToMaster(TMenuPanelBase& panel, int result);

std::string KeyDescription(TAdminKeySystem& keys);  // of the one that is here, or was here last
std::string MoneyText(double money);                // with the currency
std::string CreditsAsMoney(long long credits);
std::string CreditsAsShown(long long credits);  // in the player's denomination
std::string LocalTime(const char* format);
