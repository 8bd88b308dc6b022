#pragma once

#include "app/sound/SoundItem.h"
#include "core/events/Event.h"
#include "engine/scene/SceneObject.h"

// What the templates in templates/ui/tutorial/ are made of.

/// Says the same in the words of what the player has in his hands:
///
///     { "type": "TextForDevice", "m_mouse": "tutorial_strike_mouse", "m_touch": "tutorial_strike_touch", ... }
class TextForDevice final : public engine::Component {
public:
    /// Something else from now on.
    void Say(std::string mouse, std::string touch, std::string gamepad);
    /// Tells the player that it is too early for what he has tried. The words of the step are still good.
    void SayNotYet();
    /// The player has had the time to read. Before, he may have pressed what was shown to him until then.
    bool IsRead() const;
    RECORD(TextForDevice)

private:
    void OnEnabled() override;
    void OnDisabled() override { m_subscriptions.Clear(); }
    void Show() const;

    std::string m_mouse, m_touch, m_gamepad; // ids of texts. Where one is empty, that of the mouse is good for it too
    bool m_saysNotYet = false;
    double m_saidAt = 0; // of the game's time
    Subscriptions m_subscriptions;
};

/// What the player has to press, or the place that he has to reach, lies where this object is. Tests go there.
class PointsHere final : public engine::Component {
    RECORD(PointsHere)
};

/// Plays its clip when the player presses something in his village that is locked: what he is led to calls him back. A
/// bubble also says so, once he has read it.
class CallsBack final : public engine::Component {
    RECORD(CallsBack)

private:
    void OnEnabled() override;
    void OnDisabled() override { m_subscriptions.Clear(); }
    void Call();

    SoundItem m_sound; // may have no name
    Subscriptions m_subscriptions;
};

/// Shows its child only while no lesson leads the player, or is about to. Of those that have a turn only the first one
/// is shown: one thing at a time.
class RestsInLessons final : public engine::Component {
    RECORD(RestsInLessons)

private:
    void OnFrame() override;
    void OnDisabled() override { SetWaiting(false); }
    void SetWaiting(bool isWaiting);

    int32_t m_turn = 0;           // 1 comes first; 0 heeds no others
    bool m_isWayToLesson = false; // there has to be one now
    bool m_isWaiting = false;     // for its turn, or has it
};
