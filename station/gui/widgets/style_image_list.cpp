#include "station/gui/widgets/style_image_list.h"

TStyleImageList::TStyleImageList(gcn::Container* parent, int x, int y, int width, int height)
    : TStyleContainer(parent, x, y, width, height) {
    setTabInEnabled(false);
}

int TStyleImageList::AddImage(TPicture image) {
    if (!image) return -1;
    images.push_back(std::move(image));
    return static_cast<int>(images.size());
}

void TStyleImageList::draw(gcn::Graphics* graphics) {
    const bool listed = index >= 0 && index < static_cast<int>(images.size());
    const gcn::Image* image = listed          ? images[static_cast<size_t>(index)].get()
                              : index == NONE ? noneImage.get()
                                              : nullptr;
    if (image) graphics->drawImage(image, imageX, imageY);
}
