#pragma once

#include "audio/FilterProperties.h"
#include "core/Command.h"
#include "core/system/CriticalSection.h"
#include "core/system/MessageLoop.h"
#include "core/system/SingletonInstance.h"
#include "core/system/Thread.h"
#include "separation/vocal/AudioDataPropertyValue.h"

#include <atomic>

namespace Morra {

// Has the vocal ready at the sample rate at which the host plays. One of another rate is converted once, on a
// thread of its own. The vocal itself stays as it is, for the song may return to its rate.
class CVocalResampler {
public:
    using Item = Brisk::Audio::DSP::ICustomPropertyItem;

    CVocalResampler() = default;
    CVocalResampler(const CVocalResampler&) = delete;
    CVocalResampler& operator=(const CVocalResampler&) = delete;
    // Ends a conversion that is under way.
    ~CVocalResampler();

    // While nothing is processed.
    void Prepare(double sampleRate);

    // The rest belongs to the audio thread.

    // Keeps the item, which may be null or something else than audio.
    void SetVocal(Item* item);
    // Null when there is none, or none at this rate yet.
    const CAudioDataPropertyValue* GetVocal();
    // For a host that plays at no pace of its own: waits for the conversion.
    const CAudioDataPropertyValue* WaitForVocal();

private:
    static constexpr int StartPeriodMs = 100;

    // Each vocal and rate gets a number. Without an item there is nothing to convert.
    struct CJob {
        uint32_t number = 0;
        double sampleRate = 0;
        Brisk::Audio::DSP::TItemReference<Item> item;
    };
    struct CResult {
        void Swap(CResult& other) noexcept {
            std::swap(number, other.number);
            vocal.Swap(other.vocal);
        }

        uint32_t number = 0;
        CAudioDataPropertyValue vocal;
    };

    void Select();
    bool IsReady() const { return result_.number == job_.number; }
    // Hands over the job and takes its result, unless another thread is in the way.
    void Exchange();
    void OnStartTimer();
    void Convert();

    double sampleRate_ = 0;
    Brisk::Audio::DSP::TItemReference<Item> item_;
    // The vocal as it is, when that will do.
    const CAudioDataPropertyValue* original_ = nullptr;
    CJob job_;
    CResult result_;

    // Held only to exchange what follows.
    Brisk::System::CCriticalSection lock_;
    CJob postedJob_;
    // Once it is taken, what it was exchanged for, which the message loop frees.
    CResult postedResult_;

    // The thread's while it runs, else the message loop's.
    CJob currentJob_;
    std::atomic<bool> isCancelled_{false};

    Brisk::Core::TCommand<CVocalResampler> conversion_{this, &CVocalResampler::Convert};
    Brisk::System::CCommandThread thread_{&conversion_, 0, false};
    Brisk::Core::TCommand<CVocalResampler> startTimer_{this, &CVocalResampler::OnStartTimer};
    Brisk::Core::TSingletonInstance<Brisk::System::CMessageLoopThread, Brisk::System::CCriticalSection>
        messageLoop_;
    bool timerStarted_ = false;
};

} // namespace Morra
