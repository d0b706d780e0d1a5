#pragma once

#include <initializer_list>

#include "artwork/picture.h"

// The main function of a program that is called as PROGRAM OUTDIR: draws the pictures of all subjects below
// OUTDIR/OEM_SKIN2 and puts the fonts beside them.
int DrawArtwork(int argc, char** argv, std::initializer_list<Pictures (*)()> subjects);
