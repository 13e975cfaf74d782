#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <string>
#include <vector>

namespace World::ConditionalEvents {
class Condition;
}

namespace UI::Chat {

// What earns a title.
struct ConditionalTitle {
    Engine::Shared<::World::ConditionalEvents::Condition> _condition;
    std::string _title;  // as the server knows it
};

// Asks the server for the titles that the player earns, as soon as he has earned them.
class TitleManager : public Engine::Component {
public:
    // Once the server has told who he is. Only the first time does anything.
    void Setup();

    // A title in the player's language. The server knows the English one only.
    static std::string ShownTitle(const std::string& title);

protected:
    void OnDestroyed() override;

private:
    void EvaluateConditionalTitle(const ConditionalTitle& title);

    std::vector<ConditionalTitle> _conditionalTitles;
    bool _initialized = false;

    REFLECTED
};

}
