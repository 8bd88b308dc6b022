#pragma once

#include "screens/shared/SubpanelsContainer.h"

/// The upper edge of all screens of the village: who the player is, what he has, and where he is.
class VillageHeader final : public ZRPanelContainer<VillageHeader>, public IVillageHeader {
public:
    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    void ShowBuilding(VillageBuildingType type, OnShown callback) override;
    RECORD(VillageHeader)

private:
    std::optional<BX::Core::Registered<IVillageHeader>> m_registered;
};
