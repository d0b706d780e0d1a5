#pragma once

#include <cstdint>
#include <string>

#include "framework/app_module.h"

// "AdminKeySystem1": which attendant key is in the reader, what it may do, and the money an attendant has
// prepared.
class TAdminKeySystem : public brix2::TAppModule {
public:
    virtual int LoadKeys() = 0;
    virtual int ProgramCurrentKey(int number, std::string rights, int counterId, std::string description) = 0;
    virtual int ProgramKey(int number, std::string code, std::string rights, int counterId,
                           std::string description) = 0;
    virtual int KeyIn(std::string code) = 0;
    virtual int KeyIn(const unsigned char* bytes, int lastIndex) = 0;
    virtual int KeyOut() = 0;
    virtual void ForgetUnknownKeys() = 0;    // too many in a row switch the reader off
    virtual bool IsInternalKey() const = 0;  // of a PIN or a command: it has a number, but no slot

    virtual int GetKeyNumberByCode(std::string code) = 0;
    virtual int GetCurrentKeyNumber() = 0;
    virtual int GetCurrentKeyCounterID() = 0;
    virtual std::string GetCurrentKeyCode() = 0;
    virtual std::string GetCurrentKeyRights() = 0;
    virtual std::string GetCurrentKeyDescription() = 0;
    virtual std::string GetRightsByKeyNumber(int number) = 0;
    virtual int GetProgrammedKeysCount() = 0;
    virtual std::string GetLastKeyDescription() = 0;
    virtual void _SetRightsByKeyNumber(int number, std::string rights) = 0;
    virtual std::string GetCodeByKeyNumber(int number) = 0;
    virtual std::string GetDescriptionByKeyNumber(int number) = 0;
    virtual int GetCounterIDByKeyNumber(int number) = 0;

    // Index 0 is the key in the reader.
    virtual bool KeyHasPermissionFor(int right, int listIndex) = 0;
    virtual bool KeyHasPermissionFor(std::string rights, int right) = 0;
    virtual bool IsKeyAuthenticatedAtTheMoment() = 0;

    // Pay-out and hand pay, in credits: the whole, its cashable and its restricted part.
    virtual int GetPayoutCredit() = 0;
    virtual int GetPayoutCreditC() = 0;
    virtual int GetPayoutCreditP() = 0;
    virtual int ClearPayoutCredit() = 0;
    virtual int IncPayoutCredit(int credits) = 0;  // -1: everything
    virtual int PreparePayoutCredit() = 0;
    virtual int PayoutCancel() = 0;
    virtual int PayoutCommit() = 0;
    virtual int StartHandPay(const std::string& action, intptr_t credits, intptr_t userData) = 0;
    virtual int HandpayCancel() = 0;
    virtual int HandpayCommit() = 0;  // by nobody who stands here with his key
    virtual bool isHandpayInsteadOfPayout() = 0;
    // Credits of a hand pay that still waited when the station ended, until an attendant has read of it.
    virtual int GetUnconfirmedHandpay() = 0;
    virtual void ForgetUnconfirmedHandpay() = 0;
    // The player still has just these credits, and may have been given them in cash already.
    virtual bool MayBePaidAlready() = 0;

    // Pay-in, in money
    virtual double GetPayinMoneyValue() = 0;
    virtual int ClearPayinMoneyValue() = 0;
    virtual int IncPayinMoneyValue(double money) = 0;
    virtual int PayinCommit() = 0;
};
