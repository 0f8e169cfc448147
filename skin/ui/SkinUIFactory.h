#pragma once

#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/SkinWindow.h"

namespace Brisk::AppEngine {

class ICustomWidgetFactory;

// Reads skin files for one window: a first pass notes what the skin refers to, the second builds it. The
// factory itself handles SKIN, the root, which is window, widget, cell and model at once.
//
// On the thread of the GUI. Nothing that the constructor takes is owned.
class CSkinUIFactory {
public:
    // The skin is that of the window, which may be under construction.
    CSkinUIFactory(Core::IMessageLog* log, CSkinParser* parser, ISkinWindow* window, ISkinUI* skinUI,
                   GUI::CResourcesManager& resources);

    // Both passes. False when anything went wrong, which the log was told.
    bool Parse(const char* path);
    // The first pass alone, to see in the model's exposure what the skin needs. The next Parse leaves it out.
    bool PreParse(const char* path);
    // Drops what a parse left behind; to be called after each.
    void ResetHandlerState() { elements_.Reset(); }

    // Lets skins use widgets of the application as elements of that name. An owned factory dies with this
    // one. Always true.
    bool RegisterCustomWidgetFactory(const char* element, ICustomWidgetFactory* factory, bool owned);

    CSkinUIElementsHandler& GetElementsHandler() { return elements_; }

private:
    using Attributes = Containers::IConstNamedAttributes;

    bool RunPass(const char* path, bool preParse);
    bool OnSkinBegin(const Attributes& attributes);
    bool OnSkinEnd();
    void ReadWindowSettings(const Attributes& attributes);
    void ReadRightClickAction(const Attributes& attributes);
    bool CreateRoot(const Attributes& attributes);
    bool PublishWindow(const Attributes& attributes);

    Core::IMessageLog* log_;
    CSkinParser* parser_;
    bool isPreParsed_ = false;
    ISkinWindow* window_;
    CSkinUIElementsHandler elements_;
};

} // namespace Brisk::AppEngine
