#include "core/system/Shell.h"
#include "platform/posix/Process.h"

namespace Brisk::System {

bool IsFileManager(const std::string& application) { return application == "Finder"; }

// The system's command ends as soon as the application has the target.
bool ShellOpen(const std::string& target, const std::string& application) {
    std::vector<std::string> call = {"open"};
    if (IsFileManager(application) && !target.empty())
        call.emplace_back("-R");
    else if (!application.empty())
        call.insert(call.end(), {"-a", application});
    if (!target.empty()) call.push_back(ToOperand(target));
    return WaitForSuccess(CProgramCall(std::move(call)).Start());
}

} // namespace Brisk::System
