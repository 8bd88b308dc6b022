#pragma once

#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/places/BezierCurve.h"
#include "ui/screens/ZRPanel.h"

/// The end of a tutorial battle, with the rewards and a button that leads to the village.
class TutorialResultPanel final : public ZRPanel {
public:
    struct RewardItemContainer {
        RewardType m_type{};
        base::Ref<RewardItem> m_rewardItem;
        RECORD(RewardItemContainer)
    };

    void Show() override;
    void Hide() override;
    void OnHomeButtonClick();
    /// Returns the template for this type of reward, or null.
    base::Ref<RewardItem> GetRewardItem(RewardType type) const;
    RECORD(TutorialResultPanel)

private:
    void ShowRewards();
    void ClearRewards();

    engine::Handle<BezierCurve> m_positionsCurve;            // the positions of the rewards
    BXList<RewardItemContainer> m_rewardItems;               // a template for each type of reward
    BXList<engine::Handle<RewardItem>> m_tutorialRewardItem; // the shown rewards, created from these templates
};
