#include "station/gui/numbers/number_tiles.h"

const TPicture& TNumberTiles::Of(TNumberColor color, bool large) const {
    switch (color) {
        case TNumberColor::Green:
            return large ? greenLarge : green;
        case TNumberColor::Black:
            return large ? blackLarge : black;
        case TNumberColor::Red:
            return large ? redLarge : red;
        case TNumberColor::None:
            break;
    }
    return empty;
}
