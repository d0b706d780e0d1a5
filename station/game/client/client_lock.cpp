#include "station/game/client/client_lock.h"

bool MayReplaceLock(int present, int requested, bool isPayoutUnsettled) {
    switch (present) {
        case LOCK_HANDPAY_REQUESTED:
        case LOCK_TRANSACTION:
        case LOCK_BILL_ACCEPTOR_ERROR:
        case LOCK_DOOR_OPEN:
            return requested == LOCK_HANDPAY_PENDING || requested == LOCK_MECHANICAL_COUNTERS;
        case LOCK_HANDPAY_PENDING:
            return requested == LOCK_MECHANICAL_COUNTERS;
        case LOCK_OUT_OF_ORDER:
        case LOCK_MECHANICAL_COUNTERS:
            return false;
        case LOCK_HOPPER:  // a lesser one would let the credits go that may have fallen as coins
            return !isPayoutUnsettled || requested == LOCK_NONE || requested == LOCK_HOPPER ||
                   requested == LOCK_HANDPAY_PENDING || LockForbidsPayment(requested);
        default:
            return true;
    }
}

bool LockDisablesMoney(int lock) {
    switch (lock) {
        case LOCK_HANDPAY_REQUESTED:
        case LOCK_OUT_OF_ORDER:
        case LOCK_DOOR_OPEN:
        case LOCK_HOPPER:
        case LOCK_EXTERNAL_MEMORY:
        case LOCK_MECHANICAL_COUNTERS:
            return true;
        default:
            return false;
    }
}

bool LockForbidsPayment(int lock) {
    return lock == LOCK_OUT_OF_ORDER || lock == LOCK_DOOR_OPEN || lock == LOCK_MECHANICAL_COUNTERS;
}
