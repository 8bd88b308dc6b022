#pragma once

#include "base/Object.h"

#include <functional>
#include <string>

namespace engine {

enum class KeyboardStatus { Visible, Done, Cancelled, LostFocus };

struct KeyboardOptions {
    bool IsSecret = false;
    bool IsInputHidden = false; // hides the keyboard's own text field
    int32_t CharacterLimit = 0; // 0: no limit
};

/// The system's on-screen keyboard for touch screens, with the text that it edits.
class OnScreenKeyboard : public base::Object {
public:
    /// Opens a keyboard. Not set if the system has none, as on computers with a physical keyboard.
    static inline std::function<base::Ref<OnScreenKeyboard>(std::string text, const KeyboardOptions& options)> Opener;
    /// Returns null if the system has no on-screen keyboard.
    static base::Ref<OnScreenKeyboard> Open(std::string text, const KeyboardOptions& options = {}) {
        return Opener ? Opener(std::move(text), options) : nullptr;
    }

    std::string Text;
    KeyboardStatus Status = KeyboardStatus::Visible;
    bool IsActive() const noexcept { return Status == KeyboardStatus::Visible; }
    virtual void Close() { Status = KeyboardStatus::Done; }
};

}
