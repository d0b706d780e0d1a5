#pragma once

#include "station/sas/module/sas_parameters.h"
#include "station/sas/transfer/aft_transaction.h"

// "AFT_TRANSFER_STATUS": no request is accepted before the host has read the outcome of the last.
enum EAftTransferStatus { AFT_TS_IDLE = 0, AFT_TS_SENT_040 = 1, AFT_TS_PROCESSED = 2 };

// The outcomes of the last transfers, a ring of parameters. The caller holds the module's state.
class TSASAftHistoryBuf {
public:
    static constexpr int SIZE = 70;
    static std::string ParameterName(int position) { return "AFT_HISTORY_" + std::to_string(position); }

    explicit TSASAftHistoryBuf(const TSASParameters& parameters) : parameters(parameters) {}

    // 0 is the pending request, else the newest outcome. 1 to 70 are positions; 0xFF is the newest too, and
    // each step down from it one older.
    std::optional<TSASAftTransaction> GetTransaction(uint8_t index) const;
    std::optional<std::string> GetLastTransactionID() const;
    bool IsEmpty() const;

    // What the parameters become when the pending transfer ends. A saved record is given its position.
    TParameterValues CommitToBuffer(TSASAftTransaction& record, bool save) const;

private:
    int Newest() const;
    std::optional<TSASAftTransaction> At(int position) const;

    const TSASParameters& parameters;
};
