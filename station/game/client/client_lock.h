#pragma once

#include "station/game/client/game_client.h"

// Whether a new lock may replace the present one: nobody may hide a reason that is still there.
bool MayReplaceLock(int present, int requested, bool isPayoutUnsettled);

// Locks under which no money is taken in or paid out by the station itself.
bool LockDisablesMoney(int lock);
// Locks under which a payment is refused.
bool LockForbidsPayment(int lock);
