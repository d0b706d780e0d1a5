#include "station/gui/messages/message_font.h"

#include <algorithm>

#include "framework/application.h"
#include "station/gui/drawing/fonts.h"

namespace {
constexpr int USUAL_SIZE = 18;
}

gcn::SDLTrueTypeFont* MessageFont() {
    const long size = brix2::pApp->GetParam("FONT_SZ_MSG_BOX")->AsInteger();
    return LoadFont("AppFont.ttf", size > 0 ? static_cast<int>(std::clamp(size, 5L, 100L)) : USUAL_SIZE);
}
