/*
 * Checks how a map connects the channels of a host with the inputs and outputs of a plug-in. The
 * first tests look at its tables: how they follow the counts, how they are stored and what is left
 * of them after damaged text, read back as whole lists through two helpers. The routing tests then
 * send one-sample blocks through ProcessThroughMap into a test processor that notes its inputs, so
 * a wrong route shows as a wrong number. They run with separate and with shared host buffers and
 * expect the same answers from both.
 */
#include "hosting/ProcessorIOMap.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/hosting/TestPlugin.h"

#include <gmock/gmock.h>

namespace Brisk::Audio::DSP {
namespace {

using Serialization::CTestStream;
using Serialization::CXmlDataObject;
using testing::ElementsAre;

using Channels = std::vector<int32_t>;

// A map without an input table has a count of -1, so the loop does not run and the list is empty.
Channels GetInputs(const CProcessorIOMap& map) {
    Channels channels;
    for (int32_t i = 0; i < map.GetInputsCount(); ++i)
        channels.push_back(map.GetInputMap(i));
    return channels;
}

// The count is the number of host channels to ask about; each answers with an input of the plug-in
// or with -1.
Channels GetReverseInputs(const CProcessorIOMap& map, int32_t count) {
    Channels pins;
    for (int32_t i = 0; i < count; ++i)
        pins.push_back(map.GetReverseInputMap(i));
    return pins;
}

TEST(ProcessorIOMap, FollowsCountsAndChannels) {
    CProcessorIOMap map;
    EXPECT_FALSE(map.IsCustom());
    EXPECT_EQ(map.GetInputMap(0), -1);

    // The first table connects each input to the channel of its own number, but inputs added later
    // start unconnected, hence 0, 1 and then -1.
    map.SetInputsCount(2);
    EXPECT_THAT(GetInputs(map), ElementsAre(0, 1));
    map.SetInputsCount(3);
    EXPECT_THAT(GetInputs(map), ElementsAre(0, 1, -1));
    map.SetInputMap(0, 5);
    // Input 3 lies past the last of the three, so this call changes nothing.
    map.SetInputMap(3, 1);
    EXPECT_THAT(GetInputs(map), ElementsAre(5, 1, -1));
    // Seen from the host, input 0 reads channel 5 and input 1 reads channel 1, so only those two
    // of the seven places have an answer.
    EXPECT_THAT(GetReverseInputs(map, 7), ElementsAre(-1, 1, -1, -1, -1, 0, -1));
    // Inputs 0 and 2 now both read channel 5, and the reverse lookup gives the later one.
    map.SetInputMap(2, 5);
    EXPECT_EQ(map.GetReverseInputMap(5), 2);

    map.SetOutputsCount(0);
    // A count of -1 drops the input table, but an output count of 0 is still a table, so the map
    // stays custom until that is -1 too.
    map.SetInputsCount(-1);
    EXPECT_TRUE(map.IsCustom());
    EXPECT_EQ(map.GetInputMap(0), -1);
    EXPECT_EQ(map.GetReverseInputMap(1), -1);
    map.SetOutputsCount(-1);
    EXPECT_EQ(map, CProcessorIOMap());
}

TEST(ProcessorIOMap, IsStored) {
    CProcessorIOMap map;
    EXPECT_EQ(ToText(map),
              R"(<?xml version="1.0" encoding="UTF-8"?><R inputsCount="-1" outputsCount="-1"/>)");
    map.SetInputsCount(2);
    map.SetInputMap(0, 1);
    map.SetInputMap(1, 0);
    const std::string text = ToText(map);
    EXPECT_EQ(text, R"(<?xml version="1.0" encoding="UTF-8"?><R inputsCount="2" outputsCount="-1">)"
                    R"(<inputsMap inCount="2" in0="1" in1="0"/></R>)");
    CXmlDataObject stored("R", 0);
    ASSERT_TRUE(stored.LoadFromText(text.c_str()));
    CProcessorIOMap read;
    EXPECT_TRUE(read.DeSerialize(stored));
    EXPECT_EQ(read, map);
    // The text holds the forward table alone, so reading has to bring the reverse lookup up to
    // date as well.
    EXPECT_THAT(GetReverseInputs(read, 2), ElementsAre(1, 0));
}

TEST(ProcessorIOMap, ReadsDamagedMaps) {
    // Each content ends the opening tag of R itself. Inputs that the list leaves out come back as
    // -1, a missing list or count makes the reading incomplete, and a count of two billion leaves
    // the map without a table.
    const struct {
        const char* content;
        bool complete;
        int32_t inputsCount;
        Channels inputs;
    } cases[] = {
        {R"(inputsCount="2" outputsCount="-1"><inputsMap inCount="1" in0="3"/>)", true, 2, {3, -1}},
        {R"(inputsCount="2" outputsCount="-1">)", false, 2, {-1, -1}},
        {R"(inputsCount="2000000000" outputsCount="-1">)", false, -1, {}},
        {R"(inputsCount="1" outputsCount="-1"><inputsMap inCount="1" in0="2147483647"/>)",
         true,
         1,
         {2147483647}},
        {R"(outputsCount="-1">)", false, -1, {}},
    };
    for (const auto& c : cases) {
        CXmlDataObject stream("R", 0);
        ASSERT_TRUE(stream.LoadFromText((std::string("<R ") + c.content + "</R>").c_str())) << c.content;
        CProcessorIOMap map;
        EXPECT_EQ(map.DeSerialize(stream), c.complete) << c.content;
        EXPECT_EQ(map.GetInputsCount(), c.inputsCount) << c.content;
        EXPECT_EQ(GetInputs(map), c.inputs) << c.content;
        // Nothing leads to a channel out of reach.
        EXPECT_EQ(map.GetReverseInputMap(2147483647), -1) << c.content;
    }
    CProcessorIOMap map;
    map.SetInputsCount(1);
    // An incremental stream may lack everything: reading succeeds and the table from before stays.
    EXPECT_TRUE(map.DeSerialize(CTestStream(true)));
    EXPECT_THAT(GetInputs(map), ElementsAre(0));
}

// A host with three channels in each direction, which may share their memory, and one sample a block.
class IOMapRouting : public testing::Test {
protected:
    // The plug-in answers on each output with ten times what came in on the input of that number.
    IOMapRouting() {
        // All inputs are noted before the first write, so pluginInputs_ shows what arrived even
        // when both directions share memory. An output without an input of its number gives 99,
        // which no test expects.
        processor_.process = [this](const CProcessContext& context) {
            pluginInputs_.clear();
            for (int32_t i = 0; context.inputs && i < context.inputs->GetCount(); ++i)
                pluginInputs_.push_back(*context.inputs->GetAt(i).GetData());
            // Writes the first output before it reads the second input, as plug-ins may.
            for (int32_t i = 0; context.outputs && i < context.outputs->GetCount(); ++i)
                *context.outputs->GetAt(i).GetDataForWrite() =
                    i < context.inputs->GetCount() ? 10 * *context.inputs->GetAt(i).GetData() : 99;
        };
    }

    // Sends one block through the map and returns the three host outputs. The start values tell
    // the sources apart: 1 to 3 are host inputs, -1 is an output nobody wrote, and -2 would come
    // from a spare buffer.
    std::vector<float> Run(CProcessorIOMap& map, bool inPlace = false, int32_t inputLimit = -1,
                           int32_t outputLimit = -1) {
        float in[] = {1, 2, 3};
        float out[] = {-1, -1, -1};
        float spare[] = {-2, -2, -2};
        float* const target = inPlace ? in : out;
        CAudioStream inputs[3], outputs[3], spares[3];
        for (int i = 0; i < 3; ++i) {
            inputs[i].SetBuffer(in + i, 1);
            outputs[i].SetBuffer(target + i, 1);
            spares[i].SetBuffer(spare + i, 1);
        }
        CAudioStreams inputStreams(3, inputs), outputStreams(3, outputs), spareStreams(3, spares);
        CProcessContext context;
        context.inputs = &inputStreams;
        context.outputs = &outputStreams;
        context.frames = 1;
        map.ProcessThroughMap(processor_, context, spareStreams, inputLimit, outputLimit);
        // Two pointers select the range constructor of the vector, so this copies three samples.
        return {target, target + 3};
    }

    Plugin::CTestProcessor processor_{2, 2};
    std::vector<float> pluginInputs_;
};

// A channel that the plug-in does not fill passes the host's input on, so the third gives 3. With
// limits of 1 the plug-in sees one input and one output, and the second channel passes its 2 as
// well.
TEST_F(IOMapRouting, ConnectsChannelsInOrder) {
    CProcessorIOMap map;
    for (const bool inPlace : {false, true}) {
        EXPECT_THAT(Run(map, inPlace), ElementsAre(10, 20, 3));
        EXPECT_THAT(pluginInputs_, ElementsAre(1, 2));
        EXPECT_THAT(Run(map, inPlace, 1, 1), ElementsAre(10, 2, 3));
        EXPECT_THAT(pluginInputs_, ElementsAre(1));
    }
}

TEST_F(IOMapRouting, FollowsTheMap) {
    CProcessorIOMap map;
    map.SetInputsCount(2);
    map.SetOutputsCount(2);
    for (const bool inPlace : {false, true}) {
        // Crossed at the outputs: each would destroy the input of the other.
        map.SetOutputMap(0, 1);
        // Written straight to shared memory, output 0 would put 10 on channel 1 before input 1 is
        // read, and output 1 would give 100 in place of 20.
        map.SetOutputMap(1, 0);
        EXPECT_THAT(Run(map, inPlace), ElementsAre(20, 10, 3)) << inPlace;
        // Both inputs from one channel, and one output that leads nowhere.
        map.SetInputMap(0, 2);
        map.SetInputMap(1, 2);
        map.SetOutputMap(0, 7);
        // Output 1 brings 10 * 3 to channel 2, while channels 0 and 1 pass their own inputs.
        map.SetOutputMap(1, 2);
        EXPECT_THAT(Run(map, inPlace), ElementsAre(1, 2, 30)) << inPlace;
        EXPECT_THAT(pluginInputs_, ElementsAre(3, 3));
        // Inputs that the host does not have are silent. Of two outputs on a channel the last one counts.
        map.SetInputMap(0, -1);
        map.SetInputMap(1, 1);
        map.SetOutputMap(0, 2);
        // Output 0 makes 0 out of silence and output 1 makes 20 out of 2; both go to channel 2,
        // where 20 remains.
        EXPECT_THAT(Run(map, inPlace), ElementsAre(1, 2, 20)) << inPlace;
        EXPECT_THAT(pluginInputs_, ElementsAre(0, 2));
        // Gives the inputs 0 and 1 again for the second round, which sets only the outputs anew
        // before its first check.
        map.SetInputMap(0, 0);
    }
}

} // namespace
} // namespace Brisk::Audio::DSP
