/*
 * Keeps commands in the order they were added, until they are run or their object is dropped.
 */
#include "skin/ui/WidgetOpenList.h"

#include <algorithm>
#include <utility>

namespace Brisk::AppEngine {

void CSkinWidgetOpenList::AddOpenCommand(const void* object, Core::ICommand* command) {
    entries_.push_back({object, std::unique_ptr<Core::ICommand>(command)});
}

void CSkinWidgetOpenList::RemoveOpenCommand(const void* object) {
    entries_.erase(std::remove_if(entries_.begin(), entries_.end(),
                                  [object](const SEntry& entry) { return entry.object == object; }),
                   entries_.end());
}

void CSkinWidgetOpenList::Run() {
    // The list is emptied before the first command runs, so commands added meanwhile stay for the
    // next run.
    for (const SEntry& entry : std::exchange(entries_, {}))
        entry.command->Execute();
}

} // namespace Brisk::AppEngine
