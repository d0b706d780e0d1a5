#include "station/gui/drawing/caption_place.h"

int CaptionX(gcn::Graphics::Alignment alignment, int width) {
    switch (alignment) {
        case gcn::Graphics::LEFT:
            return 4;
        case gcn::Graphics::CENTER:
            return width / 2;
        case gcn::Graphics::RIGHT:
            return width - 4;
    }
    throw GCN_EXCEPTION("Unknown alignment.");
}
