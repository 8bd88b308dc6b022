#pragma once

#include "app/sound/NarrationItem.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/battle/ViewRegistrySubscriber.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/combat/PunchInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/CharacterManager.h"

/// The base of all announcements in battles. Their subscriptions last from the start of a battle to its end. Designers
/// use the class names in their files.
class BattleNarration : public NarrationItem {
public:
    void Init(INarrationQueue& narrationQueue) final;
    void DeInit() final;
    RECORD(BattleNarration)

protected:
    virtual void SubscribeToEvents() = 0;

    template <BX::Core::Removal R, class... A>
    void Subscribe(BX::Core::Event<R, A...>& event, std::type_identity_t<Handler<A...>> handler) {
        m_subscriptions.Add(event, std::move(handler));
    }
    using HumanCallback = std::function<void(CharacterHuman& character, ViewSubscriptions& subscriptions)>;
    /// Calls `subscribe` for each human character. The subscriptions end when the character leaves the battle.
    void SubscribeToHumans(HumanCallback subscribe, std::function<void(CharacterHuman&)> onRemoved = {});
    void SubscribeToObjects(std::function<void(InteractiveObject& object, ViewSubscriptions& subscriptions)> subscribe);
    void SubscribeToDrakkars(std::function<void(Drakar& drakkar, ViewSubscriptions& subscriptions)> subscribe);
    using KillHandler = std::function<void(Character& target, Character& attacker, const PunchInfo& punch)>;
    /// The handler isn't called for suicides. CharacterLogController counts each kill before the handler is called.
    void SubscribeToKills(KillHandler handler);

    static bool IsLocal(const Character& character) { return character.AccountID() == LocalPlayerInfo().AccountID; }
    /// Returns the value for the local player, an ally or an enemy.
    template <class T> static T ChooseBySide(int32_t accountId, TeamType team, T player, T ally, T enemy) {
        if (accountId == LocalPlayerInfo().AccountID) return player;
        return IsLocalTeam(team) ? ally : enemy;
    }
    /// True if the hit cuts the victim's body apart.
    static bool IsGore(const PunchInfo& punch) { return !punch.m_goreName.empty(); }
    /// True if an enemy who meets the condition is chasing `target` within this range.
    static bool HasPursuer(const Character& target, float maxRange,
                           const std::function<bool(const Character& pursuer)>& condition);

    /// The battle's clock, in seconds.
    static float Now() { return BattleController()->CurrBattleTime(); }
    static float StartTime();
    static float TimeLeft();

    /// Returns the name of a random sound. Throws ArgumentException if there are none.
    static const std::string& PickRandom(const BXList<std::string>& names);

private:
    ViewSubscriptions m_subscriptions;
    ViewRegistrySubscriber<CharacterHuman> m_humans;
    ViewRegistrySubscriber<InteractiveObject> m_objects;
    ViewRegistrySubscriber<Drakar> m_drakkars;
};
