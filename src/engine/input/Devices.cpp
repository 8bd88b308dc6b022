#include "engine/input/Devices.h"

#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/KeyNames.h"

#include <SDL.h>

namespace engine {

namespace {
void Report(InputEvent event) { Input::Current().Report(std::move(event)); }

PadPart PartOf(uint8_t button) {
    switch (button) {
    case SDL_CONTROLLER_BUTTON_A: return PadPart::A;
    case SDL_CONTROLLER_BUTTON_B: return PadPart::B;
    case SDL_CONTROLLER_BUTTON_X: return PadPart::X;
    case SDL_CONTROLLER_BUTTON_Y: return PadPart::Y;
    case SDL_CONTROLLER_BUTTON_BACK: return PadPart::Back;
    case SDL_CONTROLLER_BUTTON_START: return PadPart::Start;
    case SDL_CONTROLLER_BUTTON_LEFTSHOULDER: return PadPart::LeftShoulder;
    case SDL_CONTROLLER_BUTTON_RIGHTSHOULDER: return PadPart::RightShoulder;
    case SDL_CONTROLLER_BUTTON_DPAD_UP: return PadPart::Up;
    case SDL_CONTROLLER_BUTTON_DPAD_DOWN: return PadPart::Down;
    case SDL_CONTROLLER_BUTTON_DPAD_LEFT: return PadPart::Left;
    case SDL_CONTROLLER_BUTTON_DPAD_RIGHT: return PadPart::Right;
    case SDL_CONTROLLER_BUTTON_LEFTSTICK: return PadPart::LeftStick;
    case SDL_CONTROLLER_BUTTON_RIGHTSTICK: return PadPart::RightStick;
    }
    return PadPart::None;
}

std::optional<MouseButton> ButtonOf(uint8_t button) {
    switch (button) {
    case SDL_BUTTON_LEFT: return MouseButton::Left;
    case SDL_BUTTON_RIGHT: return MouseButton::Right;
    case SDL_BUTTON_MIDDLE: return MouseButton::Middle;
    }
    return {};
}

/// Called when the window loses the focus. SDL releases only the keys by itself.
void ReleaseMouse() {
    for (const MouseButton button : base::EnumValues<MouseButton>()) Report(MouseClick{button, false});
}

/// Returns the letter of the keyboard layout. For alphabets without Latin letters, the letter at that position of an
/// English keyboard.
char32_t LetterOn(SDL_Keycode letter, SDL_Scancode key) {
    constexpr SDL_Keycode EndOfLatin = 0x250;
    return letter > ' ' && letter < EndOfLatin ? char32_t(letter) : U'a' + uint32_t(key) - uint32_t(SDL_SCANCODE_A);
}

bool IsShortcut(int32_t modifiers) { return modifiers & KMOD_CTRL && !(modifiers & KMOD_ALT); }

/// Shortcuts depend on the letter, not on the position of the key.
char ShortcutOf(const SDL_Keysym& key) {
    if (!IsShortcut(key.mod)) return 0;
    switch (LetterOn(key.sym, key.scancode)) {
    case SDLK_a: return TypedText::SelectAll;
    case SDLK_c: return TypedText::Copy;
    case SDLK_v: return TypedText::Paste;
    case SDLK_x: return TypedText::Cut;
    }
    return 0;
}

/// Returns the command that the key sends to text fields while it is held, or 0.
char RepeatedCommandOf(Key key) {
    switch (key) {
    case Key::Backspace: return '\b';
    case Key::Delete: return TypedText::Delete;
    case Key::Left: return TypedText::Left;
    case Key::Right: return TypedText::Right;
    default: return 0;
    }
}

void ReportKey(const SDL_KeyboardEvent& event) {
    const auto key = Key(event.keysym.scancode);
    const bool isDown = event.type == SDL_KEYDOWN;
    if (int32_t(key) < 256 && !event.repeat) Report(KeyChange{key, isDown}); // media keys have higher codes
    if (!isDown) return;
    if (const char command = RepeatedCommandOf(key)) Report(TypedText{{command}});
    if ((key == Key::Return || key == Key::KeypadEnter) && !event.repeat) Report(TypedText{"\n"});
    if (const char shortcut = ShortcutOf(event.keysym)) Report(TypedText{{shortcut}});
}
}

Devices::Devices(SDL_Window* window) : m_window(window) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // don't generate mouse events for touches
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
}

Devices::~Devices() {
    m_pads.clear();
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void Devices::HandleEvent(const SDL_Event& event) {
    switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: m_modifiers = event.key.keysym.mod; return ReportKey(event.key);
    case SDL_KEYMAPCHANGED: return KeyNames::EventChanged.SafeInvoke();
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) ReleaseMouse();
        // SDL may open the keyboard at the start, and desktops only let the window with the focus close it.
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) m_isKeyboardOpen = true;
        return;
    case SDL_TEXTINPUT: // non-Latin layouts also report the letters of shortcuts
        if (!IsShortcut(m_modifiers)) Report(TypedText{event.text.text});
        return;
    case SDL_MOUSEMOTION: {
        const float scale = PixelsPerPoint();
        const Vector2f movement{float(event.motion.xrel) * scale, float(-event.motion.yrel) * scale};
        return Report(MouseMove{MousePosition(event.motion.x, event.motion.y), movement});
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (const auto button = ButtonOf(event.button.button))
            Report(MouseClick{*button, event.type == SDL_MOUSEBUTTONDOWN});
        return;
    case SDL_MOUSEWHEEL: return Report(WheelTurn{event.wheel.preciseY});
    case SDL_FINGERDOWN:
        return Report(FingerDown{event.tfinger.fingerId, FingerPosition(event.tfinger.x, event.tfinger.y)});
    case SDL_FINGERMOTION:
        return Report(FingerMove{event.tfinger.fingerId, FingerPosition(event.tfinger.x, event.tfinger.y)});
    case SDL_FINGERUP: return Report(FingerUp{event.tfinger.fingerId});
    case SDL_CONTROLLERDEVICEADDED: return Add(event.cdevice.which);
    case SDL_CONTROLLERDEVICEREMOVED: return Remove(event.cdevice.which);
    case SDL_CONTROLLERAXISMOTION: return ReportPadAxis(event.caxis.which, event.caxis.axis);
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP: return Report(PadChange{PartOf(event.cbutton.button), float(event.cbutton.state)});
    }
}

// ---- Keyboard

void Devices::UpdateKeyboard() {
    const bool isTyping = Input::Current().IsTyping;
    if (std::exchange(m_isKeyboardOpen, isTyping) != isTyping) isTyping ? SDL_StartTextInput() : SDL_StopTextInput();
}

char32_t KeyNames::LetterOf(Key key) { return LetterOn(SDL_GetKeyFromScancode(SDL_Scancode(key)), SDL_Scancode(key)); }

// ---- Positions

float Devices::PixelsPerPoint() const {
    int width = 0;
    SDL_GetWindowSize(m_window, &width, nullptr);
    return width > 0 ? float(Screen::Current().Size().X) / float(width) : 1;
}
Vector2f Devices::MousePosition(int32_t x, int32_t y) const {
    const float scale = PixelsPerPoint();
    return {float(x) * scale, float(Screen::Current().Size().Y) - float(y) * scale};
}
Vector2f Devices::FingerPosition(float x, float y) const {
    const Vector2i size = Screen::Current().Size();
    return {x * float(size.X), (1 - y) * float(size.Y)};
}

// ---- Gamepads

void Devices::Add(int32_t device) {
    if (SDL_GameController* pad = SDL_GameControllerOpen(device)) m_pads.emplace_back(pad, &SDL_GameControllerClose);
    ReportPads();
}

void Devices::Remove(int32_t id) {
    std::erase_if(m_pads, [&](const Pad& pad) { return pad.get() == SDL_GameControllerFromInstanceID(id); });
    ReportPads();
}

void Devices::ReportPads() const {
    PadsChange pads;
    for (const Pad& pad : m_pads) {
        const char* name = SDL_GameControllerName(pad.get());
        pads.Names.Add(name ? name : "");
    }
    Report(pads);
}

void Devices::ReportPadAxis(int32_t id, uint8_t axis) const {
    SDL_GameController* pad = SDL_GameControllerFromInstanceID(id);
    const auto read = [&](SDL_GameControllerAxis padAxis) {
        return float(SDL_GameControllerGetAxis(pad, padAxis)) / 32767;
    };
    switch (axis) {
    case SDL_CONTROLLER_AXIS_LEFTX: return Report(PadChange{PadPart::LeftStickX, read(SDL_CONTROLLER_AXIS_LEFTX)});
    case SDL_CONTROLLER_AXIS_LEFTY: return Report(PadChange{PadPart::LeftStickY, -read(SDL_CONTROLLER_AXIS_LEFTY)});
    case SDL_CONTROLLER_AXIS_RIGHTX: return Report(PadChange{PadPart::RightStickX, read(SDL_CONTROLLER_AXIS_RIGHTX)});
    case SDL_CONTROLLER_AXIS_RIGHTY: return Report(PadChange{PadPart::RightStickY, -read(SDL_CONTROLLER_AXIS_RIGHTY)});
    case SDL_CONTROLLER_AXIS_TRIGGERLEFT:
    case SDL_CONTROLLER_AXIS_TRIGGERRIGHT: {
        const float left = read(SDL_CONTROLLER_AXIS_TRIGGERLEFT), right = read(SDL_CONTROLLER_AXIS_TRIGGERRIGHT);
        Report(PadChange{PadPart::LeftTrigger, left});
        Report(PadChange{PadPart::RightTrigger, right});
        return Report(PadChange{PadPart::Triggers, right - left});
    }
    }
}

}
