/*
 * Draws the player on his figures: his own puppet and, while he is the one played, the menu's
 * puppet. LoadLook mends the saved appearance, puts it on the figures and then dresses them
 * through RefreshItemVisuals. RefreshItemVisualForItemSlot picks what counts as worn in a slot and
 * hands it to the equip or unequip method, and both end in ShowInSlot, which passes the art to the
 * figures. EquippedItemVisuals remembers what each slot shows, so it has to change together with
 * the figures. Loads can overlap, so LoadLook and EquipItemVisualsToItemSlot check after waiting
 * whether they should go on.
 */
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/items/AppearanceType.h"
#include "game/items/EquipmentType.h"
#include "game/items/Item.h"
#include "game/items/ItemSlotType.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterCameraController.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/util/StringExtensions.h"

#include <algorithm>

namespace Character {

using enum ::ItemSlotType;
using Visuals = Engine::Asset<ItemVisuals>;
using Figure = Engine::Ref<HumanoidPuppetController>;

// --- his figures ---

Figure Player::HumanoidPuppetController() const { return Engine::RefCast<::Character::HumanoidPuppetController>(PuppetController()); }

// The menu's one shows whoever is played now. While a dungeon loads it is left alone: the other player comes.
static Figure MenuFigure(const Player& player) {
    const auto interface = ::UIManager::Current();
    // Players are compared by address, so for anyone but the current one the answer is null, which
    // Figures then drops.
    const bool isHis = Player::Current() == &player && !::World::Dungeons::DungeonManager::IsLoadingOrUnloadingDungeon();
    return interface && isHis ? interface->UiPlayerPuppet : nullptr;
}
// Gives none, one or two figures, without nulls, so callers can loop over them unchecked. The list
// is built anew at each call, because the menu's figure can pass to another player in between.
std::vector<Figure> Player::Figures() const {
    std::vector<Figure> figures = {HumanoidPuppetController(), MenuFigure(*this)};
    std::erase(figures, Figure());
    return figures;
}

std::string Player::ShownName() const {
    const std::string name = Name();
    // An empty name skips NoParse and stays empty, so a caller can still test for it.
    return name.empty() ? name : ::Util::ExtensionMethods::StringExtensions::NoParse(name);
}

// Stores the player's own choice. ShowHelmet alone changes the figures and leaves this choice
// untouched, which lets SetPreviewItem overrule it for a while and restore it afterwards.
void Player::SetHideHelmet(bool hides) {
    _hideHelmet = hides;
    ShowHelmet(!hides);
}
void Player::ShowHelmet(bool isShown) {
    for (const Figure& figure : Figures()) {
        figure->HideHelmet = !isShown;
        figure->UpdateHelmetVisibility();
    }
}

// The save is taken by value, so the coroutine shares its ownership and the reference into it
// below holds across every wait. The repairs are written into the save itself, not into a copy.
Engine::Task<> Player::LoadLook(Engine::Shared<SaveDataDTO> save) {
    CharacterAppearanceData& look = save->characterAppearanceData;
    // Early characters were saved without one.
    if (!(look._height > 0)) look = _defaultCharacterAppearance;
    // A damaged save makes nobody a giant, or bodiless.
    look._height = std::clamp(look._height, CharacterCameraController::MinHeight, CharacterCameraController::MaxHeight);
    // Any value other than Female, even one outside the enum, ends as Male.
    if (look._gender != ::Character::Gender::Female) look._gender = ::Character::Gender::Male;
    if (look._tattooColor == Engine::Color::Clear) look._tattooColor = CharacterAppearanceData::UsualTattooColor;
    // Has to be set before anything is dressed, since the item art is chosen by it.
    Gender = look._gender;
    std::vector<Engine::Task<>> loads;
    for (const Figure& figure : Figures()) loads.push_back(figure->LoadCharacterAppearanceData(look));
    co_await Engine::WhenAll(loads);
    // The player may have gone while the figures loaded; nothing of his may be touched then.
    if (!Lives()) co_return;
    // From here on GetOnlineCharacterDTO takes the look from the figure instead of the save.
    _hasLook = true;
    // Asked for again after the wait, because another player may have become the current one
    // meanwhile.
    if (const auto figure = MenuFigure(*this))
        if (const auto camera = figure->Owner().FindBelow<CharacterCameraController>(true)) camera->MoveCameraDefault(look._height, true);
    // The figure has just put off all that it wore.
    EquippedItemVisuals.clear();
    // With the map cleared no slot counts as shown, so each worn item is loaded again even without
    // forceEquip.
    co_await RefreshItemVisuals(false);
}

// Reads the look back from his own figure, not the menu's; without that figure the result is a
// default one. With withEquippedItemVisuals the worn items are laid over it from
// EquippedItemVisuals: hair, beard and face tattoo replace the matching art, hand-held items get
// their own fields, and armour goes into a list.
CharacterAppearanceData Player::GetCharacterAppearanceData(bool withEquippedItemVisuals, bool deepCopy, bool deepCopyKeepData) const {
    const Figure figure = HumanoidPuppetController();
    if (!figure) return {};
    CharacterAppearanceData look = figure->GetAppearanceData(deepCopy, deepCopyKeepData);
    if (!withEquippedItemVisuals) return look;
    // A fresh list, so the items added below start from nothing and don't end up in a list the
    // figure may still hold.
    look._equipmentItemVisuals = std::make_shared<std::vector<Visuals>>();
    // Fetches the front and back art for one piece in a single call and writes them straight into
    // the two fields given.
    const auto wear = [&](const Visuals& visuals, ClothingPiece piece, auto& front, auto& back) {
        std::tie(front, back) = visuals->GetFrontAndBackAssetReferencesForClothingPiece(piece, Gender);
    };
    for (const auto& [slot, visuals] : EquippedItemVisuals) {
        if (!visuals) continue;
        switch (slot) {
            case HandHeldLeft: look._leftHandHeldItemVisuals = visuals; break;
            case HandHeldRight: look._rightHandHeldItemVisuals = visuals; break;
            case Hair: wear(visuals, ClothingPiece::Hair, look._frontHair, look._backHair); break;
            case Beard: wear(visuals, ClothingPiece::Beard, look._frontBeard, look._backBeard); break;
            case FaceTattoo: wear(visuals, ClothingPiece::FaceTattoo, look._frontFaceTattoo, look._backFaceTattoo); break;
            case Body:
            case Legs:
            case Feet:
            case Hands:
            case Back:
            case Head:
            case Talisman: look._equipmentItemVisuals->push_back(visuals); break;
            default: break;
        }
    }
    return look;
}

// --- what each slot shows ---

Engine::Task<> Player::RefreshItemVisualForItemSlot(::ItemSlotType slot, bool forceEquip) {
    // The first match wins: the item being tried on, then a relic, then an inventory item. With a
    // preview for Head, a relic and a helmet there, the preview is shown; once it is gone the
    // relic is, and the helmet only without a relic.
    const auto worn = [&]() -> OwnedItem {
        if (_previewItem && _previewItem->equippedInSlot == slot) return _previewItem;
        const OwnedItem relic = GetRelicInSlot(slot);
        return relic ? relic : GetInventoryItemInSlot(slot);
    }();
    if (!worn) return UnequipItemVisualsFromItemSlot(slot);
    const Visuals visuals = worn->item ? worn->item->ItemVisuals : Visuals();
    const auto shown = EquippedItemVisuals.find(slot);
    // Same visuals count as shown even if they come from another item, so swapping two items that
    // look alike loads nothing.
    const bool isShown = shown != EquippedItemVisuals.end() && shown->second == visuals;
    // Waiting on an empty list gives the caller a task with nothing to wait for.
    return isShown && !forceEquip ? Engine::WhenAll(std::vector<Engine::Task<>>()) : EquipItemVisualsToItemSlot(slot, visuals);
}

// Changes nothing unless the save holds the lantern flag and it is true, so EnterArea and ExitArea
// can call this without asking. Putting it out passes nullopt as the waist asset.
void Player::ShowCaveLantern(bool isLit) {
    bool ownsOne = false;
    const auto saves = ::Core::SaveManager::Instance;
    if (!saves || !saves->TryGetValue("$hasCaveLantern", ownsOne) || !ownsOne) return;
    if (const auto puppet = HumanoidPuppetController())
        puppet->SetWaistDetailsAsset(isLit ? std::optional(_caveLantern) : std::nullopt, true);
    if (_caveLanternParticles) _caveLanternParticles->SetActive(isLit);
}

bool Player::ShouldFlyInBattle() const {
    return std::ranges::any_of(EquippedItemVisuals, [](const auto& worn) { return worn.second && worn.second->ShouldFlyInBattle(); });
}

Engine::Task<> Player::RefreshItemVisuals(bool forceEquip) {
    // However it ends, whoever waits for it goes on.
    struct Count {
        int& Running;
        explicit Count(int& running) : Running(running) { ++Running; }
        ~Count() { --Running; }
    } const count(_runningRefreshes);
    // Only slots that hold an item are visited. One that was just emptied has to go through
    // RefreshItemVisualForItemSlot itself to be undressed. All loads are started before the wait,
    // so slots don't queue behind each other.
    std::vector<Engine::Task<>> loads;
    for (const auto* owned : {&Inventory, &Relics})
        for (const OwnedItem& item : *owned)
            if (item->equippedInSlot != None) loads.push_back(RefreshItemVisualForItemSlot(item->equippedInSlot, forceEquip));
    co_await Engine::WhenAll(loads);
}

Engine::Task<> Player::EquipItemVisualsToItemSlot(::ItemSlotType slot, Visuals visuals) {
    if (!visuals) co_return;
    // The new visuals are recorded before any wait, so an overlapping call for this slot already
    // sees them and the check below can tell which call came last.
    const Visuals before = std::exchange(EquippedItemVisuals[slot], visuals);
    // What takes the same place on the figure is replaced there; a cape has to go before wings come.
    if (before && before->equipmentType != visuals->equipmentType) co_await ShowInSlot(slot, before->equipmentType, {});
    const auto now = EquippedItemVisuals.find(slot);
    // While the old piece was being removed the slot may have been emptied or given something
    // else. If A is on its way and B is equipped meanwhile, the map holds B, so A stops here and
    // can't cover it.
    if (!Lives() || now == EquippedItemVisuals.end() || now->second != visuals) co_return;
    co_await ShowInSlot(slot, visuals->equipmentType, visuals);
}

Engine::Task<> Player::UnequipItemVisualsFromItemSlot(::ItemSlotType slot) {
    // Extracting removes the entry at once but keeps its visuals in the handle, whose equipment
    // type is still needed to clear the right place. A slot that showed nothing gives an empty
    // handle and no load.
    const auto shown = EquippedItemVisuals.extract(slot);
    if (shown && shown.mapped()) co_await ShowInSlot(slot, shown.mapped()->equipmentType, {});
}

// None: his own hair and skin.
Engine::Task<> Player::ShowInSlot(::ItemSlotType slot, EquipmentType type, Visuals visuals) {
    // Empty visuals mean taking off. The type is passed separately because they can't tell which
    // piece of armour has to go.
    const auto save = ::Core::SaveManager::Instance ? ::Core::SaveManager::Instance->SaveDataDTO : nullptr;
    // A copy, so the colours and art stay the same during the wait even if the save changes. The
    // colours are his own even when the hair or beard comes from an item.
    const CharacterAppearanceData own = save ? save->characterAppearanceData : CharacterAppearanceData();
    using Reference = CharacterAppearanceData::Reference;
    const auto art = [&](ClothingPiece piece, const Reference& ownFront, const Reference& ownBack) {
        if (!visuals) return std::pair(ownFront, ownBack);
        const auto [front, back] = visuals->GetFrontAndBackAssetReferencesForClothingPiece(piece, Gender);
        return std::pair(Reference(front), Reference(back));
    };
    std::vector<Engine::Task<>> loads;
    for (const Figure& figure : Figures()) switch (slot) {
            case HandHeldLeft: loads.push_back(figure->LoadLeftHandHeldItemVisuals(visuals, Gender)); break;
            case HandHeldRight: loads.push_back(figure->LoadRightHandHeldItemVisuals(visuals, Gender)); break;
            case Hair: {
                const auto [front, back] = art(ClothingPiece::Hair, own._frontHair, own._backHair);
                loads.push_back(figure->SetFrontHairAsset(front, own._hairColor, true));
                loads.push_back(figure->SetBackHairAsset(back, own._hairColor, true));
                break;
            }
            case Beard: {
                const auto [front, back] = art(ClothingPiece::Beard, own._frontBeard, own._backBeard);
                loads.push_back(figure->SetFrontBeardAsset(front, own._beardColor, true));
                loads.push_back(figure->SetBackBeardAsset(back, own._beardColor, true));
                break;
            }
            case FaceTattoo: {
                const auto [front, back] = art(ClothingPiece::FaceTattoo, own._frontFaceTattoo, own._backFaceTattoo);
                loads.push_back(figure->SetFrontFaceTattooAsset(front, own._tattooColor, true));
                loads.push_back(figure->SetBackFaceTattooAsset(back, own._tattooColor, true));
                break;
            }
            case Body:
            case Legs:
            case Feet:
            case Hands:
            case Back:
            case Head:
            case Talisman: loads.push_back(figure->LoadEquipmentItemVisuals(type, visuals, Gender, true)); break;
            // Slots such as the fingers have nothing to draw.
            default: break;
        }
    co_await Engine::WhenAll(loads);
}

// --- trying on ---

void Player::SetPreviewItem(const OwnedItem& item) {
    // Swapped first, because the refreshes below read _previewItem to decide what is worn.
    const OwnedItem before = std::exchange(_previewItem, item);
    // The old slot gets back its real item only if the new preview doesn't cover it. From a Head
    // item to a Body one, Head is restored; from one Head item to another, the last refresh simply
    // replaces it.
    if (before && (!item || item->equippedInSlot != before->equippedInSlot)) {
        ShowHelmet(!_hideHelmet);
        RefreshItemVisualForItemSlot(before->equippedInSlot, false);
    }
    if (!item) return;
    const Visuals visuals = item->item ? item->item->ItemVisuals : Visuals();
    if (visuals && IsCurrent()) {
        // An item that changes the appearance must not be hidden under a helmet, and a helmet
        // being tried on must be seen even if he hides his own. Other items leave the helmet as it
        // is.
        if (visuals->appearanceType != AppearanceType::None) ShowHelmet(false);
        else if (visuals->equipmentType == EquipmentType::HeadArmor) ShowHelmet(true);
    }
    RefreshItemVisualForItemSlot(item->equippedInSlot, false);
}

}
