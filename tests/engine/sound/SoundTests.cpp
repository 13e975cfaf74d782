#include "engine/scene/AssetStore.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/Sound.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

class SoundTests : public GameTest {
protected:
    SoundTests() {
        const auto clip = std::make_shared<SoundClip>(1, 1000, std::vector<std::int16_t>(1000));      // one second
        clip->SetIdentity("sounds/recording");
        AssetStore::Add(clip);
        AddContent("sounds/bell.yaml", "type: SoundEvent\nContainers: [{Clips: [sounds/recording]}]\n");
        AddContent("sounds/river.yaml", "type: SoundEvent\nFadeOutTime: 0.5\nContainers: [{Clips: [sounds/recording], IsLoop: true}, {Clips: [sounds/recording], IsLoop: true}]\n");
    }
    static int Playing() {
        return static_cast<int>(std::count_if(Sound::Voices().begin(), Sound::Voices().end(), [](const auto& voice) { return voice->IsPlaying(); }));
    }
};

TEST_F(SoundTests, SoundsEndByThemselvesAndLoopsWhenTold) {
    const auto bell = LoadAsset<SoundEvent>("sounds/bell"), river = LoadAsset<SoundEvent>("sounds/river");
    Sound::Play(bell);
    Sound::Play(bell, {}, 0.5f);
    Sound::Play(Asset<SoundEvent>());
    Sound::Play("sounds/nothing");
    EXPECT_EQ(Playing(), 1);
    Seconds(0.6);
    EXPECT_EQ(Playing(), 2);
    Seconds(0.5);
    EXPECT_EQ(Playing(), 1);
    Seconds(0.6);
    EXPECT_EQ(Playing(), 0);

    Sound::Play(river);
    Seconds(3.25);
    EXPECT_EQ(Playing(), 2) << "both layers";
    EXPECT_NEAR(Sound::Voices()[0]->Time(), 0.25f, 0.03f);
    Sound::Stop(river);
    EXPECT_FALSE(Sound::IsPlaying(river));
    Seconds(0.4);
    EXPECT_EQ(Playing(), 2) << "fades out";
    Seconds(0.2);
    EXPECT_EQ(Playing(), 0);
    EXPECT_EQ(Sound::TakeLog(), (std::vector<std::string>{"play sounds/bell", "play sounds/bell", "play sounds/river", "stop sounds/river"}));
}

TEST_F(SoundTests, ASoundFollowsItsObjectAndStartsWhereItIsTold) {
    const auto river = LoadAsset<SoundEvent>("sounds/river");
    const auto water = Object::Create("Water");
    Sound::PlayAt(river, water, {MakeShared<SoundParameter>(SoundParameter{SoundParameter::Kind::StartPosition, 0.5f})});
    Frames(1);
    EXPECT_NEAR(Sound::Voices()[0]->Time(), 0.52f, 0.03f);
    Sound::Stop(river);       // stops only what belongs to no place
    EXPECT_TRUE(Sound::IsPlaying(river));
    water->Destroy();
    Frames(2);
    EXPECT_EQ(Playing(), 0);
}

TEST_F(SoundTests, TheMixerGlidesBetweenSituations) {
    AddContent("sounds/mixer.yaml", "type: AudioMixer\nParameters: {Master_Volume: 0, MUS_Volume_Setting: 0, SFX_Volume_Setting: 0}\n");
    AddContent("sounds/battle.yaml", "type: MixerSnapshot\nMusic: -20\n");
    const auto mixer = LoadAsset<AudioMixer>("sounds/mixer");
    EXPECT_FALSE(mixer->SetFloat("Bass", 3));
    EXPECT_TRUE(mixer->SetFloat("MUS_Volume_Setting", -20));
    EXPECT_EQ(mixer->GetFloat("MUS_Volume_Setting"), -20);
    EXPECT_EQ(mixer->GetFloat("Bass"), std::nullopt);
    LoadAsset<MixerSnapshot>("sounds/battle")->TransitionTo(1);
    Seconds(0.5);
    EXPECT_NEAR(AudioMixer::Gain(SoundGroup::Music), 0.0316f, 0.002f);      // -30 dB
    Seconds(1);
    EXPECT_NEAR(AudioMixer::Gain(SoundGroup::Music), 0.01f, 0.0001f);
    EXPECT_EQ(AudioMixer::Gain(SoundGroup::Effects), 1);
}
