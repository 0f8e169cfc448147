/*
 * Puts a custom widget into a skin and checks how the skin creates, links, draws, feeds and
 * destroys it. A factory registered under an element name makes lamps that write a letter for what
 * happens to them into a string owned by the fixture, and the tests take that string after each
 * step. A lamp finds its parameter in Link, flips it on a click and asks for a redraw through the
 * notifier it got there. The string has to outlive the lamps, since their destructors write to it.
 */
#include "skin/ui/CustomWidget.h"

#include "datamodel/CaptureValues.h"
#include "tests/skin/ui/ElementFixture.h"

namespace Brisk::AppEngine {
namespace {

using DataModel::Objects::ICaptureParam;

// Writes down what it hears: a letter for an event, and its size.
class CLamp : public ICustomWidget,
              public ICustomWidgetGraphics,
              public ICustomWidgetKeyboardHandler,
              public ICustomWidgetMouseHandler {
public:
    // A missing parts attribute gives the lamp graphics, keyboard and mouse. It is tested for null
    // first, as a std::string can't be made from a null pointer.
    CLamp(const Containers::IConstNamedAttributes& attributes, std::string& log)
        : log_(log),
          id_(attributes.GetValue("lamp_id")),
          parts_(attributes.GetValue("parts") ? attributes.GetValue("parts") : "gkm"),
          handles_(Containers::AttributeEquals(attributes, "handles", "true")) {}
    ~CLamp() override { log_ += "~"; }

    // Hands back the log that was set before, so that the caller can restore it.
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override {
        return std::exchange(messages_, log);
    }
    // Fails when the object is missing or isn't a capture parameter, and reports that if there is
    // a message log. The returned pointer converts to true when the parameter was found.
    bool Link(IAppGuiConnect& skin) override {
        Runtime::IDynamicObject* const object = skin.GetObject(id_.GetString());
        param_ = object ? Runtime::GetInterface<ICaptureParam>(*object) : nullptr;
        notifier_ = &skin.GetNotifier();
        if (!param_ && messages_) messages_->AddMessage(0, "no lamp");
        return param_;
    }
    void Unlink() override {
        // Notes a "u" just for a lamp that was linked, which tells it apart from one that is
        // destroyed without ever having had a parameter.
        log_ += param_ ? "u" : "";
        param_ = nullptr;
    }
    // One object plays all the roles. A null pointer tells the skin that this part doesn't exist.
    ICustomWidgetGraphics* GetGraphics() override { return Has('g') ? this : nullptr; }
    ICustomWidgetKeyboardHandler* GetKeyboardHandler() override { return Has('k') ? this : nullptr; }
    ICustomWidgetMouseHandler* GetMouseHandler() override { return Has('m') ? this : nullptr; }

    int GetWidth() const override { return 30; }
    int GetHeight() const override { return 20; }
    void SetWidth(int width) override { width_ = width; }
    void SetHeight(int height) override { height_ = height; }
    void Draw(GUI::NativeHandle context) override {
        const std::unique_ptr<Graphics::IAdaptedDrawSurface> surface(
            Graphics::CreateDrawSurfaceForContext(context));
        // Drawing works without a parameter too and then shows the lamp as off.
        const bool isOn = param_ && param_->GetValue() != 0;
        surface->SetFillColor(Graphics::GetPaint(isOn ? 'g' : 'r'));
        surface->FillRect({0, 0, width_, height_});
        // The context belongs to the caller, so the surface lets go of it before it is destroyed.
        surface->ReleaseSystemContext();
    }
    bool IsTransparent() const override { return false; }
    // Takes hits in the left half alone. At a width of 30 that is x from 0 to 14.
    bool HitTest(int x, int) const override { return x < width_ / 2; }

    bool WantsKey(const GUI::IKeyEvent&) override { return true; }
    bool KeyDown(const GUI::IKeyEvent&) override { return Hear("k"); }
    bool KeyUp(const GUI::IKeyEvent&) override { return true; }
    void FocusGained(const GUI::IEvent&) override { Hear("f"); }
    void FocusLost(const GUI::IEvent&) override {}

    bool OnLeftButtonDown(const GUI::IMouseEvent&) override { return Hear("d"); }
    bool OnLeftButtonUp(const GUI::IMouseEvent&) override { return Hear("p"); }
    bool OnLeftClick(const GUI::IMouseEvent&) override {
        Hear("c");
        // Needs a successful Link before it, as parameter and notifier are used without a check.
        // The value goes from 0 to 1 and back, and the whole area is then invalidated so that the
        // new colour gets drawn.
        param_->SetValue(1 - param_->GetValue());
        notifier_->Invalidate(0, 0, width_, height_);
        return handles_;
    }
    bool OnLeftDoubleClick(const GUI::IMouseEvent&) override { return true; }
    bool OnRightButtonDown(const GUI::IMouseEvent&) override { return true; }
    bool OnRightButtonUp(const GUI::IMouseEvent&) override { return true; }
    bool OnRightClick(const GUI::IMouseEvent&) override { return Hear("r"); }
    bool OnRightDoubleClick(const GUI::IMouseEvent&) override { return true; }
    bool OnMouseEnter(const GUI::IMouseEvent&) override { return true; }
    bool OnMouseMove(const GUI::IMouseEvent&) override { return true; }
    bool OnMouseHover(const GUI::IMouseEvent&) override { return true; }
    bool OnMouseLeave(const GUI::IEvent&) override { return true; }
    bool OnMouseDrag(const GUI::IMouseEvent&) override { return Hear("g"); }
    bool OnMouseWheel(const GUI::IMouseWheelEvent&) override { return Hear("w"); }

private:
    bool Has(char part) const { return parts_.find(part) != std::string::npos; }
    // Passes on whether the lamp claims to have handled the event, so one attribute sets the
    // answer for every event that returns this result.
    bool Hear(const char* event) {
        log_ += event;
        return handles_;
    }

    std::string& log_;
    Core::CCharString id_;
    std::string parts_;
    bool handles_;
    Core::IMessageLog* messages_ = nullptr;
    ICaptureParam* param_ = nullptr;
    IAppGuiNotifier* notifier_ = nullptr;
    int width_ = 0;
    int height_ = 0;
};

class CLampFactory : public ICustomWidgetFactory {
public:
    explicit CLampFactory(std::string& log) : log_(log) {}
    ICustomWidget* CreateWidget(const Containers::IConstNamedAttributes& attributes) const override {
        // The caller receives a new object to own, or null when lamp_id is missing, which makes
        // the load fail.
        return attributes.GetValue("lamp_id") ? new CLamp(attributes, log_) : nullptr;
    }

private:
    std::string& log_;
};

class CustomWidgetTest : public ElementTest {
protected:
    CustomWidgetTest() {
        window->GetUIFactory().RegisterCustomWidgetFactory("LAMP", new CLampFactory(log), true);
    }
    // Members of this class are destroyed before those of its base, so the window has to go here,
    // while the log that its lamps write to still exists.
    ~CustomWidgetTest() override { window.reset(); }
    // The parameter exists only because the widget asks for it.
    bool LoadLamp(const std::string& attributes) {
        return Load("<PARAM id='on' type='boolean'/><ROW h_margin='10'><LAMP id='lamp' " + attributes +
                    "/></ROW>");
    }
    // Empties the log as well, so each check sees what happened since the last one.
    std::string Take() { return std::exchange(log, {}); }

    std::string log;
};

TEST_F(CustomWidgetTest, WorksOnTheModel) {
    ASSERT_TRUE(LoadLamp("lamp_id='on' handles='true'"));
    // This lamp was destroyed without being linked, hence no "u" before the "~".
    EXPECT_EQ(Take(), "~") << "the one of the first pass";
    EXPECT_EQ(window->GetSize(), Core::C2DSize(50, 20));
    // With a margin of 10 the lamp covers 10 to 39, and the outer points lie in the margins.
    EXPECT_EQ(Look({{9, 1}, {11, 1}, {39, 19}, {41, 1}}), ".rr.");
    gui.Click(*window, {15, 5});
    // Pressing the button also brings the focus, between "d" and "p". The key typed below reaches
    // the lamp because of that.
    EXPECT_EQ(Take(), "dfpc");
    EXPECT_EQ(GetParam("on"), 1);
    EXPECT_EQ(Look({{9, 1}, {11, 1}, {39, 19}, {41, 1}}), ".gg.");
    gui.Wheel(*window, {15, 5}, 1);
    gui.Type("x");
    EXPECT_EQ(Take(), "wk");
    // This is 25 within the lamp, past the half at 15 where it stops taking hits.
    gui.Click(*window, {35, 5});
    EXPECT_EQ(Take(), "") << "beside of what it hits";
    window->Destroy();
    EXPECT_EQ(Take(), "u~");
}

TEST_F(CustomWidgetTest, HasThePartsThatItBrings) {
    const struct {
        const char* attributes;
        Core::C2DSize size;
        const char* heard;
    } cases[] = {
        {"", {50, 20}, "dfpc"},
        {"width='50'", {70, 20}, "dfpc"},
        {"width='40' height='10' parts='gm'", {60, 10}, "dpc"},
        {"parts='gk'", {50, 20}, ""},
        {"parts='gk' mouse_sensitive='true'", {50, 20}, "f"},
        {"parts='km' width='40' height='10'", {60, 10}, ""},
        {"parts='' height='10'", {20, 10}, ""},
        {"system_widget='true'", {50, 20}, "dfpc"},
    };
    // Without a keyboard part no focus is heard, and without a mouse part no button. A lamp with
    // mouse_sensitive but no mouse part still gets the focus from a click.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.attributes);
        ASSERT_TRUE(LoadLamp(std::string("lamp_id='on' ") + c.attributes));
        EXPECT_EQ(window->GetSize(), c.size);
        // Loading leaves letters of its own in the log, which don't belong to the click.
        Take();
        gui.Click(*window, {15, 5});
        EXPECT_EQ(Take(), c.heard);
    }
}

TEST_F(CustomWidgetTest, FailsWithoutWhatItNeeds) {
    EXPECT_FALSE(LoadLamp(""));
    // Here the lamp is created, but its Link finds no object.
    EXPECT_FALSE(LoadLamp("lamp_id='none'"));
    ASSERT_TRUE(LoadLamp("lamp_id='on'"));
}

} // namespace
} // namespace Brisk::AppEngine
