#pragma once

#include "math/Function.h"

namespace Brisk::Math {

// What all classes of function objects share: the class id, copying, and the one place that knows how many
// arguments the contract has. B is the contract or an abstract class over it, and what Clone returns. C is
// the class itself; it has a ClassId, copies as its Clone should, and gives its value in
//   template <class... Args> double Apply(Args... args) const;
template <class C, class B, class Evaluate = decltype(&B::Evaluate)>
class TFunctionObject;

template <class C, class B, class I, class... Args>
class TFunctionObject<C, B, double (I::*)(Args...) const> : public virtual B {
public:
    double Evaluate(Args... args) const override { return Self().Apply(args...); }
    B* Clone() const override { return new C(Self()); }
    const char* GetTypeId() const override { return C::ClassId; }

private:
    const C& Self() const { return static_cast<const C&>(*this); }
};

} // namespace Brisk::Math
