#pragma once

#include "core/Ownership.h"
#include "core/containers/Count.h"
#include "math/FunctionObject.h"
#include "math/FunctionsLibrary.h"

#include <vector>

// Function objects made of a list of others.
namespace Brisk::Math {

// An ordered list of functions. Slots may be empty; evaluation skips them. Items that are set while the
// ownership mode is 1 belong to the aggregate; a copy owns Clones of all items, and what was read is owned
// too.
template <class I>
class TNFunctionsAggregate : public virtual I, public virtual Containers::ICount {
public:
    explicit TNFunctionsAggregate(int32_t count = 0, int ownership = 0);
    TNFunctionsAggregate(const TNFunctionsAggregate& other);
    TNFunctionsAggregate& operator=(const TNFunctionsAggregate&) = delete;

    TNFunctionsAggregate* Clone() const override = 0;

    int32_t GetCount() const override { return static_cast<int32_t>(functions_.size()); }
    // Keeps the first items; new slots are empty.
    void SetCount(int32_t count) override;

    // Replaces the item of a slot; there must be such a slot, else nothing happens.
    void SetFunction(int32_t index, const I* function);
    // For the items that are set from now on.
    void SetOwnership(int ownership) { ownership_ = ownership; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    // When one item fails, the aggregate is empty then; of an incremental stream only that item stays as it
    // was. A stored empty slot keeps the item that is there.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

protected:
    using Items = std::vector<Core::TOwnershipWithClone<const I>>;
    const Items& GetItems() const { return functions_; }

private:
    Items functions_;
    int ownership_;
};

// Applies the functions one after the other, the first slot first. Without any it is the identity.
class CFunctionsComposition : public TFunctionObject<CFunctionsComposition, TNFunctionsAggregate<IFunction>> {
public:
    static constexpr const char* ClassId = "{C6B18AB7-10C4-46c3-975E-91255060ECA9}";

    explicit CFunctionsComposition(int32_t count = 0, int ownership = 0)
        : TNFunctionsAggregate(count, ownership) {}

    double Apply(double x) const {
        for (const auto& item : GetItems())
            if (item.Get()) x = item.Get()->Evaluate(x);
        return x;
    }
};

inline constexpr std::tuple FunctionsOperations{
    TStoredAs<&FunctionsLibrary::Difference>{"{F95377FF-6828-4a2d-8CB9-2A63C47EA65D}"},
    TStoredAs<&FunctionsLibrary::Product>{"{3D5E106B-C306-476c-8817-24E755168A5C}"},
    TStoredAs<&FunctionsLibrary::Division>{"{41B8F3B2-540C-4c85-B874-FFA435C71129}"},
    TStoredAs<&FunctionsLibrary::Sum>{"{B8280134-87FF-44ae-809E-1B645160B214}"}};

// Folds the values of the functions at x with one operation: f0(x) - f1(x) - f2(x). Empty slots are left out,
// but an empty first slot starts the fold with 0. Without slots it is 0.
template <double (*Operation)(double, double)>
class TFunctionsOperation
    : public TFunctionObject<TFunctionsOperation<Operation>, TNFunctionsAggregate<IFunction>> {
public:
    static constexpr const char* ClassId = std::get<TStoredAs<Operation>>(FunctionsOperations).classId;

    explicit TFunctionsOperation(int32_t count = 0, int ownership = 0)
        : TNFunctionsAggregate<IFunction>(count, ownership) {}

    double Apply(double x) const {
        const auto& items = this->GetItems();
        if (items.empty()) return 0;
        double value = items[0].Get() ? items[0].Get()->Evaluate(x) : 0;
        for (size_t i = 1; i < items.size(); ++i)
            if (items[i].Get()) value = Operation(value, items[i].Get()->Evaluate(x));
        return value;
    }
};

} // namespace Brisk::Math
