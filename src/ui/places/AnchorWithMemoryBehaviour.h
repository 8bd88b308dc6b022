#pragma once

#include "app/profile/SmallSettings.h"
#include "ui/places/UIAnchorBehaviour.h"

namespace ZR_Client::UI::Common {

/// A button of developers, which stays where it was dragged, also in the next run.
class AnchorWithMemoryBehaviour final : public BX::Core::Engine::UILegacy::UIAnchorBehaviour {
public:
    /// The developer menu tells when such buttons can be dragged, and when no longer.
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
