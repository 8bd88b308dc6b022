/*
 * Creates the characters of a battle, updates them each tick, removes the dead and works out which
 * teams can see whom. Create registers a character, which puts it into m_humans, the list that
 * visibility and some lookups work on. Tick first refreshes visibility, then updates the
 * characters and despawns those whose dead mode is ready for it. Visibility runs on a timer in two
 * steps: UpdateDetectionInfos gathers what the characters' effects reveal, and DetectAllCharacters
 * uses this to test each character against the enemy teams.
 */
#include "game/characters/CharacterManager.h"

#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/TryTo.h"
#include "game/battle/world/Drakar.h"
#include "game/data/balance/BattleBalance.h"
#include "game/effects/CharacterEffect.h"

namespace {

constexpr float DetectionPeriod = 0.3f;
constexpr CharacterManager::DetectionInfo NoDetectionEffects;

}

void CharacterManager::Init() {
    TargetManager::Init();
    const auto settings = GameProgram().BattleSettings();
    // Distances are kept squared, to be compared with squared lengths: a distance of 20 is stored
    // as 400.
    m_detectDistanceSqr = settings->DetectDistance * settings->DetectDistance;
    m_drakarDetectDistanceSqr = static_cast<float>(settings->DrakarDetectDistance * settings->DrakarDetectDistance);
}

void CharacterManager::DeInit() {
    m_detectionInfos.Clear();
    TargetManager::DeInit();
}

base::Ptr<CharacterHuman> CharacterManager::Create(IConfigurationPoint& config) {
    const auto& data = PointAs<CharacterRespawnData>(config);
    const auto human = base::Make<CharacterHuman>();
    human->ApplyTemplate(
        ZR_Core::Managers::BalanceManager::Instance().GetCharacterBalance(data.ViewType)->CharacterHuman);
    try {
        Register(human, config);
    } catch (...) { // a snapshot can describe a character that can't be created
        // Character::Init marks the character as registered near its end. Before that, DeInit
        // can't run, because it dereferences members such as HealthController that Init may not
        // have created yet.
        if (human->IsRegistered())
            DeregisterImmediate(*human);
        else
            Abandon(*human);
        throw;
    }
    return human;
}

/// Drops a character whose Init has failed, because it can't be removed the regular way.
void CharacterManager::Abandon(CharacterHuman& human) {
    Character::DestroyControllerFunc.SafeInvoke(human);
    Drop(human);
    // The UID may belong to another target, for example if the failed character was a duplicate.
    // That target's entry must stay.
    if (TargetController->TryGetUidTarget(human.UID()) == &human) TargetController->OnAfterDeregister(human);
}

void CharacterManager::OnRegister(CharacterHuman& human, IConfigurationPoint& config) {
    TargetManager::OnRegister(human, config);
    if (human.IsNPC()) m_charactersNPC.Add(&human);
    m_humans.Add(&human);
}

void CharacterManager::OnDeregister(CharacterHuman& human) {
    TargetManager::OnDeregister(human);
    m_charactersNPC.Remove(&human);
    m_humans.Remove(&human);
}

void CharacterManager::Tick() {
    UpdateDetected();
    for (int32_t i = 0; i < Objects.Count(); i++) {
        // The reference keeps the character alive during its own Tick and the dead mode check
        // after it, even if it's removed from Objects meanwhile.
        const base::Ref<CharacterHuman> human = Objects[i];
        if (!human->NeedDeregister) TryTo(*human, [&] { human->Tick(); });
        const auto& deadMode = *human->Locomotion().ModeDead;
        if (deadMode.IsActive() && deadMode.ReadyForDeregister) m_deadHumansForDeregister.Add(human);
    }
    // Done after the loop, so that these removals don't shift the indices while it runs.
    for (const auto& human : m_deadHumansForDeregister) TryTo(*human, [&] { Despawn(*human, /*forceDespawn*/ false); });
    m_deadHumansForDeregister.Clear();
    TargetManager::Tick();
}

void CharacterManager::LateTick() {
    for (int32_t i = 0; i < Objects.Count(); i++) {
        const base::Ref<CharacterHuman> human = Objects[i];
        TryTo(*human, [&] { human->LateTick(); });
    }
}

bool CharacterManager::IsPlayerDead(int32_t accountID) const {
    // A result of false can also mean that no character was found: once a dead player's character
    // is deregistered, it no longer counts as dead.
    const auto* human =
        m_humans.Find([=](const auto& human) { return human->IsPlayer() && human->AccountID() == accountID; });
    return human && (*human)->Dead();
}

base::Ptr<CharacterHuman> CharacterManager::TryGetCharacterHuman(uint32_t uid) const {
    return TargetController->TryGetUidTarget<CharacterHuman>(uid);
}

base::Ptr<CharacterHuman> CharacterManager::GetCharacterHuman(uint32_t uid) const {
    return TargetController->GetUidTarget<CharacterHuman>(uid);
}

base::Ptr<CharacterHuman> CharacterManager::TryGetCharacterWithEffect(CharacterEffectType type) const {
    const auto* human = m_humans.Find([=](const auto& human) { return human->HasEffect(type); });
    return human ? *human : nullptr;
}

// ---- Visibility

void CharacterManager::UpdateDetected() {
    m_currentTickTime += TimeManager::DeltaTime;
    const bool isDue = m_currentTickTime > DetectionPeriod;
    if (isDue) m_currentTickTime = 0;
    // The first update doesn't wait for the period. With ticks of 0.25 s, the first tick updates
    // because of the flag, the second because 0.5 exceeds 0.3. The timer then restarts at 0, not
    // at the excess of 0.2.
    if (!isDue && !std::exchange(m_isFirstUpdate, false)) return;
    UpdateDetectionInfos();
    if (GameProgram().IsLocalBattleLogic() || GameProgram().IsReplay()) DetectAllCharacters();
}

/// Uses HostPosition, because in replays, Position follows it with a delay.
void CharacterManager::DetectAllCharacters() {
    for (int32_t i = 0; i < m_humans.Count(); i++) {
        CharacterHuman& human = *m_humans[i];
        const TeamType team = human.TeamUID();
        TeamType seenBy = team | TeamType::Neutral;
        bool byEffect = false;
        for (const TeamType enemy : {TeamType::Team1, TeamType::Team2}) {
            if (enemy == team) continue;
            bool detectedByEffect = false;
            // IsDetected must come first: with ForceDetected in front, a forced character would
            // skip the call, and DetectedByEffect would miss an effect that reveals it.
            if (!IsDetected(human, enemy, detectedByEffect) && !human.ForceDetected) continue;
            seenBy |= enemy;
            byEffect |= detectedByEffect;
        }
        human.SetDetected(seenBy);
        human.DetectedByEffect = byEffect;
    }
}

void CharacterManager::UpdateDetectionInfos() {
    m_detectionInfos.Clear();
    for (const auto& human : m_humans) {
        if (IsNeutral(human->TeamUID())) continue;
        DetectionInfo info;
        for (const auto& effect : human->CharacterEffects) {
            const auto* reveal = effect->As<ICharacterEffectRadarReveal>();
            if (!reveal) continue;
            info.HasRevealEffect = true;
            // Effects are merged: if one of them ignores invisibility, this holds for the largest
            // reveal range, even if another effect supplies that range.
            info.IgnoreInvisibilityModifier |= reveal->IgnoreInvisibilityModifier();
            info.RevealRange = Mathf::Max(info.RevealRange, reveal->RevealRange());
            info.RangeModifier += reveal->DetectionRangeFraction();
        }
        m_detectionInfos.Set(human->UID(), info);
    }
}

bool CharacterManager::IsDetected(const CharacterHuman& character, TeamType enemyTeam, bool& detectedByEffect) const {
    detectedByEffect = false;
    const Vector3f position = character.HostPosition();
    const auto& drakars = GameProgram().BattleController()->DrakarManager->Objects;
    // This check ignores obstacles and doesn't count as an effect, so the loop below may still go
    // on for a character that is already seen.
    bool isSeen = drakars.Exists([&](const auto& drakar) {
        return drakar->IsValid() && drakar->TeamType == enemyTeam &&
               (drakar->Position() - position).sqrMagnitude() <=
                   drakar->DetectionRangeModifier * m_drakarDetectDistanceSqr * character.InvisibilityRangeModifier;
    });
    const Vector3f tagPosition = character.TagDetected(); // the head, or the middle if the character isn't displayed
    for (const auto& enemy : m_humans) {
        // The compound assignment calls the function even if isSeen is already true, so a later
        // enemy can still set detectedByEffect.
        isSeen |= IsTargetDetectedByEnemy(character, *enemy, enemyTeam, tagPosition, detectedByEffect);
        // Whether an effect has detected the character matters only for characters that are hard to see.
        if (isSeen && (detectedByEffect || character.InvisibilityRangeModifier >= 1)) return true;
    }
    return isSeen;
}

bool CharacterManager::IsTargetDetectedByEnemy(const CharacterHuman& target, const CharacterHuman& enemy,
                                               TeamType enemyTeam, Vector3f targetTagPosition,
                                               bool& detectedByEffect) const {
    if (enemy.TeamUID() != enemyTeam) return false;
    const DetectionInfo* found = m_detectionInfos.Find(enemy.UID());
    const DetectionInfo& info = found ? *found : NoDetectionEffects;
    const float distance = Vector3f::Distance(enemy.HostPosition(), target.HostPosition());
    float modifier = target.InvisibilityRangeModifier;
    bool viaEffect = false;
    if (info.HasRevealEffect && distance < info.RevealRange) {
        // Within the reveal range, neither the normal distance nor obstacles matter.
        if (info.IgnoreInvisibilityModifier || modifier > 0) return detectedByEffect = true;
        // The effect makes a completely invisible target as visible as any other.
        viaEffect = true;
        modifier = 1;
    }
    // The modifiers scale the squared distance. With a detection distance of 20, a modifier of
    // 0.25 and a RangeModifier of 1, the limit is 0.25 * 400 = 100, which is a distance of 10.
    // With a modifier of 0, any distance above 0 is too far.
    if (distance * distance > modifier * m_detectDistanceSqr * info.RangeModifier) return false;
    if (GameProgram().SceneController()->ScenarioManager()->Zones().HasLocationHit(targetTagPosition,
                                                                                   enemy.TagDetected()))
        return false; // an obstacle hides the target
    detectedByEffect |= viaEffect;
    return true;
}
