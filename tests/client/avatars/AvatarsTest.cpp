/*
 * Tests how avatars are downloaded, cached, shown and chosen, using a local web server in place of
 * the game's servers. The fixture fills that server with pictures and creates the AvatarManager,
 * whose periodic update starts the requested downloads. Tests therefore request an avatar, step
 * the program past an update, and then step until the loading state changes. Cached avatars are
 * shared by address, so a test can ask the manager for the same avatar that a widget uses and
 * watch it.
 */
#include "TempFolder.h"
#include "WebServer.h"
#include "app/profile/Profile.h"
#include "base/Limits.h"
#include "client/avatars/AvatarManager.h"
#include "client/avatars/UIAvatar.h"
#include "engine/device/DeviceStore.h"
#include "game/data/kinds/PlayerLooks.h"
#include "services/social/SocialNetwork.h"
#include "ui/ScreenTest.h"

#include <filesystem>

/// A panel on which the player chooses an avatar.
struct TestAvatarPanel final : Panel, ZR_Client::UI::Village::IAvatarPanel {
    void OnAvatarClick(UIAvatar& avatar) override { avatar.SetFirstSelected(); }
    // The log entry is the only effect of applying, and APlayerChoosesAnAvatar reads it back.
    void OnAvatarApply(UIAvatar& avatar) override { engine::CallLog::Add("takes " + base::EnumText(avatar.Type())); }
    RECORD(TestAvatarPanel)
};
DESCRIBE(TestAvatarPanel, Base<Panel>)

namespace {

using enum AvatarType;

/// A web server replaces the game's own servers, which simulate a social network. It has 40 avatars and a broken one.
struct AvatarsTest : ScreenTest {
    // The members declared below are constructed before this body, so the server's address and
    // folder can already be used here.
    AvatarsTest() {
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings = base::Make<ServerSettings>();
        // Makes the test server count as the game's own, which exempts its local address from the
        // ban that LocalAddressesAreNeverDownloaded checks.
        account.ServerSettings->ApiGatewayUrl = m_server.Url("");
        for (int i = 0; i < 40; ++i)
            std::filesystem::copy("content/resources/gui/shield.png", m_server.Folder / (std::to_string(i) + ".png"));
        // The download succeeds but yields text instead of an image, so this covers a failure in
        // decoding rather than a missing file.
        std::ofstream(m_server.Folder / "broken.png") << "no picture";
        AvatarManager::InitInstance();
    }
    // The manager is freed before the members are destroyed, so the server and the store outlive
    // it.
    ~AvatarsTest() override { AvatarManager::FreeInstance(); }

    static AvatarManager& Avatars() { return AvatarManager::Instance(); }
    std::string Url(const std::string& name) const { return m_server.Url("/" + name + ".png"); }
    base::Ref<StreamAvatar> RequestAvatar(const std::string& name) const {
        const auto avatar = Avatars().GetAvatar(VK, Url(name), /*halfResolution*/ false);
        // GetAvatar alone doesn't request a download; these counts do. They are not given back
        // here, so the avatar stays wanted until a test lowers a count itself.
        avatar->IncRefCount();
        avatar->IncUseCount();
        return avatar;
    }
    /// The manager looks for new requests every 7 seconds.
    void WaitForUpdate() { App->Step(7.1); }
    void ShowWidget() {
        Show("", MakeWidget("avatar", "kit/area", {0, 0},
                            R"({ "type": "Image" }, { "type": "UIAvatar", "m_image": "@avatar" })"));
    }
    // Pictures are compared by the name of their sprite. Downloaded ones have a generic name
    // without their address, so it shows that a download arrived, but not which one.
    const std::string& Picture() const { return GetComponent<engine::Image>("avatar").Sprite->Name(); }

    // The order matters: the store is built on the folder's path, so the folder must be
    // constructed first and destroyed last.
    const TempFolder m_folder;
    const engine::DeviceStore m_store{m_folder.Path};
    const WebServer m_server;
};

TEST_F(AvatarsTest, AWidgetShowsAPictureOnceItIsLoaded) {
    ShowWidget();
    UIAvatar& widget = GetComponent<UIAvatar>("avatar");
    widget.SetAvatar(Default7, "");
    const std::string ownPicture = Picture();
    // An address that isn't a web address leaves the placeholder on screen, which gives the later
    // checks a name to compare with.
    widget.SetAvatar(Facebook, "file:///etc/passwd");
    const std::string placeholder = Picture();
    EXPECT_NE(ownPicture, placeholder);
    widget.SetAvatar(Facebook, Url("broken"));
    // Returns the object that the widget already uses, without raising its reference count. That
    // is why the count can be expected to drop to 0 once the widget moves on.
    const auto broken = Avatars().GetAvatar(Facebook, Url("broken"), /*halfResolution*/ false);
    WaitForUpdate();
    StepUntil([&] { return !broken->IsLoading(); });
    EXPECT_EQ(Picture(), placeholder);
    EXPECT_FALSE(broken->IsLoaded());

    widget.SetAvatar(Facebook, Url("1"));
    EXPECT_EQ(broken->GetRefCount(), 0);
    WaitForUpdate();
    StepUntil([&] { return Picture() != placeholder; });
    EXPECT_EQ(Picture(), "dynamic_texture_StreamAvatar_");
    widget.SetAvatar(Default7, "");
    EXPECT_EQ(Picture(), ownPicture);
    // No update is awaited here, so the picture can only come from the cache. The network differs
    // from the earlier request, but the address is the same.
    widget.SetAvatar(VK, Url("1"));
    EXPECT_EQ(Picture(), "dynamic_texture_StreamAvatar_") << "the picture is already loaded";
}

/// Other players choose the address, and must not make the game call servers in the player's own network.
TEST_F(AvatarsTest, LocalAddressesAreNeverDownloaded) {
    const WebServer localServer;
    // This is a valid picture, so a failed load can't be blamed on its content.
    std::filesystem::copy("content/resources/gui/shield.png", localServer.Folder / "private.png");
    const auto localAvatar = Avatars().GetAvatar(Facebook, localServer.Url("/private.png"), /*halfResolution*/ false),
               gameAvatar = RequestAvatar("1");
    // Loads without waiting for the manager's update, so the address check must also hold on this
    // path.
    localAvatar->LoadImmediate();
    EXPECT_FALSE(localAvatar->IsLoaded());
    gameAvatar->LoadImmediate();
    ASSERT_TRUE(gameAvatar->IsLoaded()) << "the game's own servers have avatars, even if they run on this machine";
    const Vector2i size = gameAvatar->GetData()->Texture->Size();
    EXPECT_LE(std::max(size.X, size.Y), base::Limits::PortraitSide);
}

TEST_F(AvatarsTest, FiveAvatarsAreDownloadedAtATime) {
    BXList<base::Ref<StreamAvatar>> avatars;
    // One more than the limit: avatars 0 to 4 take the five places, and avatar 5 has to wait for
    // the next update after a place is free.
    for (int i = 0; i < 6; ++i) avatars.Add(RequestAvatar(std::to_string(i)));
    const auto unrequestedAvatar = Avatars().GetAvatar(VK, Url("later"), /*halfResolution*/ false);
    WaitForUpdate();
    EXPECT_FALSE(avatars[5]->IsLoading());
    avatars[0]->LoadImmediate(); // cancels its download in the background
    WaitForUpdate();
    EXPECT_TRUE(avatars[5]->IsLoading() || avatars[5]->IsLoaded());
    StepUntil([&] { return !avatars.Exists([](const auto& avatar) { return !avatar->IsLoaded(); }); });
    EXPECT_FALSE(unrequestedAvatar->IsLoading());
}

TEST_F(AvatarsTest, UnreachableAddressesDoNotBlockOthers) {
    BXList<base::Ref<StreamAvatar>> avatars;
    // None of the five "gone" files exists on the server. They fill the first round, so "1" gets
    // its turn in the second pass only if the failed ones don't take all the places again.
    for (const char* name : {"gone1", "gone2", "gone3", "gone4", "gone5", "1"}) avatars.Add(RequestAvatar(name));
    for (int pass = 0; pass < 2; ++pass) {
        WaitForUpdate();
        StepUntil([&] { return !avatars.Exists([](const auto& avatar) { return avatar->IsLoading(); }); });
    }
    EXPECT_TRUE(avatars[5]->IsLoaded());
}

/// The cache may contain 30 avatars.
TEST_F(AvatarsTest, UnusedAvatarsAreRemovedFromTheCache) {
    const auto shownAvatar = RequestAvatar("0"), hiddenAvatar = RequestAvatar("1");
    WaitForUpdate();
    StepUntil([&] { return shownAvatar->IsLoaded() && hiddenAvatar->IsLoaded(); });
    // Only the reference count is given back. The use count from RequestAvatar remains, so the
    // picture may be freed while the object stays in the cache.
    hiddenAvatar->DecRefCount();
    // Avatars 2 to 29 are 28 entries, which together with 0 and 1 make exactly 30, so nothing has
    // to go yet.
    for (int i = 2; i < 30; ++i) Avatars().GetAvatar(VK, Url(std::to_string(i)), /*halfResolution*/ false);
    // Long enough for the cache to be tidied, but far shorter than the 7 seconds between updates,
    // so no other downloads begin.
    App->Step(0.02);
    EXPECT_TRUE(hiddenAvatar->IsLoaded());
    // Avatars 30 and 31 raise the number to 32, two above the limit, which forces a removal in the
    // next step.
    Avatars().GetAvatar(VK, Url("30"), /*halfResolution*/ false);
    const auto loading = Avatars().GetAvatar(VK, Url("31"), /*halfResolution*/ false);
    // Started directly, because nothing holds a count on this avatar and an update wouldn't load
    // it.
    loading->LoadAsync();
    App->Step(0.02);
    EXPECT_TRUE(shownAvatar->IsLoaded());
    EXPECT_FALSE(hiddenAvatar->IsLoaded());
    EXPECT_FALSE(loading->IsLoading())
        << "avatars must stop loading when they are removed, or their pictures are never freed";
    // Only the address identifies an avatar, not the other arguments.
    EXPECT_EQ(Avatars().GetAvatar(Facebook, Url("1"), /*halfResolution*/ true), hiddenAvatar)
        << "the use count keeps the avatar, even without its picture";
    // A different object for the same address shows that the old entry has really left the cache.
    EXPECT_NE(Avatars().GetAvatar(VK, Url("31"), /*halfResolution*/ false), loading);
}

/// A network in which the player is logged in.
struct Network final : base::Object, SocialNetwork {
    void Login() override {}
    void TryLogin() override {}
    void Logout() override {}
    bool IsLoggedIn() const override { return true; }
    void IsSessionValid(Handler<bool>) override {}
    Player CurrentPlayer() const override { return {.ID = "77", .AvatarURL = "http://vk/77.png"}; }
};

TEST_F(AvatarsTest, OnlyTheLinkedAccountOffersItsPicture) {
    // Installed globally, so it must be removed at the end of the test, or other tests would find
    // a player who is logged in.
    SocialNetwork::Install(SocialNetwork::AuthorizeType::Vkontakte, base::Make<Network>());
    auto& linked = Profile::Instance().AuthenticationSettings.PlayerVK;
    // The network's player is 77, so a linked account 78 belongs to somebody else and offers no
    // picture. With 77 both agree.
    linked = "78";
    EXPECT_FALSE(ZR_Client::UI::Village::OwnNetworkPictureUrl(VK));
    linked = "77";
    EXPECT_EQ(ZR_Client::UI::Village::OwnNetworkPictureUrl(VK), "http://vk/77.png");
    EXPECT_FALSE(ZR_Client::UI::Village::OwnNetworkPictureUrl(Facebook));
    SocialNetwork::Remove(SocialNetwork::AuthorizeType::Vkontakte);
}

TEST_F(AvatarsTest, APlayerChoosesAnAvatar) {
    auto& panel = engine::Scene::Create("avatars").Add<TestAvatarPanel>();
    engine::DesignFile file;
    // "@" refers to the object itself, which has the Image, and "@frame" and the like refer to its
    // children by name. The names must match those that isShown looks up.
    const auto design = engine::ReadTemplate(R"({ "components": [ { "type": "Rectangle" }, { "type": "Control" },
            { "type": "Image" }, { "type": "UIAvatarLock", "m_image": "@", "m_firstSelection": "@frame",
              "m_buttonApply": "@apply", "m_currentAvatarIcon": "@current", "m_lockedIcon": "@lock" } ],
          "children": [ { "name": "frame" }, { "name": "apply" }, { "name": "current" }, { "name": "lock" } ] })",
                                             file);
    EXPECT_THAT(file.Errors, testing::IsEmpty());
    engine::SceneObject& object = engine::Instantiate(*design, {.Parent = panel.GetObject()});
    panel.Init(UIManager::Instance().UICamera());
    UIAvatar& avatar = *object.Get<UIAvatar>();
    const auto isShown = [&](const char* part) { return object.Find(part)->IsActive(); };

    avatar.SetAvatar(VK, "");
    EXPECT_TRUE(isShown("lock")) << "the player isn't logged in to that network";
    avatar.SetAvatar(Default7, "");
    EXPECT_FALSE(isShown("lock") || isShown("frame") || isShown("apply") || isShown("current"));
    avatar.OnApplyClick(); // does nothing, because the avatar isn't selected yet
    // A press followed by a release acts as a tap, which reaches OnAvatarClick of the panel and
    // selects the avatar.
    object.Get<Control>()->Down();
    object.Get<Control>()->ClickAndRelease();
    EXPECT_TRUE(isShown("frame") && isShown("apply"));
    avatar.OnApplyClick();
    // Exactly one line is expected, which also proves that the earlier OnApplyClick, before the
    // selection, took nothing.
    EXPECT_THAT(engine::CallLog::PopLines(), testing::ElementsAre("takes Default7"));
    panel.DeInit();
}

}
