/*
 * Turns text messages about a phone's volume and mute switch into static state, and raises events
 * only when that state changes. For the switch, a message sets the queued state, and OnFrame
 * applies a queued unmute once the delay has run out.
 */
#include "app/sound/MuteObservers.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "engine/routine/Time.h"

DESCRIBE(NativeVolumeObserver, Base<engine::Component>, OPERATION(EngineVolumeObserverCallback))
DESCRIBE(MuteSwitchDetector, Base<engine::Component>, _timeToEnable, OPERATION(OnMuteStateChanged))

void NativeVolumeObserver::EngineVolumeObserverCallback(std::string_view muteState) {
    const bool isMuted = muteState == "MUTE";
    if (std::exchange(IsMuted, isMuted) != isMuted) EventMuteWithVolumeChanged.SafeInvoke(isMuted);
}

/// Enabling the switch mutes the sound immediately. Disabling it unmutes the sound only after `_timeToEnable`.
void MuteSwitchDetector::OnMuteStateChanged(std::string_view message) {
    s_isQueuedEnabled = base::Parse<bool>(message);
    // Muting again during the delay makes both states equal, and OnFrame then drops the pending
    // unmute. A repeated "false" restarts the delay instead.
    if (s_isQueuedEnabled == s_isCurrentlyEnabled) return;
    _timeToEnableLeft = _timeToEnable;
    if (s_isQueuedEnabled) SetSwitchEnabled(true);
}

void MuteSwitchDetector::OnFrame() {
    if (s_isQueuedEnabled || !s_isCurrentlyEnabled) return;
    _timeToEnableLeft -= engine::Time::FrameTime();
    if (_timeToEnableLeft <= 0) SetSwitchEnabled(false);
}

void MuteSwitchDetector::SetSwitchEnabled(bool isEnabled) {
    if (std::exchange(s_isCurrentlyEnabled, isEnabled) != isEnabled) EventMuteSwitchChanged.SafeInvoke(isEnabled);
}
