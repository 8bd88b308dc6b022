/*
 * Plays effects from small JSON templates in a headless scene and checks which copies play, where
 * they are and when they end. The manager owns a limited number of copies per effect and hands out
 * references to them; a reference turns invalid when its copy ends or is given to another effect.
 * The fixture acts as both the camera and the quality settings, so a test changes the manager's
 * decisions by changing two fields. Loading is asynchronous and moves on only while frames are
 * stepped and the synchronization context is ticked, so the fixture does both while it waits. The
 * last tests cover effects that belong to an object and are placed at its tags.
 */
#include "WaitUntil.h"
#include "app/TestContent.h"
#include "app/assets/AssetProvider.h"
#include "app/effects/EffectManager.h"
#include "app/effects/GraphicEffect.h"
#include "async/ThreadSyncContext.h"
#include "base/Describe.h"
#include "core/utils/Singleton.h"
#include "engine/Headless.h"
#include "logging/RecordingSink.h"

#include <gmock/gmock.h>

namespace {

using BX::Core::SingletonManual;
using testing::ElementsAre;

/// Content with a few effects, and an object that shows some of them. The second entry for "time" is ignored.
struct EffectFiles {
    // The limits matter to the tests: two copies of "time" and "far", three of "rank" and "both".
    // "missing" is listed but gets no template, to test an effect that can't be loaded.
    EffectFiles() {
        Add("scripts/EffectManager", R"({"components": [{"type": "EffectManager", "m_effectProperties": [
            {"m_effectName": "time", "m_countEffects": 2},
            {"m_effectName": "far", "m_countEffects": 2, "m_priorityType": "Distance", "m_loadingPolicy": "PreloadAll"},
            {"m_effectName": "rank", "m_countEffects": 3, "m_priorityType": "Priority", "m_loadingPolicy": "Prototype"},
            {"m_effectName": "both", "m_countEffects": 3, "m_priorityType": "PriorAndDist"},
            {"m_effectName": "time", "m_countEffects": 9},
            {"m_effectName": "missing"}, {"m_effectName": "sparks"}]}]})");
        // The particle system doesn't start by itself, and its particles live for 9 seconds,
        // longer than the test, so their number never drops. The rate is slightly above 10, so
        // that rounding can't lose a particle at a full tenth of a second.
        Add("effects/sparks", R"({"name": "sparks", "components": [
            {"type": "EffectInfo", "m_customParticleSet": "@", "m_timeLimiter": "@"}, {"type": "EffectTimeLimiter"},
            {"type": "EffectCustomParticleSet", "_particleSystems": ["@late"]}], "children": [
            {"name": "late", "components": [{"type": "ParticleSystem", "PlaysAutomatically": false, "IsLooping": false,
                "Rate": 10.01, "StartLifetime": 9}]}]})");
        Add("torch", R"({"name": "torch", "components": [{"type": "Torch",
            "m_fire": {"m_effectName": "time", "m_effectTags": ["@tip"]},
            "m_sparks": [{"m_effectName": "sparks", "m_effectTags": ["@tip"]}]}], "children": [{"name": "tip"}]})");
        // These four differ only in name, so differences in their behavior come from the manager's
        // list. Each ends after 2.5 seconds unless a test changes that.
        for (const std::string name : {"time", "far", "rank", "both"})
            Add("effects/" + name, R"({"name": ")" + name + R"(", "components": [
                {"type": "EffectInfo", "m_particleSystems": ["@"], "m_timeLimiter": "@"},
                {"type": "ParticleSystem"}, {"type": "EffectTimeLimiter", "m_maxTime": 2.5}]})");
    }

private:
    void Add(const std::string& path, const std::string& text) const {
        m_content.Add("resources/templates/" + path + ".json", text);
    }
    const TestContent m_content;
};

// EffectFiles is the first base, so the content exists before the application starts and until
// after it has ended.
struct EffectsTest : EffectFiles, engine::Headless, IEffectCamera, IEffectQuality {
    EffectsTest() {
        SingletonManual<IEffectCamera>::SetInstance(this);
        SingletonManual<IEffectQuality>::SetInstance(this);
        // The camera and quality are registered first, so they are available as soon as the
        // manager exists.
        Await(EffectManager::CreateInstanceAsync());
    }
    ~EffectsTest() override {
        // The manager is disposed while its camera and quality are still registered, and before
        // the errors are checked, so that errors from disposing count too.
        Await(EffectManager::DisposeInstanceAsync());
        SingletonManual<IEffectCamera>::SetInstance(nullptr);
        SingletonManual<IEffectQuality>::SetInstance(nullptr);
        EXPECT_THAT(Errors, ElementsAre());
    }
    // Simply blocking would wait forever, because the task needs the frames and ticks that this
    // thread provides.
    void Await(const Duskel::Async::Task<>& task) {
        WaitUntil([&] { return task.IsCompleted(); },
                  [&] {
                      App->Step(0.02);
                      m_context->Tick();
                  });
        task.GetResult();
    }
    std::optional<Vector3f> MainCameraPosition() const override { return Camera; }
    bool IsEffectDisabled(std::string_view effectName) const override { return effectName == DisabledEffect; }

    // These follow the order of the entries in EffectFiles and must change with it.
    static constexpr int32_t TimeId = 0, FarId = 1, RankId = 2; // positions in the list of effects
    static EffectManager& Effects() { return EffectManager::Instance(); }
    using Reference = EffectManager::Reference;
    /// Plays an effect in the world, at the given distance from the camera.
    static Reference Play(const std::string& name, float distance = 0, int32_t priority = 0,
                          Reference reused = nullptr) {
        // The camera is at the origin by default, so the x coordinate is the distance.
        return Effects().PlayEffect(Effects().GetEffectId(name), {.Pos = {distance, 0, 0}}, priority,
                                    std::move(reused));
    }
    // A refused effect may give a null reference, and one that has ended gives an invalid one.
    // Both count as not playing.
    static bool IsEffectPlaying(const Reference& reference) { return reference && reference->IsValid(); }
    static size_t PlayingCount() { return Effects().ActiveEffects().LinkedReferences().size(); }

    std::optional<Vector3f> Camera = Vector3f();
    std::string DisabledEffect;

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    // Declared after the context it installs, and in place before the constructor's body awaits
    // anything.
    const base::SyncContextScope m_scope{m_context};
};

TEST_F(EffectsTest, ACopyIsReusedWhenItsTimeIsOver) {
    const Reference first = Play("time"), second = Play("time");
    EXPECT_TRUE(IsEffectPlaying(first) && IsEffectPlaying(second));
    EXPECT_EQ(Play("time"), nullptr) << "both copies are playing already";
    // Keeps the copy itself, because the reference is of no use for finding it once the effect has
    // ended.
    const engine::Handle<EffectInfo> effect = first->Source();
    EXPECT_EQ(effect->EffectName(), "time");
    second->Source()->TimeLimiter()->SetMaxTime(0);

    // After 2.4 seconds the limit of 2.5 isn't reached; the next step brings the total to 2.6.
    App->Step(2.4);
    EXPECT_TRUE(IsEffectPlaying(first));
    App->Step(0.2);
    EXPECT_FALSE(IsEffectPlaying(first));
    EXPECT_TRUE(IsEffectPlaying(second)) << "a maximum time of 0 means no limit";
    // A finished copy goes back under the manager's object, where it waits for its next use.
    EXPECT_EQ(effect->GetObject().Parent(), engine::Handle(Effects().GetObject()));
    EXPECT_EQ(Play("time")->Source(), effect);
}

TEST_F(EffectsTest, DistanceAndPriorityDecideWhichEffectsAreLeftOut) {
    const Reference near = Play("far", 5), far = Play("far", 9);
    // Both copies are taken, at 5 and 9. An equal distance isn't enough to replace one, but 7 is
    // nearer than 9 and takes that copy.
    EXPECT_FALSE(IsEffectPlaying(Play("far", 9))) << "no effect that is playing is farther away";
    EXPECT_TRUE(IsEffectPlaying(Play("far", 7)));
    EXPECT_TRUE(IsEffectPlaying(near) && !IsEffectPlaying(far));
    Camera.reset();
    // Frees both copies, so the next refusal can't be due to the limit.
    Effects().StopAllEffects();
    EXPECT_FALSE(IsEffectPlaying(Play("far"))) << "there is no camera";
    SingletonManual<IEffectCamera>::SetInstance(nullptr);
    EXPECT_FALSE(IsEffectPlaying(Play("far"))) << "effects that depend on the distance only play in battles";
    SingletonManual<IEffectCamera>::SetInstance(this);
    Camera = Vector3f();

    // Three copies play with priorities 5, 2 and 2. Another 2 is refused, since only a lower
    // priority gives way. A 3 replaces the first of the two that have 2.
    const Reference five = Play("rank", 0, 5), two = Play("rank", 0, 2), alsoTwo = Play("rank", 0, 2);
    EXPECT_FALSE(IsEffectPlaying(Play("rank", 0, 2)));
    EXPECT_TRUE(IsEffectPlaying(Play("rank", 0, 3)));
    EXPECT_TRUE(IsEffectPlaying(five) && !IsEffectPlaying(two) && IsEffectPlaying(alsoTwo));

    const Reference low = Play("both", 1, 1), high = Play("both", 9, 3), same = Play("both", 8, 2);
    EXPECT_TRUE(IsEffectPlaying(Play("both", 5, 2)));
    EXPECT_TRUE(!IsEffectPlaying(low) && IsEffectPlaying(high) && IsEffectPlaying(same))
        << "the effect with the lower priority stops, although it is nearer";
    // The effect from the previous call still plays although its reference was dropped. So the
    // priorities are 3, 2 and 2, and of the last two the one at distance 8 gives way, not the one
    // at 5.
    EXPECT_TRUE(IsEffectPlaying(Play("both", 5, 2)));
    EXPECT_TRUE(IsEffectPlaying(high) && !IsEffectPlaying(same))
        << "of the effects with the same priority, the farthest one stops";
}

TEST_F(EffectsTest, AReferencePlaysOneCopyAtATime) {
    const Reference reference = Play("time", 1);
    const engine::Handle<EffectInfo> firstCopy = reference->Source();
    // Passing the reference again moves it to a new copy and releases the old one, so both
    // variables still name the same reference.
    EXPECT_EQ(Play("time", 2, 0, reference), reference);
    EXPECT_NE(reference->Source(), firstCopy);
    EXPECT_EQ(PlayingCount(), 1u);

    const Reference other = Play("time", 3);
    // With one copy in use by the reference, the released first copy is the one that is free.
    EXPECT_EQ(other->Source(), firstCopy);
    EXPECT_TRUE(IsEffectPlaying(reference)) << "the reference doesn't use the first copy any more";
    reference->Unlink();
    EXPECT_TRUE(!IsEffectPlaying(reference) && IsEffectPlaying(other));
}

TEST_F(EffectsTest, EffectsFollowTheirParentsAndEndWithThem) {
    engine::SceneObject& fighter = engine::Scene::Create("fighter");
    engine::SceneObject& hand = engine::Scene::Create("hand", fighter);
    fighter.SetPosition({4, 0, 0});
    const Reference inHand = Effects().PlayEffect(TimeId, hand, nullptr), inWorld = Play("time", 1);
    // The hand has no offset of its own, so the effect appears at the position of the fighter.
    EXPECT_EQ(inHand->Source()->GetObject().Position(), Vector3f(4, 0, 0));
    // The effect hangs on the hand, not directly on the fighter, so this must search through all
    // levels below.
    Effects().StopAllChildEffects(fighter);
    EXPECT_TRUE(!IsEffectPlaying(inHand) && IsEffectPlaying(inWorld));

    const Reference inHandAgain = Effects().PlayEffect(TimeId, hand, nullptr);
    // The copy is a child of the hand, so it is destroyed too, and the manager is left with an
    // empty place.
    engine::DestroyNow(fighter);
    EXPECT_FALSE(IsEffectPlaying(inHandAgain));
    EXPECT_TRUE(IsEffectPlaying(Play("time"))) << "a new copy replaces the one that was destroyed with its parent";

    engine::SceneObject& hidden = engine::Scene::Create("hidden");
    hidden.SetActive(false);
    // No "rank" effect has been played here, so the refusal can only come from the inactive
    // parent.
    EXPECT_EQ(Effects().PlayEffect(RankId, hidden, nullptr), nullptr);
}

TEST_F(EffectsTest, EffectsArePreloadedByTheirPolicy) {
    const auto countCopies = [](int32_t id) {
        // Counts the places that hold a living copy, not the size of the list, which may contain
        // empty handles.
        return std::ranges::count_if(Effects().EffectContainers()[id].EffectInfos,
                                     [](auto& copy) { return bool(copy); });
    };
    Effects().PreloadEffects();
    // "time" has no loading policy in its entry, so nothing is loaded ahead. "far" loads its two
    // copies, and "rank" just the prototype that copies are made from.
    EXPECT_EQ(countCopies(TimeId), 0);
    EXPECT_EQ(countCopies(FarId), 2);
    EXPECT_TRUE(Effects().EffectContainers()[RankId].Prototype && countCopies(RankId) == 0);

    // When the graphics quality disables or enables an effect, everything that was preloaded is removed.
    DisabledEffect = "far";
    Effects().UpdateDisabledEffects();
    EXPECT_FALSE(Effects().EffectContainers()[RankId].Prototype);
    // Three reasons for not playing: disabled by quality, listed without a template, and not
    // listed. The destructor checks that none of them counts as an error.
    EXPECT_FALSE(IsEffectPlaying(Play("far")));
    EXPECT_FALSE(IsEffectPlaying(Play("missing")));
    EXPECT_FALSE(IsEffectPlaying(Play("unheard of")));
}

TEST_F(EffectsTest, ParticlesThatStartLaterLookAsIfTheyHadBegunWithTheEffect) {
    const Reference reference = Play("sparks");
    const auto& sparks = reference->Source()->GetObject().Child(0).Get<engine::ParticleSystem>();
    App->Step(0.5);
    EXPECT_EQ(sparks->Particles().size(), 0u);
    // Catches up on the 0.5 seconds that the effect has been playing: 0.5 * 10.01 gives 5
    // particles. With 0.3 seconds more there are 8.
    reference->Source()->CustomParticleSet()->PlaySimulated();
    EXPECT_EQ(sparks->Particles().size(), 5u);
    App->Step(0.3);
    EXPECT_EQ(sparks->Particles().size(), 8u);
    App->Step(0.4);
    // The effect is now 1.6 seconds old. Without the end of the emission there would be 16
    // particles.
    App->Step(0.4);
    EXPECT_EQ(sparks->Particles().size(), 10u) << "the emission ends after one second";
}

/// Has effects that designers choose, like the game's renderers.
class Torch : public engine::Component {
public:
    GraphicEffect m_fire;
    BXList<GraphicEffect> m_sparks;
    RECORD(Torch)
};
// Describes the fields for loading from JSON, so their names must match those in the "torch"
// template.
DESCRIBE(Torch, Base<engine::Component>, m_fire, m_sparks)

TEST_F(EffectsTest, DesignersChooseTheEffectsOfAnObjectAndTheirPositions) {
    const auto torch = AssetProvider::Instance().LoadSceneObject<Torch>("templates/torch");
    for (GraphicEffect* effect : {&torch->m_fire, &torch->m_sparks[0]}) {
        effect->TryInit();
        EXPECT_EQ(effect->PlayEffect()->Source()->GetObject().Parent()->Name(), "tip");
        EXPECT_TRUE(effect->IsPlaying());
        // Stops what is playing as well, which the count after the loop confirms.
        effect->TryDeInit();
    }
    EXPECT_EQ(PlayingCount(), 0u);
}

TEST_F(EffectsTest, AnObjectShowsItsEffectAtItsTags) {
    Aldermoor::Logging::RecordedLog log;
    GraphicEffect effect("time");
    effect.TryPlayEffect();
    effect.TryInit();
    EXPECT_EQ(effect.PlayEffect(), nullptr);
    // One message for all three calls: playing before the initialization isn't allowed to add
    // another.
    ASSERT_EQ(log.Events().size(), 1u);
    EXPECT_EQ(log.Events()[0].RenderMessage("l"), // "l": strings without quotes
              "Failed to select tag for effect: time!");

    engine::SceneObject& foot = engine::Scene::Create("foot");
    foot.SetPosition({0, 0, 3});
    effect.OnValidate(foot, true); // uses `foot` as the missing tag
    // The first is attached to the tag and follows it. The second takes the position of the tag
    // just once and stays there.
    const Reference attached = effect.PlayEffect(), unattached = effect.PlayEffectInPos();
    foot.SetPosition({0, 0, 5});
    EXPECT_EQ(attached->Source()->GetObject().Position(), Vector3f(0, 0, 5));
    EXPECT_EQ(unattached->Source()->GetObject().Position(), Vector3f(0, 0, 3));
    EXPECT_FALSE(IsEffectPlaying(effect.PlayEffect())) << "both copies are playing already";
    attached->Unlink();
    // The unattached effect is still playing, and the one that was unlinked no longer counts as
    // invalid.
    EXPECT_TRUE(effect.IsPlaying() && effect.IsAllEffectsValid());
    effect.TryPlayEffect();
    EXPECT_FALSE(IsEffectPlaying(attached)) << "the new effect has its own reference";
    effect.StopEffects();
    EXPECT_FALSE(effect.IsPlaying() || IsEffectPlaying(unattached));

    effect.PlayAllEffects();
    effect.DeInit(/*stopEffects*/ false);
    EXPECT_FALSE(effect.IsPlaying());
    EXPECT_EQ(PlayingCount(), 1u) << "DeInit(false) doesn't stop what is playing";
    {
        GraphicEffect brief("time");
        brief.Init();
        // A position is given, so this works without a tag. The effect then outlives its owner,
        // which is destroyed at the end of the block.
        brief.PlayEffectInPos({}, Quaternion::identity);
    }
    EXPECT_EQ(PlayingCount(), 2u);
    Effects().StopAllEffects(); // including those whose owners have been destroyed
    EXPECT_EQ(PlayingCount(), 0u);
}

}
