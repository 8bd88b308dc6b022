/*
 * Surrounds the filled village with other players. Clan data goes through a TestClanService: each
 * other player acts through a ClanController of their own, and afterwards the service is told that
 * the player is the caller again. Chat messages go to the session's CommunicationController, while
 * friends and past battles are written straight into Session. The constructor prepares the
 * invitations, and tests call the public methods for whatever else they need.
 */
#pragma once

#include "app/profile/Profile.h"
#include "client/clans/ClanController.h"
#include "client/clans/TestClanService.h"
#include "client/village/CommunicationControllerClient.h"
#include "game/battle/replay/Replay.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/PlayerLooks.h"
#include "screens/FilledVillageTest.h"

/// A village with other players: friends, clans, chat messages and past battles.
struct SocialVillageTest : FilledVillageTest {
    SocialVillageTest() {
        AddClanInvitations();
        // The invitations have been sent by now, so the service has them when the player's clan
        // data is loaded.
        Await(PlayerSession().LoadClanAsync({}));
    }

    /// Makes the player the leader of a large clan with gold.
    void LeadClan() {
        // A repeated call changes nothing, since the player is in a clan by then.
        if (PlayerClans().InClan()) return;
        CreateClan(PlayerClans(), "Wolves of the Winter");
        const int32_t clan = PlayerClans().ClanID();
        // Numbers 10 to 58 make 49 members, or 50 with the player. They call JoinClan without an
        // invitation, in keeping with the Open policy that CreateClan sets.
        for (int32_t i = 10; i < 59; ++i)
            RunAsOtherPlayer(i, [=](auto& other) { return other.JoinClan({.ClanId = clan}, {}); });
        Clans.EndSeason(); // the clan gets gold
    }

    // ---- Messages and invitations

    /// Adds a message of each type to the region's chat.
    void AddChatMessages() {
        using enum PlayerChatMessageFlags;
        const std::string text =
            "Who's in? We burn ships, rob houses and drink what we find there. Bring your own axe, "
            "for ours are in the roof of somebody who didn't like us. The last one rows alone.";
        const auto request = base::Make<ClanJoinRequest>();
        request->JoinRequestId = 1;
        request->Message = text;
        const auto battle = base::Make<BattleResultMedia>();
        battle->Result = MakeBattleResult(1);
        const auto caution = base::Make<Caution>();
        caution->PlayerName = caution->ModeratorName = LongName;
        const auto rank = base::Make<ClanMemberRankWasChanged>();
        rank->ActorName = rank->TargetName = LongName;
        rank->NewRank = ClanRankType::CoLeader;
        // The first sender is an ordinary player without flags. With the four media messages
        // below, one call adds eight messages.
        for (const PlayerChatMessageFlags flags : {PlayerChatMessageFlags{}, Moderator, Banned, PremiumBattlePass})
            AddMessage(text, flags);
        // The type of the list is spelled out because the four Refs differ in type, so the
        // compiler couldn't deduce it.
        for (const base::Ref<ChatMediaContentDto>& content :
             std::initializer_list<base::Ref<ChatMediaContentDto>>{caution, rank, battle, request})
            AddMessage("Look!", {}, content);
    }
    /// Adds twelve friends and two friend requests. The screens get the names of these players from AnswerRequest.
    void AddFriends() const {
        for (int32_t i = 1; i <= 12; ++i) Session->Friends.FriendIds.Add(i);
        // These ids lie outside 1 to 12, so the requests come from players who aren't friends yet.
        for (const int32_t player : {21, 22}) Session->Invites.Invites.Add(player, {player});
    }
    void AddBattleHistory() const {
        // Battle 1 was an hour ago and battle 12 twelve hours ago, so the newest comes first.
        for (int32_t i = 1; i <= 12; ++i) Session->ReplayDescs.Add(MakeBattleResult(i));
    }

    // Must stay above Me, whose initializer uses it: members are initialized in the order of their
    // declaration.
    TestClanService Clans;
    const int32_t Me = Clans.AddPlayer("Ragna");

private:
    using ClanController = ZR_Client::Controllers::ClanController;
    using ChatMediaContentDto = ZR::MetagameService::Chats::ChatMediaContentDto;
    using ClanJoinRequest = ZR::MetagameService::Chats::ClanJoinRequest;
    using BattleResultMedia = ZR::MetagameService::Chats::BattleResultMedia;
    using Caution = ZR::MetagameService::Chats::Caution;
    using ClanMemberRankWasChanged = ZR::MetagameService::Chats::ClanMemberRankWasChanged;
    using PlayerChatMessageFlags = ZR::MetagameService::Chats::PlayerChatMessageFlags;

    void CreateClan(ClanController& leader, const std::string& name) {
        Await(leader.CreateClan(
            {.Name = name,
             .InvitePolicy = ZR::MetagameService::Clans::ClanInvitePolicyDto::Open,
             .WelcomeMessage = "We sail at dawn, whatever the weather. The last one up guards the sheep.",
             .CountryCode = "gb"},
            {}));
    }
    /// Adds invitations from three clans.
    void AddClanInvitations() {
        for (int32_t i = 30; i < 33; ++i)
            RunAsOtherPlayer(i, [=, this](auto& other) {
                // The clan must exist before its leader can invite anyone. CreateClan waits for
                // its own result, while the invitation is returned for RunAsOtherPlayer to await.
                CreateClan(other, base::Format("Ravens of Summer {0}", i));
                return other.SendInvite({Me}, {});
            });
    }
    /// Creates another player, and runs the action with their ClanController.
    template <class F> void RunAsOtherPlayer(int32_t number, F action) {
        Clans.AddPlayer(base::Format("Ragnhildur {0}", number));
        const auto other = base::Make<ClanController>();
        // The action must finish before the player becomes the caller again, or the rest of it
        // could run in the player's name.
        Await(action(*other));
        Clans.SetCaller(Me);
    }
    void AddMessage(const std::string& text, PlayerChatMessageFlags senderFlags,
                    base::Ref<ChatMediaContentDto> content = nullptr) {
        auto& chats = *Session->CommunicationController;
        // The initializers run in the order written, so Id raises the counter before AccountId and
        // RingType read it. The first message gets Id 1, account 101 and the JarlFirst ring; the
        // second gets Id 2, account 102 and the default ring.
        chats.OnReceiveChannelMessage(
            {.Id = ++m_messages,
             .ChannelId = chats.GetRegionChannelId(),
             .Sender = {.AccountId = 100 + m_messages,
                        .PlayerName = LongName,
                        .RingType = m_messages % 2 ? VIPRingType::JarlFirst : VIPRingType::Default,
                        .MessageFlags = senderFlags},
             .Timestamp = Environment->Clock.UtcNow(),
             .Text = text,
             .MediaContent = std::move(content)});
    }
    /// The replay of every third battle has an old version, so it can't be watched any more.
    ZR::MetagameService::BattleResult MakeBattleResult(int32_t id) const {
        // Team 1 wins each battle, and the player is in it when the id is odd, so they win those
        // and lose the even ones. Battle 4 was four hours ago and lost by 9,876 to 12,345; it has
        // the current replay version, as 4 % 3 is 1, while battle 6 gets version 5.
        return {.BattleId = id,
                .Date = Environment->Clock.UtcNow().AddHours(-id),
                .ArenaType = ArenaType::Trollheim,
                .Team1Win = true,
                .Team1DrakkarScore = 300,
                .Team2DrakkarScore = 100,
                .Team1TotalScore = 12'345,
                .Team2TotalScore = 9'876,
                .Team1Accounts = {id % 2 ? Session->AccountID : 1},
                .Team2Accounts = {id % 2 ? 1 : Session->AccountID},
                .Views = 1234,
                .CmdVersion = BX::Network::CmdDesc::Version,
                .BalanceVersion = Profile::Instance().AuthenticationSettings.UpdateVersion,
                .ReplaysVersion = id % 3 ? ZR_Core::ReplayVersion : 5,
                .AccountExtra = Profile::Instance().MiscSettings.AccountExtra};
    }

    int32_t m_messages = 0;
};
