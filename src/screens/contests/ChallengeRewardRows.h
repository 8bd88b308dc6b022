#pragma once

#include "game/data/records/ChallengeRecords.h"
#include "screens/shared/rewards/UIRewardItem.h"

// What a player can win in a challenge, and what it asks of him.

/// How it stands with the player and the challenge.
ENUM(ChallengeActivityState, int32_t, Default, Planned, ActiveWithoutPlayer, ActiveWithPlayer, ClosedWithoutPlayer,
     ClosedWithPlayer)

/// Some words, also a rule.
class ChallengeRewardDescriptionScrollItem final : public UIBehaviourBase {
public:
    /// Red when he can't join.
    void SetDescription(const std::string& text, bool canJoin = true);
    void SetSeparatorLine(bool isShown) { m_separatorLine->SetActive(isShown); }
    RECORD(ChallengeRewardDescriptionScrollItem)

private:
    engine::Handle<ZRText> m_label;
    engine::Handle<engine::SceneObject> m_separatorLine;
};

/// Rewards side by side. What they are for stands beside them: a place, or points.
class ChallengeRewardGroup : public UIBehaviourBase {
public:
    void SetRewards(const BXList<int32_t>& rewards, const std::string& description);
    RECORD(ChallengeRewardGroup)

private:
    engine::Handle<ZRText> m_description;
    engine::Handle<engine::SceneObject> m_rewardGroupRootObject;
    BXList<RewardItemDesc> m_rewardsItems;
    BXList<ZR_Client::UI::Village::UIRewardGoldIcon> m_icons;
};

/// What everybody gets who has so many points.
class GuaranteeChallengeRewardItem final : public ChallengeRewardGroup {
public:
    void Select(bool isReached) { m_selectedDummy->SetActive(isReached); }
    RECORD(GuaranteeChallengeRewardItem)

private:
    engine::Handle<engine::SceneObject> m_selectedDummy;
};

/// All of these, the highest first, and what the player has.
class ChallengeGuaranteeRewardPlaceScrollItem final : public UIBehaviourBase {
public:
    /// None: he hasn't joined.
    void SetChallenge(const ZR_Core::ChallengeBalanceDesc& challenge, std::optional<int32_t> points);
    RECORD(ChallengeGuaranteeRewardPlaceScrollItem)

private:
    engine::Handle<ZRText> m_summOfPoints;
    engine::Handle<engine::SceneObject> m_rewardGroupRootObject;
    base::Ref<GuaranteeChallengeRewardItem> m_guaranteeRewardItemPrototype;
};

/// The rules of a challenge: the texts that there are for it, its kind, its length and whose it is, in the order in
/// which they are read.
BXList<std::string> RulesOf(const ZR_Core::ChallengeBalanceDesc& challenge);
