#include "client/hud/score/RemainingShips.h"

#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(RemainingShips, Base<UIBehaviourBase>, _isEnemy, _ships, _afloat, _burned)

void RemainingShips::OnInit() {
    m_drakkars.Start(*GameProgram().BattleController()->DrakarManager,
                     [this](Drakar& drakkar, ViewSubscriptions& subscriptions) {
                         subscriptions.Add(drakkar.EventBreakLate, [this] { Update(); });
                     });
    ViewSubscriptions::Add(m_subscriptions, Session().EventLocalSessionInfoChanged, [this] { Update(); });
    Update();
}

void RemainingShips::OnDeInit() { m_drakkars.Stop(); }

void RemainingShips::Update() {
    const auto& players = Session().GetTeam(_isEnemy ? Session().GetEnemyTeam().TeamUID : LocalTeam()).Players;
    const auto burned = int32_t(std::ranges::count_if(players, [](const auto& player) {
        return GameProgram().BattleController()->IsPlayerDrakkarBurned(player.Key);
    }));
    const auto shipCount = int32_t(players.size());
    for (int32_t i = 0; i < _ships.Count(); i++) {
        _ships[i]->GetObject().SetActive(i < shipCount);
        _ships[i]->Sprite = i < shipCount - burned ? _afloat : _burned;
    }
}
