#pragma once

#include "core/collections/BXList.h"
#include "engine/render/PostProcessing.h"
#include "game/data/kinds/Metagame.h"

/// How cameras render the light of each arena.
class BattleCameraSettings final : public engine::Asset {
public:
    struct ArenaSpecificSettings {
        base::Ref<engine::PostProcessingProfile> Profile; ///< the post-processing of the image
        engine::Color SunColor{1, 0.85f, 0.6f, 0.5f};
        engine::Color SunThreshold{0.75f, 0.75f, 0.75f, 1}; ///< brighter pixels cast light shafts
        RECORD(ArenaSpecificSettings)
    };
    struct ArenaPostProcessProfile {
        ::ArenaType ArenaType{};
        ArenaSpecificSettings Settings;
        RECORD(ArenaPostProcessProfile)
    };
    const ArenaSpecificSettings& FindProfile(ArenaType arenaType) const;
    RECORD(BattleCameraSettings)

private:
    ArenaSpecificSettings _defaultSettings;
    BXList<ArenaPostProcessProfile> _arenaProfiles;
};
