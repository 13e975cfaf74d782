#pragma once
#include "game/character/CharacterAppearanceData.h"
#include "game/presentation/PuppetController.h"
#include "game/util/LoadTurns.h"

#include <map>

class GenderMainSwitch;
class ItemVisuals;
enum class EquipmentType;
namespace Rig {
class AddressableRigPart;
class BeardHolder;
class EyesHolder;
class FaceHolder;
class HairHolder;
class MouthHolder;
class NoseHolder;
class ScarHolder;
class WaistDetailsHolder;
class WeaponHolder;
}

namespace Character {

enum class ClothingPiece;

// A part of a rig that can change, for one body or for both.
struct RigPartData {
    ::Character::Gender gender = ::Character::Gender::Both;
    ::Character::RigPart rigPart{};
    Engine::Ref<Rig::AddressableRigPart> addressableRigPart;
};

// The puppet of everybody human: a paper doll that an appearance record dresses from head to foot, from the front and from behind.
// Pictures come while the game runs; each operation answers with a task that ends when they are seen.
class HumanoidPuppetController : public PuppetController {
public:
    using Reference = CharacterAppearanceData::Reference;
    using Task = Engine::Task<>;
    using Visuals = Engine::Asset<ItemVisuals>;

    // --- his whole look ---
    // One at a time; of those that wait meanwhile only the newest is shown.
    Task LoadCharacterAppearanceData(CharacterAppearanceData record);
    // A plain copy shares its lists with the puppet; a deep one has its own, or none.
    CharacterAppearanceData GetAppearanceData(bool deepCopy, bool deepCopyKeepData) const;
    Task UnloadAssets();
    // Whatever still waits for this puppet is called off: its next owner has nothing to do with it.
    Task ResetPuppet() override;

    // --- his body ---
    void SetHeight(float heightInCentimeters);
    void SetGender(Gender gender);
    void SetSkinColor(const Engine::Color& color);
    void SetFrontHairColor(const Engine::Color& color);
    void SetBackHairColor(const Engine::Color& color);
    void SetHairColor(const Engine::Color& color);
    void SetBeardColor(const Engine::Color& color);
    void SetTattooColor(const Engine::Color& color);
    void SetEyesIrisColor(const Engine::Color& color);

    // --- his face and hair; none takes them away. The record keeps its own references ---
    Task SetFrontHairAsset(Reference asset, Engine::Color color, bool enableAfterLoad);
    Task SetBackHairAsset(Reference asset, Engine::Color color, bool enableAfterLoad);
    Task SetFrontBeardAsset(Reference asset, Engine::Color color, bool enableAfterLoad);
    Task SetBackBeardAsset(Reference asset, Engine::Color color, bool enableAfterLoad);
    Task SetFrontFaceTattooAsset(Reference asset, Engine::Color color, bool enableAfterLoad);
    Task SetBackFaceTattooAsset(Reference asset, Engine::Color color, bool enableAfterLoad);
    Task SetFaceAsset(Reference asset, Engine::Color skinColor, bool enableAfterLoad);
    Task SetScarAsset(Reference asset, Engine::Color skinColor, bool enableAfterLoad);
    Task SetEyesAsset(Reference asset, Engine::Color skinColor, Engine::Color irisColor, bool enableAfterLoad);
    Task SetNoseAsset(Reference asset, Engine::Color skinColor, bool enableAfterLoad);
    Task SetMouthAsset(Reference asset, Engine::Color skinColor, bool enableAfterLoad);
    Task SetWaistDetailsAsset(Reference asset, bool enableAfterLoad);

    // --- what he wears: one thing of each type; none takes it off. What hands hold isn't worn ---
    Task LoadEquipmentItemVisuals(EquipmentType equipmentType, Visuals itemVisuals, Gender gender, bool enableAfterLoad);
    bool HideHelmet = false;  // takes effect with the next call of:
    void UpdateHelmetVisibility();
    void SetRigPartEnabled(Gender gender, RigPart rigPart, bool enabled);
    void SetFrontRigPartEnabled(Gender gender, RigPart rigPart, bool enabled);
    void SetBackRigPartEnabled(Gender gender, RigPart rigPart, bool enabled);
    void SetAllSkinPartsEnabled(Gender gender, bool enabled);
    void SetAllClothingPiecesEnabled(bool enabled);
    void RefreshItemVisualRigPartToHide();

    // --- what he holds ---
    // Drawn, sheathed, mirrored: each hand has a holder for each, so that nothing loads when he turns or draws.
    Task LoadLeftHandHeldItemVisuals(Visuals itemVisuals, Gender gender);
    Task LoadRightHandHeldItemVisuals(Visuals itemVisuals, Gender gender);
    Task LoadRightConsumableItemVisuals(Visuals itemVisuals, Gender gender);
    // These four take effect with the next call of:
    bool LeftWeaponSheathed = true, RightWeaponSheathed = true;
    bool LeftWeaponHidden = false, RightWeaponHidden = false;
    void SetCorrectWeaponHolderActive();
    // Drinks, eats or uses it. Each callback comes exactly once, whatever becomes of him meanwhile.
    void PerformConsumeAnimation(
        Visuals consumableVisuals, Gender gender, Engine::Callback<void()> onConsume, Engine::Callback<void()> onDone = {});

    Engine::Ref<Rig::WeaponHolder> FrontLeftWeaponHolder() const { return _frontLeftWeaponHolder; }
    Engine::Ref<Rig::WeaponHolder> FrontLeftWeaponHolderFlipped() const { return _frontLeftWeaponHolderFlipped; }
    Engine::Ref<Rig::WeaponHolder> FrontLeftWeaponHolderSheathed() const { return _frontLeftWeaponHolderSheathed; }
    Engine::Ref<Rig::WeaponHolder> FrontLeftWeaponHolderSheathedFlipped() const { return _frontLeftWeaponHolderSheathedFlipped; }
    Engine::Ref<Rig::WeaponHolder> FrontRightWeaponHolder() const { return _frontRightWeaponHolder; }
    Engine::Ref<Rig::WeaponHolder> FrontRightWeaponHolderFlipped() const { return _frontRightWeaponHolderFlipped; }
    Engine::Ref<Rig::WeaponHolder> FrontRightWeaponHolderSheathed() const { return _frontRightWeaponHolderSheathed; }
    Engine::Ref<Rig::WeaponHolder> FrontRightWeaponHolderSheathedFlipped() const { return _frontRightWeaponHolderSheathedFlipped; }

    using PuppetController::SetLookDirection;
    void SetLookDirection(LookDirection direction) override;
    void SetAlpha(float alpha) override;

private:
    using Renderers = std::vector<Engine::Ref<Engine::Renderer>>;

    // --- HumanoidPuppetController.cpp: records, body and face ---
    // False when somebody else has the puppet by then.
    Engine::Task<bool> LoadPart(Engine::Ref<Rig::AddressableRigPart> part, Reference asset, bool enableAfterLoad);
    // In this colour, unless his record was given another one while it loaded.
    template <class Holder>
    Engine::Task<bool> LoadColoredPart(Engine::Ref<Holder> part, Reference asset, Engine::Color color,
        Engine::Color CharacterAppearanceData::* chosen, bool enableAfterLoad);
    bool IsStillOwnedBy(int owner) const { return Lives() && owner == _owner; }

    // --- HumanoidPuppetEquipment.cpp ---
    Task LoadEquipmentItemVisualsInternal(
        EquipmentType equipmentType, Visuals itemVisuals, Gender gender, bool setItemVisuals, bool enableAfterLoad);
    void UnloadEquipmentItemVisualsInternal(EquipmentType equipmentType);
    void UnloadAllEquipmentAssets();
    void SetItemVisualsRigPartsToHideEnabled(const ItemVisuals& itemVisuals, bool enabled);
    void UpdateUnderwear();

    // --- HumanoidPuppetWeapons.cpp ---
    struct HandHolders;
    HandHolders HoldersOf(bool isFront, bool isLeft) const;
    std::vector<Engine::Ref<Rig::WeaponHolder>> AllWeaponHolders() const;
    Task LoadHandHeldItemVisuals(bool isLeft, Visuals itemVisuals, Gender gender);
    Engine::Routine PerformConsumeRoutine(
        Visuals consumableVisuals, Gender gender, Engine::Callback<void()> onConsume, Engine::Callback<void()> onDone);
    void ThrowLeftoverAway(const ItemVisuals& consumableVisuals, bool isMirrored, bool isInBattle);

    Engine::Ref<GenderMainSwitch> _frontGenderSwitch, _backGenderSwitch;
    std::vector<RigPartData> _frontRigParts, _backRigParts;
    Renderers _frontUnderwearTops, _frontUnderwearBottoms, _backUnderwearTops, _backUnderwearBottoms;
    Renderers _extraFrontRenderers, _extraBackRenderers;  // that only fade with him
    Engine::Ref<Rig::HairHolder> _frontHairHolder, _backHairHolder;
    Engine::Ref<Rig::FaceHolder> _frontFaceHolder, _frontFaceTattooHolder, _backFaceTattooHolder;
    Engine::Ref<Rig::ScarHolder> _frontScarHolder;
    Engine::Ref<Rig::BeardHolder> _frontBeardHolder, _backBeardHolder;
    Engine::Ref<Rig::EyesHolder> _frontEyesHolder;
    Engine::Ref<Rig::NoseHolder> _frontNoseHolder;
    Engine::Ref<Rig::MouthHolder> _frontMouthHolder;
    Engine::Ref<Rig::WaistDetailsHolder> _frontNpcWaistDetailsHolder;
    Engine::Ref<Rig::WeaponHolder> _frontLeftWeaponHolder, _frontLeftWeaponHolderFlipped, _frontLeftWeaponHolderSheathed,
        _frontLeftWeaponHolderSheathedFlipped;
    Engine::Ref<Rig::WeaponHolder> _frontRightWeaponHolder, _frontRightWeaponHolderFlipped, _frontRightWeaponHolderSheathed,
        _frontRightWeaponHolderSheathedFlipped;
    Engine::Ref<Rig::WeaponHolder> _frontRightConsumableHolder;
    Engine::Ref<Rig::WeaponHolder> _backLeftWeaponHolder, _backLeftWeaponHolderFlipped, _backLeftWeaponHolderSheathed,
        _backLeftWeaponHolderSheathedFlipped;
    Engine::Ref<Rig::WeaponHolder> _backRightWeaponHolder, _backRightWeaponHolderFlipped, _backRightWeaponHolderSheathed,
        _backRightWeaponHolderSheathedFlipped;

    CharacterAppearanceData _characterAppearanceData;  // what is shown now
    std::map<EquipmentType, Visuals> _itemVisuals;     // the thing of each type that is shown
    int _owner = 0;                                    // grows with each reset
    ::Util::LoadTurns _recordLoads;
    std::map<EquipmentType, ::Util::LoadTurns> _equipmentLoads;

    REFLECTED
};

}
