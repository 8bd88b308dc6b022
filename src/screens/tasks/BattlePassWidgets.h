#pragma once

#include "engine/animation/Animation.h"
#include "screens/tasks/BattlePassWidget.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

/// What screens show of the battle pass. Parts of any of them may be missing in a template that has no place for them.

/// How near the next level is. A click leads to the battle pass.
class BattlePassProgressBehaviour final : public BattlePassWidget {
public:
    void OnInit() override;
    void UpdateInfo() override;
    void OnButtonClick() { Open(*Panel()); }
    /// First the player gets what the last season has left for him.
    static void Open(::Panel& from);
    RECORD(BattlePassProgressBehaviour)

private:
    using Part = engine::Handle<engine::SceneObject>;

    Part _nextLevelDummy, _stashDummy;                           // what the medals are for
    Part _progressDummy, _completedDummy, _nextLevelUnlockDummy; // how far it is
    engine::Handle<ZRText> _nextLevel, _progressText, _nextLevelUnlockTime;
    engine::Handle<UIProgressBarBehaviour> _progressSlider;
};

/// Leads to the battle pass, and tells how many rewards wait there.
class BattlePassButtonBehaviour final : public BattlePassWidget {
public:
    void UpdateInfo() override;
    void OnButtonClick() { BattlePassProgressBehaviour::Open(*Panel()); }
    RECORD(BattlePassButtonBehaviour)

private:
    using Part = engine::Handle<engine::SceneObject>;

    Part _battlePassDummy, _collectRewardDummy, _pathCompletedDummy;
    Part _uncollectedRewardsNotification;
    engine::Handle<ZRText> _uncollectedRewardsCount;
};

/// Has one button for owners of the battle pass, and one for all others.
class BattlePassButtonHolder final : public BattlePassWidget {
public:
    void UpdateInfo() override;
    RECORD(BattlePassButtonHolder)

private:
    engine::Handle<BattlePassButtonBehaviour> _freeButton, _premiumButton;
};

/// The name of the season, and how long it still takes.
class BattlePassPanelHeader final : public BattlePassWidget {
public:
    void OnInit() override;
    void UpdateInfo() override;
    RECORD(BattlePassPanelHeader)

private:
    engine::Handle<ZRText> _seasonLabel, _seasonEndTime, _seasonEndText;
    engine::Handle<engine::SceneObject> _pathCompletedDummy;
    engine::Handle<engine::SceneObject> _freeDummy, _premiumDummy; // whether the better rewards are open to him
};

/// Takes all rewards that wait at once, when there are several.
class BattlePassTakeAllBehaviour final : public BattlePassWidget {
public:
    void OnInit() override;
    void UpdateInfo() override;
    RECORD(BattlePassTakeAllBehaviour)
};

/// What more medals bring when all levels are open.
class BattlePassStashBehaviour final : public BattlePassWidget {
public:
    void UpdateInfo() override;
    RECORD(BattlePassStashBehaviour)

private:
    engine::Handle<ZRText> _resourcesInStashCount, _stashDesc, _maxStashResourcesCount;
};

/// Tells that a level can be taken now.
class BattlePassLevelUnlockedBehaviour final : public UIBehaviourBase {
public:
    void SetInfo(int32_t level);
    RECORD(BattlePassLevelUnlockedBehaviour)

private:
    engine::Handle<ZRText> _text;
};

/// Stands between the levels that the player has and the next: he can wait for it, or pay.
class BattlePassSkipLevelBehaviour final : public BattlePassWidget {
public:
    void OnInit() override;
    void UpdateInfo() override;
    std::string UpdateNextLevelOpenTime() const;
    void OnSkipButtonClick();

    Duskel::Async::Task<> PlayRemoveAnimation(base::CancellationToken token) {
        return PlayAnimation(_removeAnimationName, std::move(token));
    }
    Duskel::Async::Task<> PlayAttachAnimation(base::CancellationToken token) {
        return PlayAnimation(_attachAnimationName, std::move(token));
    }
    RECORD(BattlePassSkipLevelBehaviour)

private:
    Duskel::Async::Task<> PlayAnimation(std::string clip, base::CancellationToken token);
    void Skip();

    std::string _removeAnimationName, _attachAnimationName;
    engine::Handle<engine::Animation> _animation;
    engine::Handle<engine::SceneObject> _skipButtonDummy, _levelOpenTimeDummy;
    engine::Handle<ZRText> _levelOpenTimeText;
};
