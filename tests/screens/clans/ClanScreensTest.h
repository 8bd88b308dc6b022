#pragma once

#include "client/clans/ClanController.h"
#include "client/clans/ClanService.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "engine/ui/InputField.h"
#include "screens/AnyScreen.h"

/// A player on the clan screens with a real clan service, and Bob, who is somewhere else.
struct ClanScreensTest : AnyScreen {
    ClanScreensTest() {
        Await(PlayersSession().LoadClanAsync({}));
        Village().ChangeResourceCount(ResourceType::Premium, 2000 - Village().Gold(), ResourceChangeReason::Tutorial);
    }
    ~ClanScreensTest() override { HideAll(); }

    /// Waits until the widget is visible.
    void WaitFor(const Panel& screen, std::string_view path) {
        StepUntil([&] { return IsSeen(screen, path); });
        WaitForScreens();
    }
    static bool IsSeen(const Panel& screen, std::string_view path) {
        const auto found = screen.GetObject().Find(path);
        return found && found->IsActiveInHierarchy();
    }
    /// Enters the text in the open board and confirms it.
    void Answer(const std::string& text) {
        Wait();
        Board().GetObject().GetBelow<engine::InputField>()->SetText(text);
        SayYes();
    }
    void SayYes() {
        Wait();
        VillageScreensTest::Tap(0);
        Wait();
        WaitForScreens();
    }
    /// Acts as Bob, with a separate ClanController.
    template <class F> void AsBob(F deed) {
        Service.AskAs(Bob);
        Await(deed(*BobsClans));
        Service.AskAs(Ann);
    }

    ClanService Service;
    const int32_t Bob = Service.ComeAs("Bob"), Ann = Service.ComeAs("Ann");
    const base::Ref<ZR_Client::Controllers::ClanController> BobsClans =
        base::Make<ZR_Client::Controllers::ClanController>();
};
