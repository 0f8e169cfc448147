/*
 * Loads a skin into a window by parsing its file twice. The first pass finds out which objects the
 * elements refer to; the second builds the widgets, so what nobody refers to need not be created.
 * In the second pass the begin of the root element sets up the model, the window and the root
 * cell, and its end builds what the elements between have gathered. Both handlers work on the
 * state stack of the elements handler, where the push at the begin has its pop at the end.
 */
#include "skin/ui/SkinUIFactory.h"

#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "gui/graphics/ImageGraphics.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/light/LightWidgets.h"

namespace Brisk::AppEngine {

using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using DataModel::Objects::EParamType;

namespace {

constexpr const char* EngineVersion = "1.9.5";

// What the window shows behind its widgets, and how large it is.
struct CBackground {
    std::unique_ptr<Graphics::I2DGraphics> drawer;
    CWidgetSize size;
};

// The drawer in the result is never null: without an image it fills with a colour. The size comes
// from "width" and "height" first, then from an image that is not repeated, and else follows the
// content.
CBackground ReadBackground(CSkinUIElementsHandler& elements,
                           const Containers::IConstNamedAttributes& attributes, Core::C2DSize current) {
    CBackground background;
    const CSkinImage image = elements.ReadImage(attributes, {"background_image"});
    const bool isRepeated = AttributeEquals(attributes, "repeat", "true");
    if (image) {
        using Graphics::CImageGraphics;
        auto drawer = std::make_unique<CImageGraphics>();
        image.ShowIn(*drawer, &CImageGraphics::SetImage, &CImageGraphics::SetAlphaImage);
        if (isRepeated) drawer->SetDrawMode(CImageGraphics::Repeat);
        // Comes after the check for repeating, so "stretch" wins where both are "true". The size
        // of the image still isn't used then, as that depends on "repeat" alone.
        if (AttributeEquals(attributes, "stretch", "true")) drawer->SetDrawMode(CImageGraphics::Stretch);
        if (!isRepeated) background.size.size = drawer->GetImageSize();
        background.drawer = std::move(drawer);
    } else {
        background.drawer = std::make_unique<Graphics::CColorDrawer>(
            CSkinUIElementsHandler::ReadColor(attributes, "background_color", {}), true);
    }
    const int width = GetIntAttribute(attributes, "width", -1);
    const int height = GetIntAttribute(attributes, "height", -1);
    // A single given dimension is completed from the current size of the window. With a plain
    // colour, width="300" and a window of 640 x 480, the size is 300 x 480; the width is fixed and
    // the height follows the content.
    if (width != -1 || height != -1)
        background.size.size = {width == -1 ? current.width : width, height == -1 ? current.height : height};
    const bool isSizedByImage = image && !isRepeated;
    background.size.followsWidth = width == -1 && !isSizedByImage;
    background.size.followsHeight = height == -1 && !isSizedByImage;
    return background;
}

} // namespace

CSkinUIFactory::CSkinUIFactory(Core::IMessageLog* log, CSkinParser* parser, ISkinWindow* window,
                               ISkinUI* skinUI, GUI::CResourcesManager& resources)
    : log_(log), parser_(parser), window_(window), elements_(log, parser, skinUI, resources) {}

// Handlers of the previous pass are dropped first, as the two passes treat the same elements
// differently. Warnings of slips are on in the second pass only, since both read the same text.
bool CSkinUIFactory::RunPass(const char* path, bool preParse) {
    log_->AddMessage(2, preParse ? "Pre-Parsing the model..." : "Parsing the skin...");
    parser_->ResetElementHandlers();
    parser_->SetRootElementName("SKIN");
    if (preParse) {
        elements_.RegisterPreParseHandlers();
    } else {
        elements_.RegisterElementHandlers();
        parser_->RegisterElementBeginHandler(
            "SKIN", new Core::TArgReturnCommand<CSkinUIFactory, bool, const Attributes&>(
                        this, &CSkinUIFactory::OnSkinBegin));
        parser_->RegisterElementEndHandler(
            "SKIN", new Core::TReturnCommand<CSkinUIFactory, bool>(this, &CSkinUIFactory::OnSkinEnd));
    }
    parser_->SetWarnOfSlips(!preParse);
    elements_.GetModelFactory().ExportVariables();
    return parser_->Parse(path);
}

bool CSkinUIFactory::PreParse(const char* path) {
    // The skin that was shown before needed other objects.
    elements_.GetModel().GetExposure().Clear();
    // A failure leaves the flag false, so a later Parse runs this pass again.
    return isPreParsed_ = RunPass(path, true);
}

// Runs the first pass itself unless PreParse has succeeded since the last call. The flag is
// cleared whatever the outcome, because the next skin needs a first pass of its own.
bool CSkinUIFactory::Parse(const char* path) {
    const bool ok = (isPreParsed_ || PreParse(path)) && RunPass(path, false);
    isPreParsed_ = false;
    if (!ok) log_->AddMessage(0, "Fatal error: skin parsing failed");
    return ok;
}

bool CSkinUIFactory::OnSkinBegin(const Attributes& attributes) {
    bool ok = elements_.OnRootModelBegin(attributes);
    ReadWindowSettings(attributes);
    ReadRightClickAction(attributes);
    // The call stands before "&& ok" so that it runs even after the model has failed; the failure
    // is still returned at the end.
    ok = CreateRoot(attributes) && ok;
    // Without a value the window keeps the opacity that it has.
    const char* const opacity = attributes.GetValue("window.opacity");
    if (opacity && *opacity)
        window_->SetOpacity(CSkinUIElementsHandler::ReadOpacity(attributes, "window.opacity"));
    return PublishWindow(attributes) && ok;
}

void CSkinUIFactory::ReadWindowSettings(const Attributes& attributes) {
    window_->SetShowInfo(AttributeEquals(attributes, "show_info", "true"));
    window_->SetShowWarnings(!AttributeEquals(attributes, "show_warnings", "false"));
    window_->SetName(attributes.GetValue("name"));
    window_->SetAuthor(attributes.GetValue("author"));
    window_->SetComment(attributes.GetValue("comment"));
    window_->SetEngineVersion(EngineVersion);
    window_->SetLanguageVersion(attributes.GetValue("language_version"));
    // Without the attribute the priority stays as it was. Otherwise "high" gives 2, "normal" gives
    // 1 and any other text 0.
    if (!attributes.GetValue("refresh_priority")) return;
    const bool isHigh = AttributeEquals(attributes, "refresh_priority", "high");
    window_->SetRefreshPriority(isHigh ? 2 : AttributeEquals(attributes, "refresh_priority", "normal"));
}

// Three cases: no attribute sets null, an empty one sets the fallback action, and an id sets null
// until the action of that id is connected.
void CSkinUIFactory::ReadRightClickAction(const Attributes& attributes) {
    const char* const id = attributes.GetValue("right_click_action");
    // An empty id is a way to have nothing happen.
    window_->SetRightClickAction(id && !*id ? &elements_.GetModel().GetFallbackAction() : nullptr);
    if (!id) return;
    if (*id) elements_.GetModelFactory().Connect(window_, &ISkinWindow::SetRightClickAction, id);
    // Also needed for the empty id, since the window would otherwise keep the model's fallback
    // action after the skin ends.
    elements_.AddFallback(id, [window = window_] { window->SetRightClickAction(nullptr); });
}

bool CSkinUIFactory::CreateRoot(const Attributes& attributes) {
    CBackground background = ReadBackground(elements_, attributes, window_->GetSize());
    const bool isLight = !AttributeEquals(attributes, "light_mode", "false");
    CSkinUIElementsHandler::CHandlerState state;
    state.lightWidgets = isLight;
    elements_.SetHandlerState(state);

    // The cell of the window is the container of the outermost state. With a light root it only follows the
    // background, which is a widget then and has all the attributes.
    const bool hasLightRoot = isLight && !AttributeEquals(attributes, "system_widget", "true");
    bool ok;
    // Only one side may release the drawer: the window takes it here, or it stays in the
    // background for the light widget below.
    window_->SetSizeObserver(hasLightRoot ? nullptr : background.drawer.release());
    if (hasLightRoot) {
        ok = elements_.CreateWidgetCell(*window_, Containers::CNamedAttributes(), {{}, true, true});
    } else {
        ok = elements_.ApplyWidgetAttributes(*window_, attributes);
        ok = elements_.CreateWidgetCell(*window_, attributes, background.size) && ok;
    }
    // Set on the outermost state, before the push, so that the state for the content starts with
    // the window as its native parent.
    elements_.GetElementState().nativeParent = window_;

    elements_.PushElementState();
    // Has to come before the root widget is added, as font and colour are read ahead of an
    // element's own work.
    elements_.PushFontAndTextColor(attributes);
    if (!hasLightRoot) return ok;
    auto* const root = new GUI::LightWidgets::CGraphicsLightWidget(background.drawer.release(), 1);
    return elements_.AddSkinWidget(root, attributes, false, background.size) && ok;
}

// Uses the names as they are, without the id of the root. Each is created only if the skin refers
// to it.
bool CSkinUIFactory::PublishWindow(const Attributes& attributes) {
    // This is the default of the parameter: the value from the skin, or 1 if there is none, even
    // where the window has kept another opacity.
    const double opacity = CSkinUIElementsHandler::ReadOpacity(attributes, "window.opacity");
    const bool ok = elements_.PublishNamed(
        {"window.opacity", EParamType::Real, 0, 1, "%.2f", "Window Opacity", opacity}, [this] {
            return new DataModel::TCaptureValueWrapper(window_, &ISkinWindow::GetOpacity,
                                                       &ISkinWindow::SetOpacity);
        });
    return elements_.PublishNamed(
               {"window.loaded", EParamType::Boolean, 0, 1, "Not loaded;Loaded", "Window Loaded", 0},
               [this] {
                   // Read-only for the skin; the event tells when the value changes, as no setter
                   // does.
                   return new DataModel::TConstCaptureValueWrapper(window_, &ISkinWindow::IsLoaded,
                                                                   &window_->GetLoadedEvent());
               }) &&
           ok;
}

bool CSkinUIFactory::OnSkinEnd() {
    // Takes off the state that CreateRoot pushed, so that the widgets are built with the outermost
    // state, the one that holds the window's cell, on top.
    elements_.PopElementState();
    return elements_.BuildWidgets(false);
}

} // namespace Brisk::AppEngine
