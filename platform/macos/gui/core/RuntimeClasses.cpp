/*
 * Makes classes in the Objective-C runtime while the program runs and keeps C++ pointers in their
 * objects. Both class and variable names carry the prefix from GetLoad, which also numbers this
 * load of the module, and a pointer is only handed back to the load that stored it. GetOrCreate
 * builds a class once per load and lists it; DisposeAll, also run by the registry's destructor,
 * replaces the methods of all listed classes, because the runtime would otherwise call into code
 * that is gone. CActionTarget rests on all this: its object finds a shared action through such a
 * pointer and runs it.
 */
#include "platform/macos/gui/core/RuntimeClasses.h"

#include "core/LateDestruction.h"
#include "core/Lock.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>

namespace Brisk::GUI::Private {
namespace {

// This load of the module. Needs no destructor: what dies last may still look for its variables.
struct CLoad {
    // The address of CountLoad as text and an underscore, put before class and variable names.
    char prefix[50];
    // Starts at 1, so the zeroed variable of a new object, with load 0, never matches it.
    int number;
};

// The place of a function is also another one in another version of the module. The first class counts the
// loads there.
CLoad CountLoad() {
    // The counter is a class without methods whose version is the count, since classes outlast the
    // module. A new one has version 0: the first load at this address gets 1 and stores it, the
    // next one reads 1 and gets 2.
    CLoad load;
    std::snprintf(load.prefix, sizeof load.prefix, "%p_", reinterpret_cast<const void*>(&CountLoad));
    Class counter = GetClassByName(load.prefix);
    if (!counter) objc_registerClassPair(counter = AllocateClass(load.prefix, nullptr));
    load.number = class_getVersion(counter) + 1;
    class_setVersion(counter, load.number);
    return load;
}

const CLoad& GetLoad() {
    // Initialized once, even if several threads come first together, so one load is not counted
    // twice.
    static const CLoad load = CountLoad();
    return load;
}

// A method of the system that has no effect on any object.
IMP GetIdleMethod() {
    return class_getMethodImplementation(GetClassByName("NSObject"), sel_registerName("self"));
}

void CutOff(Class aClass) {
    // The list holds only the methods of the class itself, not inherited ones. Each gets what the
    // superclass would do for the selector, or the idle method where the superclass has none, so
    // that no entry still points into this module.
    const Class super = class_getSuperclass(aClass);
    unsigned count = 0;
    const std::unique_ptr<Method, decltype(&std::free)> methods(class_copyMethodList(aClass, &count),
                                                                &std::free);
    for (unsigned i = 0; i < count; ++i) {
        const Method method = methods.get()[i];
        const SEL selector = method_getName(method);
        class_replaceMethod(aClass, selector,
                            class_respondsToSelector(super, selector)
                                ? class_getMethodImplementation(super, selector)
                                : GetIdleMethod(),
                            method_getTypeEncoding(method));
    }
}

// An object may outlive the module that gave it the value, and then find its class in use again.
struct CVariable {
    void* value;
    int load;
};

CVariable* FindVariable(id object, const char* name) {
    // The variable is looked up by its prefixed name, then its offset is added to the address of
    // the object. A null object or a class without the variable gives null.
    const Ivar variable =
        object ? class_getInstanceVariable(object_getClass(object), MakeUniqueClassName(name).c_str())
               : nullptr;
    if (!variable) return nullptr;
    return reinterpret_cast<CVariable*>(reinterpret_cast<char*>(object) + ivar_getOffset(variable));
}

} // namespace

std::string MakeUniqueClassName(const char* baseName) {
    return baseName ? std::string(GetLoad().prefix) + baseName : std::string();
}

Class AllocateClass(const char* className, const char* superclassName) {
    if (!className) return nullptr;
    return objc_allocateClassPair(GetClassByName(superclassName ? superclassName : "NSObject"), className, 0);
}

Class GetClassByName(const char* name) {
    return name ? reinterpret_cast<Class>(objc_getClass(name)) : nullptr;
}

const char* GetClassName(Class aClass) { return class_getName(aClass); }

Class SetObjectClass(id object, Class aClass) { return object ? object_setClass(object, aClass) : nullptr; }

id CastToClass(id object, const char* className) {
    return Send<bool>(object, "isKindOfClass:", objc_getClass(className)) ? object : nullptr;
}

void AddMethod(Class aClass, SEL selector, IMP implementation, const char* types) {
    // To replace one that a superclass has would change the superclass.
    if (!class_addMethod(aClass, selector, implementation, types))
        class_replaceMethod(aClass, selector, implementation, types);
}

void AddPointer(Class aClass, const char* name) {
    // The 3 is the power of two of the alignment, so 8 bytes. The runtime adds variables only
    // before a class is registered; for a class taken over the call fails and the variable from
    // its first load serves on.
    class_addIvar(aClass, MakeUniqueClassName(name).c_str(), sizeof(CVariable), 3, "{?=^vi}");
}

void SetPointer(id object, const char* name, void* value) {
    if (CVariable* const variable = FindVariable(object, name)) *variable = {value, GetLoad().number};
}

void* GetPointer(id object, const char* name) {
    // An object left from load 1 still has load 1 in its variable. If the module now runs as load
    // 2 at the same address, the result is null instead of a pointer into the former load's data.
    const CVariable* const variable = FindVariable(object, name);
    return variable && variable->load == GetLoad().number ? variable->value : nullptr;
}

CRuntimeClassRegistry& CRuntimeClassRegistry::Instance() {
    static CRuntimeClassRegistry registry;
    return registry;
}

Class CRuntimeClassRegistry::GetOrCreate(const std::string& name, const char* superclassName,
                                         const std::function<void(Class)>& build) {
    const Core::CAutoLock lock(lock_);
    // A class that exists but is not listed here was cut off, by an earlier load or by DisposeAll.
    // It keeps its superclass and variables and only gets its methods anew from `build`.
    const Class existing = GetClassByName(name.c_str());
    if (existing && std::find(classes_.begin(), classes_.end(), existing) != classes_.end()) return existing;
    const Class built = existing ? existing : AllocateClass(name.c_str(), superclassName);
    if (!built) return nullptr;
    // Must come before the registration, after which no variable can be added.
    build(built);
    if (!existing) objc_registerClassPair(built);
    classes_.push_back(built);
    return built;
}

void CRuntimeClassRegistry::DisposeAll() {
    const Core::CAutoLock lock(lock_);
    for (const Class aClass : classes_)
        CutOff(aClass);
    classes_.clear();
}

namespace {

constexpr char ActionVariable[] = "m_callbackMember";

using SharedAction = std::shared_ptr<const CActionTarget::Action>;

// For the variables of all targets: one thread may forget an action while another one runs it.
std::mutex actionLock;

SharedAction* GetActionVariable(id object) {
    return static_cast<SharedAction*>(GetPointer(object, ActionVariable));
}

SharedAction GetAction(id object) {
    // The copy is made under the lock and keeps the action alive while it runs, even if the target
    // is destroyed meanwhile. The lock is free again before the action is called.
    const std::lock_guard lock(actionLock);
    const SharedAction* const variable = GetActionVariable(object);
    return variable ? *variable : nullptr;
}

void OnAction(id self, SEL, id sender) {
    const Core::CCallFromOutside call;
    if (const SharedAction action = GetAction(self)) (*action)(sender);
}

void OnMouse(id self, SEL selector, id event) {
    const Core::CCallFromOutside call(Core::CCallFromOutside::ByItself);
    OnAction(self, selector, event);
}

id MakeActionTarget() {
    if (!GetClassByName("NSObject")) return nullptr;
    static const std::string name = MakeUniqueClassName("COSXActionTarget");
    // Building and registering happen at the first target only; later ones find the class in the
    // registry.
    const Class targetClass = GetOrCreateClass(name, nullptr, [](Class aClass) {
        AddPointer(aClass, ActionVariable);
        AddMethod(aClass, "onAction:", &OnAction);
        for (const char* const selector : {"mouseEntered:", "mouseMoved:", "mouseExited:"})
            AddMethod(aClass, selector, &OnMouse);
    });
    return Send<id>(Send<id>(reinterpret_cast<id>(targetClass), "alloc"), "init");
}

} // namespace

CActionTarget::CActionTarget(Action action) : object_(MakeActionTarget()) {
    // Without an object nothing would ever own the new action.
    if (!object_.Get()) return;
    SetPointer(object_.Get(), ActionVariable,
               new SharedAction(std::make_shared<const Action>(std::move(action))));
}

CActionTarget::~CActionTarget() {
    // Declared before `forgotten`, so it would be destroyed after it. Without the explicit unlock
    // the action would end under the lock, and a CActionTarget inside it would wait for the same
    // mutex for ever.
    std::unique_lock lock(actionLock);
    const std::unique_ptr<SharedAction> forgotten(GetActionVariable(object_.Get()));
    SetPointer(object_.Get(), ActionVariable, nullptr);
    // It may hold what has actions of its own.
    lock.unlock();
}

} // namespace Brisk::GUI::Private
