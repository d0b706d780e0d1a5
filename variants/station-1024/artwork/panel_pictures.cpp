#include "artwork/common_pictures.h"
#include "variants/station-1024/artwork/subjects.h"
#include "variants/station-1024/panel_places.h"

namespace screen1024 {

Pictures PanelPictures() {
    Pictures pictures{
        {"MsgPanel.png", MESSAGE_BOX.width, MESSAGE_BOX.height, Cut::Magenta, PaintWholePanel},
        {"AdminPanel.png", 300, 500, Cut::Magenta, PaintWholePanel},
    };
    AddKeyPictures(pictures, "PlayerSelectButton", 140, 54);
    return pictures;
}

}  // namespace screen1024
