#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/events/Event.h"
#include "engine/assets/Texture.h"
#include "ui/devices/KeyHints.h"

#include <span>

/// The names of gamepad axes and buttons.
struct GamepadAxis {
    static constexpr const char* PrimaryAxisX = "PrimaryAxisX"; ///< left stick
    static constexpr const char* PrimaryAxisY = "PrimaryAxisY";
    static constexpr const char* SecondaryAxisX = "SecondaryAxisX"; ///< right stick
    static constexpr const char* SecondaryAxisY = "SecondaryAxisY";
    static constexpr const char* Triggers = "Triggers";
    static constexpr const char* ButtonA = "ButtonA";
    static constexpr const char* ButtonB = "ButtonB";
    static constexpr const char* ButtonX = "ButtonX";
    static constexpr const char* ButtonY = "ButtonY";
    static constexpr const char* ButtonBack = "ButtonBack";
    static constexpr const char* ButtonStart = "ButtonStart";
    static constexpr const char* ButtonLB = "ButtonLB";
    static constexpr const char* ButtonRB = "ButtonRB";
    static constexpr const char* KeyboardConfirm = "KeyboardConfirm"; ///< not on gamepads

    static std::span<const char* const> GetAllAxis();
};

struct IInputListener;

/// Knows which input device the player is using, and shows the cursor for the mouse.
class CursorController final : public BX::Core::Engine::SingletonSceneObjectManual<CursorController> {
public:
    INNER_ENUM(InputType, int32_t, Gamepad, MouseKeyboard, Touch)

    ActionNative<InputType> EventLastInputChanged;
    ActionNative<CursorController&> EventDeInited;
    ActionNative<bool> EventAlternativeKeyboardInput;

    std::optional<InputType> ForcedInputType; ///< overrides the detected device; for developers

    InputType LastInputType() const noexcept { return m_lastInputType; }
    // "Present" means that the player is using the device, not just that it is connected.
    bool IsGamepadPresent() const noexcept { return m_lastInputType == InputType::Gamepad; }
    bool IsMousePresent() const noexcept { return m_lastInputType == InputType::MouseKeyboard; }
    bool IsKeyboardPresent() const noexcept { return IsMousePresent(); }
    bool IsKeyboardGamepadPresent() const noexcept { return m_lastInputType != InputType::Touch; }

    /// True if the player moves from widget to widget, with a gamepad or the arrow keys. Moving the mouse ends this
    /// mode, unless the player is typing.
    bool IsNavigating() const noexcept { return IsGamepadPresent() || m_isNavigatingByKeys; }
    static bool IsGamepadPressed();
    /// True if the player is typing into an input field.
    bool IsSomeControlFocused() const noexcept { return m_isSomeControlFocused; }

    /// Listeners are called after EventLastInputChanged, the latest one first.
    void AddListener(IInputListener& listener) { m_listeners.Insert(0, &listener); }
    void RemoveListener(IInputListener& listener) { m_listeners.Remove(&listener); }

    bool IsNeedShowCursor() const noexcept { return m_needShowCursor > 0; }
    /// Requests are counted, so each one must be withdrawn.
    void SetIsNeedShowCursor(bool isNeeded);
    /// True while the Space key is held, except in an input field. Clicks then apply to the battlefield.
    bool AlternativeKeyboardInput() const noexcept { return m_alternativeKeyboardInput; }
    void SetAlternativeKeyboardInput(bool isHeld);
    /// If false, changes of the input device are ignored, and the system cursor is used.
    bool IsNeedCursorReact() const noexcept { return m_isNeedReact; }
    void SetIsNeedCursorReact(bool isNeeded);
    /// Null if the system cursor is used.
    const base::Ref<engine::Texture>& CurrentCursor() const noexcept { return m_currentCursorTexture; }
    void SetCurrentCursor(base::Ref<engine::Texture> cursor);
    RECORD(CursorController)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    void OnFrame() override;
    void OnFocus(bool hasFocus) override;
    static bool HasFocusedControl();
    void UpdateLastInput();
    void SetLastInputType(InputType type);
    void UpdateKeyNavigation();
    void UpdateVisibility(bool keepsPosition = false);
    void UpdatePicture();
    void ShowPicture();

    base::Ref<engine::Texture> m_cursorIcon;
    base::Ref<engine::Texture> m_cursorIconDown;
    Vector2f m_cursorIconPivot{0.078f, 0.156f}; // as fractions of the picture's width
    bool m_alternativeKeyboardInput = false;
    base::Ref<engine::Texture> m_currentCursorTexture;
    InputType m_lastInputType = InputType::MouseKeyboard;
    int32_t m_needShowCursor = 0;
    bool m_isKeyboardUsed = false; // since the last check
    bool m_isNavigatingByKeys = false;
    bool m_isCursorHiddenByKeys = false;
    bool m_isNeedReact = true;
    bool m_isSomeControlFocused = false;
    BXList<IInputListener*> m_listeners;
    std::optional<KeyHints> m_keyHints;
};

/// Notified when the player changes the input device, and when they start or stop navigating with keys.
struct IInputListener {
    virtual ~IInputListener() = default;
    virtual void OnLastInputChanged(CursorController::InputType inputType) = 0;
};

/// Marks widgets that accept text: keys typed into them don't control the game.
struct LockGamepadInputBehaviour final : engine::Component {
    RECORD(LockGamepadInputBehaviour)
};
