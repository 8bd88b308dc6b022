/*
 * Tests which callbacks a component gets, in which order, and what happens when callbacks disable,
 * move or destroy objects or throw. `CallbackLogger` writes a line for each callback and then
 * hands its name to an action that the test supplies, so a test can interfere at an exact moment.
 * `Ticker` covers the order among components and the severity of their errors. Tests advance
 * frames with `App->Step` and compare the lines in `CallLog`, which is shared by all tests and
 * must be left empty.
 */
#include "engine/Headless.h"

namespace engine {
namespace {

using testing::ElementsAre;

/// Records each callback, and then calls `Do` with its name.
class CallbackLogger : public Component {
public:
    std::function<void(std::string_view callback)> Do;
    RECORD(CallbackLogger)

private:
    void LogCallback(std::string_view callback) {
        // Logged before `Do` runs, so lines caused by the action come after this one, and an
        // exception from it does not lose the line.
        CallLog::Add(Name() + " " + std::string(callback));
        if (Do) Do(callback);
    }
    void OnCreated() override { LogCallback("created"); }
    void OnEnabled() override { LogCallback("enabled"); }
    void OnStarted() override { LogCallback("started"); }
    void OnFrame() override { LogCallback("frame"); }
    void OnFixed() override { LogCallback("fixed"); }
    void OnLate() override { LogCallback("late"); }
    void OnDisabled() override { LogCallback("disabled"); }
    void OnDestroyed() override { LogCallback("destroyed"); }
    void OnQuit() override { LogCallback("quit"); }
};
DESCRIBE(CallbackLogger, Base<Component>)

class Ticker : public Component {
public:
    std::string Text;
    int32_t OrderIndex = 0;
    bool IsBroken = false;
    RECORD(Ticker)

private:
    void OnFrame() override {
        // Logged before the exception, so a broken ticker still shows when it ran.
        CallLog::Add(Text);
        if (IsBroken) throw base::Exception(Text);
    }
    int32_t Order() const override { return OrderIndex; }
};
DESCRIBE(Ticker, Base<Component>)

struct LifeCycle : Headless {
    static SceneObject& CreateObject(std::string name, Handle<SceneObject> parent = nullptr) {
        SceneObject& object = Scene::Create(std::move(name), parent);
        object.Add<CallbackLogger>();
        return object;
    }
    static CallbackLogger& GetLogger(SceneObject& object) { return *object.Get<CallbackLogger>(); }
    ~LifeCycle() override {
        // Objects that are left log their own end, so the application goes first and its lines are
        // dropped next. Otherwise they would turn up in the following test.
        App.reset();
        CallLog::PopLines();
    }
};

TEST_F(LifeCycle, AFrameRunsAllCallbacksInOrder) {
    CreateObject("a");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a created", "a enabled"));
    // Two fixed steps use 0.04 seconds and leave 0.01. The next step adds 0.01, just enough for
    // one more, and the one of 0.001 has none but still runs "frame" and "late".
    App->Step(0.05); // a fixed step takes 0.02 seconds, and the rest counts in the next frame
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a started", "a fixed", "a fixed", "a frame", "a late"));
    App->Step(0.01);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a fixed", "a frame", "a late"));
    App->Step(0.001);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a frame", "a late"));
    App.reset();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a quit", "a disabled", "a destroyed"));
}

TEST_F(LifeCycle, ObjectsCreatedDuringAFrameStartBeforeTheirFirstLateUpdate) {
    // `b` is created while the frame callbacks run. It gets no "frame" in this step, but it is
    // started in time for "late".
    GetLogger(CreateObject("a")).Do = [](auto callback) {
        if (callback == "frame" && !Scene::Find("/b")) CreateObject("b");
    };
    CallLog::PopLines();
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("a started", "a frame", "b created", "b enabled", "b started", "a late", "b late"));
}

TEST_F(LifeCycle, EnablingAnObjectNotifiesTheTreeFromTheTop) {
    SceneObject& parent = CreateObject("parent");
    SceneObject& child = CreateObject("child", parent);
    CallLog::PopLines();
    // Disables the whole tree from the top, but leaves the child's own flag set. That is why
    // `IsActive` and `IsActiveInHierarchy` differ below.
    parent.SetActive(false);
    EXPECT_FALSE(child.IsActiveInHierarchy());
    EXPECT_TRUE(child.IsActive());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("parent disabled", "child disabled"));

    // Below an inactive parent a component is not even told that it was created. That callback
    // waits until the parent is active, and then comes before "parent enabled".
    CreateObject("late child", parent);
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    // Switched off while the tree is inactive, so activating the parent does not enable it: "child
    // enabled" is missing from the list below.
    GetLogger(child).SetOn(false);
    parent.SetActive(true);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("late child created", "parent enabled", "late child enabled"));
}

TEST_F(LifeCycle, AComponentCanDisableItselfInOnEnabled) {
    SceneObject& object = CreateObject("a");
    object.SetActive(false);
    // Set while the object is inactive, so the action sees only the second "enabled". The
    // component is off again before the next step, so it is never started.
    GetLogger(object).Do = [&](auto callback) {
        if (callback == "enabled") GetLogger(object).SetOn(false);
    };
    CallLog::PopLines();
    object.SetActive(true);
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a enabled", "a disabled"));
}

TEST_F(LifeCycle, DestroyWaitsAndDestroyNowDoesNot) {
    SceneObject& parent = Scene::Create("parent");
    const Handle<SceneObject> later = CreateObject("later", parent), now = CreateObject("now", parent);
    const Handle<CallbackLogger> logger = now->Get<CallbackLogger>();
    CallLog::PopLines();
    // Takes effect at the end of the next step. Until then `later` is found by its path, counts as
    // a child and gets all callbacks of that frame.
    Destroy(later);
    DestroyNow(now);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("now disabled", "now destroyed"));
    EXPECT_FALSE(now);
    EXPECT_FALSE(logger);
    EXPECT_EQ(parent.ChildCount(), 1);
    EXPECT_EQ(Scene::Find("/parent/later"), later);
    App->Step(0);
    EXPECT_FALSE(later);
    EXPECT_EQ(parent.ChildCount(), 0);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("later started", "later frame", "later late", "later disabled", "later destroyed"));
}

TEST_F(LifeCycle, AMethodCanDestroyItsOwnObjectAndContinue) {
    SceneObject& object = CreateObject("a");
    GetLogger(object).Do = [&](auto callback) {
        if (callback != "frame") return;
        // The callback is still running in a component of this object. The reference stays usable
        // until it returns, although handles are empty at once and `SetActive` logs no second
        // "disabled".
        DestroyNow(object);
        EXPECT_EQ(object.Name(), "a");
        object.SetActive(false);
        EXPECT_FALSE(Handle<SceneObject>(object)) << "a new handle is empty too";
    };
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("a created", "a enabled", "a started", "a frame", "a disabled", "a destroyed"));
}

TEST_F(LifeCycle, ObjectsCanBeMovedOutOfATreeWhileItIsDestroyed) {
    SceneObject& parent = CreateObject("parent");
    CreateObject("child", parent);
    SceneObject& moved = CreateObject("moved", parent);
    CreateObject("grandchild", moved);
    GetLogger(parent).Do = [&](auto callback) {
        if (callback != "destroyed") return;
        // The destruction disables the whole tree first and only then destroys it from the top.
        // When the parent is told, all four loggers are therefore still in place.
        EXPECT_EQ(parent.GetAllInChildren<CallbackLogger>().Count(), 4);
        // The moved branch leaves the tree before its turn, so it is enabled again as a root and
        // survives, while "child" is still destroyed.
        moved.SetParent(nullptr);
    };
    CallLog::PopLines();
    DestroyNow(parent);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("parent disabled", "child disabled", "moved disabled", "grandchild disabled",
                            "parent destroyed", "moved enabled", "grandchild enabled", "child destroyed"));
    EXPECT_TRUE(Scene::Find("/moved/grandchild"));
}

TEST_F(LifeCycle, AnObjectCannotEscapeItsOwnDestruction) {
    const Handle<SceneObject> object = CreateObject("a", Scene::Create("parent"));
    object->Add<Ticker>(); // not destroyed yet when the object tries to escape
    GetLogger(*object).Do = [&](auto callback) {
        // A child may leave a tree that is being destroyed, but the object that `DestroyNow` was
        // called for may not: it must not reappear as a root.
        if (callback == "destroyed") object->SetParent(nullptr);
    };
    DestroyNow(object);
    EXPECT_FALSE(object);
    EXPECT_FALSE(Scene::Find("/a"));
}

TEST_F(LifeCycle, OneComponentCanBeDestroyedAlone) {
    SceneObject& object = CreateObject("a");
    object.Add<Ticker>().Text = "tick";
    DestroyNow(GetLogger(object));
    CallLog::PopLines();
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("tick"));
    EXPECT_FALSE(object.Get<CallbackLogger>());

    // The reference keeps the component itself in memory, but not its object. `GetObject` works
    // while the object lives and throws once that is destroyed.
    const base::Ref<Ticker> kept(object.Get<Ticker>().Get()); // like a coroutine that is still running
    DestroyNow(*kept);
    EXPECT_EQ(&kept->GetObject(), &object);
    DestroyNow(object);
    App->Step(0.02);
    EXPECT_THROW(kept->GetObject(), base::NullReferenceException);
}

/// Components that run the game have a negative order. The others only display it.
TEST_F(LifeCycle, OnlyComponentsThatRunTheGameEndItWithAnError) {
    std::vector<bool> endsGame;
    const auto errors =
        base::Unhandled::Subscribe([&](auto kind, const auto&) { endsGame.push_back(base::IsFatal(kind)); });
    // Added in descending order, but run from -1 up to 1. The first error is therefore the one of
    // the negative order, the only one that counts as fatal.
    for (const int32_t order : {1, 0, -1}) {
        auto& ticker = Scene::Create("").Add<Ticker>();
        ticker.Text = std::to_string(order);
        ticker.OrderIndex = order;
        ticker.IsBroken = true;
    }
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-1", "0", "1"));
    EXPECT_THAT(endsGame, ElementsAre(true, false, false));
}

TEST_F(LifeCycle, ErrorsInObjectsCreatedByADisplayComponentDoNotEndTheGame) {
    std::vector<bool> endsGame;
    const auto errors =
        base::Unhandled::Subscribe([&](auto kind, const auto&) { endsGame.push_back(base::IsFatal(kind)); });
    GetLogger(CreateObject("a")).Do = [](auto callback) {
        if (callback != "frame") return;
        SceneObject& object = Scene::Create("b");
        // An active object would report "created" inside `Add`, before `Do` could be set.
        // Inactive, it waits for `SetActive(true)`, which runs within the frame callback of `a`,
        // and its error is then no more fatal than one of `a`.
        object.SetActive(false);
        object.Add<CallbackLogger>().Do = [](auto event) {
            if (event == "created") throw base::Exception("broken");
        };
        object.SetActive(true);
    };
    App->Step(0.02);
    EXPECT_THAT(endsGame, ElementsAre(false));
}

TEST_F(LifeCycle, AnErrorEndsOnlyOneCallback) {
    // Throws in two of the five callbacks below. The component still gets the other three, and `b`
    // gets all of its own.
    const auto fail = [](auto callback) {
        if (callback == "created" || callback == "frame") throw base::Exception(std::string(callback));
    };
    SceneObject& object = Scene::Create("a");
    object.SetActive(false);
    object.Add<CallbackLogger>().Do = fail;
    object.SetActive(true);
    CreateObject("b");
    App->Step(0);
    EXPECT_THAT(Errors, ElementsAre("created", "frame"));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a created", "a enabled", "b created", "b enabled", "a started",
                                                 "b started", "a frame", "b frame", "a late", "b late"));
}

TEST_F(LifeCycle, TickersRunByOrderAndThenByAge) {
    SceneObject& object = Scene::Create("a");
    object.SetActive(false);
    // Sorted by order this gives -1, 0, 0, 5. The two with order 0 keep the order in which they
    // were added, so "old" runs before "young".
    for (const auto& [text, order] : {std::pair{"old", 0}, {"last", 5}, {"young", 0}, {"first", -1}}) {
        auto& ticker = object.Add<Ticker>();
        ticker.Text = text;
        ticker.OrderIndex = order;
    }
    object.SetActive(true);
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("first", "old", "young", "last"));

    const auto tickers = object.GetAll<Ticker>();
    // `GetAll` lists components as they were added: index 0 is "old" and index 3 is "first".
    tickers[0]->SetOn(false);
    DestroyNow(tickers[3]);
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("young", "last"));
    // Age counts from when a component was added, not enabled, so "old" returns to its place
    // before "young".
    tickers[0]->SetOn(true);
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("old", "young", "last"));
}

}
}
