#pragma once

#include "engine/physics/Collider2D.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Toggle.h"
#include "game/data/records/PlayerRecords.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "ui/navigation/InputableButton.h"
#include "ui/touch/Control.h"

// Components by which the tutorial finds what it points at, unlocks or changes. Designers set the target of each.

/// A control to press. The tutorial can unlock it while other controls stay locked.
class TutorialClickTarget : public TutorialUniqueComponent {
public:
    using ControlHandle = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    const ControlHandle& Control() const noexcept { return m_control; }
    bool IsFromBelow() const noexcept { return m_isFromBelow; }
    RECORD(TutorialClickTarget)

private:
    ControlHandle m_control;
    bool m_isFromBelow = false; // true: the arrow comes from below, since it would cover a text if it came from above
};

/// Unlocks a second control together with the first. Not used by any template yet.
class TutorialDoubleClickTarget final : public TutorialClickTarget {
public:
    const ControlHandle& DoubleClickControl() const noexcept { return m_doubleClickControl; }
    RECORD(TutorialDoubleClickTarget)

private:
    ControlHandle m_doubleClickControl;
};

/// An object to drag, or the place where it belongs.
class TutorialDragTarget final : public TutorialUniqueComponent {
public:
    const engine::Handle<engine::Collider2D>& Collider() const noexcept { return m_collider; }
    RECORD(TutorialDragTarget)

private:
    engine::Handle<engine::Collider2D> m_collider;
};

/// An object that a step of the tutorial uses or changes, such as a part of the HUD.
class TutorialSceneObjectTarget final : public TutorialUniqueComponent {
public:
    engine::Handle<engine::SceneObject> SceneObject() const { return m_sceneObject ? m_sceneObject : GetObject(); }
    RECORD(TutorialSceneObjectTarget)

private:
    engine::Handle<engine::SceneObject> m_sceneObject; // null: the object of this component
};

/// The position of an arrow or another marker.
class TutorialMarkerTarget final : public TutorialUniqueComponent {
public:
    engine::Handle<engine::SceneObject> Tag() const { return m_tag ? m_tag : GetObject(); }
    RECORD(TutorialMarkerTarget)

private:
    engine::Handle<engine::SceneObject> m_tag; // null: the object of this component
};

/// A part of a canvas that can be unlocked while the rest is locked.
class TutorialCanvasGroupTarget : public TutorialUniqueComponent {
public:
    const engine::Handle<engine::CanvasGroup>& CanvasGroup() const noexcept { return _canvasGroup; }
    RECORD(TutorialCanvasGroupTarget)

private:
    engine::Handle<engine::CanvasGroup> _canvasGroup;
};

class TutorialButtonTarget final : public TutorialCanvasGroupTarget {
public:
    const engine::Handle<engine::Button>& Button() const noexcept { return _button; }
    RECORD(TutorialButtonTarget)

private:
    engine::Handle<engine::Button> _button;
};

class TutorialToggleTarget final : public TutorialCanvasGroupTarget {
public:
    const engine::Handle<engine::Toggle>& Toggle() const noexcept { return _toggle; }
    RECORD(TutorialToggleTarget)

private:
    engine::Handle<engine::Toggle> _toggle;
};

/// A button of the tutorial itself. It doesn't belong to a screen that receives input, so it listens to gamepads on its
/// own.
class TutorialInputableButton final : public InputableButton {
public:
    void OnButtonDown(const std::string& buttonName) override;
    void OnButtonUp(const std::string& buttonName) override;
    RECORD(TutorialInputableButton)

protected:
    bool StartReactionOnEnable() const override { return true; }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool m_isForBoard = false; // the current press answers a message board instead
    Subscriptions m_presses;
};

/// Settings of the whole tutorial, set by designers.
struct TutorialSettings {
    /// The avatars of the bots in the tutorial's queue and in training battles.
    const BXList<AvatarType>& TutorialBattle3BotsAvatars() const noexcept { return m_tutorialBattle3BotsAvatars; }
    RECORD(TutorialSettings)

private:
    BXList<AvatarType> m_tutorialBattle3BotsAvatars;
};
