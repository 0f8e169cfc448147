#pragma once

#include "core/runtime/ObjectFactory.h"

#include <boost/config.hpp>

// What the test and the module that it loads have in common.
class IGreeter {
public:
    static constexpr const char* InterfaceId = "{0D7C9F4E-3B0A-4c31-9E55-6C2E1B7A8F10}";
    virtual ~IGreeter() = default;
    virtual const char* Greet() const = 0;
};

constexpr const char* GreeterClassId = "{B5E1A2D4-7F36-4d0c-8A19-2F4C6E8D0B31}";

// The modules keep their symbols to themselves, so each has a registry of its own. A module hands its
// factories over through an entry point.
using RegisterFactory = bool(const char* classId, const char* interfaceId,
                             Brisk::Runtime::IObjectFactory* factory);

extern "C" {
BOOST_SYMBOL_EXPORT bool ShareClasses(RegisterFactory* host);
BOOST_SYMBOL_EXPORT const char* GetModulePath();
}
