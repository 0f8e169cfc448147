/*
 * Holds a built formula together with pointers to the placeholders inside it, so that parameters
 * can change without parsing again. The builder first records each placeholder under its name and
 * then hands over the finished function that owns them; parameters may be set only after that.
 * Setting one looks up the name in the map of its kind and updates every placeholder listed there.
 * The maps own nothing, and their pointers are good only while function_ keeps those very objects.
 */
#pragma once

#include "core/containers/StdIterator.h"
#include "core/containers/StringMap.h"
#include "math/formula/FormulaFactory.h"
#include "math/formula/FormulaObjects.h"

#include <memory>
#include <utility>
#include <vector>

// The formula that a TParametrizedFunctionFormulaBuilder makes: the function, and where its parameters are.
template <class I>
class TParametrizedFunction : public virtual Brisk::Math::TIParametrizedFunction<I> {
public:
    using typename Brisk::Math::TIParametrizedFunction<I>::INames;
    using Constant = typename TFormulaObjects<I>::Constant;

    I* GetFunction() const override { return function_.get(); }
    // The function in which the parameters' placeholders are.
    virtual void SetFunction(std::unique_ptr<I> function) { function_ = std::move(function); }

    // Placeholders belong to the function that is being built.
    void AddPlaceholder(const char* name, Constant& value) { values_[name].push_back(&value); }
    // The placeholder's type picks the map, so gain and gain(x) in one formula are separate
    // parameters that share a name.
    void AddPlaceholder(const char* name, Brisk::Math::CFunctionProxy& proxy) {
        functions_[name].push_back(&proxy);
    }
    void AddPlaceholder(const char* name, Brisk::Math::CBinaryFunctionProxy& proxy) {
        binaryFunctions_[name].push_back(&proxy);
    }

    bool SetParameterValue(const char* name, double value) override {
        const auto found = values_.Find(name);
        if (found == values_.end()) return false;
        // In gain * x + gain the name has two placeholders, and both must get the value.
        for (Constant* const placeholder : found->second)
            placeholder->SetValue(value);
        return true;
    }
    bool SetParameterFunction(const char* name, const Brisk::Math::IFunction& function) override {
        return SetProxies(functions_, name, function);
    }
    bool SetParameterBinaryFunction(const char* name, const Brisk::Math::IBinaryFunction& function) override {
        return SetProxies(binaryFunctions_, name, function);
    }

    INames* GetValueParameters() const override { return MakeIterator(values_); }
    INames* GetFunctionParameters() const override { return MakeIterator(functions_); }
    INames* GetBinaryFunctionParameters() const override { return MakeIterator(binaryFunctions_); }

private:
    template <class Placeholder>
    using TPlaceholders = Brisk::Containers::TStringMap<std::vector<Placeholder*>>;

    struct CName {
        template <class Entry>
        const char* operator()(const Entry& entry) const {
            // The text is that of the map's own key, so nobody has to free it.
            return entry.first.GetString();
        }
    };

    template <class Map>
    static INames* MakeIterator(const Map& map) {
        return new Brisk::Containers::TStdConstValueIterator<const char*, Map, CName>(map);
    }

    // Each proxy owns its copy: a shared one could go with the first proxy while the others use it.
    template <class Proxy, class F>
    static bool SetProxies(TPlaceholders<Proxy>& proxies, const char* name, const F& function) {
        const auto found = proxies.Find(name);
        // A name that the formula uses only as a value is not in this map, so it ends here with
        // nothing changed.
        if (found == proxies.end()) return false;
        for (Proxy* const proxy : found->second)
            proxy->SetFunction(function.Clone(), 1);
        return true;
    }

    TPlaceholders<Constant> values_;
    TPlaceholders<Brisk::Math::CFunctionProxy> functions_;
    TPlaceholders<Brisk::Math::CBinaryFunctionProxy> binaryFunctions_;
    std::unique_ptr<I> function_;
};
