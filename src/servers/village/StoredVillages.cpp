/*
 * Builds the village that a session works on and writes it back afterwards. Loading takes the
 * stored record, or a renumbered copy of the initial village, and then replaces the account,
 * friends and invitation parts with the current ones. Saving first copies into the account what is
 * also kept there, then stores the whole village.
 */
#include "servers/village/StoredVillages.h"

#include "game/balance/BalanceManager.h"
#include "village/session/DeepCopy.h"

#include <map>

namespace GameServers {

/// Copies the initial village, with new IDs for its heroes and items.
VillageSessionDesc StoredVillages::MakeFirstVillage() {
    VillageSessionDesc village = m_first;
    // One map serves all the lists below, so a hero keeps one new ID wherever it is mentioned: if
    // 5 becomes 1000007 in Characters, the equipment that refers to 5 gets 1000007 too.
    std::map<int32_t, int32_t> newIds;
    const auto replaceId = [&](int32_t& id) {
        // IDs of 0 or less aren't replaced, so an empty equipment slot stays empty.
        if (id <= 0) return;
        int32_t& newId = newIds[id];
        if (newId == 0) newId = static_cast<int32_t>(NewId());
        id = newId;
    };
    for (auto& hero : village.Characters) replaceId(hero.DBID);
    for (auto& levelUp : village.CharacterLevelUps) replaceId(levelUp.CharacterID);
    for (auto* items : {&village.PlayerEquipmentItems, &village.PlayerCharactersEquipmentItems})
        for (auto& item : *items) {
            // Gives the copy an item object of its own before the ID changes, so that the change
            // can't reach m_first.
            item = base::Make<ZR_Core::EquipmentItemDesc>(DeepCopy(*item));
            replaceId(item->DBID);
        }
    const auto replaceIds = [&](auto& equipment) {
        for (auto& heroEquipment : equipment)
            for (int32_t* id : {&heroEquipment.CharacterID, &heroEquipment.ChestID, &heroEquipment.HelmetID,
                                &heroEquipment.LeftWeaponID, &heroEquipment.RightWeaponID})
                replaceId(*id);
    };
    replaceIds(village.PlayerCharactersEquipment);
    replaceIds(village.PlayerCharactersDefaultEquipment);
    return village;
}

VillageSessionDesc StoredVillages::Load(int32_t id) {
    std::optional<VillageSessionDesc> stored = m_villages.Find(id);
    if (!stored) {
        stored = MakeFirstVillage();
        stored->VillageDesc.FreeRenameCount = 1; // the player hasn't chosen the current name
        // Stored at once, so that the next Load finds these IDs instead of making another copy
        // with different ones.
        m_villages.Put(id, *stored);
    }
    VillageSessionDesc village = *std::move(stored);
    const Account account = m_accounts->Find(id).value_or(Account());
    village.AccountInfo = account.Info;
    village.PlayerInfo = account.Player;
    village.VillageDesc.AccountID = id;
    if (village.PrevLastLogin == base::DateTime()) village.PrevLastLogin = account.Info.CreateDate; // a new player
    Friendships friendships = m_friends->GetFriendships(id);
    village.Friends = std::move(friendships.Friends);
    village.Invites = std::move(friendships.Invites);
    // The stored record may still hold the invitations from the last save.
    village.ClanInvites.Clear();
    for (const ClanInvitation& invitation : m_clans->InvitationsTo(id)) village.ClanInvites.Add(invitation);
    for (ZR_Core::TutorialDataDesc& package : village.TutorialData) package.AccountID = id;
    return village;
}

void StoredVillages::Save(int32_t id, const VillageSessionDesc& village) {
    m_accounts->Change(id, [&](Account& account) {
        const ZR_Core::VillageDesc& desc = village.VillageDesc;
        // Comes first, while the account still has the season and points of the last save.
        account.LastTrophies = account.TrophiesBefore(desc.SeasonDesc.Number);
        account.Season = desc.SeasonDesc.Number;
        account.Player = village.PlayerInfo;
        // These fields must follow the assignment of the whole PlayerInfo, which would overwrite
        // them.
        account.Player.BattlePoints = desc.BattlePoints;
        account.Player.LeagueDesc = desc.LeagueDesc;
        account.Player.BattlePassDesc = desc.BattlePassDesc;
        account.Metascore = desc.Metascore;
        account.CharactersCount = desc.CharactersCount;
        account.InactiveTime = desc.LeaderboardsInactiveTime;
        account.VillageLevel = ZR_Core::Managers::BalanceManager::Instance().GetPlayerLevelByPoints(desc.BattlePoints);
    });
    m_villages.Put(id, village);
}

}
