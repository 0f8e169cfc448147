/*
 * Stress-tests links by applying thousands of random steps to a set of objects and looking for
 * gestures that are cut off or never end. Run calls Step repeatedly, and each step connects,
 * replaces, changes or sets something, while listeners on the parameters may change a link in the
 * middle of its work. After the steps, Settle lets the links catch up and checks each object. All
 * choices come from one seeded generator, so a failing seed can be run again.
 */
#include "datamodel/CaptureValues.h"
#include "datamodel/links/CaptureParamConnection.h"
#include "datamodel/links/CaptureParamLink.h"
#include "datamodel/links/MultipleCaptureLinks.h"
#include "math/FunctionsLibrary.h"
#include "tests/datamodel/links/Objects.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <string>
#include <vector>

namespace Brisk::DataModel::Objects {
namespace {

// A model of 100 objects with links of all kinds that come and go at random, and a user who holds one object
// at a time. The same seed does the same.
class CRandomModel {
public:
    explicit CRandomModel(unsigned seed) : random_(seed) {
        for (auto& object : objects_)
            object = std::make_unique<SObject>(*this);
    }

    // Empty, or what went wrong.
    std::string Run(int steps) {
        for (int i = 0; i < steps; ++i) {
            Step();
            // Whatever the links do, the object that the user holds must stay captured until the
            // user lets go.
            if (held_ && !held_->param.IsCaptured()) return "gesture cut off at step " + std::to_string(i);
        }
        return Settle();
    }

private:
    struct SObject {
        explicit SObject(CRandomModel& model) : intruder([&model] { model.Intrude(); }) {
            param.GetValueChangedEvent().Connect(intruder);
            log.Watch(param.GetBeginCaptureEvent(), 'b');
            log.Watch(param.GetEndCaptureEvent(), 'e');
        }
        // Members are destroyed in reverse order, so the log and the listener go before the
        // parameter they listen to.
        CRangeParam param;
        CCaptureString text;
        CCaptureCurve curve;
        System::CCall intruder;
        CEventLog log;
    };
    struct SLink {
        std::unique_ptr<CLinkSwitch> link;
        // Holds all three objects drawn for the link, even if it uses fewer. Replace may thus
        // remove a link that did not need to go, but does not leave one behind that still uses the
        // object.
        std::vector<const SObject*> objects;
    };

    // The count must not be zero, as it is the divisor.
    unsigned Random(unsigned count) { return random_() % count; }
    double RandomValue() { return Random(11) * 0.1; }
    SObject& RandomObject() { return *objects_[Random(objects_.size())]; }

    // Links go first, as their owner sees to it.
    void Replace(std::unique_ptr<SObject>& object) {
        // The links are destroyed while the object still exists, since they were given pointers
        // into it.
        links_.remove_if([&](const SLink& link) {
            return std::count(link.objects.begin(), link.objects.end(), object.get()) > 0;
        });
        // The user's gesture vanishes with the object; keeping the pointer would leave it
        // dangling.
        if (held_ == object.get()) held_ = nullptr;
        object = std::make_unique<SObject>(*this);
    }

    void Step() {
        // The number of cases sets the odds: connecting and setting a parameter have 3 chances in
        // 12 each, changing a link has 2 and the others have 1.
        switch (Random(12)) {
        case 0:
        case 1:
        case 2:
            return Connect();
        case 3:
            return Replace(objects_[Random(objects_.size())]);
        case 4:
        case 5:
            return ChangeLink();
        case 6:
            // Arms the listeners: with 2, two value changes pass and the third one changes a link.
            intrusion_ = Random(10);
            return;
        case 7:
            return Press();
        case 8:
            return timers_.Tick();
        case 9:
            RandomObject().text.SetValue(std::to_string(Random(10)).c_str());
            return RandomObject().curve.SetValue(Math::FunctionsLibrary::GetSquare());
        default:
            // While the user holds an object, this step moves that one and no other.
            return (held_ ? *held_ : RandomObject()).param.SetValue(RandomValue());
        }
    }

    void ChangeLink() {
        if (links_.empty()) return;
        // The link is changed but stays in the list. This matters because Intrude gets here while
        // links are at work, and removing one would destroy it under its own call.
        CLinkSwitch& link = *std::next(links_.begin(), Random(links_.size()))->link;
        switch (Random(3)) {
        case 0:
            return link.Disconnect();
        case 1:
            return link.Enable(!link.IsEnabled());
        default:
            return link.Pause(Random(2));
        }
    }

    // Some listeners change links that are at work.
    void Intrude() {
        // The counter drops to -1 before ChangeLink runs, so value changes caused by that call do
        // not set off another one.
        if (intrusion_ >= 0 && intrusion_-- == 0) ChangeLink();
    }

    void Press() {
        if (held_) {
            held_->param.EndCapture();
            held_ = nullptr;
            return;
        }
        SObject& object = RandomObject();
        // A link already holds this object in a gesture, so the user does not take it as well.
        if (object.param.IsCaptured()) return;
        held_ = &object;
        object.param.BeginCapture();
    }

    void Connect() {
        // Keeps the list at 150 links at most by dropping the oldest.
        if (links_.size() >= 150) links_.pop_front();
        // The three are drawn independently and may be the same object, so links from an object to
        // itself occur too.
        SObject& a = RandomObject();
        SObject& b = RandomObject();
        SObject& c = RandomObject();
        auto link = MakeLink(a, b, c);
        // One link in eight starts disabled, and ChangeLink may enable it later.
        link->Enable(Random(8) > 0);
        links_.push_back({std::move(link), {&a, &b, &c}});
    }

    std::unique_ptr<CLinkSwitch> MakeLink(SObject& a, SObject& b, SObject& c) {
        switch (Random(8)) {
        case 0:
            return std::make_unique<CCaptureStringLink>(&a.text, &b.text);
        case 1:
            return std::make_unique<CCaptureCurveLink>(&a.curve, &b.curve);
        case 2:
            return std::make_unique<CCaptureParamToStringLink>(&a.param, &b.text);
        case 3:
            return std::make_unique<CClockedTimeLink>(timers_, &a.param, &b.param);
        case 4: {
            auto link = std::make_unique<CCaptureParamConnection>(&a.param, &b.param);
            link->SetConstraint(Random(2));
            link->SetReverse(Random(2));
            return link;
        }
        case 5: {
            auto link = std::make_unique<CMultipleCaptureParamLink>();
            link->SetMuxFunction(MuxMean);
            for (SObject* object : {&a, &b, &c}) {
                // Each object becomes a source, a target, both or neither, so some of these links
                // lack one side.
                if (Random(2)) link->AddLinkedObject(&object->param);
                if (Random(2)) link->AddTargetObject(&object->param);
            }
            return link;
        }
        default: {
            auto link = std::make_unique<CCaptureParamLink>(&a.param, &b.param);
            link->SetRelative(Random(2));
            link->SetReverse(Random(2));
            return link;
        }
        }
    }

    // Once the user lets go and all links have caught up, each gesture has its end. Some cycles of links that
    // take their time never come to rest, so these jump.
    std::string Settle() {
        // Disarmed first, because the calls below change values and would otherwise let a listener
        // change links during the check.
        intrusion_ = -1;
        if (held_) Press();
        for (auto& link : links_) {
            link.link->Pause(false);
            if (auto* timeLink = dynamic_cast<CClockedTimeLink*>(link.link.get())) timeLink->SetDuration(0);
        }
        for (const auto& object : objects_) {
            const std::string gestures = object->log.Take();
            if (object->param.IsCaptured()) return "gesture left open: " + gestures;
        }
        return {};
    }

    // The order matters for destruction, which runs backwards: the links go first, then the
    // objects they connect, then the timers that the timed links use.
    std::mt19937 random_;
    CClockedTimers timers_;
    std::array<std::unique_ptr<SObject>, 100> objects_;
    std::list<SLink> links_;
    SObject* held_ = nullptr;
    int intrusion_ = -1;
};

// Runs for LINK_TEST_SECONDS, from LINK_TEST_SEED on, if they are set.
TEST(RandomLinks, ComeAndGoCleanly) {
    const char* const seconds = std::getenv("LINK_TEST_SECONDS");
    const char* const firstSeed = std::getenv("LINK_TEST_SEED");
    unsigned seed = firstSeed ? static_cast<unsigned>(std::atoi(firstSeed)) : 1;
    const auto end =
        std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? std::atoi(seconds) : 0);
    // Without a time limit there are 20 runs with consecutive seeds, from 1 on by default. With
    // one, the runs go on until the time is up, but there are never fewer than 20 unless one
    // fails.
    for (int run = 0; run < 20 || std::chrono::steady_clock::now() < end; ++run, ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        ASSERT_EQ(CRandomModel(seed).Run(2000), "");
    }
}

} // namespace
} // namespace Brisk::DataModel::Objects
