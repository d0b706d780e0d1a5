#pragma once

namespace brix2 {

// Hang-up, interrupt and quit end the main loop, termination ends the process at once. A crash writes one
// line with the calls that led to it and then takes its usual course.
void QuitSignalHandler(int signal);
void InstallQuitSignalHandler();

// For a program's own hook: the line and the calls of a signal reach the log, without a lock and only once.
void ReportSignal(int signal);

// The signal that asked the main loop to end, once; 0 when none did.
int TakeQuitSignal();

}  // namespace brix2
