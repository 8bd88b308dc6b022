#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/navigation/Navigable.h"

/// Moves over the large map and chooses a place there, for gamepads.
class MinimapPointer final : public engine::Component,
                             public ZR_Client::UI::Common::IPanel,
                             public IInputableGamepadItem,
                             public IInputableGamepadReactionListener,
                             public IInputableGamepadButtonUpListener {
public:
    using Apply = std::function<void(Vector3f)>;

    /// `apply` gets the place on the screen, or Vector3f::forward when the player wants none.
    void Show(Apply apply);
    void Hide();
    void Tick();
    RECORD(MinimapPointer)

private:
    // As a panel.
    Selectable GetStartSelectableItem() override { return nullptr; }
    void HandleInputCollection(IInputContainer& container, bool isAdded) override;
    bool NeedSaveLastElement() const override { return true; }

    void StartReaction(JoystickInputController& controller) override;
    void StopReaction(JoystickInputController& controller) override;
    void OnButtonUp(const std::string& buttonName) override;

    engine::Handle<engine::SceneObject> m_pointerIcon; // there as long as the player has a gamepad in his hands
    Vector3f m_sensitivity{1, 1, 0};                   // metres a second
    Vector2f m_boundsMin, m_boundsMax{1, 1};           // in the viewport of the minimap's camera
    Apply m_applyCallback;
    bool m_isShown = false;
};
