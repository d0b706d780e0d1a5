// draw-artwork-1024 OUTDIR: the pictures and fonts of the station of 1024 x 768.

#include "artwork/calibration_pictures.h"
#include "artwork/common_pictures.h"
#include "artwork/drawing.h"
#include "artwork/statistics_pictures.h"
#include "variants/station-1024/artwork/subjects.h"
#include "variants/station-1024/calibration_places.h"

int main(int argc, char** argv) {
    return DrawArtwork(
        argc, argv,
        {screen1024::ScreenSkins, screen1024::ChipPictures, screen1024::NumberPictures,
         screen1024::LampPictures, screen1024::JackpotPictures, screen1024::PanelPictures,
         screen1024::FullScreenPictures, screen1024::HelpPages, StatisticsTiles, CommonPictures, ConsoleFont,
         [] { return CalibrationPictures(screen1024::CALIBRATION); }});
}
