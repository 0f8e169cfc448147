/*
 * Drives CVSTPluginAdapter with small test plug-ins and checks both sides of the talk between
 * them: what the adapter asks of the plug-in, and what it answers when the plug-in calls the host.
 * A CTestModule names one test plug-in and Load makes an adapter for it. From there TakeRequests
 * gives the opcodes that reached the plug-in, AskHost speaks to the host in the plug-in's place,
 * and GetState reaches into the plug-in itself. TakeRequests also empties the log, so a test that
 * wants just the requests of its next step first calls it with an empty list.
 */
#include "tests/hosting/vst/TestModule.h"

#include <gmock/gmock.h>

namespace Brisk::Audio::VSTHost {
namespace {

using testing::ElementsAre;

// Writes an entry as its ID, a blank and its name, in the order of the module, so that one matcher
// can compare both. A path without plug-ins gives an empty vector.
std::vector<std::string> List(const char* path) {
    std::vector<std::string> entries;
    for (const CVSTPluginAdapter::CPluginEntry& entry : CVSTPluginAdapter::ListModulePlugins(path))
        entries.push_back(std::to_string(entry.uniqueID) + " " + entry.name);
    return entries;
}

TEST(VSTPluginAdapter, ListsThePluginsOfAModule) {
    const CTestModule effect("Effect"), shell("Shell");
    // A module with a single plug-in is listed with the ID 0 and the name "Effect", although the
    // loaded plug-in calls itself "Test Effect".
    EXPECT_THAT(List(effect.GetPath()), ElementsAre("0 Effect"));
    // effOpen is 0 and effClose is 1, so the plug-in was opened and closed again. The shell below
    // is listed without being opened, but what was made for the listing must still be closed.
    EXPECT_EQ(effect.TakeRequests({effOpen, effClose}), "0;1;");
    EXPECT_THAT(List(shell.GetPath()), ElementsAre("101 First", "102 Second", "103 Third"));
    EXPECT_EQ(shell.TakeRequests({effOpen, effClose}), "1;");
}

TEST(VSTPluginAdapter, RefusesWhatIsNoPlugin) {
    const CTestModule broken("NoPlugin");
    // An empty path, a file that does not exist, this source text and a module without a usable
    // plug-in lie among these. Loading gives null and listing gives no entries, without an
    // exception.
    for (const char* path : {"", "/nowhere.vst", __FILE__, TEST_PLUGINS, broken.GetPath()}) {
        EXPECT_FALSE(CVSTPluginAdapter::LoadPlugin(path, 0)) << path;
        EXPECT_THAT(List(path), ElementsAre()) << path;
    }
}

TEST(VSTPluginAdapter, PicksAPluginOfAShell) {
    const CTestModule shell("Shell");
    const std::unique_ptr<CVSTPluginAdapter> plugin = shell.Load(102);
    ASSERT_TRUE(plugin);
    EXPECT_EQ(plugin->GetUniqueID(), 102);
    // A shell asks for the current ID while it is being created, to learn which plug-in to make.
    // Once loading is over the answer must be 0 again.
    EXPECT_EQ(shell.AskHost(audioMasterCurrentId), 0);
    EXPECT_STREQ(plugin->GetProductInfo().GetName(), "Shell") << "without a name of its own";
    EXPECT_EQ(plugin->GetProductInfo().GetCategory(), 11u);
    // GetEditor gives null for a plug-in without an editor, so callers have to check it. The
    // editor tests dereference it at once because "Effect" has one.
    EXPECT_FALSE(plugin->GetEditor());
}

TEST(VSTPluginAdapter, DescribesThePlugin) {
    const CTestModule effect("Effect"), instrument("Instrument");
    const std::unique_ptr<CVSTPluginAdapter> plugin = effect.Load();
    ASSERT_TRUE(plugin);
    const DSP::IConstFilterProductInfo& info = plugin->GetProductInfo();
    EXPECT_STREQ(info.GetName(), "Test Effect");
    EXPECT_STREQ(info.GetManufacturer(), "Vendor");
    EXPECT_STREQ(info.GetCopyright(), "Vendor");
    EXPECT_STREQ(info.GetComment(), "Product");
    EXPECT_EQ(info.GetCategory(), 1u);
    EXPECT_EQ(instrument.Load()->GetProductInfo().GetCategory(), 7u);

    auto& presets = plugin->GetPresets();
    ASSERT_EQ(presets.GetCount(), 3);
    EXPECT_STREQ(presets.GetAt(2).GetName(), "C");
    // Loading and reading the descriptions left requests in the log. They are dropped here so that
    // the program change stands alone.
    effect.TakeRequests({});
    EXPECT_TRUE(presets.GetAt(2).Load());
    // An entry is the opcode, followed by its value unless that is 0. Preset 2 thus gives
    // effSetProgram, which is 2, with the value 2.
    EXPECT_EQ(effect.TakeRequests({effSetProgram}), "2 2;");
}

TEST(VSTPluginAdapter, AnswersThePlugin) {
    const CTestModule effect("Effect");
    const std::unique_ptr<CVSTPluginAdapter> plugin = effect.Load();
    ASSERT_TRUE(plugin);
    // No Init has run yet, so the plug-in must find a usable sample rate and block size from the
    // start.
    EXPECT_EQ(effect.GetState().openingSampleRate, 44100);
    EXPECT_EQ(effect.GetState().openingBlockSize, 512);
    // Besides the plain answers the table holds the awkward calls: a capability or vendor question
    // with a null pointer, and an opcode that nobody knows. They must give 0 and not touch the
    // pointer.
    const struct {
        int32_t opcode;
        const char* text;
        intptr_t answer;
    } cases[] = {{audioMasterVersion, nullptr, 2400},
                 {audioMasterGetVendorVersion, nullptr, 1000},
                 {audioMasterGetLanguage, nullptr, 1},
                 {audioMasterCanDo, "sizeWindow", 1},
                 {audioMasterCanDo, "sendVstTimeInfo", 1},
                 {audioMasterCanDo, "offline", 0},
                 {audioMasterCanDo, nullptr, 0},
                 {audioMasterGetVendorString, nullptr, 0},
                 {audioMasterGetBlockSize, nullptr, 1024},
                 {audioMasterIOChanged, nullptr, 0},
                 {9999, nullptr, 0}};
    for (const auto& c : cases)
        EXPECT_EQ(effect.AskHost(c.opcode, 0, 0, const_cast<char*>(c.text)), c.answer)
            << c.opcode << " " << (c.text ? c.text : "");
    // The VST interface allows 64 characters for the vendor and product strings, which is the size
    // of this buffer.
    char text[64];
    EXPECT_EQ(effect.AskHost(audioMasterGetVendorString, 0, 0, text), 1);
    EXPECT_STREQ(text, "Plover Audio");
    EXPECT_EQ(effect.AskHost(audioMasterGetProductString, 0, 0, text), 1);
    EXPECT_STREQ(text, "Plover's VST Host");

    Plugin::CProcessorInitInfo info;
    info.maxBlockSize = 64;
    // Init replaces the answers given so far: the block size was 1024 above and is 64 from here
    // on.
    plugin->GetProcessor().Init(info, 96000);
    EXPECT_EQ(effect.AskHost(audioMasterGetSampleRate), 96000);
    EXPECT_EQ(effect.AskHost(audioMasterGetBlockSize), 64);
}

TEST(VSTPluginAdapter, TellsWhoListensToAParameter) {
    const CTestModule effect("Effect");
    const std::unique_ptr<CVSTPluginAdapter> plugin = effect.Load();
    ASSERT_TRUE(plugin);
    DataModel::Objects::ICaptureParam& param = plugin->GetProcessor().GetParameters().GetAt(0);
    struct {
        // Logs "?" if the parameter does not count as captured yet, so the test also pins the
        // order: first the state changes, then the event is sent. End checks the same the other
        // way round.
        void Begin() { log += param->IsCaptured() ? "begin;" : "?"; }
        // The cast cuts off the fraction. The values used here, 0.25 and 0.5, are exact in binary
        // and give 25 and 50.
        void Change() { log += std::to_string(static_cast<int>(param->GetValue() * 100)) + ";"; }
        void End() { log += param->IsCaptured() ? "?" : "end;"; }
        DataModel::Objects::ICaptureParam* param;
        std::string log;
    } listener{&param, ""};
    using CListener = decltype(listener);
    Core::TCommand<CListener> begin(&listener, &CListener::Begin), change(&listener, &CListener::Change),
        end(&listener, &CListener::End);
    param.GetBeginCaptureEvent().Connect(begin);
    param.GetValueChangedEvent().Connect(change);
    param.GetEndCaptureEvent().Connect(end);

    // The plug-in's own editor, then ours.
    effect.AskHost(audioMasterBeginEdit, 0);
    // Writing straight into the AEffect tells the host nothing. The automate call after it names
    // just the index, and the 25 in the log is the value that the plug-in has held since this
    // line.
    effect.GetState().effect->setParameter(effect.GetState().effect, 0, 0.25f);
    effect.AskHost(audioMasterAutomate, 0);
    effect.AskHost(audioMasterEndEdit, 0);
    // -1 and 2 lie outside the two parameters of this plug-in, and 1 is the other parameter. None
    // of them may reach the listener of parameter 0.
    for (const int32_t index : {-1, 1, 2})
        effect.AskHost(audioMasterAutomate, index);
    // The exchange also empties the log, so the next part starts afresh.
    EXPECT_EQ(std::exchange(listener.log, {}), "begin;25;end;");
    // Two begins, two equal values and two ends must give one event of each kind.
    param.BeginCapture();
    param.BeginCapture();
    param.SetValue(0.5);
    param.SetValue(0.5);
    param.EndCapture();
    param.EndCapture();
    EXPECT_EQ(std::exchange(listener.log, {}), "begin;50;end;");
    // A value that comes in through the processor changes the parameter without an event, so the
    // log stays empty. Index 2 is one past the end and must do no harm.
    plugin->GetProcessor().SetParameter(0, 0.75);
    plugin->GetProcessor().SetParameter(2, 1);
    EXPECT_EQ(param.GetValue(), 0.75);
    EXPECT_EQ(listener.log, "");
}

TEST(VSTPluginAdapter, ShowsValuesAsThePluginDoes) {
    const CTestModule effect("Effect");
    std::unique_ptr<CVSTPluginAdapter> plugin = effect.Load();
    ASSERT_TRUE(plugin);
    auto& parameters = plugin->GetProcessor().GetParameters();
    const DataModel::Objects::IConstParamInfo& info = parameters.GetAt(0).GetInfo();
    EXPECT_STREQ(info.GetName(), "Level");
    EXPECT_STREQ(info.GetUnit(), "%");
    EXPECT_EQ(info.GetPositionMapper().PositionToValue(0.25), 0.25);
    const auto& converter = info.GetValueToText();
    // At 1 the text is the plug-in's own word, which a plain number format could not give.
    EXPECT_EQ(GetValueText(converter, 1), "full");
    EXPECT_EQ(GetValueText(converter, 0.5), "0.50");
    EXPECT_EQ(GetValueText(parameters.GetAt(1).GetInfo().GetValueToText(), 0.5), "0.50") << "no text";
    double value = 0;
    EXPECT_TRUE(converter.TextToValue("0.3", value));
    // The comparison is exact on purpose: a detour through float would turn 0.3 into about
    // 0.30000001 and fail.
    EXPECT_EQ(value, 0.3);

    // Copies of the description may live longer than the plug-in.
    const DataModel::Objects::CParamInfo copy(info);
    plugin.reset();
    // With the plug-in gone its "full" can no longer be asked for, so the copied converter falls
    // back to two decimals and must not call into the destroyed plug-in.
    EXPECT_EQ(GetValueText(copy.GetValueToText(), 1), "1.00");
}

TEST(VSTPluginAdapter, OpensTheEditor) {
    const CTestModule effect("Effect");
    struct {
        void Run() { ++calls; }
        int calls = 0;
    } listener;
    using CListener = decltype(listener);
    // The listener and its command are declared before the plug-in and therefore still exist while
    // it is destroyed.
    Core::TCommand<CListener> sizeChanged(&listener, &CListener::Run);
    const std::unique_ptr<CVSTPluginAdapter> plugin = effect.Load();
    ASSERT_TRUE(plugin);
    CVSTEditorAdapter& editor = *plugin->GetEditor();
    editor.GetSizeChangedEvent().Connect(sizeChanged);
    effect.TakeRequests({});

    int parent = 0;
    EXPECT_TRUE(editor.Open(&parent));
    EXPECT_TRUE(editor.GetSize() == Core::C2DSize(400, 300));
    EXPECT_EQ(listener.calls, 1);
    editor.Open(&parent);
    // effEditOpen is 14 and effEditClose is 15: opening an editor that is open closes it first.
    EXPECT_EQ(effect.TakeRequests({effEditOpen, effEditClose}), "14;15;14;");
    editor.Idle();
    EXPECT_TRUE(editor.GetSize() == Core::C2DSize(401, 300));
    // Idle gives the plug-in both of its idle calls, 53 and 19, and then asks for the rectangle
    // with 13. That is how the new width of 401 is noticed.
    EXPECT_EQ(effect.TakeRequests({effIdle, effEditIdle, effEditGetRect}), "53;19;13;");

    // A plug-in that can size its window is not asked any more.
    effect.AskHost(audioMasterCanDo, 0, 0, const_cast<char*>("sizeWindow"));
    editor.Idle();
    EXPECT_TRUE(editor.GetSize() == Core::C2DSize(401, 300));
    // The width travels as the index and the height as the value of the call.
    EXPECT_EQ(effect.AskHost(audioMasterSizeWindow, 500, 200), 1);
    EXPECT_TRUE(editor.GetSize() == Core::C2DSize(500, 200));
    editor.Close();
    editor.Close();
    EXPECT_TRUE(editor.GetSize() == Core::C2DSize());
    // One for the first opening, two for closing and opening again, one for the width of 401, one
    // for the size the plug-in asked for and one for closing. The second Close and the Idle
    // without a new size add none.
    EXPECT_EQ(listener.calls, 6);
}

TEST(VSTPluginAdapter, EditorMayCloseWhileItOpens) {
    const CTestModule effect("Effect");
    const std::unique_ptr<CVSTPluginAdapter> plugin = effect.Load();
    ASSERT_TRUE(plugin);
    CVSTEditorAdapter& editor = *plugin->GetEditor();
    // Closes the editor from inside the plug-in's own open request, so Open comes back to an
    // editor that is already closed and must report failure.
    effect.GetState().onRequest = [&](int32_t opcode) {
        if (opcode == effEditOpen) editor.Close();
    };
    int parent = 0;
    EXPECT_FALSE(editor.Open(&parent));
    EXPECT_EQ(editor.GetSize(), Core::C2DSize());
    // Without the hook the same editor must open normally, which shows that the broken attempt
    // left nothing behind.
    effect.GetState().onRequest = nullptr;
    EXPECT_TRUE(editor.Open(&parent));
}

TEST(VSTPluginAdapter, ClosesTheEditorBeforeThePlugin) {
    const CTestModule effect("Effect");
    std::unique_ptr<CVSTPluginAdapter> plugin = effect.Load();
    ASSERT_TRUE(plugin);
    int parent = 0;
    plugin->GetEditor()->Open(&parent);
    effect.TakeRequests({});
    plugin.reset();
    // The editor closes before the plug-in does. effMainsChanged is in the list to show that a
    // plug-in that was never started is not stopped either.
    EXPECT_EQ(effect.TakeRequests({effEditClose, effClose, effMainsChanged}), "15;1;");
}

TEST(VSTPluginAdapter, OutlivesABadPlugin) {
    const CTestModule bad("BadPlugin");
    EXPECT_GT(CVSTPluginAdapter::ListModulePlugins(bad.GetPath()).size(), 1u);
    const std::unique_ptr<CVSTPluginAdapter> plugin = bad.Load();
    ASSERT_TRUE(plugin);
    // The name ends after 255 characters.
    EXPECT_EQ(std::string(plugin->GetProductInfo().GetName()), std::string(255, 'x'));
    CVSTAudioProcessor& processor = plugin->GetProcessor();
    processor.Init({}, 44100);
    EXPECT_EQ(processor.GetParameters().GetAt(0).GetValue(), 0);

    DSP::CDynamicAudioStreams streams;
    streams.SetSize(2);
    for (DSP::CDynamicAudioStream& stream : streams.GetItems())
        stream.SetLength(16);
    DSP::CProcessContext context;
    context.inputs = context.outputs = &streams;
    context.frames = 16;
    // The second round shows that the processor can still be called after a block that failed.
    for (int i = 0; i < 2; ++i) {
        processor.Process(context);
        EXPECT_EQ(streams.GetAt(0).GetData()[0], 0) << "a block that failed is silent";
    }
    processor.SetBypass(true);
    processor.Process(context);

    Serialization::CMemDataObject state;
    EXPECT_TRUE(plugin->Serialize(state));
    // No chunk is written for this plug-in, and the state without one must still be accepted when
    // it is read back.
    EXPECT_FALSE(state.HasValue("chunk"));
    EXPECT_TRUE(plugin->DeSerialize(state));
}

TEST(VSTPluginAdapter, OutlivesAnyNumberOfChannels) {
    const CTestModule restless("Restless");
    const std::unique_ptr<CVSTPluginAdapter> plugin = restless.Load();
    ASSERT_TRUE(plugin);
    EXPECT_EQ(plugin->GetPresets().GetCount(), 0);
    CVSTAudioProcessor& processor = plugin->GetProcessor();
    EXPECT_EQ(processor.GetParameters().GetCount(), 0);
    EXPECT_EQ(processor.GetProcessInfo().GetInputs().GetCount(), 0);

    DSP::CDynamicAudioStreams streams;
    streams.SetSize(1);
    streams.GetItems()[0].SetLength(1);
    DSP::CProcessContext context;
    context.inputs = context.outputs = &streams;
    context.frames = 1;
    AEffect* const effect = restless.GetState().effect;
    // The parameter sets the plug-in's number of channels behind the adapter's back. 1 << 30 is a
    // power of two, so it survives the cast to float exactly.
    for (const int32_t count : {-5, 3, 1 << 30}) {
        effect->setParameter(effect, 0, static_cast<float>(count));
        // The first round processes right after the change, the second after an Init that could
        // take notice of it.
        for (int i = 0; i < 2; ++i) {
            // 99 marks a sample that nobody wrote. It stays for the negative count, while the
            // other two counts must leave silence.
            streams.GetItems()[0].GetDataForWrite()[0] = 99;
            processor.Process(context);
            EXPECT_EQ(streams.GetAt(0).GetData()[0], count < 0 ? 99 : 0) << count;
            processor.Init({}, 44100);
        }
    }
    // Three counts with two rounds make six blocks. The four that arrived are those for -5 and 3;
    // the two for 1 << 30 were held back.
    EXPECT_EQ(restless.GetState().blocks.size(), 4u) << "none with more channels than a host has";
}

} // namespace
} // namespace Brisk::Audio::VSTHost
