#include "standin/village/BattleGroups.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "standin/village/Chats.h"

namespace StandIn {

using ZR_Core::IsBotAccount;

DESCRIBE(BattleGroup, Desc, Invited)

std::optional<BattleGroup> BattleGroups::FindOf(int32_t account) const {
    for (const BattleGroup& group : m_groups.All())
        if (group.Desc.Players.ContainsKey(account)) return group;
    return {};
}
std::optional<BattleGroup> BattleGroups::FindLedBy(int32_t account) const {
    std::optional<BattleGroup> group = FindOf(account);
    return group && group->Desc.AdminPlayerID == account ? group : std::nullopt;
}

static bool AreAllReady(const BattleGroup& group) {
    return std::ranges::all_of(group.Desc.Players, [](const auto& player) { return player.Value.ReadyForBattle; });
}
static bool IsFull(const BattleGroup& group) {
    return group.Desc.Players.Count() >=
           ZR_Core::Managers::BalanceManager::Instance().GeneralSettings->MaxBattleGroupSize;
}

BattleGroup BattleGroups::Create(int32_t account, const BXList<ArenaType>& arenas, BattleMode mode) {
    BattleGroup group;
    group.Desc.BattleGroupID = static_cast<int32_t>(m_groups.NewId());
    group.Desc.ArenaTypes = arenas;
    group.Desc.BattleMode = mode;
    group.Desc.AdminPlayerID = account;
    group.Desc.ChannelID = Chats::FirstOfGroups + group.Desc.BattleGroupID;
    group.Desc.Players.Add(account, {.AccountID = account});
    Put(group);
    return group;
}

BattleGroups::InviteResult BattleGroups::Invite(int32_t account, int32_t invited) {
    using enum InviteResult;
    if (account == invited) return SameAccount;
    std::optional<BattleGroup> group = FindOf(account);
    if (!group) return InviterNotInBattleGroup;
    if (group->Desc.Players.ContainsKey(invited)) return AlreadyInGroup;
    if (group->Invited.Contains(invited)) return Duplicated;
    group->Invited.Add(invited);
    Put(*group);
    return Success;
}

BattleGroups::AcceptResult BattleGroups::CanJoin(int32_t account, int32_t id) const {
    using enum AcceptResult;
    const std::optional<BattleGroup> own = FindOf(account), group = Find(id);
    if (own && own->Desc.ReadyForBattle) return CurrentGroupReadyForBattle;
    if (!group) return GroupNotExist;
    if (!group->Invited.Contains(account)) return NoInvite;
    if (group->Desc.ReadyForBattle) return GroupReadyForBattle;
    return IsFull(*group) ? GroupFull : Success;
}
BattleGroup BattleGroups::Join(int32_t account, int32_t id) {
    BattleGroup group = *Find(id);
    group.Invited.Remove(account);
    group.Desc.Players.Add(account, {.AccountID = account, .ReadyForBattle = IsBotAccount(account)});
    Put(group);
    return group;
}

bool BattleGroups::RemoveInvitation(int32_t invited, int32_t id) {
    std::optional<BattleGroup> group = Find(id);
    if (!group || !group->Invited.Remove(invited)) return false;
    Put(*group);
    return true;
}

static void SetGroupReady(BattleGroup& group, bool isReady) {
    group.Desc.ReadyForBattle = isReady;
    if (isReady) group.Desc.ReadyForBattleTime = base::Clock::Device().UtcNow();
}

std::optional<BattleGroup> BattleGroups::Leave(int32_t account) {
    std::optional<BattleGroup> group = FindOf(account);
    if (!group) return {};
    group->Desc.Players.Remove(account);
    const bool wasReady = group->Desc.ReadyForBattle;
    const auto players = group->Desc.Players.Keys().FindAll(std::not_fn(IsBotAccount));
    if (players.empty()) {
        m_groups.Remove(group->Desc.BattleGroupID);
        group->Desc.Players.Clear();
        return group;
    }
    if (group->Desc.AdminPlayerID == account) group->Desc.AdminPlayerID = players[0];
    SetGroupReady(*group, !wasReady && AreAllReady(*group)); // they may have waited for him alone
    Put(*group);
    return group;
}

bool BattleGroups::SetLeader(int32_t account, int32_t next) {
    std::optional<BattleGroup> group = FindLedBy(account);
    if (!group || !group->Desc.Players.ContainsKey(next) || IsBotAccount(next)) return false;
    group->Desc.AdminPlayerID = next;
    Put(*group);
    return true;
}

bool BattleGroups::ChangeSettings(int32_t account, const BXList<ArenaType>& arenas, BattleMode mode) {
    std::optional<BattleGroup> group = FindLedBy(account);
    if (!group) return false;
    group->Desc.ArenaTypes = arenas;
    group->Desc.BattleMode = mode;
    Put(*group);
    return true;
}

bool BattleGroups::MayExpel(int32_t account, int32_t member) const {
    const std::optional<BattleGroup> group = FindLedBy(account);
    return group && account != member && group->Desc.Players.ContainsKey(member);
}

std::optional<BattleGroup> BattleGroups::SetReady(int32_t account, bool isReady) {
    std::optional<BattleGroup> group = FindOf(account);
    if (!group) return {};
    group->Desc.Players[account].ReadyForBattle = isReady || IsBotAccount(account);
    SetGroupReady(*group, AreAllReady(*group));
    Put(*group);
    return group;
}

}
