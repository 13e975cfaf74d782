// The server passes a character on only when every game can read it.
#include "engine/object/Reflect.h"
#include "engine/store/Value.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "server/Characters.h"
#include "tests/game/WorldTest.h"

using Backend::OnlineCharacterDTO;
using Engine::Value;

// Sets the server's check, IsReadable, against the game's own reader, FromJson. Only one direction
// counts as a fault: the server may refuse what a game could read, but must not pass on what
// breaks it.
class OnlineCharacterTests : public WorldTest {
protected:
    // With something in each of its fields.
    static Value FullCharacter() {
        const auto player = Services::Instance->Player;
        player->AddLevelUpImprovement(Character::CharacterLevelUpImprovement::MaxHealth);
        OnlineCharacterDTO character = player->GetOnlineCharacterDTO();
        // The braces copy the shared pointers, not the lists, so the items end up in the character
        // itself. Without an item, the fields of items would not be tested.
        for (const auto& list : {character.Equipment, character.Relics}) {
            list->push_back(Engine::MakeShared<PersistentItem>(Services::Instance->ItemRepository()->Items().front()));
            list->back()->equippedInSlot = ItemSlotType::Body;
        }
        return Value::FromJson(character.ToJson());
    }
    static bool GamesCanRead(const Value& character) {
        try {
            // Only whether it throws matters. An exception of another kind is not caught and fails
            // the test.
            OnlineCharacterDTO::FromJson(character.ToJson());
            return true;
        } catch (const Engine::Error&) {
            return false;
        }
    }
    // Puts each of the wrong things in each place of the record, and counts what passes the server but breaks a game.
    static void Spoil(const Value& whole, Value& part, const std::string& path, std::vector<std::string>& found) {
        // part must lie inside whole, since each change to it is judged by reading whole again.
        const Value right = part;
        // The numbers are chosen for their size: 1e300 is beyond an int and a float, and
        // 5'000'000'000 is beyond 32 bits.
        for (const Value& wrong :
            {Value(), Value("x"), Value(1e300), Value(5'000'000'000), Value(true), Value(Value::List{1}), Value::MapOf({{"r", "x"}})}) {
            part = wrong;
            if (Server::Characters::IsReadable(whole) && !GamesCanRead(whole)) found.push_back(path + " = " + wrong.ToJson());
        }
        // The right value must be back before the search goes deeper, or the inner places would be
        // tested in a record that is already broken.
        part = right;
        if (auto* list = part.AsList())
            for (Value& entry : *list) Spoil(whole, entry, path + "[]", found);
        // The keys are copied because the loops below change the map while they go through them.
        std::vector<std::string> keys;
        for (const auto& [key, value] : part.EntriesOfMap()) keys.push_back(key);
        // Games find a member in any case.
        for (const std::string& key : keys) {
            std::string other = key;
            // "Level" becomes "lEVEL", a second member which a game could take for the first.
            for (char& c : other) c = static_cast<char>(std::isupper(c) ? std::tolower(c) : std::toupper(c));
            // Names without letters, such as "-1", stay the same when turned and are left out.
            if (part.Find(other)) continue;
            const Value before = part;
            part[other] = "x";
            if (Server::Characters::IsReadable(whole) && !GamesCanRead(whole)) found.push_back(path + "." + other);
            // Also removes the member that was added.
            part = before;
        }
        // The path grows with each step, so an item's field is told as ".Equipment[]." and its
        // name.
        for (const std::string& key : keys) Spoil(whole, part[key], path + "." + key, found);
    }
};

TEST_F(OnlineCharacterTests, WhatPassesTheServerCanBeReadByEveryGame) {
    StartWorld();
    SettleWorld();
    Value character = FullCharacter();
    EXPECT_TRUE(Server::Characters::IsReadable(character)) << character.ToJson();
    std::vector<std::string> written;
    for (const auto& [key, value] : character.EntriesOfMap()) written.push_back(key);
    // The server's list must name the same fields in the same order as the game writes them, so a
    // new field in the game has to be added there too.
    EXPECT_EQ(Server::Characters::FieldNames(), written);
    std::vector<std::string> found;
    // Names that a game doesn't know must be accepted by both sides. They stay in the record while
    // it is spoiled below.
    for (const char* map : {"Skills", "LevelUpImprovements", "PermanentUpgrades"})
        for (const char* name : {"Nonsense", "", "-1", "99999999999"}) character[map][name] = 1;
    EXPECT_TRUE(Server::Characters::IsReadable(character));
    EXPECT_TRUE(GamesCanRead(character));
    Spoil(character, character, "", found);
    // Compared with an empty list rather than by size, so that a failure prints the places.
    EXPECT_EQ(found, std::vector<std::string>());
}
