/*
 * Checks properties that the sample function objects must share: they survive saving and loading
 * in another process, clone independently, are registered under their own contract alone, evaluate
 * without allocating, and can be evaluated by several threads at once. The tests walk through the
 * objects from Sample::MakeObjects and compare values at the points from Sample::MakePoints. Saved
 * objects and values are matched by their index, so both calls must give the same sequence each
 * time, in each process.
 */
#include "core/serialization/TypeSerializer.h"
#include "core/serialization/XmlDataObject.h"
#include "tests/math/Samples.h"
#include "tests/support/AudioThreadWatch.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>
#include <thread>

namespace Brisk::Math {
namespace {

using Sample::Object;
using Sample::SPoint;
using Serialization::CTypeSerializer;
using Serialization::CXmlDataObject;

// The object passed as like is used only to find out which contract to read; its values do not
// matter. The result is null when the stream has no readable object of that contract under the
// name.
Object Load(const Serialization::IReadDataStream& stream, const char* name, const Object& like) {
    const auto load = [&](auto* object) -> Object {
        using I = std::remove_pointer_t<decltype(object)>;
        // The reader gets the address of the local pointer and fills it during ReadObject, after
        // which the returned Object takes ownership.
        Serialization::TRuntimeDeSerializer<I> reader(&object);
        return Object(stream.ReadObject(name, reader) ? object : nullptr);
    };
    if (dynamic_cast<const IConstant*>(like.get())) return load(static_cast<IConstant*>(nullptr));
    if (dynamic_cast<const IFunction*>(like.get())) return load(static_cast<IFunction*>(nullptr));
    return load(static_cast<IBinaryFunction*>(nullptr));
}

// Saves each object with its values at all points.
bool Save(const std::string& path) {
    CXmlDataObject file("Functions", 0);
    const std::vector<SPoint> points = Sample::MakePoints(1000);
    int index = 0;
    for (const Object& object : Sample::MakeObjects()) {
        std::vector<double> values;
        for (const SPoint& point : points)
            values.push_back(Sample::Evaluate(*object, point.x, point.y));
        const std::string number = std::to_string(index++);
        if (!file.WriteObject(("object" + number).c_str(), CTypeSerializer(object.get()))) return false;
        // The values are stored as the bytes of the doubles, next to the object with the same
        // number, to compare with what the loaded object computes.
        if (!file.WriteData(("values" + number).c_str(), values.data(), values.size() * sizeof(double)))
            return false;
    }
    return file.SaveFile(path.c_str());
}

// The class ids of objects that came back otherwise than they were saved.
std::string FindDamaged(const std::string& path) {
    CXmlDataObject file("", 0);
    if (!file.LoadFile(path.c_str())) return "no file";
    const std::vector<SPoint> points = Sample::MakePoints(1000);
    std::string damaged;
    int index = 0;
    for (const Object& original : Sample::MakeObjects()) {
        const std::string number = std::to_string(index++);
        const Object object = Load(file, ("object" + number).c_str(), original);
        std::vector<double> values(points.size());
        uint64_t size = values.size() * sizeof(double);
        // Once same is false the loop does not run, so an object that failed to load is never
        // dereferenced.
        bool same = object && file.ReadData(("values" + number).c_str(), values.data(), size);
        for (size_t i = 0; same && i < points.size(); ++i)
            same = Sample::IsSame(Sample::Evaluate(*object, points[i].x, points[i].y), values[i]);
        if (!same) damaged += std::string(original->GetTypeId()) + "\n";
    }
    return damaged;
}

TEST(FunctionObjectDeathTest, ComeBackInANewProcess) {
    // The child starts this program again and runs the test from its beginning, in the same folder.
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    const CUserFolders folders;
    const std::string path = (folders.path / "functions.xml").string();
    // The first process finds no file and saves one. The restarted child finds it and skips the
    // saving, so what it checks was written by another process.
    ASSERT_TRUE(std::filesystem::exists(path) || Save(path));
    const auto check = [&path] {
        const std::string damaged = FindDamaged(path);
        // The ids go to the error output because the test framework shows that of the child when
        // the exit code is wrong.
        std::fputs(damaged.c_str(), stderr);
        // Leaving this way runs no destructors or exit handlers, so the child does not clean up
        // what its parent still holds.
        std::_Exit(damaged.empty() ? 0 : 1);
    };
    EXPECT_EXIT(check(), testing::ExitedWithCode(0), "");
}

TEST(FunctionObject, ClonesAreIndependentAndEqual) {
    const std::vector<SPoint> points = Sample::MakePoints(1000);
    for (Object& object : Sample::MakeObjects()) {
        std::vector<double> values;
        for (const SPoint& point : points)
            values.push_back(Sample::Evaluate(*object, point.x, point.y));
        const auto clone = [&]() -> Object {
            if (const auto* constant = dynamic_cast<IConstant*>(object.get()))
                return Object(constant->Clone());
            if (const auto* function = dynamic_cast<IFunction*>(object.get()))
                return Object(function->Clone());
            return Object(dynamic_cast<IBinaryFunction&>(*object).Clone());
        };
        const Object copy = clone();
        EXPECT_STREQ(copy->GetTypeId(), object->GetTypeId());
        // The original is destroyed before the copy is evaluated, so a clone that still relied on
        // it would not go unnoticed.
        object.reset();
        for (size_t i = 0; i < points.size(); ++i)
            ASSERT_PRED2(Sample::IsSame, Sample::Evaluate(*copy, points[i].x, points[i].y), values[i])
                << copy->GetTypeId() << " at " << points[i].x << ", " << points[i].y;
    }
}

TEST(FunctionObject, AreMadeOnlyAsTheirOwnContract) {
    std::set<std::string> ids;
    for (const Object& object : Sample::MakeObjects()) {
        const char* const id = object->GetTypeId();
        // No two samples may share an id, since an id alone decides which class is made on
        // loading.
        EXPECT_TRUE(ids.insert(id).second) << id;
        // Registration is compared in both directions: an id must be known for the contract its
        // object implements and unknown for the other two.
        EXPECT_EQ(Runtime::IsObjectRegistered(id, IConstant::InterfaceId),
                  dynamic_cast<IConstant*>(object.get()) != nullptr)
            << id;
        EXPECT_EQ(Runtime::IsObjectRegistered(id, IFunction::InterfaceId),
                  dynamic_cast<IFunction*>(object.get()) != nullptr)
            << id;
        EXPECT_EQ(Runtime::IsObjectRegistered(id, IBinaryFunction::InterfaceId),
                  dynamic_cast<IBinaryFunction*>(object.get()) != nullptr)
            << id;
    }
}

TEST(FunctionObject, EvaluationAllocatesNothing) {
    const std::vector<SPoint> points = Sample::MakePoints(400);
    for (const Object& object : Sample::MakeObjects()) {
        // A new watch for each object, started after the points are made, counts nothing but the
        // evaluations and names the object at fault.
        const AudioThreadWatch watch;
        for (const SPoint& point : points)
            Sample::Evaluate(*object, point.x, point.y);
        EXPECT_EQ(watch.GetCounts().allocations, 0) << object->GetTypeId();
    }
}

TEST(FunctionObjectThreads, EvaluateTogether) {
    const std::vector<Object> objects = Sample::MakeObjects();
    const std::vector<SPoint> points = Sample::MakePoints(400);
    const auto evaluate = [&] {
        std::vector<double> values;
        for (const Object& object : objects)
            for (const SPoint& point : points)
                values.push_back(Sample::Evaluate(*object, point.x, point.y));
        return values;
    };
    // The expected values are computed on one thread before the others start.
    const std::vector<double> expected = evaluate();

    std::atomic<int> waiting{4};
    const IFunction* shared[4] = {};
    std::vector<std::thread> threads;
    // The loop variable is a reference, so the lambda captures the array element itself. Each
    // thread writes its own element, which needs no lock and stays valid after the loop moves on.
    for (const IFunction*& first : shared)
        threads.emplace_back([&] {
            // The four threads count down and spin until the last one has arrived, so that they go
            // on at nearly the same moment.
            --waiting;
            while (waiting > 0)
                std::this_thread::yield();
            // Nothing else in this program asks for this one, so that the threads race to make it.
            first = &FunctionsLibrary::GetNormExp3();
            const std::vector<double> values = evaluate();
            EXPECT_TRUE(std::equal(values.begin(), values.end(), expected.begin(), Sample::IsSame));
        });
    // The results in shared may be read only after the joins.
    for (std::thread& thread : threads)
        thread.join();
    // However the race went, all threads must have received the same single instance.
    for (const IFunction* each : shared)
        EXPECT_EQ(each, shared[0]);
}

} // namespace
} // namespace Brisk::Math
