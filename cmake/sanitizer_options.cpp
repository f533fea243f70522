/// What the sanitizers do in every program that is built with them, however it is started.
extern "C" const char* __asan_default_options() {
    // Up to version 16 their search for leaks can take a thread's own storage for a block with an older kind
    // of header, and read an address that is none. Leaks are found without that, too.
    return "intercept_tls_get_addr=0";
}
