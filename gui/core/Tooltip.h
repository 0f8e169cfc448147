#pragma once

#include "core/Connect.h"
#include "core/Holder.h"
#include "datamodel/CaptureValues.h"
#include "gui/core/ChildCreate.h"
#include "gui/graphics/RGBColor.h"

#include <memory>

namespace Brisk::Graphics {
class IFont;
}

namespace Brisk::GUI {

namespace Private {
class CNativeTooltip;
}

namespace Widgets {

// The system's tooltip over a native or a light widget. Creating it attaches it there; it lets go of the one
// before, and of a widget that ends. The text is read when it is shown.
class CTooltipBase : public virtual IChildCreate, public virtual Core::IDisconnect {
public:
    // The text is not owned and outlives the tooltip.
    CTooltipBase(const Core::TIConstValue<const char*>& text, bool balloon);
    CTooltipBase(const CTooltipBase&) = delete;
    CTooltipBase& operator=(const CTooltipBase&) = delete;
    ~CTooltipBase() override;

    bool CreateInWindow(IWindow& window) override;
    bool CreateOnParent(IWidget& parent) override;
    bool CreateOnLightWidget(ILightWidget& parent) override;
    // Lets go of the widget for good: what is created late finds none.
    void Disconnect() override;

    // The widget whose view or window it watches: of a light widget the host. Null when it is not attached.
    IWidget* GetOwner() const;

    // macOS decides all of these.
    void SetBackgroundColor(Graphics::CRGBColor color);
    Graphics::CRGBColor GetBackgroundColor() const;
    void SetTextColor(Graphics::CRGBColor color);
    Graphics::CRGBColor GetTextColor() const;
    // Milliseconds before and while it is shown; -1 for those of the system.
    void SetDelay(int ms);
    void SetShowTime(int ms);
    // It stays while a button is pressed.
    void SetShowOnClick(bool show);
    // Keeps a font of its own.
    void SetFont(const Graphics::IFont& font);
    // What it writes in, chosen or not.
    const Graphics::IFont& GetFont() const;

private:
    const std::shared_ptr<Private::CNativeTooltip> half_;
    bool isDisconnected_ = false;
};

// A tooltip with a text of its own.
class CTooltip : public Core::THolder<DataModel::CCaptureText>, public CTooltipBase {
public:
    explicit CTooltip(bool balloon) : CTooltipBase(GetHeld(), balloon) {}
    void SetText(const char* text) { GetHeld().SetValue(text); }
};

} // namespace Widgets

} // namespace Brisk::GUI
