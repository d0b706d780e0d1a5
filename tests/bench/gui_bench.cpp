#include <SDL_ttf.h>
#include <benchmark/benchmark.h>

#include <chrono>
#include <functional>

#include "framework/application.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/style_graphics.h"
#include "station/gui/panels/menu_panel_base.h"

// What the attendant's screen costs against one copy of the whole screen: the ratio is ours / plain.
namespace {

constexpr int WIDTH = 1280;
constexpr int HEIGHT = 1024;
constexpr int WHITE = 0xFFFFFF;

class Application : public brix2::TApplication {
public:
    Application() {
        OutputToConsole = false;
        Muted = true;
        SetParam("ScreenW", WIDTH);
        SetParam("ImageDir", std::string(BUILD_DIR "/artwork/OEM_SKIN2/"));
    }
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }
};

class AttendantMenu : public TMenuPanelBase {
public:
    AttendantMenu() : TMenuPanelBase(nullptr, 0, 0, WIDTH, HEIGHT) {
        SetBackGroundImage(LoadPicture("AdminPanel.png", WIDTH, HEIGHT));
        const char* const captions[] = {"PayIN", "G_Hist", "PayOUT",    "Counter", "Total",
                                        "Setup", "Reset",  "Terminals", "Power",   "USB Load",
                                        "Jack",  "Print",  "Exit",      "Unlock",  "Continue"};
        int i = 0;
        for (const char* caption : captions) {
            AddButton("btn" + std::to_string(i), caption, 515 + i % 3 * 88, 335 + i / 3 * 72, 80, 54,
                      pPanelButtons, "", WHITE);
            ++i;
        }
        AddLabel("ADMIN MANAGER KEY INSERTED:", 500, 290, 280, 23, WHITE)
            ->setAlignment(gcn::Graphics::CENTER);
        AddLabel("Printer ready.", 500, 313, 280, 20, WHITE)->setAlignment(gcn::Graphics::CENTER);
        clock = AddLabel("", 500, 700, 280, 23, WHITE);
        setVisible(true);
    }

    TStyleLabel* clock;
};

struct Screen {
    Screen() {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        SDL_Init(SDL_INIT_VIDEO);
        TTF_Init();
        surface = SDL_SetVideoMode(WIDTH, HEIGHT, 16, SDL_SWSURFACE);
        gcn::Widget::setGlobalFont(LoadFont("AppFont.ttf", 15));
        menu = std::make_unique<AttendantMenu>();
        layer = SDL_DisplayFormat(surface);
        graphics.setTarget(layer);
        gui.setGraphics(&graphics);
        gui.setTop(menu.get());
        gui.draw();
    }
    ~Screen() {
        gui.setTop(nullptr);
        menu.reset();
        gcn::Widget::setGlobalFont(nullptr);
        FreeFonts();
        SDL_FreeSurface(layer);
    }

    Application application;
    TStyleGraphics graphics;
    gcn::Gui gui;
    std::unique_ptr<AttendantMenu> menu;
    SDL_Surface* surface;
    SDL_Surface* layer;
};

double SecondsOf(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Compare(benchmark::State& state, const std::function<void(Screen&, int frame)>& change) {
    Screen screen;
    double ours = 0, plain = 0;
    int frame = 0;
    for (auto _ : state) {
        change(screen, ++frame);
        ours += SecondsOf([&] { screen.gui.draw(); });
        plain += SecondsOf([&] { SDL_BlitSurface(screen.layer, nullptr, screen.surface, nullptr); });
    }
    state.counters["ratio"] = ours / plain;
    state.counters["frames/s"] = static_cast<double>(state.iterations()) / ours;
}

// The limit is 4.
void WholeAttendantPanel(benchmark::State& state) {
    Compare(state, [](Screen& screen, int) { screen.graphics.RedrawAll(); });
}
BENCHMARK(WholeAttendantPanel)->Unit(benchmark::kMillisecond)->Iterations(500);

void OneChangedTextOnIt(benchmark::State& state) {
    Compare(state, [](Screen& screen, int frame) { screen.menu->clock->setCaption(std::to_string(frame)); });
}
BENCHMARK(OneChangedTextOnIt)->Unit(benchmark::kMillisecond)->Iterations(500);

void NothingNewOnIt(benchmark::State& state) {
    Compare(state, [](Screen&, int) {});
}
BENCHMARK(NothingNewOnIt)->Unit(benchmark::kMillisecond)->Iterations(500);

}  // namespace

BENCHMARK_MAIN();
