/*
 * Stores the battle groups and decides who can invite, join, lead and expel, and when a group is
 * ready. Lookups return copies, so a method that changes a group works on its copy and has to Put
 * it back. Nothing here notifies clients; BattleGroupActions does that with the groups that are
 * returned. Several methods rely on a check by the caller: Join needs a successful CanJoin, and
 * SetReady and Stop need an account that is in a group. UpdateReady is the only place where a
 * group becomes ready.
 */
#include "servers/village/BattleGroups.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "servers/village/Chats.h"

namespace GameServers {

using ZR_Core::IsBotAccount;

DESCRIBE(BattleGroup, Desc, Inviters, Fighters)

static void ClearReady(BattleGroup& group) {
    group.Desc.ReadyForBattle = false;
    // Bots stay ready, so that a group never waits for them. This only changes the caller's copy,
    // which still has to be stored.
    for (auto& [account, player] : group.Desc.Players) player.ReadyForBattle = IsBotAccount(account);
}

BattleGroups::BattleGroups(base::Ref<Store> store, base::Ref<Players> players)
    : m_players(std::move(players)), m_groups(std::move(store), "battle groups") {
    // Stored groups keep their members and settings, but start without invitations, and with only
    // the bots ready.
    for (BattleGroup& group : m_groups.All()) {
        ClearReady(group);
        group.Inviters.Clear();
        Put(group);
    }
}

std::optional<BattleGroup> BattleGroups::FindByMember(int32_t account) const {
    // Takes the first match, which relies on an account being in one group at most.
    // BattleGroupActions::Join therefore leaves the previous group before it joins another.
    for (const BattleGroup& group : m_groups.All())
        if (group.Desc.Players.ContainsKey(account)) return group;
    return {};
}
std::optional<BattleGroup> BattleGroups::FindLedBy(int32_t account) const {
    std::optional<BattleGroup> group = FindByMember(account);
    return group && group->Desc.AdminPlayerID == account ? group : std::nullopt;
}

bool BattleGroups::IsPresent(int32_t account) const {
    return IsBotAccount(account) || m_players->Find(account).value_or(PlayerCard()).IsOnline;
}

int32_t BattleGroups::NextLeader(const BattleGroup& group) const {
    const auto players = group.Desc.Players.Keys().FindAll(std::not_fn(IsBotAccount));
    const int32_t* const onlinePlayer = players.Find([this](int32_t player) { return IsPresent(player); });
    // Needs at least one member who isn't a bot, or players[0] doesn't exist. With a bot, player 5
    // offline and player 8 online, the result is 8. If 8 is offline too, it is the first player in
    // the list, online or not.
    return onlinePlayer ? *onlinePlayer : players[0];
}

// Bots count, but invited players don't. More players can be invited than there are places, and
// CanJoin refuses those who come too late.
static bool IsFull(const BattleGroup& group) { return group.Desc.Players.Count() >= Rules().MaxBattleGroupSize; }

BattleGroup BattleGroups::Create(int32_t account, const BXList<ArenaType>& arenas, BattleMode mode) {
    BattleGroup group;
    group.Desc.BattleGroupID = static_cast<int32_t>(m_groups.NewId());
    group.Desc.ArenaTypes = arenas;
    group.Desc.BattleMode = mode;
    group.Desc.AdminPlayerID = account;
    // Each group has its own channel, derived from its ID: group 12 uses FirstGroupChannel + 12.
    group.Desc.ChannelID = Chats::FirstGroupChannel + group.Desc.BattleGroupID;
    group.Desc.Players.Add(account, {.AccountID = account});
    Put(group);
    return group;
}

BattleGroups::InviteResult BattleGroups::Invite(int32_t account, int32_t invited) {
    using enum InviteResult;
    // The limits come after these checks, so that an invitation that is impossible anyway doesn't
    // count against them.
    if (account == invited) return SameAccount;
    std::optional<BattleGroup> group = FindByMember(account);
    if (!group) return InviterNotInBattleGroup;
    if (group->Desc.Players.ContainsKey(invited)) return AlreadyInGroup;
    if (group->Inviters.ContainsKey(invited)) return Duplicated;
    const auto isAllowed = [&](int32_t target, int32_t burst, std::chrono::seconds pause) {
        return m_invitationLimits[{account, target}].TryAcquire(burst, pause, base::Clock::Device().Elapsed());
    };
    constexpr int32_t AtOnce = 3; // the other player may decline by mistake
    if (!isAllowed(invited, AtOnce, std::chrono::seconds(Rules().InviteToBattleGroupIntervalSamePlayerPair)))
        return TooManyInvitesToPlayer;
    // At least 1, since the pause is a day divided by this number. With 48 invitations per day,
    // the pause is 86400 / 48 = 1800 seconds.
    const int32_t perDay = std::max(1, Rules().InviteToBattleGroupDayCount);
    // Stands in for the invited account in the key of the limit for all invitations together, so
    // no real account may have this number.
    constexpr int32_t Anybody = 0;
    if (!isAllowed(Anybody, perDay, std::chrono::seconds(std::chrono::days(1)) / perDay)) return TooManyInvites;
    group->Inviters.Add(invited, account);
    Put(*group);
    return Success;
}

BattleGroups::AcceptResult BattleGroups::CanJoin(int32_t account, int32_t id) const {
    using enum AcceptResult;
    const std::optional<BattleGroup> ownGroup = FindByMember(account), group = Find(id);
    // Comes first, because joining would take the player out of a group that is about to play. A
    // group that isn't ready is no obstacle: the caller leaves it.
    if (ownGroup && ownGroup->Desc.ReadyForBattle) return CurrentGroupReadyForBattle;
    if (!group) return GroupNotExist;
    if (!group->Inviters.ContainsKey(account)) return NoInvite;
    if (group->Desc.ReadyForBattle) return GroupReadyForBattle;
    return IsFull(*group) ? GroupFull : Success;
}
BattleGroup BattleGroups::Join(int32_t account, int32_t id) {
    // Assumes that CanJoin has returned Success, and doesn't check again that the group exists or
    // has room.
    BattleGroup group = *Find(id);
    group.Inviters.Remove(account);
    group.Desc.Players.Add(account, {.AccountID = account, .ReadyForBattle = IsBotAccount(account)});
    // All other members may have closed their games since.
    if (!IsPresent(group.Desc.AdminPlayerID)) group.Desc.AdminPlayerID = NextLeader(group);
    Put(group);
    return group;
}

std::optional<int32_t> BattleGroups::RemoveInvitation(int32_t invited, int32_t id) {
    std::optional<BattleGroup> group = Find(id);
    const int32_t* const found = group ? group->Inviters.Find(invited) : nullptr;
    if (!found) return {};
    // Copied first, because found points into the entry that is removed next.
    const int32_t inviter = *found;
    group->Inviters.Remove(invited);
    Put(*group);
    return inviter;
}

std::optional<BattleGroup> BattleGroups::Leave(int32_t account) {
    std::optional<BattleGroup> group = FindByMember(account);
    if (!group) return {};
    const bool isLeftOut = group->IsLeftOutOfBattle(account);
    group->Desc.Players.Remove(account);
    // Also true if nobody is left. The group is then deleted, and the caller recognizes this by
    // the empty list of players in the returned copy, which still has the ID and the channel.
    if (std::ranges::all_of(group->Desc.Players.Keys(), IsBotAccount)) {
        m_groups.Remove(group->Desc.BattleGroupID);
        group->Desc.Players.Clear();
        return group;
    }
    if (group->Desc.AdminPlayerID == account) group->Desc.AdminPlayerID = NextLeader(*group);
    if (!isLeftOut) return UpdateReady(*group); // the others may have been waiting only for this player
    // The others are in a battle without this player. UpdateReady would determine the fighters
    // again, so the group is only saved.
    Put(*group);
    return group;
}

bool BattleGroups::SetLeader(int32_t account, int32_t next) {
    std::optional<BattleGroup> group = FindLedBy(account);
    // Only the current leader can hand over the group, and only to a player who is online.
    // Readiness isn't changed here; BattleGroupActions::SetLeader stops the group afterwards.
    if (!group || !group->Desc.Players.ContainsKey(next) || IsBotAccount(next) || !IsPresent(next)) return false;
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

bool BattleGroups::CanExpel(int32_t account, int32_t member) const {
    const std::optional<BattleGroup> group = FindLedBy(account);
    return group && account != member && group->Desc.Players.ContainsKey(member);
}

// ---- Ready for battle

BattleGroup BattleGroups::UpdateReady(BattleGroup group) {
    // Offline members don't hold up the others: they are left out of the fighters, and their marks
    // aren't checked.
    group.Fighters = group.Desc.Players.Keys().FindAll([this](int32_t member) { return IsPresent(member); });
    const bool isEveryoneReady = std::ranges::all_of(
        group.Fighters, [&](int32_t member) { return group.Desc.Players.Find(member)->ReadyForBattle; });
    // all_of is also true for an empty list, so this needs at least one fighter who isn't a bot.
    // If A is ready, B is offline and there is a bot, the fighters are A and the bot, and the
    // group is ready.
    group.Desc.ReadyForBattle = isEveryoneReady && !std::ranges::all_of(group.Fighters, IsBotAccount);
    if (group.Desc.ReadyForBattle) {
        group.Desc.ReadyForBattleTime = base::Clock::Device().UtcNow();
        // Also marks offline members as ready, because the clients do so.
        for (auto& [account, player] : group.Desc.Players) player.ReadyForBattle = true;
    }
    Put(group);
    return group;
}

BattleGroup BattleGroups::SetReady(int32_t account, PlayerState state) {
    BattleGroup group = FindByMember(account).value();
    const bool isLeaving = state == PlayerState::Leave || state == PlayerState::Disconnect;
    // Without the leader, everybody has to agree again. If another member leaves, the others keep
    // their marks.
    if (isLeaving && account == group.Desc.AdminPlayerID) ClearReady(group);
    group.Desc.Players[account].ReadyForBattle = state == PlayerState::Ready || IsBotAccount(account);
    if (state == PlayerState::Ready) return UpdateReady(std::move(group));
    group.Desc.ReadyForBattle = false; // even if everybody else is ready: they had agreed to go with this player
    Put(group);
    return group;
}

void BattleGroups::ResetReady(int32_t account) {
    std::optional<BattleGroup> group = FindByMember(account);
    if (!group) return;
    // Leaves the group's own ReadyForBattle and its fighters alone, so a battle that is under way
    // without this player isn't cancelled.
    group->Desc.Players[account].ReadyForBattle = false;
    Put(*group);
}

BattleGroup BattleGroups::Stop(int32_t account) {
    BattleGroup group = FindByMember(account).value();
    // Only bots are ready after this, and UpdateReady requires a player among the fighters who is
    // ready.
    ClearReady(group);
    return UpdateReady(std::move(group)); // only saves the group, which can't be ready now
}

}
