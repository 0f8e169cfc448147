#include "plugin-gui/AboutText.h"

#include "audio/plugin/AudioPluginFilePaths.h"

namespace Brisk::Audio::Plugin {

const char* const MakerWebsite = "https://ploveraudio.example";

std::string GetProductName(const DataModel::Objects::IConstProductInfo* product) {
    const char* const name = product ? product->GetName() : nullptr;
    return name ? name : "This Plug-in";
}

std::string GetAboutText(const DataModel::Objects::IConstProductInfo* product, const SkinDescription& skin) {
    std::string text = GetProductName(product);
    // A null value adds nothing but its label, as std::string must not be given a null pointer.
    const auto add = [&](const char* label, const char* value) {
        text.append(label).append(value ? value : "");
    };
    const auto addIfThere = [&](const char* label, const std::string& value) {
        if (!value.empty()) add(label, value.c_str());
    };
    // Name "Echo" and version "1.2" give "Echo (v1.2)".
    if (product) {
        add(" (v", product->GetVersion());
        text += ")";
    }
    text.append("\nby ").append(DefaultCompany).append(" (").append(MakerWebsite).append(")\n");
    addIfThere("\nSkin: ", skin.name);
    addIfThere("\nSkin design: ", skin.author);
    addIfThere("\nSkin comment: ", skin.comment);
    add("\nSkinning engine version: ", skin.engineVersion.c_str());
    if (product) add("\n\nCopyright ", product->GetCopyright());
    return text;
}

} // namespace Brisk::Audio::Plugin
