/*
 * Keeps bubbles for the characters in the hall's interior and tells listeners when they come and
 * go. The panel registers with the buildings renderer; once the interior is shown, it collects the
 * character slots, and each slot reported leads to a bubble. Hiding the interior ends the
 * collection and removes the bubbles that are left.
 */
#include "screens/hall/GreatHallPanel.h"

#include "base/Describe.h"
#include "client/presentation/village/VillageRenderer.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"

DESCRIBE(GreatHallPanel, Base<BuildingPanel>)

void GreatHallPanel::OnInit() {
    BuildingPanel::OnInit();
    if (const auto village = VillageRenderer::Instance()) village->VillageBuildingsRenderer->AddInteriorListener(*this);
}
void GreatHallPanel::OnDeInit() {
    // Checked again, because the renderer may be gone by now.
    if (const auto village = VillageRenderer::Instance())
        village->VillageBuildingsRenderer->RemoveInteriorListener(*this);
    BuildingPanel::OnDeInit();
}

// ---- Bubbles

void GreatHallPanel::OnInteriorShown(VillageBuildingInteriorRenderer& interior) {
    // Set before the collection starts, because CreateBubble uses it as the parent.
    m_interior = dynamic_cast<GreatHallInteriorRenderer&>(interior);
    m_interior->StartCharactersCollection(Method<&GreatHallPanel::CreateBubble>(this),
                                          Method<&GreatHallPanel::RemoveBubble>(this));
}
void GreatHallPanel::OnInteriorHide(VillageBuildingInteriorRenderer&) {
    m_interior->StopCharactersCollection(Method<&GreatHallPanel::CreateBubble>(this),
                                         Method<&GreatHallPanel::RemoveBubble>(this));
    while (!m_bubbles.empty()) Remove(*m_bubbles.Last());
    m_interior = nullptr;
}

void GreatHallPanel::CreateBubble(VillageCharacterSlot& slot) {
    const auto source = engine::Resources::Load<engine::SceneObject>("templates/scripts/ui/character_bubble");
    // The character's model must have a child with this name. The bubble takes its position once
    // and belongs to the interior, not to the head.
    const auto head = slot.CharacterRenderer->GetObject().FindInChildren("tag_head");
    engine::SceneObject& bubble =
        engine::Instantiate(*source, {.Parent = m_interior->GetObject(), .Position = head->Position()});
    AddBehaviours(bubble);
    const auto widget = m_bubbles.Add(bubble.Get<Bubble>());
    // Set before the event, so that listeners can read it. RemoveBubble later finds the bubble by
    // it.
    widget->SetCharacterDesc(slot.CharacterDesc);
    EventBubbleRegistered.SafeInvoke(*widget);
}
void GreatHallPanel::RemoveBubble(VillageCharacterSlot& slot) {
    if (const auto* bubble =
            m_bubbles.Find([&](const auto& one) { return one->CharacterDesc() == slot.CharacterDesc; }))
        Remove(**bubble);
}
void GreatHallPanel::Remove(Bubble& bubble) {
    // Listeners come first, while the bubble is still complete and in the list.
    EventBubbleDeregistered.SafeInvoke(bubble);
    m_bubbles.Remove(bubble);
    RemoveBehavioursImmediate(bubble.GetObject());
    engine::Destroy(bubble.GetObject());
}

void GreatHallPanel::StartBubblesCollection(const Handler<Bubble&>& add, const Handler<Bubble&>& remove) {
    EventBubbleRegistered += add;
    EventBubbleDeregistered += remove;
    // Iterates over a copy, so that a handler may change m_bubbles.
    for (const auto& bubble : BXList(m_bubbles)) add.SafeInvoke(*bubble);
}
void GreatHallPanel::StopBubblesCollection(const Handler<Bubble&>& add, const Handler<Bubble&>& remove) {
    // The bubbles themselves stay; only this listener is told to let go of them.
    for (const auto& bubble : BXList(m_bubbles)) remove.SafeInvoke(*bubble);
    EventBubbleRegistered -= add;
    EventBubbleDeregistered -= remove;
}
