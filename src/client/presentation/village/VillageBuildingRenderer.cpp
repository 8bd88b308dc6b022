/*
 * Ties one building's exterior to its outline and to the works shown during an upgrade. After
 * Init, the building's events drive the works object until DeInit drops the subscriptions.
 */
#include "client/presentation/village/VillageBuildingRenderer.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/village/VillageRenderer.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(VillageBuildingRenderer, Base<engine::Component>, m_bubbleSpawnPoint, m_effectSpawnPoint, m_works, m_renderers)

void VillageBuildingRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                   ::VillageBuilding& building) {
    InitUtils::ValidateInit(*this);
    m_villageRenderer = &village;
    m_buildingsRenderer = &buildings;
    m_villageBuilding = base::Ref(&building);
    m_outlineControllers = GetObject().GetAllInChildren<OutlineAnimationControllerBase>(engine::Inactive::Included);
    village.OutlineManager.Register(*this);
    // Shows the outline, unless the player's settings turn outlines off.
    village.OutlineManager.ResetAnimation(*this, /*startPlay*/ true, /*force*/ false);
    if (!m_works) return;
    const auto showWorks = [this](const ::VillageBuilding& changedBuilding) {
        m_works->SetActive(changedBuilding.IsUpgrading());
        CameraManagerVillage::RequestRedraw();
    };
    // Sets the state now, since an exterior can be created while its building is already upgrading
    // and EventUpgradeStarted has passed.
    showWorks(building);
    m_subscriptions.Add(building.EventUpgradeStarted, showWorks);
    // Copies showWorks into the handler, because the local is gone once Init returns.
    m_subscriptions.Add(building.EventUpgradeFinished, [=](::VillageBuilding& changedBuilding, bool isUpgraded) {
        if (!isUpgraded) showWorks(changedBuilding); // otherwise a new exterior replaces this one
    });
}

void VillageBuildingRenderer::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_subscriptions.Clear();
    // The outline stops while this object is still registered, and the building is let go last.
    // From then on VillageBuilding() has nothing to dereference.
    m_villageRenderer->OutlineManager.ResetAnimation(*this, /*startPlay*/ false, /*force*/ false);
    m_villageRenderer->OutlineManager.Deregister(*this);
    m_villageBuilding = nullptr;
}
