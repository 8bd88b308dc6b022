/*
 * Tests signing in to social networks through a browser, from the request to the events that the
 * game receives. The fixture sends service addresses to a local server, plays the notice shown
 * during a sign-in and records the events as short texts. A test starts an action, takes the page
 * that the browser was given, submits its form and steps the game until the events arrive. Cancel
 * is set while the notice is shown, so it tells both whether a sign-in is pending and how to abort
 * it.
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
#include "servers/program/Servers.h"
#include "services/social/BXFacebook.h"
#include "services/social/BXVK.h"
#include "services/social/BrowserSignIn.h"
#include "services/support/HTTPUtils.h"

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
        s_url = Servers->Url();
        // Gateway is a plain function pointer, so this lambda can't capture the fixture. It reads
        // the static s_url at each call, which lets tests redirect later requests by changing that
        // text.
        HTTPUtils::Gateway = [](std::string_view path) { return s_url + "/" + std::string(path); };
        Begin();
    }
    ~SignInTest() override {
        End();
        Profile::FreeInstance();
        HTTPUtils::Gateway = m_previousGateway;
        EXPECT_THAT(Errors, IsEmpty());
    }
    // Together with End this also simulates a restart of the game: the services are created anew,
    // while the profile and the stored data remain.
    void Begin() {
        auto& facebook = BXFacebook::InitInstance();
        m_subscriptions.Add(facebook.EventUserLogined, [this] { Events.push_back("in"); });
        m_subscriptions.Add(facebook.EventUserLoginFailed,
                            [this](const std::string& error) { Events.push_back(error); });
        m_subscriptions.Add(facebook.EventUserLoggedOut, [this] { Events.push_back("out"); });
    }
    void End() {
        // The handlers use this fixture, so they are removed before the services are freed.
        m_subscriptions.Clear();
        BXFacebook::FreeInstance();
        BXVK::FreeInstance();
    }

    void Show(base::Action, base::Action onCancel) override { Cancel = std::move(onCancel); }
    void ShowNoBrowser() override { Events.push_back("no browser"); }
    void Hide() override { Cancel = nullptr; }

    std::string WaitForPage() {
        std::string page;
        // The predicate stores the page it took, since PopPage removes it from the browser.
        StepUntil([&] { return !(page = Browser.PopPage()).empty(); });
        return page;
    }
    std::string ChoosePerson(const std::string& page, const std::string& person) {
        return Answer(page, {{"person", person}});
    }
    std::string Answer(const std::string& page, const base::HttpForm& form) {
        // Sent in the background, because the game has to go on running meanwhile to answer when
        // the browser returns to it.
        const auto answer = TestBrowser::SubmitFormAsync(page, form);
        StepUntil([&] { return answer.IsCompleted(); });
        return std::string(answer.GetResult().Text());
    }
    std::vector<std::string> WaitForEvents() {
        // Waits for the notice to be hidden as well, so that the events are collected when the
        // sign-in is over. While a notice stays open this doesn't end, so tests that expect one
        // wait for Events themselves.
        StepUntil([this] { return !Events.empty() && !Cancel; });
        return std::exchange(Events, {});
    }

    static constexpr const char* Astrid = "100200300400501";
    const TempFolder DataFolder;
    base::ManualClock Clock;
    engine::DeviceStore Store{DataFolder.Path};
    const TestBrowser Browser;
    // Optional, so that a test can stop the servers while a sign-in is pending.
    std::optional<GameServers::Servers> Servers{GameServers::Servers::Options{.Content = "content"}};
    base::Action Cancel; // set while the notice is shown
    std::vector<std::string> Events;

    static inline std::string s_url;

private:
    // Initialized before the constructor's body replaces the gateway, so it holds the one to
    // restore.
    std::string (*const m_previousGateway)(std::string_view) = HTTPUtils::Gateway;
    Subscriptions m_subscriptions;
    const BX::Core::Registered<ISignInNotice> m_registered{*this};
};

TEST_F(SignInTest, ThePlayerReturnsFromTheBrowserAndIsRememberedNextTime) {
    BXFacebook::Instance().Login();
    const std::string page = WaitForPage();
    // This text is in the page that the browser shows after the sign-in.
    EXPECT_THAT(ChoosePerson(page, Astrid), HasSubstr("</h1>"));
    EXPECT_THAT(WaitForEvents(), ElementsAre("in"));
    const auto player = BXFacebook::Instance().CurrentPlayer();
    EXPECT_EQ(player.ID, Astrid);
    EXPECT_EQ(BXFacebook::Instance().CurPlayerInfo->Name, "Astrid Holm");
    EXPECT_THAT(player.AvatarURL, HasSubstr("default_5"));
    EXPECT_EQ(WithoutSecrets("a " + player.Token + " b"), "a *** b");
    // Only the code in the address is hidden. The one after the space isn't a parameter of the
    // address and stays.
    EXPECT_EQ(WithoutSecrets("http://a/signed-in?code=abc&state=d code=7"),
              "http://a/signed-in?code=***&state=d code=7");
    Store.Save();
    // The token is used again after the restart below, so it is stored, but it must not be
    // readable in any file.
    for (const std::string& text : ReadTextsIn(DataFolder.Path)) EXPECT_THAT(text, Not(HasSubstr(player.Token)));

    End();
    Begin();
    // Uses the stored sign-in. The check for an empty page at the end shows that the browser
    // wasn't needed.
    BXFacebook::Instance().TryLogin();
    EXPECT_THAT(WaitForEvents(), ElementsAre("in"));
    EXPECT_EQ(BXFacebook::Instance().CurrentPlayer().Token, player.Token);
    bool hasLink = true; // until the service answers that there is none
    BXFacebook::Instance().FetchDeferredAppLinkData([&](const auto& link) { hasLink = link.RawResult != "{}"; });
    StepUntil([&] { return !hasLink; });
    BXFacebook::Instance().Logout();
    EXPECT_THAT(WaitForEvents(), ElementsAre("out"));
    EXPECT_EQ(Browser.PopPage(), "");
}

TEST_F(SignInTest, ThePlayerIsNotifiedOnceHoweverTheSignInFails) {
    const std::pair<const char*, std::function<void(std::string page)>> failures[] = {
        {"canceled", [this](auto page) { ChoosePerson(page, ""); }},      // declines
        {"canceled", [this](auto) { std::exchange(Cancel, nullptr)(); }}, // closes the notice
    };
    for (const auto& [error, fail] : failures) {
        BXFacebook::Instance().Login();
        const std::string page = WaitForPage();
        // The page can reach the browser before the notice is shown, and the second case needs
        // Cancel.
        StepUntil([this] { return bool(Cancel); });
        fail(page);
        EXPECT_THAT(WaitForEvents(), ElementsAre("out", error)); // cancelling also logs out
        EXPECT_EQ(ChoosePerson(page, Astrid), "") << "the game doesn't wait for the browser any more";
    }

    // Requests of other programs on this machine are ignored.
    BXFacebook::Instance().Login();
    const std::string page = WaitForPage();
    const auto fields = StringExt::ParseQueryString(std::string_view(page).substr(page.find('?') + 1));
    const std::string returnUrl = fields["redirect_uri"], gameUrl = returnUrl.substr(0, returnUrl.rfind('/'));
    const auto getStatus = [this](const std::string& address) {
        const auto answer = base::HttpClient::SendAsync(base::HttpRequest::Get(address));
        StepUntil([&] { return answer.IsCompleted(); });
        return answer.GetResult().Code;
    };
    // An answer counts only with the state that the game put in the page's address. Wrong, absent
    // or repeated values get 404, and the sign-in goes on waiting.
    for (const char* path : {"/favicon.ico", "/signed-in", "/signed-in?code=a&state=b", "/signed-in?state=a&state=a"})
        EXPECT_EQ(getStatus(gameUrl + path), 404) << path;
    EXPECT_THAT(Events, IsEmpty());

    Servers.reset(); // so that the code can't be verified
    // The state is right this time, so the browser gets a normal page, although the sign-in then
    // fails because the servers are gone.
    EXPECT_EQ(getStatus(returnUrl + "?code=a&state=" + fields["state"]), 200);
    EXPECT_THAT(WaitForEvents(), ElementsAre(Not("in")));

    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = false;
    BXFacebook::Instance().Login();
    EXPECT_THAT(WaitForEvents(), ElementsAre(Not("in")));
    EXPECT_EQ(Browser.PopPage(), "") << "the player hasn't accepted the privacy policy";
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;

    // The browser doesn't start, or there is none.
    for (const bool isInstalled : {true, false}) {
        isInstalled ? Browser.FailOnStart() : Browser.Uninstall();
        BXFacebook::Instance().Login();
        // The notice stays open here to tell the player about the browser, so WaitForEvents would
        // not return until it is cancelled.
        StepUntil([this] { return !Events.empty(); });
        EXPECT_THAT(std::exchange(Events, {}), ElementsAre("no browser"));
        std::exchange(Cancel, nullptr)();
        EXPECT_THAT(WaitForEvents(), ElementsAre("out", "canceled"));
    }
}

TEST_F(SignInTest, ThePlayerCanAnswerLateAndTwice) {
    BXFacebook::Instance().Login();
    const std::string page = WaitForPage();
    // Neither a slow answer nor a second one may cause trouble: the first still signs in, and the
    // second must not raise another event.
    Clock.Advance(std::chrono::minutes(10));
    for (int i = 0; i < 2; ++i) ChoosePerson(page, Astrid);
    EXPECT_THAT(WaitForEvents(), ElementsAre("in"));
    int frames = 0;
    // Runs some more steps, to give a second event time to appear.
    StepUntil([&] { return ++frames > 20; });
    EXPECT_THAT(Events, IsEmpty());
}

TEST_F(SignInTest, ThePlayerCanCancelWhenTheServiceIsSilent) {
    BXFacebook::Instance().Login();
    const std::string page = WaitForPage();
    const SilentServer silent;
    // The page was opened on the real test server and is still answered there. Only the game's
    // next request goes to the silent one.
    s_url = silent.Url();
    ChoosePerson(page, Astrid);
    // Ensures that the game is already waiting for that server when the player cancels.
    StepUntil([&] { return silent.HasConnection(); });
    ASSERT_TRUE(Cancel);
    std::exchange(Cancel, nullptr)();
    EXPECT_THAT(WaitForEvents(), ElementsAre("out", "canceled"));
}

TEST_F(SignInTest, InvitationsAndPostsAreConfirmedOnAPage) {
    auto& facebook = BXFacebook::Instance();
    Subscriptions subscriptions;
    subscriptions.Add(facebook.EventGameDialogAppRequestSucceeded,
                      [this](const std::string&, const BXList<uint64_t>& friends) {
                          for (const uint64_t id : friends) Events.push_back(base::ToText(id));
                      });
    subscriptions.Add(facebook.EventShareDialogSucceeded,
                      [this](bool isCancelled) { Events.push_back(isCancelled ? "not shared" : "shared"); });
    facebook.ShowGameRequestDialog("Join my clan", "Come!", /*onlyAppNonUsers*/ true);
    const std::string page = WaitForPage();
    // The form has a field for each chosen friend, named by ID, and "yes" for the confirmation. An
    // empty "yes" declines, as in the second round below.
    Answer(page, {{Astrid, "on"}, {"100200300400502", "on"}, {"yes", "yes"}});
    EXPECT_THAT(WaitForEvents(), ElementsAre(Astrid, "100200300400502"));
    for (const auto& [answer, event] : {std::pair("yes", "shared"), std::pair("", "not shared")}) {
        facebook.ShowShareDialog("Victory", "We have won", "", "http://127.0.0.1/");
        Answer(WaitForPage(), {{"yes", answer}});
        EXPECT_THAT(WaitForEvents(), ElementsAre(event));
    }
}

TEST_F(SignInTest, VkReturnsFriends) {
    auto& vk = BXVK::Instance();
    bool isLoggedIn = false;
    Subscriptions subscriptions;
    subscriptions.Add(vk.EventUserLogined, [&] { isLoggedIn = true; });
    vk.Login();
    ChoosePerson(WaitForPage(), "48210573");
    StepUntil([&] { return isLoggedIn; });
    EXPECT_EQ(vk.CurPlayerInfo->Name, "Ragna Orlova");
    const auto friends = vk.RequestFriendsForInvite(20, /*offset*/ 0);
    StepUntil([&] { return friends.IsCompleted(); });
    EXPECT_EQ(friends.GetResult()[0].FirstName, "Oleg");
    // The answer arrives but isn't in the expected format, which must surface as an exception from
    // GetResult.
    s_url += "/outside/look"; // an address that returns something else
    const auto unreadable = vk.RequestFriendsIDs();
    StepUntil([&] { return unreadable.IsCompleted(); });
    try {
        unreadable.GetResult();
        ADD_FAILURE();
    } catch (const SocialNetworkException& refusal) {
        EXPECT_EQ(refusal.Code, "9999");
    }
    s_url = Servers->Url();
    const auto isValid = vk.IsUserValid("1"); // the player has another ID, so this logs them out
    StepUntil([&] { return isValid.IsCompleted(); });
    EXPECT_FALSE(isValid.GetResult());
    EXPECT_FALSE(vk.IsLoggedIn());
}

}
