/*
 * Drives tweens and sequences by frames and checks the values they write and the callbacks they
 * run. To moves the fixture's Value linearly, so the place it must have reached can be computed,
 * and Note appends a letter to Trace, so a string shows which callbacks ran and in what order.
 * Tweens and sequences begin by themselves as frames pass; no test has to play them first.
 */
#include "engine/object/Object.h"
#include "engine/routine/Tween.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

class TweenTests : public GameTest {
protected:
    Tween To(float end, float duration) {
        return Tween::To(CallbackOwner(), [this] { return Value; }, [this](float v) { Value = v; }, end, duration).SetEase(Ease::Linear);
    }
    Callback<void()> Note(char letter) {
        return {Owner, [this, letter] { Trace += letter; }};
    }

    Shared<SharedObject> Owner = MakeShared<SharedObject>();
    float Value = 0;
    std::string Trace;
};

TEST_F(TweenTests, ReadsItsStartWhenItBeginsAndKillsItselfAfterCompletion) {
    auto tween = To(10, 1).OnStart(Note('s')).OnComplete(Note('c')).OnKill(Note('k'));
    // Changed after the tween was made but before its first frame: the way is from 5 to 10, and
    // half of it is 7.5.
    Value = 5;
    Seconds(0.5);
    EXPECT_NEAR(Value, 7.5, 0.01);
    Seconds(0.5);
    EXPECT_EQ(Value, 10);
    EXPECT_EQ(Trace, "sck");
    EXPECT_FALSE(tween.Exists());
    tween.Kill();
    EXPECT_EQ(Trace, "sck");
}

TEST_F(TweenTests, TwoFadesOfOneFrameRunTheOlderFirst) {
    // The first sets 1 at once and the second starts from there, so one frame of 0.02 seconds
    // leaves 0.98. In the other order Value would end at 1.
    To(1, 0);
    To(0, 1);
    Frames(1);
    EXPECT_NEAR(Value, 0.98, 0.001);
}

TEST_F(TweenTests, KillingWithoutCompletingRunsNoCompleteCallback) {
    // The address is the key, not the number stored there.
    const int identity = 0;
    To(1, 1).SetIdentity(&identity).OnComplete(Note('c')).OnKill(Note('k'));
    To(2, 1).OnKill(Note('x'));
    Frames(1);
    EXPECT_EQ(Tween::KillAll(&identity), 1);
    EXPECT_EQ(Trace, "k");
    To(9, 1).SetIdentity(&identity).OnComplete(Note('c')).OnKill(Note('k'));
    // Completing jumps to the end value though this tween has had no frame yet, and runs the
    // complete callback before the kill callback.
    Tween::KillAll(&identity, true);
    EXPECT_EQ(Trace, "kck");
    EXPECT_EQ(Value, 9);
}

TEST_F(TweenTests, SequencesRunMembersInOrderAndCallBackBetween) {
    Sequence sequence;
    sequence.Append(To(1, 0.2f).OnStart(Note('a')).OnComplete(Note('A')))
        .AppendCallback(Note('-'))
        .Append(To(3, 0))
        .Append(To(0, 0.2f).OnStart(Note('b')));
    sequence.OnComplete(Note('!'));
    // The member without duration sets 3 within this same frame, so the last one starts there and
    // stands at 1.5 halfway down to 0.
    Seconds(0.2);
    EXPECT_EQ(Trace, "aA-b");
    Seconds(0.1);
    EXPECT_NEAR(Value, 1.5, 0.01) << "the second member starts from what the first ones left";
    Seconds(0.1);
    EXPECT_EQ(Value, 0);
    EXPECT_EQ(Trace, "aA-b!");
}

TEST_F(TweenTests, AKillReachesOnlyTheMemberThatRuns) {
    const int camera = 0;
    Sequence sequence;
    sequence.Append(To(1, 0.2f).SetTarget(&camera).OnKill(Note('1'))).Append(To(5, 0.2f).SetTarget(&camera).OnKill(Note('2')));
    Frames(2);
    // Both members carry the target, but the second hasn't begun and is neither counted nor
    // killed.
    EXPECT_EQ(Tween::KillAll(&camera), 1);
    EXPECT_EQ(Trace, "1");
    Seconds(0.5);
    EXPECT_EQ(Value, 5) << "the sequence went on";
}

TEST_F(TweenTests, LinkedTweensDieWithTheirObjectWhileHandlesStillWork) {
    auto object = Object::Create("linked");
    bool wasAlive = false;
    To(1, 5).SetLink(object).OnKill({Owner, [&] { wasAlive = static_cast<bool>(object); }});
    object->SetActive(false);
    Frames(2);
    EXPECT_GT(Value, 0) << "a deactivated object goes on";
    object->Destroy();
    Frames(1);
    EXPECT_TRUE(wasAlive);
}

TEST_F(TweenTests, KeptTweensCanBeRewoundRestartedAndSentElsewhere) {
    auto tween = To(1, 0.2f).KeepWhenComplete();
    Seconds(0.2);
    EXPECT_TRUE(tween.Exists() && tween.IsComplete());
    tween.Rewind();
    EXPECT_EQ(Value, 0);
    tween.Restart();
    Seconds(0.1);
    EXPECT_NEAR(Value, 0.5, 0.01);
    tween.ChangeEnd(-1.0f, 0.2f);
    Seconds(0.2);
    EXPECT_EQ(Value, -1);
    // A kept tween doesn't kill itself on completion, so it is done here.
    tween.Kill();
}

TEST_F(TweenTests, EndlessBackAndForth) {
    To(1, 0.2f).SetLoops(-1, LoopKind::BackAndForth);
    // 0.3 seconds are one pass up of 0.2 and half a pass down; 0.5 are two passes and half of the
    // third, which goes up again.
    Seconds(0.3);
    EXPECT_NEAR(Value, 0.5, 0.01);
    Seconds(0.2);
    EXPECT_NEAR(Value, 0.5, 0.01);
    Seconds(0.1);
    EXPECT_NEAR(Value, 1, 0.01);
    Sequence sequence;
    float other = 0;
    const auto member = [&](float end) {
        return Tween::To(CallbackOwner(), [&] { return other; }, [&](float v) { other = v; }, end, 0.2f).SetEase(Ease::Linear);
    };
    sequence.Append(member(1)).Append(member(3)).SetLoops(-1, LoopKind::BackAndForth);
    Seconds(0.4);
    EXPECT_NEAR(other, 3, 0.01);
    // 0.7 seconds in: on the way back the members run in reverse, from 3 to 1 until 0.6, then half
    // of the way from 1 to 0.
    Seconds(0.3);
    EXPECT_NEAR(other, 0.5, 0.01);
    Seconds(0.2);
    EXPECT_NEAR(other, 0.5, 0.01);
    // The loop has no end of its own, and its members write to the local variable other.
    sequence.Kill();
}

TEST_F(TweenTests, RewindingASequenceCallsNobody) {
    Value = 2;
    Sequence sequence;
    sequence.AppendCallback(Note('-')).Append(To(1, 0.2f).OnStart(Note('s')));
    sequence.KeepWhenComplete();
    Seconds(0.2);
    EXPECT_EQ(std::exchange(Trace, {}), "-s");
    // Puts the value back without a word; the callbacks run again after Restart.
    sequence.Rewind();
    EXPECT_EQ(Value, 2);
    EXPECT_EQ(Trace, "");
    sequence.Restart();
    Seconds(0.2);
    EXPECT_EQ(Trace, "-s");
    EXPECT_EQ(Value, 1);
    sequence.Kill();
}

TEST_F(TweenTests, StartsAndEndsTakeWholeNumbersButNoOtherType) {
    auto tween = To(1, 0.2f).From(4);
    EXPECT_EQ(Value, 4);
    tween.ChangeEnd(8, 0.2f);
    Seconds(0.2);
    EXPECT_EQ(Value, 8);
    EXPECT_THROW(To(1, 1).From(Vector3()), ArgumentError);
}

TEST_F(TweenTests, TheClockOfATweenDoesntChangeItsTurn) {
    // Both take no time, so the one made last must win, whichever clock each follows.
    To(1, 0).SetClock(TweenClock::Real);
    To(2, 0);
    Frames(1);
    EXPECT_EQ(Value, 2);
}

TEST_F(TweenTests, APunchReachesItsFullSizeAndComesHome) {
    auto object = Object::Create("punched");
    PunchScale(*object, {0.25f, 0.25f, 0}, 0.5f, 1, 1);
    float greatest = 0;
    // 0.5 seconds are 25 frames, and one more leaves room for the end. The peak is 1 + 0.25, and
    // the last scale must be exactly 1 again.
    for (int i = 0; i < 26; ++i) {
        Frames(1);
        greatest = std::max(greatest, object->LocalScale().X);
    }
    EXPECT_NEAR(greatest, 1.25f, 0.01f);
    EXPECT_EQ(object->LocalScale(), Vector3(1, 1, 1));
}
