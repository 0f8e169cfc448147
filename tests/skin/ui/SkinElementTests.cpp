/*
 * Loads small skins and checks the behaviour that elements share: properties that can be read and
 * set as parameters, disabled state, faults in references, pictures and their masks. Most tests go
 * through the fixture's window, first loading a skin and then using the mouse or the model.
 * Pictures have to be written to the fixture's folder before the skin that names them is loaded.
 * Font attributes and the counting of captures are tested directly on their classes, without a
 * window.
 */
#include "tests/core/system/Fakes.h"
#include "tests/skin/ui/SkinFixture.h"

#include <png.h>

// What all elements have in common: their attributes, and what the model can reach of them.
namespace Brisk::AppEngine {
namespace {

using DataModel::Objects::IConstCaptureParam;

TEST_F(SkinTest, ReachesThePropertiesOfACell) {
    const std::string box = "<TEST_BOX id='box' layout_type='row' width='100' internal_h_align='left' "
                            "spacing='4' v_margin='3' max_height='90' display='yes'>"
                            "<TEST_PANEL id='panel' width='20' height='10' v_align='top' visible='false' "
                            "opacity='25%'/></TEST_BOX>";
    // Without EXPOSED_OBJECTS nothing refers to box.width, so no parameter is made for it.
    ASSERT_TRUE(Load(box));
    EXPECT_FALSE(Find<IConstCaptureParam>("box.width")) << "nobody needs it";

    // Any reference brings a property to life.
    ASSERT_TRUE(Load(box + "<EXPOSED_OBJECTS object_ids='box.*;panel.*'/>"));
    // Values are plain numbers, and the text is what the parameter's own converter makes of them.
    // The height is not given in the skin: it is 10 for the panel and 3 of margin on both sides,
    // so 16. A limit that is not set reads -1, 'row' comes back as "horizontal", and the last
    // properties of the panel have no title but their id.
    const struct {
        const char* id;
        double value;
        const char* title;
        const char* text;
    } properties[] = {
        {"box.h_margin", 0, "H Margin", "0"},
        {"box.v_margin", 3, "V Margin", "3"},
        {"box.internal_h_align", 0, "Internal H-Align", "left"},
        {"box.internal_v_align", 1, "Internal V-Align", "center"},
        {"box.display", 1, "Display", "true"},
        {"box.width", 100, "Width", "100"},
        {"box.height", 16, "Height", "16"},
        {"box.min_width", -1, "Min Width", "-1"},
        {"box.max_height", 90, "Max Height", "90"},
        {"box.h_position", 0, "H Position", "0"},
        {"box.h_offset", 0, "Horizontal Offset", "0"},
        {"box.layout_type", 0, "Layout", "horizontal"},
        {"box.spacing", 4, "Spacing", "4"},
        {"box.reflow", 0, "Reflow", "Off"},
        {"panel.h_align", 1, "H Align", "center"},
        {"panel.v_align", 0, "V Align", "top"},
        {"panel.flex", 0, "Flex", "0"},
        {"panel.visible", 0, "panel.visible", "Hide"},
        {"panel.enabled", 1, "panel.enabled", "enabled"},
        {"panel.opacity", 0.25, "panel.opacity", "0.25"},
        {"panel.mouse_over", 0, "panel.mouse_over", "0"},
        {"panel.focus", 0, "panel.focus", "0"},
    };
    for (const auto& property : properties) {
        SCOPED_TRACE(property.id);
        const auto* const param = Find<IConstCaptureParam>(property.id);
        ASSERT_TRUE(param);
        const DataModel::Objects::IConstParamInfo& info = param->GetInfo();
        EXPECT_EQ(param->GetValue(), property.value);
        EXPECT_STREQ(info.GetName(), property.title);
        EXPECT_STREQ(GetValueText(info.GetValueToText(), param->GetValue()).GetString(), property.text);
    }
    // The default is the value from the skin, not a fixed one.
    EXPECT_EQ(Find<IConstCaptureParam>("box.spacing")->GetInfo().GetDefault(), 4);
    // The position results from the layout, so it is found as a constant parameter but not as one
    // that can be set.
    EXPECT_FALSE(Find<DataModel::Objects::ICaptureParam>("box.h_position"));

    int changes = 0;
    System::CCall count([&] { ++changes; });
    Find<IConstCaptureParam>("box.width")->GetValueChangedEvent().Connect(count);
    // The fraction is dropped, giving 140 pixels, and the change is told once.
    SetParam("box.width", 140.7);
    EXPECT_EQ(changes, 1);
    // The callback is a local of this test while the window belongs to the fixture and lives
    // longer, so it must not stay connected.
    Find<IConstCaptureParam>("box.width")->GetValueChangedEvent().DisconnectAll(&count);
    EXPECT_EQ(window->GetSize(), Core::C2DSize(140, 16));
    // The layout follows at once: 10 for the panel and twice 10 of margin make 30.
    SetParam("box.v_margin", 10);
    EXPECT_EQ(GetParam("box.height"), 30);
    SetParam("panel.visible", 1);
    EXPECT_EQ(GetParam("panel.visible"), 1);
    // Unlike a hidden panel, a box that is not displayed takes no room, so the window shrinks to
    // nothing.
    SetParam("box.display", 0);
    EXPECT_EQ(window->GetSize().height, 0);
}

TEST_F(SkinTest, ReachesThePropertiesOfAControl) {
    // The range from 0 to 4 makes the scaling visible: one click steps p to 1, which b.value shows
    // as 1/4, and 0.5 written to b.value is 2 in p.
    ASSERT_TRUE(Load("<PARAM id='p' type='integer' max='4'/><EXPOSED_OBJECTS object_ids='b.*'/>"
                     "<TEST_BUTTON id='b' param_id='p' width='20' height='20' max_zoom='5'/>"));
    gui.MoveMouse(*window, {10, 10});
    EXPECT_EQ(GetParam("b.mouse_over"), 1);
    gui.Press(*window, {10, 10});
    EXPECT_EQ(GetParam("b.pushed"), 1);
    EXPECT_EQ(GetParam("b.focus"), 1);
    EXPECT_TRUE(window->GetSkinUI().IsCaptured());
    gui.Release(*window, {10, 10});
    EXPECT_EQ(GetParam("b.pushed"), 0);
    EXPECT_FALSE(window->GetSkinUI().IsCaptured());
    EXPECT_EQ(GetParam("b.value"), 0.25);
    SetParam("b.value", 0.5);
    EXPECT_EQ(GetParam("p"), 2);
    // max_zoom ends up as the upper limit of the zoom parameter.
    EXPECT_EQ(Find<IConstCaptureParam>("b.zoom")->GetInfo().GetMax(), 5);

    // Gestures that a skin makes on the value end, too.
    auto* const value = Find<DataModel::Objects::ICaptureParam>("b.value");
    value->BeginCapture();
    EXPECT_TRUE(value->IsCaptured());
    value->EndCapture();
    EXPECT_FALSE(value->IsCaptured());
}

TEST_F(SkinTest, DisabledWidgetsTakeNoClicks) {
    for (const char* const place : {"", "system_widget='true'"}) {
        SCOPED_TRACE(place);
        // Loading again makes p anew, so the second round starts from 0 although the first one
        // left 1.
        ASSERT_TRUE(Load("<PARAM id='p' type='boolean'/><EXPOSED_OBJECTS object_ids='b.enabled'/>"
                         "<TEST_BUTTON id='b' enabled='false' param_id='p' width='20' height='20' " +
                         std::string(place) + "/>"));
        gui.Click(*window, {10, 10});
        EXPECT_EQ(GetParam("p"), 0);
        SetParam("b.enabled", 1);
        gui.Click(*window, {10, 10});
        EXPECT_EQ(GetParam("p"), 1);
        // Disabling again must keep p at 1: a click that still got through would change it back.
        SetParam("b.enabled", 0);
        gui.Click(*window, {10, 10});
        EXPECT_EQ(GetParam("p"), 1);
    }
}

TEST_F(SkinTest, TellsWhatIsWrongWithAReference) {
    // An id that exists with the wrong type is told apart from one that does not exist. Without
    // param_id the empty id is looked up, so the message starts with the colon.
    const struct {
        const char* id;
        const char* fault;
    } cases[] = {
        {"param_id='text'", "text: Unknown parameter identifier (wrong object type)."},
        {"param_id='none'", "none: Unknown identifier (object does not exist)."},
        {"", ": Unknown identifier (object does not exist)."},
    };
    CoreUtilities::CMemMessageLog log;
    window->GetSkinUI().GetSkinModel().SetMessageLog(&log);
    for (const auto& [id, fault] : cases) {
        log.Clear();
        EXPECT_FALSE(Load(std::string("<STRING id='text'/><TEST_BUTTON ") + id + "/>"));
        // One fault gives one message. The assertion also guards the access to the first entry
        // below.
        ASSERT_EQ(log.GetCount(), 1);
        EXPECT_STREQ(log.GetEntries()[0].message.GetString(), fault);
    }
}

TEST(SkinFont, TakesSizesInManyForms) {
    // Each row starts from width 6 and height 12. font_size with a number sets the height and
    // clears the width, and stops at 0: 12 - 20 gives 0, while font_height goes on to -8. A plain
    // percentage scales, for font_size in both directions. With a sign the two differ: font_size
    // '+10%' adds 10 and gives 22, but font_height '-10%' takes a tenth off, and 10.8 becomes 11.
    // Text that is no number changes nothing, and a sum too large for an int stays at the largest
    // one.
    const struct {
        const char* name;
        const char* text;
        Core::C2DSize size;
    } cases[] = {
        {"font_size", "20", {0, 20}},
        {"font_size", "+3", {0, 15}},
        {"font_size", "-20", {0, 0}},
        {"font_size", "50%", {3, 6}},
        {"font_size", "+10%", {0, 22}},
        {"font_size", "big", {6, 12}},
        {"font_height", "-20", {6, -8}},
        {"font_height", "50%", {6, 6}},
        {"font_height", "-10%", {6, 11}},
        {"font_width", "+2", {8, 12}},
        {"font_width", "9", {9, 12}},

        {"font_height", "+2147483647", {6, 2147483647}},
    };
    for (const auto& [name, text, size] : cases) {
        Graphics::CFontDescription font;
        font.SetHeight(12);
        font.SetWidth(6);
        Containers::CNamedAttributes attributes;
        attributes.SetValue(name, text);
        // The font is both input and output, since relative sizes need the old ones. That is why
        // each row gets a new one.
        CSkinUIElementsHandler::ReadFontAttributes(font, attributes);
        EXPECT_EQ(Core::C2DSize(font.GetWidth(), font.GetHeight()), size) << name << " " << text;
    }

    Graphics::CFontDescription font;
    Containers::CNamedAttributes attributes;
    for (const auto& [name, value] :
         {std::pair("font_weight", "bold"), std::pair("font_style", "italic"),
          std::pair("text_decoration", "underline"), std::pair("font_face", "Sans"),
          std::pair("font_quality", "cleartype"), std::pair("font_escapement", "90")})
        attributes.SetValue(name, value);
    // All are read in one call, so none of them may disturb another.
    CSkinUIElementsHandler::ReadFontAttributes(font, attributes);
    EXPECT_EQ(font.GetWeight(), 700);
    EXPECT_TRUE(font.GetItalic());
    EXPECT_TRUE(font.GetUnderline());
    EXPECT_STREQ(font.GetFaceName(), "Sans");
    EXPECT_EQ(font.GetQuality(), 2);
    EXPECT_EQ(font.GetEscapement(), 90);
}

class SkinImages : public SkinTest {
protected:
    // A picture in one colour, of which the right half has the given alpha.
    void WritePicture(const std::string& name, Graphics::CRGBColor color, uint8_t alpha = 255) {
        constexpr int Width = 20, Height = 10;
        std::string pixels;
        for (int i = 0; i < Width * Height; ++i) {
            // Columns 0 to 9 are left and always opaque, 10 to 19 are right.
            const bool isRight = i % Width >= Width / 2;
            // Four bytes for each pixel, in the order that PNG_FORMAT_RGBA asks for.
            for (const uint8_t part : {color.red, color.green, color.blue, isRight ? alpha : uint8_t(255)})
                pixels.push_back(static_cast<char>(part));
        }
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        image.width = Width;
        image.height = Height;
        image.format = PNG_FORMAT_RGBA;
        // The row stride of 0 tells libpng that the rows follow each other without gaps. A failed
        // assertion leaves only this helper, not the test that called it.
        ASSERT_TRUE(png_image_write_to_file(&image, (folder.path / name).string().c_str(), 0, pixels.data(),
                                            0, nullptr));
    }
    Graphics::CRGBColor Show(const std::string& attributes) {
        // Blue is used by none of the pictures, so a blue pixel would mean that nothing was drawn.
        EXPECT_TRUE(Load("<TEST_PICTURE " + attributes + "/>", "background_color='#0000FF'"));
        return gui.GetPixel(*window, {2, 2});
    }
    // Where a picture takes the mouse, from left to right.
    std::string GetHits(const std::string& attributes) {
        EXPECT_TRUE(
            Load("<EXPOSED_OBJECTS object_ids='p.mouse_over'/><TEST_PICTURE id='p' " + attributes + "/>"));
        std::string hits;
        // One point in each half of the 20 pixels, so "+-" means that only the left half takes the
        // mouse.
        for (const int x : {5, 15}) {
            gui.MoveMouse(*window, {x, 5});
            hits += GetParam("p.mouse_over") == 1 ? "+" : "-";
        }
        return hits;
    }

    const Graphics::CRGBColor red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, white{255, 255, 255};
};

TEST_F(SkinImages, AreFoundByAttributeOrFileName) {
    WritePicture("knob.png", red);
    WritePicture("knob_hover.png", green);
    WritePicture("other.png", white);
    EXPECT_EQ(Show("image='knob.png'"), red);
    // The state goes before the extension, which leads to knob_hover.png. There is no file for
    // '_focus', so that falls back to knob.png, and an image_hover attribute beats the file name.
    EXPECT_EQ(Show("image='knob.png' state='_hover'"), green);
    EXPECT_EQ(Show("image='knob.png' state='_focus'"), red) << "the normal one";
    EXPECT_EQ(Show("image='knob.png' image_hover='other.png' state='_hover'"), white);
    // A missing picture does not make the load fail.
    EXPECT_TRUE(Load("<TEST_PICTURE image='none.png'/>"));

    // As background.
    for (const std::string root : {"", "light_mode='false' "}) {
        ASSERT_TRUE(Load("", root + "background_image='knob.png'"));
        EXPECT_EQ(window->GetSize(), Core::C2DSize(20, 10));
        EXPECT_EQ(gui.GetPixel(*window, {2, 2}), red);
        ASSERT_TRUE(Load("", root + "background_image='knob.png' repeat='true' width='50' height='30'"));
        EXPECT_EQ(window->GetSize(), Core::C2DSize(50, 30));
        // The picture is 20 x 10, so this point is in the third column and third row of copies and
        // is red only if they repeat both ways.
        EXPECT_EQ(gui.GetPixel(*window, {45, 25}), red);
    }
}

TEST_F(SkinImages, TakeTheMouseWhereTheyCanBeSeen) {
    WritePicture("half.png", red, 0);
    WritePicture("full.png", red);
    WritePicture("masked.png", red);
    WritePicture("masked_mask.png", white);
    WritePicture("closed.png", red);
    WritePicture("closed_mouse_mask.png", {});
    EXPECT_EQ(GetHits("image='full.png'"), "++");
    EXPECT_EQ(GetHits("image='half.png'"), "+-");
    // The transparent half comes from the picture itself, so ignoring the mask file does not bring
    // it back.
    EXPECT_EQ(GetHits("image='half.png' ignore_mouse_mask_file='true'"), "+-");
    EXPECT_EQ(GetHits("image='closed.png'"), "--");
    // ignore_mask_files covers the mouse mask too, while ignore_mouse_mask_file below leaves the
    // ordinary mask in force.
    EXPECT_EQ(GetHits("image='closed.png' ignore_mask_files='true'"), "++");
    EXPECT_EQ(GetHits("image='masked.png'"), "++");
    WritePicture("dark.png", red);
    WritePicture("dark_mask.png", {});
    EXPECT_EQ(GetHits("image='dark.png'"), "--");
    EXPECT_EQ(GetHits("image='dark.png' ignore_mouse_mask_file='true'"), "--");
}

TEST(SkinCaptures, CountAsOneGesture) {
    CGUISkinData skin(nullptr, nullptr, nullptr);
    std::string events;
    System::CCall begin([&] { events += "b"; }), end([&] { events += "e"; });
    skin.GetBeginCaptureEvent().Connect(begin);
    skin.GetEndCaptureEvent().Connect(end);
    Core::CCapture first, second;
    // An end without a beginning is ignored: it sends no event and must not upset the count for
    // the captures that follow.
    skin.EndCapture();
    skin.AddCapture(first);
    skin.AddCapture(second);
    first.BeginCapture();
    second.BeginCapture();
    // The second capture is still open, so the gesture goes on and no "e" is sent.
    first.EndCapture();
    EXPECT_EQ(events, "b");
    // As when a button removes the item that it is in.
    skin.RemoveCapture(second);
    EXPECT_EQ(events, "be");
    second.EndCapture();
    EXPECT_FALSE(skin.IsCaptured());
    first.BeginCapture();
    // Clear drops the open gesture silently: the events finish with "b", and ending the capture
    // afterwards adds no "e".
    skin.Clear();
    EXPECT_FALSE(skin.IsCaptured());
    first.EndCapture();
    EXPECT_EQ(events, "beb");
}

} // namespace
} // namespace Brisk::AppEngine
