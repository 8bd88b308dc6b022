#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/navigation/Navigable.h"

/// Lets gamepads select a position on the large map.
class MinimapPointer final : public engine::Component,
                             public ZR_Client::UI::Common::IPanel,
                             public IInputableGamepadItem,
                             public IInputableGamepadReactionListener,
                             public IInputableGamepadButtonUpListener {
public:
    using Apply = std::function<void(Vector3f)>;

    /// `apply` gets the position on the screen, or Vector3f::forward if the player has cancelled.
    void Show(Apply apply);
    void Hide();
    void Tick();
    RECORD(MinimapPointer)

private:
    // Implements IPanel.
    Selectable GetStartSelectableItem() override { return nullptr; }
    void HandleInputCollection(IInputContainer& container, bool isAdded) override;
    bool NeedSaveLastElement() const override { return true; }

    void StartReaction(JoystickInputController& controller) override;
    void StopReaction(JoystickInputController& controller) override;
    void OnButtonUp(const std::string& buttonName) override;

    engine::Handle<engine::SceneObject> m_pointerIcon; // visible while the player is using a gamepad
    Vector3f m_sensitivity{1, 1, 0};                   // metres per second
    Vector2f m_boundsMin, m_boundsMax{1, 1};           // in the viewport of the minimap's camera
    Apply m_applyCallback;
    bool m_isShown = false;
};
