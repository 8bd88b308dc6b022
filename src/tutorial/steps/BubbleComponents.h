#pragma once

#include "app/sound/SoundItem.h"
#include "core/events/Event.h"
#include "engine/scene/SceneObject.h"

// Components for the templates in templates/ui/tutorial/.

/// Shows a text for the input device that the player is using:
///
///     { "type": "TextForDevice", "m_mouse": "tutorial_strike_mouse", "m_touch": "tutorial_strike_touch", ... }
class TextForDevice final : public engine::Component {
public:
    /// Replaces the texts.
    void SetTexts(std::string mouse, std::string touch, std::string gamepad);
    /// Adds a note that it is too early for what the player has tried. The instructions stay the same.
    void ShowTooEarlyNote();
    /// True if the player has had enough time to read the text. Before that, the player may still be following the
    /// previous one.
    bool HasBeenRead() const;
    RECORD(TextForDevice)

private:
    void OnEnabled() override;
    void OnDisabled() override { m_subscriptions.Clear(); }
    void Show() const;

    std::string m_mouse, m_touch, m_gamepad; // localisation keys; if one is empty, the text for the mouse is used
    bool m_isTooEarlyNoteShown = false;
    double m_shownTime = 0; // in game time
    Subscriptions m_subscriptions;
};

/// Marks an object that the player has to press, or a position to reach. Tests use it to play the tutorial.
class TutorialTarget final : public engine::Component {
    RECORD(TutorialTarget)
};

/// Plays an animation when the player presses something locked in the village, to draw attention to the right widget. A
/// speech bubble also shows the note that it is too early for that, if the player has had time to read its text.
class LockedPressFeedback final : public engine::Component {
    RECORD(LockedPressFeedback)

private:
    void OnEnabled() override;
    void OnDisabled() override { m_subscriptions.Clear(); }
    void OnInputRefused();

    SoundItem m_sound; // optional
    Subscriptions m_subscriptions;
};

/// Shows its child only while no lesson is active or about to start. Of all objects with a turn, only the first is
/// shown, so that there is only one at a time.
class HiddenInLessons final : public engine::Component {
    RECORD(HiddenInLessons)

private:
    void OnFrame() override;
    void OnDisabled() override { SetWaiting(false); }
    void SetWaiting(bool isWaiting);

    int32_t m_turn = 0;           // 1 is shown first; 0 is independent of the others
    bool m_isWayToLesson = false; // leads to the next lesson: also hidden while another battle has to come first
    bool m_isWaiting = false;     // waiting for its turn, or shown
};
