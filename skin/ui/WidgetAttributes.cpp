/*
 * Turns the attributes of a skin element into fonts, text formats, images, cursors and widget
 * settings, and gives widgets and groups their layout cells. AddSkinWidget puts a light widget
 * into its light parent or wraps it in a native host; hosts and edit boxes go through
 * PushNativeWidget, which also queues the command that makes the view later. The methods share the
 * current element state: they read the parents, font and container from it, then leave their own
 * there for the elements inside. Cells and open commands must therefore be made before the state
 * moves on to the new widget. Failures are returned as false, mostly after the remaining steps
 * have still been done.
 */
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/light/LightWidgetAdapter.h"
#include "skin/ui/SkinUIElementsHandler.h"

#include <algorithm>
#include <cstring>

// How elements bring widgets and cells into the skin, and what their attributes say about them.
namespace Brisk::AppEngine {

using namespace DataModel::Objects;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;

namespace {

using Attributes = Containers::IConstNamedAttributes;
using Path = std::unique_ptr<char[]>;

// Makes the view of a widget, or attaches a tooltip or menu.
class COpenCommand : public virtual Core::ICommand {
public:
    // The widget is the object itself where it is one. It comes to lie above the other one.
    COpenCommand(GUI::IChildCreate& object, const CSkinUIElementsHandler::CHandlerState& place,
                 GUI::IWidget* widget)
        : object_(object),
          lightParent_(place.lightParent),
          nativeParent_(place.nativeParent),
          widget_(widget),
          widgetBelow_(place.widgetBelow) {}

    // A light parent wins over a native one. The native parent is used without a test, which holds
    // because QueueOpen makes a command only if at least one of the two is set.
    void Execute() override {
        const bool isOpen = lightParent_ ? object_.CreateOnLightWidget(*lightParent_)
                                         : object_.CreateOnParent(*nativeParent_);
        // Stacking needs both views, so it is left out if this one did not open or the lower one
        // was not made.
        if (isOpen && widget_ && widgetBelow_ && widgetBelow_->IsCreated()) widget_->MoveAbove(*widgetBelow_);
    }

private:
    // The command owns none of these objects, so they must live until it has run or was removed.
    // The pointers are copied when the command is queued, since the element state has changed by
    // the time it runs.
    GUI::IChildCreate& object_;
    GUI::ILightWidget* lightParent_;
    GUI::IWidget* nativeParent_;
    GUI::IWidget* widget_;
    GUI::IWidget* widgetBelow_;
};

} // namespace

void CSkinUIElementsHandler::PushFontAndTextColor(const Attributes& attributes) {
    CElementState& state = GetElementState();
    // The attributes are read into a new font object, because the old one sits behind a shared
    // pointer that others may still hold.
    auto font = std::make_shared<Graphics::CSharedFont>(*state.font);
    ReadFontAttributes(*font, attributes);
    state.font = std::move(font);
    // The colour so far is the default, so an element without its own colour keeps that of its
    // surroundings.
    state.textColor = ReadColor(attributes, "text_color", state.textColor);
}

// Font and colour come from the element state, not from the attributes, so PushFontAndTextColor
// has to run first if the element brings its own. Unknown keywords are no error: the result is
// always true.
bool CSkinUIElementsHandler::ReadTextFormat(Graphics::CTextDrawer& drawer, const Attributes& attributes) {
    using Graphics::CTextDrawer;
    using Graphics::CTextFormat;
    drawer.SetFont(*GetElementState().font);
    drawer.SetTextColor(GetElementState().textColor);
    drawer.SetTransparentBackground(true);

    static constexpr std::pair<const char*, int> FittingModes[] = {{"truncate", CTextDrawer::Truncate},
                                                                   {"ellipsis", CTextDrawer::Ellipsis},
                                                                   {"abbreviate", CTextDrawer::Abbreviate}};
    // Without a match the drawer keeps the fitting mode it had.
    for (const auto& [keyword, mode] : FittingModes)
        if (AttributeEquals(attributes, "fit_text", keyword)) drawer.SetFittingMode(mode);

    CTextFormat format;
    // Starts from no flags, so one line is the rule: without attributes the result is SingleLine,
    // with multiline='true' word_break='true' it is WordBreak alone. An alignment that is not
    // named below keeps the default of the format.
    format.flags = 0;
    if (!AttributeEquals(attributes, "multiline", "true")) format.flags |= CTextFormat::SingleLine;
    if (AttributeEquals(attributes, "word_break", "true")) format.flags |= CTextFormat::WordBreak;
    if (AttributeEquals(attributes, "text_h_align", "left")) format.hAlign = Core::Align::EHAlign::Left;
    if (AttributeEquals(attributes, "text_h_align", "right")) format.hAlign = Core::Align::EHAlign::Right;
    if (AttributeEquals(attributes, "text_v_align", "top")) format.vAlign = Core::Align::EVAlign::Top;
    if (AttributeEquals(attributes, "text_v_align", "bottom")) format.vAlign = Core::Align::EVAlign::Bottom;
    drawer.SetTextFormat(format);
    return true;
}

// Sets up the box from the element state and the attributes, then passes it to PushNativeWidget,
// which makes it the parent for what follows. A failure in the attributes does not keep the box
// from being added; it only shows in the result.
bool CSkinUIElementsHandler::ReadTextEditBoxAttributes(GUI::Widgets::CTextEditBoxBase* box,
                                                       const Attributes& attributes) {
    // A colour counts only if its text contains a '#'. Otherwise the box keeps the background it
    // has.
    const auto hasColor = [&](const char* name) {
        const char* const text = attributes.GetValue(name);
        return text && std::strchr(text, '#');
    };
    box->SetTextColor(GetElementState().textColor);
    // Sets both backgrounds, so it must come before background_edit_color, which then replaces the
    // edit part only.
    if (hasColor("background_color")) {
        const Graphics::CRGBColor color = ReadColor(attributes, "background_color", {});
        box->SetBackgroundColor(color);
        box->SetEditBackgroundColor(color);
    }
    if (hasColor("background_edit_color"))
        box->SetEditBackgroundColor(ReadColor(attributes, "background_edit_color", {}));
    // Edges are on unless the attribute is 'false', while live update below is off unless it is
    // 'true'.
    box->SetBordered(!AttributeEquals(attributes, "show_edges", "false"));
    box->SetFont(*GetElementState().font);
    box->SetLiveUpdate(AttributeEquals(attributes, "change_on_type", "true"));
    const bool ok = ApplyWidgetAttributes(*box, attributes);
    // Missing sizes become 100 by 20 here; the box does not use the -1 convention of
    // ReadWidgetSize.
    const Core::C2DSize size(GetIntAttribute(attributes, "width", 100),
                             GetIntAttribute(attributes, "height", 20));
    return PushNativeWidget(box, attributes, {size}) && ok;
}

// Finds the image and its masks by the same name parts. The last part must not be null; an empty
// one is left out, so that it adds nothing to the name.
CSkinImage CSkinUIElementsHandler::ReadImage(const Attributes& attributes, std::vector<const char*> parts,
                                             const char* last) {
    if (*last) parts.push_back(last);
    CSkinParser& parser = modelFactory_.GetParser();
    // The attribute ignore_mask_files switches off both masks at once, the other two one mask
    // each.
    const auto isIgnored = [&](const char* name) {
        return AttributeEquals(attributes, "ignore_mask_files", "true") ||
               AttributeEquals(attributes, name, "true");
    };
    CSkinImage result;
    const Path file(parser.FindFileAttribute(attributes, parts));
    // No file is not a fault here: the result is empty and nothing is warned about.
    if (!file || !*file.get()) return result;
    Path maskFile;
    // An ignored mask leaves the path null, and the image is then requested with a null mask name.
    if (!isIgnored("ignore_mask_file"))
        maskFile.reset(parser.FindFileAttribute(attributes, parts, {"_mask"}));
    Path mouseMaskFile;
    if (!isIgnored("ignore_mouse_mask_file"))
        mouseMaskFile.reset(parser.FindFileAttribute(attributes, parts, {"_mouse", "_mask"}));

    Graphics::CGraphicResourcesManager& resources = resources_.GetGraphicResourcesManager();
    result.image.reset(resources.GetImageWithMask(file.get(), maskFile.get(), &result.hasAlpha));
    // Only warns. The caller can tell the failure by the empty image.
    if (!result.image) modelFactory_.Warn("'" + std::string(file.get()) + "': could not load image.");
    // A mouse mask of its own goes before anything derived from the alpha.
    if (mouseMaskFile) {
        result.mouseMask.reset(resources.GetMaskBitmap(mouseMaskFile.get()));
    } else if (result.hasAlpha) {
        // What cannot be seen does not take the mouse. The alpha came with the mask, if there is one.
        result.mouseMask.reset(resources.GetMaskBitmap(maskFile.get()));
        if (!result.mouseMask) result.mouseMask.reset(resources.GetAlphaMaskBitmap(file.get()));
    }
    return result;
}

// Returns null without a cursor attribute as well as after a fault, and ApplyBaseAttributes then
// leaves the cursor of the widget alone. Faults are warned about but do not make the skin fail.
std::unique_ptr<GUI::ICursor> CSkinUIElementsHandler::ReadCursor(const Attributes& attributes) {
    // The position in this table is the number given to CreateSystemCursor, so the order must
    // stay: 'normal' is 0, 'hand' is 1, 'size_h' is 6. A name put in between would shift all that
    // follow.
    static constexpr const char* SystemCursors[] = {
        "normal", "hand",         "cross",         "wait", "up",      "size",  "size_h",
        "size_v", "size_up_left", "size_up_right", "no",   "working", "Ibeam", "open_hand"};
    static constexpr char SystemPrefix[] = "system::";

    const char* const text = attributes.GetValue("cursor");
    if (!text || !*text) return nullptr;
    const auto warn = [&](const char* name, const char* fault) {
        modelFactory_.Warn("'" + std::string(name) + "': " + fault + ". Using default cursor instead.");
    };
    // The prefix may stand anywhere in the text; the name is all that comes after it. So
    // 'system::size_h' looks for 'size_h'.
    if (const char* const found = std::strstr(text, SystemPrefix)) {
        const char* const name = found + std::strlen(SystemPrefix);
        // The comparison is exact and minds the case: 'Ibeam' is known, 'ibeam' is not.
        const auto known = std::find_if(std::begin(SystemCursors), std::end(SystemCursors),
                                        [&](const char* cursor) { return std::strcmp(cursor, name) == 0; });
        if (known != std::end(SystemCursors))
            return std::unique_ptr<GUI::ICursor>(
                resources_.CreateSystemCursor(static_cast<int>(known - std::begin(SystemCursors))));
        warn(name, "unknown system cursor");
        return nullptr;
    }
    const Path file(modelFactory_.GetParser().GetFileAttribute(attributes, "cursor", nullptr, nullptr));
    std::unique_ptr<GUI::ICursor> cursor(resources_.CreateCursorFromFile(file.get()));
    if (!cursor) warn(file.get(), "could not load cursor");
    return cursor;
}

// A percent sign anywhere switches to hundredths: '50%' gives 50 / 100 = 0.5, and '150%' gives
// 1.5, which is cut to 1. Without the attribute the result is 1.
double CSkinUIElementsHandler::ReadOpacity(const Attributes& attributes, const char* name) {
    const char* const text = attributes.GetValue(name);
    const bool isPercentage = text && std::strchr(text, '%');
    const double opacity = isPercentage ? Containers::GetDoubleAttribute(attributes, name, 100) / 100
                                        : Containers::GetDoubleAttribute(attributes, name, 1);
    // This way round a NaN is 0.
    return std::min(std::max(0.0, opacity), 1.0);
}

// The part common to native and light widgets. It first applies the given attributes, leaving
// alone what is not given, then publishes the live state of the widget as parameters.
bool CSkinUIElementsHandler::ApplyBaseAttributes(GUI::IWidgetBase& widget, const Attributes& attributes) {
    using GUI::IObject;
    using GUI::IWidgetBase;
    const auto isGiven = [&](const char* name) {
        const char* const text = attributes.GetValue(name);
        return text && *text;
    };
    // The cursor object is destroyed at the end of this statement.
    if (const auto cursor = ReadCursor(attributes)) widget.SetCursor(cursor.get());
    // Any value but 'false' shows the widget, even an empty one; auto_focus below is read in the
    // same way.
    if (attributes.GetValue("visible")) widget.SetVisible(!AttributeEquals(attributes, "visible", "false"));
    if (attributes.GetValue("auto_focus"))
        widget.SetFocusOnMouseOver(!AttributeEquals(attributes, "auto_focus", "false"));
    // Kept for the end of the chain below, so that a failure here does not prevent the parameters
    // from being published.
    const bool ok = modelFactory_.CreateEnabledParam(widget, attributes, nullptr);
    // An empty text counts as not given, unlike for 'visible'.
    if (isGiven("opacity")) widget.SetAlpha(static_cast<float>(ReadOpacity(attributes, "opacity")));

    // The first parameter that cannot be published ends the chain. The wrapper for mouse_over has
    // no setter, as only the mouse can change it; focus and opacity can also be set. Each wrapper
    // gets the event of the widget that tells of changes.
    return Publish(attributes, {"mouse_over", EParamType::Boolean, 0, 1, nullptr, nullptr, 0},
                   [&] {
                       return new DataModel::TConstCaptureValueWrapper(&widget, &IWidgetBase::IsMouseOver,
                                                                       &widget.GetMouseOverChangedEvent());
                   }) &&
           Publish(attributes, {"focus", EParamType::Boolean, 0, 1, nullptr, nullptr, 0},
                   [&] {
                       return new DataModel::TCaptureValueWrapper(&widget, &IObject::HasFocus,
                                                                  &IObject::SetFocus, nullptr, nullptr,
                                                                  &widget.GetFocusChangedEvent());
                   }) &&
           Publish(attributes, {"opacity", EParamType::Real, 0, 1},
                   [&] {
                       return new DataModel::TCaptureValueWrapper(&widget, &IObject::GetAlpha,
                                                                  &IObject::SetAlpha, nullptr, nullptr,
                                                                  &widget.GetAlphaChangedEvent());
                   }) &&
           ok;
}

bool CSkinUIElementsHandler::ApplyWidgetAttributes(GUI::IWidget& widget, const Attributes& attributes) {
    // An attribute is off if it is there with any value but 'true', so a missing one switches
    // nothing off.
    const auto isOff = [&](const char* name) {
        return attributes.GetValue(name) && !AttributeEquals(attributes, name, "true");
    };
    // The later test wins: offscreen_type='card' alone gives 1, but together with buffered='false'
    // it gives 0. Without any of these attributes the mode is 2.
    int buffer = 2;
    if (AttributeEquals(attributes, "offscreen_type", "card")) buffer = 1;
    if (AttributeEquals(attributes, "offscreen_type", "none") || isOff("anti_flicker") || isOff("buffered"))
        buffer = 0;
    widget.SetPaintBufferMode(buffer);
    if (skinUI_.GetRefreshPriority() >= 2) widget.SetRefreshPosting(true);
    return ApplyBaseAttributes(widget, attributes);
}

// Light widgets get a layer only on request, whereas native ones are buffered unless told
// otherwise.
bool CSkinUIElementsHandler::ApplyLightWidgetAttributes(GUI::ILightWidget& widget,
                                                        const Attributes& attributes) {
    // If 'buffered' is there, it alone decides: buffered='false' anti_flicker='true' gives no
    // layer.
    const char* const switchName = attributes.GetValue("buffered") ? "buffered" : "anti_flicker";
    widget.SetLayered(AttributeEquals(attributes, switchName, "true"));
    return ApplyBaseAttributes(widget, attributes);
}

// A size that is missing, or given as -1, is to be followed and is stored as 0. With only
// width='40' the result is 40 by 0, with followsHeight set and followsWidth not.
CWidgetSize CSkinUIElementsHandler::ReadWidgetSize(const Attributes& attributes) {
    const int width = GetIntAttribute(attributes, "width", -1);
    const int height = GetIntAttribute(attributes, "height", -1);
    return {{width == -1 ? 0 : width, height == -1 ? 0 : height}, width == -1, height == -1};
}

// The last step makes the widget the light parent of the elements inside it, whichever way it was
// added. The result covers attributes and cell, but the widget is added even if one of them fails.
bool CSkinUIElementsHandler::AddSkinWidget(GUI::ILightWidget* widget, const Attributes& attributes,
                                           bool isMouseSensitive, const CWidgetSize& size) {
    // The default depends on the kind of widget: a sensitive one must be switched off with
    // 'false', any other one switched on with 'true'.
    widget->SetMouseSensitive(isMouseSensitive ? !AttributeEquals(attributes, "mouse_sensitive", "false")
                                               : AttributeEquals(attributes, "mouse_sensitive", "true"));
    GUI::ILightWidget* const parent = GetElementState().lightParent;
    bool ok;
    // Staying light needs a light parent, a state that allows light widgets and no wish for a
    // system widget. If one of these is missing, the widget gets a native host.
    if (parent && GetElementState().lightWidgets && !AttributeEquals(attributes, "system_widget", "true")) {
        skinUI_.AddLightWidget(widget);
        ok = ApplyLightWidgetAttributes(*widget, attributes);
        ok = CreateLightWidgetCell(*widget, attributes, size) && ok;
        parent->AddChild(widget, 0);
    } else {
        // General attributes and the cell go to the host here, not to the light widget inside it.
        auto* const host = new GUI::CLightWidgetAdapter(widget, 1);
        ok = ApplyWidgetAttributes(*host, attributes);
        ok = PushNativeWidget(host, attributes, size) && ok;
    }
    // Has to come after PushNativeWidget, which sets the light parent to null. Before
    // CreateLightWidgetCell it would be wrong too, as the state still has to describe the
    // surroundings there.
    GetElementState().lightParent = widget;
    return ok;
}

bool CSkinUIElementsHandler::PushNativeWidget(GUI::ICreatableWidget* widget, const Attributes& attributes,
                                              const CWidgetSize& size) {
    skinUI_.AddWidget(widget);
    // The cell and the open command read the parents from the state, so both come before the
    // assignments below. The other way round the widget would be opened as a child of itself.
    const bool ok = CreateWidgetCell(*widget, attributes, size);
    QueueOpen(*widget, widget);
    CElementState& state = GetElementState();
    state.nativeParent = widget;
    // The light parent would win over the new native one in COpenCommand, so it has to go. The
    // widget below belongs to the surroundings and must not reach commands for the elements
    // inside.
    state.lightParent = nullptr;
    state.widgetBelow = nullptr;
    return ok;
}

// Without a widget the command opens the window but leaves out the stacking.
void CSkinUIElementsHandler::QueueOpenWindow(GUI::IChildCreate& window) { QueueOpen(window, nullptr); }

// Without a parent nothing is queued, which COpenCommand relies on. The address of the skin UI is
// the key by which RemoveOpenCommand finds all commands of this skin.
void CSkinUIElementsHandler::QueueOpen(GUI::IChildCreate& object, GUI::IWidget* widget) {
    const CElementState& state = GetElementState();
    if (state.lightParent || state.nativeParent)
        openList_->AddOpenCommand(&skinUI_, new COpenCommand(object, state, widget));
}

// The attribute margin stands in for whichever of the two others is missing: margin='4'
// h_margin='10' gives 10 across and 4 down.
template <class Cell, class Widget>
Cell* CSkinUIElementsHandler::CreateCell(Widget& widget, const Attributes& attributes,
                                         const CWidgetSize& size) {
    const int margin = GetIntAttribute(attributes, "margin", 0);
    auto* const cell = new Cell(widget, GetIntAttribute(attributes, "h_margin", margin),
                                GetIntAttribute(attributes, "v_margin", margin),
                                GetIntAttribute(attributes, "spacing", 0), ReadLayoutType(attributes));
    cell->SetAutoWidth(size.followsWidth);
    cell->SetAutoHeight(size.followsHeight);
    // If both directions follow, there is no size to prefer. If only one does, the size is still
    // set, with 0 from ReadWidgetSize for the direction that follows.
    if (!(size.followsWidth && size.followsHeight)) cell->SetPreferredSize(size.size);
    return cell;
}

// The cell is inserted even if its layout attributes were faulty, but 'visible' is published only
// if both steps succeeded. That parameter reads and sets the cell, not the widget.
bool CSkinUIElementsHandler::AddWidgetCell(GUI::CWidgetBaseLayoutCell* cell, const Attributes& attributes) {
    using GUI::CWidgetBaseLayoutCell;
    bool ok = ReadLayoutAttributes(*cell, attributes);
    ok = InsertCell(cell, attributes) && ok;
    return ok && Publish(attributes, {"visible", EParamType::Boolean, 0, 1, "Hide;Show"}, [&] {
               return new DataModel::TCaptureValueWrapper(cell, &CWidgetBaseLayoutCell::IsVisible,
                                                          &CWidgetBaseLayoutCell::SetVisible);
           });
}

bool CSkinUIElementsHandler::CreateWidgetCell(GUI::IWidget& widget, const Attributes& attributes,
                                              const CWidgetSize& size) {
    auto* const cell = CreateCell<GUI::CWidgetLayoutCell>(widget, attributes, size);
    // This is the light parent around the widget, or null if there is none. PushNativeWidget
    // clears it only after the cell was made.
    cell->SetReferenceWidget(GetElementState().lightParent);
    return AddWidgetCell(cell, attributes);
}

bool CSkinUIElementsHandler::CreateLightWidgetCell(GUI::ILightWidget& widget, const Attributes& attributes,
                                                   const CWidgetSize& size) {
    return AddWidgetCell(CreateCell<GUI::CLightWidgetLayoutCell>(widget, attributes, size), attributes);
}

// Anything but the two known names, also a missing attribute, gives a vertical layout.
Layout::ELayoutType CSkinUIElementsHandler::ReadLayoutType(const Attributes& attributes) {
    if (AttributeEquals(attributes, "layout_type", "row")) return Layout::ELayoutType::Horizontal;
    if (AttributeEquals(attributes, "layout_type", "layer_stack")) return Layout::ELayoutType::Stack;
    return Layout::ELayoutType::Vertical;
}

// Unlike CreateCell, this hands on the -1 of a missing direction as part of the preferred size,
// together with the automatic flag for it.
void CSkinUIElementsHandler::ReadCellSize(Layout::IGroupLayoutCell& cell, const Attributes& attributes) {
    const Core::C2DSize size(GetIntAttribute(attributes, "width", -1),
                             GetIntAttribute(attributes, "height", -1));
    cell.SetAutoWidth(size.width == -1);
    cell.SetAutoHeight(size.height == -1);
    cell.SetPreferredSize(size);
}

// Makes a cell that has no widget and only arranges others. The caller chooses the type;
// layout_type is not read here. The cell is inserted even if its layout attributes were faulty.
bool CSkinUIElementsHandler::CreateGroupCell(const Attributes& attributes, Layout::ELayoutType type) {
    const int margin = GetIntAttribute(attributes, "margin", 0);
    auto* const cell = new Layout::CGroupLayoutCell({}, GetIntAttribute(attributes, "h_margin", margin),
                                                    GetIntAttribute(attributes, "v_margin", margin),
                                                    GetIntAttribute(attributes, "spacing", 0), type);
    const bool ok = ReadLayoutAttributes(*cell, attributes);
    ReadCellSize(*cell, attributes);
    return InsertCell(cell, attributes) && ok;
}

// Returns the options of the new place, or null if there is no container or it did not take the
// cell. In both cases the cell becomes a root cell, as it does when it goes into a root container;
// in any other container it does not.
Layout::ILayoutOptions* CSkinUIElementsHandler::PlaceCell(Layout::IGroupLayoutCell* container,
                                                          Layout::ILayoutCell* cell) {
    // Of the outermost cells the skin keeps track: the container may belong to another one.
    const bool isOutermost = !container || IsRoot(container);
    Layout::ILayoutOptions* const options =
        container ? container->InsertCell(cell, Layout::CLayoutOptions(), isOutermost ? 0 : 1) : nullptr;
    // A table without a row takes nothing.
    if (isOutermost || !options) skinUI_.SetRootCell(cell);
    return options;
}

bool CSkinUIElementsHandler::InsertCell(Layout::IGroupLayoutCell* cell, const Attributes& attributes) {
    // Fetches the old container and makes the new cell the current one in a single step, so
    // elements that follow go into this cell, even if placing it fails.
    Layout::IGroupLayoutCell* const container = std::exchange(GetElementState().container, cell);
    // The options are null if the cell found no place, and are handed on like that.
    return ReadAlignmentAttributes(PlaceCell(container, cell), attributes);
}

} // namespace Brisk::AppEngine
