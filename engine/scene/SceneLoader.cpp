#include "engine/scene/SceneLoader.h"

#include "engine/object/Guard.h"
#include "engine/object/JobPool.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Loop.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentReader.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <sstream>

namespace Engine {

Event<std::string> SceneLoader::SceneOpened, SceneLoader::SceneClosed, SceneLoader::ActiveSceneChanged;

struct SceneLoad {
    std::string Name, Path;
    SceneMode Mode = SceneMode::Single;
    int Priority = 100;
    enum class Step { Reading, Building, Done, Failed } At = Step::Reading;
    std::string Error;
    ContentNode File;
    std::unique_ptr<ContentReader> Reader;
    std::vector<const ContentNode::Entry*> Objects;
    std::vector<Object*> Roots;
    std::weak_ptr<Scene> Opened;

    ~SceneLoad() { Discard(); }
    // What was built for a scene that never opens.
    void Discard() {
        for (Object* root : std::exchange(Roots, {})) Lifecycle::DestroyNow(*root);
    }
    void Fail(std::string error) {
        Discard();
        Error = std::move(error);
        At = Step::Failed;
    }
    bool BuildNext();
    void Open();
};

namespace {

std::vector<std::shared_ptr<SceneLoad>> loads;
std::vector<std::string> closing;

std::string FileOf(const std::string& name) {
    if (const auto direct = AssetStore::FindFile("scenes/" + name + ".yaml"); !direct.empty()) return direct;
    for (const std::string& path : AssetStore::FilesBelow("scenes", ".yaml"))
        if (path.ends_with("/" + name + ".yaml")) return AssetStore::FindFile(path);
    return {};
}

void CloseScene(Scene& scene) {
    const std::string name = scene.Name();
    Scene::Close(scene);
    SceneLoader::SceneClosed.Invoke(name);
}

}

bool SceneLoad::BuildNext() {
    if (Roots.size() == Objects.size()) return false;
    const auto& [name, node] = *Objects[Roots.size()];
    Roots.push_back(Reader->ReadObject(name, node, nullptr));
    return true;
}

void SceneLoad::Open() {
    Reader->ResolveReferences(Roots);
    Reader->ReportMistakes();
    if (Mode == SceneMode::Single) {
        while (!Scene::Open().empty()) CloseScene(*std::shared_ptr<Scene>(Scene::Open().back()));
        AssetStore::ReleaseUnused();
    }
    const auto scene = Scene::Add(Name);
    Opened = scene;
    for (Object* root : Roots) Scene::MoveObject(*root, *scene);
    const auto roots = std::exchange(Roots, {});
    At = Step::Done;
    if (Mode == SceneMode::Single) {
        Scene::SetActive(*scene);
        SceneLoader::ActiveSceneChanged.Invoke(Name);
    }
    Lifecycle::Awaken(roots);
    SceneLoader::SceneOpened.Invoke(Name);
}

static void Advance(double milliseconds) {
    for (const std::string& name : std::exchange(closing, {}))
        if (Scene* scene = Scene::Find(name)) CloseScene(*scene);
    const auto start = std::chrono::steady_clock::now();
    const auto hasTime = [&] { return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() < milliseconds; };
    std::stable_sort(loads.begin(), loads.end(), [](const auto& a, const auto& b) { return a->Priority > b->Priority; });
    for (std::size_t i = 0; i < loads.size(); ++i) {
        const auto load = loads[i];
        if (load->At != SceneLoad::Step::Building) continue;
        // One object at least, else a slow machine would never get there.
        try {
            while (load->BuildNext())
                if (!hasTime()) break;
            if (load->Roots.size() < load->Objects.size()) break;
            if (load->Mode == SceneMode::Single) {
                // It also ends what is still on its way beside the old scenes.
                for (const auto& other : loads)
                    if (other != load && other->Mode == SceneMode::Additional && other->At != SceneLoad::Step::Done) other->Fail("another scene took its place");
            }
            load->Open();
        } catch (...) {
            load->Fail("the scene can't be built");
            Errors::ReportCurrent("scene " + load->Name);
        }
    }
    std::erase_if(loads, [](const auto& load) { return load->At >= SceneLoad::Step::Done; });
}

SceneHandle SceneLoader::Load(const std::string& name, SceneMode mode, int priority) {
    const auto load = std::make_shared<SceneLoad>();
    load->Name = name.substr(name.rfind('/') + 1);
    load->Path = FileOf(name);
    load->Mode = mode;
    load->Priority = priority;
    loads.push_back(load);
    struct Read {
        ContentNode Root;
        std::string Error;
    };
    const auto read = std::make_shared<Read>();
    JobPool::Run(
        [read, path = load->Path] {
            try {
                std::ifstream file(path, std::ios::binary);
                std::ostringstream text;
                text << file.rdbuf();
                read->Root = ParseContent(text.str(), path);
            } catch (const std::exception& error) {
                read->Error = error.what();
            }
        },
        [read, weak = std::weak_ptr(load)] {
            const auto load = weak.lock();
            if (!load || load->At != SceneLoad::Step::Reading) return;
            if (load->Path.empty()) read->Error = "there is no scene \"" + load->Name + "\"";
            if (!read->Error.empty()) {
                load->Fail(read->Error);
                Errors::Report(FormatError(read->Error), "scene " + load->Name);
                return;
            }
            load->File = std::move(read->Root);
            load->Reader = std::make_unique<ContentReader>(load->Path);
            if (const ContentNode* objects = load->File.Find("objects"))
                for (const auto& entry : objects->Entries()) load->Objects.push_back(&entry);
            load->At = SceneLoad::Step::Building;
        });
    return SceneHandle(load);
}

void SceneLoader::Unload(const SceneHandle& scene) {
    if (!scene.IsValid()) return;
    if (!scene.IsDone()) scene.Load()->Fail("unloaded before it had opened");
    else if (const auto opened = scene.GetScene()) closing.push_back(opened->Name());
}
void SceneLoader::Unload(const std::string& name) { closing.push_back(name); }
bool SceneLoader::IsLoading() { return !loads.empty(); }
bool SceneLoader::Exists(const std::string& name) { return !FileOf(name).empty(); }

void SceneLoader::Install() {
    Loop::AddStep(Phase::Loading, [] { JobPool::Deliver(); });
    Loop::AddStep(Phase::Loading, [] { Advance(2); });
}
void SceneLoader::Uninstall() {
    loads.clear();
    closing.clear();
    SceneOpened.Clear();
    SceneClosed.Clear();
    ActiveSceneChanged.Clear();
}
void SceneLoader::FinishAll() {
    do {
        JobPool::FinishAll();
        Advance(1e9);
    } while (!loads.empty());
}

bool SceneHandle::IsDone() const { return _load && _load->At >= SceneLoad::Step::Done; }
bool SceneHandle::HasSucceeded() const { return _load && _load->At == SceneLoad::Step::Done; }
std::string SceneHandle::Error() const { return _load ? _load->Error : ""; }
std::shared_ptr<Scene> SceneHandle::GetScene() const { return _load ? _load->Opened.lock() : nullptr; }
float SceneHandle::Progress() const {
    if (!_load || _load->At == SceneLoad::Step::Reading) return 0;
    if (IsDone()) return 1;
    return 0.2f + 0.75f * static_cast<float>(_load->Roots.size()) / static_cast<float>(std::max<std::size_t>(_load->Objects.size(), 1));
}

}
