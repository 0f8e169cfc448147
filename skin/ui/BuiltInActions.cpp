#include "core/LateDestruction.h"
#include "core/system/ChosenFiles.h"
#include "core/system/FilePath.h"
#include "core/system/Shell.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/CustomAction.h"
#include "gui/core/FileDialog.h"
#include "gui/core/GUIUtils.h"
#include "skin/model/LinkedObject.h"
#include "skin/model/SkinModelFactory.h"
#include "skin/model/SkinShell.h"
#include "skin/ui/UIElements.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

// The ACTION types that every skin has: dialogs, and opening files, folders and addresses. While a dialog is
// open the skin may end, which unlinks the action.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using Attributes = Containers::IConstNamedAttributes;

std::string ReadText(const Attributes& attributes, const std::string& name) {
    const char* const text = attributes.GetValue(name.c_str());
    return text ? text : "";
}

std::string GetText(const IConstCaptureString& string) {
    const char* const text = string.GetValue();
    return text ? text : "";
}

// Lets the user choose a path and keeps it in a string.
class CPathAction : public CBaseCustomAction {
public:
    bool Link(IAppModelConnect& model) override { return path_.Link(model, GetMessageLog()); }
    void Unlink() override { path_.Unlink(); }
    void Execute() override {
        Core::CCharString path;
        const std::string current = path_ ? GetText(*path_) : std::string();
        const bool isChosen = Choose(System::MayVisit(current.c_str()) ? current : "", path);
        if (!isChosen || !path_) return;
        System::CChosenFiles::OfThisSession().Add(path.GetString());
        const Core::CCallFromOutside choice(Core::CCallFromOutside::ByUser);
        path_->SetValue(path.GetString());
    }

protected:
    explicit CPathAction(const Attributes& attributes)
        : path_(ReadText(attributes, "file_path_string_id"), "writable string") {}

    // The current path may be empty.
    virtual bool Choose(const std::string& current, Core::CCharString& path) const = 0;

private:
    TLinkedObject<ICaptureString> path_;
};

class CLaunchFileOpenDialogAction : public CPathAction {
public:
    explicit CLaunchFileOpenDialogAction(const Attributes& attributes)
        : CPathAction(attributes),
          openBundles_(!Containers::AttributeEquals(attributes, "open_bundles", "false")),
          fileTypes_(attributes.GetValue("file_types") ? attributes.GetValue("file_types") : "*") {}

private:
    bool Choose(const std::string& current, Core::CCharString& path) const override {
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetTreatBundlesAsFolders(openBundles_);
        if (!current.empty()) dialog.SetDefaultFileName(current.c_str());
        dialog.AddFileType("Files", fileTypes_.c_str());
        return dialog.Show(nullptr, path);
    }

    bool openBundles_;
    std::string fileTypes_;
};

// The last part of the id names a setting, wherever the skin has it from.
bool IsPluginFolder(const std::string& stringId) {
    const std::string name = stringId.substr(stringId.rfind('.') + 1);
    return std::find(std::begin(System::PluginFolderSettings), std::end(System::PluginFolderSettings),
                     name) != std::end(System::PluginFolderSettings);
}

class CLaunchFolderSelectDialogAction : public CPathAction {
public:
    explicit CLaunchFolderSelectDialogAction(const Attributes& attributes)
        : CPathAction(attributes),
          isForPlugins_(IsPluginFolder(ReadText(attributes, "file_path_string_id"))) {}

private:
    bool Choose(const std::string& current, Core::CCharString& path) const override {
        GUI::Dialogs::CFolderSelectDialog dialog;
        if (!current.empty()) dialog.SetDefaultFolder(current.c_str());
        // Any plug-in in there may be run from then on, so the user must know.
        if (isForPlugins_) dialog.SetTitle("Choose the folder from which plug-ins are loaded");
        const bool isChosen = dialog.Show(nullptr, path);
        if (isChosen && isForPlugins_)
            System::CChosenFiles::PluginFoldersOfThisSession().Add(path.GetString());
        return isChosen;
    }

    const bool isForPlugins_;
};

class CShowMessageBoxAction : public CBaseCustomAction {
    using CBox = GUI::CMessageBoxDescription;

public:
    explicit CShowMessageBoxAction(const Attributes& attributes)
        : title_(ReadText(attributes, "title")),
          message_(ReadText(attributes, "message")),
          timeout_(Containers::GetIntAttribute(attributes, "timeout", -1)),
          result_(ReadText(attributes, "result_param_id"), "writable parameter") {
        static constexpr std::pair<const char*, CBox::EKind> Styles[] = {{"info", CBox::EKind::Information},
                                                                         {"warning", CBox::EKind::Warning},
                                                                         {"error", CBox::EKind::Error}};
        for (const auto& [style, kind] : Styles)
            if (Containers::AttributeEquals(attributes, "style", style)) kind_ = kind;

        for (int i = 0; i < CBox::MaxButtons; ++i) {
            const std::string name = "button" + std::to_string(i);
            if (Containers::AttributeEquals(attributes, "close_button", name.c_str())) closeButton_ = i;
            // A gap ends the buttons.
            const std::string text = ReadText(attributes, name);
            if (!text.empty() && buttons_.size() == static_cast<size_t>(i))
                buttons_.push_back({text, {ReadText(attributes, name + "_action_id"), "action"}});
        }
    }

    bool Link(IAppModelConnect& model) override {
        Unlink();
        bool ok = true;
        for (CButton& button : buttons_)
            ok = button.action.Link(model, GetMessageLog()) && ok;
        // The box is of use without it.
        result_.Link(model, GetMessageLog());
        return ok;
    }
    void Unlink() override {
        for (CButton& button : buttons_)
            button.action.Unlink();
        result_.Unlink();
    }

    void Execute() override {
        int chosen = ShowBox();
        // A box that closed by itself is no choice.
        const Core::CCallFromOutside choice(chosen < 0 ? 0 : Core::CCallFromOutside::ByUser);
        if (chosen < 0) chosen = closeButton_;
        // Who listens may unlink this action.
        if (const TLinkedObject<ICaptureParam> result = result_) {
            result->BeginCapture();
            result->SetValue(chosen);
            result->EndCapture();
        }
        if (chosen < 0 || static_cast<size_t>(chosen) >= buttons_.size()) return;
        if (const auto& action = buttons_[static_cast<size_t>(chosen)].action) action->Execute();
    }

private:
    struct CButton {
        std::string text;
        TLinkedObject<IConstAction> action;
    };

    int ShowBox() const {
        CBox box;
        box.title = title_.c_str();
        box.text = message_.c_str();
        box.kind = kind_;
        box.timeout = std::max(timeout_, 0);
        for (const CButton& button : buttons_)
            box.buttons[box.buttonCount++] = button.text.c_str();
        return GUI::GUIUtils::ShowMessageBox(box);
    }

    std::string title_;
    std::string message_;
    CBox::EKind kind_ = CBox::EKind::None;
    int timeout_;
    // What counts as chosen when the box closes without a button; -1 for none.
    int closeButton_ = -1;
    std::vector<CButton> buttons_;
    TLinkedObject<ICaptureParam> result_;
};

// A text that follows a string of the model, if the skin names one.
class CLinkedText {
public:
    CLinkedText(const Attributes& attributes, const std::string& name)
        : text_(ReadText(attributes, name)), string_(ReadText(attributes, name + "_string_id"), "string") {}

    // Without its string the text stays what it was last.
    void Link(IAppModelConnect& model, Core::IMessageLog* log) { string_.Link(model, log); }
    void Unlink() { string_.Unlink(); }
    bool IsFixed() const { return !string_; }
    const std::string& Get() {
        if (string_) text_ = GetText(*string_);
        return text_;
    }

private:
    std::string text_;
    TLinkedObject<const IConstCaptureString> string_;
};

class COpenURLAction : public CBaseCustomAction {
public:
    explicit COpenURLAction(const Attributes& attributes)
        : url_(attributes, "url"), application_(attributes, "application") {}

    bool Link(IAppModelConnect& model) override {
        url_.Link(model, GetMessageLog());
        application_.Link(model, GetMessageLog());
        if (url_.IsFixed()) CRefusedTargets::Report(url_.Get(), GetMessageLog());
        return true;
    }
    void Unlink() override {
        url_.Unlink();
        application_.Unlink();
    }
    void Execute() override {
        // The action may end while the user is asked.
        const std::string url = url_.Get(), application = application_.Get();
        if (System::IsFileManager(application)) return ShowForUser(url, application);
        if (!Core::CCallFromOutside::IsByUser()) return;
        const std::string target = FindHarmlessTarget(url).found;
        if (target.empty() && !url.empty()) return refused_.Tell(url);
        if (application.empty()) return OpenForUser(url);
        if (System::MayVisit(application.c_str()) && IsWanted(target, application))
            System::ShellOpen(target, application);
    }

private:
    // Any program can be named, and many run what they are given: the skin has no say in that.
    static bool IsWanted(const std::string& url, const std::string& application) {
        const std::string question = "This skin wants to start the application \"" + application + "\"" +
                                     (url.empty() ? "" : " with \"" + url + "\"") +
                                     ".\nStart it only if you know what it is for.";
        GUI::CMessageBoxDescription box;
        box.title = "Start Application";
        box.text = question.c_str();
        box.kind = GUI::CMessageBoxDescription::EKind::Warning;
        box.buttons[0] = "Cancel";
        box.buttons[1] = "Start";
        box.buttonCount = 2;
        box.defaultButton = 1;
        return GUI::GUIUtils::ShowMessageBox(box) == 1;
    }

    CLinkedText url_;
    CLinkedText application_;
    CRefusedTargets refused_;
};

class COpenDirectoryAction : public CBaseCustomAction {
public:
    explicit COpenDirectoryAction(const Attributes& attributes) : url_(attributes, "url") {}

    bool Link(IAppModelConnect& model) override {
        url_.Link(model, GetMessageLog());
        return true;
    }
    void Unlink() override { url_.Unlink(); }
    void Execute() override {
        const std::string url = GetPathOfAddress(url_.Get());
        if (url.empty()) return;
        System::CFilePath path(url.c_str());
        const bool isFolder = System::CFilePath::IsFolder(FindHarmlessTarget(url).found.c_str());
        if (!isFolder && System::MayVisit(url.c_str())) path.GoToParent();
        OpenForUser(path.GetString());
        refused_.Tell(path.GetString());
    }

private:
    CLinkedText url_;
    CRefusedTargets refused_;
};

[[maybe_unused]] const bool isHeard = [] {
    CSkinModelFactory::GetExtensions().tellUser = [](const std::string& text) {
        GUI::GUIUtils::ShowInfoMessage(nullptr, text.c_str(), "Not Opened");
    };
    return true;
}();

const CBuiltInActionTypes types{
    {"DisplayFileOpenDialog", TCustomActionFactory<CLaunchFileOpenDialogAction>::Create},
    {"DisplayFolderSelectDialog", TCustomActionFactory<CLaunchFolderSelectDialogAction>::Create},
    {"DisplayMessageBox", TCustomActionFactory<CShowMessageBoxAction>::Create},
    {"OpenUrl", TCustomActionFactory<COpenURLAction>::Create},
    {"OpenDirectory", TCustomActionFactory<COpenDirectoryAction>::Create}};

} // namespace
} // namespace Brisk::AppEngine
