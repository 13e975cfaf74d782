/*
 * Checks when a conditional event runs its actions: once after the world has settled, then at each
 * real change of its condition, and on activation if something changed meanwhile. The test action
 * appends its word and its character to one shared string. Take returns that string and empties
 * it, so each expectation covers only what ran since the previous Take. Further tests cover
 * changes made by a dialogue, how a character is found by name, and whether each condition and
 * action type can be created and cleaned up.
 */
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/scene/Template.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/world/scripting/CharacterAction.h"
#include "game/world/scripting/Condition.h"
#include "tests/game/WorldTest.h"

#include <fstream>
#include <sstream>

using Core::SaveManager;

// Writes down that it ran, and for whom.
class TestAction : public World::Actions::CharacterAction {
public:
    // Shared by all actions, so the text also shows the order in which different events ran.
    static inline std::string Ran;

protected:
    // A character may be missing; then only the word is written. Otherwise the entry reads like
    // "bow by Guard; ".
    void InvokeInternal(Who character) override { Ran += word + (character ? " by " + character->Owner().Name() : "") + "; "; }

private:
    std::string word;

    REFLECTED
};
// Registers the type and its field by name, which is how the world texts below can say "type:
// TestAction" and set the word.
REFLECT(TestAction, World::Actions::CharacterAction)
    FIELD(word)
END

class ConditionalEventTests : public WorldTest {
protected:
    // The shared text outlives a test, so leftovers of the one before are thrown away first.
    ConditionalEventTests() { Take(); }
    static std::string Take() { return std::exchange(TestAction::Ran, {}); }
    // A lamp that burns while "$dark" is true.
    void Open(const std::string& more = {}) {
        // The words are in quotes because YAML readers may take a bare on or off for a boolean.
        StartWorld(1, R"(
  Lamp:
    ConditionalEvent:
      _condition: {type: YarnBoolCondition, _variableName: $dark, _condition: true}
      _whenTrueActions: [{type: TestAction, word: "on"}]
      _whenFalseActions: [{type: TestAction, word: "off"}]
)" + more);
    }
};

TEST_F(ConditionalEventTests, TheWorldFollowsWhatHappened) {
    Open();
    Frames(2);
    EXPECT_EQ(Take(), "") << "not while the world starts";
    SettleWorld();
    EXPECT_EQ(Take(), "off; ") << "once, at each load";
    SaveManager::Instance->SetValue("$dark", true);
    // The same value once more is no change, so "on" may appear only once.
    SaveManager::Instance->SetValue("$dark", true);
    EXPECT_EQ(Take(), "on; ");
    const auto lamp = Engine::FindActiveByName("Lamp");
    lamp->SetActive(false);
    SaveManager::Instance->SetValue("$dark", false);
    EXPECT_EQ(Take(), "");
    // The event last acted on true and finds false when it wakes, so it catches up. Switching it
    // off and on again with the same value must stay silent.
    lamp->SetActive(true);
    EXPECT_EQ(Take(), "off; ") << "what happened meanwhile";
    lamp->SetActive(false);
    lamp->SetActive(true);
    EXPECT_EQ(Take(), "") << "nothing happened";
}

TEST_F(ConditionalEventTests, WhatATalkChangesIsSeenWhileItGoesOn) {
    // The dialogue sets the variable twice, waits 50 frames and only then sets it back, which
    // leaves time to look in while it runs.
    AddContent(
        "dialogue/Test.dialogue", "node: Dusk\n<<set $dark = true>>\n<<set $dark = true>>\n<<wait_frames 50>>\n<<set $dark = false>>\n");
    Open("  Talks: {GameDialogueRunner: }\n");
    SettleWorld();
    // Drops the "off" that the event wrote when the world settled.
    Take();
    const auto talks = Engine::FindFirst<GameDialogueRunner>();
    talks->StartDialogue("Dusk");
    // Ten frames are well within the wait of 50, so the first change is already seen and the last
    // is still to come.
    Frames(10);
    EXPECT_TRUE(talks->IsDialogueRunning());
    EXPECT_EQ(Take(), "on; ");
    talks->SetEnabled(false);  // somebody breaks in
    // Long enough for the wait to have ended. Nothing is written, so the line that sets the
    // variable back did not run after the runner was disabled.
    Frames(60);
    EXPECT_EQ(Take(), "");
}

TEST_F(ConditionalEventTests, AnActionWithoutACharacterMeansTheOneBesideTheEvent) {
    // An AndCondition without parts is true and an OrCondition without parts is false, so "bow"
    // and "wave" run and "never" does not. The bow names nobody and falls to the NPC on the same
    // object; the wave names the player.
    Open(R"(
  Guard:
    NPC:
    ConditionalEvent:
      _condition: {type: AndCondition}
      _whenTrueActions:
        - {type: TestAction, word: bow}
        - {type: TestAction, word: wave, value: Player}
        - {type: ConditionalActions, _condition: {type: OrCondition}, _actions: [{type: TestAction, word: never}]}
)");
    SettleWorld();
    EXPECT_EQ(Take(), "off; bow by Guard; wave by Player; ");
}

// Every kind of condition and action can be read from a file, and a condition that is cleaned up is held by no signal.
TEST_F(ConditionalEventTests, EachKindIsKnownByItsName) {
    using World::ConditionalEvents::Condition;
    Open();
    SettleWorld();
    std::ostringstream file;
    file << std::ifstream("content/quests/conditions-and-actions.md").rdbuf();
    const std::string list = file.str();
    std::size_t count = 0;
    for (const char* base : {"World.ConditionalEvents.Condition", "World.Actions.CustomAction"})
        for (const Engine::Type* type : Engine::Type::DerivedFrom(*Engine::Type::Find(base))) {
            const auto made = type->CreateShared();
            // Types that give no instance are passed over and not counted.
            if (!made) continue;
            ++count;
            EXPECT_TRUE(Engine::Type::FindNamed(type->ShortName(), *Engine::Type::Find(base))) << type->FullName();
            // Only types under "World." have to be in the list, which leaves out the test's own
            // action.
            if (type->FullName().starts_with("World.") && Engine::Type::DerivedFrom(*type).size() == 1)
                EXPECT_NE(list.find("`" + type->ShortName() + "`"), list.npos) << type->ShortName() << " is missing in the writers' list";
            const auto condition = std::dynamic_pointer_cast<Condition>(made);
            if (!condition || type->ShortName() == "CharacterStatCondition") continue;  // which needs somebody to ask about
            // Two pointers already share the object here, so the count is compared with its value
            // before Setup and not with one. A signal that still held the condition after CleanUp
            // would leave it higher.
            const long holders = condition.use_count();
            condition->Setup({condition.get(), [] {}});
            condition->CleanUp();
            EXPECT_EQ(condition.use_count(), holders) << type->FullName();
        }
    // Guards against an empty registry, with which the loops would check nothing and pass.
    EXPECT_GT(count, 60u);
}

TEST_F(ConditionalEventTests, ATemplateFindsInTheSceneWhatItDoesNotHave) {
    // The template contains Ringer but not Deep Friend, so the second name can be resolved only in
    // the scene around it.
    AddContent("test/Stage.yaml", R"(
children:
  Bell:
    ConditionalEvent:
      _condition: {type: AndCondition}
      _whenTrueActions:
        - {type: TestAction, word: ring, value: Deep Friend}
        - {type: TestAction, word: toll, value: Ringer}
  Ringer: {NPC: }
)");
    StartWorld(1, R"(
  Places: {children: {Village: {children: {Deep Friend: {NPC: }}}}}
  Quests Here: {children: {One: {template: test/Stage}}}
)");
    SettleWorld();
    EXPECT_EQ(Take(), "ring by Deep Friend; toll by Ringer; ");
    // Created while the world is running: the actions run at once, without another SettleWorld.
    Engine::Instantiate(Engine::LoadAsset<Engine::Template>("test/Stage"));
    EXPECT_EQ(Take(), "ring by Deep Friend; toll by Ringer; ") << "also in a running game";
}
