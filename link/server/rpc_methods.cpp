#include "link/server/rpc_methods.h"

#include <flxmlrpc/XmlRpcException.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <stdexcept>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/access_code.h"
#include "link/counter_ids.h"
#include "link/cylinder_status.h"
#include "link/game_status.h"
#include "link/server/script.h"
#include "master/drivers/vcb_driver.h"
#include "master/game/rgsa.h"
#include "master/jackpot/jackpot_server.h"
#include "platform/machine.h"

namespace {

using XmlRpc::XmlRpcException;
using XmlRpc::XmlRpcValue;

constexpr int SCRIPT_MS = 60000;
constexpr int LAST_SLOT = 37;
constexpr int AT_ONCE = 255;
constexpr uint32_t WHEEL_SPEED_MS = 300;  // the board is asked once for all stations

// Log entries of these types go out as SMS.
enum TSmsLog : unsigned {
    SMS_PLAIN = 0x10001,
    SMS_INFO = 0x10002,
    SMS_ERROR = 0x10003,
    SMS_WARNING = 0x10004
};

// Positional parameters. One that is missing reads as 0, false or ""; one of another type throws.
class TParameters {
public:
    explicit TParameters(const XmlRpcValue& values) : values(values) {}

    bool Has(int index) const {
        return values.getType() == XmlRpcValue::TypeArray && index < values.size() && values[index].valid();
    }
    bool Has(int index, XmlRpcValue::Type type) const {
        return Has(index) && values[index].getType() == type;
    }
    int Int(int index) const { return Has(index) ? int(values[index]) : 0; }
    bool Bool(int index) const { return Has(index) && bool(values[index]); }
    std::string Text(int index) const {
        return Has(index) ? static_cast<const std::string&>(values[index]) : std::string();
    }
    // A slot of the wheel, or 255.
    int Slot(int index) const {
        const int slot = Has(index) ? Int(index) : AT_ONCE;
        return slot >= 0 && slot <= LAST_SLOT ? slot : AT_ONCE;
    }
    const XmlRpcValue& operator[](int index) const { return values[index]; }

private:
    const XmlRpcValue& values;
};

const XmlRpcValue REFUSED;  // no value: the caller takes it for a failed call

template <class... Values>
XmlRpcValue Answer(const Values&... values) {
    return XmlRpcValue::ValueArray{XmlRpcValue(values)...};
}

XmlRpcValue GetGameState(TRpcMethods& master, const TParameters& parameters) {
    if (parameters.Has(0)) {
        const int flags = parameters.Int(0);
        master.Game().SetBetCreditStatus(flags & 1, flags & 2);
        if (flags & 4) master.Game().StakeWaits();
    }
    TGameStatus status;
    uint32_t gameId = 0;
    int16_t timeLeft = 0, timeLeftPercent = 0, phase = GAME_INIT_STATE, winNumber = -1;
    master.Game().GetGameData(&gameId, &timeLeft, &status.FullGameTimeWas, &status.FullBetTimeWas,
                              &timeLeftPercent, &phase, &winNumber, nullptr, &status.GamePhaseSubId);
    status.GameID = static_cast<int>(gameId);
    status.TimeLeft = timeLeft;
    status.TimeLeftPercent = timeLeftPercent;
    status.GamePhase = phase;
    status.WinNumber = winNumber;

    TVCBDriver& board = master.Board();
    for (int door = 0; door < 4; ++door)
        status.DoorStatusByte |= (board.GetDoorStatus(door, false) & 1) << door;
    status.BallLapsCount = board.GetBallOnCircumferenceCounter();
    status.BlowTimeWas = board.GetLastBlowTime();
    const auto& element10 = master.Settings().GameStateElement10;
    status.IsWheelInPositionForScreenshot = element10 ? element10() : master.WheelAtRest();

    TJackpotServer& jackpot = master.Jackpot();
    status.JackpotLuckyNumber = jackpot.getLuckyNumber();
    status.IsJackpotGame = jackpot.getIsJackpotGame();
    status.IsBonusSpinGame = jackpot.getIsBonusSpinGame();
    status.BonusSuggestedMultiplicatorPercent = jackpot.getBonusSpinSuggestedMultiplierPercent();
    status.FreeSpinInNextGame = jackpot.getIsFreeSpinInNextGame();
    status.JackpotPotValue = jackpot.getValueCents(0);
    status.JackpotReloadPotValue = jackpot.getReloadValueCents(0);
    status.JackpotStatus = jackpot.getJackpotStatus(0);
    if (master.Settings().GameStateLength >= GAME_STATE_LENGTH) {
        status.Jackpot1PotValue = jackpot.getValueCents(1);
        status.Jackpot1ReloadPotValue = jackpot.getReloadValueCents(1);
        status.Jackpot1Status = jackpot.getJackpotStatus(1);
    }

    const TRpcMethods::TGameCounts counts = master.Counts();
    status.StartButtonPressedByOtherClient = static_cast<int16_t>(counts.BtnStartPreessedBySomePlayer);
    status.MaxWinInCurrentGameCredits = counts.MaxWinInCurrentGameCredits;
    return EncodeGameStatus(status, master.Settings().GameStateLength);
}

XmlRpcValue GetCylinderState(TRpcMethods& master, const TParameters&) {
    TVCBDriver& board = master.Board();
    TCylinderStatus status;
    status.StatusByte = (board.IsBlowEnabled() ? TCylinderStatus::BLOW_ENABLED : 0) |
                        (board.IsBallReady() ? TCylinderStatus::BALL_READY : 0) |
                        (board.IsBallRotating() ? TCylinderStatus::BALL_ROTATING : 0) |
                        (board.IsBallOnWheel() ? TCylinderStatus::BALL_ON_WHEEL : 0) |
                        (board.IsCoverOpen() ? TCylinderStatus::COVER_OPEN : 0) |
                        (board.IsDoorOpen() ? TCylinderStatus::DOOR_OPEN : 0) |
                        (board.IsSlot() ? TCylinderStatus::SLOT : 0) |
                        (board.IsZeroSlot() ? TCylinderStatus::ZERO_SLOT : 0);
    status.WinNumber = board.GetWinNumber(AT_ONCE, AT_ONCE);
    status.WheelSpeed = board.GetWheelSpeed();
    status.MotorSpeedRegister = board.GetMotorSpeedRaw();
    status.CyclesInGame = board.GetCyclesInGame();
    status.ErrorCode = board.GetErrorCode();
    status.StatusByte2 = 0;
    status.CurrentSlot = board.GetCurrentSlot();
    status.MotorSpeedIndex = board.GetMotorSpeed();
    status.SerialNumber = master.BoardSerialNumber();
    return EncodeCylinderStatus(status);
}

XmlRpcValue GameStart(TRpcMethods& master, const TParameters&) {
    const int result = master.Game().ClientBettingFinished();
    if (result == 0) master.CountStart();
    return Answer(result);
}

XmlRpcValue IncCounters(TRpcMethods& master, const TParameters& parameters) {
    if (!parameters.Has(0) || !parameters.Has(1)) return REFUSED;
    const int counter = parameters.Int(0), count = parameters.Int(1);
    if (counter < 0 || count < 0) return REFUSED;
    if (counter == MECHANICAL_COUNTER_WIN) master.CountWin(count);
    return Answer(master.Settings().IncrementCounter(counter, count), 0);
}

template <unsigned LogType>
XmlRpcValue SendSMS(TRpcMethods&, const TParameters& parameters) {
    if (!parameters.Has(0)) return REFUSED;
    return Answer(brix2::logman::WriteLog(LogType, parameters.Text(0)));
}

XmlRpcValue SetDateTime(TRpcMethods&, const TParameters& parameters) {
    for (int index = 0; index < 5; ++index) {
        if (!parameters.Has(index, XmlRpcValue::TypeInt)) return REFUSED;
    }
    tm wanted{};
    wanted.tm_mday = parameters.Int(0);
    wanted.tm_mon = parameters.Int(1);
    wanted.tm_year = parameters.Int(2);
    wanted.tm_hour = parameters.Int(3);
    wanted.tm_min = parameters.Int(4);
    wanted.tm_isdst = -1;
    if (wanted.tm_year < 0 || wanted.tm_year > 9999 - 1900) return Answer(-1);
    tm real = wanted;
    const time_t time = mktime(&real);  // makes the 2nd of March of a 30th of February
    if (time < 0 || real.tm_mday != wanted.tm_mday || real.tm_mon != wanted.tm_mon || wanted.tm_hour < 0 ||
        wanted.tm_hour > 23 || wanted.tm_min < 0 || wanted.tm_min > 59)
        return Answer(-1);
    return Answer(platform::SetSystemClock(time) ? 0 : -1);
}

XmlRpcValue GetTimestamp(TRpcMethods&, const TParameters&) {
    const time_t now = time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    const int seconds = static_cast<int>(timegm(&local));
    return Answer(seconds, seconds);
}

// Scripts carry passwords: the log tells their length only.
bool TakeScript(const TParameters& parameters, const char* format, std::string& script) {
    if (!parameters.Has(0, XmlRpcValue::TypeString)) return false;
    script = parameters.Text(0);
    if (script.empty()) return false;
    brix2::logman::WriteLog(brix2::LT_INFO, 0, format, script.size());
    return true;
}

XmlRpcValue RunScriptDetach(TRpcMethods&, const TParameters& parameters) {
    std::string script;
    if (!TakeScript(parameters, "Executing DE-script of %zu bytes", script)) return REFUSED;
    return StartScript("sleep 1;\n" + script) ? Answer(0, 0) : Answer(-1, -1);
}

XmlRpcValue RunScriptAndAnswer(TRpcMethods&, const TParameters& parameters) {
    std::string script;
    if (!TakeScript(parameters, "Executing script of %zu bytes", script)) return REFUSED;
    const TScriptResult result = RunScript(script, SCRIPT_MS);
    if (!result.Started) return Answer(-1, -1);
    return result.Output.empty() ? Answer(0, result.Status) : Answer(0, result.Status, result.Output);
}

XmlRpcValue PopLogHistory(TRpcMethods&, const TParameters&) {
    XmlRpcValue::ValueArray lines;
    for (std::string line; !(line = brix2::pApp->PopLogHistory()).empty();) lines.emplace_back(line);
    if (lines.empty()) lines.emplace_back("");
    return lines;
}

// What a method answers when it can't do its work.
enum TFailure { MINUS_ONE, ZERO_MINUS_ONE, NO_GAME, NO_CYLINDER, NO_LOG, NO_VALUE };

// Who may call a method, and when.
struct TRight {
    enum TNeed { NOTHING, FREE_BOARD, FREE_BALL, ACCESS_CODE } need;
    int codeAt;  // the access code's place among the parameters
};
constexpr TRight ANYBODY{TRight::NOTHING, 0};
constexpr TRight ORDERS_WHEEL{TRight::FREE_BOARD, 0};  // not while the board is busy
constexpr TRight MOVES_BALL{TRight::FREE_BALL, 0};     // nor while the ball decides the game
constexpr TRight WithCodeAt(int place) {
    return {TRight::ACCESS_CODE, place};
}

struct TMethod {
    const char* name;
    TRight right;  // without a default, so that no new method forgets it
    TFailure failure;
    XmlRpcValue (*execute)(TRpcMethods& master, const TParameters& parameters);
    bool isSlow = false;
};

using M = TRpcMethods;
using P = TParameters;

const TMethod METHODS[] = {
    {"GetGameState", ANYBODY, NO_GAME, GetGameState},
    {"GameStart", ANYBODY, MINUS_ONE, GameStart},
    {"PauseSA", ANYBODY, MINUS_ONE, [](M& m, const P&) { return Answer(m.Game().GamePause()); }},
    {"ResumeSA", ANYBODY, MINUS_ONE, [](M& m, const P&) { return m.Game().GameResume(), Answer(0); }},
    {"RestartGame", ANYBODY, MINUS_ONE, [](M& m, const P&) { return Answer(m.Game().GameReset()); }},
    {"ResetSA", ANYBODY, MINUS_ONE, [](M& m, const P&) { return Answer(m.Game().SAReset()); }},
    {"SetNextPhase", ANYBODY, MINUS_ONE,
     [](M& m, const P& p) {
         return Answer(p.Has(0) ? m.Game().GameSetNextPhase(static_cast<uint16_t>(p.Int(0))) : -1);
     }},
    {"SetAfterGameFinishState", ANYBODY, MINUS_ONE,
     [](M& m, const P& p) {
         return Answer(p.Has(0) ? m.Game().SetAfterGameFinishState(static_cast<uint16_t>(p.Int(0))) : -1);
     }},
    {"FinishGame", ANYBODY, NO_VALUE, [](M&, const P&) { return REFUSED; }},
    {"GenerateStationEvent", ANYBODY, MINUS_ONE,
     [](M& m, const P& p) { return Answer(m.Game().generateStationEvent(p.Int(0), p.Int(1))); }},
    {"SetBetCreditStatus", ANYBODY, MINUS_ONE,
     [](M& m, const P& p) { return Answer(m.Game().SetBetCreditStatus(p.Bool(0), p.Bool(1))); }},
    {"GameContinue", ANYBODY, MINUS_ONE,
     [](M& m, const P& p) {
         const bool isAttendant = p.Has(0) && m.HasAccess(p[0]);
         return Answer(isAttendant ? m.Game().ContinueByAttendant() : m.Game().ResumeFromError());
     }},
    {"GetCylinderState", ANYBODY, NO_CYLINDER, GetCylinderState},
    {"OpenCylinder", MOVES_BALL, MINUS_ONE, [](M& m, const P&) { return Answer(m.Board().OpenCover()); }},
    {"CloseCylinder", ORDERS_WHEEL, MINUS_ONE, [](M& m, const P&) { return Answer(m.Board().CloseCover()); }},
    {"StopCylinderDoor", ORDERS_WHEEL, MINUS_ONE,
     [](M& m, const P&) { return Answer(m.Board().StopCover()); }},
    {"SetMotorSpeed", MOVES_BALL, MINUS_ONE,
     [](M& m, const P& p) {
         return p.Has(0) ? Answer(m.Board().SetMotorSpeed(p.Slot(1), static_cast<uint16_t>(p.Int(0))))
                         : REFUSED;
     }},
    {"SetMotorSpeedRaw", MOVES_BALL, MINUS_ONE,
     [](M& m, const P& p) {
         return p.Has(0) ? Answer(m.Board().SetMotorSpeedRaw(p.Slot(1), p.Int(0) & 0xFF)) : REFUSED;
     }},
    {"StartBlow", MOVES_BALL, MINUS_ONE,
     [](M& m, const P& p) { return p.Has(0) ? Answer(m.Board().Blow(p.Slot(1), p.Int(0), 0)) : REFUSED; }},
    {"RaiseDrum", MOVES_BALL, MINUS_ONE,
     [](M& m, const P&) { return Answer(m.Board().RaiseDrum(AT_ONCE, 0, 10)); }},
    {"IncCounters", ANYBODY, ZERO_MINUS_ONE, IncCounters},
    {"SetCBParam", MOVES_BALL, ZERO_MINUS_ONE,
     [](M& m, const P& p) {
         if (!p.Has(0) || !p.Has(1)) return REFUSED;
         const auto index = static_cast<uint16_t>(p.Int(0)), value = static_cast<uint16_t>(p.Int(1));
         return Answer(m.Board().SetDeviceParam(index, value), 0);
     }},
    {"GetCBParam", ANYBODY, ZERO_MINUS_ONE,
     [](M& m, const P& p) {
         return p.Has(0) ? Answer(m.Board().GetDeviceParam(static_cast<uint16_t>(p.Int(0))), 0) : REFUSED;
     }},
    {"SendSMS", ANYBODY, MINUS_ONE, SendSMS<SMS_PLAIN>},
    {"SendSMSInfo", ANYBODY, MINUS_ONE, SendSMS<SMS_INFO>},
    {"SendSMSWarning", ANYBODY, MINUS_ONE, SendSMS<SMS_WARNING>},
    {"SendSMSError", ANYBODY, MINUS_ONE, SendSMS<SMS_ERROR>},
    {"SetDateTime", WithCodeAt(5), MINUS_ONE, SetDateTime, true},
    {"GetTimestamp", ANYBODY, MINUS_ONE, GetTimestamp},
    {"RunScriptDetach", WithCodeAt(1), MINUS_ONE, RunScriptDetach},
    {"RunScript", WithCodeAt(1), MINUS_ONE, RunScriptAndAnswer, true},
    {"PopLogHistory", ANYBODY, NO_LOG, PopLogHistory},
};

const TMethod* Find(const std::string& name) {
    const auto found = std::find_if(std::begin(METHODS), std::end(METHODS),
                                    [&name](const TMethod& method) { return name == method.name; });
    return found == std::end(METHODS) ? nullptr : found;
}

template <class Module>
Module& Need(Module* module) {
    if (module == nullptr) throw std::runtime_error("module missing");
    return *module;
}

}  // namespace

TRpcMethods::TRpcMethods(const rpcsrv::TSettings& given) : settings(given) {
    pCBDriver = brix2::pApp->FindModule<TVCBDriver>("CBDriver");
    pRG = brix2::pApp->FindModule<TRGSA>("GameMan1");
    pJackpotServer = brix2::pApp->FindModule<TJackpotServer>("JackpotServer1");
    if (pCBDriver != nullptr && (pRG == nullptr || pJackpotServer == nullptr))
        std::printf("CRITICAL ERROR: can not get module pointers from TRPCMyBase\n");
    // A game that is played again gets its whole time once more, and its start presses count anew.
    for (const char* start : {Action::RGSAPhase21aCreate, Action::RGSABetTimeStart})
        brix2::pApp->AddActionListener(start, this, &TRpcMethods::OnNewGame);
}

TRpcMethods::~TRpcMethods() {
    brix2::pApp->RemoveActionListeners(this);
}

bool TRpcMethods::IsMethod(const std::string& name) {
    return Find(name) != nullptr;
}

bool TRpcMethods::IsSlow(const std::string& name) {
    const TMethod* method = Find(name);
    return method != nullptr && method->isSlow;
}

XmlRpcValue TRpcMethods::Failure(const std::string& name) {
    const TMethod* method = Find(name);
    switch (method == nullptr ? NO_VALUE : method->failure) {
        case MINUS_ONE:
            return Answer(-1);
        case ZERO_MINUS_ONE:
            return Answer(0, -1);
        case NO_GAME:
            return Answer(0, 0, 0, -1, -1, -1, 0);
        case NO_CYLINDER:
            return Answer(0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
        case NO_LOG:
            return Answer("Error fetching log.");
        case NO_VALUE:
            break;
    }
    return REFUSED;
}

XmlRpcValue TRpcMethods::Execute(const std::string& name, const XmlRpcValue& values) {
    const TMethod* method = Find(name);
    if (method == nullptr) return REFUSED;
    const TParameters parameters(values);
    try {
        const auto [need, codeAt] = method->right;
        if (need == TRight::FREE_BALL && Game().IsBallDeciding()) {
            brix2::logman::WriteLog(brix2::LT_WARNING, 0, "%s is refused: the ball decides the game.",
                                    name.c_str());
            return Failure(name);
        }
        if ((need == TRight::FREE_BALL || need == TRight::FREE_BOARD) && Board().IsBusy())
            return Failure(name);
        if (need == TRight::ACCESS_CODE && !(parameters.Has(codeAt) && HasAccess(parameters[codeAt])))
            return REFUSED;
        return method->execute(*this, parameters);
    } catch (const XmlRpcException&) {  // a parameter of another type
    } catch (const std::exception&) {
    }
    return Failure(name);
}

TVCBDriver& TRpcMethods::Board() const {
    return Need(pCBDriver);
}

TRGSA& TRpcMethods::Game() const {
    return Need(pRG);
}

TJackpotServer& TRpcMethods::Jackpot() const {
    return Need(pJackpotServer);
}

bool TRpcMethods::HasAccess(const XmlRpcValue& code) const {
    const std::string wanted = settings.AccessCode.empty() ? AccessCode() : settings.AccessCode;
    return code.getType() == XmlRpcValue::TypeString && static_cast<const std::string&>(code) == wanted;
}

TRpcMethods::TGameCounts TRpcMethods::Counts() const {
    std::lock_guard<std::mutex> lock(countsMutex);
    return counts;
}

void TRpcMethods::CountStart() {
    std::lock_guard<std::mutex> lock(countsMutex);
    ++counts.BtnStartPreessedBySomePlayer;
}

void TRpcMethods::CountWin(int credits) {
    std::lock_guard<std::mutex> lock(countsMutex);
    counts.MaxWinInCurrentGameCredits = std::max(counts.MaxWinInCurrentGameCredits, credits);
}

void TRpcMethods::OnNewGame() {
    std::lock_guard<std::mutex> lock(countsMutex);
    counts = {};
}

int TRpcMethods::WheelAtRest() {
    if (MyUtils::IsTime(mCylinderSpeedAnchor, WHEEL_SPEED_MS, true))
        mLastCylinderSpeed = Board().GetWheelSpeed();
    return mLastCylinderSpeed <= 2 ? 1 : 0;
}

int TRpcMethods::BoardSerialNumber() {
    if (serialNumber == 0) Board().GetSerialNumber(&serialNumber);
    return serialNumber;
}
