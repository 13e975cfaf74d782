#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/scene/Template.h"

#include <vector>

namespace Backend {
struct UserData;
}
namespace Engine {
class UiText;
}

namespace UI {

struct LeaderboardData;
enum class LeaderboardType;

// One board. It asks for its rows when it is shown, once each time the window is opened.
class LeaderboardTab : public Engine::Component {
public:
    bool CanRefresh = true;

    LeaderboardType Type() const { return _leaderboardType; }
    void TryRefresh();
    // The best first. Equal records share a place; a player who isn't among them stands at the end, without one.
    static void NumberRecords(LeaderboardType type, std::vector<LeaderboardData>& rows, const Engine::Shared<::Backend::UserData>& player);

protected:
    void OnEnabled() override;

private:
    void RemoveRows();
    void ShowRows(const std::vector<LeaderboardData>& rows);

    LeaderboardType _leaderboardType{};
    Engine::Asset<Engine::Template> _entryTemplate;
    Engine::Ref<Engine::Object> _leaderboardEntriesParent;
    Engine::Ref<Engine::UiText> _loadingText;

    REFLECTED
};

}
