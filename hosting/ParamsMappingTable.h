#pragma once

#include "core/DynamicVector.h"
#include "hosting/PropertyValue.h"

namespace Brisk::Audio::PluginHost {

// Which parameters of hosted plug-ins sit on the generic controls of a skin. A custom property of the skin
// holds the table, which all of its slots share; whoever changes it sets a changed copy. GUI thread.
class CParamsMappingTable : public TPropertyValue<CParamsMappingTable> {
public:
    static constexpr const char* ClassId = "{D0A22DA4-83B1-4dd4-A037-7509D066EE26}";

    // One control. It is free while either index is -1.
    struct PluginParamIndex : public virtual Serialization::ISerializable {
        PluginParamIndex() = default;
        PluginParamIndex(int32_t slot, int32_t param) : pluginPropIndex(slot), paramIndex(param) {}

        bool IsFree() const { return pluginPropIndex < 0 || paramIndex < 0; }
        bool operator==(const PluginParamIndex& other) const {
            return pluginPropIndex == other.pluginPropIndex && paramIndex == other.paramIndex;
        }
        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(const Serialization::IReadDataStream& stream) override;

        // The number of the slot.
        int32_t pluginPropIndex = -1;
        // In the plug-in's own list.
        int32_t paramIndex = -1;
    };

    // By control. Controls beyond the end are free.
    int32_t GetCount() const { return entries_.GetSize(); }
    // New entries are free.
    void SetCount(int32_t count);
    PluginParamIndex& operator[](int32_t index) { return entries_[index]; }
    const PluginParamIndex& operator[](int32_t index) const { return entries_[index]; }

    bool operator==(const CParamsMappingTable& other) const;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    Core::TDynamicVector<PluginParamIndex, Core::CStepGrowthStrategy, Core::TEqualOperatorCopier> entries_;
};

} // namespace Brisk::Audio::PluginHost
