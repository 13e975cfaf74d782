/*
 * Turns keys into assets and keeps each made one under its loader's type and its key. Load lets
 * LoaderFor pick a loader and calls Make, which decodes and finishes what isn't in Loaded yet;
 * content files have a loader of their own here. AssetPreload runs the decoding as JobPool jobs
 * and follows the needs they find, and Make picks the results up from the Decoded table. Requests
 * wait in one list until EndRequests, a step of the loading phase, finishes them and calls back.
 */
#include "engine/scene/AssetStore.h"

#include "engine/Engine.h"
#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/JobPool.h"
#include "engine/object/Loop.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetPreload.h"
#include "engine/scene/ContentReader.h"
#include "engine/scene/ContentStyle.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <sstream>
#include <typeindex>

namespace Engine {

namespace {

// By loader and key: a picture may have the name of a definition.
using Place = std::pair<std::type_index, std::string>;

// What a decoding job leaves for the main thread. Error is set when decoding or the search for
// needs threw, and Make looks at it before Data.
struct Decoded {
    std::shared_ptr<void> Data;
    std::string Error;
    std::vector<AssetNeed> Needs;
};

// Only Parsed has a lock, because decoding jobs reach it through Parse. The other tables are used
// without one, so code that runs in a job must keep away from them.
struct State {
    std::map<std::type_index, AssetLoader> Loaders;
    std::map<Place, std::shared_ptr<const AssetObject>> Loaded;
    // Weak, so that decoded data goes with the last preload that holds it. EndRequests sweeps out
    // the expired entries.
    std::map<Place, std::weak_ptr<Decoded>> Decoded;
    // Places whose asset is being made right now; meeting one again means that an asset needs
    // itself.
    std::set<Place> Making;
    // Files that hold several assets, with their texts: each of the assets asks for the file. Some are decoded beside the game.
    std::map<std::string, std::pair<std::string, std::shared_ptr<const ContentNode>>> Parsed;
    std::mutex ParsedMutex;
};
State& Get() {
    // Never deleted, so it still stands while other static objects are destroyed at exit.
    static auto& state = *new State();
    return state;
}

// --- content files ---

struct ContentFile {
    std::string Path;
    std::shared_ptr<const ContentNode> Root;
    // The one that is meant when the file holds several.
    std::string Member;

    // Null when the file has no such member, so FindContent, ReadContent and HasContent test it
    // before they accept a file.
    const ContentNode* Asset() const {
        if (Member.empty()) return Root.get();
        const ContentNode* assets = Root->Find("assets");
        return assets ? assets->Find(Member) : nullptr;
    }
    // None for a scene object to copy, which needs no type.
    const ContentNode* TypeName() const { return Root->Find("type"); }
};

// A file that can't be opened gives an empty text, not an error.
std::string ReadText(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    text << file.rdbuf();
    return std::move(text).str();
}

// Only an "assets:" at the very start of a line counts: "type: Item\nassets:" holds several, an
// indented "  assets:" doesn't.
bool HoldsSeveral(std::string_view text) { return text.starts_with("assets:") || text.find("\nassets:") != std::string::npos; }

std::shared_ptr<const ContentNode> Parse(const std::string& text, const std::string& path) {
    if (!HoldsSeveral(text)) return std::make_shared<ContentNode>(ParseContent(text, path));
    // Held while parsing too, so that jobs which want members of the same file at once parse it a
    // single time.
    const std::lock_guard lock(Get().ParsedMutex);
    auto& [known, root] = Get().Parsed[path];
    // The text is compared as well as the path, so a file that was changed on disk is parsed
    // again. Whoever holds the old root keeps it.
    if (!root || known != text) {
        root = std::make_shared<ContentNode>(ParseContent(text, path));
        known = text;
    }
    return root;
}

// Found without parsing, since a folder may hold much else.
std::string TypeNameIn(const std::string& text) {
    static constexpr std::string_view Entry = "\ntype: ";
    const auto line = ("\n" + text).find(Entry);
    if (line == std::string::npos) return {};
    // The search runs on the text with a newline put before it, so that a first line matches too;
    // the 1 takes that newline off again. For "type: Item # x" the match is at 0, begin is 0 + 7 -
    // 1 = 6, and the name ends at the space at 10.
    const auto begin = line + Entry.size() - 1;
    return text.substr(begin, text.find_first_of(" #\n", begin) - begin);
}

struct ContentPlace {
    std::string Path;
    // The one that is meant when the file holds several.
    std::string Member;
};

// "items/sets/Raven" may be a file of its own, or stand in items/sets.yaml or in any file of the folder items/sets.
ContentPlace FindContent(const std::string& key) {
    if (auto path = AssetStore::FindFile(key + ".yaml"); !path.empty()) return {std::move(path), ""};
    const auto slash = key.rfind('/');
    if (slash == std::string::npos) return {};
    const std::string folder = key.substr(0, slash), member = key.substr(slash + 1);
    // Returned without a look at whether the member is in it; the callers find out through
    // Asset(). The files inside the folder are searched only when this one doesn't exist.
    if (auto path = AssetStore::FindFile(folder + ".yaml"); !path.empty()) return {std::move(path), member};
    for (const std::string& file : AssetStore::FilesBelow(folder, ".yaml")) {
        // Leaves out files in deeper folders. For the folder "items/sets" the search starts at 11,
        // so "items/sets/a/b.yaml" has a slash at 12 and is skipped, while "items/sets/a.yaml" has
        // none.
        if (file.find('/', folder.size() + 1) != std::string::npos) continue;
        const std::string path = AssetStore::FindFile(file), text = ReadText(path);
        // Cheap tests on the text spare most files the parsing. The member's name may also stand
        // at another place in the text, so the parsed file has the last word.
        if (!HoldsSeveral(text) || text.find("  " + member + ":") == std::string::npos) continue;
        if (ContentFile{path, Parse(text, path), member}.Asset()) return {path, member};
    }
    return {};
}

[[noreturn]] void RaiseMissing(const std::string& key) { throw ArgumentError("there is no asset \"" + key + "\""); }

// Decoding step of the content loader. It runs in jobs, so it uses only files and Parse, which
// locks for itself.
std::shared_ptr<ContentFile> ReadContent(const std::string& key) {
    auto [path, member] = FindContent(key);
    if (path.empty()) RaiseMissing(key);
    auto file = std::make_shared<ContentFile>(ContentFile{path, Parse(ReadText(path), path), std::move(member)});
    if (!file->Asset()) RaiseMissing(key);
    return file;
}

bool HasContent(const std::string& key) {
    const auto [path, member] = FindContent(key);
    // A file of its own counts by being there, without being read; a member has to be looked up in
    // the parsed file.
    if (path.empty() || member.empty()) return !path.empty();
    return ContentFile{path, Parse(ReadText(path), path), member}.Asset() != nullptr;
}

// Two cases that must not be mixed up: a file without a type is a Template, while a type name that
// isn't known gives null.
const Type* ContentType(const ContentFile& file) {
    const ContentNode* name = file.TypeName();
    return name ? Type::FindNamed(name->Text(), Type::Of<AssetObject>()) : &Type::Of<Template>();
}

std::shared_ptr<AssetObject> MakeContent(const std::string& key, std::shared_ptr<void> decoded) {
    const auto& file = *static_cast<ContentFile*>(decoded.get());
    const ContentNode* name = file.TypeName();
    if (!name) {
        const ContentNode* families = file.Root->Find("families");
        // A copy, because the parsed root is shared with the other assets of the file and must
        // stay as it is.
        ContentNode root = *file.Asset();
        root.Remove("families");
        return std::make_shared<Template>(file.Path, std::move(root), families ? *families : ContentNode());
    }
    const Type* type = ContentType(file);
    if (!type) {
        std::vector<std::string> names;
        for (const Type* each : Type::DerivedFrom(Type::Of<AssetObject>())) names.push_back(each->ShortName());
        throw ContentError(file.Path, name->Line(), "\"" + name->Text() + "\" is no kind of asset" + DidYouMean(name->Text(), names));
    }
    ContentReader reader(file.Path);
    reader.SetFamilies(file.Root->Find("families"));
    ContentNode fields = *file.Asset();
    // Families went to the reader already. When the key names a file with several, Asset() is the
    // whole root, whose list of members is no field of the asset.
    fields.Remove("families");
    fields.Remove("assets");
    auto asset = std::dynamic_pointer_cast<AssetObject>(reader.ReadShared(*type, fields));
    reader.ReportMistakes();
    if (!asset) throw ArgumentError("the asset \"" + key + "\" can't be read");
    return asset;
}

std::vector<AssetNeed> NeedsOf(const ContentFile& file) {
    const Type* type = ContentType(file);
    // An unknown type isn't reported here. MakeContent raises that error later, with file and
    // line.
    if (!type) return {};
    if (!file.TypeName()) return AssetNeeds::OfObject(*file.Asset(), file.Root->Find("families"));
    return AssetNeeds::OfFields(*type, *file.Asset(), file.Root->Find("families"));
}

std::vector<std::string> ContentKeys() {
    std::vector<std::string> keys;
    for (const std::string& path : AssetStore::FilesBelow("", ".yaml")) {
        if (path.starts_with("scenes/") || path.starts_with("texts/")) continue;
        // Cuts off the five characters of ".yaml": "items/Raven.yaml" becomes "items/Raven".
        const std::string key = path.substr(0, path.size() - 5);
        const std::string text = ReadText(AssetStore::FindFile(path));
        if (!HoldsSeveral(text)) {
            keys.push_back(key);
            continue;
        }
        // Parsed directly and not through Parse, so listing the keys takes no lock and leaves
        // nothing in Parsed.
        const ContentNode root = ParseContent(text, path);
        for (const auto& [member, node] : root.Find("assets")->Entries()) keys.push_back(key + "/" + member);
    }
    return keys;
}

// Not entered in Loaders: LoaderFor falls back to it and files its assets under AssetObject.
// AssetPreload::Add knows it by its address.
const AssetLoader contentLoader{
    [](const std::string& key) -> std::shared_ptr<void> { return ReadContent(key); },
    MakeContent,
    HasContent,
    ContentKeys,
};

// --- finding ---

struct Found {
    std::type_index Kind;
    // Points at contentLoader or into the Loaders map, whose entries don't move when others are
    // added, so a job can hold on to it.
    const AssetLoader* Loader;
};

// When neither the type's own loader nor the content files have the key, the own loader is still
// chosen, and decoding with it raises the error.
Found LoaderFor(const std::type_info& type, const std::string& key) {
    const auto found = Get().Loaders.find(type);
    // What is a file as a rule may also be defined by others, such as a texture that is made of several.
    if (found != Get().Loaders.end() && (found->second.Has(key) || !contentLoader.Has(key))) return {found->first, &found->second};
    // Whoever takes any asset gets the definition, else the picture or sound of that name.
    if (type == typeid(AssetObject) && !contentLoader.Has(key))
        for (const auto& [kind, loader] : Get().Loaders)
            if (loader.Has(key)) return {kind, &loader};
    return {typeid(AssetObject), &contentLoader};
}

std::shared_ptr<const AssetObject> Make(const Place& place, const AssetLoader& loader) {
    const std::string& key = place.second;
    const auto stored = Get().Decoded.find(place);
    const auto decoded = stored != Get().Decoded.end() ? stored->second.lock() : nullptr;
    // A failure in the job is raised again here, where somebody waits for the asset, instead of
    // decoding a second time.
    if (decoded && !decoded->Error.empty()) throw ArgumentError(decoded->Error);
    if (!Get().Making.insert(place).second) throw ArgumentError("the asset \"" + key + "\" needs itself");
    // Holds no object, only the deleter, which takes the place out of Making again on return and
    // on a throw alike. Without it, one failed load would make each later one claim that the asset
    // needs itself.
    const std::shared_ptr<void> making(nullptr, [&](void*) { Get().Making.erase(place); });
    // Without a preload the decoding happens here, on the calling thread.
    auto asset = loader.Finish(key, decoded ? decoded->Data : loader.Decode(key));
    if (asset->Key().empty()) asset->SetIdentity(key);
    // Entered only once it is finished, so a failed asset leaves nothing behind and the next Load
    // tries again.
    Get().Loaded[place] = asset;
    return asset;
}

}

std::shared_ptr<const AssetObject> AssetStore::Load(const std::type_info& type, const std::string& key) {
    const auto [kind, loader] = LoaderFor(type, key);
    const Place place{kind, key};
    const auto found = Get().Loaded.find(place);
    auto asset = found != Get().Loaded.end() ? found->second : Make(place, *loader);
    const AssetObject& object = *asset;
    // The kinds are compared only when both types are known to Type. Otherwise the asset is
    // returned unchecked, and a cast such as the one in LoadAsset gives null if it doesn't fit.
    const Type *wanted = Type::Find(type), *actual = wanted ? Type::Find(typeid(object)) : nullptr;
    if (actual && !actual->Is(*wanted))
        throw ArgumentError("the asset \"" + key + "\" is a " + actual->ShortName() + ", not a " + wanted->ShortName());
    return asset;
}

// --- loading beside the game ---

std::shared_ptr<AssetPreload> AssetPreload::Begin(const std::vector<AssetNeed>& needs) {
    auto preload = std::make_shared<AssetPreload>();
    // Without threads the preload stays empty, and Load does the decoding when the request ends.
    if (JobPool::HasThreads())
        for (const AssetNeed& need : needs) preload->Add(need);
    return preload;
}

void AssetPreload::Add(const AssetNeed& need) {
    const std::string& key = need.Key;
    const auto found = LoaderFor(*need.Type, key);
    const Place place{found.Kind, key};
    // Drops repeated needs, and also ends the recursion when assets refer to each other in a
    // circle.
    if (!_known.insert(place).second) return;
    if (Get().Loaded.contains(place)) {
        // Already loaded, so there is nothing to make. Only kinds that may let go of their data
        // are decoded again, and the preload just counts the job without keeping its result.
        if (!found.Loader->MayLetGo) return;
        ++_running;
        JobPool::Run([key, loader = found.Loader] { loader->Decode(key); }, [self = shared_from_this()] { --self->_running; });
        return;
    }
    _needs.push_back(need);
    // Follows the needs of the decoded file and holds on to the data, as the table has only a weak
    // pointer to it. The bare `this` is valid in the completion below because `self` goes with it.
    const auto keep = [this](std::shared_ptr<Decoded> decoded) {
        for (const AssetNeed& next : decoded->Needs) Add(next);
        _decoded.push_back(std::move(decoded));
    };
    // The lookup leaves an empty entry when there was none; the completion fills it, or
    // EndRequests removes it as expired.
    if (auto decoded = Get().Decoded[place].lock()) return keep(std::move(decoded));  // another load has it
    const auto decoded = std::make_shared<Decoded>();
    ++_running;
    JobPool::Run(
        [decoded, key, loader = found.Loader] {
            try {
                decoded->Data = loader->Decode(key);
                if (loader == &contentLoader) decoded->Needs = NeedsOf(*static_cast<ContentFile*>(decoded->Data.get()));
            } catch (const std::exception& error) {
                decoded->Error = error.what();
            }
        },
        [self = shared_from_this(), decoded, place, keep] {
            // Counted down before `keep` may start jobs for further needs. Both happen in one
            // call, so the count isn't looked at in between.
            --self->_running;
            Get().Decoded[place] = decoded;
            keep(decoded);
        });
}

bool AssetPreload::MakeNext() {
    // Goes from the back: with three needs the indices are 2, 1 and 0, then it returns false.
    // Needs that were added after the start would shift the index, so it is called only when the
    // preload is done.
    if (_made == _needs.size()) return false;
    // The last ones were found in the first ones, which then find them made.
    const AssetNeed& need = _needs[_needs.size() - ++_made];
    try {
        const auto asset = AssetStore::Load(*need.Type, need.Key);
        if (const auto* object = dynamic_cast<const Template*>(asset.get())) object->Prototype();
    } catch (const std::exception&) {
        // Whoever names it reports it, with the place.
    }
    return true;
}

// The copies here share their Load with the caller's request, so they keep it alive until
// EndRequests has answered it.
static std::vector<AssetRequest> requests;

AssetRequest AssetStore::Request(
    const std::type_info& type, const std::string& key, Callback<void(std::shared_ptr<const AssetObject>)> ended) {
    AssetRequest request;
    request._load = std::make_shared<AssetRequest::Load>();
    request._load->Ended = std::move(ended);
    request._load->Type = &type;
    request._load->Key = key;
    request._load->Preload = AssetPreload::Begin({{&type, key}});
    requests.push_back(request);
    return request;
}

void AssetRequest::Load::End() {
    // WaitNow may have ended it before. EndRequests then comes here for nothing and goes on to the
    // callback.
    if (At != State::Running) return;
    while (Preload->MakeNext()) {}
    try {
        // MakeNext swallowed the errors, so this call either finds the asset made or raises the
        // error that is kept for the caller.
        Result = AssetStore::Load(*Type, Key);
        At = State::Done;
    } catch (const std::exception& error) {
        Error = error.what();
        At = State::Failed;
    }
    // Lets go of the decoded data, and tells EndRequests that this load is over.
    Preload = nullptr;
}

void AssetStore::EndRequests() {
    // What is asked for meanwhile is answered in the next frame.
    std::vector<AssetRequest> ended;
    // The finished ones are taken out before any callback runs, since a callback may call Request
    // and so change the list.
    std::erase_if(requests, [&](const AssetRequest& request) {
        const auto& load = *request._load;
        const bool isOver = load.IsReleased || !load.Preload || load.Preload->IsDone();
        if (isOver) ended.push_back(request);
        return isOver;
    });
    for (const AssetRequest& request : ended) {
        auto& load = *request._load;
        // Looked at again, because the callback of an earlier request may have released this one.
        if (load.IsReleased) continue;
        load.End();
        Guard([&] { load.Ended(load.Result); }, [&] { return "the end of loading " + load.Key; });
    }
    std::erase_if(Get().Decoded, [](const auto& entry) { return entry.second.expired(); });
}

// Waits in a loop, because delivered jobs may start new ones for the needs they found. The
// callback isn't called here but still comes from EndRequests.
void AssetRequest::WaitNow() const {
    if (GetState() != State::Running) return;
    while (!_load->Preload->IsDone()) JobPool::FinishAll();
    _load->End();
}

void AssetRequest::Release() {
    // Emptied first, so a second Release does nothing. The entry in `requests` stays until
    // EndRequests drops it by the flag.
    const auto load = std::exchange(_load, nullptr);
    if (!load) return;
    load->IsReleased = true;
    load->Result = nullptr;
}

InstanceRequest::InstanceRequest(const std::string& key, Ref<Object> parent) : _made(std::make_shared<Ref<Object>>()) {
    // Remembered now, because the parent may be gone when the template arrives. An empty parent
    // would then look like the wish for a root, and the object would turn up at the top of the
    // scene.
    const bool isRoot = !parent;
    _template = AssetStore::Request(
        typeid(Template), key, {_made, [made = _made.get(), parent, isRoot](std::shared_ptr<const AssetObject> asset) {
                                    if (asset && (isRoot || parent))
                                        *made = Instantiate(Asset<Template>(std::dynamic_pointer_cast<const Template>(asset)), parent);
                                }});
}

void InstanceRequest::Release() {
    // Before the object is destroyed, so that no new one can come after it.
    _template.Release();
    if (_made && *_made) (*_made)->Destroy();
    _made = nullptr;
}

// --- the rest ---

void AssetStore::AddLoader(const std::type_info& type, AssetLoader loader) { Get().Loaders.insert_or_assign(type, std::move(loader)); }

void AssetStore::AddFiles(const std::type_info& type, std::string extension,
    std::function<std::shared_ptr<void>(const std::string&)> decode,
    std::function<std::shared_ptr<AssetObject>(std::shared_ptr<void>)> make) {
    AddLoader(type,
        {
            [extension, decode](const std::string& key) {
                const std::string path = FindFile(key + extension);
                if (path.empty()) RaiseMissing(key);
                return decode(path);
            },
            [make](const std::string&, std::shared_ptr<void> decoded) { return make(std::move(decoded)); },
            [extension](const std::string& key) { return !FindFile(key + extension).empty(); },
            [extension] {
                auto keys = FilesBelow("", extension);
                // `extension` includes its dot, as FilesBelow compares it with the path's
                // extension: "music/Rain.ogg" becomes "music/Rain".
                for (std::string& key : keys) key.resize(key.size() - extension.size());
                return keys;
            },
        });
}

// Must give the same place as LoaderFor, or Add and Release would miss what Load looks up. Types
// without a loader of their own go under AssetObject, like content.
static Place PlaceOf(const AssetObject& asset) {
    const auto found = Get().Loaders.find(typeid(asset));
    return {found != Get().Loaders.end() ? found->first : typeid(AssetObject), asset.Key()};
}

void AssetStore::Add(std::shared_ptr<const AssetObject> asset) {
    // Worked out before the asset is moved away. An asset that is already at this place is
    // replaced, though its holders keep it.
    const Place place = PlaceOf(*asset);
    Get().Loaded[place] = std::move(asset);
}

// The handle must be moved in. A caller that keeps a copy makes the count 3, and the asset stays.
void AssetStore::Release(std::shared_ptr<const AssetObject> asset) {
    if (!asset) return;
    const auto known = Get().Loaded.find(PlaceOf(*asset));
    // Held by the store and this call alone.
    if (known != Get().Loaded.end() && known->second == asset && asset.use_count() == 2) Get().Loaded.erase(known);
}

void AssetStore::ReleaseUnused() {
    // One asset may hold the last handle to another.
    while (std::erase_if(Get().Loaded, [](const auto& entry) { return entry.second.use_count() == 1; })) {}
    // Jobs may be in Parse at this moment. Those that have a root already hold it themselves.
    const std::lock_guard lock(Get().ParsedMutex);
    Get().Parsed.clear();
}

void AssetStore::Install() {
    ContentStyle::Reset();
    Layers::Reset();
    // Added before EndRequests, which can answer a load only after the completions of its jobs
    // have been delivered.
    Loop::AddStep(Phase::Loading, &JobPool::Deliver);
    Loop::AddStep(Phase::Loading, &EndRequests);
}

void AssetStore::Uninstall() {
    requests.clear();
    // Templates may run code when they go, which may ask for assets.
    const auto loaded = std::exchange(Get().Loaded, {});
    for (const auto& [place, asset] : loaded)
        if (const auto* object = dynamic_cast<const Template*>(asset.get())) object->ReleasePrototype();
    Get().Decoded.clear();
}

std::vector<AssetStore::Location> AssetStore::Locations(const std::string& key) {
    std::vector<Location> locations;
    if (contentLoader.Has(key)) {
        const auto file = ReadContent(key);
        const Type* type = ContentType(*file);
        // A definition whose type isn't known is still listed, as a plain AssetObject.
        locations.push_back({key, type ? type->CppType() : typeid(AssetObject)});
    }
    for (const auto& [kind, loader] : Get().Loaders)
        if (loader.Has(key)) locations.push_back({key, kind});
    return locations;
}

std::vector<std::string> AssetStore::Keys(const std::type_info& type) {
    const auto found = Get().Loaders.find(type);
    // A type without a loader gets the keys of all content files, whatever type they name.
    return found != Get().Loaders.end() ? found->second.Keys() : ContentKeys();
}

std::vector<std::string> AssetStore::KeysIn(const std::string& folder, const Type& type) {
    std::vector<std::string> keys, files = FilesBelow(folder, ".yaml");
    if (!FindFile(folder + ".yaml").empty()) files.insert(files.begin(), folder + ".yaml");
    for (const std::string& file : files) {
        const std::string path = FindFile(file), text = ReadText(path);
        if (!Type::FindNamed(TypeNameIn(text), type)) continue;
        const std::string key = file.substr(0, file.size() - 5);
        if (!HoldsSeveral(text)) {
            keys.push_back(key);
            continue;
        }
        // Members go by the folder and not by their file, as FindContent looks them up: Raven in
        // "items/sets.yaml" and Raven in "items/sets/birds.yaml" both give "items/sets/Raven".
        const std::string place = key == folder ? folder : key.substr(0, key.rfind('/'));
        const ContentNode root = ParseContent(text, path);
        for (const auto& [member, node] : root.Find("assets")->Entries()) keys.push_back(place + "/" + member);
    }
    return keys;
}

std::vector<std::string> AssetStore::Keys() {
    // A set, since a definition and a picture of one name would otherwise be listed twice.
    std::set<std::string> all;
    const auto add = [&](const std::vector<std::string>& keys) { all.insert(keys.begin(), keys.end()); };
    add(ContentKeys());
    for (const auto& [kind, loader] : Get().Loaders) add(loader.Keys());
    return {all.begin(), all.end()};
}

std::string AssetStore::FindFile(const std::string& path) {
    // The first folder that has the file wins, so the order of ContentFolders decides which one
    // hides the others.
    for (const std::string& folder : Options().ContentFolders) {
        const auto file = std::filesystem::path(folder) / path;
        std::error_code ignored;
        if (std::filesystem::is_regular_file(file, ignored)) return file.string();
    }
    return {};
}

std::vector<std::string> AssetStore::FilesBelow(const std::string& folder, std::string_view extension) {
    // A path that stands in several content folders is listed once; FindFile then chooses among
    // them. A folder that doesn't exist adds nothing, as its error is ignored.
    std::set<std::string> files;
    for (const std::string& root : Options().ContentFolders) {
        std::error_code ignored;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(std::filesystem::path(root) / folder, ignored))
            if (entry.path().extension() == extension) files.insert(entry.path().lexically_relative(root).generic_string());
    }
    return {files.begin(), files.end()};
}

}
