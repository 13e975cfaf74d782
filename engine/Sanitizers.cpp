// What the tests' leak check must know of the libraries. Our own code is held to it without exception.
#if __has_feature(address_sanitizer)

extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n"
           "leak:libpango\n"
           "leak:swrast_dri\n"
           "leak:libEGL_mesa\n"
           "leak:libpqxx\n";
}

extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }

// A library that was unloaded has no name to go by, and what it still holds looks lost.
extern "C" int dlclose(void*) { return 0; }

#endif
