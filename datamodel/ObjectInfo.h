#pragma once

#include "core/CharString.h"
#include "core/EventProvider.h"

#include <optional>
#include <string>

// Info objects describe data model objects: a name and a comment for all, and per kind what widgets, links,
// host adapters and skins need. Each is used on the thread that owns its object. The change event has no
// argument; listeners read again what they need. Text setters always notify, numeric ones only on a change.
namespace Brisk::DataModel {

class IConstObjectInfo {
public:
    virtual ~IConstObjectInfo() = default;
    // Null when the info has no such text and is one of a parameter, curve or surface; "" for all others.
    virtual const char* GetName() const = 0;
    virtual const char* GetComment() const = 0;
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
};

class IObjectInfo : public virtual IConstObjectInfo {
public:
    virtual void SetName(const char* name) = 0;
    virtual void SetComment(const char* comment) = 0;
};

// The base of the infos whose texts are never null.
class CObjectInfo : public virtual IObjectInfo {
public:
    explicit CObjectInfo(const char* name = nullptr, const char* comment = nullptr)
        : name_(name), comment_(comment) {}
    // A copy has no listeners.
    CObjectInfo(const CObjectInfo& other) : IObjectInfo(), name_(other.name_), comment_(other.comment_) {}

    const char* GetName() const override { return name_.GetString(); }
    const char* GetComment() const override { return comment_.GetString(); }
    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }
    void SetName(const char* name) override;
    void SetComment(const char* comment) override;

    // Copies name and comment and notifies once.
    virtual void Assign(const IConstObjectInfo& other);
    virtual CObjectInfo& operator=(const IObjectInfo& other);
    CObjectInfo& operator=(const CObjectInfo& other) {
        return *this = static_cast<const IObjectInfo&>(other);
    }

protected:
    // Notifies nothing, so that a derived class can copy more and notify once.
    void CopyTexts(const IConstObjectInfo& other);

    mutable Core::CEventProvider changeEvent_;

private:
    Core::CCharString name_;
    Core::CCharString comment_;
};

// A text that may be absent.
class CNullableText {
public:
    CNullableText(const char* text = nullptr) { Set(text); }
    // The text may be this object's own.
    void Set(const char* text) {
        std::optional<std::string> copy;
        if (text) copy = text;
        text_ = std::move(copy);
    }
    const char* Get() const { return text_ ? text_->c_str() : nullptr; }

private:
    std::optional<std::string> text_;
};

} // namespace Brisk::DataModel
