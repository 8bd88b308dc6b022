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
    Part _readyDummy; // he can take it now
    Part _infoButton; // tells more of a hero
    engine::Handle<UIRewardItem> _rewardItem;
};

/// A level of the season: what it has for everybody, and what for owners of the battle pass.
class BattlePassRewardsBehaviour final : public BattlePassWidget {
public:
    struct QualityColorMapper {
        BattlePassRewardQuality Quality{};
        engine::Color Color;
        RECORD(QualityColorMapper)
    };

    /// Its place among the levels, from 0.
    void SetIndex(int32_t index);
    int32_t Index() const noexcept { return m_index; }
    const engine::Rectangle& RectTransform() const { return *GetObject().Get<engine::Rectangle>(); }
    void UpdateInfo() override;
    bool HasUntakenRewards() const;

    // What the template's buttons do.

    void OnFreeRewardTakeClicked() { OnTakeClicked(false); }
    void OnPremiumRewardTakeClicked() { OnTakeClicked(true); }
    RECORD(BattlePassRewardsBehaviour)

private:
    /// None where the season has fewer levels now.
    const ZR_Core::BattlePassLevelDesc* Level() const;
    void OnTakeClicked(bool isPremium);
    void Take(bool isPremium, const ZR_Core::RewardDesc& reward, std::optional<int32_t> choice);

    BXList<QualityColorMapper> _qualityColorMappers;
    engine::Handle<engine::Image> _qualityGlow;
    engine::Handle<BattlePassRewardBehaviour> _freeReward, _premiumReward;
    engine::Handle<ZRText> _numberLabel;
    engine::Handle<engine::SceneObject> _reachedDummy; // the way has come here
    SoundItem _takeRewardSound;

    int32_t m_index = 0;
};
