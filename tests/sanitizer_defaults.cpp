// The embedded database engine keeps thread data that the leak check can't walk, and the libraries below keep
// a little memory for their whole life.
extern "C" {
const char* __lsan_default_options() {
    return "use_tls=0:print_suppressions=0";
}
const char* __lsan_default_suppressions() {
    return "leak:libfbclient\n"
           "leak:libEngine12\n"
           "leak:libicu\n"
           "leak:libglib\n"
           "leak:ld-linux\n"  // what it keeps of libraries that are opened at run time
           "leak:libX11\n"
           "leak:libfontconfig\n"
           "leak:libSDL\n"
           // libfbclient scans the list of mounts as it opens a database file, in a buffer that all threads
           // share. When two do so at once, the scanner may leave its spare buffer behind.
           "leak:_IO_default_pbackfail\n";
}

// Freed memory is watched until so much more was freed. With the usual 256 MB a few tables fill a machine.
const char* __asan_default_options() {
    return "quarantine_size_mb=32";
}

// The engine takes its locks in any order, and more at once than the search for deadlocks has room for.
const char* __tsan_default_options() {
    return "detect_deadlocks=0";
}
// It guards its pages with latches of its own, which the sanitizer can't see.
const char* __tsan_default_suppressions() {
    return "race:libEngine12.so\n";
}
}
