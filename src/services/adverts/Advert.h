#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"

/// What the network of adverts answers at "adverts/next". Its files lie beside that.
struct Advert {
    struct Words {
        std::string Title, Text;
        RECORD(Words)
    };
    BXDictionary<std::string, Words> Languages; ///< by their names, such as "english"
    std::string Picture, Sound;                 ///< files
    RECORD(Advert)
};
