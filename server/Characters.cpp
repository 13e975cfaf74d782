#include "server/Characters.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

namespace Server {

namespace {

constexpr std::size_t LargestCharacter = 100'000;  // bytes

// Nothing at all fits everywhere: games then keep what they have.
using Shape = std::function<bool(const Value&)>;
struct Field {
    const char* Name;
    Shape Fits;
};

bool IsText(const Value& value) { return value.Text() && value.Text()->size() <= 1000; }
bool IsFlag(const Value& value) { return value.Bool(); }
bool IsWhole(const Value& value) { return value.Integer(); }
bool IsCount(const Value& value) { return value.Integer() && std::in_range<std::int32_t>(*value.Integer()); }
bool IsNumber(const Value& value) {
    return (value.Integer() || value.Double()) && std::abs(value.Number()) <= std::numeric_limits<float>::max();
}

bool IsGuid(const Value& value) {
    static constexpr std::string_view Pattern = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";
    return value.Text() && std::ranges::equal(*value.Text(), Pattern, [](unsigned char c, char wanted) {
        return wanted == '-' ? c == '-' : std::isxdigit(c) != 0;
    });
}

// Games find a member whatever the case of its name, so there must be no other one beside it.
bool IsSameName(std::string_view one, std::string_view other) {
    return std::ranges::equal(one, other, [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); });
}

bool HasFields(const Value& value, const std::vector<Field>& fields) {
    return value.IsMap() && std::ranges::all_of(value.EntriesOfMap(), [&](const auto& entry) {
        const auto field = std::ranges::find_if(fields, [&](const Field& one) { return IsSameName(one.Name, entry.first); });
        return field == fields.end() || (entry.first == field->Name && (entry.second.IsNull() || field->Fits(entry.second)));
    });
}

Shape MapWith(std::vector<Field> fields) {
    return [fields = std::move(fields)](const Value& value) { return HasFields(value, fields); };
}

// How often, by name.
bool AreCounts(const Value& value) {
    return value.IsMap() && std::ranges::all_of(value.EntriesOfMap(), [](const auto& entry) { return IsCount(entry.second); });
}

bool AreItems(const Value& value) {
    static const std::vector<Field> item{{"Guid", IsGuid}, {"ItemID", IsCount}, {"index", IsCount}, {"equippedInSlot", IsCount},
        {"ItemUpgradeLevel", IsCount}, {"StackCount", IsCount}, {"Flags", IsCount}};
    const auto* items = value.AsList();
    return items && items->size() <= 50 && std::ranges::all_of(*items, [](const Value& one) { return HasFields(one, item); });
}

const std::vector<Field>& Fields() {
    static const Shape color = MapWith({{"r", IsNumber}, {"g", IsNumber}, {"b", IsNumber}, {"a", IsNumber}});
    static const Shape picture = MapWith({{"guid", IsText}});
    static const std::vector<Field> look{{"_gender", IsCount}, {"_skinColor", color}, {"_height", IsNumber}, {"_frontHair", picture},
        {"_backHair", picture}, {"_frontBeard", picture}, {"_backBeard", picture}, {"_frontFace", picture}, {"_frontFaceTattoo", picture},
        {"_backFaceTattoo", picture}, {"_frontScar", picture}, {"_frontEyes", picture}, {"_frontNose", picture}, {"_frontMouth", picture},
        {"_hairColor", color}, {"_beardColor", color}, {"_irisColor", color}, {"_tattooColor", color}};
    static const std::vector<Field> fields{{"Version", IsText}, {"Name", IsText}, {"Lineage", IsCount}, {"guid", IsText},
        {"createdBy", IsText}, {"appsFlyerID", IsText}, {"CharacterArchetype", IsCount}, {"CharacterCreatedAt", IsWhole},
        {"CharacterAppearanceData", MapWith(look)}, {"LevelUpImprovements", AreCounts}, {"Skills", AreCounts}, {"Equipment", AreItems},
        {"Relics", AreItems}, {"HideHelmet", IsFlag}, {"BelltowerBuff", IsCount}, {"GearScore", IsCount}, {"Level", IsCount},
        {"Experience", IsCount}, {"Gold", IsCount}, {"Shards", IsCount}, {"Bloodstones", IsCount}, {"Essence", IsCount},
        {"TotalEssenceFromDungeon", IsCount}, {"TotalEssenceFromPaidIAP", IsCount}, {"TotalEssenceFromFreeIAP", IsCount},
        {"TotalEssenceFromExchange", IsCount}, {"TotalShardsSpentOnEssenceExchange", IsCount}, {"TotalDungeonEntries", IsCount},
        {"TotalDungeonKills", IsCount}, {"DeepestDungeonDepth", IsCount}, {"PermanentUpgrades", AreCounts},
        {"TotalSetChestsOpened", IsCount}, {"ForgeUnlocked", IsFlag}, {"Playtime", IsNumber}};
    return fields;
}

}

std::vector<std::string> Characters::FieldNames() {
    std::vector<std::string> names;
    for (const Field& field : Fields()) names.emplace_back(field.Name);
    return names;
}

bool Characters::IsReadable(const Value& character) { return HasFields(character, Fields()); }

Value Characters::Read(const Request& request) {
    static constexpr std::string_view Member = "characterDataJson";
    const Value character = ReadMap(request, Member, LargestCharacter);
    if (!IsReadable(character)) throw Refusal("The character can't be read.");
    return character;
}

void Characters::Keep(const Request& request, const std::string& userId, const Value& character) {
    request.Data.Set("Characters", userId, character);
}

Value Characters::Get(const Request& request, const std::string& userId) {
    const Value character = request.Data.Get("Characters", userId);
    return IsReadable(character) ? character : Value();
}

Value Characters::WithoutPrivateFields(Value character) {
    for (const char* key : {"appsFlyerID", "createdBy"})
        if (character.Find(key)) character[key] = "";
    return character;
}

}
