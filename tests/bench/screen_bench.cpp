#include "tests/bench/screen_frames.h"

int main(int argc, char** argv) {
    TScreenFrames<TLargeLayout>::Run(argc, argv, {640, 535});
}
