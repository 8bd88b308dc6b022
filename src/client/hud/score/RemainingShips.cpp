#include "client/hud/score/RemainingShips.h"

#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"

DESCRIBE(RemainingShips, Base<UIBehaviourBase>, _isEnemy, _ships, _afloat, _burned)

void RemainingShips::Tick() {
    const auto& manager = *Battle().DrakarManager;
    const auto ships = _isEnemy ? manager.GetEnemyDrakars(LocalTeam()) : manager.GetTeamDrakars(LocalTeam());
    const bool isOver = IsAnyFinish(Session().SessionState()); // only this saves a burning ship
    const auto intact = std::ranges::count_if(
        ships, [&](const auto& ship) { return !ship->IsDestroyed && (isOver || !ship->IsOnFire()); });
    for (int32_t i = 0; i < _ships.Count(); i++) {
        _ships[i]->GetObject().SetActive(i < ships.Count());
        _ships[i]->Sprite = i < intact ? _afloat : _burned;
    }
}
