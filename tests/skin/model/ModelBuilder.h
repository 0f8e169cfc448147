#pragma once

#include "skin/model/SkinModelFactory.h"
#include "tests/core/system/Fakes.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <string>

namespace Brisk::AppEngine {

// Builds a model from the content of a MODEL element.
class ModelBuilder : public testing::Test {
protected:
    // Builds every object, or with `preParse` only those that somebody needs.
    bool Build(const std::string& content, bool preParse = false, const std::string& attributes = "") {
        messages.Clear();
        TemporaryFolder::Write(file, "<MODEL " + attributes + ">" + content + "</MODEL>");
        return factory.Parse(file.c_str(), preParse);
    }
    // Null when there is no such object, or it is of another kind.
    template <class I>
    I* Find(const char* id) {
        return ISkinDynamicObjectsDictionary::GetTypedObject<I>(model.GetAllObjects(), id, false);
    }
    double GetParam(const char* id) {
        auto* const param = Find<DataModel::Objects::IConstCaptureParam>(id);
        return param ? param->GetValue() : -1000;
    }
    // As the user or a timer does it.
    void SetParam(const char* id, double value) {
        const Core::CCallFromOutside call;
        Find<DataModel::Objects::ICaptureParam>(id)->SetValue(value);
    }
    // The errors and warnings, each with a new line behind.
    std::string GetFaults() const {
        std::string text;
        for (const auto& entry : messages.GetEntries())
            if (entry.type < 2) text.append(entry.message.GetString()).append("\n");
        return text;
    }

    const TemporaryFolder folder;
    const std::string file = (folder.path / "model.xml").string();
    System::CManualTimers timers;
    System::CManualInvoker invoker;
    CoreUtilities::CMemMessageLog messages;
    CSkinModel model{&timers, &invoker, &messages};
    CSkinParser parser{&messages};
    CSkinModelFactory factory{&messages, &parser, &model};
};

} // namespace Brisk::AppEngine
