#include "gui/graphics/FontManager.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/light/LightWidgets.h"
#include "gui/widgets/ImageGroupBox.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

#include <cstring>

// What other elements lie in, and pictures.
namespace Brisk::AppEngine {
namespace {

using Attributes = Containers::IConstNamedAttributes;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using Graphics::CImageGraphics;
using Layout::ELayoutType;

bool LoadFontFile(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    CSkinModelFactory& factory = ui.GetModelFactory();
    const std::unique_ptr<char[]> file(
        factory.GetParser().GetFileAttribute(attributes, "file", nullptr, nullptr));
    if (!file) return factory.Fail("Cannot load font. \"file\" attribute missing.");
    // Other windows may use the same file: each skin takes back just what it added.
    if (!ui.GetResources().GetFontManager().AddFontFile(file.get()))
        return factory.Fail(std::string("Could not load font ") + file.get());
    ui.GetSkinUI().AddLoadedFont(file.get());
    return true;
}

template <ELayoutType Type>
bool BeginGroup(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    return ui.CreateGroupCell(attributes, Type);
}

bool BeginCell(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    return ui.CreateGroupCell(attributes, CSkinUIElementsHandler::ReadLayoutType(attributes));
}

bool BeginTable(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    const int margin = GetIntAttribute(attributes, "margin", 0);
    const auto readSpacing = [&](const char* name) {
        const int spacing = GetIntAttribute(attributes, name, -1);
        return spacing == -1 ? GetIntAttribute(attributes, "spacing", 0) : spacing;
    };
    auto* const table = new Layout::CTableLayoutCell(0, 0, GetIntAttribute(attributes, "h_margin", margin),
                                                     GetIntAttribute(attributes, "v_margin", margin),
                                                     readSpacing("h_spacing"), readSpacing("v_spacing"));
    ui.GetElementState().table = table;
    ui.GetElementState().isInRow = false;
    const bool ok = ui.ReadCellAttributes(*table, attributes);
    CSkinUIElementsHandler::ReadCellSize(*table, attributes);
    return ui.InsertCell(table, attributes) && ok;
}

// The cells of its content go into the table, which puts them into its current row.
bool BeginTableRow(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    if (!ui.GetElementState().table)
        return ui.GetModelFactory().Fail("Cannot TABLE_ROW element outside a TABLE element.");
    Layout::CTableRowOptions options;
    const char* const height = attributes.GetValue("height");
    double percentage;
    if (!height || !*height || height[std::strlen(height) - 1] != '%')
        options.height = GetIntAttribute(attributes, "height", -1);
    else if (Core::CCharString::ParseDouble(height, &percentage) > 0)
        options.heightFraction = static_cast<float>(percentage * 0.01);
    options.flex = Containers::GetFloatAttribute(attributes, "flex", 0);
    ui.AddTableRow(options);
    ui.GetElementState().isInRow = true;
    return true;
}

bool BeginWidget(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    const bool takesMouse = AttributeEquals(attributes, "mouse_sensitive", "true");
    auto* const drawer = new Graphics::C2DEmptyGraphics(true, takesMouse);
    return ui.AddSkinWidget(new GUI::LightWidgets::CGraphicsLightWidget(drawer, 1), attributes, false,
                            CSkinUIElementsHandler::ReadWidgetSize(attributes));
}

bool BeginImageGroupBox(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    using DataModel::GUIWidgets::CImageGroupBoxGraphics;
    static constexpr const char* Parts[CImageGroupBoxGraphics::PartCount] = {
        "_top_left", "_top",         "_top_right", "_left",        "_center",
        "_right",    "_bottom_left", "_bottom",    "_bottom_right"};
    auto* const box = new DataModel::GUIWidgets::CGUIImageGroupBox();
    CImageGroupBoxGraphics& drawer = box->GetGraphics();
    for (int i = 0; i < CImageGroupBoxGraphics::PartCount; ++i)
        ui.ReadImage(attributes, {"image", Parts[i]})
            .ShowIn(drawer, &CImageGroupBoxGraphics::SetPartImage, &CImageGroupBoxGraphics::SetPartAlphaImage,
                    i);
    if (AttributeEquals(attributes, "stretch", "true")) drawer.SetFillMode(CImageGraphics::Stretch);
    return ui.AddSkinWidget(box, attributes, false, CSkinUIElementsHandler::ReadWidgetSize(attributes));
}

bool BeginImage(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const widget = new GUI::LightWidgets::CBitmapLightWidget();
    CImageGraphics& drawer = widget->GetGraphics();
    ui.ReadImage(attributes, {"image"})
        .ShowIn(drawer, &CImageGraphics::SetImage, &CImageGraphics::SetAlphaImage);
    const bool isTiled = AttributeEquals(attributes, "repeat", "true");
    if (isTiled) drawer.SetDrawMode(CImageGraphics::Repeat);
    if (AttributeEquals(attributes, "stretch", "true")) drawer.SetDrawMode(CImageGraphics::Stretch);

    CWidgetSize size = CSkinUIElementsHandler::ReadWidgetSize(attributes);
    const Core::C2DSize image = drawer.GetImageSize();
    if (size.followsWidth) size.size.width = image.width;
    if (size.followsHeight) size.size.height = image.height;
    // Tiles fill what lies on them; any other picture has a size of its own.
    size.followsWidth = size.followsWidth && isTiled;
    size.followsHeight = size.followsHeight && isTiled;
    return ui.AddSkinWidget(widget, attributes, false, size);
}

const CUIElements elements{{"LOAD_FONT", LoadFontFile, "", CUIElement::OuterText},
                           {"COLUMN", BeginGroup<ELayoutType::Vertical>},
                           {"ROW", BeginGroup<ELayoutType::Horizontal>},
                           {"LAYER_STACK", BeginGroup<ELayoutType::Stack>},
                           {"CELL", BeginCell},
                           {"TABLE", BeginTable},
                           {"TABLE_ROW", BeginTableRow},
                           {"WIDGET", BeginWidget},
                           {"IMAGE_GROUP_BOX", BeginImageGroupBox},
                           {"IMAGE", BeginImage}};

} // namespace
} // namespace Brisk::AppEngine
