#pragma once

#include <string>

/// The service for voice chat within a team. Its implementation registers itself as SingletonManual<IVoiceService>.
/// Without it, battles have no voice chat.
struct IVoiceService {
    virtual ~IVoiceService() = default;
    // Each token can be used once.
    virtual std::string MakeLoginToken(const std::string& user) = 0;
    virtual std::string MakeJoinToken(const std::string& user, const std::string& channel) = 0;
};
