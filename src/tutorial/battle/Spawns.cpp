#include "app/utils/SceneBehaviourExtensions.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/input/InputController.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "tutorial/battle/PlayerTutorialAction.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"

// Steps that spawn and remove characters, and choose the hero that the player controls.

void PlayerTutorialAction::OnShown() {
    m_shownSubscriptions.Add(PlayerInput().EventPlayerChanged, Method<&PlayerTutorialAction::OnPlayerChanged>(this));
    OnPlayerChanged(PlayerInput().Player());
}
DESCRIBE(PlayerTutorialAction, Base<TutorialAction>)

// ---- Players' heroes, who spawn in a free slot of the lineup

namespace {
using Heroes = BXList<base::Ref<DrakarCharacter>>;

Heroes HeroesOf(const SessionInfoPlayer& player) {
    return Battle().DrakarManager->GetCharacterDrakar(player.AccountID)->Characters;
}
Heroes WaitingHeroesOf(const SessionInfoPlayer& player) {
    return HeroesOf(player).FindAll([](const auto& hero) { return hero->State() == DrakarCharacterState::Wait; });
}

void SpawnHero(SessionInfoPlayer& player, const base::Ref<DrakarCharacter>& hero) {
    const int32_t slot = BattleClient().RespawnControllerClient().GetFreeRespawnSlot(player.AccountID);
    PlayerInput().SetNextPlayerToSpawn(player, *hero, slot, player.IsBot(), false); // false: keeps the current hero
}
/// Removes the hero from the list. Throws Exception if the list is empty.
void SpawnRandomHero(SessionInfoPlayer& player, Heroes& heroes) {
    if (heroes.empty()) throw base::Exception("No hero is waiting in the ship of " + player.Name());
    const auto hero = BX::Core::RandomUtils::GetRandomElement(heroes);
    heroes.Remove(hero);
    SpawnHero(player, hero);
}
/// Resets the respawn times, so that the player's heroes can return immediately.
void ResetRespawnTimes(const SessionInfoPlayer& player) {
    BattleClient().RespawnControllerClient().ResetRespawnTime(player.AccountID);
    if (const auto server = Session().RespawnControllerServer()) server->ResetRespawnTime(player.AccountID);
}
}

// ---- Spawning

/// Waits until a character spawns at the given spawn point, and assigns it to m_respawnContainer.
class RespawnCharacterTutorialAction : public TutorialAction {
public:
    RECORD(RespawnCharacterTutorialAction)

protected:
    void OnShown() override {
        m_shownSubscriptions.Add(m_respawnContainer->RespawnPoint()->EventCharacterSpawn,
                                 [this](RespawnPoint&, Character& character) {
                                     m_respawnContainer->SetCharacter(character);
                                     StartHide();
                                 });
        if (!_forceRespawn) return;
        ResetRespawnTimes(LocalPlayerInfo());
        Heroes heroes = WaitingHeroesOf(LocalPlayerInfo());
        heroes.RemoveAll([this](const auto& hero) { return hero->Type() != _forceRespawnViewType; });
        SpawnRandomHero(LocalPlayerInfo(), heroes);
    }

    TutorialCharacter m_respawnContainer;

private:
    // If set, one of the player's waiting heroes, of the given type, spawns immediately.
    bool _forceRespawn = false;
    CharacterViewType _forceRespawnViewType{};
};
DESCRIBE(RespawnCharacterTutorialAction, Base<TutorialAction>, m_respawnContainer, _forceRespawn, _forceRespawnViewType)

/// Spawns the character that is defined by the spawn point.
class RespawnNPCTutorialAction final : public RespawnCharacterTutorialAction {
    void OnShown() override {
        RespawnCharacterTutorialAction::OnShown();
        CharacterRespawnData data = m_respawnContainer->RespawnPoint()->ToRespawnData();
        Session().RespawnControllerServer()->RespawnNPC(data);
    }
    RECORD(RespawnNPCTutorialAction)
};
DESCRIBE(RespawnNPCTutorialAction, Base<RespawnCharacterTutorialAction>)

/// Spawns the last hero of the given type in the player's list.
class SpawnPlayerTutorialAction : public RespawnCharacterTutorialAction {
public:
    RECORD(SpawnPlayerTutorialAction)

private:
    void OnShown() override {
        RespawnCharacterTutorialAction::OnShown();
        const Heroes heroes =
            HeroesOf(LocalPlayerInfo()).FindAll([this](const auto& hero) { return hero->Type() == m_characterType; });
        SpawnHero(LocalPlayerInfo(), heroes.Last());
    }

    CharacterViewType m_characterType = CharacterViewType::Swordsman;
};
DESCRIBE(SpawnPlayerTutorialAction, Base<RespawnCharacterTutorialAction>, m_characterType)

/// Another name for SpawnPlayerTutorialAction, for tutorial screens on which the player already has a hero. The new one
/// then becomes a companion.
class SpawnPlayerAITutorialAction final : public SpawnPlayerTutorialAction {
    RECORD(SpawnPlayerAITutorialAction)
};
DESCRIBE(SpawnPlayerAITutorialAction, Base<SpawnPlayerTutorialAction>)

/// Spawns two heroes for each bot of a team, at the spawn points of _respawnContainers. Each container gets one of the
/// heroes, in order of their arrival.
class ForceRespawnTeamTutorialAction final : public TutorialAction {
    void OnShown() override {
        _currentIndex = 0;
        m_shownSubscriptions.Add(Battle().CharacterManager->EventObjectRegistered, [this](CharacterHuman& character) {
            if (character.TeamUID() == _team) AssignCharacter(character);
        });
        SetPointsEnabled(true);
        for (const auto& player : BXList(Session().SessionInfoPlayers)) {
            if (!player->IsBot() || player->TeamUID != _team) continue;
            ResetRespawnTimes(*player);
            Heroes heroes = WaitingHeroesOf(*player);
            SpawnRandomHero(*player, heroes);
            SpawnRandomHero(*player, heroes);
        }
    }
    void Release() override { SetPointsEnabled(false); }
    RECORD(ForceRespawnTeamTutorialAction)

private:
    void AssignCharacter(CharacterHuman& character) {
        _respawnContainers[_currentIndex++]->SetCharacter(character);
        if (_currentIndex == _respawnContainers.Count()) StartHide();
    }
    void SetPointsEnabled(bool areEnabled) const {
        for (const auto& container : _respawnContainers)
            if (const auto point = container->RespawnPoint()) point->SetEnabled(areEnabled);
    }

    BXList<TutorialCharacter> _respawnContainers;
    TeamType _team = TeamType::Team1;
    int32_t _currentIndex = 0;
};
DESCRIBE(ForceRespawnTeamTutorialAction, Base<TutorialAction>, _respawnContainers, _team)

/// Ends the delay that an earlier step has set for Lancelot: the knight comes out of the robbed houses.
class SpawnLancelotTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& building : Battle().RobBuildingController->RobbedBuildings())
            building->SpawnLancelotImmediately = true;
    }
    RECORD(SpawnLancelotTutorialAction)
};
DESCRIBE(SpawnLancelotTutorialAction, Base<InstantStep>)

// ---- Removing characters

class KillCharactersTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& container : _targetContainers) {
            const auto victim = container->CharacterHuman();
            if (!victim || !victim->IsValid() || victim->Dead()) continue;
            PunchInfo punch;
            punch.m_type = PunchType::Default;
            punch.m_damageDone = victim->HealthController->MaxHealth() + 1;
            punch.m_enemy = _attackerContainer->Character().Get();
            victim->CallEventMPTakeHit(punch);
        }
    }
    RECORD(KillCharactersTutorialAction)

private:
    TutorialCharacter _attackerContainer;
    BXList<TutorialCharacter> _targetContainers;
};
DESCRIBE(KillCharactersTutorialAction, Base<InstantStep>, _attackerContainer, _targetContainers)

/// Waits until the character dies, or until its body has been removed.
class WaitCharacterDeadTutorialAction final : public TutorialAction {
    void OnShown() override {
        Character& character = *m_container->Character();
        if (m_waitDeregistration)
            m_shownSubscriptions.Add(character.EventCharacterDeInit, [this](Character&) { StartHide(); });
        else
            m_shownSubscriptions.Add(character.EventDead, [this](Character&, const PunchInfo&) { StartHide(); });
    }
    RECORD(WaitCharacterDeadTutorialAction)

private:
    TutorialCharacter m_container;
    bool m_waitDeregistration = false;
};
DESCRIBE(WaitCharacterDeadTutorialAction, Base<TutorialAction>, m_container, m_waitDeregistration)

class ChangeCharacterPositionTutorialAction final : public InstantStep {
    void Do() override {
        const auto character = m_respawnContainer->Character();
        if (character && character->IsRegistered()) return character->Teleport(m_position, character->Rotation());
        GameProgram().SaveClientCrashLog("ZR-15733: NPC not found in " + SceneBehaviourExtensions::GetFullName(*this));
    }
    RECORD(ChangeCharacterPositionTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
    Vector3f m_position;
};
DESCRIBE(ChangeCharacterPositionTutorialAction, Base<InstantStep>, m_respawnContainer, m_position)

// ---- The player's hero

/// Makes the player control the first companion that matches, unless the current hero matches already.
static void SwitchToCompanion(const std::function<bool(const CharacterHuman&)>& isWanted) {
    SessionInfoPlayer& player = LocalPlayerInfo();
    const auto hero = Session().GetLocalPlayer();
    if (hero && isWanted(*hero)) return;
    for (const auto& companion : player.AIs()) {
        if (!companion->CharacterExist()) continue;
        const auto other = Battle().CharacterManager->TryGetCharacterHuman(companion->CharacterUID());
        if (other && isWanted(*other)) return PlayerInput().ChangeSoul(player, *companion);
    }
}

class EnsureCharacterSelectedTutorialAction final : public InstantStep {
    void Do() override {
        SwitchToCompanion([this](const CharacterHuman& hero) { return hero.ViewType == _targetViewType; });
    }
    RECORD(EnsureCharacterSelectedTutorialAction)

private:
    CharacterViewType _targetViewType{};
};
DESCRIBE(EnsureCharacterSelectedTutorialAction, Base<InstantStep>, _targetViewType)

class EnsureCharacterSlotSelectedTutorialAction final : public InstantStep {
    void Do() override {
        SwitchToCompanion([this](const CharacterHuman& hero) { return &hero == _respawnContainer->Character().Get(); });
    }
    RECORD(EnsureCharacterSlotSelectedTutorialAction)

private:
    TutorialCharacter _respawnContainer;
};
DESCRIBE(EnsureCharacterSlotSelectedTutorialAction, Base<InstantStep>, _respawnContainer)

/// Teaches the player to switch heroes: starts the steps for the slot that isn't in use.
class CheckPlayerSlotTutorialAction final : public InstantStep {
    using Steps = BXList<engine::Handle<TutorialAction>>;

    void Do() override {
        const auto player = PlayerInput().Player();
        const int32_t slot = player ? BattleClient().RespawnControllerClient().FindCharacterRespawnSlot(*player) : -1;
        if (slot == 0) Begin(m_secondSlotTutorialActions, m_firstSlotTutorialActions);
        if (slot == 1) Begin(m_firstSlotTutorialActions, m_secondSlotTutorialActions);
    }
    static void Begin(const Steps& chosen, const Steps& other) {
        chosen[0]->ForceStartShow();
        for (const auto& step : other) step->ForceFinishHide();
    }
    RECORD(CheckPlayerSlotTutorialAction)

private:
    Steps m_firstSlotTutorialActions, m_secondSlotTutorialActions;
};
DESCRIBE(CheckPlayerSlotTutorialAction, Base<InstantStep>, m_firstSlotTutorialActions, m_secondSlotTutorialActions)

/// Skips the steps that lead to a torch if the player already has one.
class CheckPlayerWithTorchTutorialAction final : public InstantStep {
    void Do() override {
        const auto player = PlayerInput().Player();
        const auto weapon = player ? player->MainWeapon() : nullptr;
        if (!weapon || !weapon->IsTorch()) return m_tutorialActions[0]->ForceStartShow();
        for (const auto& step : m_tutorialActions) step->ForceFinishHide();
        m_tutorialActionAfterHide->ForceStartShow();
    }
    RECORD(CheckPlayerWithTorchTutorialAction)

private:
    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
    engine::Handle<TutorialAction> m_tutorialActionAfterHide;
};
DESCRIBE(CheckPlayerWithTorchTutorialAction, Base<InstantStep>, m_tutorialActions, m_tutorialActionAfterHide)
