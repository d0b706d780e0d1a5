#pragma once

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/database_connection.h"
#include "platform/usb_stick.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/attendant_key.h"
#include "tests/station/gui/idle_cabinet.h"

class TGameDBSrv;

// Two hoppers that remember what they were told.
class TTrialHoppers : public IdleMoneyAcceptor {
public:
    bool IsBillAcceptorConnected() override { return true; }
    bool IsCoinConnected() override { return true; }
    bool IsCoinCommunicationOK() override { return Answer; }
    bool IsHopperCommunicationOK(int) override { return Answer; }
    bool IsTicketPrinterConnected() override { return true; }
    bool IsTicketPrinterReady() override { return true; }
    bool IsTicketPaperLoaded() override { return true; }
    int GetHoperCoinsValueInCents(int) override { return CoinCents; }
    int GetHoperCTG(int device) override { return Unpaid[device]; }
    bool IsHoperErrorAndCoinsPending(int device) override { return Unpaid[device] != 0; }
    bool isTestMode() override { return TestMode; }
    bool setTestMode(bool on) override {
        const auto isOwed = [](const auto& device) { return device.second != 0; };
        const bool isRefused = RefusesTestMode || std::any_of(Unpaid.begin(), Unpaid.end(), isOwed);
        return TestMode = on && (TestMode || !isRefused);
    }
    bool DisableTestMode() override { return TestMode = false; }
    int PrintLastTicket() override { return Told("print", 0); }
    int ResumeHoper(int hopper) override { return Told("resume", hopper); }
    int FillHoper(int count, int hopper) override { return Told("fill " + std::to_string(count), hopper); }
    int SetHoperStock(int, int hopper) override { return Told("stock", hopper); }
    int PayViaHopperTestMode(int, int hopper) override { return Told("empty", hopper); }
    int DoHandpayForValueNotPaidByHopper(int device) override { return PayByHand(device); }
    bool IsPayoutUnsettled() override { return Doubt.Cents != 0; }
    TPayoutInDoubt PayoutInDoubt() override { return Doubt; }
    int AnswerPayoutQuestion(int question, int count) override {
        if (question != Doubt.Question.Number) return -1;
        Doubt.Question = std::exchange(NextQuestion, {});
        if (!Doubt.Question.IsOpen()) Doubt = {};
        OnAnswer();
        return Told("player has", count);
    }

    int CoinCents = 100;
    bool Answer = false;
    bool TestMode = false;
    bool RefusesTestMode = false;
    std::map<int, int> Unpaid;  // coins, by device
    TPayoutInDoubt Doubt;
    TPayoutQuestion NextQuestion;
    std::function<void()> OnAnswer = [] {};
    std::function<int(int)> PayByHand = [this](int device) { return Told("hand pay", device); };
    std::vector<std::string> Commands;

private:
    int Told(const std::string& command, int device) {
        Commands.push_back(command + " " + std::to_string(device));
        return 0;
    }
};

struct TTrialDoors : IdleSystemDevices {
    int GetDoorStatus(bool) override { return Open; }
    int Open = 0;
};

// A folder that stands for a stick.
struct TTrialStick : platform::UsbStick {
    bool IsInserted(const std::string&, const std::string&) override { return Inserted; }
    int Mount(const std::string&, const std::string&) override {
        Mounted += Inserted;
        return Inserted ? 0 : -1;
    }
    bool Unmount(const std::string&) override { return --Mounted == 0; }

    bool Inserted = false;
    int Mounted = 0;
};

// Station 1 with its real screen, menus, keys, accounts and database, on a cabinet with buttons. The master
// only listens, and time moves only when told.
class TAttendedStation {
public:
    struct TKey {
        std::string Code;
        std::string Rights;
    };
    struct TSetting {
        std::vector<TKey> Keys;  // from slot 1 on
        std::map<std::string, int> Parameters = {};
        bool HasCable = false;                    // to a database server, for CutDatabase
        platform::DatabaseAddress Database = {};  // in place of a new one
    };

    explicit TAttendedStation(const TSetting& setting);
    ~TAttendedStation();

    void Frame();
    void Pass(uint32_t milliseconds);
    bool WaitFor(const std::function<bool()>& condition);
    void Raise(const std::string& action);

    void Insert(const std::string& code);
    void TakeKeyOut();
    void EnterWithPin(const std::string& rights);  // up to the dialog; the PIN is 4711
    void Touch(const std::string& caption);        // a button in front; throws when there is none
    void Touch(int x, int y);
    void Touch(std::initializer_list<const char*> captions);
    void Press(const std::string& eventId, int timesInOnePass = 1);  // a key of the cabinet
    void HoldOn(const std::string& eventId);                         // that was pressed
    static std::vector<std::string> CabinetKeys();

    bool IsMenuOpen() const;
    bool Offers(const std::string& caption) const;  // to be touched now
    std::string Texts() const;                      // of the panel in front, with "|" between them
    std::string Message() const;                    // likewise; "" without one
    std::string PlayersMessage() const;
    std::vector<std::string> TableRows(const std::string& column) const;
    bool ShowsPicture(const std::string& file) const;  // of the whole screen; judged across its middle
    void Photograph(const std::string& name) const;    // stays beside the programs

    int Raised(const std::string& action);  // of those that the casino hears
    std::string Logged();
    std::vector<std::string> SentToMaster();  // all commands so far: method and parameters, or the script
    void SetPhase(int phase);
    void DropLink();
    void SendMasterAway(bool away = true);
    void LetMasterRefuse();  // what needs his access code

    std::string Sql(const std::string& text) const;  // all fields, each with a "|" behind it
    int64_t Counter(int id, const std::string& address = "192.168.0.1") const;
    void CutDatabase(int afterPackets = 0);
    void MendDatabase();
    bool IsQuietWhile(const std::function<void()>& steps);  // nothing went to the database
    std::filesystem::path Folder(int station) const;

    TGameClient* Client;
    TAdminKeySystem* Keys;
    TGameDBSrv* Db;
    TTrialHoppers* Hoppers;
    TTrialDoors* Doors;
    const std::shared_ptr<TTrialStick> Stick = std::make_shared<TTrialStick>();
    double MenuBuildMs = 0;

private:
    struct TParts;
    std::unique_ptr<TParts> parts;
};

std::string Rights(std::initializer_list<EKeyRight> rights);

constexpr char MASTER_KEY[] = "11-12-13-14-15-16-17";
constexpr char OTHER_KEY[] = "21-22-23-24-25-26-27";
constexpr char NEW_KEY[] = "31-32-33-34-35-36-37";
