#include "audio/plugin/AudioPluginModel.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "core/EventListener.h"
#include "core/runtime/ObjectFactory.h"
#include "core/serialization/MemDataObject.h"
#include "core/serialization/NamedValue.h"
#include "core/serialization/XmlDataObject.h"
#include "core/system/FileLock.h"
#include "core/system/FilePath.h"
#include "core/system/MTEventProvider.h"
#include "core/system/MessageLoop.h"
#include "core/system/PrivateFile.h"
#include "core/system/SingletonInstance.h"
#include "datamodel/wrappers/PostedCalls.h"
#include "skin/model/NamedObjectsMTProxyFactory.h"
#include "skin/model/PluginModel.h"

#include <map>
#include <string>

namespace Brisk::Audio::Plugin {

using AppEngine::CSkinModel;
using AppEngine::ISkinModel;
using CoreUtilities::CMemMessageLog;

namespace {

using PathGetter = const char* (IAudioPluginDataPath::*)() const;

constexpr uint32_t ErrorMessage = 0;

// The values of a model as the model itself stores them.
struct CStoredValues : public virtual Serialization::ISerializable {
    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return stream.WriteObject("state", state);
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        return stream.ReadObject("state", state);
    }

    CSkinModel::CState state;
};

// Keeps the persistent values of a model in a file: reads them once and writes them after each change. The
// key of an account may be among them. Several processes may have the file open: each writes what it changed
// and leaves alone what others changed.
class CGlobalModelAutoLoadSaveUtility : public virtual Core::IDestroy {
public:
    CGlobalModelAutoLoadSaveUtility(CSkinModel& model, const std::string& folder,
                                    const std::string& modelPath)
        : model_(model), name_(model.GetId()) {
        if (name_.empty())
            name_ = std::unique_ptr<char[]>(System::CFilePath(modelPath.c_str()).GetFileName()).get();
        System::CFilePath path(folder.c_str());
        path.Append((name_ + ".xml").c_str());
        path_ = path.GetString();

        Read(model_);
        KeepState();
        listener_.Follow(model_.GetPersistentChangedEvent());
    }

private:
    void Read(Serialization::IDeSerialize& values) const {
        Serialization::CXmlDataObject file("Global", 0);
        std::string text;
        if (System::ReadPrivateFile(path_.c_str(), text) && file.LoadFromText(text.data(), text.size()))
            file.ReadObject(name_.c_str(), values);
    }
    bool Write(const Serialization::ISerialize& values) const {
        Serialization::CXmlDataObject file("Global", 0);
        char* printed = nullptr;
        const bool isPrinted = file.WriteObject(name_.c_str(), values) && file.SaveToText(printed);
        const std::unique_ptr<char[]> text(printed);
        return isPrinted && System::WritePrivateFile(path_.c_str(), text.get());
    }

    // What could not be written comes with the next change.
    void Save() {
        const System::CFileLock lock(path_.c_str());
        CStoredValues stored;
        Read(stored);
        CSkinModel::CState current;
        model_.GetState(current);
        stored.state.TakeChanges(current, *known_);
        if (Write(stored)) KeepState();
    }
    void KeepState() {
        known_ = std::make_unique<CSkinModel::CState>();
        model_.GetState(*known_);
    }

    CSkinModel& model_;
    // The values as they were read or written last: what differs from them was changed here.
    std::unique_ptr<CSkinModel::CState> known_;
    std::string name_;
    std::string path_;
    Core::TEventListener<CGlobalModelAutoLoadSaveUtility> listener_{this,
                                                                    &CGlobalModelAutoLoadSaveUtility::Save};
};

// Null when the document has errors.
template <class Build>
std::shared_ptr<CSkinModel> BuildModel(System::CMessageLoop& loop, Build build) {
    CMemMessageLog log;
    const auto model = std::make_shared<CSkinModel>(&loop.GetTimerSerializer(), &loop, &log);
    build(*model, log);
    loop.GetTimerSerializer().ResetCounters();
    model->SetMessageLog(nullptr);
    return log.GetCount(ErrorMessage) ? nullptr : model;
}

// A document that all instances of the module share, from the first that asks for it to the last that lets
// go. Only the loop's thread comes here.
template <class OnBuilt>
std::shared_ptr<CSkinModel> GetSharedDocument(System::CMessageLoop& loop, const std::string& path,
                                              OnBuilt onBuilt) {
    static std::map<std::string, std::weak_ptr<CSkinModel>> documents;
    std::weak_ptr<CSkinModel>& known = documents[path];
    std::shared_ptr<CSkinModel> model = known.lock();
    if (model) return model;
    model = BuildModel(loop, [&](CSkinModel& built, Core::IMessageLog& log) {
        AppEngine::LoadSkinModel(path.c_str(), built, log);
    });
    if (model) onBuilt(*model);
    known = model;
    return model;
}

} // namespace

// The documents live on one thread, which all instances of the module share and which runs while any of them
// has a document.
class CAudioPluginModel : public virtual IAudioPluginModel {
public:
    ~CAudioPluginModel() override { Connect(nullptr); }

    ISkinModel* GetLocalModel() const override { return local_.Get(); }
    ISkinModel* GetSharedModel() const override { return shared_.Get(); }
    ISkinModel* GetGlobalModel() const override { return global_.Get(); }
    std::unique_ptr<Runtime::INamedObjectsFactory> CreateGlobalObjects() const override;

    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }
    Core::IEventProvider& GetFilteredChangeEvent() const override { return filteredChangeEvent_; }
    void GetLocalModelPath(char*& path) const override {
        CopyPath(&IAudioPluginDataPath::GetModelFilePath, path);
    }
    void GetSharedModelPath(char*& path) const override {
        CopyPath(&IAudioPluginDataPath::GetSharedModelFilePath, path);
    }
    void GetGlobalModelPath(char*& path) const override {
        CopyPath(&IAudioPluginDataPath::GetGlobalModelFilePath, path);
    }

    void Connect(const CGUIConnections* connections) override;
    void UnloadLocal() override { Unload(local_); }

    // Of the local model; without one it is enabled.
    bool IsEnabled() const override;
    void Enable(bool enable) override;
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }

    // The local model's values. Without one there is nothing to do.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    // A model that any thread may ask for while the loop's thread loads and unloads it.
    class CDocument {
    public:
        CSkinModel* Get() const { return current_; }
        void Set(std::shared_ptr<CSkinModel> model) {
            current_ = model.get();
            // The old model goes last: it may take long.
            model_.swap(model);
        }

    private:
        std::atomic<CSkinModel*> current_{nullptr};
        std::shared_ptr<CSkinModel> model_;
    };

    const char* GetPath(PathGetter getter) const {
        return connections_.dataPaths ? (connections_.dataPaths->*getter)() : "";
    }
    void CopyPath(PathGetter getter, char*& path) const {
        path = Core::CCharString(GetPath(getter)).CreateCopy();
    }

    // Runs a call on the thread of the models and waits for it.
    template <class Call>
    void RunOnLoop(Call call) const {
        DataModel::TCall command(std::move(call));
        loop_.Get().Invoke(&command, false);
    }
    // The same with a model, unless it is missing.
    template <class Call>
    void UseModel(const CDocument& document, Call call) const {
        if (!document.Get()) return;
        RunOnLoop([&] {
            if (CSkinModel* const model = document.Get()) call(*model);
        });
    }

    // Loads a document that is not there yet, when it has a file.
    void Load(CDocument& document, PathGetter path, void (CAudioPluginModel::*load)(const std::string&));
    void LoadLocal(const std::string& path);
    void LoadShared(const std::string& path);
    void LoadGlobal(const std::string& path);
    void Unload(CDocument& document);
    void Listen(CSkinModel& model, bool listen);

    static const char* GetName(const CSkinModel& model) { return *model.GetId() ? model.GetId() : "model"; }

    mutable Core::TSingletonInstance<System::CMessageLoopThread, System::CCriticalSection> loop_;
    CGUIConnections connections_;
    CDocument local_;
    CDocument shared_;
    CDocument global_;
    std::atomic<int> disablings_{0};
    mutable System::CMTEventProvider changeEvent_;
    mutable System::CMTEventProvider filteredChangeEvent_;
    mutable System::CMTEventProvider enableChangedEvent_;
    Core::TCommand<Core::CEventProvider> changeListener_{&changeEvent_, &Core::CEventProvider::Notify};
    Core::TCommand<Core::CEventProvider> filteredListener_{&filteredChangeEvent_,
                                                           &Core::CEventProvider::Notify};
    Core::TCommand<Core::CEventProvider> enableListener_{&enableChangedEvent_, &Core::CEventProvider::Notify};
};

void CAudioPluginModel::Connect(const CGUIConnections* connections) {
    // The local model goes first, since it uses the others, and comes last.
    Unload(local_);
    if (!connections) {
        Unload(shared_);
        Unload(global_);
    }
    connections_ = connections ? *connections : CGUIConnections();
    Load(global_, &IAudioPluginDataPath::GetGlobalModelFilePath, &CAudioPluginModel::LoadGlobal);
    Load(shared_, &IAudioPluginDataPath::GetSharedModelFilePath, &CAudioPluginModel::LoadShared);
    Load(local_, &IAudioPluginDataPath::GetModelFilePath, &CAudioPluginModel::LoadLocal);
}

void CAudioPluginModel::Load(CDocument& document, PathGetter getter,
                             void (CAudioPluginModel::*load)(const std::string&)) {
    const std::string path = GetPath(getter);
    if (document.Get() || path.empty() || !System::CFilePath::Exists(path.c_str())) return;
    RunOnLoop([&] { (this->*load)(path); });
}

void CAudioPluginModel::LoadLocal(const std::string& path) {
    const auto model = BuildModel(loop_.Get(), [&](CSkinModel& built, Core::IMessageLog& log) {
        AppEngine::BuildPluginSkinModel(path.c_str(), built, connections_, log, &changeListener_,
                                        &filteredListener_, shared_.Get(), global_.Get());
    });
    if (!model) return;
    Listen(*model, true);
    model->GetEnableChangedEvent().Connect(enableListener_);
    local_.Set(model);
}

void CAudioPluginModel::LoadShared(const std::string& path) {
    const auto model = GetSharedDocument(loop_.Get(), path, [](CSkinModel&) {});
    if (model) Listen(*model, true);
    shared_.Set(model);
}

// Its changes are no changes of the instance.
void CAudioPluginModel::LoadGlobal(const std::string& path) {
    global_.Set(GetSharedDocument(loop_.Get(), path, [&](CSkinModel& built) {
        const char* const folder = GetPath(&IAudioPluginDataPath::GetPrefsFolderPath);
        if (!*folder) return;
        System::CFilePath::CreateFolder(folder);
        built.AddToDestroyList(new CGlobalModelAutoLoadSaveUtility(built, folder, path));
    }));
}

void CAudioPluginModel::Unload(CDocument& document) {
    UseModel(document, [&](CSkinModel& model) {
        Listen(model, false);
        model.GetEnableChangedEvent().DisconnectAll(&enableListener_);
        document.Set(nullptr);
    });
}

void CAudioPluginModel::Listen(CSkinModel& model, bool listen) {
    const std::pair<Core::IEventProvider&, Core::ICommand&> connections[] = {
        {model.GetPersistentChangedEvent(), changeListener_},
        {model.GetNotifiedChangedEvent(), filteredListener_}};
    for (const auto& [event, listener] : connections)
        listen ? event.Connect(listener) : event.DisconnectAll(&listener);
}

std::unique_ptr<Runtime::INamedObjectsFactory> CAudioPluginModel::CreateGlobalObjects() const {
    ISkinModel* const model = GetGlobalModel();
    if (!model) return nullptr;
    return std::make_unique<AppEngine::CAppNamedObjectsMTProxyFactory>(*model, nullptr);
}

bool CAudioPluginModel::IsEnabled() const {
    bool enabled = true;
    UseModel(local_, [&](const CSkinModel& model) { enabled = model.IsEnabled(); });
    return enabled;
}

void CAudioPluginModel::Enable(bool enable) {
    disablings_ += enable ? -1 : 1;
    // Only that thread can tell who comes last.
    UseModel(local_, [&](CSkinModel& model) { model.Enable(disablings_ == 0); });
}

bool CAudioPluginModel::Serialize(Serialization::IWriteDataStream& stream) const {
    bool written = true;
    UseModel(local_, [&](const CSkinModel& model) { written = stream.WriteObject(GetName(model), model); });
    return written;
}

bool CAudioPluginModel::DeSerialize(const Serialization::IReadDataStream& stream) {
    UseModel(local_, [&](CSkinModel& model) {
        // A damaged state still counts as far as it goes; only none at all means defaults.
        Serialization::CHeldReader reader(&model);
        stream.ReadObject(GetName(model), reader);
        if (!reader.IsHeld() && !stream.IsIncremental()) model.DeSerialize(Serialization::CMemDataObject());
    });
    return true;
}

} // namespace Brisk::Audio::Plugin

template struct Brisk::Runtime::TStaticFactory<Brisk::Audio::Plugin::CAudioPluginModel,
                                               Brisk::Audio::Plugin::IAudioPluginModel>;
