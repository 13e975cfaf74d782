/*
 * Gives a terrain mesh its shader values, and its pictures only while they are needed.
 * SetupMaterial writes the values at once and then requests the reflection and the splat maps;
 * each arrives later through Store, which keeps it and hands it to the material. CleanupMaterial
 * releases the requests and empties both places. GetSplatDataAtUV reads the same stored maps, so
 * its answer depends on what has arrived by then.
 */
#include "game/world/environment/SplatTerrain.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Picture.h"
#include "engine/draw/SortingGroup.h"
#include "engine/draw/Texture.h"
#include "engine/object/JobPool.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "game/util/TextureArrayScriptableObject.h"

#include <algorithm>

REFLECT(World::TextureData)
    FIELD(TextureReference)
    FIELD(SpecularReference)
    FIELD(Tiling)
    FIELD(Offset)
    FIELD(Movement)
END
REFLECT(World::SplatTerrain, Engine::Component)
    FIELD(_sortingGroup)
    FIELD(_meshRenderer)
    FIELD(_textureArray)
    FIELD(_textures)
    FIELD(_reflectionAsset)
    FIELD(_reflectionTiling)
    FIELD(_reflectionOffset)
    FIELD(_reflectionMovement)
    FIELD(_reflectionColor)
    FIELD(_specularPower)
    FIELD(_specularIntensity)
    FIELD(_cameraInfluence)
    FIELD(_splatMapAsset)
    FIELD(_splatMapAsset2)
    FIELD(_splatMapAsset3)
    FIELD(_clearTextureReference)
END
REFLECT(World::TerrainLoader, Engine::Component)
    FIELD(_splatTerrain)
END

namespace World {

using Engine::Asset, Engine::Texture;
using ::Util::ExtensionMethods::Color32;

void SplatTerrain::OnCreated() {
    Component::OnCreated();
    if (!_sortingGroup) _sortingGroup = Owner().Get<Engine::SortingGroup>();
}

void SplatTerrain::OnDestroyed() {
    // Must come before the cleanup, which reaches Material through Store and has to get null from
    // it by now.
    _isBeingDestroyed = true;
    CleanupMaterial();
    Component::OnDestroyed();
}

// Once it goes nobody makes it a material any more.
Engine::Material* SplatTerrain::Material() const { return _isBeingDestroyed || !_meshRenderer ? nullptr : &_meshRenderer->OwnMaterial(); }

// --- the shader's values ---

void SplatTerrain::SetupMaterial() {
    // Held requests mean that the terrain is already set up, so a second call neither clears nor
    // reloads it.
    if (!_meshRenderer || !_loadedHandles.empty()) return;
    CleanupMaterial();
    // Has to follow CleanupMaterial, which switches the group off.
    if (_sortingGroup) _sortingGroup->SetEnabled(true);
    Engine::Material& material = *Material();
    if (_textureArray) material.SetTexture("_Textures", _textureArray->TextureArray());
    for (std::size_t i = 0; i < _textures.size(); ++i) {
        TextureData& data = _textures[i];
        // The shader counts from 1: the first entry sets _Texture1_Index and the keyword
        // USE_TEXTURE_1.
        const std::string number = std::to_string(i + 1), name = "_Texture" + number;
        // The first picture of the array is the clear one, which needs no drawing.
        const auto set = [&](Engine::AssetReference& reference, const char* property, const char* keyword) {
            // This writes into _textures itself. An entry left unset becomes the clear texture,
            // and GetStrongestTexture passes over it when it gets the data.
            if (!reference.IsValid()) reference = _clearTextureReference;
            const int index = _textureArray ? _textureArray->GetIndex(reference) : 0;
            material.SetKeyword(keyword + number, index != 0);
            material.SetInt(name + property, index);
        };
        set(data.TextureReference, "_Index", "USE_TEXTURE_");
        set(data.SpecularReference, "_Spec_Index", "USE_SPECULAR_");
        // Tiling comes first, then offset: a tiling of 2 by 2 with an offset of 0.5 and 0 gives 2,
        // 2, 0.5, 0.
        material.SetVector(name + "_ST", {data.Tiling.X, data.Tiling.Y, data.Offset.X, data.Offset.Y});
        material.SetVector(name + "_Move", {data.Movement.X, data.Movement.Y, 0, 0});
    }
    material.SetTextureScaleAndOffset("_Reflection", _reflectionTiling, _reflectionOffset);
    material.SetVector("_Reflection_Move", {_reflectionMovement.X, _reflectionMovement.Y, 0, 0});
    material.SetColor("_SpecularColor", _reflectionColor);
    material.SetFloat("_SpecularPower", _specularPower);
    material.SetFloat("_SpecularIntensity", _specularIntensity);
    material.SetFloat("_CameraInfluence", _cameraInfluence);
    Load(_reflectionAsset, _reflection, "_Reflection");
    Load(_splatMapAsset, _splatMap, "_Splatmap");
    Load(_splatMapAsset2, _splatMap2, "_Splatmap2");
    Load(_splatMapAsset3, _splatMap3, "_Splatmap3");
}

// Once a request is released its picture reaches nobody: who has left doesn't get the ground afterwards.
void SplatTerrain::Load(const Engine::AssetReference& reference, Asset<Texture>& texture, const char* property) {
    // Without a reference the slot is emptied at once and no request is held.
    if (!reference.IsValid()) return Store(texture, property, {});
    // The callback keeps a reference to a member of this terrain, so the request mustn't outlive
    // it. The handle is held for that, and CleanupMaterial releases it, also on destruction.
    _loadedHandles.push_back(Engine::AssetStore::Request(
        typeid(Texture), reference.RuntimeKey(), {this, [this, &texture, property](std::shared_ptr<const Engine::AssetObject> loaded) {
                                                      // An object that isn't a texture becomes null in the
                                                      // cast and is stored as no picture.
                                                      Store(texture, property, std::dynamic_pointer_cast<const Texture>(loaded));
                                                      // A footstep asks what it treads on, and has no time to read it.
                                                      if (texture && Engine::JobPool::HasThreads() && &texture != &_reflection)
                                                          Engine::JobPool::Run([map = texture] { map->Texels(); }, [] {});
                                                  }}));
}

void SplatTerrain::Store(Asset<Texture>& texture, const char* property, Asset<Texture> loaded) {
    texture = std::move(loaded);
    // With no material, as during destruction, the member alone is changed, which is enough to let
    // go of the picture.
    if (Engine::Material* material = Material()) material->SetTexture(property, texture);
}

void SplatTerrain::CleanupMaterial() {
    // The list is emptied as well as released; handles left in it would make the next
    // SetupMaterial return early.
    for (Engine::AssetRequest& handle : std::exchange(_loadedHandles, {})) handle.Release();
    if (_sortingGroup) _sortingGroup->SetEnabled(false);
    // Requests are released first, so that no late picture fills a slot emptied here.
    Store(_reflection, "_Reflection", {});
    Store(_splatMap, "_Splatmap", {});
    Store(_splatMap2, "_Splatmap2", {});
    Store(_splatMap3, "_Splatmap3", {});
}

// --- what lies where ---

const Asset<Texture>& SplatTerrain::GetSplatmap(int index) const {
    static const Asset<Texture> none;
    return index == 0 ? _splatMap : index == 1 ? _splatMap2 : index == 2 ? _splatMap3 : none;
}

static Color32 TexelAt(const Asset<Texture>& map, float u, float v) {
    if (!map || map->Width() == 0 || map->Height() == 0) return {};  // one without any picture has no size
    const Engine::Picture& picture = map->Texels();
    // Expects a part from 0 to 1. With a size of 256, 0.5 gives 128, and 1 would give 256, one
    // past the end, so it is held at 255.
    const auto place = [](float part, int size) { return std::min(static_cast<int>(part * static_cast<float>(size)), size - 1); };
    const std::uint8_t* texel = picture.At(place(u, picture.Width), place(v, picture.Height));
    return {texel[0], texel[1], texel[2], texel[3]};
}

SplatMapPixelData SplatTerrain::GetSplatDataAtUV(float u, float v) const {
    SplatMapPixelData data;
    // With no map loaded the textures stay empty too, and GetStrongestTexture finds none.
    if (!_splatMap && !_splatMap2 && !_splatMap3) return data;
    // The two lists may differ in length. With 8 textures the last 4 of the 12 places stay empty,
    // and channels that point there are passed over.
    for (std::size_t i = 0; i < std::min(data.Textures.size(), _textures.size()); ++i) data.Textures[i] = _textures[i].TextureReference;
    data.ClearTextureReference = _clearTextureReference;
    for (int map = 0; map < SplatMapPixelData::Maps; ++map)
        data.Distribution[static_cast<std::size_t>(map)] = TexelAt(GetSplatmap(map), std::clamp(u, 0.0f, 1.0f), std::clamp(v, 0.0f, 1.0f));
    return data;
}

// --- who needs it ---

void TerrainLoader::OnTriggerEnter(Engine::Ref<Engine::Collider>) { _splatTerrain->SetupMaterial(); }
// Leaving also ends loads still under way, since the cleanup releases their requests.
void TerrainLoader::OnTriggerExit(Engine::Ref<Engine::Collider>) { _splatTerrain->CleanupMaterial(); }

}
