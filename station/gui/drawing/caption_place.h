#pragma once

#include <guichan.hpp>

// Where a text of that alignment is drawn from, 4 pixels inside the edges.
int CaptionX(gcn::Graphics::Alignment alignment, int width);
