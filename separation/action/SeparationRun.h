#pragma once

#include "core/system/Thread.h"
#include "datamodel/wrappers/PostedCalls.h"
#include "separation/action/SeparationTask.h"
#include "separation/client/CloudResult.h"
#include "separation/vocal/AudioDataPropertyValue.h"

#include <atomic>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>

namespace swk::tarn {
class CloudExtractor;
}

namespace Morra {

// Hears how a run gets on, on the skin's thread. The last call is one of the last three, in which the run may
// be destroyed.
class ISeparationListener {
public:
    virtual void ReportProgress(const std::string& stage, float percent) = 0;
    virtual void ShowPreferences() = 0;
    virtual void OnSuccess() = 0;
    virtual void OnFailure() = 0;
    virtual void OnCancel() = 0;

protected:
    ~ISeparationListener() = default;
};

// One attempt at a separation, with all that it needs: it works on a thread of its own, which touches no
// object of the skin. Everything else belongs to the skin's thread. It goes on with what the service has
// begun for the task.
class CSeparationRun {
public:
    using COptions = CSeparationTask::COptions;

    // The service and the user's account there.
    struct CAccount {
        // Of the address that the user has set, and of what he typed. Blanks around them don't count.
        static CAccount Read(const char* userName, const char* apiKey);

        // Empty when none is set.
        std::string address;
        std::string userName;
        std::string apiKey;
    };

    // The task outlives the run.
    CSeparationRun(Brisk::System::IThreadInvoker* skinThread, ISeparationListener& listener,
                   CSeparationTask& task, const CAccount& account);
    CSeparationRun(const CSeparationRun&) = delete;
    CSeparationRun& operator=(const CSeparationRun&) = delete;
    // Waits for the thread, which ends soon after a cancel. What it still had to say goes to nobody.
    ~CSeparationRun();

    // Once, with the task's recording and options. Throws when there is no memory for the vocal.
    bool Start();
    // Any thread. The service goes on, and so can another run.
    void Cancel() { service_.Cancel(); }
    bool IsCancelled() const { return service_.IsCancelled(); }
    // After a success, once: the samples are shared from then on, and nobody writes them any more.
    CAudioDataPropertyValue TakeVocal();

    // Tells separations apart that have different results. The recording may be null.
    static std::string DescribeContent(const CAudioDataPropertyValue* recording, const COptions& options,
                                       const CAccount& account);
    // For the user.
    static std::string DescribeError(const swk::tarn::CloudResult& result);

private:
    // The only way to the service. Once the run is cancelled a call throws instead of returning, so that
    // nothing is made of its answer.
    class CService {
    public:
        CService(CSeparationTask& task, const CAccount& account);

        template <class Call>
        swk::tarn::CloudResult Ask(const Call& call) {
            CheckCancel();
            const swk::tarn::CloudResult result = std::invoke(call, *client_);
            CheckCancel();
            return result;
        }
        bool HasAddress() const;
        void Cancel();
        bool IsCancelled() const { return isCancelled_; }

    private:
        void CheckCancel() const {
            if (isCancelled_) throw std::runtime_error("cancelled");
        }

        const std::unique_ptr<swk::tarn::CloudExtractor> client_;
        std::atomic<bool> isCancelled_{false};
    };

    // All of these run on the thread.
    void Run();
    bool Separate();
    bool CheckCredentials();
    swk::tarn::CloudResult SeparateRecording();
    swk::tarn::CloudResult HaveSeparated(swk::tarn::CloudExtractor& client);
    // They post what happened. The answers are always false.
    bool ReportMessage(const std::string& text);
    bool ReportError(const swk::tarn::CloudResult& result);
    bool ReportInvalidCredentials();
    static void OnCloudProgress(const std::string& stage, float percent, void* run);

    const Brisk::DataModel::TPostedCalls<ISeparationListener> listener_;
    CSeparationTask& task_;
    CService service_;
    COptions options_;
    // The thread writes the second, which is a copy.
    CAudioDataPropertyValue recording_;
    CAudioDataPropertyValue vocal_;
    // Of the last progress report.
    std::string lastStage_;
    int lastPercent_ = 0;

    Brisk::Core::TCommand<CSeparationRun> cutOffListener_{this, &CSeparationRun::Cancel};
    Brisk::Core::TCommand<CSeparationRun> command_{this, &CSeparationRun::Run};
    Brisk::System::CCommandThread thread_{&command_, 0, false};
};

} // namespace Morra
