/*
 * Picks the news items that a player should see now and turns each into its localized form. An
 * item passes if the device clock lies between its start and end, both included, and if the player
 * fulfils all its segment rules. A rule is checked either against a list of texts or by comparing
 * a number. The order of the input is kept, and no state remains between calls.
 */
#include "servers/village/News.h"

#include "base/Clock.h"

namespace GameServers {

using namespace ZR_Core;

static bool PassesComparison(float value, const UserSegmentRule& rule) {
    switch (rule.ComparisonOperation) {
        using enum UserSegmentComparisonOperation;
    case Less: return value < rule.ComparisonValue;
    case LessOrEqual: return value <= rule.ComparisonValue;
    case Equal: return value == rule.ComparisonValue;
    case NotEqual: return value != rule.ComparisonValue;
    case Greater: return value > rule.ComparisonValue;
    case GreaterOrEqual: return value >= rule.ComparisonValue;
    }
    // Reached only by a value outside the enum; such a rule then hides its item.
    return false;
}

/// Returns whether the player fulfils a rule. Rules about the device's model or memory are never fulfilled, since the
/// servers don't know these.
static bool MatchesRule(const UserSegmentRule& rule, std::string_view language, const AccountDesc& player) {
    // Contains needs the value to be listed, and any other operation needs it to be absent. With
    // an empty list, Contains therefore fails and the others pass.
    const auto passes = [&](std::string_view value) {
        const bool isListed = std::ranges::find(rule.FilterValues, value) != rule.FilterValues.end();
        return isListed == (rule.FilterOperation == UserSegmentFilterOperation::Contains);
    };
    switch (rule.Parameter) {
        using enum UserSegmentParameterType;
    case Platform: return passes("Linux");
    case Language: return passes(language);
    // In spite of their names, these are 1 for players with an account of that service, otherwise 0.
    case GameCenterDeprecation: return PassesComparison(player.GameCenterID.empty() ? 0 : 1, rule);
    case VkDeprecation: return PassesComparison(player.VKID.empty() ? 0 : 1, rule);
    default: return false;
    }
}

BXList<ZR_Core::NewsLocalizedDesc> GetNews(std::string_view language, const std::vector<ZR_Core::NewsDesc>& news,
                                           const AccountDesc& player) {
    const base::DateTime now = base::Clock::Device().UtcNow();
    BXList<ZR_Core::NewsLocalizedDesc> current;
    for (const ZR_Core::NewsDesc& item : news) {
        if (item.StartTime > now || item.EndTime < now) continue;
        const auto matches = [&](const UserSegmentRule& rule) { return MatchesRule(rule, language, player); };
        // An item without rules is meant for everybody, since all_of is true for an empty list.
        if (!std::ranges::all_of(item.UserSegmentRules, matches)) continue;
        ZR_Core::NewsLocalizedDesc& local = current.Add({});
        local.ID = item.ID;
        local.StartTime = item.StartTime;
        local.EndTime = item.EndTime;
        local.SetNewsType(item.NewsType);
        const bool isRussian = language == "russian" && !item.RussianJson.empty();
        local.NewsContent =
            ZR_Core::NewsContent::ReadNewsContent(item.NewsType, isRussian ? item.RussianJson : item.EnglishJson);
    }
    return current;
}

}
