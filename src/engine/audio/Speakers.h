#pragma once

#include "base/Enum.h"
#include "core/math/Quaternion.h"

#include <memory>
#include <optional>
#include <vector>

namespace engine {

class AudioClip;
class AudioSource;

/// Plays audio sources through OpenAL. Silent while there is no sound card. If the device is disconnected, switches to
/// another one.
class Speakers {
public:
    enum class Kind {
        None,
        Device, // the sound card
        Mixed,  // for tests: Mix returns the output
    };
    explicit Speakers(Kind kind);
    Speakers(const Speakers&) = delete;
    ~Speakers();

    void SetListener(Vector3f position, Quaternion rotation);
    /// Mutes everything while the window is minimised.
    void SetSilent(bool isSilent);
    /// Starts, updates or stops the sound to match the source.
    void Update(const AudioSource& source);
    void End(const AudioSource& source);
    /// Removes the sounds of stopped sources once they are no longer audible, and looks for another device if
    /// necessary. Called once per frame, before Update.
    void Advance(float seconds);

    /// Returns the next `frames` of the output: left and right samples interleaved, at 44,100 Hz.
    std::vector<int16_t> Mix(int32_t frames);
    /// The position in the clip in seconds; nullopt while the source isn't audible.
    std::optional<float> TimeOf(const AudioSource& source) const;

private:
    void Open();
    bool NeedsDevice();

    struct State;
    const Kind m_kind;
    bool m_isSilent = false;
    float m_secondsSinceCheck = 0;  // since the last check that the device is still connected
    std::unique_ptr<State> m_state; // null: silent
};

}
