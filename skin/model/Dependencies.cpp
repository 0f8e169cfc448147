#include "skin/model/Dependencies.h"

#include <set>
#include <tuple>
#include <utility>
#include <vector>

namespace Brisk::AppEngine {

class CDependencies::CDependency : public virtual Core::IDisconnect {
public:
    CDependency(CNode takerNode, CNode sourceNode, unsigned kindFlags,
                const Core::IConstEnable* enabled = nullptr)
        : taker(std::move(takerNode)), source(std::move(sourceNode)), kinds(kindFlags), enabled_(enabled) {}
    CDependency(const CDependency&) = delete;
    CDependency& operator=(const CDependency&) = delete;
    ~CDependency() override { CDependency::Disconnect(); }

    void Join(CDependencies& all) {
        all_ = &all;
        takerEntry_ = all.byTaker_.emplace(taker, this);
        sourceEntry_ = all.bySource_.emplace(source, this);
    }
    void Disconnect() override {
        if (!all_) return;
        all_->byTaker_.erase(takerEntry_);
        std::exchange(all_, nullptr)->bySource_.erase(sourceEntry_);
    }

    bool Has(unsigned kind) const { return kinds & kind && (!enabled_ || enabled_->IsEnabled()); }

    const CNode taker;
    const CNode source;
    const unsigned kinds;

private:
    const Core::IConstEnable* const enabled_;
    CDependencies* all_ = nullptr;
    CEntries::iterator takerEntry_;
    CEntries::iterator sourceEntry_;
};

// Walks along the dependencies of one kind, from a new one on, until it comes round to that again.
class CDependencies::CSearch {
public:
    enum class EState { Running, NoRing, Ring };

    // `ahead` is the end of a dependency that lies ahead, and the entries are sorted by the other one.
    CSearch(const CDependency& closing, unsigned kind, const CEntries& entries,
            const CNode CDependency::*ahead, const CNode CDependency::*behind)
        : closing_(closing), kind_(kind), entries_(entries), ahead_(ahead), behind_(behind) {
        AddStep(closing, false);
    }

    // Looks at one more dependency.
    EState Continue() {
        if (next_ != end_) {
            const CDependency& next = *next_++->second;
            if (next.Has(kind_) && MayFollow(next)) AddStep(next, steps_[current_].isHarmful);
            return EState::Running;
        }
        if (++current_ == steps_.size()) return EState::NoRing;
        const SStep& step = steps_[current_];
        const CNode& reached = step.dependency->*ahead_;
        if (reached == closing_.*behind_)
            return step.isHarmful && MayFollow(closing_) ? EState::Ring : EState::Running;
        std::tie(next_, end_) = entries_.equal_range(reached);
        // Each object once for each way to it that makes a difference.
        if (next_ != end_ && !known_.emplace(&*next_, step.isHarmful, IsBoth(*step.dependency)).second)
            next_ = end_;
        return EState::Running;
    }

    // Those ahead, from the new dependency to the last.
    std::vector<const CNode*> GetRing() const {
        std::vector<const CNode*> ring;
        for (size_t at = current_;; at = steps_[at].previous) {
            ring.insert(ring.begin(), &(steps_[at].dependency->*ahead_));
            if (at == 0) return ring;
        }
    }

private:
    struct SStep {
        const CDependency* dependency;
        size_t previous;
        // Copies alone go round without growing.
        bool isHarmful;
    };

    void AddStep(const CDependency& dependency, bool isHarmful) {
        isHarmful = isHarmful || kind_ == Value || (dependency.kinds & Part) == Part;
        steps_.push_back({&dependency, current_, isHarmful});
    }
    bool IsBoth(const CDependency& dependency) const {
        return dependency.kinds & Both && !(dependency.*ahead_).link;
    }
    bool MayFollow(const CDependency& next) const {
        return !(next.kinds & Both && IsBoth(*steps_[current_].dependency));
    }

    const CDependency& closing_;
    const unsigned kind_;
    const CEntries& entries_;
    const CNode CDependency::*const ahead_;
    const CNode CDependency::*const behind_;
    std::vector<SStep> steps_;
    // The step whose followers are being looked at, and those that are left.
    size_t current_ = static_cast<size_t>(-1);
    CEntries::const_iterator next_{};
    CEntries::const_iterator end_{};
    std::set<std::tuple<const void*, bool, bool>> known_;
};

Core::IDisconnect* CDependencies::Add(const CNode& taker, const CNode& source, unsigned kinds,
                                      const Core::IConstEnable* enabled) {
    auto* const added = new CDependency(taker, source, kinds, enabled);
    added->Join(*this);
    return added;
}

void CDependencies::ForEach(const std::function<void(const CNode&, const CNode&, unsigned)>& function) const {
    for (const auto& [taker, dependency] : byTaker_)
        function(taker, dependency->source, dependency->kinds);
}

std::string CDependencies::FindRing(const CNode& taker, const CNode& source, unsigned kinds) const {
    const CDependency closing(taker, source, kinds);
    const std::string ring = FindRing(closing, Value);
    return ring.empty() ? FindRing(closing, Copy) : ring;
}

std::string CDependencies::FindRing(const CDependency& closing, unsigned kind) const {
    if (!closing.Has(kind)) return {};
    CSearch toSources(closing, kind, byTaker_, &CDependency::source, &CDependency::taker);
    CSearch toTakers(closing, kind, bySource_, &CDependency::taker, &CDependency::source);
    // Either finds the ring or that there is none. What thousands of others follow is often new itself to
    // what it follows, so that one of the two is over at once.
    using EState = CSearch::EState;
    EState state = EState::Running;
    for (EState other = EState::Running; state == EState::Running; state = toSources.Continue())
        if (other == EState::Running && (other = toTakers.Continue()) == EState::NoRing) return {};
    if (state == EState::NoRing) return {};

    std::string ring = closing.taker.id;
    for (const CNode* const node : toSources.GetRing())
        if (!node->id.empty()) ring += (ring.empty() ? "" : ", ") + node->id;
    return closing.taker.link ? ring + ", " + closing.source.id : ring;
}

} // namespace Brisk::AppEngine
