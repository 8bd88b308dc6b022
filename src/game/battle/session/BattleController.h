#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/battle/session/SceneServices.h"
#include "game/battle/session/TimeManager.h"
#include "game/data/records/BattleMessages.h"

namespace ZR_Core {

/// Acts on the proposals of the battle controllers.
struct IBattleControllerListener : IScenarioListener {
    virtual void OnSelectSmiley(const BattleSmileyDesc& desc) = 0;
    virtual void OnSelectCommand(const BattleCommandDesc& desc) = 0;
    virtual void OnLootObjectDropped(Interactive::LootRespawnData& lootRespawnData) = 0;
    virtual void OnStartFinishingRobbingBuilding(RobBuilding& building) = 0;
    virtual void OnAutoUnLock(Character& character) = 0;
    virtual void OnMapActionRegister(MapAction& mapAction) = 0;
    virtual void OnCurrentScoresChanged(int32_t team1Score, int32_t team2Score,
                                        const BXDictionary<int32_t, int32_t>& accountScores) = 0;
    virtual void OnScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                                         base::Ptr<Character> target, ActionType actionType) = 0;
    virtual void OnDominationHappened(TeamType team) = 0;
};

}

namespace ZR_Core::Controllers {

ENUM(ReplaySpeed, int32_t, None, X1, X2, X4)

/// Owns the controllers, the registries and the clock of one battle. Creates, starts, updates and destroys them in
/// fixed orders.
class BattleController : public base::Object {
public:
    BattleController();
    ~BattleController() override;

    void Init();
    void Tick();
    void LateTick();
    void DeInit();

    void SetListener(IBattleControllerListener& listener);
    void RemoveListener();

    /// Seconds since the start of the countdown.
    float CurrBattleTime() const { return m_battleTimeManager.CurrBattleTime(); }
    /// The real time at which CurrBattleTime was 0.
    float StartBattleTime() const { return m_battleTimeManager.StartBattleTime(); }
    void SetStartBattleTime(float value) { m_battleTimeManager.SetStartBattleTime(value); }
    bool Paused() const { return m_battleTimeManager.Paused(); }
    void SetPaused(bool value) { m_battleTimeManager.SetPaused(value); }
    ReplaySpeed Speed() const { return m_replaySpeed; }
    void SetSpeed(ReplaySpeed value);
    bool Deinitializing() const { return m_deinitializing; }
    bool IsSyncing = false; ///< set while joining: events repeat what happened before, and aren't seen or heard again

    bool IsPlayerDead(int32_t accountID) const;
    bool IsPlayerDrakkarBurned(int32_t accountID) const;
    /// True in league 1, the best one: players can't surrender in the first half of a battle.
    bool IsSurrenderDelayed() const;
    /// True if the local player can surrender now.
    bool CanSurrender() const;
    /// In league 1: the seconds until surrendering is allowed.
    float TimeToAllowSurrender() const;

    // In creation order.
    const base::Ref<HitProcessingRuleSet> CombatRuleSet;
    const base::Ref<::FatalityController> FatalityController;
    const base::Ref<::TargetController> TargetController;
    const base::Ref<::DrakarManager> DrakarManager;
    const base::Ref<::WeaponManager> WeaponManager;
    const base::Ref<::CharacterManager> CharacterManager;
    const base::Ref<::CharacterEffectManager> CharacterEffectManager;
    const base::Ref<::ThrowingManager> ThrowingManager;
    const base::Ref<::ScoreController> ScoreController;
    const base::Ref<::CharacterLogController> CharacterLogController;
    const base::Ref<::BreakableManager> BreakableManager;
    const base::Ref<::InteractivObjectManager> InteractivObjectManager;
    const base::Ref<::LootController> LootController;
    const base::Ref<::LockManager> LockManager;
    const base::Ref<::Distributor> Distributor;
    const base::Ref<::RobBuildingController> RobBuildingController;
    const base::Ref<::StatisticsController> StatisticsController;
    const base::Ref<::ChangeSoulController> ChangeSoulController;
    const base::Ref<::MapActionController> MapActionController;
    const base::Ref<::BattleSmileyController> BattleSmileyController;
    const base::Ref<::FireAlertController> FireAlertController;
    const base::Ref<::BattleStatisticsController> BattleStatisticsController;

private:
    void Log(const std::string& log) const;

    BattleTimeManager m_battleTimeManager;
    ReplaySpeed m_replaySpeed = ReplaySpeed::X1;
    bool m_deinitializing = false;
    bool m_inited = false;
    base::Ptr<IBattleControllerListener> m_listener;
    Subscriptions m_listenerSubscriptions;
};

}

using ZR_Core::IBattleControllerListener;
using ZR_Core::Controllers::ReplaySpeed;
