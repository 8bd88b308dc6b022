/*
 * Changes the scene at random from inside the callbacks of its components, and checks that each
 * component still gets its callbacks in a permitted order. Callbacks and routines of
 * `CallbackChecker` go through `Advance`, which tests the current state, stores the next one and
 * calls `MakeRandomChange`. That change can set off more callbacks, so the calls nest. The static
 * budget `ChangesLeft` bounds this, and the seeded generator decides what happens.
 */
#include "engine/Headless.h"
#include "engine/routine/Routine.h"

#include <random>

namespace engine {
namespace {

/// Makes random changes to the objects of the scene, at any time.
struct RandomSceneChanges {
    static inline std::mt19937 Random;
    static inline int ChangesLeft = 0; // in this frame
    static inline std::vector<Handle<SceneObject>> Objects;

    static int RandomIndex(int count) { return static_cast<int>(Random() % count); }
    static Handle<SceneObject> PickObject() {
        // Removes dead handles first, so the index picks a living object. With none left the
        // result is null, which `AddObject` uses as "no parent".
        std::erase_if(Objects, [](const auto& object) { return !object; });
        return Objects.empty() ? nullptr : Objects[RandomIndex(static_cast<int>(Objects.size()))];
    }
    static void AddObject();
    static void MakeRandomChange();
};

/// Checks the order of its callbacks, and makes a random change in each.
class CallbackChecker : public Component {
public:
    RECORD(CallbackChecker)

private:
    // The permitted path is New, Off, then On and Off in turn, and from Off to Gone.
    enum State { New, Off, On, Gone };
    void Advance(bool isAllowed, State next) {
        EXPECT_TRUE(isAllowed) << "wrong callback: from " << m_state << " to " << next;
        // Stored before the random change, which may disable or destroy this very component and so
        // enter `Advance` again.
        m_state = next;
        RandomSceneChanges::MakeRandomChange();
    }
    Routine<> Watch() {
        for (;;) {
            co_await NextFrame();
            // Routines continue while only the component is disabled, and not its object.
            Advance(m_state == Off || m_state == On, m_state);
        }
    }
    void OnCreated() override { Advance(m_state == New, Off); }
    void OnEnabled() override {
        // Turning only the component off and on adds a second watcher beside the first. Both read
        // the shared `m_state`, so the check holds for either.
        StartRoutine(Watch());
        Advance(m_state == Off, On);
    }
    // The exchange sets the flag and returns its old value, so a second start fails the check.
    void OnStarted() override { Advance(m_state == On && !std::exchange(m_isStarted, true), On); }
    void OnFrame() override { Advance(m_state == On && m_isStarted, On); }
    void OnLate() override { Advance(m_state == On && m_isStarted, On); }
    void OnDisabled() override { Advance(m_state == On, Off); }
    void OnDestroyed() override { Advance(m_state == Off, Gone); }

    State m_state = New;
    bool m_isStarted = false;
};
DESCRIBE(CallbackChecker, Base<Component>)

void RandomSceneChanges::AddObject() {
    SceneObject& object = Scene::Create("object", PickObject());
    // Listed before it gets components, so their callbacks can already pick it.
    Objects.push_back(object);
    // Ends early if a callback has destroyed the newest object, which is usually `object`.
    for (int i = RandomIndex(3); i > 0 && Objects.back(); --i) object.Add<CallbackChecker>();
}

void RandomSceneChanges::MakeRandomChange() {
    if (ChangesLeft <= 0 || RandomIndex(3) == 0) return;
    // Counted before the change is made, because the change can come back here through callbacks.
    // Counting afterwards would leave the nesting without a limit.
    --ChangesLeft;
    const Handle<SceneObject> object = PickObject(), other = PickObject();
    if (!object) return AddObject();
    const Handle<CallbackChecker> component = object->Get<CallbackChecker>();
    switch (RandomIndex(10)) {
    case 0: return Destroy(object);
    case 1: return DestroyNow(object);
    case 2: return Destroy(component);
    case 3: return DestroyNow(component);
    case 4: return object->SetActive(RandomIndex(2));
    case 5: return component ? component->SetOn(RandomIndex(2)) : void();
    // Moving an object below its own descendant would close a cycle, so it becomes a root instead.
    case 6: return object->SetParent(other->IsPartOf(*object) ? nullptr : other);
    case 7: return Objects.push_back(Instantiate(*object, {.Parent = other}));
    default: return AddObject();
    }
}

struct DisorderTest : Headless {};

TEST_F(DisorderTest, KeepsTheRulesOfTheLifeCycle) {
    // Stops at the first seed that fails, and the trace adds that seed to the message.
    for (int seed = 0; seed < 100 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        RandomSceneChanges::Random.seed(seed);
        App.reset();
        App.emplace(ApplicationOptions{.IsHeadless = true});
        for (int frame = 0; frame < 10; ++frame) {
            RandomSceneChanges::ChangesLeft = 50;
            RandomSceneChanges::AddObject();
            App->Step(0.02);
        }
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
