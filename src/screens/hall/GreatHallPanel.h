#pragma once

#include "client/presentation/village/InteriorRenderers.h"
#include "client/presentation/village/VillageBuildingsRenderer.h"
#include "screens/hall/CharacterBubbleBehaviour.h"
#include "screens/shared/BuildingPanel.h"

/// The great hall, where the player hires characters. Characters for hire would have a bubble, but at the moment none
/// stand in the hall: the player chooses them on the CharactersPanel.
class GreatHallPanel final : public BuildingPanel, public IInteriorListener {
public:
    using Bubble = CharacterBubbleBehaviour;

    void OnInit() override;
    void OnDeInit() override;

    ActionNative<Bubble&> EventBubbleRegistered;
    ActionNative<Bubble&> EventBubbleDeregistered; ///< invoked before the bubble is removed
    /// Calls `add` for each current and future bubble, and `remove` for each that is removed.
    void StartBubblesCollection(const Handler<Bubble&>& add, const Handler<Bubble&>& remove);
    /// Calls `remove` for all remaining bubbles.
    void StopBubblesCollection(const Handler<Bubble&>& add, const Handler<Bubble&>& remove);

    VillageBuildingType InteriorBuilding() const override { return VillageBuildingType::GreatHall; }
    void OnInteriorShown(VillageBuildingInteriorRenderer& interior) override;
    void OnInteriorHide(VillageBuildingInteriorRenderer& interior) override;
    RECORD(GreatHallPanel)

private:
    void CreateBubble(VillageCharacterSlot& slot);
    void RemoveBubble(VillageCharacterSlot& slot);
    void Remove(Bubble& bubble);

    engine::Handle<GreatHallInteriorRenderer> m_interior; // set while the hall is visible
    BXList<engine::Handle<Bubble>> m_bubbles;
};
