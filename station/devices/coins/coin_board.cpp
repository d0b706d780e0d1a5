// The coin board's thread: one frame in each pass, a command or a status request.

#include "station/devices/coins/coin_board.h"

#include <algorithm>
#include <cstdio>

#include "framework/log_manager.h"
#include "platform/clock.h"
#include "station/data/device_codes.h"
#include "station/devices/coins/cctalk_events.h"
#include "station/devices/printers/ticket_texts.h"
#include "station/devices/serial/firmware_version.h"
#include "station/devices/unbooked_money_file.h"

using namespace brix2;

namespace coinsdrv {

namespace {

constexpr int ANSWER_MS = 250;          // the board may begin after 200, and is done 30 later
constexpr int STATUS_EXCHANGE_MS = 25;  // the time that a whole answer is given on the line
constexpr int EEPROM_ANSWER_MS = 400;   // a whole block is on the line for 130
constexpr int RETRY_PAUSE_MS = 100;
constexpr int BUSY_PAUSE_MS = 500;
constexpr int FLUSH_AFTER_MS = 3000;
constexpr int LOST_AFTER_MS = 4000;
constexpr int TRY_EVERY_MS = 5000;
constexpr int REOPEN_PAUSE_MS = 200;
constexpr unsigned COMMAND_CYCLES = 5;  // a mask: two passes of eight ask for the status whatever waits

constexpr int BILL_TYPES = 16;
constexpr uint8_t BILL_STACKED = 0;
constexpr uint8_t BILL_IN_ESCROW = 1;

constexpr unsigned MESSAGE = LS_DRIVER | LT_CONSOLE_MESSAGE;

bool IsTicket(uint8_t billType) {
    return billType == 20 || billType == 255;
}

TDeviceLine BoardLine() {
    TDeviceLine line{"zelbo", {19200}};
    line.PeriodMs = 20;
    line.FirstWaitMs = 500;
    line.KeepsSearching = true;
    return line;
}

}  // namespace

TCoinBoard::TCoinBoard(const TCoinDrvConfig& config, TUnbookedMoneyFile* unbooked)
    : TSerialDriver(BoardLine()),
      firmwareFile(config.FirmwareFile),
      oldGamesDir(config.OldGamesDir),
      unbooked(unbooked),
      configuration(config.DeviceConfig) {
    // Until the first pass, so that the owner's first commands are queued.
    board.With([](TCoinsBoardState& known) { known.CommunicationOK = true; });
    FetchBoardVersion();
}

void TCoinBoard::Pass() {
    switch (state.Current()) {
        case EState::UpdateFirmware:
            return stateUpdateFirmware();
        case EState::CommunicationError:
            return stateCommunicationError();
        case EState::StatusRequest:
            return stateStatusRequest();
    }
}

void TCoinBoard::Tell(int event, intptr_t data1, intptr_t data2) {
    Post(DEVICE_COIN_BOARD | event, data1, data2);
}

// --- Exchanges

uint8_t TCoinBoard::NextSequence() {
    return sequence = sequence % 255 + 1;
}

// Every try has the same number: the board then repeats its answer and doesn't act again.
std::optional<TMessage> TCoinBoard::SendReceive(const TMessage& request, uint8_t number, int tries) {
    bool heardNoise = false;
    const auto decode = [&](TReceived& received) {
        const size_t before = received.size();
        auto answer = DecodeAnswer(received, number);
        heardNoise |= !answer && received.size() < before;
        return answer;
    };
    const bool isLong = request.Command == CMD_EXT_EEPROM_READ || request.Command == CMD_EXT_EEPROM_WRITE;
    for (int attempt = 1; attempt <= tries; ++attempt) {
        heardNoise = false;
        auto answer = Exchange(Encode(request, number), decode, 1, isLong ? EEPROM_ANSWER_MS : ANSWER_MS);
        // That a repetition arrived damaged says nothing about the try before it.
        if (answer && (answer->Command != CRC_ERR || attempt == 1)) return answer;
        if (!Wait(RETRY_PAUSE_MS)) break;
        std::puts(answer || heardNoise ? "coins:Receive CRC Error" : "NO RESPONSE!!");
        std::printf("SendRecive error. Retrying.. %d of %d\n", attempt, tries);
    }
    return std::nullopt;
}

bool TCoinBoard::SendReceiveInitPacket() {
    const bool wasChanged = configChanged.exchange(false);
    const TMessage configuration = ConfigurationMessage(GetDeviceConfig());
    // A board that still has the answer to that status repeats it under its number, and doesn't act.
    auto answer = SendReceive(configuration, unansweredStatus ? *unansweredStatus : NextSequence());
    if (answer && answer->Command == CMD_STATUS_RQ) {
        // One that nobody awaits was answered to the program before this one, which has its coin.
        if (unansweredStatus) TakeStatusAnswer(*answer);
        answer = SendReceive(configuration, NextSequence());
    }
    if (answer && answer->Command != CRC_ERR) unansweredStatus.reset();
    const bool taken = answer && answer->Command == CMD_OK && answer->Data.empty();
    if (taken) {
        silence.Restart();
        board.With([](TCoinsBoardState& known) { ++known.TimesConfigured; });
    }
    if (!taken && wasChanged) configChanged = true;
    return taken;
}

// --- States

// Nobody expects a pay-out, or a bill to be stacked, when the board is back some day.
void TCoinBoard::LoseBoard() {
    board.With([](TCoinsBoardState& known) { known.CommunicationOK = known.IsCurrent = false; });
    for (const TCommand& dropped :
         commands.RemoveIf([](const TCommand& command) { return command.Payer != 0; }))
        Tell(EVENT_PAYOUT_NOTHING_TO_BOOK, dropped.Payer, dropped.Count);
    // An order that never went out: the acceptor gives the bill back, and may have no power to say so.
    if (Escrow.Release() == TEscrow::EDecision::Stack1 && !ticket.InEscrow) Tell(EVENT_BILL_RETURNED);
}

void TCoinBoard::stateCommunicationError() {
    if (state.Entering()) {
        LoseBoard();
        sinceTry.reset();
        if (wasLost) Tell(EVENT_COIN_BOARD_LOST);
        logman::WriteLog(MESSAGE,
                         wasLost ? "zelbo: Commmunication ERROR!" : "zelbo: Trying to communicate...");
    }
    if (sinceTry && sinceTry->Ms() <= TRY_EVERY_MS) return;
    sinceTry.emplace();

    // The answer that never came may tell of a coin. But a board that has lost its power meanwhile may answer
    // nothing before it is configured.
    if (unansweredStatus) AskStatus();
    if (!SendReceiveInitPacket()) {
        Reopen(REOPEN_PAUSE_MS);
        return;
    }
    if (std::exchange(wasLost, false)) logman::WriteLog(MESSAGE, "zelbo: Commmunication OK!");
    board.With([](TCoinsBoardState& known) {
        known.CommunicationOK = true;
        known.IsCurrent = false;
    });
    Tell(EVENT_COIN_BOARD_BACK);
    state.Go(EState::StatusRequest);
}

void TCoinBoard::stateStatusRequest() {
    if (state.Entering()) cycle = 0;
    ++cycle;
    const TStopwatch exchange;
    const bool needsStatus = unansweredStatus || !State().IsCurrent;
    const bool mayOrder = !needsStatus && (cycle & COMMAND_CYCLES) != 0;
    if (configChanged && !needsStatus) {
        SendReceiveInitPacket();
    } else if (const auto command = mayOrder ? NextCommand() : std::nullopt) {
        Forward(*command);
    } else if (!AskStatus()) {
        Tell(EVENT_COIN_BOARD_RESET);
        return state.Go(EState::CommunicationError);
    } else if (commands.Size() == 0) {
        // A board that answers sooner isn't asked more often for it.
        RestLonger(static_cast<int>(std::max<int64_t>(0, STATUS_EXCHANGE_MS - exchange.Ms())));
    }

    const bool wasFlushed = std::exchange(flushed, silence.Ms() > FLUSH_AFTER_MS);
    if (flushed && !wasFlushed) {
        logman::WriteLog(MESSAGE, "zelbo: Commmunication BAD, FLUSHING I/O buffers!");
        DropInput();
        Port.DropOutput();
    }
    if (silence.Ms() > LOST_AFTER_MS) {
        wasLost = true;
        state.Go(EState::CommunicationError);
    }
}

// --- Commands

std::optional<TCoinBoard::TCommand> TCoinBoard::NextCommand() {
    const auto decision = Escrow.Decision();
    if (decision == TEscrow::EDecision::None) return commands.Pop();
    Escrow.Release();
    return TCommand(decision == TEscrow::EDecision::Return ? CMD_BILL_RETURN : CMD_BILL_STACK);
}

void TCoinBoard::Forward(const TCommand& command) {
    // A board that lost its power before the answer has forgotten the number, and would pay a second time.
    const auto answer = SendReceive(command.Message, NextSequence(), command.Payer != 0 ? 1 : MOST_TRIES);
    if (command.Payer != 0) EndPayCommand(command, answer);

    const char* name = GetCmdByID(command.Message.Command).Name;
    const uint8_t code = answer ? answer->Command : 0;
    const TCodeRow& row = GetCmdByID(code);
    if (code == BUSY_RESPONSE) {
        std::puts("coins: BusyResponse");
        Wait(BUSY_PAUSE_MS);
    }
    if (answer && code != CRC_ERR) silence.Restart();

    if (!answer || code == CRC_ERR || code == BUSY_RESPONSE)
        logman::WriteLog(LS_DRIVER | LT_ERROR, 0,
                         "coins: COMMAND RESPONSE ERROR, skipping command (%s reason:%s[%d])", name, row.Name,
                         code);
    else if (answer->Data.size() < row.MinDataLength)
        logman::WriteLog(
            MESSAGE, 0,
            "coins: COMMAND RESPONSE ERROR, data too short, skipping command!(%s response:%s[%d])", name,
            row.Name, code);
    else
        TakeAnswer(command.Message, *answer);
}

void TCoinBoard::EndPayCommand(const TCommand& command, const std::optional<TMessage>& answer) {
    const auto tell = [&](int event) { Tell(event, command.Payer, command.Count); };
    const uint8_t code = answer ? answer->Command : 0;
    if (code == CMD_ERR || code == BUSY_RESPONSE || code == CMD_UNKNOWN)
        return tell(EVENT_PAYOUT_NOTHING_TO_BOOK);
    board.With([&](TCoinsBoardState& known) {
        known.OldAnswers = 1 - THopperState::JUST_STARTED;
        known.HasBegun[command.Payer - 1] = false;
        // It may be paying, and the last status is older than that.
        if (code != CMD_OK) known.IsCurrent = false;
    });
    if (code != CMD_OK) return tell(EVENT_PAYOUT_UNANSWERED);
    // Still to pay from now on, also if no status ever says so.
    board.With([&](TCoinsBoardState& known) {
        if (command.Payer == PAYER_RECYCLER)
            known.Recycler.PayoutRemain += command.Count;
        else
            known.Hoppers[command.Payer - 1].CTG += command.Count;
    });
    const bool isTest =
        command.Message.Command == CMD_H1_TEST_PAY || command.Message.Command == CMD_H2_TEST_PAY;
    tell(isTest ? EVENT_PAYOUT_NOTHING_TO_BOOK : EVENT_PAYOUT_STARTED);
}

void TCoinBoard::TakeAnswer(const TMessage& request, const TMessage& answer) {
    const auto complain = [&](const char* what) {
        logman::WriteLog(MESSAGE, 0, "coins: %s %s(%d DATA_L=%zu)", what, GetCmdByID(request.Command).Name,
                         request.Command, request.Data.size());
    };
    switch (answer.Command) {
        case CMD_EXT_EEPROM_READ:
            if (request.Command == CMD_EXT_EEPROM_READ) TakeEEPROMData(answer.Data);
            break;
        case CMD_VERSION_INFO:
            TakeVersion(answer.Data);
            break;
        case CMD_BILL_READ_BARCODE_DATA:
            if (ticket.Announced) break;
            ticket.Number = std::string(answer.Data.begin(), answer.Data.end()).c_str();
            logman::WriteLog(MESSAGE,
                             "coins: Ticket accepted with code: " + MaskedTicketNumber(*ticket.Number));
            AnnounceTicket();
            break;
        case CMD_ERR:
            complain("COMMAND ERROR");
            if (request.Command == CMD_BILL_DISPENSE_BILLS)
                logman::WriteLog(MESSAGE,
                                 "coins: Recycler error, please check what is the problem. Reseting it is "
                                 "allways a good idea!");
            break;
        case CMD_UNKNOWN:
            complain("UNKNOWN COMMAND");
            if (request.Command == CMD_EXT_EEPROM_READ) Tell(EVENT_EEPROM_UNSUPPORTED);
            break;
        default:
            break;
    }
}

void TCoinBoard::TakeVersion(const TBytes& data) {
    if (data.size() < 4) return;
    board.With([&](TCoinsBoardState& known) {
        known.FirmwareVersion = data[2];
        known.ProtocolVersion = data[3];
    });
    const std::string firmware = std::to_string(data[2]);
    const std::string protocol = std::to_string(data[3]);
    logman::WriteLog(MESSAGE, "coins: Board firmware version=" + firmware + ", Protocol version=" + protocol);
    WriteFirmwareVersion(oldGamesDir, "firmware_version_plov_coins.txt",
                         "ver.: " + firmware + " proto " + protocol);
    Tell(EVENT_COIN_BOARD_VERSION);
}

void TCoinBoard::TakeEEPROMData(const TBytes& data) {
    constexpr size_t HEAD = 3;  // address and length
    if (data.size() < HEAD || data.size() < HEAD + data[2]) return;
    if (WordAt(data, 0) == 0 && data[2] == 1) return;  // only a look whether it is there
    eepromData.With([&](TBytes& block) { block.assign(data.begin() + HEAD, data.begin() + HEAD + data[2]); });
    Tell(EVENT_EEPROM_DATA);
}

bool TCoinBoard::ReadsTicketNumber(const TCommand& command) {
    return command.Message.Command == CMD_BILL_READ_BARCODE_DATA;
}

// --- The status

// False when the board has started anew and wants its configuration.
bool TCoinBoard::AskStatus() {
    if (!unansweredStatus) unansweredStatus = NextSequence();
    const auto answer = SendReceive({CMD_STATUS_RQ, {}}, *unansweredStatus);
    return !answer || answer->Command == CRC_ERR || TakeStatusAnswer(*answer);
}

bool TCoinBoard::TakeStatusAnswer(const TMessage& answer) {
    unansweredStatus.reset();
    if (answer.Command != CMD_STATUS_RQ || answer.Data.size() < GetCmdByID(CMD_STATUS_RQ).MinDataLength)
        return true;
    silence.Restart();

    const TStatusNews news = board.With([&](TCoinsBoardState& known) {
        known.HeardAt = platform::Ticks();
        known.OldAnswers = std::max(0, known.OldAnswers - 1);
        TStatusNews told = TakeStatus(known, answer.Data);
        for (const int payer : {1, 2, PAYER_RECYCLER})
            known.HasBegun[payer - 1] |= known.StillToPay(payer) > 0;
        return told;
    });
    for (const auto& event : news.Events) {
        if (unbooked && event.Code == (DEVICE_COIN_BOARD | EVENT_COIN_ACCEPTED))
            unbooked->HearTakenUnasked(static_cast<int>(event.Data1));
        Post(event.Code, event.Data1, event.Data2);
    }
    if (news.MemoryFailed)
        logman::WriteLog(LS_DRIVER | LT_INFO, "coins: nonVolatile Memory integrity check FAILURE");
    if (!news.HasCcTalk) return !news.WantsConfiguration;

    const bool isNew = !(std::exchange(lastCoinEvent, news.Coin) == news.Coin);
    if (news.Coin.A == 0 && (isNew || news.Coin.B != 0)) {
        const std::string text = CoinErrorText(news.Coin.B);
        if (!text.empty()) logman::WriteLog(MESSAGE, "zelbo:ccTalk:coin: " + text);
    }
    if (news.TicketNumberWaits && !ticket.Announced) ticket.Number.reset();  // it was another ticket's
    TakeBillEvent(news.Bill);
    if (news.TicketNumberWaits && !commands.Contains(ReadsTicketNumber)) BillReadBarcodeData();
    return !news.WantsConfiguration;
}

void TCoinBoard::TakeBillEvent(TStatusNews::TCcTalkEvent event) {
    const bool isRepeated = std::exchange(lastBillEvent, event) == event;
    if (event.A == 0) {
        if (!isRepeated || event.B != BILL_MASTER_INHIBIT) TakeBillStatus(event.B);
        return;
    }
    if (!IsTicket(event.A) && event.A > BILL_TYPES) return;

    const int mcid = event.A <= BILL_CHANNELS ? BillMCID(event.A) : 0;
    if (event.B == BILL_STACKED) {
        const bool wasAnnounced = announcedBill == event.A;
        EndEscrow();
        if (IsTicket(event.A)) return Tell(EVENT_TICKET_STACKED);
        const bool isExpected = unbooked && unbooked->HearStacked(ACCEPTOR_ON_COIN_BOARD, mcid);
        const TCoinsConfig config = GetDeviceConfig();
        if (!config.BillEscrow || (config.MayStackUnasked && !wasAnnounced && !isExpected)) {
            if (unbooked) unbooked->HearTakenUnasked(mcid);
            Tell(EVENT_BILL_IN_ESCROW, mcid, 1);
        }
        Tell(EVENT_BILL_STACKED, mcid);
    } else if (event.B == BILL_IN_ESCROW && !isRepeated) {
        if (IsTicket(event.A)) {
            if (ticket.InEscrow) EndEscrow();  // of one whose end went untold
            ticket.InEscrow = true;
            return AnnounceTicket();
        }
        EndEscrow();
        announcedBill = event.A;
        Escrow.HoldBill();
        Tell(EVENT_BILL_IN_ESCROW, mcid);
    }
}

void TCoinBoard::TakeBillStatus(uint8_t code) {
    const TBillStatus* status = BillStatus(code);
    if (!status) return;
    logman::WriteLog(status->IsWarning ? LS_DRIVER | LT_WARNING : MESSAGE, 0, "zelbo:ccTalk:bill: %s",
                     status->Text);
    const bool wasOnlyJammed = code == BILL_STACKER_OK && !isStackerOut;
    if (status->Event == EVENT_STACKER_OPEN || status->Event == EVENT_STACKER_CLOSED)
        isStackerOut = status->Event == EVENT_STACKER_OPEN;
    if (status->Event != 0) Tell(status->Event, wasOnlyJammed);
    if (code > BILL_RETURNED_FROM_ESCROW && code != BILL_BARCODE_DETECTED && !ticket.InEscrow) ticket = {};
    if (code != BILL_RETURNED_FROM_ESCROW) return;
    const int event = ticket.InEscrow ? EVENT_TICKET_RETURNED : EVENT_BILL_RETURNED;
    EndEscrow();
    Tell(event);
}

// The news of a ticket and its number come in either order.
void TCoinBoard::AnnounceTicket() {
    if (!ticket.InEscrow || !ticket.Number) return;
    ticket.Announced = true;
    Escrow.HoldTicket(*ticket.Number);
    Tell(EVENT_TICKET_IN_ESCROW);
}

void TCoinBoard::EndEscrow() {
    Escrow.Release();
    announcedBill = 0;
    ticket = {};
    commands.RemoveIf(ReadsTicketNumber);
}

}  // namespace coinsdrv
