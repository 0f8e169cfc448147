#pragma once

#include "core/containers/NamedAttributes.h"

#include <map>
#include <string>

namespace Brisk::AppEngine {

// The attributes of an element, which see how they are read. What is no keyword often stands for the usual
// value, so only what is clearly a slip counts as one.
class CCheckedAttributes : public Containers::CNamedAttributes {
public:
    using CNamedAttributes::CNamedAttributes;

    const char* GetValue(const char* name) const override;
    void OnRead(const char* name, const char* keyword, bool fits) const override;
    // The attribute that a value came from, perhaps as a part of it. For null, the one that was last asked
    // for in vain. Empty when there is none.
    std::string FindName(const char* value) const;
    // Calls function(name, value) for each value that nobody understood: neither number nor colour, neither
    // "true" nor "false" where there is nothing else, or a keyword with a letter wrong.
    template <class Function>
    void ForEachSlip(Function function) const {
        for (const auto& [name, reading] : readings_)
            if (!reading.fits && (reading.isNearMiss || reading.isSwitch))
                function(name.c_str(), GetValue(name.c_str()));
    }

private:
    struct SReading {
        bool fits = false;
        bool isNearMiss = false;
        // Nothing but "true" and "false" was asked for.
        bool isSwitch = true;
    };

    mutable std::string lastMissing_;
    mutable std::map<std::string, SReading> readings_;
};

} // namespace Brisk::AppEngine
