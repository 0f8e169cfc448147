#pragma once

#include "core/Command.h"

#include <memory>
#include <vector>

namespace Brisk::AppEngine {

// Commands that make the views of a skin's widgets, in the order of the skin. They wait until all of it was
// read, because a skin with faults shows nothing.
class ISkinWidgetOpenList {
public:
    virtual ~ISkinWidgetOpenList() = default;
    // Takes over the command. The object tells whose widgets it is about.
    virtual void AddOpenCommand(const void* object, Core::ICommand* command) = 0;
    // The widgets of that object will not come: destroys its commands.
    virtual void RemoveOpenCommand(const void* object) = 0;
};

class CSkinWidgetOpenList : public virtual ISkinWidgetOpenList {
public:
    void AddOpenCommand(const void* object, Core::ICommand* command) override;
    void RemoveOpenCommand(const void* object) override;

    // Runs and destroys all commands.
    void Run();

private:
    struct SEntry {
        const void* object;
        std::unique_ptr<Core::ICommand> command;
    };

    std::vector<SEntry> entries_;
};

} // namespace Brisk::AppEngine
