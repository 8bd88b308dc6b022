/*
 * Creates, ticks and recycles the behaviour trees of bots. Init subscribes to characters,
 * breakables and participants, and the handlers at the end of the file fill the dictionaries that
 * Tick goes through. Trees of characters return to a cache by type when their character leaves,
 * while those of participants are destroyed. DeInit undoes Init and has to run before the session
 * and the battle controller go away.
 */
#include "arena/bots/BehaviourManager.h"

#include "arena/bots/SessionController.h"
#include "base/Describe.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterManager.h"

namespace Vevozu::Engine::AI {

DESCRIBE(BehaviourSettings::PresetDefault, _behaviourType, _defaultPrototype)
DESCRIBE(BehaviourSettings::PresetCustom, _behaviourType, _difficultyType, _arenaType, _defaultPrototype)
DESCRIBE(BehaviourSettings, Base<engine::Asset>, _defaultBehaviour, _behaviourPresets, _customPresets)

using ZR_Core::Managers::BalanceManager;

// Types without a counterpart become None, which SelectBehaviour treats like any other type:
// without a preset for it, the default tree is used.
BehaviourType ToBehaviourType(UniqueBehaviourType type) {
    switch (type) {
    case UniqueBehaviourType::Priest: return BehaviourType::Priest;
    case UniqueBehaviourType::Knight: return BehaviourType::Knight;
    case UniqueBehaviourType::Dummy: return BehaviourType::Dummy;
    default: return BehaviourType::None;
    }
}

BehaviourSettings::Tree BehaviourSettings::SelectBehaviour(ArenaType arena, BehaviourType behaviour,
                                                           BotDifficultyType difficulty) const {
    // A custom preset has to match in all three fields.
    const auto* custom = _customPresets.Find([&](const PresetCustom& preset) {
        return preset._difficultyType == difficulty && preset._arenaType == arena && preset._behaviourType == behaviour;
    });
    // A preset whose prototype was left empty counts as missing, so the search goes on to the more
    // general choices.
    if (custom && custom->_defaultPrototype) return custom->_defaultPrototype;
    const auto* preset =
        _behaviourPresets.Find([&](const PresetDefault& candidate) { return candidate._behaviourType == behaviour; });
    // InstantiateBehaviour dereferences the result, so _defaultBehaviour has to be set unless the
    // presets cover each type that is requested.
    return preset && preset->_defaultPrototype ? preset->_defaultPrototype : _defaultBehaviour;
}

bool BehaviourUtils::IsExecutedDirectlyByPlayer(BattleCommandType type) {
    return type == BattleCommandType::Attack || type == BattleCommandType::Defend || type == BattleCommandType::Move;
}

template <class V>
static void SetTreeVariable(engine::BehaviourTree& tree, std::string_view name, typename V::ValueType value) {
    if (V* variable = tree.Variable<V>(name)) variable->Value = value;
}

void BehaviourUtils::SetVariable(engine::BehaviourTree& tree, std::string_view name,
                                 const ZR_Core::Interfaces::BehaviourValue& value) {
    // The type held by the value selects the type of the variable. An int32_t 3 sets a SharedInt
    // but leaves a SharedFloat of the same name unchanged, as numbers aren't converted.
    struct Setter {
        engine::BehaviourTree& Tree;
        std::string_view Name;
        void operator()(bool flag) const { SetTreeVariable<engine::SharedBool>(Tree, Name, flag); }
        void operator()(int32_t number) const { SetTreeVariable<engine::SharedInt>(Tree, Name, number); }
        void operator()(float fraction) const { SetTreeVariable<engine::SharedFloat>(Tree, Name, fraction); }
        void operator()(Vector3f point) const { SetTreeVariable<engine::SharedVector3>(Tree, Name, point); }
    };
    std::visit(Setter{tree, name}, value);
}

// ---- Lifetime

BehaviourManager::BehaviourManager() = default;
// Defined here because the header only declares SessionController, and its full type is needed to
// destroy the dictionaries.
BehaviourManager::~BehaviourManager() = default;

void BehaviourManager::Init(::BattleController& battleController) {
    _battleController = &battleController;
    // Reset for each battle, otherwise StopFighting would do nothing in the second one.
    m_isBattleDecided = false;
    // A container that is already in the scene is reused.
    _behaviourContainer = engine::Scene::Find(ContainerPath);
    if (!_behaviourContainer) _behaviourContainer = engine::Scene::Create(ContainerPath);
    _behaviourSettings = engine::Resources::Load<BehaviourSettings>(BehaviourSettingsPath);
    // Without local logic nothing is subscribed. The dictionaries then stay empty, and the other
    // methods find no controllers to work on.
    if (!GameProgram().IsLocalBattleLogic()) return;
    m_subscriptions.Add(battleController.CharacterManager->EventCharacterInit,
                        Method<&BehaviourManager::OnCharacterRegistered>(this));
    m_subscriptions.Add(battleController.CharacterManager->EventCharacterDeInit,
                        Method<&BehaviourManager::OnCharacterDeregister>(this));
    battleController.BreakableManager->StartObjectCollection(Method<&BehaviourManager::OnBreakableRegistered>(this),
                                                             Method<&BehaviourManager::OnBreakableDeregister>(this));
    GameProgram().Session()->StartCollectionSessionInfoPlayer(
        Method<&BehaviourManager::OnSessionInfoPlayerRegistered>(this),
        Method<&BehaviourManager::OnSessionInfoPlayerDeregistered>(this));
}

void BehaviourManager::DeInit() {
    // Has to give the same answer as in Init, so that exactly the subscriptions made there are
    // removed.
    if (GameProgram().IsLocalBattleLogic()) {
        GameProgram().Session()->StopCollectionSessionInfoPlayer(
            Method<&BehaviourManager::OnSessionInfoPlayerRegistered>(this),
            Method<&BehaviourManager::OnSessionInfoPlayerDeregistered>(this));
        _battleController->BreakableManager->StopObjectCollection(
            Method<&BehaviourManager::OnBreakableRegistered>(this),
            Method<&BehaviourManager::OnBreakableDeregister>(this));
        m_subscriptions.Clear();
    }
    // Controllers hold a reference to this manager, so they are disposed while DefenseGroups,
    // NpcFormations and the settings still exist.
    const auto disposeAll = [](auto& controllers) {
        for (const auto& [key, controller] : controllers) {
            controller->Dispose();
            engine::Destroy(controller->BehaviourTree->GetObject());
        }
        controllers.Clear();
    };
    disposeAll(_behavioursByNpc);
    disposeAll(_behavioursBySession);
    // Comes after the controllers, so that trees given back while those are disposed are destroyed
    // too. The check skips trees that the scene has already destroyed.
    for (const auto& [type, trees] : _cachedBehavioursByType)
        for (const auto& tree : trees)
            if (tree) engine::Destroy(tree->GetObject());
    _cachedBehavioursByType.Clear();
    DefenseGroups.Dispose();
    NpcFormations.Dispose();
    if (_behaviourSettings) engine::Resources::Unload(*_behaviourSettings);
    _behaviourSettings = nullptr;
    _battleController = nullptr;
    _behaviourContainer = nullptr;
}

/// Ticks a copy, since controllers of characters that die during a tick are removed from the dictionary.
template <class K, class T>
static void TickAll(const BXDictionary<K, base::Ref<T>>& controllers, BXList<base::Ref<T>>& ticking) {
    // Removes anything left over if an exception cut an earlier tick short.
    ticking.Clear();
    for (const auto& [key, controller] : controllers) ticking.Add(controller);
    // A controller that was removed by an earlier one in this loop is still in the list, which
    // keeps it alive, but it is disposed and must not tick. Controllers added meanwhile first tick
    // next time.
    for (const auto& controller : ticking)
        if (!controller->IsDisposed()) controller->Tick();
    // Drops the references, so that removed controllers aren't kept until the next tick.
    ticking.Clear();
}

void BehaviourManager::Tick() {
    // Once the session is finished, no tree is ticked any more. Until then, participants tick
    // before NPCs.
    if (IsAnyFinish(GameProgram().Session()->SessionState())) return StopFighting();
    TickAll(_behavioursBySession, m_tickingSessions);
    TickAll(_behavioursByNpc, m_tickingNpcs);
}

/// Stops all bots when the battle is decided. Otherwise, they would fight on until the result is shown.
void BehaviourManager::StopFighting() {
    // Tick comes here on each call after the end, but the controllers are told just once.
    if (std::exchange(m_isBattleDecided, true)) return;
    for (const auto& [account, participant] : _behavioursBySession) participant->StopFighting();
    for (const auto& [uid, npc] : _behavioursByNpc) npc->StopFighting();
}

// ---- For other code

void BehaviourManager::AddCommand(BattleCommandType type, Vector3f point, SessionInfoPlayer& commander,
                                  const BXList<int32_t>& targetPlayers) {
    // Accounts without a controller are skipped.
    for (const int32_t account : targetPlayers)
        if (const auto* controller = _behavioursBySession.Find(account))
            (*controller)->Commands->QueueCommand(type, point, commander);
}

// Reaches the participants' own trees, not those of their characters. Participants that register
// later start with the values of their template and the balance.
void BehaviourManager::SetSessionVariableForAll(std::string_view name, const BehaviourValue& value) {
    for (const auto& [account, controller] : _behavioursBySession)
        BehaviourUtils::SetVariable(*controller->BehaviourTree, name, value);
}
// Changes the trees in use but not the cached ones. The change is lost when a tree is reused,
// since TakeCharacterBehaviour restores its variables.
void BehaviourManager::SetNpcVariableForAll(std::string_view name, const BehaviourValue& value) {
    for (const auto& [uid, controller] : _behavioursByNpc)
        BehaviourUtils::SetVariable(*controller->BehaviourTree, name, value);
}
// Does nothing if no NPC has this UID, for example because it has already been deregistered.
void BehaviourManager::SetNpcVariable(uint32_t characterUID, std::string_view name, const BehaviourValue& value) {
    if (const auto* controller = _behavioursByNpc.Find(characterUID))
        BehaviourUtils::SetVariable(*(*controller)->BehaviourTree, name, value);
}

void BehaviourManager::ForceSwitchBotBehaviour(int32_t accountId) {
    if (const auto* controller = _behavioursBySession.Find(accountId)) (*controller)->ForceSwitchBotBehaviour();
}
// False for unknown accounts too.
bool BehaviourManager::IsBotEnabled(int32_t accountId) const {
    const auto* controller = _behavioursBySession.Find(accountId);
    return controller && (*controller)->IsBotEnabled();
}

// ---- Behaviour trees

engine::BehaviourTree& BehaviourManager::TakeCharacterBehaviour(BehaviourType type) {
    // Trees are reused in the order in which they were returned: new ones are created only while
    // none of this type is idle.
    auto* idle = _cachedBehavioursByType.Find(type);
    if (!idle || idle->empty()) return InstantiateBehaviour(type);
    engine::BehaviourTree& tree = *(*idle)[0];
    // The reference above is to the tree itself, not to the list's entry, so it outlives the
    // removal.
    idle->RemoveAt(0);
    tree.RestoreVariables(); // removes the state of the previous character
    return tree;
}

// The type has to be the one with which the tree was taken. Otherwise, a later character would get
// a tree made for another type.
void BehaviourManager::ReturnCharacterBehaviour(engine::BehaviourTree& tree, BehaviourType type) {
    _cachedBehavioursByType.GetOrAdd(type).Add(&tree);
}

// The choice depends on the session's arena and battle level, so cached trees are valid for this
// battle only, and DeInit destroys them.
engine::BehaviourTree& BehaviourManager::InstantiateBehaviour(BehaviourType type) {
    const BattleSessionBase& session = *GameProgram().Session();
    const BotDifficultyType difficulty = BalanceManager::Instance().GetBattleLevel(session.BattleLevel)->DifficultyType;
    const auto source = _behaviourSettings->SelectBehaviour(session.ArenaType(), type, difficulty);
    engine::SceneObject& object = engine::Instantiate(*source, {.Parent = _behaviourContainer});
    object.SetActive(false);
    engine::BehaviourTree& tree = *object.Get<engine::BehaviourTree>();
    // The variables have to be loaded before the balance is applied, since SetVariable silently
    // skips those it can't find.
    tree.Load();
    // Uses the template's name, because the balance is stored under it. If a template is renamed
    // without its balance entry, its own values remain in effect.
    ApplyBalance(tree, source->Name());
    // Comes after the balance, so that a reused tree returns to the balanced values. If the
    // template has a radius of 5 and the balance sets 8, the next character starts with 8.
    tree.RememberVariables();
    return tree;
}

void BehaviourManager::ApplyBalance(engine::BehaviourTree& tree, const std::string& templateName) {
    const auto* found = BalanceManager::Instance().BehaviourParams.Find(templateName);
    // An entry is optional: without one, the template's values stay.
    if (!found) return;
    const auto apply = [&](const auto& values) {
        for (const auto& [name, value] : values) BehaviourUtils::SetVariable(tree, name, value);
    };
    // The groups differ by type, so a value in the wrong group has no effect, even if its name is
    // right.
    apply((*found)->FloatParams);
    apply((*found)->IntParams);
    apply((*found)->BoolParams);
}

// ---- Participants

void BehaviourManager::OnCharacterRegistered(CharacterHuman& character, CharacterRespawnData& point) {
    // An NPC gets a tree and a controller of its own. Other characters are passed to the
    // controller of their participant and are ignored if it has none.
    if (character.IsNPC()) {
        const UniqueBehaviourType unique = point.NPCConfig.UniqueBehaviourType;
        // None means an ordinary NPC here, so it is handled before ToBehaviourType, which would
        // return None.
        const BehaviourType type = unique == UniqueBehaviourType::None ? BehaviourType::NPC : ToBehaviourType(unique);
        // The controller remembers the type, so that OnCharacterDeregister can put the tree back
        // into the right list.
        _behavioursByNpc.Add(character.UID(), base::Make<CharacterController>(TakeCharacterBehaviour(type), character,
                                                                              type, point, *this));
    } else if (const auto* controller = _behavioursBySession.Find(character.AccountID())) {
        (*controller)->HandleCharacterRegistration(character, point);
    }
}

void BehaviourManager::OnCharacterDeregister(CharacterHuman& character) {
    // Participants are looked up first, so the AccountID of an NPC must not be that of a
    // participant, or its controller would never be removed.
    if (const auto* session = _behavioursBySession.Find(character.AccountID())) {
        (*session)->HandleCharacterDeregister(character);
    } else if (const auto* npc = _behavioursByNpc.Find(character.UID())) {
        // A copy, because the found pointer leads into the dictionary and the entry is removed
        // next. Without it, the controller could be gone before Dispose.
        const base::Ref<CharacterController> controller = *npc;
        // Removed before it is disposed, so that lookups made during Dispose no longer find it.
        _behavioursByNpc.Remove(character.UID());
        controller->Dispose();
        // The tree is kept for the next NPC of this type, and returned only when the old
        // controller has finished with it.
        ReturnCharacterBehaviour(*controller->BehaviourTree, controller->Type);
    }
}

void BehaviourManager::OnBreakableRegistered(BreakableBase& breakable) {
    // The breakable is registered with its own group and with the groups that defend it.
    DefenseGroups.AddGroupTarget(breakable, breakable.Desc->DefenseGroupId(), breakable.Desc->DefendersGroupIds());
}
void BehaviourManager::OnBreakableDeregister(BreakableBase& breakable) { DefenseGroups.RemoveGroupTarget(breakable); }

// Participants always get a new tree. The cache is for characters, which come and go during a
// battle.
void BehaviourManager::OnSessionInfoPlayerRegistered(SessionInfoPlayer& player) {
    _behavioursBySession.Add(
        player.AccountID, base::Make<SessionController>(InstantiateBehaviour(BehaviourType::Session), player, *this));
}
void BehaviourManager::OnSessionInfoPlayerDeregistered(SessionInfoPlayer& player) {
    // Keeps the controller alive after its entry is removed, as for NPCs.
    const base::Ref<SessionController> controller = _behavioursBySession[player.AccountID];
    _behavioursBySession.Remove(player.AccountID);
    controller->Dispose();
    // Comes after Dispose, which may still need the tree. Nothing is returned to the cache here,
    // unlike for NPCs.
    engine::Destroy(controller->BehaviourTree->GetObject());
}

}
