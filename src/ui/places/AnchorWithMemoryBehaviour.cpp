#include "ui/places/AnchorWithMemoryBehaviour.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "engine/ui/Rectangle.h"
#include "ui/panels/Panel.h"

namespace ZR_Client::UI::Common {

DESCRIBE(AnchorWithMemoryBehaviour, Base<UIAnchorBehaviour>)

void AnchorWithMemoryBehaviour::OnInit() {
    // The first layout sets the position, so it has to come before the stored one.
    if (const auto rectangle = GetObject().Get<engine::Rectangle>()) rectangle->Rebuild();
    m_memoryName = GetObject().Name();
    LoadPosition();
    UIAnchorBehaviour::OnInit();
    m_subscriptions.Add(EventDragActive, Method<&AnchorWithMemoryBehaviour::OnDragActive>(this));
}

void AnchorWithMemoryBehaviour::LoadPosition() {
    const auto memory = Profile::Instance().DebugSettings.TryGetButton(m_memoryName);
    if (!memory) return SavePosition();
    m_currentMemory = *memory;
    SetOffset(memory->OffsetX);
}

void AnchorWithMemoryBehaviour::SavePosition() {
    m_currentMemory = {.PositionY = GetObject().Position().Y, .OffsetX = Offset()};
    Profile::Instance().DebugSettings.SetButton(m_memoryName, m_currentMemory);
}

Vector3f AnchorWithMemoryBehaviour::GetAnchorPosition(const engine::Camera& camera) const {
    const Vector3f position = UIAnchorBehaviour::GetAnchorPosition(camera);
    return {position.X, m_currentMemory.PositionY, position.Z};
}

/// When a developer turns dragging off, remembers how far the button is from the edge of the screen.
void AnchorWithMemoryBehaviour::OnDragActive(bool isActive) {
    if (isActive) return;
    SetOffset(0); // makes GetAnchorPosition return the edge itself
    SetOffset(GetObject().Position().X - GetAnchorPosition(*Panel()->Camera()).X);
    SavePosition();
}

}
