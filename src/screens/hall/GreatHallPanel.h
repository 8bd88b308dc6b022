#pragma once

#include "client/presentation/village/InteriorRenderers.h"
#include "client/presentation/village/VillageBuildingsRenderer.h"
#include "screens/hall/CharacterBubbleBehaviour.h"
#include "screens/shared/BuildingPanel.h"

/// Where heroes feast, and are hired. Those who stand there to be hired have a bubble.
class GreatHallPanel final : public BuildingPanel, public IInteriorListener {
public:
    using Bubble = CharacterBubbleBehaviour;

    void OnInit() override;
    void OnDeInit() override;

    ActionNative<Bubble&> EventBubbleRegistered;
    ActionNative<Bubble&> EventBubbleDeregistered; ///< before it goes
    /// Calls `add` for all, and then for each that comes; `remove` for each that goes.
    void StartBubblesCollection(const Handler<Bubble&>& add, const Handler<Bubble&>& remove);
    /// Calls `remove` for all that are left.
    void StopBubblesCollection(const Handler<Bubble&>& add, const Handler<Bubble&>& remove);

    VillageBuildingType InteriorBuilding() const override { return VillageBuildingType::GreatHall; }
    void OnInteriorShown(VillageBuildingInteriorRenderer& interior) override;
    void OnInteriorHide(VillageBuildingInteriorRenderer& interior) override;
    RECORD(GreatHallPanel)

private:
    void CreateBubble(VillageCharacterSlot& slot);
    void RemoveBubble(VillageCharacterSlot& slot);
    void Remove(Bubble& bubble);

    engine::Handle<GreatHallInteriorRenderer> m_interior; // while the player sees it
    BXList<engine::Handle<Bubble>> m_bubbles;
};
