#pragma once

#include "core/collections/BXList.h"
#include "game/battle/combat/CharacterConfiguration.h"
#include "game/data/kinds/Combat.h"

#include <optional>
#include <unordered_set>

/// The attack combos of a character type, with its own weapons and with a torch.
class CharacterComboControllerDesc : public base::Object {
public:
    INNER_ENUM(ActionType, uint8_t, Regular, Final, PreMaster, Combo, ComboFin, Master, MasterFin, GrandMaster,
               GrandMasterFin, Fatality, Number)
    struct Task {
        int32_t m_id = -1;
        int32_t m_startPoint = 0; // the number of a start marker in the animation
    };
    /// How gory a kill can look.
    struct GoreGroup {
        std::string m_goreName;
        float m_minValue = 0;     // how many attacks of the combo must have hit
        uint8_t m_goreChance = 0; // percent
        CharacterPart m_cutoff{}; // parts that fly off
        CharacterPart m_precut{}; // parts that stay on the body, as separate meshes
        CharacterPart m_hide{};   // parts that disappear
    };
    struct DeadGore {
        BXList<GoreGroup> m_groups; // the highest m_minValue first
        /// Head, arms and legs come off.
        static const DeadGore& MaxGore();
        /// `value` is the number of attacks that have hit, and `chance` a random percentage.
        const GoreGroup* FindGoreGroup(float value, int32_t chance) const;
    };
    struct ActionInput {
        int32_t m_input = -1; // a CharacterAction
        bool m_requiresComboChain = false;
        BXList<Task> m_tasks;
        std::optional<DeadGore> m_deadGore;
    };
    struct Action {
        ActionType m_type = ActionType::Regular;
        int32_t m_mayJump = -1; // the action to try if the input doesn't fit this one; -1 for none
        bool m_isLoop = false;
        float m_power = 0;
        float m_stamina = 0;
        BXList<ActionInput> m_inputs;
    };
    struct Combo {
        BXList<Action> m_actions;
    };
    struct SuperAttack {
        int32_t m_startTaskID = -1;
        int32_t m_endTaskID = -1;
        std::optional<DeadGore> m_deadGore;
    };
    struct SuperAttacks {
        float m_power = 0;
        float m_stamina = 0;
        float m_staminaBurn = 0;
        float m_amplifier = 0;
        BXList<SuperAttack> m_attacks;
    };
    struct Mode {
        SuperAttacks m_super;
        BXList<Combo> m_combos;
    };

    void Init(CharacterViewType type);
    void InitFromBin(CharacterViewType type);
    void InitFromXML(CharacterViewType type);
    void SaveAsBin() const;
    /// Logs each attack whose animation lacks the markers of an attack, or has those of a hit reaction. Returns false
    /// if there are any.
    bool CheckAttackMarkers() const;
    std::string GetBinPath() const;
    std::string GetXmlPath() const;
    const BXList<Mode>& GetModes() const { return m_modes; }
    std::unordered_set<int32_t>& GetAttackTasks() { return m_attackTasks; }
    /// The number of modes. Mode 0, "Main", is for the character's own weapons, and mode 1 for a torch.
    static int32_t GetArmingTypeNumber(CharacterViewType type);
    /// Returns the index of the mode with this name. If there is none, logs the name and returns an invalid index.
    static int32_t GetArmingTypeByName(CharacterViewType type, std::string_view name);

private:
    void CollectAttackTasks();

    std::unordered_set<int32_t> m_attackTasks;
    BXList<Mode> m_modes;
    CharacterViewType m_type = CharacterViewType::Swordsman;
};
