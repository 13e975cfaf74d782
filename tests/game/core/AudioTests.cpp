/*
 * Runs the audio managers in small scenes written as YAML, with a silent clip in memory.
 * Preferences become mixer levels when the manager starts or is told to read them again. Music
 * requests are kept with their priorities, and what comes of them is read from the log of Sound.
 * The loudspeaker is a shared simulated device: tests set its state by hand and read its counters.
 * Managers are reached through static instances, so a scene has to be opened before they are used.
 */
#include "engine/device/CrashReports.h"
#include "engine/object/Enum.h"
#include "engine/scene/AssetStore.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/Sound.h"
#include "game/core/CustomPrefs.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/items/EquipmentType.h"
#include "game/items/HandHeldType.h"
#include "tests/game/WorldTest.h"

using namespace Audio;
using Engine::AudioOutput, Engine::Sound;

class AudioTests : public WorldTest {
protected:
    AudioTests() {
        Recording = std::make_shared<Engine::SoundClip>(1, 1000, std::vector<std::int16_t>(4000));
        // The name by which the events below refer to the clip.
        Recording->SetIdentity("music/recording");
        Engine::AssetStore::Add(Recording);
        // The master stands at -20 dB, a factor of 0.1, which the level tests expect to find
        // again.
        AddContent(
            "sounds/levels.yaml", "type: AudioMixer\nParameters: {Master_Volume: -20, MUS_Volume_Setting: 0, SFX_Volume_Setting: 0}\n");
        // The tracks loop, so none ends by itself and each stop in the log comes from a call.
        for (const char* const track : {"Woods", "Village", "Battle"})
            AddContent(std::string("music/") + track + ".yaml",
                "type: SoundEvent\nGroup: Music\nContainers: [{Clips: [music/recording], IsLoop: true}]\n");
        // The first layer is full at rest and silent at full intensity; the second keeps the
        // default volumes.
        AddContent("music/Layers.yaml", R"(
type: SoundEvent
Containers:
  - {Clips: [music/recording], IsLoop: true, HasVolumeIntensity: true, VolumeAtRest: 1, VolumeAtFull: 0}
  - {Clips: [music/recording], IsLoop: true, HasVolumeIntensity: true}
)");
    }
    std::shared_ptr<Engine::SoundClip> Recording;  // a scene load lets go of what nobody holds

    void OpenSoundScene() {
        OpenScene(R"(
objects:
  Sound:
    AudioManager: {_audioMixer: sounds/levels}
    MusicManager:
)");
        // Gives the components a frame to start before a test uses them.
        Frames(1);
    }
};

TEST_F(AudioTests, SettingsBecomeLevels) {
    // Written before the scene opens, because the manager takes its levels from the preferences as
    // it starts.
    Util::CustomPrefs::SetFloat("Music Volume", 0.7f);
    Util::CustomPrefs::SetBool("Music Enabled", false);
    OpenSoundScene();
    const auto manager = AudioManager::Instance;
    const auto music = [&] { return *manager->AudioMixer()->GetFloat("MUS_Volume_Setting"); };
    // Switched off means the floor of -80 dB, whatever the volume is. The 0.7 is kept meanwhile
    // and gives 20 * log10(0.7), about -3.1 dB, once music is on again.
    EXPECT_EQ(music(), -80);
    Util::CustomPrefs::SetBool("Music Enabled", true);
    manager->UpdateSettingsFromPreferences();
    EXPECT_NEAR(music(), -3.1f, 0.01f);
    // The formula alone would give about -86 dB; the result is held at -80, which also keeps zero
    // from becoming minus infinity.
    EXPECT_EQ(AudioManager::PercentToDecibel(0.00005f), -80);
    EXPECT_NEAR(AudioManager::PercentToDecibel(0.5f), -6.02f, 0.01f);
    // 10^(-20/20) = 0.1, taken from the mixer's own master level.
    EXPECT_FLOAT_EQ(manager->MaxMasterVolumePercent(), 0.1f);
    EXPECT_NEAR(Engine::AudioMixer::Gain(Engine::SoundGroup::Effects), 0.1f, 0.0001f) << "as designed from the start";

    // The next scene starts while this one fades out.
    manager->SetMasterVolumePercent(0);
    OpenSoundScene();
    EXPECT_NE(AudioManager::Instance, manager);
    EXPECT_FLOAT_EQ(AudioManager::Instance->MaxMasterVolumePercent(), 0.1f);
}

TEST_F(AudioTests, AHangingLoudspeakerIsRestarted) {
    OpenSoundScene();
    auto& output = AudioOutput::Simulated;
    output.IsUsed = true;
    Seconds(6);
    EXPECT_EQ(output.Stops, 0) << "silence is no fault";
    // The same samples again and again, and not silent, are the sign of a hanging device.
    output.Samples.fill(0.2f);
    Frames(3);
    // The change starts the count anew: five equal frames after it are still tolerated, seven are
    // not, though eight have passed since the first fill.
    output.Samples.fill(0.3f);
    Frames(5);
    EXPECT_EQ(output.Stops, 0);
    Frames(2);
    EXPECT_EQ(output.Stops, 1);
    // The samples still stand, but the next restart waits about five seconds after the last, so
    // that the device isn't stopped every few frames.
    Seconds(4.9);
    EXPECT_EQ(output.Stops, 1);
    Seconds(0.3);
    EXPECT_EQ(output.Stops, 2);
}

TEST_F(AudioTests, AStoppedLoudspeakerIsRecoveredInStages) {
    // Recovery has to be switched on by this field, which the usual sound scene doesn't set.
    OpenScene("objects:\n  Sound:\n    AudioManager: {_audioMixer: sounds/levels, _stoppedOutputRecoveryEnabled: true}\n");
    Frames(1);
    auto& output = AudioOutput::Simulated;
    output.IsUsed = true;
    // In use but not running: the first frame tries a plain start, and after about half a second a
    // reset follows.
    output.IsStarted = false;
    Frames(1);
    EXPECT_EQ(output.Starts, 1);
    Seconds(0.52);
    EXPECT_EQ(output.Resets, 1);
    // From here on Get has to return the local reports, or the cast below would be invalid.
    Engine::CrashReports::Set(nullptr);
    Seconds(3);
    // After the one reset it gives up, with a single report instead of one in each frame.
    EXPECT_EQ(output.Resets, 1);
    const auto reports = static_cast<Engine::LocalCrashReports&>(Engine::CrashReports::Get()).Errors();
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_NE(reports[0].find("Audio output thread is stopped and could not be recovered."), std::string::npos);
}

TEST_F(AudioTests, TheHighestTrackIsHeard) {
    OpenSoundScene();
    const auto music = MusicManager::Instance;
    const auto track = [](const char* name) { return Engine::LoadAsset<Engine::SoundEvent>(std::string("music/") + name); };
    const auto woods = track("Woods"), village = track("Village"), battle = track("Battle");
    using Log = std::vector<std::string>;
    // The steps build on each other in one manager, so their order matters. A request is known by
    // its track and priority: the wish for Woods at 20 comes and goes while the one at 10 keeps it
    // playing, and stopping it at 11 finds nothing. Village at 5 waits unheard beneath.
    const struct {
        const char* What;
        std::function<void()> Do;
        Log Heard;
    } steps[] = {
        {"first", [&] { music->PlayMusic(woods, 10); }, {"play music/Woods"}},
        {"lower", [&] { music->PlayMusic(village, 5); }, {}},
        {"the same again", [&] { music->PlayMusic(woods, 20); }, {}},
        {"its higher wish goes", [&] { music->StopMusic(woods, 20); }, {}},
        {"another priority", [&] { music->StopMusic(woods, 11); }, {}},
        {"a fight",
            [&] {
                // Stop silences the tracks but keeps their requests, hence Woods returns when the
                // battle ends. It accounts for the first two stops in the log; the third comes
                // from Battle taking over from Woods.
                music->Stop();
                music->PlayMusic(battle, 666);
            },
            {"stop music/Woods", "stop music/Village", "stop music/Woods", "play music/Battle"}},
        {"and its end", [&] { music->StopMusic(battle, 666); }, {"stop music/Battle", "play music/Woods"}},
        {"silence", [&] { music->Stop(); }, {"stop music/Woods", "stop music/Village"}},
        {"silence stays", [&] { music->StopMusic(woods, 10); }, {"stop music/Woods"}},
        {"on again",
            [&] {
                music->Play();
                // A second call must not start the track twice. Village plays now because the
                // request for Woods was withdrawn during the silence, which didn't bring Village
                // up at that time.
                music->Play();
            },
            {"play music/Village"}},
        {"the last", [&] { music->StopMusic(village, 5); }, {"stop music/Village"}},
    };
    Sound::TakeLog();
    for (const auto& step : steps) {
        step.Do();
        EXPECT_EQ(Sound::TakeLog(), step.Heard) << step.What;
    }
    EXPECT_FALSE(music->IsPlaying());
    MusicData top;
    EXPECT_FALSE(music->TryGetTopMusicData(top));
}

TEST_F(AudioTests, LayersFollowTheFightAndMusicEndsWithItsScene) {
    OpenSoundScene();
    const auto layers = Engine::LoadAsset<Engine::SoundEvent>("music/Layers");
    const auto music = MusicManager::Instance;
    music->PlayMusic(layers, 1);
    // One parameter for each container with a volume intensity.
    const auto parameters = music->GetSoundParameters(layers);
    ASSERT_EQ(parameters.size(), 2u);
    // The change takes about a second: it is on its way after 0.5 and exactly at its end after
    // 1.1.
    music->TransitionToBattleLayer(1);
    Seconds(0.5);
    EXPECT_GT(parameters[0]->Value, 0.2f);
    Seconds(0.6);
    EXPECT_EQ(parameters[0]->Value, 1);
    // The layers loop, so they would go on for good if the scene's end didn't stop them.
    OpenScene("objects: {}\n");
    EXPECT_FALSE(Sound::IsPlaying(layers));
}

TEST_F(AudioTests, SoundsHaveNames) {
    // The same key twice: the later entry wins, so Battle is played. An unknown name plays nothing
    // and does no harm.
    OpenScene(
        "objects:\n  Sounds:\n    SoundEventReferences:\n      _soundEvents: [{Key: LevelUp, SoundEvent: music/Woods}, {Key: LevelUp, "
        "SoundEvent: music/Battle}]\n");
    Sound::TakeLog();
    SoundEventReferences::PlaySound("LevelUp");
    SoundEventReferences::PlaySound("LevelDown");
    EXPECT_EQ(Sound::TakeLog(), std::vector<std::string>{"play music/Battle"});
}

TEST_F(AudioTests, TheSoundTemplateKnowsWhatTheGameCallsByName) {
    OpenScene("objects:\n  Sound: {template: templates/Sound}\n");
    Frames(1);
    EXPECT_TRUE(AudioManager::Instance->AudioMixer());
    const auto& sounds = SoundEventReferences::Instance->SoundEvents();
    std::vector<std::string> names{"BattleEnemyEncounter", "BattleCombatStart", "BattleEnemyDefeated", "BattleGreatEnemyDefeated",
        "BattleBrutalDefeated", "BattlePlayerDefeated", "BattleMusicNormal", "BattleMusicBrutal", "BattleMusicPvp", "Crit", "BleedDump",
        "PoisonTick", "EquipPotion", "UnequipPotion", "LevelUp", "SkillLevelUp", "LootBagTake", "ShopBuy", "ShrineDiscovered",
        "ShrineHeal"};
    // These names are put together from verb and enumerator, so a new kind of equipment needs two
    // more sounds in the template. HandHeld is left out because its own types are named one by
    // one.
    for (const char* verb : {"Equip", "Unequip"}) {
        for (const auto type : Engine::EnumValues<EquipmentType>())
            if (type != EquipmentType::None && type != EquipmentType::HandHeld) names.push_back(verb + Engine::EnumName(type));
        for (const auto type : Engine::EnumValues<HandHeldType>())
            if (type != HandHeldType::None) names.push_back(verb + Engine::EnumName(type));
    }
    for (const std::string& name : names) EXPECT_TRUE(sounds.Get(name)) << name;
}
