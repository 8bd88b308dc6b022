#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "core/math/Vector3f.h"
#include "game/battle/Forward.h"
#include "game/data/records/BattleMessages.h"

/// A signal on the map for teammates.
class MapAction : public base::Object {
public:
    MapAction(::MapActionType type, ZR_Core::MessageIntentKind intentKind, Vector3f position, int32_t accountID,
              int32_t targetID, float startTime)
        : MapActionType(type), IntentKind(intentKind), Position(position), AccountID(accountID), TargetID(targetID),
          StartTime(startTime) {}

    const ::MapActionType MapActionType;
    const ZR_Core::MessageIntentKind IntentKind;
    const Vector3f Position;
    const int32_t AccountID; ///< the sender
    const int32_t TargetID;  ///< the account that it is addressed to, if IntentKind is OtherPlayer
    const float StartTime;
};

namespace ZR_Core::Specials {

/// Limits how often a player can do something: MaxActionsCount times within CooldownTime, which begins with the first
/// action. The last allowed action starts a cooldown of the same length, in which no other action is allowed.
class ActionCooldownController : public base::Object {
public:
    ActionCooldownController(int32_t maxActionsCount, int32_t cooldownTime)
        : MaxActionsCount(maxActionsCount), CooldownTime(cooldownTime) {}

    ActionNative<ActionCooldownController&> EventCooldownStarted;
    ActionNative<ActionCooldownController&> EventCooldownEnded;
    const int32_t MaxActionsCount;
    const int32_t CooldownTime; ///< seconds
    float CurrentCooldown = 0;  ///< seconds left

    void AddAction();
    void Tick(float deltaTime);
    bool CanAddAction() const { return m_actions < MaxActionsCount; }
    bool HasCooldown() const { return m_actions >= MaxActionsCount; }
    /// Falls from 1 to 0.
    float CooldownProgress() const { return CurrentCooldown / static_cast<float>(CooldownTime); }

private:
    int32_t m_actions = 0;
};

}

using ZR_Core::Specials::ActionCooldownController;

namespace ZR_Core::Controllers {

/// Keeps the signals on the map until they expire, and limits how many signals and emotes each player can send.
class MapActionController : public base::Object {
public:
    using Collect = Handler<MapAction&>;

    ActionNative<MapAction&> EventMapActionRegister;
    ActionNative<MapAction&> EventMapActionDeregister;
    ActionNative<int32_t, float> EventCooldownProgressChange; ///< account; progress from 1 to 0
    ActionNative<int32_t> EventCooldownEnded;

    static int32_t MaxActions();
    static int32_t ActionsCooldownTime();

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();
    /// Calls `add` for all signals and for each new one, and `remove` for each one that disappears.
    void StartCollection(const Collect& add, const Collect& remove);
    void StopCollection(const Collect& add, const Collect& remove);

    // Throw KeyNotFoundException for an account that doesn't take part.
    bool CanAddMapAction(int32_t accountId) const { return GetActionCooldownController(accountId).CanAddAction(); }
    ActionCooldownController& GetActionCooldownController(int32_t accountID) const {
        return *m_cooldownControllers[accountID];
    }
    /// Doesn't check CanAddMapAction: the caller has to do so, except for bots.
    void DoMapAction(MapActionType type, MessageIntentKind intentKind, Vector3f position, int32_t accountID,
                     int32_t targetID);

private:
    void RegisterMapAction(base::Ref<MapAction> mapAction);
    void DeregisterMapAction(MapAction& mapAction);
    void CommandBots(const MapAction& mapAction) const;
    void OnSessionStateChanged(BattleSessionState state);
    void OnSessionInfoPlayerAdded(SessionInfoPlayer& player);
    void OnSessionInfoPlayerRemoved(SessionInfoPlayer& player);

    base::Ptr<BattleController> m_battleController;
    BXList<base::Ref<MapAction>> m_mapActions;
    BXDictionary<int32_t, base::Ref<ActionCooldownController>> m_cooldownControllers; // by account
    bool m_isActive = true;
    Subscriptions m_subscriptions;
};

}
