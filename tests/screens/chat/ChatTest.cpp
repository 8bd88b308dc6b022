#include "client/connection/MultiPlayerManager.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionClient.h"
#include "protocol/metagame/FriendCommands.h"
#include "screens/chat/ChatSubpanel.h"
#include "screens/chat/ChatTexts.h"
#include "screens/chat/CommunicationsPanel.h"
#include "screens/clans/ClanScreensTest.h"

using namespace ZR::MetagameService::Chats;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct ChatTest : ClanScreensTest {
    ChatTest() {
        MultiPlayerManager::Instance().CommunicationServerAvailable = true;
        Village().AddBattlePoints(100'000); // who has just begun can't write to the region
    }

    void Say(int32_t id, const std::string& name, std::optional<std::string> text,
             base::Ref<ChatMediaContentDto> content = nullptr) {
        ChatMessageDto message{.Id = id,
                               .ChannelId = Session->CommunicationController->GetRegionChannelId(),
                               .Sender = {.AccountId = 100 + id, .PlayerName = name},
                               .Timestamp = World->Clock.UtcNow(),
                               .Text = std::move(text),
                               .MediaContent = std::move(content)};
        Session->CommunicationController->OnReceiveChannelMessage(message);
    }
    ChatSubpanel& Open() {
        auto& screen = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
        return *screen.GetObject().GetBelow<ChatSubpanel>(engine::Inactive::Included);
    }
    /// What they say, from the top.
    static std::vector<std::string> Rows(const ChatSubpanel& chat) {
        std::vector<std::string> rows;
        for (const auto& row : chat.GetObject().FindBelow("messages")->GetBelow<ZRScrollList>()->Items())
            rows.push_back(row->GetObject().Find("text")->Get<ZRText>()->Text());
        return rows;
    }
};

TEST_F(ChatTest, PlayersWriteToEachOther) {
    Say(1, "Torvi", "Who joins?");
    const ChatSubpanel& chat = Open();
    EXPECT_THAT(Rows(chat), ElementsAre("Who joins?"));
    Say(2, "^CFF0000FFAdmin", "<b>{0}</b> ^CFF0000FF now");
    Say(3, "Nobody", std::nullopt, base::Make<ClanMemberWasDeleted>());
    Say(4, "Ylva", "Me");
    StepUntil([&] { return Rows(chat).size() == 4; });
    TakePicture("Chat");
    EXPECT_THAT(Rows(chat),
                ElementsAre("Me", " isn't in the game any more.", "<b>{0}</b> ^CFF0000FF now", "Who joins?"));

    Host->Told();
    const auto field = chat.GetObject().Find("content")->GetBelow<engine::InputField>();
    field->SetText("I do");
    TapOn(chat, *field->GetObject().Parent()->Find("send"));
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdSendChannelChatMessageDesc")));
    EXPECT_EQ(field->Text(), "");

    for (int32_t i = 0; i < 1000; ++i) Say(10 + i, "Torvi", "Row!");
    Frames(60);
    EXPECT_EQ(Rows(chat).size(), 30);
}

TEST_F(ChatTest, ChannelsComeAndGoWithTheClan) {
    const ChatSubpanel& chat = Open();
    const auto channels = [&] {
        std::vector<ChatChannelType> types;
        for (const auto& channel : chat.ChannelScrollItems()) types.push_back(channel->Type());
        return types;
    };
    using enum ChatChannelType;
    EXPECT_THAT(channels(), testing::IsSupersetOf({Region, FriendList, ChatRules}));
    Await(Session->ClanController->CreateClan(
        {.Name = "Wolves", .InvitePolicy = ClanRecords::ClanInvitePolicyDto::Open, .CountryCode = "gb"}, {}));
    StepUntil([&] { return Session->ClanController->ChatChannelId().has_value(); });
    EXPECT_EQ(channels()[1], Clan);
    EXPECT_EQ(chat.ChannelScrollItems()[1]->ChannelID(), Session->ClanController->ChatChannelId());
    for (const auto& channel : BXList(chat.ChannelScrollItems())) {
        TapOn(chat, channel->GetObject());
        if (channel->Type() == BlackList) Host->Say<ZR_MultiplayerCore::CmdGetBlackListAnswerDesc>();
        WaitForScreens();
        EXPECT_EQ(chat.SelectedChannelItem(), channel);
        TakePicture("Channel_" + base::EnumText(channel->Type()));
    }
}

TEST_F(ChatTest, EventsOfClansAreTold) {
    const auto text = [](auto event) {
        return ChatTexts::TextOf({.MediaContent = base::Make<decltype(event)>(event)});
    };
    ClanMemberRankWasChanged rank;
    rank.ActorName = "{1}";
    rank.TargetName = "Ylva";
    rank.OldRank = ClanRankType::Member;
    rank.NewRank = ClanRankType::Elder;
    EXPECT_EQ(text(rank), "{1} has given Ylva another rank: Elder in place of Member.");
    ClanLeaderWasNotActive leader;
    leader.DaysLeaderOfflineWarning = 7;
    leader.DaysLeaderOfflineTransfer = 16;
    EXPECT_EQ(text(leader), "The leader has been away for 7 days. In 9 days somebody else will lead the clan.");
    ClanWasChanged change;
    change.MemberName = "Ann";
    change.Old = ClanRecords::ClanModifyEventDto{.Name = "Wolves", .WelcomeMessage = "Hi"};
    change.New = ClanRecords::ClanModifyEventDto{.Name = "Ravens", .WelcomeMessage = "Hello"};
    EXPECT_EQ(text(change), "Ann has given the clan another name: Ravens. Ann has written another greeting: Hello");
    EXPECT_EQ(text(ClanMemberWasDeleted()), " isn't in the game any more.");
}

}
