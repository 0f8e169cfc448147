#include "core/runtime/ObjectFactory.h"
#include "math/Combinators.h"
#include "math/Constant.h"
#include "math/FunctionsAggregate.h"
#include "math/FunctionsLibrary.h"

// Makes the function objects known to the object factory, so that stored ones come back by their class id.
// Instantiating these functions is enough; nobody calls them.
namespace Brisk::Math {

template <class I, class... C>
bool Register() {
    return (Runtime::TStaticFactory<C, I>::registered & ...);
}

template <auto... F>
bool RegisterLibrary(const std::tuple<TStoredAs<F>...>&) {
    return Register<IFunction, TFunction<F>...>();
}

template <auto... F>
bool RegisterBinaryLibrary(const std::tuple<TStoredAs<F>...>&) {
    return Register<IBinaryFunction, TBinaryFunction<F>...>();
}

template <auto... F>
bool RegisterOperations(const std::tuple<TStoredAs<F>...>&) {
    return Register<IFunction, TFunctionsOperation<F>...>();
}

template bool Register<IConstant, CConstant, CConstantComposition, CConstantsCombination>();
template bool
Register<IFunction, CConstantFunction, CFunctionProxy, CFunctionsCombination, CFunctionsComposition>();
template bool Register<IBinaryFunction, CConstantBinaryFunction, CBinaryFunctionComposition,
                       CBinaryFunctionProxy, CBinaryFunctionsCombination>();
template bool RegisterLibrary(decltype(LibraryFunctions)&);
template bool RegisterBinaryLibrary(decltype(LibraryBinaryFunctions)&);
template bool RegisterOperations(decltype(FunctionsOperations)&);

} // namespace Brisk::Math
