/*
 * Plays sign-ins and dialogs from the game's request to the player's answer in a simulated
 * browser. Login opens a page, WaitForPage fetches it, Choose or Answer fills in its form, and the
 * outcome comes back as an event that the fixture notes in Heard. The fixture also acts as the
 * notice shown meanwhile: Cancel is set while that notice is open, and WaitToHear relies on this
 * to know when an attempt is over. Tests change s_url or stop Servers to make the services fail.
 */
#include "SilentServer.h"
#include "TestBrowser.h"
#include "TextsIn.h"
#include "app/AsyncHeadless.h"
#include "app/profile/Profile.h"
#include "app/profile/Secrets.h"
#include "app/texts/StringExt.h"
#include "base/ManualClock.h"
#include "engine/device/DeviceStore.h"
#include "services/networks/BXFacebook.h"
#include "services/networks/BXVK.h"
#include "services/networks/BrowserSignIn.h"
#include "services/support/HTTPUtils.h"
#include "standin/program/Servers.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

/// A player with a browser, and the external services as simulated by the game's own servers.
struct SignInTest : AsyncHeadless, ISignInNotice {
    SignInTest() {
        Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
        // Servers is a member with an initializer, so it already exists when the body asks for its
        // address.
        s_url = Servers->Url();
        HTTPUtils::Gateway = [](std::string_view path) { return s_url + "/" + std::string(path); };
        Begin();
    }
    ~SignInTest() override {
        // Runs while the members still exist, since the subscriptions refer to Heard and the
        // singletons may still use the notice.
        End();
        Profile::FreeInstance();
        HTTPUtils::Gateway = m_gateway;
        // Errors gathered during the test make it fail even if its own expectations were met.
        EXPECT_THAT(Errors, IsEmpty());
    }
    // Together with End, this stands for one run of the game: a test calls End and then Begin to
    // restart it with the same stored data.
    void Begin() {
        auto& facebook = BXFacebook::InitInstance();
        m_subscriptions.Add(facebook.EventUserLogined, [this] { Heard.push_back("in"); });
        m_subscriptions.Add(facebook.EventUserLoginFailed,
                            [this](const std::string& error) { Heard.push_back(error); });
        m_subscriptions.Add(facebook.EventUserLoggedOut, [this] { Heard.push_back("out"); });
    }
    void End() {
        // The subscriptions belong to events of the instance freed next, so they have to go first.
        m_subscriptions.Clear();
        BXFacebook::FreeInstance();
        BXVK::FreeInstance();
    }

    // Nothing is drawn. The two actions are kept, so that a test can press the notice's buttons
    // itself.
    void Show(base::Action openAgain, base::Action onCancel) override {
        OpenAgain = std::move(openAgain);
        Cancel = std::move(onCancel);
    }
    void TellNoBrowser() override { Heard.push_back("no browser"); }
    void Hide() override { Cancel = nullptr; }

    // TakePage returns an empty text as long as no page was opened. The page is taken out, so each
    // one is seen once.
    std::string WaitForPage() {
        std::string page;
        StepUntil([&] { return !(page = Browser.TakePage()).empty(); });
        return page;
    }
    // The person is the ID of a simulated account; an empty one stands for a player who declines.
    std::string Choose(const std::string& page, const std::string& person) {
        return Answer(page, {{"person", person}});
    }
    std::string Answer(const std::string& page, const base::HttpForm& form) {
        const auto answer = TestBrowser::ChooseAsync(page, form);
        // Keeps the game running while the browser waits, because the page leads back to an
        // address that the game itself answers.
        StepUntil([&] { return answer.IsCompleted(); });
        return std::string(answer.GetResult().Text());
    }
    // Waits for a message and for the notice to be gone, so that a sequence such as "out",
    // "canceled" isn't cut off after its first part. Taking the list leaves it empty for the next
    // step.
    std::vector<std::string> WaitToHear() {
        StepUntil([this] { return !Heard.empty() && !Cancel; });
        return std::exchange(Heard, {});
    }

    static constexpr const char* Astrid = "100200300400501";
    const TempFolder Data;
    base::ManualClock Clock;
    engine::DeviceStore Store{Data.Path};
    const TestBrowser Browser;
    // Optional, so that a test can shut the servers down in the middle of a sign-in.
    std::optional<StandIn::Servers> Servers{StandIn::Servers::Options{.Content = "content"}};
    base::Action OpenAgain, Cancel; // set while the notice is shown
    std::vector<std::string> Heard;

    // Static, because the gateway is a plain function pointer and its lambda can't capture the
    // fixture.
    static inline std::string s_url;

private:
    std::string (*const m_gateway)(std::string_view) = HTTPUtils::Gateway;
    Subscriptions m_subscriptions;
    // Makes the fixture the notice that the game finds. As the last member it is destroyed first,
    // before the actions and lists that the notice uses.
    const BX::Core::Registered<ISignInNotice> m_registered{*this};
};

TEST_F(SignInTest, APlayerComesBackFromHisBrowserAndIsKnownNextTime) {
    BXFacebook::Instance().Login();
    const std::string page = WaitForPage();
    EXPECT_THAT(Choose(page, Astrid), HasSubstr("</h1>"));
    EXPECT_THAT(WaitToHear(), ElementsAre("in"));
    const auto player = BXFacebook::Instance().CurrentPlayer();
    EXPECT_EQ(player.ID, Astrid);
    EXPECT_EQ(BXFacebook::Instance().CurPlayerInfo->Name, "Astrid Holm");
    EXPECT_THAT(player.AvatarURL, HasSubstr("default_5"));
    // The token is masked wherever it appears in a text. In the address below, the code parameter
    // is masked, while the state and the "code=7" after the space stay readable.
    EXPECT_EQ(WithoutSecrets("a " + player.Token + " b"), "a *** b");
    EXPECT_EQ(WithoutSecrets("http://a/signed-in?code=abc&state=d code=7"),
              "http://a/signed-in?code=***&state=d code=7");
    Store.Save(); // saves pending changes
    // The token has to survive a restart, but mustn't be readable in any of the stored files.
    for (const std::string& text : TextsIn(Data.Path)) EXPECT_THAT(text, Not(HasSubstr(player.Token)));

    End();
    Begin();
    // Signs in from the stored data: the token is the same as before, and the last line of the
    // test proves that no page was opened.
    BXFacebook::Instance().TryLogin();
    EXPECT_THAT(WaitToHear(), ElementsAre("in"));
    EXPECT_EQ(BXFacebook::Instance().CurrentPlayer().Token, player.Token);
    // Starts as true, so that the wait ends only after the callback has run and reported an empty
    // link.
    bool hasLink = true; // back to the game
    BXFacebook::Instance().FetchDeferredAppLinkData([&](const auto& link) { hasLink = link.RawResult != "{}"; });
    StepUntil([&] { return !hasLink; });
    BXFacebook::Instance().Logout();
    EXPECT_THAT(WaitToHear(), ElementsAre("out"));
    EXPECT_EQ(Browser.TakePage(), "");
}

TEST_F(SignInTest, WhateverHappensToThePageHeHearsOfItOnce) {
    // Each entry pairs the expected message with the action that causes it. Cancel is moved out
    // before it is called, since Hide clears the member and would otherwise destroy the action
    // while it runs.
    const std::pair<const char*, std::function<void(std::string page)>> troubles[] = {
        {"canceled", [this](auto page) { Choose(page, ""); }},
        {"canceled", [this](auto) { std::exchange(Cancel, nullptr)(); }}, // closes the notice
    };
    for (const auto& [error, happens] : troubles) {
        BXFacebook::Instance().Login();
        const std::string page = WaitForPage();
        // The page can be there before the notice, and the second action needs Cancel to be set.
        StepUntil([this] { return bool(Cancel); });
        happens(page);
        EXPECT_THAT(WaitToHear(), ElementsAre("out", error));
        // An answer to an abandoned page comes too late and gets an empty text.
        EXPECT_EQ(Choose(page, Astrid), "") << "nobody waits for the browser any more";
    }

    BXFacebook::Instance().Login(); // other programs on this machine send requests
    const std::string page = WaitForPage();
    const auto fields = StringExt::ParseQueryString(std::string_view(page).substr(page.find('?') + 1));
    // The door is the redirect address without the last part of its path, so the requests below
    // reach the same port under paths of their own.
    const std::string game = fields["redirect_uri"], door = game.substr(0, game.rfind('/'));
    const auto ask = [this](const std::string& address) {
        const auto answer = base::HttpClient::SendAsync(base::HttpRequest::Get(address));
        StepUntil([&] { return answer.IsCompleted(); });
        return answer.GetResult().Code;
    };
    // An unrelated path, a missing query, a wrong state and a repeated wrong state are all turned
    // away, and none of them may end the player's wait.
    for (const char* path : {"/favicon.ico", "/signed-in", "/signed-in?code=a&state=b", "/signed-in?state=a&state=a"})
        EXPECT_EQ(ask(door + path), 404) << path;
    EXPECT_THAT(Heard, IsEmpty());
    Servers.reset(); // so that the code can't be verified
    // The state is the right one, so the browser gets its 200; the failure comes afterwards, when
    // the game tries to verify the code.
    EXPECT_EQ(ask(game + "?code=a&state=" + fields["state"]), 200);
    EXPECT_THAT(WaitToHear(), ElementsAre(Not("in")));

    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = false;
    // Without consent the attempt fails with a single message, before the browser is used.
    BXFacebook::Instance().Login();
    EXPECT_THAT(WaitToHear(), ElementsAre(Not("in")));
    EXPECT_EQ(Browser.TakePage(), "") << "he hasn't agreed to that";
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;

    for (const bool isThere : {true, false}) {
        isThere ? Browser.Break() : Browser.Remove();
        BXFacebook::Instance().Login();
        // WaitToHear would be wrong here: the notice stays open when no browser can be started, so
        // Cancel remains set until the test calls it.
        StepUntil([this] { return !Heard.empty(); });
        EXPECT_THAT(std::exchange(Heard, {}), ElementsAre("no browser"));
        std::exchange(Cancel, nullptr)();
        EXPECT_THAT(WaitToHear(), ElementsAre("out", "canceled"));
    }
}

TEST_F(SignInTest, HeCanTakeHisTimeAndAnswerTwice) {
    BXFacebook::Instance().Login();
    const std::string page = WaitForPage();
    // Ten minutes on the game's clock mustn't end the wait for the player.
    Clock.Advance(std::chrono::minutes(10));
    for (int i = 0; i < 2; ++i) Choose(page, Astrid);
    EXPECT_THAT(WaitToHear(), ElementsAre("in"));
    int frames = 0;
    // Gives a second "in" the time to arrive: the condition is first met at its 21st check.
    StepUntil([&] { return ++frames > 20; });
    EXPECT_THAT(Heard, IsEmpty());
}

TEST_F(SignInTest, HeCanGiveUpWhenTheServiceFallsSilent) {
    BXFacebook::Instance().Login();
    const std::string page = WaitForPage();
    const SilentServer silent;
    // Changed after the page was opened, so the page itself still works and the game's next
    // request goes to the silent server. Choose has to return all the same, so the browser's
    // answer can't depend on that request.
    s_url = silent.Url();
    Choose(page, Astrid);
    // Makes sure that the cancellation meets a request that is already under way.
    StepUntil([&] { return silent.HasVisitor(); });
    // Stops the test if there is no action, since the next line calls it.
    ASSERT_TRUE(Cancel);
    std::exchange(Cancel, nullptr)();
    EXPECT_THAT(WaitToHear(), ElementsAre("out", "canceled"));
}

TEST_F(SignInTest, FriendsAreInvitedOnAPage) {
    auto& facebook = BXFacebook::Instance();
    // Local, so these subscriptions end before the fixture frees the instance.
    Subscriptions subscriptions;
    subscriptions.Add(facebook.EventGameDialogAppRequestSucceeded,
                      [this](const std::string&, const BXList<uint64_t>& friends) {
                          for (const uint64_t id : friends) Heard.push_back(base::ToText(id));
                      });
    subscriptions.Add(facebook.EventShareDialogSucceeded,
                      [this](bool isCancelled) { Heard.push_back(isCancelled ? "not shared" : "shared"); });
    facebook.ShowGameRequestDialog("A title of seventeen letters and many, many more", "Come!", true);
    const std::string page = WaitForPage();
    // Each chosen friend is a form field named by the ID, and "yes" confirms the page. The event
    // has to return the same two IDs in this order.
    Answer(page, {{Astrid, "on"}, {"100200300400502", "on"}, {"yes", "yes"}});
    EXPECT_THAT(WaitToHear(), ElementsAre(Astrid, "100200300400502"));
    // An empty "yes" declines, which arrives as a successful dialog with isCancelled set.
    for (const auto& [answer, heard] : {std::pair("yes", "shared"), std::pair("", "not shared")}) {
        facebook.ShowShareDialog("Victory", "We have won", "", "http://127.0.0.1/");
        Answer(WaitForPage(), {{"yes", answer}});
        EXPECT_THAT(WaitToHear(), ElementsAre(heard));
    }
}

TEST_F(SignInTest, VkTellsOfFriends) {
    auto& vk = BXVK::Instance();
    // The fixture subscribes to Facebook's events alone, so VK's sign-in needs a flag of its own.
    bool isIn = false;
    Subscriptions subscriptions;
    subscriptions.Add(vk.EventUserLogined, [&] { isIn = true; });
    vk.Login();
    Choose(WaitForPage(), "48210573");
    StepUntil([&] { return isIn; });
    EXPECT_EQ(vk.CurPlayerInfo->Name, "Ragna Orlova");
    const auto friends = vk.RequestFriendsForInvite(20, 0);
    StepUntil([&] { return friends.IsCompleted(); });
    EXPECT_EQ(friends.GetResult()[0].FirstName, "Oleg");
    s_url += "/outside/look"; // an address that returns something else
    const auto unreadable = vk.RequestFriendsIDs();
    StepUntil([&] { return unreadable.IsCompleted(); });
    // GetResult throws the task's exception here, and ADD_FAILURE catches the case that it returns
    // normally.
    try {
        unreadable.GetResult();
        ADD_FAILURE();
    } catch (const NetworkRefusal& refusal) {
        EXPECT_EQ(refusal.Code, "9999");
    }
    s_url = Servers->Url();
    // The player signed in as 48210573, so the ID "1" doesn't match, and he is signed out
    // afterwards.
    const auto other = vk.IsUserValid("1");
    StepUntil([&] { return other.IsCompleted(); });
    EXPECT_FALSE(other.GetResult());
    EXPECT_FALSE(vk.IsLoggedIn());
}

}
