#include "engine/scene/AssetStore.h"

#include "engine/Engine.h"
#include "engine/object/JobPool.h"
#include "engine/object/Reflect.h"
#include "engine/scene/ContentReader.h"
#include "engine/scene/Template.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <typeindex>

namespace Engine {

namespace {

struct State {
    std::unordered_map<std::type_index, AssetLoader> Loaders;
    // By loader and key: a picture may have the name of a definition.
    std::map<std::pair<std::type_index, std::string>, std::shared_ptr<const AssetObject>> Loaded;
    std::function<std::string(const std::string&)> Redirect;
};
State& Get() {
    static auto& state = *new State();
    return state;
}

// A definition's file, and which of its assets is meant when it holds several.
struct ContentFile {
    std::string Path;
    ContentNode Root;
    std::string Member;
};

std::string ReadText(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    text << file.rdbuf();
    return std::move(text).str();
}

std::shared_ptr<void> DecodeContent(const std::string& key) {
    auto file = std::make_shared<ContentFile>();
    file->Path = AssetStore::FindFile(key + ".yaml");
    if (file->Path.empty()) {
        const auto slash = key.rfind('/');
        if (slash != std::string::npos) {
            file->Path = AssetStore::FindFile(key.substr(0, slash) + ".yaml");
            file->Member = key.substr(slash + 1);
        }
    }
    if (file->Path.empty()) throw ArgumentError("there is no asset \"" + key + "\"");
    file->Root = ParseContent(ReadText(file->Path), file->Path);
    return file;
}

std::shared_ptr<AssetObject> FinishContent(const std::string& key, std::shared_ptr<void> decoded) {
    auto& file = *static_cast<ContentFile*>(decoded.get());
    const ContentNode* root = &file.Root;
    const ContentNode* families = root->Find("families");
    const ContentNode* typeNode = root->Find("type");
    ContentNode member;
    if (!file.Member.empty()) {
        const ContentNode* assets = root->Find("assets");
        const ContentNode* found = assets ? assets->Find(file.Member) : nullptr;
        if (!found) throw ArgumentError("there is no asset \"" + key + "\"");
        root = found;
    }
    // Without a type it is a scene object to copy.
    if (!typeNode) return std::make_shared<Template>(file.Path, *root);
    ContentReader reader(file.Path);
    reader.SetFamilies(families);
    const Type* type = ContentReader::FindType(typeNode->Text(), &Type::Of<AssetObject>());
    if (!type || !type->Is(Type::Of<AssetObject>())) {
        std::vector<std::string> names;
        for (const Type* each : Type::DerivedFrom(Type::Of<AssetObject>())) names.push_back(each->ShortName());
        throw ContentError(file.Path, typeNode->Line(), "\"" + typeNode->Text() + "\" is no kind of asset" + DidYouMean(typeNode->Text(), names));
    }
    ContentNode fields = *root;
    fields.Remove("families");
    fields.Remove("assets");
    auto asset = std::dynamic_pointer_cast<AssetObject>(reader.ReadShared(*type, fields));
    reader.ReportMistakes();
    if (!asset) throw ArgumentError("the asset \"" + key + "\" can't be read");
    return asset;
}

std::vector<std::string> ContentKeys() {
    std::vector<std::string> keys;
    for (const std::string& path : AssetStore::FilesBelow("", ".yaml"))
        if (!path.starts_with("scenes/") && !path.starts_with("texts/")) keys.push_back(path.substr(0, path.size() - 5));
    return keys;
}

const AssetLoader contentLoader{DecodeContent, FinishContent, ContentKeys};

// The loader with the type under which it was added.
std::pair<std::type_index, const AssetLoader*> LoaderFor(const std::type_info& type) {
    const auto found = Get().Loaders.find(type);
    if (found != Get().Loaders.end()) return {found->first, &found->second};
    return {typeid(AssetObject), &contentLoader};
}

std::string Redirected(const std::string& key) { return Get().Redirect ? Get().Redirect(key) : key; }

std::shared_ptr<const AssetObject> Keep(std::type_index loader, const std::string& key, std::shared_ptr<AssetObject> asset) {
    auto& kept = Get().Loaded[{loader, key}];
    if (!kept) {
        if (asset->Key().empty()) asset->SetIdentity(key);
        kept = std::move(asset);
    }
    return kept;
}

}

const std::string& AssetRequest::Error() const {
    static const std::string none;
    return _load ? _load->Error : none;
}

void AssetRequest::WaitNow() const {
    if (_load && _load->State == State::Running) JobPool::FinishAll();
}

std::shared_ptr<const AssetObject> AssetStore::Load(const std::type_info& type, const std::string& wantedKey) {
    const std::string key = Redirected(wantedKey);
    const auto [loaderType, loader] = LoaderFor(type);
    const auto found = Get().Loaded.find({loaderType, key});
    if (found != Get().Loaded.end()) return found->second;
    return Keep(loaderType, key, loader->Finish(key, loader->Decode(key)));
}

AssetRequest AssetStore::Request(const std::type_info& type, const std::string& wantedKey) {
    const std::string key = Redirected(wantedKey);
    const auto [loaderType, loader] = LoaderFor(type);
    AssetRequest request;
    request._load = std::make_shared<AssetRequest::Load>();
    const auto found = Get().Loaded.find({loaderType, key});
    const bool isLoaded = found != Get().Loaded.end();
    struct Decoded {
        std::shared_ptr<void> Data;
        std::string Error;
    };
    const auto decoded = std::make_shared<Decoded>();
    const std::weak_ptr<AssetRequest::Load> weak = request._load;
    auto work = [decoded, key, isLoaded, decode = loader->Decode] {
        if (isLoaded) return;
        try {
            decoded->Data = decode(key);
        } catch (const std::exception& error) {
            decoded->Error = error.what();
        }
    };
    auto finish = [decoded, key, weak, loaderType = loaderType, make = loader->Finish] {
        const auto load = weak.lock();
        if (!load) return;      // released meanwhile
        try {
            const auto kept = Get().Loaded.find({loaderType, key});
            if (kept != Get().Loaded.end()) load->Result = kept->second;
            else if (!decoded->Error.empty()) throw ArgumentError(decoded->Error);
            else load->Result = Keep(loaderType, key, make(key, decoded->Data));
            load->State = AssetRequest::State::Done;
        } catch (const std::exception& error) {
            load->Error = error.what();
            load->State = AssetRequest::State::Failed;
        }
    };
    JobPool::Run(std::move(work), std::move(finish));
    return request;
}

void AssetStore::AddLoader(const std::type_info& type, AssetLoader loader) { Get().Loaders.insert_or_assign(type, std::move(loader)); }
void AssetStore::SetRedirect(std::function<std::string(const std::string&)> redirect) { Get().Redirect = std::move(redirect); }

void AssetStore::Add(std::shared_ptr<const AssetObject> asset) {
    const AssetObject& object = *asset;
    const auto loader = LoaderFor(typeid(object)).first;
    Get().Loaded[{loader, asset->Key()}] = std::move(asset);
}

void AssetStore::ReleaseUnused() {
    // One asset may hold the last handle to another.
    while (std::erase_if(Get().Loaded, [](const auto& entry) { return entry.second.use_count() == 1; })) {}
}

void AssetStore::Clear() {
    // Templates may run code when they go, which may ask for assets.
    const auto loaded = std::move(Get().Loaded);
    Get().Loaded.clear();
    Get().Redirect = nullptr;
}

std::vector<std::string> AssetStore::Keys(const std::type_info& type) {
    const AssetLoader* loader = LoaderFor(type).second;
    return loader->Keys ? loader->Keys() : std::vector<std::string>();
}

std::vector<std::string> AssetStore::Keys() {
    std::set<std::string> keys;
    for (const auto& key : ContentKeys()) keys.insert(key);
    for (const auto& [type, loader] : Get().Loaders)
        if (loader.Keys)
            for (const auto& key : loader.Keys()) keys.insert(key);
    return {keys.begin(), keys.end()};
}

std::vector<AssetStore::Location> AssetStore::Locations(const std::string& key) {
    std::vector<Location> locations;
    if (!FindFile(key + ".yaml").empty()) locations.push_back({key, &typeid(AssetObject)});
    for (const auto& [type, loader] : Get().Loaders) {
        if (!loader.Keys) continue;
        const auto keys = loader.Keys();
        if (std::find(keys.begin(), keys.end(), key) == keys.end()) continue;
        const auto asset = Get().Loaded.find({type, key});
        const AssetObject* loaded = asset != Get().Loaded.end() ? asset->second.get() : nullptr;
        locations.push_back({key, loaded ? &typeid(*loaded) : nullptr});
    }
    return locations;
}

std::string AssetStore::FindFile(const std::string& path) {
    for (const std::string& folder : Options().ContentFolders) {
        const auto file = std::filesystem::path(folder) / path;
        std::error_code ignored;
        if (std::filesystem::is_regular_file(file, ignored)) return file.string();
    }
    return {};
}

std::vector<std::string> AssetStore::FilesBelow(const std::string& folder, std::string_view extension) {
    std::set<std::string> files;
    for (const std::string& root : Options().ContentFolders) {
        std::error_code ignored;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(std::filesystem::path(root) / folder, ignored))
            if (entry.path().extension() == extension) files.insert(std::filesystem::relative(entry.path(), root).generic_string());
    }
    return {files.begin(), files.end()};
}

}
