/*
 * Tests the life of the screen containers that UIManager creates, and its cameras, input blocks,
 * cover and panel paths. The fixture registers TestUIContainer for the container slots and then
 * creates the manager, so loading and unloading shows up in CallLog as lines with "+" or "-" and a
 * camera name. Tests can set CreatedHook to interfere in the middle of loading, by cancelling,
 * hiding or throwing. PopLines() empties the log, so the expectations build on each other in
 * order.
 */
#include "ui/manager/UIManager.h"

#include "app/AsyncHeadless.h"
#include "core/utils/Singleton.h"
#include "engine/physics/Collider2D.h"
#include "services/adverts/IAdverts.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/PanelTypeExt.h"

#include <gmock/gmock.h>

namespace ZR_Client::UI::test {

using BX::Core::SingletonManual;
using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

/// Replaces each container of screens. Records the container's camera when the container is created ("+UICamera") and
/// destroyed ("-UICamera").
struct TestUIContainer : PanelContainerOf<TestUIContainer> {
    // Shared by all containers and called at the end of each Init(), while the manager is still
    // busy with loading.
    static inline std::function<void()> CreatedHook;
    // Kept from Init(), so that DeInit() can log the name after the base class has shut down,
    // without asking the camera.
    std::string Camera;
    void Init(engine::Handle<engine::Camera> camera) override {
        PanelContainer::Init(camera);
        Camera = camera ? camera->Name() : "none";
        CallLog::Add("+" + Camera);
        // Runs after the line is logged, so a container whose hook throws still appears with "+".
        if (CreatedHook) CreatedHook();
    }
    void DeInit() override {
        PanelContainer::DeInit();
        CallLog::Add("-" + Camera);
    }
    // Empty, so that containers come up without a panel.
    void ShowStartPanel() override {}
    RECORD(TestUIContainer)
};
DESCRIBE(TestUIContainer, Base<PanelContainer>)

struct TestAdverts : IAdverts {
    std::function<bool()> Answer;
    Duskel::Async::Task<bool> ShowAdAsync() override {
        // Input must already be blocked when the advert is requested.
        EXPECT_TRUE(UIManager::IsUIBlock());
        return ReturnAnswer(Answer);
    }
    // As a coroutine with a parameter by value, it keeps its own copy of the function. An
    // exception from answer() goes to the promise of the task instead of leaving ShowAdAsync()
    // directly.
    static Duskel::Async::Task<bool> ReturnAnswer(std::function<bool()> answer) { co_return answer(); }
    void SetApplicationMuted(bool isMuted) override { EXPECT_FALSE(isMuted); } // called after the advert
};

struct UIManagerTest : AsyncHeadless {
    UIManagerTest() {
        // The classes are registered before the manager is created, so that even its first
        // container would be a test container.
        for (ContainerSlot* slot :
             {&UIManager::UIFrontend, &UIManager::UIBattleHeader, &UIManager::UIBattleInScene,
              &UIManager::UIReplayFrontend, &UIManager::UIVillageFrontend, &UIManager::SubpanelsContainer,
              &UIManager::VillageHeader, &UIManager::VillageOverlayUpperContainer, &UIManager::AuthorizationContainer,
              &UIManager::ComicsContainer, &UIManager::VillageIntroContainer})
            slot->RegisterClass<TestUIContainer>();
        Await(UIManager::CreateInstanceAsync(nullptr, nullptr, nullptr));
    }
    ~UIManagerTest() override {
        // A hook can refer to local variables of the test, which no longer exist here, so it must
        // be gone before containers are touched again.
        TestUIContainer::CreatedHook = nullptr;
        // Some tests dispose of the manager themselves.
        if (UIManager::Inited()) Await(UIManager::DisposeInstanceAsync());
    }

    static UIManager& Manager() { return UIManager::Instance(); }
    static bool IsOn(const char* camera) { return Manager().GetObject().Find(camera)->Get<engine::Camera>()->IsOn(); }
};

TEST_F(UIManagerTest, ContainersAreLoadedAndUnloadedInGroups) {
    Manager().TryShowAuthorization();
    // The second request finds the container already there, so only one "+" and one "-" are
    // logged.
    Manager().TryShowAuthorization();
    Manager().TryHideAuthorization();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+UICamera", "-UICamera"));

    Await(Manager().ShowVillageFrontendAsync({}));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+UICamera", "+UICamera", "+HeaderCamera", "+UICamera"));
    EXPECT_TRUE(IsOn("UICamera") && IsOn("HeaderCamera"));
    Manager().ShowVillageIntro();
    UIManager::IncreaseBlockUI();
    Await(Manager().HideVillageFrontendAsync());
    // The intro is removed along with the village, though it was opened separately. The "-" lines
    // mirror the order of creation: the last container goes first.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+VillageIntroCamera", "-VillageIntroCamera", "-UICamera",
                                                 "-HeaderCamera", "-UICamera", "-UICamera"));
    EXPECT_FALSE(UIManager::IsUIBlock()) << "hiding the village ends all blocks";

    Manager().ShowFrontend();
    EXPECT_FALSE(IsOn("HeaderCamera"));
    // The second container uses the camera of the battle, which doesn't exist here.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+UICamera", "+none", "+UICamera"));
    Await(UIManager::DisposeInstanceAsync());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-UICamera", "-none", "-UICamera"));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(UIManagerTest, ObjectsOfACancelledVillageAreFreedAtTheEnd) {
    base::CancellationSource cancellation;
    // Cancels as soon as the slot of the subpanels is filled. Three containers exist by then, and
    // the fourth one of a complete village is never created.
    TestUIContainer::CreatedHook = [&] {
        if (UIManager::SubpanelsContainer) cancellation.Cancel();
    };
    EXPECT_THROW(Await(Manager().ShowVillageFrontendAsync(cancellation.Token())), base::OperationCanceledException);
    EXPECT_FALSE(IsOn("UICamera"));
    // There are no "-" lines yet: the cancelled call leaves its containers in place until the
    // manager is disposed of.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+UICamera", "+UICamera", "+HeaderCamera"));
    Await(UIManager::DisposeInstanceAsync());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-HeaderCamera", "-UICamera", "-UICamera"));
}

TEST_F(UIManagerTest, AVillageThatIsHiddenWhileItLoadsLeavesNothing) {
    // Hides the village from within the creation of its first container. The loading call must
    // notice this when it continues, and throw instead of creating the other three.
    TestUIContainer::CreatedHook = [] { Manager().HideVillageFrontendAsync().GetResult(); };
    EXPECT_THROW(Await(Manager().ShowVillageFrontendAsync({})), base::OperationCanceledException);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+UICamera", "-UICamera"));
    EXPECT_TRUE(IsOn("UICamera")) << "the login needs this camera";
}

TEST_F(UIManagerTest, AContainerThatCannotStartLeavesNothing) {
    // Init() has already logged "+" when this is thrown. The manager has to shut the container
    // down and empty its slot before it passes the exception on.
    TestUIContainer::CreatedHook = [] { throw base::Exception("no panels"); };
    EXPECT_THROW(Manager().ShowComicsContainer(), base::Exception);
    EXPECT_FALSE(UIManager::ComicsContainer);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+ComicsCamera", "-ComicsCamera"));
}

TEST_F(UIManagerTest, TheMessageBoardCameraCountsItsUsers) {
    // The counter goes from 0 to 3, then to 2 with the camera still on. Three more calls bring it
    // to -1, so the next Enable only gets it back to 0 and the camera stays off.
    for (int32_t i = 0; i < 3; ++i) Manager().EnableMessageBoardCamera();
    Manager().DisableMessageBoardCamera();
    EXPECT_TRUE(IsOn("MessageBoardCamera"));
    for (int32_t i = 0; i < 3; ++i) Manager().DisableMessageBoardCamera();
    EXPECT_EQ(Manager().MbCameraEnableCounter(), -1); // one call too many
    Manager().EnableMessageBoardCamera();
    EXPECT_FALSE(IsOn("MessageBoardCamera"));
    {
        // A block needs this camera as well, and switches it on for as long as the block exists.
        const UIBlock block;
        EXPECT_TRUE(IsOn("MessageBoardCamera"));
    }
    EXPECT_FALSE(IsOn("MessageBoardCamera"));
}

TEST_F(UIManagerTest, TheCoverFades) {
    const auto cover = Manager().GetObject().Find("FadeCamera/cover")->Get<engine::SpriteRenderer>();
    bool hasEnded = false;
    // Without fade and wait times, the callback has already run when FadeIn() returns.
    Manager().FadeIn(/*fadeTime*/ 0, /*waitTime*/ 0, [&] { hasEnded = true; });
    EXPECT_TRUE(hasEnded && cover->IsOn());
    EXPECT_EQ(cover->Color.Opacity, 1);
    hasEnded = false;
    Manager().FadeOut(/*fadeTime*/ 0.1f, /*waitTime*/ 0.1f, [&] { hasEnded = true; });
    // Three frames are 0.06 s of a fade of 0.1 s, which leaves an opacity of 1 - 0.6 = 0.4. One
    // frame changes it by 0.2, hence the tolerance.
    for (int32_t i = 0; i < 3; ++i) App->Step(0.02);
    EXPECT_NEAR(cover->Color.Opacity, 0.4f, 0.21f); // up to one frame more or less
    EXPECT_FALSE(hasEnded);
    // Now 0.26 s have passed, more than the fade and the wait together (0.2 s). The callback comes
    // only after both.
    for (int32_t i = 0; i < 10; ++i) App->Step(0.02);
    EXPECT_TRUE(hasEnded);
    EXPECT_FALSE(cover->IsOn());
}

TEST_F(UIManagerTest, FingersReachTheWidgetsOfEachCamera) {
    auto& button = engine::Scene::Create("button");
    button.SetLayer(engine::Layers::Number("UI"));
    button.Add<engine::BoxCollider2D>();
    auto& control = button.Add<BX::Core::Engine::UILegacy::Control>();
    control.EventClick += [] { CallLog::Add("click"); };
    // The same button is moved in front of one camera after another, and the finger goes to the
    // pixel where that camera shows it. Exactly one click is expected each time, although the
    // other cameras exist too.
    for (const char* camera : {"UICamera", "HeaderCamera", "MessageBoardCamera"}) {
        SCOPED_TRACE(camera);
        // Switched on in the first pass already, so the other two cameras must also receive their
        // clicks while this one is on.
        Manager().EnableMessageBoardCamera();
        const auto eye = Manager().GetObject().Find(camera);
        button.SetPosition(eye->Position() + Vector3f{0, 0, 10});
        const Vector3f at = eye->Get<engine::Camera>()->WorldToScreen(button.Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        App->Step(0.02);
        engine::Input::Current().Report(engine::FingerUp{1});
        App->Step(0.02);
        App->Step(0.02);
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("click"));
    }
}

TEST_F(UIManagerTest, AnAdvertAlwaysUnblocksInput) {
    TestAdverts adverts;
    SingletonManual<IAdverts>::SetInstance(&adverts);
    // Returns the callbacks that ran. They are read right after ShowAd(), so the whole advert has
    // to end within that call.
    const auto show = [&](std::function<bool()> answer) {
        adverts.Answer = std::move(answer);
        UIManager::ShowAd([] { CallLog::Add("reward"); }, /*syncFrame*/ false, [] { CallLog::Add("none"); });
        EXPECT_FALSE(UIManager::IsUIBlock());
        return CallLog::PopLines();
    };
    EXPECT_THAT(show([] { return true; }), ElementsAre("reward"));
    EXPECT_THAT(show([] { return false; }), ElementsAre("none"));
    // A failed advert calls neither callback, but must still end the block. The return type is
    // spelled out because a lambda that only throws would return void.
    EXPECT_THAT(show([]() -> bool { throw base::Exception("no connection"); }), IsEmpty());
    // The singleton holds a pointer to a local variable, so it has to be cleared before the test
    // ends.
    SingletonManual<IAdverts>::SetInstance(nullptr);
}

TEST_F(UIManagerTest, DesignersCanTryOtherTemplates) {
    auto& items = Manager().ExperimentalUIConfig()->Items(); // only the first one for a screen is used
    // Both items are for the same panel. "three" belongs to the second one and must never appear
    // below.
    for (const BXList<std::string>& variants : {BXList<std::string>{"one", "two"}, {"three"}}) {
        ExperimentalUIConfig::Item item;
        item.PanelType = PanelType::PlayerInfoPanel;
        item.Variants = variants;
        items.Add(item);
    }
    const auto path = [] { return PanelTypeExt::GetPanelPath(PanelType::PlayerInfoPanel, "UIFrontend"); };
    EXPECT_EQ(path(), "one");
    items[0].NextVariant();
    EXPECT_EQ(path(), "two");
    // After the last variant comes the first again.
    items[0].NextVariant();
    EXPECT_EQ(path(), "one");
    // Without an item for the panel, the path is built from the names of the container and the
    // panel.
    items.Clear();
    EXPECT_EQ(path(), "templates/scripts/ui/panels/UIFrontend/PlayerInfoPanel");
}

}
