#pragma once

#include "base/Enum.h"
#include "core/math/Quaternion.h"

#include <memory>
#include <optional>
#include <vector>

namespace engine {

class AudioClip;
class AudioSource;

/// What makes sources heard, through OpenAL. Where there is no sound card, nothing is. When the device goes, another
/// one takes its place.
class Speakers {
public:
    enum class Kind {
        None,
        Device, // those of the machine
        Mixed,  // only Mix tells what would be heard, for tests
    };
    explicit Speakers(Kind kind);
    Speakers(const Speakers&) = delete;
    ~Speakers();

    void SetListener(Vector3f position, Quaternion rotation);
    /// Nothing is heard as long as the player has put the program away.
    void SetSilent(bool isSilent);
    /// Starts, moves or ends it, as the source is now.
    void Update(const AudioSource& source);
    void End(const AudioSource& source);
    /// Ends what had to fade out, before the frame brings more of it.
    void Advance(float seconds);

    /// The next `frames` of what is heard: left and right in turn, 44,100 a second.
    std::vector<int16_t> Mix(int32_t frames);
    /// Which second of its clip comes next; none while nothing of it is heard.
    std::optional<float> TimeOf(const AudioSource& source) const;

private:
    void Open();
    bool HasLostDevice() const;

    struct State;
    const Kind m_kind;
    bool m_isSilent = false;
    bool m_hadDevice = false;
    float m_secondsSinceCheck = 0;  // of the device
    std::unique_ptr<State> m_state; // none: it is silent
};

}
