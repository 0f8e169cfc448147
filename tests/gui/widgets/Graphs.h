#pragma once

#include "datamodel/CaptureValues.h"
#include "math/FunctionObject.h"
#include "tests/gui/graphics/Picture.h"

#include <functional>
#include <utility>

// Curves and surfaces for the widgets that show them.
namespace Brisk::DataModel {

using Objects::CParamInfo;
using Objects::EParamType;

// Turns plain std::function objects into curves and surfaces that widgets can show, and renders a
// drawer into rows of letters. The constructors set the axis infos first and then hand the
// function to SetValue, wrapped in TTestFunction. Apply passes the arguments straight on, so the
// function itself has to keep its results within the axes.
inline CParamInfo MakeAxis(double min, double max, double defaultValue = 0,
                           EParamType type = EParamType::Real) {
    return {type, "", "", "", nullptr, nullptr, min, max, defaultValue};
}

// Anything as a function object.
template <class Contract, class... Arguments>
class TTestFunction : public Math::TFunctionObject<TTestFunction<Contract, Arguments...>, Contract> {
public:
    static constexpr const char* ClassId = "{00000000-0000-0000-0000-000000000000}";

    // An empty function is accepted here, but Apply then throws std::bad_function_call.
    explicit TTestFunction(std::function<double(Arguments...)> function) : function_(std::move(function)) {}
    double Apply(Arguments... arguments) const { return function_(arguments...); }
    // Both directions report failure, so this function can't be stored or restored through a
    // stream.
    bool DeSerialize(const Serialization::IReadDataStream&) override { return false; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return false; }

private:
    std::function<double(Arguments...)> function_;
};

class CTestCurve : public Objects::CCaptureCurve {
public:
    explicit CTestCurve(std::function<double(double)> function, const CParamInfo& x = MakeAxis(0, 1),
                        const CParamInfo& y = MakeAxis(0, 1)) {
        GetInfo().SetXInfo(x);
        GetInfo().SetYInfo(y);
        Set(std::move(function));
    }
    // Swaps the function alone; the axes stay as the constructor set them.
    void Set(std::function<double(double)> function) {
        SetValue(TTestFunction<Math::IFunction, double>(std::move(function)));
    }
};

class CTestSurface : public Objects::CCaptureSurface {
public:
    explicit CTestSurface(std::function<double(double, double)> function) {
        GetInfo().SetXInfo(MakeAxis(0, 1));
        GetInfo().SetYInfo(MakeAxis(0, 1));
        GetInfo().SetZInfo(MakeAxis(0, 1));
        SetValue(TTestFunction<Math::IBinaryFunction, double, double>(std::move(function)));
    }
};

// What a drawer shows of itself, on black.
inline Graphics::CRows Show(Graphics::I2DGraphics& graphics) {
    // The picture is as large as the drawer says it is, so its size must be set before this call.
    return Graphics::Draw(graphics.GetSize(), [&](auto& surface) { graphics.Draw(surface, nullptr); });
}

} // namespace Brisk::DataModel
