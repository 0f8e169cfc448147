#pragma once

#include <atomic>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <string>

// A name of its own in the temporary folder; the file goes with the object.
struct TemporaryFile {
    TemporaryFile()
        : path((std::filesystem::temp_directory_path() / ("codec_" + std::to_string(std::random_device()())))
                   .string()) {}
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    ~TemporaryFile() { std::filesystem::remove(path); }

    std::string content() const {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    const std::string path;
};
