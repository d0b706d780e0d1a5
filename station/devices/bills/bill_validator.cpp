#include "station/devices/bills/bill_validator.h"

#include "framework/application.h"
#include "station/devices/serial/firmware_version.h"
#include "station/devices/unbooked_money_file.h"

void TBillValidator::NoteStacked(int mcid) {
    if (unbooked) unbooked->HearStacked(ACCEPTOR_ON_OWN_PORT, mcid);
}

void TBillValidator::NoteReturned() {
    if (unbooked) unbooked->HearReturned(ACCEPTOR_ON_OWN_PORT);
}

void StoreBillFirmwareVersion(const std::string& oldGamesDir, const std::string& version) {
    brix2::pApp->SetParam("FIRMWARE_VERSION_BILL", version, true, "Firmware Version Bill Acceptor");
    WriteFirmwareVersion(oldGamesDir, "firmware_version_bill.txt", version);
}
