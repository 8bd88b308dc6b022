#include "client/presentation/village/VillageBuildingRenderer.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/village/VillageRenderer.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(VillageBuildingRenderer, Base<engine::Component>, m_bubbleSpawnPoint, m_effectSpawnPoint, m_renderers)

void VillageBuildingRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                   ::VillageBuilding& building) {
    InitUtils::ValidateInit(*this);
    m_villageRenderer = &village;
    m_buildingsRenderer = &buildings;
    m_villageBuilding = base::Ref(&building);
    m_outlineControllers = GetObject().GetAllBelow<OutlineAnimationControllerBase>(engine::Inactive::Included);
    village.OutlineManager.Register(*this);
    village.OutlineManager.ResetAnimation(*this, true, false);
}

void VillageBuildingRenderer::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_subscriptions.Clear();
    m_villageRenderer->OutlineManager.ResetAnimation(*this, false, false);
    m_villageRenderer->OutlineManager.Deregister(*this);
    m_villageBuilding = nullptr;
}
