/*
 * Copies a running battle into one message on the host and rebuilds the battle from it on the
 * client. Populate gathers the counters, characters, scores, statistics and arena through the
 * Capture functions. ApplyToBattle spreads them out again through the Apply functions in a fixed
 * order: score items and ships, then characters, the arena, effects, health, and finally the
 * scores and statistics. Items, ships and characters have to exist before the later steps look
 * them up by DBID or UID. A second, smaller message carries one added player with the account's
 * equipment, and its handler adds both to the session.
 */
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/fatality/FatalityController.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/JoiningCommands.h"

// The state of a battle, which is captured by its host and applied by the client of a player who joins.

namespace ZR_MultiplayerCore {

namespace {

IScenarioManager& Scenario() { return *GameProgram().SceneController()->ScenarioManager(); }

// Walks the heroes ship by ship and passes each by reference, so the callback may change it. Host
// and client both use this walk, but match their heroes by DBID and not by position.
template <class F> void ForEachHeroAboard(F use) {
    for (const auto& drakar : Battle().DrakarManager->Objects)
        for (const auto& hero : drakar->Characters) use(*hero);
}

// ---- Captured by the host

void CaptureScores(CmdStartGameDesc& state) {
    const ScoreController& scores = *Battle().ScoreController;
    for (const auto& item : scores.Scores())
        state.ScoreInfo.Add({item->AccountID, item->CharacterDBID, item->BonusScore, item->ScoresByType});
    state.ScoreHistoryByTeam = scores.ScoreHistoryByTeam();
    state.Team1Score = scores.GetScoresByTeam(TeamType::Team1);
    state.Team2Score = scores.GetScoresByTeam(TeamType::Team2);
    // The totals follow the list of players and not the score items, so an account without an item
    // gets an entry too.
    for (const auto& player : Session().SessionInfoPlayers)
        state.AccountScores.Add(player->AccountID, scores.GetTotalScoreByAccount(player->AccountID));
    state.Team1Won = Session().Team1->IsTeamWin;
    state.Team2Won = Session().Team2->IsTeamWin;
    state.BattleEndReason = Session().SessionController->EndReason;
}

// Three of these lists have one entry per character. CreateItems uses them to make the client's
// items, and ApplyStatistics fills those later. The account logs are keyed by account and are only
// filled, without a step that creates them.
void CaptureStatistics(CmdStartGameDesc& state) {
    for (const auto& item : Battle().StatisticsController->Items())
        state.StatisticsInfo.Add(
            {item->AccountID, item->CharacterDBID, item->TeamUID, item->Statistics(), item->SpawnID, item->DeathID});
    for (const auto& [dbid, item] : Battle().CharacterLogController->CharacterLogs())
        state.CharacterLogInfo.Add({item.AccountID, dbid, item.HitTargets});
    for (const auto& [account, item] : Battle().CharacterLogController->AccountLogs())
        state.AccountLogInfo.Add({account, item.KillsWithoutDeath, item.DeathsWithoutKill, item.LastKillerAccountID});
    for (const auto& [dbid, item] : Battle().BattleStatisticsController->StatisticsItems())
        state.BattleStatisticsInfo.Add({item.AccountID, dbid, item.CharacterType, item.StatisticsByType});
}

void CaptureArena(CmdStartGameDesc& state) {
    BattleController& battle = Battle();
    state.BreakableInfos = battle.BreakableManager->GetBreakableInfo();
    state.Drakars = battle.DrakarManager->GetDrakarInfo();
    state.RobBuildingInfos = battle.RobBuildingController->ToSyncInfos();
    state.LootInfo = battle.LootController->GetLootInfo();
    state.InteractivObjectsInfo.Infos =
        InteractivObjectManagerExtensions::GetInteractivObjectInfos(*battle.InteractivObjectManager);
    state.SimpleBreakableStates = Scenario().GetSimpleBreakableStates();
    state.SceneObjectStates = Scenario().GetSceneObjectStates();
    // These are applied at the end of ApplyToBattle and not in ApplyArena with the rest of the
    // arena.
    state.ControlPointSyncInfos = Scenario().GetControlPointSyncInfo();
    Scenario().SyncScenarioVariables(state.SyncVariablesData, true); // true: copies them to the message
}

void CaptureCharacters(CmdStartGameDesc& state, int32_t receiverAccountID) {
    BattleController& battle = Battle();
    // The message gets its own player objects, so changes in the continuing battle don't alter the
    // snapshot.
    for (const auto& player : Session().SessionInfoPlayers) state.SessionInfoPlayers.Add(player->Clone());
    // The receiver's account is used only here. A filled message therefore belongs to that one
    // player and can't be reused for another who joins.
    state.RespawnControllerSyncData = Session().RespawnController()->ToSyncData(receiverAccountID);
    for (const auto& human : battle.CharacterManager->Objects) state.CharactersSyncData.Add(human->ToRespawnData());
    // Finished effects are left out, because the client would otherwise create them anew.
    for (const auto& effect : battle.CharacterEffectManager->Objects)
        if (!effect->Finished()) state.CharacterEffectsSyncData.Add(effect->ToSyncData());
    ForEachHeroAboard([&](DrakarCharacter& hero) { state.DrakkarCharacterStates.Add(hero.DBID(), hero.State()); });
    state.FatalityEnabled = battle.FatalityController->FatalityEnabled;
    battle.FatalityController->SyncActivationTimes(state.FatalityActivationTimes, false); // false: to the message
    state.ThrowedWeaponsInfos = battle.WeaponManager->ToRespawnData();
    state.ThrowingInfos = battle.ThrowingManager->ToRespawnData();
}

// ---- Applied by the client

void CreateItems(const CmdStartGameDesc& state) {
    // Creates the entries that ApplyScores and ApplyStatistics fill later. Those pass only the
    // character's DBID, so the account, team and character type have to be given here. It runs
    // before the ships and characters are made.
    BattleController& battle = Battle();
    for (const auto& item : state.ScoreInfo)
        battle.ScoreController->SyncCreateItems(item.AccountID, item.CharacterDBID);
    for (const auto& item : state.StatisticsInfo)
        battle.StatisticsController->SyncCreateItems(item.AccountID, item.CharacterDBID, item.TeamUID, item.SpawnID,
                                                     item.DeathID);
    for (const auto& item : state.CharacterLogInfo)
        battle.CharacterLogController->SyncCreateItems(item.AccountID, item.CharacterDBID);
    for (const auto& item : state.BattleStatisticsInfo)
        battle.BattleStatisticsController->SyncCreateItems(item.AccountID, item.CharacterDBID, item.CharacterType);
}

// Has to run before ApplyCharacters, whose last step walks the heroes aboard these ships.
void ApplyBreakablesAndShips(CmdStartGameDesc& state) {
    for (const auto& breakable : state.BreakableInfos) Battle().BreakableManager->SyncBreakableInfo(breakable);
    for (auto& drakar : state.Drakars) CreateDrakar(drakar);
}

/// Not needed for replays, because they start before any slot in the lineup is used.
void ApplySlots(const CmdStartGameDesc& state) {
    if (!GameProgram().IsReplay()) Session().RespawnController()->ApplySyncData(state.RespawnControllerSyncData);
}

// Brings the characters into the battle, then restores the hero states of the snapshot. A hero who
// was dead on the host, for example, is first respawned as a body, which makes its state InBattle,
// and then gets its captured state back. The lookup needs an entry for every hero aboard, which
// the host writes with the same walk over its ships.
void ApplyCharacters(const CmdStartGameDesc& state) {
    ApplySlots(state);
    for (const auto& data : state.CharactersSyncData) Scenario().Respawn().SyncCharacterRespawn(data);
    // Set after the respawns, because every respawn sets the hero's state to InBattle, even for a dead body.
    ForEachHeroAboard([&](DrakarCharacter& hero) { hero.SetState(state.DrakkarCharacterStates[hero.DBID()]); });
}

void ApplyArena(CmdStartGameDesc& state) {
    BattleController& battle = Battle();
    Scenario().SyncSimpleBreakableStates(state.SimpleBreakableStates);
    Scenario().SyncSceneObjectStates(state.SceneObjectStates);
    Scenario().SyncScenarioVariables(state.SyncVariablesData, false); // false: copies them from the message
    battle.RobBuildingController->ApplySyncInfos(state.RobBuildingInfos);
    battle.LootController->SyncLoot(state.LootInfo);
    InteractivObjectManagerExtensions::SyncInteractivObjects(*battle.InteractivObjectManager,
                                                             state.InteractivObjectsInfo.Infos);
    battle.WeaponManager->SyncThrowedWeapons(state.ThrowedWeaponsInfos);
    // Set after the weapons are restored, so the host's counter is what remains, whatever
    // restoring them did to it.
    battle.WeaponManager->LastWeaponUID = state.LastWeaponUID;
    // The respawns are already over, so the host's value stays. The counter has to match the
    // host's, because CmdPrepareResources only tells the client to advance it and sends no new
    // value for it.
    battle.TargetController->LastTargetUid = state.LastTargetUID;
}

void ApplyEffects(const CmdStartGameDesc& state) {
    CharacterEffectManager& effects = *Battle().CharacterEffectManager;
    effects.LastEffectUID = state.LastCharacterEffectUID;
    // Create may return null. Such an effect is skipped without an error, and the others are still
    // applied.
    for (const auto& data : state.CharacterEffectsSyncData)
        if (const auto effect = effects.Create(*data)) effect->ApplySyncData(*data);
}

/// Effects and equipment are applied in several steps, which may lose some health.
void RepairHealth(const ZR_Core::CharacterRespawnData& data) {
    // The character must exist, so this can only run after ApplyCharacters. Example: the snapshot
    // says 80 and the character has 65 after all steps, so health is increased by 15. God mode is
    // off only during the increase and then returns to its earlier value.
    CharacterHuman& human = *Battle().CharacterManager->GetCharacterHuman(data.UID);
    // Refers to the live controller, so the comparison after the increase reads the new health and
    // not an old copy.
    const CharacterHealthController& health = *human.HealthController;
    if (health.CurrentHealth() < data.CurrentHealth) {
        const bool godMode = human.GodMode();
        human.SetGodMode(false);
        human.HealthController->IncreaseHealth(data.CurrentHealth - health.CurrentHealth());
        human.SetGodMode(godMode);
    }
    // Health above the snapshot is never lowered. With 90 instead of 80, the increase is skipped,
    // and this check leads to the exception unless the validation is switched off. When it is off,
    // a remaining difference is accepted silently.
    if (!Character::NeedValidateHealthEquality || Mathf::IsNear(health.CurrentHealth(), data.CurrentHealth)) return;
    // So many decimals keep a tiny difference visible, which rounded numbers in the text would
    // hide.
    constexpr const char* Digits = "0.000000000000000000000000";
    throw base::Exception(
        base::Format("After HACK IncreaseHealth health not increased correct. MaxHealth = {0}; TotalHealth = {1}; "
                     "CurrentHealth = {2}; GodMode = {3}; rd.CurrentHealth = {4}; Callstacks: {5}",
                     base::ToText(health.MaxHealth(), Digits), base::ToText(health.CalcMaxHealth(), Digits),
                     base::ToText(health.CurrentHealth(), Digits), human.GodMode(),
                     base::ToText(data.CurrentHealth, Digits), human.GetLoggingCallstacks()));
}

void ApplyScores(const CmdStartGameDesc& state) {
    ScoreController& scores = *Battle().ScoreController;
    // Marks the three calls below as copying and not as scoring. This flag is separate from the
    // battle's IsSyncing, which covers the whole of ApplyToBattle.
    scores.IsSyncingScores = true;
    for (const auto& item : state.ScoreInfo)
        scores.SyncStartingScores(item.CharacterDBID, item.Scores, item.BonusScore);
    scores.SyncScoreHistoryByTeam(state.ScoreHistoryByTeam);
    scores.SyncCurrentScores(state.Team1Score, state.Team2Score, state.AccountScores);
    scores.IsSyncingScores = false;
}

void ApplyStatistics(const CmdStartGameDesc& state) {
    BattleController& battle = Battle();
    // CreateItems has already received the same spawn and death IDs. Passing them again makes the
    // host's values final after the respawns in between.
    for (const auto& item : state.StatisticsInfo)
        battle.StatisticsController->SyncStatistics(item.CharacterDBID, item.Info, item.SpawnID, item.DeathID);
    for (const auto& item : state.CharacterLogInfo)
        battle.CharacterLogController->SyncCharacterLogs(item.CharacterDBID, item.HitTargetsUID);
    for (const auto& item : state.AccountLogInfo)
        battle.CharacterLogController->SyncAccountLogs(item.AccountID, item.KillsWithoutDeath, item.DeathsWithoutKill,
                                                       item.LastKillerAccountID);
    for (const auto& item : state.BattleStatisticsInfo)
        battle.BattleStatisticsController->SyncStatistics(item.CharacterDBID, item.Info);
}

}

// Everything is read in one go, and the battle must not advance in between. Otherwise the UID
// counters, the characters and the clock would belong to different moments.
void CmdStartGameDesc::Populate(int32_t receiverAccountID) {
    BattleController& battle = Battle();
    LastCharacterEffectUID = battle.CharacterEffectManager->LastEffectUID;
    LastWeaponUID = battle.WeaponManager->LastWeaponUID;
    LastTargetUID = battle.TargetController->LastTargetUid;
    CaptureCharacters(*this, receiverAccountID);
    CaptureScores(*this);
    CaptureStatistics(*this);
    CaptureArena(*this);
    // ApplyToBattle doesn't read this value but takes the start time as an argument.
    StartBattleTime = battle.StartBattleTime();
    // The client sets its clock back to this moment while it applies the effects.
    CurrentBattleTime = battle.CurrBattleTime();
    SessionState = ::Session().SessionState();
}

// Rebuilds the battle from the snapshot. The order matters: every step relies on objects from
// earlier ones, and the steps that copy final numbers come after those that may change them as a
// side effect.
void CmdStartGameDesc::ApplyToBattle(float startBattleTime) {
    BattleController& battle = Battle();
    // Stays set until the last line, so that code called from here can tell copying from real
    // events in the battle.
    battle.IsSyncing = true;
    battle.SetStartBattleTime(startBattleTime);
    battle.FatalityController->FatalityEnabled = FatalityEnabled;
    battle.FatalityController->SyncActivationTimes(FatalityActivationTimes, true); // true: from the message
    // Only updates players whom the session already knows. Others are skipped and not added.
    for (const auto& received : SessionInfoPlayers)
        if (const auto player = Session().GetSessionInfoPlayerByAccount(received->AccountID))
            player->ApplySync(*received);
    CreateItems(*this);
    ApplyBreakablesAndShips(*this);
    ApplyCharacters(*this);
    ApplyArena(*this);
    // A second pass over the same data, which starts only when all characters and the arena are in
    // place.
    for (const auto& data : CharactersSyncData)
        battle.CharacterManager->GetCharacterHuman(data.UID)->PostApplyRespawnData(data);
    ApplySlots(*this); // again, because characters that died before the snapshot have only just died here
    battle.ThrowingManager->ApplyRespawnData(ThrowingInfos);
    // The clock is set back so that everything that effects have done since the snapshot still happens.
    battle.SetStartBattleTime(TimeManager::RealtimeSinceStartup() - CurrentBattleTime);
    ApplyEffects(*this);
    // Example: the snapshot was taken at 90 seconds and the client has been running for 500, so
    // the start was just set to 410. If the real start is 408, this line moves the battle from 90
    // to 92 seconds, and the effects still have those two seconds ahead of them.
    battle.SetStartBattleTime(startBattleTime);
    // Has to follow the effects, because they are among the steps that can cost health.
    for (const auto& data : CharactersSyncData) RepairHealth(data);
    // Comes after the respawns and effects, so the host's scores replace whatever those steps may
    // have counted.
    ApplyScores(*this);
    ApplyStatistics(*this);
    for (const auto& point : ControlPointSyncInfos)
        Scenario().SyncControlPointState(point, /*isInitial*/ true); // no events
    Session().Team1->IsTeamWin = Team1Won;
    Session().Team2->IsTeamWin = Team2Won;
    Session().SessionController->EndReason = BattleEndReason;
    battle.IsSyncing = false;
}

// ---- Players

/// Copies the members that have the same names in the message and the account.
template <class From, class To> static void CopyAccount(const From& from, To& to) {
    // Both directions go through this list, so a new member with equal names needs only one line
    // here. Characters and equipment are copied by the callers, because the equipped items have a
    // different shape in the message.
    to.LocketDescs = from.LocketDescs;
    to.GlyphsLevel = from.GlyphsLevel;
    to.DrakarLevel = from.DrakarLevel;
    to.DrakkarHeadType = from.DrakkarHeadType;
    to.Avatar = from.Avatar;
    to.AccountLevel = from.AccountLevel;
    to.Smileys = from.Smileys;
    to.PlayerTrophies = from.PlayerTrophies;
    to.PlayerTotalBattles = from.PlayerTotalBattles;
    to.PlayerVIPPoints = from.PlayerVIPPoints;
    to.DeltaTrophiesDefeat = from.DeltaTrophiesDefeat;
    to.DeltaTrophiesWin = from.DeltaTrophiesWin;
}

void CmdPlayerAddedDesc::Populate(const ZR_Core::SessionInfoPlayer& player,
                                  const ZR_Core::AccountGameplayInfo& account) {
    SessionInfoPlayer = player.Clone();
    PlayerCharacters = account.Characters;
    PlayerCharactersEquipment = account.CharactersEquipment;
    PlayerCharactersDefaultEquipment = account.CharactersDefaultEquipment;
    // The message may have been filled before, and its old items must not mix with the new ones.
    PlayerCharactersEquipmentItems.Clear();
    for (const auto& [character, items] : account.CharactersEquippedItems) {
        auto& list = PlayerCharactersEquipmentItems.Add(character, {});
        // Drops the dictionary's key, because ToGameplayInfo rebuilds it from the item's DBID. An
        // item stored under 71 must therefore have the DBID 71 itself, or it would return under
        // another key.
        for (const auto& [id, item] : items) list.Add(item);
    }
    CopyAccount(account, *this);
}

// Reverses Populate into a new account. Each list of items becomes a dictionary again, with the
// DBID as its key.
base::Ref<ZR_Core::AccountGameplayInfo> CmdPlayerAddedDesc::ToGameplayInfo() const {
    auto account = base::Make<ZR_Core::AccountGameplayInfo>();
    account->Characters = PlayerCharacters;
    account->CharactersEquipment = PlayerCharactersEquipment;
    account->CharactersDefaultEquipment = PlayerCharactersDefaultEquipment;
    for (const auto& [character, list] : PlayerCharactersEquipmentItems) {
        auto& items = account->CharactersEquippedItems.Add(character, {});
        for (const auto& item : list) items.Add(item.DBID, item);
    }
    CopyAccount(*this, *account);
    return account;
}

static void CmdPlayerAdded(const CmdPlayerAddedDesc& command) {
    // The session gets its own copy of the player, independent of the message.
    Session().AddSessionInfoPlayer(command.SessionInfoPlayer->Clone(), command.ToGameplayInfo());
}

// Registers only the added player. The snapshot has no handler here and is applied through a
// direct call of ApplyToBattle.
void RegisterJoiningHandlers(CmdHandlerContainer& handlers) { FromHost<CmdPlayerAdded>(handlers); }

}
