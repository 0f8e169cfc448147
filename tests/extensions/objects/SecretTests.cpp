/*
 * Checks that a user can type a key into a skin while the skin itself gets no more than a mask.
 * LoadWithKey puts a CSecretString into the model of the window before the content is loaded, and
 * keeps a pointer to the real text inside it. The tests type into edit boxes, or let the skin
 * link, group, save and copy the string, and then compare what came out with that text.
 */
#include "core/serialization/XmlDataObject.h"
#include "core/system/Clipboard.h"
#include "datamodel/SecretString.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/skin/ui/SkinFixture.h"

#include <gmock/gmock.h>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using testing::HasSubstr;
using testing::Not;

// A skin that finds the key of an account among its objects, as plug-ins give it to them.
class SecretTest : public SkinTest {
protected:
    bool LoadWithKey(const std::string& content) {
        window->Destroy();
        auto text = std::make_unique<CCaptureString>();
        text->SetValue("open-sesame");
        auto* const secret = new CSecretString(std::move(text));
        // Points into the secret that has just been made, so each new call of LoadWithKey replaces
        // it.
        key = &secret->GetSecret();
        window->GetSkinUI().GetSkinModel().AddConstString("global.APIKey", secret, DefaultExposure, 1);
        return Load(content);
    }

    const IConstCaptureString* key = nullptr;
};

TEST_F(SecretTest, IsTypedAndNeverShownAgain) {
    ASSERT_TRUE(LoadWithKey("<TEXT_EDIT_BOX string_id='global.APIKey' change_on_type='true'/>"
                            "<TEXT_EDIT_BOX string_id='global.APIKey'/><INVISIBLE_ACTION_BUTTON width='9' "
                            "height='9' action_id='none'/><STRING id='other'/>"
                            "<TEXT_EDIT_BOX string_id='other'/><ACTION id='none' type='OpenUrl'/>"));
    // To look and to leave changes nothing.
    for (const int y : {10, 30, 59})
        gui.Click(*window, {50, y});
    EXPECT_STREQ(key->GetValue(), "open-sesame");
    Runtime::IDynamicObject& found =
        *window->GetSkinUI().GetSkinModel().GetAllObjects().Find("global.APIKey");
    const ICaptureString& input = Runtime::GetInterface<ISecretString>(found)->GetInput();
    for (const int y : {10, 30}) {
        // The clicks at 10 and 30 go into the two boxes of the key, and 59 into the box of the
        // other string, which takes the focus from them.
        gui.Click(*window, {50, y});
        gui.Type("new" + std::to_string(y));
        gui.Click(*window, {50, 59});
        EXPECT_EQ(key->GetValue(), "new" + std::to_string(y));
        // What was typed must not stay in the input once it has become the key.
        EXPECT_STREQ(input.GetValue(), "");
        // With something typed before, and without.
        for (const char* const typed : {"x", ""}) {
            gui.Click(*window, {50, y});
            gui.Type("some");
            gui.Click(*window, {50, 59});
            gui.Click(*window, {50, y});
            gui.Type(typed);
            // Leaving after Backspace empties the key both ways. With x, the x is taken away
            // again; with nothing typed, the old key still has to go.
            gui.PressKey(GUI::EKeyCode::Backspace);
            gui.Click(*window, {50, 59});
            EXPECT_STREQ(key->GetValue(), "") << typed;
        }
    }
}

TEST_F(SecretTest, IsKnownToBeThere) {
    ASSERT_TRUE(LoadWithKey("<STRING id='none'/><TEXT_EDIT_BOX string_id='global.APIKey' secret='true'/>"
                            "<TEXT_EDIT_BOX string_id='none' secret='true'/>"));
    gui.Run();
    // Looks for a dark pixel in 30 columns and 12 rows, starting 4 pixels inside the box. For i =
    // 31 that is column 5 and row top + 5.
    const auto hasDots = [&](int top) {
        for (int i = 0; i < 30 * 12; ++i)
            if (gui.GetPixel(*window, {4 + i % 30, top + 4 + i / 30}).red < 0x80) return true;
        return false;
    };
    EXPECT_TRUE(hasDots(0));
    EXPECT_FALSE(hasDots(20));
}

TEST_F(SecretTest, StaysOutOfWhateverASkinMakes) {
    System::IClipboard& clipboard = *System::CClipboard::GetSystemClipboard();
    clipboard.Clear();
    ASSERT_TRUE(LoadWithKey(
        "<STRING id='copy' persistent='true'/><STRING_LINK from='global.APIKey' to='copy'/>"
        "<GROUP id='group' object_ids='global.APIKey;copy' persistent='true'/>"
        "<ACTION id='copyIt' type='CopyObject' object_id='group'/>"
        "<PERSISTENT_OBJECTS object_ids='global.APIKey'/><EXPOSED_OBJECTS object_ids='global.APIKey;copyIt'/>"
        "<TEXT_EDIT_BOX string_id='global.APIKey' change_on_type='true'/>"));
    // Runs the copy action, then gathers what the skin could pass on: the saved window, the linked
    // string, and each format on the clipboard.
    const auto look = [&] {
        Find<IConstAction>("copyIt")->Execute();
        std::string found = Serialization::ToText(*window) + Find<IConstCaptureString>("copy")->GetValue();
        const std::unique_ptr<Containers::IConstValueIterator<const char*>> formats(
            clipboard.CreateFormatsIterator());
        for (formats->First(); !formats->IsEnd(); formats->Next()) {
            const std::unique_ptr<Core::IConstBuffer> data(clipboard.GetData(formats->GetCurrent()));
            if (data) found.append(static_cast<const char*>(data->GetData()), data->GetSize());
        }
        return found;
    };
    // The mask shows that the places searched do hold the string, so the absence of the key in the
    // checks after it means something.
    EXPECT_THAT(look(), HasSubstr(CSecretString::Mask));
    EXPECT_THAT(look(), Not(HasSubstr("sesame")));
    gui.Click(*window, {50, 10});
    gui.Type("hidden");
    EXPECT_STREQ(key->GetValue(), "hidden");
    EXPECT_THAT(look(), Not(HasSubstr("hidden"))) << "while it is typed";

    // Nor can the skin set it, which would send the user's songs to another account.
    EXPECT_FALSE(LoadWithKey("<STRING id='mine'/><STRING_LINK from='mine' to='global.APIKey'/>"));
    // The edit box would write into a string of the skin's own, so no element may take the id of
    // the key.
    EXPECT_FALSE(LoadWithKey("<STRING id='global.APIKey'/><TEXT_EDIT_BOX string_id='global.APIKey'/>"));
}

} // namespace
} // namespace Brisk::AppEngine
