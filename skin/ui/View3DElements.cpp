/*
 * Builds 3D views and the objects in their scenes. VIEW_3D makes a viewer widget and puts its
 * scene into the parent3D of the element state. Each object element looks there for its parent,
 * joins it as a child and takes its place, so that objects in its content are nested in it.
 * Numbers of the viewpoint, ratios and some object settings are published for the rest of the
 * skin. Two elements have a hook in the first pass, for references that no attribute lists.
 */
#include "gui/opengl/3DObjectViewer.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

// 3D views, and the objects in them. The objects are no widgets: they lie in the scene of the view around
// them, or in another object.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using namespace GUI::OpenGL;
using Attributes = Containers::IConstNamedAttributes;
using Containers::GetFloatAttribute;
using DataModel::TCaptureValueWrapper;
using DataModel::Objects::EParamType;
using CViewer = CGUI3DObjectViewer;

// One number of the viewpoint. The attribute gives what the view goes back to.
struct CViewpointValue {
    // Both the attribute and the end of the published name.
    const char* name;
    float defaultValue;
    // Range of the published parameter.
    double min;
    double max;
    // Changes what ResetView goes back to, while set changes the present view.
    void (COpenGLWidget::*setDefault)(float);
    float (COpenGLWidget::*get)() const;
    void (COpenGLWidget::*set)(float);
    Core::IEventProvider& (COpenGLWidget::*getChangedEvent)() const;
};

// Exposing, publishing and reading the defaults all loop over this table, so a new row is handled
// in all three. The distance tz is the one value that does not start at 0.
constexpr CViewpointValue Viewpoint[] = {
    {"transform.rx", 0, -180, 180, &COpenGLWidget::SetDefaultRotationX, &COpenGLWidget::GetRotationX,
     &COpenGLWidget::SetRotationX, &COpenGLWidget::GetRotationXEvent},
    {"transform.ry", 0, -180, 180, &COpenGLWidget::SetDefaultRotationY, &COpenGLWidget::GetRotationY,
     &COpenGLWidget::SetRotationY, &COpenGLWidget::GetRotationYEvent},
    {"transform.rz", 0, -180, 180, &COpenGLWidget::SetDefaultRotationZ, &COpenGLWidget::GetRotationZ,
     &COpenGLWidget::SetRotationZ, &COpenGLWidget::GetRotationZEvent},
    {"transform.tx", 0, -10, 10, &COpenGLWidget::SetDefaultTranslationX, &COpenGLWidget::GetTranslationX,
     &COpenGLWidget::SetTranslationX, &COpenGLWidget::GetTranslationXEvent},
    {"transform.ty", 0, -10, 10, &COpenGLWidget::SetDefaultTranslationY, &COpenGLWidget::GetTranslationY,
     &COpenGLWidget::SetTranslationY, &COpenGLWidget::GetTranslationYEvent},
    {"transform.tz", -2, -20, 0, &COpenGLWidget::SetDefaultTranslationZ, &COpenGLWidget::GetTranslationZ,
     &COpenGLWidget::SetTranslationZ, &COpenGLWidget::GetTranslationZEvent}};

// A ratio has no default to go back to and no event for its changes. It is 1 unless the attribute
// says otherwise, and is published with a range from 0 to 1.
struct CRatio {
    const char* name;
    float (COpenGLWidget::*get)() const;
    void (COpenGLWidget::*set)(float);
};

constexpr CRatio Ratios[] = {{"x_ratio", &COpenGLWidget::GetXRatio, &COpenGLWidget::SetXRatio},
                             {"y_ratio", &COpenGLWidget::GetYRatio, &COpenGLWidget::SetYRatio},
                             {"z_ratio", &COpenGLWidget::GetZRatio, &COpenGLWidget::SetZRatio}};

bool IsViewpointSaved(const Attributes& attributes) {
    return Containers::AttributeEquals(attributes, "persistent_viewpoint", "true");
}

// A saved viewpoint is needed even if nothing else in the skin refers to it, so its parameters are
// exposed here. For the id "v" these are "v.transform.rx" to "v.transform.tz". A view without an
// id or without saving has nothing to expose, which is no failure.
bool PreParseView(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    const char* const id = attributes.GetValue("id");
    if (!id || !*id || !IsViewpointSaved(attributes)) return true;
    for (const CViewpointValue& value : Viewpoint)
        ui.GetModelFactory().ExposeIdList((std::string(id) + "." + value.name).c_str());
    return true;
}

bool PublishView(CSkinUIElementsHandler& ui, CViewer& viewer, const Attributes& attributes) {
    bool ok = true;
    // In these loops ok stands behind the call, so that one failure does not keep the other values
    // from being published.
    for (const CRatio& ratio : Ratios)
        ok = ui.Publish(attributes, {ratio.name, EParamType::Real, 0, 1}, [&] {
            return new TCaptureValueWrapper(&viewer, ratio.get, ratio.set);
        }) && ok;
    const Core::IConstCapture& capture = viewer.GetCapture();
    for (const CViewpointValue& value : Viewpoint) {
        ok = ui.Publish(attributes, {value.name, EParamType::Real, value.min, value.max}, [&] {
            // The user can turn the view with the mouse as well as through the parameter. The
            // wrapper therefore gets the event for changes and those for the begin and end of a
            // capture, which the ratios do without.
            return new TCaptureValueWrapper(&viewer, value.get, value.set, nullptr, nullptr,
                                            &(viewer.*value.getChangedEvent)(),
                                            &capture.GetBeginCaptureEvent(), &capture.GetEndCaptureEvent());
        }) && ok;
        // An empty name means that the value was not published, so there is nothing to save.
        const std::string name = CSkinUIElementsHandler::GetPublishedName(attributes, value.name);
        if (!name.empty() && IsViewpointSaved(attributes))
            ui.GetModelFactory().AddPersistentObject(name.c_str());
    }
    // The pairs must all have the same type for the list to be deduced. The function is copied
    // into the lambda by name, as C++17 does not let a lambda capture a structured binding
    // directly.
    for (const auto& [name, get] :
         {std::pair("vendor", &CViewer::GetVendor), std::pair("renderer", &CViewer::GetRenderer),
          std::pair("version", &CViewer::GetVersion)})
        ok = ui.PublishConstString(attributes, name, [&, get = get] {
            return new DataModel::TConstCaptureValueWrapper(&viewer, get);
        }) && ok;
    return ok;
}

bool BeginView(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    // The parent is set inside a view and inside its objects, so a nested view is refused at any
    // depth.
    if (ui.GetElementState().parent3D)
        return ui.GetModelFactory().Fail("Cannot instantiate a 3D viewer within another");
    // The viewer gets the scene, and the pointer is kept to become the parent of the content.
    auto* const scene = new C3DCompositeObject();
    auto* const viewer = new CViewer(scene);
    for (const CRatio& ratio : Ratios)
        (viewer->*ratio.set)(GetFloatAttribute(attributes, ratio.name, 1));
    // Sets just the defaults; ResetView then makes them the present view. Both come before
    // publishing, so that the parameters start with these values.
    for (const CViewpointValue& value : Viewpoint)
        (viewer->*value.setDefault)(GetFloatAttribute(attributes, value.name, value.defaultValue));
    viewer->ResetView();

    const CWidgetSize size = CSkinUIElementsHandler::ReadWidgetSize(attributes);
    viewer->SetSize(size.size);
    bool ok = PublishView(ui, *viewer, attributes);
    ok = ui.ApplyWidgetAttributes(*viewer, attributes) && ok;
    ok = ui.PushNativeWidget(viewer, attributes, size) && ok;
    // Objects in the content now land in this scene. When the element ends, the handler brings
    // back the old state, and objects after it find no parent.
    ui.GetElementState().parent3D = scene;
    return ok;
}

// Takes an object out of its scene when the skin ends. An item of a collection leaves the scene behind, and
// objects in there would still show its model. The object dies with the command, after all that other
// commands do to it.
class CRemoveObject : public virtual Core::ICommand {
public:
    // Both objects must still be there when the command runs.
    CRemoveObject(I3DObject& parent, I3DObject& object) : parent_(parent), object_(object) {}
    void Execute() override { removed_.reset(parent_.RemoveChild(&object_)); }

private:
    I3DObject& parent_;
    I3DObject& object_;
    // Empty until Execute, as the object belongs to its parent before that.
    std::unique_ptr<I3DObject> removed_;
};

// Null outside of a view.
I3DObject* GetParentObject(CSkinUIElementsHandler& ui) {
    I3DObject* const parent = ui.GetElementState().parent3D;
    // The callers give up on null, and the log has its message from here.
    if (!parent) ui.GetModelFactory().Fail("Cannot create 3D Object outside of a 3D Viewer");
    return parent;
}

// The parent has to be fetched before this call, which puts the new object in its place. The
// parent owns the object from here on, and the callers go on to use their pointer.
bool AddObject(CSkinUIElementsHandler& ui, I3DObject& parent, I3DObject* object,
               const Attributes& attributes) {
    parent.AddChild(object);
    ui.GetSkinUI().AddDisconnectCommand(new CRemoveObject(parent, *object));
    ui.GetElementState().parent3D = object;
    return ui.Read3DObjectAttributes(*object, attributes);
}

bool BeginXYCurves(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    I3DObject* const parent = GetParentObject(ui);
    if (!parent) return false;
    // Both axes start on the same fallback curve and are then bound one by one.
    const auto& fallback = ui.GetModel().GetFallbackCurve();
    auto* const curves = new C3DXYZCurves(fallback, fallback);
    bool ok = AddObject(ui, *parent, curves, attributes);
    // The prefix goes before the name of the attribute, which makes "x_curve_id" and "y_curve_id",
    // as the table lists them.
    ui.BindConstCurve(curves->GetXViewer(), attributes, "x_");
    ui.BindConstCurve(curves->GetYViewer(), attributes, "y_");
    ok = ui.ReadCurveViewerConfig(curves->GetXViewer(), attributes, "x_curve.") && ok;
    ok = ui.ReadCurveViewerConfig(curves->GetYViewer(), attributes, "y_curve.") && ok;
    // The element does not change the text colour of the state, so without an attribute the curve
    // has the colour of the text around it.
    curves->SetColor(CSkinUIElementsHandler::ReadColor(attributes, "color", ui.GetElementState().textColor));
    curves->SetSampleCount(Containers::GetIntAttribute(attributes, "positions_count", 1024));
    // Publish is called first, so that the count can be set from the skin even if an attribute was
    // wrong.
    return ui.Publish(attributes, {"positions_count", EParamType::Integer, 0, Unlimited}, [&] {
        return new TCaptureValueWrapper(curves, &C3DXYZCurves::GetSampleCount, &C3DXYZCurves::SetSampleCount);
    }) && ok;
}

bool BeginColorSurface(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    I3DObject* const parent = GetParentObject(ui);
    if (!parent) return false;
    auto* const surface = new C3DColorSurface(ui.GetModel().GetFallbackSurface());
    bool ok = AddObject(ui, *parent, surface, attributes);
    ui.BindConstSurface(surface->GetSurfaceViewer(), attributes);
    ok = ui.ReadSurfaceViewerConfig(surface->GetSurfaceViewer(), attributes) && ok;
    surface->SetLowColor(CSkinUIElementsHandler::ReadColor(attributes, "low_color", {}));
    surface->SetHighColor(CSkinUIElementsHandler::ReadColor(attributes, "high_color", {255, 255, 255}));
    surface->SetDrawStyle(CSkinUIElementsHandler::ReadDrawStyle(attributes));
    // The two names stand for the values 1 and 2.
    return ui.Publish(attributes, {"draw_style", EParamType::Integer, 1, 2, "wireframe;solid"}, [&] {
        return new TCaptureValueWrapper(surface, &C3DColorSurface::GetDrawStyle,
                                        &C3DColorSurface::SetDrawStyle);
    }) && ok;
}

bool BeginGrid(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    I3DObject* const parent = GetParentObject(ui);
    if (!parent) return false;
    const auto& fallback = ui.GetModel().GetFallbackParam().GetInfo();
    auto* const grid = new C3DGrid(fallback, fallback, fallback);
    bool ok = AddObject(ui, *parent, grid, attributes);
    // The pairs hold references, so the loop below changes the configurations of the grid itself,
    // although its variables are const.
    const std::pair<const char*, DataModel::Controls::CParamViewerConfig&> axes[] = {
        {"x_", grid->GetXConfig()}, {"y_", grid->GetYConfig()}, {"z_", grid->GetZConfig()}};
    for (const auto& [prefix, axis] : axes) {
        ok = ui.ReadViewerConfig(axis, attributes, prefix) && ok;
        ui.BindParamInfo(axis, attributes, prefix);
    }
    return ok;
}

bool BeginScriptObject(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    I3DObject* const parent = GetParentObject(ui);
    if (!parent) return false;
    CSkinModelFactory& factory = ui.GetModelFactory();
    IAppScriptEngine* const engine = factory.GetScriptEngine();
    // Without an engine the begin still succeeds. The parent stays the same then, so objects in
    // the content join the parent of this one.
    if (!engine) {
        // The skin does without the object.
        factory.Fail("no script engine available, cannot use script.");
        return true;
    }
    const char* const script = attributes.GetValue("render_script");
    if (!script || !*script) return factory.Fail("render_script attribute is empty");
    // Has to come before the script is added, as the script may use the module.
    engine->Import("OpenGL");
    const char* const id = attributes.GetValue("id");
    auto* const object = new C3DGLScriptObject(factory.AddScript(script, id, id));
    const bool ok = AddObject(ui, *parent, object, attributes);
    ui.GetModel().AddDisconnect(object, 0);
    // Lets the skin have the object drawn anew, by the same call that reports a changed child.
    ui.PublishAction(attributes, "Invalidate", "Invalidate",
                     new Core::TCommand<C3DObjectBase>(object, &C3DObjectBase::OnChildChanged));
    return ok;
}

// A script names model objects in its text and not in attributes, so the list in the table is
// empty and the script itself is searched in the first pass.
bool PreParseScriptObject(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    ui.GetModelFactory().ExposeObjectsOfScript(attributes.GetValue("render_script"),
                                               attributes.GetValue("id"));
    return true;
}

// The references must match the prefixes that the begins pass on. A new prefix there needs its
// attribute here, or the first pass misses the object.
const CUIElements elements{
    {"VIEW_3D", BeginView, "", CUIElement::OwnText, PreParseView},
    {"XY_CURVES_3D", BeginXYCurves, "x_curve_id;y_curve_id", CUIElement::OuterText},
    {"COLOR_SURFACE_3D", BeginColorSurface, "surface_id", CUIElement::OuterText},
    {"GRID_3D", BeginGrid, "x_param_info_id;y_param_info_id;z_param_info_id", CUIElement::OuterText},
    {"GL_SCRIPT_OBJECT_3D", BeginScriptObject, "", CUIElement::OuterText, PreParseScriptObject}};

} // namespace
} // namespace Brisk::AppEngine
