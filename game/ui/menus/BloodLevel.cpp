/*
 * Switches the whole drop on only above level 0, picks one of two backgrounds by whether the level
 * has reached the maximum, and writes the number.
 */
#include "game/ui/menus/BloodLevel.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"
#include "game/items/PersistentItem.h"

REFLECT(UI::BloodLevel, Engine::Component)
    FIELD(_backgroundBase)
    FIELD(_backgroundMax)
    FIELD(_text)
END

namespace UI {

void BloodLevel::Show(int level) {
    const bool isLast = level >= PersistentItem::MaxUpgradeLevel;
    Owner().SetActive(level > 0);
    _backgroundBase->SetActive(!isLast);
    _backgroundMax->SetActive(isLast);
    _text->SetText(std::to_string(level));
}

}
