// What the game's content gives away, sells and hides: whatever there is can be had, and finds fit the valley.
#include "engine/object/Reflect.h"
#include "engine/object/Type.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentNode.h"
#include "engine/scene/ContentReader.h"
#include "game/core/Services.h"
#include "game/items/Item.h"
#include "game/items/ItemFilter.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/Rarity.h"
#include "tests/game/WorldTest.h"

#include <fstream>
#include <functional>
#include <regex>
#include <set>
#include <sstream>

// Walks through the content files and turns what they hand out, given as ids or as filters, into
// items of the repository. Both tests are built on ForEachFind and differ only in what they do
// with each find.
class FindTests : public WorldTest {
protected:
    using Items = std::vector<Engine::Shared<const Item>>;

    FindTests() { StartWorld(); }
    static const ItemRepository& All() { return *Services::Instance->ItemRepository(); }

    // The whole file as one text. A file that cannot be opened gives an empty text and no error.
    static std::string Read(const std::string& file) {
        std::ostringstream text;
        text << std::ifstream(Engine::AssetStore::FindFile(file)).rdbuf();
        return text.str();
    }
    // Each thing, or each family of things, that a content file below one of these folders hands out.
    static void ForEachFind(
        std::initializer_list<const char*> folders, const std::function<void(const std::string& place, const Items& items)>& see) {
        // Paths begin with the folder, so the place handed to see does too; FindsFitTheValley
        // tells drops from other finds by that.
        for (const char* folder : folders)
            for (const std::string& file : Engine::AssetStore::FilesBelow(folder, ".yaml")) {
                const Engine::ContentNode content = Engine::ParseContent(Read(file), file);
                Visit("", content, [&](const std::string& field, const Engine::ContentNode& node) {
                    const std::string place = file + ":" + std::to_string(node.Line());
                    // These fields hold one id or a list of them. Each id is handed over as a list
                    // of its own, whose item may be null when the repository does not know the id,
                    // so callers have to check. The branch below takes filters; "temFilters"
                    // without its first letter matches both itemFilters and ItemFilters.
                    if (field == "itemId" || field == "ItemId" || field == "_guaranteedLoot") {
                        for (const auto& id : node.OneOrMore()) see(place, {All().GetItem(std::stoi(id.Text()))});
                    } else if ((field == "itemFilter" || field.ends_with("temFilters") || field == "ItemFilter" ||
                                   field == "_guaranteedRandomLoot"))
                        for (const auto& fields : node.OneOrMore()) {
                            // The visit goes on into this node and meets the inner ItemFilter as a
                            // field. Reading the outer node as a filter as well would hand out its
                            // finds a second time, by the wrong fields.
                            if (fields.Find("ItemFilter")) continue;  // it comes by itself
                            Engine::ContentReader reader(file);
                            // A filter may refer to the families that its own file defines, so the
                            // reader needs them before it reads the fields.
                            reader.SetFamilies(content.Find("families"));
                            ItemFilter filter;
                            reader.ReadFields(Engine::Type::Of<ItemFilter>(), &filter, fields);
                            EXPECT_TRUE(reader.Mistakes().empty()) << place;
                            Items found;
                            All().GetItems(filter, found);
                            // found may be empty here; whether that is a mistake is left to the
                            // caller.
                            see(place, found);
                        }
                });
            }
    }

private:
    template <class See>
    static void Visit(const std::string& name, const Engine::ContentNode& node, const See& see) {
        // Families are definitions and hand out nothing by themselves. They count only where a
        // filter uses them.
        if (name == "families") return;
        see(name, node);
        // Elements of a list get no name. With the name of their list they would be taken for the
        // field again, though OneOrMore has already dealt with them.
        for (const auto& item : node.Items()) Visit("", item, see);
        for (const auto& [key, value] : node.Entries()) Visit(key, value, see);
    }
};

TEST_F(FindTests, WhateverThereIsCanBeHad) {
    std::set<int> had;
    const auto see = [&](const std::string&, const Items& items) {
        for (const auto& item : items)
            if (item) had.insert(item->ID);
    };
    ForEachFind({"world", "enemies", "quests", "shops", "store", "templates", "characters"}, see);
    // Takes both forms of the command: from "<<add_items 12 15>>" the group holds "12 15", and the
    // loop below puts in 12 and then 15 until nothing more can be read.
    const std::regex gift("<<add_items? ([0-9 ]+)>>");
    for (const std::string& file : Engine::AssetStore::FilesBelow("dialogue", ".dialogue")) {
        const std::string talk = Read(file);
        for (std::sregex_iterator found(talk.begin(), talk.end(), gift), end; found != end; ++found) {
            std::istringstream ids((*found)[1]);
            for (int id = 0; ids >> id;) had.insert(id);
        }
    }
    for (const auto& item : All().Items()) {
        using ItemTagExtensions::HasAnyFlag;
        // Premium chests choose among all gear of a quality, the deep among sets and talismans, and whoever has held gear can buy its look.
        const bool isFoundInChests = item->ItemType == ItemType::Equipment && !HasAnyFlag(item->ItemTags, ItemTag::Exclusive);
        // Only what neither exemption covers has to turn up in had: things that are not equipment,
        // and equipment marked Exclusive, unless they carry the Transmog tag.
        if (isFoundInChests || HasAnyFlag(item->ItemTags, ItemTag::Transmog)) continue;
        EXPECT_TRUE(had.contains(item->ID)) << item->ID << " " << item->Name;
    }
}

// All quests together pay about as much as the best chest holds, and no blade from the valley ends its last fight at once.
TEST_F(FindTests, FindsFitTheValley) {
    static constexpr int HighestLevel = 12, HighestOfRings = 9, AllQuests = 1340, LastOpponent = 170;
    ForEachFind({"world", "enemies", "quests"}, [](const std::string& place, const Items& items) {
        // A failed ASSERT leaves only this callback, so the places after it are still checked.
        ASSERT_FALSE(items.empty()) << place;
        const bool isDrop = place.starts_with("enemies");
        for (const auto& item : items) {
            ASSERT_TRUE(item) << place;
            if (item->ItemType != ItemType::Equipment) continue;
            SCOPED_TRACE(place + ", " + item->Name);
            // Rings are held to level 9 unless an enemy drops them: a level 10 ring fails as a
            // quest's reward but passes as a drop. Other equipment may reach 12 in both cases.
            EXPECT_LE(item->ItemLevel, !isDrop && item->GetEquipmentType() == EquipmentType::Ring ? HighestOfRings : HighestLevel);
            // Only what is placed or given is measured against the pay of the quests; drops may
            // sell for more.
            if (!isDrop) EXPECT_LE(item->GetSellPrice(), AllQuests);
            if (item->GetEquipmentType() == EquipmentType::HandHeld)
                EXPECT_LT(Engine::MakeShared<PersistentItem>(item)->GetWeaponDamage(), LastOpponent);
        }
    });
}
