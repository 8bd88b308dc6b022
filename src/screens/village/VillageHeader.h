#pragma once

#include "screens/shared/SubpanelsContainer.h"

/// The header of all village screens: the player, their resources, and the current building.
class VillageHeader final : public ZRPanelContainer<VillageHeader>, public IVillageHeader {
public:
    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    void ShowBuilding(VillageBuildingType type, OnShown callback) override;
    RECORD(VillageHeader)

private:
    std::optional<BX::Core::Registered<IVillageHeader>> m_registered;
};
