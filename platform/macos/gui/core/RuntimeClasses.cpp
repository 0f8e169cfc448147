#include "platform/macos/gui/core/RuntimeClasses.h"

#include "core/LateDestruction.h"
#include "core/Lock.h"
#include "core/system/ModuleLocation.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>

namespace Brisk::GUI::Private {
namespace {

// Needs no destructor: what dies last in a module may still look for its variables.
struct CPrefix {
    char text[50];
};

// A module that is loaded where another one was finds that one's classes still there. The first class of a
// module marks its prefix as taken.
CPrefix MakePrefix() {
    const void* const address = System::CModuleLocation(nullptr).GetBaseAddress();
    CPrefix prefix;
    std::snprintf(prefix.text, sizeof prefix.text, "%p_", address);
    for (int load = 2; GetClassByName(prefix.text); ++load)
        std::snprintf(prefix.text, sizeof prefix.text, "%p_%d_", address, load);
    objc_registerClassPair(AllocateClass(prefix.text, nullptr));
    return prefix;
}

// A method of the system that has no effect on any object.
IMP GetIdleMethod() {
    return class_getMethodImplementation(GetClassByName("NSObject"), sel_registerName("self"));
}

void CutOff(Class aClass) {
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

void** FindPointer(id object, const char* name) {
    const Ivar variable =
        object ? class_getInstanceVariable(object_getClass(object), MakeUniqueClassName(name).c_str())
               : nullptr;
    if (!variable) return nullptr;
    return reinterpret_cast<void**>(reinterpret_cast<char*>(object) + ivar_getOffset(variable));
}

} // namespace

std::string MakeUniqueClassName(const char* baseName) {
    static const CPrefix prefix = MakePrefix();
    return baseName ? std::string(prefix.text) + baseName : std::string();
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

void AddPointer(Class aClass, const char* name) {
    class_addIvar(aClass, MakeUniqueClassName(name).c_str(), sizeof(void*), 3, "^v");
}

void SetPointer(id object, const char* name, void* value) {
    if (void** const variable = FindPointer(object, name)) *variable = value;
}

void* GetPointer(id object, const char* name) {
    void** const variable = FindPointer(object, name);
    return variable ? *variable : nullptr;
}

CRuntimeClassRegistry& CRuntimeClassRegistry::Instance() {
    static CRuntimeClassRegistry registry;
    return registry;
}

bool CRuntimeClassRegistry::Register(Class aClass) {
    if (!aClass) return false;
    objc_registerClassPair(aClass);
    const Core::CAutoLock lock(lock_);
    if (std::find(classes_.begin(), classes_.end(), aClass) == classes_.end()) classes_.push_back(aClass);
    return true;
}

void CRuntimeClassRegistry::DisposeAll() {
    const Core::CAutoLock lock(lock_);
    for (const Class aClass : classes_)
        CutOff(aClass);
    classes_.clear();
}

Class GetOrCreateClass(const std::string& name, const char* superclassName,
                       const std::function<void(Class)>& build) {
    if (const Class existing = GetClassByName(name.c_str())) return existing;
    const Class created = AllocateClass(name.c_str(), superclassName);
    if (created) build(created);
    RegisterClass(created);
    return created;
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
    const std::lock_guard lock(actionLock);
    const SharedAction* const variable = GetActionVariable(object);
    return variable ? *variable : nullptr;
}

void OnAction(id self, SEL, id sender) {
    const Core::CCallFromOutside call;
    if (const SharedAction action = GetAction(self)) (*action)(sender);
}

id MakeActionTarget() {
    if (!GetClassByName("NSObject")) return nullptr;
    static const std::string name = MakeUniqueClassName("COSXActionTarget");
    const Class targetClass = GetOrCreateClass(name, nullptr, [](Class aClass) {
        AddPointer(aClass, ActionVariable);
        for (const char* const selector : {"onAction:", "mouseEntered:", "mouseMoved:", "mouseExited:"})
            AddMethod(aClass, selector, &OnAction);
    });
    return Send<id>(Send<id>(reinterpret_cast<id>(targetClass), "alloc"), "init");
}

} // namespace

CActionTarget::CActionTarget(Action action) : object_(MakeActionTarget()) {
    if (!object_.Get()) return;
    SetPointer(object_.Get(), ActionVariable,
               new SharedAction(std::make_shared<const Action>(std::move(action))));
}

CActionTarget::~CActionTarget() {
    std::unique_lock lock(actionLock);
    const std::unique_ptr<SharedAction> forgotten(GetActionVariable(object_.Get()));
    SetPointer(object_.Get(), ActionVariable, nullptr);
    // It may hold what has actions of its own.
    lock.unlock();
}

} // namespace Brisk::GUI::Private
