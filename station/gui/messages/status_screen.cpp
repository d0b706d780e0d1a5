#include "station/gui/messages/status_screen.h"

#include "link/game_phases.h"
#include "station/game/client/client_lock.h"
#include "station/gui/drawing/language_caption.h"

namespace {

constexpr int EMPTY = -1;
constexpr int PLEASE_WAIT = 787;
constexpr int CALL_ATTENDANT = 788;
constexpr int ERROR_TITLE = 780;
constexpr int ACCOUNTING_IS_SILENT = 1532;

struct TDoor {
    int bit;
    const char* name;
};
constexpr TDoor WHEEL_DOORS[] = {
    {1, "'main-Coupola Door'  "}, {2, "'main-Big Door'  "},  {4, "'main-Small Door'  "},
    {8, "'main-Logic Door'  "},   {16, "'Coupola Guard'  "},
};
constexpr TDoor STATION_DOORS[] = {
    {1, "'Big Door'  "},
    {2, "'Deposit Box Door'  "},
    {4, "'Logic Door'  "},
    {8, "'Small Door'  "},
};

template <class Doors>
std::string OpenOnes(const Doors& doors, int bits) {
    std::string names;
    for (const TDoor& door : doors)
        if (bits & door.bit) names += door.name;
    return names;
}

TScreenText DoorScreen(const TStationStatus& status) {
    const std::string doors =
        OpenOnes(WHEEL_DOORS, status.wheelDoors) + OpenOnes(STATION_DOORS, status.stationDoors);
    const std::string button =
        status.clientLock == LOCK_DOOR_OPEN ? LanguageText(759, "Unlock") : LanguageText(607, "Continue");
    const std::string press = "Press '" + button + "' from Attendant menu";
    if (doors.empty())
        return {"--- DOOR OPENED LOCK ---",
                status.isGameError ? "A door was opened or a cable was loose, but now all doors are closed."
                                   : "A door was opened recently, but now, all doors are closed.",
                press + "."};
    return {"--- DOOR OPENED LOCK ---", "Open doors:  " + doors, press + " when closed."};
}

std::optional<TScreenText> LockScreen(const TStationStatus& status) {
    const auto callAttendant = [](const char* title) {
        return TScreenText{title, "", "", 0, 0, CALL_ATTENDANT};
    };
    // Whatever else has locked the station since: first the player wants to know where his money is.
    if (!status.payoutInDoubt.empty() && !LockForbidsPayment(status.clientLock))
        return TScreenText{
            status.isBillInDoubt ? "--- A BILL IS BEING CHECKED ---" : "--- PAYOUT IS BEING CHECKED ---",
            status.payoutInDoubt,
            "",
            0,
            0,
            status.needsAttendant ? CALL_ATTENDANT : PLEASE_WAIT};
    // A hand pay that waits is of other money.
    if (!status.owedTicket.empty() && status.clientLock != LOCK_HANDPAY_PENDING &&
        !LockForbidsPayment(status.clientLock))
        return TScreenText{
            "--- TICKET HAS NOT COME OUT YET ---", status.owedTicket, "", 0, 0, CALL_ATTENDANT};
    switch (status.clientLock) {
        case LOCK_HANDPAY_REQUESTED:
            // Whoever takes it for his own lock would leave his credits to the next one.
            if (status.isHostsLock)
                return TScreenText{"", "--- PLAYSTATION IS LOCKED ---",
                                   "The accounting system will open it again.", 0, 207};
            return TScreenText{"", "--- PLAYSTATION IS LOCKED ---", "", 0, 207, CALL_ATTENDANT};
        case LOCK_TRANSACTION:
            return TScreenText{TRANSACTION_IN_PROGRESS, "", "", 0, 0, PLEASE_WAIT};
        case LOCK_HANDPAY_PENDING:
            return callAttendant("--- HANDPAY IS PENDING ---");
        case LOCK_OUT_OF_ORDER:
            return TScreenText{"--- PLAYSTATION IS OUT OF ORDER ---",
                               status.hasTwin        ? "Another station is running with its number."
                               : status.needsRestart ? "A credit has a new value. Restart needed."
                                                     : "",
                               " We are sorry for the inconvenience."};
        case LOCK_BILL_ACCEPTOR_ERROR:
            return callAttendant("--- BILL ACCEPTOR ERROR ---");
        case LOCK_DOOR_OPEN:
            return DoorScreen(status);
        case LOCK_EXTERNAL_MEMORY:
            return callAttendant("--- EXTERNAL MEMORY FAILURE ---");
        case LOCK_MECHANICAL_COUNTERS:
            return callAttendant("--- MECHANICAL COUNTERS FAILURE ---");
        default:
            return std::nullopt;
    }
}

}  // namespace

std::optional<TScreenText> StatusScreen(const TStationStatus& status) {
    if (status.isTestMode)
        return TScreenText{"", "--- PERIPHERIAL TEST MODE IN PROGRESS ---", "Please wait."};
    if (status.endingPhase != 0) return TScreenText{"", "", "", EMPTY, status.endingPhase, PLEASE_WAIT};
    // Whoever waits for his money reads that first, and so does the attendant who opens a door meanwhile.
    if (!status.isGameError || status.clientLock == LOCK_HANDPAY_PENDING) return LockScreen(status);
    if (status.gamePhase == DOOR_OPEN_STATE) return DoorScreen(status);
    // Every phase has its text under its own number; 0 would show none.
    const bool isWheelTheReason = status.gamePhase == GAME_PAUSED_STATE || IsErrorPhase(status.gamePhase);
    return TScreenText{
        "", "", "", ERROR_TITLE, isWheelTheReason ? status.gamePhase : ACCOUNTING_IS_SILENT, CALL_ATTENDANT};
}
