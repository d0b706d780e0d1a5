#pragma once

#include <optional>
#include <string>

#include "link/guarded.h"
#include "station/devices/bills/escrow.h"
#include "station/devices/coins/coin_board_state.h"
#include "station/devices/coins/coin_protocol.h"
#include "station/devices/serial/command_queue.h"
#include "station/devices/serial/driver_state.h"
#include "station/devices/serial/serial_driver.h"

class TUnbookedMoneyFile;

namespace coinsdrv {

struct TCoinDrvConfig {
    std::string FirmwareFile;  // loaded into the board at the start when it exists
    std::string OldGamesDir;
    TCoinsConfig DeviceConfig;
};

constexpr int BOARD_IS_AWAY = -2;
constexpr int QUEUE_IS_FULL = -3;
constexpr int NO_SUCH_LIGHT = -3;
constexpr int LIGHTS = 8;

// Which light a code of SetLights switches; -1 for none.
int LightOf(uint32_t code);

// The board with the coin acceptor, two hoppers, a bill acceptor or recycler, an EEPROM, keys and lights.
// Commands give 0 when they are queued, -1 for a wrong argument, or one of the refusals above.
class TCoinBoard : public TSerialDriver {
public:
    explicit TCoinBoard(const TCoinDrvConfig& config, TUnbookedMoneyFile* unbooked = nullptr);

    TCoinsBoardState State() const { return board.Get(); }
    TCoinsConfig GetDeviceConfig() const { return configuration.Get(); }
    void UpdateDeviceConfig(const TCoinsConfig& config);  // also while the board is away

    int EnableMoneyAcceptor() { return Queue({CMD_COIN_ACC_ENABLE}); }
    int DisableMoneyAcceptor() { return Queue({CMD_COIN_ACC_DISABLE}); }
    int ResetAcceptedCoinsBuffer() { return Queue({CMD_COIN_ACC_RESET}); }
    int BillReadBarcodeData() { return Queue({CMD_BILL_READ_BARCODE_DATA}); }
    int FetchBoardVersion() { return Queue({CMD_GET_VERSION}); }

    int HopperPayOut(int hopper, uint16_t count);
    int HopperPayOutTestMode(int hopper, uint16_t count);
    int ResumeHoper(int hopper);
    int ResetHoper(int hopper, uint16_t count);  // takes that many off what is still to pay; 0: all
    int SetHoperStock(int hopper, uint16_t count);
    int RefillHoper(int hopper, uint16_t count);
    int BillRecyclerPayout(uint16_t count);
    int BillRecyclerDispenseEmergencyStop() { return Queue({CMD_BILL_DISPENSE_EMERGENCY_STOP}); }
    int BillRecyclerEmptyStoreToCashbox() { return Queue({CMD_BILL_EMPTY_STORE_TO_CASHBOX}); }

    int ExternalEEPROMSetAutopollInterval(uint8_t interval);
    int ExternalEEPROMFetchData(uint16_t address, int length);
    int ExternalEEPROMWrite(uint16_t address, const uint8_t* data, int length);
    int ExternalEEPROMRead(uint8_t* buffer, int size) const;  // of the last answer; how many bytes

    // The low 16 bits name light and state, bits 16 to 23 are its mode.
    int SetLights(uint32_t code);
    int SetRGBSemaphore(uint8_t red, uint8_t green, uint8_t blue, uint8_t paramA, uint8_t paramB,
                        uint8_t paramC);

    int SetDeviceWorkingMode(uint8_t mode);
    int SetSelectorOutput(uint8_t value) { return Queue({CMD_SELECTOR_OUTPUT_SET, {value}}); }
    int SetStakeTypeLone(uint8_t value) { return Queue({CMD_SET_STAKE_TYPE_LONE, {value}}); }
    int SetAccumulatedValueBanco(uint8_t value) { return Queue({CMD_SET_ACCUMULATED_VALUE_BANCO, {value}}); }
    int SetGameOverSignal(uint8_t value) { return Queue({CMD_SET_GAME_OVER_SIGNAL, {value}}); }
    int SetUpperGameActive(uint8_t value) { return Queue({CMD_SET_UPPER_GAME_ACTIVE, {value}}); }

    TEscrow Escrow;  // of the board's own bill acceptor

protected:
    bool CheckDevicePresent() override { return SendReceiveInitPacket(); }
    void Pass() override;

private:
    enum class EState { UpdateFirmware, CommunicationError, StatusRequest };

    struct TCommand {
        TCommand(uint8_t code, TBytes data = {}, int payer = 0, int count = 0)
            : Message{code, std::move(data)}, Payer(payer), Count(count) {}
        TMessage Message;
        int Payer;  // of a pay command; 0 for every other
        int Count;
    };
    struct TTicket {
        bool InEscrow = false;
        bool Announced = false;
        std::optional<std::string> Number;
    };

    // coin_board_commands.cpp
    int Queue(TCommand command, bool limited = false);
    int QueueForHopper(int hopper, ECode forFirst, uint16_t count, bool pays);

    // coin_board.cpp
    static constexpr int MOST_TRIES = 20;
    uint8_t NextSequence();
    std::optional<TMessage> SendReceive(const TMessage& request, uint8_t number, int tries = MOST_TRIES);
    bool SendReceiveInitPacket();
    void stateCommunicationError();
    void stateStatusRequest();
    void LoseBoard();
    std::optional<TCommand> NextCommand();
    void Forward(const TCommand& command);
    void EndPayCommand(const TCommand& command, const std::optional<TMessage>& answer);
    void TakeAnswer(const TMessage& request, const TMessage& answer);
    void TakeVersion(const TBytes& data);
    void TakeEEPROMData(const TBytes& data);
    bool AskStatus();
    bool TakeStatusAnswer(const TMessage& answer);
    void TakeBillEvent(TStatusNews::TCcTalkEvent event);
    void TakeBillStatus(uint8_t code);
    static bool ReadsTicketNumber(const TCommand& command);
    void AnnounceTicket();
    void EndEscrow();
    static void Tell(int event, intptr_t data1 = 0, intptr_t data2 = 0);

    // coin_board_firmware.cpp
    void stateUpdateFirmware();
    bool UploadFirmware(bool rebooted);
    bool AwaitBootLoader(platform::SerialPort& port);
    int SendFirmwareFile(platform::SerialPort& port);

    const std::string firmwareFile;
    const std::string oldGamesDir;
    TUnbookedMoneyFile* const unbooked;
    TGuarded<TCoinsBoardState> board;
    TGuarded<TCoinsConfig> configuration;
    std::atomic<bool> configChanged{false};
    TGuarded<TBytes> eepromData;
    TCommandQueue<TCommand> commands;

    // The owner's thread
    uint8_t lightsOn = 0;
    std::array<uint8_t, LIGHTS> lightModes{};

    // The driver's thread
    TDriverState<EState> state{EState::UpdateFirmware};
    uint8_t sequence = 0;
    std::optional<uint8_t> unansweredStatus;  // its number
    unsigned cycle = 0;
    TStopwatch silence;
    bool flushed = false;
    bool wasLost = false;  // by its silence
    std::optional<TStopwatch> sinceTry;
    std::optional<TStatusNews::TCcTalkEvent> lastCoinEvent, lastBillEvent;
    TTicket ticket;
    bool isStackerOut = false;
    uint8_t announcedBill = 0;  // the type of the last one in escrow, until its end is told
};

}  // namespace coinsdrv
