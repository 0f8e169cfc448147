#pragma once

#include "core/EventProvider.h"
#include "core/runtime/DynamicObject.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/Collection.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace AngelScript {
class asIScriptEngine;
class asIScriptFunction;
} // namespace AngelScript

// What scripts hold instead of the objects of a skin's model. A proxy knows one object until it is cut, which
// it is before the object dies. Every use after that ends the script with "Dead object access", until another
// object comes under the same name.
//
// Proxies lie side by side in the block of a pool, just as the classes that scripts see are laid out. They
// have no reference count of their own: a script that keeps one keeps the pool.
//
// On the thread of the model.
namespace Brisk::AppEngineAngelScript {

// A type of the script namespace "Brisk", by the interface that makes an object one.
enum EProxyKind {
    ObjectProxy = 0,
    ParamProxy = 1,
    ConstParamProxy = 2,
    StringProxy = 3,
    ConstStringProxy = 4,
    CurveProxy = 5,
    ConstCurveProxy = 6,
    ActionProxy = 9,
    CollectionProxy = 10,
    EventProxy = 11,
};

class CASProxyBase;

// Starts with the one reference of its creator.
class CASProxyPool {
public:
    explicit CASProxyPool(size_t size) : block_(size > 0 ? new char[size] : nullptr) {}
    CASProxyPool(const CASProxyPool&) = delete;
    CASProxyPool& operator=(const CASProxyPool&) = delete;

    void AddRef() { ++count_; }
    void Release() {
        if (--count_ == 0) delete this;
    }

    void CutAll();
    // Null when there is no block.
    void* GetBlock(size_t offset = 0) const { return block_ ? block_.get() + offset : nullptr; }
    bool IsEmpty() const { return proxies_.empty(); }
    void AddProxy(CASProxyBase* proxy) { proxies_.push_back(proxy); }
    // Another one may then be made in its place.
    void DestroyProxy(CASProxyBase* proxy);

private:
    ~CASProxyPool();

    std::vector<CASProxyBase*> proxies_;
    int32_t count_ = 1;
    std::unique_ptr<char[]> block_;
};

// Stands for objects that scripts can do nothing with, and for names such as "dsp" that only have others
// below them.
class CASProxyBase {
public:
    CASProxyBase(EProxyKind kind, CASProxyPool& pool) : kind_(kind), pool_(pool) { pool.AddProxy(this); }
    CASProxyBase(const CASProxyBase&) = delete;
    CASProxyBase& operator=(const CASProxyBase&) = delete;

    virtual void Cut() {}
    // The memory is the pool's.
    virtual ~CASProxyBase() = default;

    EProxyKind GetKind() const { return kind_; }
    CASProxyPool& GetPool() const { return pool_; }

private:
    EProxyKind kind_;
    CASProxyPool& pool_;
};

// Ends the script that runs on this thread, once the function that it called returns.
void RaiseDeadObjectAccess();

// An object that may be gone: null, and the end of the script, when it is.
template <class I>
I* GetAlive(I* object) {
    if (!object) RaiseDeadObjectAccess();
    return object;
}

// Const is the read-only interface of a kind of value. All proxies are made with null when there is no
// object.
template <class Const>
class TASConstCaptureProxy : public CASProxyBase {
public:
    TASConstCaptureProxy(EProxyKind kind, CASProxyPool& pool, const Const* object)
        : CASProxyBase(kind, pool), object_(object) {}
    void Cut() override { object_ = nullptr; }

    const Const* Get() const { return GetAlive(object_); }

private:
    const Const* object_;
};

template <class I, class Const>
class TASCaptureProxy : public TASConstCaptureProxy<Const> {
public:
    TASCaptureProxy(EProxyKind kind, CASProxyPool& pool, I* object)
        : TASConstCaptureProxy<Const>(kind, pool, object), editable_(object) {}
    void Cut() override {
        TASConstCaptureProxy<Const>::Cut();
        editable_ = nullptr;
    }

    I* GetEditable() const { return GetAlive(editable_); }

private:
    I* editable_;
};

using CASConstCaptureParamProxy = TASConstCaptureProxy<DataModel::Objects::IConstCaptureParam>;
using CASConstCaptureStringProxy = TASConstCaptureProxy<DataModel::Objects::IConstCaptureString>;
using CASConstCaptureCurveProxy = TASConstCaptureProxy<DataModel::Objects::IConstCaptureCurve>;
using CASCaptureParamProxy =
    TASCaptureProxy<DataModel::Objects::ICaptureParam, DataModel::Objects::IConstCaptureParam>;
using CASCaptureStringProxy =
    TASCaptureProxy<DataModel::Objects::ICaptureString, DataModel::Objects::IConstCaptureString>;
using CASCaptureCurveProxy =
    TASCaptureProxy<DataModel::Objects::ICaptureCurve, DataModel::Objects::IConstCaptureCurve>;

class CASConstActionProxy : public CASProxyBase {
public:
    CASConstActionProxy(EProxyKind kind, CASProxyPool& pool, DataModel::Objects::IConstAction* action)
        : CASProxyBase(kind, pool), action_(action) {}
    void Cut() override { action_ = nullptr; }

    DataModel::Objects::IConstAction* Get() const { return GetAlive(action_); }

private:
    DataModel::Objects::IConstAction* action_;
};

// Runs functions of scripts when the event is notified, in the order in which they were added. What they do
// to the list, or to the skin, does no harm.
class CASEventProviderProxy : public CASProxyBase {
public:
    CASEventProviderProxy(EProxyKind kind, CASProxyPool& pool, Core::IEventProvider* event)
        : CASProxyBase(kind, pool), event_(event) {}
    ~CASEventProviderProxy() override { CASEventProviderProxy::Cut(); }
    void Cut() override;

    // May be null. Both take over the reference that comes with the function.
    void AddCallback(AngelScript::asIScriptFunction* callback);
    // The latest that has the same declaration, or calls the same method of any object.
    void RemoveCallback(AngelScript::asIScriptFunction* callback);

private:
    struct CRelease {
        void operator()(AngelScript::asIScriptFunction* callback) const;
    };
    using CCallback = std::unique_ptr<AngelScript::asIScriptFunction, CRelease>;

    void Notify();

    Core::IEventProvider* event_;
    std::vector<CCallback> callbacks_;
    Core::TCommand<CASEventProviderProxy> listener_{this, &CASEventProviderProxy::Notify};
};

// Makes the proxies for the items of one collection.
class IASItems {
public:
    virtual ~IASItems() = default;
    // A new pool with the proxies of an item.
    virtual CASProxyPool* CreateItem(int32_t index) = 0;
    // Takes back the reference to a pool whose proxies are cut. Scripts may be using them this moment.
    virtual void ReleaseItem(CASProxyPool* pool) = 0;
};

// Has one pool for each item of the collection. Items come and go with those of the collection.
class CASCollectionProxy : public CASProxyBase {
public:
    CASCollectionProxy(CASProxyPool& pool, DataModel::IConstCollection* collection,
                       std::unique_ptr<IASItems> items);
    ~CASCollectionProxy() override { CASCollectionProxy::Cut(); }
    void Cut() override;

    int32_t GetItemCount() const { return static_cast<int32_t>(pools_.size()); }
    // Null beyond the items.
    CASProxyPool* GetItemPool(uint32_t index) const {
        return index < pools_.size() ? pools_[index] : nullptr;
    }
    void Resize(int32_t count);

private:
    void OnCountWillChange(int32_t count);
    void OnCountChanged() { Resize(nextCount_); }

    DataModel::IConstCollection* collection_;
    std::unique_ptr<IASItems> items_;
    std::vector<CASProxyPool*> pools_;
    int32_t nextCount_ = 0;
    Core::TArgCommand<CASCollectionProxy, int32_t> willChangeListener_{
        this, &CASCollectionProxy::OnCountWillChange};
    Core::TCommand<CASCollectionProxy> changedListener_{this, &CASCollectionProxy::OnCountChanged};
};

// By the first interface that the object has, in the order of the kinds. It may be null.
EProxyKind GetProxyKind(const Runtime::IDynamicObject* object);
const char* GetProxyTypeName(EProxyKind kind);
size_t GetProxySize(EProxyKind kind);
// Makes a proxy in that place of the pool's block: of any kind but a collection. A proxy without an object,
// or with one of another kind, is cut from the start.
void ConstructProxy(EProxyKind kind, void* place, CASProxyPool& pool, Runtime::IDynamicObject* object);

// Until it is gone the engine looks for types, and puts new ones, in the namespace "Brisk".
class CScriptNamespace {
public:
    explicit CScriptNamespace(AngelScript::asIScriptEngine& engine);
    CScriptNamespace(const CScriptNamespace&) = delete;
    CScriptNamespace& operator=(const CScriptNamespace&) = delete;
    ~CScriptNamespace();

private:
    AngelScript::asIScriptEngine& engine_;
    std::string previous_;
};

// Declare a script type in the namespace "Brisk": the kind's own with null, else a class of that name which
// is also an object of the kind. The kind's own type comes first. False without an engine.
bool RegisterObjectBaseType(AngelScript::asIScriptEngine* engine, const char* name);
bool RegisterConstParamType(AngelScript::asIScriptEngine* engine, const char* name);
bool RegisterParamType(AngelScript::asIScriptEngine* engine, const char* name);
bool RegisterConstStringType(AngelScript::asIScriptEngine* engine, const char* name);
bool RegisterStringType(AngelScript::asIScriptEngine* engine, const char* name);
bool RegisterConstCurveType(AngelScript::asIScriptEngine* engine, const char* name);
bool RegisterCurveType(AngelScript::asIScriptEngine* engine, const char* name);
bool RegisterActionType(AngelScript::asIScriptEngine* engine, const char* name);
bool RegisterEventType(AngelScript::asIScriptEngine* engine, const char* name);
// Without a type the items are out of reach.
bool RegisterCollectionType(AngelScript::asIScriptEngine* engine, const char* name, const char* itemType);
// The one of the above that goes with the kind.
bool RegisterType(AngelScript::asIScriptEngine* engine, EProxyKind kind, const char* name,
                  const char* itemType);

} // namespace Brisk::AppEngineAngelScript
