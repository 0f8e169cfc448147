#pragma once

#include "core/serialization/DataStream.h"
#include "core/system/Clipboard.h"

namespace Brisk::Serialization {

// Copies objects to the clipboard and pastes them, also between plug-ins. The format name says what is there:
// a kind chosen by the caller and a data type, which is a class id or another name. Both may be null: then
// any matches.
class IObjectClipboard {
public:
    virtual ~IObjectClipboard() = default;
    virtual void Clear() = 0;
    // Adds the object to what the clipboard holds. Without a data type the first form takes the object's
    // class id.
    virtual bool Copy(const ITypeSerializable& object, const char* dataType, const char* kind) = 0;
    virtual bool Copy(const ISerialize& object, const char* dataType, const char* kind) = 0;
    // A stored class that can be created as the data type, an interface id, matches it as well.
    virtual bool CanPaste(const char* dataType, const char* kind) const = 0;
    // True when there is an object that can be created as the interface.
    virtual bool CanPasteAs(const char* interfaceId, const char* kind) const = 0;
    // Reads the first match into the object.
    virtual bool Paste(IDeSerialize& object, const char* dataType, const char* kind) const = 0;
    // A new, empty object of the copied class, as a pointer to the interface, which the caller owns and fills
    // with Paste; or null.
    virtual void* CreatePastedObject(const char* interfaceId, const char* kind) const = 0;
};

// Over a system clipboard, which it does not own. GUI thread.
class CObjectClipboard : public virtual IObjectClipboard {
public:
    explicit CObjectClipboard(System::IClipboard* clipboard) : clipboard_(clipboard) {}

    void Clear() override;
    bool Copy(const ITypeSerializable& object, const char* dataType, const char* kind) override;
    bool Copy(const ISerialize& object, const char* dataType, const char* kind) override;
    // Clears the clipboard first, unless the object cannot be copied.
    bool Replace(const ISerialize& object, const char* dataType, const char* kind);
    bool CanPaste(const char* dataType, const char* kind) const override;
    bool CanPasteAs(const char* interfaceId, const char* kind) const override;
    bool Paste(IDeSerialize& object, const char* dataType, const char* kind) const override;
    void* CreatePastedObject(const char* interfaceId, const char* kind) const override;

private:
    bool Store(const ISerialize& object, const char* classId, const char* dataType, const char* kind,
               bool isAlone = false);

    System::IClipboard* clipboard_;
};

} // namespace Brisk::Serialization
