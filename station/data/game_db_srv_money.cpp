// Credits, money and counters.

#include <algorithm>
#include <cstdio>
#include <limits>
#include <utility>

#include "framework/return_codes.h"
#include "station/data/game_db_srv_object.h"

using platform::DatabaseStatement;

int TGameDBSrvObject::ClientCreditTransfer(const std::string& text, int64_t gameId, const std::string& fromIP,
                                           const std::string& toIP, int64_t credits, int creditType) {
    if (credits <= 0) return RET_PARAM_ERROR;
    int result = RET_GENERAL_ERROR;
    const bool answered = Book("select RESULT, current_transaction from C_CRE_TRANS(?, ?, ?, ?, ?, ?)",
                               {text, gameId, fromIP, toIP, credits, int64_t{creditType}},
                               [&](DatabaseStatement& row) { result = static_cast<int>(row.Integer(0)); });
    return answered ? result : RET_GENERAL_ERROR;
}

int TGameDBSrvObject::ClientMoneyIN(const std::string& clientIP, int64_t gameId, int conversionId,
                                    double moneyValue, int confirm, int64_t* creditValue) {
    int result = RET_GENERAL_ERROR;
    const bool answered = Book(
        "select RESULT, RES_MONEY_ID, RES_CREDIT_VALUE, current_transaction from C_MONEY_IN(?, ?, ?, ?, ?)",
        {clientIP, gameId, int64_t{conversionId}, moneyValue, int64_t{confirm}}, [&](DatabaseStatement& row) {
            result = static_cast<int>(row.Integer(row.Integer(0) >= 0 ? 1 : 0));
            if (creditValue != nullptr) *creditValue = row.Integer(2);
        });
    return answered ? result : RET_GENERAL_ERROR;
}

int TGameDBSrvObject::ConfirmMoneyIN(int64_t moneyId, int64_t* creditValue) {
    int result = RET_GENERAL_ERROR;
    const bool answered = Book("select RESULT, RES_CREDIT_VALUE, current_transaction from C_MONEY_CONFIRM(?)",
                               {moneyId}, [&](DatabaseStatement& row) {
                                   result = static_cast<int>(row.Integer(0));
                                   if (creditValue != nullptr) *creditValue = row.Integer(1);
                               });
    return answered ? result : RET_GENERAL_ERROR;
}

int TGameDBSrvObject::VoidMoneyIN(int64_t moneyId) {
    return Change(Weight::Essential,
                  "update MONETARY set MON_MONEY_VALUE = 0, MON_CREDIT_VALUE = 0 where MON_ID = ? and "
                  "CONFIRMED = 0",
                  {moneyId});
}

int TGameDBSrvObject::GetNewestMoneyId() {
    return Ask(Weight::Incidental, "select gen_id(MONETARY_ID, 0) from RDB$DATABASE", {});
}

int TGameDBSrvObject::FindUnconfirmedMoneyIN(const std::string& clientIP, int conversionId, int64_t afterId) {
    return Ask(
        Weight::Incidental,
        "select coalesce(min(MON_ID), 0) from MONETARY "
        "where MON_ID > ? and CLIENT_IP = ? and MON_C_ID = ? and CONFIRMED = 0 and MON_MONEY_VALUE > 0",
        {afterId, clientIP, int64_t{conversionId}});
}

std::optional<EMoneyRecord> TGameDBSrvObject::GetMoneyRecord(int64_t moneyId, int conversionId,
                                                             const std::string& clientIP,
                                                             const std::string& formerIP) {
    auto record = EMoneyRecord::Missing;
    const bool answered =
        Run(Weight::Incidental,
            "select count(*), coalesce(max(CONFIRMED), 0) from MONETARY "
            "where MON_ID = ? and MON_C_ID = ? and CLIENT_IP in (?, ?)",
            {moneyId, int64_t{conversionId}, clientIP, formerIP}, [&](DatabaseStatement& row) {
                if (row.Fetch() && row.Integer(0) != 0)
                    record = row.Integer(1) == 0 ? EMoneyRecord::Unconfirmed : EMoneyRecord::Confirmed;
            });
    return answered ? std::optional(record) : std::nullopt;
}

int TGameDBSrvObject::TakeOverMoneyIN(int64_t moneyId, const std::string& clientIP) {
    // There is no row to read, but with a reader a failure counts as unanswered: the station doesn't start
    // then.
    const bool answered = Run(Weight::Essential, "update MONETARY set CLIENT_IP = ? where MON_ID = ?",
                              {clientIP, moneyId}, [](DatabaseStatement&) {});
    return answered ? RET_OK : RET_TRANSACTION_ERROR;
}

std::optional<std::map<int, double>> TGameDBSrvObject::GetMoneyWorth(int firstId, int lastId) {
    std::map<int, double> credits;
    const bool answered = Run(Weight::Incidental,
                              "select MON_C_ID, coalesce(MON_C_COEFFICIENT, 0) from MONETARY_CONVERSION "
                              "where MON_C_ID between ? and ?",
                              {int64_t{firstId}, int64_t{lastId}}, [&](DatabaseStatement& row) {
                                  credits.clear();
                                  while (row.Fetch())
                                      credits[static_cast<int>(row.Integer(0))] = row.Double(1);
                              });
    return answered ? std::optional(credits) : std::nullopt;
}

double TGameDBSrvObject::ClientMoneyOut(const std::string& clientIP, int64_t gameId, int conversionId,
                                        int64_t creditValue, int creditType) {
    if (creditValue < 0) return -1.0;
    double money = 0.0;
    const bool answered =
        Book("select RES_MONEY_VALUE, current_transaction from C_MONEY_OUT_2(?, ?, ?, ?, ?)",
             {clientIP, gameId, int64_t{conversionId}, creditValue, int64_t{creditType}},
             [&](DatabaseStatement& row) { money = row.Double(0); });
    return answered ? money : 0.0;
}

int TGameDBSrvObject::ClientMoneyOutBack(const std::string& clientIP, int64_t gameId, int conversionId,
                                         int64_t creditValue) {
    int result = RET_GENERAL_ERROR;
    const bool answered = Book("select RESULT, current_transaction from C_MONEY_OUT_BACK(?, ?, ?, ?)",
                               {clientIP, gameId, int64_t{conversionId}, creditValue},
                               [&](DatabaseStatement& row) { result = static_cast<int>(row.Integer(0)); });
    return answered ? result : RET_GENERAL_ERROR;
}

int TGameDBSrvObject::GetCounter(const std::string& clientIP, int counterIndex, int64_t* value,
                                 std::string* date) {
    int64_t count = 0;
    std::string countingFrom;
    bool hasCounted = true;
    const bool answered =
        Run(Weight::Incidental,
            "select RES_COUNTER_VALUE, cast(RES_COUNTING_FROM as varchar(24)) from GET_DIGITAL_CNT(?, ?)",
            {clientIP, int64_t{counterIndex}}, [&](DatabaseStatement& row) {
                if (!row.Fetch()) return;
                count = row.Integer(0);
                hasCounted = !row.IsNull(1);
                countingFrom = row.Text(1);
            });
    if (!answered) return RET_GENERAL_ERROR;
    if (value != nullptr) *value = count;
    if (date != nullptr && hasCounted) *date = countingFrom;
    return hasCounted ? RET_OK : RET_NO_ACCOUNT;
}

std::optional<std::map<int, int64_t>> TGameDBSrvObject::GetTotals(const std::string& clientIP) {
    std::map<int, int64_t> totals;
    const bool answered = Run(Weight::Incidental,
                              "select COUNTER_INDEX, COUNTER_VALUE from DIGITAL_COUNTERS "
                              "where CLIENT_IP = ? and COUNTER_INDEX < 1000 and PART_IP = ''",
                              {clientIP}, [&](DatabaseStatement& row) {
                                  totals.clear();
                                  while (row.Fetch())
                                      totals[static_cast<int>(row.Integer(0))] = row.Integer(1);
                              });
    return answered ? std::optional(totals) : std::nullopt;
}

int TGameDBSrvObject::IncCounter(const std::string& clientIP, int counterIndex, int64_t value) {
    if (transactionDepth == 0)
        return Change(Weight::Essential, "execute procedure INC_DIGITAL_CNT(?, ?, ?)",
                      {clientIP, int64_t{counterIndex}, value});
    constexpr size_t ROOM = 3900;
    if ((clientIP != countsOf || counts.size() > ROOM) && !SendCounts()) return RET_TRANSACTION_ERROR;
    if (groupFailed) return RET_TRANSACTION_ERROR;
    countsOf = clientIP;
    counts += std::to_string(counterIndex) + "," + std::to_string(value) + ";";
    return RET_OK;
}

// Everything that a group counts goes to the database together: a slow line makes each question count.
bool TGameDBSrvObject::SendCounts() {
    return counts.empty() || Change(Weight::Essential, "execute procedure COUNT_TOGETHER(?, ?)",
                                    {countsOf, std::exchange(counts, "")}) == RET_OK;
}

int TGameDBSrvObject::DecCounter(const std::string& clientIP, int counterIndex, int64_t value, bool flag) {
    return Change(Weight::Essential, "execute procedure DEC_DIGITAL_CNT(?, ?, ?, ?)",
                  {clientIP, int64_t{counterIndex}, value, int64_t{flag}});
}

int TGameDBSrvObject::ResetCounter(const std::string& clientIP, int counterIndex) {
    return Change(Weight::Essential, "execute procedure RESET_DIGITAL_CNT(?, ?)",
                  {int64_t{counterIndex}, clientIP});
}

int64_t TGameDBSrvObject::OrderPayout(const std::string& clientIP, const std::string& orderedBy) {
    int64_t id = RET_GENERAL_ERROR;
    const bool answered = Run(Weight::Shared, "select RESULT from ORDER_PAYOUT(?, ?)", {clientIP, orderedBy},
                              [&](DatabaseStatement& row) {
                                  if (row.Fetch()) id = row.Integer(0);
                              });
    return answered ? id : RET_GENERAL_ERROR;
}

int TGameDBSrvObject::TakePayoutOrder(const std::string& clientIP, int64_t id) {
    return Ask(Weight::Essential, "select RESULT from TAKE_PAYOUT_ORDER(?, ?)", {clientIP, id});
}

int TGameDBSrvObject::BookPayoutOrder(const std::string& clientIP, int64_t id, int64_t cents) {
    return Change(Weight::Essential, "execute procedure BOOK_PAYOUT_ORDER(?, ?, ?)", {clientIP, id, cents});
}

int TGameDBSrvObject::EndPayoutOrder(const std::string& clientIP, int64_t id, TPayoutOrder::TState state) {
    return Change(Weight::Essential,
                  "update PAYOUT_ORDERS set STATE = ? where CLIENT_IP = ? and ORDER_ID = ? and STATE < 2",
                  {int64_t{state}, clientIP, id});
}

std::optional<TPayoutOrder> TGameDBSrvObject::GetPayoutOrder(const std::string& clientIP) {
    TPayoutOrder order;
    const bool answered =
        Run(Weight::Incidental,
            "select ORDER_ID, iif(STATE < 2 and not IS_ORDER_OPEN(STATE, ORDER_TIME), 4, STATE), "
            "PAID_CENTS, ORDERED_BY, "
            "substring(cast(ORDER_TIME as varchar(24)) from 6 for 14), "
            "(select count(*) from UNTOLD_PAYOUTS u where u.ORDER_ID = o.ORDER_ID and "
            "u.TOLD_AT is null) "
            "from PAYOUT_ORDERS o where CLIENT_IP = ?",
            {clientIP}, [&](DatabaseStatement& row) {
                if (!row.Fetch()) return;
                order = {row.Integer(0), static_cast<TPayoutOrder::TState>(row.Integer(1)),
                         row.Integer(2), row.Text(3),
                         row.Text(4),    row.Integer(5) != 0};
            });
    return answered ? std::optional(order) : std::nullopt;
}

int TGameDBSrvObject::TellPayoutOrder(int64_t id, const std::string& station) {
    return Ask(Weight::Essential, "select RESULT from TELL_PAYOUT_ORDER(?, ?)", {id, station});
}

int TGameDBSrvObject::GetGlobalCreditStatus() {
    int64_t sum = RET_GENERAL_ERROR;
    Run(Weight::Incidental, "select sum(COUNTER_VALUE) from DIGITAL_COUNTERS where COUNTER_INDEX in (10, 11)",
        {}, [&](DatabaseStatement& row) {
            if (row.Fetch() && !row.IsNull(0)) sum = row.Integer(0);
        });
    return static_cast<int>(
        std::clamp<int64_t>(sum, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

bool TGameDBSrvObject::IsMachineRamCleared() {
    int64_t counters = -1;
    Run(Weight::Incidental, "select count(*) from DIGITAL_COUNTERS where COUNTER_INDEX between 51 and 54", {},
        [&](DatabaseStatement& row) {
            if (row.Fetch()) counters = row.Integer(0);
        });
    // "Yes" lets an operator change what a credit is worth: never answer it without knowing.
    if (counters < 0) std::puts("The lifetime counters can't be read: taken as not cleared.");
    return counters == 0;
}
