#pragma once

#include "core/CharString.h"
#include "core/serialization/SharedData.h"
#include "core/serialization/XmlElement.h"

#include <cstddef>
#include <memory>

namespace Brisk::Serialization {

// How a value lies in the XML element that a data object is bound to.
//
//   mode 0: <R on="1"><child x="7"/></R>
//   mode 1: <R><on>1</on><child><x>7</x></child></R>
//   mode 2: <R><BOOL name="on">1</BOOL><OBJECT name="child"><INTEGER name="x">7</INTEGER></OBJECT></R>
//
// Binary blocks are Base64 text. In modes 0 and 1 a value's name must be a valid XML name: any other write
// fails, for the document would not load again. So does an object nested deeper than the parser goes.
class CXmlBaseDataObject : public virtual IReadWriteDataStream, public virtual ISharedDataWriter {
public:
    // The element belongs to its document and must outlive this object. Without one every operation fails.
    // While this object is in use nobody else changes the element.
    CXmlBaseDataObject(CXmlElement* element, int mode) : CXmlBaseDataObject(element, mode, 1) {}
    ~CXmlBaseDataObject() override;
    CXmlBaseDataObject(const CXmlBaseDataObject&) = delete;
    CXmlBaseDataObject& operator=(const CXmlBaseDataObject&) = delete;

    bool IsIncremental() const override { return false; }
    // A value whose text is no number reads as true and leaves the variable alone.
    bool ReadBool(const char* name, bool& value) const override;
    bool ReadInt(const char* name, int32_t& value) const override;
    bool ReadInt64(const char* name, int64_t& value) const override;
    bool ReadFloat(const char* name, float& value) const override;
    bool ReadDouble(const char* name, double& value) const override;
    bool ReadString(const char* name, char*& text) const override;
    // A value that is no Base64 text reads as true with null data.
    bool ReadData(const char* name, char*& data, uint32_t& size) const override;
    bool ReadData(const char* name, char*& data, uint64_t& size) const override;
    bool ReadObject(const char* name, IDeSerialize& object) const override;
    // False with the needed size when the buffer is too small.
    bool ReadData(const char* name, void* buffer, uint64_t& size) const override;

    virtual bool HasValue(const char* name) const;

    // A value that is written again moves to the end.
    bool WriteBool(const char* name, const bool& value) override;
    bool WriteInt(const char* name, const int32_t& value) override;
    bool WriteInt64(const char* name, const int64_t& value) override;
    bool WriteFloat(const char* name, const float& value) override;
    bool WriteDouble(const char* name, const double& value) override;
    bool WriteString(const char* name, const char* text) override;
    bool WriteData(const char* name, const void* data, uint64_t size) override;
    bool WriteSharedData(const char* name, std::shared_ptr<const void> data, uint64_t size) override;
    // What the object wrote stays even when it reports a failure.
    bool WriteObject(const char* name, const ISerialize& object) override;

    // True also when there was nothing to remove.
    virtual bool Remove(const char* name);
    virtual void Clear();

protected:
    void Bind(CXmlElement* element);
    const CXmlElement* GetElement() const { return element_; }

private:
    struct Lookup;

    CXmlBaseDataObject(CXmlElement* element, int mode, size_t depth);

    CXmlElement* FindChild(const char* name) const;
    // None when the value is missing or has no text.
    std::optional<std::string_view> FindText(const char* name) const;
    CXmlElement* AppendChild(const char* name, const char* kind);
    bool CanWrite(const char* name) const;
    bool WriteText(const char* name, const char* kind, const char* text);
    bool WriteAttribute(const char* name, CXmlValue value);
    template <class T>
    bool ReadNumber(const char* name, T& value) const;
    template <class Size>
    bool ReadNewData(const char* name, char*& data, Size& size) const;
    template <class T>
    bool WriteNumber(const char* name, const char* kind, T value);

    CXmlElement* element_;
    int mode_;
    size_t depth_;
    std::unique_ptr<Lookup> lookup_;
};

class CXmlDocHolder {
protected:
    // What the document was read from, unless it lies elsewhere.
    std::string text_;
    // The root is its first child.
    CXmlElement document_;
};

// A data object with its own XML document, bound to the document's root: the form of plug-in states, presets
// and settings. After a failed load it is unbound until a load succeeds, and has nothing to save.
class CXmlDataObject : private CXmlDocHolder, public CXmlBaseDataObject {
public:
    CXmlDataObject(const char* rootName, int mode);

    bool LoadFile(const char* path);
    // Replaces the file whole; when that fails the old one stays as it was.
    bool SaveFile(const char* path) const;
    // Without a length, the text up to its closing NUL.
    bool LoadFromText(const char* text, size_t length = static_cast<size_t>(-1));
    // Without a copy: the text must stay as it is until the next load, or the end of this object.
    bool LoadInPlace(std::string_view text);
    // A new text that the caller frees with delete[].
    bool SaveToText(char*& text) const;
    // Into the memory that the string has, if that is enough.
    bool SaveToText(Core::CCharString& text) const;

private:
    bool Parse(std::string text);
    size_t GetTextLength() const;
    // Into a buffer of that length and the closing NUL.
    void PrintText(char* text) const;
};

} // namespace Brisk::Serialization
