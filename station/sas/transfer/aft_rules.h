#pragma once

#include "station/sas/transfer/aft_transaction.h"

// The machine at the moment at which a transfer is carried out.
struct TAftSituation {
    uint64_t Unit = 0;                   // cents to a credit; 0: none
    std::optional<TSASAmounts> Credits;  // nothing: they can't be read
    uint64_t InLimit = 0;                // currency units
    uint64_t OutLimit = 0;               // currency units; 0: none
    uint64_t WinCredits = 0;             // that wait to go to the host
    std::optional<std::string> LastId;
    bool IsPayingOtherwise = false;
    std::string Currency;
};

struct TAftDecision {
    EAftStatus Status = AFT_FULL_DONE;
    std::string Reason;
    bool IsToldToPlayer = false;
    TSASAmounts Credits;  // that move

    bool IsRefusal() const { return Status != AFT_FULL_DONE && Status != AFT_PARTIAL_DONE; }
};

// How much of an accepted request moves, or why nothing does. Of several reasons the last one counts.
TAftDecision DecideTransfer(const TSASAftTransaction& request, const TAftSituation& machine);
