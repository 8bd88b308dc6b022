#pragma once

#include "async/Task.h"
#include "core/collections/BXList.h"
#include "core/events/Event.h"

/// A microphone or an output device for voice chat.
struct VoiceDevice {
    std::string Key, Name;
    bool operator==(const VoiceDevice& other) const { return Key == other.Key; }
};

/// The microphones or output devices that the voice service offers.
struct IVoiceDevices {
    virtual ~IVoiceDevices() = default;
    ActionNative<> EventAvailableChanged; ///< raised when devices were added or removed
    ActionNative<> EventEffectiveChanged;

    virtual BXList<VoiceDevice> Available() const = 0; ///< in the service's order
    virtual VoiceDevice Active() const = 0;            ///< the player's choice
    /// The device in use, which may differ if the chosen one was removed.
    virtual VoiceDevice Effective() const = 0;
    /// Returns false if the service refuses.
    virtual Duskel::Async::Task<bool> SetActiveAsync(VoiceDevice device) = 0;
};

/// The voice service, registered as SingletonManual<IVoiceManager>. Without it, there are no devices to choose from.
struct IVoiceManager {
    virtual ~IVoiceManager() = default;
    virtual IVoiceDevices& AudioInputDevices() = 0;
    virtual IVoiceDevices& AudioOutputDevices() = 0;
};
