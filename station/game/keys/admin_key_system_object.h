#pragma once

#include <SDL.h>

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "framework/timed_task.h"
#include "station/game/keys/admin_key_system.h"
#include "station/game/keys/attendant_key.h"

class TGameClient;
class TGameDBSrv;
class THumanInputDevices;

class TAdminKeySystemObject : public TAdminKeySystem {
public:
    int Load(void* data) override;
    int Unload() override;
    int Ioctl(unsigned code, intptr_t data) override;

    int LoadKeys() override;
    int ProgramCurrentKey(int number, std::string rights, int counterId, std::string description) override;
    int ProgramKey(int number, std::string code, std::string rights, int counterId,
                   std::string description) override;
    int KeyIn(std::string code) override;
    int KeyIn(const unsigned char* bytes, int lastIndex) override;
    int KeyOut() override;
    void ForgetUnknownKeys() override { UnknownKeyCount = 0; }
    bool IsInternalKey() const override;

    int GetKeyNumberByCode(std::string code) override;
    int GetCurrentKeyNumber() override { return currentKey.Number; }
    int GetCurrentKeyCounterID() override { return currentKey.CounterID; }
    std::string GetCurrentKeyCode() override { return currentKey.Code; }
    std::string GetCurrentKeyRights() override { return currentKey.Rights; }
    std::string GetCurrentKeyDescription() override { return currentKey.Description; }
    std::string GetRightsByKeyNumber(int number) override;
    int GetProgrammedKeysCount() override { return static_cast<int>(Keys.size()); }
    std::string GetLastKeyDescription() override { return lastKey.Description; }
    void _SetRightsByKeyNumber(int number, std::string rights) override;
    std::string GetCodeByKeyNumber(int number) override;
    std::string GetDescriptionByKeyNumber(int number) override;
    int GetCounterIDByKeyNumber(int number) override;

    bool KeyHasPermissionFor(int right, int listIndex) override;
    bool KeyHasPermissionFor(std::string rights, int right) override { return HasRight(rights, right); }
    bool IsKeyAuthenticatedAtTheMoment() override;

    int GetPayoutCredit() override { return PayoutCredit; }
    int GetPayoutCreditC() override { return PayoutCreditC; }
    int GetPayoutCreditP() override { return PayoutCreditP; }
    int ClearPayoutCredit() override;
    int IncPayoutCredit(int credits) override;
    int PreparePayoutCredit() override;
    int PayoutCancel() override;
    int PayoutCommit() override { return Commit(PayingKey()); }
    int StartHandPay(const std::string& action, intptr_t credits, intptr_t userData) override;
    int HandpayCancel() override { return PayoutCancel(); }
    int HandpayCommit() override { return Commit("No key here (accounting system or command)"); }
    bool isHandpayInsteadOfPayout() override { return HandpayMode; }
    int GetUnconfirmedHandpay() override;
    void ForgetUnconfirmedHandpay() override;
    bool MayBePaidAlready() override;

    double GetPayinMoneyValue() override { return PayinMoney; }
    int ClearPayinMoneyValue() override;
    int IncPayinMoneyValue(double money) override;
    int PayinCommit() override;

private:
    enum EBeep { BEEP_UNKNOWN_KEY = 2, BEEP_KEY_IN = 3, BEEP_KEY_OUT = 4 };

    // A payment that failed as late as its commit. If only the answer was lost, its counter has moved.
    struct TUnanswered {
        int Counter;
        int64_t Before;
        long long Credits;
    };

    void ReadParameters();
    bool ReadKeys();
    void OnOpenAdminMenuWithFullAccessRequest();
    void OnAttendanMenuClose();
    void TakeWaitingKey();
    int OnKeyboard(int key);
    int OnKeyRead(int length);

    const TAdminKeyDescriptor* Find(int number) const;
    int AcceptKey();
    int RefuseUnknownKey(const std::string& code);
    bool IsAuthenticated() const;  // the key that is present
    void OnCashableCreditsRestored(const std::string&, intptr_t credits, intptr_t);
    void OnClientUnlock();
    int PayableCredit() const;
    bool NoteHandpay(int credits);
    std::string PaidInSoFar();
    void EndPayout();
    std::optional<int64_t> StoredCounter(int counter);
    int BookCounted(int kindCounter, int tillCounter, std::optional<TUnanswered>& unanswered,
                    const std::function<int()>& move);
    void LookAgainSoon();
    void LookAgain();
    bool TellWhatWasBooked();  // false while the database can't tell
    std::optional<long long> Settle(std::optional<TUnanswered>& unanswered);
    int PayOutPart(int mcid, int& credits);
    int Commit(const std::string& payer);
    std::string PayingKey() const;
    void Log(unsigned level, const char* format, ...) const __attribute__((format(printf, 3, 4)));
    std::string MoneyText(long long credits) const;

    TGameClient* pGameClient = nullptr;
    TGameDBSrv* pGameDBSrv = nullptr;
    THumanInputDevices* pHID = nullptr;

    int UnknownKeyCount = 0;  // in a row
    int LoginsAllowed = 8;
    int LoginsLockTime = 100;   // seconds
    int AttendantMaxPayin = 0;  // money, 0: any
    bool CloseMenuOnKeyOut = true;
    uint32_t KeepAuthenticatedDelay = 3500;  // ms
    // Codes that keys of the keyboard stand for; an empty one is switched off.
    std::string keyboardCodes[3];

    std::vector<TAdminKeyDescriptor> Keys;
    bool areKeysRead = false;  // since they were changed here; else an empty list lets nobody in
    TAdminKeyDescriptor currentKey{NO_KEY, "NO_KEY", NO_RIGHTS, "NO KEY PRESENT", 0};
    TAdminKeyDescriptor lastKey{NO_KEY, "", NO_RIGHTS, "NO LAST KEY", 0};
    std::optional<SDL_Event> waitingKey;  // it came while bets closed
    bool wasAuthenticated = false;        // the key taken out at KeyOutTime
    uint32_t KeyOutTime = 0;

    int PayoutCredit = 0;
    int PayoutCreditC = 0;
    int PayoutCreditP = 0;
    int restoredCashable = 0;  // the part of a hand pay that a machine has left unpaid
    double PayinMoney = 0;
    double triedPayinMoney = 0;
    std::optional<TUnanswered> unansweredPayin, unansweredPayout;  // of the amounts that are prepared
    std::vector<TUnanswered> untold;  // of which the attendant knows only the error
    brix2::TTimedTaskHandler* nextLook = nullptr;
    bool HandpayMode = false;
    std::optional<int> unconfirmedHandpay;  // nothing until the database has told it
    std::string paidInBefore;  // up to then: whoever plays after another payin may be another player
};
