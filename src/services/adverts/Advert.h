#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"

/// The response of the advert network to "adverts/next".
struct Advert {
    struct Texts {
        std::string Title, Text;
        RECORD(Texts)
    };
    BXDictionary<std::string, Texts> Languages; ///< by name, such as "english"
    std::string Picture, Sound;                 ///< paths, relative to "adverts/"
    RECORD(Advert)
};
