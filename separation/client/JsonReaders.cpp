#include "separation/client/JsonReaders.h"

#include <json/reader.h>
#include <json/value.h>

#include <clocale>
#include <exception>

namespace swk::tarn {
namespace {

const Json::Value kEmptyText("");

// What is absent reads as an empty text, and so does everything in a value that has no members.
const Json::Value& getMember(const Json::Value& value, const std::string& key) {
    const Json::Value* const member =
        value.type() == Json::objectValue ? value.find(key.data(), key.data() + key.size()) : nullptr;
    return member ? *member : kEmptyText;
}

const Json::Value* getElement(const Json::Value& value, unsigned int index) {
    return value.type() == Json::arrayValue && index < value.size() ? &value[index] : nullptr;
}

// The types are compared by hand: isInt and isDouble also say yes to numbers that merely convert.

bool read(const Json::Value& value, std::string* output) {
    if (value.type() != Json::stringValue) return false;
    *output = value.asString();
    return true;
}

bool read(const Json::Value& value, int* output) {
    if (value.type() != Json::intValue || !value.isInt()) return false;
    *output = value.asInt();
    return true;
}

bool read(const Json::Value& value, float* output) {
    if (value.type() != Json::realValue) return false;
    *output = value.asFloat();
    return true;
}

bool read(const Json::Value& value, bool* output) {
    if (value.type() != Json::booleanValue) return false;
    *output = value.asBool();
    return true;
}

// `reader` gets the value under the key and answers whether it will do.
template <class Reader>
CloudResult readKey(const std::string& json, const std::string& key, const Reader& reader) {
    const auto isRead = [&] {
        try {
            Json::Value root;
            return Json::Reader().parse(json, root) && reader(getMember(root, key));
        } catch (const std::exception&) {
            // Json throws for a text that is nested too deeply.
            return false;
        }
    };
    if (isRead()) return {json, CloudResult::Success, 200};
    return {json, CloudResult::UnexpectedAnswer, 400};
}

template <class T>
CloudResult readAttribute(const std::string& json, const std::string& key, T* value) {
    return readKey(json, key, [&](const Json::Value& found) { return read(found, value); });
}

template <class T>
CloudResult readSubAttribute(const std::string& json, const std::string& key, const std::string& subKey,
                             T* value) {
    return readKey(json, key, [&](const Json::Value& found) {
        if (found.isNull()) return false;
        read(getMember(found, subKey), value);
        return true;
    });
}

} // namespace

CloudResult getAttribute(const std::string& json, const std::string& key, std::string* value) {
    return readAttribute(json, key, value);
}

CloudResult getAttribute(const std::string& json, const std::string& key, int* value) {
    return readAttribute(json, key, value);
}

CloudResult getAttribute(const std::string& json, const std::string& key, float* value) {
    // The host may have set one in which numbers have a decimal comma.
    std::setlocale(LC_NUMERIC, "C");
    return readAttribute(json, key, value);
}

CloudResult getAttribute(const std::string& json, const std::string& key, bool* value) {
    return readAttribute(json, key, value);
}

CloudResult getAttributeSize(const std::string& json, const std::string& key, int* size) {
    return readKey(json, key, [&](const Json::Value& found) {
        if (found.isNull()) return false;
        *size = static_cast<int>(found.size());
        return true;
    });
}

CloudResult getSubAttribute(const std::string& json, const std::string& key, const std::string& subKey,
                            int* value) {
    return readSubAttribute(json, key, subKey, value);
}

CloudResult getSubAttribute(const std::string& json, const std::string& key, const std::string& subKey,
                            std::string* value) {
    return readSubAttribute(json, key, subKey, value);
}

CloudResult getSubAttribute(const std::string& json, const std::string& key, unsigned int index,
                            const std::string& subKey, std::string* value) {
    return readKey(json, key, [&](const Json::Value& found) {
        if (const Json::Value* const element = getElement(found, index)) {
            read(getMember(*element, subKey), value);
        }
        return !found.isNull();
    });
}

CloudResult getSubSubAttribute(const std::string& json, const std::string& key, unsigned int index,
                               const std::string& subKey, const std::string& subSubKey, std::string* value) {
    return readKey(json, key, [&](const Json::Value& found) {
        const Json::Value* const element = getElement(found, index);
        if (!element) return false;
        const Json::Value& object = getMember(*element, subKey);
        return object.type() == Json::objectValue && !object.empty() &&
               read(getMember(object, subSubKey), value);
    });
}

} // namespace swk::tarn
