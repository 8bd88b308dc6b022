#pragma once

#include "game/data/kinds/CharacterKinds.h"

/// The entry of a list for an episode of the drawn stories. Each setter leaves it complete.
struct IComicsEpisode {
    /// Where its template lies. Lists leave episodes out until it exists.
    static constexpr std::string_view Template = "templates/ui/comics/entry";

    virtual ~IComicsEpisode() = default;
    virtual void SetAsAllCharactersBundle() = 0;
    virtual void SetEpisodeNumber(int32_t number) = 0; ///< among those of all heroes, from 1 on
    /// The same number, among the stories that a hero brings.
    virtual void SetAsCharacterEpisodeInBundle(ComicsBundleType bundle, int32_t number) = 0;
};
