#include "station/sas/module/sas_module_base.h"

#include <cstdio>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "platform/machine.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/module/sas_money_texts.h"
#include "station/sas/polls/sas_channel.h"

using namespace brix2;

namespace {

constexpr int HIGHEST_ADDRESS = 127;
constexpr int LONGEST_LINK_TIMEOUT_MS = 200000;
constexpr int USUAL_LINK_TIMEOUT_MS = 5000;
constexpr uint32_t CHORES_MS = 20;

}  // namespace

TSASModule::TSASModule() = default;
TSASModule::~TSASModule() = default;

// --- Start and end

int TSASModule::Load(void* data) {
    if (!data) return -1;
    Config = *static_cast<const TSASInitData*>(data);
    Config.address &= 0xFF;
    if (Config.address < 1 || Config.address > HIGHEST_ADDRESS) {
        SAS_Log(LT_ERROR, "SAS address %d is not between 1 and %d.", Config.address, HIGHEST_ADDRESS);
        return -1;
    }
    if (Config.linkTimeoutMs < 1 || Config.linkTimeoutMs > LONGEST_LINK_TIMEOUT_MS)
        Config.linkTimeoutMs = USUAL_LINK_TIMEOUT_MS;
    exceptionFile.emplace(Parameters.Get("OldGamesDir") + "/SAS_exceptions.db");
    heardFile.emplace(Parameters.Get("OldGamesDir") + "/SAS_heard_handpay.db");
    return 0;
}

int TSASModule::Unload() {
    Close();
    isLoaded = false;
    pApplication->RemoveActionListeners(this);
    return 0;
}

int TSASModule::Open() {
    if (!isLoaded) return -1;
    Close();
    setRXTXLog(false);
    TSASChannelConf conf;
    conf.DeviceName = Config.portName;
    conf.Baud = Config.portSpeed;
    conf.Address = static_cast<uint8_t>(Config.address);
    conf.PollTimeoutMs = static_cast<uint32_t>(Config.linkTimeoutMs);
    conf.MaxResponseTimeMs = static_cast<uint32_t>(Config.responseTimeoutMs);
    Channel = std::make_unique<TSASChannel>(*this, conf);
    SAS_Log(LT_INFO, "SAS_6.0.2 channel opened with network address=%d on %s", Config.address,
            Config.portName.c_str());
    Channel->Exceptions.ExcToArray(exceptionFile->Load());
    RecallHeardHandpay();
    Gate.Open();
    Channel->Load();
    chores.Start([this] {
        while (chores.Sleep(CHORES_MS)) DoChores();
    });
    return 0;
}

int TSASModule::Close() {
    if (!Channel) return 0;
    Gate.Close();
    if (doubtfulOutcome) doubtful.Then = nullptr;  // its worker ends
    Channel->UnLoad();
    chores.Stop();
    exceptionFile->StoreNow(Channel->Exceptions.ArrayToExc());
    NoteHeardHandpay();
    Parameters.StoreChanges(true);
    heardFile->StoreNow(Parameters.IsStored(SAS_HANDPAY_EVENT) ? "" : heardHandpay);
    Channel.reset();
    return 0;
}

int TSASModule::Poll() {
    if (!Channel) return 0;
    if (doubtfulOutcome) {
        const Stored stored = Parameters.AskAgain();
        if (stored != Stored::Unknown)
            EndMovement(std::exchange(doubtful, {}), stored, std::exchange(doubtfulOutcome, nullptr));
    }
    NoteHeardHandpay();
    Parameters.StoreChanges(false);
    TellNextHandpay();
    Gate.RunWaiting();

    const bool isDown = IsLinkDown();
    if (isDown != std::exchange(linkDown, isDown)) {
        SAS_Log(LT_ERROR, isDown ? "SAS Link Down!" : "SAS Link OK!");
        pApplication->GenerateAction(isDown ? Action::SAS_LinkDown : Action::SAS_LinkUp, isDown ? 0 : 1);
        if (isDown && !isHandpayReset) TellHandpayAgain();
    }
    return isDown;
}

// --- The link

void TSASModule::setRXTXLog(bool on) {
    SAS_setRXTXLog(on);
}

bool TSASModule::IsLinkDown() {
    return Channel && Channel->IsLinkDown();
}

int TSASModule::ChannelStateGet(const char** text) {
    const auto state = [text](int number, const char* words) {
        if (text) *text = words;
        return number;
    };
    if (!Channel) return state(2, "not loaded");
    switch (Channel->Link.Synchronized) {
        case TSASLink::PORT_ERROR:
            return state(3, "error on open serial port");
        case TSASLink::NOT_SYNCHRONIZED:
            return state(4, "communication lost");
        default:
            return state(5, "communication ok");
    }
}

void TSASModule::SASExceptionAdd(uint8_t code, const std::string& text) {
    if (Channel) Channel->Exceptions.AddException(code, text);
}

void TSASModule::SASRemovePriorityException(uint8_t code) {
    if (Channel) Channel->Exceptions.RemovePriorityExc(code);
}

// --- What the engine wants done

void TSASModule::Request(void (TSASModule::*callback)()) {
    Gate.Post([this, callback] { (this->*callback)(); });
}

void TSASModule::_AFTLock(EAftLock holder) {
    const auto lock = LockState();
    aftLock |= holder;
    Request(&TSASModule::OnAFTLockRequest);
}

void TSASModule::_AFTUnlock(EAftLock holder) {
    const auto lock = LockState();
    const bool wasHosts = IsAFTLock(AFT_LOCK_HOST);
    aftLock &= ~holder;
    if (!IsAFTLock()) Request(&TSASModule::OnAFTUnlockRequest);
    if (wasHosts && !IsAFTLock(AFT_LOCK_HOST) && Channel) Channel->Aft.OnLockEnded();
}

void TSASModule::ReleaseAFTLock() {
    if (IsAFTLock()) _AFTUnlock();
}

void TSASModule::_HanpdayStart_sasRequest() {
    _AFTLock();
    Request(&TSASModule::OnHandpayStart_sasRequest);
}

void TSASModule::OnTicketBufferFull() {
    SAS_Log(LT_CONSOLE_MESSAGE, "Ticket buffer full - TILT TILT TILT - overload this virtual function.");
}

void TSASModule::PlaySound(const char* name) {
    std::printf("PLAY SOUND: %s \n", name);
}

std::string TSASModule::MoneyText(uint64_t cents) const {
    return FormatToCurrency(cents, Machine.Currency);
}

void TSASModule::SetTime(const TSASTime& time) {
    const auto lock = LockState();
    if (Parameters.Get("SAS_DISABLE_SET_TIME") == "0")
        timeToSet = time;
    else
        SAS_Log(LT_CONSOLE_MESSAGE, "SAS:TIME SET DISABLED IN CONFIGURATION(%s %s)", time.Date.c_str(),
                time.Time.c_str());
}

void TSASModule::DoChores() {
    exceptionFile->Store(Channel->Exceptions.ArrayToExc());
    auto lock = LockState();
    const std::optional<TSASTime> time = std::exchange(timeToSet, std::nullopt);
    const std::string heard = Parameters.IsStored(SAS_HANDPAY_EVENT) ? "" : heardHandpay;
    lock.unlock();
    heardFile->Store(heard);
    if (!time) return;
    const std::optional<time_t> moment = time->ToMoment();
    if (moment && platform::SetSystemClock(*moment))
        SAS_Log(LT_CONSOLE_MESSAGE, "SAS:TIME SET %s %s", time->Date.c_str(), time->Time.c_str());
    else
        SAS_Log(LT_ERROR, "SAS:TIME NOT SET %s %s", time->Date.c_str(), time->Time.c_str());
}

// --- Money

TSASModule::Moved TSASModule::Move(const std::function<bool(TSASMovement&)>& plan) {
    TOutcome outcome;
    const bool hasRun = Gate.Call([&] {
        TSASMovement movement;
        if (plan(movement)) outcome = Commit(std::move(movement));
    });
    if (!hasRun) return Moved::Interrupted;
    while (outcome && *outcome == Stored::Unknown) {
        if (!Gate.Call([] {})) return Moved::Interrupted;
    }
    return outcome && *outcome == Stored::Yes ? Moved::Yes : Moved::No;
}

TSASModule::TOutcome TSASModule::Commit(TSASMovement movement) {
    const Stored stored = Parameters.StoreWith(movement.Parameters, [&] {
        for (const auto& [meter, count] : movement.Meters) {
            if (count != 0 && !OnMeterAdd(meter, count)) return false;
        }
        return !movement.Booking || movement.Booking();
    });
    const auto outcome = std::make_shared<std::atomic<Stored>>(Stored::Unknown);
    if (stored != Stored::Unknown) {
        EndMovement(movement, stored, outcome);
    } else {
        SAS_Log(LT_ERROR,
                "The database has not confirmed a SAS movement. It stays pending until it answers.");
        doubtful = std::move(movement);
        doubtfulOutcome = outcome;
    }
    return outcome;
}

void TSASModule::EndMovement(const TSASMovement& movement, Stored stored, const TOutcome& outcome) {
    OnMovementEnded(movement, stored == Stored::Yes);
    const auto lock = LockState();
    if (stored == Stored::Yes) {
        for (const auto& [name, value] : movement.Parameters) pApplication->SetParam(name, value);
        if (movement.Then) movement.Then();
    }
    *outcome = stored;
}
