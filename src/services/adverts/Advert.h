#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"

/// The response of the advert network to "adverts/next". File paths are relative to that address.
struct Advert {
    struct Texts {
        std::string Title, Text;
        RECORD(Texts)
    };
    BXDictionary<std::string, Texts> Languages; ///< by name, such as "english"
    std::string Picture, Sound;                 ///< file names
    RECORD(Advert)
};
