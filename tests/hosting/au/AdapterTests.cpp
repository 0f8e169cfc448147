/*
 * Checks the adapter that presents an Audio Unit as a plug-in of the host. Each test sets up a
 * CTestUnit, installs it and loads the adapter through its identity, then looks at the adapter's
 * answers and at what reached the unit. For the listing of bundles the tests also build a resource
 * file byte by byte. The state test stores once and reads that state back whole, with parts
 * missing and with a foreign identity.
 */
#include "tests/core/serialization/TestStreams.h"
#include "tests/hosting/au/TestUnit.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace Brisk::Audio::AUHost {
namespace {

using Serialization::CMemDataObject;
using Serialization::CTestStream;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(AUPluginAdapter, IsNamedAfterTheComponent) {
    // The first colon parts vendor and name, and the blanks around it go, while those at the outer
    // ends stay. With nothing before the colon the whole text is the name.
    const struct {
        const char* component;
        const char* vendor;
        const char* name;
    } cases[] = {{"Vendor: Echo", "Vendor", "Echo"},
                 {"  Vendor \t:  Echo: Two ", "  Vendor", "Echo: Two "},
                 {":Echo", "", ":Echo"},
                 {"Echo", "", "Echo"},
                 {"", "", ""}};
    for (const auto& [component, vendor, name] : cases) {
        // The unit is declared before its installation and the plug-in, so it is destroyed after
        // both, which still refer to it.
        CTestUnit unit;
        const CInstalledUnit installed(unit, component);
        const std::unique_ptr<CAUPluginAdapter> plugin = installed.Load();
        ASSERT_TRUE(plugin);
        EXPECT_STREQ(plugin->GetProductInfo().GetManufacturer(), vendor);
        EXPECT_STREQ(plugin->GetProductInfo().GetName(), name);
    }
}

TEST(AUPluginAdapter, KnowsTheKindsOfUnits) {
    const std::pair<OSType, uint32_t> cases[] = {
        {FourCC("aufx"), 2}, {FourCC("aumf"), 2},  {FourCC("augn"), 8}, {FourCC("aumi"), 9},
        {FourCC("aumu"), 7}, {FourCC("aupn"), 10}, {FourCC("auou"), 11}};
    for (const auto& [type, category] : cases) {
        CTestUnit unit;
        unit.type = type;
        EXPECT_EQ(CInstalledUnit(unit).Load()->GetProductInfo().GetCategory(), category);
    }
}

TEST(AUPluginAdapter, FindsOnlyTheVeryUnit) {
    CTestUnit unit;
    const CInstalledUnit installed(unit);
    CAUIdentity identity = installed.GetIdentity();
    // For the system 0 is any code.
    identity.manufacturer = 0;
    // A search by the system would accept this identity and return some unit, so the adapter has
    // to refuse codes of 0 itself.
    EXPECT_FALSE(CAUPluginAdapter::Create(identity));
    EXPECT_FALSE(CAUPluginAdapter::Create({}));
    std::unique_ptr<CAUPluginAdapter> plugin = installed.Load();
    EXPECT_FALSE(plugin->GetEditor());
    EXPECT_EQ(plugin->GetPresets().GetCount(), 0);
    plugin->GetProcessor().Init({}, 44100);
    EXPECT_EQ(unit.initialized, 1);
    // Destroying the adapter must both uninitialise the unit and dispose of its instance.
    plugin.reset();
    EXPECT_EQ(unit.initialized, 0);
    EXPECT_EQ(unit.instances, 0);
}

TEST(AUPluginAdapter, KeepsTheNumbersOfPresets) {
    CTestUnit unit;
    // The preset without a name is left out, so index 1 is "Loud". Loading it must send the unit
    // its number 20, neither the index nor a neighbour's number.
    unit.presets = {{10, CFSTR("Soft")}, {5, nullptr}, {20, CFSTR("Loud")}, {30, CFSTR("Odd")}};
    // The installation is a temporary and ends with this statement; the loaded plug-in works on
    // without it.
    const std::unique_ptr<CAUPluginAdapter> plugin = CInstalledUnit(unit).Load();
    auto& presets = plugin->GetPresets();
    ASSERT_EQ(presets.GetCount(), 3);
    EXPECT_STREQ(presets.GetAt(1).GetName(), "Loud");
    EXPECT_TRUE(presets.GetAt(1).Load());
    EXPECT_EQ(unit.preset, 20);
    // Takes preset 30 away behind the adapter's back: it can no longer be loaded or named, while
    // the others keep their places.
    unit.presets.pop_back();
    EXPECT_FALSE(presets.GetAt(2).Load());
    EXPECT_STREQ(presets.GetAt(2).GetName(), "");
    EXPECT_STREQ(presets.GetAt(1).GetName(), "Loud") << "as before";
}

// A file of resources with the declarations of components.
std::string MakeResources(const std::vector<CAUIdentity>& identities) {
    // Writes a number with its highest byte first. The loop has already counted down when the body
    // shifts, so two bytes shift by 8 and then by 0, and 128 becomes 00 80.
    const auto number = [](uint64_t value, int bytes) {
        std::string text;
        while (bytes-- > 0)
            text += static_cast<char>(value >> 8 * bytes);
        return text;
    };
    std::string data, records;
    for (const CAUIdentity& identity : identities) {
        // The offset is the size of the data so far, so the record must be written before its data
        // is added. Each entry takes 4 + 20 = 24 bytes, which gives offsets 0, 24, 48 and so on.
        records += number(128, 2) + number(0xFFFF, 2) + number(data.size(), 4) + number(0, 4);
        data += number(20, 4) + number(identity.type, 4) + number(identity.subType, 4) +
                number(identity.manufacturer, 4) + number(0, 8);
    }
    // Counts are stored less one, so there must be at least one identity. The records begin 2 + 4
    // + 2 + 2 = 10 bytes into this list.
    const std::string types =
        number(0, 2) + number(FourCC("thng"), 4) + number(identities.size() - 1, 2) + number(10, 2) + records;
    // The list of types starts after 24 + 2 + 2 = 28 bytes of the map, and the list of names,
    // which is empty, at its end.
    const std::string map = std::string(24, 0) + number(28, 2) + number(28 + types.size(), 2) + types;
    return number(16, 4) + number(16 + data.size(), 4) + number(data.size(), 4) + number(map.size(), 4) +
           data + map;
}

// Joins each name with the low byte of the subtype, which the test below numbers from 1, so a line
// shows both the name and the unit it belongs to.
std::vector<std::string> List(const std::filesystem::path& path) {
    std::vector<std::string> names;
    for (const CAUPluginAdapter::CBundleEntry& entry :
         CAUPluginAdapter::ListBundleComponents(path.string().c_str()))
        names.push_back(entry.name + " " + std::to_string(entry.identity.subType & 0xFF));
    return names;
}

TEST(AUPluginAdapter, ListsTheUnitsOfABundle) {
    CTestUnit units[4];
    const OSType types[] = {FourCC("aufx"), FourCC("auou"), FourCC("aumu"), FourCC("aufx")};
    const char* const names[] = {"Maker: Echo", "Maker: Output", "", ": Tail"};
    // Declares one unit that is never installed; it must not appear in the list.
    std::vector<CAUIdentity> declared = {{FourCC("aufx"), FourCC("Gone"), FourCC("Make")}};
    // Keeps every installation alive to the end of the test, since a unit is listed only while it
    // is installed.
    std::vector<std::unique_ptr<CInstalledUnit>> installed;
    for (size_t i = 0; i < std::size(units); ++i) {
        units[i].type = types[i];
        units[i].subType = static_cast<OSType>(i + 1);
        installed.push_back(std::make_unique<CInstalledUnit>(units[i], names[i]));
        declared.push_back(installed.back()->GetIdentity());
    }

    const TemporaryFolder folder;
    const std::filesystem::path bundle = folder.path / "My Units.component";
    EXPECT_THAT(List(""), IsEmpty());
    EXPECT_THAT(List(bundle), IsEmpty());
    std::filesystem::create_directories(bundle);
    EXPECT_THAT(List(bundle), IsEmpty()) << "without resources";
    TemporaryFolder::Write(bundle / "Contents/Resources/My Units.rsrc", MakeResources(declared));
    // Unit 2 is missing because of its type "auou", and unit 3 has no name and takes that of the
    // bundle: first the file name, later the one in Info.plist.
    EXPECT_THAT(List(bundle), ElementsAre("Echo 1", "My Units 3", "Tail 4"));
    TemporaryFolder::Write(bundle / "Contents/Info.plist", "<key>CFBundleName</key> <string>Four</string>");
    EXPECT_THAT(List(bundle), ElementsAre("Echo 1", "Four 3", "Tail 4"));
    // Five declarations make 120 bytes of data after a header of 16, so a cut at 100 loses part of
    // the data and the whole map.
    TemporaryFolder::Write(bundle / "Contents/Resources/My Units.rsrc",
                           MakeResources(declared).substr(0, 100));
    EXPECT_THAT(List(bundle), IsEmpty()) << "damaged";
}

TEST(AUPluginAdapter, StoresTheUnitsState) {
    CTestUnit unit;
    unit.bypassesItself = false;
    const CInstalledUnit installed(unit);
    const std::unique_ptr<CAUPluginAdapter> plugin = installed.Load();
    Plugin::IAudioProcessor& processor = plugin->GetProcessor();
    const auto getLevel = [&] { return processor.GetParameters().GetAt(0).GetValue(); };
    processor.SetParameter(0, 0.25);
    processor.SetBypass(true);
    CMemDataObject state;
    ASSERT_TRUE(plugin->Serialize(state));
    EXPECT_THAT(
        ToText(*plugin),
        testing::HasSubstr(R"(version="1" bypassed="1" auId.type="1635083896" auId.subType="1415934836" )"
                           R"(auId.manufacturer="1298230117" chunk="YnBsaXN0MDD)"));

    // Moves both values away from the stored ones, so that a reading that does nothing cannot
    // pass.
    const auto reset = [&] {
        processor.SetParameter(0, 1);
        processor.SetBypass(false);
    };
    reset();
    EXPECT_TRUE(plugin->DeSerialize(state));
    EXPECT_EQ(getLevel(), 0.25);
    EXPECT_TRUE(processor.IsBypassed());

    // What is missing is no fault of a difference.
    for (const bool incremental : {false, true}) {
        // Works on a copy of the state, which is needed whole again below. A missing chunk is
        // accepted in both kinds of stream, but a missing bypass only in an incremental one.
        CTestStream part(incremental);
        ASSERT_TRUE(state.WriteTo(part));
        part.Remove("chunk");
        EXPECT_TRUE(plugin->DeSerialize(part)) << "some units have none";
        part.Remove("bypassed");
        EXPECT_EQ(plugin->DeSerialize(part), incremental);
    }
    reset();
    // The identity has to be checked before anything is applied: the level stays at 1 and does not
    // become 0.25.
    state.WriteInt("auId.type", 5);
    EXPECT_FALSE(plugin->DeSerialize(state)) << "of another unit";
    EXPECT_EQ(getLevel(), 1);

    // A unit that gives no state is still stored successfully, just without a chunk.
    unit.savesState = false;
    CMemDataObject none;
    EXPECT_TRUE(plugin->Serialize(none));
    EXPECT_FALSE(none.HasValue("chunk"));
}

} // namespace
} // namespace Brisk::Audio::AUHost
