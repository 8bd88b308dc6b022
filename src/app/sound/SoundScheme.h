#pragma once

#include "engine/audio/AudioClip.h"

/// The sounds of one location or screen, which are loaded together.
class SoundScheme final : public engine::Asset {
public:
    const BXList<base::Ref<engine::AudioClip>>& Clips() const noexcept { return m_clips; }
    RECORD(SoundScheme)

private:
    BXList<base::Ref<engine::AudioClip>> m_clips;
};
