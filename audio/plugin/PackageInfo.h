/*
 * Holds the three names of a package behind a read-only interface, with an implementation that can
 * take them over from any other implementation.
 */
#pragma once

#include "core/CharString.h"

namespace Brisk::Audio::Plugin {

// The names under which a plug-in package keeps its files.
class IPackageInfo {
public:
    virtual ~IPackageInfo() = default;
    virtual const char* GetManufacturer() const = 0;
    virtual const char* GetProductName() const = 0;
    // A further folder below the product's; "" for none.
    virtual const char* GetPackageText() const = 0;
};

class CPackageInfo : public virtual IPackageInfo {
public:
    // Also the default constructor: names that are not given are empty.
    explicit CPackageInfo(const char* manufacturer = "", const char* productName = "",
                          const char* packageText = "")
        : manufacturer_(manufacturer), productName_(productName), packageText_(packageText) {}
    CPackageInfo(const CPackageInfo&) = default;
    CPackageInfo& operator=(const CPackageInfo&) = default;
    CPackageInfo& operator=(const IPackageInfo& other) {
        // The temporary is a CPackageInfo, so this calls the defaulted assignment above and not
        // itself. It is complete before any member of this object changes.
        return *this = CPackageInfo(other.GetManufacturer(), other.GetProductName(), other.GetPackageText());
    }

    // The pointer comes from the member string, so fetch it again after an assignment.
    const char* GetManufacturer() const override { return manufacturer_.GetString(); }
    const char* GetProductName() const override { return productName_.GetString(); }
    const char* GetPackageText() const override { return packageText_.GetString(); }

private:
    Core::CCharString manufacturer_;
    Core::CCharString productName_;
    Core::CCharString packageText_;
};

} // namespace Brisk::Audio::Plugin
