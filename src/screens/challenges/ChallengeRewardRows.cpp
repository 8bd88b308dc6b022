/*
 * Builds the rows that show what a challenge pays and how it works. Reward rows turn balance
 * rewards into icons, and the guaranteed rewards become one tile per threshold, with the highest
 * one reached marked. The rules are not stored with the challenge: its owner, type and period
 * yield translation keys, whose numbered texts are collected until a number is missing and then
 * sorted by fixed positions.
 */
#include "screens/challenges/ChallengeRewardRows.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/ChallengeStringUtils.h"
#include "game/data/util/TypeNames.h"
#include "ui/manager/UIManager.h"
#include "village/rewards/RewardFacade.h"

using ZR_Client::Utils::StringUtils;
using namespace ZR_Core;

DESCRIBE(ChallengeRewardDescriptionScrollItem, Base<UIBehaviourBase>, m_label, m_separatorLine)
DESCRIBE(ChallengeRewardGroup, Base<UIBehaviourBase>, m_description, m_rewardGroupRootObject, m_rewardsItems, m_icons)
DESCRIBE(GuaranteeChallengeRewardItem, Base<ChallengeRewardGroup>, m_selectedDummy)
DESCRIBE(ChallengeGuaranteeRewardPlaceScrollItem, Base<UIBehaviourBase>, m_summOfPoints, m_rewardGroupRootObject,
         m_guaranteeRewardItemPrototype)

void ChallengeRewardDescriptionScrollItem::SetDescription(const std::string& text, bool canJoin) {
    const auto& colors = UIManager::Instance().ColorSettings();
    m_label->SetText(text);
    m_label->SetStyleColor(canJoin ? colors.GetCanJoinToChallengeDescriptionColor()
                                   : colors.GetCannotJoinToChallengeDescriptionColor());
    // The line starts hidden, so a caller that wants it calls SetSeparatorLine after this method,
    // not before.
    m_separatorLine->SetActive(false);
}

// ---- Rewards

void ChallengeRewardGroup::SetRewards(const BXList<int32_t>& rewards, const std::string& description, bool isClaimed) {
    m_description->SetText(description);
    // Claimed rewards are shown as they are defined. Passing them through ReplaceIfOwned could
    // show money for an item that the player owns just because of this claim.
    for (const auto& reward : Managers::BalanceManager::Instance().GetRewardDescs(rewards))
        RewardItemDesc::Create(m_rewardsItems, m_icons,
                               isClaimed ? *reward : RewardFacade::ReplaceIfOwned(PlayerSession(), *reward),
                               *m_rewardGroupRootObject);
}

void ChallengeGuaranteeRewardPlaceScrollItem::SetChallenge(const ChallengeBalanceDesc& challenge,
                                                           const PersonalChallengeResultDesc* ownResult) {
    // Without a result the points count as 0 and their label is hidden.
    const int32_t points = ownResult ? ownResult->TotalScore : 0;
    m_summOfPoints->GetObject().SetActive(ownResult);
    m_summOfPoints->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_challenge_your_points"),
                                                      StringUtils::FormatNumberByDigitNumber3(points)));
    BXList<int32_t> neededPoints = challenge.GuaranteedReward.Keys();
    // Descending order makes the first threshold that is reached the highest one. With thresholds
    // 1000, 500 and 100 and 600 points, 1000 fails, 500 is selected, and isReached then keeps 100
    // unselected.
    std::ranges::sort(neededPoints, std::greater());
    bool isReached = false;
    for (const int32_t needed : neededPoints) {
        auto& tile = engine::Instantiate(*m_guaranteeRewardItemPrototype, {.Parent = m_rewardGroupRootObject});
        tile.SetRewards(challenge.GuaranteedReward[needed], StringUtils::FormatNumberByDigitNumber3(needed),
                        ownResult && ownResult->RewardTaken());
        // The result is tested as well as the points, since 0 points would otherwise meet a
        // threshold of 0 for a player who hasn't joined.
        const bool isCurrent = !isReached && ownResult && points >= needed;
        tile.Select(isCurrent);
        isReached |= isCurrent;
    }
}

// ---- Rules

namespace {

struct RuleGroup {
    // A prefix; the texts are looked up as Key_0, Key_1 and so on.
    std::string Key;
    BXList<int32_t> Positions; // sort positions of the first texts; all others come last
};
// One more than the highest position used below, which is 7, so unlisted texts follow all listed
// ones.
constexpr int32_t LastPosition = 8;

std::string MakeRuleKey(std::string_view name) {
    return "challenge_" + Utils::ToLowerInvariantWithUnderscores(name) + "_rule";
}

// The positions that the groups of one challenge list must not overlap, because together they
// interleave the texts of different groups. The owner's group lists none, so its texts come after
// those. Settings of neither kind leave only the owner's group.
BXList<RuleGroup> GetRuleGroups(const ChallengeBalanceDesc& challenge) {
    const bool isPersonal = challenge.OwnerType() == ChallengeOwnerType::Personal;
    BXList<RuleGroup> groups{{MakeRuleKey(base::EnumText(challenge.OwnerType())), {}}};
    // Without a translation function, GetChallengeName returns a key.
    const RuleGroup ownRules{Utils::ChallengeStringUtils::GetChallengeName(challenge, nullptr) + "_rule", {}};
    if (const auto* regular = dynamic_cast<const ChallengeRegularSettings*>(challenge.RegularitySettings.Get())) {
        using enum RegularChallengeType;
        const bool hasTwoRules = regular->ChallengeType == Valor || regular->ChallengeType == Earnings;
        groups.Add({MakeRuleKey("Regular"), {3, 5}});
        groups.Add({MakeRuleKey(base::EnumText(regular->ChallengeType)), hasTwoRules ? BXList{1, 4} : BXList{4}});
        groups.Add({MakeRuleKey(base::EnumText(regular->PeriodType)), {6, 7}});
        // If all texts exist, a personal Valor challenge starts with own text 0, Valor text 0, own
        // text 1, Regular text 0, Valor text 1 and Regular text 1.
        groups.Add({ownRules.Key, isPersonal ? BXList{0, 2} : BXList<int32_t>()});
    } else if (const auto* specific =
                   dynamic_cast<const ChallengeSpecificSettings*>(challenge.RegularitySettings.Get())) {
        // The third text of YuleRurik takes position 1, between its first two. The other specific
        // types leave that position empty.
        const bool isYuleRurik = specific->ChallengeType == SpecificChallengeType::YuleRurik;
        groups.Add({MakeRuleKey("Specific"), {3, 5, 6, 7}});
        groups.Add(
            {MakeRuleKey(base::EnumText(specific->ChallengeType)), isYuleRurik ? BXList{0, 2, 1, 4} : BXList{0, 2, 4}});
        groups.Add(ownRules);
    }
    return groups;
}

}

BXList<std::string> GetChallengeRules(const ChallengeBalanceDesc& challenge) {
    std::vector<std::pair<int32_t, std::string>> rules;
    for (const RuleGroup& group : GetRuleGroups(challenge))
        for (int32_t i = 0;; ++i) {
            const std::string key = group.Key + "_" + base::ToText(i);
            // The numbering must have no gaps: if 0, 1 and 3 are translated, 3 is never reached.
            if (!StringExt::HasTranslate(key)) break;
            rules.emplace_back(i < group.Positions.Count() ? group.Positions[i] : LastPosition, key);
        }
    // Stability matters for the ties at LastPosition: those texts keep the order of their groups
    // and numbers.
    std::ranges::stable_sort(rules, {}, [](const auto& rule) { return rule.first; });
    BXList<std::string> texts;
    for (const auto& [position, key] : rules) texts.Add(StringExt::Translate(key));
    return texts;
}
