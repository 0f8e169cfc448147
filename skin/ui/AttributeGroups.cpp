#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "skin/ui/SkinUIElementsHandler.h"

#include <algorithm>
#include <cstring>
#include <limits>

// Groups of attributes that many elements share.
namespace Brisk::AppEngine {

using namespace DataModel::Objects;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using Core::C2DPoint;
using Core::C2DSize;
using Core::C2DVector;
using Core::Align::EHAlign;
using Core::Align::EVAlign;
using DataModel::TCaptureValueSubStructWrapper;
using DataModel::TCaptureValueWrapper;
using DataModel::TConstCaptureValueSubStructWrapper;
using DataModel::TConstCaptureValueWrapper;
using DataModel::GUIWidgets::CPushableWidgetState;
using DataModel::GUIWidgets::E3DDrawStyle;

namespace {

using Attributes = Containers::IConstNamedAttributes;

constexpr const char* HAligns = "left;center;right";
constexpr const char* VAligns = "top;center;bottom";

// Calls function(value) with the value that the keyword of an attribute stands for, if it stands for any.
template <class Value, size_t Count, class Function>
void ReadKeyword(const Attributes& attributes, const char* name,
                 const std::pair<const char*, Value> (&keywords)[Count], Function function) {
    for (const auto& [keyword, value] : keywords)
        if (AttributeEquals(attributes, name, keyword)) function(value);
}

constexpr std::pair<const char*, EHAlign> HAlignKeywords[] = {{"left", EHAlign::Left},
                                                              {"right", EHAlign::Right}};
constexpr std::pair<const char*, EVAlign> VAlignKeywords[] = {{"top", EVAlign::Top},
                                                              {"bottom", EVAlign::Bottom}};

int ToInt(int64_t value) {
    return static_cast<int>(
        std::clamp<int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

// A size as a number, as a change such as "+2", or in percent.
struct CFontSize {
    CFontSize(const Attributes& attributes, const char* name) : text(attributes.GetValue(name)) {
        isGiven = text && Core::CCharString::ParseInt(text, &number) > 0;
        if (!isGiven) return;
        isPercentage = std::strchr(text, '%');
        isChange = std::strpbrk(text, "+-");
    }
    int ScaleBy(int current) const { return ToInt(int64_t{current} * number / 100); }

    const char* text;
    int number = 0;
    bool isGiven;
    bool isPercentage = false;
    bool isChange = false;
};

// Of height or width alone. Here a change may be given in percent, too.
int ReadFontExtent(const CFontSize& size, int current) {
    if (!size.isGiven) return current;
    const int number = size.isPercentage ? size.ScaleBy(current) : size.number;
    return size.isChange ? ToInt(int64_t{current} + number) : number;
}

} // namespace

E3DDrawStyle CSkinUIElementsHandler::ReadDrawStyle(const Attributes& attributes) {
    if (AttributeEquals(attributes, "draw_style", "points")) return E3DDrawStyle::Points;
    if (AttributeEquals(attributes, "draw_style", "wireframe")) return E3DDrawStyle::Wireframe;
    return E3DDrawStyle::Solid;
}

Graphics::CRGBColor CSkinUIElementsHandler::ReadColor(const Attributes& attributes, const char* name,
                                                      Graphics::CRGBColor defaultColor) {
    const uint32_t color = Containers::GetColorAttribute(attributes, name, defaultColor.red,
                                                         defaultColor.green, defaultColor.blue);
    return {static_cast<uint8_t>(color), static_cast<uint8_t>(color >> 8), static_cast<uint8_t>(color >> 16)};
}

void CSkinUIElementsHandler::ReadFontAttributes(Graphics::IFontDescription& font,
                                                const Attributes& attributes) {
    if (const char* const face = attributes.GetValue("font_face")) font.SetFaceName(face);

    const CFontSize size(attributes, "font_size");
    if (size.isChange) {
        font.SetHeight(ToInt(std::max<int64_t>(int64_t{font.GetHeight()} + size.number, 0)));
        font.SetWidth(0);
    } else if (size.isPercentage) {
        font.SetHeight(size.ScaleBy(font.GetHeight()));
        font.SetWidth(size.ScaleBy(font.GetWidth()));
    } else if (size.isGiven) {
        font.SetHeight(size.number);
        font.SetWidth(0);
    }
    font.SetHeight(ReadFontExtent(CFontSize(attributes, "font_height"), font.GetHeight()));
    font.SetWidth(ReadFontExtent(CFontSize(attributes, "font_width"), font.GetWidth()));

    static constexpr std::pair<const char*, int> Weights[] = {{"normal", 400}, {"bold", 700}};
    static constexpr std::pair<const char*, bool> Decorations[] = {{"none", false}, {"underline", true}};
    static constexpr std::pair<const char*, bool> Styles[] = {{"normal", false}, {"italic", true}};
    static constexpr std::pair<const char*, int> Qualities[] = {
        {"default", 0}, {"anti_alias", 1}, {"cleartype", 2}, {"no_anti_alias", 3}};
    ReadKeyword(attributes, "font_weight", Weights, [&](int weight) { font.SetWeight(weight); });
    ReadKeyword(attributes, "text_decoration", Decorations, [&](bool line) { font.SetUnderline(line); });
    ReadKeyword(attributes, "font_style", Styles, [&](bool italic) { font.SetItalic(italic); });
    ReadKeyword(attributes, "font_quality", Qualities, [&](int quality) { font.SetQuality(quality); });
    if (attributes.GetValue("font_escapement"))
        font.SetEscapement(Containers::GetFloatAttribute(attributes, "font_escapement", 0));
}

void CSkinUIElementsHandler::ReadTooltipAttributes(GUI::Widgets::CTooltipBase& tooltip,
                                                   const Attributes& attributes) {
    tooltip.SetBackgroundColor(ReadColor(attributes, "background_color", tooltip.GetBackgroundColor()));
    tooltip.SetTextColor(ReadColor(attributes, "text_color", tooltip.GetTextColor()));
    tooltip.SetDelay(GetIntAttribute(attributes, "delay_ms", -1));
    tooltip.SetShowTime(GetIntAttribute(attributes, "show_time_ms", -1));
    tooltip.SetShowOnClick(AttributeEquals(attributes, "show_on_click", "true"));
    // Not that of the text around.
    Graphics::CSharedFont font(resources_.GetFontManager(), Graphics::CFontDescription());
    ReadFontAttributes(font, attributes);
    tooltip.SetFont(font);
}

bool CSkinUIElementsHandler::Read3DObjectAttributes(GUI::OpenGL::I3DObject& object,
                                                    const Attributes& attributes) {
    using GUI::OpenGL::I3DObject;
    const auto read = [&](const char* name, float defaultValue) {
        return Containers::GetFloatAttribute(attributes, name, defaultValue);
    };
    object.SetOpacity(read("opacity", 1));
    object.SetVisible(!AttributeEquals(attributes, "visible", "false"));
    object.SetTranslation(read("x_position", 0), read("y_position", 0), read("z_position", 0));

    const bool ok = Publish(attributes, {"opacity", EParamType::Real, 0, 1}, [&] {
        return new TCaptureValueWrapper(&object, &I3DObject::GetOpacity, &I3DObject::SetOpacity);
    });
    return Publish(attributes, {"visible", EParamType::Boolean, 0, 1, "false;true"},
                   [&] {
                       return new TCaptureValueWrapper(&object, &I3DObject::IsVisible,
                                                       &I3DObject::SetVisible);
                   }) &&
           ok;
}

bool CSkinUIElementsHandler::ReadLayoutAttributes(Layout::CGroupLayoutCell& cell,
                                                  const Attributes& attributes) {
    using Layout::CGroupLayoutCell;
    const bool ok = ReadCellAttributes(cell, attributes);
    cell.SetReflow(AttributeEquals(attributes, "reflow", "true"));

    const auto publish = [&](const CSkinProperty& property, auto get, auto set) {
        return Publish(attributes, property, [&] { return new TCaptureValueWrapper(&cell, get, set); });
    };
    const double minSpacing = GetIntAttribute(attributes, "min_spacing", -100);
    const double maxSpacing = GetIntAttribute(attributes, "max_spacing", 100);
    return ok &&
           publish({"layout_type", EParamType::Integer, 0, 2, "horizontal;vertical;stack", "Layout"},
                   &CGroupLayoutCell::GetLayoutType, &CGroupLayoutCell::SetLayoutType) &&
           publish({"spacing", EParamType::Integer, minSpacing, maxSpacing, nullptr, "Spacing"},
                   &CGroupLayoutCell::GetSpacing, &CGroupLayoutCell::SetSpacing) &&
           publish({"reflow", EParamType::Boolean, 0, 1, "Off;On", "Reflow"}, &CGroupLayoutCell::GetReflow,
                   &CGroupLayoutCell::SetReflow);
}

bool CSkinUIElementsHandler::ReadCellAttributes(Layout::IGroupLayoutCell& cell,
                                                const Attributes& attributes) {
    using Layout::IGroupLayoutCell;
    const auto readInt = [&](const char* name, int defaultValue) {
        return GetIntAttribute(attributes, name, defaultValue);
    };
    Layout::CAlignment alignment{EHAlign::Center, EVAlign::Center};
    ReadKeyword(attributes, "internal_h_align", HAlignKeywords, [&](EHAlign h) { alignment.first = h; });
    ReadKeyword(attributes, "internal_v_align", VAlignKeywords, [&](EVAlign v) { alignment.second = v; });
    cell.SetInternalAlignment(alignment);
    cell.SetDisplay(!AttributeEquals(attributes, "display", "false"));
    cell.SetOffset({readInt("h_offset", 0), readInt("v_offset", 0)});
    cell.SetMinSize({readInt("min_width", -1), readInt("min_height", -1)});
    cell.SetMaxSize({readInt("max_width", -1), readInt("max_height", -1)});

    const auto publish = [&](const CSkinProperty& property, auto get, auto set) {
        return Publish(attributes, property, [&] { return new TCaptureValueWrapper(&cell, get, set); });
    };
    const auto publishField = [&](const char* name, const char* title, double min, auto get, auto set,
                                  auto field, Core::IEventProvider* changed = nullptr) {
        return Publish(attributes, {name, EParamType::Integer, min, Unlimited, nullptr, title}, [&] {
            return new TCaptureValueSubStructWrapper(&cell, get, set, field, nullptr, nullptr, changed);
        });
    };
    const auto publishPosition = [&](const char* name, const char* title, int32_t C2DPoint::*field) {
        return Publish(attributes, {name, EParamType::Integer, 0, Unlimited, nullptr, title}, [&] {
            return new TConstCaptureValueSubStructWrapper(&cell, &IGroupLayoutCell::GetPosition, field,
                                                          &cell.GetPositionChangedEvent());
        });
    };
    const auto publishOffset = [&](const char* name, const char* title, int32_t C2DVector::*field) {
        return Publish(attributes, {name, EParamType::Integer, 0, Unlimited, nullptr, title, 0}, [&] {
            return new TCaptureValueSubStructWrapper(&cell, &IGroupLayoutCell::GetOffset,
                                                     &IGroupLayoutCell::SetOffset, field);
        });
    };
    Core::IEventProvider* const sized = &cell.GetSizeChangedEvent();
    return publish({"h_margin", EParamType::Integer, double(readInt("min_h_margin", -100)),
                    double(readInt("max_h_margin", 100)), nullptr, "H Margin"},
                   &IGroupLayoutCell::GetHMargin, &IGroupLayoutCell::SetHMargin) &&
           publish({"v_margin", EParamType::Integer, double(readInt("min_v_margin", -100)),
                    double(readInt("max_v_margin", 100)), nullptr, "V Margin"},
                   &IGroupLayoutCell::GetVMargin, &IGroupLayoutCell::SetVMargin) &&
           publish({"internal_h_align", EParamType::Integer, 0, 2, HAligns, "Internal H-Align"},
                   &IGroupLayoutCell::GetInternalHAlign, &IGroupLayoutCell::SetInternalHAlign) &&
           publish({"internal_v_align", EParamType::Integer, 0, 2, VAligns, "Internal V-Align"},
                   &IGroupLayoutCell::GetInternalVAlign, &IGroupLayoutCell::SetInternalVAlign) &&
           publish({"display", EParamType::Boolean, 0, 1, "false;true", "Display"},
                   &IGroupLayoutCell::GetDisplay, &IGroupLayoutCell::SetDisplay) &&
           publishField("width", "Width", 0, &IGroupLayoutCell::GetSize, &IGroupLayoutCell::SetFixedWidth,
                        &C2DSize::width, sized) &&
           publishField("height", "Height", 0, &IGroupLayoutCell::GetSize, &IGroupLayoutCell::SetFixedHeight,
                        &C2DSize::height, sized) &&
           publishField("min_width", "Min Width", -1, &IGroupLayoutCell::GetMinSize,
                        &IGroupLayoutCell::SetMinSize, &C2DSize::width) &&
           publishField("min_height", "Min Height", -1, &IGroupLayoutCell::GetMinSize,
                        &IGroupLayoutCell::SetMinSize, &C2DSize::height) &&
           publishField("max_width", "Max Width", -1, &IGroupLayoutCell::GetMaxSize,
                        &IGroupLayoutCell::SetMaxSize, &C2DSize::width) &&
           publishField("max_height", "Max Height", -1, &IGroupLayoutCell::GetMaxSize,
                        &IGroupLayoutCell::SetMaxSize, &C2DSize::height) &&
           publishPosition("h_position", "H Position", &C2DPoint::x) &&
           publishPosition("v_position", "V Position", &C2DPoint::y) &&
           publishOffset("h_offset", "Horizontal Offset", &C2DVector::dx) &&
           publishOffset("v_offset", "Vertical Offset", &C2DVector::dy);
}

bool CSkinUIElementsHandler::ReadAlignmentAttributes(Layout::ILayoutOptions* options,
                                                     const Attributes& attributes) {
    using Layout::ILayoutOptions;
    if (!options) return true;
    ReadKeyword(attributes, "h_align", HAlignKeywords, [&](EHAlign align) { options->SetHAlign(align); });
    ReadKeyword(attributes, "v_align", VAlignKeywords, [&](EVAlign align) { options->SetVAlign(align); });
    if (attributes.GetValue("h_position"))
        options->SetHPosition(GetIntAttribute(attributes, "h_position", 0));
    if (attributes.GetValue("v_position"))
        options->SetVPosition(GetIntAttribute(attributes, "v_position", 0));

    const auto readFraction = [&](const char* name, void (ILayoutOptions::*set)(float)) {
        const char* const text = attributes.GetValue(name);
        double number;
        if (text && *text && text[std::strlen(text) - 1] == '%' &&
            Core::CCharString::ParseDouble(text, &number) > 0)
            (options->*set)(static_cast<float>(number * 0.01));
    };
    readFraction("width", &ILayoutOptions::SetWidthFraction);
    readFraction("height", &ILayoutOptions::SetHeightFraction);
    options->SetFlex(Containers::GetFloatAttribute(attributes, "flex", 0));

    const auto publish = [&](const CSkinProperty& property, auto get, auto set) {
        return Publish(attributes, property, [&] { return new TCaptureValueWrapper(options, get, set); });
    };
    return publish({"h_align", EParamType::Integer, 0, 2, HAligns, "H Align"}, &ILayoutOptions::GetHAlign,
                   &ILayoutOptions::SetHAlign) &&
           publish({"v_align", EParamType::Integer, 0, 2, VAligns, "V Align"}, &ILayoutOptions::GetVAlign,
                   &ILayoutOptions::SetVAlign) &&
           publish({"flex", EParamType::Real, 0, 100, "%.0f", "Flex"}, &ILayoutOptions::GetFlex,
                   &ILayoutOptions::SetFlex);
}

bool CSkinUIElementsHandler::PublishPushedState(CPushableWidgetState& state, const Attributes& attributes) {
    return Publish(attributes, {"pushed", EParamType::Boolean, 0, 1, "up;down", "Pushed"}, [&] {
        return new TConstCaptureValueWrapper(&state, &CPushableWidgetState::IsPushed,
                                             &state.GetPushedChangedEvent());
    });
}

} // namespace Brisk::AppEngine
