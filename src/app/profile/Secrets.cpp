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
    if (secret.size() > 3) s_knownSecrets.insert(secret);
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
    if (engine::MainThread::IsCurrent()) RememberSecrets();
    std::lock_guard guard(s_mutex);
    for (const std::string& secret : s_knownSecrets) text = base::Replace(text, secret, Mask);
    return text;
}

/// Returns where the value starts that is assigned to the name ending at `at`, or npos if there is none.
static size_t FindValue(std::string_view text, size_t at) {
    if (at == text.npos) return at;
    const size_t start = text.find_first_not_of("\"'\\ =:", at);
    const bool isAssigned = text.substr(at, start - at).find_first_of("=:") != text.npos;
    return isAssigned ? start : text.npos;
}

std::string WithoutSecrets(std::string text) {
    text = base::InviteKey::Mask(WithoutKnownSecrets(std::move(text)));
    const std::string lower = base::ToLower(text);
    if (lower.size() != text.size()) return text; // lower case changed the length, so the positions wouldn't match
    std::string result;
    size_t copiedUntil = 0;
    const auto hide = [&](size_t begin) {
        if (begin == text.npos || begin < copiedUntil) return;
        const char previousCharacter = text[begin - 1]; // quoted values may contain spaces
        const bool isQuoted = previousCharacter == '"' || previousCharacter == '\'';
        const char* const terminators =
            isQuoted ? (previousCharacter == '"' ? "\"\\\r\n" : "'\\\r\n") : "\"'\\ ,;&)}]\r\n\t";
        const size_t end = std::min(text.find_first_of(terminators, begin), text.size());
        if (end == begin) return;
        result.append(text, copiedUntil, begin - copiedUntil).append(Mask);
        copiedUntil = end;
    };
    for (size_t at = 0; at < lower.size(); ++at) {
        const std::string_view rest = std::string_view(lower).substr(at);
        const bool isParameter = at > 0 && (lower[at - 1] == '?' || lower[at - 1] == '&');
        if (rest.starts_with("bearer "))
            hide(at + 7);
        else if (isParameter && (rest.starts_with("code=") || rest.starts_with("code_verifier=")))
            hide(at + rest.find('=') + 1);
        else if (rest.starts_with("password") || rest.starts_with("token") || rest.starts_with("secret"))
            hide(FindValue(text, lower.find_first_not_of("abcdefghijklmnopqrstuvwxyz_", at)));
    }
    return result.append(text, copiedUntil);
}
