/*
 * Sets up a world with interface, chat and backend, and plays duels in it against a rival whose
 * moves are made through backend calls. The constructor adds dialogue, starts the world, opens the
 * hub's tab and fetches its PvP panel, and opens the town last. Duel and EndDuel then lead both
 * sides through one match, and the small readers tell a test what the popup and the panel show.
 */
#pragma once
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/PostMatchResultsPopup.h"
#include "game/ui/online/PvpPanel.h"
#include "tests/game/ui/InterfaceTest.h"
#include "tests/game/ui/RivalTest.h"

// A world with the hub's second tab open, and another player whom the same town knows.
class OnlineTest : public InterfaceTest, protected RivalTest {
protected:
    explicit OnlineTest(const std::string& moreObjects = {}) {
        AddContent(
            "dialogue/Gossip.dialogue", "node: Gossip\nHave you heard?  #gossip1\nWell, I have.  #gossip2\nEverybody has.  #gossip3\n");
        StartWorldWithInterface(std::string(R"(
  Talks: {template: templates/Dialogue}
  Chat: {template: templates/Chat}
  Fights: {template: templates/Fights}
  Wolf: {position: 13 -3, Body: {_gravityScale: 0}, Enemy: {_npcID: Wolf, _characterStats: {_maxHealth: 60}}}
  Backend: {template: templates/Backend}
  Everywhere: {template: templates/GlobalCanvas}
)") + moreObjects,
            "ChatView: Chat/Hub");
        SettleWorld();
        Hub = Find<UI::Chat::ChatView>();
        Hub->OpenTab(1);
        Frames(30);
        Panel = Find<UI::PvpPanel>();
        Popup().ResetAndHide();  // the rules
        OpenTown((DataFolder / "cloud").string());
    }

    // --- the player ---
    static UI::ConfirmPopup& Popup() { return *UI::GlobalCanvas::Instance->ConfirmPopup(); }
    static std::string Notice() { return Popup().IsShown() ? Popup().Text() : ""; }
    bool IsShown(std::string_view path) const { return Panel->Owner().ChildByName(path)->IsActiveInHierarchy(); }
    std::string TextOf(std::string_view path) const { return Panel->Owner().ChildByName(path)->Get<Engine::UiText>()->Text(); }
    static bool IsDuelling() { return Battles::BattleController::IsDuelUnderWay(); }
    // He is found, the duel begins, something happens, and the other one gives up.
    void Duel(const std::function<void()>& meanwhile = [] {}) {
        // The player searches first and the rival's request follows. Once the fight waits for a
        // decision, meanwhile runs, so it begins when a choice can be made.
        Panel->FindMatch();
        Call("requestPVPMatch", Character());
        ASSERT_TRUE(Until([] { return Battles::BattleController::PVPInstance->BattlePhase() == Battles::BattlePhase::Decision; }));
        meanwhile();
        EndDuel();
        Find<UI::PostMatchResultsPopup>()->Close();
        Frames(3);
    }
    void EndDuel() {
        // LastMatch names the match to give up, so one must have begun. A failing ASSERT_TRUE
        // leaves EndDuel alone: Duel still goes on to close the results.
        Call("forfeitActiveMatch", Engine::Value::MapOf({{"matchID", LastMatch()}}));
        ASSERT_TRUE(Until([] { return !IsDuelling(); }));
        Seconds(4);
        AnotherRivalComes();
    }
    template <class Condition>
    bool Until(Condition holds) {
        // The condition is asked before each frame and once more at the end, so it must bear being
        // asked often. After 12000 frames in vain the result is false.
        for (int i = 0; i < 12000 && !holds(); ++i) Frames(1);
        return holds();
    }

    Engine::Ref<UI::Chat::ChatView> Hub;
    Engine::Ref<UI::PvpPanel> Panel;
};
