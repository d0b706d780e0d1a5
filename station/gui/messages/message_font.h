#pragma once

#include "station/gui/drawing/sdl_true_type_font.h"

// The font of every message box, as large as FONT_SZ_MSG_BOX says.
gcn::SDLTrueTypeFont* MessageFont();
