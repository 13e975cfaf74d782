/*
 * Builds each scene and loads each content asset once, to bring out their mistakes. Scenes are
 * built, shown to `look` and destroyed again; assets go through AssetStore and stay there. Each
 * one runs in a Guard of its own, labelled with its path or key.
 */
#include "engine/scene/ContentCheck.h"

#include "engine/object/Guard.h"
#include "engine/object/Lifecycle.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentReader.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/Template.h"

namespace Engine {

using Look = std::function<void(std::span<Object* const> roots)>;

static void CheckScene(const std::string& path, const Look& look) {
    const ContentNode root = ReadSceneFile(path);
    ContentReader reader(path);
    reader.AddScene(root);
    // All objects are built before references are resolved, since one may point to an object
    // further down in the file.
    while (reader.BuildNext()) {}
    reader.ResolveReferences();
    reader.ReportMistakes();
    const auto roots = reader.TakeRoots();
    // Guarded apart from the rest, so that an error from `look` doesn't keep the roots from being
    // destroyed below.
    if (look) Guard([&] { look(roots); }, [&] { return path; });
    for (Object* object : roots) Lifecycle::DestroyNow(*object);
}

void CheckContent(const Look& look) {
    for (const std::string& path : AssetStore::FilesBelow("scenes", ".yaml"))
        Guard([&] { CheckScene(AssetStore::FindFile(path), look); }, [&] { return path; });
    // These are the keys of content files; assets of loaders with a type of their own, such as
    // pictures, aren't among them.
    for (const std::string& key : AssetStore::Keys(typeid(AssetObject)))
        Guard(
            [&] {
                const auto asset = AssetStore::Load(typeid(AssetObject), key);
                const auto* object = dynamic_cast<const Template*>(asset.get());
                if (!object) return;
                object->Prototype();
                // What a scene was asked for is told there.
                for (const OutsideReference& reference : object->Outside())
                    if (!*reference.WasSought)
                        if (const std::string problem = reference.Resolve(ObjectIndex(std::span<Object* const>())); !problem.empty())
                            Errors::Report(FormatError(problem), "content");
            },
            [&] { return key; });
}

}
