#pragma once

#include "game/data/records/ChallengeRecords.h"
#include "screens/shared/rewards/UIRewardItem.h"

// Rows with the rewards and rules of a challenge.

/// The state of a challenge for the player.
ENUM(ChallengeActivityState, int32_t, Default, Planned, ActiveWithoutPlayer, ActiveWithPlayer, ClosedWithoutPlayer,
     ClosedWithPlayer)

/// A text, such as a rule.
class ChallengeRewardDescriptionScrollItem final : public UIBehaviourBase {
public:
    /// Shown in red if the player can't join.
    void SetDescription(const std::string& text, bool canJoin = true);
    void SetSeparatorLine(bool isShown) { m_separatorLine->SetActive(isShown); }
    RECORD(ChallengeRewardDescriptionScrollItem)

private:
    engine::Handle<ZRText> m_label;
    engine::Handle<engine::SceneObject> m_separatorLine;
};

/// A row of rewards, with the rank or the points that they are for.
class ChallengeRewardGroup : public UIBehaviourBase {
public:
    /// If the player hasn't claimed them yet, shows the money that replaces what they already have.
    void SetRewards(const BXList<int32_t>& rewards, const std::string& description, bool isClaimed);
    RECORD(ChallengeRewardGroup)

private:
    engine::Handle<ZRText> m_description;
    engine::Handle<engine::SceneObject> m_rewardGroupRootObject;
    BXList<RewardItemDesc> m_rewardsItems;
    BXList<ZR_Client::UI::Village::UIRewardGoldIcon> m_icons;
};

/// A reward for everyone who reaches a certain number of points.
class GuaranteeChallengeRewardItem final : public ChallengeRewardGroup {
public:
    void Select(bool isSelected) { m_selectedDummy->SetActive(isSelected); }
    RECORD(GuaranteeChallengeRewardItem)

private:
    engine::Handle<engine::SceneObject> m_selectedDummy;
};

/// All guaranteed rewards, the highest first, and the player's points.
class ChallengeGuaranteeRewardPlaceScrollItem final : public UIBehaviourBase {
public:
    /// `ownResult` is null if the player hasn't joined.
    void SetChallenge(const ZR_Core::ChallengeBalanceDesc& challenge,
                      const ZR_Core::PersonalChallengeResultDesc* ownResult);
    RECORD(ChallengeGuaranteeRewardPlaceScrollItem)

private:
    engine::Handle<ZRText> m_summOfPoints;
    engine::Handle<engine::SceneObject> m_rewardGroupRootObject;
    base::Ref<GuaranteeChallengeRewardItem> m_guaranteeRewardItemPrototype;
};

/// Returns the rules of a challenge in display order.
BXList<std::string> GetChallengeRules(const ZR_Core::ChallengeBalanceDesc& challenge);
