#pragma once

#include "app/profile/SmallSettings.h"
#include "ui/places/UIAnchorBehaviour.h"

namespace ZR_Client::UI::Common {

/// A button for developers that keeps the position to which it was dragged, even after a restart.
class AnchorWithMemoryBehaviour final : public BX::Core::Engine::UILegacy::UIAnchorBehaviour {
public:
    /// Raised by the developer menu when dragging these buttons is enabled or disabled.
    [[clang::no_destroy]] static inline ActionNative<bool> EventDragActive;

    void OnInit() override;
    Vector3f GetAnchorPosition(const engine::Camera& camera) const override;
    RECORD(AnchorWithMemoryBehaviour)

private:
    void OnDragActive(bool isActive);
    void LoadPosition();
    void SavePosition();

    std::string m_memoryName;
    AnchorMemory m_currentMemory;
};

}
