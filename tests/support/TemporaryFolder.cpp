/*
 * Creates the folder of a test, or takes a shared one, and reads and writes whole files.
 */
#include "tests/support/TemporaryFolder.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace {

std::string MakeFolder(const std::string& name) {
    std::string path = (std::filesystem::temp_directory_path() / (name + "-XXXXXX")).string();
    // mkdtemp writes the name it found over the six X in `path`, and so needs the changeable
    // data().
    if (!mkdtemp(path.data())) throw std::runtime_error("no temporary folder " + path);
    return path;
}

} // namespace

TemporaryFolder::TemporaryFolder(const std::string& name, const char* shared)
    : path(shared ? shared : MakeFolder(name)), isOwner_(!shared) {}

std::string TemporaryFolder::Read(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

void TemporaryFolder::Write(const std::filesystem::path& file, const std::string& text) {
    std::filesystem::create_directories(file.parent_path());
    // The temporary stream closes the file at the end of the statement.
    std::ofstream(file, std::ios::binary) << text;
}
