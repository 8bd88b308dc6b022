#pragma once

#include "app/sound/SoundItem.h"
#include "engine/ui/Rectangle.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "screens/tasks/BattlePassWidget.h"

/// One of the two rewards of a level.
class BattlePassRewardBehaviour final : public UIBehaviourBase {
public:
    void SetInfo(const ZR_Core::RewardDesc& reward, bool isTaken, bool isOpen);
    RECORD(BattlePassRewardBehaviour)

private:
    using Part = engine::Handle<engine::SceneObject>;

    Part _button;
    Part _backgroundCharacter, _backgroundDefault;
    Part _lockIcon, _takenIcon;
    Part _readyDummy; // can be taken now
    Part _infoButton; // shows details of a character
    engine::Handle<UIRewardItem> _rewardItem;
};

/// A level of the season: its free reward, and the one for owners of the battle pass.
class BattlePassRewardsBehaviour final : public BattlePassWidget {
public:
    struct QualityColorMapper {
        BattlePassRewardQuality Quality{};
        engine::Color Color;
        RECORD(QualityColorMapper)
    };

    /// The index of the level, from 0.
    void SetIndex(int32_t index);
    int32_t Index() const noexcept { return m_index; }
    const engine::Rectangle& RectTransform() const { return *GetObject().Get<engine::Rectangle>(); }
    void UpdateInfo() override;
    bool HasUntakenRewards() const;

    // Called by the template's buttons.

    void OnFreeRewardTakeClicked() { OnClaimClicked(/*isPremium*/ false); }
    void OnPremiumRewardTakeClicked() { OnClaimClicked(/*isPremium*/ true); }
    RECORD(BattlePassRewardsBehaviour)

private:
    /// Null if the season now has fewer levels.
    const ZR_Core::BattlePassLevelDesc* Level() const;
    void OnClaimClicked(bool isPremium);
    void Claim(bool isPremium, const ZR_Core::RewardDesc& reward, std::optional<int32_t> choice);

    BXList<QualityColorMapper> _qualityColorMappers;
    engine::Handle<engine::Image> _qualityGlow;
    engine::Handle<BattlePassRewardBehaviour> _freeReward, _premiumReward;
    engine::Handle<ZRText> _numberLabel;
    engine::Handle<engine::SceneObject> _reachedDummy; // the player has reached this level
    SoundItem _takeRewardSound;

    int32_t m_index = 0;
};
