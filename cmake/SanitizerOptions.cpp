// AddressSanitizer reads these when a program starts.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    // Its guess where the C library keeps the thread-local data of loaded modules is wrong for some addresses, and
    // the search for leaks then crashes.
    return "intercept_tls_get_addr=0";
}

// The object runtime of the interface library never frees what it sets up when it is loaded, nor does fontconfig
// all that it reads from its settings.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:objc_malloc\nleak:libfontconfig\n";
}
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_options() {
    return "print_suppressions=0";
}
