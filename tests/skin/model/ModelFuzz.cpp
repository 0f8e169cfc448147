/*
 * Runs one model text through its whole life: parse, change each object, restore the saved state
 * and disconnect. It checks no results, so it is there to bring out crashes and hangs.
 */
#include "tests/skin/model/ModelFuzz.h"

#include "core/serialization/MemDataObject.h"
#include "skin/model/SkinModelFactory.h"
#include "skin/parser/SkinLoad.h"
#include "tests/core/system/Fakes.h"
#include "tests/skin/parser/XmlLibrary.h"

#include <fstream>

namespace Brisk::AppEngine {

void RunModel(const std::string& folder, const std::string& text, bool preParse) {
    using namespace DataModel::Objects;
    const std::string path = folder + "/model.xml";
    // The temporary stream closes at the end of this statement, so the file is complete before it
    // is parsed.
    std::ofstream(path, std::ios::binary) << text;

    KeepXmlLibrary();
    System::CManualTimers timers;
    System::CManualInvoker invoker;
    CSkinMessageLog log;
    // A skin that grows must not keep the fuzzer from trying the next.
    const CSkinLoad load(&log, 1 << 18);
    CSkinModel model(&timers, &invoker, &log);
    CSkinParser parser(&log);
    // The result is ignored on purpose of reach: whatever a failed parse leaves in the model is
    // exercised as well.
    CSkinModelFactory(&log, &parser, &model).Parse(path.c_str(), preParse);

    // A change may make and remove objects.
    std::vector<std::string> ids;
    Runtime::ForEachObject(model.GetAllObjects(),
                           [&](const char* id, Runtime::IDynamicObject&) { ids.emplace_back(id); });
    Serialization::CMemDataObject state;
    // Taken before the first change and read back after the last one, when some objects may be
    // gone.
    model.Serialize(state);
    for (const std::string& id : ids) {
        const Core::CCallFromOutside call;
        // Looked up anew each time, since an earlier change may have removed the object.
        Runtime::IDynamicObject* const object = model.GetAllObjects().Find(id.c_str());
        if (auto* const param = GetTypedInterface<ICaptureParam>(object, id.c_str(), nullptr)) {
            param->BeginCapture();
            param->SetValue(param->GetValue() + 1);
            param->EndCapture();
        }
        if (auto* const string = GetTypedInterface<ICaptureString>(object, id.c_str(), nullptr))
            string->SetValue("x;y");
        if (auto* const curve = GetTypedInterface<IConstCaptureCurve>(object, id.c_str(), nullptr))
            curve->GetValue().Evaluate(0.5);
        // Lets timers and queued calls act on this change before the next object gets its turn.
        timers.Tick();
        invoker.RunAll();
    }
    model.DeSerialize(state);
    model.Disconnect();
    // Work that is still waiting must also cope with a disconnected model.
    timers.Tick();
    invoker.RunAll();
}

} // namespace Brisk::AppEngine
