/*
 * Builds small models from XML in which link elements join parameters, strings, curves and
 * properties, and checks what arrives at the other end. The tests cover the value right after the
 * build, the value after a change, the switches that a link exposes as objects, and the messages
 * for faulty links.
 */
#include "tests/datamodel/MarkedValue.h"
#include "tests/skin/model/ModelBuilder.h"

#include "datamodel/CustomProperty.h"
#include "math/Constant.h"

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

class LinkElements : public ModelBuilder {
protected:
    bool BuildWithParams(const std::string& link, bool preParse = false) {
        // Removes the objects of the build before, so that the same ids can be used again within
        // one test.
        model.Clear();
        // Links may come before what they name.
        return Build(link + "<PARAM id='a' max='10' default='4'/><PARAM id='b' max='20' default='1'/>"
                            "<PARAM id='c' max='10' default='2'/>",
                     preParse);
    }
};

TEST_F(LinkElements, LinkParameters) {
    // With normalized, a=4 of 10 is 0.4 and gives 8 of 20; the square curve makes it 0.16 and so
    // 3.2. Reverse gives 20-4=16. In diff mode b moves by the change of a, from 1 to 2. Without a
    // mux_function the sources are averaged: (4+2)/2=3. A formula wins over a response curve, and
    // an infinite result ends at a limit of b: log(5-x) at x=5 leads to 0 or 20, depending on the
    // sign.
    const struct {
        // Values that are not recognised leave the default: 'no' does not disable, 'DIFF' is not
        // diff, and 'sqare' bends nothing.
        const char* link;
        // The value of b after the build, and after a goes from 4 to 5. With 'modify' the build
        // leaves b at its default 1. A change to 5 does not pass a trigger_max of 4, but does pass
        // a trigger_min of 4.5.
        double atFirst, afterChange;
    } cases[] = {
        {"<PARAM_LINK from='a' to='b'/>", 4, 5},
        {"<PARAM_LINK from='a' to='b' enabled='false'/>", 1, 1},
        {"<PARAM_LINK from='a' to='b' enabled='no'/>", 4, 5},
        {"<PARAM_LINK from='a' to='b' trigger_condition='modify'/>", 1, 5},
        {"<PARAM_LINK from='a' to='b' trigger_condition='modify' mode='diff'/>", 1, 2},
        {"<PARAM_LINK from='a' to='b' trigger_condition='modify' mode='DIFF'/>", 1, 5},
        {"<PARAM_LINK from='a' to='b' reverse='true'/>", 16, 15},
        {"<PARAM_LINK from='a' to='b' normalized='true'/>", 8, 10},
        {"<PARAM_LINK from='a' to='b' normalized='true' response_curve='square'/>", 3.2, 5},
        {"<PARAM_LINK from='a' to='b' normalized='true' response_curve='sqare'/>", 8, 10},
        {"<PARAM_LINK from='a' to='b' formula='x*2' response_curve='square'/>", 8, 10},
        {"<PARAM_LINK from='a' to='b' formula='t+1' variable='t'/>", 5, 6},
        {"<PARAM_LINK from='a' to='b' formula='8+20*log(5-x)/log(10)'/>", 8, 0},
        {"<PARAM_LINK from='a' to='b' formula='3-log(5-x)'/>", 3, 20},
        {"<PARAM_ANIMATED_LINK from='a' to='b' duration_ms='0'/>", 4, 5},
        {"<PARAM_CONNECTION id1='a' id2='b'/>", 4, 5},
        {"<PARAM_MULTI_LINK from='a;c' to='b'/>", 3, 3.5},
        {"<PARAM_MULTI_LINK from='a;c' to='b' mux_function='max' normalized='true'/>", 8, 10},
        {"<PARAM_MULTI_LINK from='a;c' to='b' mux_function='-min' reverse='true'/>", 3, 3},
        {"<PARAM_MULTI_LINK from='a;c' to='b' mux_function='max' trigger_max='4' "
         "trigger_condition='modify'/>",
         1, 1},
        {"<PARAM_MULTI_LINK from='a;c' to='b' mux_function='max' trigger_min='4.5' "
         "trigger_condition='modify'/>",
         1, 5},
    };
    for (const auto& [link, atFirst, afterChange] : cases) {
        ASSERT_TRUE(BuildWithParams(link)) << GetFaults();
        EXPECT_NEAR(GetParam("b"), atFirst, 1e-9) << link;
        SetParam("a", 5);
        EXPECT_NEAR(GetParam("b"), afterChange, 1e-9) << link;
        // After this a link must not carry anything: a goes to 9 and b stays where it was.
        model.Disconnect();
        SetParam("a", 9);
        EXPECT_NEAR(GetParam("b"), afterChange, 1e-9) << link;
    }
}

TEST_F(LinkElements, ConnectBothWays) {
    ASSERT_TRUE(BuildWithParams("<PARAM_CONNECTION id1='b' id2='a'/>"));
    // At the start the value goes from id1 to id2, so a loses its default 4 to the 1 of b.
    EXPECT_EQ(GetParam("a"), 1);
    SetParam("a", 7);
    EXPECT_EQ(GetParam("b"), 7);
    // What the other one does not accept comes back, unless told otherwise.
    SetParam("b", 15);
    // Parameter a stops at its maximum 10, and this limited value is sent back to b.
    EXPECT_EQ(GetParam("b"), 10);
    ASSERT_TRUE(BuildWithParams("<PARAM_CONNECTION id1='b' id2='a' constraint='false'/>"));
    SetParam("b", 15);
    EXPECT_EQ(GetParam("b"), 15);
}

TEST_F(LinkElements, LinkOtherObjects) {
    ASSERT_TRUE(
        Build("<PARAM id='a' max='10' default='4' unit='dB'/><STRING id='text'/><STRING id='s' default='S'/>"
              "<PARAM_TO_STRING_LINK from='a' to='text' value_format='.2' content='{value}'/>"
              "<STRING id='s2'/><STRING_LINK from='s' to='s2'/>"
              "<STRING id='s3'/><STRING_MULTI_LINK from='s;text' to='s3' separator=', '/>"
              "<FORMULA_CURVE id='f' formula='x*2'/><CURVE id='c2'/><CURVE_LINK from='f' to='c2'/>"
              "<CURVE id='c3' y_max='9' y_default='1'/>"
              "<CURVE id='c4'/><CURVE_MULTI_LINK from='f;c3' to='c4' mux_function='-'/>"
              "<PROPERTY id='p'/><PROPERTY id='q'/><PROPERTY_LINK from='p' to='q'/>"))
        << GetFaults();
    // The format '.2' gives two decimals, and the unit dB stays out because the content asks only
    // for the value.
    EXPECT_STREQ(Find<IConstCaptureString>("text")->GetValue(), "4.00");
    EXPECT_STREQ(Find<IConstCaptureString>("s2")->GetValue(), "S");
    // The text is itself filled by a link, so this also shows that links can be chained, and that
    // the parts keep the order of the from attribute.
    EXPECT_STREQ(Find<IConstCaptureString>("s3")->GetValue(), "S, 4.00");
    EXPECT_EQ(Find<IConstCaptureCurve>("c2")->GetValue().Evaluate(3), 6);
    // The first curve minus the second: 3*2 from f, less the constant 1 of c3.
    EXPECT_EQ(Find<IConstCaptureCurve>("c4")->GetValue().Evaluate(3), 5);
    Find<ICaptureCustomProperty>("p")->SetValue(CMarkedValue());
    EXPECT_STREQ(Find<IConstCaptureCustomProperty>("q")->GetValue().GetTypeId(), "marked");
}

TEST_F(LinkElements, ShowTheirSwitches) {
    const char* const link = "<PARAM_LINK id='l' from='a' to='b' mode='diff' trigger_condition='x'/>"
                             "<PARAM_ANIMATED_LINK id='m' from='a' to='c' refresh_time_ms='30'/>";
    // Only those that somebody uses.
    ASSERT_TRUE(BuildWithParams(
        std::string(link) + "<FORMULA_PARAM id='f' formula='l.reverse' persistent='true'/>", true))
        << GetFaults();
    // Only the switch that the formula names is built; the others of the same link are absent.
    EXPECT_EQ(GetParam("l.reverse"), 0);
    EXPECT_FALSE(Find<ICaptureParam>("l.mode"));
    EXPECT_FALSE(Find<ICaptureParam>("l.enabled"));

    ASSERT_TRUE(BuildWithParams(link));
    // The mode is exposed as a number with a text for each value; 1 stands for diff.
    EXPECT_EQ(GetParam("l.mode"), 1);
    EXPECT_EQ(GetParam("l.enabled"), 1);
    EXPECT_EQ(GetParam("l.reverse"), 0);
    EXPECT_EQ(GetParam("m.refresh_time_ms"), 30);
    EXPECT_STREQ(GetValueText(Find<ICaptureParam>("l.mode")->GetInfo().GetValueToText(), 1), "diff");
    // Switches work on the living link: in mode 0, b has the value of a itself. Once the link is
    // disabled, the 6 no longer gets through.
    SetParam("l.mode", 0);
    EXPECT_EQ(GetParam("b"), 4);
    SetParam("l.enabled", 0);
    SetParam("a", 6);
    EXPECT_EQ(GetParam("b"), 4);
}

TEST_F(LinkElements, ReportWhatIsWrong) {
    const struct {
        const char* link;
        // The expected text without the closing line about the failed parsing, which is the same
        // for each case. When both attributes are missing, only the missing to is reported.
        const char* faults;
    } cases[] = {
        {"<PARAM_LINK to='b'/>", "PARAM_LINK: invalid link, missing from attribute."},
        {"<CURVE_LINK from='b' to=''/>", "CURVE_LINK: invalid link, missing to attribute."},
        {"<STRING_MULTI_LINK/>", "STRING_MULTI_LINK: invalid link, missing to attribute."},
        {"<PARAM_CONNECTION id2='b'/>", "PARAM_CONNECTION: invalid connection, missing id1 attribute."},
        {"<PARAM_LINK id='l' from='a' to='b' formula='('/>",
         "Cannot create curve for link, invalid formula."},
        {"<FORMULA_PARAM id='f' formula='a'/><PARAM_LINK from='a' to='f'/>",
         "f: Unknown parameter identifier (wrong object type)."},
        {"<PARAM_MULTI_LINK from='a;' to='b;x'/>", ": Unknown identifier (object does not exist).\n"
                                                   "x: Unknown identifier (object does not exist)."},
    };
    for (const auto& [link, faults] : cases) {
        EXPECT_FALSE(BuildWithParams(link)) << link;
        // Compares all errors and warnings at once, so a further message would fail the test too.
        // The id list 'a;' ends in an empty id, which is reported with nothing before the colon.
        EXPECT_EQ(GetFaults(), faults + std::string("\nFatal error: model parsing failed\n"));
        // A link that could not be made must not leave its switches behind.
        EXPECT_FALSE(Find<ICaptureParam>("l.mode"));
    }
    // The rest of the last one works.
    EXPECT_EQ(GetParam("b"), 4);
}

} // namespace
} // namespace Brisk::AppEngine
