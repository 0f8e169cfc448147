/*
 * Makes a slot value through the object factory, checks that an empty one survives being stored
 * and loaded, and hands it to the caller for further tests.
 */
#pragma once

#include "core/runtime/ObjectFactory.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "tests/core/serialization/TestStreams.h"

#include <gtest/gtest.h>

namespace Brisk::Audio::PluginHost {

// A new slot value from the object factory. It can be stored as it is.
template <class Value>
std::unique_ptr<Value> CreateEmptySlotValue() {
    using DataModel::Objects::IDynamicPropertyValue;
    for (const char* interfaceId :
         {IAudioPluginPropertyValue::InterfaceId, IDynamicPropertyValue::InterfaceId})
        EXPECT_TRUE(Runtime::IsObjectRegistered(Value::ClassId, interfaceId));
    std::unique_ptr<IDynamicPropertyValue> created(
        Runtime::CreateObject<IDynamicPropertyValue>(Value::ClassId));
    // Ownership passes from the interface pointer to the typed one. The cast is to a reference, so
    // a wrong class throws instead of giving null.
    std::unique_ptr<Value> value(&dynamic_cast<Value&>(*created.release()));
    Serialization::CMemDataObject stored, again;
    EXPECT_TRUE(value->Serialize(stored));
    EXPECT_TRUE(value->DeSerialize(stored));
    // Stored once more after loading, so that the two texts can be compared.
    value->Serialize(again);
    EXPECT_EQ(ToText(again), ToText(stored));
    EXPECT_STREQ(value->GetPluginName(), "");
    EXPECT_EQ(value->GetInterface(Value::ClassId), value.get());
    return value;
}

} // namespace Brisk::Audio::PluginHost
