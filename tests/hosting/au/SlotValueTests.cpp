/*
 * Checks how the value of a plugin slot stores, restores, copies and compares a hosted unit. Make
 * gives an empty value, Load puts the installed unit into it, and Read restores one in two steps:
 * DeSerialize takes up what was stored, and LoadStoredPlugin then creates the plugin. Parameter 0,
 * which the unit saves with its state, shows whether the state came along.
 */
#include "hosting/au/AUPluginPropertyValue.h"
#include "tests/hosting/EmptySlotValue.h"
#include "tests/hosting/au/TestUnit.h"

#include <gmock/gmock.h>

#include <optional>

namespace Brisk::Audio::AUHost {
namespace {

using DataModel::Objects::IDynamicPropertyValue;
using PluginHost::IAudioPluginPropertyValue;
using Serialization::CMemDataObject;
using Serialization::CTestStream;
using Serialization::CXmlDataObject;
using testing::HasSubstr;

class AUPluginPropertyValue : public testing::Test {
protected:
    std::unique_ptr<CAUPluginPropertyValue> Make() const {
        auto value = std::make_unique<CAUPluginPropertyValue>();
        DSP::CAudioInitConfig config;
        config.sampleRate = 48000;
        value->SetAudioInitConfig(config);
        return value;
    }
    std::unique_ptr<CAUPluginPropertyValue> Load() const {
        std::unique_ptr<CAUPluginPropertyValue> value = Make();
        EXPECT_TRUE(value->LoadPlugin(identity_, "Chosen"));
        return value;
    }
    std::unique_ptr<CAUPluginPropertyValue> Read(const Serialization::IReadDataStream& stream) const {
        std::unique_ptr<CAUPluginPropertyValue> value = Make();
        EXPECT_TRUE(value->DeSerialize(stream));
        EXPECT_FALSE(value->GetPlugin()) << "only the slot loads it";
        value->LoadStoredPlugin(nullptr);
        return value;
    }
    static Plugin::IAudioProcessor& GetProcessor(const IAudioPluginPropertyValue& value) {
        return value.GetPlugin()->Get()->GetProcessor();
    }
    static double GetLevel(const IAudioPluginPropertyValue& value) {
        return GetProcessor(value).GetParameters().GetAt(0).GetValue();
    }

    CTestUnit unit_;
    // Optional, so that a test can remove the unit and install it again. The identity is taken
    // while it is installed and stays usable without it.
    std::optional<CInstalledUnit> installed_{std::in_place, unit_};
    const CAUIdentity identity_ = installed_->GetIdentity();
};

TEST_F(AUPluginPropertyValue, IsStoredWithItsUnit) {
    const std::unique_ptr<CAUPluginPropertyValue> value = Load();
    EXPECT_STREQ(value->GetPluginName(), "Test Unit");
    EXPECT_EQ(unit_.initialized, 1);
    GetProcessor(*value).SetParameter(0, 0.25);
    value->GetIOMap().SetInputsCount(1);
    const std::string text = ToText(*value);
    // The identity is stored as four-character codes in decimal: 1298230117 is 'Make', the
    // manufacturer that CInstalledUnit registers.
    EXPECT_THAT(text, HasSubstr(R"(<R type="au" pluginName="Chosen" pluginID.type="1635083896" )"
                                R"(pluginID.subType="1415934836" pluginID.manufacturer="1298230117" )"
                                R"(savedState="1"><ioMap inputsCount="1" outputsCount="-1">)"));
    // The name of the state object joins type, manufacturer and subtype in this order, while the
    // attributes above have the subtype second.
    EXPECT_THAT(text, HasSubstr(R"(<plugin1635083896_1298230117_1415934836 version="1" bypassed="0")"));

    CXmlDataObject stream("R", 0);
    ASSERT_TRUE(stream.LoadFromText(text.c_str()));
    const std::unique_ptr<CAUPluginPropertyValue> read = Read(stream);
    ASSERT_TRUE(read->GetPlugin());
    EXPECT_EQ(GetLevel(*read), 0.25);
    EXPECT_TRUE(read->GetIOMap() == value->GetIOMap());
    EXPECT_EQ(ToText(*read), text);
    // The same again goes into the loaded unit.
    Plugin::IAudioPlugin* const loaded = read->GetPlugin()->Get();
    // Moves the level away from the stored 0.25, so that finding it again proves the state was
    // read. The pointer shows that no second plugin was created for it.
    GetProcessor(*read).SetParameter(0, 1);
    EXPECT_TRUE(read->DeSerialize(stream));
    EXPECT_EQ(read->GetPlugin()->Get(), loaded);
    EXPECT_EQ(GetLevel(*read), 0.25);
}

TEST_F(AUPluginPropertyValue, KeepsTheStateOfAMissingUnit) {
    CMemDataObject stored;
    {
        const std::unique_ptr<CAUPluginPropertyValue> value = Load();
        GetProcessor(*value).SetParameter(0, 0.25);
        value->Serialize(stored);
    }
    installed_.reset();
    const std::unique_ptr<CAUPluginPropertyValue> missing = Read(stored);
    EXPECT_FALSE(missing->GetPlugin());
    // With no unit to ask for its name, the one given at loading is used.
    EXPECT_STREQ(missing->GetPluginName(), "Chosen");
    const std::unique_ptr<IDynamicPropertyValue> copy(missing->Clone());
    // Neither the value nor its copy can ask a plugin for the state, so both have to carry the
    // stored data along and write it again unaltered. Otherwise saving a project without the unit
    // would lose its settings.
    const IDynamicPropertyValue* const values[] = {missing.get(), copy.get()};
    for (const IDynamicPropertyValue* const value : values) {
        CMemDataObject again;
        value->Serialize(again);
        EXPECT_EQ(ToText(again), ToText(stored));
    }
    installed_.emplace(unit_);
    EXPECT_EQ(GetLevel(*Read(stored)), 0.25);
}

TEST_F(AUPluginPropertyValue, ReadsOtherForms) {
    const std::unique_ptr<CAUPluginPropertyValue> value = Load();
    GetProcessor(*value).SetParameter(0, 0.25);
    // Writes a value by hand, without a version and with the state under the plain name "plugin".
    const auto write = [&](bool hasState) {
        auto stream = std::make_unique<CMemDataObject>();
        stream->WriteString("type", "au");
        stream->WriteString("pluginName", "");
        identity_.Write(*stream, "pluginID");
        stream->WriteBool("savedState", hasState);
        stream->WriteObject("plugin", *value->GetPlugin()->Get());
        return stream;
    };
    EXPECT_EQ(GetLevel(*Read(*write(true))), 0.25) << "older values do not number the state";
    // Where no state is announced, the object is ignored and the level stays at its initial 1.
    EXPECT_EQ(GetLevel(*Read(*write(false))), 1);

    // Changes touch nothing else; a new map reaches the unit.
    CTestStream changes(true);
    DSP::CProcessorIOMap map;
    map.SetInputsCount(1);
    changes.WriteObject("ioMap", map);
    const int before = unit_.starts;
    EXPECT_TRUE(value->DeSerialize(changes));
    // A new map takes effect through one restart of the unit, and the level has to survive it.
    EXPECT_EQ(unit_.starts, before + 1);
    EXPECT_EQ(GetLevel(*value), 0.25);
    EXPECT_FALSE(value->DeSerialize(CTestStream(false)));
    EXPECT_TRUE(value->GetPlugin()) << "without an identity the present one stays";
}

TEST_F(AUPluginPropertyValue, KeepsAUnitThatStoresNothing) {
    // Saving the state now fails in the unit. The identity is still stored, and that must be
    // enough to load it.
    unit_.savesState = false;
    CMemDataObject stored;
    Load()->Serialize(stored);
    EXPECT_TRUE(Read(stored)->GetPlugin());
}

TEST_F(AUPluginPropertyValue, IsEqualOnlyToItsCopies) {
    const std::unique_ptr<CAUPluginPropertyValue> value = Load();
    const std::unique_ptr<IDynamicPropertyValue> copy(value->Clone());
    EXPECT_TRUE(value->IsEqual(*copy));
    // Equality means sharing the same plugin. A second instance of the same unit is different, and
    // so are two empty values.
    EXPECT_FALSE(value->IsEqual(*Load()));
    EXPECT_FALSE(value->IsEqual(CAUPluginPropertyValue()));
    EXPECT_FALSE(CAUPluginPropertyValue().IsEqual(CAUPluginPropertyValue()));
    // The unit goes with the last one.
    EXPECT_EQ(unit_.instances, 1);
    // Loading fails, but the value still takes the new name and lets go of its plugin. The copy is
    // then the last owner, which the single instance and the reference count of 1 confirm.
    EXPECT_FALSE(value->LoadPlugin({}, "None"));
    EXPECT_EQ(unit_.instances, 1);
    EXPECT_STREQ(value->GetPluginName(), "None");
    EXPECT_EQ(dynamic_cast<IAudioPluginPropertyValue&>(*copy).GetPlugin()->GetRefCount(), 1);
}

TEST_F(AUPluginPropertyValue, StartsEmpty) { PluginHost::CreateEmptySlotValue<CAUPluginPropertyValue>(); }

} // namespace
} // namespace Brisk::Audio::AUHost
