add_library(msgpackc-cxx INTERFACE IMPORTED)
