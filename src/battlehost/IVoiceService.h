#pragma once

#include <string>

/// The service through which the players of a team talk. Whoever has an account there registers itself as
/// SingletonManual<IVoiceService>. Without it they only use emotes.
struct IVoiceService {
    virtual ~IVoiceService() = default;
    // Each token serves once.
    virtual std::string MakeLoginToken(const std::string& user) = 0;
    virtual std::string MakeJoinToken(const std::string& user, const std::string& channel) = 0;
};
