#pragma once

#include "separation/client/CloudResult.h"

#include <string>

namespace swk::tarn {

// Each reader takes one value out of an answer of the service: a JSON object, whose text becomes the result's
// message. They succeed with status 200, or fail as UnexpectedAnswer with status 400 and leave the output as
// it was. Any thread.

// An absent key reads as the empty text.
CloudResult getAttribute(const std::string& json, const std::string& key, std::string* value);
// An integer literal that fits; 42.0 is none.
CloudResult getAttribute(const std::string& json, const std::string& key, int* value);
// A number written with a fraction or an exponent; 42 is none. Leaves the process in the numeric locale "C".
CloudResult getAttribute(const std::string& json, const std::string& key, float* value);
CloudResult getAttribute(const std::string& json, const std::string& key, bool* value);

// The number of elements or members; 0 for an absent key or any other value but null.
CloudResult getAttributeSize(const std::string& json, const std::string& key, int* size);

// Values further down. These fail only when the text is no JSON or the key's value is null; with nothing of
// the right type at the end of the way they succeed and leave the output as it was. An absent text reads as
// the empty text, except in an element that does not exist.
CloudResult getSubAttribute(const std::string& json, const std::string& key, const std::string& subKey,
                            int* value);
CloudResult getSubAttribute(const std::string& json, const std::string& key, const std::string& subKey,
                            std::string* value);
CloudResult getSubAttribute(const std::string& json, const std::string& key, unsigned int index,
                            const std::string& subKey, std::string* value);
// Fails also when an element or object on the way is missing, and for anything but a text at its end.
CloudResult getSubSubAttribute(const std::string& json, const std::string& key, unsigned int index,
                               const std::string& subKey, const std::string& subSubKey, std::string* value);

} // namespace swk::tarn
