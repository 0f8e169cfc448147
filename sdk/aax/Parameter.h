/*
 * Holds parameters whose real values of type T the host sees as numbers from 0 to 1. Update takes
 * the host's number through the taper, stores the constrained result and, on a change, has
 * ReportValue raise the change counter and tell the automation delegate. The plug-in's own side
 * calls RequestValue, which goes by the host when there is a delegate and straight to Update when
 * not. Texts pass through the display delegate and the taper. The value and the delegate pointer
 * are atomic, as several threads may use them.
 */
#pragma once

#include "sdk/aax/Guard.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

// Between the values of a parameter and the host's, which go from 0 to 1. Any thread.
template <class T>
class AAX_ITaperDelegate {
public:
    virtual ~AAX_ITaperDelegate() = default;
    // The nearest value that the parameter can have.
    virtual T ConstrainRealValue(T value) const = 0;
    virtual T NormalizedToReal(double normalized) const = 0;
    virtual double RealToNormalized(T value) const = 0;
};

template <class T>
class AAX_IDisplayDelegate {
public:
    virtual ~AAX_IDisplayDelegate() = default;
    // Of at most so many characters.
    virtual std::string ValueToString(T value, int32_t length) const = 0;
    // False when the text says nothing.
    virtual bool StringToValue(const char* text, T& value) const = 0;
};

struct AAX_CParameterInfo {
    std::string identifier;
    // Of decreasing length.
    std::vector<std::string> names;
    AAX_EParameterType type = AAX_Continuous;
    int32_t steps = 0;
};

// A parameter as the effect parameters keep them.
class AAX_CParameterBase : public AAX_IParameter {
public:
    explicit AAX_CParameterBase(AAX_CParameterInfo info) : info_(std::move(info)) {}
    AAX_CParameterBase(const AAX_CParameterBase&) = delete;
    AAX_CParameterBase& operator=(const AAX_CParameterBase&) = delete;
    virtual ~AAX_CParameterBase() = default;

    const char* GetIdentifier() const override { return info_.identifier.c_str(); }
    // Takes the first name that fits, which is the longest one as they stand in decreasing length.
    // With "Frequency" and "Freq", a length of 6 gives "Freq", and so does 2, as the last name is
    // the fallback. There must be at least one name, since back() of an empty vector is undefined.
    const char* GetName(int32_t length) const override {
        const auto fits = [=](const std::string& name) {
            return static_cast<int64_t>(name.size()) <= length;
        };
        const auto name = std::find_if(info_.names.begin(), info_.names.end(), fits);
        return (name == info_.names.end() ? info_.names.back() : *name).c_str();
    }
    AAX_EParameterType GetType() const override { return info_.type; }
    int32_t GetNumberOfSteps() const override { return info_.steps; }

    // Null while there is no host to automate it.
    void SetAutomationDelegate(AAX_IAutomationDelegate* automation) { automation_ = automation; }

    // Counts changes; null for a parameter that is not saved.
    void SetChangeCounter(std::atomic<int32_t>* changes) { changes_ = changes; }

    // What the plug-in's side does with the parameter.
    void Touch() {
        // The pointer is read once into a local, so that the one tested is the one called even if
        // SetAutomationDelegate sets null meanwhile.
        if (AAX_IAutomationDelegate* const host = automation_) host->TouchParameter(GetIdentifier());
    }
    void EndTouch() {
        if (AAX_IAutomationDelegate* const host = automation_) host->ReleaseParameter(GetIdentifier());
    }
    // The value comes back by Update.
    void RequestValue(double normalized) {
        if (AAX_IAutomationDelegate* const host = automation_)
            host->RequestValue(GetIdentifier(), normalized);
        else
            Update(normalized);
    }

protected:
    // After a change.
    void ReportValue() {
        if (changes_) ++*changes_;
        if (AAX_IAutomationDelegate* const host = automation_) host->ReportValue(GetIdentifier(), GetValue());
    }

private:
    const AAX_CParameterInfo info_;
    std::atomic<AAX_IAutomationDelegate*> automation_{nullptr};
    std::atomic<int32_t>* changes_ = nullptr;
};

template <class T>
class AAX_CParameter : public AAX_CParameterBase {
public:
    using Taper = std::unique_ptr<const AAX_ITaperDelegate<T>>;
    using Display = std::unique_ptr<const AAX_IDisplayDelegate<T>>;

    AAX_CParameter(AAX_CParameterInfo info, T defaultValue, Taper taper, Display display)
        : AAX_CParameterBase(std::move(info)),
          default_(defaultValue),
          taper_(std::move(taper)),
          display_(std::move(display)),
          value_(defaultValue) {}

    double GetDefaultValue() const override { return taper_->RealToNormalized(default_); }
    double GetValue() const override { return taper_->RealToNormalized(value_); }
    AAX_Result GetValueText(double normalized, char* text, int32_t size) const override {
        return AAX_Guard([&] {
            if (!text || size < 1) return AAX_Failed;
            // One byte is kept for the closing NUL: a size of 8 asks for 7 characters. The min
            // below cuts a text that came out longer all the same.
            const std::string shown = display_->ValueToString(taper_->NormalizedToReal(normalized), size - 1);
            const size_t length = std::min(shown.size(), static_cast<size_t>(size) - 1);
            std::memcpy(text, shown.data(), length);
            text[length] = 0;
            return AAX_Ok;
        });
    }
    AAX_Result GetTextValue(const char* text, double& normalized) const override {
        return AAX_Guard([&] {
            T value{};
            // On failure normalized stays as it was.
            if (!text || !display_->StringToValue(text, value)) return AAX_Failed;
            normalized = taper_->RealToNormalized(value);
            return AAX_Ok;
        });
    }
    AAX_Result Update(double normalized) override {
        if (Store(normalized)) ReportValue();
        return AAX_Ok;
    }

    const AAX_ITaperDelegate<T>& GetTaper() const { return *taper_; }

protected:
    // True when it changed, and the first time.
    bool Store(double normalized) {
        // The constrained value is what gets stored, so GetValue may give the host another number
        // than it sent.
        const T value = taper_->ConstrainRealValue(taper_->NormalizedToReal(normalized));
        // True for one caller only, even if two threads store at once. The first update thus
        // counts as a change even when it brings the default value.
        const bool isFirst = !isUpdated_.exchange(true);
        // The exchange stands first, as behind a true isFirst the || would skip it and the value
        // would be lost.
        return value_.exchange(value) != value || isFirst;
    }

private:
    const T default_;
    const Taper taper_;
    const Display display_;
    std::atomic<T> value_;
    std::atomic<bool> isUpdated_{false};
};
