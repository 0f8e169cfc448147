/*
 * Four actions load, save, copy and paste the value of one model object, which Link looks up by
 * its id. Values travel under a single content name, together with the object's type id and an
 * optional applicative type, by which a load or paste tells whether the data fits. Loading and
 * pasting go through ReadAsleep, which switches the model's alive parameter off meanwhile. Dialogs
 * and incoming values can lead to Unlink, so the target is checked again after each of them.
 */
#include "core/serialization/NamedValue.h"
#include "core/serialization/ObjectClipboard.h"
#include "core/serialization/XmlDataObject.h"
#include "core/system/ChosenFiles.h"
#include "core/system/FilePath.h"
#include "extensions/objects/ObjectContent.h"
#include "gui/core/FileDialog.h"
#include "gui/core/GUIUtils.h"
#include "skin/model/LinkedObject.h"
#include "skin/ui/UIElements.h"

#include <optional>
#include <string>

// The ACTION types that move the value of a model object to and from files and the clipboard. While a dialog
// is open, or a value comes in, the skin may end, and the action with it.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using Attributes = Containers::IConstNamedAttributes;

// Writing and reading share this name. Changing it makes files saved before unreadable, since Load
// turns away a file without it.
constexpr const char* ContentName = "content";
constexpr const char* ClipboardType = "{A94BDC9F-2AAA-4E3B-B357-9653AF2678CC}";
constexpr int PollPeriod = 500;

// What files and the clipboard know an object by: the first of its kinds. Empty without one.
const char* GetObjectTypeId(const Runtime::IDynamicObject& object) {
    // The order is that of the lists in WriteObjectValue. An object with several of these
    // interfaces is thus labelled with the kind whose value is written.
    for (const char* const id :
         {IConstCaptureParam::InterfaceId, IConstCaptureString::InterfaceId, IConstCaptureCurve::InterfaceId,
          IConstCaptureSurface::InterfaceId, IConstCaptureCustomProperty::InterfaceId,
          DataModel::IConstObjectsGroup::InterfaceId})
        if (object.GetConstInterface(id)) return id;
    return "";
}

class CModelObjectSerializer : public virtual Serialization::ISerialize {
public:
    explicit CModelObjectSerializer(const Runtime::IDynamicObject& object) : object_(object) {}
    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return WriteObjectValue(stream, ContentName, object_);
    }

private:
    const Runtime::IDynamicObject& object_;
};

class CModelObjectDeserializer : public virtual Serialization::IDeSerialize {
public:
    explicit CModelObjectDeserializer(Runtime::IDynamicObject& object) : object_(object) {}
    // Without a content the object stays as it is.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        return HasValue(stream, ContentName) && ReadObjectValue(stream, ContentName, object_);
    }

private:
    Runtime::IDynamicObject& object_;
};

// Finds the target by id on Link and forgets it on Unlink. Derived actions get it through
// GetTarget and have to allow for null.
class CObjectAction : public CBaseCustomAction {
public:
    bool Link(IAppModelConnect& model) override {
        target_ = model.GetObject(objectId_.c_str());
        // The result is dropped; the call is made for the message log it is given.
        if (!target_) GetKnownInterface(nullptr, objectId_.c_str(), "", "", GetMessageLog());
        return target_;
    }
    void Unlink() override { target_ = nullptr; }

protected:
    explicit CObjectAction(const Attributes& attributes)
        : objectId_(ReadText(attributes, "object_id")), kind_(ReadText(attributes, "applicative_type")) {}

    static std::string ReadText(const Attributes& attributes, const char* name) {
        const char* const text = attributes.GetValue(name);
        // A missing attribute becomes an empty text, as a std::string must not be built from null.
        return text ? text : "";
    }

    // Null before Link.
    Runtime::IDynamicObject* GetTarget() const { return target_; }
    const std::string& GetKind() const { return kind_; }
    // Needs a target, which it dereferences. The type id at the end keeps, say, a curve from being
    // taken for a string.
    std::string GetClipboardType() const { return std::string(ClipboardType) + GetObjectTypeId(*target_); }

private:
    std::string objectId_;
    std::string kind_;
    // Not owned. Null again after Unlink, which can happen in the middle of Execute.
    Runtime::IDynamicObject* target_ = nullptr;
};

// Puts the model to sleep while a value comes in.
class CReadingAction : public CObjectAction {
public:
    bool Link(IAppModelConnect& model) override {
        // The outcome is kept rather than returned, so an action can link without an alive
        // parameter. Pasting asks for it through IsAliveFound; loading does not.
        isAliveFound_ = alive_.Link(model, GetMessageLog());
        return CObjectAction::Link(model);
    }
    void Unlink() override {
        CObjectAction::Unlink();
        alive_.Unlink();
    }

protected:
    using CObjectAction::CObjectAction;

    bool IsAliveFound() const { return isAliveFound_; }

    template <class Read>
    bool ReadAsleep(Read read) {
        // Only a model that was awake is woken again: alive goes from 1 to 0 and back to 1, while
        // a 0 stays 0. Waking does not depend on whether the read succeeded.
        const bool wasAlive = alive_ && alive_->GetValue() != 0;
        if (wasAlive) alive_->SetValue(0);
        // Setting alive may already have unlinked the action, so the target is looked at only now.
        const bool isRead = GetTarget() && read(*GetTarget());
        // The read may have unlinked alive_, hence the second test.
        if (wasAlive && alive_) alive_->SetValue(1);
        return isRead;
    }

private:
    TLinkedObject<ICaptureParam> alive_{"alive", "object"};
    bool isAliveFound_ = false;
};

// Where the user chooses a file. Empty when he does not.
class CFileChoice {
public:
    explicit CFileChoice(const Attributes& attributes)
        : title_(attributes.GetValue("title")),
          folder_(attributes.GetValue("default_path")),
          types_(attributes.GetValue("file_types") ? attributes.GetValue("file_types") : "*") {}

    std::string Ask(GUI::Dialogs::CFileDialog& dialog) const {
        // A default folder that does not exist yet is created, so that the dialog can start in it.
        // Where MayVisit refuses, the dialog keeps its own folder.
        if (!folder_.IsEmpty() && System::MayVisit(folder_.GetString())) {
            if (!System::CFilePath::Exists(folder_.GetString()))
                System::CFilePath::CreateFolderRecursive(folder_.GetString());
            dialog.SetDefaultFolder(folder_.GetString());
        }
        dialog.SetTitle(title_.GetString());
        dialog.AddFileType(types_.GetString(), types_.GetString());
        Core::CCharString path;
        return dialog.Show(nullptr, path) ? path.GetString() : "";
    }
    // Of the first type.
    std::string GetExtension() const {
        // From "*.xml;*.txt" the first type "*.xml" is kept, and removing "*." leaves "xml". Both
        // "*" and "*.*" end as "*", which the save dialog takes as no extension.
        std::string extension(types_.GetString());
        // Without a semicolon find returns npos, and resizing to that would throw; the minimum
        // then keeps the whole text.
        extension.resize(std::min(extension.find(';'), extension.size()));
        for (size_t i; (i = extension.find("*.")) != std::string::npos;)
            extension.erase(i, 2);
        return extension;
    }

private:
    Core::CCharString title_;
    Core::CCharString folder_;
    Core::CCharString types_;
};

class CLaunchObjectLoadDialogAction : public CReadingAction {
public:
    explicit CLaunchObjectLoadDialogAction(const Attributes& attributes)
        : CReadingAction(attributes), choice_(attributes) {}

    void Execute() override {
        // A copy, so that the texts last as long as the dialog, whatever happens to the action.
        const CFileChoice choice = choice_;
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetFileMustExist(true);
        const std::string path = choice.Ask(dialog);
        // Empty when the user cancelled; the target may have gone while the dialog was open.
        if (path.empty() || !GetTarget()) return;
        Serialization::CXmlDataObject file("Export", 0);
        const bool isLoaded = file.LoadFile(path.c_str()) && Load(file);
        // If the skin ended during the load, nobody is left to be told of a failure.
        if (!isLoaded && GetTarget())
            GUI::GUIUtils::ShowErrorMessage(nullptr, "Loading failed: incompatible file.", "Load File Error");
    }

private:
    // Needs a target. All checks come before ReadAsleep, so a file that is turned away neither
    // puts the model to sleep nor changes the object.
    bool Load(const Serialization::IReadDataStream& file) {
        const auto matches = [&](const char* name, const char* wanted) {
            Core::CCharString text;
            // Lenient on purpose of age and origin: an action without a kind, or a file without
            // the entry, matches. With the kind "eq" only a file that states something else, such
            // as "comp", is refused.
            return !*wanted || !Serialization::ReadValue(file, name, text) || text == wanted;
        };
        return HasValue(file, ContentName) && matches("applicative_type", GetKind().c_str()) &&
               matches("data_type", GetObjectTypeId(*GetTarget())) &&
               ReadAsleep([&](Runtime::IDynamicObject& object) {
                   return ReadObjectValue(file, ContentName, object);
               });
    }

    CFileChoice choice_;
};

class CLaunchObjectSaveDialogAction : public CObjectAction {
public:
    explicit CLaunchObjectSaveDialogAction(const Attributes& attributes)
        : CObjectAction(attributes), choice_(attributes) {}

    void Execute() override {
        const CFileChoice choice = choice_;
        GUI::Dialogs::CFileSaveDialog dialog;
        const std::string extension = choice.GetExtension();
        // Has to be set before Ask, which shows the dialog.
        if (extension != "*") dialog.SetDefaultExtension(extension.c_str());
        const std::string path = choice.Ask(dialog);
        if (path.empty() || !GetTarget()) return;
        Serialization::CXmlDataObject file("Export", 0);
        // The first failure ends the chain, so an incomplete document is never written to disk.
        const bool isSaved = file.WriteString("applicative_type", GetKind().c_str()) &&
                             file.WriteString("data_type", GetObjectTypeId(*GetTarget())) &&
                             CModelObjectSerializer(*GetTarget()).Serialize(file) &&
                             file.SaveFile(path.c_str());
        if (isSaved) return;
        const std::string fault = "'" + path + "': this file could not be saved.";
        // Only while a skin is read somebody looks at the log.
        if (GetMessageLog())
            GetMessageLog()->AddMessage(0, fault.c_str());
        else
            GUI::GUIUtils::ShowErrorMessage(nullptr, fault.c_str(), "Save File Error");
    }

private:
    CFileChoice choice_;
};

Serialization::CObjectClipboard GetClipboard() {
    return Serialization::CObjectClipboard(System::CClipboard::GetSystemClipboard());
}

class CObjectCopyAction : public CReadingAction {
public:
    explicit CObjectCopyAction(const Attributes& attributes) : CReadingAction(attributes) {}

    void Execute() override {
        if (!GetTarget()) return;
        // Stored under the same type and kind that CObjectPasteAction builds for its target, which
        // is how a paste finds it. Copying only reads, so the model stays awake.
        GetClipboard().Replace(CModelObjectSerializer(*GetTarget()), GetClipboardType().c_str(),
                               GetKind().c_str());
    }
};

// Keeps a parameter up to date that tells whether there is something to paste.
class CObjectPasteAction : public CReadingAction {
public:
    explicit CObjectPasteAction(const Attributes& attributes)
        : CReadingAction(attributes), enabled_(GetEnabledId(attributes), "parameter") {}
    // The timer holds a pointer to pollCommand_, which is about to go.
    ~CObjectPasteAction() override { StopPolling(); }

    bool Link(IAppModelConnect& model) override {
        const bool isTargetFound = CReadingAction::Link(model);
        // Optional: without the parameter there is no polling, and Link can still succeed. That is
        // why no message log is passed.
        enabled_.Link(model, nullptr);
        if (enabled_) {
            timers_ = &model.GetTimerProvider();
            timers_->StartTimer(PollPeriod, &pollCommand_);
            // Sets the parameter now instead of after the first period.
            Poll();
        }
        return isTargetFound && IsAliveFound();
    }
    void Unlink() override {
        CReadingAction::Unlink();
        // Must come before enabled_ is unlinked, because Poll dereferences it.
        StopPolling();
        enabled_.Unlink();
    }

    void Execute() override {
        if (!GetTarget()) return;
        // Built while the target is known to be there, as GetClipboardType dereferences it and
        // ReadAsleep may lose it.
        const std::string type = GetClipboardType();
        const std::string kind = GetKind();
        const bool isPasted = ReadAsleep([&](Runtime::IDynamicObject& object) {
            CModelObjectDeserializer content(object);
            return GetClipboard().Paste(content, type.c_str(), kind.empty() ? nullptr : kind.c_str());
        });
        if (!isPasted && GetTarget())
            GUI::GUIUtils::ShowErrorMessage(nullptr, "Could not paste data from clipboard.", "Paste Error");
    }

private:
    // The id "paste" gives "paste.enabled". Without an id the result stays empty rather than
    // becoming a bare ".enabled".
    static std::string GetEnabledId(const Attributes& attributes) {
        const std::string id = ReadText(attributes, "id");
        return id.empty() ? id : id + ".enabled";
    }

    void StopPolling() {
        // Null marks that no timer runs, so the destructor may follow Unlink without stopping
        // twice.
        if (timers_) std::exchange(timers_, nullptr)->StopTimer(&pollCommand_, false);
    }

    void Poll() {
        const System::IClipboard& clipboard = *System::CClipboard::GetSystemClipboard();
        const int64_t changeCount = clipboard.GetChangeCount();
        // Looks at the formats only when the clipboard has changed. For the counts 7, 7, 8 the
        // first and third poll go on and the second returns here.
        if (std::exchange(changeCount_, changeCount) == changeCount || !GetTarget()) return;
        Core::CCharString format;
        System::MakeClipboardFormatName(GetClipboardType().c_str(), GetKind().c_str(), format);
        // Other programs may have the clipboard open, and this answers all the same.
        const bool canPaste = clipboard.HasFormat(format.GetString());
        // A capture begun by someone else is used and left open; only one begun here is ended
        // here.
        const bool wasCaptured = enabled_->IsCaptured();
        if (!wasCaptured) enabled_->BeginCapture();
        // Beginning the capture or setting the value may unlink the action, so enabled_ is tested
        // before each further use.
        if (enabled_) enabled_->SetValue(canPaste);
        if (!wasCaptured && enabled_) enabled_->EndCapture();
    }

    TLinkedObject<ICaptureParam> enabled_;
    System::ITimerProvider* timers_ = nullptr;
    // Differs from any count of zero or more, so the first poll is not taken for a repetition.
    int64_t changeCount_ = -1;
    Core::TCommand<CObjectPasteAction> pollCommand_{this, &CObjectPasteAction::Poll};
};

// The names by which skins ask for these actions; renaming one breaks the skins that use it.
const CBuiltInActionTypes types{
    {"DisplayObjectLoadDialog", TCustomActionFactory<CLaunchObjectLoadDialogAction>::Create},
    {"DisplayObjectSaveDialog", TCustomActionFactory<CLaunchObjectSaveDialogAction>::Create},
    {"CopyObject", TCustomActionFactory<CObjectCopyAction>::Create},
    {"PasteObject", TCustomActionFactory<CObjectPasteAction>::Create}};

} // namespace
} // namespace Brisk::AppEngine
