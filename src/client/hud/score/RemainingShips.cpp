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
    const auto intact = std::ranges::count_if(ships, [](const auto& ship) {
        const HealthController& health = *ship->HealthController;
        // A fire can't be put out: only the end of the battle saves the ship. Players who join late don't know about
        // the fire, but the ship's health shows it.
        const bool isBurning = health.IsBleeding() || !health.IsFull();
        return !ship->IsDestroyed && (!isBurning || IsAnyFinish(Session().SessionState()));
    });
    for (int32_t i = 0; i < _ships.Count(); i++) {
        _ships[i]->GetObject().SetActive(i < ships.Count());
        _ships[i]->Sprite = i < intact ? _afloat : _burned;
    }
}
