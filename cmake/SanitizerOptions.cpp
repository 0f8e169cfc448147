// AddressSanitizer reads these when a program starts.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    // Its guess where the C library keeps the thread-local data of loaded modules is wrong for some addresses, and
    // the search for leaks then crashes.
    return "intercept_tls_get_addr=0";
}
