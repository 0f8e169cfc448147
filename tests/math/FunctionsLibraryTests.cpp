/*
 * Pins down the ids and the numeric results of the library functions. The first test creates each
 * function from its id through the object factory, as loading does, and compares its values at
 * fixed arguments. The second calls the functions directly with arguments where rounding, integer
 * conversion, an empty range or a zero decides the result. A changed id or value here means that
 * stored data would load or sound differently.
 */
#include "core/runtime/ObjectFactory.h"
#include "math/FunctionsLibrary.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <memory>

namespace Brisk::Math {
namespace {

using namespace FunctionsLibrary;

constexpr double Infinity = std::numeric_limits<double>::infinity();

// Stored curves and surfaces name their functions by these ids.
TEST(FunctionsLibrary, FunctionsKeepTheirIds) {
    // Each value is the function at 1.75, which is not an integer, so that Floor (1), Ceil (2) and
    // Round (2) do not simply return their argument.
    const struct {
        const char* name;
        const char* classId;
        double value;
    } functions[] = {
        {"Identity", "{83A9F6B1-2360-44f2-9EA2-C0A75A47A554}", 1.75},
        {"Negate", "{69196412-EAD8-45aa-B0F6-BD128B2E5E8E}", -1.75},
        {"Square", "{F31A0DDB-1670-420a-AA0B-4AED41271DBC}", 3.0625},
        {"SquareRoot", "{9BA5267D-D300-4315-8C25-BDF46423F139}", 1.3228756555322954},
        {"Exp", "{40211AEA-B310-4254-BE94-B7E5B99CE707}", 5.754602676005731},
        {"Log", "{7367BBAB-A156-48b9-A512-4F1912C56839}", 0.5596157879354227},
        {"NormExp", "{FB1F81BF-F8E7-40ba-8EBE-403988A2E994}", 2.363585661014858},
        {"NormLog", "{94E073D9-BACD-49be-B08C-A70980F5E84E}", 1.4594316186372973},
        {"NormExp1", "{8D0E0F88-5C79-4f48-AD24-1C6BE1A8904B}", 6.544115889990961},
        {"NormLog1", "{10DF14BD-357A-4458-905B-369AD2FD8B21}", 1.2168049060287807},
        {"NormExp2", "{47C095AC-4502-4b60-97D3-B3D3F3A7A87A}", 32.16824871293724},
        {"NormLog2", "{716AB1B3-FEA8-4dec-B3EA-99B1CCDF852D}", 1.1203356393771924},
        {"NormExp3", "{F9CA1474-22AE-400b-AFC8-D9A077738A81}", 178.13825659051346},
        {"NormLog3", "{7F4CF089-3DF2-40e4-83F3-736603B40160}", 1.0809389782721535},
        {"TodB", "{9C5BC273-DBD2-4900-B2C7-BAA8A4284487}", 4.860760973725888},
        {"FromdB", "{18C4A2D7-BD79-486a-B12E-B21F32FBBF0F}", 1.2232071190499316},
        {"Not", "{F6D3F1CB-9FC7-414e-A0EF-A5D60928AC52}", 0},
        {"Cos", "{8D84EA0E-1D78-4169-96A2-A6C37A8ACD46}", -0.17824605564949209},
        {"Sin", "{50F1B4E0-13CD-42b1-AD49-4D63F0CF2432}", 0.9839859468739369},
        {"Tan", "{4E0F4888-B561-4e5a-9563-315B667D1E18}", -5.52037992250933},
        {"Cosh", "{83C7C189-D7BB-4b92-899F-892D82545E44}", 2.964188309728088},
        {"Sinh", "{07429AE8-D018-4df8-B2F3-C9534773818F}", 2.790414366277642},
        {"Tanh", "{37350F24-0D6A-43ac-BAF2-EC78838DA237}", 0.9413755384972874},
        {"Floor", "{D40F8690-718C-4618-8C0F-0557C0DE4093}", 1},
        {"Ceil", "{BC7532AE-67AC-4498-9173-B49FBADBBCD8}", 2},
        {"Round", "{D5FB4F0A-614D-422e-877F-87FB9894ADCB}", 2},
        {"Abs", "{7D162F87-5903-4052-9DE6-1A40211A5812}", 1.75},
    };
    for (const auto& test : functions) {
        // The factory hands over a new object, which the pointer deletes at the end of the round.
        // An id that is not registered for this contract gives null and stops the test.
        const std::unique_ptr<IFunction> function(Runtime::CreateObject<IFunction>(test.classId));
        ASSERT_TRUE(function) << test.name;
        EXPECT_STREQ(function->GetTypeId(), test.classId);
        // The tolerance grows with the value: about 1.8e-12 for the 178.1 of NormExp3, but still
        // 1e-14 where 0 is expected and a purely relative one would vanish.
        EXPECT_NEAR(function->Evaluate(1.75), test.value, 1e-14 * (1 + std::fabs(test.value))) << test.name;
    }

    // The three pairs cover a larger first argument, equal arguments, and a zero below the second
    // argument. So GreaterThan gives 1, 0, 0 and LowerThanEqual gives 0, 1, 1. Modulo works on
    // whole numbers: 7.5 and 2 give 7 % 2 = 1, not 1.5.
    constexpr double Points[][2] = {{7.5, 2}, {2, 2}, {0, 3}};
    const struct {
        const char* name;
        const char* classId;
        double values[3];
    } binaryFunctions[] = {
        {"Average", "{9038848C-7E52-4f6e-AE4A-ED90434DA85A}", {4.75, 2.0, 1.5}},
        {"Max", "{B48E24EF-CB0D-4bc6-B55E-370474A89CE7}", {7.5, 2, 3}},
        {"Min", "{95C6E20A-3D3C-4087-AE9E-33900A0BE55C}", {2, 2, 0}},
        {"Sum", "{A5E6BA89-DBC5-4659-BCAB-6CAD11C0FDB3}", {9.5, 4, 3}},
        {"Difference", "{B32E9916-D75D-4a9f-B240-C07B49A87E16}", {5.5, 0, -3}},
        {"Product", "{6CD1764A-CCA1-4872-B522-E5D286388A08}", {15.0, 4, 0}},
        {"Power", "{F9BD87B6-6B43-4678-BF35-84EB34DC47C2}", {56.25, 4, 0}},
        {"Division", "{B5669294-5F80-4c67-B405-5D4B61363532}", {3.75, 1.0, 0.0}},
        {"Module", "{5300A115-1DD0-4694-B21A-6D6E1232AF8A}", {7.762087348130012, 2.8284271247461903, 3.0}},
        {"Distance", "{9704DD1D-629D-45ea-AB62-D54657D47EC9}", {5.5, 0, 3}},
        {"Equality", "{63B8D979-D152-438a-87B6-B48231AA2B6E}", {0, 1, 0}},
        {"NotEqual", "{BA4B3571-18B4-41af-90BE-C43889CFB186}", {1, 0, 1}},
        {"LowerThan", "{A8DC6D2E-36B4-4c13-859A-A79594E40ABA}", {0, 0, 1}},
        {"LowerThanEqual", "{AEE0F237-8EEC-43fc-B440-EFA3DC05AA2E}", {0, 1, 1}},
        {"GreaterThan", "{7C4EE5B2-03D0-4d5c-A040-35E565535C0A}", {1, 0, 0}},
        {"GreaterThanEqual", "{1840E00F-B2A7-46e7-B48B-79ECC2E61AEA}", {1, 1, 0}},
        {"And", "{CB069C1A-0CF5-46e2-B43F-E0DDDCDC739F}", {1, 1, 0}},
        {"Or", "{31547569-62DE-4f2d-817B-E272ACD7E188}", {1, 1, 1}},
        {"Modulo", "{531FD5C1-F795-41af-8E20-BB3B4C1DAEA4}", {1, 0, 0}},
        {"X", "{665E9CCB-3130-40d1-A010-CF45501EF826}", {7.5, 2, 0}},
        {"Y", "{5B8476AC-CC3B-4cd5-9F3B-3AB71CE7E2D0}", {2, 2, 3}},
    };
    for (const auto& test : binaryFunctions) {
        const std::unique_ptr<IBinaryFunction> function(Runtime::CreateObject<IBinaryFunction>(test.classId));
        ASSERT_TRUE(function) << test.name;
        EXPECT_STREQ(function->GetTypeId(), test.classId);
        for (int i = 0; i < 3; ++i)
            EXPECT_DOUBLE_EQ(function->Evaluate(Points[i][0], Points[i][1]), test.values[i]) << test.name;
    }
}

TEST(FunctionsLibrary, SpecialArguments) {
    // Round takes halves away from zero and must also work beyond the range of a 32-bit integer,
    // as with 4e9. And and Or treat any number other than 0 as true, negative ones included.
    // Modulo drops the fractions first: 7.9 and 3.2 give 7 % 3 = 1, the sign follows the first
    // argument, and a divisor of 0.5 becomes 0 and gives 0. The smallest 32-bit integer with -1 is
    // listed because that integer division overflows. Normalize over an empty range returns the
    // plain distance, 7 - 5 = 2, instead of dividing by zero.
    const struct {
        double value;
        double expected;
    } cases[] = {
        {SquareRoot(-4), 0},
        {Round(2.5), 3},
        {Round(-2.5), -3},
        {Round(1.4999), 1},
        {Round(4e9 + 0.5), 4e9 + 1},
        {Round(-Infinity), -Infinity},
        {TodB(0), -Infinity},
        {Not(0), 1},
        {And(2, -1), 1},
        {And(-1, 0), 0},
        {Or(0, 0), 0},
        {Modulo(7.9, 3.2), 1},
        {Modulo(-7.5, 2), -1},
        {Modulo(7, -3), 1},
        {Modulo(7, 0.5), 0},
        {Modulo(-2147483648., -1), 0},
        {Normalize(5, 0, 10), 0.5},
        {Normalize(7, 5, 5), 2},
        {Denormalize(0.25, 100, 200), 125},
        // To the last digit: presets depend on the curves.
        {NormExp1(0.5), 0.23166247903554005},
        {NormExp2(0.5), 0.09049875621120892},
        {NormExp3(0.5), 0.030638584039112748},
        {NormLog1(0.23166247903554005), 0.5},
        {FromdB(-6), 0.5011872336272722},
        {TodB(0.5), -6.020599913279624},
    };
    // This comparison allows a few units in the last place and accepts equal infinities. The
    // values were computed while the table was built, so a failure is identified by its row index.
    for (const auto& test : cases)
        EXPECT_DOUBLE_EQ(test.value, test.expected) << &test - cases;
    // A negative zero would show as "-0".
    EXPECT_FALSE(std::signbit(Round(-0.4)));
    // The comparison above takes -0 and 0 as equal, so the sign needs its own check. A
    // floating-point remainder of -4 and 2 would be -0, while the integer one is a plain 0.
    EXPECT_FALSE(std::signbit(Modulo(-4, 2)));
}

} // namespace
} // namespace Brisk::Math
