#pragma once

#include "async/Task.h"
#include "core/collections/BXList.h"
#include "core/events/Event.h"

/// A microphone, or what voices are heard from.
struct VoiceDevice {
    std::string Key, Name;
    bool operator==(const VoiceDevice& other) const { return Key == other.Key; }
};

/// The microphones or speakers that the service for voices knows.
struct IVoiceDevices {
    virtual ~IVoiceDevices() = default;
    ActionNative<> EventAvailableChanged; ///< some have come or gone
    ActionNative<> EventEffectiveChanged;

    virtual BXList<VoiceDevice> Available() const = 0; ///< in the service's order
    virtual VoiceDevice Active() const = 0;            ///< which the player has chosen
    virtual VoiceDevice Effective() const = 0;         ///< which is in use, perhaps since the chosen one is gone
    /// False when the service refuses.
    virtual Duskel::Async::Task<bool> SetActiveAsync(VoiceDevice device) = 0;
};

/// The service registers itself as SingletonManual<IVoiceManager>. Without it there are no devices to choose from.
struct IVoiceManager {
    virtual ~IVoiceManager() = default;
    virtual IVoiceDevices& AudioInputDevices() = 0;
    virtual IVoiceDevices& AudioOutputDevices() = 0;
};
