#pragma once

#include <vector>

#include "station/gui/widgets/style_container.h"

// Shows one picture out of a list.
class TStyleImageList : public TStyleContainer {
public:
    static constexpr int NONE = -1;  // shows noneImage
    static constexpr int NOTHING = -2;

    TStyleImageList(gcn::Container* parent, int x, int y, int width, int height);

    int AddImage(TPicture image);  // the number of pictures, or -1 for null

    void draw(gcn::Graphics* graphics) override;

    int imageX = 0;
    int imageY = 0;
    TPicture noneImage;
    int index = NONE;

private:
    std::vector<TPicture> images;
};
