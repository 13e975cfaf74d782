/*
 * Checks how the game's deployment keys get into keys.yaml and back out. CreateMissing writes the
 * file, Get parses it into a DeploymentKeys value, and the tests compare file text, key sizes and
 * error messages. The tests that write the file by hand use it to reach the optional Town and the
 * faults that Get must report.
 */
#include "game/core/DeploymentKeys.h"

#include "engine/object/Error.h"
#include "engine/store/Files.h"
#include "game/core/save/SaveManager.h"
#include "tests/fixture/GameTest.h"

using Core::DeploymentKeys;

class DeploymentKeysTests : public GameTest {};

TEST_F(DeploymentKeysTests, AreMadeOnceAndNeverReplaced) {
    // Must come before CreateMissing: without a file Get throws instead of returning empty keys.
    EXPECT_THROW(DeploymentKeys::Get(), Engine::Error);
    DeploymentKeys::CreateMissing();
    const std::string text = Engine::Files::ReadAll("keys.yaml");
    const DeploymentKeys keys = DeploymentKeys::Get();
    EXPECT_EQ(keys.Yek.size(), 16u);
    EXPECT_EQ(keys.Vi.size(), 16u);
    EXPECT_NE(keys.Yek, keys.Vi);
    EXPECT_EQ(keys.Town, "") << "the game has a backend of its own";
    DeploymentKeys::CreateMissing();
    EXPECT_EQ(Engine::Files::ReadAll("keys.yaml"), text);
}

TEST_F(DeploymentKeysTests, NoNewOnesHideThatThoseOfTheSavesAreMissing) {
    // A file in a save slot is enough to hold CreateMissing back, whatever it contains. New keys
    // could not open saves written with others.
    Engine::Files::Write(Core::SaveManager::GetLocalSaveSlotPath(2), "encrypted");
    DeploymentKeys::CreateMissing();
    EXPECT_FALSE(Engine::Files::Exists("keys.yaml"));
}

TEST_F(DeploymentKeysTests, AReleasedGameKnowsItsTown) {
    const std::string key(32, 'a');
    Engine::Files::Write(
        "keys.yaml", "Yek: " + key + "\nVi: " + key + "\nAttributionKey: x\nAppId: y\nTown: https://town.example.org:4000\n");
    EXPECT_EQ(DeploymentKeys::Get().Town, "https://town.example.org:4000");
}

TEST_F(DeploymentKeysTests, AFaultIsNamed) {
    const std::string good(32, 'a');
    // Each text spoils one entry and leaves the others good: absent, too short, not hexadecimal,
    // or empty.
    const struct {
        std::string Text, Named;
    } cases[] = {
        {"Vi: " + good + "\nAttributionKey: x\nAppId: y\n", "Yek"},
        {"Yek: " + good + "\nVi: aabb\nAttributionKey: x\nAppId: y\n", "Vi"},
        {"Yek: " + good + "\nVi: " + std::string(32, 'z') + "\nAttributionKey: x\nAppId: y\n", "Vi"},
        {"Yek: " + good + "\nVi: " + good + "\nAttributionKey:\nAppId: y\n", "AttributionKey"},
    };
    for (const auto& wrong : cases) {
        Engine::Files::Write("keys.yaml", wrong.Text);
        try {
            DeploymentKeys::Get();
            // Reached only if Get accepted the faulty text.
            ADD_FAILURE() << wrong.Text;
        } catch (const Engine::Error& error) {
            EXPECT_NE(std::string(error.what()).find(wrong.Named), std::string::npos) << error.what();
        }
    }
}
