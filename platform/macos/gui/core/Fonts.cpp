/*
 * Makes the system font for a framework font description. It asks the shared font manager for
 * family, traits, weight and size, and falls back to the system's bold or plain font of the same
 * size when the answer is null. Both requests go through SendWithSize, which looks up at run time
 * how the method takes its size.
 */
#include "platform/macos/gui/core/Fonts.h"

#include "platform/macos/gui/core/Text.h"
#include "platform/macos/gui/graphics/Fonts.h"

namespace Brisk::GUI::Private {

namespace {

// The size comes last. GNUstep takes a float for it where the Mac takes a CGFloat.
template <class... A>
id SendWithSize(id object, const char* selector, double size, A... arguments) {
    if (!object) return nullptr;
    const SEL name = sel_registerName(selector);
    const IMP method = FindMethod(object, name);
    char type[8] = "";
    // The declared type of the last argument decides how the size is passed, since a float and a
    // double are read differently by the method called. Without a description the type stays empty
    // and the size goes as a double.
    if (const Method description = class_getInstanceMethod(object_getClass(object), name))
        method_getArgumentType(description, method_getNumberOfArguments(description) - 1, type, sizeof type);
    if (*type == 'f')
        return CallMethod<id>(method, object, name, ToNativeArgument(arguments)..., static_cast<float>(size));
    return CallMethod<id>(method, object, name, ToNativeArgument(arguments)..., size);
}

} // namespace

CRetained MakeNSFont(const Graphics::IFontDescription& description) {
    constexpr int italic = 1, bold = 2, normalWeight = 5, boldWeight = 9;
    const CAutoreleasePool pool;
    // Only two weights reach the system: 600 still gives the normal one, 700 the bold one.
    const bool isBold = description.GetWeight() >= 700;
    const double size = Graphics::GetNativeFontSize(description);
    const id font = SendWithSize(
        SendClass("NSFontManager", "sharedFontManager"), "fontWithFamily:traits:weight:size:", size,
        MakeNSString(description.GetFaceName()).Get(),
        (description.GetItalic() ? italic : 0) | (isBold ? bold : 0), isBold ? boldWeight : normalWeight);
    return CRetained::Share(font
                                ? font
                                : SendWithSize(reinterpret_cast<id>(objc_getClass("NSFont")),
                                               isBold ? "boldSystemFontOfSize:" : "systemFontOfSize:", size));
}

} // namespace Brisk::GUI::Private
