#pragma once

#include "app/sound/NarrationItem.h"
#include "client/battle/PlayersHero.h"
#include "client/battle/ViewFollowed.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/combat/PunchInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/CharacterManager.h"

/// The base of all kinds of narration: what they follow, they follow from the beginning of a battle to its end.
/// Designers name the kinds in their files.
class BattleNarration : public NarrationItem {
public:
    void Init(INarrationQueue& narrationQueue) final;
    void DeInit() final;
    RECORD(BattleNarration)

protected:
    virtual void Follow() = 0;

    template <BX::Core::Removal R, class... A>
    void On(BX::Core::Event<R, A...>& event, std::type_identity_t<Handler<A...>> handler) {
        m_subscriptions.Add(event, std::move(handler));
    }
    /// Follows everybody who takes part, as long as he does.
    using FollowHuman = std::function<void(CharacterHuman& character, ViewSubscriptions& subscriptions)>;
    void OnEachHuman(FollowHuman follow, std::function<void(CharacterHuman&)> left = {});
    void OnEachObject(std::function<void(InteractiveObject& object, ViewSubscriptions& subscriptions)> follow);
    void OnEachDrakkar(std::function<void(Drakar& drakkar, ViewSubscriptions& subscriptions)> follow);
    /// Not of those who kill themselves. The battle log has already counted it.
    using Kill = std::function<void(Character& target, Character& attacker, const PunchInfo& punch)>;
    void OnKill(Kill kill);

    static bool IsLocal(const Character& character) { return character.AccountID() == LocalInfo().AccountID; }
    /// What fits somebody: the player himself, one of his team, or an enemy.
    template <class T> static T ForSide(int32_t accountId, TeamType team, T player, T ally, T enemy) {
        if (accountId == LocalInfo().AccountID) return player;
        return IsLocalTeam(team) ? ally : enemy;
    }
    static bool IsGore(const PunchInfo& punch) { return !punch.m_goreName.empty(); }
    /// Whether somebody chases `target` and is near him.
    static bool HasPursuer(const Character& target, float maxRange,
                           const std::function<bool(const Character& pursuer)>& counts);

    /// The battle's clock, in seconds.
    static float Now() { return BattleController()->CurrBattleTime(); }
    static float StartTime();
    static float TimeLeft();

    /// Throws ArgumentException when there is none.
    static const std::string& AnyOf(const BXList<std::string>& names);

private:
    ViewSubscriptions m_subscriptions;
    ViewFollowed<CharacterHuman> m_humans;
    ViewFollowed<InteractiveObject> m_objects;
    ViewFollowed<Drakar> m_drakkars;
};
