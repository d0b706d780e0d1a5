#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "link/access_code.h"
#include "link/client/file_param_script.h"
#include "link/client/whclient_data.h"
#include "link/client/whclientdrv.h"
#include "link/cylinder_status.h"
#include "link/game_status.h"
#include "station/setup/game/cylinder_control.h"
#include "station/setup/game/game_config.h"
#include "station/setup/master_computer/gprs_config.h"
#include "station/setup/mini_game/presets_spain_panel.h"
#include "tests/link/script_calls.h"
#include "tests/link/scripted_master.h"
#include "tests/station/setup/trial_operator.h"

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::StartsWith;
using TFiles = std::map<std::string, std::string>;

namespace {

constexpr char ETH1[] = "/etc/sysconfig/network-scripts/ifcfg-eth1";
constexpr char NETWORK[] = "/etc/sysconfig/network";
constexpr char GPRS[] = "/Wheelhost/GPRSConnect.sh";
constexpr char SMS[] = "/Wheelhost/smsd.conf";
constexpr char CHAT[] = "/Wheelhost/chat.connect.gprs";
constexpr char FIREWALL[] =
    "-A INPUT -p tcp -m tcp --dport 3050 -j ACCEPT\n-A INPUT -p tcp -m tcp --dport 305 -j ACCEPT\nCOMMIT\n";

const TFiles INSTALLED = {
    {ETH1, "DEVICE=eth1\nBOOTPROTO=none\nIPADDR=10.0.0.5\nNETMASK=255.0.0.0\n"},
    {NETWORK, "NETWORKING=yes\nGATEWAY=10.0.0.1\n"},
    {"/etc/sysconfig/iptables", FIREWALL},
    {"/etc/sysconfig/iptables.save", FIREWALL},
    {"/Wheelhost/Portkeep/ServerConf.tnl", "tunnel\n serverport 305\n"},
    {"/Wheelhost/config/cfg.email_smtp_host", "mail.invalid\n"},
    {"/Wheelhost/config/cfg.email_username", "wheel\n"},
    {"/Wheelhost/config/cfg.email_password", "secret\n"},
    {SMS, "[GSM1]\ndevice = /dev/ttyS1\nbaudrate = 9600\npin = 1111\ninit = AT+CNMI=2,1\n"},
    {CHAT, "OK\t\tAT+CGDCONT=1,\"IP\",\"internet\"\nOK\t\tATDT*99#\n"},
    {GPRS,
     "GPRS_USER=\"u\"\nGPRS_PASS=\"p\"\nGPRS_PARAMETERS=\"a "
     "b\"\nGPRS_SERIAL_PORT=/dev/ttyS2\nGPRS_SERIAL_SPEED=57600\n"},
};

// A master whose installation lies in a folder, and whose tools are stand-ins.
class MasterPanels : public SetupTest {
protected:
    MasterPanels() {
        setenv("INSTALL_ROOT", folder.Path("root").c_str(), 1);
        setenv("PATH", (folder.Path("root/tools:") + oldPath).c_str(), 1);
        for (const char* tool : {"ifconfig", "nslookup", "ping"}) Program(std::string("/tools/") + tool, "");
        for (const auto& [file, text] : INSTALLED) Put(file, text);
        platform::ReleaseClock();  // the link needs a real one
        station.hWhClient = whclientdrv::Init("127.0.0.1", master.Port, false);
        station.hWhClient->Patience = 30;
        whclientdrv::SetGamePollTime(station.hWhClient, 20);
        EXPECT_TRUE(Until([&] { return whclientdrv::IsServerCommunicationOK(station.hWhClient); }));
    }
    ~MasterPanels() override {
        for (TSetupBase* panel : ChildrenOf<TSetupBase>(*window.panel)) delete panel;
        whclientdrv::Destroy(std::exchange(station.hWhClient, nullptr));
        ExpectEveryInstalledPathGuarded();
        setenv("PATH", oldPath.c_str(), 1);
        unsetenv("INSTALL_ROOT");
    }

    // Running them without INSTALL_ROOT would show it too, and a fault would take this machine's network
    // down.
    void ExpectEveryInstalledPathGuarded() {
        for (const char* method : {"RunScript", "RunScriptDetach"}) {
            for (const auto& call : master.Calls(method)) {
                const std::string script = ScriptOf(call.Body);
                if (!testing::Value(script, testing::ContainsRegex("/(etc|sbin|Wheelhost)"))) continue;
                EXPECT_THAT(script, StartsWith(GuardedScript("")));
            }
        }
    }

    std::string Answer(const TScriptedMaster::TCall& call) {
        if (isAway) return TScriptedMaster::SILENCE;
        if (call.Method == "RunScript" && isRefusing) return "<value></value>";
        if (call.Method == "RunScript") return RunAsMaster(ScriptOf(call.Body), patienceMs);
        if (call.Method == "GetCylinderState") return EncodeCylinderStatus({}).toXml();
        TGameStatus status;
        status.GamePhase = phase;
        if (call.Method == "GetGameState") return EncodeGameStatus(status).toXml();
        return "<value><array><data><value><i4>0</i4></value></data></array></value>";
    }
    void SendMasterAway() {
        station.hWhClient->Patience = 1;
        isAway = true;
        SDL_Delay(2);  // a poll that was answered in this millisecond would count as the next one
    }
    template <class Condition>
    bool Until(Condition condition) {
        for (int i = 0; i < 3000 && !condition(); ++i, SDL_Delay(10)) window.Frame();
        return condition();
    }
    // By a key of the cabinet that asks first.
    void PressTwice(TSetupBase& panel, const char* key) {
        window.Frame();
        Key(panel, key);
        SDL_Delay(500);
        Key(panel, key);
    }
    // After everything that was queued before.
    size_t Sent(const char* method) {
        whclientdrv::ExecuteBashScript(station.hWhClient, ":", 20000);
        return master.Calls(method).size();
    }
    // Runs what the master was told to start, and answers what the stand-ins have noted.
    std::string Started() {
        Sent("RunScriptDetach");
        const auto scripts = master.Calls("RunScriptDetach");
        for (; started < scripts.size(); ++started) RunScript(ScriptOf(scripts[started].Body), 30000);
        const std::string calls = TemporaryFolder::Content(folder.Path("calls"));
        fs::remove(folder.Path("calls"));
        return calls;
    }

    std::string Path(const std::string& file) { return folder.Path("root" + file); }
    void Put(const std::string& file, const std::string& text) {
        fs::create_directories(fs::path(Path(file)).parent_path());
        std::ofstream(Path(file)) << text;
    }
    void Program(const std::string& file, const std::string& then = "") {
        Put(file, "#!/bin/sh\necho \"${0##*/}\" \"$@\" >> '" + folder.Path("calls") + "'\n" + then + "\n");
        fs::permissions(Path(file), fs::perms::owner_all);
    }
    TFiles Files() {
        TFiles files;
        for (const auto& entry : INSTALLED) files[entry.first] = TemporaryFolder::Content(Path(entry.first));
        return files;
    }
    static TFiles With(TFiles files, const std::string& file, const std::string& from,
                       const std::string& to) {
        files[file] = Replaced(files[file], from, to);
        return files;
    }

    TemporaryFolder folder;
    const std::string oldPath = std::getenv("PATH");
    std::atomic<bool> isAway{false}, isRefusing{false};
    std::atomic<int> phase{GAME_PAUSED_STATE};
    std::atomic<int> patienceMs{5000};  // in which a script has to end
    size_t started = 0;
    TScriptedMaster master{[this](const TScriptedMaster::TCall& call) { return Answer(call); }};
};

}  // namespace

TEST_F(MasterPanels, OnlyTheEditedLineChanges) {
    const struct {
        EMasterValue field;
        const char *file, *shown, *typed;
    } cases[] = {
        {GPRS_PARAMETERS, GPRS, "a b", "c 'd' & e/f"},
        {GPRS_PORT, GPRS, "/dev/ttyS2", "/dev/ttyUSB0"},
        {GPRS_SPEED, GPRS, "57600", "115200"},
        {GPRS_PHONE_NUMBER, CHAT, "*99#", "*99***1#"},
        {GPRS_ACCESS_POINT, CHAT, "internet", "web.invalid"},
        {SMS_PORT, SMS, "ttyS1", "ttyS3"},
        {SIM_PIN, SMS, "1111", "0042"},
        {SMS_INIT, SMS, "AT+CNMI=2,1", "AT&F"},
        {SMTP_PASSWORD, "/Wheelhost/config/cfg.email_password", "secret", "$(id)`id`\"\\"},
        {NET_MASK, ETH1, "255.0.0.0", "255.255.255.0"},
    };
    auto& panel = station.Open<TGPRSConfig>();
    TFiles expected = INSTALLED;
    for (const auto& one : cases) {
        EXPECT_EQ(Sent("RunScriptDetach"), 0u);
        EXPECT_EQ(panel.FileField(one.field).getText(), one.shown);
        panel.FileField(one.field).setText(one.typed);
        EXPECT_GE(panel.Save(), 0) << Message(panel);
        expected = With(expected, one.file, one.shown, one.typed);
        EXPECT_EQ(Files(), expected);
    }
    for (const char* tool :
         {"/etc/sysconfig/network-scripts/ifdown", "/etc/sysconfig/network-scripts/ifup", "/sbin/service"})
        Program(tool);
    EXPECT_EQ(Started(), "ifdown eth1\nifup eth1\nservice portkeep restart\n");

    panel.FileField(TUNNEL_PORT).setText("2222");
    panel.Field("ROULETTE_NAME").setText("Wheel 7");
    EXPECT_EQ(panel.Save(), SAVE_DONE);
    EXPECT_THAT(Message(panel), HasSubstr("RESTART THE ROULETTE"));
    EXPECT_EQ(station.Row(ALL_STATIONS, "ROULETTE_NAME"), "0|Wheel 7");
    expected = With(expected, "/Wheelhost/Portkeep/ServerConf.tnl", "305", "2222");
    for (const char* file : {"/etc/sysconfig/iptables", "/etc/sysconfig/iptables.save"})
        expected = With(expected, file, "305 ", "2222 ");
    EXPECT_EQ(Files(), expected);
    Key(panel, "btnHelp");
    EXPECT_EQ(
        Started(),
        "ifdown eth1\nifup eth1\nservice portkeep stop\nservice portkeep start\nservice iptables restart\n");
}

// The station stands still until all are read, also when bets close.
TEST_F(MasterPanels, TheFieldsAreReadWithoutWaitingForTheLinksTurns) {
    platform::TakeOverClock();  // no turn comes
    const auto& panel = station.Open<TGPRSConfig>();
    platform::ReleaseClock();
    EXPECT_EQ(panel.FileField(GPRS_SPEED).getText(), "57600");
}

TEST_F(MasterPanels, TheFirewallFollowsAPortThatAnotherStationHasMovedMeanwhile) {
    const auto movedTo = [](const std::string& port) {
        const TFiles moved = With(INSTALLED, "/Wheelhost/Portkeep/ServerConf.tnl", "305", port);
        const TFiles half = With(moved, "/etc/sysconfig/iptables", "305 ", port + " ");
        return With(half, "/etc/sysconfig/iptables.save", "305 ", port + " ");
    };
    auto& panel = station.Open<TGPRSConfig>();
    for (const auto& [file, text] : movedTo("306")) Put(file, text);
    panel.FileField(TUNNEL_PORT).setText("2222");
    EXPECT_GE(panel.Save(), 0) << Message(panel);
    EXPECT_EQ(Files(), movedTo("2222"));

    Program("/tools/sed", "[ \"$1\" != -E ] && command -p sed \"$@\"");  // the rule alone isn't edited
    panel.FileField(TUNNEL_PORT).setText("3333");
    EXPECT_LT(panel.Save(), 0);
    fs::remove(Path("/tools/sed"));
    panel.FileField(TUNNEL_PORT).setText("4444");
    EXPECT_GE(panel.Save(), 0) << Message(panel);
    EXPECT_EQ(Files(), movedTo("4444")) << "the rule still had the port before the last one";

    const auto storeLate = [&](const char* port) {
        const TFiles before = Files();
        Program("/tools/mv", "sleep 1.5; command -p mv \"$@\"");
        panel.FileField(TUNNEL_PORT).setText(port);
        station.hWhClient->Patience = 1;
        EXPECT_LT(panel.Save(), 0);
        station.hWhClient->Patience = 30;
        EXPECT_THAT(Message(panel), HasSubstr("The master has not told whether"));
        fs::remove(Path("/tools/mv"));
        EXPECT_TRUE(Until([&] { return Files() != before; })) << "it was stored all the same";
    };
    storeLate("5555");
    panel.Show();
    EXPECT_GE(panel.Save(), 0) << Message(panel);
    EXPECT_EQ(Files(), movedTo("5555"));

    storeLate("6666");
    panel.FileField(TUNNEL_PORT).setText("5555");
    EXPECT_GE(panel.Save(), 0) << Message(panel);
    EXPECT_EQ(Files(), movedTo("5555")) << "he wants the old one back";
}

TEST_F(MasterPanels, AValueThatDoesNotFitStopsTheWholeSave) {
    const std::pair<EMasterValue, std::string> cases[] = {
        {NET_ADDRESS, "10.0.0.256"},  {NET_ADDRESS, "10.0.0.1;id"}, {NET_MASK, "255.0.0"},
        {NET_GATEWAY, "1.2.3.4."},    {TUNNEL_PORT, "0"},           {TUNNEL_PORT, "65536"},
        {TUNNEL_PORT, "99999999999"}, {SIM_PIN, "12 34"},           {GPRS_SPEED, "1`id`"},
        {GPRS_PORT, "/dev/x y"},      {GPRS_USER, "a\"b"},          {GPRS_PASSWORD, "$(id)"},
        {GPRS_PARAMETERS, "a\\"},     {SMS_INIT, "a\nb"},           {SMTP_HOST, std::string(1001, 'x')},
    };
    auto& panel = station.Open<TGPRSConfig>();
    panel.FileField(SMTP_USER).setText("fine");
    for (const auto& [field, text] : cases) {
        panel.FileField(field).setText(text);
        EXPECT_EQ(panel.Save(), SAVE_REFUSED) << text;
        EXPECT_EQ(Message(panel),
                  std::string("ERROR||Invalid value for \"") + MasterValue(field).caption + "\"");
        panel.FileField(field).setText("");
    }
    EXPECT_EQ(Files(), INSTALLED);
}

TEST_F(MasterPanels, TheNetworkRestartsOnlyOnAllOfItsSettings) {
    auto& panel = station.Open<TGPRSConfig>();
    Choose(panel.MethodSelector(), "dhcp");
    fs::remove(Path(NETWORK));
    fs::create_directory(Path(NETWORK));  // which can't be written
    EXPECT_EQ(panel.Save(), SAVE_FAILED);
    EXPECT_EQ(Message(panel), "ERROR||\"Internet gateway IP\" was not stored.");
    EXPECT_EQ(Sent("RunScriptDetach"), 0u);

    fs::remove(Path(NETWORK));
    Put(NETWORK, INSTALLED.at(NETWORK));
    EXPECT_GE(panel.Save(), 0);
    EXPECT_EQ(Sent("RunScriptDetach"), 1u);
    const TFiles withoutGateway = With(INSTALLED, NETWORK, "10.0.0.1", "\"\"");
    EXPECT_EQ(Files(), With(withoutGateway, ETH1, "none", "dhcp"));

    Choose(panel.MethodSelector(), "none");
    window.Frame();
    EXPECT_EQ(panel.FileField(NET_GATEWAY).getText(), "SPECIFY");
    EXPECT_GE(panel.Save(), 0);
    EXPECT_EQ(Files(), withoutGateway);
}

TEST_F(MasterPanels, TheNetworkToolsAreReadRightly) {
    const struct {
        const char *key, *tool, *output, *message;
    } cases[] = {
        {"btnLang", "ping", "1 packets transmitted, 0 received, 100% packet loss",
         "|ERROR! Host example.com is not reachable.|"},
        {"btnLang", "ping", "1 packets transmitted, 1 received\nrtt 9",
         "Host example.com response ok.|1 packets transmitted, 1 received|rtt 9"},
        {"btnPay", "ifconfig", "eth1: flags=4163<UP,RUNNING>", "ETH1 is UP!|Link ok.|"},
        {"btnPay", "ifconfig", "eth1: flags=4099<UP>\neth1:0 flags=4099<UP>",
         "ETH1 is UP!|No Link. Check cable!|"},
        {"btnPay", "ifconfig", "lo: flags=73<UP,LOOPBACK,RUNNING>", "|ETH1 is DOWN!|"},
        {"btnChip", "ifconfig", "ppp0:\n        inet 10.1.2.3  netmask 255.0.0.0\n  RX 1",
         "GPRS CONNECTED!|inet 10.1.2.3  netmask 255.0.0.0|"},
    };
    Program("/tools/nslookup",
            "printf 'Address:\\t127.0.0.53#53\\nName:\\texample.com\\nAddress: 127.0.0.9\\n'");
    auto& panel = station.Open<TGPRSConfig>();
    for (const auto& one : cases) {
        Program(std::string("/tools/") + one.tool, std::string("echo '") + one.output + "'");
        Key(panel, one.key);
        EXPECT_EQ(Message(panel), one.message);
    }
    EXPECT_THAT(Started(), HasSubstr("ping -c 1 -w 1 127.0.0.9\n"));
}

TEST_F(MasterPanels, AGamePresetIsMarkedOnlyWhenItsScriptSucceeded) {
    Put("/Wheelhost/VER/firmware_version_control_board.txt", "ver.: 3.1\n");
    const auto marker = [&] {
        window.Frame();
        return station.Row(ALL_STATIONS, "LAST_LOADED_GAME_PRESET");
    };
    auto& panel = station.Open<TGameConfig>();
    EXPECT_TRUE(Reads(panel, "Control Board Firmware ver.: 3.1"));
    const auto fails = [&](const char* key) {
        PressTwice(panel, key);
        return Until([&] { return Message(panel).rfind("ERROR||Preset NOT loaded", 0) == 0; });
    };
    EXPECT_TRUE(fails("btn12"));
    ASSERT_FALSE(fs::exists(Path("/Wheelhost/Presets"))) << "their folder could not be made any more";
    Program("/Wheelhost/Presets/game_preset3.sh", "seq 1000; sleep 4");
    Program("/Wheelhost/Presets/game_preset4.sh", "exit 1");
    for (const char* failing : {"btn13", "btn14"}) EXPECT_TRUE(fails(failing));
    panel.Hide();
    panel.Show();
    EXPECT_THAT(Message(panel), HasSubstr("Preset NOT loaded")) << "the menu had closed by itself";
    Key(panel, "btnClear");
    panel.Show();
    EXPECT_EQ(Message(panel), "");
    station.Keys->Rights = std::set<int>{RIGHT_GAME_ADVANCED};
    PressTwice(panel, "btn12");
    EXPECT_EQ(marker(), "|1");

    station.Keys->Rights.reset();
    PressTwice(panel, "btn12");
    Key(panel, "btnClear");
    panel.Show();
    EXPECT_THAT(Message(panel), HasSubstr("game_preset3.sh")) << "it still loads";
    PressTwice(panel, "btn13");
    EXPECT_THAT(Message(panel), HasSubstr("game_preset3.sh")) << "one at a time";
    station.Store(THE_MASTER, {{"GAME_TIME", 35}});  // as the script would
    EXPECT_TRUE(Until([&] { return panel.Selector("GAME_TIME").GetintValue() == 35; }));
    panel.Save();
    EXPECT_EQ(marker(), "|3");
    Choose(panel.Selector("GAME_TIME"), "40");
    panel.Save();
    EXPECT_EQ(marker(), "|0");
    EXPECT_TRUE(Reads(panel, "CUSTOM SETTINGS"));
}

// Half of a preset would leave the wheel with mixed settings.
TEST_F(MasterPanels, APresetThatTakesLongIsDoneToItsEndAndAlone) {
    Program("/Wheelhost/Presets/game_preset3.sh", "sleep 4; echo done >>'" + folder.Path("calls") + "'");
    Program("/Wheelhost/Presets/game_preset4.sh");
    auto& panel = station.Open<TGameConfig>();
    patienceMs = 1500;
    for (const auto& [key, told] : {std::pair{"btn12", "The master has not told"}, {"btn13", "NOT loaded"}}) {
        PressTwice(panel, key);
        EXPECT_TRUE(Until([&, text = told] { return Message(panel).find(text) != std::string::npos; }));
    }
    const auto calls = [&] { return TemporaryFolder::Content(folder.Path("calls")); };
    EXPECT_TRUE(Until([&] { return calls() == "game_preset3.sh\ndone\n"; })) << calls();
    PressTwice(panel, "btn13");
    EXPECT_TRUE(Until([&] { return calls() == "game_preset3.sh\ndone\ngame_preset4.sh\n"; })) << calls();
}

TEST_F(MasterPanels, ARegionalPresetIsMarkedOnlyWhenItsScriptSucceeded) {
    Program("/Wheelhost/Presets/spain_Madrid500.sh");
    Put("/Wheelhost/Presets/spain_Aragon6000.sh", "can't be run");
    Program("/Wheelhost/Presets/spain_Aragon1000.sh", "exit 1");
    auto& panel = station.Open<TPresetsSpainPanel>();
    for (const char* failing : {"btn3", "btn1"}) {
        PressTwice(panel, failing);
        EXPECT_TRUE(Until([&] { return Message(panel).rfind("ERROR||Preset NOT loaded", 0) == 0; }));
    }
    Key(panel, "btnClear");
    panel.Show();
    EXPECT_EQ(Message(panel), "");
    station.Keys->Rights = std::set<int>{RIGHT_MINI_GAME};
    PressTwice(panel, "btn29");
    station.Keys->Rights.reset();
    window.Frame();
    const auto buttons = ChildrenOf<TStyleComfirmButton2>(panel);
    ASSERT_EQ(buttons.size(), 43u);
    window.Click(*buttons[29]);
    SDL_Delay(500);
    window.Click(*buttons[29]);
    EXPECT_TRUE(Until([&] { return Message(panel).empty(); }));
    EXPECT_EQ(Started(), "spain_Aragon1000.sh\nspain_Madrid500.sh\n");
    panel.Show();
    window.Frame();
    EXPECT_EQ(station.Row(ALL_STATIONS, "LAST_LOADED_SPAIN_PRESET"), "|30");
    EXPECT_TRUE(Reads(panel, "Last loaded was: Madrid 500."));
}

TEST_F(MasterPanels, TheWheelsCommandsAreSentAndLogged) {
    auto& panel = station.Open<TCylinderControl>();
    station.Keys->Rights = std::set<int>{};
    for (const char* key :
         {"btn3", "btn2", "btn1", "btn21", "btn20", "btn21", "btn25", "btn21", "btn21", "btn14"}) {
        Key(panel, key);
        if (key == std::string("btn25")) SDL_Delay(500);  // he reads the question
    }
    station.Keys->Rights.reset();
    Key(panel, "btn1");
    for (const auto& [method, count] : {std::pair{"OpenCylinder", 0u},
                                        {"StopCylinderDoor", 0},
                                        {"CloseCylinder", 1},
                                        {"ResetSA", 0},
                                        {"RestartGame", 1},
                                        {"GameStart", 1},
                                        {"SetMotorSpeed", 1}})
        EXPECT_EQ(Sent(method), count) << method;
    EXPECT_THAT(master.Calls("SetMotorSpeed").at(0).Body, testing::ContainsRegex(">4<.*>255<"));
    window.Frame();
    EXPECT_THAT(
        station.OperatorLog,
        testing::ElementsAre(HasSubstr("MOTOR_SPEED_4 signal sent to wheelhost."), HasSubstr("GAME_RESTART"),
                             HasSubstr("GAME_START"), HasSubstr("CLOSE_COUPOLA")));
    EXPECT_EQ(ConsoleLines("Sat Dec 26 12:00:00 2026: INFO: 100%s\n!timeout!\n"), TLines{"INFO: 100%s"});
}

// An error that came too often goes on only for whoever has the code.
TEST_F(MasterPanels, ResumeCarriesTheAccessCode) {
    Key(station.Open<TCylinderControl>(), "btn8");
    ASSERT_EQ(Sent("GameContinue"), 1u);
    EXPECT_THAT(master.Calls("GameContinue").at(0).Body, HasSubstr(AccessCode()));
}

// The master would take it for a player's START, and end the time for bets.
TEST_F(MasterPanels, AGameThatRunsIsNotToldToGoOn) {
    auto& panel = station.Open<TCylinderControl>();
    phase = BETS_OPEN_STATE;
    ASSERT_TRUE(Until([&] { return whclientdrv::GamePhase(station.hWhClient) == phase; }));
    for (const char* key : {"btn8", "btn15"}) {
        Key(panel, key);
        EXPECT_EQ(Message(panel), "ERROR||The game is running.") << key;
        panel.HideMessage();
    }
    EXPECT_EQ(Sent("GameContinue"), 0u);
}

TEST_F(MasterPanels, WithTheMasterAwayNothingIsAskedOrQueued) {
    auto& control = station.Open<TCylinderControl>();
    SendMasterAway();
    auto& game = station.Open<TGameConfig>();
    PressTwice(game, "btn10");  // before the link knows: it must not run when the master returns
    auto& computer = station.Open<TGPRSConfig>();
    EXPECT_EQ(computer.FileField(NET_GATEWAY).getText(), "!timeout!");
    ASSERT_TRUE(Until([&] { return !whclientdrv::IsServerCommunicationOK(station.hWhClient); }));

    computer.FileField(NET_GATEWAY).setText("10.0.0.2");
    EXPECT_EQ(computer.Save(), SAVE_REFUSED);
    auto& regions = station.Open<TPresetsSpainPanel>();
    for (const auto& [panel, key] :
         std::initializer_list<std::pair<TSetupBase*, const char*>>{{&control, "btn5"},
                                                                    {&computer, "btnHelp"},
                                                                    {&computer, "btnLang"},
                                                                    {&game, "btn10"},
                                                                    {&regions, "btn0"}}) {
        panel->HideMessage();
        PressTwice(*panel, key);
        EXPECT_EQ(Message(*panel), "ERROR||The master computer does not answer.") << key;
    }
    const size_t askedInVain = master.Calls("RunScript").size();
    isAway = false;
    station.hWhClient->Patience = 30;
    ASSERT_TRUE(Until([&] { return whclientdrv::IsServerCommunicationOK(station.hWhClient); }));
    EXPECT_EQ(Sent("StartBlow") + Sent("RunScriptDetach"), 0u);
    const auto scripts = master.Calls("RunScript");
    for (size_t i = askedInVain; i < scripts.size(); ++i) EXPECT_EQ(ScriptOf(scripts[i].Body), ":");
    window.Frame();
    EXPECT_EQ(station.OperatorLog, TLines{});
}

TEST_F(MasterPanels, AWrongAccessCodeIsNoAbsentMaster) {
    isRefusing = true;
    EXPECT_EQ(Message(station.Open<TGPRSConfig>()), "ERROR||The master refuses: check the access code.");
}

// The link takes five seconds to give a master up.
TEST_F(MasterPanels, AMasterThatHasJustGoneIsAskedNothingEither) {
    const std::pair<TSetupBase*, const char*> presses[] = {{&station.Open<TGameConfig>(), "btn10"},
                                                           {&station.Open<TGPRSConfig>(), "btnLang"},
                                                           {&station.Open<TCylinderControl>(), "btn5"}};
    Key(*presses[0].first, presses[0].second);  // this one asks first
    SDL_Delay(500);
    SendMasterAway();
    for (const auto& [panel, key] : presses) {
        const uint32_t start = platform::Ticks();
        Key(*panel, key);
        EXPECT_LT(platform::Ticks() - start, 2900u) << key;
        EXPECT_EQ(Message(*panel), "ERROR||The master computer does not answer.") << key;
    }
    window.Frame();
    EXPECT_EQ(station.OperatorLog, TLines{});
}
