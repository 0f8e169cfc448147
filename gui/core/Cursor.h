#pragma once

#include "gui/core/NativeHandle.h"

#include <memory>

namespace Brisk::GUI {

class ICursor {
public:
    virtual ~ICursor() = default;
    virtual NativeHandle GetNativeHandle() const = 0;
    // A new cursor that shows the same; the caller owns it.
    virtual ICursor* Clone() const = 0;
    virtual void SetNativeHandle(NativeHandle cursor) = 0;
};

// Clones share the cursor of the system; the last one releases it. Where the handle is null the system shows
// its arrow.
class CCursor : public virtual ICursor {
public:
    // Takes the handle over, as GUIUtils::GetSystemCursor returns it.
    explicit CCursor(NativeHandle cursor) { SetNativeHandle(cursor); }

    NativeHandle GetNativeHandle() const override { return cursor_.get(); }
    ICursor* Clone() const override { return new CCursor(*this); }
    // The clones keep what they have.
    void SetNativeHandle(NativeHandle cursor) override;

private:
    std::shared_ptr<void> cursor_;
};

} // namespace Brisk::GUI
