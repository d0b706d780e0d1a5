#include "station/devices/system_devices_object.h"

#include "framework/action_names.h"
#include "framework/my_utils.h"
#include "link/client/whclientdrv.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/game/application/roulette_client.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/game/round/game_sa.h"

using namespace brix2;
using namespace whclientdrv;

namespace {

constexpr int ONLINE_SYSTEMS_WITH_SAS[] = {0x201000, 0x101000};
constexpr int SHORTEST_TOGGLE_MS = 20;
constexpr uint32_t DOOR_CHECK_MS = 1000;
constexpr time_t KEY_COUNTS_FOR_SECONDS = 2;

// By input of the board, which is also the door's bit.
const struct {
    const char *OpenText, *CloseText, *OpenAction, *CloseAction;
    TStationEvent Opened, Closed, StillOpen;
} DOORS[] = {
    {"BIG DOOR open", "BIG DOOR close", Action::doorOpenBig, Action::doorCloseBig, BIG_DOOR_OPEN,
     BIG_DOOR_CLOSE, BIG_DOOR_STILL_OPEN},
    {"DEPOSIT BOX DOOR open", "DEPOSIT BOX close", Action::doorOpenDepositBox, Action::doorCloseDepositBox,
     DEPOSIT_BOX_DOOR_OPEN, DEPOSIT_BOX_DOOR_CLOSE, DEPOSIT_DOOR_STILL_OPEN},
    {"LOGIC DOOR open", "LOGIC DOOR close", Action::doorOpenLogic, Action::doorCloseLogic, LOGIC_DOOR_OPEN,
     LOGIC_DOOR_CLOSE, LOGIC_DOOR_STILL_OPEN},
    {"SMALL DOOR open", "SMALL DOOR close", Action::doorOpenSmall, Action::doorCloseSmall, SMALL_DOOR_OPEN,
     SMALL_DOOR_CLOSE, SMALL_DOOR_STILL_OPEN},
};
constexpr int DOOR_COUNT = std::size(DOORS);

// The inputs after the doors.
const struct {
    const char* Name;
    intptr_t Code;
} KEYS[] = {{"CLEAR", 218}, {"REPEAT", 220}, {"UNDO", 245}, {"START", 232}};

std::string At(time_t time) {
    tm local{};
    char text[48] = "";
    if (localtime_r(&time, &local)) std::strftime(text, sizeof text, " at %T  %Y-%m-%d", &local);
    return text;
}

std::string Quoted(const std::string& text) {
    return '"' + text + '"';
}

std::string TypeAndPort(int type, const std::string& port) {
    return "Type=" + std::to_string(type) + ", Port=" + port;
}

}  // namespace

// --- Start and end

int TSystemDevicesObject::Load(void*) {
    pDatabase = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    pBets = pApplication->FindModule<TBets>("Bets1");
    pKeys = pApplication->FindModule<TAdminKeySystem>("AdminKeySystem1");
    pGameSA = pApplication->FindModule<TGameSA>("GameSA1");
    if (!pDatabase || !pGameClient || !pBets || !pKeys || !pGameSA) return -1;

    settings = ReadCabinetSettings(*pDatabase, pApplication->GetParam("ClientIP")->AsString());
    stationNumber = static_cast<unsigned>(pApplication->GetParam("PLAYSTATION_NUMBER")->AsInteger());
    IOBoardType = settings.IOBoardType;
    // The station plays on after a failure here, so its doors and meters must work all the same.
    const int result = LoadAccounting();
    LoadBoard();
    loaded = true;
    return result;
}

int TSystemDevicesObject::LoadAccounting() {
    const auto isChosen = [&](int type) { return HasAllBits(settings.OnlineSystemType, type); };
    if (std::none_of(std::begin(ONLINE_SYSTEMS_WITH_SAS), std::end(ONLINE_SYSTEMS_WITH_SAS), isChosen)) {
        Log(LS_DRIVER, "NOT LOADING Online system. " +
                           TypeAndPort(settings.OnlineSystemType, settings.OnlineSystem.portName));
        return 0;
    }
    std::string& port = settings.OnlineSystem.portName;
    const std::string owner = PortTakenBy(*pDatabase, pApplication->GetParam("ClientIP")->AsString(), port);
    if (!owner.empty()) {
        Log(LS_DRIVER | LT_ERROR,
            "SAS has no port: ONLINE_SYSTEM_PORT " + Quoted(port) + " is also " + owner);
        port.clear();
    }
    Log(LS_DRIVER, "Loading SAS_6.0.2 driver on " + Quoted(port));
    pAccounting = makeAccounting();
    return pAccounting->Init(pApplication, "SAS1", &settings.OnlineSystem) == 0 ? 0 : -1;
}

bool TSystemDevicesObject::HasBoard() const {
    return HasAllBits(settings.IOBoardType, DEVICE_IO_BOARD);
}

void TSystemDevicesObject::LoadBoard() {
    const std::string& port = settings.IOBoardPort;
    if (!HasBoard())
        return Log(LS_DRIVER, "NOT LOADING I/O Board. " + TypeAndPort(settings.IOBoardType, port));

    Log(LS_DRIVER, "Loading I/O BOARD CntSwBat driver on " + Quoted(port));
    board = StartDriver<cntswbatdrv::TDriver>(
        port,
        cntswbatdrv::TSettings{settings.SenseConnect, std::max(settings.ToggleTimeMs, SHORTEST_TOGGLE_MS) / 2,
                               pApplication->GetParam("OldGamesDir")->AsString()});
    Log(LS_DRIVER, board ? "CntSwBat driver loaded." : "CntSwBat driver LOAD FAILED on " + Quoted(port));
    if (!board) pApplication->PostSDLUserEvent(EVENT_IO_BOARD_LOST, nullptr, nullptr);

    counters.SetDivisor(settings.Divisor, settings.DivisorMask);
    if (!settings.ClearPulsesToGo) return counters.AddStored();
    for (int counter = 0; counter < cntswbatdrv::COUNTERS; ++counter) ClearMechanicalCounter(counter);
    counters.Forget();
}

int TSystemDevicesObject::Open() {
    if (pAccounting) pAccounting->Open();
    return 0;
}

int TSystemDevicesObject::Unload() {
    if (pAccounting) std::exchange(pAccounting, nullptr)->Destroy();
    if (board) {
        board->Stop();
        counters.Store(board.get());
        board.reset();
    }
    loaded = false;
    return 0;
}

// --- Mechanical counters

int TSystemDevicesObject::IncrementMechanicalCounter(short counter, unsigned long count) {
    if (counter < 1 || counter > cntswbatdrv::COUNTERS) return -1;
    if (loaded && !HasBoard()) return 0;
    // The game client, which is loaded first, may already settle a game.
    counters.Add(counter - 1, static_cast<uint32_t>(count));
    return loaded ? counters.Send(counter - 1, board.get()) : 0;
}

void TSystemDevicesObject::SendPendingPulses() {
    if (!board) return;
    for (int counter = 0; counter < cntswbatdrv::COUNTERS; ++counter) counters.Send(counter, board.get());
}

bool TSystemDevicesObject::StorePulses(const std::string& parameter, int64_t pulses) {
    return pDatabase->_SetParam(pApplication->GetParam("ClientIP")->AsString(), "Counters", parameter,
                                std::nullopt, std::to_string(pulses).c_str(), "", "", DEFAULT_LANGUAGE,
                                false) >= 0;
}

int TSystemDevicesObject::ClearMechanicalCounter(int counter) {
    if (counter < 0 || counter >= cntswbatdrv::COUNTERS) return -1;
    return board ? board->CounterClear(counter) : -3;
}

int TSystemDevicesObject::ClearMechanicalCounterError() {
    if (board) {
        board->ClearCounterErrors();
        board->EnableCounters();
    }
    return 0;
}

void TSystemDevicesObject::OnCountersFailed() {
    if (settings.LockOnCounterError) pGameClient->LockClient(LOCK_MECHANICAL_COUNTERS);
}

// --- The board's events

int TSystemDevicesObject::Ioctl(unsigned request, intptr_t data) {
    const auto* event = reinterpret_cast<const SDL_Event*>(data);
    if (!loaded || request != AIOCTL_HANDLE_SDL_EVENT || !event || event->type != SDL_USEREVENT) return 0;
    const int code = event->user.code;
    if (HasAllBits(code, EVENT_SWITCH_EDGE)) {
        OnSwitchEdge(reinterpret_cast<intptr_t>(event->user.data1),
                     reinterpret_cast<intptr_t>(event->user.data2));
    } else if (HasAllBits(code, EVENT_COUNTER_WIRES_BACK)) {
        countersConnected = true;
        Log(LT_INFO, "cntswbat: Counters Connected");
    } else if (HasAllBits(code, EVENT_COUNTER_WIRES_LOST)) {
        countersConnected = false;
        if (pGameClient->GetClientLock() != LOCK_MECHANICAL_COUNTERS)
            Log(LT_ERROR, "cntswbat: Counters Disconnected");
        OnCountersFailed();
    } else if (HasAllBits(code, EVENT_IO_BOARD_LOST)) {
        boardAnswers = false;
        Log(LT_ERROR, "cntswbat: Communication ERROR");
        OnCountersFailed();
    } else if (HasAllBits(code, EVENT_IO_BOARD_BACK)) {
        boardAnswers = true;
        Log(LT_INFO, "cntswbat: Communication OK");
        if (board)
            pApplication->SetParam("FIRMWARE_VERSION_WNJ_COUNTERS", board->FirmwareVersion(), true,
                                   "Firmware Version WNJ Counters");
        SendPendingPulses();
    } else {
        return 0;
    }
    return 1;
}

void TSystemDevicesObject::OnSwitchEdge(intptr_t edge, time_t time) {
    for (int input = 0; input < DOOR_COUNT + static_cast<int>(std::size(KEYS)); ++input) {
        const bool active = edge == SwitchEdgeCode(input, true);
        if (!active && edge != SwitchEdgeCode(input, false)) continue;
        if (input < DOOR_COUNT) {
            const auto& door = DOORS[input];
            Log(LS_DRIVER | LT_WARNING,
                std::string("SD: ") + (active ? door.OpenText : door.CloseText) + At(time));
            pApplication->GenerateAction(active ? door.OpenAction : door.CloseAction);
            if (!(settings.LockingDoors >> input & 1)) return;
            TellMaster(active ? door.Opened : door.Closed);
            if (active) pGameClient->LockClient(LOCK_DOOR_OPEN);
        } else if (time >= std::time(nullptr) - KEY_COUNTS_FOR_SECONDS) {
            const auto& key = KEYS[input - DOOR_COUNT];
            Log(LS_DRIVER, std::string("SD: Key ") + key.Name + (active ? " press" : " release") + At(time));
            void* const code = reinterpret_cast<void*>(key.Code);
            pApplication->PostSDLUserEvent(active ? EVENT_KEY_PRESSED : EVENT_KEY_RELEASED, code, code);
        }
    }
}

// --- Every frame

int TSystemDevicesObject::Poll() {
    if (!loaded) return 0;
    if (pAccounting) pAccounting->Poll();
    WatchDoors();
    if (HasBoard()) counters.Store(board.get());
    const TowerLight light = WantedLight();
    if (std::exchange(lightSent, light) != light)
        pApplication->GenerateAction(Action::SetRGBSemaphore, static_cast<intptr_t>(light));
    return 0;
}

int TSystemDevicesObject::GetDoorStatus(bool lockingOnly) {
    return board ? board->GetSwitchStatus() & (lockingOnly ? settings.LockingDoors : 0x0F) : 0;
}

void TSystemDevicesObject::WatchDoors() {
    const int open = GetDoorStatus(true);
    if (MyUtils::IsTime(doorTimer, DOOR_CHECK_MS, true)) {
        for (int door = 0; door < DOOR_COUNT; ++door) {
            // It would fill the queue of a master who is away, and the door's closing found no place.
            if (open >> door & 1 && IsServerCommunicationOK(MasterLink())) TellMaster(DOORS[door].StillOpen);
        }
        if (open && !pKeys->IsKeyAuthenticatedAtTheMoment()) pApplication->PlaySound("correct.wav", -1);
    }
    if (open && pGameClient->GetClientLock() == LOCK_NONE) pGameClient->LockClient(LOCK_DOOR_OPEN);
    // The board tells it once, perhaps while another lock let no other in.
    if (!isMechanicalCountersStatusReady() && pGameClient->GetClientLock() == LOCK_NONE) OnCountersFailed();
}

TowerLight TSystemDevicesObject::WantedLight() {
    if (pGameClient->GetClientLock() != LOCK_NONE) return TowerLight::Locked;
    const bool isError = pGameSA->IsGameError(GamePhase(MasterLink())) || pGameSA->IsInOwnError();
    if (isError && pGameSA->EndingPhase == 0) return TowerLight::GameError;
    if (pBets->isPlainWin() != 0) return TowerLight::Win;
    if (pGameClient->GetPlayerBalance() != 0 || pGameClient->GetClientBetCredit() != 0)
        return TowerLight::Playing;
    return TowerLight::Idle;
}

void TSystemDevicesObject::TellMaster(int stationEvent) {
    GenerateStationEvent(MasterLink(), static_cast<TStationEvent>(stationEvent), stationNumber);
}

void TSystemDevicesObject::Log(unsigned type, const std::string& text) {
    pApplication->WriteLog(type, text);
}
