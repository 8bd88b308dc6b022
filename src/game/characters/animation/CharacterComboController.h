#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/battle/Forward.h"
#include "game/battle/combat/ComboData.h"

/// Tracks a character's attacks through its combos, and chooses the next attack based on its input.
class CharacterComboController : public base::Object {
public:
    using Data = CharacterComboControllerDesc;
    struct ComboCursor {
        int32_t m_curAction = -1; // -2 once this combo no longer matches
        int32_t m_nextAction = -1;
        const Data::Combo* m_desc = nullptr;
    };
    struct Cursor {
        ComboCursor* m_combo = nullptr;
        const Data::Action* m_action = nullptr;
        const Data::ActionInput* m_input = nullptr;
        bool operator==(const Cursor&) const = default;
    };

    ActionNative<const Cursor&> EventGoNextAction;

    void Init(Character& character);
    void DeInit();
    /// Chooses the next attack, if the input continues a combo. Returns true if the choice has changed.
    bool Process(int32_t inputAction);
    /// Starts the next attack. `force` makes no difference.
    const Cursor* GoToNextAction(bool force);
    /// If a battle host decides, only sets the penalty: the host sends the reset.
    void Reset(bool isPenalty);
    void ForceReset(bool isPenalty);
    /// Mode 1 contains the combos with a torch, and mode 0 all others.
    void SwichMode(int32_t mode);
    // Called for hits that aren't blocked. The first counts the attacks that hit, the second the hits on each victim.
    void IncComboCounter() { m_comboCounter++; }
    void IncPunchCount(const Character& victim);
    int32_t GetPunchCount(const Character& victim) const;
    /// Includes attacks that miss.
    int32_t GetAttackCount() const { return m_history.Count(); }
    /// False if the last attack has the same input as the third-last.
    bool CheckVariability() const;
    bool IsLoop() const { return m_curAction && m_curAction->m_action->m_isLoop; }
    /// With a penalty, the character can't attack until its last attack or its reaction to a shock has ended.
    bool IsPenalty() const { return m_penalty; }
    void SetPenalty(bool penalty) { m_penalty = penalty; }
    bool ApplyRespawnData(const BXList<int32_t>& inputActions);
    void GetRespawnComboSync(BXList<int32_t>& inputActions) const { inputActions = m_history; }

    base::Ptr<Character> GetCharacter() const { return m_character; }
    Data& GetDesc() const { return *m_desc; }
    const Cursor* GetCurAction() const { return m_curAction; }
    const Cursor* GetNextAction() const { return m_nextAction; }
    int32_t GetCurMode() const { return m_curMode; }
    int32_t GetComboCounter() const { return m_comboCounter; }
    Data::ActionType GetLastActionType() const { return m_lastActionType; }
    std::unordered_set<int32_t>& GetAttackTasks() const { return m_desc->GetAttackTasks(); }
    std::string GetAdditionalAssertLog(const std::string& prefix) const;

private:
    const Data::ActionInput* FindInput(const Data::Action& action, int32_t inputAction, bool ignoresChain) const;
    void Log(const std::string& message) const;

    base::Ptr<Character> m_character;
    Cursor* m_curAction = nullptr;
    Cursor* m_nextAction = nullptr;
    // m_curAction and m_nextAction point to these.
    Cursor m_actionReserve1;
    Cursor m_actionReserve2;
    int32_t m_curMode = 0;
    bool m_penalty = false;
    int32_t m_comboCounter = 0;
    BXDictionary<base::Ptr<const Character>, int32_t> m_punchCount;
    BXList<int32_t> m_history;
    BXList<BXList<ComboCursor>> m_modes;
    Data::ActionType m_lastActionType = Data::ActionType::Number; // Number means none
    base::Ptr<Data> m_desc;
};
