#include "client/presentation/village/ExteriorRenderers.h"

#include "app/assets/AssetProvider.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/village/VillageBuildingExtentions.h"
#include "client/presentation/village/VillageRenderer.h"
#include "core/diagnostics/Guards.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"

DESCRIBE(VillageBuildingWithUpgradeRenderer, Base<VillageBuildingRenderer>, m_effectBuildingUpgrade)
DESCRIBE(GreatHallExteriorRenderer, Base<VillageBuildingWithUpgradeRenderer>)
DESCRIBE(VillageDrakkarRenderer, Base<engine::Component>, m_headSpawnPoint, m_headBubbleSpawnPoint)
DESCRIBE(DrakkarExteriorRenderer, Base<VillageBuildingWithUpgradeRenderer>)
DESCRIBE(KnorrExteriorRenderer, Base<VillageBuildingRenderer>, m_traderObject, _hiddenRenderer)
DESCRIBE(ShipyardExteriorRenderer, Base<VillageBuildingRenderer>, m_shipman)
DESCRIBE(VidezevudRenderer, Base<VillageBuildingRenderer>, m_renderer, m_ordinaryMaterial, m_premiumMaterial,
         m_premiumPurchaseEffect, m_premiumIdleEffect, m_premiumTorchEffect, m_premiumPurchaseSound)

// ---- Upgrades

void VillageBuildingWithUpgradeRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                              ::VillageBuilding& building) {
    VillageBuildingRenderer::Init(village, buildings, building);
    // At the end of an upgrade, an earlier handler of EventUpgradeFinished replaces this exterior. The handler below is
    // still called, after DeInit, so the effect must stay initialised.
    m_effectBuildingUpgrade.TryInit();
    m_subscriptions.Add(building.EventUpgradeFinished,
                        [this](::VillageBuilding&, bool) { m_effectBuildingUpgrade.TryPlayEffectInPos(); });
}

// ---- The great hall

void GreatHallExteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                     ::VillageBuilding& building) {
    VillageBuildingWithUpgradeRenderer::Init(village, buildings, building);
    if (building.Level() > 1)
        AssetProvider::Instance().LoadSceneObject(VillageBuildingExtentions::GetWingsTemplatePath(building.Level()),
                                                  LoadingParams::Default,
                                                  {.Parent = GetObject(), .WorldPositionStays = false});
}

// ---- The ship

void VillageDrakkarRenderer::SetHead(DrakkarHeadType type, int32_t drakkarLevel) {
    if (const auto old = std::exchange(m_head, nullptr)) engine::Destroy(old);
    const auto load = [&](DrakkarHeadType headType, const LoadingParams& params) {
        return AssetProvider::Instance().LoadSceneObject(
            "templates/objects/heads/head_" + base::ToLower(base::EnumText(headType)) + "_gen_" +
                base::ToText(drakkarLevel, "D2"),
            params, {.Parent = m_headSpawnPoint, .WorldPositionStays = false});
    };
    m_head = load(type, LoadingParams::DefaultUnimportant);
    if (!m_head) m_head = load(DrakkarHeadType::Default, LoadingParams::Default);
    m_head->SetLocalScale({1, 1, 1});
}

void DrakkarExteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                   ::VillageBuilding& building) {
    VillageBuildingWithUpgradeRenderer::Init(village, buildings, building);
    m_drakkar = GetObject().Get<::VillageDrakkarRenderer>();
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(m_drakkar.Get(), "m_drakkar");
    auto& drakkar = dynamic_cast<Drakkar&>(building);
    m_subscriptions.Add(drakkar.EventDrakkarHeadSetup, [this, &drakkar](const DrakkarHeadBalanceDesc& head) {
        m_drakkar->SetHead(head.Type, drakkar.Level());
        CameraManagerVillage::RequestRedraw();
    });
    const auto& head = drakkar.CurrentHead();
    m_drakkar->SetHead(head ? head->Type : DrakkarHeadType::Default, drakkar.Level());
}

// ---- The knorr

void KnorrExteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                 ::VillageBuilding& building) {
    VillageBuildingRenderer::Init(village, buildings, building);
    const auto setTrader = [this](bool isVisible) {
        return [this, isVisible](VillageBuildingRenderer& renderer) {
            if (renderer.VillageBuilding().BuildingType() == VillageBuildingType::Knorr)
                m_traderObject->SetActive(isVisible);
        };
    };
    // Raised when the player has entered or left a building.
    m_subscriptions.Add(buildings.EventBuildingShown, setTrader(true));
    m_subscriptions.Add(buildings.EventBuildingHided, setTrader(false));
    m_traderObject->SetActive(buildings.IsEntered(building)); // this exterior can replace another during a visit
    GetObject().SetActive(!_hiddenRenderer);
}

// ---- The shipyard

void ShipyardExteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                    ::VillageBuilding& building) {
    VillageBuildingRenderer::Init(village, buildings, building);
    m_shipman->Init();
    if (building.VillageController().Drakkar().IsUpgrading())
        m_shipman->PlayWorkingAnimation(/*randomTime*/ false);
    else
        m_shipman->PlayIdleAnimation(/*randomTime*/ false);
}
void ShipyardExteriorRenderer::DeInit() {
    m_shipman->DeInit();
    VillageBuildingRenderer::DeInit();
}

// ---- The videzevud

void VidezevudRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                             ::VillageBuilding& building) {
    VillageBuildingRenderer::Init(village, buildings, building);
    auto& videzevud = dynamic_cast<Videzevud&>(building);
    m_subscriptions.Add(videzevud.EventPremiumAccountStatusUpdated,
                        [this](bool isPremium, base::DateTime) { ShowPremium(isPremium); });
    m_subscriptions.Add(videzevud.EventPremiumAccountTimeBought,
                        [this](const PremiumAccountPurchaseDesc&) { m_premiumPurchaseSound.TryPlay(*this); });
    m_subscriptions.Add(videzevud.EventPremiumAccountTimeReceived, [this] { m_premiumPurchaseSound.TryPlay(*this); });
    for (GraphicEffect* effect : {&m_premiumPurchaseEffect, &m_premiumIdleEffect, &m_premiumTorchEffect})
        effect->TryInit();
    ShowPremium(videzevud.IsPremiumAccount());
}
void VidezevudRenderer::DeInit() {
    for (GraphicEffect* effect : {&m_premiumTorchEffect, &m_premiumIdleEffect, &m_premiumPurchaseEffect})
        effect->TryDeInit();
    VillageBuildingRenderer::DeInit();
}

void VidezevudRenderer::ShowPremium(bool isPremium) {
    if (isPremium && !m_isPremiumRenderer) m_premiumPurchaseEffect.TryPlayEffect();
    m_renderer->Materials[0] = isPremium ? m_premiumMaterial : m_ordinaryMaterial;
    m_isPremiumRenderer = isPremium;
    CameraManagerVillage::RequestRedraw();
    if (isPremium)
        m_premiumIdleEffect.TryPlayEffect();
    else
        m_premiumIdleEffect.StopEffects();
    SetVillageTorchActivity(isPremium);
}
void VidezevudRenderer::SetVillageTorchActivity(bool isActive) {
    if (!isActive) return m_premiumTorchEffect.StopEffects();
    if (m_premiumTorchEffect.IsPlaying()) return; // the player has bought more premium time
    for (const auto& torch : VillageRenderer().VillageSettings().VillageTorches())
        if (torch->IsActiveInHierarchy()) m_premiumTorchEffect.PlayEffectInPos(torch->Position(), torch->Rotation());
}
