#pragma once

#include "datamodel/controls/ActionControl.h"
#include "datamodel/controls/GraphViewer.h"
#include "datamodel/controls/ParamControl.h"
#include "gui/core/ResourcesManager.h"
#include "gui/core/TextEditBox.h"
#include "gui/core/Tooltip.h"
#include "gui/graphics/Font.h"
#include "gui/graphics/TextDrawer.h"
#include "gui/opengl/3DGraphs.h"
#include "skin/model/SkinModelFactory.h"
#include "skin/ui/SkinImage.h"
#include "skin/ui/SkinProperty.h"
#include "skin/ui/SkinUI.h"
#include "skin/ui/WidgetOpenList.h"

#include <functional>
#include <string>
#include <vector>

namespace Brisk::GUI {
class CWidgetBaseLayoutCell;
}

namespace Brisk::AppEngine {

class CMenuItemConnect;
class CPopupMenuWidget;

// An element that the application supplies; see CSkinUIElementsHandler::AddCustomElement.
class ICustomElement {
public:
    virtual ~ICustomElement() = default;
    // In the first pass: notes the ids that the element needs. Both return false when there is no element.
    virtual bool PreParse(const Containers::IConstNamedAttributes& attributes) = 0;
    virtual bool Parse(const Containers::IConstNamedAttributes& attributes) = 0;
};

// What a widget is added with. The cell follows its content where it is told to; otherwise it has the given
// size.
struct CWidgetSize {
    Core::C2DSize size;
    bool followsWidth = false;
    bool followsHeight = false;
};

// Builds the widgets of a skin, or of one item of a collection in it, from elements that a parser reads.
//
// The functions of the elements lie in files of their own (see UIElements.h). They create what the element
// stands for, on the model's fallback objects, and then use the steps below: to read groups of attributes, to
// find a place in the trees of widgets and cells, to connect to the model, and to let the skin reach
// properties of the result. What a step adds is handed over at once. Steps that return a bool tell whether
// all went well; a begin function runs all of its steps and returns false if any did.
//
// On the thread of the GUI.
//
// SkinUIElementsHandler.cpp has the state around each element. The steps lie in WidgetAttributes.cpp
// (widgets and their cells), AttributeGroups.cpp (colours, fonts, alignment and the like) and Bindings.cpp
// (objects of the model).
class CSkinUIElementsHandler {
public:
    using Attributes = Containers::IConstNamedAttributes;

    // Where elements are placed, and how they look if they do not say. Items of a collection start from that
    // of its element, so everything here belongs to the skin around.
    struct CHandlerState {
        // Null before there is a root.
        Layout::IGroupLayoutCell* container = nullptr;
        // The cell of the container behind which the next one comes; null for the beginning. Both this and
        // `rowInsertAfter` only count while a state is stored.
        Layout::ILayoutCell* insertAfter = nullptr;
        Layout::CTableLayoutCell* table = nullptr;
        Layout::ITableLayoutRow* rowInsertAfter = nullptr;
        // Cells that go into the table belong to the row around them.
        bool isInRow = false;
        // The native widget around, and the innermost light widget in it; both may be null.
        GUI::IWidget* nativeParent = nullptr;
        GUI::ILightWidget* lightParent = nullptr;
        // The native widget that was added last in the same native parent. The next one lies just above it.
        GUI::IWidget* widgetBelow = nullptr;
        GUI::OpenGL::I3DObject* parent3D = nullptr;
        std::shared_ptr<const Graphics::CSharedFont> font;
        Graphics::CRGBColor textColor;
        // Whether widgets may do without a view of their own.
        bool lightWidgets = true;

        // Nowhere, with the default font in normal weight, in black.
        CHandlerState();
    };

    // What surrounds an element. Its begin may change it for the content.
    struct CElementState : CHandlerState {
        explicit CElementState(const CHandlerState& state) : CHandlerState(state) {}

        // Both are null outside of menus.
        CPopupMenuWidget* popupMenu = nullptr;
        CMenuItemConnect* menuItem = nullptr;
    };

    // Registers all handlers with the parser. Items of a collection give the skin around them. Nothing is
    // owned.
    CSkinUIElementsHandler(Core::IMessageLog* log, CSkinParser* parser, ISkinUI* skinUI,
                           GUI::CResourcesManager& resources, ISkinUI* parentUI = nullptr);
    CSkinUIElementsHandler(const CSkinUIElementsHandler&) = delete;
    CSkinUIElementsHandler& operator=(const CSkinUIElementsHandler&) = delete;
    ~CSkinUIElementsHandler();

    // For those who run the passes.

    // The first pass notes what elements refer to; the second builds them.
    void RegisterPreParseHandlers();
    void RegisterElementHandlers();
    // Elements of that name, also of a built-in one, are made by this one from now on.
    void AddCustomElement(const char* name, std::unique_ptr<ICustomElement> element);
    // The begin of a root, which has a model.
    bool OnRootModelBegin(const Attributes& attributes);
    // The end of a root: compiles the model and makes the views of all widgets. A link item of a collection
    // shows nothing.
    bool BuildWidgets(bool isLinkItem);
    // Drops all that waits for the end, and starts from nowhere.
    void Reset();
    // The state around the outermost elements; setting it also sets where its containers take new cells.
    void SetHandlerState(const CHandlerState& state);
    // For items that are made while the skin around them is still being built: the list of that skin. Once it
    // was built, the list is gone.
    void SetWidgetOpenList(std::shared_ptr<ISkinWidgetOpenList> list);
    std::shared_ptr<ISkinWidgetOpenList> GetWidgetOpenList() const { return openList_; }
    // Whether the root starts to lay out its content when the widgets are built, as it does unless told
    // otherwise.
    void SetRootLayoutEnable(bool enable) { enableRootLayout_ = enable; }

    // For elements.

    CSkinModelFactory& GetModelFactory() { return modelFactory_; }
    ISkinModel& GetModel() { return skinUI_.GetSkinModel(); }
    ISkinUI& GetSkinUI() { return skinUI_; }
    // Null outside of collections.
    ISkinUI* GetParentUI() { return parentUI_; }
    GUI::CResourcesManager& GetResources() { return resources_; }
    CElementState& GetElementState() { return states_.back(); }
    // The same as it is kept for the items of a collection that stands here. Leaves a mark in the container
    // or table, so that the items of neighbours do not mix.
    CHandlerState GetCurrentState();
    // Around an element. The parser's handlers call them for every element in the table.
    void PushElementState();
    void PopElementState();
    // True for the container, or table, that the outermost elements are in.
    bool IsRoot(const Layout::ILayoutCell* container) const;

    // Text. The font and colour of an element have been read when its begin runs.

    void PushFontAndTextColor(const Attributes& attributes);
    static void ReadFontAttributes(Graphics::IFontDescription& font, const Attributes& attributes);
    // Also sets font and colour. Always true.
    bool ReadTextFormat(Graphics::CTextDrawer& drawer, const Attributes& attributes);
    // Also adds the box, which takes 100 x 20 pixels if not told otherwise.
    bool ReadTextEditBoxAttributes(GUI::Widgets::CTextEditBoxBase* box, const Attributes& attributes);
    void ReadTooltipAttributes(GUI::Widgets::CTooltipBase& tooltip, const Attributes& attributes);

    // Images. The name of the attribute is given in parts, {"image", "_hover"}. Where there is no such
    // attribute, the last parts may be in the name of the file, or there is the image without them.

    // The last part may also be given apart.
    CSkinImage ReadImage(const Attributes& attributes, std::vector<const char*> parts, const char* last = "");
    // Gives a drawer the images of its states: the first `count` of normal, disabled, mouse over, focus and
    // pushed. What has no image of its own gets the normal one.
    template <class Drawer>
    void ReadStateImages(Drawer& drawer, const Attributes& attributes,
                         const std::vector<const char*>& parts = {"image"}, int count = 5) {
        static constexpr std::pair<const char*, int> States[] = {
            {"", 1}, {"_disabled", 0}, {"_hover", 3}, {"_focus", 2}, {"_pushed", 4}};
        for (int i = 0; i < count; ++i)
            ShowStateImage(ReadImage(attributes, parts, States[i].first), drawer, States[i].second);
    }

    // Widgets and cells. The new object becomes the place for the content of the element.

    // The size from "width" and "height"; what is not given follows the content.
    static CWidgetSize ReadWidgetSize(const Attributes& attributes);
    // Any light widget. It takes the mouse as "mouse_sensitive" says, else as given.
    bool AddSkinWidget(GUI::ILightWidget* widget, const Attributes& attributes, bool isMouseSensitive,
                       const CWidgetSize& size);
    // A widget that needs a view of its own. Call ApplyWidgetAttributes before.
    bool PushNativeWidget(GUI::ICreatableWidget* widget, const Attributes& attributes,
                          const CWidgetSize& size);
    // Attaches a tooltip or menu to the widget around. It must live until the skin ends.
    void QueueOpenWindow(GUI::IChildCreate& window);
    // Visibility, focus, opacity, cursor and so on, with the parameters for them.
    bool ApplyWidgetAttributes(GUI::IWidget& widget, const Attributes& attributes);
    bool ApplyLightWidgetAttributes(GUI::ILightWidget& widget, const Attributes& attributes);
    // Null for none.
    std::unique_ptr<GUI::ICursor> ReadCursor(const Attributes& attributes);
    // The cell of a widget. The steps above do this.
    bool CreateWidgetCell(GUI::IWidget& widget, const Attributes& attributes, const CWidgetSize& size);
    bool CreateLightWidgetCell(GUI::ILightWidget& widget, const Attributes& attributes,
                               const CWidgetSize& size);
    // A cell that only arranges others.
    bool CreateGroupCell(const Attributes& attributes, Layout::ELayoutType type);
    // "row" and "layer_stack"; anything else is a column.
    static Layout::ELayoutType ReadLayoutType(const Attributes& attributes);
    // Begins a row of the table around.
    void AddTableRow(const Layout::CTableRowOptions& options);
    // Puts any cell into the container. Read its own attributes before.
    bool InsertCell(Layout::IGroupLayoutCell* cell, const Attributes& attributes);
    // Lets a group or table follow its content, but for a given "width" or "height".
    static void ReadCellSize(Layout::IGroupLayoutCell& cell, const Attributes& attributes);

    // Groups of attributes, with the parameters for them.

    bool ReadLayoutAttributes(Layout::CGroupLayoutCell& cell, const Attributes& attributes);
    bool ReadCellAttributes(Layout::IGroupLayoutCell& cell, const Attributes& attributes);
    // The options may be null.
    bool ReadAlignmentAttributes(Layout::ILayoutOptions* options, const Attributes& attributes);
    bool Read3DObjectAttributes(GUI::OpenGL::I3DObject& object, const Attributes& attributes);
    static DataModel::GUIWidgets::E3DDrawStyle ReadDrawStyle(const Attributes& attributes);
    bool PublishPushedState(DataModel::GUIWidgets::CPushableWidgetState& state, const Attributes& attributes);
    // From 0 to 1, as a number or in percent; opaque if not given.
    static double ReadOpacity(const Attributes& attributes, const char* name);
    // "#RRGGBB".
    static Graphics::CRGBColor ReadColor(const Attributes& attributes, const char* name,
                                         Graphics::CRGBColor defaultColor);

    // The model. Each of these connects the target with the object whose id an attribute holds, once all
    // objects exist; without such an object the skin fails. When the skin ends, or the object goes with its
    // item of a collection, the target gets the fallback object. The prefix, such as "x_", stands before the
    // names of attributes, and of parameters behind the id.

    void BindString(Core::TIConnect<DataModel::Objects::ICaptureString>& target, const Attributes& attributes,
                    const char* prefix = "");
    void BindConstString(Core::TIConnect<const DataModel::Objects::IConstCaptureString>& target,
                         const Attributes& attributes, const char* prefix = "");
    void BindParam(Core::TIConnect<DataModel::Objects::ICaptureParam>& target, const Attributes& attributes,
                   const char* prefix = "");
    void BindConstParam(Core::TIConnect<const DataModel::Objects::IConstCaptureParam>& target,
                        const Attributes& attributes);
    void BindParamInfo(DataModel::Controls::CParamViewerConfig& target, const Attributes& attributes,
                       const char* prefix = "");
    void BindConstCurve(Core::TIConnect<const DataModel::Objects::IConstCaptureCurve>& target,
                        const Attributes& attributes, const char* prefix = "");
    void BindConstSurface(Core::TIConnect<const DataModel::Objects::IConstCaptureSurface>& target,
                          const Attributes& attributes);
    // "action", else "action_id".
    void BindAction(Core::TIConnect<DataModel::Objects::IConstAction>& target, const Attributes& attributes);

    // For what is connected in another way: runs when the object of that id goes with its item of a
    // collection, and when the skin ends, so perhaps twice. The id may be null.
    void AddFallback(const char* id, std::function<void()> restore);

    // How values are mapped to positions.
    bool ReadViewerConfig(DataModel::Controls::IParamViewerConfig& config, const Attributes& attributes,
                          const char* prefix = "");
    // Also lets the gestures of the control count as those of the skin.
    bool SetupParamControl(DataModel::Controls::CParamControl& control, const Attributes& attributes,
                           const char* prefix = "");
    bool PublishMeterValue(DataModel::Controls::IParamViewer& meter, const Attributes& attributes);
    bool ReadCurveViewerConfig(DataModel::Controls::ICurveViewer& viewer, const Attributes& attributes,
                               const char* prefix = "");
    bool ReadSurfaceViewerConfig(DataModel::Controls::ISurfaceViewer& viewer, const Attributes& attributes,
                                 const char* prefix = "");

    // These let the skin reach something under "<id>.<name>", if it refers to it. Without an id, or when
    // nobody needs the name, nothing is created and the result is true.

    // `create` returns a new wrapper (CaptureValueWrapper.h) over the property:
    //
    //   ui.Publish(attributes, {"loop", EParamType::Boolean, 0, 1, "false;true", "Loop"}, [&] {
    //       return new DataModel::TCaptureValueWrapper(button, &CButton::GetLoop, &CButton::SetLoop);
    //   });
    template <class Create>
    bool Publish(const Attributes& attributes, CSkinProperty property, Create create) {
        property.name = GetPublishedName(attributes, property.name);
        return property.name.empty() || PublishNamed(property, create);
    }
    // The same under the name as it is.
    template <class Create>
    bool PublishNamed(const CSkinProperty& property, Create create) {
        const char* const name = property.name.c_str();
        const uint32_t flags = modelFactory_.GetExposure().GetParamFlags(name);
        if (flags == 0) return true;
        auto* const param = create();
        param->GetInfo().CopyFrom(property.MakeInfo(param->GetValue()));
        if constexpr (std::is_convertible_v<decltype(param), DataModel::Objects::ICaptureParam*>)
            return GetModel().AddParam(name, param, flags, 1);
        else
            return GetModel().AddConstParam(name, param, flags, 1);
    }
    // A text that does not change by itself.
    template <class Create>
    bool PublishConstString(const Attributes& attributes, const char* property, Create create) {
        const std::string name = GetPublishedName(attributes, property);
        const uint32_t flags = name.empty() ? 0 : modelFactory_.GetExposure().GetStringFlags(name.c_str());
        if (flags == 0) return true;
        auto* const string = create();
        string->GetInfo().SetName(name.c_str());
        return GetModel().AddConstString(name.c_str(), string, flags, 1);
    }
    // Takes over the command. The title may be null.
    bool PublishAction(const Attributes& attributes, const char* property, const char* title,
                       Core::ICommand* command);
    // Empty without an id.
    static std::string GetPublishedName(const Attributes& attributes, const std::string& property);

private:
    static const char* GetId(const Attributes& attributes, const char* prefix, const char* name);
    template <class Object>
    void BindTo(Core::TIConnect<Object>& target, const char* id, Object& fallback);

    bool ApplyBaseAttributes(GUI::IWidgetBase& widget, const Attributes& attributes);
    template <class Cell, class Widget>
    Cell* CreateCell(Widget& widget, const Attributes& attributes, const CWidgetSize& size);
    Layout::ILayoutOptions* PlaceCell(Layout::IGroupLayoutCell* container, Layout::ILayoutCell* cell);
    bool AddWidgetCell(GUI::CWidgetBaseLayoutCell* cell, const Attributes& attributes);
    void QueueOpen(GUI::IChildCreate& object, GUI::IWidget* widget);

    ISkinUI& skinUI_;
    ISkinUI* parentUI_;
    GUI::CResourcesManager& resources_;
    CSkinModelFactory modelFactory_;
    // Around the outermost elements, and around each open one.
    std::vector<CElementState> states_;
    std::shared_ptr<CSkinWidgetOpenList> ownOpenList_ = std::make_shared<CSkinWidgetOpenList>();
    // Where new widgets are noted.
    std::shared_ptr<ISkinWidgetOpenList> openList_ = ownOpenList_;
    bool enableRootLayout_ = true;
    std::vector<std::pair<Core::CCharString, std::unique_ptr<ICustomElement>>> customElements_;
};

} // namespace Brisk::AppEngine
