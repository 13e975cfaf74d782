#include "game/battles/CharacterBar.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "game/character/Character.h"
#include "game/util/FloatExtensions.h"

REFLECT(Battles::UI::CharacterBar, Engine::Component)
    FIELD(_fill)
    FIELD(_text)
    FIELD(_valueStat)
    FIELD(_maximumStat)
    FIELD(_hasMaximum)
END

namespace Battles::UI {

void CharacterBar::Listen(bool isOn) {
    if (!_character) return;
    for (const auto stat : {_valueStat, _maximumStat}) {
        if (isOn) _character->AddListenerOnCharacterStatChanged(stat, Engine::Bind<&CharacterBar::Show>(this));
        else _character->RemoveListenerOnCharacterStatChanged(stat, Engine::Bind<&CharacterBar::Show>(this));
    }
}

void CharacterBar::SetCharacter(Engine::Ref<::Character::Character> character) {
    Listen(false);
    _character = character;
    Listen(true);
    Show(_valueStat);
}

void CharacterBar::OnDestroyed() {
    Listen(false);
    Component::OnDestroyed();
}

void CharacterBar::Show(::Character::CharacterStat) {
    if (!_character) return;
    using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
    const float value = _character->GetCharacterStat(_valueStat), maximum = _character->GetCharacterStat(_maximumStat);
    if (_fill) _fill->SetFillAmount(_hasMaximum ? (maximum > 0 ? value / maximum : 0) : 1);
    if (_text)
        _text->SetText(_hasMaximum ? Engine::Format("{0} / {1}", RoundToInt(value), RoundToInt(maximum))
                                   : Engine::ToText(static_cast<std::int64_t>(RoundToInt(value))));
}

}
