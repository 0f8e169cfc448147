/*
 * Times a skin model with 5000 parameters: adding them, finding them by id, and saving and
 * restoring their values. Making the same objects without a model is timed as well, to be taken
 * off the time for adding them. The empty model has its own benchmark, as its cost is far too
 * small to show beside thousands of objects.
 */
#include "skin/model/ConnectCommands.h"
#include "skin/model/SkinModel.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <string>
#include <vector>

// A skin loads while music plays: taking a few thousand objects into the model must cost little beside making
// them.
namespace Brisk::AppEngine {
namespace {

using DataModel::Objects::CCaptureParam;
using DataModel::Objects::IConstCaptureParam;

constexpr int Count = 5000;

// Of collections with 50 objects in each item.
std::vector<std::string> MakeIds() {
    // They run from channels[0].strip.control0 to channels[99].strip.control49, as 4999 / 50 is 99
    // with 49 left over.
    std::vector<std::string> ids;
    for (int i = 0; i < Count; ++i)
        ids.push_back("channels[" + std::to_string(i / 50) + "].strip.control" + std::to_string(i % 50));
    return ids;
}

void MakeObjects(benchmark::State& state) {
    for (auto _ : state) {
        // The vector dies at the end of the pass, so destroying the objects counts too.
        std::vector<std::unique_ptr<CCaptureParam>> objects;
        for (int i = 0; i < Count; ++i)
            objects.push_back(std::make_unique<CCaptureParam>());
    }
}
BENCHMARK(MakeObjects)->Unit(benchmark::kMillisecond);

void MakeObjectsInModel(benchmark::State& state) {
    const std::vector<std::string> ids = MakeIds();
    for (auto _ : state) {
        CSkinModel model(nullptr, nullptr, nullptr);
        // One pattern for each control of an item, with a star for the item's number. They must be
        // in place before the parameters, which ask the exposure for their flags.
        for (int i = 0; i < 50; ++i)
            model.GetExposure().AddExposed(("channels[*].strip.control" + std::to_string(i)).c_str());
        for (const std::string& id : ids)
            model.AddParam(id.c_str(), new CCaptureParam, model.GetExposure().GetParamFlags(id.c_str()), 1);
    }
}
BENCHMARK(MakeObjectsInModel)->Unit(benchmark::kMillisecond);

// Every item of a collection has one.
void MakeEmptyModel(benchmark::State& state) {
    for (auto _ : state)
        CSkinModel(nullptr, nullptr, nullptr).GetId();
}
BENCHMARK(MakeEmptyModel);

void FindObjects(benchmark::State& state) {
    const std::vector<std::string> ids = MakeIds();
    CSkinModel model(nullptr, nullptr, nullptr);
    // The model is filled before the clock runs, so that the lookups alone are timed.
    for (const std::string& id : ids)
        model.AddParam(id.c_str(), new CCaptureParam, ExposeObject, 1);
    for (auto _ : state)
        for (const std::string& id : ids)
            benchmark::DoNotOptimize(ISkinDynamicObjectsDictionary::GetTypedObject<IConstCaptureParam>(
                model.GetAllObjects(), id.c_str(), true));
}
BENCHMARK(FindObjects)->Unit(benchmark::kMillisecond);

void SaveAndRestore(benchmark::State& state) {
    CSkinModel model(nullptr, nullptr, nullptr);
    for (const std::string& id : MakeIds()) {
        model.AddParam(id.c_str(), new CCaptureParam, ExposeObject, 1);
        model.MakePersistent(id.c_str(), true);
    }
    model.Enable(true);
    for (auto _ : state) {
        // A new state for each pass. The model gets back what it has just given, so the passes
        // start alike.
        const auto values = std::make_shared<CModelState>();
        model.GetState(*values);
        model.SetState(values, false);
    }
}
BENCHMARK(SaveAndRestore)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Brisk::AppEngine
