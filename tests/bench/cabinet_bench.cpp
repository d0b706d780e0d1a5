#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "station/game/client/game_client.h"
#include "station/run_station.h"
#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/devices/simulated/simulated_id003.h"
#include "tests/station/devices/simulated/simulated_io_board.h"
#include "tests/station/devices/simulated/simulated_keyboard.h"
#include "tests/station/devices/simulated/simulated_printer.h"
#include "tests/station/devices/simulated/simulated_touch_screen.h"
#include "tests/system/cabinet/fitted_station.h"

// What the cabinet costs a station. With PROBE set, this program is itself a station that measures.
namespace {

using namespace std::chrono_literals;

constexpr char THIS_PROGRAM[] = BUILD_DIR "/bench_cabinet";

double Milliseconds(clockid_t clock = CLOCK_MONOTONIC) {
    timespec time{};
    if (clock_gettime(clock, &time) != 0) throw std::runtime_error("the station has ended");
    return 1e3 * static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_nsec);
}

// --- In the station

class TProbe : public brix2::TAppModule {
public:
    int Load(void*) override {
        pApplication->RunEvery(0, this, &TProbe::OnFrame, "TProbe::OnFrame");
        return 0;
    }
    int Unload() override { return 0; }

protected:
    virtual void OnFrame() = 0;
};

class TFrameProbe : public TProbe {
    void OnFrame() override {
        constexpr int WARM_UP = 900, FRAMES = 1350;  // until the dead are given up; a game
        if (++frames == WARM_UP) start = {Milliseconds(CLOCK_THREAD_CPUTIME_ID), Milliseconds()};
        if (frames != WARM_UP + FRAMES) return;
        std::printf("work_ms=%f\nperiod_ms=%f\n",
                    (Milliseconds(CLOCK_THREAD_CPUTIME_ID) - start.first) / FRAMES,
                    (Milliseconds() - start.second) / FRAMES);
    }

    int frames = 0;
    std::pair<double, double> start;
};

// Touches a number by turns through the glass and as the pointer does, and times the way to the chip.
class TTouchProbe : public TProbe {
public:
    TTouchProbe() : glass(std::getenv("PROBE")), finger([this] { Play(); }) { finger.detach(); }

private:
    void OnFrame() override {
        auto* client = pApplication->FindModule<TGameClient>("GameClient1");
        betsAreOpen = client->AreBetsAllowed();
        if (client->GetClientBetCredit() > onTable) chipAt = Milliseconds();
        onTable = client->GetClientBetCredit();
    }

    void Play() {
        constexpr int TOUCHES = 40;
        while (!betsAreOpen) std::this_thread::sleep_for(100ms);
        std::this_thread::sleep_for(3s);
        double sums[2] = {};
        for (int touch = 0; touch < 2 * TOUCHES; ++touch) {
            std::this_thread::sleep_for(std::chrono::microseconds(200000 + 431 * touch));
            const int x = 235 + 90 * (touch % 10), y = 580;
            const double start = Milliseconds();
            if (touch % 2)
                glass.Order("touch " + std::to_string(x) + " " + std::to_string(y));
            else
                for (const bool down : {true, false}) pApplication->PostSDLMouseButtonEvent(down, x, y);
            while (chipAt < start) std::this_thread::sleep_for(1ms);
            sums[touch % 2] += chipAt - start;
        }
        std::printf("pointer_ms=%f\nserial_ms=%f\n", sums[0] / TOUCHES, sums[1] / TOUCHES);
    }

    TPlugged<TSimulatedGalax> glass;
    int onTable = 0;
    std::atomic<bool> betsAreOpen{false};
    std::atomic<double> chipAt{0};
    std::thread finger;
};

// --- Outside it

void Await(const FittedStation& station, const std::string& text) {
    if (!station.Logs(text)) throw std::runtime_error("the station never said: " + text);
}

// The median, once the station has told so many.
double Figure(FittedStation& station, const std::string& name, int count = 1) {
    const std::string sign = name + "=";
    if (!TrialCasino::WaitFor([&] { return station.Process().Count(sign) >= count; }, 150))
        throw std::runtime_error("no " + name);
    const std::string output = station.Process().Output();
    std::vector<double> figures;
    for (size_t at = 0; (at = output.find(sign, at)) != std::string::npos; at += sign.size())
        figures.push_back(std::stod(output.substr(at + sign.size())));
    std::sort(figures.begin(), figures.end());
    return figures[figures.size() / 2];
}

void SetCalibrated(FittedStation& station) {
    for (const auto& [name, value] : {std::pair{"1X", 256}, {"1Y", 256}, {"2X", 1791}, {"2Y", 1791}})
        station.Set(std::string("TOUCH_CALIB_") + name, value);
}

void FitEverything(FittedStation& station) {
    station.Fit<TSimulatedCoinBoard>("COIN_SYS", DEVICE_COIN_BOARD, "ttyS0");
    station.Fit<TSimulatedId003>("BILL_ACC", DEVICE_ID003, "ttyS1");
    station.Fit<TSimulatedGen2>("TICKET", DEVICE_GEN2, "ttyS2");
    station.Fit<TSimulatedIOBoard>("IOBOARD", DEVICE_IO_BOARD, "ttyS3");
    station.Fit<TSimulatedGalax>("TOUCH", DEVICE_EGALAX, "ttyS4");
    station.Fit<TSimulatedKeyboard>("KEYBOARD", DEVICE_TKP1, "ttyUSB0");
    station.Fit<TSimulatedOneWire>("ADMIN_KEY", DEVICE_DS2401, "ttyUSB1");
}

void FullCabinetAtRest(benchmark::State& state) {
    TrialCasino casino(BUILD_DIR "/kv7");
    FittedStation full(casino, 0), bare(casino, 1);
    FitEverything(full);
    SetCalibrated(full);
    full.Start();
    bare.Start();
    Await(full, "TICKET: OPERATING");
    const auto used = [](FittedStation& station) {
        clockid_t clock{};
        clock_getcpuclockid(station.Process().Id(), &clock);
        return Milliseconds(clock);
    };
    for (auto _ : state) {
        const double start = Milliseconds(), fullBefore = used(full), bareBefore = used(bare);
        std::this_thread::sleep_for(30s);
        const double fullUsed = used(full) - fullBefore;
        state.counters["ratio"] = fullUsed / (used(bare) - bareBefore);
        state.counters["percent_of_a_core"] = 100 * fullUsed / (Milliseconds() - start);
    }
}

// Each at most 1.1: what the main thread works for a frame, and the time from one to the next. They run side
// by side and start anew for each figure, since one process may be slower than its twin for as long as it
// lives.
void FrameWithDeadDevices(benchmark::State& state) {
    TrialCasino casino(THIS_PROGRAM);
    FittedStation dead(casino, 0), bare(casino, 1);
    FitEverything(dead);
    SetCalibrated(dead);
    for (const auto& device : dead.Devices) device->SetPower(false);
    const auto stations = {&dead, &bare};
    for (auto _ : state) {
        for (int run = 1; run <= 7; ++run) {
            for (FittedStation* station : stations) station->Start({{"PROBE", "frames"}});
            for (FittedStation* station : stations) Figure(*station, "period_ms", run);
            for (FittedStation* station : stations) station->Stop();
        }
        state.counters["work_ratio"] = Figure(dead, "work_ms") / Figure(bare, "work_ms");
        state.counters["period_ratio"] = Figure(dead, "period_ms") / Figure(bare, "period_ms");
        state.counters["work_ms"] = Figure(dead, "work_ms");
    }
}

// At most a frame, 17 ms, apart.
void TouchToChip(benchmark::State& state) {
    TrialCasino casino(THIS_PROGRAM, BUILD_DIR "/wheelhost", "", 60);
    FittedStation station(casino, 0);
    const std::string port = casino.folder / "glass";
    station.Set("TOUCH_TYPE", DEVICE_EGALAX);
    station.SetText("TOUCH_PORT", port);
    SetCalibrated(station);
    for (auto _ : state) {
        station.Start({{"PROBE", port}});
        for (const char* way : {"pointer_ms", "serial_ms"}) state.counters[way] = Figure(station, way);
        state.counters["serial_later_ms"] = Figure(station, "serial_ms") - Figure(station, "pointer_ms");
    }
}

// Within 2 s.
void EndDuringCalibrationAndUpload(benchmark::State& state) {
    TrialCasino casino(BUILD_DIR "/kv7");
    FittedStation calibrating(casino, 0), uploading(casino, 1);
    FitEverything(calibrating);
    FitEverything(uploading);
    const auto firmware = casino.folder / "station2/FIRMWARE";
    std::filesystem::create_directories(firmware);
    std::ofstream image(firmware / "Coins_Hoppers.hex");
    for (int i = 0; i < 3000; ++i) image << ":0B0010006164647265737320676170A7\n";
    image << ":00000001FF\n" << std::flush;
    const auto endAt = [](FittedStation& station, const std::string& moment) {
        station.Start();
        Await(station, moment);
        const double start = Milliseconds();
        if (!station.Stop()) throw std::runtime_error("the station didn't end in order");
        return Milliseconds() - start;
    };
    for (auto _ : state) {
        state.counters["calibration_ms"] = endAt(calibrating, "Touch first point.");
        state.counters["upload_ms"] = endAt(uploading, "Firmware upgrade started");
    }
}

BENCHMARK(FullCabinetAtRest)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(FrameWithDeadDevices)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(TouchToChip)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(EndDuringCalibrationAndUpload)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace

int main(int count, char** arguments) {
    if (const char* probe = std::getenv("PROBE")) {
        const auto maker = probe == std::string("frames") ? Maker<TFrameProbe>() : Maker<TTouchProbe>();
        return RunStation(ThisBuild(), {{"Probe1", maker, TStationModule::NOW}});
    }
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
