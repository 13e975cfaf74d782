#pragma once
#include "engine/object/Component.h"
#include "engine/scene/Template.h"
#include "engine/text/Localization.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/PadCursor.h"

#include <vector>

namespace Engine {
class DateTime;
class Object;
class UiText;
}

namespace UI {

// A piece of news that folds open; its template starts folded.
class DevNewsEntry : public Engine::Component {
public:
    void Setup(const std::string& title, const std::string& body, const Engine::DateTime& date);
    void Toggle();
    void SetSelected(bool isSelected) { Highlight::Show(&Owner(), isSelected, 1.02f); }

private:
    Engine::Ref<Engine::UiText> _title, _body, _toggle, _date;

    REFLECTED
};

// What the game's makers have to tell, the newest first. Listed once, from what the server had sent by then.
class DevNewsPanel : public Engine::Component {
public:
    void RefreshDevNews();

protected:
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void ShowInstead(const Engine::LocalizedString& reason);

    Engine::Asset<Engine::Template> _entryTemplate;
    Engine::Ref<Engine::Object> _entryParent;
    Engine::Ref<Engine::UiText> _loadingText;
    Engine::LocalizedString _noNewsLocalizedString, _failLocalizedString;

    std::vector<Engine::Ref<DevNewsEntry>> _entries;
    PadCursor _cursor{PadCursor::Column, 1.02f};

    REFLECTED
};

}
