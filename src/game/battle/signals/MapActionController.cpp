/*
 * Manages map signals from sending to expiry, together with a send limit per account. DoMapAction
 * counts the action, stores the signal, passes it to bots where the battle logic is local, and
 * announces it. Tick removes signals that are too old and advances the cooldowns. Joining players
 * get a cooldown controller, which exists until they are removed. The end of the battle clears the
 * signals and blocks new ones.
 */
#include "game/battle/signals/MapActionController.h"

#include "core/events/Collecting.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

namespace ZR_Core::Specials {

// With MaxActionsCount 3 and CooldownTime 10, the first action opens a period of 10 s, the second
// is just counted, and the third sets the time back to 10 s and starts the cooldown. If the period
// runs out before the third, counting begins again at 0.
void ActionCooldownController::AddAction() {
    m_actions++;
    if (m_actions == 1) {
        CurrentCooldown = static_cast<float>(CooldownTime); // the period in which actions are counted
    } else if (m_actions == MaxActionsCount) {
        CurrentCooldown = static_cast<float>(CooldownTime);
        EventCooldownStarted.SafeInvoke(*this);
    }
}

void ActionCooldownController::Tick(float deltaTime) {
    if (m_actions == 0) return;
    CurrentCooldown -= deltaTime;
    if (CurrentCooldown > 0) return;
    // Has to be checked before the reset, because HasCooldown depends on m_actions. If just the
    // counting period has run out, no cooldown had started and no event is sent.
    if (HasCooldown()) EventCooldownEnded.SafeInvoke(*this);
    m_actions = 0;
}

}

namespace ZR_Core::Controllers {

// The settings are named after emotes. Emotes and signals are counted together.
int32_t MapActionController::MaxActions() { return Rules().SmileCountOfPunchs; }
int32_t MapActionController::ActionsCooldownTime() { return Rules().SmileCooldownTime; }

void MapActionController::Init(BattleController& battleController) {
    m_battleController = &battleController;
    BattleSessionBase& session = *GameProgram().Session();
    m_subscriptions.Add(session.EventSessionStateChanged, Method<&MapActionController::OnSessionStateChanged>(this));
    session.StartCollectionSessionInfoPlayer(Method<&MapActionController::OnSessionInfoPlayerAdded>(this),
                                             Method<&MapActionController::OnSessionInfoPlayerRemoved>(this));
}

void MapActionController::DeInit() {
    // The session is used here to unsubscribe, so it must still exist. Tick must not run
    // afterwards, because it needs m_battleController.
    BattleSessionBase& session = *GameProgram().Session();
    session.StopCollectionSessionInfoPlayer(Method<&MapActionController::OnSessionInfoPlayerAdded>(this),
                                            Method<&MapActionController::OnSessionInfoPlayerRemoved>(this));
    m_subscriptions.Clear();
    m_battleController = nullptr;
}

void MapActionController::Tick() {
    const float now = m_battleController->CurrBattleTime();
    const float lifetime = GameProgram().BattleSettings()->MapActionTime;
    // Iterates over a copy, because DeregisterMapAction removes elements from m_mapActions.
    for (const auto& mapAction : BXList(m_mapActions))
        if (now >= mapAction->StartTime + lifetime) DeregisterMapAction(*mapAction);
    for (const auto& [account, cooldown] : m_cooldownControllers) {
        cooldown->Tick(TimeManager::DeltaTime);
        // Progress is reported during a cooldown, not while actions are being counted. When Tick
        // ends the cooldown, HasCooldown is already false, so listeners get EventCooldownEnded
        // instead of a last progress value.
        if (cooldown->HasCooldown()) EventCooldownProgressChange.SafeInvoke(account, cooldown->CooldownProgress());
    }
}

void MapActionController::StartCollection(const Collect& add, const Collect& remove) {
    StartCollecting(m_mapActions, EventMapActionRegister, EventMapActionDeregister, add, remove);
}

void MapActionController::StopCollection(const Collect& add, const Collect& remove) {
    StopCollecting(m_mapActions, EventMapActionRegister, EventMapActionDeregister, add, remove);
}

void MapActionController::DoMapAction(MapActionType type, MessageIntentKind intentKind, Vector3f position,
                                      int32_t accountID, int32_t targetID) {
    if (!m_isActive) return;
    // Comes first, so that an unknown account throws before a signal is stored.
    GetActionCooldownController(accountID).AddAction();
    RegisterMapAction(
        base::Make<MapAction>(type, intentKind, position, accountID, targetID, m_battleController->CurrBattleTime()));
}

void MapActionController::RegisterMapAction(base::Ref<MapAction> mapAction) {
    m_mapActions.Add(mapAction);
    if (GameProgram().IsLocalBattleLogic() && mapAction->IntentKind != MessageIntentKind::Self) CommandBots(*mapAction);
    EventMapActionRegister.SafeInvoke(*mapAction);
}

void MapActionController::DeregisterMapAction(MapAction& mapAction) {
    // The list may hold the last reference to the signal. This one keeps it alive until the
    // listeners have been called.
    const base::Ref<MapAction> actionRef(&mapAction);
    m_mapActions.Remove(actionRef);
    EventMapActionDeregister.SafeInvoke(mapAction);
}

void MapActionController::CommandBots(const MapAction& mapAction) const {
    const BattleSessionBase& session = *GameProgram().Session();
    const auto sender = session.GetSessionInfoPlayerByAccount(mapAction.AccountID);
    BXList<int32_t> accounts;
    if (mapAction.IntentKind == MessageIntentKind::OtherPlayer) {
        accounts.Add(mapAction.TargetID);
    } else {
        // The sender isn't filtered out, so the list covers the whole team.
        for (const auto& player : session.SessionInfoPlayers)
            if (player->TeamUID == sender->TeamUID) accounts.Add(player->AccountID);
    }
    GameProgram().SceneController()->BehaviourManager()->AddCommand(ToBattleCommandType(mapAction.MapActionType),
                                                                    mapAction.Position, *sender, accounts);
}

void MapActionController::OnSessionStateChanged(BattleSessionState state) {
    if (state != BattleSessionState::BattleFinished) return;
    // Set before the signals are removed, so that a listener that reacts to a removal can't add a
    // new signal and keep the loop running.
    m_isActive = false;
    while (!m_mapActions.empty()) DeregisterMapAction(*m_mapActions[0]);
}

void MapActionController::OnSessionInfoPlayerAdded(SessionInfoPlayer& player) {
    // The handler below outlives this call, so it captures the number and not the player. It also
    // adds the account, which the cooldown controller doesn't know.
    const int32_t account = player.AccountID;
    const auto cooldown = base::Make<ActionCooldownController>(MaxActions(), ActionsCooldownTime());
    cooldown->EventCooldownEnded +=
        [this, account](ActionCooldownController&) { EventCooldownEnded.SafeInvoke(account); };
    m_cooldownControllers.Add(account, cooldown);
}

void MapActionController::OnSessionInfoPlayerRemoved(SessionInfoPlayer& player) {
    if (!m_cooldownControllers.Remove(player.AccountID))
        m_cooldownControllers[player.AccountID]; // unknown player: throws KeyNotFoundException
}

}
