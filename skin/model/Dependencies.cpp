#include "skin/model/Dependencies.h"

#include <set>
#include <utility>
#include <vector>

namespace Brisk::AppEngine {

class CDependencies::CDependency : public virtual Core::IDisconnect {
public:
    CDependency(CNode takerNode, CNode sourceNode, unsigned kindFlags)
        : taker(std::move(takerNode)), source(std::move(sourceNode)), kinds(kindFlags) {}
    CDependency(const CDependency&) = delete;
    CDependency& operator=(const CDependency&) = delete;
    ~CDependency() override { CDependency::Disconnect(); }

    void Join(CEntries& entries) {
        entries_ = &entries;
        position_ = entries.emplace(taker, this);
    }
    void Disconnect() override {
        if (entries_) std::exchange(entries_, nullptr)->erase(position_);
    }

    const CNode taker;
    const CNode source;
    const unsigned kinds;

private:
    CEntries* entries_ = nullptr;
    CEntries::iterator position_;
};

Core::IDisconnect* CDependencies::Add(const CNode& taker, const CNode& source, unsigned kinds) {
    auto* const added = new CDependency(taker, source, kinds);
    added->Join(entries_);
    return added;
}

void CDependencies::ForEach(const std::function<void(const CNode&, const CNode&, unsigned)>& function) const {
    for (const auto& [taker, dependency] : entries_)
        function(taker, dependency->source, dependency->kinds);
}

std::string CDependencies::FindRing(const CNode& taker, const CNode& source, unsigned kinds) const {
    const CDependency closing(taker, source, kinds);
    const std::string ring = FindRing(closing, Value);
    return ring.empty() ? FindRing(closing, Copy) : ring;
}

// Goes from the taker to what it depends on, and on from there, until it meets the taker again.
std::string CDependencies::FindRing(const CDependency& closing, unsigned kind) const {
    struct SStep {
        const CDependency* dependency;
        size_t previous;
        // Copies alone go round without growing.
        bool isHarmful;
    };
    const auto isHarmful = [kind](const CDependency& dependency) {
        return kind == Value || (dependency.kinds & Part) == Part;
    };
    // Whether a link would take back from an object what it wrote there itself.
    const auto isOwnResult = [](const CDependency& taken, const CNode& writer) {
        return taken.taker.link && writer == taken.taker;
    };
    if (!(closing.kinds & kind)) return {};
    std::vector<SStep> steps{{&closing, 0, isHarmful(closing)}};
    std::set<std::pair<const CDependency*, bool>> known;
    for (size_t i = 0; i < steps.size(); ++i) {
        const SStep step = steps[i];
        const CNode& reached = step.dependency->source;
        if (reached == closing.taker) {
            if (!step.isHarmful || isOwnResult(*step.dependency, closing.source)) continue;
            std::string ring;
            for (size_t at = i;; at = steps[at].previous) {
                const std::string& id = steps[at].dependency->source.id;
                if (!id.empty()) ring = id + (ring.empty() ? "" : ", ") + ring;
                if (at == 0) break;
            }
            return closing.taker.link ? ring + ", " + closing.source.id : closing.taker.id + ", " + ring;
        }
        const auto [begin, end] = entries_.equal_range(reached);
        for (auto entry = begin; entry != end; ++entry) {
            const CDependency& next = *entry->second;
            if (!(next.kinds & kind) || isOwnResult(*step.dependency, next.source)) continue;
            const bool nextIsHarmful = step.isHarmful || isHarmful(next);
            if (known.emplace(&next, nextIsHarmful).second) steps.push_back({&next, i, nextIsHarmful});
        }
    }
    return {};
}

} // namespace Brisk::AppEngine
