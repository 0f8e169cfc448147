/*
 * Builds small models from XML text and checks the objects that their elements bring up: ranges,
 * texts, defaults, formulas, links in time and messages. A test calls Build, looks objects up by
 * id, changes some and reads what follows from them. Where several cases share a test, the model
 * is cleared in between because they reuse ids. The last two tests go past the text and call the
 * factory directly with attributes.
 */
#include "tests/skin/model/ModelBuilder.h"

#include "math/Constant.h"
#include "tests/datamodel/EventLog.h"

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

class ObjectElements : public ModelBuilder {
protected:
    // Looks for the const interface, so read-only parameters are found too. The text comes from
    // the parameter's own conversion, which for an enumeration gives the name of the value.
    std::string ShowParam(const char* id) {
        auto* const param = Find<IConstCaptureParam>(id);
        if (!param) return "none";
        return GetValueText(param->GetInfo().GetValueToText(), param->GetValue()).GetString();
    }
};

TEST_F(ObjectElements, DescribeParameters) {
    // A default outside the range is pulled into it: 5 with a max of 1 gives 1. An enumeration
    // without a range gets one from its names, 0 to 2 for three. With min 1 the value 2 is the
    // second name, b. If range and names disagree, the names win: max 3 with three names ends at
    // 2. Only the enumeration type uses the names.
    const struct {
        const char* attributes;
        double value, min, max;
        const char* text;
        const char* faults;
    } cases[] = {
        {"min='-1' max='1' default='0.5'", 0.5, -1, 1, "0.5", ""},
        {"max='1' default='5'", 1, 0, 1, "1.0", ""},
        {"type='boolean'", 0, 0, 1, "0.0", ""},
        {"type='boolean' max='5' default='3'", 3, 0, 5, "3.0", ""},
        {"max='1500' default='1500' value_format='.2' value_suffix='true' content='{value}Hz'", 1500, 0, 1500,
         "1.50kHz", ""},
        {"max='9' default='9' value_format=''", 9, 0, 9, "9.000000", ""},
        // Formats come from skins and go to printf.
        {"max='9' default='9' value_format='n%'", 9, 0, 9, "9.0",
         "PARAM, 'n%' : Invalid value format. Using "
         "default.\n"},
        {"max='9' default='9' value_format='.1f%s%'", 9, 0, 9, "9.0",
         "PARAM, '.1f%s%' : Invalid value format. Using default.\n"},
        {"type='enumeration' enum_values='a;b;c' default='2'", 2, 0, 2, "c", ""},
        {"type='enumeration' enum_values='a;b;c' min='1' max='3' default='2'", 2, 1, 3, "b", ""},
        {"type='enumeration' enum_values='a;b;c' max='3'", 0, 0, 2, "a",
         "the number of values in the enumeration list is different from specified min/max range\n"},
        {"type='integer' enum_values='a;b' max='1'", 0, 0, 1, "0.0", ""},
    };
    for (const auto& c : cases) {
        model.Clear();
        // Succeeds in the cases with messages as well: a bad format or range is reported and
        // replaced, and the element is still built.
        EXPECT_TRUE(Build("<PARAM id='p' " + std::string(c.attributes) + "/>")) << GetFaults();
        const auto* const param = Find<ICaptureParam>("p");
        ASSERT_TRUE(param);
        EXPECT_EQ(param->GetValue(), c.value) << c.attributes;
        EXPECT_EQ(param->GetInfo().GetMin(), c.min) << c.attributes;
        EXPECT_EQ(param->GetInfo().GetMax(), c.max) << c.attributes;
        EXPECT_EQ(ShowParam("p"), c.text) << c.attributes;
        // Compared as a whole, so a case also fails on a message too many.
        EXPECT_EQ(GetFaults(), c.faults);
    }
}

TEST_F(ObjectElements, LetSkinsChangeEnumerations) {
    ASSERT_TRUE(Build("<PARAM id='p' type='enumeration' enum_values='a;b'/>"
                      "<CURVE id='c' y_type='enumeration' y_enum_values='a;b' y_default='1'/>"));
    // The list of names is a string object of its own, and a change to it acts on the existing
    // parameter: the value stays 0 and its text turns from a to x.
    Find<ICaptureString>("p.enum_values")->SetValue("x;y");
    EXPECT_EQ(ShowParam("p"), "x");
    // Here the id is followed by the prefix of the axis attributes, y_, and then by the name.
    Find<ICaptureString>("cy_.enum_values")->SetValue("x;y");
    const auto& axis = Find<ICaptureCurve>("c")->GetInfo().GetYInfo();
    EXPECT_STREQ(GetValueText(axis.GetValueToText(), 1), "y");
}

TEST_F(ObjectElements, StartWithTheirDefaults) {
    ASSERT_TRUE(
        Build("<CURVE id='c' name='C' y_max='9' y_default='7'/><STRING id='s' default='text' name='S'/>"
              "<PROPERTY id='p' comment='P'/>"));
    // The default of the y axis becomes a constant curve, so the place does not matter.
    EXPECT_EQ(Find<ICaptureCurve>("c")->GetValue().Evaluate(0.3), 7);
    EXPECT_STREQ(Find<ICaptureString>("s")->GetValue(), "text");
    EXPECT_STREQ(Find<ICaptureString>("s")->GetInfo().GetName(), "S");
    EXPECT_STREQ(Find<ICaptureCustomProperty>("p")->GetInfo().GetComment(), "P");
}

TEST_F(ObjectElements, CalculateFormulas) {
    // The names of variables in the first pass are those of the elements, whatever else is called so.
    ASSERT_TRUE(Build("<FORMULA_PARAM id='sum' formula='a + c(2)' persistent='true'/>"
                      "<FORMULA_CURVE id='line' formula='t * a + x' variable='t' persistent='true'/>"
                      "<FORMULA_SURFACE id='plane' formula='u - y * a' x_variable='u' persistent='true'/>"
                      "<PARAM id='a' max='9' default='3'/><PARAM id='x' max='9' default='1'/>"
                      "<CURVE id='c' y_max='9' y_default='4'/>",
                      true))
        << GetFaults();
    // In the curve t is the variable, so x means the parameter of that name. In the surface u
    // takes the place of x, while y remains the second variable.
    const auto* const line = Find<IConstCaptureCurve>("line");
    const auto* const plane = Find<IConstCaptureSurface>("plane");
    // With a = 3, x = 1 and c = 4: the sum is 3 + 4 = 7, the curve at 2 is 2*3 + 1 = 7, and the
    // surface at (5, 1) is 5 - 1*3 = 2.
    EXPECT_EQ(GetParam("sum"), 7);
    EXPECT_EQ(line->GetValue().Evaluate(2), 7);
    EXPECT_EQ(plane->GetValue().Evaluate(5, 1), 2);
    SetParam("a", 1);
    Find<ICaptureCurve>("c")->SetValue(Math::CConstantFunction(2));
    // Both sources count: 1 + 2 = 3. The curve pointer from before gives the new result too, 2*1 +
    // 1 = 3.
    EXPECT_EQ(GetParam("sum"), 3);
    EXPECT_EQ(line->GetValue().Evaluate(2), 3);

    model.Disconnect();
    SetParam("a", 5);
    // Connected, it would be 5 + 2 = 7. After Disconnect results keep their last value.
    EXPECT_EQ(GetParam("sum"), 3);
}

TEST_F(ObjectElements, ReadFunctionsAtParameters) {
    // The readers stand before the functions and parameters they name, so these are looked up only
    // after the elements are read.
    ASSERT_TRUE(Build("<CURVE_VALUE_PARAM id='v' curve_id='f' x_param_id='a'/>"
                      "<SURFACE_VALUE_PARAM id='w' surface_id='g' x_param_id='a' y_param_id='b'/>"
                      "<FORMULA_CURVE id='f' formula='x*2'/><FORMULA_SURFACE id='g' formula='x*10+y'/>"
                      "<PARAM id='a' max='9' default='3'/><PARAM id='b' max='9' default='1'/>"))
        << GetFaults();
    // From a = 3 and b = 1 come 3*2 = 6 and 3*10 + 1 = 31; with a = 4 it is 8 and 41.
    EXPECT_EQ(GetParam("v"), 6);
    EXPECT_EQ(GetParam("w"), 31);
    SetParam("a", 4);
    EXPECT_EQ(GetParam("v"), 8);
    EXPECT_EQ(GetParam("w"), 41);
}

TEST_F(ObjectElements, FollowOtherObjectsInTime) {
    // The switch alone keeps the history.
    ASSERT_TRUE(
        Build("<CURVE_FROM_PARAM_OVER_TIME id='h' param_id='a' paused='true' refresh_time_ms='20'/>"
              "<SURFACE_FROM_CURVE_OVER_TIME id='s' curve_id='h2' persistent='true'/>"
              "<CURVE_FROM_PARAM_OVER_TIME id='h2' param_id='a'/>"
              "<PARAM_ANIMATOR id='m' param_id='a' duration_ms='0' enabled='false' persistent='true'/>"
              "<PARAM id='a' max='9' default='3'/>"
              "<FORMULA_PARAM id='f' formula='h.paused' persistent='true'/>",
              true))
        << GetFaults();
    // Only h.paused is referred to, by the formula, so the curve h itself is not offered.
    EXPECT_FALSE(Find<IConstCaptureCurve>("h"));
    EXPECT_TRUE(Find<IConstCaptureSurface>("s"));
    EXPECT_EQ(GetParam("f"), 1);
    SetParam("h.paused", 0);
    EXPECT_EQ(GetParam("f"), 0);
    // The animator starts at the value of its parameter.
    EXPECT_EQ(GetParam("m"), 3);
    // With no duration and switched off, it hands the value on at once, without a tick.
    SetParam("m", 5);
    EXPECT_EQ(GetParam("a"), 5);
    // Nothing is compared after the ticks. They have to run through, once with the objects
    // connected and once after Disconnect.
    timers.Tick();
    model.Disconnect();
    timers.Tick();
}

TEST_F(ObjectElements, ReportWhatIsMissing) {
    // Each of these stops the build, unlike the faults that only warn. The ids that are empty and
    // those that are absent give the same message.
    const struct {
        const char* element;
        const char* fault;
    } cases[] = {
        {"<PARAM/>", "Cannot create parameter, id field is empty."},
        {"<CURVE id=''/>", "Cannot create curve, id field is empty."},
        {"<STRING/>", "Cannot create string, id field is empty."},
        {"<PROPERTY/>", "Cannot create property, id field is empty."},
        {"<FORMULA_PARAM/>", "Cannot create param, id field is empty."},
        {"<FORMULA_PARAM id='a' formula='('/>", "Cannot create param, invalid formula."},
        {"<FORMULA_CURVE id='a'/>", "Cannot create curve, invalid formula."},
        {"<FORMULA_SURFACE id='a' formula=''/>", "Cannot create surface, invalid formula."},
        {"<PARAM_ANIMATOR id='a'/>", "Cannot create parameter animator, id or param_id field is empty."},
        {"<CURVE_FROM_PARAM_OVER_TIME/>", "Cannot create curve, id field is empty."},
        {"<SURFACE_FROM_CURVE_OVER_TIME/>", "Cannot create surface, id field is empty."},
        {"<PARAM id='p'/><CURVE id='q'/><CURVE_VALUE_PARAM id='a' curve_id='q'/>",
         "Cannot create curve, an id field is missing."},
        {"<SURFACE_VALUE_PARAM id='a'/>", "Cannot create surface, an id field is missing."},
        // The second one must not take anything down with it.
        {"<PARAM id='a' type='enumeration' enum_values='x;y'/><PARAM id='a' type='enumeration' "
         "enum_values='x'/>",
         "'a.enum_values' : this object identifier already exists, use another identifier.\n"
         "'a' : this object identifier already exists, use another identifier."},
    };
    for (const auto& [element, fault] : cases) {
        // A build that failed may leave objects behind, such as p and q, and a would be taken in
        // the next case.
        model.Clear();
        EXPECT_FALSE(Build(element)) << element;
        EXPECT_EQ(GetFaults(), fault + std::string("\nFatal error: model parsing failed\n"));
    }
}

TEST_F(ObjectElements, ShareAttributes) {
    class CReverse : public DataModel::IReverse {
    public:
        void SetReverse(bool reverse) override { isReverse = reverse; }
        bool IsReverse() const override { return isReverse; }
        Core::IEventProvider& GetReverseChangedEvent() const override { return changed; }
        bool isReverse = false;
        mutable Core::CEventProvider changed;
    } reverse;
    // Starts switched off, so that the check below shows the call has set it. The attribute value
    // "no" does not count as off.
    Core::CEnable enable(false);
    Containers::CNamedAttributes attributes;
    attributes.SetValue("id", "o");
    attributes.SetValue("in_reverse", "true");
    attributes.SetValue("in_enabled", "no");
    // Only this name is asked for. The reverse attribute is applied all the same, but no parameter
    // appears for it.
    model.GetExposure().AddExposed("o.in_enabled");
    EXPECT_TRUE(factory.CreateReverseParam(reverse, attributes, "in_"));
    EXPECT_TRUE(factory.CreateEnabledParam(enable, attributes, "in_"));
    EXPECT_TRUE(reverse.isReverse);
    EXPECT_TRUE(enable.IsEnabled());
    EXPECT_FALSE(Find<ICaptureParam>("o.in_reverse"));
    EXPECT_EQ(ShowParam("o.in_enabled"), "enabled");
    SetParam("o.in_enabled", 0);
    EXPECT_FALSE(enable.IsEnabled());
    // The parameter from the first call still has the name.
    EXPECT_FALSE(factory.CreateEnabledParam(enable, attributes, "in_"));
    // The model is a member of the fixture and outlives these locals, so the parameter that works
    // on enable goes first.
    model.Clear();
}

TEST_F(ObjectElements, CombineSources) {
    // A null keyword leaves the attribute out, which is a case of its own beside an unknown word.
    const auto read = [](const char* keyword) {
        Containers::CNamedAttributes attributes;
        if (keyword) attributes.SetValue("mux_function", keyword);
        return attributes;
    };
    // Keywords are matched with their case: MAX is unknown and falls back to the mean, as does a
    // missing one.
    EXPECT_EQ(CSkinModelFactory::GetParamMuxFunction(read("-max")), &MuxNegativeMax);
    EXPECT_EQ(CSkinModelFactory::GetParamMuxFunction(read("MAX")), &MuxMean);
    EXPECT_EQ(CSkinModelFactory::GetParamMuxFunction(read(nullptr)), &MuxMean);
    // Curves know fewer keywords than parameters, and an unknown one gives null, not a default.
    EXPECT_FALSE(CSkinModelFactory::CreateCurveMuxFunction(read("max")));
    const std::unique_ptr<Math::TNFunctionsAggregate<Math::IFunction>> difference(
        CSkinModelFactory::CreateCurveMuxFunction(read("-")));
    // Hands the functions set below to the aggregate, so it deletes them. The order of the places
    // matters for a difference: 5 - 2 = 3.
    difference->SetOwnership(1);
    difference->SetCount(2);
    difference->SetFunction(0, new Math::CConstantFunction(5));
    difference->SetFunction(1, new Math::CConstantFunction(2));
    EXPECT_EQ(difference->Evaluate(0), 3);
}

} // namespace
} // namespace Brisk::AppEngine
