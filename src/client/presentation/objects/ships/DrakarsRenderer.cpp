/*
 * Gives ships a renderer only in battles whose win condition includes the destruction of all
 * ships, but prepares the weapon looks of known owners in the other battles too. The base class
 * registers a new renderer first, and then the ship is placed and gets its figurehead.
 */
#include "client/presentation/objects/ships/DrakarsRenderer.h"

#include "client/presentation/weapons/WeaponLooks.h"
#include "game/battle/session/AccountGameplayInfo.h"

std::string DrakarsRenderer::GetRendererPath(const Drakar& drakar) {
    return "entity/renderers/drakkars/drakar_" +
           base::ToText(GameProgram().Session()->PlayersGameplayInfo[drakar.AccountID]->DrakarLevel, "D2");
}

void DrakarsRenderer::OnRuntimeRegistered(Drakar& drakar) {
    if (const auto* const owner = GameProgram().Session()->PlayersGameplayInfo.Find(drakar.AccountID))
        WeaponLooks::Prepare(**owner); // before their heroes leave the ship
    if (HasAnyFlag(GameProgram().BattleSettings()->WinCondition, ZR_Core::WinCondition::AllDrakkarsDead))
        SceneObjectsRenderer::OnRuntimeRegistered(drakar);
}
void DrakarsRenderer::OnRuntimeDeregister(Drakar& drakar) {
    // Ships that were skipped at registration have no pair, so the base class has nothing to
    // remove for them.
    if (Pairs.ContainsKey(&drakar)) SceneObjectsRenderer::OnRuntimeDeregister(drakar);
}
void DrakarsRenderer::OnRendererRegister(DrakarRenderer& renderer, Drakar& drakar) {
    SceneObjectsRenderer::OnRendererRegister(renderer, drakar);
    renderer.SpawnDrakar();
}
