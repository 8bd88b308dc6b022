/*
 * Checks a link's scheme, characters and mail fields before handing it to xdg-open as a single
 * argument.
 */
#include "engine/web/Links.h"

#include "base/Text.h"
#include "engine/app/Programs.h"

namespace engine {

namespace {
/// Rejects other fields, since some mail programs support fields that attach the player's files.
bool HasOnlyTextFields(std::string_view mailLink) {
    constexpr std::string_view Texts[] = {"to", "cc", "bcc", "subject", "body"};
    const size_t question = mailLink.find('?');
    if (question == mailLink.npos) return true;
    return std::ranges::all_of(base::Split(mailLink.substr(question + 1), "&"), [&](std::string_view field) {
        // "Subject=Hi" is looked up as "subject" and passes, while "attach=x" fails.
        return std::ranges::count(Texts, base::ToLower(field.substr(0, field.find('=')))) > 0;
    });
}

bool IsOpenable(const std::string& link) {
    // Without a colon, npos + 1 wraps to 0, so the scheme is empty and the link is refused.
    const std::string scheme = base::ToLower(link.substr(0, link.find(':') + 1));
    // The cast keeps UTF-8 bytes from counting as negative where char is signed.
    const bool isOneWord = std::ranges::all_of(link, [](char c) { return uint8_t(c) > ' ' && c != '\x7F'; });
    return isOneWord && (scheme == "http:" || scheme == "https:" || (scheme == "mailto:" && HasOnlyTextFields(link)));
}
}

bool OpenLink(const std::string& link, std::function<void(bool)> onEnd) {
    return IsOpenable(link) && StartDetached("xdg-open", {link}, std::move(onEnd));
}

}
