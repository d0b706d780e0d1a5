#pragma once

// On a picture that hangs upside down the display's own pointer touches what lies under it: its places are
// turned while `isPictureTurned` is true. Touch drivers are calibrated on that picture, and their touches
// stay as they are. For the start, before any device reports: SDL drops the events that wait.
void TurnPointerWith(const bool& isPictureTurned);
