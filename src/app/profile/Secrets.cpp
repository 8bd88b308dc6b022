/*
 * Masks secrets in a text in three passes: exact matches of known secrets, then invite keys, then
 * values that follow telling names such as "token". The known secrets are in one set for the whole
 * process, guarded by a mutex. RememberSecrets fills it from the profile, and WithoutSecrets calls
 * it first when it runs on the main thread; on other threads, the exact pass only knows what was
 * remembered before.
 */
#include "app/profile/Secrets.h"

#include "app/profile/Profile.h"
#include "base/InviteKey.h"
#include "base/Text.h"
#include "engine/routine/MainThread.h"

#include <mutex>
#include <set>

static constexpr std::string_view Mask = "***";

namespace {
std::mutex s_mutex;
[[clang::no_destroy]] std::set<std::string> s_knownSecrets; // includes old secrets, which may still occur in texts
}

void RememberSecret(const std::string& secret) {
    std::lock_guard guard(s_mutex);
    // The limit also keeps out empty strings, such as the password of a player who has none.
    if (secret.size() > 3) s_knownSecrets.insert(secret); // shorter ones would be found in ordinary words
}

void RememberSecrets() {
    const Profile* profile = Profile::TryInstance();
    if (!profile) return;
    const auto& account = profile->AuthenticationSettings;
    for (const std::string* secret :
         {&account.PlayerPassword, &account.PlayerToken, &account.SecretBattleKey, &account.BattleExitToken,
          &profile->DeviceInfoSettings.Password, &profile->DeviceInfoSettings.PushToken})
        RememberSecret(*secret);
}

static std::string WithoutKnownSecrets(std::string text) {
    // The profile is read without a lock, so only the main thread may do it. This must happen
    // before the guard below, because RememberSecret locks the same mutex, which isn't recursive.
    if (engine::MainThread::IsCurrent()) RememberSecrets();
    std::lock_guard guard(s_mutex);
    for (const std::string& secret : s_knownSecrets) text = base::Replace(text, secret, Mask);
    return text;
}

/// Returns the start of the value that is assigned to the name ending at `nameEnd`, or npos if there is none.
static size_t FindValue(std::string_view text, size_t nameEnd) {
    if (nameEnd == text.npos) return nameEnd;
    // In `token": "abc`, the skipped characters `": "` contain a colon, so the value starts at
    // "abc". In "token expired" only a space is skipped, so there is no value. The backslash
    // covers quotes that are escaped in nested JSON.
    const size_t start = text.find_first_not_of("\"'\\ =:", nameEnd);
    const bool isAssigned = text.substr(nameEnd, start - nameEnd).find_first_of("=:") != text.npos;
    return isAssigned ? start : text.npos;
}

std::string WithoutSecrets(std::string text) {
    text = base::InviteKey::Mask(WithoutKnownSecrets(std::move(text)));
    std::string lower = text; // only ASCII becomes lower case, so that all positions still match
    for (char& letter : lower)
        if (letter >= 'A' && letter <= 'Z') letter |= 0x20;
    std::string result;
    size_t copiedUntil = 0;
    const auto hide = [&](size_t begin) {
        // In "password=token=abc" the first name already hides "token=abc", so the match at
        // "token" lies before copiedUntil and is skipped. A name always precedes `begin`, so it is
        // never 0 below.
        if (begin == text.npos || begin < copiedUntil) return;
        const char previousCharacter = text[begin - 1];
        const bool isQuoted = previousCharacter == '"' || previousCharacter == '\'';
        // Quoted values may contain spaces.
        const char* const terminators =
            isQuoted ? (previousCharacter == '"' ? "\"\\\r\n" : "'\\\r\n") : "\"'\\ ,;&)}]\r\n\t";
        const size_t end = std::min(text.find_first_of(terminators, begin), text.size());
        // An empty value, as in "password=&user=x", stays as it is.
        if (end == begin) return;
        // For "token=abc&x=1", begin is 6 and end is 9: the result becomes "token=***", and the
        // final append adds "&x=1".
        result.append(text, copiedUntil, begin - copiedUntil).append(Mask);
        copiedUntil = end;
    };
    // Every position is tried, so a name may also be the end of a longer one: "access_token=abc"
    // matches at "token".
    for (size_t position = 0; position < lower.size(); ++position) {
        const std::string_view rest = std::string_view(lower).substr(position);
        // "code" is too common a word to hide what follows it everywhere, so it only counts
        // directly after "?" or "&".
        const bool isParameter = position > 0 && (lower[position - 1] == '?' || lower[position - 1] == '&');
        if (rest.starts_with("bearer "))
            hide(position + 7);
        else if (isParameter && (rest.starts_with("code=") || rest.starts_with("code_verifier=")))
            hide(position + rest.find('=') + 1);
        else if (rest.starts_with("password") || rest.starts_with("token") || rest.starts_with("secret"))
            hide(FindValue(text, lower.find_first_not_of("abcdefghijklmnopqrstuvwxyz_", position)));
    }
    return result.append(text, copiedUntil);
}
