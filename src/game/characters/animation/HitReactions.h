#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/combat/PunchInfo.h"
#include "game/data/kinds/CharacterKinds.h"

#include <array>
#include <unordered_set>

/// The properties of each attack of a character type.
class AttacksInfo : public base::Object {
public:
    struct Info {
        AttackGraphicEffectType m_graphicEffectName{};
        PunchType m_punchType = PunchType::Number; // none
        // Factors for the angle and the range of the weapon.
        float m_sectorAngle = 1;
        float m_sectorRange = 1;
    };

    void InitFromBin(CharacterViewType charType);
    void InitFromXML(CharacterViewType charType);
    void SaveAsBin(CharacterViewType charType) const;
    const BXDictionary<int32_t, Info>& Attacks() const { return m_attacks; }
    /// Returns null and logs an assertion if the task isn't an attack.
    base::Ptr<const Info> GetInfo(int32_t taskId) const;
    static std::string GetBinPath(CharacterViewType charType);
    static std::string GetXmlPath(CharacterViewType charType);

private:
    BXDictionary<int32_t, Info> m_attacks;
};

/// How characters react to each type of hit, and how they die from it.
class PunchToHitInfo : public base::Object {
public:
    enum Side : int32_t { Front, Back, Left, Right, Numder };

    void Init(CharacterViewType charType);
    void InitFromBin(CharacterViewType charType);
    void InitFromXML(CharacterViewType charType);
    void SaveAsBin() const;
    /// The side of the victim on which the enemy is.
    static Side GetSide(const Character& victim, const Character& enemy);
    /// The task with which a character reacts to a hit from this side.
    int32_t GetTaskToExec(int32_t side, const PunchInfo& punchInfo) const;
    /// Alternates between the available tasks.
    int32_t GetDeadTaskId(PunchType punchType);
    std::string GetBinPath() const;
    std::string GetXmlPath() const;

    using Tasks = std::unordered_set<int32_t>;
    Tasks& GetHitTasks() { return m_hitTasks; }
    const Tasks& GetHitTasks() const { return m_hitTasks; }
    const Tasks& GetHitBlockTasks() const { return m_hitBlockTasks; }
    const Tasks& GetDeadTasks() const { return m_deadTasks; }
    const auto& GetHitMap() const { return m_punchToHitMap; }
    const auto& GetHitBlockMap() const { return m_punchToHitBlockMap; }
    const auto& GetDeadMap() const { return m_punchToDeadMap; }

private:
    void CollectHitTasks();
    void CheckDefault() const;

    CharacterViewType m_charType{};
    Tasks m_hitTasks;
    Tasks m_hitBlockTasks;
    Tasks m_deadTasks;
    std::array<BXDictionary<PunchType, int32_t>, Numder> m_punchToHitMap;
    std::array<BXDictionary<PunchType, int32_t>, Numder> m_punchToHitBlockMap;
    BXDictionary<PunchType, BXList<int32_t>> m_punchToDeadMap;
    int32_t m_curDeadTask = 0;
};

bool IsRegular(const PunchInfo& punch);
bool IsLeft(const PunchInfo& punch);
bool IsStunning(const PunchInfo& punch);
bool IsNotLockable(const PunchInfo& punch); ///< can't be blocked
bool IsShot(const PunchInfo& punch);
bool IsDeflected(const PunchInfo& punch);
bool IsFearWave(const PunchInfo& punch);
bool IsAbilityCooldownDecrease(const PunchInfo& punch);
/// True if the victim turns towards the attacker.
bool IsRequireRotateToEnemy(const PunchInfo& punch);
