add_library(Eigen3::Eigen INTERFACE IMPORTED)
target_include_directories(Eigen3::Eigen INTERFACE ${QUELL_WINDOWS_LIBRARIES}/include/eigen3)
