/*
 * Checks that a bundle, which is a folder, loads through the executable named in its Info.plist,
 * with a library of the system standing in as that executable.
 */
#include "core/system/DynamicLibrary.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

#include <cmath>

namespace Brisk::System {
namespace {

TEST(DynamicLibrary, LoadsABundle) {
    Dl_info library;
    // Finds the file of a library that is certainly loadable: the one that provides cos.
    ASSERT_NE(dladdr(dlsym(RTLD_DEFAULT, "cos"), &library), 0);
    const TemporaryFolder folder;
    const std::filesystem::path bundle = folder.path / "Effect.vst", contents = bundle / "Contents";
    EXPECT_EQ(LoadDynamicLibrary(bundle.c_str()), nullptr);
    std::filesystem::create_directories(contents / "MacOS");
    EXPECT_EQ(LoadDynamicLibrary(bundle.c_str()), nullptr);
    // The name differs from that of the bundle, so it can only come from Info.plist.
    std::filesystem::create_symlink(std::filesystem::canonical(library.dli_fname),
                                    contents / "MacOS/Other name");
    TemporaryFolder::Write(contents / "Info.plist",
                           "<key>CFBundleExecutable</key>\n\t<string>Other name</string>");
    void* const loaded = LoadDynamicLibrary(bundle.c_str());
    EXPECT_NE(GetDynamicLibrarySymbol(loaded, "cos"), nullptr);
    FreeDynamicLibrary(loaded);
}

} // namespace
} // namespace Brisk::System
