/*
 * Tests the descriptions of parameters, curves, surfaces, strings, custom properties and actions:
 * which setters notify, what a copy takes over and who owns the objects handed in. Change events
 * go to a CEventLog with a letter for each info, so the expected string also proves that an
 * assignment notifies once and not for each field. A small I2DGraphics counts its deletions to
 * show when an owned image goes.
 */
#include "datamodel/ActionInfo.h"
#include "datamodel/CaptureValues.h"
#include "math/FunctionsLibrary.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>
#include <string>

namespace Brisk::Graphics {

class I2DGraphics {
public:
    // The counter belongs to the test and must outlive the image, whose destructor writes to it.
    explicit I2DGraphics(int* deleted) : deleted_(deleted) {}
    virtual ~I2DGraphics() { ++*deleted_; }

private:
    int* deleted_;
};

} // namespace Brisk::Graphics

namespace Brisk::DataModel::Objects {
namespace {

TEST(ParamInfo, NotifiesNumbersOnChangeAndTextsAlways) {
    CParamInfo info(EParamType::Integer, nullptr, nullptr, nullptr, nullptr, nullptr, 0, 10, 5);
    EXPECT_EQ(info.GetName(), nullptr);
    EXPECT_EQ(info.GetUnit(), nullptr);
    EXPECT_EQ(info.GetComment(), nullptr);
    // Without a converter of its own the info picks one by type: no decimals for Integer, two for
    // the type of a fresh info.
    EXPECT_STREQ(GetValueText(info.GetValueToText(), 3), "3");
    EXPECT_STREQ(GetValueText(CParamInfo().GetValueToText(), 3), "3.00");

    CEventLog log;
    log.Watch(info.GetChangeEvent(), 'c');
    // The minimum and the type are set already and NaN is ignored, so none of the three calls is
    // heard.
    info.SetMin(0);
    info.SetMax(std::nan(""));
    info.SetType(EParamType::Integer);
    EXPECT_EQ(log.Take(), "");
    info.SetMax(20);
    info.SetName("x");
    // Texts aren't compared, so the same name notifies again, and it must survive being passed in
    // from the info itself.
    info.SetName(info.GetName());
    EXPECT_EQ(log.Take(), "ccc");
    EXPECT_STREQ(info.GetName(), "x");
    EXPECT_EQ(info.GetPositionMapper().ValueToPosition(5), 0.25) << "the mapper follows the range";
    info.SetType(EParamType::Real);
    // 0.125 * 20 is 2.5, which Integer would snap to 3, so the mapper has followed the type too.
    EXPECT_EQ(info.GetPositionMapper().PositionToValue(0.125), 2.5);
}

TEST(ParamInfo, HoldersKeepWhatIsSetAgain) {
    CParamInfo info;
    CEventLog log;
    log.Watch(info.GetChangeEvent(), 'c');
    auto* converter = new CParamValueToText("%.3f", false, "{value}");
    info.SetValueToText(converter, true);
    // The info owns the converter already, so setting it again must not delete it.
    info.SetValueToText(converter, true);
    EXPECT_STREQ(GetValueText(info.GetValueToText(), 1), "1.000");
    info.SetPositionMapper(new CLogPositionMapper(EParamType::Real, 1, 100), true);
    // The mapper keeps its own range of 1 to 100, whatever the info says: 100^0.5 is 10.
    EXPECT_EQ(info.GetPositionMapper().PositionToValue(0.5), 10);

    const CParamInfo copy(info);
    // Null brings back the linear mapper that follows the range, so the middle of 0 to 4 is 2,
    // while the copy keeps its logarithmic one.
    info.SetPositionMapper(nullptr, true);
    info.SetMax(4);
    EXPECT_EQ(info.GetPositionMapper().PositionToValue(0.5), 2);
    EXPECT_EQ(copy.GetPositionMapper().PositionToValue(0.5), 10);
    log.Take();
    info = copy;
    EXPECT_EQ(log.Take(), "c");
    EXPECT_EQ(info.GetMax(), 0);
    EXPECT_EQ(info.GetPositionMapper().PositionToValue(0.5), 10);
}

TEST(CurveInfo, DefaultFunctionFollowsTheValueAxisUntilItIsCopied) {
    CCurveInfo info("curve", nullptr);
    CParamInfo axis;
    axis.SetDefault(0.5);
    info.SetYInfo(axis);
    EXPECT_EQ(info.GetDefaultFunction().Evaluate(9), 0.5);
    CEventLog log;
    log.Watch(info.GetChangeEvent(), 'c');
    axis.SetDefault(0.25);
    info.SetYInfo(axis);
    EXPECT_EQ(log.Take(), "c");
    EXPECT_EQ(info.GetDefaultFunction().Evaluate(9), 0.25);

    // A curve whose default is a function of its own.
    class CSquare : public CCurveInfo {
    public:
        const Math::IFunction& GetDefaultFunction() const override {
            return Math::FunctionsLibrary::GetSquare();
        }
    } square;
    // Seen through the interface, the source offers its overridden function, and info takes that
    // over. From then on a new value axis no longer changes the default: 3 gives 9, not 0.25.
    info = static_cast<const IConstCurveInfo&>(square);
    EXPECT_EQ(log.Take(), "c");
    info.SetYInfo(axis);
    EXPECT_EQ(info.GetDefaultFunction().Evaluate(3), 9);
    EXPECT_STREQ(info.GetName(), "");
    const CCurveInfo copy(info);
    EXPECT_EQ(copy.GetDefaultFunction().Evaluate(3), 9);
    EXPECT_EQ(copy.GetYInfo().GetDefault(), 0.25);

    CSurfaceInfo surface;
    surface.SetZInfo(axis);
    EXPECT_EQ(surface.GetDefaultFunction().Evaluate(1, 2), 0.25);
}

TEST(ObjectInfo, CopiesNotifyOnce) {
    CStringInfo text;
    CCustomPropertyInfo property("data");
    CActionInfo action(nullptr, nullptr);
    EXPECT_STREQ(action.GetName(), "");
    EXPECT_STREQ(property.GetName(), "data");
    EXPECT_EQ(property.GetDefaultValue(), nullptr);
    EXPECT_STREQ(property.GetValueFactory().GetTypeId(), CEmptyDynamicPropertyValue::ClassId);

    CEventLog log;
    log.Watch(text.GetChangeEvent(), 't');
    log.Watch(property.GetChangeEvent(), 'p');
    CStringInfo source;
    source.SetName("name");
    source.SetDefaultValue("default");
    text = source;
    EXPECT_STREQ(text.GetDefaultValue(), "default");
    EXPECT_STREQ(text.GetName(), "name");
    const CEmptyDynamicPropertyValue value;
    property = CCustomPropertyInfo("other", "", &value);
    EXPECT_NE(property.GetDefaultValue(), nullptr);
    // Nothing differs in this copy, yet its assignment is announced, which gives the second p.
    property = CCustomPropertyInfo(property);
    EXPECT_EQ(log.Take(), "tpp");
}

TEST(ActionInfo, OwnsItsImageOnRequest) {
    int deleted = 0;
    {
        auto* const image = new Graphics::I2DGraphics(&deleted);
        CActionInfo info("", "", image, false);
        // The image was only borrowed until now. This hands it over, and doing so twice must not
        // delete it.
        info.SetImage(image, true);
        info.SetImage(image, true);
        EXPECT_EQ(info.GetImage(), image);
        EXPECT_EQ(deleted, 0);
        const Graphics::I2DGraphics borrowed(&deleted);
        // Replacing the owned image deletes it. The borrowed one is left alone when it is replaced
        // in turn, and adds the second deletion itself at the end of the scope.
        info.SetImage(&borrowed, false);
        EXPECT_EQ(deleted, 1);
        info.SetImage(nullptr, false);
        EXPECT_EQ(deleted, 1);
    }
    EXPECT_EQ(deleted, 2);
}

} // namespace
} // namespace Brisk::DataModel::Objects
