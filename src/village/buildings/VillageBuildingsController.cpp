#include "village/buildings/VillageBuildingsController.h"

#include "core/events/Collecting.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/session/VillageSessionDesc.h"

namespace {

/// A building type with its record in the village's record.
struct BuildingTypeInfo {
    VillageBuildingType Type;
    base::Ref<VillageBuilding> (*Make)();
    const VillageBuildingDesc& (*GetDesc)(const VillageDesc& village);
};
template <class Building, auto Desc> constexpr BuildingTypeInfo BuildingTypeInfoOf(VillageBuildingType type) {
    return {type, []() -> base::Ref<VillageBuilding> { return base::Make<Building>(); },
            [](const VillageDesc& village) -> const VillageBuildingDesc& { return village.*Desc; }};
}
/// In the order of EventBuildingRegistered.
constexpr BuildingTypeInfo BuildingTypeInfos[] = {
    BuildingTypeInfoOf<Shrine, &VillageDesc::ShrineDesc>(VillageBuildingType::Shrine),
    BuildingTypeInfoOf<GreatHall, &VillageDesc::GreatHallDesc>(VillageBuildingType::GreatHall),
    BuildingTypeInfoOf<Smithy, &VillageDesc::SmithyDesc>(VillageBuildingType::Smithy),
    BuildingTypeInfoOf<Arsenal, &VillageDesc::ArsenalDesc>(VillageBuildingType::Arsenal),
    BuildingTypeInfoOf<Drakkar, &VillageDesc::DrakkarDesc>(VillageBuildingType::Drakkar),
    BuildingTypeInfoOf<Knorr, &VillageDesc::KnorrDesc>(VillageBuildingType::Knorr),
    BuildingTypeInfoOf<Shipyard, &VillageDesc::ShipyardDesc>(VillageBuildingType::Shipyard),
    BuildingTypeInfoOf<Ting, &VillageDesc::TingDesc>(VillageBuildingType::Ting),
    BuildingTypeInfoOf<Videzevud, &VillageDesc::VidezevudDesc>(VillageBuildingType::Videzevud),
    BuildingTypeInfoOf<ClanHall, &VillageDesc::ClanHallDesc>(VillageBuildingType::ClanHall),
};
/// The order of EventBuildingDeregistered. The buildings themselves don't depend on it.
constexpr VillageBuildingType DeInitOrder[] = {
    VillageBuildingType::ClanHall,  VillageBuildingType::Videzevud, VillageBuildingType::Ting,
    VillageBuildingType::GreatHall, VillageBuildingType::Smithy,    VillageBuildingType::Arsenal,
    VillageBuildingType::Drakkar,   VillageBuildingType::Shrine,    VillageBuildingType::Knorr,
    VillageBuildingType::Shipyard,
};

}

void VillageBuildingsController::Init(::VillageController& controller, const VillageSessionDesc& desc) {
    m_villageController = &controller;
    for (const BuildingTypeInfo& info : BuildingTypeInfos) {
        const auto building = info.Make();
        building->Init(info.GetDesc(desc.VillageDesc), controller);
        if (building->BuildingType() != info.Type)
            throw base::Exception("The record of the " + base::EnumText(info.Type) +
                                  " belongs to another building: " + base::EnumText(building->BuildingType()));
        m_buildings.Add(info.Type, building);
        EventBuildingRegistered.SafeInvoke(*building);
        building->EventUpgradeStarted += Method<&VillageBuildingsController::OnUpgradeStarted>(this);
    }
    Arsenal().SyncCharacters(desc.Characters);
    Arsenal().SyncCharacterLevelUps(desc.CharacterLevelUps);
}

void VillageBuildingsController::Tick() {
    for (const auto& [type, building] : m_buildings) building->Tick();
}

void VillageBuildingsController::DeInit() {
    for (const VillageBuildingType type : DeInitOrder) {
        VillageBuilding& building = GetBuilding(type);
        building.EventUpgradeStarted -= Method<&VillageBuildingsController::OnUpgradeStarted>(this);
        EventBuildingDeregistered.SafeInvoke(building);
        building.DeInit();
    }
    m_buildings.Clear();
    m_villageController = nullptr;
}

void VillageBuildingsController::Pack(VillageSessionDesc& desc) const {
    for (const BuildingTypeInfo& info : BuildingTypeInfos)
        GetBuilding(info.Type).Pack(const_cast<VillageBuildingDesc&>(info.GetDesc(desc.VillageDesc)));
    desc.Characters = Arsenal().Characters().Values().ConvertAll([](const auto& character) { return *character; });
    desc.CharacterLevelUps.Clear();
    for (const auto& [character, levelUps] : Arsenal().CharacterLevelUps()) desc.CharacterLevelUps.AddRange(levelUps);
}

template <class Building> Building& VillageBuildingsController::Get(VillageBuildingType type) const {
    return static_cast<Building&>(GetBuilding(type));
}
GreatHall& VillageBuildingsController::GreatHall() const { return Get<::GreatHall>(VillageBuildingType::GreatHall); }
Smithy& VillageBuildingsController::Smithy() const { return Get<::Smithy>(VillageBuildingType::Smithy); }
Shrine& VillageBuildingsController::Shrine() const { return Get<::Shrine>(VillageBuildingType::Shrine); }
Arsenal& VillageBuildingsController::Arsenal() const { return Get<::Arsenal>(VillageBuildingType::Arsenal); }
Drakkar& VillageBuildingsController::Drakkar() const { return Get<::Drakkar>(VillageBuildingType::Drakkar); }
Knorr& VillageBuildingsController::Knorr() const { return Get<::Knorr>(VillageBuildingType::Knorr); }
Shipyard& VillageBuildingsController::Shipyard() const { return Get<::Shipyard>(VillageBuildingType::Shipyard); }
Ting& VillageBuildingsController::Ting() const { return Get<::Ting>(VillageBuildingType::Ting); }
Videzevud& VillageBuildingsController::Videzevud() const { return Get<::Videzevud>(VillageBuildingType::Videzevud); }
ClanHall& VillageBuildingsController::ClanHall() const { return Get<::ClanHall>(VillageBuildingType::ClanHall); }

// ---- Collections

/// Returns a copy to iterate over, because a handler may add or remove buildings.
static BXList<base::Ref<VillageBuilding>> CopyBuildings(const VillageBuildingsController& controller) {
    return controller.Buildings().Values();
}

void VillageBuildingsController::StartBuildingCollection(const Handler<VillageBuilding&>& add,
                                                         const Handler<VillageBuilding&>& remove) {
    StartCollecting(CopyBuildings(*this), EventBuildingRegistered, EventBuildingDeregistered, add, remove);
}
void VillageBuildingsController::StopBuildingCollection(const Handler<VillageBuilding&>& add,
                                                        const Handler<VillageBuilding&>& remove) {
    InvokeForAll(CopyBuildings(*this), remove);
    EventBuildingRegistered -= add;
    EventBuildingDeregistered -= remove;
}
