/*
 * Runs the plugin model against documents in a temporary folder: a local model per instance, a
 * shared one that instances have in common, and a global one whose values are kept in a
 * preferences file. The fixture supplies a test wrapper, settings and file paths. Tests write the
 * documents first and then call Create, because the models are loaded by the time Connect returns.
 * Values are read and set through thread proxies, and saving is checked by ending a model and
 * making another.
 */
#include "audio/plugin/AudioPluginFilePaths.h"
#include "audio/plugin/AudioPluginModel.h"
#include "core/runtime/ObjectFactory.h"
#include "core/serialization/MemDataObject.h"
#include "datamodel/wrappers/MTProxy.h"
#include "skin/model/ModelMerging.h"
#include "skin/model/PluginModel.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/datamodel/EventLog.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::Audio::Plugin {
namespace {

using namespace DataModel::Objects;
using AppEngine::ISkinModel;

// Each parameter takes its value by another route: kept from its default or a saved state, count
// from a replaced placeholder, sum from a formula over plugin and shared values, and the last two
// through links from the plugin and the shared model.
constexpr const char* Local = R"(<MODEL id="local">
    <PARAM id="kept" max="10" default="3" persistent="true"/>
    <PARAM id="count" type="integer" max="100" default="$PLUGIN_INPUT_PARAMS_COUNT$" exposed="true"/>
    <FORMULA_PARAM id="sum" formula="dsp.input1 + shared.value" max="10" exposed="true"/>
    <PARAM id="fromPlugin" max="10" exposed="true"/><PARAM_LINK from="dsp.input1" to="fromPlugin"/>
    <PARAM id="fromShared" max="10" exposed="true"/><PARAM_LINK from="shared.value" to="fromShared"/>
</MODEL>)";
constexpr const char* Shared = R"(<MODEL id="shared">
    <PARAM id="value" max="10" default="4" exposed="true" persistent="true"/>
</MODEL>)";
// The root has no id. In the preferences file the values stand under an element named after the
// document, global.model.
constexpr const char* Global = R"(<MODEL>
    <PARAM id="choice" max="10" default="1" exposed="true" persistent="true"/>
    <STRING id="name" exposed="true" persistent="true" secret="true"/>
</MODEL>)";

class AudioPluginModel : public testing::Test {
protected:
    // Names the documents without creating them, so each test decides which ones exist. The empty
    // last part of prefsFolder_ makes the path end in a separator.
    struct CPaths : CAudioPluginFilePathsBase {
        explicit CPaths(const std::filesystem::path& folder) {
            modelFile_ = (folder / "model.model").string();
            sharedModelFile_ = (folder / "shared.model").string();
            globalModelFile_ = (folder / "global.model").string();
            prefsFolder_ = (folder / "prefs" / "").string();
        }
    };

    AudioPluginModel() {
        CAudioPluginCreationInfo info;
        auto* const gui = new CTestGUI;
        info.gui = gui;
        host.emplace(info, new DSP::CMeterFilter, settings);
        // The connections are copied after the wrapper has been constructed with the GUI. Then
        // dataPaths is redirected, so that the model looks into the temporary folder.
        connections = gui->connections;
        connections.dataPaths = &paths;
    }

    std::unique_ptr<IAudioPluginModel> Create() {
        // The model is given the address of the fixture's connections, which as a member lasts
        // longer than the models that tests hold as locals.
        std::unique_ptr<IAudioPluginModel> model(
            Runtime::CreateObject<IAudioPluginModel>(IAudioPluginModel::ClassId));
        model->Connect(&connections);
        return model;
    }
    // As other threads use a model's parameters.
    template <class I = ICaptureParam>
    static auto GetParam(ISkinModel* model, const char* id) {
        using Proxy = std::conditional_t<std::is_same_v<I, ICaptureParam>,
                                         DataModel::TCaptureValueMTProxy<double, IConstParamInfo>,
                                         DataModel::TConstCaptureValueMTProxy<double, IConstParamInfo>>;
        I* const param =
            AppEngine::ISkinDynamicObjectsDictionary::GetTypedObject<I>(model->GetAllObjects(), id, false);
        return std::make_unique<Proxy>(*param, nullptr, model->GetThreadInvoker());
    }

    // Declared before paths, which is built from folder.path, and therefore destroyed after it.
    TemporaryFolder folder;
    CPaths paths{folder.path};
    CTestSettings settings;
    std::optional<CTestWrapper> host;
    CGUIConnections connections;
};

TEST_F(AudioPluginModel, WithoutFilesThereAreNoModels) {
    const auto model = Create();
    EXPECT_EQ(model->GetLocalModel(), nullptr);
    EXPECT_EQ(model->CreateGlobalObjects(), nullptr);
    EXPECT_TRUE(model->IsEnabled());
    // Having no models is no failure: saving succeeds, and so does loading the state that it
    // wrote.
    Serialization::CMemDataObject state;
    EXPECT_TRUE(model->Serialize(state));
    EXPECT_TRUE(model->DeSerialize(state));
}

TEST_F(AudioPluginModel, LocalModelUsesThePluginAndTheSharedModel) {
    TemporaryFolder::Write(folder.path / "model.model", Local);
    TemporaryFolder::Write(folder.path / "shared.model", Shared);
    // Set before the model exists, so dsp.input1 already has 0.5 when the links and the formula
    // first read it.
    host->params.GetAt(1).SetValue(0.5);
    const auto model = Create();
    ASSERT_NE(model->GetLocalModel(), nullptr);
    EXPECT_TRUE(model->IsEnabled());
    EXPECT_EQ(GetParam(model->GetLocalModel(), "count")->GetValue(), 2);
    // 0.5 from dsp.input1 plus the default 4 of shared.value.
    EXPECT_EQ(GetParam<IConstCaptureParam>(model->GetLocalModel(), "sum")->GetValue(), 4.5);
    EXPECT_EQ(GetParam(model->GetLocalModel(), "fromPlugin")->GetValue(), 0.5);
    EXPECT_EQ(GetParam(model->GetLocalModel(), "fromShared")->GetValue(), 4);
    const auto kept = GetParam(model->GetLocalModel(), "kept");

    // An atomic count stays correct even if the event is raised on another thread.
    std::atomic<int> changes{0};
    System::CCall listener([&] { ++changes; });
    model->GetChangeEvent().Connect(listener);
    kept->SetValue(7);
    EXPECT_EQ(changes, 1);

    Serialization::CMemDataObject state;
    EXPECT_TRUE(model->Serialize(state));
    // Moves the value away from the saved 7, so that finding 7 again can only come from the state.
    kept->SetValue(8);
    EXPECT_TRUE(model->DeSerialize(state));
    EXPECT_EQ(kept->GetValue(), 7);
    EXPECT_TRUE(model->DeSerialize(Serialization::CMemDataObject()));
    EXPECT_EQ(kept->GetValue(), 3) << "a state without the model resets it";

    // Of a damaged state, which here has nothing but the parameters, the rest still counts.
    Serialization::CMemDataObject param, params, values, object, damaged;
    // Built from the inside out, since each object is filled before it is written into its parent:
    // p0 in params, params in state, state in local. The sections for curves, surfaces and strings
    // are left out. The value was reset to 3 just before, so a 6 proves that this state was read.
    param.WriteString("name", "kept");
    param.WriteDouble("value", 6);
    params.WriteInt("pCount", 1);
    params.WriteObject("p0", Serialization::CMemDataObjectWriter(&param));
    values.WriteInt("version", 3);
    values.WriteObject("params", Serialization::CMemDataObjectWriter(&params));
    object.WriteObject("state", Serialization::CMemDataObjectWriter(&values));
    damaged.WriteObject("local", Serialization::CMemDataObjectWriter(&object));
    EXPECT_TRUE(model->DeSerialize(damaged));
    EXPECT_EQ(kept->GetValue(), 6);
    // The listener is destroyed before the model, so it has to leave the event first.
    model->GetChangeEvent().DisconnectAll(&listener);
}

TEST_F(AudioPluginModel, InstancesShareTheSharedModel) {
    TemporaryFolder::Write(folder.path / "shared.model", Shared);
    auto first = Create();
    const auto second = Create();
    EXPECT_EQ(first->GetSharedModel(), second->GetSharedModel());
    GetParam(first->GetSharedModel(), "value")->SetValue(9);
    // The shared model must survive the instance that was made first, together with the 9 that was
    // set through it.
    first.reset();
    EXPECT_EQ(GetParam(second->GetSharedModel(), "value")->GetValue(), 9);
    // This was the last user, so the shared model ends. Connecting again loads the document anew,
    // with the default 4 instead of 9, although the parameter is persistent.
    second->Connect(nullptr);
    EXPECT_EQ(second->GetSharedModel(), nullptr);
    second->Connect(&connections);
    EXPECT_EQ(GetParam(second->GetSharedModel(), "value")->GetValue(), 4);
}

TEST_F(AudioPluginModel, GlobalModelRemembers) {
    TemporaryFolder::Write(folder.path / "global.model", Global);
    {
        // The block ends this model before the file is read and a second model is made from it.
        const auto model = Create();
        std::atomic<int> changes{0};
        System::CCall listener([&] { ++changes; });
        model->GetChangeEvent().Connect(listener);
        GetParam(model->GetGlobalModel(), "choice")->SetValue(6);
        const auto objects = model->CreateGlobalObjects();
        // The caller owns what CreateObject returns, hence the unique_ptr.
        const std::unique_ptr<ICaptureString> name(
            static_cast<ICaptureString*>(objects->CreateObject("name", ICaptureString::InterfaceId)));
        name->SetValue("Ann");
        // The parameter exists in the global model, as set above, yet these objects do not hand it
        // out under either interface.
        EXPECT_EQ(objects->CreateObject("choice", ICaptureParam::InterfaceId), nullptr);
        EXPECT_EQ(objects->CreateObject("choice", ICaptureString::InterfaceId), nullptr);
        // Global values do not count as changes of this instance, unlike the local parameter in
        // the test of the local model.
        EXPECT_EQ(changes, 0);
        model->GetChangeEvent().DisconnectAll(&listener);
    }
    EXPECT_NE(TemporaryFolder::Read(folder.path / "prefs" / "global.model.xml"), "");
    const auto model = Create();
    EXPECT_EQ(GetParam(model->GetGlobalModel(), "choice")->GetValue(), 6);
    const auto objects = model->CreateGlobalObjects();
    const std::unique_ptr<IConstCaptureString> name(
        static_cast<IConstCaptureString*>(objects->CreateObject("name", IConstCaptureString::InterfaceId)));
    EXPECT_STREQ(name->GetValue(), "Ann");

    // Skins get no secret.
    System::CManualInvoker invoker;
    AppEngine::CSkinModel skin(nullptr, &invoker, nullptr);
    ASSERT_TRUE(AppEngine::WrapModelInMTProxies(skin, *model->GetGlobalModel(), nullptr));
    Runtime::IDynamicObject* const shown = skin.GetAllObjects().Find("name");
    ASSERT_TRUE(shown);
    // The skin still finds the string, but cannot write it and reads something other than the real
    // value.
    EXPECT_FALSE(Runtime::GetInterface<ICaptureString>(*shown));
    EXPECT_STRNE(Runtime::GetInterface<IConstCaptureString>(*shown)->GetValue(), "Ann");
}

TEST_F(AudioPluginModel, GlobalModelLeavesAloneWhatOthersSaved) {
    TemporaryFolder::Write(folder.path / "global.model", Global);
    const std::filesystem::path file = folder.path / "prefs" / "global.model.xml";
    // Stands in for another process that saves both values, in the format that the model itself
    // reads.
    const auto writeAsOther = [&](const std::string& choice, const std::string& name) {
        TemporaryFolder::Write(file, "<Global><global.model><state version='3'><params pCount='1'><p0 "
                                     "name='choice' value='" +
                                         choice +
                                         "'/></params><curves cCount='0'/><surfaces sCount='0'/><strings "
                                         "sCount='1'><s0 name='name' value='" +
                                         name + "'/></strings></state></global.model></Global>");
    };
    auto model = Create();
    GetParam(model->GetGlobalModel(), "choice")->SetValue(6);
    writeAsOther("2", "Ann");
    // The file now holds 2 and Ann, while this model still remembers its own 6. Saving 7 may
    // replace only choice, so the next model has to find 7 and Ann.
    GetParam(model->GetGlobalModel(), "choice")->SetValue(7);

    // Starts a new model from the file and checks what it loaded. Then the other side writes 3 and
    // Eve, and this model changes only the name. The file should end up with 3 and Bob, which is
    // what the next call expects.
    const auto check = [&](double choice, const char* expectedName) {
        model.reset();
        model = Create();
        const auto objects = model->CreateGlobalObjects();
        const std::unique_ptr<ICaptureString> name(
            static_cast<ICaptureString*>(objects->CreateObject("name", ICaptureString::InterfaceId)));
        EXPECT_EQ(GetParam(model->GetGlobalModel(), "choice")->GetValue(), choice);
        EXPECT_STREQ(name->GetValue(), expectedName);
        writeAsOther("3", "Eve");
        name->SetValue("Bob");
    };
    check(7, "Ann");
    check(3, "Bob");
    // A lost file is written whole.
    TemporaryFolder::Write(file, "<Glob");
    // Nothing can be read from the damaged file to merge with, so Bob has to come from the model's
    // own memory.
    GetParam(model->GetGlobalModel(), "choice")->SetValue(8);
    check(8, "Bob");
}

TEST_F(AudioPluginModel, DocumentWithAnErrorIsNoModel) {
    // This one is well-formed but has a parameter without an id, while the shared document breaks
    // off in the middle of a tag. Both give no model.
    TemporaryFolder::Write(folder.path / "model.model", R"(<MODEL><PARAM max="10"/></MODEL>)");
    TemporaryFolder::Write(folder.path / "shared.model", "<MODEL><PARAM");
    const auto model = Create();
    EXPECT_EQ(model->GetLocalModel(), nullptr);
    EXPECT_EQ(model->GetSharedModel(), nullptr);
    char* path = nullptr;
    model->GetLocalModelPath(path);
    // The path is reported even though its document gave no model. It comes as a new array that
    // the caller has to free.
    EXPECT_STREQ(std::unique_ptr<char[]>(path).get(), paths.GetModelFilePath());
}

} // namespace
} // namespace Brisk::Audio::Plugin
