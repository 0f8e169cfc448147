#pragma once

#include "core/Connect.h"

#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <memory>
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
    };

    CDependencies() = default;
    CDependencies(const CDependencies&) = delete;
    CDependencies& operator=(const CDependencies&) = delete;

    // Notes a dependency until the result is disconnected or destroyed. Null when it would close a ring,
    // whose ids the text then tells: "a, b, a".
    std::unique_ptr<Core::IDisconnect> Add(const CNode& taker, const CNode& source, unsigned kinds,
                                           std::string& ring);
    // With the arguments of Add.
    void ForEach(const std::function<void(const CNode&, const CNode&, unsigned)>& function) const;

private:
    class CDependency;
    // What links find in an object that they both read and write, and what all others find there.
    enum EView { Given, Shown };

    // Each object has levels. None is below those that it takes from, and it is above them when it computes
    // its value or makes it larger: a ring that never settles has no such order. New objects begin below all
    // others, so that most dependencies fit in as they are. Else the taker rises, and with it what takes from
    // it.
    struct CObject {
        explicit CObject(int64_t level) : levels{{level, level}, {level, level}} {}
        int64_t& GetLevel(EKind kind, EView view) { return levels[kind == Value][view]; }

        int64_t levels[2][2];
        std::list<const CDependency*> takers;
        // Dependencies that it is an end of.
        int uses = 0;
    };
    using CObjects = std::map<CNode, CObject>;

    // Finds the taker of a new dependency its level. Where that comes round to the source, it returns the
    // ring and leaves all levels as they were.
    static std::string Lift(const CDependency& added, EKind kind);
    CObjects::iterator GetObject(const CNode& node);

    CObjects objects_;
    int64_t lowestLevel_ = 0;
};

} // namespace Brisk::AppEngine
