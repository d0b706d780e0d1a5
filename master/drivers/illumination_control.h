#pragma once

#include "master/drivers/vcb_driver.h"

// Module "IlluminationControl1": the wheel's lights, which hang on the control board.
class TIlluminationControl : public brix2::TAppModule {
public:
    int Load(void* data) override;  // -1 without a board that has lights
    int Unload() override;

private:
    TVCBDriver* pCBDriver = nullptr;
};
