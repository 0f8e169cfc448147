/*
 * Builds a sample state and moves it through streams, with values that are easily damaged on the
 * way: markup and control characters, extreme doubles, raw bytes, an empty name and a null object.
 * Shapes are read through their interface, and a scaled shape holds another one, so objects nest.
 * Reading goes over what is already there, with the same names and prefixes as writing. CState and
 * CScaled accept missing values if the stream is a difference.
 */
#include "tests/core/serialization/SampleState.h"

#include "core/serialization/NamedAttributesSerializer.h"

#include <limits>

template struct Brisk::Runtime::TStaticFactory<Brisk::Sample::CCurve, Brisk::Sample::IShape>;
template struct Brisk::Runtime::TStaticFactory<Brisk::Sample::CScaled, Brisk::Sample::IShape>;

namespace Brisk::Sample {

using namespace Serialization;
using Points = Core::TDynamicVector<double>;

CCurve::CCurve(const std::vector<double>& values) {
    // The size has to be set first, as std::copy writes into existing elements and adds none.
    points.SetSize(static_cast<int32_t>(values.size()), false);
    std::copy(values.begin(), values.end(), points.begin());
}

bool CCurve::Serialize(IWriteDataStream& stream) const {
    return stream.WriteObject("points", TVectorSerializer<Points>(points, "p"));
}

bool CCurve::DeSerialize(const IReadDataStream& stream) {
    TDynamicVectorDeSerializer<Points> reader(points, "p");
    return stream.ReadObject("points", reader);
}

bool CScaled::Serialize(IWriteDataStream& stream) const {
    const bool written = stream.WriteDouble("factor", factor);
    // The inner shape is written even after a failed factor; the earlier result comes last so that
    // && cannot skip the call.
    return stream.WriteObject("inner", CTypeSerializer(inner.get())) && written;
}

bool CScaled::DeSerialize(const IReadDataStream& stream) {
    IShape* read = inner.get();
    TRuntimeDeSerializer<IShape> reader(&read);
    bool ok = stream.ReadDouble("factor", factor);
    ok = stream.ReadObject("inner", reader) && ok;
    // The reader either fills the existing shape or puts another pointer into read. Only another
    // one is taken over, which destroys the old shape; a reset to the same pointer would delete
    // the shape just read.
    if (read != inner.get()) inner.reset(read);
    return ok || stream.IsIncremental();
}

// The list holds plain pointers, so the state deletes them itself. The null that Fill adds does no
// harm here.
CState::~CState() {
    for (const Shape& shape : shapes)
        delete shape.object;
}

void CState::Fill() {
    using Limits = std::numeric_limits<double>;
    title = " \t<Größe> & \"Ton\"\r\n'1' ";
    position = std::numeric_limits<int64_t>::min();
    gain = 0.1f;
    for (int i = 0; i < 1000; ++i)
        samples += static_cast<char>(i * 7);
    params.emplace_back("gain", 1.0 / 3);
    params.emplace_back("", -0.0);
    shapes.emplace_back("curve",
                        new CCurve({0.1, 1e300 / 3, Limits::min(), Limits::denorm_min(), Limits::max(),
                                    Limits::lowest(), -1e-7 / 3, 123456789012345678.0}));
    // Three levels, two scaled shapes around a curve, so creating and destroying must go through
    // the whole chain.
    shapes.emplace_back("nested", new CScaled(0.7, new CScaled(1 / 0.7, new CCurve({2.0 / 3}))));
    shapes.emplace_back("none", nullptr);
    attributes.SetValue("b", "2");
    attributes.SetValue("a", "1 & 2");
}

bool CState::Serialize(IWriteDataStream& stream) const {
    bool ok = WriteValue(stream, "title", title);
    // Unlike &&, &= does not stop at a failure, so the remaining values are still written.
    ok &= stream.WriteInt64("position", position);
    ok &= stream.WriteFloat("gain", gain);
    ok &= stream.WriteData("samples", samples.data(), samples.size());
    ok &= stream.WriteObject("params", TStdContainerSerializer<std::list<Param>>(params, "p"));
    ok &= stream.WriteObject("shapes", TStdContainerSerializer<std::list<Shape>>(shapes, "s"));
    ok &= stream.WriteObject("attributes", CNamedAttributesSerializer(&attributes));
    return ok;
}

bool CState::DeSerialize(const IReadDataStream& stream) {
    bool ok = ReadValue(stream, "title", title);
    ok &= stream.ReadInt64("position", position);
    ok &= stream.ReadFloat("gain", gain);
    char* data = nullptr;
    uint64_t size = 0;
    ok &= stream.ReadData("samples", data, size);
    if (data) samples.assign(data, size);
    // The array belongs to the caller and samples has copied it by now. If nothing was delivered,
    // the pointer is null and delete[] does nothing.
    delete[] data;
    TStdContainerDeSerializer<Param, std::list<Param>> paramReader(params, "p");
    ok &= stream.ReadObject("params", paramReader);
    TStdContainerDeSerializer<Shape, std::list<Shape>> shapeReader(shapes, "s");
    ok &= stream.ReadObject("shapes", shapeReader);
    CNamedAttributesDeSerializer attributeReader(&attributes);
    ok &= stream.ReadObject("attributes", attributeReader);
    return ok || stream.IsIncremental();
}

} // namespace Brisk::Sample
