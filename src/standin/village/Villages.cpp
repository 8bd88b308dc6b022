/*
 * Puts together the village a session starts with, laying current account, friend and clan data
 * over the stored copy, and on saving hands the account its share.
 */
#include "standin/village/Villages.h"

#include "game/balance/BalanceManager.h"

namespace StandIn {

VillageSessionDesc Villages::Load(int32_t id) {
    VillageSessionDesc village = m_villages.Find(id).value_or(m_first);
    const Account account = m_accounts->Find(id).value_or(Account());
    village.AccountInfo = account.Info;
    village.PlayerInfo = account.Player;
    village.VillageDesc.AccountID = id;
    Friendships friendships = m_friends->Of(id);
    village.Friends = std::move(friendships.Friends);
    village.Invites = std::move(friendships.Invites);
    // The stored copy still holds the invitations of its last save, so without this they would
    // appear twice or outlive their withdrawal.
    village.ClanInvites.Clear();
    for (const ClanInvitation& invitation : m_clans->InvitationsTo(id)) village.ClanInvites.Add(invitation);
    for (ZR_Core::TutorialDataDesc& package : village.TutorialData) package.AccountID = id;
    return village;
}

void Villages::Save(int32_t id, const VillageSessionDesc& village) {
    m_accounts->Change(id, [&](Account& account) {
        const ZR_Core::VillageDesc& desc = village.VillageDesc;
        account.Player = village.PlayerInfo;
        // These three must follow the copy of the whole PlayerInfo, which would otherwise
        // overwrite them with its own values.
        account.Player.BattlePoints = desc.BattlePoints;
        account.Player.LeagueDesc = desc.LeagueDesc;
        account.Player.BattlePassDesc = desc.BattlePassDesc;
        account.Metascore = desc.Metascore;
        account.CharactersCount = desc.CharactersCount;
        account.VillageLevel = ZR_Core::Managers::BalanceManager::Instance().GetPlayerLevelByPoints(desc.BattlePoints);
    });
    // Friends and invitations are stored along with the rest, but Load replaces them.
    m_villages.Put(id, village);
}

}
