#include "station/data/overlays/screen_saver.h"

#include <algorithm>
#include <cstdio>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/client/whclientdrv.h"
#include "link/game_phases.h"
#include "platform/clock.h"
#include "station/data/game_db_srv.h"
#include "station/data/player_input.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/system_devices.h"
#include "station/game/application/roulette_client.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/system_gui.h"
#include "station/sas/sas_module.h"

namespace {

constexpr uint32_t SLIDE_MS = 3000;
constexpr uint32_t PRESS_FOLLOWS_MS = 300;
constexpr int64_t LONGEST_IDLE_SECONDS = 24 * 3600;
constexpr int PAY_OUT_DEVICES = 3;

}  // namespace

int TScreenSaver::Load(void*) {
    const auto number = [this](const char* name) {
        return static_cast<int>(pApplication->GetParam(name)->AsInteger());
    };
    const int width = number("ScreenW");
    const int height = number("ScreenH");
    pMySurface = CreateSlideLayer(width, height);
    if (!pMySurface) return -1;
    auto* database = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    if (!database || !pGameClient) {
        std::puts("****ERROR LOADING SCREEENSAVER!!");
        return -1;
    }
    const int64_t seconds =
        database->GetParamIntForIP(pApplication->GetParam("ClientIP")->AsString(), "SCREEN_SAVER");
    idleTime = static_cast<uint32_t>(std::clamp<int64_t>(seconds, 0, LONGEST_IDLE_SECONDS) * 1000);

    const std::string file = pApplication->GetParam("ImageDir")->AsString() + "ScreenSaver";
    slides = LoadSlides(file + ".jpg", width, height);
    if (slides.empty()) slides = LoadSlides(file + ".bmp", width, height);
    ShowFrame(0);
    lastActivity = platform::Ticks();
    return 0;
}

int TScreenSaver::Unload() {
    slides.clear();
    return 0;
}

void TScreenSaver::FindModules() {
    if (!pMoneyAcceptor) pMoneyAcceptor = pApplication->FindModule<TMoneyAcceptor>("MoneyAcceptor1");
    if (!pAdminKeySystem) pAdminKeySystem = pApplication->FindModule<TAdminKeySystem>("AdminKeySystem1");
    if (!pSystemDevices) pSystemDevices = pApplication->FindModule<TSystemDevices>("SystemDevices1");
    if (!pSAS) pSAS = pApplication->FindModule<TSASModuleIF>("SAS1");
    if (!pCalibration) pCalibration = pApplication->FindModule<TAppGuiModule>("HID1");
    if (!pGUI) pGUI = pApplication->FindModule<TSystemGUI>("GUI1");
}

bool TScreenSaver::IsStationIdle() {
    if (idleTime == 0 || !MyUtils::IsTime(lastActivity, idleTime, false)) return false;
    FindModules();
    if (pGameClient->HasWholeCoin(pGameClient->GetPlayerBalance())) return false;
    if (pGameClient->IsPlayerPresent() && !pGameClient->HasPlayerLeft()) return false;
    if (pGameClient->GetClientLock() != LOCK_NONE) return false;  // the screen tells why
    if (!pGUI || pGUI->IsAttendantMenuOpen()) return false;
    if (pCalibration && pCalibration->Visible) return false;
    for (int device = 1; pMoneyAcceptor && device <= PAY_OUT_DEVICES; ++device) {
        if (pMoneyAcceptor->GetHoperCTG(device) != 0) return false;
    }
    // The saver would silence the alarm of an open door, and cover what tells of money that is owed or of a
    // wheel that needs an attendant.
    if (pSystemDevices && pSystemDevices->GetDoorStatus(true) != 0) return false;
    if (pMoneyAcceptor && pMoneyAcceptor->PayoutInDoubt().Cents != 0) return false;
    if (pSAS && pSAS->OwedTicketCents() != 0) return false;
    if (IsErrorPhase(whclientdrv::GamePhase(MasterLink()))) return false;
    return pAdminKeySystem && pAdminKeySystem->GetCurrentKeyNumber() == -1;
}

int TScreenSaver::Poll() {
    if (!IsStationIdle()) return Hide();
    Show();
    if (MyUtils::IsTime(lastSlideChange, SLIDE_MS, false))
        ShowFrame(currentSlide + 1 < static_cast<int>(slides.size()) ? currentSlide + 1 : 0);
    return 0;
}

void TScreenSaver::ShowFrame(int slide) {
    currentSlide = slide;
    lastSlideChange = platform::Ticks();
    if (slide >= static_cast<int>(slides.size())) return;
    ShowSlide(slides[slide], pMySurface);
    Redrawn = true;
}

int TScreenSaver::Ioctl(unsigned code, intptr_t data) {
    if (code != brix2::AIOCTL_HANDLE_SDL_EVENT || data == 0) return 0;
    lastActivity = platform::Ticks();
    const SDL_Event& event = *reinterpret_cast<const SDL_Event*>(data);
    if (!IsPlayersInput(event)) return 0;
    if (event.type == SDL_MOUSEBUTTONDOWN)
        hasTouch &= lastActivity - std::exchange(lastPress, lastActivity) <= PRESS_IS_OVER_MS;
    bool isTaken = Visible || (hasTouch && event.type != SDL_USEREVENT);  // the cabinet's keys work meanwhile
    if (Visible && event.type == SDL_MOUSEMOTION) movedAt = lastActivity;
    if (event.type == SDL_MOUSEBUTTONDOWN) {
        if (const auto moved = std::exchange(movedAt, std::nullopt))
            isTaken |= lastActivity - *moved <= PRESS_FOLLOWS_MS;
        hasTouch = isTaken;
    }
    if (event.type == SDL_MOUSEBUTTONUP) hasTouch = false;
    if (isTaken) TellGUIOfTouch(event);
    return isTaken;
}

void TScreenSaver::OnShow() {
    pApplication->Muted = true;
    pApplication->GenerateAction(Action::OnScreenSaverShow);
}

void TScreenSaver::OnHide() {
    pApplication->Muted = false;
    pApplication->PlaySound("menu_validate.wav");
}
