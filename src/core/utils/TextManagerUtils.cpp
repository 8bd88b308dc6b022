/*
 * Loads the XML with pugixml, selects the words by XPath and stores them one by one. A damaged
 * file still yields the words that were parsed before the error.
 */
#include "core/utils/TextManagerUtils.h"

#include "base/Errors.h"

#include <pugixml.hpp>

namespace BX::Core {

void TextManagerUtils::ParseXML(std::string_view xmlContent, BXDictionary<std::string, std::string>& textTable) {
    textTable.Clear();
    pugi::xml_document document;
    const pugi::xml_parse_result parsed = document.load_buffer(xmlContent.data(), xmlContent.size());
    pugi::xpath_node_set words = document.select_nodes("//word");
    // An XPath result has no guaranteed order, and the last of two equal IDs must win.
    words.sort(); // into document order
    for (const pugi::xpath_node& word : words) {
        const pugi::xml_attribute id = word.node().attribute("id"), text = word.node().attribute("text");
        if (!*text.value()) continue;
        if (!id) throw base::ArgumentNullException("key");
        textTable.Set(id.value(), text.value());
    }
    // Thrown last, so that the table contains the words before the error.
    if (!parsed) throw base::FormatException(parsed.description());
}

}
