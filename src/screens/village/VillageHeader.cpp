#include "screens/village/VillageHeader.h"

#include "base/Describe.h"
#include "screens/village/VillageHeaderPanel.h"
#include "ui/manager/UIManager.h"

DESCRIBE(VillageHeader, Base<PanelContainer>)

static const bool isHeaderRegistered = UIManager::VillageHeader.RegisterClass<VillageHeader>();

void VillageHeader::Init(engine::Handle<engine::Camera> camera) {
    ZRPanelContainer::Init(std::move(camera));
    m_registered.emplace(*this);
}

void VillageHeader::DeInit() {
    m_registered.reset();
    ZRPanelContainer::DeInit();
}

void VillageHeader::ShowBuilding(VillageBuildingType type, OnShown callback) {
    if (auto* panel = dynamic_cast<VillageHeaderPanel*>(CurrentPanel().Get()))
        panel->ShowBuilding(type, std::move(callback));
}
