#pragma once

#include "skin/ui/GUISkinWindow.h"
#include "tests/support/Gui.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <string>

namespace Brisk::AppEngine {

// A window on the screen that shows skins.
class SkinTest : public testing::Test {
protected:
    SkinTest() { window->SetShowReport(false); }

    // The content of a SKIN element.
    bool Load(const std::string& content, const std::string& attributes = "") {
        window->Destroy();
        TemporaryFolder::Write(file, "<SKIN " + attributes + ">" + content + "</SKIN>");
        const bool isLoaded = window->Open(gui.GetParent(), file.c_str(), true);
        gui.Run();
        return isLoaded;
    }
    // Null when there is no such object, or it is of another kind.
    template <class I>
    I* Find(const char* id) {
        return ISkinDynamicObjectsDictionary::GetTypedObject<I>(
            window->GetSkinUI().GetSkinModel().GetAllObjects(), id, false);
    }
    double GetParam(const char* id) {
        auto* const param = Find<DataModel::Objects::IConstCaptureParam>(id);
        return param ? param->GetValue() : -1000;
    }
    void SetParam(const char* id, double value) {
        const Core::CCallFromOutside call;
        Find<DataModel::Objects::ICaptureParam>(id)->SetValue(value);
    }

    const TemporaryFolder folder;
    const std::string file = (folder.path / "skin.xml").string();
    CGui gui;
    std::unique_ptr<CGUISkinWindow> window = std::make_unique<CGUISkinWindow>();
};

} // namespace Brisk::AppEngine
