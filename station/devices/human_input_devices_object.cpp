#include "station/devices/human_input_devices_object.h"

#include "framework/action_names.h"
#include "link/client/whclientdrv.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/keyboards/elbet_driver.h"
#include "station/devices/keyboards/keyboard_driver.h"
#include "station/devices/readers/acorn_reader.h"
#include "station/devices/readers/ds2401_reader.h"
#include "station/devices/readers/jorvrfid_reader.h"
#include "station/devices/touch/calibration_screen.h"
#include "station/devices/touch/elo_touch_driver.h"
#include "station/devices/touch/galax_touch_driver.h"
#include "station/devices/touch/micro_touch_driver.h"
#include "station/devices/touch/mouse_calibration.h"
#include "station/game/application/roulette_client.h"
#include "station/game/client/game_client.h"

using namespace brix2;
using Self = THumanInputDevicesObject;

namespace {

constexpr char WHEEL[] = "192.168.0.0";
constexpr intptr_t CHIPS_WITH_LAMPS[] = {1, 5, 10, 25};

// The first one whose bits the type has.
const struct {
    int Type;
    const char* Name;
    TKeyMap (*Keys)();
    bool HasTiming;
} KEYBOARDS[] = {
    {DEVICE_TKP1, "TKP1", TKP1KeyCodes, false},
    {DEVICE_AGT, "AGT-KEYBOARD", AGTPlusKeyCodes, false},
    {DEVICE_AIK, "AIK-KEYBOARD", AIKKeyCodes, true},
    {DEVICE_AIK_V2, "AIK-KEYBOARD V2", AIKV2KeyCodes, true},
};

}  // namespace

Self::THumanInputDevicesObject(const TCalibrationLayout& layout) : layout(layout) {}

Self::~THumanInputDevicesObject() = default;

// --- Start and end

int Self::Load(void*) {
    if (!TTF_WasInit() && TTF_Init() != 0) {
        std::printf("TTF_Init: %s\n", SDL_GetError());
        return -1;
    }
    Hide();
    pDatabase = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    if (!pDatabase || !pGameClient || !pApplication->GetModuleByName("Bets1")) return -1;
    address = pApplication->GetParam("ClientIP")->AsString();

    LoadTouchScreen();
    pInactivityTask = pApplication->RunEvery(10000, this, &Self::CancelCalibration,
                                             "THumanInputDevices::CancelCalibration, 10000");
    pErrorTask = pApplication->RunEvery(1500, this, &Self::CancelCalibration,
                                        "THumanInputDevices::CancelCalibration,1500");
    pInactivityTask->Disable();
    pErrorTask->Disable();
    LoadKeyboard();
    LoadKeyReader();
    pApplication->AddActionListener(Action::OnAllCreditPayOUT, this, &Self::OnAllCreditPayout);
    pApplication->AddActionListener(Action::OnPayIN, this, &Self::OnPayin);
    pApplication->AddActionListener(Action::OnAdminKeyOut, this, &Self::OnAdminKeyOut);
    pApplication->AddActionListener(Action::OnAdminKeyIn, this, &Self::OnAdminKeyIn);

    pMySurface = CreateLayer(SDL_GetVideoSurface(), layout.Width, layout.Height, false, 0, 0, 0, 16);
    if (!pMySurface) return -1;
    screen = std::make_unique<TCalibrationScreen>(pMySurface, pApplication->GetParam("ImageDir")->AsString());
    return 0;
}

int Self::Unload() {
    Hide();
    screen.reset();
    pTouch = nullptr;
    pReader = nullptr;
    if (pMouseTouch) std::exchange(pMouseTouch, nullptr)->Destroy();
    serialTouch.reset();
    ownReader.reset();
    keyboard.reset();
    elbet.reset();
    return 0;
}

void Self::LoadTouchScreen() {
    touchType = static_cast<int>(pDatabase->GetParamIntForIP(address, "TOUCH_TYPE"));
    const int rotate180 = static_cast<int>(pDatabase->GetParamIntForIP(address, "TOUCH_ROTATE_180"));
    const int rotate90 =
        ReadNumber("TOUCH_ROTATE_90", 0, "Touch Rotate 90",
                   "Ali rotiramo touch screen za 90 stopinj. 1 - rotiramo 90, 0 - brez rotacije 90");
    touchPort = pDatabase->GetParamStrForIP(address, "TOUCH_PORT");
    const TTouchSetup setup{layout.Width, layout.Height, rotate180 != 0, rotate90 != 0};
    const std::string turned =
        " with rotate180=" + std::to_string(rotate180) + ",rotate90=" + std::to_string(rotate90);

    switch (touchType) {
        case DEVICE_MICROTOUCH:
            LogLoad("Loading Microtouch on \"" + touchPort + '"' + turned);
            serialTouch = StartDriver<mtdrv::TDriver>(touchPort, setup);
            break;
        case DEVICE_ELO:
            LogLoad("Loading ELO-Touch on " + touchPort + turned);
            serialTouch = StartDriver<etdrv::TDriver>(touchPort, setup);
            break;
        case DEVICE_EGALAX:
            LogLoad("Loading eGalax-Touch on " + touchPort + turned);
            serialTouch = StartDriver<galaxtouchdrv::TDriver>(touchPort, setup);
            break;
        case DEVICE_MOUSE_TOUCH:
            LogLoad("Loading /dev/psaux Mouse Calibrator(for touchscreens with USB)");
            touchPort = "USB via /dev/psaux - you need kernel support for this!!!";
            pApplication->GetOrSetParam(WHEEL, "TOUCH_PSAUX_RES_X", "1280", true, "Touch(PSAUX) X Resolution",
                                        "Maksimalna resolucija touch ekrana za delovanje v nacinu /dev/psaux "
                                        "ali /dev/mouse - širina v pixlih touch-a.",
                                        false);
            pApplication->GetOrSetParam(WHEEL, "TOUCH_PSAUX_RES_Y", "1024", true, "Touch(PSAUX) Y Resolution",
                                        "Maksimalna resolucija touch ekrana za delovanje v nacinu /dev/psaux "
                                        "ali /dev/mouse - višina v pixlih touch-a.",
                                        false);
            pMouseTouch = new TMouseCalibration(layout);
            pMouseTouch->Init(pApplication, "MOUSECALIBRATOR1", LOAD_NOW);
            break;
        default:
            return LogLoad("NOT LOADING Touchscreen driver. Type=" + std::to_string(touchType) +
                           ", Port=" + touchPort);
    }
    pTouch = pMouseTouch ? pMouseTouch : serialTouch.get();
    LogLoaded(pTouch != nullptr);
    RestoreCalibration();
    if (!storedCalibration.IsComplete())
        pApplication->RunOnceAfter(7000, this, &Self::StartTouchCalibration,
                                   "THumanInputDevices::StartTouchCalibration, 7000");
}

void Self::LoadKeyboard() {
    keyboardType = static_cast<int>(pDatabase->GetParamIntForIP(address, "KEYBOARD_TYPE"));
    const std::string port = pDatabase->GetParamStrForIP(address, "KEYBOARD_PORT");
    for (const auto& model : KEYBOARDS) {
        if (!HasAllBits(keyboardType, model.Type)) continue;
        LogLoad(std::string("Loading Keyboard ") + model.Name + " on " + port);
        keyboard = StartDriver<keyboard_drv::TDriver>(
            port, model.Type, model.Keys(), model.HasTiming ? ReadKeyTiming() : keyboard_drv::TTiming{});
        LogLoaded(true);
        keyboardBeeps = model.Type == DEVICE_TKP1;
        if (model.HasTiming) return;
        keyboard->SetAutoBeep(true);
        for (const int beep : {2, 1, 2}) keyboard->Beep(beep);
        return;
    }
    if (!HasAllBits(keyboardType, DEVICE_ELBET))
        return LogLoad("NOT LOADING Keyboard driver. Type=" + std::to_string(keyboardType));

    LogLoad("Loading Keyboard ELBET-KEYBOARD on " + port);
    elbet = StartDriver<key_elbet_drv::TDriver>(port);
    LogLoaded(true);
    pApplication->RunEvery(500, this, &Self::KeyboardLedsUpdate,
                           "THumanInputDevicesObject::KeyboardLedsUpdate");
    pApplication->AddActionListener(Action::ClientOnChipValueChange, this, &Self::OnBettingChipValueChange);
}

keyboard_drv::TTiming Self::ReadKeyTiming() {
    keyboard_drv::TTiming timing;
    const auto read = [this](uint8_t& value, const char* name, int defaultValue, const char* caption,
                             const char* description) {
        value = static_cast<uint8_t>(ReadNumber(name, defaultValue, caption, description));
    };
    read(timing.RepeatDelay, "KEYBOARD_RPT_INIT_DELAY", 80, "Key Repeat Initial Delay",
         "Zakasnitev za zacetek ponavljanja tipk. Enota je 10ms");
    read(timing.RepeatInterval, "KEYBOARD_RPT_INTERVAL", 5, "Key Repeat Interval",
         "Zakasnitev med ponavljanjem tipk. Enota je 10ms");
    read(timing.PollInterval, "KEYBOARD_POLL_INTERVAL", 4, "Key Poll Interval",
         "Zakasnitev za vzorcenje tipk na tipkovnici. Tipkovnica sama doda 25ms, torej vrednost 0 pomeni "
         "25ms. Enota je 10ms");
    return timing;
}

void Self::LoadKeyReader() {
    const int type = static_cast<int>(pDatabase->GetParamIntForIP(address, "ADMIN_KEY_TYPE"));
    const std::string port = pDatabase->GetParamStrForIP(address, "ADMIN_KEY_PORT");
    if (HasAllBits(type, DEVICE_KEYBOARD_READER)) {
        pReader = keyboard.get();
        return LogLoad("Using UID device from keyboard on " + port);
    }
    if (HasAllBits(type, DEVICE_DS2401)) {
        LogLoad("Loading UID device DS2401_OVER_RS232 on " + port);
        ownReader = StartDriver<ds2401drv::TDriver>(port);
    } else if (HasAllBits(type, DEVICE_ACORN)) {
        LogLoad("Loading UID device ACORN_RFID on " + port);
        ownReader = StartDriver<RFID_drv::TDriver>(port);
    } else if (HasAllBits(type, DEVICE_JORVRFID)) {
        LogLoad("Loading UID device KRVO_RFID on " + port);
        ownReader = TJorvRFIDReader::Start(port);
    } else {
        return LogLoad("NOT LOADING UserID driver. Type=" + std::to_string(type));
    }
    pReader = ownReader.get();
    LogLoaded(pReader != nullptr);
}

int Self::ReadNumber(const char* name, int defaultValue, const char* caption, const char* description) {
    return static_cast<int>(
        pDatabase->ReadOrAddNumber(address, name, defaultValue, caption, description, PARAMETER_LANGUAGE));
}

void Self::LogLoad(const std::string& text) {
    pApplication->WriteLog(LS_DRIVER | LT_CONSOLE_MESSAGE, text);
}

// --- Keys and keyboards

int Self::GetKeyCode(int* index, unsigned char* buffer) {
    return pReader ? pReader->GetKeyCode(index, buffer) : -1;
}

int Self::Beep(int type) {
    if (!keyboard || !keyboardBeeps) return -1;
    keyboard->Beep(type);
    return 0;
}

int Self::SetAutoBeep(bool on) {
    if (!keyboard || !keyboardBeeps) return -1;
    keyboard->SetAutoBeep(on);
    return 0;
}

void Self::OnAdminKeyOut() {
    if (pGameClient->GetClientPlayCredit() == 0) SetAutoBeep(false);
}

int Self::OpenSmallDoor() {
    if (elbet) elbet->Motor1Command();
    return elbet ? 0 : -1;
}

int Self::OpenBigDoor() {
    if (elbet) elbet->Motor2Command();
    return elbet ? 0 : -1;
}

int Self::ThirdChannelKeyboard() {
    if (elbet) elbet->Led1Command();
    return elbet ? 0 : -1;
}

void Self::OnBettingChipValueChange(const std::string&, intptr_t chipValue, intptr_t) {
    const auto chip = std::find(std::begin(CHIPS_WITH_LAMPS), std::end(CHIPS_WITH_LAMPS), chipValue);
    if (elbet && chip != std::end(CHIPS_WITH_LAMPS))
        elbet->SetSelectedChip(static_cast<int>(chip - CHIPS_WITH_LAMPS));
}

void Self::KeyboardLedsUpdate() {
    if (elbet) elbet->ProgressBarUpdate(whclientdrv::TimeLeftPercent(MasterLink()));
}
