#pragma once

// Starts a display of its own for this process, once, and ends it with the process.
void UseTrialDisplay();
