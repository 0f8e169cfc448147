/*
 * Keeps a parameter's MIDI binding in atomic fields, and stores and restores it through named
 * values. Operations on the whole set go through a plain copy from GetFields: loading edits that
 * copy, compares it with the old one and notifies once at most. Enums are stored by name, and
 * reading searches the same names that writing uses. The version in a complete stream decides
 * which fields are expected. A learner copies the controller of incoming messages into a binding
 * while it is enabled.
 */
#include "audio/midi/MIDICCSetting.h"

#include "core/serialization/NamedValue.h"

#include <iterator>

namespace Brisk::Audio::Plugin {

namespace {

using DataModel::Objects::EParamValueCurve;

constexpr int32_t StoredVersion = 3;
constexpr int32_t FirstVersionWithType = 2;
constexpr int32_t FirstVersionWithAutomation = 3;

// Null for values without a name.
const char* GetStoredName(EParamValueCurve curve) {
    const auto* names = DataModel::Objects::GetParamValueCurveNames(curve);
    return names ? names->storedName : nullptr;
}
// The names must follow the order of the enum. A value past the end has no name, negative ones
// included, as they turn into huge indices.
const char* GetStoredName(EMIDICCSettingType type) {
    static constexpr const char* Names[] = {"CC", "NoteOnOff", "Note"};
    const auto index = static_cast<size_t>(type);
    return index < std::size(Names) ? Names[index] : nullptr;
}

template <class E>
bool WriteName(Serialization::IWriteDataStream& stream, const char* key, E value) {
    const char* name = GetStoredName(value);
    // A value without a name writes nothing and counts as a failure.
    return name && stream.WriteString(key, name);
}

// Leaves the value alone when the text is no name.
template <class E>
bool FindByName(const Core::CCharString& text, E& value) {
    // Stops at the first value without a name, so the named ones must run from 0 without gaps.
    for (int32_t i = 0; const char* name = GetStoredName(static_cast<E>(i)); ++i) {
        if (text != name) continue;
        value = static_cast<E>(i);
        return true;
    }
    return false;
}

} // namespace

CMIDICCSetting::CMIDICCSetting(bool automationEnabled) : defaultAutomation_(automationEnabled) {
    fields_.automationEnabled = automationEnabled;
}

CMIDICCSetting::CMIDICCSetting(const CMIDICCSetting& other) : CMIDICCSetting(false) { *this = other; }

CMIDICCSetting::CMIDICCSetting(const IMIDICCSetting& other) : CMIDICCSetting(other.IsAutomationEnabled()) {
    fields_.channel = other.GetChannel();
    fields_.number = other.GetNumber();
    fields_.midiEnabled = other.IsMIDIEnabled();
    fields_.min = other.GetMin();
    fields_.max = other.GetMax();
    fields_.curve = other.GetCurve();
    fields_.type = other.GetType();
}

CMIDICCSetting& CMIDICCSetting::operator=(const CMIDICCSetting& other) {
    const auto fields = other.GetFields();
    fields_.All() = fields.All();
    defaultAutomation_ = other.defaultAutomation_.load();
    return *this;
}

CMIDICCSetting::TFields<CMIDICCSetting::TPlain> CMIDICCSetting::GetFields() const {
    TFields<TPlain> fields;
    // Each field is read atomically, but the set is not: a setter on another thread may leave a
    // mix of old and new.
    fields.All() = fields_.All();
    return fields;
}

bool CMIDICCSetting::Serialize(Serialization::IWriteDataStream& stream) const {
    const auto fields = GetFields();
    bool ok = stream.WriteInt("channel", fields.channel);
    ok &= stream.WriteInt("version", StoredVersion);
    ok &= stream.WriteInt("number", fields.number);
    ok &= stream.WriteBool("midiEnabled", fields.midiEnabled);
    ok &= stream.WriteBool("automationEnabled", fields.automationEnabled);
    ok &= WriteName(stream, "curve", fields.curve);
    ok &= stream.WriteDouble("min", fields.min);
    ok &= stream.WriteDouble("max", fields.max);
    ok &= WriteName(stream, "type", fields.type);
    return ok;
}

bool CMIDICCSetting::DeSerialize(const Serialization::IReadDataStream& stream) {
    const auto old = GetFields();
    auto fields = old;
    const bool incremental = stream.IsIncremental();
    int32_t version = 0;
    bool ok = stream.ReadInt("version", version);
    // A stream of changes lacks what stayed the same, the version included.
    if (incremental) version = StoredVersion;
    ok &= stream.ReadInt("channel", fields.channel);
    ok &= stream.ReadInt("number", fields.number);
    if (version >= FirstVersionWithAutomation) {
        ok &= stream.ReadBool("midiEnabled", fields.midiEnabled);
        ok &= stream.ReadBool("automationEnabled", fields.automationEnabled);
    } else {
        ok &= stream.ReadBool("enabled", fields.midiEnabled);
        // Version 2, for example, has one switch, "enabled", which goes to midiEnabled. Automation
        // then takes the default, which starts as true for CInputMIDICCSetting.
        fields.automationEnabled = defaultAutomation_;
    }
    Core::CCharString text;
    const bool hasCurve = Serialization::ReadValue(stream, "curve", text);
    if (hasCurve || !incremental) fields.curve = EParamValueCurve::Linear;
    // An unknown name fails here and leaves the linear curve set above.
    ok &= hasCurve && FindByName(text, fields.curve);
    ok &= stream.ReadDouble("min", fields.min);
    ok &= stream.ReadDouble("max", fields.max);
    if (version >= FirstVersionWithType)
        ok &= Serialization::ReadValue(stream, "type", text) && FindByName(text, fields.type);

    fields_.All() = std::as_const(fields).All();
    if (fields.All() != old.All()) changeEvent_.Notify();
    // Missing fields are normal in a stream of changes, so only a complete stream can fail.
    return ok || incremental;
}

void CMIDILearner::OnMessage() {
    if (!IsEnabled()) return;
    // Learning does not end with the first message: while enabled, the last controller moved wins.
    target_.SetNumber(source_.GetNumber());
    target_.SetChannel(source_.GetChannel());
}

} // namespace Brisk::Audio::Plugin
