#pragma once

#include "game/data/kinds/CharacterKinds.h"

/// A list entry for a story episode. It can be shown after a call to any of the setters.
struct IComicsEpisode {
    /// The path of the template. If it is missing, lists omit episodes.
    static constexpr std::string_view Template = "templates/ui/comics/entry";

    virtual ~IComicsEpisode() = default;
    virtual void SetAsAllCharactersBundle() = 0;       ///< a click plays all unlocked episodes
    virtual void SetEpisodeNumber(int32_t number) = 0; ///< among all episodes, starting at 1
    /// Like SetEpisodeNumber, but never shows a lock. `number` counts all episodes, not only those in the bundle.
    virtual void SetAsCharacterEpisodeInBundle(ComicsBundleType bundle, int32_t number) = 0;
};
