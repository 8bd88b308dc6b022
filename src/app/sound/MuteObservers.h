#pragma once

#include "core/events/Event.h"
#include "engine/scene/Component.h"

/// Knows whether a phone's volume is at zero. On Linux, nothing calls EngineVolumeObserverCallback.
class NativeVolumeObserver final : public engine::Component {
public:
    static inline bool IsMuted = false;
    static inline ActionNative<bool> EventMuteWithVolumeChanged;
    RECORD(NativeVolumeObserver)

private:
    void EngineVolumeObserverCallback(std::string_view muteState); // "MUTE", or another text if not muted
};

/// Knows the state of a phone's mute switch. Muting takes effect immediately, unmuting after a delay. On Linux, nothing
/// calls OnMuteStateChanged.
class MuteSwitchDetector final : public engine::Component {
public:
    static bool IsSwitchEnabled() noexcept { return s_isCurrentlyEnabled; } ///< true: muted
    static inline ActionNative<bool> EventMuteSwitchChanged;
    RECORD(MuteSwitchDetector)

private:
    void OnCreated() override { _timeToEnableLeft = _timeToEnable; }
    void OnFrame() override;
    void OnMuteStateChanged(std::string_view message); // "true" or "false"
    static void SetSwitchEnabled(bool isEnabled);

    float _timeToEnable = 1.5f; // the delay of unmuting, in seconds
    float _timeToEnableLeft = 0;
    // The last reported state of the switch, and the one that is in effect.
    static inline bool s_isQueuedEnabled = false, s_isCurrentlyEnabled = false;
};
