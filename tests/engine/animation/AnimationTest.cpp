/*
 * Plays short clips on one object and compares its position after each simulated step with the
 * value of the clip's curve at that time. The clips are straight lines from 0, so every expected x
 * is simply end value times clip time, or a weighted mean of two such values during a fade. Later
 * tests add clip events, fields of components, bones, and an overlay on part of the skeleton. The
 * steps are exact because the tests call App->Step themselves instead of following a real clock.
 */
#include "engine/animation/Animation.h"

#include "base/File.h"
#include "engine/Headless.h"
#include "engine/animation/StateMachine.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/resources/Model.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;

struct Listener : Component {
    void OnStep(std::string foot) { CallLog::Add(foot); }
    void OnEnd() { CallLog::Add("end"); }
    // Keeps the x that late callbacks see. If the pose were applied after them, this value would
    // lag one frame behind the object.
    void OnLate() override { LastValue = GetObject().LocalPosition().X; }
    float LastValue = 0;
    RECORD(Listener)
};
DESCRIBE(Listener, Base<Component>, OPERATION(OnStep), OPERATION(OnEnd))

struct AnimationTest : Headless {
    /// Returns a clip that moves the object to x = `to` within one second.
    static base::Ref<AnimationClip> MakeClip(const char* name, float to, WrapMode wrap = WrapMode::Once) {
        // The curve is linear from 0 to `to`, so x is `to` times the clip time: "walk" is at 5
        // after half a second.
        const auto clip = base::Make<AnimationClip>();
        clip->SetName(name);
        clip->Length = 1;
        clip->Wrap = wrap;
        clip->Curves.Add({.Field = "position.X", .Curve = Curve::Linear(0, 0, 1, to)});
        return clip;
    }
    AnimationTest() {
        // Nothing may start by itself, since the tests count clip time from their own calls to
        // Play.
        Player.PlaysAutomatically = false;
        Player.Clips = {MakeClip("walk", 10), MakeClip("run", 20, WrapMode::Loop),
                        MakeClip("fall", 30, WrapMode::Hold)};
    }
    float X() const { return Object.LocalPosition().X; }

    SceneObject& Object = Scene::Create("fighter");
    engine::Animation& Player = Object.Add<engine::Animation>();
};

TEST_F(AnimationTest, PlaysFromTheTimeThatWasSet) {
    EXPECT_FALSE(Player.Play("fly"));
    // Play keeps a time that was set before it: 0.25 + 0.25 is half of "walk", so x is 5.
    Player.State("walk")->Time = 0.25f;
    Player.Play("walk");
    App->Step(0.25);
    EXPECT_FLOAT_EQ(X(), 5);
    App->Step(1);
    EXPECT_FLOAT_EQ(X(), 10);
    EXPECT_FALSE(Player.IsPlaying());
    Player.Play("walk"); // restarts, since it has ended
    App->Step(0.1);
    EXPECT_FLOAT_EQ(X(), 1);

    // From 0, a quarter of a second backwards wraps around to 0.75, and 20 * 0.75 is 15.
    Player.State("run")->Speed = -1;
    Player.Play("run");
    App->Step(0.25);
    EXPECT_FLOAT_EQ(X(), 15) << "the clip plays backwards, and continues at its end";
    Player.Play("fall");
    // Hold keeps the last pose and still counts as playing, while "walk" with Once has stopped at
    // its end.
    App->Step(5);
    EXPECT_FLOAT_EQ(X(), 30);
    EXPECT_TRUE(Player.IsPlaying("fall"));
}

TEST_F(AnimationTest, FadesWithoutRewinding) {
    Player.Play("walk");
    App->Step(0.5);
    Player.State("run")->Time = 0.5f;
    Player.CrossFade("run", 0.2f);
    App->Step(0.1);
    // Halfway through the fade both clips count half. Both are at 0.6 seconds, because "walk"
    // moves on while it fades out: 6 and 12 give 9.
    EXPECT_NEAR(X(), (6 + 12) / 2.0f, 0.01f);
    App->Step(0.1);
    // The fade is over, so only "run" counts: 20 * 0.7 is 14.
    EXPECT_NEAR(X(), 14, 0.01f);
    EXPECT_FALSE(Player.IsPlaying("walk"));
}

TEST_F(AnimationTest, RestartsWithoutAJump) {
    Player.Play("walk");
    App->Step(0.8);
    Player.State("walk")->Time = 0; // as when a fighter is hit again before the reaction has ended
    Player.CrossFade("walk", 0.2f);
    App->Step(0.1);
    // The fade starts from the pose last shown, x = 8, which stays fixed although the clip's time
    // was set back. The restarted clip has reached 1, so the mean is 4.5.
    EXPECT_NEAR(X(), (8 + 1) / 2.0f, 0.01f);
    App->Step(0.1);
    EXPECT_NEAR(X(), 2, 0.01f);
}

TEST_F(AnimationTest, QueuesTheNextClip) {
    Player.Play("walk");
    Player.PlayQueued("run");
    // "walk" lasts one second, so at 0.9 the queued clip still waits. The next step ends at 1.1
    // and starts it.
    App->Step(0.9);
    EXPECT_FALSE(Player.IsPlaying("run"));
    App->Step(0.2);
    EXPECT_TRUE(Player.IsPlaying("run"));

    Player.Play("walk");
    Player.PlayQueued("run");
    Player.Play("walk");
    // Goes past the end of "walk", where a clip left in the queue would have started.
    App->Step(1.1);
    EXPECT_FALSE(Player.IsPlaying("run")) << "Play clears the queue";
}

TEST_F(AnimationTest, SampleAppliesThePoseImmediately) {
    Player.Play("walk");
    Player.State("walk")->SetNormalizedTime(1);
    // Applies the pose at the end of the clip without a frame. Stop then leaves the object where
    // it is.
    Player.Sample();
    Player.Stop();
    EXPECT_FLOAT_EQ(X(), 10);
}

TEST_F(AnimationTest, LateCallbacksSeeThePoseOfTheFrame) {
    auto& listener = Object.Add<Listener>();
    const auto clip = MakeClip("steps", 10, WrapMode::Loop);
    clip->Events = {{.Time = 0, .Operation = "OnStep", .Argument = "left"},
                    {.Time = 0.5f, .Operation = "OnStep", .Argument = "right"},
                    {.Time = 0.9f, .Operation = "OnEnd"}};
    Player.AddClip(clip, "steps");
    Player.Play("steps");
    // An event at time 0 fires when the clip starts. x is 10 * 0.3, and "right" at 0.5 isn't
    // reached yet.
    App->Step(0.3);
    EXPECT_FLOAT_EQ(listener.LastValue, 3);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("left"));
    // Reaches 0.9, so an event exactly at the end of the step belongs to this frame.
    App->Step(0.6);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("right", "end"));
    // The loop wraps from 0.9 to 0.1 and passes time 0 again.
    App->Step(0.2);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("left"));

    // Removes the first player, so that only the state machine moves the object and sends events
    // from here on.
    DestroyNow(Player);
    const auto design = base::Make<StateMachineDesign>();
    design->Layers.Add({});
    design->Layers[0].States.Add({.Name = "steps", .Clip = clip});
    Object.Add<StateMachine>().Design = design;
    App->Step(0.7);
    EXPECT_FLOAT_EQ(listener.LastValue, Object.LocalPosition().X);
    App->Step(0.1);
    EXPECT_FLOAT_EQ(listener.LastValue, Object.LocalPosition().X)
        << "state machines set the pose before late callbacks, too";
    // The two steps end at 0.8, before the event at 0.9, so "end" is missing.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("left", "right"));
}

TEST_F(AnimationTest, MovesBonesAndFieldsOfComponents) {
    const auto figure = Model::Read(base::ReadFile("tests/engine/resources/models/scene.glb")).MakeTemplate([](auto&) {
        return nullptr;
    });
    SceneObject& object = Instantiate(*figure);
    auto& player = *object.Get<engine::Animation>();
    auto& sprite = object.Find("ground")->Add<SpriteRenderer>();
    const auto clip = base::Make<AnimationClip>();
    clip->Length = 1;
    clip->Curves = {
        {.Path = "ground", .Class = "SpriteRenderer", .Field = "Color.Opacity", .Curve = Curve::Linear(0, 1, 1, 0)}};
    player.AddClip(clip, "fade");
    player.Play("fade");
    App->Step(0.5);
    EXPECT_FLOAT_EQ(sprite.Color.Opacity, 0.5f);

    // With Hold, the last pose stays after the clip has ended, so the step only has to be long
    // enough.
    player.State("bow")->Wrap = WrapMode::Hold;
    player.Play("bow");
    App->Step(2);
    EXPECT_NEAR(object.Find("foot/top")->LocalEulerAngles().Z, 60, 1);
}

TEST_F(AnimationTest, PartOfTheSkeletonCanPlayAnotherClip) {
    SceneObject &spine = Scene::Create("spine", Object), &arm = Scene::Create("arm", spine);
    const auto makeClip = [](float x) {
        std::vector<BoneTrack> bones;
        for (const char* bone : {"spine", "arm"})
            bones.push_back({bone, BoneTrack::Channel::Position, {0}, {Quaternion(x, 0, 0, 0)}});
        const auto result = base::Make<AnimationClip>(std::move(bones));
        result->Length = 1;
        return result;
    };
    const auto expectPositions = [&](float spineX, float armX) {
        EXPECT_NEAR(spine.LocalPosition().X, spineX, 1e-3f);
        EXPECT_NEAR(arm.LocalPosition().X, armX, 1e-3f);
    };
    Player.AddClip(makeClip(1), "stand");
    Player.State("stand")->Wrap = WrapMode::Loop;
    Player.Play("stand");
    Player.PlayOverlay(makeClip(5), spine, 0.2f); // on the bones under the spine
    App->Step(0.5);
    // The overlay has a track for the spine too, but the spine stays at 1: only the bones below it
    // are replaced.
    expectPositions(1, 5);
    App->Step(0.4);
    // At 0.9 seconds, half of the final fade of 0.2 remains, so the arm is midway between 5 and 1.
    expectPositions(1, 3);
    App->Step(0.2);
    expectPositions(1, 1);

    Player.PlayOverlay(makeClip(5), spine, 0.2f);
    App->Step(0.5);
    // Starts the same fade early, in the middle of the overlay: 0.1 seconds later the arm is at 3
    // again.
    Player.FadeOutOverlay();
    App->Step(0.1);
    expectPositions(1, 3);
    App->Step(0.2);
    expectPositions(1, 1);
}

}
}
