/*
 * Finds installed Audio Units through the Component Manager and wraps them as hosted plug-ins with
 * presets, bypass and state. Create goes from an identity to a component, splits the component's
 * name into vendor and name, and hands the opened unit to the adapter, whose processor closes it.
 * ListBundleComponents starts from the resources of a bundle instead and keeps what the system
 * finds installed. State travels as a binary property list in "chunk", next to the identity that
 * is checked when it is read back.
 */
#include "hosting/au/AUPluginAdapter.h"

#include "core/system/FilePath.h"
#include "hosting/au/AUProperties.h"
#include "hosting/au/AUStateData.h"
#include "platform/macos/CFText.h"

#include <algorithm>
#include <cctype>
#include <cstring>

namespace Brisk::Audio::AUHost {

namespace {

// Prefix of the identity's entries. CAUStateData lists the full names, such as "auId.type", so
// both must change together.
constexpr const char* StateIdentity = "auId";

// What can be hosted, with the product's categories.
constexpr struct {
    uint32_t type;
    uint32_t category;
} Types[] = {{FourCC("aufx"), 2}, {FourCC("aumf"), 2}, {FourCC("augn"), 8},
             {FourCC("aumi"), 9}, {FourCC("aumu"), 7}, {FourCC("aupn"), 10}};
// Doubles as the mark of a type that cannot be hosted: ListBundleComponents skips whatever gets
// it, so no entry of Types may use 11.
constexpr uint32_t OtherCategory = 11;

uint32_t GetCategory(uint32_t type) {
    const auto* const found = std::find_if(std::begin(Types), std::end(Types),
                                           [=](const auto& known) { return known.type == type; });
    return found == std::end(Types) ? OtherCategory : found->category;
}

struct CDisposer {
    void operator()(char** handle) const { DisposeHandle(handle); }
};
using CHandle = std::unique_ptr<char*, CDisposer>;

// The system takes codes of 0 for any code.
Component FindComponent(const CAUIdentity& identity) {
    ComponentDescription wanted{identity.type, identity.subType, identity.manufacturer, 0, 0};
    Component component = nullptr;
    // Each search goes on after the component found last, so one that matches only loosely is
    // passed over and does not end the search.
    while ((component = FindNextComponent(component, &wanted))) {
        ComponentDescription found{};
        if (GetComponentInfo(component, &found, nullptr, nullptr, nullptr) == noErr &&
            CAUIdentity{found.componentType, found.componentSubType, found.componentManufacturer} == identity)
            return component;
    }
    return nullptr;
}

// Normally "vendor: name". Empty when the component has none.
std::string GetComponentName(Component component) {
    const CHandle name(NewHandle(0));
    ComponentDescription description{};
    if (!name || GetComponentInfo(component, &description, name.get(), nullptr, nullptr) != noErr) return {};
    // A byte with the length comes first.
    const SInt32 size = GetHandleSize(name.get());
    if (size < 1) return {};
    const char* const text = *name;
    // Never reads past the handle: a length byte of 20 in a handle of 11 bytes gives 10
    // characters.
    return {text + 1, std::min<size_t>(static_cast<uint8_t>(*text), static_cast<size_t>(size) - 1)};
}

// The cast matters because std::isspace is undefined for negative values, which a plain char
// outside ASCII can have.
bool IsSpace(char character) { return std::isspace(static_cast<unsigned char>(character)) != 0; }

std::string TrimStart(const std::string& text) {
    return {std::find_if_not(text.begin(), text.end(), &IsSpace), text.end()};
}

std::string TrimEnd(const std::string& text) {
    // base() points just behind the last character that is not a space, so "ab  " gives "ab", and
    // spaces alone give an empty text.
    return {text.begin(), std::find_if_not(text.rbegin(), text.rend(), &IsSpace).base()};
}

// The resource map of a bundle, as the current one.
class CResourceMap {
public:
    explicit CResourceMap(CFBundleRef bundle) : bundle_(bundle), map_(CFBundleOpenBundleResourceMap(bundle)) {
        // Count1Resources and Get1IndResource look only in the current resource file, so the map
        // must become that one first.
        if (IsOpen()) UseResFile(static_cast<SInt16>(map_));
    }
    // A copy would close the same map twice.
    CResourceMap(const CResourceMap&) = delete;
    CResourceMap& operator=(const CResourceMap&) = delete;
    ~CResourceMap() {
        if (IsOpen()) CFBundleCloseBundleResourceMap(bundle_, map_);
    }
    bool IsOpen() const { return map_ >= 0; }

private:
    CFBundleRef bundle_;
    CFBundleRefNum map_;
};

std::vector<CAUIdentity> ReadDeclaredComponents(CFBundleRef bundle) {
    const CResourceMap map(bundle);
    if (!map.IsOpen()) return {};
    constexpr ResType Declaration = FourCC("thng");
    std::vector<CAUIdentity> identities;
    // Resource Manager indexes start at 1, so the last one equals the count.
    for (SInt16 i = 1, count = Count1Resources(Declaration); i <= count; ++i) {
        const Handle resource = Get1IndResource(Declaration, i);
        if (!resource) continue;
        // The resource begins with type, subtype and manufacturer, 12 bytes in all. A shorter one
        // leaves the codes at 0, and ListBundleComponents drops it because 0 is no known type.
        uint32_t codes[3] = {};
        if (GetHandleSize(resource) >= static_cast<SInt32>(sizeof codes))
            std::memcpy(codes, *resource, sizeof codes);
        identities.push_back({codes[0], codes[1], codes[2]});
        ReleaseResource(resource);
    }
    return identities;
}

std::string GetBundleName(CFBundleRef bundle, const char* path) {
    // The value stays the bundle's own, so it is not released here. When it is missing, not a
    // string or empty, the file name without its extension is used.
    const CFTypeRef value = CFBundleGetValueForInfoDictionaryKey(bundle, CFSTR("CFBundleName"));
    std::string name;
    if (value && CFGetTypeID(value) == CFStringGetTypeID()) ReadText(static_cast<CFStringRef>(value), name);
    if (!name.empty()) return name;
    return std::unique_ptr<char[]>(System::CFilePath(path).GetFileNameWithoutExtension()).get();
}

} // namespace

// Looks the number up in the unit's list on each call. If the list is not available or no longer
// has the number, the name from the last successful call is returned, which is empty at first.
const char* CAUPreset::GetName() const {
    CFArrayRef presets = nullptr;
    if (!GetUnitProperty(unit_, kAudioUnitProperty_FactoryPresets, presets) || !presets) return name_.c_str();
    const TReleased<CFArrayRef> owned(presets);
    for (CFIndex i = 0; i < CFArrayGetCount(presets); ++i) {
        const auto* const preset = static_cast<const AUPreset*>(CFArrayGetValueAtIndex(presets, i));
        if (!preset || preset->presetNumber != number_) continue;
        // The entries belong to the array, so the name is copied before the array is released on
        // return.
        ReadText(preset->presetName, name_);
        break;
    }
    return name_.c_str();
}

bool CAUPreset::Load() {
    return SetUnitProperty(unit_, kAudioUnitProperty_PresentPreset, AUPreset{number_, CFSTR("")}) == noErr;
}

std::unique_ptr<CAUPluginAdapter> CAUPluginAdapter::Create(const CAUIdentity& identity) {
    const Component component = identity.IsEmpty() ? nullptr : FindComponent(identity);
    if (!component) return nullptr;
    std::string name = GetComponentName(component);
    std::string vendor;
    const size_t colon = name.find(':');
    // "Vendor : Name" gives "Vendor" and "Name". Without a colon, or with one at the very start,
    // the name stays whole and the vendor empty.
    if (colon != 0 && colon != std::string::npos) {
        vendor = TrimEnd(name.substr(0, colon));
        name = TrimStart(name.substr(colon + 1));
    }
    const AudioUnit unit = OpenComponent(component);
    if (!unit) return nullptr;
    return std::make_unique<CAUPluginAdapter>(unit, name.c_str(), vendor.c_str(), identity);
}

// Declared in AUPluginPropertyValue.h, so that the property value can open units without the
// adapter's header.
std::unique_ptr<Plugin::IAudioPlugin> OpenUnit(const CAUIdentity& identity) {
    return CAUPluginAdapter::Create(identity);
}

std::vector<CAUPluginAdapter::CBundleEntry> CAUPluginAdapter::ListBundleComponents(const char* path) {
    if (!path || !*path) return {};
    const TReleased<CFURLRef> url(CFURLCreateFromFileSystemRepresentation(
        nullptr, reinterpret_cast<const UInt8*>(path), static_cast<CFIndex>(std::strlen(path)), false));
    const TReleased<CFBundleRef> bundle(url ? CFBundleCreate(nullptr, url.get()) : nullptr);
    if (!bundle) return {};
    std::vector<CBundleEntry> entries;
    for (const CAUIdentity& identity : ReadDeclaredComponents(bundle.get())) {
        // The type is checked first, so nothing is searched for when it cannot be hosted.
        const Component component =
            GetCategory(identity.type) == OtherCategory ? nullptr : FindComponent(identity);
        if (!component) continue;
        std::string name = GetComponentName(component);
        const size_t colon = name.find(':');
        if (colon != std::string::npos) name = TrimStart(name.substr(colon + 1));
        // A name can be empty even when the component has one: "Vendor:" leaves nothing after the
        // colon.
        entries.push_back({identity, name.empty() ? GetBundleName(bundle.get(), path) : name});
    }
    return entries;
}

CAUPluginAdapter::CAUPluginAdapter(AudioUnit unit, const char* name, const char* vendor,
                                   const CAUIdentity& identity)
    : productInfo_(vendor, name, "", "", "", GetCategory(identity.type), ""),
      unit_(unit),
      auId_(identity),
      processor_(unit) {
    // Without a Cocoa view there is no editor, and GetEditor returns null.
    if (CAUEditorAdapter::HasCocoaView(unit)) editor_ = std::make_unique<CAUEditorAdapter>(unit);
    CFArrayRef presets = nullptr;
    // The presets must stay the last step, because a unit without any leaves the constructor here.
    if (!GetUnitProperty(unit, kAudioUnitProperty_FactoryPresets, presets) || !presets) return;
    const TReleased<CFArrayRef> owned(presets);
    for (CFIndex i = 0; i < CFArrayGetCount(presets); ++i)
        if (const auto* const preset = static_cast<const AUPreset*>(CFArrayGetValueAtIndex(presets, i)))
            presets_.Emplace(unit, preset->presetNumber);
}

bool CAUPluginAdapter::Serialize(Serialization::IWriteDataStream& stream) const {
    bool written = stream.WriteInt("version", CAUStateData::Version);
    written &= stream.WriteBool("bypassed", processor_.IsBypassed());
    written &= auId_.Write(stream, StateIdentity);
    CFPropertyListRef state = nullptr;
    // A unit without a state is no failure. One whose state cannot be turned into data is, though
    // the entries above are written by then.
    if (!GetUnitProperty(unit_, kAudioUnitProperty_ClassInfo, state) || !state) return written;
    const TReleased<CFPropertyListRef> owned(state);
    const TReleased<CFDataRef> data(
        CFPropertyListCreateData(nullptr, state, kCFPropertyListBinaryFormat_v1_0, 0, nullptr));
    // The earlier result comes last in the condition, so that the chunk is written even when one
    // of the entries before it failed.
    return data &&
           stream.WriteData("chunk", CFDataGetBytePtr(data.get()),
                            static_cast<uint64_t>(CFDataGetLength(data.get()))) &&
           written;
}

bool CAUPluginAdapter::DeSerialize(const Serialization::IReadDataStream& stream) {
    bool bypassed = false;
    bool complete = stream.ReadBool("bypassed", bypassed);
    if (complete) processor_.SetBypass(bypassed);
    CAUIdentity identity;
    const bool hasIdentity = identity.Read(stream, StateIdentity);
    // Only a complete identity can refuse the state. In a partial one the missing codes are 0, so
    // it would differ from auId_ without belonging to another unit; it just makes the result
    // false, unless the stream is incremental.
    if (hasIdentity && identity != auId_) return false;
    complete &= hasIdentity;
    ReadChunk(stream);
    // An incremental stream may leave entries out, so gaps in it are no failure.
    return complete || stream.IsIncremental();
}

// A unit that had nothing to store is complete without.
void CAUPluginAdapter::ReadChunk(const Serialization::IReadDataStream& stream) const {
    char* chunk = nullptr;
    uint64_t size = 0;
    const bool read = stream.ReadData("chunk", chunk, size);
    // Takes the array before the checks below, so that it is freed on each way out.
    const std::unique_ptr<char[]> owner(chunk);
    if (!read || !chunk || size < 1) return;
    const TReleased<CFDataRef> data(
        CFDataCreate(nullptr, reinterpret_cast<const UInt8*>(chunk), static_cast<CFIndex>(size)));
    const TReleased<CFPropertyListRef> state(
        CFPropertyListCreateWithData(nullptr, data.get(), kCFPropertyListImmutable, nullptr, nullptr));
    // Bytes that do not form a property list are ignored, and the unit keeps the state it has.
    if (state) SetUnitProperty(unit_, kAudioUnitProperty_ClassInfo, CFPropertyListRef{state.get()});
}

} // namespace Brisk::Audio::AUHost
