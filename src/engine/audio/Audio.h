/*
 * Holds the enabled sources and listeners and drives the speakers from them in each frame. The
 * components add themselves when they are enabled and remove themselves when disabled. The lists
 * don't own them, so a component must be removed before it is destroyed.
 */
#pragma once

#include "core/utils/Singleton.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Speakers.h"

namespace engine {

/// Plays all sounds. The application calls Advance in each frame.
class Audio {
public:
    explicit Audio(Speakers::Kind speakers) : m_speakers(speakers) {}
    Audio(const Audio&) = delete;
    static Audio& Current() { return *BX::Core::SingletonManual<Audio>::Instance(); }

    void Add(AudioSource& source) { m_sources.push_back(&source); }
    void Remove(AudioSource& source);
    void Add(AudioListener& listener) { m_listeners.push_back(&listener); }
    void Remove(AudioListener& listener) { std::erase(m_listeners, &listener); }

    void Advance(float seconds);
    Speakers& Output() noexcept { return m_speakers; }

private:
    Speakers m_speakers;
    std::vector<AudioSource*> m_sources;
    std::vector<AudioListener*> m_listeners;
    // Declared last, so that it is constructed after the members above and destroyed before them.
    BX::Core::Registered<Audio> m_registered{*this};
};

}
