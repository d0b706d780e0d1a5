#include "master/gmcounters.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <mutex>

#include "framework/application.h"
#include "link/counter_ids.h"
#include "master/dbcon.h"
#include "master/drivers/vcb_driver.h"

namespace gmcounters {

struct TMyData {
    int32_t FactorPercent = 100;
    int32_t UseBoard = 1;
    TVCBDriver* pCBDriver = nullptr;

    // What is less than a count waits for more: at 10 percent, bets of 5 would never be counted.
    int Scale(int counterIndex, int counts) {
        std::lock_guard<std::mutex> lock(restsMutex);
        int64_t& rest = rests[static_cast<uint8_t>(counterIndex)];
        const int64_t hundredths = rest + int64_t{counts} * FactorPercent;
        rest = hundredths % 100;
        return static_cast<int>(std::min<int64_t>(hundredths / 100, INT32_MAX));
    }

private:
    std::mutex restsMutex;
    std::map<uint8_t, int64_t> rests;  // hundredths, by counter
};

TMyData* Init() {
    auto* data = new TMyData;
    dbcon::ReadOrAddParam("GMC_FACTOR_PERCENT", &data->FactorPercent, nullptr, 100, "100",
                          "GMC Factor Percent", "Mechanical counters count this part of each amount", 14);
    dbcon::ReadOrAddParam("GMC_USE_BOARD", &data->UseBoard, nullptr, 1, "1", "GMC Use Board",
                          "Are the mechanical counters connected to the control board", 14);
    data->pCBDriver = brix2::pApp->FindModule<TVCBDriver>("CBDriver");
    return data;
}

int Destroy(TMyData* handle) {
    if (!handle) return -1;
    delete handle;
    return 0;
}

int Increment(TMyData* handle, int counterIndex, int counts) {
    if (!handle) return -1;
    const int scaled = handle->Scale(counterIndex, counts);
    if (counterIndex == MECHANICAL_COUNTER_WIN) brix2::pApp->GenerateAction("GMC_WINIncrement", counts);
    brix2::pApp->WriteLog(brix2::LT_INFO, 0, "Counter %d, increment for %d", counterIndex, scaled);
    if (!handle->UseBoard || !handle->pCBDriver) return 0;
    return handle->pCBDriver->CounterIncrement(counterIndex, scaled) == 0 ? scaled : 0;
}

}  // namespace gmcounters
