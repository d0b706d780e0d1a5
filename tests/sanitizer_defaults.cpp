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
           "leak:libSDL\n";
}

// The engine takes its own locks in any order.
const char* __tsan_default_suppressions() {
    return "deadlock:libEngine12\n";
}
}
