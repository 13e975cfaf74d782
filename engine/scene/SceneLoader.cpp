/*
 * Opens and closes scenes while the game runs. Load puts a request into a list and has its file
 * read by a job; when that is done, Begin starts the asset preload and the reader. Advance runs in
 * the Loading phase, builds in small steps what is ready, and lets Open put the finished scene in
 * place. Closing waits for Advance as well, and handles only look at the shared state of their
 * load.
 */
#include "engine/scene/SceneLoader.h"

#include "engine/object/Guard.h"
#include "engine/object/JobPool.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Loop.h"
#include "engine/object/Memory.h"
#include "engine/scene/AssetPreload.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentReader.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/scene/SceneFile.h"

#include <algorithm>
#include <chrono>

namespace Engine {

Event<std::string> SceneLoader::SceneOpened, SceneLoader::SceneClosed, SceneLoader::ActiveSceneChanged;

// One request, from asking to opening or failing. The list, the job's callbacks and the handles
// share it, so it outlives its place in the list as long as somebody holds it.
struct SceneLoad {
    // The order counts: IsOver takes everything from Done on as ended.
    enum class Step { Reading, Decoding, Building, Done, Failed };

    std::string Name, Wanted;  // as it was asked for, perhaps with its folder
    SceneMode Mode = SceneMode::Single;
    int Priority = 100;
    int Number = 0;
    Step At = Step::Reading;
    std::string Error;
    std::weak_ptr<Scene> Opened;

    // What was read on another thread. Until then the main thread doesn't touch it.
    std::string Path, ReadError;
    ContentNode File;
    std::vector<AssetNeed> Needs;
    std::size_t ObjectCount = 0;

    std::shared_ptr<AssetPreload> Preload;
    std::unique_ptr<ContentReader> Reader;
    std::size_t BuiltCount = 0;

    ~SceneLoad() { Discard(); }
    bool IsOver() const { return At >= Step::Done; }
    // What was built for a scene that never opens.
    void Discard() {
        // Open drops the reader once the scene has the roots, so a load that succeeded destroys
        // nothing here.
        if (!Reader) return;
        for (Object* root : Reader->TakeRoots()) Lifecycle::DestroyNow(*root);
        Reader = nullptr;
    }
    // May come at any step before the end. If the file is still being read, the job goes on, and
    // its second callback sees that the load is over.
    void Fail(std::string error) {
        Discard();
        Error = std::move(error);
        At = Step::Failed;
    }
    void Read();
    void Begin();
    bool BuildNext();
    void Open();
};

namespace {

std::vector<std::shared_ptr<SceneLoad>> loads;
std::vector<std::weak_ptr<Scene>> closing;

// "Village" and "scenes/Village" mean the same. If the file isn't directly there, the first one in
// any folder below that ends in "/Village.yaml" is taken; the result is empty when there is none.
std::string FileOf(std::string name) {
    if (name.starts_with("scenes/")) name.erase(0, 7);
    if (const auto direct = AssetStore::FindFile("scenes/" + name + ".yaml"); !direct.empty()) return direct;
    for (const std::string& path : AssetStore::FilesBelow("scenes", ".yaml"))
        if (path.ends_with("/" + name + ".yaml")) return AssetStore::FindFile(path);
    return {};
}

// Counts children written as a map and as a list, at every depth: one object with two children
// makes 3. Progress is measured against it.
std::size_t CountObjects(const ContentNode& children) {
    std::size_t count = 0;
    const auto add = [&](const ContentNode& child) {
        const ContentNode* below = child.Find("children");
        count += 1 + (below ? CountObjects(*below) : 0);
    };
    for (const auto& [name, child] : children.Entries()) add(child);
    for (const ContentNode& child : children.Items()) add(child);
    return count;
}

// Events come when the scenes are as they will stay: a listener may make objects.
struct Changes {
    std::vector<std::string> Closed;
    bool IsActiveChanged = false;

    void Close(Scene& scene) {
        // Whether it is active and what it is called must be asked before the scene is closed.
        IsActiveChanged |= &Scene::Active() == &scene;
        Closed.push_back(scene.Name());
        Scene::Close(scene);
    }
    void Announce() const {
        for (const std::string& name : Closed) SceneLoader::SceneClosed.Invoke(name);
        // With no scene left open there is no active one to name.
        if (IsActiveChanged && !Scene::Open().empty()) SceneLoader::ActiveSceneChanged.Invoke(Scene::Active().Name());
    }
};

}

void SceneLoad::Read() {
    Path = FileOf(Wanted);  // searches folders: nothing that a frame could wait for
    if (Path.empty()) throw ArgumentError("there is no scene \"" + Name + "\"");
    File = ReadSceneFile(Path);
    if (const ContentNode* objects = File.Find("objects")) {
        Needs = AssetNeeds::OfObjects(*objects, File.Find("families"));
        ObjectCount = CountObjects(*objects);
    }
}

void SceneLoad::Begin() {
    Preload = AssetPreload::Begin(Needs);
    Reader = std::make_unique<ContentReader>(Path);
    // The reader keeps pointers to these nodes, so File must stay untouched until the reader is
    // gone.
    Reader->AddScene(File);
    At = Step::Decoding;
}

bool SceneLoad::BuildNext() {
    // Does one small step, so that Advance can look at the clock between two. Objects wait until
    // the preload has nothing more to make; false means that both are finished.
    if (Preload->MakeNext()) return true;
    if (!Reader->BuildNext()) return false;
    ++BuiltCount;
    return true;
}

void SceneLoad::Open() {
    // Comes before any old scene is closed: if it throws, the load fails and the old scenes still
    // stand.
    Reader->ResolveReferences();
    Reader->ReportMistakes();
    Changes changes;
    // Additional scenes that were asked for later than this one are spared, since they belong
    // beside it. The loop that closes the old scenes holds each by a shared pointer of its own, so
    // that it lives until Close returns.
    if (Mode == SceneMode::Single) {
        // It also ends what began beside the old scenes.
        for (const auto& other : loads)
            if (other->Mode == SceneMode::Additional && other->Number < Number && !other->IsOver())
                other->Fail("another scene took its place");
        while (!Scene::Open().empty()) changes.Close(*std::shared_ptr<Scene>(Scene::Open().back()));
    }
    const auto scene = Scene::Add(Name);
    Opened = scene;
    if (Mode == SceneMode::Single) {
        Scene::SetActive(*scene);
        changes.IsActiveChanged = true;
    }
    const auto roots = Reader->TakeRoots();
    for (Object* root : roots) Scene::MoveObject(*root, *scene);
    // Goes before the nodes below, which it points to.
    Reader = nullptr;
    Preload = nullptr;
    File = {};  // whoever keeps the handle needs none of it
    Needs = {};
    // Set before the events, so that a listener who asks the handle finds the scene open and one
    // who unloads it closes it instead of failing the load.
    At = Step::Done;
    changes.Announce();
    // The objects were dormant until now. They wake when all of them stand in the scene and the
    // old ones have been announced as closed, and before SceneOpened tells others about them.
    Lifecycle::Awaken(roots);
    PersistentGuid::CheckScene(*scene);
    SceneLoader::SceneOpened.Invoke(Name);
    // Only now, since much of the old scene's is the new one's too.
    if (Mode != SceneMode::Single) return;
    AssetStore::ReleaseUnused();
    Memory::GiveBackFreed();
}

// One round of closing and building. With isLimited it stops when the time or the steps of this
// frame are used up; without, it builds all that is ready.
static void Advance(bool isLimited) {
    Changes changes;
    // The list is taken away first, so what a callback unloads waits for the next round. A scene
    // that was unloaded twice or has closed meanwhile is skipped.
    for (const auto& weak : std::exchange(closing, {}))
        if (const auto scene = weak.lock(); scene && !SceneClosing(weak).IsDone()) changes.Close(*scene);
    changes.Announce();

    // Players need an even pace, but where a scene takes the place of all others they only wait for it. Tests and scripts, which have no
    // threads, need the same game on every machine.
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::microseconds BesideTheGame(1000), WhileHeWaits(8000);
    const auto begin = Clock::now();
    int steps = 0;
    // Time and steps count from the start of the round, not for each load. If a single scene has
    // used 3 ms and opened, an additional one after it gets one step and then pauses, as its 1 ms
    // is over.
    const auto mustPause = [&](const SceneLoad& load) {
        const auto allowed = load.Mode == SceneMode::Single ? WhileHeWaits : BesideTheGame;
        return isLimited && (JobPool::HasThreads() ? Clock::now() - begin >= allowed : ++steps >= 1000);
    };
    // Higher priorities go first; being stable, the sort keeps equal ones in the order in which
    // they were asked for.
    std::stable_sort(loads.begin(), loads.end(), [](const auto& a, const auto& b) { return a->Priority > b->Priority; });
    // By index, since callbacks of a new scene may ask for more.
    for (std::size_t i = 0; i < loads.size(); ++i) {
        // A copy, since a callback may add to the list and move its elements.
        const auto load = loads[i];
        if (load->At == SceneLoad::Step::Decoding && load->Preload->IsDone()) load->At = SceneLoad::Step::Building;
        // An earlier single scene would close this one again or make it fail, so it has to open
        // first. With single load 3 unfinished, load 4 waits even if its priority is higher, while
        // load 2 goes on.
        const bool mustWait = std::any_of(loads.begin(), loads.end(),
            [&](const auto& other) { return other->Mode == SceneMode::Single && other->Number < load->Number && !other->IsOver(); });
        if (load->At != SceneLoad::Step::Building || mustWait) continue;
        try {
            // One step at least, else a slow machine would never get there.
            bool isBuilt = false;
            do isBuilt = !load->BuildNext();
            while (!isBuilt && !mustPause(*load));
            // Ends the whole round, not just this load: the pause holds for everything after it
            // too.
            if (!isBuilt) break;
            load->Open();
            // The loop's increment wraps this to 0, so all loads are looked at again from the
            // start.
            i = static_cast<std::size_t>(-1);  // others may have waited for this one
        } catch (...) {
            // Destroys what was built so far; the round then goes on with the other loads.
            load->Fail("the scene can't be built");
            Errors::ReportCurrent("scene " + load->Name);
        }
    }
    // Handles still hold their load and can read its result.
    std::erase_if(loads, [](const auto& load) { return load->IsOver(); });
}

SceneHandle SceneLoader::Load(const std::string& name, SceneMode mode, int priority) {
    static int number = 0;
    const auto load = std::make_shared<SceneLoad>();
    // "towns/Village" gives "Village". Without a slash rfind returns npos, and npos + 1 is 0, so
    // the whole name stays.
    load->Name = name.substr(name.rfind('/') + 1);
    load->Wanted = name;
    load->Mode = mode;
    load->Priority = priority;
    load->Number = ++number;
    loads.push_back(load);
    JobPool::Run(
        [load] {
            try {
                load->Read();
            } catch (const std::exception& error) {
                // Kept as text for the second callback, which fails the load and reports it; an
                // empty text there means that reading went well.
                load->ReadError = error.what();
            }
        },
        [load] {
            // It may have been unloaded or replaced while its file was read, and Begin would bring
            // it back to life.
            if (load->IsOver()) return;
            if (load->ReadError.empty()) return load->Begin();
            load->Fail(load->ReadError);
            Errors::Report(FormatError(load->Error), "scene " + load->Name);
        });
    return SceneHandle(load);
}

SceneClosing SceneLoader::Unload(const SceneHandle& scene) {
    if (!scene.IsValid()) return {};
    if (!scene.IsDone()) scene._load->Fail("unloaded before it had opened");
    // For a load that never opened this is an empty pointer, which Advance skips and which
    // SceneClosing takes as done.
    closing.push_back(scene._load->Opened);
    return SceneClosing(scene._load->Opened);
}

// An open scene of that name comes first, and only one is closed. If none is open, every
// unfinished load of that name fails, and the empty result counts as done at once.
SceneClosing SceneLoader::Unload(const std::string& name) {
    for (const auto& open : Scene::Open()) {
        if (open->Name() != name) continue;
        closing.push_back(open);
        return SceneClosing(open);
    }
    for (const auto& load : loads)
        if (load->Name == name && !load->IsOver()) load->Fail("unloaded before it had opened");
    return {};
}

bool SceneLoader::IsLoading() { return !loads.empty(); }
bool SceneLoader::Exists(const std::string& name) { return !FileOf(name).empty(); }

void SceneLoader::Install() {
    Loop::AddStep(Phase::Loading, [] { Advance(true); });
}
void SceneLoader::Uninstall() {
    // Emptied before the loads fail. Jobs that still run hold their load themselves and find it
    // over.
    for (const auto& load : std::exchange(loads, {}))
        if (!load->IsOver()) load->Fail("the game ended");
    closing.clear();
    SceneOpened.Clear();
    SceneClosed.Clear();
    ActiveSceneChanged.Clear();
}
// Repeats because one round may only bring a load from reading to decoding, and because callbacks
// can ask for further scenes. It runs at least once, so that waiting closings happen even when
// nothing loads.
void SceneLoader::FinishAll() {
    do {
        JobPool::FinishAll();
        Advance(false);
    } while (!loads.empty());
}

bool SceneClosing::IsDone() const {
    const auto& open = Scene::Open();
    return std::find(open.begin(), open.end(), _scene.lock()) == open.end();
}

bool SceneHandle::IsDone() const { return _load && _load->IsOver(); }
bool SceneHandle::HasSucceeded() const { return _load && _load->At == SceneLoad::Step::Done; }
// Empty while it is still loading as well, so an empty text alone doesn't mean success.
std::string SceneHandle::Error() const { return HasSucceeded() || !IsDone() ? "" : _load->Error; }
std::shared_ptr<Scene> SceneHandle::GetScene() const { return _load ? _load->Opened.lock() : nullptr; }
float SceneHandle::Progress() const {
    if (!_load || _load->At == SceneLoad::Step::Reading) return 0;
    // A failed load counts as 1 too. The checks up to here also keep out loads that have no
    // preload: those still reading, failed early or already open.
    if (IsDone()) return 1;
    // With 10 assets and 9 objects the total is 20; when the assets are made and nothing is built,
    // this gives 0.1 + 0.9 * 10 / 20 = 0.55. The added 1 keeps an empty scene from dividing by
    // zero.
    const auto total = _load->Preload->Count() + _load->ObjectCount + 1;
    return 0.1f + 0.9f * static_cast<float>(_load->Preload->MadeCount() + _load->BuiltCount) / static_cast<float>(total);
}

}
