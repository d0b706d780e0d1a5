#include "station/devices/human_input_devices_object.h"
#include "station/devices/touch/elo_touch_driver.h"
#include "station/devices/touch/galax_touch_driver.h"
#include "station/devices/touch/micro_touch_driver.h"
#include "station/devices/touch/mouse_calibration.h"
#include "tests/station/devices/driver_test.h"
#include "tests/station/devices/simulated/simulated_key_reader.h"
#include "tests/station/devices/simulated/simulated_touch_screen.h"
#include "tests/station/game/trial_game.h"

namespace {

constexpr TTouchSetup UPRIGHT{1280, 1024};

using TouchProtocols = DriverTest;

TEST_F(TouchProtocols, CommandsAndReportsAreTheControllers) {
    EXPECT_EQ(mtdrv::Encode("FT"), (TBytes{0x01, 'F', 'T', 0x0D}));
    EXPECT_EQ(etdrv::Encode('R'), (TBytes{0x55, 0x52, 0, 0, 0, 0, 0, 0, 0, 0x51}));
    EXPECT_EQ(galaxtouchdrv::Encode('A'), (TBytes{0x0A, 1, 'A'}));

    const struct {
        const char* Name;
        decltype(&mtdrv::Decode) Decode;
        decltype(&mtdrv::ToScreen) ToScreen;
        TCalibration Defaults;
        TBytes Report;
        TTouchMessage::EKind Kind;
        int X, Y;
    } cases[] = {
        {"MicroTouch",
         mtdrv::Decode,
         mtdrv::ToScreen,
         mtdrv::DEFAULT_CALIBRATION,
         {0xD8, 0x7F, 0x3F, 0x7F, 0x6F},
         TTouchMessage::TOUCH,
         640,
         896},
        {"ELO",
         etdrv::Decode,
         etdrv::ToScreen,
         etdrv::DEFAULT_CALIBRATION,
         {0x55, 'T', 0x04, 100, 0, 0xA0, 0x0F, 0, 0, 0x6A},
         TTouchMessage::LIFT,
         31,
         24},
        {"eGalax",
         galaxtouchdrv::Decode,
         galaxtouchdrv::ToScreen,
         galaxtouchdrv::DEFAULT_CALIBRATION,
         {0x80, 13, 127, 13, 127},
         TTouchMessage::LIFT,
         1120,
         128},
        {"eGalax, 14 bits and pressure",
         galaxtouchdrv::Decode,
         galaxtouchdrv::ToScreen,
         galaxtouchdrv::DEFAULT_CALIBRATION,
         {0xA7, 111, 127, 111, 127, 0x0A},
         TTouchMessage::TOUCH,
         1120,
         128},
    };
    for (const auto& test : cases) {
        // Behind each piece of a report the next whole one is found.
        for (size_t cut = 0; cut < test.Report.size(); ++cut) {
            SCOPED_TRACE(test.Name + std::string(", cut ") + std::to_string(cut));
            TReceived received(test.Report.begin(), test.Report.begin() + static_cast<long>(cut));
            EXPECT_FALSE(test.Decode(received));
            received.insert(received.end(), test.Report.begin(), test.Report.end());
            const auto message = test.Decode(received);
            ASSERT_TRUE(message && received.empty());
            EXPECT_EQ(message->Kind, test.Kind);
            const TTouchPoint place = test.ToScreen(message->Raw, test.Defaults, UPRIGHT);
            EXPECT_EQ(std::pair(place.X, place.Y), std::pair(test.X, test.Y));
        }
        Torment(test.Decode, test.Report);
        EXPECT_GT(std::abs(test.ToScreen({16383, 0}, {-2147483647, 1, -2147483646, 2}, UPRIGHT).X), 1280);
    }
}

template <class Driver>
std::unique_ptr<TTouchScreen> MakeDriver(const std::string& port, TTouchSetup setup) {
    return StartDriver<Driver>(port, setup);
}

template <class Device, int... BITS>
std::unique_ptr<TSimulatedTouchScreen> MakeGlass(const std::string& port) {
    return std::make_unique<TPlugged<Device>>(port, BITS...);
}

struct TModel {
    const char* Name;
    decltype(&MakeDriver<mtdrv::TDriver>) Driver;
    decltype(&MakeGlass<TSimulatedElo>) Glass;
};

void PrintTo(const TModel& model, std::ostream* out) {
    *out << model.Name;
}

class TouchScreen : public DriverTest, public testing::WithParamInterface<TModel> {
protected:
    TouchScreen() : DriverTest(10) {}

    void Start(bool turned = false, bool crossed = false) {
        driver.reset();
        glass.reset();
        glass = GetParam().Glass(Port());
        if (turned) glass->Order("turned");
        if (crossed) glass->Order("crossed");
        ASSERT_TRUE(After(
            [&] {
                driver = GetParam().Driver(Port(), {1280, 1024, turned, crossed});
            },
            EVENT_TOUCH_OPERATING));
    }
    template <class Step>
    bool After(Step step, int news) {
        Pump();
        events.clear();
        step();
        return Heard(news);
    }
    bool Touch(int x, int y, int news) {
        return After([&] { glass->Order("touch " + std::to_string(x) + " " + std::to_string(y)); }, news);
    }
    void ExpectTouchLands(int x, int y) {
        ASSERT_TRUE(Touch(x, y, SDL_MOUSEBUTTONUP));
        EXPECT_EQ(events.front().Code, SDL_MOUSEBUTTONDOWN);
        for (const TEvent& event : events) {
            EXPECT_NEAR(event.Data1, x, 6);
            EXPECT_NEAR(event.Data2, y, 6);
        }
    }
    bool BeginCalibration() {
        return After([&] { driver->CalibrateDevice(); }, EVENT_TOUCH_FIRST_POINT) &&
               Touch(160, 896, EVENT_TOUCH_SECOND_POINT);
    }

    std::unique_ptr<TSimulatedTouchScreen> glass;
    std::unique_ptr<TTouchScreen> driver;
};

TEST_P(TouchScreen, ATouchLandsWhereTheFingerIsHoweverTheGlassIsBuiltIn) {
    for (const int way : {0, 1, 2, 3}) {
        SCOPED_TRACE(way);
        Start(way & 1, way & 2);
        ExpectTouchLands(300, 200);
        glass->Order("askew");
        ASSERT_TRUE(BeginCalibration() && Touch(1120, 128, EVENT_TOUCH_CALIBRATED) &&
                    Heard(EVENT_TOUCH_OPERATING));
        EXPECT_EQ(Count(SDL_MOUSEBUTTONDOWN), 0);
        for (const auto& [x, y] : {std::pair{160, 896}, {1120, 128}, {300, 200}, {1250, 1000}})
            ExpectTouchLands(x, y);
    }
}

TEST_P(TouchScreen, ACancelledOrSenselessCalibrationLeavesNothing) {
    Start();
    ASSERT_TRUE(BeginCalibration());
    ASSERT_TRUE(After([&] { driver->SetCalibrationData({700, 800, 700, 900}); }, EVENT_TOUCH_OPERATING));
    ExpectTouchLands(500, 500);
    ASSERT_TRUE(BeginCalibration() && Touch(160, 128, EVENT_TOUCH_CALIBRATION_ERROR) &&
                Heard(EVENT_TOUCH_OPERATING));
    ExpectTouchLands(900, 300);
}

TEST_P(TouchScreen, ACalibrationRightAfterAResetHearsTheFinger) {
    Start();
    const auto resetAndCalibrate = [&] {
        driver->SetCalibrationData({});
        driver->CalibrateDevice();
    };
    ASSERT_TRUE(After(resetAndCalibrate, EVENT_TOUCH_FIRST_POINT));
    EXPECT_TRUE(Touch(160, 896, EVENT_TOUCH_SECOND_POINT));
}

TEST_P(TouchScreen, AHeldFingerRepeatsAndAReturnedScreenWorks) {
    Start();
    glass->Order("hold 400 400");
    ASSERT_TRUE(Heard(SDL_MOUSEBUTTONDOWN, 5));
    EXPECT_EQ(Count(SDL_MOUSEBUTTONUP), 0);
    ASSERT_TRUE(After([&] { glass->Order("lift"); }, SDL_MOUSEBUTTONUP));
    Linger(12000);
    EXPECT_EQ(Count(EVENT_TOUCH_LOST), 0);

    ASSERT_TRUE(After([&] { glass->Unplug(); }, EVENT_TOUCH_LOST));
    const int resets = glass->Resets();
    ASSERT_TRUE(After([&] { glass->Plug(); }, EVENT_TOUCH_OPERATING));
    EXPECT_GT(glass->Resets(), resets);
    ExpectTouchLands(640, 512);
    if (GetParam().Name != std::string("Elo")) {
        EXPECT_TRUE(After([&] { glass->SetSilent(true); }, EVENT_TOUCH_LOST));
    }
}

TEST_P(TouchScreen, IsFoundBehindAKeyReaderThatEchoes) {
    TPlugged<TSimulatedOneWire> reader(Port("ttyS0"));
    glass = GetParam().Glass(Port("ttyS1"));
    ASSERT_TRUE(After([&] { driver = GetParam().Driver("AUTO", UPRIGHT); }, EVENT_TOUCH_OPERATING));
    ExpectTouchLands(300, 200);
}

TEST_P(TouchScreen, AFingerThatLeavesTheScreenOrLosesItHasLetGo) {
    Start();
    const TEvent letGo{SDL_MOUSEBUTTONUP, INT16_MAX, INT16_MAX};
    const auto leave = [&](const char* how) {
        ASSERT_TRUE(After([&] { glass->Order("hold 400 400"); }, SDL_MOUSEBUTTONDOWN)) << how;
        ASSERT_TRUE(After([&] { glass->Order(how); }, SDL_MOUSEBUTTONUP)) << how;
        glass->Order("lift");
        Linger(500);
        EXPECT_EQ(Count(SDL_MOUSEBUTTONUP), 1) << how;
        EXPECT_EQ(std::count(events.begin(), events.end(), letGo), 1) << how;
    };
    leave("touch 500 0");
    leave("unplug");
}

INSTANTIATE_TEST_SUITE_P(
    Models, TouchScreen,
    testing::Values(TModel{"MicroTouch", MakeDriver<mtdrv::TDriver>, MakeGlass<TSimulatedMicroTouch>},
                    TModel{"Elo", MakeDriver<etdrv::TDriver>, MakeGlass<TSimulatedElo>},
                    TModel{"Galax", MakeDriver<galaxtouchdrv::TDriver>, MakeGlass<TSimulatedGalax, 13>}),
    testing::PrintToStringParamName());

class MouseTouch : public DriverTest {
protected:
    MouseTouch() { calibrator.Init(&application, "MOUSECALIBRATOR1", nullptr); }

    // What the other listeners get to see of it.
    std::optional<TEvent> Offer(Uint8 type, int dx = 0, int dy = 0) {
        SDL_Event event{};
        event.motion = {type, 0, 0, 0, 0, static_cast<Sint16>(dx), static_cast<Sint16>(dy)};
        if (calibrator.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event)) == 1)
            return std::nullopt;
        if (event.type == SDL_MOUSEMOTION) return TEvent{event.type, event.motion.x, event.motion.y};
        return TEvent{event.type, event.button.x, event.button.y};
    }
    void LeapAndHold(int dx, int dy, uint32_t ms) {
        platform::AdvanceClock(800);
        EXPECT_FALSE(Offer(SDL_MOUSEMOTION, dx, dy));
        for (uint32_t held = 0; held < ms; held += 50, platform::AdvanceClock(50)) Offer(SDL_MOUSEMOTION);
        Offer(SDL_MOUSEBUTTONUP);
        Pump();
    }

    StoppedClock clock;
    TMouseCalibration calibrator{CALIBRATION_1280};
};

TEST_F(MouseTouch, SmallMotionsBecomeAHeldButtonAtTheCalibratedPlace) {
    calibrator.CalibrateDevice();
    LeapAndHold(-400, 300, 300);
    EXPECT_EQ(Count(EVENT_TOUCH_SECOND_POINT), 0);
    LeapAndHold(0, 0, 700);
    LeapAndHold(480, -384, 700);
    ASSERT_EQ(Count(EVENT_TOUCH_CALIBRATED), 1);

    EXPECT_EQ(Offer(SDL_MOUSEMOTION, -127, 0), (TEvent{SDL_MOUSEMOTION, 866, 128}));
    EXPECT_EQ(Offer(SDL_MOUSEMOTION, -126, 126), (TEvent{SDL_MOUSEBUTTONDOWN, 614, 380}));
    EXPECT_EQ(Offer(SDL_MOUSEBUTTONDOWN), std::nullopt);
    EXPECT_EQ(Offer(SDL_MOUSEBUTTONUP), (TEvent{SDL_MOUSEBUTTONUP, 614, 380}));
}

TEST_F(MouseTouch, ACancelledOrEmptyCalibrationEnds) {
    calibrator.CalibrateDevice();
    calibrator.SetCalibrationData({});
    EXPECT_TRUE(Offer(SDL_MOUSEMOTION));
    calibrator.CalibrateDevice();
    LeapAndHold(30, 0, 0);
    calibrator.CalibrateDevice();
    LeapAndHold(0, 0, 700);
    LeapAndHold(0, 200, 700);
    EXPECT_EQ(Count(EVENT_TOUCH_CALIBRATION_ERROR), 2);
    EXPECT_EQ(calibrator.GetCalibrationData().X2, 896);
}

// Two slow points take longer than anybody waits for the first.
TEST(TouchCalibration, GoesOnWhileSomebodyTouches) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0);
    SDL_SetVideoMode(1280, 1024, 16, SDL_SWSURFACE);
    {
        StoppedClock clock;
        TrialGame game;
        THumanInputDevicesObject input(CALIBRATION_1280);
        ASSERT_EQ(input.Init(brix2::pApp, "HID1", brix2::LOAD_NOW), 0);
        input.StartTouchCalibration();
        const auto isOpenAfter = [&](uint32_t ms) {
            platform::AdvanceClock(ms);
            brix2::pApp->Poll();
            return input.Visible;
        };
        EXPECT_TRUE(isOpenAfter(8000));
        SDL_Event touched{};
        touched.type = SDL_USEREVENT;
        touched.user.code = EVENT_TOUCH_SECOND_POINT;
        input.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&touched));
        EXPECT_TRUE(isOpenAfter(8000));
        EXPECT_FALSE(isOpenAfter(3000));
        input.Unload();
    }
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

}  // namespace
