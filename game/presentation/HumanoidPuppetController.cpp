/*
 * Dresses a human puppet from an appearance record, and keeps in that record the height, gender
 * and colours set since. LoadCharacterAppearanceData takes its turn, sets the body at once,
 * gathers the loads of face, hair, clothes and hands, and awaits them together. The setters of
 * single parts go through LoadPart, which waits for the picture and then tells whether the puppet
 * still has the same owner; colours are put on afterwards, taken from the record if they changed
 * meanwhile. ResetPuppet raises _owner, so that loads begun before it leave the next owner's
 * puppet alone.
 */
#include "game/presentation/HumanoidPuppetController.h"

#include "engine/draw/Renderer.h"
#include "engine/object/Reflect.h"
#include "game/character/ClothingPiece.h"
#include "game/character/RigPartExtensions.h"
#include "game/items/AppearanceType.h"
#include "game/items/EquipmentType.h"
#include "game/items/ItemVisuals.h"
#include "game/presentation/rig/GenderSwitches.h"
#include "game/presentation/rig/RigHolders.h"
#include "game/presentation/rig/SkinRigPart.h"
#include "game/presentation/rig/WeaponHolder.h"

REFLECT(Character::RigPartData)
    FIELD(gender)
    FIELD(rigPart)
    FIELD(addressableRigPart)
END
REFLECT(Character::HumanoidPuppetController, Character::PuppetController)
    FIELD(_frontGenderSwitch)
    FIELD(_frontRigParts)
    FIELD(_frontUnderwearTops)
    FIELD(_frontUnderwearBottoms)
    FIELD(_extraFrontRenderers)
    FIELD(_frontHairHolder)
    FIELD(_frontFaceHolder)
    FIELD(_frontFaceTattooHolder)
    FIELD(_frontScarHolder)
    FIELD(_frontBeardHolder)
    FIELD(_frontEyesHolder)
    FIELD(_frontNoseHolder)
    FIELD(_frontMouthHolder)
    FIELD(_frontLeftWeaponHolder)
    FIELD(_frontLeftWeaponHolderFlipped)
    FIELD(_frontLeftWeaponHolderSheathed)
    FIELD(_frontLeftWeaponHolderSheathedFlipped)
    FIELD(_frontRightWeaponHolder)
    FIELD(_frontRightWeaponHolderFlipped)
    FIELD(_frontRightWeaponHolderSheathed)
    FIELD(_frontRightWeaponHolderSheathedFlipped)
    FIELD(_frontRightConsumableHolder)
    FIELD(_frontNpcWaistDetailsHolder)
    FIELD(_backGenderSwitch)
    FIELD(_backRigParts)
    FIELD(_backUnderwearTops)
    FIELD(_backUnderwearBottoms)
    FIELD(_extraBackRenderers)
    FIELD(_backFaceTattooHolder)
    FIELD(_backHairHolder)
    FIELD(_backBeardHolder)
    FIELD(_backLeftWeaponHolder)
    FIELD(_backLeftWeaponHolderFlipped)
    FIELD(_backLeftWeaponHolderSheathed)
    FIELD(_backLeftWeaponHolderSheathedFlipped)
    FIELD(_backRightWeaponHolder)
    FIELD(_backRightWeaponHolderFlipped)
    FIELD(_backRightWeaponHolderSheathed)
    FIELD(_backRightWeaponHolderSheathedFlipped)
END

namespace Character {

using Engine::Color;
using Task = HumanoidPuppetController::Task;
using Reference = HumanoidPuppetController::Reference;

// --- his whole look ---

CharacterAppearanceData HumanoidPuppetController::GetAppearanceData(bool deepCopy, bool deepCopyKeepData) const {
    return deepCopy ? _characterAppearanceData.DeepCopy(deepCopyKeepData) : _characterAppearanceData;
}

Task HumanoidPuppetController::LoadCharacterAppearanceData(CharacterAppearanceData record) {
    const auto turn = co_await _recordLoads.Take();
    // The turn is held by this local until the coroutine ends, so the next record waits. Without
    // one, the load was called off while it waited.
    if (!turn || !Lives()) co_return;
    const int owner = _owner;
    // Stored before the setters and loads below: they write colours into it and compare with it,
    // so storing it later would undo a colour given while pictures load.
    _characterAppearanceData = record;
    const Gender gender = record._gender;
    SetHeight(record._height);
    SetGender(gender);
    SetSkinColor(record._skinColor);
    SetLookDirection(record._startLookDirection);
    // Skin goes on everywhere first, then the record's exceptions go off; the other way round they
    // would be lost.
    SetAllSkinPartsEnabled(gender, true);
    if (record._disabledFrontRigParts)
        for (const RigPart part : *record._disabledFrontRigParts) SetFrontRigPartEnabled(gender, part, false);
    if (record._disabledBackRigParts)
        for (const RigPart part : *record._disabledBackRigParts) SetBackRigPartEnabled(gender, part, false);

    // A thing that he wears may take the place of his own hair, beard or tattoo.
    const auto art = [&](AppearanceType type, ClothingPiece piece, const Reference& front, const Reference& back) {
        // A worn thing replaces both sides together: a wig with a front but no back leaves the
        // back empty instead of showing his own hair there.
        const auto worn = record.GetItemVisualsForAppearanceType(type);
        if (!worn) return std::pair(front, back);
        const auto [wornFront, wornBack] = worn->GetFrontAndBackAssetReferencesForClothingPiece(piece, gender);
        return std::pair(Reference(wornFront), Reference(wornBack));
    };
    const auto hair = art(AppearanceType::Hair, ClothingPiece::Hair, record._frontHair, record._backHair);
    const auto beard = art(AppearanceType::Beard, ClothingPiece::Beard, record._frontBeard, record._backBeard);
    const auto tattoo = art(AppearanceType::FaceTattoo, ClothingPiece::FaceTattoo, record._frontFaceTattoo, record._backFaceTattoo);
    // Gathered rather than awaited one by one, so that no picture has to wait for the one before.
    std::vector<Task> loads = {
        SetFrontHairAsset(hair.first, record._hairColor, true),
        SetBackHairAsset(hair.second, record._hairColor, true),
        SetFrontBeardAsset(beard.first, record._beardColor, true),
        SetBackBeardAsset(beard.second, record._beardColor, true),
        SetFrontFaceTattooAsset(tattoo.first, record._tattooColor, true),
        SetBackFaceTattooAsset(tattoo.second, record._tattooColor, true),
        SetFaceAsset(record._frontFace, record._skinColor, true),
        SetScarAsset(record._frontScar, record._skinColor, true),
        SetEyesAsset(record._frontEyes, record._skinColor, record._irisColor, true),
        SetNoseAsset(record._frontNose, record._skinColor, true),
        SetMouthAsset(record._frontMouth, record._skinColor, true),
    };
    // Old clothes go before the new ones are asked for; later, this would take off the new ones
    // too.
    SetAllClothingPiecesEnabled(false);
    UnloadAllEquipmentAssets();
    if (record._equipmentItemVisuals)
        for (const auto& worn : *record._equipmentItemVisuals)
            if (worn) loads.push_back(LoadEquipmentItemVisualsInternal(worn->equipmentType, worn, gender, true, true));
    loads.push_back(LoadLeftHandHeldItemVisuals(record._leftHandHeldItemVisuals, gender));
    loads.push_back(LoadRightHandHeldItemVisuals(record._rightHandHeldItemVisuals, gender));
    loads.push_back(SetWaistDetailsAsset(record._frontWaistDetails, true));
    co_await Engine::WhenAll(loads);
    // A reset during the wait has raised _owner; the puppet may already show somebody else.
    if (!IsStillOwnedBy(owner)) co_return;
    // His whole skin was switched on above; clothes cover parts of it.
    RefreshItemVisualRigPartToHide();
    // New pictures haven't had his alpha yet: at 0.5 it is set again for them, at 1 there is
    // nothing to do.
    if (Alpha < 1) SetAlpha(Alpha);
    CachedBounds.reset();
}

// Empties the holders by the same setters, with an empty reference. On the way white is written
// into the record for hair, beard and iris, while its skin and tattoo colours stay.
Task HumanoidPuppetController::UnloadAssets() {
    std::vector<Task> loads = {
        SetFrontHairAsset({}, Color::White, true),
        SetBackHairAsset({}, Color::White, true),
        SetFrontBeardAsset({}, Color::White, true),
        SetBackBeardAsset({}, Color::White, true),
        SetFaceAsset({}, Color::White, true),
        SetScarAsset({}, Color::White, true),
        SetEyesAsset({}, Color::White, Color::White, true),
        SetNoseAsset({}, Color::White, true),
        SetMouthAsset({}, Color::White, true),
        SetFrontFaceTattooAsset({}, Color::White, true),
        SetBackFaceTattooAsset({}, Color::White, true),
        LoadLeftHandHeldItemVisuals({}, Gender::Male),
        LoadRightHandHeldItemVisuals({}, Gender::Male),
        SetWaistDetailsAsset({}, true),
    };
    SetAllClothingPiecesEnabled(false);
    UnloadAllEquipmentAssets();
    co_await Engine::WhenAll(loads);
    if (Lives()) RefreshItemVisualRigPartToHide();
}

Task HumanoidPuppetController::ResetPuppet() {
    // Raised before the first wait: a load that noted 3 finds 4 when it ends, and stops.
    // UnloadAssets at the end notes 4, so its own work counts.
    ++_owner;
    _recordLoads.CallOff();
    for (auto& [type, loads] : _equipmentLoads) loads.CallOff();
    co_await PuppetController::ResetPuppet();
    _characterAppearanceData = {};
    co_await UnloadAssets();
}

// --- his body ---

void HumanoidPuppetController::SetHeight(float heightInCentimeters) {
    // The same scale on all axes keeps his proportions. Bounds measured at the old size no longer
    // fit and are dropped.
    const float scale = heightInCentimeters * HeightToScale;
    Owner().SetLocalScale({scale, scale, scale});
    _characterAppearanceData._height = heightInCentimeters;
    CachedBounds.reset();
}

void HumanoidPuppetController::SetGender(::Character::Gender gender) {
    // Gender::Both matches neither branch, so the switches stay as they were, though the record
    // takes it.
    for (const auto& mainSwitch : {_frontGenderSwitch, _backGenderSwitch}) {
        if (!mainSwitch) continue;
        if (gender == Gender::Male) mainSwitch->ApplyMaleSpecific();
        if (gender == Gender::Female) mainSwitch->ApplyFemaleSpecific();
    }
    _characterAppearanceData._gender = gender;
}

void HumanoidPuppetController::SetSkinColor(const Color& color) {
    // The cast gives nothing for parts that aren't skin, so others in the same lists keep their
    // colours.
    for (const auto* parts : {&_frontRigParts, &_backRigParts})
        for (const RigPartData& part : *parts)
            if (const auto skin = Engine::RefCast<Rig::SkinRigPart>(part.addressableRigPart)) skin->SetSkinColor(color);
    if (_frontFaceHolder) _frontFaceHolder->SetColor(color);
    if (_frontScarHolder) _frontScarHolder->SetColor(color);
    if (_frontEyesHolder) _frontEyesHolder->SetSkinColor(color);
    if (_frontNoseHolder) _frontNoseHolder->SetColor(color);
    if (_frontMouthHolder) _frontMouthHolder->SetColor(color);
    _characterAppearanceData._skinColor = color;
}

// Paints the front alone, but the record has one hair colour for both sides; SetHairColor keeps
// them alike.
void HumanoidPuppetController::SetFrontHairColor(const Color& color) {
    if (_frontHairHolder) _frontHairHolder->SetColor(color);
    _characterAppearanceData._hairColor = color;
}
void HumanoidPuppetController::SetBackHairColor(const Color& color) {
    if (_backHairHolder) _backHairHolder->SetColor(color);
    _characterAppearanceData._hairColor = color;
}
void HumanoidPuppetController::SetHairColor(const Color& color) {
    SetFrontHairColor(color);
    SetBackHairColor(color);
}
void HumanoidPuppetController::SetBeardColor(const Color& color) {
    for (const auto& holder : {_frontBeardHolder, _backBeardHolder})
        if (holder) holder->SetColor(color);
    _characterAppearanceData._beardColor = color;
}
void HumanoidPuppetController::SetTattooColor(const Color& color) {
    for (const auto& holder : {_frontFaceTattooHolder, _backFaceTattooHolder})
        if (holder) holder->SetColor(color);
    _characterAppearanceData._tattooColor = color;
}
void HumanoidPuppetController::SetEyesIrisColor(const Color& color) {
    if (_frontEyesHolder) _frontEyesHolder->SetIrisColor(color);
    _characterAppearanceData._irisColor = color;
}

// --- his face and hair: a new picture comes without colour, and may come after he was given another one ---

static Color Latest(const Color& asked, const Color& then, const Color& now) { return now == then ? asked : now; }

// The owner is noted before the wait and compared after it. True means that the puppet is still
// his, not that a picture came: a missing holder gives true at once. The arguments are copies,
// since this may run on after the caller's are gone.
Engine::Task<bool> HumanoidPuppetController::LoadPart(Engine::Ref<Rig::AddressableRigPart> part, Reference asset, bool enableAfterLoad) {
    const int owner = _owner;
    if (part) co_await part->LoadAssetReference(std::move(asset), enableAfterLoad);
    co_return IsStillOwnedBy(owner);
}

// The colour goes into the record first and is read back after the load, so the newest wins: asked
// for in red, then given black by SetHairColor while loading, the hair turns black.
Task HumanoidPuppetController::SetFrontHairAsset(Reference asset, Color color, bool enableAfterLoad) {
    _characterAppearanceData._hairColor = color;
    if (!co_await LoadPart(_frontHairHolder, asset, enableAfterLoad)) co_return;
    SetFrontHairColor(_characterAppearanceData._hairColor);
    // Comes after the load, as that may have switched the new hair on.
    UpdateHelmetVisibility();
}
// The back shares _hairColor with the front: while both load, each ends in the colour asked for
// last.
Task HumanoidPuppetController::SetBackHairAsset(Reference asset, Color color, bool enableAfterLoad) {
    _characterAppearanceData._hairColor = color;
    if (!co_await LoadPart(_backHairHolder, asset, enableAfterLoad)) co_return;
    SetBackHairColor(_characterAppearanceData._hairColor);
    UpdateHelmetVisibility();
}
Task HumanoidPuppetController::SetFrontBeardAsset(Reference asset, Color color, bool enableAfterLoad) {
    _characterAppearanceData._beardColor = color;
    if (!co_await LoadPart(_frontBeardHolder, asset, enableAfterLoad)) co_return;
    SetBeardColor(_characterAppearanceData._beardColor);
    UpdateHelmetVisibility();
}
Task HumanoidPuppetController::SetBackBeardAsset(Reference asset, Color color, bool enableAfterLoad) {
    _characterAppearanceData._beardColor = color;
    if (!co_await LoadPart(_backBeardHolder, asset, enableAfterLoad)) co_return;
    SetBeardColor(_characterAppearanceData._beardColor);
    UpdateHelmetVisibility();
}
// For parts whose setter doesn't write the colour into the record. The record's colour is noted
// before the load: if it is unchanged afterwards the asked one is used, otherwise the new one.
// Noted blue and asked for in red, the part becomes red; if the record turned green meanwhile,
// green.
template <class Holder>
Engine::Task<bool> HumanoidPuppetController::LoadColoredPart(
    Engine::Ref<Holder> part, Reference asset, Color color, Color CharacterAppearanceData::* chosen, bool enableAfterLoad) {
    const Color before = _characterAppearanceData.*chosen;
    if (!co_await LoadPart(part, asset, enableAfterLoad)) co_return false;
    if (part) part->SetColor(Latest(color, before, _characterAppearanceData.*chosen));
    co_return true;
}

// The colour asked for here just tints the holder; the record keeps its own tattoo colour.
Task HumanoidPuppetController::SetFrontFaceTattooAsset(Reference asset, Color color, bool enableAfterLoad) {
    if (co_await LoadColoredPart(_frontFaceTattooHolder, asset, color, &CharacterAppearanceData::_tattooColor, enableAfterLoad))
        UpdateHelmetVisibility();
}
Task HumanoidPuppetController::SetBackFaceTattooAsset(Reference asset, Color color, bool enableAfterLoad) {
    if (co_await LoadColoredPart(_backFaceTattooHolder, asset, color, &CharacterAppearanceData::_tattooColor, enableAfterLoad))
        UpdateHelmetVisibility();
}

// Follows _skinColor, so a SetSkinColor during the load wins over the argument. Nothing comes
// after the colouring, so the answer isn't needed.
Task HumanoidPuppetController::SetFaceAsset(Reference asset, Color skinColor, bool enableAfterLoad) {
    co_await LoadColoredPart(_frontFaceHolder, asset, skinColor, &CharacterAppearanceData::_skinColor, enableAfterLoad);
}
Task HumanoidPuppetController::SetScarAsset(Reference asset, Color skinColor, bool enableAfterLoad) {
    co_await LoadColoredPart(_frontScarHolder, asset, skinColor, &CharacterAppearanceData::_skinColor, enableAfterLoad);
}
Task HumanoidPuppetController::SetNoseAsset(Reference asset, Color skinColor, bool enableAfterLoad) {
    co_await LoadColoredPart(_frontNoseHolder, asset, skinColor, &CharacterAppearanceData::_skinColor, enableAfterLoad);
}
Task HumanoidPuppetController::SetMouthAsset(Reference asset, Color skinColor, bool enableAfterLoad) {
    co_await LoadColoredPart(_frontMouthHolder, asset, skinColor, &CharacterAppearanceData::_skinColor, enableAfterLoad);
}
// Eyes have two colours, kept in two ways: the iris goes into the record at once, as hair does;
// the skin is compared before and after, as in LoadColoredPart, since it belongs to the whole
// body.
Task HumanoidPuppetController::SetEyesAsset(Reference asset, Color skinColor, Color irisColor, bool enableAfterLoad) {
    const Color before = _characterAppearanceData._skinColor;
    _characterAppearanceData._irisColor = irisColor;
    if (!co_await LoadPart(_frontEyesHolder, asset, enableAfterLoad) || !_frontEyesHolder) co_return;
    _frontEyesHolder->SetColor(Latest(skinColor, before, _characterAppearanceData._skinColor), _characterAppearanceData._irisColor);
}
// There is no colour to put on, so it doesn't matter afterwards whose puppet it is.
Task HumanoidPuppetController::SetWaistDetailsAsset(Reference asset, bool enableAfterLoad) {
    co_await LoadPart(_frontNpcWaistDetailsHolder, asset, enableAfterLoad);
}

}
