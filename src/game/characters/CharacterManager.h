#pragma once

#include "game/battle/session/ObjectManager.h"
#include "game/characters/CharacterHuman.h"

/// Owns all characters of a battle, updates them, and determines which ones each team can see.
class CharacterManager : public TargetManager<CharacterHuman> {
public:
    /// The bonus to a character's sight from its effects.
    struct DetectionInfo {
        bool HasRevealEffect = false;
        bool IgnoreInvisibilityModifier = false;
        float RangeModifier = 1;
        float RevealRange = 0;
    };

    using TargetManager::TargetManager;

    ActionNative<CharacterHuman&, CharacterRespawnData&> EventCharacterInit;
    ActionNative<CharacterHuman&> EventCharacterDeInit;
    ActionNative<Character&, const PunchInfo&> EventCharacterDead;
    ActionNative<CharacterHuman&, bool> EventNeedDeregister;

    void Init() override;
    void DeInit() override;
    void Tick() override;
    void LateTick();
    base::Ptr<CharacterHuman> Create(IConfigurationPoint& config) override;
    void Despawn(CharacterHuman& human, bool forceDespawn) { EventNeedDeregister.SafeInvoke(human, forceDespawn); }

    /// All characters, including NPCs.
    const BXList<base::Ptr<CharacterHuman>>& Humans() const { return m_humans; }
    const BXList<base::Ptr<Character>>& NPCCharacters() const { return m_charactersNPC; }
    bool IsPlayerDead(int32_t accountID) const;
    base::Ptr<CharacterHuman> TryGetCharacterHuman(uint32_t uid) const;
    /// Throws KeyNotFoundException for an unknown UID.
    base::Ptr<CharacterHuman> GetCharacterHuman(uint32_t uid) const;
    base::Ptr<CharacterHuman> TryGetCharacterWithEffect(CharacterEffectType type) const;

    const BXDictionary<uint32_t, DetectionInfo>& DetectionInfos() const { return m_detectionInfos; }
    void UpdateDetected();
    void UpdateDetectionInfos();
    bool IsDetected(const CharacterHuman& character, TeamType enemyTeam, bool& detectedByEffect) const;
    bool IsTargetDetectedByEnemy(const CharacterHuman& target, const CharacterHuman& enemy, TeamType enemyTeam,
                                 Vector3f targetTagPosition, bool& detectedByEffect) const;

protected:
    void OnRegister(CharacterHuman& human, IConfigurationPoint& config) override;
    void OnDeregister(CharacterHuman& human) override;

private:
    void DetectAllCharacters();
    void Abandon(CharacterHuman& human);

    BXList<base::Ptr<CharacterHuman>> m_humans;
    BXList<base::Ptr<Character>> m_charactersNPC;
    BXList<base::Ptr<CharacterHuman>> m_deadHumansForDeregister;
    BXDictionary<uint32_t, DetectionInfo> m_detectionInfos;
    float m_detectDistanceSqr = 0;
    float m_drakarDetectDistanceSqr = 0;
    // UpdateDetected does its work in the first frame, and then a few times per second.
    float m_currentTickTime = 0;
    bool m_isFirstUpdate = true;
};
