#pragma once

#include "datamodel/CaptureObject.h"
#include "gui/core/Widget.h"
#include "gui/graphics/RGBColor.h"

namespace Brisk::Graphics {
class IFont;
}

namespace Brisk::GUI::Widgets {

// The system's field for one line of text, bound to a text value. It shows the value and follows its changes;
// what the user types becomes one gesture on the value.
class CTextEditBoxBase : public CWidget {
public:
    using CTextValue = DataModel::TICaptureValue<const char*>;
    using CText = Core::TIConstValue<const char*>;

    // The value is not owned and outlives the field.
    explicit CTextEditBoxBase(CTextValue& value);
    ~CTextEditBoxBase() override;
    bool Create(IWidget& parent) override;

    // Takes over a changed value as well.
    void InvalidateAll() override;

    // Sets the value at every change, which is the default; otherwise when editing ends.
    void SetLiveUpdate(bool live);
    void SelectAll();
    // What is typed can be read only until it is complete, and each time is typed from the start. Then dots
    // tell that there is a text, which outlives the field: the value itself may be kept from it.
    void SetSecret(const CText& text);
    // Whether letters become capital, or small, while they are typed. Small ones win.
    void SetUppercase(bool uppercase);
    void SetLowercase(bool lowercase);
    CTextValue& GetTextValue() const;
    const Core::IConstCapture& GetConstCapture() const { return GetTextValue(); }
    // The user pressed Return.
    Core::IEventProvider& GetConfirmEvent() const;

    void SetTextColor(Graphics::CRGBColor color);
    void SetBackgroundColor(Graphics::CRGBColor color);
    // Behind the characters, where the system tells that apart.
    void SetEditBackgroundColor(Graphics::CRGBColor color);
    // On Windows it takes effect when the field is created.
    void SetBordered(bool bordered);
    // Keeps a font of its own.
    void SetFont(const Graphics::IFont& font);
    // What it writes in, chosen or not.
    const Graphics::IFont& GetFont() const;
};

} // namespace Brisk::GUI::Widgets

namespace Brisk::GUI::Private {

// What a field shows while nobody types; its length tells nothing about a secret. Never null.
inline const char* GetShownText(const Core::TIConstValue<const char*>& value,
                                const Core::TIConstValue<const char*>* secret) {
    const char* const text = (secret ? *secret : value).GetValue();
    if (!text || !*text) return "";
    return secret ? "\u2022\u2022\u2022\u2022\u2022\u2022\u2022\u2022" : text;
}

} // namespace Brisk::GUI::Private
