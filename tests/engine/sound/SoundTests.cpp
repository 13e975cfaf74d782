#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/Sound.h"
#include "tests/fixture/GameTest.h"

#include <sndfile.h>

#include <thread>

using namespace Engine;

class SoundTests : public GameTest {
protected:
    SoundTests() {
        const auto clip = std::make_shared<SoundClip>(1, 1000, std::vector<std::int16_t>(1000));  // one second
        clip->SetIdentity("sounds/recording");
        AssetStore::Add(clip);
        AddContent("sounds/bell.yaml", "type: SoundEvent\nContainers: [{Clips: [sounds/recording]}]\n");
        AddContent("sounds/river.yaml",
            "type: SoundEvent\nFadeOutTime: 0.5\nContainers: [{Clips: [sounds/recording], IsLoop: true}, {Clips: [sounds/recording], "
            "IsLoop: true}]\n");
    }
    static int Playing() {
        return static_cast<int>(
            std::count_if(Sound::Voices().begin(), Sound::Voices().end(), [](const auto& voice) { return voice->IsPlaying(); }));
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
    EXPECT_EQ(
        Sound::TakeLog(), (std::vector<std::string>{"play sounds/bell", "play sounds/bell", "play sounds/river", "stop sounds/river"}));
}

TEST_F(SoundTests, ManyAtOnceAreHeardAsOne) {
    const auto bell = LoadAsset<SoundEvent>("sounds/bell");
    for (int i = 0; i < 10; ++i) Sound::Play(bell);
    for (int i = 0; i < 10; ++i) Sound::PlayAt(bell, Vector3(static_cast<float>(i), 0, 0));
    EXPECT_EQ(Playing(), 1 + 10) << "ten bells in ten places are ten";
    Frames(1);
    Sound::Play(bell);
    EXPECT_EQ(Playing(), 1 + 10 + 1) << "a later one is another one";
}

TEST_F(SoundTests, MusicThatIsWantedAgainAtOnceGoesOn) {
    const auto river = LoadAsset<SoundEvent>("sounds/river");
    Sound::Play(river);
    Seconds(0.5);
    Sound::Stop(river);
    Frames(2);
    Sound::Play(river);
    Seconds(0.3);
    EXPECT_EQ(Playing(), 2);
    EXPECT_NEAR(Sound::Voices()[0]->Time(), 0.84f, 0.05f);
    EXPECT_EQ(Sound::Voices()[0]->Loudness(), 1);

    Sound::Stop(river);
    Seconds(0.3);
    Sound::Play(river);
    EXPECT_EQ(Playing(), 4) << "the old one is nearly gone, so it begins anew";
}

TEST_F(SoundTests, OfAllTriumphsTheGreatestIsHeard) {
    for (const char* rank : {"1", "2", "3"})
        AddContent(std::string("sounds/triumph") + rank + ".yaml",
            std::string("type: SoundEvent\nFadeOutTime: 0.2\nImportance: ") + rank + "\nContainers: [{Clips: [sounds/recording]}]\n");
    const auto heard = [] {
        std::string ranks;
        for (const auto& voice : Sound::Voices())
            if (voice->IsPlaying() && Sound::IsPlaying(voice->Event())) ranks += voice->Event()->Name().back();
        return ranks;
    };
    Sound::Play("sounds/bell");
    Sound::Play("sounds/triumph2");
    Sound::Play("sounds/triumph1");
    EXPECT_EQ(heard(), "l2") << "a bell rings through all of them";
    Seconds(0.1);
    Sound::Play("sounds/triumph3");
    Sound::Play("sounds/triumph2");
    EXPECT_EQ(heard(), "l3");
    Seconds(1.1);
    Sound::Play("sounds/triumph1");
    EXPECT_EQ(heard(), "1");
}

TEST_F(SoundTests, ASoundFollowsItsObjectAndStartsWhereItIsTold) {
    const auto river = LoadAsset<SoundEvent>("sounds/river");
    const auto water = Object::Create("Water");
    Sound::PlayAt(river, water, {MakeShared<SoundParameter>(SoundParameter{SoundParameter::Kind::StartPosition, 0.5f})});
    Frames(1);
    EXPECT_NEAR(Sound::Voices()[0]->Time(), 0.52f, 0.03f);
    Sound::Stop(river);  // stops only what belongs to no place
    EXPECT_TRUE(Sound::IsPlaying(river));
    water->Destroy();
    Frames(2);
    EXPECT_EQ(Playing(), 0);
}

TEST_F(SoundTests, AShowerIsHeardWhileItFallsAndABellRingsOut) {
    OpenScene(R"(
objects:
  Shower: {SoundTrigger: {_event: sounds/river}}
  Bell: {SoundTrigger: {_event: sounds/bell}}
)");
    const auto shower = FindActiveByName("Shower"), bell = FindActiveByName("Bell");
    const auto show = [&](bool isThere) {
        shower->SetActive(isThere);
        bell->SetActive(isThere);
    };
    Frames(1);
    EXPECT_EQ(Playing(), 2 + 1);
    show(false);
    Seconds(0.6);
    EXPECT_EQ(Playing(), 1);
    Seconds(0.5);
    show(true);
    EXPECT_EQ(Playing(), 2);
}

TEST_F(SoundTests, MusicBeginsInTheLoudestFight) {
    const auto bell = LoadAsset<SoundEvent>("sounds/bell"), river = LoadAsset<SoundEvent>("sounds/river");
    Object::Create("Ear")->Add<AudioListener>();
    for (int i = 0; i < 60; ++i) Sound::PlayAt(river, Vector3(500, 0, 0));
    EXPECT_EQ(Playing(), 120) << "who is too far away to be heard takes nobody's place";
    for (int i = 0; i < 60; ++i) Sound::PlayAt(bell, Vector3(i == 20 ? 15.0f : 0.0f, 0, 0));
    EXPECT_EQ(Playing(), 120 + 48);
    Sound::Play(river);
    EXPECT_EQ(Playing(), 120 + 48) << "both layers of the music, in place of two bells";
    EXPECT_TRUE(std::none_of(Sound::Voices().begin(), Sound::Voices().end(), [&](const auto& voice) {
        return voice->Event() == bell && voice->Loudness() < 0.5f;
    })) << "the quietest went first";
    Seconds(1.1);
    EXPECT_EQ(Playing(), 120 + 2);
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
    EXPECT_NEAR(AudioMixer::Gain(SoundGroup::Music), 0.0316f, 0.002f);  // -30 dB
    Seconds(1);
    EXPECT_NEAR(AudioMixer::Gain(SoundGroup::Music), 0.01f, 0.0001f);
    EXPECT_EQ(AudioMixer::Gain(SoundGroup::Effects), 1);
}

// With a loudspeaker that nobody hears.
class LoudspeakerTests : public GameTest {
protected:
    LoudspeakerTests() : GameTest(Display::Offscreen) {
        // 20 seconds: quiet, but for the last one.
        AddContent("sounds/long.yaml", "type: SoundEvent\nContainers: [{Clips: [sounds/recording], IsLoop: true}]\n");
        AddContent("sounds/once.yaml", "type: SoundEvent\nContainers: [{Clips: [sounds/recording]}]\n");
        SF_INFO info{};
        info.samplerate = 8000;
        info.channels = 1;
        info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
        SNDFILE* const file = sf_open((DataFolder / "content/sounds/recording.ogg").c_str(), SFM_WRITE, &info);
        std::vector<float> samples(20 * 8000);
        for (std::size_t i = 19 * 8000; i < samples.size(); ++i) samples[i] = 0.5f * std::sin(static_cast<float>(i) * 0.3f);
        sf_writef_float(file, samples.data(), static_cast<sf_count_t>(samples.size()));
        sf_close(file);
    }
    // Real time passes here, at whatever speed the machine has.
    testing::AssertionResult Hear(const std::function<bool()>& condition) {
        for (int i = 0; i < 250; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            Frames(1);
            if (condition()) return testing::AssertionSuccess();
        }
        return testing::AssertionFailure() << "not within 5 seconds";
    }
    static bool IsLoud() { return Loudness() > 0.2f; }
    static bool IsQuiet() { return Loudness() < 0.01f; }
    static float Loudness() {
        float peak = 0;
        for (const float sample : AudioOutput::NewestSamples()) peak = std::max(peak, std::abs(sample));
        return peak;
    }
    static SoundParameters From(float part) {
        return {MakeShared<SoundParameter>(SoundParameter{SoundParameter::Kind::StartPosition, part})};
    }
};

TEST_F(LoudspeakerTests, LongRecordingsStayCompressedAndAreDecodedWhileTheyPlay) {
    const auto event = LoadAsset<SoundEvent>("sounds/long");
    EXPECT_TRUE(event->Containers()[0].Clips[0]->IsLong());
    EXPECT_FLOAT_EQ(event->Length(), 20);
    Sound::Play(event, From(0.97f));
    const auto& voice = Sound::Voices()[0];
    EXPECT_TRUE(Hear(&IsLoud));
    EXPECT_GT(voice->Time(), 19);
    EXPECT_TRUE(Hear(&IsQuiet)) << "begins anew";
    EXPECT_LT(voice->Time(), 19);

    voice->PlayFrom(17.3f);
    EXPECT_TRUE(Hear([&] { return voice->Time() > 17.6f; }));
    std::this_thread::sleep_for(std::chrono::milliseconds(2200));  // a frame longer than what was decoded ahead
    EXPECT_TRUE(Hear(&IsLoud));
    Sound::Stop(event);
    EXPECT_FALSE(Sound::IsPlaying(event));

    const auto once = LoadAsset<SoundEvent>("sounds/once");
    Sound::Play(once, From(0.985f));
    EXPECT_TRUE(Hear(&IsLoud));
    EXPECT_TRUE(Hear([&] { return !Sound::IsPlaying(once); }));
}
