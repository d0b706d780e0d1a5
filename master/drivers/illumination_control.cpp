#include "master/drivers/illumination_control.h"

#include "framework/application.h"

int TIlluminationControl::Load(void*) {
    pCBDriver = pApplication ? pApplication->FindModule<TVCBDriver>("CBDriver_ver3") : nullptr;
    return pCBDriver ? 0 : -1;
}

int TIlluminationControl::Unload() {
    pCBDriver = nullptr;
    return 0;
}
