#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "client/presentation/village/VillageBuildingRenderer.h"
#include "client/presentation/village/VillageCharacters.h"
#include "game/data/balance/VillageBalance.h"

// Buildings that show more than their level.

/// Plays an effect when an upgrade is finished or cancelled.
class VillageBuildingWithUpgradeRenderer : public VillageBuildingRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    RECORD(VillageBuildingWithUpgradeRenderer)

private:
    GraphicEffect m_effectBuildingUpgrade;
};

/// Its main part grows with the whole village. The wings and towers beside it show its own level.
class GreatHallExteriorRenderer final : public VillageBuildingWithUpgradeRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    RECORD(GreatHallExteriorRenderer)
};

/// On the player's ship: attaches its figurehead.
class VillageDrakkarRenderer final : public engine::Component {
public:
    /// Replaces the current figurehead. A type without a model for the ship's level uses the plain one.
    void SetHead(DrakkarHeadType type, int32_t drakkarLevel);
    /// The position of the figurehead's bubble.
    const engine::Handle<engine::SceneObject>& HeadBubbleSpawnPoint() const noexcept { return m_headBubbleSpawnPoint; }
    RECORD(VillageDrakkarRenderer)

private:
    engine::Handle<engine::SceneObject> m_headSpawnPoint, m_headBubbleSpawnPoint;
    engine::Handle<engine::SceneObject> m_head;
};

class DrakkarExteriorRenderer final : public VillageBuildingWithUpgradeRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    ::VillageDrakkarRenderer& VillageDrakkarRenderer() const { return *m_drakkar; }
    RECORD(DrakkarExteriorRenderer)

private:
    engine::Handle<::VillageDrakkarRenderer> m_drakkar;
};

/// Shows the trader while the player is in the knorr.
class KnorrExteriorRenderer final : public VillageBuildingRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    RECORD(KnorrExteriorRenderer)

private:
    engine::Handle<engine::SceneObject> m_traderObject;
    bool _hiddenRenderer = false; // hides the whole exterior
};

class ShipyardExteriorRenderer final : public VillageBuildingRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    void DeInit() override;
    RECORD(ShipyardExteriorRenderer)

private:
    engine::Handle<ShipmanRenderer> m_shipman;
};

/// Glows, and lights the torches of the village, while the player has premium time.
class VidezevudRenderer final : public VillageBuildingRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    void DeInit() override;
    RECORD(VidezevudRenderer)

private:
    void ShowPremium(bool isPremium);
    void SetVillageTorchActivity(bool isActive);

    engine::Handle<engine::Renderer> m_renderer;
    base::Ref<engine::Material> m_ordinaryMaterial, m_premiumMaterial;
    GraphicEffect m_premiumPurchaseEffect, m_premiumIdleEffect, m_premiumTorchEffect;
    SoundItem m_premiumPurchaseSound;
    bool m_isPremiumRenderer = false;
};
