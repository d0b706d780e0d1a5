#pragma once

#include "station/sas/module/sas_module_base.h"
#include "station/sas/transfer/aft_history.h"

// The movement of a transfer that is granted these credits out of the balance, or on top of it. The record is
// completed as the history will have it.
TSASMovement BookTransfer(TSASAftTransaction& record, const TSASAmounts& credits, const TSASAmounts& balance,
                          TSASModule& module, const TSASAftHistoryBuf& history);

// The record gets the time, and the meters of its kind as they will be with these cents.
void GetCountersAndTime(TSASAftTransaction& record, const TSASAmounts& cents, const TSASModule& module);
