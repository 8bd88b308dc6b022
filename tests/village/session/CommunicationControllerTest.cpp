/*
 * Tests how CommunicationController keeps channels, chat messages and mails. The tests call its
 * OnReceive methods in the place of a server and watch two outputs: the event for new messages,
 * and the collections, which replay what has been stored to a handler that is added later. Both
 * can write to the same list of IDs, so tests clear it before a replay. Init must come first,
 * since it supplies the region, the first channel and the village with the player's account.
 */
#include "village/session/CommunicationController.h"

#include "village/TestVillage.h"

#include <gmock/gmock.h>

namespace {

using namespace ZR::MetagameService;
using namespace ZR::MetagameService::Chats;
using testing::ElementsAre;

constexpr int32_t Group = 7, Me = 10001, Ann = 10002;

// The village is declared before the controller, which receives it in Init, and before Player,
// which refers into it. It is therefore destroyed after both.
class CommunicationControllerTest : public testing::Test {
protected:
    CommunicationControllerTest() {
        // Comes before Init, so that the controller meets the village with the right account.
        // Several rules depend on which player is Me.
        m_village.AccountID = Me;
        VillageSessionDesc desc;
        desc.Region.ID = 3;
        desc.RegionChannel.ID = 1;
        // Channel 1 is a general channel with two members, Me and Ann.
        desc.Channels = {{{{1, true, ChannelType::General}}, {{1, Me}, {1, Ann}}}};
        Chats.Init(desc, m_village);
        Chats.EventChannelMessageReceived += RecordMessages();
    }
    // Messages need no text here: the ID, channel, sender and flags are what the tests depend on.
    static ChatMessageDto MakeMessage(int32_t id, int32_t channel, int32_t sender = Ann,
                                      PlayerChatMessageFlags flags = {}) {
        ChatMessageDto message{.Id = id, .ChannelId = channel};
        message.Sender.AccountId = sender;
        message.Sender.MessageFlags = flags;
        return message;
    }
    // Creates a new handler on each call, for the event as well as for a replay. It holds a
    // pointer to the fixture and must not outlive it.
    Handler<ChatMessageDto> RecordMessages() {
        return [this](const ChatMessageDto& message) { ReceivedMessages.push_back(message.Id); };
    }
    BXList<int32_t> GetChannelIDs() const {
        return Chats.Channels().ConvertAll([](const ChannelExtDesc& channel) { return channel.ID; });
    }

private:
    TestVillage m_village;

protected:
    CommunicationController Chats;
    std::vector<int32_t> ReceivedMessages;
    ZR_Core::PlayerDesc& Player = m_village.PlayerDesc;
};

// Message 1 is already deleted when it arrives and message 2 is from a blocked player, so neither
// is reported. Message 3 is deleted, too, but is the player's own.
TEST_F(CommunicationControllerTest, IgnoresDeletedMessagesAndBlockedPlayers) {
    Player.BlackListedAccountIds = {10003};
    Chats.OnReceiveChannelMessage(MakeMessage(1, 1, Ann, PlayerChatMessageFlags::Banned));
    Chats.OnReceiveChannelMessage(MakeMessage(2, 1, 10003));
    Chats.OnReceiveChannelMessage(MakeMessage(3, 1, Me, PlayerChatMessageFlags::Banned));
    EXPECT_THAT(ReceivedMessages, ElementsAre(3)); // players always see their own messages
    // The ignored message isn't stored either, so asking for it fails.
    EXPECT_THROW(Chats.GetChannelMessage(1), base::KeyNotFoundException);
}

// The same ID arrives twice, but with changed flags, so it is reported again and replaces the
// stored message. The replay then has one entry, with the new flags.
TEST_F(CommunicationControllerTest, UpdatesMessagesThatAModeratorDeletes) {
    Chats.OnReceiveChannelMessage(MakeMessage(1, 1));
    Chats.OnReceiveChannelMessage(MakeMessage(1, 1, Ann, PlayerChatMessageFlags::Banned));
    EXPECT_THAT(ReceivedMessages, ElementsAre(1, 1));
    std::vector<PlayerChatMessageFlags> flags;
    // Despite its name, this reports all messages, not only private ones.
    Chats.StartPrivateMessagesCollection(
        [&](const ChatMessageDto& message) { flags.push_back(message.Sender.MessageFlags); });
    EXPECT_THAT(flags, ElementsAre(PlayerChatMessageFlags::Banned))
        << "screens that open later must know that it was deleted";
}

// Here the repeated message 5 brings no change, so it is neither reported nor stored again.
TEST_F(CommunicationControllerTest, KeepsEachMessageOnce) {
    for (const int32_t id : {5, 2, 5}) Chats.OnReceiveChannelMessage(MakeMessage(id, 1));
    EXPECT_THAT(ReceivedMessages, ElementsAre(5, 2));
    EXPECT_EQ(Chats.GetChannelMessages(1)[0]->Id, 5);
    // Message 5 counts as the last one, although 2 was reported after it.
    EXPECT_EQ(Chats.GetLastChannelPlayerMessage(1)->Id, 5);
    ReceivedMessages.clear();
    Chats.StartPrivateMessagesCollection(RecordMessages());
    // The replay runs from the lowest ID to the highest, not in the order 5, 2 in which the
    // messages were reported.
    EXPECT_THAT(ReceivedMessages, ElementsAre(2, 5));
}

TEST_F(CommunicationControllerTest, FailsForAMessageOfAnUnknownChannel) {
    try {
        Chats.OnReceiveChannelMessage(MakeMessage(4, 99));
        // FAIL() records the failure and returns from the test, so the handler below sees only
        // what the controller throws.
        FAIL();
    } catch (const base::Exception& error) {
        // The 99 after "Player" is the channel's ID, and 4 is the message's. Both lookups are
        // reported as False.
        EXPECT_EQ(error.Message(), "Receiving message error: Player - 99;\n m_messagesByChannel: 99 - False;\n"
                                   "m_channelMessages: 4 - False;");
    }
    // A message that caused the exception must leave nothing behind.
    Chats.StartPrivateMessagesCollection(RecordMessages());
    EXPECT_THAT(ReceivedMessages, ElementsAre());
}

TEST_F(CommunicationControllerTest, PlayersWhoLeftAChannelReceiveNoNewMessages) {
    const ChannelDesc group{Group, false, ChannelType::BattleGroup};
    Chats.OnReceiveAddPlayerToChannel(group, Ann);
    Chats.OnReceiveAddPlayerToChannel(group, Me);
    EXPECT_TRUE(Chats.HasAccountInChannel(Group, Ann)) << "she stays in the channel when others join";
    // The higher ID arrives first, so the messages aren't in order.
    for (const int32_t id : {10, 9}) Chats.OnReceiveChannelMessage(MakeMessage(id, Group));
    Chats.OnReceiveChannelPlayerRemoved(Group, Ann);
    EXPECT_FALSE(Chats.HasAccountInChannel(Group, Ann));

    // Asks whether a message would be accepted, without delivering it. The type given must match
    // that of the channel.
    const auto canRead = [this](int32_t id) {
        return Chats.ChannelMessageAccepted(MakeMessage(id, Group), ChannelType::BattleGroup);
    };
    EXPECT_TRUE(canRead(11));
    // After leaving, the player can still read 10, which arrived before, but not the later 11.
    // Joining again lifts this limit.
    Chats.OnReceiveChannelPlayerRemoved(Group, Me);
    EXPECT_TRUE(canRead(10));
    EXPECT_FALSE(canRead(11));
    Chats.OnReceiveChannelPlayerAdded(group, Me);
    EXPECT_TRUE(canRead(11));
    EXPECT_FALSE(Chats.ChannelMessageAccepted(MakeMessage(11, Group), ChannelType::Clan));
    Chats.OnReceiveChannelPlayerRemoved(Group, Me);
    // Joining another group ends access to the old one completely: even 10 is refused now, and the
    // replay is empty.
    Chats.OnReceiveAddPlayerToChannel({Group + 1, false, ChannelType::BattleGroup}, Me);
    EXPECT_FALSE(canRead(10)) << "the player is in another channel now";
    ReceivedMessages.clear();
    Chats.StartPrivateMessagesCollection(RecordMessages());
    EXPECT_THAT(ReceivedMessages, ElementsAre());
}

// Leaving a clan keeps its messages, since 90 is still there after the player left clan 9. Joining
// the next clan is what removes them, so 80 is gone.
TEST_F(CommunicationControllerTest, ANewClanStartsWithoutTheMessagesOfThePreviousOne) {
    for (const int32_t clan : {8, 9}) {
        Chats.OnReceiveAddPlayerToChannel({clan, false, ChannelType::Clan}, Me);
        Chats.OnReceiveChannelMessage(MakeMessage(clan * 10, clan));
        Chats.OnReceiveChannelPlayerRemoved(clan, Me);
    }
    ReceivedMessages.clear();
    Chats.StartPrivateMessagesCollection(RecordMessages());
    EXPECT_THAT(ReceivedMessages, ElementsAre(90));
}

// Channel 1 existed before the group's, but is listed after it once renamed. Its messages stay,
// and the type is taken over together with the name. Renaming a channel that doesn't exist throws.
TEST_F(CommunicationControllerTest, ARenamedChannelMovesToTheEnd) {
    Chats.OnReceiveChannelCreated({Group}, {Me});
    Chats.OnReceiveChannelMessage(MakeMessage(1, 1));
    Chats.OnReceiveChannelRenamed({1, true, ChannelType::Clan});
    EXPECT_TRUE(std::ranges::equal(GetChannelIDs(), BXList<int32_t>{Group, 1}));
    EXPECT_EQ(Chats.GetChannel(1).ChannelType, ChannelType::Clan);
    EXPECT_EQ(Chats.GetChannelMessages(1).Count(), 1);
    EXPECT_THROW(Chats.OnReceiveChannelRenamed({99}), base::KeyNotFoundException);
}

TEST_F(CommunicationControllerTest, CollectsMails) {
    std::string mails;
    ReceivedMailDesc received{.Mail = {.ID = 1, .Subject = "to me"}};
    // Has the same ID as the received mail, which must cause no conflict: the two kinds are kept
    // apart.
    SendedMailDesc sent{.Mail = {.ID = 1, .Subject = "from me"}};
    Chats.OnReceiveIncomingMail(received);
    // The received mail came before this call and is replayed; the sent one comes later and is
    // passed on as it arrives.
    Chats.StartMailsCollection([&](const ReceivedMailDesc& mail) { mails += mail.Mail.Subject + ", "; },
                               [&](const SendedMailDesc& mail) { mails += mail.Mail.Subject + ", "; });
    Chats.OnReceiveOutgoingMail(sent);
    Chats.OnReceiveIncomingMail(received); // a mail may arrive twice
    EXPECT_EQ(mails, "to me, from me, ");
    // Adds the mails 2 to 199, enough to push out mail 1.
    for (received.Mail.ID = 2; received.Mail.ID < 200; ++received.Mail.ID) Chats.OnReceiveIncomingMail(received);
    EXPECT_THROW(Chats.GetReceivedMail(1), base::KeyNotFoundException) << "only the last ones are kept";
    EXPECT_EQ(Chats.GetReceivedMail(199).Mail.Subject, "to me");

    Chats.DeInit();
    EXPECT_FALSE(Chats.Inited());
    EXPECT_THROW(Chats.GetReceivedMail(1), base::KeyNotFoundException);
    // DeInit ends the session, but region 3 from the fixture must still be recognized.
    EXPECT_TRUE(Chats.InRegion(3)) << "the region is still known";
}

}
