#pragma once

#include <array>

#include "tests/station/devices/simulated/simulated_bill_acceptor.h"

// The coin board with a coin acceptor, two hoppers and a bill acceptor with a recycler. It tells each coin
// and bill in one status answer, and answers a repeated sequence number with its last answer. What it still
// has to pay outlives a loss of power. Hoppers and recycler take in what they can pay out again. Payers 1 and
// 2 are the hoppers, 3 is the recycler. Further orders: "coin CHANNEL", "stock PAYER COUNT", "key NUMBER 1"
// (pressed), "key NUMBER 0".
class TSimulatedCoinBoard : public TSimulatedBillAcceptor {
public:
    bool InsertCoin(int channel);  // false: it falls through
    void PressKey(int key, bool pressed);
    void ThrowOutTicket(const std::string& number);  // it was read, and never got as far as the escrow
    std::vector<int> TakenCoins() const { return Lock(), coins; }  // their channels
    bool HasToldAll() const {                                      // and the host has heard it
        return Lock(), untoldCoins.empty() && untoldBills.empty() && !hasNewsInLastAnswer;
    }
    bool HasOpenNews() const override;
    void NoteHostsEnd() override;
    std::vector<int> CutOffCoins() const { return Lock(), cutOffCoins; }

    void SetStock(int payer, int count);                                // what is really in it: 100 at first
    void SetAnswering(int payer, bool answers, int paidMeanwhile = 0);  // which it tells when it is back
    void SetJammed(int payer, bool isJammed) { Lock(), payers.at(payer - 1).IsJammed = isJammed; }
    void TellBillStatus(uint8_t code) { Lock(), untoldBills.emplace_back(0, code); }
    void SetAcceptorAnswering(bool answers) { Lock(), acceptorAnswers = answers; }  // that of bills
    void SetCoinsAnswering(bool answers) { Lock(), coinsAnswer = answers; }
    void SetEEPROM(bool isThere);
    void LoseMemory();  // of its payouts and stocks, as an exchanged board has none
    void ForgetWhatIsToPay();
    int Paid(int payer) const { return Lock(), payers.at(payer - 1).AllPaid; }
    int StillToPay(int payer) const { return Lock(), payers.at(payer - 1).ToPay; }

    // Once, when that command has arrived and before the board acts. An answer other than 0 is given in place
    // of acting.
    void OnCommand(uint8_t command, std::function<uint8_t()> mishap);
    void StackUnasked() { Lock(), hasEscrow = false; }
    void AnswerOnlyWhenConfigured() { Lock(), isMuteAtFirst = true; }
    void TellLateOfPayouts() { Lock(), tellsLate = true; }     // two answers still know nothing of a new one
    void RestartBeforeAnswering();                             // it has acted on its next command by then
    TFrame LastData(uint8_t command) const;                    // that came with it
    std::string Firmware() const { return Lock(), firmware; }  // what the boot loader was given

protected:
    void OnReceived(TInput& input) override;
    void OnTick() override;
    void OnPowerOff() override;
    void OnPowerOn() override;
    void OnStep() override;
    void OnTrouble() override;
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;
    bool Accepts() const override { return !configuration.empty() && enabled; }

private:
    struct TPayer {
        int Stock = 100;
        int ToPay = 0;
        int Paid = 0;  // of this pay-out
        int AllPaid = 0;
        bool Stopped = false;
        bool Answers = true;
        bool IsJammed = false;
        bool FellSilentPaying = false;  // the board knows nothing newer
        bool IsPaying() const { return FellSilentPaying || (ToPay > 0 && !Stopped); }
    };

    void FillHopper(uint8_t coin);
    TFrame Answer(uint8_t command, const TFrame& data);
    TFrame Pay(TPayer& payer, int count);
    TFrame Status();

    TFrame configuration;
    bool enabled = false;
    bool acceptorAnswers = true;
    bool coinsAnswer = true;
    std::array<TPayer, 3> payers, formerPayers;
    bool tellsLate = false;
    int formerAnswers = 0;
    TStopwatch sinceCoin;
    std::vector<int> coins, cutOffCoins;
    uint8_t coinInLastAnswer = 0;
    bool isBillInLastAnswer = false;  // as stacked
    bool hasNewsInLastAnswer = false;
    std::deque<uint8_t> untoldCoins, untoldKeys;
    std::deque<std::pair<uint8_t, uint8_t>> untoldBills;
    bool numberWaits = false;
    std::string numberRead;
    bool toldStackerOut = false;
    TFrame memory = TFrame(0x10100);
    bool hasEEPROM = true;
    bool hasEscrow = true;

    TFrame lastAnswer;  // sequence number, code, data
    std::map<uint8_t, TFrame> lastData;
    std::map<uint8_t, std::function<uint8_t()>> mishaps;
    bool restartsBeforeAnswering = false;
    bool isMuteAtFirst = false;
    bool loadsFirmware = false;
    std::string firmware;
};
