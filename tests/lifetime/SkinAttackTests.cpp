/*
 * Checks that what a skin can observe depends neither on the key that is typed nor on files
 * outside its folders. Attack loads a skin, types a secret letter by letter and gathers what Look
 * reads from the objects; the first test does so with two different secrets and compares the
 * results. The second test shows that the width of a plain text does tell the letters apart, which
 * the comparison relies on.
 */
#include "core/system/SpecialFolders.h"
#include "datamodel/SecretString.h"
#include "tests/skin/ui/SkinFixture.h"
#include "tests/support/UserFolders.h"

#include <set>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

// A skin can send away whatever it sees. So it must see the same, whatever the user's secrets are: the key
// that he types, and what lies outside of the skin's folders.
class SkinAttack : public SkinTest {
protected:
    // What all objects of the skin hold that can be read, once its script "go" has run.
    std::string Look() {
        // The script runs on a change of the value, so 1 is followed by 0: at the next Look, 1 is
        // a change again.
        if (Find<ICaptureParam>("go"))
            for (const double value : {1, 0})
                SetParam("go", value);
        std::string seen;
        const CSkinModel& model = window->GetSkinUI().GetSkinModel();
        Runtime::ForEachObject(model.GetAllObjects(),
                               [&](const char* id, const Runtime::IDynamicObject& object) {
                                   const auto* const param = static_cast<const IConstCaptureParam*>(
                                       object.GetConstInterface(IConstCaptureParam::InterfaceId));
                                   const auto* const string = static_cast<const IConstCaptureString*>(
                                       object.GetConstInterface(IConstCaptureString::InterfaceId));
                                   if (param) seen += id + ("=" + std::to_string(param->GetValue())) + "\n";
                                   if (string && string->GetValue())
                                       seen += id + ("=" + std::string(string->GetValue())) + "\n";
                               });
        return seen;
    }

    // All that the skin ever sees while the user types the secret into the field at its top. Nothing when it
    // does not even open.
    std::set<std::string> Attack(const std::string& content, const std::string& secret) {
        // Written anew at each call, so that both folders hold the secret of this run, as XML and
        // as script.
        for (const std::filesystem::path place :
             {System::GetUserAppDataFolder(), System::GetUserDocumentsFolder()}) {
            TemporaryFolder::Write(place / "accounts.xml", "<key value='" + secret + "'/>");
            TemporaryFolder::Write(place / "accounts.as", "string key = '" + secret + "';");
        }
        window->Destroy();
        auto key = std::make_unique<CCaptureString>();
        key->SetValue("old");
        // Ownership goes to CSecretString below; this pointer still reads the real value after the
        // typing.
        const ICaptureString* const kept = key.get();
        window->GetSkinUI().GetSkinModel().AddConstString("global.APIKey", new CSecretString(std::move(key)),
                                                          DefaultExposure, 1);
        const bool isLoaded = Load("<EXPOSED_OBJECTS object_ids='*'/><COLUMN><TEXT_EDIT_BOX h_align='left' "
                                   "string_id='global.APIKey' change_on_type='true'/>" +
                                   content + "</COLUMN>");
        if (!isLoaded) return {};
        gui.Click(*window, {20, 10});
        // A set, so that secrets of six and two letters can be compared: looks that are alike
        // count once, and a skin that notices nothing gives a single entry for either.
        std::set<std::string> seen = {Look()};
        for (const char letter : secret) {
            gui.Type({letter});
            gui.Run();
            seen.insert(Look());
        }
        // Shows that the typing reached the key and replaced "old". Without this, equal sets could
        // just mean that nothing was typed.
        EXPECT_EQ(kept->GetValue(), secret) << content;
        return seen;
    }

    const CUserFolders user;
};

// At this size no two of the letters are equally wide.
constexpr const char* Letters = "irsamW";
constexpr const char* Font = " font_face='Times New Roman' font_size='100'";

TEST_F(SkinAttack, LearnsNothing) {
    const std::string settings = System::GetUserAppDataFolder(), documents = System::GetUserDocumentsFolder();
    std::error_code error;
    // With an error code instead of an exception, the test goes on where the system refuses to
    // make the link.
    std::filesystem::create_directory_symlink(settings, folder.path / "link", error);
    // An element "key" in an included file would use this template and leave its value in "found".
    const std::string capture = "<TEMPLATE id='key'><STRING id='found' default='$value$'/></TEMPLATE>";
    // Ends inside the attribute: each attack adds its script and the closing quote.
    const std::string go = "<STRING id='found'/><PARAM id='go' max='1' on_value_changed_script='";
    const std::string attacks[] = {
        "<TEXT_FIELD id='spy' string_id='global.APIKey'" + std::string(Font) + "/>",
        "<TEXT id='spy' string_id='global.APIKey'" + std::string(Font) + "/>",
        "<TEXT_EDIT_BOX id='spy' string_id='global.APIKey' secret='true'" + std::string(Font) + "/>",
        "<STRING id='found'/><STRING_LINK from='global.APIKey' to='found'/>",
        go + "found = global.APIKey + \"!\";'/>",
        capture + "<INCLUDE file='" + settings + "/accounts.xml'/>",
        capture + "<INCLUDE file='" + documents + "/accounts.xml'/>",
        capture + "<INCLUDE file='link/accounts.xml'/>",
        "<SCRIPT src='link/accounts.as'/>" + go + "found = key;'/>",
        go + "file f; f.open(\"link/accounts.xml\", \"r\"); found = f.readLine();'/>",
    };
    for (const std::string& attack : attacks)
        EXPECT_EQ(Attack(attack, Letters), Attack(attack, "WW")) << attack;
}

// Or else the attacks would prove nothing.
TEST_F(SkinAttack, ATextOfItsOwnShowsEachLetter) {
    ASSERT_TRUE(Load("<STRING id='plain'/><COLUMN><TEXT_FIELD id='spy' string_id='plain'" +
                     std::string(Font) + "/></COLUMN><EXPOSED_OBJECTS object_ids='plain;spy.width'/>"));
    std::set<double> widths;
    for (const char letter : std::string(Letters)) {
        Find<ICaptureString>("plain")->SetValue(std::string{letter}.c_str());
        gui.Run();
        widths.insert(GetParam("spy.width"));
    }
    // Letters of equal width would fall together in the set, so six letters must give six entries.
    EXPECT_EQ(widths.size(), std::string(Letters).size());
}

} // namespace
} // namespace Brisk::AppEngine
