#include "engine/Headless.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/StateMachine.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/template/DesignFile.h"

namespace engine {
namespace {

using testing::ElementsAre;

struct ClipListener : Component {
    void Hear(const std::string& what) { Diary::Add(what); }
    RECORD(ClipListener)
};
DESCRIBE(ClipListener, Base<Component>, OPERATION(Hear))

template <class T> base::Ref<T> ReadAsset(std::string_view text) {
    DesignFile file{.Path = "clip"};
    const auto asset = base::As<T>(ReadDataAsset(text, file));
    EXPECT_THAT(file.Mistakes, ElementsAre());
    return asset;
}

/// Moves "door" along x from 0 to 10 in a second.
base::Ref<Clip> MakeClip(WrapMode wrap, float to = 10) {
    const auto clip = base::Make<Clip>();
    clip->Wrap = wrap;
    clip->SetCurve("door", "m_LocalPosition.x", Curve::Linear(0, 0, 1, to));
    return clip;
}

struct AnimationTest : Headless {
    SceneObject& House = Scene::Create("house");
    SceneObject& Door = Scene::Create("door", House);
    ClipPlayer& Player = House.Add<ClipPlayer>();
    float X() { return Door.LocalPosition().X; }
    void Step(float seconds) { App->Step(seconds); }
};

TEST(Curve, GoesThroughItsKeys) {
    const Curve line({{1, 10}, {2, 20}, {4, 0}}), smooth(line.Keys, CurveShape::Smooth);
    const std::pair<float, float> cases[] = {{0, 10}, {1.5f, 15}, {2, 20}, {3, 10}, {9, 0}};
    for (const auto& [time, value] : cases) EXPECT_FLOAT_EQ(line.Evaluate(time), value) << time;
    EXPECT_FLOAT_EQ(smooth.Evaluate(2), 20);
    EXPECT_GT(smooth.Evaluate(1.5f), 15);
    EXPECT_EQ(Curve().Evaluate(1), 0);
}

TEST_F(AnimationTest, AClipPlaysFromWhereItsStateStands) {
    const auto state = base::Ref<ClipState>(&Player.Add(MakeClip(WrapMode::Once), "open"));
    Player.Play("close");
    EXPECT_FALSE(Player.IsPlaying()) << "unknown names play nothing";
    state->Time = 0.25f;
    Player.Play("open");
    Player.Sample();
    EXPECT_FLOAT_EQ(X(), 2.5f) << "at once";
    Step(0.25f);
    EXPECT_FLOAT_EQ(X(), 5);
    Step(1);
    EXPECT_FLOAT_EQ(X(), 10);
    EXPECT_FALSE(Player.IsPlaying());
    EXPECT_EQ(state->Time, 0) << "it begins anew next time";

    state->Speed = -1;
    state->SetNormalizedTime(0.5f);
    Player.Play("open");
    Step(0.2f);
    EXPECT_FLOAT_EQ(X(), 3);
    state->Wrap = WrapMode::Loop;
    Step(0.4f);
    EXPECT_FLOAT_EQ(X(), 9);
}

TEST_F(AnimationTest, OneClipFadesIntoAnotherAndTheNextWaits) {
    Player.Add(MakeClip(WrapMode::HoldLast, 0), "rest");
    Player.Add(MakeClip(WrapMode::Once), "open");
    Player.Add(MakeClip(WrapMode::Once, -10), "close");
    Player.Play("rest");
    Step(0.1f);
    Player.CrossFade("open", 0.4f);
    Step(0.2f);
    EXPECT_NEAR(X(), 1, 0.001f) << "half of 2";
    Step(0.2f);
    EXPECT_NEAR(X(), 4, 0.001f);
    EXPECT_FALSE(Player.IsPlaying("rest"));
    Player.PlayQueued("close");
    Step(0.6f);
    Step(0.5f);
    EXPECT_NEAR(X(), -5, 0.001f);
    Player.Stop();
    EXPECT_FALSE(Player.IsPlaying());
}

TEST_F(AnimationTest, ClipsOfDesignersCallAndColour) {
    House.Add<ClipListener>();
    House.Add<SpriteRenderer>();
    const auto clip = ReadAsset<Clip>(R"({ "type": "Clip", "Wrap": "Loop", "Length": 1,
        "Values": [ { "Member": "SpriteRenderer.Color.Opacity", "Curve": { "Keys": [[0, 1], [1, 0]] } },
                    { "Path": "door", "Member": "active", "Curve": { "Keys": [[0, 1], [0.5, 0]], "Shape": "Steps" } } ],
        "Events": [ { "Time": 0, "Operation": "Hear", "Text": "start" }, { "Time": 0.7, "Operation": "Hear", "Text": "late" } ] })");
    Player.Add(clip, "fade");
    Player.Play("fade");
    Step(0.6f);
    EXPECT_FLOAT_EQ(House.Get<SpriteRenderer>()->Color.Opacity, 0.4f);
    EXPECT_FALSE(Door.IsActive());
    EXPECT_THAT(Diary::Take(), ElementsAre("start"));
    Step(1.2f);
    EXPECT_THAT(Diary::Take(), ElementsAre("late", "start", "late"));
    EXPECT_NEAR(House.Get<SpriteRenderer>()->Color.Opacity, 0.2f, 0.001f);
}

TEST_F(AnimationTest, AStateMachineGoesWhereItsDesignAllows) {
    auto& machine = House.Add<StateMachine>();
    machine.Design = ReadAsset<StateMachineDesign>(R"({ "type": "StateMachineDesign", "Layers": [ {
        "States": [ { "Name": "Idle" }, { "Name": "Buying" }, { "Name": "Bought" } ],
        "Transitions": [ { "From": "Idle", "To": "Buying", "When": [ { "Parameter": "BuyCard" } ] },
                         { "From": "Buying", "To": "Bought", "AfterRounds": 1, "FadeSeconds": 0.2 },
                         { "To": "Idle", "When": [ { "Parameter": "count", "Test": "IsAbove", "Value": 2 } ] } ] } ] })");
    machine.Design->Layers[0].States[1].Clip = MakeClip(WrapMode::Once);
    machine.EventEntered += [](const std::string& state) { Diary::Add(state); };
    Step(0.1f);
    EXPECT_EQ(machine.StateName(), "Idle");
    machine.SetTrigger("BuyCard");
    EXPECT_EQ(machine.StateName(), "Idle") << "until the animation step";
    Step(0.1f);
    EXPECT_EQ(machine.StateHash(), StateMachine::HashOf("Buying"));
    EXPECT_FALSE(machine.Flag("BuyCard")) << "used up";
    Step(0.5f);
    EXPECT_FLOAT_EQ(X(), 5);
    EXPECT_FLOAT_EQ(machine.NormalizedTime(), 0.5f);
    Step(0.5f);
    machine.SetNumber("count", 3);
    Step(0.1f);
    machine.Play("Bought");
    machine.Play("Sold");
    Step(0.1f);
    EXPECT_THAT(Diary::Take(), ElementsAre("Idle", "Buying", "Bought", "Idle", "Bought"));
}

}
}
