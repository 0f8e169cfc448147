/*
 * Tells the host what the plug-in is: its names, category, creation functions and one component
 * for each usable pairing of channel layout and stem format variant. GetEffectDescriptions creates
 * a filter just to read its layouts, passes them to DescribeEffect and adds the finished effect to
 * the collection. DescribeEffect goes through the distinct layouts, skips variants without
 * matching stem formats and lets CComponentsDescription fill in fields and properties. The
 * component numbers become the IDs, so they must not collide within an effect.
 */
#include "wrappers/aax/AAXDescription.h"

#include "audio/plugin/DistinctConfigurations.h"
#include "audio/plugin/WrapperServices.h"
#include "core/system/ModuleLocation.h"
#include "gui/graphics/AbbreviateText.h"
#include "sdk/aax/Description.h"
#include "separation/plugin/ProductDefinition.h"
#include "wrappers/aax/AAXPluginAlgo.h"
#include "wrappers/aax/AAXPluginGUI.h"
#include "wrappers/aax/AAXPluginParameters.h"

#include <iterator>
#include <memory>

namespace BriskExt::AAXPlugin {

using namespace Brisk;
using Audio::DSP::IConstFilterProductInfo;
using Audio::DSP::IIOConfiguration;
using Audio::DSP::IProcessInfo;

namespace {

// The width of the table below; the loop in DescribeEffect tries as many variants for each layout.
constexpr int VariantCount = 3;
constexpr AAX_StemFormat None = AAX_NoStemFormat;

// By the number of channels: what the host calls them, in up to three variants.
constexpr AAX_StemFormat StemFormats[][VariantCount] = {
    {-6553600, None, None},         {0x00000001, None, None},
    {0x00010002, None, None},       {0x00020003, None, None},
    {0x00040004, 0x00030004, None}, {0x00050005, None, None},
    {0x00060006, 0x00070006, None}, {0x00080007, 0x00090007, 0x000B0007},
    {0x000A0008, 0x000C0008, None},
};

// By the product info's code: the host's categories. Further ones have none.
constexpr uint32_t Categories[] = {0, 2, 8192, 1, 8192, 32, 0, 2048, 2048, 0, 0, 0};

// What becomes of a layout in the names.
constexpr struct {
    const char* suffix;
    const char* inLongName;
    const char* inShortNames;
} Suffixes[] = {
    {" (Stereo)", "", ""}, {" (Mono)", " M", ""}, {" (Dual)", " Dual", " Dual"},
    {"(Stereo)", "", ""},  {"(Mono)", " M", ""},  {"(Dual)", " Dual", " Dual"},
};

// None stands both for a count beyond the table and for a variant that the count lacks: 4 channels
// have variants 0 and 1, but 2 gives None, as do 9 channels in any variant. The count serves as an
// index and must not be negative.
AAX_StemFormat GetStemFormat(int64_t channels, int variant) {
    return channels < static_cast<int64_t>(std::size(StemFormats)) ? StemFormats[channels][variant] : None;
}

// True for an empty list, so a layout without buses is judged by its main channel counts alone.
bool HasStemFormats(const Containers::IConstVector<Audio::DSP::IBusInfo>& buses, int variant) {
    for (int32_t i = 0; i < buses.GetCount(); ++i)
        if (GetStemFormat(buses.GetAt(i).GetChannelCount(), variant) == None) return false;
    return true;
}

// The main counts with the defaults applied. The algorithm finds its configuration by the same two
// calls, so a change here must be made there too.
struct CChannelCounts {
    explicit CChannelCounts(const IIOConfiguration& configuration) {
        Audio::Plugin::GetMainChannelCounts(configuration, inputs, outputs);
        Audio::Plugin::ApplyDefaultChannelCounts(inputs, outputs);
    }
    int32_t inputs = 0;
    int32_t outputs = 0;
};

// A variant counts only if main channels and all buses have it. With 4 in and 4 out, variants 0
// and 1 pass; with 4 in and 2 out just 0, as 2 channels have no second format.
bool IsUsable(const IIOConfiguration& configuration, int variant) {
    const CChannelCounts main(configuration);
    return GetStemFormat(main.inputs, variant) != None && GetStemFormat(main.outputs, variant) != None &&
           HasStemFormats(configuration.GetInputBuses(), variant) &&
           HasStemFormats(configuration.GetOutputBuses(), variant);
}

// The last four digits of a number as characters.
int32_t GetDigitsCode(int32_t number) {
    // The lowest digit goes into the lowest byte, and missing digits become '0': 12 gives
    // 0x30303132, which is "0012" from the highest byte down. Numbers that differ by 10000 get the
    // same code.
    uint32_t code = 0;
    for (int shift = 0; shift < 32; shift += 8, number /= 10)
        code |= static_cast<uint32_t>('0' + number % 10) << shift;
    return static_cast<int32_t>(code);
}

// Describes the components of one effect.
class CComponentsDescription {
public:
    CComponentsDescription(const IConstFilterProductInfo& product, const CFormatOptions& options,
                           AAX_IEffectDescriptor& effect)
        : product_(product), options_(options), effect_(effect) {}

    // The number becomes the component's ID. With isMono the stem formats say one channel each
    // way, whatever the configuration has.
    AAX_Result Add(const IIOConfiguration& configuration, int32_t number, int variant, bool isMono) const {
        AAX_IComponentDescriptor* const component = effect_.NewComponentDescriptor();
        if (!component) return AAX_Failed;
        AddFields(configuration, variant, *component);
        if (AAX_IPropertyMap* const properties = component->NewPropertyMap()) {
            AddProperties(configuration, number, variant, isMono, *properties);
            component->AddProcessProc(&ProcessAlgorithmInstances, properties);
        }
        return effect_.AddComponent(component);
    }

private:
    void AddFields(const IIOConfiguration& configuration, int variant,
                   AAX_IComponentDescriptor& component) const {
        component.AddDataInPort(BypassField, sizeof(float), AAX_Buffered);
        // The port carries a pointer, not the object; ProcessAlgorithmInstances reads the
        // instance's address from it.
        component.AddDataInPort(AlgorithmField, sizeof(CAAXPluginAlgo*), AAX_Buffered);
        component.AddAudioIn(InputField);
        component.AddAudioOut(OutputField);
        component.AddAudioBufferLength(FramesField);
        // The algorithm asks the same function before it reads this field, since the contexts of
        // other components don't have it.
        if (Audio::Plugin::HasSideChainInput(configuration)) component.AddSideChainIn(SideChainField);

        const auto& outputs = configuration.GetOutputBuses();
        // Starts at 1, because bus 0 is the main output, which the output stem format describes.
        for (int32_t i = 1; i < outputs.GetCount(); ++i) {
            const uint32_t channels = outputs.GetAt(i).GetChannelCount();
            // An auxiliary bus follows the main one's variant only when it is equally wide. In
            // variant 1 with a main bus of 6 and another of 4, the latter gets 0x00040004 and not
            // 0x00030004.
            const bool isLikeMain = channels == outputs.GetAt(0).GetChannelCount();
            component.AddAuxOutputStem(0, GetStemFormat(channels, isLikeMain ? variant : 0),
                                       outputs.GetAt(i).GetName());
        }

        constexpr uint32_t allChannels = 0xFFFF;
        Core::CCharString name(product_.GetName());
        component.AddMIDINode(MIDIInputField, AAX_MIDIInput, name, allChannels);
        name.Append(" Out");
        component.AddMIDINode(MIDIOutputField, AAX_MIDIOutput, name, allChannels);
    }

    void AddProperties(const IIOConfiguration& configuration, int32_t number, int variant, bool isMono,
                       AAX_IPropertyMap& properties) const {
        CChannelCounts channels(configuration);
        // Changes the two stem formats below and nothing else; the fields were already added from
        // the real configuration.
        if (isMono) channels.inputs = channels.outputs = 1;
        properties.AddProperty(AAX_ManufacturerID,
                               static_cast<int32_t>(Audio::Plugin::GetPluginManufacturerId()));
        properties.AddProperty(AAX_ProductID, static_cast<int32_t>(Audio::Plugin::GetPluginUniqueId()));
        properties.AddProperty(AAX_Switch60, 1);
        properties.AddProperty(AAX_InputStemFormat, GetStemFormat(channels.inputs, variant));
        properties.AddProperty(AAX_OutputStemFormat, GetStemFormat(channels.outputs, variant));
        // With number 12 the code is "0012", or plain 12 with raw IDs.
        properties.AddProperty(AAX_NativeID, options_.hasRawIDs ? number : GetDigitsCode(number));
        if (!options_.isAudioSuite) return;
        // The offset keeps this ID apart from the native one: number 12 gives "1012" here, or
        // 0x100C with raw IDs.
        properties.AddProperty(AAX_AudioSuiteID,
                               options_.hasRawIDs ? number + 0x1000 : GetDigitsCode(number + 1000));
        if (!options_.skipsSwitch110) properties.AddProperty(AAX_Switch110, 1);
    }

    const IConstFilterProductInfo& product_;
    const CFormatOptions& options_;
    AAX_IEffectDescriptor& effect_;
};

} // namespace

std::vector<Core::CCharString> BuildEffectNames(const IConstFilterProductInfo& product) {
    Core::CCharString longName(product.GetName());
    Core::CCharString shortName(product.GetFullName());
    // The entries with a leading space come first. Thus "Synth (Mono)" becomes "Synth M" in the
    // long name; with "(Mono)" replaced first, two spaces would remain. The later entries catch
    // names written without the space.
    for (const auto& suffix : Suffixes) {
        longName.Replace(suffix.suffix, suffix.inLongName);
        shortName.Replace(suffix.suffix, suffix.inShortNames);
    }
    std::vector<Core::CCharString> names = {Graphics::AbbreviateText(longName, 31, true)};
    for (const int length : {16, 12, 8, 4})
        names.push_back(Graphics::AbbreviateText(shortName, length, true));
    return names;
}

AAX_Result DescribeEffect(const IProcessInfo& process, const IConstFilterProductInfo& product,
                          const CFormatOptions& options, AAX_IEffectDescriptor& effect) {
    for (const Core::CCharString& name : BuildEffectNames(product))
        effect.AddName(name);
    AAX_Result result = effect.AddCreateProc(&CAAXPluginParameters::Create, AAX_CreateParameters);
    effect.AddCreateProc(&CAAXPluginGUI::Create, AAX_CreateGUI);
    if (AAX_IPropertyMap* const properties = effect.NewPropertyMap()) {
        // Set for the effect as soon as one configuration has a side-chain, while the field itself
        // is added per component.
        if (Audio::Plugin::AnyConfigurationHasSideChain(process))
            properties->AddProperty(AAX_HasSideChain, 1);
        if (options.setsSwitch308) properties->AddProperty(AAX_Switch308, 1);
        effect.SetProperties(properties);
    }

    const auto& configurations = process.GetIOConfigurations();
    const std::vector<int32_t> distinct = Audio::Plugin::ListDistinctConfigurations(configurations);
    if (distinct.empty()) return AAX_Unsupported;

    const CComponentsDescription components(product, options, effect);
    int32_t number = 0;
    for (const int32_t index : distinct) {
        const IIOConfiguration& configuration = configurations.GetAt(index);
        for (int variant = 0; variant < VariantCount; ++variant) {
            if (!IsUsable(configuration, variant)) continue;
            // Raw IDs count through all configurations once per variant: index 2 of 5 in variant 1
            // is 7. The others leave a decimal digit for the variant, so the same component is 21.
            // Both stay unique because index and variant can be told from the number.
            number = options.hasRawIDs ? variant * configurations.GetCount() + index : index * 10 + variant;
            result = components.Add(configuration, number, variant, false);
        }
    }
    const CChannelCounts main(process);
    // A further component with mono stems for a product with a single layout, unless that is mono
    // already. With one layout the numbers rise with the variant, so one more than the last is
    // still free.
    if (distinct.size() == 1 && Audio::Plugin::GetPluginLayoutFlag() &&
        (main.inputs != 1 || main.outputs != 1))
        result = components.Add(process, number + 1, 0, true);
    return result;
}

} // namespace BriskExt::AAXPlugin

AAX_Result GetEffectDescriptions(AAX_ICollection* collection) {
    using namespace Brisk;
    AAX_IEffectDescriptor* const effect = collection->NewDescriptor();
    // Needed only for its process info; it is deleted when the function returns.
    const std::unique_ptr<Audio::DSP::IFilter> filter(Audio::Plugin::CreatePluginFilter());
    if (!effect || !filter) return AAX_Failed;

    using namespace BriskExt::AAXPlugin;
    const Audio::DSP::IConstFilterProductInfo& product = Audio::Plugin::GetPluginPackageInfo();
    const uint32_t category = product.GetCategory();
    // A code beyond the table falls back to 0 instead of reading past its end.
    effect->AddCategory(category < std::size(Categories) ? Categories[category] : 0);
    const CFormatOptions options(Audio::Plugin::GetPluginOptions());
    AAX_Result result = DescribeEffect(filter->GetProcessInfo(), product, options, *effect);
    // An effect that could not be described is not added to the collection.
    if (result != AAX_Ok) return result;

    Core::CCharString identifier(Audio::Plugin::GetPluginBundleIdPrefix());
    identifier.Append(".");
    // The module's file name is part of the identifier, so renaming the file changes it.
    identifier.Append(System::CModuleLocation(nullptr).GetFileName());
    result = collection->AddEffect(identifier, effect);
    collection->SetManufacturerName(product.GetManufacturer());
    for (const Core::CCharString& name : BuildEffectNames(product))
        collection->AddPackageName(name);
    collection->SetPackageVersion(1);
    return result;
}
