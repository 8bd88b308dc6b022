#include "app/texts/ObsceneCensorManager.h"
#include "base/Errors.h"
#include "base/Text.h"

/// The input contains the patterns, which servers send, and a chat message. The first byte is the length of the
/// patterns. Filtering must not change the number of characters.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const std::string_view all(reinterpret_cast<const char*>(data + 1), size - 1);
    const std::string pattern(all.substr(0, data[0])), text(all.substr(pattern.size()));
    const WordFilter filter({.Letters = R"({"a": "[a4]"})", .Pretext = "(un)?", .BadWords = pattern});
    const std::string filtered = filter.FilterText(text);
    const auto lengthOf = [](std::string_view rest) {
        size_t length = 0;
        for (; !rest.empty(); ++length) base::PopCharacter(rest);
        return length;
    };
    if (lengthOf(filtered) != lengthOf(text)) throw base::Exception("The filtered text has another length.");
    // Bad words are replaced with asterisks. Those that already consist of asterisks don't change.
    if (filter.HasBadWords(text) != (filtered != text) && text.find('*') == text.npos)
        throw base::Exception("HasBadWords and FilterText disagree.");
    return 0;
}
