/*
 * Builds the localisation keys of challenges and of two notifications, and turns them into text if
 * the caller passes a translator. The public functions all end in TextOf, which returns the bare
 * key when `translate` is empty. The notifications then use the result as a format string.
 */
#include "game/data/util/ChallengeStringUtils.h"

#include "base/Errors.h"
#include "base/Format.h"
#include "game/data/util/TypeNames.h"

namespace ZR_Core::Utils {

static std::string TextOf(std::string key, const ChallengeStringUtils::Translate& translate) {
    return translate ? translate(key) : key;
}

// The leading underscore lets parts be joined by plain concatenation, as in "challenge" + "_clan"
// + "_specific".
template <class E> static std::string KeyPart(E value) {
    return "_" + ToLowerInvariantWithUnderscores(base::EnumText(value));
}

std::string ChallengeStringUtils::GetChallengeName(const ChallengeBalanceDesc& challenge, const Translate& translate) {
    std::string key = "challenge" + KeyPart(challenge.OwnerType()) + KeyPart(challenge.RegularityType());
    if (challenge.RegularityType() == ChallengeRegularityType::Regular) {
        // A cast to a reference throws std::bad_cast if the class of the settings doesn't fit the
        // regularity type, so the two must agree.
        const auto& settings = dynamic_cast<const ChallengeRegularSettings&>(*challenge.RegularitySettings);
        key += KeyPart(settings.ChallengeType) + KeyPart(settings.PeriodType);
    } else if (challenge.RegularityType() == ChallengeRegularityType::Specific) {
        key += KeyPart(dynamic_cast<const ChallengeSpecificSettings&>(*challenge.RegularitySettings).ChallengeType);
    } else {
        throw base::Exception(base::EnumText(challenge.RegularityType()) + " - is not Valid");
    }
    return TextOf(std::move(key), translate);
}

// The texts of notifications may have placeholders up to {3}. Only the name is known; the others stay empty.

std::string ChallengeStringUtils::GetFriendLeadInChallengeNotification(std::string_view friendName,
                                                                       const Translate& translate) {
    // Without `translate`, the format string is the key itself, which has no placeholder, so the
    // name doesn't appear.
    return base::Format(TextOf(FriendLeadInChallengeLocalizationID, translate), friendName, "", "", "");
}

std::string ChallengeStringUtils::GetLeadershirLossNotification(std::string_view playerName,
                                                                const Translate& translate) {
    return base::Format(TextOf(LeadershipLossLocalizationID, translate), playerName, "", "", "");
}

}
