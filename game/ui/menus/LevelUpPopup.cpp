/*
 * Deals three improvement cards and books the one the player takes, again and again while he has
 * unspent improvements. Open fills and shows the cards; a click or a submit reaches OptionChosen,
 * which books the choice and starts the farewell of the cards, and FinishChoice then deals again
 * or closes. _isProcessingChoice bars further input from the choice until ShowFirstCard clears it.
 */
#include "game/ui/menus/LevelUpPopup.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/RandomStateScope.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/input/GameInput.h"
#include "game/presentation/CharacterView.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

REFLECT(UI::LevelUpPopupEntry, Engine::Component)
    FIELD(_canvasGroup)
    FIELD(_title)
    FIELD(_description)
    FIELD(_picture)
    FIELD(_pictures)
    OPERATION(OnClick)
END
REFLECT(UI::LevelUpPopup, ControllerSupport::PriorityComponent)
    FIELD(_levelUpPopupEntries)
    FIELD(levelupInfoText)
    FIELD(_frame)
    OPERATION(Cancel)
END

namespace UI {

using ::Character::Player;
using ::ControllerSupport::GameInput;
using Improvement = ::Character::CharacterLevelUpImprovement;
using namespace ::Character::CharacterLevelUpImprovementExtensionMethods;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

void LevelUpPopupEntry::Setup(Improvement improvement) {
    _characterLevelUpImprovement = improvement;
    _title->SetText(GetLocalizedTitle(improvement, true));
    _description->SetText(GetLocalizedDescription(improvement));
    // The pictures are counted from the improvement with value 1: value 3 takes _pictures[2].
    // Value 0 wraps round to a huge index, fails the bound check and leaves the picture as it was,
    // like a value beyond the list.
    if (const auto place = static_cast<std::size_t>(improvement) - 1; _picture && place < _pictures.size())
        _picture->SetPicture(_pictures[place]);
    // A card that wasn't taken may still be fading from the last choice. That tween has to go
    // before the alpha is set, or it would fade the card out again; the hits that OptionChosen
    // switched off come back here, too.
    Engine::Tween::KillAll(_canvasGroup.Get());
    _canvasGroup->SetAlpha(1);
    _canvasGroup->SetBlocksHits(true);
    Get<Engine::Button>()->AwaitReader();
}

void LevelUpPopup::OnCreated() {
    PriorityComponent::OnCreated();
    for (const auto& card : _levelUpPopupEntries) card->Callback = {this, &LevelUpPopup::OptionChosen};
}

// It may have made way for a fight while a card was being taken.
void LevelUpPopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    NotificationsManager::StandBeside(_frame);  // what the fight has brought, and below the gate also the way on
    // The farewell can end while the popup is hidden, and FinishChoice does nothing then. The flag
    // is still set, so the next deal or the closing is made up for here.
    if (_isProcessingChoice) FinishChoice();
    GameInput::OnDeviceChanged.Add(Engine::Bind<&LevelUpPopup::OnDeviceChanged>(this));
}

void LevelUpPopup::OnDisabled() {
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&LevelUpPopup::OnDeviceChanged>(this));
    PriorityComponent::OnDisabled();
}

void LevelUpPopup::OnDeviceChanged(ControllerSupport::InputDeviceType device) {
    // Without a pad no card stands out; the index is kept, so a pad picks up at the same card.
    if (!_isProcessingChoice) SetHighlight(_selectedIndex, device == ControllerSupport::InputDeviceType::Gamepad);
}

void LevelUpPopup::Open() {
    SetupOptions();
    UpdateLevelupInfoText();
    Owner().SetActive(true);
    ShowFirstCard();
}

void LevelUpPopup::ShowFirstCard() {
    _isProcessingChoice = false;
    _selectedIndex = 0;
    for (int index = 0; index < std::ssize(_levelUpPopupEntries); ++index) SetHighlight(index, index == 0 && GameInput::IsUsingGamepad());
}

void LevelUpPopup::Close() {
    SetHighlight(_selectedIndex, false);
    Owner().SetActive(false);
    if (Player::Current()->GetAvailableSkillPoints() > 0) ::CharacterView::OpenSkillTree();
}

// --- the cards ---

static constexpr Improvement MainOptions[] = {Improvement::MaxHealth, Improvement::MaxDamage, Improvement::Armor};

// The last main option that isn't dealt yet.
static Improvement OtherMainOption(Improvement first, Improvement second) {
    // Called with the same option twice it leaves out just one: MaxHealth twice gives Armor, the
    // last in the list, and MaxHealth with Armor gives MaxDamage.
    Improvement other = first;
    for (const Improvement option : MainOptions)
        if (option != first && option != second) other = option;
    return other;
}

// Ties a deal to the run's seed in a dungeon, else to the save's, plus the number of choices made:
// seed 1000 with 4 spent gives 1004 each time until the count changes. The sum is taken unsigned,
// so a large seed wraps instead of overflowing.
static int DealSeed() {
    const auto dungeons = ::World::Dungeons::DungeonManager::Instance;
    const int seed = ::World::Dungeons::DungeonManager::IsInDungeon() && dungeons && dungeons->CurrentRunData
        ? dungeons->CurrentRunData->Seed
        : ::Core::SaveManager::Instance->SaveDataDTO->seed;
    return static_cast<int>(static_cast<unsigned>(seed) + static_cast<unsigned>(Player::Current()->GetSpentLevelUpImprovementsCount()));
}

// Number and order of the draws decide which cards a character finds: never change them.
std::array<Improvement, 3> LevelUpPopup::Deal() {
    const ::Util::RandomStateScope random(DealSeed());
    // Improvements that have reached their maximum drop out, so this list can hold one entry or
    // none; the second and third card then fall back on main options.
    std::vector<Improvement> others;
    for (int value = static_cast<int>(Improvement::PrimaryCurrencyDrop); value <= static_cast<int>(Improvement::FocusRegen); ++value) {
        const auto improvement = static_cast<Improvement>(value);
        if (Player::Current()->GetLevelUpImprovementsCountForType(improvement) < GetMaxAmount(improvement)) others.push_back(improvement);
    }
    // Erasing what was drawn keeps the second and third card from being the same.
    const auto drawOther = [&others] {
        const auto drawn = others.begin() + Engine::Random::Range(0, static_cast<int>(others.size()));
        const Improvement improvement = *drawn;
        others.erase(drawn);
        return improvement;
    };
    const Improvement first = MainOptions[Engine::Random::Range(0, static_cast<int>(std::size(MainOptions)))];
    const Improvement second = others.empty() ? OtherMainOption(first, first) : drawOther();
    const Improvement third = others.empty() ? OtherMainOption(first, second) : drawOther();
    return {first, second, third};
}

void LevelUpPopup::SetupOptions() {
    const auto cards = Deal();
    for (std::size_t i = 0; i < cards.size(); ++i) _levelUpPopupEntries[i]->Setup(cards[i]);
}

void LevelUpPopup::UpdateLevelupInfoText() {
    if (!levelupInfoText) return;
    const int health = ::Util::HelperMethods::GetHpPerLevel(Player::Current()->Level());
    levelupInfoText->SetText(::Localization::LocalizationHelper::GetLocalizedString("LevelPopup/Message", health));
}

// --- the choice ---

void LevelUpPopup::OptionChosen(Engine::Ref<LevelUpPopupEntry> card) {
    if (_isProcessingChoice || Player::Current()->UnspentLevelUpImprovements() <= 0) return;
    _isProcessingChoice = true;
    SetHighlight(_selectedIndex, false);
    // Booked before the cards fade, so hiding the popup halfway can't lose the choice.
    Player::Current()->AddLevelUpImprovement(card->CharacterLevelUpImprovement());
    Engine::Sequence farewell;
    for (const auto& each : _levelUpPopupEntries) {
        each->Group()->SetBlocksHits(false);
        if (each != card) farewell.Join(Engine::FadeTo(*each->Group(), 0, 1));
        else
            farewell.Join(Engine::ShakeAnchoredPosition(*each->Get<Engine::RectTransform>(),
                {.Duration = 0.5f, .Strength = {10, 0, 0}, .Vibrato = 20, .Randomness = 0, .Kind = Engine::ShakeKind::Harmonic}));
    }
    farewell.OnComplete({this, &LevelUpPopup::FinishChoice});
}

void LevelUpPopup::FinishChoice() {
    if (!Owner().IsActive()) return;
    if (Player::Current()->UnspentLevelUpImprovements() <= 0) return Close();
    SetupOptions();
    ShowFirstCard();
}

// --- keys and pads ---

void LevelUpPopup::SetHighlight(int index, bool highlighted) {
    if (index >= 0 && index < std::ssize(_levelUpPopupEntries))
        Highlight::Show(&_levelUpPopupEntries[static_cast<std::size_t>(index)]->Owner(), highlighted, 1.1f);
}

void LevelUpPopup::NavigateTo(int index) {
    // The ends don't wrap: with cards 0 to 2, a step right from 2 gives 3, is clamped to 2 and
    // changes nothing.
    index = std::clamp(index, 0, static_cast<int>(_levelUpPopupEntries.size()) - 1);
    if (index == _selectedIndex) return;
    SetHighlight(_selectedIndex, false);
    _selectedIndex = index;
    SetHighlight(index, true);
}

void LevelUpPopup::Cancel() {
    using enum Tutorials::TutorialID;
    if (!_isProcessingChoice && !Tutorials::TutorialBase::IsShowingAny({LevelUpStep1, LevelUpStep2, LevelUpStep3, LevelUpStep4})) Close();
}

void LevelUpPopup::OnFrame() {
    if (_isProcessingChoice || !GameInput::Instance || !HasInput()) return;
    // Asked before the test for a pad, so cancelling doesn't depend on one being in use.
    if (GameInput::WasCancelled()) return Cancel();
    // The lesson lets nobody out without a choice, so keys must do, too.
    if (!GameInput::IsUsingGamepad() && !Tutorials::TutorialBase::IsShowingAny({Tutorials::TutorialID::LevelUpStep2})) return;
    // From here on the choice rests on _selectedIndex alone, so the UI's own selection is cleared.
    Engine::UiEvents::Select(nullptr);
    if (GameInput::WasSubmitted())
        return InteractableExtensionMethods::Click(_levelUpPopupEntries[static_cast<std::size_t>(_selectedIndex)]->Get<Engine::Button>());
    Engine::Vector2 direction;
    // Only a push of more than half sideways counts: 0.6 moves one card, 0.4 none.
    if (GameInput::Instance->TryGetNavigationDirection(direction) && std::abs(direction.X) > 0.5f)
        NavigateTo(_selectedIndex + (direction.X > 0 ? 1 : -1));
}

}
