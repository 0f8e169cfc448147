#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <regex>
#include <string>

namespace Brisk::System {

// The texts in the Info.plist of a macOS bundle, by key. Empty for anything else.
inline std::map<std::string, std::string> ReadBundleInfo(const std::filesystem::path& bundle) {
    std::ifstream file(bundle / "Contents/Info.plist");
    const std::string info((std::istreambuf_iterator<char>(file)), {});
    static const std::regex entry("<key>([^<]*)</key>\\s*<string>([^<]*)</string>");
    std::map<std::string, std::string> texts;
    for (std::sregex_iterator i(info.begin(), info.end(), entry), end; i != end; ++i)
        texts.emplace((*i)[1], (*i)[2]);
    return texts;
}

// The name of its library.
inline std::string GetBundleExecutable(const std::filesystem::path& bundle) {
    const auto info = ReadBundleInfo(bundle);
    const auto found = info.find("CFBundleExecutable");
    return found == info.end() ? bundle.stem().string() : found->second;
}

} // namespace Brisk::System
