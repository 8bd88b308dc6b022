#include "engine/Headless.h"

namespace engine {
namespace {

using testing::ElementsAre;

/// Records each callback, and runs what the test provides there.
class Witness : public Component {
public:
    std::function<void(std::string_view callback)> Do;
    RECORD(Witness)

private:
    void LogCallback(std::string_view callback) {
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
DESCRIBE(Witness, Base<Component>)

/// Overrides only the callbacks that it needs.
class Ticker : public Component {
public:
    std::string Text;
    int32_t OrderIndex = 0;
    bool IsBroken = false;
    RECORD(Ticker)

private:
    void OnFrame() override {
        CallLog::Add(Text);
        if (IsBroken) throw base::Exception(Text);
    }
    int32_t Order() const override { return OrderIndex; }
};
DESCRIBE(Ticker, Base<Component>)

struct LifeCycle : Headless {
    static SceneObject& New(std::string name, Handle<SceneObject> parent = nullptr) {
        SceneObject& object = Scene::Create(std::move(name), parent);
        object.Add<Witness>();
        return object;
    }
    static Witness& GetLogger(SceneObject& object) { return *object.Get<Witness>(); }
    ~LifeCycle() override {
        App.reset();
        CallLog::PopLines();
    }
};

TEST_F(LifeCycle, AFrameCallsAllComponentsInOrder) {
    New("a");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a created", "a enabled"));
    App->Step(0.05);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a started", "a fixed", "a fixed", "a frame", "a late"));
    App->Step(0.01);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a fixed", "a frame", "a late"));
    App->Step(0.001);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a frame", "a late"));
    App.reset();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a quit", "a disabled", "a destroyed"));
}

TEST_F(LifeCycle, ObjectsCreatedDuringAFrameStartBeforeTheirFirstLateUpdate) {
    GetLogger(New("a")).Do = [](auto callback) {
        if (callback == "frame" && !Scene::Find("/b")) New("b");
    };
    CallLog::PopLines();
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("a started", "a frame", "b created", "b enabled", "b started", "a late", "b late"));
}

TEST_F(LifeCycle, EnablingAnObjectNotifiesTheTreeFromTheTop) {
    SceneObject& parent = New("parent");
    SceneObject& child = New("child", parent);
    CallLog::PopLines();
    parent.SetActive(false);
    EXPECT_FALSE(child.IsActiveInHierarchy());
    EXPECT_TRUE(child.IsActive());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("parent disabled", "child disabled"));

    New("late child", parent);
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    GetLogger(child).SetOn(false);
    parent.SetActive(true);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("late child created", "parent enabled", "late child enabled"));
}

TEST_F(LifeCycle, AComponentCanDisableItselfWhileItIsEnabled) {
    SceneObject& object = New("a");
    object.SetActive(false);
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
    const Handle<SceneObject> late = New("late", parent), now = New("now", parent);
    const Handle<Witness> witness = now->Get<Witness>();
    CallLog::PopLines();
    Destroy(late);
    DestroyNow(now);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("now disabled", "now destroyed"));
    EXPECT_FALSE(now);
    EXPECT_FALSE(witness);
    EXPECT_EQ(parent.ChildCount(), 1);
    EXPECT_EQ(Scene::Find("/parent/late"), late);
    App->Step(0);
    EXPECT_FALSE(late);
    EXPECT_EQ(parent.ChildCount(), 0);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("late started", "late frame", "late late", "late disabled", "late destroyed"));
}

TEST_F(LifeCycle, AMethodCanDestroyItsOwnObjectAndContinue) {
    SceneObject& object = New("a");
    GetLogger(object).Do = [&](auto callback) {
        if (callback != "frame") return;
        DestroyNow(object);
        EXPECT_EQ(object.Name(), "a");
        object.SetActive(false);
        EXPECT_FALSE(Handle<SceneObject>(object)) << "also through a handle that is made now";
    };
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("a created", "a enabled", "a started", "a frame", "a disabled", "a destroyed"));
}

TEST_F(LifeCycle, ObjectsCanBeMovedOutOfATreeWhileItIsDestroyed) {
    SceneObject& parent = New("parent");
    New("child", parent);
    SceneObject& refugee = New("refugee", parent);
    New("baby", refugee);
    GetLogger(parent).Do = [&](auto callback) {
        if (callback != "destroyed") return;
        EXPECT_EQ(parent.GetAllInChildren<Witness>().Count(), 4);
        refugee.SetParent(nullptr);
    };
    CallLog::PopLines();
    DestroyNow(parent);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("parent disabled", "child disabled", "refugee disabled", "baby disabled",
                            "parent destroyed", "refugee enabled", "baby enabled", "child destroyed"));
    EXPECT_TRUE(Scene::Find("/refugee/baby"));
}

TEST_F(LifeCycle, AnObjectCannotEscapeItsOwnDestruction) {
    const Handle<SceneObject> object = New("a", Scene::Create("parent"));
    object->Add<Ticker>();
    GetLogger(*object).Do = [&](auto callback) {
        if (callback == "destroyed") object->SetParent(nullptr);
    };
    DestroyNow(object);
    EXPECT_FALSE(object);
    EXPECT_FALSE(Scene::Find("/a"));
}

TEST_F(LifeCycle, OneComponentCanBeDestroyedAlone) {
    SceneObject& object = New("a");
    object.Add<Ticker>().Text = "tick";
    DestroyNow(GetLogger(object));
    CallLog::PopLines();
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("tick"));
    EXPECT_FALSE(object.Get<Witness>());

    const base::Ref<Ticker> kept(object.Get<Ticker>().Get()); // as a coroutine would that is still running
    DestroyNow(*kept);
    EXPECT_EQ(&kept->GetObject(), &object);
    DestroyNow(object);
    App->Step(0.02);
    EXPECT_THROW(kept->GetObject(), base::NullReferenceException);
}

TEST_F(LifeCycle, OnlyComponentsThatRunTheGameEndItWithAnError) {
    std::vector<bool> endsGame;
    const auto errors =
        base::Unhandled::Subscribe([&](auto kind, const auto&) { endsGame.push_back(base::IsFatal(kind)); });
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

TEST_F(LifeCycle, ErrorsOfWhatADisplayComponentCreatesDoNotEndTheGame) {
    std::vector<bool> endsGame;
    const auto errors =
        base::Unhandled::Subscribe([&](auto kind, const auto&) { endsGame.push_back(base::IsFatal(kind)); });
    GetLogger(New("a")).Do = [](auto callback) {
        if (callback != "frame") return;
        SceneObject& object = Scene::Create("b");
        object.SetActive(false);
        object.Add<Witness>().Do = [](auto event) {
            if (event == "created") throw base::Exception("broken");
        };
        object.SetActive(true);
    };
    App->Step(0.02);
    EXPECT_THAT(endsGame, ElementsAre(false));
}

TEST_F(LifeCycle, AnErrorEndsOnlyOneCallback) {
    const auto fail = [](auto callback) {
        if (callback == "created" || callback == "frame") throw base::Exception(std::string(callback));
    };
    SceneObject& object = Scene::Create("a");
    object.SetActive(false);
    object.Add<Witness>().Do = fail;
    object.SetActive(true);
    New("b");
    App->Step(0);
    EXPECT_THAT(Errors, ElementsAre("created", "frame"));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a created", "a enabled", "b created", "b enabled", "a started",
                                                 "b started", "a frame", "b frame", "a late", "b late"));
}

TEST_F(LifeCycle, TickersRunByOrderThenAgeAndCanBeAddedAndRemovedMeanwhile) {
    SceneObject& object = Scene::Create("a");
    object.SetActive(false);
    for (const auto& [text, order] : {std::pair{"old", 0}, {"last", 5}, {"young", 0}, {"first", -1}}) {
        auto& ticker = object.Add<Ticker>();
        ticker.Text = text;
        ticker.OrderIndex = order;
    }
    object.SetActive(true);
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("first", "old", "young", "last"));

    const auto tickers = object.GetAll<Ticker>();
    tickers[0]->SetOn(false);
    DestroyNow(tickers[3]);
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("young", "last"));
    tickers[0]->SetOn(true);
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("old", "young", "last"));
}

}
}
