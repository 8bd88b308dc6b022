#pragma once

#include "engine/scene/Component.h"

/// Marks a button that goes back one step within a screen, for example from a character to the list of characters.
/// While it can be pressed, the back key and the gamepad's back button press it instead of closing the screen.
class BackButton final : public engine::Component {
public:
    /// Presses the first available back button. Returns false if there is none.
    static bool TryGoBack(const engine::SceneObject& screen);
    RECORD(BackButton)

private:
    bool IsPossible() const;

    // If false, the button leads to another half, which only works if the player came from there.
    bool m_staysInHalf = false;
};
