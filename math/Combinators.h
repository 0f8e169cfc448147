#pragma once

#include "math/FunctionObject.h"
#include "math/Operand.h"

// Function objects made of others, for each contract.
namespace Brisk::Math {

// A function of one argument over the value of another function object: function(inner(...)).
template <class C, class I>
class TComposition : public TFunctionObject<C, I> {
public:
    TComposition() = default;
    // One mode serves both operands: 1 gives both away, any other value obliges the caller to keep
    // both alive.
    TComposition(const IFunction* function, const I* inner, int ownership)
        : function_(function, ownership), inner_(inner, ownership) {}

    template <class... Args>
    double Apply(Args... args) const {
        // Operands are used without a check, so TOperand has to supply a function even after
        // default construction. If inner adds 1 and function doubles, 3 gives 8.
        return function_->Evaluate(inner_->Evaluate(args...));
    }

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        // All elements of a braced list are evaluated before the call, so the second operand is
        // written even if the first fails.
        return AllTrue({function_.Serialize(stream, "function"), inner_.Serialize(stream, C::InnerName)});
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        // The reading must stand left of the or; the other way round, a difference would succeed
        // without being read.
        return AllTrue(
                   {function_.DeSerialize(stream, "function"), inner_.DeSerialize(stream, C::InnerName)}) ||
               stream.IsIncremental();
    }

private:
    TOperand<IFunction> function_;
    TOperand<I> inner_;
};

// Takes no argument: a constant 4 under a square root gives 2.
class CConstantComposition : public TComposition<CConstantComposition, IConstant> {
public:
    // Stored data names the class by this id, so another id would leave existing data without its
    // class.
    static constexpr const char* ClassId = "{83F37E7C-0ABF-4083-9F35-DD6310CC0951}";
    // The key of the inner operand in stored data, which differs between the two compositions.
    static constexpr const char* InnerName = "constFunction";
    using TComposition::TComposition;
};

// Shapes the value of a surface: a sum at 2 and 3 gives 5, which a doubling function turns into
// 10.
class CBinaryFunctionComposition : public TComposition<CBinaryFunctionComposition, IBinaryFunction> {
public:
    static constexpr const char* ClassId = "{D9BEEC6F-C530-46c7-A19C-FF009E5E2C26}";
    static constexpr const char* InnerName = "binaryFunction";
    using TComposition::TComposition;
};

// Two function objects over the same arguments, joined by a binary function: combine(func1(...), func2(...)).
template <class C, class I>
class TNFunctionsCombination : public TFunctionObject<C, I> {
public:
    TNFunctionsCombination() = default;
    // With ownership 1 all three operands are given away, so the same object must not be passed
    // twice.
    TNFunctionsCombination(const I* func1, const I* func2, const IBinaryFunction* combineFunction,
                           int ownership)
        : func1_(func1, ownership), func2_(func2, ownership), combineFunction_(combineFunction, ownership) {}

    template <class... Args>
    double Apply(Args... args) const {
        const double a = func1_->Evaluate(args...);
        const double b = func2_->Evaluate(args...);
        // The order counts when the combining function is not symmetric: for a difference, 5 and 3
        // give 2, not -2.
        return combineFunction_->Evaluate(a, b);
    }

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return AllTrue({func1_.Serialize(stream, "func1"), func2_.Serialize(stream, "func2"),
                        combineFunction_.Serialize(stream, "combineFunction")});
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        return AllTrue({func1_.DeSerialize(stream, "func1"), func2_.DeSerialize(stream, "func2"),
                        combineFunction_.DeSerialize(stream, "combineFunction")}) ||
               stream.IsIncremental();
    }

private:
    TOperand<I> func1_;
    TOperand<I> func2_;
    TOperand<IBinaryFunction> combineFunction_;
};

class CConstantsCombination : public TNFunctionsCombination<CConstantsCombination, IConstant> {
public:
    static constexpr const char* ClassId = "{5145420A-1DCF-449e-8AC4-0006CF96D0F2}";
    using TNFunctionsCombination::TNFunctionsCombination;
};

// Both curves get the same x: a square and the identity joined by a sum give 12 at 3.
class CFunctionsCombination : public TNFunctionsCombination<CFunctionsCombination, IFunction> {
public:
    static constexpr const char* ClassId = "{FA439331-DF20-4e00-8922-1FEEE83F9B39}";
    using TNFunctionsCombination::TNFunctionsCombination;
};

// Here all three operands have the same type, so the compiler does not notice when the combining
// function is passed in the wrong place.
class CBinaryFunctionsCombination
    : public TNFunctionsCombination<CBinaryFunctionsCombination, IBinaryFunction> {
public:
    static constexpr const char* ClassId = "{A8FBFEF4-0FFE-41a6-83AC-D8B94B84AABF}";
    using TNFunctionsCombination::TNFunctionsCombination;
};

// Stands for a function that its owner sets later and may replace. Without one it is the identity, or the
// average.
template <class C, class I>
class TFunctionProxy : public TFunctionObject<C, I> {
public:
    TFunctionProxy() = default;
    TFunctionProxy(const I* function, int ownership) : value_(function, ownership) {}

    // Needs exclusive access, so no other thread may be in Evaluate meanwhile.
    void SetFunction(const I* function, int ownership) { value_.Set(function, ownership); }
    // Do not keep the reference beyond the next SetFunction or DeSerialize, which may replace the
    // function.
    const I& GetFunction() const { return *value_; }

    template <class... Args>
    double Apply(Args... args) const {
        return value_->Evaluate(args...);
    }

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return value_.Serialize(stream, "value");
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        return value_.DeSerialize(stream, "value") || stream.IsIncremental();
    }

private:
    TOperand<I> value_;
};

class CFunctionProxy : public TFunctionProxy<CFunctionProxy, IFunction> {
public:
    static constexpr const char* ClassId = "{709DCE8B-8C2B-44c4-AF00-EF02D7F53121}";
    using TFunctionProxy::TFunctionProxy;
};

// While no function is set, 2 and 4 give 3.
class CBinaryFunctionProxy : public TFunctionProxy<CBinaryFunctionProxy, IBinaryFunction> {
public:
    static constexpr const char* ClassId = "{3F409A8F-20F5-4531-80DA-99441215C125}";
    using TFunctionProxy::TFunctionProxy;
};

} // namespace Brisk::Math
