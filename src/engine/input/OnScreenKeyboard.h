#pragma once

#include "base/Object.h"

#include <functional>
#include <string>

namespace engine {

enum class KeyboardStatus { Visible, Done, Cancelled, LostFocus };

struct KeyboardOptions {
    bool IsSecret = false;
    bool IsInputHidden = false; // without a line of its own
    int32_t CharacterLimit = 0; // none
};

/// A keyboard that the system draws on a screen for fingers, with the text that it edits.
class OnScreenKeyboard : public base::Object {
public:
    /// What opens one. Empty where the system has none, as on computers with a keyboard.
    static inline std::function<base::Ref<OnScreenKeyboard>(std::string text, const KeyboardOptions& options)> Opener;
    /// None where there is none.
    static base::Ref<OnScreenKeyboard> Open(std::string text, const KeyboardOptions& options = {}) {
        return Opener ? Opener(std::move(text), options) : nullptr;
    }

    std::string Text;
    KeyboardStatus Status = KeyboardStatus::Visible;
    bool IsActive() const noexcept { return Status == KeyboardStatus::Visible; }
    virtual void Close() { Status = KeyboardStatus::Done; }
};

}
