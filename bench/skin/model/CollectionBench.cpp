/*
 * Times a collection in a skin model as it grows to a given count and shrinks back to nothing. A
 * model text goes through a temporary file and the parser into a new model before the clock runs;
 * the timed part then sets counts and runs what waits in the invoker. The first text links objects
 * within an item, the second ties the texts of all items to two shared ones.
 */
#include "skin/model/SkinModelFactory.h"
#include "tests/core/system/Fakes.h"
#include "tests/support/TemporaryFolder.h"

#include <benchmark/benchmark.h>

// Skins change the counts of their collections while music plays. The time for one item must not depend on
// how many there are.
namespace Brisk::AppEngine {
namespace {

constexpr const char* Model = R"(<MODEL>
    <PARAM id="a" max="9" default="3"/>
    <COLLECTION id="list">
        <PARAM id="$item_id$.gain" max="9" persistent="true"/><PARAM id="$item_id$.pan" max="9"/>
        <PARAM_LINK from="a" to="$item_id$.gain"/><PARAM_CONNECTION id1="$item_id$.gain" id2="$item_id$.pan"/>
    </COLLECTION>
    <FOREACH collection_id="list">
        <STRING id="text$item_id$"/><PARAM_TO_STRING_LINK from="$list_item_id$.gain" to="text$item_id$"/>
    </FOREACH>
</MODEL>)";

// Each row follows two texts, which follow all of them.
constexpr const char* FollowingRows = R"(<MODEL>
    <STRING id="t"/><STRING_MULTI_LINK from="u;u" to="t"/><STRING id="u"/><STRING id="v"/>
    <COLLECTION id="list">
        <STRING id="$item_id$.s"/>
        <STRING_LINK from="$item_id$.s" to="t"/><STRING_LINK from="t" to="$item_id$.s"/>
        <STRING_LINK from="$item_id$.s" to="v"/><STRING_LINK from="v" to="$item_id$.s"/>
    </COLLECTION>
</MODEL>)";

// Grows from nothing and shrinks again, by so many items at once.
template <const char* const& Text>
void ChangeCount(benchmark::State& state) {
    const TemporaryFolder folder;
    const std::string file = (folder.path / "model.xml").string();
    TemporaryFolder::Write(file, Text);
    // The model gets pointers to both, so they are declared before it and destroyed after it.
    System::CManualTimers timers;
    System::CManualInvoker invoker;
    CSkinModel model(&timers, &invoker, nullptr);
    CSkinParser parser(nullptr);
    CSkinModelFactory(nullptr, &parser, &model).Parse(file.c_str(), true);
    auto* const list = ISkinDynamicObjectsDictionary::GetTypedObject<DataModel::ICollection>(
        model.GetAllObjects(), "list", false);
    const auto count = static_cast<int32_t>(state.range(0));
    const auto step = static_cast<int32_t>(state.range(1));
    for (auto _ : state) {
        // With 100 and 1 the count goes 1, 2 up to 100, then 99 down to 0. The step must divide
        // the count: 100 and 30 would end at 10, and the next pass would not start from nothing.
        for (int32_t i = step; i <= count; i += step)
            list->SetCount(i);
        for (int32_t i = count - step; i >= 0; i -= step)
            list->SetCount(i);
        invoker.RunAll();
    }
    // The time of one pass divided by the count: 1000 items in 5 ms show as 5 us.
    state.counters["per item"] = benchmark::Counter(count, benchmark::Counter::kIsIterationInvariantRate |
                                                               benchmark::Counter::kInvert);
}
BENCHMARK_TEMPLATE(ChangeCount, Model)
    ->Args({100, 100})
    ->Args({1000, 1000})
    ->Args({10000, 10000})
    ->Args({100, 1})
    ->Args({1000, 1})
    ->Args({10000, 1})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(ChangeCount, FollowingRows)->Args({4096, 4096})->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Brisk::AppEngine
