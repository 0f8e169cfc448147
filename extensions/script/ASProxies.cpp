/*
 * Lets AngelScript read, change and watch model objects through proxies that are cut loose before
 * those objects die. A table ties an interface to a script type name, a proxy size and the
 * functions that construct and register it; GetProxyKind picks a kind from it, and ConstructProxy
 * builds the proxy in a pool's block. Calls from scripts land in the free functions below the
 * table, which fetch the object through the proxy and so raise the exception when it is gone.
 * Notifications go the other way, from an event to callbacks or from a collection to its item
 * pools. Registration builds upwards from Object, so a kind's own type must exist before classes
 * that convert to it.
 */
#include "extensions/script/ASProxies.h"

#include "extensions/angelscript/ASEngine.h"
#include "math/Function.h"

#include <angelscript.h>

#include <algorithm>
#include <cstring>
#include <utility>

namespace Brisk::AppEngineAngelScript {

using namespace AngelScript;
using namespace DataModel::Objects;

// Cut proxies stay in the list and in memory, so a script that still holds one reaches a live C++
// object that can report the dead one behind it.
void CASProxyPool::CutAll() {
    for (CASProxyBase* const proxy : proxies_)
        proxy->Cut();
}

// The proxy must be one of this pool's. It leaves the list first, or the pool's destructor would
// destroy it a second time.
void CASProxyPool::DestroyProxy(CASProxyBase* proxy) {
    proxies_.erase(std::find(proxies_.begin(), proxies_.end(), proxy));
    // Only the destructor runs: the proxy was made by placement new, and its bytes belong to
    // block_.
    proxy->~CASProxyBase();
}

// Cuts all proxies before it destroys the first. The block is a member and is freed after this
// body, so the memory lasts through the destructor calls.
CASProxyPool::~CASProxyPool() {
    CutAll();
    for (CASProxyBase* const proxy : proxies_)
        proxy->~CASProxyBase();
}

void RaiseDeadObjectAccess() {
    // Without a running script there is no active context, and the caller just gets its null.
    if (asIScriptContext* const context = asGetActiveContext()) context->SetException("Dead object access");
}

void CASEventProviderProxy::CRelease::operator()(asIScriptFunction* callback) const { callback->Release(); }

// Safe to repeat: the pool's destructor cuts the proxy and then destroys it, which cuts again and
// finds nothing left to do.
void CASEventProviderProxy::Cut() {
    if (event_) std::exchange(event_, nullptr)->DisconnectAll(&listener_);
    // The list is already empty when the functions are released, so code that a release sets off
    // does not meet a half-cleared list.
    std::exchange(callbacks_, {}).clear();
}

void CASEventProviderProxy::AddCallback(asIScriptFunction* callback) {
    // Owns the reference from here on, so the early return below gives it back too.
    CCallback added(callback);
    if (!GetAlive(event_) || !added) return;
    // The listener is connected just while the list has entries. Connecting on the first one alone
    // keeps one notification from running the list several times.
    if (callbacks_.empty()) event_->Connect(listener_);
    callbacks_.push_back(std::move(added));
}

void CASEventProviderProxy::RemoveCallback(asIScriptFunction* callback) {
    const CCallback removed(callback);
    if (!GetAlive(event_) || !removed) return;
    // Compares by text, not by pointer, because a script that writes a delegate again gets a new
    // function object. For a delegate the text is that of the method behind it.
    const auto describe = [](const asIScriptFunction& function) {
        const asIScriptFunction* const method = function.GetDelegateFunction();
        return std::string((method ? method : &function)->GetDeclaration(true, true, true));
    };
    const std::string declaration = describe(*removed);
    const auto last = std::find_if(callbacks_.rbegin(), callbacks_.rend(),
                                   [&](const CCallback& known) { return describe(*known) == declaration; });
    // base() points one past the element that a reverse iterator means, hence the step back. With
    // callbacks a, b, a and a to be removed, the search stops at index 2, base() is the end, and
    // index 2 is erased, which leaves a, b.
    if (last != callbacks_.rend()) callbacks_.erase(std::prev(last.base()));
    if (callbacks_.empty()) event_->DisconnectAll(&listener_);
}

void CASEventProviderProxy::Notify() {
    // A callback may remove others, or bring about the end of this object.
    GetPool().AddRef();
    // Gives the reference back on leaving. It is declared before the copied list, so that list is
    // released first and the pool goes last.
    const std::unique_ptr<CASProxyPool, void (*)(CASProxyPool*)> pool(
        &GetPool(), [](CASProxyPool* kept) { kept->Release(); });
    // Walks a copy, since callbacks may change callbacks_ and invalidate its iterators. The copy
    // holds references of its own, so a function removed meanwhile stays valid until the end.
    // Functions added during the run wait for the next notification.
    std::vector<CCallback> callbacks;
    for (const CCallback& callback : callbacks_) {
        callback->AddRef();
        callbacks.emplace_back(callback.get());
    }
    for (const CCallback& callback : callbacks) {
        // Skips what an earlier callback has removed. If the proxy was cut meanwhile, callbacks_
        // is empty and none of the rest run.
        const bool isListed = std::find(callbacks_.begin(), callbacks_.end(), callback) != callbacks_.end();
        if (isListed) AngelScriptEngine::CASEngine::RunFunction(*callback);
    }
}

// Without a collection nothing is connected, and the proxy has no items from the start.
CASCollectionProxy::CASCollectionProxy(CASProxyPool& pool, DataModel::IConstCollection* collection,
                                       std::unique_ptr<IASItems> items)
    : CASProxyBase(CollectionProxy, pool), collection_(collection), items_(std::move(items)) {
    if (!collection_) return;
    collection_->GetCountWillChangeEvent().Connect(willChangeListener_);
    collection_->GetCountChangedEvent().Connect(changedListener_);
    // nextCount_ is set as well, so that a change event with no announcement before it leaves the
    // size as it is.
    Resize(nextCount_ = collection_->GetCount());
}

// The collection must still be alive here, as its events are used to disconnect. The null check
// makes the second call, from the destructor, do nothing.
void CASCollectionProxy::Cut() {
    if (!collection_) return;
    collection_->GetCountWillChangeEvent().DisconnectAll(&willChangeListener_);
    collection_->GetCountChangedEvent().DisconnectAll(&changedListener_);
    collection_ = nullptr;
    // Has to come while items_ still exists, because the item pools go back through it.
    Resize(0);
}

// Shrinks at once but leaves growth to OnCountChanged, when the new items exist. From 5 to 3, the
// pools 4 and 3 go here and the later event finds nothing to do. From 3 to 5, min(5, 3) changes
// nothing here, and the later event makes 3 and 4.
void CASCollectionProxy::OnCountWillChange(int32_t count) {
    nextCount_ = count;
    // Before the objects die.
    Resize(std::min(count, GetItemCount()));
}

// Drops pools from the end and adds them at the end, so the pools that stay keep their index. A
// negative count works as 0.
void CASCollectionProxy::Resize(int32_t count) {
    while (GetItemCount() > std::max(count, 0)) {
        CASProxyPool* const pool = pools_.back();
        // Off the list before the cut, so GetItemPool no longer hands it out while its proxies are
        // cut and released.
        pools_.pop_back();
        pool->CutAll();
        items_->ReleaseItem(pool);
    }
    while (GetItemCount() < count)
        pools_.push_back(items_->CreateItem(GetItemCount()));
}

namespace {

// How a proxy of each kind is made from the interface that makes an object one.
struct CKind {
    EProxyKind kind;
    const char* typeName;
    // Null for the plain object, which is what remains when no interface matches.
    const char* interfaceId;
    // Bytes that the proxy takes up in a pool's block.
    size_t size;
    // The object must be the pointer that GetInterface returned for interfaceId. Null for
    // collections, whose proxy also needs an IASItems.
    void (*construct)(void* place, EProxyKind kind, CASProxyPool& pool, void* object);
    // Null for collections, whose registration also needs the type of the items.
    bool (*registerType)(asIScriptEngine* engine, const char* name);
};

// Takes the id and the cast from the same I. That makes the static_cast from void* right: the
// pointer was asked for under I::InterfaceId.
template <class Proxy, class I>
constexpr CKind MakeKind(EProxyKind kind, const char* name,
                         bool (*registerType)(asIScriptEngine*, const char*)) {
    return {kind,
            name,
            I::InterfaceId,
            sizeof(Proxy),
            [](void* place, EProxyKind made, CASProxyPool& pool, void* object) {
                // The base constructor enters the proxy in the pool's list, so nothing else has to
                // be done to have it cut and destroyed later.
                new (place) Proxy(made, pool, static_cast<I*>(object));
            },
            registerType};
}

// The order decides the kind, as GetProxyKind takes the first match. The editable interfaces
// derive from the read-only ones, so Param must stand before ConstParam, and likewise for strings
// and curves, or an editable object could end up read-only. Events come last, so an object that is
// also a parameter counts as a parameter.
constexpr CKind Kinds[] = {
    MakeKind<CASCaptureParamProxy, ICaptureParam>(ParamProxy, "Param", RegisterParamType),
    MakeKind<CASConstCaptureParamProxy, IConstCaptureParam>(ConstParamProxy, "ConstParam",
                                                            RegisterConstParamType),
    MakeKind<CASCaptureStringProxy, ICaptureString>(StringProxy, "String", RegisterStringType),
    MakeKind<CASConstCaptureStringProxy, IConstCaptureString>(ConstStringProxy, "ConstString",
                                                              RegisterConstStringType),
    MakeKind<CASCaptureCurveProxy, ICaptureCurve>(CurveProxy, "Curve", RegisterCurveType),
    MakeKind<CASConstCaptureCurveProxy, IConstCaptureCurve>(ConstCurveProxy, "ConstCurve",
                                                            RegisterConstCurveType),
    MakeKind<CASConstActionProxy, IConstAction>(ActionProxy, "Action", RegisterActionType),
    {CollectionProxy, "Collection", DataModel::IConstCollection::InterfaceId, sizeof(CASCollectionProxy),
     nullptr, nullptr},
    MakeKind<CASEventProviderProxy, Core::IEventProvider>(EventProxy, "Event", RegisterEventType),
};

constexpr CKind ObjectKind{
    ObjectProxy,
    "Object",
    nullptr,
    sizeof(CASProxyBase),
    [](void* place, EProxyKind kind, CASProxyPool& pool, void*) { new (place) CASProxyBase(kind, pool); },
    RegisterObjectBaseType};

// A value that is not in the table, ObjectProxy included, gives ObjectKind, so the result always
// refers to a static entry.
const CKind& GetKind(EProxyKind kind) {
    for (const CKind& known : Kinds)
        if (known.kind == kind) return known;
    return ObjectKind;
}

} // namespace

EProxyKind GetProxyKind(const Runtime::IDynamicObject* object) {
    if (!object) return ObjectProxy;
    for (const CKind& kind : Kinds)
        if (object->GetConstInterface(kind.interfaceId)) return kind.kind;
    return ObjectProxy;
}

const char* GetProxyTypeName(EProxyKind kind) { return GetKind(kind).typeName; }
size_t GetProxySize(EProxyKind kind) { return GetKind(kind).size; }

// The place needs room for GetProxySize(kind) bytes. If the object lacks the interface, the proxy
// is constructed with null and behaves as a cut one.
void ConstructProxy(EProxyKind kind, void* place, CASProxyPool& pool, Runtime::IDynamicObject* object) {
    const CKind& known = GetKind(kind);
    known.construct(place, kind, pool, object ? object->GetInterface(known.interfaceId) : nullptr);
}

// What the script types can do. A cut proxy reads as 0 or as an empty text, and takes no value.
namespace {

using ConstParam = CASConstCaptureParamProxy;
using Param = CASCaptureParamProxy;
using ConstString = CASConstCaptureStringProxy;
using String = CASCaptureStringProxy;
using ConstCurve = CASConstCaptureCurveProxy;
using Curve = CASCaptureCurveProxy;

// Counts on the pool, so one handle to any proxy keeps its neighbours in the block alive too.
void AddRef(CASProxyBase& self) { self.GetPool().AddRef(); }
void Release(CASProxyBase& self) { self.GetPool().Release(); }
// Scripts pass the bare address of the proxy. Using it as a CASProxyBase relies on the proxy
// classes having a single chain of bases, which leaves the address the same. A second base placed
// first would break this.
CASProxyBase& Convert(CASProxyBase& self) { return self; }
// A returned handle carries a reference that the script releases later, so one is added here.
// Convert returns a plain reference and needs none.
CASProxyBase* Cast(CASProxyBase& self) {
    AddRef(self);
    return &self;
}

struct CAdd {
    static double Calculate(double a, double b) { return a + b; }
};
struct CSubtract {
    static double Calculate(double a, double b) { return a - b; }
};
struct CMultiply {
    static double Calculate(double a, double b) { return a * b; }
};
struct CDivide {
    static double Calculate(double a, double b) { return a / b; }
};

// Get() has already raised the exception when it returns null; the 0 only gives the C++ code
// something to return until the script stops.
double Read(const ConstParam& self) {
    const IConstCaptureParam* const param = self.Get();
    return param ? param->GetValue() : 0;
}
template <class Operation>
double Calculate(const ConstParam& self, double operand) {
    return Operation::Calculate(Read(self), operand);
}

Param& Assign(Param& self, double value) {
    if (ICaptureParam* const param = self.GetEditable()) param->SetValue(value);
    return self;
}
// Reads, calculates and writes back. With a value of 0.5, "*= 4" reads 0.5, gets 2 and calls
// SetValue(2). On a cut proxy the calculation goes on with 0, but Assign finds no object and
// writes nothing.
template <class Operation>
Param& Change(Param& self, double operand) {
    return Assign(self, Calculate<Operation>(self, operand));
}
template <class Operation>
Param& Step(Param& self) {
    return Change<Operation>(self, 1);
}

// Returns a copy, so the text does not depend on the object afterwards. A null text from a live
// object reads as empty, without an exception.
std::string ReadText(const ConstString& self) {
    const IConstCaptureString* const string = self.Get();
    const char* const text = string ? string->GetValue() : nullptr;
    return text ? text : "";
}
// The strings of scripts are aligned for them alone: nothing but a copy is for the rest of the program.
std::string Append(const ConstString& self, const std::string& text) {
    return ReadText(self).append(text.data(), text.size());
}
std::string AppendObject(const ConstString& self, const ConstString& other) {
    return Append(self, ReadText(other));
}

// The temporary copy lives until SetValue has returned.
String& AssignText(String& self, const std::string& text) {
    if (ICaptureString* const string = self.GetEditable()) string->SetValue(std::string(text).c_str());
    return self;
}
String& AssignObject(String& self, const ConstString& other) { return AssignText(self, ReadText(other)); }
// The new text is complete before anything is written, so a string can be appended to itself: "ab"
// += "ab" first builds "abab", then sets it.
String& AppendText(String& self, const std::string& text) { return AssignText(self, Append(self, text)); }
String& AppendObjectText(String& self, const ConstString& other) { return AppendText(self, ReadText(other)); }

double Evaluate(const ConstCurve& self, double x) {
    const IConstCaptureCurve* const curve = self.Get();
    return curve ? curve->GetValue().Evaluate(x) : 0;
}
// Both getters run before the check, and the curve is set only when both objects are alive.
Curve& AssignCurve(Curve& self, const ConstCurve& other) {
    ICaptureCurve* const curve = self.GetEditable();
    const IConstCaptureCurve* const source = other.Get();
    if (curve && source) curve->SetValue(source->GetValue());
    return self;
}

void Execute(CASConstActionProxy& self) {
    if (IConstAction* const action = self.Get()) action->Execute();
}

// The script's reference to the function passes on to the member function, so it is not released
// here. Returning the proxy is what the declared "Event&" needs.
CASEventProviderProxy& AddCallback(CASEventProviderProxy& self, asIScriptFunction* callback) {
    self.AddCallback(callback);
    return self;
}
CASEventProviderProxy& RemoveCallback(CASEventProviderProxy& self, asIScriptFunction* callback) {
    self.RemoveCallback(callback);
    return self;
}

// The item is the proxy at the start of its pool's block. Null is returned past the last item, and
// for a pool without proxies, whose block holds no object to refer to.
void* GetItem(const CASCollectionProxy& self, uint32_t index) {
    const CASProxyPool* const pool = self.GetItemPool(index);
    return pool && !pool->IsEmpty() ? pool->GetBlock() : nullptr;
}

struct CMethod {
    const char* declaration;
    asSFuncPtr function;
};

// The type and the names in the declaration are looked up in the default namespace, so it must be
// "Brisk" during the call. The proxy arrives as the first argument of the function.
void Add(asIScriptEngine& engine, const char* type, const CMethod& method) {
    const CScriptNamespace brisk(engine);
    engine.RegisterObjectMethod(type, method.declaration, method.function, asCALL_CDECL_OBJFIRST);
}

// Adds the methods of a kind to a type that has those of the kind below it. A class of another name is also
// an object of the kind.
template <size_t Count>
bool Extend(asIScriptEngine* engine, const char* name, EProxyKind kind,
            bool (*registerBase)(asIScriptEngine*, const char*), const CMethod (&methods)[Count]) {
    const char* const ownName = GetProxyTypeName(kind);
    const char* const type = name ? name : ownName;
    // The base gets the final type name, never null, so it adds its methods to this same type and
    // a conversion to its own. For "Param" that gives conversions to Object and ConstParam, then
    // the methods of Param itself. It also comes first because it creates the type, and because it
    // returns false for a null engine before the engine is used below.
    if (!registerBase(engine, type)) return false;
    for (const CMethod& method : methods)
        Add(*engine, type, method);
    // Under its own name the type needs no conversion to itself.
    if (name) {
        const std::string own(ownName);
        // The cast lets the language choose where an object also converts to a value, as strings do.
        Add(*engine, type, {(own + "& opImplConv()").c_str(), asFUNCTION(Convert)});
        Add(*engine, type, {(own + "@ opImplCast()").c_str(), asFUNCTION(Cast)});
    }
    return true;
}

} // namespace

// Keeps a copy of the old name, as the engine's own changes with the next call. Scopes can nest:
// an inner one finds "Brisk" and puts "Brisk" back.
CScriptNamespace::CScriptNamespace(asIScriptEngine& engine)
    : engine_(engine), previous_(engine.GetDefaultNamespace()) {
    engine_.SetDefaultNamespace("Brisk");
}

CScriptNamespace::~CScriptNamespace() { engine_.SetDefaultNamespace(previous_.c_str()); }

// The type must exist before its behaviours. No factory is registered, so scripts can only use
// proxies they are given and cannot create any.
bool RegisterObjectBaseType(asIScriptEngine* engine, const char* name) {
    if (!engine) return false;
    const CScriptNamespace brisk(*engine);
    const char* const type = name ? name : GetProxyTypeName(ObjectProxy);
    engine->RegisterObjectType(type, 0, asOBJ_REF);
    engine->RegisterObjectBehaviour(type, asBEHAVE_ADDREF, "void f()", asFUNCTION(AddRef),
                                    asCALL_CDECL_OBJFIRST);
    engine->RegisterObjectBehaviour(type, asBEHAVE_RELEASE, "void f()", asFUNCTION(Release),
                                    asCALL_CDECL_OBJFIRST);
    // Refers to Object by name, so the call with null has to come before any call with a name.
    if (name) Add(*engine, type, {"Object& opImplConv()", asFUNCTION(Convert)});
    return true;
}

bool RegisterConstParamType(asIScriptEngine* engine, const char* name) {
    return Extend(engine, name, ConstParamProxy, RegisterObjectBaseType,
                  {{"double opImplConv() const", asFUNCTION(Read)},
                   {"double opAdd(double) const", asFUNCTION(Calculate<CAdd>)},
                   {"double opSub(double) const", asFUNCTION(Calculate<CSubtract>)},
                   {"double opMul(double) const", asFUNCTION(Calculate<CMultiply>)},
                   {"double opDiv(double) const", asFUNCTION(Calculate<CDivide>)}});
}

// The operators return Param& for classes of other names too, which fits because it is the same
// C++ proxy.
bool RegisterParamType(asIScriptEngine* engine, const char* name) {
    return Extend(engine, name, ParamProxy, RegisterConstParamType,
                  {{"Param &opAssign(double)", asFUNCTION(Assign)},
                   {"Param &opPostInc()", asFUNCTION(Step<CAdd>)},
                   {"Param &opPostDec()", asFUNCTION(Step<CSubtract>)},
                   {"Param &opAddAssign(double)", asFUNCTION(Change<CAdd>)},
                   {"Param &opSubAssign(double)", asFUNCTION(Change<CSubtract>)},
                   {"Param &opMulAssign(double)", asFUNCTION(Change<CMultiply>)},
                   {"Param &opDivAssign(double)", asFUNCTION(Change<CDivide>)}});
}

// The script type "string" must be registered with the engine already, as these declarations name
// it.
bool RegisterConstStringType(asIScriptEngine* engine, const char* name) {
    return Extend(engine, name, ConstStringProxy, RegisterObjectBaseType,
                  {{"string opImplConv() const", asFUNCTION(ReadText)},
                   {"string opAdd(const ConstString &in) const", asFUNCTION(AppendObject)},
                   {"string opAdd(const string &in) const", asFUNCTION(Append)}});
}

bool RegisterStringType(asIScriptEngine* engine, const char* name) {
    return Extend(engine, name, StringProxy, RegisterConstStringType,
                  {{"String &opAssign(const string &in)", asFUNCTION(AssignText)},
                   {"String &opAssign(const ConstString&)", asFUNCTION(AssignObject)},
                   {"String &opAddAssign(const ConstString&)", asFUNCTION(AppendObjectText)},
                   {"String &opAddAssign(const string &in)", asFUNCTION(AppendText)}});
}

bool RegisterConstCurveType(asIScriptEngine* engine, const char* name) {
    return Extend(engine, name, ConstCurveProxy, RegisterObjectBaseType,
                  {{"double opCall(double)const", asFUNCTION(Evaluate)}});
}

bool RegisterCurveType(asIScriptEngine* engine, const char* name) {
    return Extend(engine, name, CurveProxy, RegisterConstCurveType,
                  {{"Curve &opAssign(const ConstCurve & )", asFUNCTION(AssignCurve)}});
}

bool RegisterActionType(asIScriptEngine* engine, const char* name) {
    return Extend(engine, name, ActionProxy, RegisterObjectBaseType,
                  {{"void opCall()", asFUNCTION(Execute)}});
}

// Checks the engine itself because it uses it before Extend can. The funcdef belongs to the call
// with null, which happens once; later named classes find it in the namespace instead of declaring
// it again.
bool RegisterEventType(asIScriptEngine* engine, const char* name) {
    if (!engine) return false;
    if (!name) {
        const CScriptNamespace brisk(*engine);
        engine->RegisterFuncdef("void CallbackFunc()");
    }
    return Extend(engine, name, EventProxy, RegisterObjectBaseType,
                  {{"Event& opAddAssign(CallbackFunc@ cb)", asFUNCTION(AddCallback)},
                   {"Event& opSubAssign(CallbackFunc@ cb)", asFUNCTION(RemoveCallback)}});
}

// Passes the resolved name on, so even the plain Collection converts to Object. A named collection
// class converts to Object alone, not to Collection.
bool RegisterCollectionType(asIScriptEngine* engine, const char* name, const char* itemType) {
    const char* const type = name ? name : GetProxyTypeName(CollectionProxy);
    if (!RegisterObjectBaseType(engine, type)) return false;
    if (!itemType || !*itemType) return true;
    const std::string item(itemType);
    // Two forms, so that constant collections can be indexed as well. For an item type "Band" they
    // read "Band& opIndex(uint)" and "const Band& opIndex(uint)const". The item type must be
    // registered before this.
    Add(*engine, type, {(item + "& opIndex(uint)").c_str(), asFUNCTION(GetItem)});
    Add(*engine, type, {("const " + item + "& opIndex(uint)const").c_str(), asFUNCTION(GetItem)});
    return true;
}

bool RegisterType(asIScriptEngine* engine, EProxyKind kind, const char* name, const char* itemType) {
    // Must be decided before the table is used, since the collection's entry has no registerType.
    // For the other kinds itemType is ignored.
    if (kind == CollectionProxy) return RegisterCollectionType(engine, name, itemType);
    return GetKind(kind).registerType(engine, name);
}

} // namespace Brisk::AppEngineAngelScript
