#pragma once

#include "station/station_build.h"
#include "tests/station/screen/trial_screen.h"
#include "variants/station-1024/bottom_panel_zerk.h"
#include "variants/station-1024/playboard_1024.h"

struct TSmallLayout {
    using TPanel = TBottomPanelZERK;
    using TBoard = TPlayboard1024;
    static constexpr int WIDTH = 1024, HEIGHT = 768;
    inline static std::string PICTURES = BUILD_DIR "/artwork-1024/OEM_SKIN2/";
    static TWindowPlaces Places() { return ThisBuild().Windows.Places; }
};

// The small screen with the input of its board.
class TSmallScreen : public TTrialScreenOf<TSmallLayout> {
public:
    using TParameters = std::map<std::string, int64_t>;

    explicit TSmallScreen(bool doubleZero, TParameters parameters = {},
                          const TPayoutPanelMaker& makeKeypad = nullptr,
                          const std::vector<int>& storedNumbers = {})
        : TTrialScreenOf(With(std::move(parameters), doubleZero), makeKeypad, storedNumbers),
          Board(*brix2::pApp->FindModule<TBoardGraphics>("BoardGraphics1")),
          doubleZero(doubleZero) {
        playboard.Init(brix2::pApp, "Playboard1", brix2::LOAD_NOW);
        playboard.Enable();
    }

    void Press(const std::string& id) {
        for (const screen1024::TKeyPlace& key : screen1024::Keys(doubleZero))
            if (id == key.id) return Touch(key.area);
        throw std::out_of_range(id);
    }
    void CabinetKey(const std::string& id) { Panel->action(id, Panel); }

    void OnBoard(Uint8 type, TScreenPoint point) {
        SDL_Event event{};
        event.type = type;
        event.button.x = static_cast<Uint16>(point.x);
        event.button.y = static_cast<Uint16>(point.y);
        playboard.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event));
        Frame();
    }
    void TapBoard(TScreenPoint point) {
        OnBoard(SDL_MOUSEBUTTONDOWN, point);
        OnBoard(SDL_MOUSEBUTTONUP, point);
    }

    // All that can be seen of that kind, the lowest first.
    template <class Widget>
    std::vector<Widget*> Shown(gcn::Widget* from = nullptr) const {
        std::vector<Widget*> found;
        Collect(from ? from : Panel->getParent(), found);
        return found;
    }
    std::string TextIn(const TScreenArea& area) const {
        std::string text;
        for (const TStyleLabel* label : Shown<TStyleLabel>())
            if (area.Contains(AreaOf(*label)) && !label->getCaption().empty())
                text += (text.empty() ? "" : "|") + label->getCaption();
        return text;
    }
    static TScreenArea AreaOf(const gcn::Widget& widget) {
        TScreenArea area{0, 0, widget.getWidth(), widget.getHeight()};
        widget.getAbsolutePosition(area.x, area.y);
        return area;
    }
    static std::string Pixels(const TScreenArea& area) {
        const SDL_Surface& screen = *SDL_GetVideoSurface();
        const int size = screen.format->BytesPerPixel;
        std::string pixels;
        for (int y = area.y; y < area.y + area.height; ++y)
            pixels.append(static_cast<const char*>(screen.pixels) + y * screen.pitch + area.x * size,
                          static_cast<size_t>(area.width * size));
        return pixels;
    }

    TBoardGraphics& Board;

private:
    struct TOpenContainer : gcn::Container {
        static const std::list<gcn::Widget*>& Children(const gcn::BasicContainer& container) {
            return container.*&TOpenContainer::mWidgets;
        }
    };
    template <class Widget>
    static void Collect(gcn::Widget* widget, std::vector<Widget*>& found) {
        if (!widget->isVisible()) return;
        if (auto* wanted = dynamic_cast<Widget*>(widget)) found.push_back(wanted);
        if (const auto* container = dynamic_cast<gcn::BasicContainer*>(widget))
            for (gcn::Widget* child : TOpenContainer::Children(*container)) Collect(child, found);
    }
    static TParameters With(TParameters parameters, bool doubleZero) {
        parameters["IS_DOUBLE_ZERO"] = doubleZero;
        return parameters;
    }

    const bool doubleZero;
    TPlayboard1024 playboard;
};
