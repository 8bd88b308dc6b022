/*
 * Checks the chat, the news pages and the header's message bar by feeding them data and reading
 * the resulting widgets. Chat messages are handed straight to the session's
 * CommunicationController, while most server commands travel through Host, which also collects
 * what the client sends. Screens follow the data with a delay, so tests run frames or wait for a
 * condition between a change and its check. Host->PopMessages() empties the collected commands, so
 * calling it before an action limits the next check to what that action sent.
 */
#include "app/profile/Profile.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/NewsModel.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionClient.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/ChatChannels.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/services/NewsCommands.h"
#include "screens/PlayerMenus.h"
#include "screens/chat/ChatSubpanel.h"
#include "screens/chat/ChatTexts.h"
#include "screens/chat/CommunicationsPanel.h"
#include "screens/chat/NewsTab.h"
#include "screens/clans/ClanScreensTest.h"
#include "screens/shared/replays/ReplayBehaviour.h"
#include "ui/screens/PanelType.h"

using namespace ZR::MetagameService::Chats;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct ChatTest : ClanScreensTest {
    // The flag lives in a singleton and is set in the constructor, so it holds before a test body
    // opens its first screen.
    ChatTest() { MultiPlayerManager::Instance().CommunicationServerAvailable = true; }

    // Puts a message into the region channel without going through Host. The sender's account is
    // derived from the id, so message 1 comes from account 101, and the ban test relies on that
    // number. Events without text pass std::nullopt and put their data into content.
    void AddMessage(int32_t id, const std::string& name, std::optional<std::string> text,
                    base::Ref<ChatMediaContentDto> content = nullptr) {
        ChatMessageDto message{.Id = id,
                               .ChannelId = Session->CommunicationController->GetRegionChannelId(),
                               .Sender = {.AccountId = 100 + id, .PlayerName = name},
                               .Timestamp = Environment->Clock.UtcNow(),
                               .Text = std::move(text),
                               .MediaContent = std::move(content)};
        Session->CommunicationController->OnReceiveChannelMessage(message);
    }
    // The subpanel is searched among inactive objects too, because it need not be active right
    // after the panel is shown. The reference points into the screen, so it can be used only as
    // long as that panel exists.
    ChatSubpanel& Open() {
        auto& screen = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
        return *screen.GetObject().GetInChildren<ChatSubpanel>(engine::Inactive::Included);
    }
    /// Returns the texts from top to bottom.
    static std::vector<std::string> GetRowTexts(const ChatSubpanel& chat) {
        // Reads the rows of the scroll list, not the controller's messages, so a new message
        // appears here only after the screen has processed it. The newest message is the first
        // entry, and back() is the oldest one still shown.
        std::vector<std::string> rows;
        for (const auto& row : chat.GetObject().FindInChildren("messages")->GetInChildren<ZRScrollList>()->Items())
            rows.push_back(row->GetObject().Find("text")->Get<ZRText>()->Text());
        return rows;
    }
};

TEST_F(ChatTest, PlayersWriteToEachOther) {
    // This message arrives before the chat is opened and the next ones while it is open, so both
    // the stored history and live updates are covered.
    AddMessage(1, "Torvi", "Who joins?");
    EXPECT_EQ(Village().Level(), 1) << "the player must be new, to test that new players can write";
    const ChatSubpanel& chat = Open();
    EXPECT_THAT(GetRowTexts(chat), ElementsAre("Who joins?"));
    // Color codes, tags and placeholders typed by a player must come out as literal text, so the
    // expected row equals the input.
    AddMessage(2, "^CFF0000FFAdmin", "<b>{0}</b> ^CFF0000FF now");
    AddMessage(3, "Nobody", std::nullopt, base::Make<ClanMemberWasDeleted>());
    // Only the flags are dropped and the characters around them stay: "Me 🇳🇴 (🇮🇸)" becomes "Me
    // ()", with two spaces and an empty pair of brackets.
    AddMessage(4, "Ylva 🇳🇴 (🇮🇸)", "Me 🇳🇴 (🇮🇸)"); // no font has flags
    StepUntil([&] { return GetRowTexts(chat).size() == 4; });
    SavePicture("Chat");
    EXPECT_THAT(GetRowTexts(chat),
                ElementsAre("Me  ()", " has left the game for good.", "<b>{0}</b> ^CFF0000FF now", "Who joins?"));

    // Drops the commands sent while the screen was opening, since the check after the tap expects
    // exactly one.
    Host->PopMessages();
    const auto field = chat.GetObject().Find("content")->GetInChildren<engine::InputField>();
    field->SetText("I do");
    TapOn(chat, *field->GetObject().Parent()->Find("send"));
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdSendChannelChatMessageDesc")));
    // The field must be empty after sending, or a second tap would send the same text again.
    EXPECT_EQ(field->Text(), "");

    // The chat keeps the latest 30 messages, and no widgets of older ones.
    auto receive = [&, id = 10](int32_t count) mutable {
        while (count-- > 0) AddMessage(++id, "Torvi", "Row!");
        // Gives the list time to build the new rows and drop the old ones before anything is
        // counted.
        RunFrames(60);
        EXPECT_EQ(GetRowTexts(chat).size(), 30);
        // Inactive objects are counted too, so rows that were merely hidden instead of removed or
        // reused would show up in the number.
        return chat.GetObject().GetAllInChildren<engine::Rectangle>(engine::Inactive::Included).Count();
    };
    // The counter in the lambda survives between calls: the first one uses the ids 11 to 1010, the
    // second continues with 1011 to 4610, so no id repeats. The first call fills the list and sets
    // the expected count. If one widget per message stayed behind, the second call would return
    // 3600 more.
    const int32_t widgetCount = receive(1000);
    EXPECT_EQ(receive(3600), widgetCount);
    EXPECT_EQ(ChatTexts::FilterText(std::string(10'000, 'W')).size(), 1000) << "long messages are cut off";
}

// A group message makes a sound only if another player wrote it and its channel is shown in the
// chat. A message that came too early isn't lost, as its sound follows once the channel appears.
TEST_F(ChatTest, NewGroupMessagesOfOtherPlayersPlayASound) {
    const SoundManager& sounds = SoundManager::Instance();
    // The clip is fetched just once, when the lambda below is created, so the sounds have to be
    // loaded by then.
    Await(SoundManager::Instance().LoadInterfaceSounds());
    // The chat uses the sound of rewards.
    const auto isPlaying = [&, clip = sounds.GetClip("reward", /*item*/ nullptr)] {
        // Compares clips on the sources of the interface level. Anything else that plays the same
        // clip there would count as well, which is why the test must wait for silence between its
        // steps.
        return sounds.SoundLevels()[SoundLevel::InterfaceLevel]->AudioSourceControllers.Exists(
            [&](const auto& source) { return source->AudioSource()->Clip == clip; });
    };
    auto& chats = *Session->CommunicationController;
    ChannelExtDesc channel;
    // Any id other than the region channel's would do, as it only has to keep the two channels
    // apart.
    channel.ID = chats.GetRegionChannelId() + 1;
    channel.ChannelType = ChannelType::BattleGroup;
    // Makes the channel known to the controller only. The open chat doesn't list it until
    // OnReceiveChannelCreated is called further down.
    chats.AddChannel(channel, {});
    const int32_t player = PlayerSession().AccountID, teammate = player + 1;
    auto receiveFrom = [&, id = 0](int32_t sender) mutable {
        chats.OnReceiveChannelMessage(
            {.Id = ++id, .ChannelId = channel.ID, .Sender = {.AccountId = sender}, .Text = "Ready!"});
        RunFrames(2);
    };
    Open();
    receiveFrom(teammate);
    EXPECT_FALSE(isPlaying()) << "the screen doesn't show the group's channel yet";
    chats.OnReceiveChannelCreated(channel, {});
    RunFrames(2);
    EXPECT_TRUE(isPlaying()) << "the earlier message plays the sound once the channel is shown";
    // Without this wait the first sound would still be playing, and the check that the player's
    // own message is silent would fail.
    StepUntil([&] { return !isPlaying(); });
    receiveFrom(player);
    EXPECT_FALSE(isPlaying());
    receiveFrom(teammate);
    EXPECT_TRUE(isPlaying());
}

// Tapping the channel button steps through region, clan and battle group and then starts over. The
// last part covers the case that the channel on display disappears.
TEST_F(ChatTest, TheHeaderShowsOneChannelAfterTheOther) {
    const Panel& header = ScreenTemplateTest::Open("templates/scripts/ui/panels/VillageHeader/VillageHeaderPanel");
    auto& chats = *Session->CommunicationController;
    const int32_t region = chats.GetRegionChannelId();
    for (const auto& [id, type] : {std::pair(region + 1, ChannelType::Clan), {region + 2, ChannelType::BattleGroup}}) {
        ChannelExtDesc channel;
        channel.ID = id;
        channel.ChannelType = type;
        chats.AddChannel(channel, {});
    }
    // The text of each message is the offset of its channel: "0" belongs to the region, "1" to the
    // clan and "2" to the battle group. The text in the bar therefore tells which channel is
    // shown.
    for (int32_t i = 0; i < 3; ++i)
        chats.OnReceiveChannelMessage({.Id = i + 1, .ChannelId = region + i, .Text = std::to_string(i)});
    WaitForScreens();
    const auto& bar = *header.GetObject().GetInChildren<CommunicationsBarBehaviour>();
    // The fourth tap goes on to "1" after the wrap to "0", which leaves the clan's channel on
    // display for the step below.
    for (const char* next : {"1", "2", "0", "1"}) {
        TapOn(header, *bar.GetObject().Find("channel"));
        WaitForScreens();
        EXPECT_THAT(bar.MessageText()->Text(), HasSubstr(next));
    }
    ChannelDesc newClan;
    newClan.ID = region + 3;
    newClan.ChannelType = ChannelType::Clan;
    chats.OnReceiveAddPlayerToChannel(newClan, Session->AccountID); // replaces the old clan's channel, which is shown
    RunFrames(2);
    // The new clan channel has no message yet, and the bar falls back to the region's "0" instead
    // of keeping the text of the removed channel.
    EXPECT_THAT(bar.MessageText()->Text(), HasSubstr("0"));
}

TEST_F(ChatTest, ANewClanGetsItsOwnChannel) {
    const ChatSubpanel& chat = Open();
    // Reads the list anew on each call, so the same lambda serves before and after the clan is
    // created.
    const auto channels = [&] {
        std::vector<ChatChannelType> types;
        for (const auto& channel : chat.ChannelScrollItems()) types.push_back(channel->Type());
        return types;
    };
    using enum ChatChannelType;
    EXPECT_THAT(channels(), testing::IsSupersetOf({Region, FriendList, ChatRules}));
    Await(Session->ClanController->CreateClan(
        {.Name = "Wolves", .InvitePolicy = ClanRecords::ClanInvitePolicyDto::Open, .CountryCode = "gb"}, {}));
    // Creating the clan doesn't mean that its chat channel is known already, so the test waits
    // until the controller has the id.
    StepUntil([&] { return Session->ClanController->ChatChannelId().has_value(); });
    // The clan's channel is placed second, ahead of the channels for friends and rules, wherever
    // those follow.
    EXPECT_EQ(channels()[1], Clan);
    EXPECT_EQ(chat.ChannelScrollItems()[1]->ChannelID(), Session->ClanController->ChatChannelId());
    for (const auto& channel : BXList(chat.ChannelScrollItems())) {
        TapOn(chat, channel->GetObject());
        // The black list is filled from a server answer that Host doesn't give by itself here, so
        // the test sends it before waiting for the screen.
        if (channel->Type() == BlackList) Host->SendToClient<ZR_MultiplayerCore::CmdGetBlackListAnswerDesc>();
        WaitForScreens();
        EXPECT_EQ(chat.SelectedChannelItem(), channel);
        SavePicture("Channel_" + base::EnumText(channel->Type()));
    }
}

/// The moderator opens a board from the player's menu, and selects the length of the ban there.
TEST_F(ChatTest, AModeratorBansAPlayer) {
    ScreenTemplateTest::Open("templates/scripts/ui/panels/UIVillageFrontend/MainVillagePanel");
    // Set before the chat and the menu are opened, since the options Ban, Warn and Delete depend
    // on it.
    Session->PlayerDesc.IsModerator = true;
    AddMessage(1, MaliciousName, "Rude!");
    const ChatSubpanel& chat = Open();
    ExpectPlainText(chat.GetObject());
    const auto& row = *chat.GetObject().GetInChildren<ChatMessageWithSender>();
    const auto& menu = *row.GetObject().Get<ContextMenuOpener>();
    // Goes from the message to the open ban board and returns that board. The reference is valid
    // only until the board is closed, so each round calls this again.
    const auto ban = [&]() -> const Panel& {
        TapOn(chat, row.GetObject());
        WaitForScreens();
        EXPECT_THAT(GetOptions(menu), testing::IsSupersetOf({"Ban", "Warn", "Delete the message"}));
        ChooseOption(*this, menu, "Ban");
        StepUntil([] { return bool(VillageOverlayUpperContainer::Current()->CurrentPanel()); });
        WaitForScreens();
        // Discards what opening the menu and the board has sent, so that close() returns only the
        // commands caused by the board's buttons.
        Host->PopMessages();
        return *VillageOverlayUpperContainer::Current()->CurrentPanel();
    };
    // Presses the button, waits until the overlay is empty and returns the sent commands as one
    // text, in which the tests look for the command, the account and the end of the ban.
    const auto close = [&](const Panel& board, const char* button) {
        Tap(board, button);
        StepUntil([] { return !VillageOverlayUpperContainer::Current()->CurrentPanel(); });
        WaitForScreens();
        return testing::PrintToString(Host->PopMessages());
    };
    const Panel& firstBoard = ban();
    SavePicture("Ban");
    ExpectPlainText(firstBoard.GetObject());
    // The permanent ban is selected but then cancelled. No command may be sent, and the next board
    // must start again with its default of half an hour.
    Tap(firstBoard, "window/times/time_8"); // permanently
    EXPECT_THAT(close(firstBoard, "window/no"), testing::Not(HasSubstr("CmdBanPlayerDesc")));
    // The text stops at the minute, so seconds that pass before the command is sent matter only if
    // a new minute begins.
    const std::string inHalfAnHour = Environment->Clock.UtcNow().AddMinutes(30).ToString("yyyy-MM-ddTHH:mm");
    // 101 is the account of the player who wrote the message.
    EXPECT_THAT(close(ban(), "window/yes"),
                testing::AllOf(HasSubstr("CmdBanPlayerDesc"), HasSubstr("101"), HasSubstr(inHalfAnHour)))
        << "the selection on the previous board must not be kept";
    const Panel& permanentBan = ban();
    Tap(permanentBan, "window/times/time_8");
    EXPECT_THAT(close(permanentBan, "window/yes"), HasSubstr("9999-12-31"));
    const Panel& twoDayBan = ban();
    // Calls the handler by its name with a number of days, without needing a button for it: 2.0f
    // must lead to a ban that ends two days from now.
    twoDayBan.GetObject().Call("OnBanTimeButtonClick", 2.0f); // designers can add buttons for any number of days
    EXPECT_THAT(close(twoDayBan, "window/yes"),
                HasSubstr(Environment->Clock.UtcNow().AddDays(2).ToString("yyyy-MM-dd")));
}

TEST_F(ChatTest, ADoubleClickOnAMessageChoosesNothingFromItsMenu) {
    for (int32_t id = 1; id <= 6; ++id) AddMessage(id, "Torvi", "Who joins?");
    const ChatSubpanel& chat = Open();
    StepUntil([&] { return GetRowTexts(chat).size() == 6; });
    RunFrames(5);
    // Counts the rows whose menu is open after both clicks. The check at the end needs at least
    // one, as otherwise the test would pass even if no menu ever opened.
    int menus = 0;
    for (const auto& row : chat.GetObject().FindInChildren("messages")->GetInChildren<ZRScrollList>()->Items()) {
        const auto menu = row->GetObject().Get<ContextMenuOpener>();
        Host->PopMessages();
        // There is no wait between the taps, so the second one can fall on a menu that is just
        // appearing under the pointer. It must not trigger an option, which would show up as a
        // sent command.
        for (int click = 0; click < 2; ++click) TapOn(chat, row->GetObject());
        WaitForScreens(); // the menu first asks whether the player is online
        EXPECT_THAT(Host->PopMessages(), IsEmpty());
        menus += menu->IsMenuOpened();
        // An open menu could cover the following rows and catch their taps.
        menu->Hide();
        RunFrames(5);
    }
    EXPECT_GT(menus, 0);
}

TEST_F(ChatTest, AMessageCanBeRemovedWhileItsMenuIsLoading) {
    Await(Session->ClanController->CreateClan({.Name = "Wolves", .CountryCode = "gb"}, {}));
    AddMessage(1, "Torvi", "Who joins?");
    const ChatSubpanel& chat = Open();
    // Holding back the answer keeps the menu in its loading state while the messages below push
    // its row out of the list.
    Service.RecordRequests(0); // the first request has to wait for ReleaseAnswer
    TapOn(chat, chat.GetObject().GetInChildren<ChatMessageWithSender>()->GetObject());
    StepUntil([this] { return !Service.RecordedRequests().empty(); });
    // These are 38 messages, more than the 30 the chat keeps, so message 1 has to go.
    for (int32_t id = 2; id < 40; ++id) AddMessage(id, "Ylva", "Row!");
    // The oldest row is at the back. Once it reads "Row!", the row that was tapped no longer shows
    // its message, and the answer can be released.
    StepUntil([&] { return GetRowTexts(chat).back() == "Row!"; });
    Service.ReleaseAnswer();
    WaitForScreens();
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ChatTest, JoinRequestsCanBeAcceptedInTheChat) {
    // Under this policy JoinClan leaves a request that a member has to accept, so Bob isn't in the
    // clan after the call below.
    Await(Session->ClanController->CreateClan(
        {.Name = "Wolves", .InvitePolicy = ClanRecords::ClanInvitePolicyDto::UseJoinRequests, .CountryCode = "gb"},
        {}));
    RunAsBob([&](auto& clans) {
        return clans.JoinClan({.ClanId = Session->ClanController->ClanID(), .Message = "Please!"}, {});
    });
    // The chat message is built by hand, apart from the request that Bob has sent to the service.
    // Its player and request id must match that request, or accepting it would have no effect on
    // Bob.
    const auto request = base::Make<ClanJoinRequest>();
    request->PlayerId = Bob;
    request->PlayerName = "Bob";
    request->JoinRequestId = 1;
    request->Message = MaliciousName;
    AddMessage(1, MaliciousName, std::nullopt, request);
    const ChatSubpanel& chat = Open();
    const engine::SceneObject& requestRow = chat.GetObject().GetInChildren<JoinClanRequestBehaviour>()->GetObject();
    // The button shows the number of members, once that is known.
    StepUntil([&] { return requestRow.Find("accept/text")->Get<ZRText>()->Text().find("1/") != std::string::npos; });
    ExpectPlainText(chat.GetObject());
    SavePicture("JoinRequest");
    TapOn(chat, *requestRow.Find("accept"));
    StepUntil([&] { return requestRow.Find("accepted")->IsActive(); });
    EXPECT_FALSE(requestRow.Find("accept")->IsActive());
    // Bob's controller has its own state and learns of the acceptance only by asking for the
    // current clan again.
    RunAsBob([](auto& clans) { return clans.GetCurrentClan({}); });
    EXPECT_TRUE(BobClanController->InClan());
}

TEST_F(ChatTest, NewsAreGroupedByType) {
    using namespace ZR_Core;
    using Buttons = NewsContentPromotionWithButtons;
    // The type has to be set before the content is used, because the content's class depends on
    // it. The body carries the id, so the order of the rows can be read from their texts.
    const auto makeNews = [&](int32_t id, NewsType type) {
        NewsLocalizedDesc item;
        item.ID = id;
        item.EndTime = Environment->Clock.UtcNow().AddHours(2);
        item.SetNewsType(type);
        item.NewsContent->Body = "news " + std::to_string(id);
        return item;
    };
    const auto makeButtonNews = [&](int32_t id, Buttons::ActionType type, const char* value) {
        const auto item = makeNews(id, NewsType::PromotionWithButton);
        // The cast to a reference throws if the content isn't of the button type, so a wrong setup
        // fails here and not later in the screen.
        auto& content = dynamic_cast<Buttons&>(*item.NewsContent);
        content.Type = type;
        content.ActionValue = value;
        return item;
    };
    Session->NewsModel = base::Make<NewsModel>(NewsModel::NewsList{
        makeNews(5, NewsType::ReleaseNotes), makeNews(9, NewsType::Maintenance), makeNews(7, NewsType::ReleaseNotes),
        makeNews(8, NewsType::Philosophy), makeButtonNews(3, Buttons::ActionType::Link, "file:///etc/passwd"),
        makeButtonNews(2, Buttons::ActionType::Move, "Smithy"),
        makeButtonNews(1, Buttons::ActionType::Move, "Nowhere")});
    auto& settings = Profile::Instance().MiscSettings;
    // The profile is a singleton, so entries from earlier use would distort the count of viewed
    // news.
    settings.ViewedNews.Clear();
    auto& screen = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
    Tap(screen, "tabs/mail");
    WaitForScreens();
    SavePicture("News");
    const auto rows = screen.GetObject().GetAllInChildren<NewsScrollItem>(engine::Inactive::Included);
    std::vector<std::string> texts;
    for (const auto& row : rows) texts.push_back(row->GetObject().FindInChildren("text")->Get<ZRText>()->Text());
    // The groups come in the order maintenance, release notes, promotions, philosophy, and within
    // a group the higher id is first, so 7 precedes 5. ASSERT ends the test on a mismatch, because
    // the checks below use fixed row indexes up to 6.
    ASSERT_THAT(texts, ElementsAre("news 9", "news 7", "news 5", "news 3", "news 2", "news 1", "news 8"));
    EXPECT_EQ(settings.ViewedNews.Count(), 7);
    const auto isActive = [&](int32_t row, const char* path) { return rows[row]->GetObject().Find(path)->IsActive(); };
    EXPECT_FALSE(isActive(3, "picture")) << "this news has no picture";
    EXPECT_FALSE(isActive(3, "foot/link")) << "the link isn't a web page";
    // Rows 4 and 5 are the news 2 and 1. "Smithy" names a building and gets its button, while
    // "Nowhere" doesn't.
    EXPECT_TRUE(isActive(4, "foot/move"));
    EXPECT_FALSE(isActive(5, "foot/move")) << "there is no such building";
    const auto& ratingButtons = *rows[6]->GetObject().Find("foot/rate");
    EXPECT_TRUE(ratingButtons.IsActive());
    screen.OpenNewsSubpanel(/*focusOnReleaseNotes*/ true); // the release notes of this version
    WaitForScreens();
    EXPECT_TRUE(IsVisible(screen, "pages/mail/content/news"));
    for (const auto& tab : {"battles", "clans", "tips"}) {
        Tap(screen, std::string("pages/mail/tabs/") + tab);
        WaitForScreens();
        EXPECT_TRUE(IsVisible(screen, std::string("pages/mail/content/") + tab)) << tab;
    }

    // The skald in the great hall opens the page with tips.
    Subpanels().HideAllPanels();
    const Panel& hall = ScreenTemplateTest::Open("templates/scripts/ui/panels/UIVillageFrontend/GreatHallPanel");
    SavePicture("GreatHall");
    Tap(hall, "ways/tips");
    WaitForScreens();
    // All panels were hidden before the hall was opened, so the current one must come from the
    // tap.
    EXPECT_TRUE(IsVisible(*Subpanels().CurrentPanel(), "pages/mail/content/tips"));
}

TEST_F(ChatTest, NewsAppearOnOpenScreens) {
    const Panel& header = ScreenTemplateTest::Open("templates/scripts/ui/panels/VillageHeader/VillageHeaderPanel");
    // The id is kept between calls, so the second call adds news 2 instead of repeating news 1.
    auto publish = [&, id = 0]() mutable {
        Host->SendToClient<ZR_MultiplayerCore::CmdNewsLocalizedNotificationDesc>([&](auto& message) {
            auto& item = message.AddedNews.Add({});
            item.ID = ++id;
            item.SetNewsType(ZR_Core::NewsType::ReleaseNotes);
        });
    };
    const auto& bar = header.GetObject().GetInChildren<CommunicationsBarBehaviour>()->GetObject();
    EXPECT_FALSE(bar.Find("mail/badge")->IsActive());
    publish();
    EXPECT_TRUE(bar.Find("mail/badge")->IsActive());

    auto& screen = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
    Tap(screen, "tabs/mail");
    WaitForScreens();
    // These news arrive while the tab is open. They must get a row and count as viewed without
    // another tap.
    publish();
    EXPECT_EQ(screen.GetObject().GetAllInChildren<NewsScrollItem>().Count(), 2);
    EXPECT_EQ(Profile::Instance().MiscSettings.ViewedNews.Count(), 2);
}

/// The replay needs a player who has fought in the battle.
TEST_F(ChatTest, ModeratorsShareTheBattlesOfOthers) {
    const auto battle = base::Make<BattleResultMedia>();
    // The only listed account is on team 2, which wins, and the row is expected to read "Victory".
    battle->Result = {.ArenaType = ArenaType::Trollheim, .Team2Win = true, .Team2Accounts = {7}};
    AddMessage(1, "Torvi", "Look!", battle);
    const ChatSubpanel& chat = Open();
    StepUntil([&] { return GetRowTexts(chat).size() == 1; });
    const auto replay = chat.GetObject().GetInChildren<ReplayBehaviour>();
    EXPECT_EQ(replay->GetObject().Find("result")->Get<ZRText>()->Text(), "Victory");
}

TEST_F(ChatTest, ClanEventsAreShown) {
    // Uses the concrete type of the event for the copy, so TextOf still sees which kind of event
    // it is.
    const auto text = [](auto event) {
        return ChatTexts::TextOf({.MediaContent = base::Make<decltype(event)>(event)});
    };
    ClanMemberRankWasChanged rank;
    // The name looks like a placeholder. If the finished text were formatted a second time, it
    // would turn into "Ylva".
    rank.ActorName = "{1}";
    rank.TargetName = "Ylva";
    rank.OldRank = ClanRankType::Member;
    rank.NewRank = ClanRankType::Elder;
    EXPECT_EQ(text(rank), "{1} has changed Ylva's rank from Member to Elder.");
    ClanLeaderWasNotActive leader;
    // The text counts from the warning to the transfer: 16 - 7 = 9 days remain.
    leader.DaysLeaderOfflineWarning = 7;
    leader.DaysLeaderOfflineTransfer = 16;
    EXPECT_EQ(text(leader), "The leader has been away for 7 days. In 9 days somebody else will lead the clan.");
    ClanWasChanged change;
    change.MemberName = "Ann";
    // Two properties differ, so the text consists of two sentences, one for each change.
    change.Old = ClanRecords::ClanModifyEventDto{.Name = "Wolves", .WelcomeMessage = "Hi"};
    change.New = ClanRecords::ClanModifyEventDto{.Name = "Ravens", .WelcomeMessage = "Hello"};
    EXPECT_EQ(text(change), "Ann has renamed the clan: Ravens. Ann has written a new greeting: Hello");
    EXPECT_EQ(text(ClanMemberWasDeleted()), " has left the game for good.");
}

}
