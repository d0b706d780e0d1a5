// draw-artwork OUTDIR: the pictures and fonts of the station of 1280 x 1024.

#include "artwork/calibration_pictures.h"
#include "artwork/common_pictures.h"
#include "artwork/drawing.h"

int main(int argc, char** argv) {
    return DrawArtwork(argc, argv,
                       {ScreenSkins, HelpPages, FullScreenPictures, JackpotPictures, PanelPictures,
                        PresetPictures, Miniatures, NumberPictures, StatisticsPictures, ChipPictures,
                        CommonPictures, ConsoleFont, [] { return CalibrationPictures(CALIBRATION_1280); }});
}
