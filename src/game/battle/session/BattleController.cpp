/*
 * Owns the managers of a battle and starts, ticks and shuts them down in fixed orders. Init has to
 * come before the ticks and DeInit after them. Events that the managers raise for the listener
 * reach it through the subscriptions that SetListener makes and RemoveListener drops. The
 * remaining methods set the replay speed, or combine the state of ships, characters, session and
 * battle time to tell whether a player is out of the battle or can surrender.
 */
#include "game/battle/session/BattleController.h"

#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/session/TryTo.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/battle/signals/MapActionController.h"
#include "game/battle/targeting/Distributor.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/animation/HitProcessingRuleSet.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/fatality/FatalityController.h"
#include "logging/Logger.h"

namespace ZR_Core::Controllers {

// Members are initialised in the order of their declaration in the class, not in the order written
// here. TargetController must therefore be declared before the managers that receive it, and
// CharacterManager before CharacterEffectManager. WeaponManager gets the controller while later
// members don't exist yet, so its constructor can't use those.
BattleController::BattleController()
    : CombatRuleSet(base::Make<HitProcessingRuleSetStandard>()), FatalityController(base::Make<::FatalityController>()),
      TargetController(base::Make<::TargetController>()), DrakarManager(base::Make<::DrakarManager>(*TargetController)),
      WeaponManager(base::Make<::WeaponManager>(*this)),
      CharacterManager(base::Make<::CharacterManager>(*TargetController)),
      CharacterEffectManager(base::Make<::CharacterEffectManager>(*CharacterManager)),
      ThrowingManager(base::Make<::ThrowingManager>()), ScoreController(base::Make<::ScoreController>()),
      CharacterLogController(base::Make<::CharacterLogController>()),
      BreakableManager(base::Make<::BreakableManager>(*TargetController)),
      InteractivObjectManager(base::Make<::InteractivObjectManager>(*TargetController)),
      LootController(base::Make<::LootController>()), LockManager(base::Make<::LockManager>()),
      Distributor(base::Make<::Distributor>()), RobBuildingController(base::Make<::RobBuildingController>()),
      StatisticsController(base::Make<::StatisticsController>()),
      ChangeSoulController(base::Make<::ChangeSoulController>()),
      MapActionController(base::Make<::MapActionController>()),
      BattleSmileyController(base::Make<::BattleSmileyController>()),
      FireAlertController(base::Make<::FireAlertController>()),
      BattleStatisticsController(base::Make<::BattleStatisticsController>()) {}

BattleController::~BattleController() = default;

void BattleController::Log(const std::string& log) const { BX::Core::Logger::Log("BattleController: " + log); }

void BattleController::Init() {
    // Set first, so the flag is already true while the managers start.
    m_inited = true;
    FatalityController->Init(*this);
    DrakarManager->Init();
    WeaponManager->Init();
    CharacterManager->Init();
    ThrowingManager->Init(*this);
    ScoreController->Init(*this);
    CharacterLogController->Init(*this);
    BreakableManager->Init();
    InteractivObjectManager->Init();
    LootController->Init(*this);
    LockManager->Init();
    CharacterEffectManager->Init();
    Distributor->Init(*this);
    RobBuildingController->Init(*this);
    StatisticsController->Init(*this);
    ChangeSoulController->Init(*this);
    MapActionController->Init(*this);
    BattleSmileyController->Init();
    FireAlertController->Init(*this);
    BattleStatisticsController->Init(*this);
    // The clock is set up last and shut down first, so the managers are initialised for as long as
    // it is.
    m_battleTimeManager.Init();
}

// Advances the clock before the managers run, each in its own TryTo call. CharacterLogController,
// StatisticsController and BattleStatisticsController get no tick from here. A new manager that
// works over time has to be added here as well as to Init and DeInit.
void BattleController::Tick() {
    if (GameProgram().Disable) return;
    m_battleTimeManager.Tick();
    const auto tick = [](const auto& manager) { TryTo(*manager, [&] { manager->Tick(); }); };
    tick(RobBuildingController);
    tick(DrakarManager);
    tick(CharacterManager);
    tick(WeaponManager);
    tick(CharacterEffectManager);
    tick(ThrowingManager);
    tick(ScoreController);
    tick(BreakableManager);
    tick(InteractivObjectManager);
    tick(LootController);
    tick(ChangeSoulController);
    tick(LockManager);
    tick(Distributor);
    tick(MapActionController);
    tick(BattleSmileyController);
    tick(FireAlertController);
    tick(FatalityController);
}

void BattleController::LateTick() {
    if (!GameProgram().Disable) CharacterManager->LateTick();
}

// Nearly the reverse order of Init; the exception is Distributor, which was started after
// LockManager and CharacterEffectManager but is also shut down after them. The listener isn't
// disconnected here, as that is left to RemoveListener.
void BattleController::DeInit() {
    m_deinitializing = true;
    m_battleTimeManager.DeInit();
    BattleStatisticsController->DeInit();
    FireAlertController->DeInit();
    BattleSmileyController->DeInit();
    MapActionController->DeInit();
    ChangeSoulController->DeInit();
    StatisticsController->DeInit();
    RobBuildingController->DeInit();
    CharacterEffectManager->DeInit();
    LockManager->DeInit();
    Distributor->DeInit();
    LootController->DeInit();
    InteractivObjectManager->DeInit();
    BreakableManager->DeInit();
    CharacterLogController->DeInit();
    ScoreController->DeInit();
    ThrowingManager->DeInit();
    CharacterManager->DeInit();
    WeaponManager->DeInit();
    DrakarManager->DeInit();
    FatalityController->DeInit();
    m_deinitializing = m_inited = false;
    // After a replay at X4, m_replaySpeed would otherwise still hold that value, since Init
    // doesn't set it itself.
    SetSpeed(ReplaySpeed::X1);
    SetPaused(false);
}

// ---- The listener that acts on proposals

void BattleController::SetListener(IBattleControllerListener& listener) {
    using Listener = IBattleControllerListener;
    m_listener = &listener;
    // The scenario manager has its own pointer to the listener, so the scene controller and
    // scenario manager must already exist.
    GameProgram().SceneController()->ScenarioManager()->Listener = &listener;
    m_listenerSubscriptions.Add(LootController->EventLootObjectDropped,
                                Method<&Listener::OnLootObjectDropped>(&listener));
    // A dropped Thor's hammer is reported through the scenario interface, as the respawn of an
    // interactive object.
    m_listenerSubscriptions.Add(LootController->EventThorHammerDropped,
                                Method<&IScenarioListener::OnRespawnInteractivObject>(&listener));
    m_listenerSubscriptions.Add(RobBuildingController->EventMPStartFinishingRobbingBuilding,
                                Method<&Listener::OnStartFinishingRobbingBuilding>(&listener));
    m_listenerSubscriptions.Add(LockManager->EventMPAutoUnLock, Method<&Listener::OnAutoUnLock>(&listener));
    m_listenerSubscriptions.Add(MapActionController->EventMapActionRegister,
                                Method<&Listener::OnMapActionRegister>(&listener));
    m_listenerSubscriptions.Add(BattleSmileyController->EventSelectSmiley,
                                Method<&Listener::OnSelectSmiley>(&listener));
    m_listenerSubscriptions.Add(BattleSmileyController->EventSelectCommand,
                                Method<&Listener::OnSelectCommand>(&listener));
    m_listenerSubscriptions.Add(ScoreController->EventMpCurrentScoreChanged,
                                Method<&Listener::OnCurrentScoresChanged>(&listener));
    m_listenerSubscriptions.Add(ScoreController->EventMpScoringActionHappened,
                                Method<&Listener::OnScoringActionHappened>(&listener));
    m_listenerSubscriptions.Add(ScoreController->EventMpDominationHappened,
                                Method<&Listener::OnDominationHappened>(&listener));
}

// Undoes all three parts of SetListener. Call it before setting another listener, because
// SetListener adds subscriptions without clearing the earlier ones.
void BattleController::RemoveListener() {
    GameProgram().SceneController()->ScenarioManager()->Listener = nullptr;
    m_listenerSubscriptions.Clear();
    m_listener = nullptr;
}

// ---- Replay speed

void BattleController::SetSpeed(ReplaySpeed value) {
    m_replaySpeed = value;
    switch (value) {
    case ReplaySpeed::X1: return m_battleTimeManager.SetSpeed(1);
    case ReplaySpeed::X2: return m_battleTimeManager.SetSpeed(2);
    case ReplaySpeed::X4: return m_battleTimeManager.SetSpeed(4);
    // None ends in the exception below, as does a value without a case; the three real speeds have
    // already returned.
    case ReplaySpeed::None: break;
    }
    throw base::Exception(base::Format("Invalid replay speed {0}", value));
}

// ---- What a player can still do

bool BattleController::IsPlayerDead(int32_t accountID) const {
    // Without a drakar, the characters alone decide. While the drakar can respawn, the player
    // isn't dead, whatever CharacterManager reports.
    const auto drakar = DrakarManager->GetCharacterDrakar(accountID);
    return !(drakar && drakar->CanRespawn()) && CharacterManager->IsPlayerDead(accountID);
}

// The account must have a drakar; unlike IsPlayerDead, this doesn't handle null.
bool BattleController::IsPlayerDrakkarBurned(int32_t accountID) const {
    return DrakarManager->GetCharacterDrakar(accountID)->IsDestroyed;
}

/// Level 1 is the best league.
bool BattleController::IsSurrenderDelayed() const { return GameProgram().Session()->BattleLevel == 1; }

// Answers for the local player, who must have a drakar. The order of the checks matters: a
// finished battle or a dead crew rules out everything, and a surrender that has been made is
// handled before the time limits, so it can be undone even near the end.
bool BattleController::CanSurrender() const {
    constexpr float NoSurrenderAtEnd = 30;
    const BattleSessionBase& session = *GameProgram().Session();
    const int32_t account = session.GetLocalPlayerSessionInfo().AccountID;
    if (session.SessionState() == BattleSessionState::BattleFinished ||
        DrakarManager->GetCharacterDrakar(account)->IsAllCharactersDead())
        return false;
    if (session.GetTeamByAccount(account).Players[account]->IsSurrendered) return true; // the surrender can be undone
    const float end = session.SessionController->EndBattleTime;
    // With an end of 300, a time of 270 still passes, as 270 + 30 isn't above 300, but 271
    // doesn't. For times from 0 up, this also keeps the division below from dividing by zero.
    if (CurrBattleTime() + NoSurrenderAtEnd > end) return false;
    // MinTimeForSurrender is a share of the battle's length. If it were 0.5, a delayed surrender
    // with an end of 300 would be possible from 150 on.
    return !IsSurrenderDelayed() || CurrBattleTime() / end >= Managers::BalanceManager::MinTimeForSurrender;
}

// Turns the share used in CanSurrender into a remaining time: an end of 300, a share of 0.5 and a
// current time of 100 give 150 - 100 = 50. The result is negative once that moment has passed. It
// doesn't check IsSurrenderDelayed, so it only matters where the delay applies.
float BattleController::TimeToAllowSurrender() const {
    const float end = GameProgram().Session()->SessionController->EndBattleTime;
    return end * Managers::BalanceManager::MinTimeForSurrender - CurrBattleTime();
}

}
