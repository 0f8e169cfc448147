/*
 * Keeps a graph of takers and sources and refuses a dependency that would close a ring. Add first
 * enters the dependency, then lets Lift raise the taker and whatever takes from it until the
 * levels fit again. If the rise reaches the source, the levels are restored, the ids of the ring
 * are collected and the dependency is removed.
 */
#include "skin/model/Dependencies.h"

#include <utility>
#include <vector>

namespace Brisk::AppEngine {

class CDependencies::CDependency : public virtual Core::IDisconnect {
public:
    // The taker is looked up first: two new objects get levels -16 and -32, so the source already
    // lies below and nothing has to rise.
    CDependency(CDependencies& all, const CNode& takerNode, const CNode& sourceNode, unsigned kindFlags)
        : taker(all.GetObject(takerNode)),
          source(all.GetObject(sourceNode)),
          kinds(kindFlags),
          objects_(&all.objects_),
          place_(source->second.takers.insert(source->second.takers.end(), this)) {
        ++taker->second.uses;
        ++source->second.uses;
    }
    CDependency(const CDependency&) = delete;
    CDependency& operator=(const CDependency&) = delete;
    ~CDependency() override { CDependency::Disconnect(); }

    void Disconnect() override {
        // Null once disconnected, so that the destructor does not undo the same dependency again.
        if (!objects_) return;
        source->second.takers.erase(place_);
        // An object that takes from itself has two uses and is erased only on the second turn.
        for (const CObjects::iterator end : {taker, source})
            if (--end->second.uses == 0) objects_->erase(end);
        objects_ = nullptr;
    }

    // A link of kind Both reads Given but writes Shown, so its own result does not come back to
    // it.
    EView GetReadView() const { return kinds & Both && !source->first.link ? Given : Shown; }
    EView GetWrittenView() const { return kinds & Both || taker->first.link ? Shown : Given; }
    // How far the taker is above the source at least.
    int GetStep(EKind kind) const { return kind == Value || (kinds & Part) == Part; }

    const CObjects::iterator taker;
    const CObjects::iterator source;
    const unsigned kinds;

private:
    CObjects* objects_;
    const std::list<const CDependency*>::iterator place_;
};

CDependencies::CObjects::iterator CDependencies::GetObject(const CNode& node) {
    // With room for what comes between.
    return objects_.try_emplace(node, lowestLevel_ -= 16).first;
}

std::unique_ptr<Core::IDisconnect> CDependencies::Add(const CNode& taker, const CNode& source, unsigned kinds,
                                                      std::string& ring) {
    auto added = std::make_unique<CDependency>(*this, taker, source, kinds);
    ring = Lift(*added, Value);
    // Levels raised for Value may stay when Copy fails, since they still fit the remaining
    // dependencies.
    if (ring.empty()) ring = Lift(*added, Copy);
    if (!ring.empty()) return nullptr;
    return added;
}

void CDependencies::ForEach(const std::function<void(const CNode&, const CNode&, unsigned)>& function) const {
    for (const auto& [source, object] : objects_)
        for (const CDependency* const dependency : object.takers)
            function(dependency->taker->first, source, dependency->kinds);
}

std::string CDependencies::Lift(const CDependency& added, EKind kind) {
    if (!(added.kinds & kind)) return {};
    struct CStep {
        CObjects::iterator object;
        EView view;
        int64_t oldLevel;
        size_t previous;
    };
    // Serves as the queue of the walk, as the way back for the ring and as the record for undoing
    // it.
    std::vector<CStep> steps;
    const auto lift = [&](CObjects::iterator object, EView view, int64_t level, size_t previous) {
        int64_t& current = object->second.GetLevel(kind, view);
        // Equal levels suffice, so a ring of plain copies, whose step is 0, comes to rest here.
        if (current >= level) return;
        steps.push_back({object, view, std::exchange(current, level), previous});
    };
    const auto liftTaker = [&](const CDependency& dependency, size_t previous) {
        const int64_t level = dependency.source->second.GetLevel(kind, dependency.GetReadView());
        lift(dependency.taker, dependency.GetWrittenView(), level + dependency.GetStep(kind), previous);
    };

    liftTaker(added, 0);
    size_t i = 0;
    for (; i < steps.size(); ++i) {
        // Copied, because the calls below may add steps and move the vector's contents.
        const auto [object, view, oldLevel, previous] = steps[i];
        if (object == added.source && view == added.GetReadView()) break;
        if (view == Given) lift(object, Shown, object->second.GetLevel(kind, Given), i);
        for (const CDependency* const dependency : object->second.takers)
            if (dependency->kinds & kind && dependency->GetReadView() == view) liftTaker(*dependency, i);
    }
    if (i == steps.size()) return {};

    // With "a" taking from "b", adding "b" from "a" lifts b, then a, and gives "b, a, b": each
    // takes from the next.
    std::string ring = added.taker->first.id;
    const auto append = [&](const std::string& id) {
        if (!id.empty()) ring += (ring.empty() ? "" : ", ") + id;
    };
    for (; i > 0; i = steps[i].previous)
        if (steps[i].object != steps[steps[i].previous].object) append(steps[i].object->first.id);
    append(added.taker->first.link ? added.source->first.id : added.taker->first.id);
    // Newest first, so that a level raised twice ends at its oldest value.
    for (; !steps.empty(); steps.pop_back())
        steps.back().object->second.GetLevel(kind, steps.back().view) = steps.back().oldLevel;
    return ring;
}

} // namespace Brisk::AppEngine
