#pragma once
#include "engine/object/Asset.h"
#include "game/world/scripting/CustomAction.h"

namespace UI {
enum class LeaderboardType;
}
namespace World::Noticeboards {
class Noticeboard;
}

// What opens a page of the interface.
namespace World::Actions {

class CloseTopViewAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
class OpenCauldronView : public CustomAction {
protected:
    void InvokeInternal() override;
};
class OpenForgeAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
class OpenBrutalsViewAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
// The player rests at the shrine where he stands.
class OpenShrineMenuAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
// The map, on which the player chooses a shrine to go to.
class OpenFastTravelAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
// Grants what is in it.
class OpenFarseerBarrelAction : public CustomAction {
protected:
    void InvokeInternal() override;
};

class OpenLeaderboardAction : public CustomAction {
public:
    OpenLeaderboardAction();

protected:
    void InvokeInternal() override;

private:
    ::UI::LeaderboardType LeaderboardType;

    REFLECTED
};

class OpenNoticeboardAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Engine::Asset<::World::Noticeboards::Noticeboard> _noticeboard;

    REFLECTED
};

}
