// The sanitizers read these when a program starts.
#define VISIBLE extern "C" __attribute__((visibility("default")))

VISIBLE const char* __asan_default_options() {
    // Its guess where the C library keeps the thread-local data of loaded modules is wrong for some addresses, and
    // the search for leaks then crashes.
    return "intercept_tls_get_addr=0";
}

VISIBLE const char* __tsan_default_suppressions() {
    // They take their own locks in any order while they start.
    return "deadlock:libgnustep-base.so\n"
           "deadlock:libobjc.so\n";
}

VISIBLE const char* __lsan_default_options() { return "print_suppressions=0"; }

VISIBLE const char* __lsan_default_suppressions() {
    // What the object runtime keeps about its classes, and OpenGL in software for its feedback mode; and fontconfig
    // keeps distances instead of addresses.
    return "leak:objc_malloc\n"
           "leak:swrast_dri.so\n"
           "leak:libfontconfig.so\n";
}
