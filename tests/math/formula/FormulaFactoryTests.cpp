/*
 * Tests the making of function objects from formula text: constants, functions of one variable and
 * of two, either plain or with named parameters that are bound after building. The factory returns
 * an object the caller owns, or null when the text cannot be built; GetFunction of a parametrized
 * formula gives a function that the tests use but do not delete. Values, name rules and binding
 * come first, including undo on a bound function. The later tests push text length, nesting,
 * random input and threads.
 */
#include "math/formula/FormulaFactory.h"

#include "core/serialization/HistoryManager.h"
#include "math/Constant.h"
#include "math/FunctionsLibrary.h"
#include "tests/math/formula/FormulaFuzz.h"
#include "tests/support/AudioThreadWatch.h"
#include "tests/support/CommaLocale.h"

#include <cmath>
#include <gmock/gmock.h>
#include <memory>
#include <pthread.h>
#include <random>
#include <string>
#include <thread>
#include <vector>

using namespace Brisk::Math;
using testing::UnorderedElementsAre;

namespace {

// One const factory serves all tests here, and four threads build with it at once in the last one.
const CFormulaFactory Factory;

using Constant = std::unique_ptr<IConstant>;
using Function = std::unique_ptr<IFunction>;
template <class I>
using Parametrized = std::unique_ptr<TIParametrizedFunction<I>>;

struct SValue {
    const char* formula;
    double value;
};

// Several rows fix conventions that differ from other languages. 2^3^2 is (2^3)^2 = 64, not 512,
// and -2^2 is (-2)^2 = 4. % drops the fractions first, so 7.9 % 3.2 is 7 % 3 = 1, not 1.5. The
// root of a negative number is 0, not NaN. Logic takes any nonzero value as true and gives exactly
// 1 or 0.
const SValue Values[] = {
    {"2 + 3 * 4", 14},
    {"2^3^2", 64},
    {"-2^2", 4},
    {"0.5 + .25", 0.75},
    {"7 - 2 - 1", 4},
    {"7 / 2", 3.5},
    {"10 % 3", 1},
    {"7.9 % 3.2", 1},
    {"pi", 3.141592653589793},
    {"true", 1},
    {"false", 0},
    {"1 = 1", 1},
    {"1 == 2", 0},
    {"1 <> 1", 0},
    {"1 != 2", 1},
    {"1 < 1", 0},
    {"1 <= 1", 1},
    {"1 > 1", 0},
    {"1 >= 1", 1},
    {"2 and 0", 0},
    {"2 && 3", 1},
    {"0 or 0", 0},
    {"0 || 3", 1},
    {"not 0.5", 0},
    {"!0", 1},
    {"exp(1)", 2.718281828459045},
    {"log(2)", 0.6931471805599453},
    {"cosh(1)", 1.5430806348152437},
    {"sinh(1)", 1.1752011936438014},
    {"tanh(1)", 0.7615941559557649},
    {"sqrt(2)", 1.4142135623730951},
    {"sqrt(-4)", 0},
    {"cos(1)", 0.5403023058681398},
    {"sin(1)", 0.8414709848078965},
    {"tan(1)", 1.5574077246549023},
    {"floor(-1.5)", -2},
    {"ceil(-1.5)", -1},
    {"round(-1.5)", -2},
    {"abs(-1.5)", 1.5},
    {"min(1, 2)", 1},
    {"max(1, 2)", 2},
};

void CheckValues() {
    for (const SValue& expected : Values) {
        const Constant constant(Factory.CreateConstant(expected.formula));
        // An assertion, because the next line uses the object.
        ASSERT_TRUE(constant) << expected.formula;
        EXPECT_DOUBLE_EQ(constant->Evaluate(), expected.value) << expected.formula;
        // The other kinds are made of other objects.
        const Function function(Factory.CreateFunction(expected.formula, "x"));
        // The formulas use no variable, so the arguments 7 and 8 must not show in the results.
        EXPECT_DOUBLE_EQ(function->Evaluate(7), expected.value) << expected.formula;
        const Parametrized<IBinaryFunction> binary(
            Factory.CreateParametrizedBinaryFunction(expected.formula, "x", "y"));
        EXPECT_DOUBLE_EQ(binary->GetFunction()->Evaluate(7, 8), expected.value) << expected.formula;
    }
}

TEST(FormulaFactory, Evaluates) { CheckValues(); }

TEST(FormulaFactory, EvaluatesAlikeInEveryLocale) {
    // Must live through the whole check: formulas such as 0.5 + .25 are read with a decimal point
    // whatever the locale says.
    const CommaLocale locale;
    CheckValues();
}

TEST(FormulaFactory, RefusesWhatMeansNothing) {
    // There is no exponent notation, names are case-sensitive, and the number of arguments must
    // match. Text and date literals can be parsed, but have no numeric value, whether alone, as an
    // operand or as an argument.
    for (const char* const formula : {"1e3", "x", "PI", "f()", "f(1)", "Sin(1)", "min(1)", "min(1, 2, 3)",
                                      "sin(1, 2)", "if(1 > 0, 1, 2)", "'text'", "#2015-01-01#", "1 + 'text'",
                                      "'text' + 1", "sin('text')", "max(1, 'text')", "max('text', 1)"})
        EXPECT_FALSE(Constant(Factory.CreateConstant(formula))) << formula;
    EXPECT_FALSE(Constant(Factory.CreateConstant(nullptr)));
}

TEST(FormulaFactory, KnowsItsVariables) {
    EXPECT_EQ(Function(Factory.CreateFunction("x^2 - x", "x"))->Evaluate(3), 6);
    EXPECT_EQ(Function(Factory.CreateFunction("t", "t"))->Evaluate(3), 3);
    // Only the name passed as the variable is known. Without one, as on the next line, x is as
    // unknown as any other name.
    EXPECT_FALSE(Function(Factory.CreateFunction("x", "t")));
    EXPECT_FALSE(Function(Factory.CreateFunction("x", nullptr)));
    // A built-in constant wins over a variable of the same name, so the argument 3 is ignored.
    EXPECT_EQ(Function(Factory.CreateFunction("pi", "pi"))->Evaluate(3), 3.141592653589793);

    const Parametrized<IBinaryFunction> surface(
        Factory.CreateParametrizedBinaryFunction("abs(u - 2 * v)", "u", "v"));
    // |1 - 2 * 5| = 9.
    EXPECT_EQ(surface->GetFunction()->Evaluate(1, 5), 9);
}

// Takes ownership of the iterator and copies the names into strings, so the result does not depend
// on it.
std::vector<std::string> Names(Brisk::Containers::IConstValueIterator<const char*>* iterator) {
    const std::unique_ptr<Brisk::Containers::IConstValueIterator<const char*>> owned(iterator);
    std::vector<std::string> names;
    for (iterator->First(); !iterator->IsEnd(); iterator->Next())
        names.emplace_back(iterator->GetCurrent());
    return names;
}

TEST(ParametrizedFormula, ListsNamesByUse) {
    // The kind of a name follows from its use: alone it is a value, with one argument a function,
    // with two a binary function. So k appears in two lists, and once in each although it is used
    // twice as a value. A built-in name with another case or argument count becomes a parameter,
    // as SQRT(x), min(x) and sin(x, 1) do; x and pi are already known and are not listed.
    const Parametrized<IFunction> formula(Factory.CreateParametrizedFunction(
        "k * x + pi + k + k(x) + sqrt(a) + SQRT(x) + min(b, dsp.gain) + min(x) + Min(x, 1) + sin(x, 1)",
        "x"));
    ASSERT_TRUE(formula);
    EXPECT_THAT(Names(formula->GetValueParameters()), UnorderedElementsAre("k", "a", "b", "dsp.gain"));
    EXPECT_THAT(Names(formula->GetFunctionParameters()), UnorderedElementsAre("k", "SQRT", "min"));
    EXPECT_THAT(Names(formula->GetBinaryFunctionParameters()), UnorderedElementsAre("Min", "sin"));

    // No parameter kind takes zero or three arguments, and a parameter cannot give meaning to a
    // text or date.
    for (const char* const invalid : {"a(1, 2, 3)", "a()", "a +", "a('text')", "a(1, #date#)", "a + 'text'"})
        EXPECT_FALSE(Parametrized<IConstant>(Factory.CreateParametrizedConstant(invalid))) << invalid;
}

TEST(ParametrizedFormula, FollowsValues) {
    const Parametrized<IConstant> formula(Factory.CreateParametrizedConstant("a + b * a"));
    // Taken once, before any value is set: later settings must show through this same object.
    const IConstant& function = *formula->GetFunction();
    // A value that was not set counts as 0.
    EXPECT_EQ(function.Evaluate(), 0);
    EXPECT_TRUE(formula->SetParameterValue("a", 2));
    EXPECT_TRUE(formula->SetParameterValue("b", 3));
    // 2 + 3 * 2 = 8, with the one setting of a reaching both of its uses.
    EXPECT_EQ(function.Evaluate(), 8);
    // An unknown name, a null name and a value name used as a function are refused, and the result
    // stays 8.
    EXPECT_FALSE(formula->SetParameterValue("c", 1));
    EXPECT_FALSE(formula->SetParameterValue(nullptr, 1));
    EXPECT_FALSE(formula->SetParameterFunction("a", FunctionsLibrary::GetSin()));
    EXPECT_EQ(function.Evaluate(), 8);
}

TEST(ParametrizedFormula, FollowsCurvesAndSurfaces) {
    const Parametrized<IFunction> formula(
        Factory.CreateParametrizedFunction("gain(x) + gain(2 * x) + 100 * shape(x, 4)", "x"));
    const IFunction& function = *formula->GetFunction();
    // Before binding, gain passes its argument through, 2 and 4, and shape gives 3 at (2, 4), the
    // mean of its arguments.
    EXPECT_EQ(function.Evaluate(2), 2 + 4 + 300);

    EXPECT_TRUE(formula->SetParameterFunction("gain", FunctionsLibrary::GetSquare()));
    // One call binds both uses of gain: 2 * 2 and 4 * 4.
    EXPECT_EQ(function.Evaluate(2), 4 + 16 + 300);
    EXPECT_TRUE(formula->SetParameterBinaryFunction("shape", FunctionsLibrary::GetProduct()));
    // shape is now a product, 2 * 4 = 8, taken 100 times.
    EXPECT_EQ(function.Evaluate(2), 4 + 16 + 800);
    {
        // A copy is kept, so the curve may change or go.
        CConstantFunction curve(5);
        EXPECT_TRUE(formula->SetParameterFunction("gain", curve));
        curve.SetValue(6);
    }
    EXPECT_EQ(function.Evaluate(2), 5 + 5 + 800);

    // A name keeps the kind its use gave it: a function cannot fill the place of a binary
    // function, nor the other way round.
    EXPECT_FALSE(formula->SetParameterFunction("shape", FunctionsLibrary::GetSin()));
    EXPECT_FALSE(formula->SetParameterBinaryFunction("gain", FunctionsLibrary::GetSum()));
    EXPECT_FALSE(formula->SetParameterBinaryFunction(nullptr, FunctionsLibrary::GetSum()));
}

// Undo changes the function in place.
TEST(ParametrizedFormula, StaysWholeThroughUndo) {
    const Parametrized<IFunction> formula(
        Factory.CreateParametrizedFunction("gain(x) + gain(2 * x) + shape(x, 1) * shape(x, 2)", "x"));
    IFunction& function = *formula->GetFunction();
    // Binds both names together, so each stored state differs in gain and in shape.
    const auto set = [&](const IFunction& gain, const IBinaryFunction& shape) {
        EXPECT_TRUE(formula->SetParameterFunction("gain", gain));
        EXPECT_TRUE(formula->SetParameterBinaryFunction("shape", shape));
    };
    // The history watches the function alone, not the formula that binds its parameters, so undo
    // works without the formula taking part.
    Brisk::Serialization::CIncrementalHistoryManager history(&function);
    history.SetIncremental(true);
    set(CConstantFunction(5), CConstantBinaryFunction(3));
    history.StoreState();
    set(FunctionsLibrary::GetSquare(), FunctionsLibrary::GetSum());
    history.StoreState();
    history.Undo();
    // Back to the first state: gain is 5 at both uses and shape 3 at both, 5 + 5 + 9 = 19.
    EXPECT_EQ(function.Evaluate(2), 5 + 5 + 3 * 3);
    set(FunctionsLibrary::GetNegate(), FunctionsLibrary::GetProduct());
    // Binding must still reach the function after undo has restored its parts. Negate gives -2 and
    // -4, and the product gives 2 * 1 = 2 and 2 * 2 = 4, so the result is 2.
    EXPECT_EQ(function.Evaluate(2), -2 - 4 + 2 * 4);
}

std::string Repeat(const char* text, int count) {
    std::string result;
    while (count-- > 0)
        result += text;
    return result;
}

// Runs on a thread with as little stack as a host may give.
template <class F>
void RunOnSmallStack(F function) {
    pthread_attr_t attributes;
    ASSERT_EQ(pthread_attr_init(&attributes), 0);
    ASSERT_EQ(pthread_attr_setstacksize(&attributes, 512 * 1024), 0);
    pthread_t thread;
    // Without captures the lambda converts to the plain function pointer that pthread_create
    // takes; the work itself comes in through the argument.
    const auto run = [](void* argument) -> void* {
        (*static_cast<F*>(argument))();
        return nullptr;
    };
    ASSERT_EQ(pthread_create(&thread, &attributes, run, &function), 0);
    // The thread uses function by address, so this frame must not end before the thread has.
    pthread_join(thread, nullptr);
    pthread_attr_destroy(&attributes);
}

TEST(FormulaLimits, EndInAResultOrNull) {
    const int large = 20000;
    // The rows come in pairs around the limits. 99 nested brackets are built and 20000 are
    // refused; sums of 499 terms are built, also with 99 of nesting, and 20001 terms are refused.
    // A name may have 65536 characters but not 65537. 5000 digits are built although the number is
    // far beyond a double. The rows with a text inside nesting make building fail deep in the
    // tree, not at its top.
    const struct {
        std::string formula;
        bool isBuilt;
    } cases[] = {
        {Repeat("(", 99) + "x" + Repeat(")", 99), true},
        {Repeat("gain(1, ", 99) + "x" + Repeat(")", 99), true},
        {"x" + Repeat("+x", 499 - 1), true},
        {Repeat("(x*", 99) + "x" + Repeat(")", 99) + Repeat("+x", 399), true},
        {Repeat("(", large) + "x" + Repeat(")", large), false},
        {Repeat("sin(", large / 2) + "x" + Repeat(")", large / 2), false},
        {Repeat("-(", 90) + "'text'" + Repeat(")", 90), false},
        {Repeat("sin(gain(min(1,", 30) + "'text'" + Repeat(")))", 30), false},
        {Repeat("(", large), false},
        {Repeat(")", large), false},
        {Repeat("(+)", large), false},
        {Repeat("(()(", large / 2), false},
        {"x" + Repeat("+x", large), false},
        {"f(1" + Repeat(",1", large) + ")", false},
        {Repeat("9", 5000), true},
        {Repeat("x", 65536), true},
        {Repeat("x", 65537), false},
    };
    // Refused formulas write errors that quote their text, which would flood the test output. The
    // capture has to be ended before another can begin.
    testing::internal::CaptureStderr();
    for (const auto& [formula, isBuilt] : cases) {
        // The captures give the structured bindings names of their own, as C++17 lambdas cannot
        // capture bindings directly. A reference to the text is enough because the call waits for
        // its thread.
        RunOnSmallStack([&formula = formula, isBuilt = isBuilt] {
            const Parametrized<IFunction> built(Factory.CreateParametrizedFunction(formula.c_str(), "x"));
            EXPECT_EQ(built != nullptr, isBuilt) << formula.substr(0, 20) << " of " << formula.size();
            // Cloning and evaluating run on the small stack as well, and so does the destruction
            // of both objects when the lambda ends, since each may go as deep as the formula.
            if (built) Function(built->GetFunction()->Clone())->Evaluate(1);
        });
    }
    testing::internal::GetCapturedStderr();
}

TEST(FormulaLimits, RandomTextsKeepTheRules) {
    // Whole tokens, halves of tokens and bytes that belong to none, so that joined at random they
    // give valid formulas as well as broken ones.
    const char* const pieces[] = {"x",    "y",    "1",    ".5", "(",  ")",     ",",   "+",   "-",
                                  "*",    "/",    "^",    "%",  "<",  "=",     "!",   "or",  " and",
                                  "not ", "sin(", "max(", "g(", "g",  "pi",    " ",   "@",   "'a'",
                                  "#",    "\\",   "\xff", "|",  "x)", "(x+1)", "2*x", "true"};
    // The fixed seed makes the same 300 texts each time, so a failure can be repeated.
    std::mt19937 random(1);
    testing::internal::CaptureStderr();
    for (int i = 0; i < 300; ++i) {
        std::string text;
        for (size_t length = random() % 12 + 1; length > 0; --length)
            text += pieces[random() % std::size(pieces)];
        // Null means that nothing contradicted itself, and ASSERT_STREQ accepts two null pointers
        // as equal.
        ASSERT_STREQ(CheckFormula(text.c_str()), nullptr) << text;
    }
    testing::internal::GetCapturedStderr();
}

TEST(FormulaThreads, BuildAndEvaluateAtOnce) {
    const Parametrized<IFunction> shared(
        Factory.CreateParametrizedFunction("gain * sin(2*x) + max(x, 0.5) + curve(x)", "x"));
    // Set before the threads start; from then on they only read the shared formula. curve stays
    // unbound and so passes x through.
    shared->SetParameterValue("gain", 2);
    const IFunction& function = *shared->GetFunction();

    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            // Created inside the thread. The count must be 0 after the evaluations even while
            // other threads are building formulas.
            const AudioThreadWatch watch;
            double sum = 0;
            for (int x = 0; x < 1000; ++x)
                sum += function.Evaluate(x);
            EXPECT_EQ(watch.GetCounts().allocations, 0);

            for (int n = 0; n < 20; ++n) {
                // The same calculation as the shared formula with gain 2 and curve as x, in the
                // same order, so the sums can be compared exactly.
                const Function own(Factory.CreateFunction("2 * sin(2*x) + max(x, 0.5) + x", "x"));
                double expected = 0;
                for (int x = 0; x < 1000; ++x)
                    expected += own->Evaluate(x);
                EXPECT_EQ(sum, expected);
            }
            // Building does allocate, which shows that the zero above did not come from a watch
            // that counts nothing.
            EXPECT_GT(watch.GetCounts().allocations, 0);
        });
    // The threads refer to the shared formula by reference, so all must end before it goes out of
    // scope.
    for (std::thread& thread : threads)
        thread.join();
}

} // namespace
