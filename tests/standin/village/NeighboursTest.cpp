/*
 * Lets two connected players, Ann and Bob, deal with each other as friends, in groups, clans,
 * chats and mails, and checks what each of them gets to know of it. Wishes go through a Line as a
 * game would send them, while Servers is called directly to prepare a scene or to look at the
 * outcome. What arrives is collected by handlers set with On, so a test has to call Sync, Await or
 * RunUntil before it looks at what they collected. To show that something did not arrive, it needs
 * a Sync of the receiver first.
 */
#include "base/Limits.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ClanCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/MailCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "standin/village/HostClient.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

#include <gmock/gmock.h>

namespace StandIn::test {
namespace {

using namespace ZR_MultiplayerCore;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// World is a base, so it is ready before the members that call Join and open lines, and it
// outlives those lines.
struct NeighboursTest : testing::Test, World {
    const Accounts::Login m_ann = Join("Ann"), m_bob = Join("Bob");
    Line m_anns{*this, m_ann}, m_bobs{*this, m_bob};
    // Bob's handler holds its own reference to this list. The list is declared after his line and
    // so released first, and a late message must still find it.
    const std::shared_ptr<std::vector<std::string>> m_bobReads = std::make_shared<std::vector<std::string>>();

    NeighboursTest() {
        m_anns.On<CmdReceiveContainerDesc>([](auto&) {});
        // A chat message without text is kept as an empty string; the news of a clan shows up that
        // way. Other containers, such as mails, are passed over.
        m_bobs.On<CmdReceiveContainerDesc>([read = m_bobReads](auto& message) {
            if (const auto* chat =
                    dynamic_cast<const ZR::MetagameService::ChatMessageContainer*>(message.Container.Get()))
                read->push_back(chat->Message.Text.value_or(""));
        });
    }
    /// True if Bob has received Ann's text.
    bool BobReads(const std::string& text, int32_t channel) {
        // The text has to be new to Bob: one that he has read before would make this true at once.
        m_anns.Send<CmdSendChannelChatMessageDesc>([&](auto& wish) {
            wish.ChannelID = channel;
            wish.Text = text;
        });
        // A closed line ends the wait too, so that the caller gets false and can print the reason.
        RunUntil([&] { return testing::Value(*m_bobReads, Contains(text)) || !m_bobs.IsOpen() || !m_anns.IsOpen(); });
        return testing::Value(*m_bobReads, Contains(text));
    }
    /// Returns the next message of this type that the connection receives.
    template <class M> base::Ref<M> Hear(Line& line, const std::function<void()>& deed) {
        base::Ref<M> heard;
        // The handler is set before the deed, because the message may arrive while the deed still
        // waits for its own answer.
        line.On<M>([&](M& message) { heard = base::Ref(&message); });
        deed();
        RunUntil([&] { return heard || !line.IsOpen(); });
        // If the line closes first, the test is marked as failed and the result is null.
        EXPECT_TRUE(heard) << *line.Goodbye;
        return heard;
    }
    /// Connects a player whose game is still loading, and who hasn't got the village yet.
    static void SayHello(Line& line, const Accounts::Login& player) {
        line.Await<CmdConnectHostAnswerDesc, CmdCanConnectHostDesc>([&](auto& hello) {
            hello.ProtocolVersion = CmdDesc::Version;
            hello.AccountID = player.Info.ID;
            hello.Token = player.Info.Token;
        });
    }
    /// Forms a group of both players, and returns its ID.
    int32_t GoTogether(Line& leaders, const Accounts::Login& leader, const Accounts::Login& other) {
        // Both lines get messages about the group that these tests don't look at.
        for (Line* line : {&m_anns, &m_bobs}) line->IgnoreTheRest();
        const int32_t group = leaders.Await<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
                                  ->BattleGroup.BattleGroupID;
        Servers->Realm->Groups->Invite(leader.Info.ID, other.Info.ID);
        Servers->Realm->Groups->Join(other.Info.ID, group);
        return group;
    }
    static void GetReady(Line& line, int32_t group) {
        line.Send<CmdPlayerReadyForBattleInBattleGroupDesc>([=](auto& wish) {
            wish.BattleGroupID = group;
            wish.IsReady = BattleGroupPlayerReadyState::Ready;
        });
        // Send doesn't wait for anything, and the callers look at the group or at the chat right
        // after this.
        line.Sync();
    }
    // Each half waits for two messages: the answer to the one who asks, and the notice to the
    // other. Bob accepts only after he has heard of the invitation.
    void BecomeFriends() {
        Hear<CmdInviteFriendSpecificAccountDesc>(m_bobs, [&] {
            m_anns.Await<CmdFriendOperationAnswerDesc, CmdInviteFriendDesc>(
                [&](auto& wish) { wish.AccountID = m_bob.Info.ID; });
        });
        Hear<CmdAddFriendSpecificAccountDesc>(m_anns, [&] {
            m_bobs.Await<CmdFriendOperationAnswerDesc, CmdAddFriendDesc>(
                [&](auto& wish) { wish.AccountID = m_ann.Info.ID; });
        });
    }
    /// Founds a clan with both players.
    int32_t FoundClan() {
        Servers->Realm->Villages->In(m_ann.Info.ID, [](HostVillage& village) {
            village.VillageController->ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Clan);
        });
        // These are set before the clan exists, since founding, inviting and joining send news to
        // both lines.
        m_anns.On<CmdUpdateClanDesc>([](auto&) {});
        m_bobs.On<CmdInviteToClanDesc>([](auto&) {});
        m_bobs.On<CmdUpdateClanDesc>([](auto&) {});
        const auto clan = Servers->Clans->Create(m_ann.Info.ID, {.Name = "Riders", .CountryCode = "gb"});
        Servers->Clans->Invite(m_ann.Info.ID, m_bob.Info.ID);
        // This is Bob's only invitation, so the first one is the right one. The chat of the clan
        // has the number Chats::FirstOfClans plus the ID returned here.
        Servers->Clans->Join(m_bob.Info.ID,
                             {.ClanId = clan.Info.Id, .InviteId = Servers->Clans->InvitationsTo(m_bob.Info.ID)[0].Id});
        return clan.Info.Id;
    }
    BXList<int32_t> FriendsOf(const Accounts::Login& player) const {
        return Servers->Friends->Of(player.Info.ID).Friends.FriendIds;
    }
};

TEST_F(NeighboursTest, BecomeFriendsTalkAndFightTogether) {
    BecomeFriends();
    EXPECT_THAT(FriendsOf(m_ann), ElementsAre(m_bob.Info.ID));
    const auto founded = m_anns.Await<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {});
    ASSERT_TRUE(founded) << *m_anns.Goodbye;
    // Ann's own answer is checked inside the deed, and Bob's notice is what Hear returns. He needs
    // its group ID to accept.
    const auto invitation = Hear<CmdInviteInBattleGroupSpecificAccountDesc>(m_bobs, [&] {
        const auto answer = m_anns.Ask<CmdInviteInBattleGroupDesc>([&](auto& wish) { wish.AccountID = m_bob.Info.ID; });
        EXPECT_EQ(answer->AnswerType, BattleGroupInviteAnswerType::Success);
    });
    const auto joined = Hear<CmdAcceptInviteInBattleGroupSpecificAccountDesc>(m_anns, [&] {
        const auto answer = m_bobs.Ask<CmdAcceptInviteInBattleGroupDesc>([&](auto& wish) {
            wish.IniciatorInviteAccountID = m_ann.Info.ID;
            wish.BattleGroupID = invitation->BattleGroupID;
        });
        // This leaves only the lambda, not the test; it keeps the next line from using a group
        // that a refusal may not contain.
        ASSERT_EQ(answer->AnswerType, AcceptInviteAnswerType::Success);
        EXPECT_EQ(answer->BattleGroup->Players.Count(), 2);
    });
    EXPECT_EQ(joined->InvitePlayerDesc.AccountID, m_bob.Info.ID);
    EXPECT_TRUE(BobReads("To the ships!", founded->BattleGroup.ChannelID));
}

TEST_F(NeighboursTest, ReadInTheChatOfTheirGroupWhyTheyAreAloneAgain) {
    BXList<std::string> read;
    // Takes the place of the empty handler from the fixture, and keeps the sender's name with the
    // text, because the name is part of the sentence.
    m_anns.On<CmdReceiveContainerDesc>([&](auto& message) {
        if (const auto* chat = dynamic_cast<const ZR::MetagameService::ChatMessageContainer*>(message.Container.Get()))
            read.Add(chat->Message.Sender.PlayerName + " " + chat->Message.Text.value_or(""));
    });
    m_anns.IgnoreTheRest();
    m_bobs.IgnoreTheRest();
    // Bob declines in the first round; in the second he joins and then leaves. Either way Ann is
    // left alone, is told that she has left, and the group is gone.
    for (const bool comes : {false, true}) {
        const int32_t group = m_anns.Await<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
                                  ->BattleGroup.BattleGroupID;
        m_anns.Ask<CmdInviteInBattleGroupDesc>([&](auto& wish) { wish.AccountID = m_bob.Info.ID; });
        if (comes) m_bobs.Ask<CmdAcceptInviteInBattleGroupDesc>([&](auto& wish) { wish.BattleGroupID = group; });
        Hear<CmdLeaveBattleGroupAnswerDesc>(m_anns, [&] {
            comes ? m_bobs.Send<CmdLeaveBattleGroupDesc>()
                  : void(Servers->Realm->Companions->Decline(m_bob.Info.ID, group));
        });
        EXPECT_FALSE(Servers->Realm->Groups->Find(group));
    }
    EXPECT_THAT(read, ElementsAre("Bob isn't coming with you now.", "Bob has left the group."));
    // Looks for the end of the second sentence, "Bob has left the group.", in the store itself:
    // the chat has to go with its group.
    EXPECT_FALSE(std::ranges::any_of(Servers->Store->Find("messages"), [](const auto& message) {
        return message.Text.find("the group.") != std::string::npos;
    })) << "nobody can read it any more";
}

TEST_F(NeighboursTest, GoTogetherOnlyWhereAllHaveAgreedTo) {
    const int32_t group = GoTogether(m_anns, m_ann, m_bob);
    const auto choose = [&](ArenaType arena) {
        m_anns.Send<CmdChangeSettingsBattleGroupDesc>([&](auto& wish) { wish.ArenaTypes = {arena}; });
        m_anns.Sync();
    };
    // Tells whether the whole group is ready after this player has agreed, not whether the player
    // is.
    const auto isReady = [&](Line& line) {
        GetReady(line, group);
        return Servers->Realm->Groups->Find(group)->Desc.ReadyForBattle;
    };
    // Bob agrees to Trollheim, but Ann hasn't. The change to Nemeton takes back his consent, so
    // hers alone isn't enough. Choosing Nemeton again changes nothing, hers stays, and his
    // completes the group.
    choose(ArenaType::Trollheim);
    EXPECT_FALSE(isReady(m_bobs));
    choose(ArenaType::Nemeton);
    EXPECT_FALSE(isReady(m_anns));
    choose(ArenaType::Nemeton); // it had this value before
    EXPECT_TRUE(isReady(m_bobs));
    Servers->Realm->Groups->Invite(m_bob.Info.ID, 77);
    // A second set of groups, read from the same store, stands for the servers after a restart.
    // The group itself must survive, but neither its readiness nor the open invitation to 77 may.
    const StandIn::BattleGroups afterCrash(Servers->Store, Servers->Players);
    EXPECT_FALSE(afterCrash.Find(group)->Desc.ReadyForBattle) << "nobody could ever leave it";
    EXPECT_THAT(afterCrash.Find(group)->InvitedBy(m_bob.Info.ID), IsEmpty()) << "he could never be invited again";
}

TEST_F(NeighboursTest, ReadWhoCantComeWhereTheirLeaderWantsTo) {
    const int32_t group = GoTogether(m_bobs, m_bob, m_ann);
    for (const ArenaType arena : {ArenaType::Breendalen, ArenaType::Nemeton}) {
        // In the second round this shows that Breendalen brought no complaint, so the one below is
        // about Nemeton.
        EXPECT_THAT(*m_bobReads, IsEmpty());
        m_bobs.Send<CmdChangeSettingsBattleGroupDesc>([=](auto& wish) { wish.ArenaTypes = {arena}; });
        GetReady(m_bobs, group);
    }
    EXPECT_THAT(*m_bobReads, ElementsAre("can't fight in this arena yet."));
    // Asking again tells Bob again, so he has read it twice, but the chat keeps a single record of
    // it.
    GetReady(m_bobs, group);
    EXPECT_EQ(m_bobReads->size(), 2u);
    const auto written = Servers->Realm->Chats->Last(Chats::FirstOfGroups + group);
    ASSERT_EQ(written.Count(), 1) << "it doesn't fill the chat";
    EXPECT_NE(written[0].Sender.Type, ChatRecords::ChatMessageSenderDto::Kind::Player) << "he may ignore her";
}

/// The player's first device may not have noticed the disconnection yet.
TEST_F(NeighboursTest, TellNothingToWhoComesFromAnotherDeviceBeforeHeHasHisVillage) {
    m_bobs.IgnoreTheRest();
    m_anns.Await<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {});
    m_anns.Ask<CmdInviteInBattleGroupDesc>([&](auto& wish) { wish.AccountID = m_bob.Info.ID; });
    // This line is only opened; it says hello below and never asks for the village.
    Line other(*this, Servers->Url(), m_bob, VillageServer::Path);
    int32_t heard = 0;
    other.On<CmdInviteFriendSpecificAccountDesc>([&](auto&) { ++heard; });
    // Bob was invited on his first device. The hello from the second one declines for him, and Ann
    // is told so.
    const auto declined = Hear<CmdRejectBattleGroupInviteDesc>(m_anns, [&] { SayHello(other, m_bob); });
    EXPECT_EQ(declined->AccountId, m_bob.Info.ID) << "that device knows of no invitation";
    m_anns.Await<CmdFriendOperationAnswerDesc, CmdInviteFriendDesc>(
        [&](auto& wish) { wish.AccountID = m_bob.Info.ID; });
    // Ann's invitation to be friends has been answered by now, so this gives it time to arrive, if
    // it were sent to this device at all.
    other.Sync();
    EXPECT_EQ(heard, 0);
}

TEST_F(NeighboursTest, GoOnWithoutALeaderWhoClosesHisGameWhileItLoads) {
    const int32_t group = GoTogether(m_anns, m_ann, m_bob);
    // Optional, so that the connection can be closed in the middle of the test.
    std::optional<Line> loading(std::in_place, *this, Servers->Url(), m_ann, VillageServer::Path);
    SayHello(*loading, m_ann);
    loading.reset();
    // The wait is the check: the group has to pass to Bob.
    RunUntil([&] { return Servers->Realm->Groups->Find(group)->Desc.AdminPlayerID == m_bob.Info.ID; });
}

/// Checking a password is slow on purpose.
TEST_F(NeighboursTest, NeedntWaitForWhoChangesHisPassword) {
    // Only Ann's account gets this many iterations, so that checking her password takes longer
    // than the Sync below.
    Servers->Accounts->Change(m_ann.Info.ID, [](Account& account) { account.Password.HashIterations = 200'000; });
    std::optional<TextMessage> answer;
    m_anns.On<CmdChangePasswordAnswerDesc>([&](auto& message) { answer = message.Answer; });
    // No old password is filled in, hence the answer expected at the end.
    m_anns.Send<CmdChangePasswordDesc>();
    m_anns.Sync();
    EXPECT_FALSE(answer) << "everybody is served meanwhile";
    RunUntil([&] { return answer.has_value(); });
    EXPECT_EQ(answer, TextMessage::WrongOldPassword);
}

TEST_F(NeighboursTest, AreRidOfWhoKnewTheirPassword) {
    // The new password is given twice, as the new one and as its repetition. The device is the one
    // that may stay connected.
    const auto change = [this](const char* from, const char* to, int64_t device) {
        return Servers->Accounts->ChangePassword(m_ann.Info.ID, from, to, to, {}, device);
    };
    const int64_t device = Servers->Village->DeviceOf(m_ann.Info.ID);
    EXPECT_EQ(device, Servers->Accounts->DeviceOf(m_ann.Info.ID, m_ann.Info.Token));
    // Ann changes it from her own device, so her line stays open. With device 0 below, no
    // connection counts as hers, and she has to log in again.
    EXPECT_EQ(change("longship", "drakkar", device), TextMessage::None);
    m_anns.Sync();
    EXPECT_TRUE(m_anns.IsOpen());
    EXPECT_EQ(change("drakkar", "longhall", 0), TextMessage::None); // while another client is in her village
    RunUntil([&] { return !m_anns.IsOpen(); });
    EXPECT_EQ(*m_anns.Goodbye, "NeedRelogin");
}

/// The intruder's client may send messages before it receives the disconnection, or ignore it.
TEST_F(NeighboursTest, AreRidOfHimAtOnce) {
    m_anns.Send<CmdChangeNameDesc>([](auto& wish) { wish.NewName = "Thief"; });
    Servers->Accounts->ChangePassword(m_ann.Info.ID, "longship", "drakkar", "drakkar");
    m_anns.Send<CmdDeleteAccountDesc>();
    m_anns.Send<CmdSendMailDesc>([&](auto& wish) { wish.Recipients = {m_bob.Info.ID}; });
    RunUntil([&] { return !m_anns.IsOpen(); });
    // The new name was sent before the password changed and must still have no effect. That the
    // account is found at all shows that the deletion had none either.
    EXPECT_EQ(Servers->Accounts->Find(m_ann.Info.ID)->Player.Name, "Ann");
}

TEST_F(NeighboursTest, ReadAMailOnce) {
    int32_t read = 0;
    // Takes the place of the fixture's handler and adds 1 for each incoming mail.
    m_bobs.On<CmdReceiveContainerDesc>([&](auto& message) {
        read += dynamic_cast<const ZR::MetagameService::IncomingMailContainer*>(message.Container.Get()) != nullptr;
    });
    m_anns.Send<CmdSendMailDesc>([&](auto& wish) { wish.Recipients = {m_bob.Info.ID, m_bob.Info.ID}; });
    m_anns.Sync();
    m_bobs.Sync();
    EXPECT_EQ(read, 1) << "whom a mail names twice";
    // A hundred mails in a row cost the sender the connection.
    const auto flood = [&](Line& line) {
        for (int i = 0; i < 100; ++i)
            line.Send<CmdSendMailDesc>([&](auto& wish) { wish.Recipients = {m_bob.Info.ID}; });
        line.Sync();
        EXPECT_FALSE(line.IsOpen());
    };
    flood(m_anns);
    // Connecting again must not renew what Ann may send: of the 601 mails in this test, Bob gets
    // fewer than 40.
    for (int i = 0; i < 5; ++i) {
        Line next(*this, m_ann);
        flood(next);
    }
    m_bobs.Sync();
    EXPECT_LT(read, 40) << "who is here, and would keep them";
}

TEST_F(NeighboursTest, GetTheirMailAlthoughTheLineBreaks) {
    const auto eve = Join("Eve");
    int32_t read = 0;
    const auto come = [&] {
        // The handler is set while the line is being made, since waiting mails may come as soon as
        // Eve is connected.
        return std::make_unique<Line>(*this, eve, [&](Line& line) {
            line.On<CmdReceiveContainerDesc>([&](auto& message) {
                read +=
                    dynamic_cast<const ZR::MetagameService::IncomingMailContainer*>(message.Container.Get()) != nullptr;
            });
        });
    };
    const auto write = [&] {
        m_anns.Send<CmdSendMailDesc>([&](auto& wish) { wish.Recipients = {eve.Info.ID}; });
        m_anns.Sync();
    };
    write();
    // A temporary line that closes at once. The mail must not count as received because of it.
    Line(*this, eve); // and disconnects before receiving anything
    auto line = come();
    line->Sync();
    EXPECT_EQ(std::exchange(read, 0), 1);
    write(); // her connection is broken, but the servers don't know it yet
    // The new line is made before the old one is destroyed, so for a moment Eve is connected
    // twice.
    line = come();
    line->Sync();
    // It may come more than once here: a mail is rather repeated than lost.
    EXPECT_GE(std::exchange(read, 0), 1);
    // A request right after the delivery doesn't prove that the mails have arrived, so they come
    // again on the next line. A request 11 seconds later does, and then nothing is repeated.
    for (const bool wasOnItsWay : {true, false}) {
        if (!wasOnItsWay) Pass(11s);
        line->Await<CmdGetBlackListAnswerDesc, CmdGetBlackListDesc>([](auto&) {});
        line = come();
        line->Sync();
        EXPECT_EQ(std::exchange(read, 0) > 0, wasOnItsWay) << "later, she has had them all";
    }
}

TEST_F(NeighboursTest, DontFillTheBoxOfWhoIsAway) {
    // Eve has an account but no line, so her mails pile up in her village.
    const auto eve = Join("Eve");
    int32_t taken = 0;
    // Ann gets a copy of what she has sent, naming those whom it reached. Of her 25 mails, only 20
    // may name Eve.
    m_anns.On<CmdReceiveContainerDesc>([&](auto& message) {
        if (const auto* sent = dynamic_cast<const ZR::MetagameService::OutgoingMailContainer*>(message.Container.Get()))
            taken += sent->Data.Recipients.Count();
    });
    const auto write = [&](Line& line) {
        for (int i = 0; i < 25; ++i)
            line.Send<CmdSendMailDesc>([&](auto& wish) {
                wish.Subject = "Ships";
                wish.Recipients = {eve.Info.ID};
            });
        line.Sync();
    };
    write(m_anns);
    write(m_bobs);
    EXPECT_EQ(taken, 20);
    const auto countOf = [&](const std::string& sender) {
        return Servers->Realm->Villages->In(eve.Info.ID, [&](HostVillage& village) {
            return std::ranges::count_if(village.Notes.Mails,
                                         [&](const auto& mail) { return mail.Sender.AccountName == sender; });
        });
    };
    EXPECT_EQ(countOf("Ann"), 20);
    EXPECT_EQ(countOf("Bob"), 20);
    // Each of the four sends 25 more. Gil is the last to write, so his mails show whether a full
    // box still takes those of a new sender.
    for (const std::string name : {"Cid", "Dan", "Fay", "Gil"}) {
        Line other(*this, Join(name));
        write(other);
    }
    EXPECT_GT(countOf("Gil"), 10) << "who has friends reads of them, although others have filled the box";
}

TEST_F(NeighboursTest, HaveTheirSayAlthoughOneNeverStops) {
    const int32_t channel = Chats::FirstOfClans + FoundClan();
    int32_t lost = 0;
    // A message that isn't passed on comes back to Ann as this action, so the lost ones can be
    // counted.
    m_anns.On<CmdProcessVillageActionDesc>([&](auto& message) {
        for (const VillageActionDesc& action : message.Actions)
            lost += dynamic_cast<const VillageActionBanChatData*>(action.Data.Get()) != nullptr;
    });
    for (int i = 0; i < 100; ++i)
        m_anns.Send<CmdSendChannelChatMessageDesc>([=](auto& wish) {
            wish.ChannelID = channel;
            wish.Text = "Hear me!";
        });
    m_anns.Sync();
    // Unlike too many mails, too many chat messages don't end the connection.
    EXPECT_TRUE(m_anns.IsOpen());
    // Ann's Sync brings in the lost ones and Bob's the others. Both are needed before the sum
    // below can be 100.
    m_bobs.Sync();
    EXPECT_LT(std::ranges::count(*m_bobReads, "Hear me!"), 50) << "and one more now and then";
    EXPECT_THAT(*m_bobReads, Contains("Hear me!"));
    EXPECT_EQ(lost + std::ranges::count(*m_bobReads, "Hear me!"), 100) << "she knows which ones are lost";

    lost = 0;
    // One message a second for a minute has to pass without any loss.
    for (int i = 0; i < 60; ++i) {
        Pass(std::chrono::seconds(1));
        m_anns.Send<CmdSendChannelChatMessageDesc>([=](auto& wish) {
            wish.ChannelID = channel;
            wish.Text = "I have a lot to say.";
        });
        m_anns.Sync();
    }
    EXPECT_EQ(lost, 0) << "no hand writes too fast";
}

TEST_F(NeighboursTest, TalkInTheirClan) {
    const int32_t channel = Chats::FirstOfClans + FoundClan();
    EXPECT_TRUE(BobReads("To the ships!", channel)) << *m_bobs.Goodbye;
    const auto loaded = m_bobs.Ask<CmdLoadChannelChatDesc>([=](auto& wish) { wish.ChannelID = channel; });
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->Messages.Last().Text, "To the ships!");

    const int32_t clan = channel - Chats::FirstOfClans, stranger = Join("Eve").Info.ID;
    // Once the clan is open, Eve can join without an invitation.
    Servers->Clans->Modify(m_ann.Info.ID, {.InvitePolicy = ClanRecords::ClanInvitePolicyDto::Open});
    // Thirty rounds of joining and leaving make a lot of news, which must not push what Ann said
    // out of the chat. The name differs from the round before: "Evea", "Eveb" and so on, with
    // "Evea" again after "Evez".
    for (int i = 0; i < 30; ++i) {
        Servers->Accounts->ChangeName(stranger, "Eve" + std::string(1, char('a' + i % 26)));
        Servers->Clans->Join(stranger, {.ClanId = clan});
        Servers->Clans->Leave(stranger);
    }
    const auto last = Servers->Realm->Chats->Last(channel);
    EXPECT_TRUE(last.Exists([](const auto& message) { return message.Text == "To the ships!"; }));
    EXPECT_TRUE(dynamic_cast<const ChatRecords::ClanMemberLeft*>(last.Last().MediaContent.Get()));
}

TEST_F(NeighboursTest, AreQuietAsLongAsAModeratorWants) {
    const int32_t channel = Chats::FirstOfClans + FoundClan();
    Servers->Realm->Villages->In(m_bob.Info.ID, [](auto& village) { village.PlayerDesc.IsModerator = true; });
    // An end that lies in the past lifts the ban, if the speaker may do so.
    const auto banAnn = [&](Line& speaker, double days) {
        speaker.Send<CmdBanPlayerDesc>([&](auto& wish) {
            wish.AccountID = m_ann.Info.ID;
            wish.BanEndDate = GameTime().AddDays(days);
        });
        speaker.Sync();
    };
    banAnn(m_bobs, 1);
    banAnn(m_anns, -1); // she can only make it longer
    m_anns.Send<CmdSendChannelChatMessageDesc>([&](auto& wish) {
        wish.ChannelID = channel;
        wish.Text = "Fools!";
    });
    m_anns.Sync();
    // Bob is a moderator, so the same wish that failed for Ann works for him.
    banAnn(m_bobs, -1);
    EXPECT_TRUE(BobReads("Sorry.", channel));
    // Looked at after "Sorry." has arrived; "Fools!" was sent earlier and would be here by now.
    EXPECT_THAT(*m_bobReads, Not(Contains("Fools!")));
}

TEST_F(NeighboursTest, SeeBattlesThatAModeratorShares) {
    const auto battle = base::Make<VillageActionBattleEndData>();
    battle->BattleID = battle->ReplayInfoDesc.BattleId = 7;
    // The battle is booked for Ann, while Bob is the one who shares it.
    Servers->Realm->Villages->Book({m_ann.Info.ID, battle});
    const auto share = [&](int32_t id) {
        const auto answer = m_bobs.Ask<CmdShareReplayRegionChatRequestDesc>([=](auto& wish) {
            wish.BattleID = id;
            wish.Message = "Look!";
        });
        // A battle counts as shared if the answer makes Bob wait before the next one.
        return answer && answer->ReplayRegionChatTimeout > GameTime();
    };
    Servers->Realm->Villages->In(m_bob.Info.ID, [](HostVillage& village) {
        village.PlayerDesc.IsModerator = true;
        village.VillageController->AddBattlePoints(100'000); // beginners don't write there
    });
    m_bobs.IgnoreTheRest();
    // The failed attempt comes first, so that the second also shows that it started no waiting
    // time.
    EXPECT_FALSE(share(8)) << "there is no such battle, and nothing to wait for";
    EXPECT_TRUE(share(7));
    EXPECT_EQ(Servers->Realm->Chats->Last(Chats::Region).Last().Text, "Look!");
}

/// New members receive the earlier messages once: a new rank doesn't open a new channel.
TEST_F(NeighboursTest, ReadWhatTheirClanHasWritten) {
    const int32_t channel = Chats::FirstOfClans + FoundClan();
    // A text of the greatest length allowed has to come through whole, both now and when it is
    // sent again to a returning member.
    EXPECT_TRUE(BobReads(std::string(base::Limits::ChatText, 'x'), channel));
    Servers->Clans->Leave(m_bob.Info.ID);
    EXPECT_FALSE(Servers->Realm->Channels->CanRead(m_bob.Info.ID, channel));
    // What is found from here on was sent because Bob came back.
    m_bobReads->clear();
    Servers->Clans->Invite(m_ann.Info.ID, m_bob.Info.ID);
    Servers->Clans->Join(m_bob.Info.ID, {.ClanId = channel - Chats::FirstOfClans,
                                         .InviteId = Servers->Clans->InvitationsTo(m_bob.Info.ID)[0].Id});
    m_bobs.Sync();
    EXPECT_THAT(*m_bobReads, Contains(std::string(base::Limits::ChatText, 'x')));
    m_bobReads->clear();
    Servers->Clans->ChangeRank(m_ann.Info.ID, m_bob.Info.ID, ClanRankType::Elder);
    m_bobs.Sync();
    // The change of rank brings one message without text. If it opened the channel anew, the long
    // text would be here too.
    EXPECT_THAT(*m_bobReads, ElementsAre("")) << "the news alone";
}

TEST_F(NeighboursTest, GetGoldForTheirClanWhenASeasonEnds) {
    const int32_t clan = FoundClan();
    // The first tick must not pay for a season that the clan has only just entered.
    Servers->Realm->Tick();
    EXPECT_EQ(Servers->Clans->Get(clan).Bank.Balance, 0);
    for (int i = 0; i < 2; ++i) {
        // Each step of 31 days goes past one season's end, and three ticks after it must pay only
        // once: 100 after the first step, 200 after the second.
        Pass(std::chrono::days(31));
        for (int j = 0; j < 3; ++j) Servers->Realm->Tick();
        EXPECT_EQ(Servers->Clans->Get(clan).Bank.Balance, 100 * (i + 1));
    }
    EXPECT_EQ(Servers->Clans->Get(clan).Bank.Transfers.Last().Type, ClanRecords::ClanBankTransferType::SeasonEndAward);
}

TEST_F(NeighboursTest, ForgetWhoDeletesHisAccount) {
    BecomeFriends();
    const int32_t channel = Chats::FirstOfClans + FoundClan();
    m_bobs.Send<CmdSendChannelChatMessageDesc>([=](auto& wish) {
        wish.ChannelID = channel;
        wish.Text = "Farewell!";
    });
    // Bob's own message has to come back to him before he deletes his account, or there might be
    // nothing in the chat to remove.
    RunUntil([&] { return testing::Value(*m_bobReads, Contains("Farewell!")) || !m_bobs.IsOpen(); });
    // Ann hears that she has lost a friend, although Bob only asked for the deletion of his
    // account.
    Hear<CmdRemoveFriendSpecificAccountDesc>(
        m_anns, [&] { m_bobs.Await<CmdDeleteAccountAnswerDesc, CmdDeleteAccountDesc>([](auto&) {}); });
    EXPECT_THAT(FriendsOf(m_ann), IsEmpty());
    EXPECT_EQ(Servers->Clans->GetOwn(m_ann.Info.ID).Members.Count(), 1);
    EXPECT_FALSE(Servers->Accounts->FindByToken(m_bob.Info.Token));
    // Other messages may stay, but none of them may still carry Bob's ID.
    for (const auto& message : Servers->Realm->Chats->Last(channel))
        EXPECT_NE(message.Sender.AccountId, m_bob.Info.ID) << message.Text.value_or("");
}

}
}
