#include "separation/client/Configuration.h"

#include "separation/client/JsonReaders.h"

#include <json/writer.h>

#include <iostream>
#include <locale>
#include <sstream>

namespace swk::tarn {
namespace {

constexpr float kMinimumFrequency = 100.0f;
constexpr float kMaximumFrequency = 1100.0f;

// Writes a JSON object member by member. Numbers have six significant digits and a decimal point.
class ObjectWriter {
public:
    ObjectWriter() { text_.imbue(std::locale::classic()); }

    template <class T>
    void add(const char* name, const T& value) {
        text_ << separator_ << '"' << name << "\": " << value;
        separator_ = ", ";
    }
    void addText(const char* name, const std::string& json) {
        if (!json.empty()) add(name, json);
    }
    std::string finish() const { return text_.str() + "}"; }

private:
    std::ostringstream text_;
    const char* separator_ = "{";
};

float valueOr(float value, float fallback) { return value == Configuration::Unset ? fallback : value; }

std::string quote(const std::string& text) {
    return text.empty() ? text : Json::valueToQuotedString(text.c_str());
}

// In the order in which the service has always received them.
std::string toJson(const Configuration& configuration) {
    ObjectWriter object;
    if (configuration.highQuality) object.add("high_quality", "true");
    object.addText("voice_activity", configuration.voiceActivity);
    object.addText("consonants_activity", configuration.consonantsActivity);
    object.addText("pitch_annotation", configuration.pitchAnnotation);
    object.addText("rectangle_annotation", configuration.rectangleAnnotation);
    if (configuration.reverbTime != Configuration::Unset) object.add("reverb_time", configuration.reverbTime);
    if (configuration.breathiness) object.add("breathiness", 1);
    object.addText("processed_segments", configuration.processedSegments);
    object.add("minimum_frequency", valueOr(configuration.minimumFrequency, kMinimumFrequency));
    object.add("maximum_frequency", valueOr(configuration.maximumFrequency, kMaximumFrequency));
    object.addText("panning_vector", configuration.panningVector);
    object.addText("preference_name", quote(configuration.preferenceName));
    object.addText("extra_parameters_patch", configuration.extraParametersPatch);
    if (configuration.bigDipper) object.add("big_dipper", 1);
    return object.finish();
}

} // namespace

CloudResult setConfiguration(const ServerInfo& server, int* configurationId,
                             const Configuration& configuration) {
    const std::string body = toJson(configuration);
    std::string response;
    const CloudResult result = post(server, "configuration", body, &response);
    if (result.isSuccess()) {
        getAttribute(response, "id", configurationId);
    } else if (result.kind != CloudResult::Stopped) {
        std::cout << "COULD NOT POST CONFIGURATION: " << body << std::endl;
    }
    return result;
}

CloudResult getConfiguration(const ServerInfo& server, int configurationId, Configuration* configuration) {
    std::string response;
    const CloudResult result = get(server, "configuration", &response, configurationId, 0);
    if (!result.isSuccess()) return result;
    getAttribute(response, "high_quality", &configuration->highQuality);
    getAttribute(response, "voice_activity", &configuration->voiceActivity);
    getAttribute(response, "consonants_activity", &configuration->consonantsActivity);
    getAttribute(response, "pitch_annotation", &configuration->pitchAnnotation);
    getAttribute(response, "minimum_frequency", &configuration->minimumFrequency);
    getAttribute(response, "maximum_frequency", &configuration->maximumFrequency);
    getAttribute(response, "reverb_time", &configuration->reverbTime);
    getAttribute(response, "breathiness", &configuration->breathiness);
    getAttribute(response, "processed_segments", &configuration->processedSegments);
    getAttribute(response, "panning_vector", &configuration->panningVector);
    getAttribute(response, "preference_name", &configuration->preferenceName);
    getAttribute(response, "extra_parameters_patch", &configuration->extraParametersPatch);
    return result;
}

} // namespace swk::tarn
