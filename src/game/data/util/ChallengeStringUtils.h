#pragma once

#include "game/data/balance/Challenges.h"

#include <functional>

namespace ZR_Core::Utils {

/// The keys of challenge texts, or the texts themselves if `translate` is given.
struct ChallengeStringUtils {
    using Translate = std::function<std::string(std::string_view id)>;

    static constexpr const char* FriendLeadInChallengeLocalizationID = "friend_lead_in_challenge";
    static constexpr const char* LeadershipLossLocalizationID = "challenge_leadership_loss";
    static constexpr const char* RegularChallengeStartedID = "regular_challenge_started";

    /// Returns keys such as "challenge_personal_regular_valor_daily" and "challenge_clan_specific_yule_rurik". Throws
    /// Exception if the challenge is neither regular nor specific.
    static std::string GetChallengeName(const ChallengeBalanceDesc& challenge, const Translate& translate = {});

    static std::string GetFriendLeadInChallengeNotification(std::string_view friendName,
                                                            const Translate& translate = {});
    static std::string GetLeadershirLossNotification(std::string_view playerName, const Translate& translate = {});
};

}
