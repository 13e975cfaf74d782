/*
 * Puts the art of worn items on the puppet's front and back rigs, takes it off again, and keeps
 * what that art covers in step: hidden rig parts, the head clothing and the underwear. A load
 * first unloads what is recorded for the equipment type, then starts the art for both rigs, waits
 * for it, and changes what is covered after that. Unloading runs the same steps backwards. Both
 * share _itemVisuals, the recorded visuals by equipment type, and the active flags of the rig
 * parts, from which the underwear is worked out.
 */
#include "engine/draw/Renderer.h"
#include "game/character/ClothingPiece.h"
#include "game/character/RigPartExtensions.h"
#include "game/items/EquipmentType.h"
#include "game/items/ItemVisuals.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/rig/RigHolders.h"
#include "game/presentation/rig/WeaponHolder.h"

namespace Character {

using Task = HumanoidPuppetController::Task;

// The wildcard works on the entry's side alone: an entry marked Both fits whoever asks, but asking
// for Gender::Both finds just the entries marked Both.
static bool Matches(Gender entry, Gender gender) { return entry == Gender::Both || entry == gender; }
// Loading and unloading both turn back for the other two types. What is held goes through
// LoadHandHeldItemVisuals to the weapon holders instead.
static bool IsWorn(EquipmentType type) { return type != EquipmentType::None && type != EquipmentType::HandHeld; }
// Visuals can list hand and belt pieces beside clothing. The loader below skips these four,
// because they belong on weapon holders and not on rig parts.
static bool IsHeld(ClothingPiece piece) {
    return piece == ClothingPiece::HandHeldLeft || piece == ClothingPiece::HandHeldRight || piece == ClothingPiece::SheathedLeft ||
        piece == ClothingPiece::SheathedRight;
}

// --- parts of the rigs ---

static void SetPartsEnabled(const std::vector<RigPartData>& parts, Gender gender, RigPart rigPart, bool enabled) {
    // The loop goes on after a match, since several entries may share a rig part, for instance one
    // for either gender. Entries without an addressable part are passed over.
    for (const RigPartData& part : parts)
        if (part.rigPart == rigPart && Matches(part.gender, gender) && part.addressableRigPart) part.addressableRigPart->SetActive(enabled);
}
void HumanoidPuppetController::SetFrontRigPartEnabled(::Character::Gender gender, RigPart rigPart, bool enabled) {
    SetPartsEnabled(_frontRigParts, gender, rigPart, enabled);
}
void HumanoidPuppetController::SetBackRigPartEnabled(::Character::Gender gender, RigPart rigPart, bool enabled) {
    SetPartsEnabled(_backRigParts, gender, rigPart, enabled);
}
void HumanoidPuppetController::SetRigPartEnabled(::Character::Gender gender, RigPart rigPart, bool enabled) {
    SetFrontRigPartEnabled(gender, rigPart, enabled);
    SetBackRigPartEnabled(gender, rigPart, enabled);
}

// Parts of the other gender keep the state they have, so a change of gender needs one call to
// switch the old skin off and another to switch the new one on.
void HumanoidPuppetController::SetAllSkinPartsEnabled(::Character::Gender gender, bool enabled) {
    for (const auto* parts : {&_frontRigParts, &_backRigParts})
        for (const RigPartData& part : *parts)
            if (RigPartExtensions::IsSkin(part.rigPart) && Matches(part.gender, gender) && part.addressableRigPart)
                part.addressableRigPart->SetActive(enabled);
}

void HumanoidPuppetController::SetAllClothingPiecesEnabled(bool enabled) {
    for (const auto* parts : {&_frontRigParts, &_backRigParts})
        for (const RigPartData& part : *parts)
            if (RigPartExtensions::ToClothingPiece(part.rigPart) != ClothingPiece::None && part.addressableRigPart)
                part.addressableRigPart->SetActive(enabled);
    // Has to come after the loop, because it reads the flags just set there. With the clothing
    // switched off, neither legs nor torso count as shown and the underwear comes on.
    UpdateUnderwear();
    for (const auto& holder : AllWeaponHolders()) holder->SetActive(enabled);
}

// --- putting on ---

Task HumanoidPuppetController::LoadEquipmentItemVisuals(
    EquipmentType equipmentType, Visuals itemVisuals, ::Character::Gender gender, bool enableAfterLoad) {
    // Loads of one equipment type take turns, while different types don't wait for each other. The
    // turn is a local of the coroutine and so is held until the load has ended. Since the wait may
    // be long, the turn and the puppet are both tested after it.
    const auto turn = co_await _equipmentLoads[equipmentType].Take();
    if (turn && Lives()) co_await LoadEquipmentItemVisualsInternal(equipmentType, itemVisuals, gender, enableAfterLoad, true);
}

Task HumanoidPuppetController::LoadEquipmentItemVisualsInternal(
    EquipmentType equipmentType, Visuals itemVisuals, ::Character::Gender gender, bool setItemVisuals, bool enableAfterLoad) {
    if (!IsWorn(equipmentType)) co_return;
    // Comes before the test for null, so loading null visuals simply takes off what was worn.
    UnloadEquipmentItemVisualsInternal(equipmentType);
    if (!itemVisuals) co_return;
    // Recorded before the wait, so that the comparison after it can tell whether this type has
    // been changed or taken off in the meantime.
    if (setItemVisuals) _itemVisuals[equipmentType] = itemVisuals;
    const int owner = _owner;

    std::vector<Task> loads;
    const auto load = [&](const std::vector<RigPartData>& parts, ClothingPiece piece, const Engine::AssetReference& art) {
        // A rig that has no part for the piece just gets no load; the other rig may still have
        // one.
        const auto part = std::find_if(
            parts.begin(), parts.end(), [&](const RigPartData& each) { return each.rigPart == ClothingPieceExtensions::ToRigPart(piece); });
        if (part != parts.end() && part->addressableRigPart)
            loads.push_back(part->addressableRigPart->LoadAssetReference(art, enableAfterLoad));
    };
    for (const auto& piece : itemVisuals->clothingPieces) {
        if (IsHeld(piece.clothingPiece)) continue;
        for (const auto& art : piece.assets) {
            if (!Matches(art.gender, gender)) continue;
            load(_frontRigParts, piece.clothingPiece, art.front);
            load(_backRigParts, piece.clothingPiece, art.back);
        }
    }
    // Nothing is hidden until the art for both rigs has come. Otherwise the body would show gaps
    // where skin is already off and the clothes aren't there yet.
    co_await Engine::WhenAll(loads);
    // Taken off meanwhile, it covers nothing any more.
    if (!IsStillOwnedBy(owner) || (setItemVisuals && _itemVisuals[equipmentType] != itemVisuals)) co_return;
    SetItemVisualsRigPartsToHideEnabled(*itemVisuals, false);
    // These two types decide whether legs and torso are clothed, so the underwear is worked out
    // anew after their parts have changed.
    if (equipmentType == EquipmentType::ChestArmor || equipmentType == EquipmentType::LegArmor) UpdateUnderwear();
    if (equipmentType == EquipmentType::HeadArmor) UpdateHelmetVisibility();
    // New art knows nothing of a fade that is under way, so the current alpha is given to the
    // whole puppet once more.
    if (Alpha < 1) SetAlpha(Alpha);
}

// --- taking off ---

void HumanoidPuppetController::UnloadEquipmentItemVisualsInternal(EquipmentType equipmentType) {
    // The entry leaves the map before anything else happens. So UpdateHelmetVisibility below finds
    // no helmet any more, and the extracted node keeps the visuals alive until this method
    // returns.
    const auto worn = _itemVisuals.extract(equipmentType);
    if (!IsWorn(equipmentType) || !worn || !worn.mapped()) return;
    const Visuals& itemVisuals = worn.mapped();
    // Gender isn't tested here: the art goes from the matching parts of either gender, also when
    // the character's gender has changed since it was loaded.
    for (const auto& piece : itemVisuals->clothingPieces)
        for (const auto* parts : {&_frontRigParts, &_backRigParts})
            for (const RigPartData& part : *parts)
                if (part.rigPart == ClothingPieceExtensions::ToRigPart(piece.clothingPiece) && part.addressableRigPart)
                    part.addressableRigPart->UnloadAsset(true);
    SetItemVisualsRigPartsToHideEnabled(*itemVisuals, true);
    if (equipmentType == EquipmentType::HeadArmor) UpdateHelmetVisibility();
    if (equipmentType == EquipmentType::ChestArmor || equipmentType == EquipmentType::LegArmor) UpdateUnderwear();
}

// The loop ends because unloading removes the entry even when its type isn't a worn one or its
// visuals are null. It takes the first entry anew each time, as the old iterator is no longer
// valid.
void HumanoidPuppetController::UnloadAllEquipmentAssets() {
    while (!_itemVisuals.empty()) UnloadEquipmentItemVisualsInternal(_itemVisuals.begin()->first);
    for (const auto& holder : AllWeaponHolders()) holder->UnloadAsset(true);
    UpdateUnderwear();
}

// --- what covers what ---

void HumanoidPuppetController::SetItemVisualsRigPartsToHideEnabled(const ItemVisuals& itemVisuals, bool enabled) {
    // A hidden helmet covers nothing.
    if (itemVisuals.equipmentType == EquipmentType::HeadArmor && HideHelmet) enabled = true;
    // This is the gender of the appearance data, not the one handed to the loader. The two have to
    // agree, or the art of one gender would hide parts of the other.
    const ::Character::Gender gender = _characterAppearanceData._gender;
    for (const GenderedRigPart& part : itemVisuals.frontRigPartsToHide)
        if (Matches(part.gender, gender)) SetFrontRigPartEnabled(gender, part.rigPart, enabled);
    for (const GenderedRigPart& part : itemVisuals.backRigPartsToHide)
        if (Matches(part.gender, gender)) SetBackRigPartEnabled(gender, part.rigPart, enabled);
}

// For use after something has switched covered parts on again, as SetAllSkinPartsEnabled does:
// what the recorded items hide is switched off once more.
void HumanoidPuppetController::RefreshItemVisualRigPartToHide() {
    for (const auto& [type, itemVisuals] : _itemVisuals)
        if (itemVisuals) SetItemVisualsRigPartsToHideEnabled(*itemVisuals, false);
}

void HumanoidPuppetController::UpdateHelmetVisibility() {
    const ::Character::Gender gender = _characterAppearanceData._gender;
    const auto helmet = _itemVisuals.find(EquipmentType::HeadArmor);
    // Without a helmet the head clothing parts are switched off on both rigs, so that nothing of
    // an earlier one remains in view.
    if (helmet == _itemVisuals.end() || !helmet->second) {
        for (const RigPart part : {RigPart::ClothingHead, RigPart::ClothingHeadGlow, RigPart::ClothingHeadSmoke})
            SetRigPartEnabled(gender, part, false);
        return;
    }
    // Hair or skin and helmet change places: with HideHelmet set, the covered parts come on and
    // the helmet's pieces go off; without it, the other way round.
    SetItemVisualsRigPartsToHideEnabled(*helmet->second, HideHelmet);
    for (const auto& piece : helmet->second->clothingPieces)
        SetRigPartEnabled(gender, ClothingPieceExtensions::ToRigPart(piece.clothingPiece), !HideHelmet);
}

// Whoever is off the screen is switched off as a whole: only the parts' own flags tell what he wears.
void HumanoidPuppetController::UpdateUnderwear() {
    const auto update = [](const std::vector<RigPartData>& parts, const Renderers& tops, const Renderers& bottoms) {
        const auto isShown = [&](std::initializer_list<RigPart> wanted) {
            return std::any_of(parts.begin(), parts.end(), [&](const RigPartData& part) {
                return std::find(wanted.begin(), wanted.end(), part.rigPart) != wanted.end() && part.addressableRigPart &&
                    part.addressableRigPart->ActiveSelf();
            });
        };
        // One clothed leg is enough to take the bottoms away. Each rig is judged by its own parts,
        // so front and back can differ.
        const bool hasLegs = isShown({RigPart::ClothingLegLeft, RigPart::ClothingLegRight});
        const bool hasTorso = isShown({RigPart::ClothingTorso});
        for (const auto& bottom : bottoms)
            if (bottom) bottom->Owner().SetActive(!hasLegs);
        for (const auto& top : tops)
            if (top) top->Owner().SetActive(!hasTorso);
    };
    update(_frontRigParts, _frontUnderwearTops, _frontUnderwearBottoms);
    update(_backRigParts, _backUnderwearTops, _backUnderwearBottoms);
}

}
