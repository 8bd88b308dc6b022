#pragma once

#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/places/BezierCurve.h"
#include "ui/screens/ZRPanel.h"

/// The end of a battle of the tutorial: what the player gets, and the way to his village.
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
    /// The template for that type, or none.
    base::Ref<RewardItem> GetRewardItem(RewardType type) const;
    RECORD(TutorialResultPanel)

private:
    void ShowRewards();
    void ClearRewards();

    engine::Handle<BezierCurve> m_positionsCurve; // along which the rewards lie
    BXList<RewardItemContainer> m_rewardItems;
    BXList<engine::Handle<RewardItem>> m_tutorialRewardItem; // those that it has made
};
