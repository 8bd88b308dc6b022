#include "servers/village/GroupChatNotifier.h"

#include "base/Describe.h"
#include "village/buildings/VillageController.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TutorialController.h"

namespace GameServers {

DESCRIBE(GroupNewsTexts, Declined, Left, Joined, NotYet)

GroupChatNotifier::GroupChatNotifier(const base::Ref<Realm>& realm, GroupNewsLanguages texts)
    : m_accounts(realm->Accounts), m_players(realm->Players), m_chats(realm->Chats), m_clients(realm->OnlinePlayers),
      m_villages(realm->Villages), m_texts(std::move(texts)) {
    using Group = ZR_Core::BattleGroupDesc;
    m_subscriptions.Add(realm->GroupActions->EventDeclined, [this](const Group& group, int32_t account) {
        // SocialBots writes the messages of bots.
        if (!ZR_Core::IsBotAccount(account)) Write(group, account, &GroupNewsTexts::Declined);
    });
    m_subscriptions.Add(realm->GroupActions->EventLeft,
                        [this](const Group& group, int32_t account) { Write(group, account, &GroupNewsTexts::Left); });
    m_subscriptions.Add(realm->GroupActions->EventJoined, Method<&GroupChatNotifier::OnJoined>(this));
    m_subscriptions.Add(realm->GroupActions->EventLeaderWaits, Method<&GroupChatNotifier::OnLeaderWaits>(this));
}

/// Writes that the player has joined, but only if the chat still says that they declined or left.
void GroupChatNotifier::OnJoined(const ZR_Core::BattleGroupDesc& group, int32_t account) const {
    const auto saysOtherwise = [&](const ChatRecords::ChatMessageDto& message) {
        return message.Sender.AccountId == account && std::ranges::any_of(m_texts, [&](const auto& language) {
                   return message.Text == language.Value.Declined || message.Text == language.Value.Left;
               });
    };
    if (m_chats->GetMessages(group.ChannelID).Exists(saysOtherwise)) Write(group, account, &GroupNewsTexts::Joined);
}

/// Returns whether the client allows the player to agree to the battle that the group's leader has chosen.
static bool CanFight(const HostVillage& village, const ZR_Core::BattleGroupDesc& group) {
    if (group.BattleMode == BattleMode::WeeklyMod && village.LeagueController().League()->IsNovice()) return false;
    return group.ArenaTypes.empty() || group.ArenaTypes.Exists([&](ArenaType arena) {
        return village.TutorialController->IsArenaTypeAvailable(arena, village.VillageController->Level());
    });
}

/// Writes which players can't fight in the chosen battle, since the leader would wait for them in vain.
void GroupChatNotifier::OnLeaderWaits(const ZR_Core::BattleGroupDesc& group) const {
    const auto cannotFight = [&](const HostVillage& village) { return !CanFight(village, group); };
    for (const auto& [member, player] : group.Players)
        if (!player.ReadyForBattle && m_clients->IsInVillage(member) && m_villages->Modify(member, cannotFight))
            Write(group, member, &GroupNewsTexts::NotYet);
}

/// Uses the language of the group's leader. The sender's type isn't Player, so others can read the message even if they
/// ignore `account`.
void GroupChatNotifier::Write(const ZR_Core::BattleGroupDesc& group, int32_t account,
                              std::string GroupNewsTexts::*text) const {
    const auto leader = m_accounts->Find(group.AdminPlayerID);
    const GroupNewsTexts* const texts = leader ? m_texts.Find(leader->Player.Language) : nullptr;
    const auto player = m_players->Find(account);
    if (!player) return;
    auto line = Chats::MakeMessage(*player, group.ChannelID, (texts ? *texts : m_texts["english"]).*text);
    line.Sender.Type = ChatRecords::ChatMessageSenderDto::Kind::ClanMember;
    m_chats->WriteOnce(std::move(line));
}

}
