#pragma once

#include "datamodel/ProductInfo.h"

#include <string>

namespace Brisk::Audio::Plugin {

// Of the maker of the framework.
extern const char* const MakerWebsite;

// What a skin tells about itself.
struct SkinDescription {
    std::string name;
    std::string author;
    std::string comment;
    std::string engineVersion;
};

// What "About" tells when there is no skin file for it. The product may be null.
std::string GetProductName(const DataModel::Objects::IConstProductInfo* product);
std::string GetAboutText(const DataModel::Objects::IConstProductInfo* product, const SkinDescription& skin);

} // namespace Brisk::Audio::Plugin
