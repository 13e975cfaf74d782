/*
 * Gathers the names that content may use and checks scenes, quests and templates against them. The
 * list functions read assets or asset keys on each call and give names as text, in the form in
 * which scripts write them. CheckAll leads the rest: it walks the scenes, loads the scripts,
 * defines the speakers, persons and events found in templates, and then has the collected names
 * reported. Mistakes in objects and pictures don't wait for that report, but go to Engine::Errors
 * at once under "content".
 */
#include "game/core/ContentKinds.h"

#include "engine/animate/Animator.h"
#include "engine/dialogue/DialogueActions.h"
#include "engine/draw/Sprite.h"
#include "engine/dialogue/DialogueScripts.h"
#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/scene/Template.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/character/LookDirection.h"
#include "game/character/NpcID.h"
#include "game/core/Analytics.h"
#include "game/dialogue/DialogueStarter.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/progression/Achievement.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestsInGame.h"
#include "game/ui/framework/ButtonedPopup.h"
#include "game/world/characters/ProxyDialogueNpc.h"
#include "game/world/objects/Chest.h"
#include "game/world/objects/Interactable.h"
#include "game/world/scripting/ConditionalEvent.h"
#include "game/world/scripting/Cutscene.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

namespace Content {

using Names = std::vector<std::string>;

// The IDs are numbers, but kinds of names are lists of text, so the item with ID 12 is listed as
// "12".
Names AllItemIds() {
    Names names;
    for (const auto& item : Engine::LoadAsset<ItemRepository>("items/repository")->Items()) names.push_back(std::to_string(item->ID));
    return names;
}

static const auto& AllQuests() { return Engine::LoadAsset<QuestSystem::QuestsInGame>("quests/all")->Quests(); }

Names AllQuestIds() {
    Names names;
    for (const auto& quest : AllQuests()) names.push_back(std::to_string(quest->id));
    return names;
}
// A part is named together with its quest, so parts with the same id in two quests stay apart:
// part 3 of quest 2001 becomes "2001/3".
Names AllQuestParts() {
    Names names;
    for (const auto& quest : AllQuests())
        for (const auto& part : quest->questParts) names.push_back(Engine::Format("{0}/{1}", quest->id, part->id));
    return names;
}
// An ending has no id here; its quality stands for it. Two endings of one quest with the same
// quality give the same name twice.
Names AllQuestEndings() {
    Names names;
    for (const auto& quest : AllQuests())
        for (const auto& ending : quest->questEndings)
            names.push_back(Engine::Format("{0}/{1}", quest->id, Engine::EnumName(ending.questSolutionQuality)));
    return names;
}

// Shops are known by their keys alone, and none is loaded for this. Only the leading folder is cut
// off, so "shops/a/b" would be listed as "a/b".
Names AllShops() {
    Names names;
    for (const std::string& key : Engine::AssetStore::Keys(typeid(Engine::AssetObject)))
        if (key.starts_with("shops/")) names.push_back(key.substr(std::string_view("shops/").size()));
    return names;
}

// A picture is looked for only once somebody sees the thing.
static void CheckPictures() {
    const auto isPicture = [](const auto& location) { return location.Type == typeid(Engine::Sprite); };
    for (const auto& item : Engine::LoadAsset<ItemRepository>("items/repository")->Items())
        if (item->ItemVisuals)
            for (const auto& icon : item->ItemVisuals->icon) {
                const std::string& key = icon.asset.RuntimeKey();
                // References that aren't valid are passed over. A valid one is reported if none of
                // its key's locations is a sprite, which includes a key without locations, because
                // none_of is true for an empty range.
                if (icon.asset.IsValid() && std::ranges::none_of(Engine::AssetStore::Locations(key), isPicture))
                    Engine::Errors::Report(
                        Engine::FormatError(Engine::Format("there is no picture \"{0}\" of the item {1}", key, item->ID)), "content");
            }
}

// Unlike shops, sounds lose their whole path: "sounds/a/b" and "music/b" both become "b". Files of
// the same name in different folders therefore can't be told apart by name.
Names AllSounds() {
    Names names;
    for (const std::string& key : Engine::AssetStore::Keys(typeid(Engine::AssetObject)))
        if (key.starts_with("sounds/") || key.starts_with("music/")) names.push_back(key.substr(key.rfind('/') + 1));
    return names;
}

template <class T>
Names AllWords() {
    Names names;
    for (const auto& member : Engine::EnumTypeOf<T>().Members()) names.push_back(member.Name);
    return names;
}
// The body of AllWords is in this file alone, so an enumeration that other files use with Word
// needs its own line here, or the program doesn't link.
template Names AllWords<Achievements::Achievement>();
template Names AllWords<Battles::Behaviours::BattleBehaviourType>();
template Names AllWords<Character::CharacterStat>();
template Names AllWords<Character::LookDirection>();
template Names AllWords<Character::NpcID>();
template Names AllWords<Engine::Ease>();
template Names AllWords<QuestSystem::QuestTag>();
template Names AllWords<UI::ConfirmButtonStyle>();
template Names AllWords<Util::Analytics::StartFunnelEvents>();

// Whoever stands or is staged below these objects.
static void Define(const Engine::Object& root) {
    root.Visit([](Engine::Object& object) {
        // Whoever can speak is also a person that scripts may name, so one name goes into both
        // kinds.
        const auto defineSpeaker = [](const std::string& name) {
            Engine::ContentNames::Define(Engine::SpeakerNames, name);
            Engine::ContentNames::Define(PersonNames, name);
        };
        for (const Engine::Component* component : object.Components()) {
            if (const auto* character = dynamic_cast<const ::Character::Character*>(component)) defineSpeaker(character->Name());
            if (const auto* thing = dynamic_cast<const ::Character::ProxyDialogueNpc*>(component)) defineSpeaker(thing->Name());
            if (const auto* scene = dynamic_cast<const World::Cutscenes::Cutscene*>(component))
                for (const std::string& name : scene->EventNames()) Engine::ContentNames::Define(EventNames, name);
        }
        return true;
    });
}

// Offers something whatever happens in the story.
static bool AlwaysAnswers(const Engine::Object& object) {
    // An object without an Interactable, such as one with only a DialogueStarter, counts as
    // answering at all times. An Interactable needs at least one action without a condition; with
    // no actions at all it counts as not answering, since any_of is false for an empty range.
    const auto interactable = object.Get<World::Interactable>();
    return !interactable || std::ranges::any_of(interactable->ConditionalActions(), [](const auto& action) { return !action._condition; });
}

// The mistake is joined straight to the object's path, so its text has to begin with a space.
static void Tell(const Engine::Object& object, const std::string& mistake) {
    Engine::Errors::Report(Engine::FormatError(object.Path() + mistake), "content");
}

// Also of what is hidden at first.
static void CheckParts(Engine::Object& root) {
    root.Visit([](Engine::Object& object) {
        const auto guid = object.Get<Engine::PersistentGuid>();
        // Where a PersistentGuid exists, it must have been given a value; where none exists, only
        // a chest is at fault. Other objects may do without.
        if (guid ? !guid->IsGiven() : static_cast<bool>(object.Get<World::Chest>()))
            Tell(object, " is saved, but has no GUID: write \"PersistentGuid:\" below it, and tools/ids fills it in");
        const auto event = object.Get<World::ConditionalEvents::ConditionalEvent>();
        if (event && !event->HasCondition()) Tell(object, " has a ConditionalEvent without \"_condition:\", and nothing ever happens");
        return true;
    });
}

// What answers to the player, by its place. Of two that stand in each other nobody knows which one the button means, unless conditions
// let them take turns.
static void CheckPlaces(Engine::Object& object, std::vector<const Engine::Object*>& answering) {
    static constexpr float Apart = 0.5f;
    // An inactive object ends the walk here, so its children aren't compared either, even those
    // that are active themselves.
    if (!object.IsActive()) return;
    if (object.Get<World::Interactable>() || object.Get<DialogueStarter>()) {
        // An object joins the list only after its own comparison, so it never meets itself and
        // each pair is tested once. Its children come later and are compared with it too. A
        // distance of 0.3 is reported, one of exactly 0.5 isn't.
        for (const Engine::Object* other : answering)
            if ((AlwaysAnswers(*other) || AlwaysAnswers(object)) && (other->Position() - object.Position()).Length() < Apart)
                Tell(object, " stands in " + other->Path());
        answering.push_back(&object);
    }
    for (const auto& child : object.Children()) CheckPlaces(*child, answering);
}

// A quest that can't be read is told by its own line alone, not by all who speak of it.
static void ExcuseUnreadQuests() {
    // These are the quests that did load; an id that stands in a file but not in this list belongs
    // to a quest that couldn't be read.
    const auto known = AllQuestIds();
    for (const std::string& file : Engine::AssetStore::FilesBelow("quests", ".yaml")) {
        if (!file.ends_with("/Quest.yaml")) continue;
        std::ifstream text(Engine::AssetStore::FindFile(file));
        for (std::string line; std::getline(text, line);) {
            int id = 0;
            // Matches only where "id:" begins the line, so the indented ids of nested entries are
            // left alone.
            if (std::sscanf(line.c_str(), "id: %d", &id) != 1) continue;
            if (const std::string name = std::to_string(id); std::ranges::find(known, name) == known.end())
                Engine::ContentNames::Excuse(QuestNames, name);
        }
    }
}

void CheckAll() {
    // Has to exist before the first content is read, and reports only after the last Define,
    // Expect and Excuse. A name defined after the report would come too late for those who use it.
    Engine::ContentNames::Check check;
    Engine::CheckContent([](std::span<Engine::Object* const> roots) {
        // The list starts empty for each set of roots, so only objects that are handed over
        // together are compared, across all their roots.
        std::vector<const Engine::Object*> answering;
        for (Engine::Object* root : roots) {
            CheckParts(*root);
            CheckPlaces(*root, answering);
        }
    });
    Engine::DialogueScripts scripts(Engine::DialogueActions::Create());
    scripts.LoadAll();
    for (const std::string& key : Engine::AssetStore::Keys(typeid(Engine::AssetObject))) {
        // The try is inside the loop so that one asset that fails to load doesn't keep the later
        // ones from defining their names.
        try {
            const auto asset = Engine::AssetStore::Load(typeid(Engine::AssetObject), key);
            if (const auto* object = dynamic_cast<const Engine::Template*>(asset.get())) Define(object->Prototype());
        } catch (const std::exception&) {
            // Told above.
        }
    }
    // No template has to supply the player's name. It is added as a person only, not as a speaker.
    Engine::ContentNames::Define(PersonNames, "PlayerCharacter");
    // A quest's people and places come into the world only with its stage.
    for (const std::string& file : Engine::AssetStore::FilesBelow("quests", ".yaml"))
        if (file.ends_with("/Stage.yaml")) {
            Engine::ContentNames::SetPlace(Engine::AssetStore::FindFile(file), 1, nullptr);
            Engine::ContentNames::Expect(Engine::PlacedTemplates, file.substr(0, file.rfind('.')));
        }
    // Must come before the report, or each mention of an unread quest would be told as a mistake
    // of its own.
    ExcuseUnreadQuests();
    check.Report();
    CheckPictures();
}

}
