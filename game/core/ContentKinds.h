#pragma once
#include "engine/dialogue/DialogueNames.h"
#include "engine/text/TextNames.h"

// The kinds of names that scenes, quests and scripts use. Give a field or a command's parameter such a type, and whatever writers put
// there is checked by itself (engine/scene/ContentNames.h).
namespace Content {

std::vector<std::string> AllItemIds();
std::vector<std::string> AllQuestIds();
std::vector<std::string> AllQuestParts();    // "2001/3"
std::vector<std::string> AllQuestEndings();  // "2001/Rare"
std::vector<std::string> AllShops();
std::vector<std::string> AllSounds();
template <class T>
std::vector<std::string> AllWords();  // of an enumeration

inline constexpr Engine::NameKind ItemNames{"item", &AllItemIds};
inline constexpr Engine::NameKind QuestNames{"quest", &AllQuestIds};
inline constexpr Engine::NameKind QuestPartNames{"part of a quest", &AllQuestParts, &QuestNames};
inline constexpr Engine::NameKind QuestEndingNames{"ending of a quest", &AllQuestEndings, &QuestNames};
inline constexpr Engine::NameKind ShopNames{"shop", &AllShops};
inline constexpr Engine::NameKind SoundNames{"sound", &AllSounds};
inline constexpr Engine::NameKind PersonNames{"person"};
inline constexpr Engine::NameKind EventNames{"scene that waits for the event"};
template <class T>
inline constexpr Engine::NameKind WordNames{"word", &AllWords<T>};

using ItemId = Engine::ContentName<int, ItemNames>;
using QuestId = Engine::ContentName<int, QuestNames>;
using QuestPartId = Engine::ContentName<int, QuestPartNames>;
using QuestEnding = Engine::ContentName<std::string, QuestEndingNames>;
using Shop = Engine::ContentName<std::string, ShopNames>;
using Sound = Engine::ContentName<std::string, SoundNames>;
using TextKey = Engine::ContentName<std::string, Engine::TextNames>;  // with its table: "Game/Confirm"
using Person = Engine::ContentName<std::string, PersonNames>;
using Event = Engine::ContentName<std::string, EventNames>;
// A member of an enumeration, as scripts write it.
template <class T>
using Word = Engine::ContentName<std::string, WordNames<T>>;

// Reads everything that there is, without running anything, and reports every mistake with its place.
void CheckAll();

}
