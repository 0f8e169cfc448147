/*
 * Creates objects by a pair of class and interface ids, with classes of this program and of a
 * module loaded at run time. Static factories register themselves at load time; the module has a
 * registry of its own and passes its factory to the host through ShareClasses. The last tests
 * cover an object that hands out interfaces by id and takes over the holders added to it.
 */
#include "core/runtime/ObjectFactory.h"

#include "core/runtime/DynamicObject.h"
#include "core/system/DynamicLibrary.h"
#include "core/system/ModuleLocation.h"
#include "tests/core/runtime/module/Greeter.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <memory>
#include <string>

namespace {

using namespace Brisk;

struct IFruit {
    static constexpr const char* InterfaceId = "{5a0e0a8c-0000-4000-8000-000000000001}";
    virtual ~IFruit() = default;
    virtual int GetWeight() const = 0;
};
struct INamed {
    static constexpr const char* InterfaceId = "{5a0e0a8c-0000-4000-8000-000000000002}";
    virtual ~INamed() = default;
    int padding = 0;
};
// Its interfaces lie at different addresses.
struct CApple : public virtual INamed, public virtual IFruit {
    static constexpr const char* ClassId = "{5a0e0a8c-0000-4000-8000-000000000003}";
    int GetWeight() const override { return 150; }
};

} // namespace

// The instantiation brings the factory's static members to life, which registers the class without
// a call. It has to stand outside the unnamed namespace, as that does not enclose Brisk::Runtime.
template struct Brisk::Runtime::TStaticFactory<CApple, IFruit>;

namespace {

TEST(ObjectFactory, CreatesWhatRegisteredAtLoadTime) {
    const std::unique_ptr<IFruit> apple(Runtime::CreateObject<IFruit>(CApple::ClassId));
    ASSERT_TRUE(apple);
    EXPECT_EQ(apple->GetWeight(), 150);
    // CApple implements INamed, but only its pair with IFruit was registered.
    EXPECT_EQ(Runtime::CreateObject<INamed>(CApple::ClassId), nullptr);
    EXPECT_EQ(Runtime::CreateObject<IFruit>("{5A0E0A8C-0000-4000-8000-000000000003}"), nullptr);
    EXPECT_EQ(Runtime::CreateObject<IFruit>(nullptr), nullptr);
}

TEST(ObjectFactory, TheFirstFactoryStays) {
    // Each factory returns itself, so the result of CreateObject tells which one answered. They
    // are static because the registry keeps their addresses beyond this test.
    struct : Runtime::IObjectFactory {
        using IObjectFactory::Create;
        void* Create(const char*, const char*) override { return this; }
    } static first, second;
    EXPECT_TRUE(Runtime::RegisterObjectFactory("class", "interface", &first));
    EXPECT_FALSE(Runtime::RegisterObjectFactory("class", "interface", &second));
    EXPECT_EQ(Runtime::CreateObject("class", "interface"), &first);
    EXPECT_FALSE(Runtime::RegisterObjectFactory("", "interface", &first));
}

TEST(ObjectFactory, TakesInTheClassesOfALoadedModule) {
    // Stays loaded: the registry refers to its code.
    void* const module = System::LoadDynamicLibrary(TEST_MODULE);
    ASSERT_TRUE(module) << System::GetLastErrorText();
    // Symbols come as bare addresses, so the types in the casts have to match the declarations in
    // Greeter.h.
    const auto getPath =
        reinterpret_cast<const char* (*)()>(System::GetDynamicLibrarySymbol(module, "GetModulePath"));
    const auto shareClasses =
        reinterpret_cast<bool (*)(RegisterFactory*)>(System::GetDynamicLibrarySymbol(module, "ShareClasses"));
    ASSERT_TRUE(getPath && shareClasses);
    const std::filesystem::path path = getPath();
    EXPECT_TRUE(std::filesystem::equivalent(path, TEST_MODULE)) << path;
    // An address inside a module is enough to find its file and base; null stands for the module
    // that asks.
    const System::CModuleLocation self(nullptr), library(reinterpret_cast<const void*>(getPath));
    EXPECT_EQ(library.GetPath(), path);
    EXPECT_NE(library.GetBaseAddress(), self.GetBaseAddress());

    EXPECT_FALSE(Runtime::IsObjectRegistered(GreeterClassId, IGreeter::InterfaceId));
    // Before this call the host does not know the class, since the module registered it in its own
    // registry.
    ASSERT_TRUE(shareClasses(&Runtime::RegisterObjectFactory));
    const std::unique_ptr<IGreeter> greeter(Runtime::CreateObject<IGreeter>(GreeterClassId));
    ASSERT_TRUE(greeter);
    EXPECT_STREQ(greeter->Greet(), "hello from the module");
}

TEST(DynamicObject, AnswersForItsInterfaces) {
    CApple apple;
    Runtime::CDynamicObject object(2);
    EXPECT_TRUE(object.AddInterface(new Core::TOwnership<IFruit>(&apple, 0)));
    EXPECT_TRUE(object.AddInterface(new Core::TOwnership<INamed>(&apple, 0)));
    // &apple is converted to the interface here, so a pointer to the wrong base would differ.
    EXPECT_EQ(Runtime::GetInterface<IFruit>(object), &apple);
    EXPECT_EQ(Runtime::GetInterface<INamed>(static_cast<const Runtime::IDynamicObject&>(object)), &apple);
    EXPECT_EQ(object.GetInterface("other"), nullptr);
    EXPECT_EQ(object.GetInterface(nullptr), nullptr);
}

TEST(DynamicObject, DestroysWhatItRefuses) {
    struct Tracked {
        explicit Tracked(int* count) : live(count) { ++*live; }
        ~Tracked() { --*live; }
        int* live;
    };
    int live = 0;
    {
        Runtime::CDynamicObject object;
        const auto add = [&](const char* id) {
            return object.AddInterface(new Core::TOwnership<Tracked>(new Tracked(&live)), id);
        };
        EXPECT_TRUE(add("id"));
        EXPECT_FALSE(add("id"));
        EXPECT_FALSE(add(""));
        EXPECT_FALSE(add(nullptr));
        // Four objects were made; the refused three are gone already, since AddInterface destroys
        // a holder that it does not take.
        EXPECT_EQ(live, 1);
    }
    EXPECT_EQ(live, 0);
}

TEST(DynamicObject, SizesItsTable) {
    struct {
        int expected;
        size_t buckets;
    } const cases[] = {{0, 4}, {4, 4}, {5, 8}, {9, 16}};
    // The expected count is rounded up to a power of two, at least 4: 5 gives 8 and 9 gives 16.
    for (const auto& c : cases)
        EXPECT_EQ(Runtime::CDynamicObject(c.expected).GetBucketCount(), c.buckets);
}

} // namespace
