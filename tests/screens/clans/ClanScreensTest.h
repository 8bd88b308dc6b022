#pragma once

#include "client/clans/ClanController.h"
#include "client/clans/ClanService.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "engine/ui/InputField.h"
#include "screens/AnyScreen.h"

/// A player on the screens of clans, whose service answers, and Bob, who is somewhere else.
struct ClanScreensTest : AnyScreen {
    ClanScreensTest() {
        Await(PlayersSession().LoadClanAsync({}));
        Village().ChangeResourceCount(ResourceType::Premium, 2000 - Village().Gold(), ResourceChangeReason::Tutorial);
    }
    ~ClanScreensTest() override { HideAll(); }

    /// Until it is to be seen.
    void WaitFor(const Panel& screen, std::string_view path) {
        StepUntil([&] { return IsSeen(screen, path); });
        WaitForScreens();
    }
    static bool IsSeen(const Panel& screen, std::string_view path) {
        const auto found = screen.GetObject().Find(path);
        return found && found->IsActiveInHierarchy();
    }
    /// Into the board that asks him, and says yes.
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
    /// Does something as Bob, with a ClanController of his own.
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
