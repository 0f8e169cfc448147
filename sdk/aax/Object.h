#pragma once

#include "sdk/aax/Interface.h"

#include <atomic>

// What holds the module in memory: the objects that the host has of it, and its startups.
inline std::atomic<int32_t> ACF_uses{0};

// An object that the host ends.
template <class Interface>
class ACF_TObject : public Interface {
public:
    ACF_TObject() { ++ACF_uses; }
    ACF_TObject(const ACF_TObject&) = delete;
    ACF_TObject& operator=(const ACF_TObject&) = delete;
    virtual ~ACF_TObject() { --ACF_uses; }

    void Release() override { delete this; }
};
