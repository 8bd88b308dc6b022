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
    void Note(std::string_view callback) {
        Diary::Add(Name() + " " + std::string(callback));
        if (Do) Do(callback);
    }
    void OnCreated() override { Note("created"); }
    void OnEnabled() override { Note("enabled"); }
    void OnStarted() override { Note("started"); }
    void OnFrame() override { Note("frame"); }
    void OnFixed() override { Note("fixed"); }
    void OnLate() override { Note("late"); }
    void OnDisabled() override { Note("disabled"); }
    void OnDestroyed() override { Note("destroyed"); }
    void OnQuit() override { Note("quit"); }
};
DESCRIBE(Witness, Base<Component>)

/// Overrides only the callbacks that it needs.
class Ticker : public Component {
public:
    std::string Text;
    int32_t Place = 0;
    bool IsBroken = false;
    RECORD(Ticker)

private:
    void OnFrame() override {
        Diary::Add(Text);
        if (IsBroken) throw base::Exception(Text);
    }
    int32_t Order() const override { return Place; }
};
DESCRIBE(Ticker, Base<Component>)

struct LifeCycle : Headless {
    static SceneObject& New(std::string name, Handle<SceneObject> parent = nullptr) {
        SceneObject& object = Scene::Create(std::move(name), parent);
        object.Add<Witness>();
        return object;
    }
    static Witness& In(SceneObject& object) { return *object.Get<Witness>(); }
    ~LifeCycle() override {
        App.reset();
        Diary::Take();
    }
};

TEST_F(LifeCycle, AFrameCallsEverybodyInItsOrder) {
    New("a");
    EXPECT_THAT(Diary::Take(), ElementsAre("a created", "a enabled"));
    App->Step(0.05);
    EXPECT_THAT(Diary::Take(), ElementsAre("a started", "a fixed", "a fixed", "a frame", "a late"));
    App->Step(0.01);
    EXPECT_THAT(Diary::Take(), ElementsAre("a fixed", "a frame", "a late"));
    App->Step(0.001);
    EXPECT_THAT(Diary::Take(), ElementsAre("a frame", "a late"));
    App.reset();
    EXPECT_THAT(Diary::Take(), ElementsAre("a quit", "a disabled", "a destroyed"));
}

TEST_F(LifeCycle, WhatComesDuringAFrameStartsBeforeItsFirstLate) {
    In(New("a")).Do = [](auto callback) {
        if (callback == "frame" && !Scene::Find("/b")) New("b");
    };
    Diary::Take();
    App->Step(0);
    EXPECT_THAT(Diary::Take(),
                ElementsAre("a started", "a frame", "b created", "b enabled", "b started", "a late", "b late"));
}

TEST_F(LifeCycle, ASwitchTellsTheWholeTreeFromTheTop) {
    SceneObject& parent = New("parent");
    SceneObject& child = New("child", parent);
    Diary::Take();
    parent.SetActive(false);
    EXPECT_FALSE(child.IsActiveInHierarchy());
    EXPECT_TRUE(child.IsActive());
    EXPECT_THAT(Diary::Take(), ElementsAre("parent disabled", "child disabled"));

    New("late child", parent);
    App->Step(0.02);
    EXPECT_THAT(Diary::Take(), ElementsAre());
    In(child).SetOn(false);
    parent.SetActive(true);
    EXPECT_THAT(Diary::Take(), ElementsAre("late child created", "parent enabled", "late child enabled"));
}

TEST_F(LifeCycle, AComponentMaySwitchItselfOffWhileItIsSwitchedOn) {
    SceneObject& object = New("a");
    object.SetActive(false);
    In(object).Do = [&](auto callback) {
        if (callback == "enabled") In(object).SetOn(false);
    };
    Diary::Take();
    object.SetActive(true);
    App->Step(0.02);
    EXPECT_THAT(Diary::Take(), ElementsAre("a enabled", "a disabled"));
}

TEST_F(LifeCycle, DestroyWaitsAndDestroyNowDoesNot) {
    SceneObject& parent = Scene::Create("parent");
    const Handle<SceneObject> late = New("late", parent), now = New("now", parent);
    const Handle<Witness> witness = now->Get<Witness>();
    Diary::Take();
    Destroy(late);
    DestroyNow(now);
    EXPECT_THAT(Diary::Take(), ElementsAre("now disabled", "now destroyed"));
    EXPECT_FALSE(now);
    EXPECT_FALSE(witness);
    EXPECT_EQ(parent.ChildCount(), 1);
    EXPECT_EQ(Scene::Find("/parent/late"), late);
    App->Step(0);
    EXPECT_FALSE(late);
    EXPECT_EQ(parent.ChildCount(), 0);
    EXPECT_THAT(Diary::Take(),
                ElementsAre("late started", "late frame", "late late", "late disabled", "late destroyed"));
}

TEST_F(LifeCycle, AMethodMayDestroyItsOwnObjectAndGoOn) {
    SceneObject& object = New("a");
    In(object).Do = [&](auto callback) {
        if (callback != "frame") return;
        DestroyNow(object);
        EXPECT_EQ(object.Name(), "a");
        object.SetActive(false);
        EXPECT_FALSE(Handle<SceneObject>(object)) << "also through a handle that is made now";
    };
    App->Step(0);
    EXPECT_THAT(Diary::Take(),
                ElementsAre("a created", "a enabled", "a started", "a frame", "a disabled", "a destroyed"));
}

TEST_F(LifeCycle, CallbacksOfTheLastHourStillReachTheirNeighbours) {
    SceneObject& parent = New("parent");
    New("child", parent);
    SceneObject& refugee = New("refugee", parent);
    New("baby", refugee);
    In(parent).Do = [&](auto callback) {
        if (callback != "destroyed") return;
        EXPECT_EQ(parent.GetAllBelow<Witness>().Count(), 4);
        refugee.SetParent(nullptr);
    };
    Diary::Take();
    DestroyNow(parent);
    EXPECT_THAT(Diary::Take(), ElementsAre("parent disabled", "child disabled", "refugee disabled", "baby disabled",
                                           "parent destroyed", "refugee enabled", "baby enabled", "child destroyed"));
    EXPECT_TRUE(Scene::Find("/refugee/baby"));
}

TEST_F(LifeCycle, WhoIsDestroyedCannotRunAway) {
    const Handle<SceneObject> object = New("a", Scene::Create("parent"));
    object->Add<Ticker>();
    In(*object).Do = [&](auto callback) {
        if (callback == "destroyed") object->SetParent(nullptr);
    };
    DestroyNow(object);
    EXPECT_FALSE(object);
    EXPECT_FALSE(Scene::Find("/a"));
}

TEST_F(LifeCycle, OneComponentGoesAlone) {
    SceneObject& object = New("a");
    object.Add<Ticker>().Text = "tick";
    DestroyNow(In(object));
    Diary::Take();
    App->Step(0.02);
    EXPECT_THAT(Diary::Take(), ElementsAre("tick"));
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
        base::Unhandled::Subscribe([&](auto kind, const auto&) { endsGame.push_back(base::EndsGame(kind)); });
    for (const int32_t place : {1, 0, -1}) {
        auto& ticker = Scene::Create("").Add<Ticker>();
        ticker.Text = std::to_string(place);
        ticker.Place = place;
        ticker.IsBroken = true;
    }
    App->Step(0.02);
    EXPECT_THAT(Diary::Take(), ElementsAre("-1", "0", "1"));
    EXPECT_THAT(endsGame, ElementsAre(true, false, false));
}

TEST_F(LifeCycle, AnErrorEndsOneCallbackOnly) {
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
    EXPECT_THAT(Diary::Take(), ElementsAre("a created", "a enabled", "b created", "b enabled", "a started", "b started",
                                           "a frame", "b frame", "a late", "b late"));
}

TEST_F(LifeCycle, TickersRunByOrderThenAgeAndMayComeAndGoMeanwhile) {
    SceneObject& object = Scene::Create("a");
    object.SetActive(false);
    for (const auto& [text, order] : {std::pair{"old", 0}, {"last", 5}, {"young", 0}, {"first", -1}}) {
        auto& ticker = object.Add<Ticker>();
        ticker.Text = text;
        ticker.Place = order;
    }
    object.SetActive(true);
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("first", "old", "young", "last"));

    const auto tickers = object.GetAll<Ticker>();
    tickers[0]->SetOn(false);
    DestroyNow(tickers[3]);
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("young", "last"));
    tickers[0]->SetOn(true);
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("old", "young", "last"));
}

}
}
