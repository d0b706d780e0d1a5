#include "station/devices/bills/bill_validator.h"

#include "station/devices/unbooked_money_file.h"

void TBillValidator::NoteStacked(int mcid) {
    if (unbooked) unbooked->HearStacked(ACCEPTOR_ON_OWN_PORT, mcid);
}

void TBillValidator::NoteReturned() {
    if (unbooked) unbooked->HearReturned(ACCEPTOR_ON_OWN_PORT);
}
