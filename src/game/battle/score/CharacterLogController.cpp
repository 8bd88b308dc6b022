/*
 * Keeps the times of hits per character, the streaks per account and the times of lost torches per
 * bearer. Punches and deaths update the first two, and RecordTorchLost fills the third.
 * IsMadeAnyHit and IsTorchBearer compare a stored time with the character's latest received punch
 * and accept a gap of up to m_hitValidTime, which Init reads from the battle settings.
 */
#include "game/battle/score/CharacterLogController.h"

#include "core/diagnostics/Assert.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/data/balance/BattleBalance.h"

namespace ZR_Core::Controllers {

void CharacterLogController::Init(BattleController& battleController) {
    m_hitValidTime = static_cast<float>(GameProgram().BattleSettings()->ActionScoreValues.HitValidTime);
    m_characters.Start(
        *battleController.CharacterManager, [this](CharacterHuman& character, Subscriptions& subscriptions) {
            if (character.IsNPC()) return;
            // Adds an empty log only if there is none, so streaks that were restored or earned
            // with another character of the account survive.
            m_accountLogs.GetOrAdd(character.AccountID());
            SyncCreateItems(character.AccountID(), character.DBID);
            subscriptions.Add(character.EventCharacterPunch, Method<&CharacterLogController::OnCharacterPunch>(this));
        });
    m_subscriptions = std::make_unique<Subscriptions>();
    // Deaths are observed at the manager instead of per character, so the handler itself must sort
    // out who counts.
    m_subscriptions->Add(battleController.CharacterManager->EventCharacterDead,
                         Method<&CharacterLogController::OnCharacterDead>(this));
}

void CharacterLogController::DeInit() {
    m_subscriptions.reset();
    m_characters.Stop();
    m_characterLogs.Clear();
    m_accountLogs.Clear();
    m_lostTorches.Clear();
}

/// Uses the host's time of the hit, so that all participants agree. Some abilities and glyphs cost their user health,
/// which isn't a hit.
void CharacterLogController::OnCharacterPunch(Character& attacker, Character& target, PunchInfo& punch) {
    if (&attacker == &target) return;
    // A later hit on the same target overwrites the earlier one, so only the latest time decides
    // about an assist.
    m_characterLogs[attacker.DBID].HitTargets.Set(target.UID(), punch.m_punchTime);
}

void CharacterLogController::OnCharacterDead(Character& character, const PunchInfo& punch) {
    const auto killer = punch.m_enemy;
    const bool isByPlayer = killer && killer->IsPlayer();
    if (character.IsPlayer()) {
        if (AccountLogItem* victim = m_accountLogs.Find(character.AccountID())) {
            victim->DeathsWithoutKill++;
            // Any death ends the kill streak, whoever caused it. LastKillerAccountID changes only
            // if a player did, and otherwise keeps the previous killer.
            victim->KillsWithoutDeath = 0;
            if (isByPlayer) victim->LastKillerAccountID = killer->AccountID();
        }
    }
    // Deaths without a player as killer, and kills within one account, leave the killer's streaks
    // alone.
    if (!isByPlayer || killer->AccountID() == character.AccountID()) return;
    AccountLogItem* log = m_accountLogs.Find(killer->AccountID());
    // Killing a companion extends the killer's streak, although a companion's death doesn't touch
    // its owner's log above.
    if (!log || !character.IsPlayerOrCompanion()) return;
    log->KillsWithoutDeath++;
    log->DeathsWithoutKill = 0;
}

bool CharacterLogController::IsMadeAnyHit(const Character& attacker, const Character& target) const {
    const CharacterLogItem* log = m_characterLogs.Find(attacker.DBID);
    if (!log) {
        BX::Core::Assert::Throw(
            base::Format("Character log for character DBID = {0} has not been found", attacker.DBID));
        return false;
    }
    const float* time = log->HitTargets.Find(target.UID());
    // Measured from the target's last punch, not from the current time, so a late query gives the
    // same answer. If the valid time were 10, a hit at 50 would count for a final punch at 58 (gap
    // 8) but not at 61 (gap 11).
    return time && target.ReceivePunch.m_punchTime - *time <= m_hitValidTime;
}

bool CharacterLogController::IsTorchBearer(const Character& character) const {
    if (character.HasTorch()) return true;
    const float* lossTime = m_lostTorches.Find(character.UID());
    // If the bearer lost the torch to the last hit itself, the gap is 0 and it still counts.
    return lossTime && character.ReceivePunch.m_punchTime - *lossTime <= m_hitValidTime;
}
void CharacterLogController::RecordTorchLost(const Character& bearer) {
    // Takes the time from ReceivePunch, so the hit that cost the torch must already be stored
    // there when this is called.
    m_lostTorches.Set(bearer.UID(), bearer.ReceivePunch.m_punchTime);
}

// Covers all characters of the account and ignores the valid time, unlike IsMadeAnyHit.
bool CharacterLogController::HasAccountHit(int32_t accountID, const Character& target) const {
    return std::ranges::any_of(m_characterLogs, [&](const auto& hero) {
        return hero.Value.AccountID == accountID && hero.Value.HitTargets.ContainsKey(target.UID());
    });
}

void CharacterLogController::SyncCreateItems(int32_t accountID, int32_t characterDBID) {
    // Sets the account even on an existing log, but keeps the hits in it.
    m_characterLogs.GetOrAdd(characterDBID).AccountID = accountID;
}

void CharacterLogController::SyncCharacterLogs(int32_t characterDBID, const BXDictionary<uint32_t, float>& hitTargets) {
    m_characterLogs[characterDBID].HitTargets = hitTargets;
}

void CharacterLogController::SyncAccountLogs(int32_t accountID, int32_t killsWithoutDeath, int32_t deathsWithoutKill,
                                             int32_t lastKillerAccountID) {
    m_accountLogs.Set(accountID, {killsWithoutDeath, deathsWithoutKill, lastKillerAccountID});
}

}
