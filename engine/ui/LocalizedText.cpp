/*
 * Puts a localized string, resolved with its arguments, into the Label on the same object. This
 * happens on enabling, on SetText and, while the component is enabled, at each change of the
 * selected locale.
 */
#include "engine/ui/LocalizedText.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/text/Label.h"

REFLECT(Engine::LocalizedText, Engine::Component)
    FIELD(_text)
    FIELD(_source)
    OPERATION(Refresh)
END

namespace Engine {

void LocalizedText::Refresh() {
    // An empty text leaves the label as it is instead of clearing it.
    if (_text.IsEmpty()) return;
    std::vector<SmartArgument> sources;
    if (_source)
        for (Component* component : _source->Components()) sources.emplace_back(Ref<Component>(component));
    if (const auto label = Owner().Get<Label>()) label->SetText(_text.Resolve(sources));
}

void LocalizedText::SetText(LocalizedString text) {
    _text = std::move(text);
    Refresh();
}

void LocalizedText::OnEnabled() {
    Component::OnEnabled();
    Localization::SelectedLocaleChanged.AddOnce(Bind<&LocalizedText::Refresh>(this));
    Refresh();
}

void LocalizedText::OnDisabled() {
    Localization::SelectedLocaleChanged.Remove(Bind<&LocalizedText::Refresh>(this));
    Component::OnDisabled();
}

}
