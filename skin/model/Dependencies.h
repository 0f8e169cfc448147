#pragma once

#include "core/Connect.h"
#include "core/Enable.h"

#include <functional>
#include <map>
#include <string>
#include <tuple>

namespace Brisk::AppEngine {

// Which objects of a skin take their values from which others, to find those that end up taking them from
// themselves. Links in a ring settle, since no listener is entered twice; these never do:
//
// - values that are computed from each other, such as those of formulas
// - functions and texts that go round and become part of a larger one on their way
//
// On the thread of the skin.
class CDependencies {
public:
    // What one takes from the other.
    enum EKind : unsigned {
        // Its value is computed from the other's.
        Value = 1,
        // It gets a copy of the other's function or text.
        Copy = 2,
        // The copy becomes part of a larger one.
        Part = 4 | Copy,
        // Between a link and an object that it both reads and writes. Such links never take the results of
        // each other, or their own, from the object.
        Both = 8,
    };
    // An object by its id, or a link between many.
    struct CNode {
        std::string id;
        const void* link = nullptr;
        bool operator<(const CNode& other) const {
            return std::tie(link, id) < std::tie(other.link, other.id);
        }
        bool operator==(const CNode& other) const { return link == other.link && id == other.id; }
    };

    CDependencies() = default;
    CDependencies(const CDependencies&) = delete;
    CDependencies& operator=(const CDependencies&) = delete;

    // The ids of the ring that a new dependency would close, "a, b, a"; empty when there is none.
    std::string FindRing(const CNode& taker, const CNode& source, unsigned kinds) const;
    // Notes a dependency. The result, which is the caller's, ends it with its Disconnect or its own end. With
    // a switch, which outlives it, the dependency only counts while that is on.
    Core::IDisconnect* Add(const CNode& taker, const CNode& source, unsigned kinds,
                           const Core::IConstEnable* enabled = nullptr);
    // With the arguments of Add.
    void ForEach(const std::function<void(const CNode&, const CNode&, unsigned)>& function) const;

private:
    class CDependency;
    class CSearch;
    using CEntries = std::multimap<CNode, const CDependency*>;

    std::string FindRing(const CDependency& closing, unsigned kind) const;

    CEntries byTaker_;
    CEntries bySource_;
};

} // namespace Brisk::AppEngine
