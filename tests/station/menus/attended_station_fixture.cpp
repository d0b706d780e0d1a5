#include <SDL.h>

#include <chrono>
#include <fstream>
#include <locale>
#include <regex>

#include "link/client/whclient_data.h"
#include "link/game_status.h"
#include "platform/clock.h"
#include "platform/database_statement.h"
#include "station/data/db_data_set.h"
#include "station/data/db_pilot.h"
#include "station/game/application/roulette_client_object.h"
#include "station/game/bets/bets_object.h"
#include "station/game/counters/counter_system_object.h"
#include "station/gui/input/board_keys.h"
#include "station/gui/panels/db_grid.h"
#include "station/menus/keys/pin_dialog.h"
#include "station/menus/money/payout_panel.h"
#include "station/menus/panel_menu.h"
#include "station/setup/all_setup_panels.h"
#include "station/station_build.h"
#include "tests/database/trial_wheel.h"
#include "tests/link/script_calls.h"
#include "tests/link/scripted_master.h"
#include "tests/platform/trial_server.h"
#include "tests/station/data/cut_line.h"
#include "tests/station/menus/attended_station.h"
#include "tests/station/screen/trial_screen.h"
#include "tests/waiting.h"

namespace fs = std::filesystem;

namespace {

struct TButtonBoard : IdleInputDevices {
    int GetKeyboardType() override { return 0x20100; }
};

// The widgets to be seen in a panel, without those of the panels inside it.
void Collect(gcn::Widget* widget, std::vector<gcn::Widget*>& found, bool withPanels) {
    const auto* container = dynamic_cast<TStyleContainer*>(widget);
    if (!container) return;
    for (gcn::Widget* child : container->Children()) {
        if (!child->isVisible()) continue;
        found.push_back(child);
        if (withPanels || !(dynamic_cast<TPanelBase*>(child) || dynamic_cast<TMessageBox*>(child)))
            Collect(child, found, withPanels);
    }
}

std::vector<gcn::Widget*> Inside(gcn::Widget* widget, bool withPanels = false) {
    std::vector<gcn::Widget*> found;
    Collect(widget, found, withPanels);
    return found;
}

std::string TextsOf(gcn::Widget* panel) {
    std::string texts = "|";
    for (gcn::Widget* widget : Inside(panel)) {
        if (const auto* label = dynamic_cast<gcn::Label*>(widget))
            if (!label->getCaption().empty()) texts += label->getCaption() + "|";
        if (const auto* field = dynamic_cast<gcn::TextField*>(widget)) texts += field->getText() + "|";
    }
    return texts;
}

const std::map<std::string, std::pair<int, int>>& KeyPlaces() {
    static const auto places = [] {
        std::map<std::string, std::pair<int, int>> all;
        for (int column = 0; column < 256; ++column)
            for (int row = 0; row < 256; ++row)
                for (const std::string& id : BoardKeyEventIds(column << 16 | row))
                    all.insert({id, {column, row}});
        return all;
    }();
    return places;
}

}  // namespace

std::string Rights(std::initializer_list<EKeyRight> rights) {
    std::string text = NO_RIGHTS;
    for (const EKeyRight right : rights) text[right] = 'y';
    return text;
}

struct TAttendedStation::TParts {
    void Count(const std::string& name, intptr_t, intptr_t) { ++raised[name]; }

    gcn::Widget* Front() const {
        if (pinDialog->isVisible()) return pinDialog;
        if (menu->getLastGamesWindow()->isVisible()) return menu->getLastGamesWindow();
        return menu->isVisible() ? static_cast<gcn::Widget*>(menu->FrontPanel()) : pPanelBottomGlobal;
    }
    gcn::Widget* Button(const std::string& caption) const {
        for (gcn::Widget* widget : Inside(Front())) {
            const auto* button = dynamic_cast<TStyleButton2*>(widget);
            if (button && button->isEnabled() && button->getCaption() == caption) return widget;
            const auto* choice = dynamic_cast<TStyleRadioButton*>(widget);
            if (choice && choice->getCaption() == caption) return widget;
        }
        return nullptr;
    }

    const fs::path folder = TrialFolder::Path() / "stations";
    TrialWheel wheel;
    platform::DatabaseAddress database = wheel.Address();
    std::unique_ptr<TrialServer> server;
    std::unique_ptr<CutLine> cable;

    std::atomic<int> phase{22};
    std::atomic<bool> isMasterAway{false}, isRefusing{false};
    std::atomic<uint32_t> lastHeard{0};
    std::mutex sentMutex;
    std::vector<std::string> sent;
    TScriptedMaster master{[this](const TScriptedMaster::TCall& call) {
        TGameStatus status;
        status.GamePhase = phase;
        lastHeard = platform::Ticks();
        if (isMasterAway) return TScriptedMaster::SILENCE;
        if (call.Method == "GetGameState") return EncodeGameStatus(status).toXml();
        if (isRefusing && call.Method.rfind("RunScript", 0) == 0) return std::string();
        if (isRefusing && call.Method == "GameContinue")
            return XmlRpc::XmlRpcValue(XmlRpc::XmlRpcValue::ValueArray{-4}).toXml();
        if (isRefusing && call.Method == "SetAfterGameFinishState")
            return XmlRpc::XmlRpcValue(XmlRpc::XmlRpcValue::ValueArray{-2}).toXml();
        const std::lock_guard lock(sentMutex);
        if (call.Method == "RunScriptDetach") sent.push_back(ScriptOf(call.Body));
        if (call.Method == "GameContinue" || call.Method == "SetAfterGameFinishState")
            sent.push_back(std::regex_replace(call.Body, std::regex("(\\s*<[^>]*>\\s*)+"), " "));
        if (call.Method == "RunScript") return RunAsMaster(ScriptOf(call.Body));
        return XmlRpc::XmlRpcValue(XmlRpc::XmlRpcValue::ValueArray{0}).toXml();
    }};
    TTrialMaster::TState round;

    const std::string videoDriver = std::getenv("SDL_VIDEODRIVER") ? std::getenv("SDL_VIDEODRIVER") : "";
    std::unique_ptr<TRouletteClientObject> station;
    whclientdrv::TMyData* link = nullptr;
    TSystemGUI* screen = nullptr;
    TPanelMenu* menu = nullptr;
    TPinDialog* pinDialog = nullptr;
    std::map<std::string, int> raised;
};

TAttendedStation::TAttendedStation(const TSetting& setting) : parts(new TParts) {
    TParts& p = *parts;
    fs::remove_all(p.folder);
    for (int station = 1; station <= 3; ++station) fs::create_directories(Folder(station) / "CMD");
    if (!setting.Database.Path.empty()) p.database = setting.Database;
    if (setting.HasCable) {
        p.server = std::make_unique<TrialServer>();
        p.database = p.server->Address();
        p.database.Path = p.wheel.Address().Path;
        p.cable = std::make_unique<CutLine>(p.database);
    }

    const auto store = [this](const std::string& name, int number, const std::string& text) {
        Sql("select RESULT from SET_PARAM('192.168.0.0', 'test', '" + name + "', null, null, 11, " +
            std::to_string(number) + ", '" + text + "')");
    };
    std::map<std::string, int> parameters = setting.Parameters;
    parameters.insert(
        {{"ALLOW_PAYIN_BY_ATTENDANT", 1}, {"MONEY_COLLECT_AVAILABLE", 1}, {"RPC_PORT_RNG1", p.master.Port}});
    for (const auto& [name, value] : parameters) store(name, value, std::to_string(value));
    for (size_t slot = 1; slot <= setting.Keys.size(); ++slot) {
        const std::string name = "KEY_" + std::to_string(slot);
        store(name + "_CODE", 0, setting.Keys[slot - 1].Code);
        store(name + "_RIGHTS", 0, setting.Keys[slot - 1].Rights);
        store(name + "_DESC", 0, "Name" + std::to_string(slot));
        store(name + "_COUNTER_ID", 2, "");
    }

    const platform::DatabaseAddress& own = p.cable ? p.cable->StationSide() : p.database;
    const std::map<std::string, std::string> environment = {
        {"CLIENT_IP", "127.0.0.1"},   {"MASTER_IP", "192.168.0.254"},  {"ROULETTE_IP", "192.168.0.0"},
        {"DB_SRV", own.Server},       {"DB_PATH", own.Path},           {"WORKING_DIR", BUILD_DIR "/artwork"},
        {"DB_UNAME", own.User},       {"DB_PASS", own.Password},       {"LOG_FILENAME", p.folder / "kv7.log"},
        {"OLD_GAMES_DIR", Folder(1)}, {"STATE_DIR", p.folder / "own"}, {"SDL_VIDEODRIVER", "dummy"},
        {"SDL_AUDIODRIVER", "dummy"}};
    for (const auto& [name, value] : environment) setenv(name.c_str(), value.c_str(), 1);

    TStationWindows windows;
    windows.PlayerPanel = [](gcn::Container* parent, int x, int y, int width, int height) {
        return TBottomPanelZERK2::Make(parent, x, y, width, height, NewWindow<TPayoutPanel>);
    };
    windows.AttendantMenu = [&](gcn::Container* parent, int x, int y, int width, int height) {
        const auto start = std::chrono::steady_clock::now();
        p.menu = new TPanelMenu(parent, x, y, width, height, MENU_PLACES_1280, AllSetupPanels(), Stick);
        MenuBuildMs =
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
        return p.menu;
    };
    windows.PinDialog = [&](gcn::Container* parent, int x, int y, int width, int height) {
        return p.pinDialog = new TPinDialog(parent, x, y, width, height);
    };
    using M = TStationModule;
    p.station = std::make_unique<TRouletteClientObject>(
        TStationFormat{1280, 1024},
        std::vector<M>{
            {"SystemDevices1", [&] { return Doors = new TTrialDoors; }, M::NOW},
            {"LangMessages1", Maker<TLangMessages>(), M::NOW},
            {"CounterSystem1", Maker<TCounterSystemObject>(), M::NOW},
            {"GameClient1", [&] { return new TGameClientObject(std::make_unique<TTrialMaster>(p.round)); },
             1},
            {"Bets1", Maker<TBetsObject>(), M::NOW},
            {"DBPilot1", Maker<TDBPilot>(), M::NOW},
            {"GUI1", Maker<TSystemGUIObject>(windows), 2},
            {"MoneyAcceptor1", [&] { return Hoppers = new TTrialHoppers; }, M::NOW},
            {"HID1", Maker<TButtonBoard>(), M::NOW},
            {"AdminKeySystem1", Maker<TAdminKeySystemObject>(), M::NOW},
            {"GameSA1", Maker<IdleGameSA>(), M::NOW},
            {"JackpotClient1", Maker<TTrialJackpot>(), M::NOW},
        });
    // As "FileCommandService1" does. What nobody has set is asked of the database every time.
    p.station->SetParam("ExportUSBDevName", "");
    p.station->SetParam("ExportUSBMountPoint", "/mnt/tmp1");
    platform::TakeOverClock();
    if (p.station->Init() != 0) throw std::runtime_error("The station didn't start");
    p.link = p.station->hWhClient;
    p.link->Patience = 30;
    p.screen = p.station->FindModule<TSystemGUI>("GUI1");
    p.screen->Enable();
    p.screen->Show();
    p.station->AddEventListener(p.screen);
    Client = TPanelBase::pClient;
    Keys = TPanelBase::pAdminKeySystem;
    Db = TPanelBase::pDBSrv;
    for (const char* action : {"AttendantMenuOnOpen", "AttendantMenuOnClose", "DigitalCountersShow",
                               "DigitalCountersHide", "CountersSoftReset", "OnAttendantPayin",
                               "OnAttendantPayout", "OnAttendantHandpayDone", "OnAttendantHandpayCanceled"})
        p.station->AddActionListener(action, &p, &TParts::Count);
    SetPhase(22);
}

TAttendedStation::~TAttendedStation() {
    TRouletteClientObject& station = *parts->station;
    parts->screen->Destroy();
    station.TLogManager::Destroy();
    while (!station.Modules().empty()) station.Modules().back()->Destroy();
    whclientdrv::Destroy(parts->link);
    station.CloseAudio();
    parts->station.reset();
    pRouletteClient = nullptr;
    SDL_Quit();
    platform::ReleaseClock();
    MyUtils::number_format = std::locale();
    parts->videoDriver.empty() ? unsetenv("SDL_VIDEODRIVER")
                               : setenv("SDL_VIDEODRIVER", parts->videoDriver.c_str(), 1);
}

void TAttendedStation::Frame() {
    while (parts->station->ProcessNextEvent() != 0) {
    }
    parts->station->Poll();
    parts->screen->Poll();
}

void TAttendedStation::Pass(uint32_t milliseconds) {
    for (uint32_t step = 0; milliseconds > 0; milliseconds -= step) {
        step = milliseconds > 200 ? 100 : std::min(20u, milliseconds);
        platform::AdvanceClock(step);
        // The link's thread gets its turn before the hurried clock makes the master look silent. Once it has
        // given him up it asks only every 5 s.
        const bool isGivenUp = parts->lastHeard != 0 && !whclientdrv::IsServerCommunicationOK(parts->link);
        const int patience = parts->isMasterAway || isGivenUp ? 0 : 300;
        for (int waited = 0; waited < patience && platform::Ticks() - parts->lastHeard > 1500; ++waited)
            SDL_Delay(1);
        Frame();
    }
}

bool TAttendedStation::WaitFor(const std::function<bool()>& condition) {
    return HoldsWithin(60, condition, [this] {
        Pass(20);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    });
}

void TAttendedStation::Raise(const std::string& action) {
    parts->station->GenerateAction(action);
    Pass(60);
}

// --- The attendant's hands

void TAttendedStation::Insert(const std::string& code) {
    Keys->KeyIn(code);
    Pass(60);
}

void TAttendedStation::TakeKeyOut() {
    Keys->KeyOut();
    Pass(60);
}

void TAttendedStation::EnterWithPin(const std::string& rights) {
    parts->screen->AuthenticateWithPin("4711", rights);
    Pass(60);
}

void TAttendedStation::Touch(int x, int y) {
    for (const Uint8 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
        SDL_Event event{};
        event.button = {type, 0, SDL_BUTTON_LEFT, 0, static_cast<Uint16>(x), static_cast<Uint16>(y)};
        SDL_PushEvent(&event);
        Pass(20);
    }
    Pass(60);
}

void TAttendedStation::Touch(const std::string& caption) {
    const gcn::Widget* button = parts->Button(caption);
    if (!button) throw std::runtime_error("No button \"" + caption + "\" on " + Texts());
    int x = 0, y = 0;
    button->getAbsolutePosition(x, y);
    Touch(x + button->getWidth() / 2, y + 5);  // a message may cover its lower part
}

void TAttendedStation::Touch(std::initializer_list<const char*> captions) {
    std::string last;
    for (const char* caption : captions) {
        if (caption == last) Pass(500);  // he reads first what the key asks
        Touch(last = caption);
    }
}

void TAttendedStation::Press(const std::string& eventId, int timesInOnePass) {
    const auto [column, row] = KeyPlaces().at(eventId);
    while (timesInOnePass-- > 0)
        parts->station->PostSDLUserEvent(0x20001, reinterpret_cast<void*>(static_cast<intptr_t>(column)),
                                         reinterpret_cast<void*>(static_cast<intptr_t>(row)));
    Pass(60);
}

void TAttendedStation::HoldOn(const std::string& eventId) {
    const auto [column, row] = KeyPlaces().at(eventId);
    Pass(800);
    parts->station->PostSDLUserEvent(0x20005, reinterpret_cast<void*>(static_cast<intptr_t>(column)),
                                     reinterpret_cast<void*>(static_cast<intptr_t>(row)));
    Pass(60);
}

std::vector<std::string> TAttendedStation::CabinetKeys() {
    std::vector<std::string> ids;
    for (const auto& [id, place] : KeyPlaces()) ids.push_back(id);
    return ids;
}

// --- His eyes

bool TAttendedStation::IsMenuOpen() const {
    return parts->menu->IsAttendantMenuOpened();
}

bool TAttendedStation::Offers(const std::string& caption) const {
    return parts->Button(caption) != nullptr;
}

std::string TAttendedStation::Texts() const {
    return TextsOf(parts->Front());
}

std::string TAttendedStation::Message() const {
    std::string texts;
    for (gcn::Widget* panel : {static_cast<gcn::Widget*>(parts->menu), parts->menu->getLastGamesWindow()})
        for (gcn::Widget* widget : Inside(panel, true))
            if (dynamic_cast<TMessageBox*>(widget)) texts += TextsOf(widget);
    return texts;
}

std::string TAttendedStation::PlayersMessage() const {
    std::string texts;
    for (gcn::Widget* widget : Inside(parts->menu->getParent()))
        if (dynamic_cast<TMessageBox*>(widget)) texts += TextsOf(widget);
    return texts;
}

std::vector<std::string> TAttendedStation::TableRows(const std::string& column) const {
    std::vector<std::string> rows;
    for (gcn::Widget* widget : Inside(parts->Front())) {
        auto* grid = dynamic_cast<TDBGrid*>(widget);
        if (!grid) continue;
        TDBDataSet& set = grid->getDataSet();
        set.First();
        for (int row = 0; row < set.Count(); ++row, set.Next())
            rows.push_back(set.GetFieldByName(column)->asString());
    }
    return rows;
}

bool TAttendedStation::ShowsPicture(const std::string& file) const {
    SDL_Surface* const screen = parts->screen->GetSurface();
    const TPicture wanted =
        MakePicture(SDL_ConvertSurface(SurfaceOf(LoadPicture(file).get()), screen->format, 0));
    const auto middleLine = [](const SDL_Surface* surface) {
        return std::string(static_cast<const char*>(surface->pixels) + surface->h / 2 * surface->pitch,
                           static_cast<size_t>(surface->w * surface->format->BytesPerPixel));
    };
    return middleLine(screen) == middleLine(SurfaceOf(wanted.get()));
}

void TAttendedStation::Photograph(const std::string& name) const {
    brix2::TAppGuiModule::SavePNG(parts->screen->GetSurface(), BUILD_DIR "/menus-" + name + ".png", {});
}

// --- What others see of it

int TAttendedStation::Raised(const std::string& action) {
    Frame();
    return parts->raised[action];
}

std::string TAttendedStation::Logged() {
    Frame();
    parts->station->Flush();
    std::ifstream log(parts->folder / "kv7.log");
    return {std::istreambuf_iterator<char>(log), {}};
}

// Commands keep their order: when one more has arrived, all have.
std::vector<std::string> TAttendedStation::SentToMaster() {
    const size_t before = parts->master.Calls("GameStart").size();
    whclientdrv::GameStart(parts->link);
    if (!WaitFor([&] { return parts->master.Calls("GameStart").size() > before; }))
        throw std::runtime_error("The master hears nothing");
    const std::lock_guard lock(parts->sentMutex);
    return parts->sent;
}

void TAttendedStation::SetPhase(int phase) {
    parts->phase = parts->round.Phase = phase;
    if (!WaitFor([&] { return whclientdrv::GamePhase(parts->link) == phase; }))
        throw std::runtime_error("The master isn't heard");
    Frame();
}

void TAttendedStation::DropLink() {
    parts->station->hWhClient = nullptr;
}

void TAttendedStation::SendMasterAway(bool away) {
    parts->link->Patience = away ? 1 : 30;
    parts->isMasterAway = away;
    platform::AdvanceClock(1);  // an answer of this millisecond would do
}

void TAttendedStation::LetMasterRefuse() {
    parts->isRefusing = true;
}

std::string TAttendedStation::Sql(const std::string& text) const {
    platform::DatabaseConnection connection(parts->database);
    connection.Connect();
    platform::DatabaseTransaction transaction(connection);
    platform::DatabaseStatement statement(transaction, text);
    statement.Execute();
    std::string fields;
    while (!statement.Columns().empty() && statement.Fetch())
        for (size_t i = 0; i < statement.Columns().size(); ++i)
            fields += statement.Text(static_cast<int>(i)) + "|";
    transaction.Commit();
    return fields;
}

int64_t TAttendedStation::Counter(int id, const std::string& address) const {
    return std::stoll(
        Sql("select RES_COUNTER_VALUE from GET_DIGITAL_CNT('" + address + "', " + std::to_string(id) + ")"));
}

void TAttendedStation::CutDatabase(int afterPackets) {
    parts->cable->CutAfter(afterPackets);
}

void TAttendedStation::MendDatabase() {
    parts->cable->Heal();
    if (!WaitFor([&] { return Db->ReadParam("192.168.0.1", "BILL_CURRENCY").Answered; }))
        throw std::runtime_error("The database didn't come back");
}

bool TAttendedStation::IsQuietWhile(const std::function<void()>& steps) {
    parts->cable->CutAfter(1);
    steps();
    const bool isQuiet = !parts->cable->WasCut();
    parts->cable->Heal();
    return isQuiet;
}

fs::path TAttendedStation::Folder(int station) const {
    return parts->folder / ("127.0.0." + std::to_string(station));
}
