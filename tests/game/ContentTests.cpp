/*
 * Runs the content checker over two sets of files. The first test checks what the fixture has
 * loaded; the second restarts the engine on a small set of its own, full of planned slips, and
 * lists the message awaited for each. The files of that set refer to one another, so a change in
 * one can move or alter messages about another.
 */
#include "game/core/ContentKinds.h"
#include "tests/game/WorldTest.h"

class ContentTests : public WorldTest {};

TEST_F(ContentTests, EveryFileIsSound) { Content::CheckAll(); }

// What writers get wrong most: one run tells all of it, each with its place and what was probably meant.
TEST_F(ContentTests, SlipsAreToldWithFileAndLine) {
    // The content folders are handed over when the engine starts, so it has to be stopped and
    // started again to read others.
    Engine::StopEngine();
    std::filesystem::remove(DataFolder / "content/templates/WholeRun.yaml");  // it asks for the game's own products
    Engine::StartEngine(
        {Engine::Display::None, DataFolder.string(), {(DataFolder / "content").string()}});  // without the game's own content
    AddContent("items/repository.yaml", "type: ItemRepository\nitems: [{ID: 64, Name: Ring, LocalizedDescription: Game/Ring}]\n");
    AddContent("quests/all.yaml", "type: QuestsInGame\n_folder: quests\n");
    AddContent("quests/Cat/Quest.yaml", R"(type: Quest
id: 10
questParts:
  - {id: 1, hasQuestMarker: true, guidMarker: 8f6c2f52-3b1d-4f0c-8a77-6c2d9be42001}
  - {id: 1, progressMechanic: Automatic, questPartRequirements: [{id: 1, Type: KilledEnemy, questPartRequirementData1: Wolv}]}
questEndings: [{questSolutionQuality: Common}, {questSolutionQuality: Common}]
)");
    // Without quotes the comma ends the value, so "in a crate" is read as a key of its own.
    AddContent("quests/Broken/Quest.yaml",
        "type: Quest\nid: 12\nquestParts: [{id: 1, questPartRequirements: [{requirementText: The cock, in a crate}]}]\n");
    AddContent("quests/Cat/Stage.yaml", "children:\n  Cat:\n");
    // Quest 10 has only a part 1, so 10/7 names nothing. Cauldron lies just 0.2 from Cat, and
    // Coffer sits in an inactive Loft, yet both are to be told.
    AddContent("scenes/World.yaml", R"(objects:
  Agnes: {NPC: {_name: Agnes}}
  Door:
    ConditionalEvent:
      _condition: {type: QuestPartCondition, _questId: 10, _questPartId: 7}
      _whenTrueActions: [{type: StartQuestAction, _questId: 11}]
  Box: {World.Chest: {_rewards: [{rewardType: Item, itemId: 66}]}}
  Cat: {position: 5 5, DialogueStarter: {dialogueName: Agnef}}
  Cauldron: {position: 5 5.2, World.Interactable: {}}
  Bowl:
    ConditionalEvent:
      _condition: {type: YarnFloatCondition, _variableName: $fed}
  Loft: {active: false, children: {Coffer: {World.Chest: {}, ConditionalEvent: {}}}}
)");
    AddContent("dialogue/Agnes.dialogue", R"(node: Agnes
<<declare $fed = false>>
Agnez: Hello.  #a1
<<set $fedd = true>>
<<set $fed = 3>>
<<add_item 65>>
<<progress_quest_to_id 12 3>>
<<progress_quest 10 Rare>>
<<jump Agnes-Question>>
<<if has_visited_node("Agnet")>>
    <<look_at_target Agnes Dor>>
You have {get_player_gold} coins.  #a2
)");
    const char* const slips[] = {
        "repository.yaml:2: there is no text \"Game/Ring\"",
        "Quest.yaml:1: ",
        "Quest.yaml:4: there is no thing with the GUID \"8f6c2f52",
        "Quest.yaml:5: there is no word \"Wolv\"; did you mean \"Wolf\"?",
        "Broken/Quest.yaml:3",  // the others are there all the same
        "Broken/Quest.yaml:3",  // and it is looked for once more; who names it isn't blamed
        "Stage.yaml:1: there is no scene that names the template \"quests/Cat/Stage\"",
        "World.yaml:5: there is no part of a quest \"10/7\"",
        "World.yaml:6: there is no quest \"11\"; did you mean \"10\"?",
        "Box is saved, but has no GUID",
        "Coffer is saved, but has no GUID",
        "Coffer has a ConditionalEvent without \"_condition:\"",
        "World.yaml:7: there is no item \"66\"; did you mean \"64\"?",
        "World.yaml:8: there is no node \"Agnef\"; did you mean \"Agnes\"?",
        "Cauldron stands in Cat",
        "World.yaml:12: there is no variable that holds a number \"$fed\"",
        "Agnes.dialogue:3: there is no speaker \"Agnez\"",
        "Agnes.dialogue:4: there is no declared variable \"$fedd\"; did you mean \"$fed\"?",
        "Agnes.dialogue:5: $fed is true or false by its declaration, and can't be a number",
        "Agnes.dialogue:6: there is no item \"65\"; did you mean \"64\"?",
        "Agnes.dialogue:8: there is no ending of a quest \"10/Rare\"",
        "Agnes.dialogue:9: there is no node \"Agnes-Question\"",
        "Agnes.dialogue:10: there is no node \"Agnet\"; did you mean \"Agnes\"?",
        "Agnes.dialogue:11: there is no object \"Dor\"; did you mean \"Door\"?",
        "Agnes.dialogue:12: nothing is called {get_player_gold}; a function has brackets, {get_player_gold()}",
    };
    // What is awaited is told first, because the errors come while CheckAll runs.
    for (const char* slip : slips) ExpectError(slip);
    Content::CheckAll();
}
