#pragma once

#include "client/clans/ClanController.h"
#include "client/clans/TestClanService.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "engine/ui/InputField.h"
#include "screens/ScreenTemplateTest.h"

/// The player Ann uses the clan screens with a real clan service. Bob is another player, who uses no screens.
struct ClanScreensTest : ScreenTemplateTest {
    ClanScreensTest() {
        Await(PlayerSession().LoadClanAsync(/*token*/ {}));
        Village().ChangeResourceCount(ResourceType::Premium, 2000 - Village().Gold(), ResourceChangeReason::Tutorial);
    }
    ~ClanScreensTest() override { HideAll(); }

    /// Waits until the widget is visible.
    void WaitFor(const Panel& screen, std::string_view path) {
        StepUntil([&] { return IsVisible(screen, path); });
        WaitForScreens();
    }
    static bool IsVisible(const Panel& screen, std::string_view path) {
        const auto found = screen.GetObject().Find(path);
        return found && found->IsActiveInHierarchy();
    }
    /// Enters the text in the open board and confirms it.
    void EnterTextAndConfirm(const std::string& text) {
        WaitForBoard();
        Board().GetObject().GetInChildren<engine::InputField>()->SetText(text);
        ConfirmBoard();
    }
    void ConfirmBoard() {
        WaitForBoard();
        VillageScreensTest::Tap(0); // the first button
        WaitForBoard();             // another board may open
        WaitForScreens();
    }
    /// Acts as Bob, with a separate ClanController.
    template <class F> void RunAsBob(F action) {
        Service.SetCaller(Bob);
        Await(action(*BobClanController));
        Service.SetCaller(Ann);
    }

    TestClanService Service;
    // Ann is added last, so that the first requests come from her.
    const int32_t Bob = Service.AddPlayer("Bob"), Ann = Service.AddPlayer("Ann");
    const base::Ref<ZR_Client::Controllers::ClanController> BobClanController =
        base::Make<ZR_Client::Controllers::ClanController>();
};
