/*
 * Shows one level-up improvement as a row: its localized title as the label and, as the value,
 * what the current player has gained from it in all. Both are written on enabling; while the row
 * is enabled, a change of locale rewrites the title alone.
 */
#include "game/ui/menus/LevelUpImprovementLabelValueText.h"

#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/util/FloatExtensions.h"

REFLECT(UI::LevelUpImprovementLabelValueText, UI::LabelValueText)
    FIELD(_levelUpImprovement)
END

namespace UI {

using namespace ::Character::CharacterLevelUpImprovementExtensionMethods;

void LevelUpImprovementLabelValueText::OnEnabled() {
    LabelValueText::OnEnabled();
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&LevelUpImprovementLabelValueText::ShowName>(this));
    ShowName();
    ShowValue();
}

void LevelUpImprovementLabelValueText::OnDisabled() {
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&LevelUpImprovementLabelValueText::ShowName>(this));
    LabelValueText::OnDisabled();
}

void LevelUpImprovementLabelValueText::ShowName() { Label()->SetText(GetLocalizedTitle(_levelUpImprovement, false)); }

void LevelUpImprovementLabelValueText::ShowValue() {
    const auto player = ::Character::Player::Current();
    if (!player) return;
    const float bonus = GetValue(_levelUpImprovement) * static_cast<float>(player->GetLevelUpImprovementsCountForType(_levelUpImprovement));
    // An improvement worth 0.05 and chosen three times gives 0.15, shown as +15.0%; one that isn't
    // a percentage is rounded to a whole number first, so 4 chosen three times reads +12. Nothing
    // gained reads +0% or +0.
    Value()->SetText(IsPercent(_levelUpImprovement)
            ? Engine::FormatNumber(bonus * 100, "+0.0;-0.0;+0") + "%"
            : Engine::FormatNumber(static_cast<float>(::Util::ExtensionMethods::FloatExtensions::RoundToInt(bonus)), "+#;-#;+0"));
}

}
