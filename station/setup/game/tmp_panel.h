#pragma once

#include "station/gui/widgets/style_container.h"

struct console_information_td;

// A console that only shows lines, as a widget.
class TTmpPanel : public TStyleContainer {
public:
    TTmpPanel(gcn::Container* parent, int x, int y, int width, int height);
    ~TTmpPanel() override;

    void Open();
    void Close();
    void WriteLine(const std::string& line);

    void draw(gcn::Graphics* graphics) override;

private:
    SDL_Surface* surface;  // the console paints here, since the screen takes only what was noted
    console_information_td* console = nullptr;  // null without its font
    bool isChanged = false;
};
