#pragma once

#include "arena/bots/DefenseController.h"
#include "arena/bots/Formations.h"
#include "arena/bridge/SceneController.h"
#include "engine/assets/Asset.h"
#include "engine/tree/BehaviourTree.h"
#include "game/battle/bots/ICharacterBehaviourListener.h"
#include "game/data/balance/Bots.h"
#include "game/data/kinds/States.h"

namespace Vevozu::Engine::AI {

using ZR_Core::BotDifficultyType;

class SessionController;

/// The types of characters and participants that a tree controls.
ENUM(BehaviourType, int32_t, None, Bot, Companion, NPC, Priest, Knight, Session, Dummy)

BehaviourType ToBehaviourType(UniqueBehaviourType type);

/// Selects the behaviour trees. Made by designers:
///
///     { "type": "BehaviourSettings", "_defaultBehaviour": "res:templates/behaviours/npc",
///       "_behaviourPresets": [ { "_behaviourType": "Bot", "_defaultPrototype": "res:templates/behaviours/bot" } ] }
class BehaviourSettings final : public engine::Asset {
public:
    using Tree = base::Ref<engine::SceneObject>;
    struct PresetDefault {
        BehaviourType _behaviourType{};
        Tree _defaultPrototype;
        RECORD(PresetDefault)
    };
    struct PresetCustom {
        BehaviourType _behaviourType{};
        BotDifficultyType _difficultyType{};
        ArenaType _arenaType{};
        Tree _defaultPrototype;
        RECORD(PresetCustom)
    };

    /// The tree for this arena and difficulty, otherwise that for the behaviour type, otherwise the default.
    Tree SelectBehaviour(ArenaType arena, BehaviourType behaviour, BotDifficultyType difficulty) const;
    RECORD(BehaviourSettings)

private:
    Tree _defaultBehaviour;
    BXList<PresetDefault> _behaviourPresets;
    BXList<PresetCustom> _customPresets;
};

/// Names of the tree variables that code uses.
struct BehaviourUtils {
    static constexpr const char* WayPoints = "Way Points";
    static constexpr const char* FrontalPatrol = "Frontal Patrol"; ///< true for guards that come out of a building
    static constexpr const char* PatrolRadius = "Patrol Radius";
    static constexpr const char* ActiveCompanionMode = "Active Companion Mode";
    static constexpr const char* TutorialMode = "In Tutorial Mode";
    static constexpr const char* DefensePoint = "Defense Point";
    static constexpr const char* CommandResponseCooldownLeft = "Response Cooldown Left";

    /// True if the character's tree executes the command. All other commands are executed by the participant's tree.
    static bool IsExecutedDirectlyByPlayer(BattleCommandType type);
    /// Does nothing if the tree has no variable of this name and type.
    static void SetVariable(engine::BehaviourTree& tree, std::string_view name,
                            const ZR_Core::Interfaces::BehaviourValue& value);
};

/// Owns the behaviour trees of a battle and ticks them: one for each NPC, one for each participant, and two for each of
/// a participant's characters. Runs where the battle's logic runs. The decisions of bots go to the listener, which
/// handles them like the input of players.
class BehaviourManager final : public IBots {
public:
    using BehaviourValue = ZR_Core::Interfaces::BehaviourValue;
    static constexpr const char* ContainerPath = "CharacterBehaviours";
    static constexpr const char* BehaviourSettingsPath = "Templates/Behaviours/Settings/Behaviour Settings";

    BehaviourManager();
    ~BehaviourManager() override;

    NpcFormationController NpcFormations;
    DefenseController DefenseGroups{*this};
    base::Ptr<ICharacterBehaviourListener> Listener; ///< null: the decisions of bots are ignored

    void Init(::BattleController& battleController) override;
    void DeInit() override;
    void Tick() override;
    void SetListener(ICharacterBehaviourListener& listener) override { Listener = &listener; }
    void RemoveListener() override { Listener = nullptr; }

    void AddCommand(BattleCommandType type, Vector3f point, SessionInfoPlayer& commander,
                    const BXList<int32_t>& targetPlayers) override;
    void SetSessionVariableForAll(std::string_view name, const BehaviourValue& value) override;
    void SetNpcVariableForAll(std::string_view name, const BehaviourValue& value) override;
    void SetNpcVariable(uint32_t characterUID, std::string_view name, const BehaviourValue& value);
    void ChangeDefenseTarget(int32_t groupId, Vector3f point) override {
        DefenseGroups.ChangeDefenseTarget(groupId, point);
    }
    void ForceSwitchBotBehaviour(int32_t accountId) override;
    bool IsBotEnabled(int32_t accountId) const override;

    /// Returns a loaded but disabled tree, whose variables have their initial values. The caller has to give it back.
    engine::BehaviourTree& TakeCharacterBehaviour(BehaviourType type);
    void ReturnCharacterBehaviour(engine::BehaviourTree& tree, BehaviourType type);

private:
    void StopFighting();
    engine::BehaviourTree& InstantiateBehaviour(BehaviourType type);
    static void ApplyBalance(engine::BehaviourTree& tree, const std::string& templateName);
    void OnCharacterRegistered(CharacterHuman& character, CharacterRespawnData& point);
    void OnCharacterDeregister(CharacterHuman& character);
    void OnBreakableRegistered(BreakableBase& breakable);
    void OnBreakableDeregister(BreakableBase& breakable);
    void OnSessionInfoPlayerRegistered(SessionInfoPlayer& player);
    void OnSessionInfoPlayerDeregistered(SessionInfoPlayer& player);

    BXDictionary<int32_t, base::Ref<SessionController>> _behavioursBySession;                           // by account ID
    BXDictionary<uint32_t, base::Ref<CharacterController>> _behavioursByNpc;                            // by UID
    BXDictionary<BehaviourType, BXList<engine::Handle<engine::BehaviourTree>>> _cachedBehavioursByType; // unused trees
    // Filled and cleared by each Tick. These lists are only members so that their memory is reused.
    BXList<base::Ref<SessionController>> m_tickingSessions;
    BXList<base::Ref<CharacterController>> m_tickingNpcs;
    base::Ref<BehaviourSettings> _behaviourSettings;
    bool m_isBattleDecided = false;
    base::Ptr<::BattleController> _battleController;
    engine::Handle<engine::SceneObject> _behaviourContainer;
    Subscriptions m_subscriptions;
};

}
