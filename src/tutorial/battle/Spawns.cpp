#include "app/utils/SceneBehaviourExtensions.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/PlayersHero.h"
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

// Who comes into the battle, who leaves it, and whom the player steers.

void PlayerTutorialAction::OnShown() {
    m_shownSubscriptions.Add(PlayersInput().EventPlayerChanged, Method<&PlayerTutorialAction::OnPlayerChanged>(this));
    OnPlayerChanged(PlayersInput().Player());
}
DESCRIBE(PlayerTutorialAction, Base<TutorialAction>)

// ---- Heroes of players. Each comes into a free place of the lineup.

namespace {
using Heroes = BXList<base::Ref<DrakarCharacter>>;

Heroes HeroesOf(const SessionInfoPlayer& player) {
    return Battle().DrakarManager->GetCharacterDrakar(player.AccountID)->Characters;
}
Heroes WaitingHeroesOf(const SessionInfoPlayer& player) {
    return HeroesOf(player).FindAll([](const auto& hero) { return hero->State() == DrakarCharacterState::Wait; });
}

void SendHero(SessionInfoPlayer& player, const base::Ref<DrakarCharacter>& hero) {
    const int32_t place = BattleClient().RespawnControllerClient().GetFreeRespawnSlot(player.AccountID);
    PlayersInput().SetNextPlayerToSpawn(player, *hero, place, player.IsBot(), false);
}
/// Takes him off the list. Throws Exception when nobody is left.
void SendAnyHero(SessionInfoPlayer& player, Heroes& heroes) {
    if (heroes.empty()) throw base::Exception("Nobody waits in the ship of " + player.Name());
    const auto hero = BX::Core::RandomUtils::GetRandomElement(heroes);
    heroes.Remove(hero);
    SendHero(player, hero);
}
/// Lets a player's heroes come back at once, as if nobody had died.
void ResetRespawnTimes(const SessionInfoPlayer& player) {
    BattleClient().RespawnControllerClient().ResetRespawnTime(player.AccountID);
    if (const auto server = Session().RespawnControllerServer()) server->ResetRespawnTime(player.AccountID);
}
}

// ---- Somebody comes

/// Until somebody comes in at the point of a fighter. He is that fighter from then on.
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
        ResetRespawnTimes(LocalInfo());
        Heroes heroes = WaitingHeroesOf(LocalInfo());
        heroes.RemoveAll([this](const auto& hero) { return hero->Type() != _forceRespawnViewType; });
        SendAnyHero(LocalInfo(), heroes);
    }

    TutorialFighter m_respawnContainer;

private:
    bool _forceRespawn = false; // the player sends a hero of that kind at once
    CharacterViewType _forceRespawnViewType{};
};
DESCRIBE(RespawnCharacterTutorialAction, Base<TutorialAction>, m_respawnContainer, _forceRespawn, _forceRespawnViewType)

/// The one whom the point itself describes.
class RespawnNPCTutorialAction final : public RespawnCharacterTutorialAction {
    void OnShown() override {
        RespawnCharacterTutorialAction::OnShown();
        CharacterRespawnData data = m_respawnContainer->RespawnPoint()->ToRespawnData();
        Session().RespawnControllerServer()->RespawnNPC(data);
    }
    RECORD(RespawnNPCTutorialAction)
};
DESCRIBE(RespawnNPCTutorialAction, Base<RespawnCharacterTutorialAction>)

/// The player's last hero of a kind.
class SpawnPlayerTutorialAction : public RespawnCharacterTutorialAction {
public:
    RECORD(SpawnPlayerTutorialAction)

private:
    void OnShown() override {
        RespawnCharacterTutorialAction::OnShown();
        const Heroes heroes =
            HeroesOf(LocalInfo()).FindAll([this](const auto& hero) { return hero->Type() == m_characterType; });
        SendHero(LocalInfo(), heroes.Last());
    }

    CharacterViewType m_characterType = CharacterViewType::Swordsman;
};
DESCRIBE(SpawnPlayerTutorialAction, Base<RespawnCharacterTutorialAction>, m_characterType)

/// Templates call it so where the player has a hero already: then this one is his companion.
class SpawnPlayerAITutorialAction final : public SpawnPlayerTutorialAction {
    RECORD(SpawnPlayerAITutorialAction)
};
DESCRIBE(SpawnPlayerAITutorialAction, Base<SpawnPlayerTutorialAction>)

/// Two heroes of each bot in a team. They are the fighters of a list, in the order in which they come, and come at
/// these fighters' points.
class ForceRespawnTeamTutorialAction final : public TutorialAction {
    void OnShown() override {
        _currentIndex = 0;
        m_shownSubscriptions.Add(Battle().CharacterManager->EventObjectRegistered, [this](CharacterHuman& character) {
            if (character.TeamUID() == _team) Take(character);
        });
        OpenPoints(true);
        for (const auto& player : BXList(Session().SessionInfoPlayers)) {
            if (!player->IsBot() || player->TeamUID != _team) continue;
            ResetRespawnTimes(*player);
            Heroes heroes = WaitingHeroesOf(*player);
            SendAnyHero(*player, heroes);
            SendAnyHero(*player, heroes);
        }
    }
    void Release() override { OpenPoints(false); }
    RECORD(ForceRespawnTeamTutorialAction)

private:
    void Take(CharacterHuman& character) {
        _respawnContainers[_currentIndex++]->SetCharacter(character);
        if (_currentIndex == _respawnContainers.Count()) StartHide();
    }
    void OpenPoints(bool areOpen) const {
        for (const auto& container : _respawnContainers)
            if (const auto point = container->RespawnPoint()) point->SetEnabled(areOpen);
    }

    BXList<TutorialFighter> _respawnContainers;
    TeamType _team = TeamType::Team1;
    int32_t _currentIndex = 0;
};
DESCRIBE(ForceRespawnTeamTutorialAction, Base<TutorialAction>, _respawnContainers, _team)

/// The guardian of each house that was robbed needn't be waited for.
class SpawnLancelotTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& building : Battle().RobBuildingController->RobbedBuildings())
            building->SpawnLancelotImmediately = true;
    }
    RECORD(SpawnLancelotTutorialAction)
};
DESCRIBE(SpawnLancelotTutorialAction, Base<InstantStep>)

// ---- Somebody goes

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
    TutorialFighter _attackerContainer;
    BXList<TutorialFighter> _targetContainers;
};
DESCRIBE(KillCharactersTutorialAction, Base<InstantStep>, _attackerContainer, _targetContainers)

/// Until he dies, or until his body has gone.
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
    TutorialFighter m_container;
    bool m_waitDeregistration = false;
};
DESCRIBE(WaitCharacterDeadTutorialAction, Base<TutorialAction>, m_container, m_waitDeregistration)

class ChangeCharacterPositionTutorialAction final : public InstantStep {
    void Do() override {
        const auto character = m_respawnContainer->Character();
        if (character && character->IsRegistered()) return character->Teleport(m_position, character->Rotation());
        Main().SaveClientCrashLog("ZR-15733: NPC not found in " + SceneBehaviourExtensions::GetFullName(*this));
    }
    RECORD(ChangeCharacterPositionTutorialAction)

private:
    TutorialFighter m_respawnContainer;
    Vector3f m_position;
};
DESCRIBE(ChangeCharacterPositionTutorialAction, Base<InstantStep>, m_respawnContainer, m_position)

// ---- Whom the player steers

/// Unless he steers one of them already, the player takes over the first of his companions who is one.
static void SteerOneOf(const std::function<bool(const CharacterHuman&)>& isWanted) {
    SessionInfoPlayer& player = LocalInfo();
    const auto hero = Session().GetLocalPlayer();
    if (hero && isWanted(*hero)) return;
    for (const auto& companion : player.AIs()) {
        if (!companion->CharacterExist()) continue;
        const auto other = Battle().CharacterManager->TryGetCharacterHuman(companion->CharacterUID());
        if (other && isWanted(*other)) return PlayersInput().ChangeSoul(player, *companion);
    }
}

class EnsureCharacterSelectedTutorialAction final : public InstantStep {
    void Do() override {
        SteerOneOf([this](const CharacterHuman& hero) { return hero.ViewType == _targetViewType; });
    }
    RECORD(EnsureCharacterSelectedTutorialAction)

private:
    CharacterViewType _targetViewType{};
};
DESCRIBE(EnsureCharacterSelectedTutorialAction, Base<InstantStep>, _targetViewType)

class EnsureCharacterSlotSelectedTutorialAction final : public InstantStep {
    void Do() override {
        SteerOneOf([this](const CharacterHuman& hero) { return &hero == _respawnContainer->Character().Get(); });
    }
    RECORD(EnsureCharacterSlotSelectedTutorialAction)

private:
    TutorialFighter _respawnContainer;
};
DESCRIBE(EnsureCharacterSlotSelectedTutorialAction, Base<InstantStep>, _respawnContainer)

/// Teaches him to change over: the way that begins is that of the place which he doesn't hold.
class CheckPlayerSlotTutorialAction final : public InstantStep {
    using Steps = BXList<engine::Handle<TutorialAction>>;

    void Do() override {
        const auto player = PlayersInput().Player();
        const int32_t slot = player ? BattleClient().RespawnControllerClient().FindCharacterRespawnSlot(*player) : -1;
        if (slot == 0) Begin(m_secondSlotTutorialActions, m_firstSlotTutorialActions);
        if (slot == 1) Begin(m_firstSlotTutorialActions, m_secondSlotTutorialActions);
    }
    static void Begin(const Steps& way, const Steps& other) {
        way[0]->ForceStartShow();
        for (const auto& step : other) step->ForceFinishHide();
    }
    RECORD(CheckPlayerSlotTutorialAction)

private:
    Steps m_firstSlotTutorialActions, m_secondSlotTutorialActions;
};
DESCRIBE(CheckPlayerSlotTutorialAction, Base<InstantStep>, m_firstSlotTutorialActions, m_secondSlotTutorialActions)

/// Leaves out the steps that lead to a torch when he has one.
class CheckPlayerWithTorchTutorialAction final : public InstantStep {
    void Do() override {
        const auto player = PlayersInput().Player();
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
