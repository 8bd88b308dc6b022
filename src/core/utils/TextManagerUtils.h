#pragma once

#include "core/collections/BXDictionary.h"

namespace BX::Core {

struct TextManagerUtils {
    /// Refills the table from a localisation file: <word id="..." text="..."/> at any depth. Words without a text are
    /// left out; of two with one id the later counts. Throws FormatException where the file is damaged, after the words
    /// before that place have been taken.
    static void ParseXML(std::string_view xmlContent, BXDictionary<std::string, std::string>& textTable);
};

}
