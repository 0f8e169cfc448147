#pragma once

#include "skin/ui/SkinUI.h"

namespace Brisk::AppEngine {

// The window of a skin, as its root element sets it up.
class ISkinWindow : public virtual GUI::ICreatableWidget {
public:
    // All texts are copied; null is empty.
    virtual void SetAuthor(const char* author) = 0;
    virtual void SetComment(const char* comment) = 0;
    virtual void SetName(const char* name) = 0;
    // Of the skin's language, and of the engine that reads it.
    virtual void SetLanguageVersion(const char* version) = 0;
    virtual void SetEngineVersion(const char* version) = 0;

    // What the report after loading lists besides errors.
    virtual void SetShowInfo(bool show) = 0;
    virtual void SetShowWarnings(bool show) = 0;

    virtual ISkinUI& GetSkinUI() = 0;
    virtual const ISkinUI& GetSkinUI() const = 0;
    // See ISkinUI. Any other value works as 0.
    virtual void SetRefreshPriority(int priority) = 0;
    virtual bool IsLoaded() const = 0;
    virtual Core::IEventProvider& GetLoadedEvent() const = 0;

    // Takes over what the window shows behind its widgets, and keeps it as large as itself.
    virtual void SetSizeObserver(Graphics::I2DGraphics* background) = 0;
    // Of the whole window that this one is in, from 0 to 1; even 0 can still be seen.
    virtual void SetOpacity(double opacity) = 0;
    virtual double GetOpacity() const = 0;
    // Runs instead of what the owner does with a right click. Not owned; null leaves it to the owner.
    virtual void SetRightClickAction(DataModel::Objects::IConstAction* action) = 0;
};

} // namespace Brisk::AppEngine
