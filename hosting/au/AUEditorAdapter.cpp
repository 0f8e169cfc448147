/*
 * Shows the Cocoa view that an Audio Unit names by a bundle and a list of factory classes. Open
 * closes any earlier view, lets MakeView try the classes in turn, and puts the result into the
 * parent. Idle then compares the view's size with the stored one, and SetSize tells the listeners
 * of a change. Both foreign views and listeners can call back into the editor, so its state is
 * settled before they get control.
 */
#include "hosting/au/AUEditorAdapter.h"

#include "gui/core/GUIUtils.h"
#include "hosting/au/AUProperties.h"
#include "platform/macos/CFText.h"
#include "platform/macos/gui/core/Text.h"

#include <cstddef>
#include <vector>

namespace Brisk::Audio::AUHost {

using namespace GUI::Private;

namespace {

struct CViewClasses {
    TReleased<CFURLRef> bundle;
    std::vector<TReleased<CFStringRef>> names;
};

// Without a bundle when the unit has no view.
CViewClasses ReadViewClasses(AudioUnit unit) {
    // A URL and as many names as there are.
    const auto objects = GetUnitList<CFTypeRef>(unit, kAudioUnitProperty_CocoaUI);
    CViewClasses classes;
    if (objects.empty()) return classes;
    // The references in the list are the caller's to release, so each one gets an owner here,
    // whether it is used or not.
    classes.bundle.reset(static_cast<CFURLRef>(objects[0]));
    for (size_t i = 1; i < objects.size(); ++i)
        classes.names.emplace_back(static_cast<CFStringRef>(objects[i]));
    return classes;
}

id FindBundle(CFURLRef url) {
    char path[4096];
    if (!url || !CFURLGetFileSystemRepresentation(url, true, reinterpret_cast<UInt8*>(path), sizeof path))
        return nullptr;
    return SendClass("NSBundle", "bundleWithPath:", MakeNSString(path).Get());
}

bool IsViewFactory(id aClass) {
    Protocol* const protocol = objc_getProtocol("AUCocoaUIBase");
    if (!aClass || !protocol || !Send<bool>(aClass, "conformsToProtocol:", protocol)) return false;
    // Conforming to a protocol is only a declaration, so the methods that MakeView relies on are
    // checked as well.
    for (const char* const selector : {"interfaceVersion", "uiViewForAudioUnit:withSize:"})
        if (!Send<bool>(aClass, "instancesRespondToSelector:", sel_registerName(selector))) return false;
    return true;
}

} // namespace

bool CAUEditorAdapter::HasCocoaView(AudioUnit unit) { return ReadViewClasses(unit).bundle != nullptr; }

// The view may die with the present autorelease pool.
id CAUEditorAdapter::MakeView() const {
    const CViewClasses classes = ReadViewClasses(unit_);
    const id bundle = FindBundle(classes.bundle.get());
    for (const TReleased<CFStringRef>& className : classes.names) {
        std::string name;
        if (!ReadText(className.get(), name)) continue;
        const id factoryClass = Send<id>(bundle, "classNamed:", MakeNSString(name.c_str()).Get());
        if (!IsViewFactory(factoryClass)) continue;
        const CRetained factory(Send<id>(Send<id>(factoryClass, "alloc"), "init"));
        // The first class that delivers a view wins; one that returns none just passes the turn to
        // the next.
        if (const id view = Send<id>(factory.Get(), "uiViewForAudioUnit:withSize:", unit_, NSSize{0, 0}))
            return view;
    }
    return nullptr;
}

bool CAUEditorAdapter::Open(void* parent) {
    Close();
    const CAutoreleasePool pool;
    // Set before the view is made, so that a nested Close, which clears it, can be noticed below.
    parent_ = static_cast<id>(parent);
    CRetained view = CRetained::Share(MakeView());
    // The view's maker and the listeners may run messages, and one of them closes the editor again.
    if (parent_) view_ = std::move(view);
    if (view_.Get()) SetSize(GUI::GUIUtils::GetWidgetSize(view_.Get()));
    // Asked again, because a listener to the size may have closed the editor; Open then returns
    // false.
    if (view_.Get()) Send(parent_, "addSubview:", view_.Get());
    return view_.Get() != nullptr;
}

void CAUEditorAdapter::Close() {
    const CAutoreleasePool pool;
    // Both members are cleared before any message goes out, so a nested Close finds nothing left
    // to remove.
    const CRetained view = std::move(view_);
    parent_ = nullptr;
    Send(view.Get(), "removeFromSuperview");
    SetSize({});
}

void CAUEditorAdapter::Idle() {
    if (!view_.Get()) return;
    // The parent follows the view, not the other way round.
    Send(Send<id>(view_.Get(), "superview"), "setAutoresizesSubviews:", false);
    SetSize(GUI::GUIUtils::GetWidgetSize(view_.Get()));
}

void CAUEditorAdapter::SetSize(const Core::C2DSize& size) {
    if (size == size_) return;
    // Stored first, so that listeners read the new size and a nested call with the same one ends
    // at once.
    size_ = size;
    sizeChangedEvent_.Notify();
}

} // namespace Brisk::Audio::AUHost
