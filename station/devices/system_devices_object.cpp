#include "station/devices/system_devices_object.h"

#include "framework/application.h"

int TSystemDevicesObject::Load(void*) {
    pendingSteps = {};
    return 0;
}

int TSystemDevicesObject::Open() {
    if (brix2::TAppModule* accounting = pApplication->GetModuleByName("SAS1")) accounting->Open();
    return 0;
}

int TSystemDevicesObject::GetDoorStatus(bool) {
    return 0;
}

int TSystemDevicesObject::IncrementMechanicalCounter(short counter, unsigned long count) {
    if (counter < 1 || counter > COUNTERS) return -1;
    pendingSteps[counter - 1] += count;
    return 0;
}
