/*
 * Applies actions to a player's session. Each action carries a type and a data object, and
 * ProcessAction passes it to the handler whose data class declares that type. The handlers either
 * change the session's own records or hand the change to one of the village's controllers. The end
 * of a battle touches the most state: one reward updates valor, replays, statistics, the weekly
 * mode and tasks.
 */
#include "base/Text.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/VillageSessionBase.h"
#include "village/session/WeeklyModeController.h"
#include "village/tasks/TaskController.h"

// Actions that battles, moderators and other services have sent to the player's village.

using ZR_Core::Managers::BalanceManager;

// Tries the handlers in turn. The chain of || stops at the first that accepts the action, so at
// most one runs. A new kind of action needs a data class with its own StaticActionType and an
// entry in the chain, or it ends in the exception.
void VillageSessionBase::ProcessAction(const VillageActionDesc& action) {
    /// Calls the operation if its type of data fits the action.
    const auto process = [&]<class Data>(void (VillageSessionBase::*operation)(const VillageActionDesc&, const Data&)) {
        // This must come before the cast, since static_cast checks nothing at run time. Whoever
        // creates an action has to give it the data object that belongs to its type.
        if (action.Type() != Data::StaticActionType) return false;
        (this->*operation)(action, static_cast<const Data&>(*action.Data));
        return true;
    };
    using Session = VillageSessionBase;
    // The compiler deduces Data from the second parameter of each handler, so the list doesn't
    // have to name the data classes.
    if (process(&Session::ProcessBattleEndAction) || process(&Session::ProcessChallengeResultsAction) ||
        process(&Session::ProcessBattleUsedAction) || process(&Session::ProcessBanChatAction) ||
        process(&Session::ProcessGetProfileAction) || process(&Session::ProcessKickAction) ||
        process(&Session::ProcessConfirmEmailAction) || process(&Session::ProcessBanLoginAction) ||
        process(&Session::ProcessSetModeratorAction) || process(&Session::ProcessSetNameAction) ||
        process(&Session::ProcessSetDeveloperAction) || process(&Session::ProcessSetBattleTournamentIDAction) ||
        process(&Session::ProcessSetChatColorAction) || process(&Session::ProcessRenameCharacterAction) ||
        process(&Session::ProcessSendResourceAction))
        return;
    throw base::InvalidOperationException("Invalid type: " + base::EnumText(action.Type()));
}

void VillageSessionBase::ProcessBattleEndAction(const VillageActionDesc&, const VillageActionBattleEndData& data) {
    const PlayerBattleRewardDesc& reward = data.BattleRewardDesc;
    Arsenal& arsenal = VillageController->Arsenal();
    // Valor comes from the battle itself and from the raid. A hero in both tables gets both
    // amounts; heroes that the arsenal doesn't contain are skipped.
    for (const auto* changes : {&reward.CharactersValor, &reward.RaidReward.CharactersValor})
        for (const auto& [character, change] : *changes)
            if (arsenal.Characters().ContainsKey(character)) arsenal.AddValor(character, change.TotalValor());

    const auto& replay = data.ReplayInfoDesc;
    const auto isSame = [&](const auto& existing) { return existing.BattleId == replay.BattleId; };
    // A negative BattleId means that there is no replay to keep. A battle that is already listed
    // isn't inserted again. Inserting at index 0 keeps the newest replay first.
    if (replay.BattleId >= 0 && !ReplayDescs.Exists(isSame)) ReplayDescs.Insert(0, replay);
    // At most one replay was added above, so removing one is enough if the list was within the
    // limit before. With a limit of 20 and 20 replays stored, the insertion makes 21 and the
    // oldest is dropped.
    if (ReplayDescs.Count() > BalanceManager::Instance().Replays->MaxReplays)
        ReplayDescs.RemoveAt(ReplayDescs.size() - 1);

    VillageController->AddPlayerStatistics(data.DeltaStatistics, data.DeltaStatisticsDesc, reward.BattleReward.Trophies,
                                           reward.BattleReward.Valor, reward.RaidReward.Played,
                                           reward.RaidReward.IsWon);
    // Counted from the time of the battle, not from the time when the action is processed. With 7
    // days, a battle on 1 March gives 8 March, even if the action arrives on the 3rd.
    VillageController->LeaderboardsInactiveTime =
        reward.When.AddDays(BalanceManager::Instance().LeagueDesc->CountOfDaysToBecomeInactive);
    // Called for a victory in any mode: AddVictory records the date for each mode and itself
    // decides whether there is a weekly prize.
    if (reward.IsWon) WeeklyModeController->AddVictory(reward, data.BattleID);
    VillageController->StartOfferedBlessing(reward); // not only when the player sees the result
    // Comes last, so that listeners find the valor, replays, statistics and bonuses of this battle
    // already in place.
    TaskController->EventBattleSettled.SafeInvoke(reward);
}

void VillageSessionBase::ProcessBattleUsedAction(const VillageActionDesc&, const VillageActionBattleUsedData& data) {
    if (data.IsEmpty()) return;
    InventoryJunk& junk = *VillageController->InventoryJunk;
    // Glyphs that the inventory no longer has are ignored instead of stopping the removal of the
    // others.
    junk.RemoveGlyphs(data.UsedGlyphs, /*ignoreMissingGlyphs*/ true);
    // Must follow the removal, because the lockets are updated from the list of glyphs that are
    // left.
    VillageController->InventoryEquip->UpdateLocketGlyphs(junk.GetGlyphsList());
}

void VillageSessionBase::ProcessConfirmEmailAction(const VillageActionDesc&, const VillageActionConfirmEmailData&) {
    VillageController->ConfirmEmail();
}
void VillageSessionBase::ProcessBanLoginAction(const VillageActionDesc&, const VillageActionBanLoginData& data) {
    // Only stores the end of the ban. Nothing here compares it with the clock or ends the session.
    AccountDesc.LoginBanned = data.BanEndDate;
}
void VillageSessionBase::ProcessSetModeratorAction(const VillageActionDesc&,
                                                   const VillageActionSetModeratorData& data) {
    PlayerDesc.IsModerator = data.IsModerator;
}
void VillageSessionBase::ProcessSetNameAction(const VillageActionDesc&, const VillageActionSetNameData& data) {
    // Blank text means "leave as it is", so this action can change the name, the avatar or both,
    // but can't clear them. Trimming serves only the test: the name is passed on with its outer
    // spaces.
    if (!base::Trim(data.Name).empty()) SetPlayerName(data.Name);
    if (!base::Trim(data.AvatarUrl).empty()) PlayerDesc.AvatarUrl = data.AvatarUrl;
}
void VillageSessionBase::ProcessSetDeveloperAction(const VillageActionDesc&,
                                                   const VillageActionSetDeveloperData& data) {
    PlayerDesc.IsDeveloper = data.IsDeveloper;
}
void VillageSessionBase::ProcessSetBattleTournamentIDAction(const VillageActionDesc&,
                                                            const VillageActionSetBattleTournamentIDData& data) {
    PlayerDesc.BattleTournamentID = data.ID;
}
void VillageSessionBase::ProcessSetChatColorAction(const VillageActionDesc&,
                                                   const VillageActionSetChatColorData& data) {
    PlayerDesc.ChatColor = data.Color;
}
void VillageSessionBase::ProcessRenameCharacterAction(const VillageActionDesc&,
                                                      const VillageActionRenameCharacterData& data) {
    // Find gives a pointer to the stored reference, or null for an unknown ID. That is why it is
    // dereferenced twice below: the arsenal's own hero is renamed, not a copy.
    const auto* character = VillageController->Arsenal().Characters().Find(data.Id);
    if (!character) return;
    (*character)->Name = data.Name;
    (*character)->NameOverridden = data.NameOverridden;
}
void VillageSessionBase::ProcessSendResourceAction(const VillageActionDesc&,
                                                   const VillageActionSendResourceData& data) {
    // The sign and size of the amount are passed on unchecked. A missing source becomes empty
    // text.
    VillageController->ChangeResourceCount(data.ResourceType, data.Amount, data.ResourceChangeReason,
                                           data.SourceId.value_or(""), data.SourceDetails.value_or(""));
}
