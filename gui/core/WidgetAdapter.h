#pragma once

#include "core/system/CriticalSection.h"
#include "gui/core/WidgetBase.h"

#include <vector>

namespace Brisk::GUI {

// An object that took over one that is not the framework's.
class IObjectAdapter {
public:
    virtual ~IObjectAdapter() = default;
    // Gives the other object back as it was.
    virtual void DetachObject() = 0;
};

// A widget for a view that the framework did not make, such as the one in which the host shows the editor.
// GetOrCreateWidgetFor makes it; it deletes itself when the view ends. Deleting it leaves the view alone.
class CWidgetAdapter : public CWidgetBase, public virtual IObjectAdapter {
public:
    explicit CWidgetAdapter(NativeHandle view);
    ~CWidgetAdapter() override;
    void DetachObject() override;
};

// The adapters of this module. A view of the host outlives the module, whose code it would then still call:
// when the module is unloaded the list detaches and deletes every adapter.
class CPendingCommandList {
public:
    static CPendingCommandList& GetInstance();
    ~CPendingCommandList() { ReleaseAll(); }

    void Add(IObjectAdapter* adapter);
    void Remove(IObjectAdapter* adapter);
    void ReleaseAll();

private:
    System::CCriticalSection lock_;
    std::vector<IObjectAdapter*> adapters_;
};

} // namespace Brisk::GUI
