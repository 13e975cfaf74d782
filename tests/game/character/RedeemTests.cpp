// What a code gives to the player, and what he is told.
#include "engine/draw/Camera.h"
#include "game/character/CharacterTables.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CameraController.h"
#include "game/ui/framework/Redeem.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/map/MapManager.h"
#include "tests/game/economy/TradeTest.h"

class RedeemedCodeTests : public TradeTest {
protected:
    // Builds the reply to a code as JSON and passes it the whole way through parsing and granting.
    // The data are inserted as raw JSON, so a text must bring its own quotation marks.
    static std::string Grant(RedeemType type, const std::string& data1, const std::string& data2 = "null") {
        return Player().GrantRewards(Redeem::FromReply(Engine::Value::FromJson(
            "{\"redeem\": " + std::to_string(static_cast<int>(type)) + ", \"data1\": " + data1 + ", \"data2\": " + data2 + "}")));
    }
};

TEST_F(RedeemedCodeTests, EachKindGivesItsOwn) {
    using enum RedeemType;
    auto& player = Player();
    EXPECT_NE(Grant(GOLD, "\"250\"").find("250"), std::string::npos);
    // Not a number, so it gives nothing: the sum below is still the 250 of the first code.
    Grant(GOLD, "\"much\"");
    Grant(SHARDS, "3");
    Grant(BLOODSTONES, "4");
    Grant(ESSENCE, "5");
    EXPECT_EQ(player.PrimaryCurrency(), 250);
    EXPECT_EQ(player.PremiumCurrency(), 3);
    EXPECT_EQ(player.Bloodstones(), 4);
    EXPECT_EQ(player.Essence(), 5);

    Grant(LEVEL, "12");
    EXPECT_EQ(player.XP(), ::Character::Experience::GetCumulativeXpForLevel(12));
    const int health = player.MaxHealth();
    // A negative number takes levels away: 12 - 3 = 9. His maximum health shrinks with them, and
    // his health must not stay above it.
    Grant(LEVEL, "-3");
    EXPECT_EQ(player.Level(), 9);
    EXPECT_LT(player.MaxHealth(), health);
    EXPECT_EQ(player.Health(), player.MaxHealth());
    // Added to level 9 this would overflow an int; he ends at level 50.
    Grant(LEVEL, "2147483647");
    EXPECT_EQ(player.Level(), 50);

    EXPECT_EQ(Grant(ITEM, "0"), "Smithy Sword");
    EXPECT_EQ(Grant(ITEM, "987654"), Grant(ITEM, "-1")) << "neither exists";
    Grant(BRUTALSTREAK, "10");
    EXPECT_EQ(World::BrutalManager::Instance->GetTotalDailyBrutalStreakDayCount(), 10);

    const auto save = ::Core::SaveManager::Instance->SaveDataDTO;
    const std::string before = save->createdBy;
    // None of these is the guid of this save, so the name must stay. The next call has the right
    // guid but no name, and changes nothing either.
    for (const std::string guid : {"null", "\"\"", "\"somebody else\""}) Grant(RELINK, guid, "\"Ann\"");
    Grant(RELINK, "\"" + save->guid + "\"");
    EXPECT_EQ(save->createdBy, before);
    Grant(RELINK, "\"" + save->guid + "\"", "\"Ann\"");
    EXPECT_EQ(save->createdBy, "Ann");
}

TEST_F(RedeemedCodeTests, HeIsMovedWithinTheMapAndTheCameraComesAlong) {
    const auto map = Map::MapManager::Instance;
    const auto move = [](Engine::Vector2 place) {
        return Grant(RedeemType::WORLDMOVE, std::to_string(static_cast<int>(place.X)), std::to_string(static_cast<int>(place.Y)));
    };
    const Engine::Vector2 corner = map->MaxCoordinates();
    const auto start = Player().Owner().Position();
    // One step beyond the edge. The answer is kept, to tell it from that of the permitted move.
    const std::string refusal = move({corner.X + 1, corner.Y});
    // A permitted move takes some frames too, so only after a while is it certain that this one
    // doesn't come.
    Seconds(3);
    EXPECT_EQ(Player().Owner().Position(), start);

    EXPECT_NE(move(corner), refusal);
    // Stops at the first frame in which he has moved, so that the camera is checked right after
    // the jump.
    for (int i = 0; i < 100 && Player().Owner().Position() == start; ++i) Frames(1);
    EXPECT_GT((Player().Owner().Position() - start).Length(), 50);
    Frames(2);
    // Only the plane is compared, as the conversion to Vector2 drops the depth.
    const Engine::Vector2 seen = CameraStuff::CameraController::Instance->RealCamera()->Owner().Position();
    EXPECT_LT((seen - Engine::Vector2(Player().Owner().Position())).Length(), 4) << "at once, while the screen is dark";
}
