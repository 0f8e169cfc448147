namespace __gnu_cxx {
void __freeres();
}

// The C++ library keeps memory for exceptions. A module that brings its own copy frees it last of all, as
// hosts load and unload modules many times.
__attribute__((destructor(101))) static void FreeCppLibrary() { __gnu_cxx::__freeres(); }
