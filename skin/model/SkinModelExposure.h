#pragma once

#include "core/containers/StringMap.h"

#include <boost/unordered_set.hpp>

#include <cstdint>
#include <set>
#include <vector>

namespace Brisk::AppEngine {

// Which names of an object a skin refers to. Only these are built: an object has many that nobody uses.
enum EExposure : uint32_t {
    ExposeObject = 0x1,  // the id itself
    ExposeInfo = 0x2,    // .info; curves .x_info, .y_info; surfaces also .z_info
    ExposeDefault = 0x4, // .default, and so on; parameters only
    ExposeMin = 0x8,
    ExposeMax = 0x10,
    ExposeUnit = 0x20,
    ExposeCapturing = 0x40,
    ExposeName = 0x80,
    ExposeValueChanged = 0x100, // .value_changed; every object with a value
};

// For callers without an exposure to ask.
constexpr uint32_t DefaultExposure = ExposeObject | ExposeInfo | ExposeDefault;

// The names that a skin refers to. The pre-parse collects them; whoever adds an object to the model asks for
// its flags first, and does not even make it when they are 0. On the thread of the skin.
class ISkinModelExposure {
public:
    virtual ~ISkinModelExposure() = default;
    // An id, or a pattern in which '*' stands for any text. Null and "" are ignored.
    virtual void AddExposed(const char* text) = 0;
    virtual void Clear() = 0;
    // EExposure flags, by kind of object.
    virtual uint32_t GetParamFlags(const char* id) const = 0;
    virtual uint32_t GetStringFlags(const char* id) const = 0;
    // Actions, collections and events.
    virtual uint32_t GetObjectFlags(const char* id) const = 0;
    virtual uint32_t GetCurveFlags(const char* id) const = 0;
    virtual uint32_t GetSurfaceFlags(const char* id) const = 0;
    virtual uint32_t GetCustomPropertyFlags(const char* id) const = 0;
    virtual bool IsExposed(const char* id) const = 0;
};

class CSkinModelExposure : public virtual ISkinModelExposure {
public:
    void AddExposed(const char* text) override;
    void Clear() override { *this = {}; }
    uint32_t GetParamFlags(const char* id) const override;
    uint32_t GetStringFlags(const char* id) const override;
    uint32_t GetObjectFlags(const char* id) const override;
    uint32_t GetCurveFlags(const char* id) const override;
    uint32_t GetSurfaceFlags(const char* id) const override;
    uint32_t GetCustomPropertyFlags(const char* id) const override { return GetStringFlags(id); }
    bool IsExposed(const char* id) const override;

private:
    boost::unordered_set<Containers::CHashedText, Containers::CKeyHash, Containers::CKeyEquals> ids_;
    // By the text behind the last '*', so that a look-up meets few patterns: collections bring one for every
    // name in them.
    Containers::TStringMap<std::set<Core::CCharString>> patterns_;
    std::set<int> tailLengths_;
};

} // namespace Brisk::AppEngine
