#pragma once

#include "core/collections/BXDictionary.h"

namespace BX::Core {

struct TextManagerUtils {
    /// Replaces the table with the texts of a localisation file: <word id="..." text="..."/> elements at any depth.
    /// Words without a text are skipped. If an ID occurs twice, the last one counts. Throws ArgumentNullException
    /// if a text has no ID, and FormatException if the file is damaged. The table then contains the words before the
    /// error.
    static void ParseXML(std::string_view xmlContent, BXDictionary<std::string, std::string>& textTable);
};

}
