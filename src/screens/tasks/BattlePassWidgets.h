#pragma once

#include "engine/animation/Animation.h"
#include "screens/tasks/BattlePassWidget.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

// Widgets of the battle pass screen, and the buttons on other screens that open it. Levels are unlocked over time,
// and opened with medals or a payment. A level is available once it is both unlocked and open.

/// Shows the progress to the next level. A click opens the battle pass.
class BattlePassProgressBehaviour final : public BattlePassWidget {
public:
    void OnInit() override;
    void UpdateInfo() override;
    void OnButtonClick() { Open(*Panel()); }
    /// If there are rewards left over from the previous season, shows only those.
    static void Open(::Panel& from);
    RECORD(BattlePassProgressBehaviour)

private:
    using Part = engine::Handle<engine::SceneObject>;

    Part _nextLevelDummy, _stashDummy;                           // what the medals count towards
    Part _progressDummy, _completedDummy, _nextLevelUnlockDummy; // the state of the progress
    engine::Handle<ZRText> _nextLevel, _progressText, _nextLevelUnlockTime;
    engine::Handle<UIProgressBarBehaviour> _progressSlider;
};

/// Opens the battle pass, and shows how many rewards can be claimed there.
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

/// Has one button for owners of the battle pass and one for other players.
class BattlePassButtonHolder final : public BattlePassWidget {
public:
    void UpdateInfo() override;
    RECORD(BattlePassButtonHolder)

private:
    engine::Handle<BattlePassButtonBehaviour> _freeButton, _premiumButton;
};

/// The name of the season and the time left.
class BattlePassPanelHeader final : public BattlePassWidget {
public:
    void OnInit() override;
    void UpdateInfo() override;
    RECORD(BattlePassPanelHeader)

private:
    engine::Handle<ZRText> _seasonLabel, _seasonEndTime, _seasonEndText;
    engine::Handle<engine::SceneObject> _pathCompletedDummy;
    engine::Handle<engine::SceneObject> _freeDummy, _premiumDummy; // whether the player owns the battle pass
};

/// Claims all available rewards at once, if there are several.
class BattlePassClaimAllBehaviour final : public BattlePassWidget {
public:
    void OnInit() override;
    void UpdateInfo() override;
    RECORD(BattlePassClaimAllBehaviour)
};

/// The reward for extra medals once all levels are open.
class BattlePassStashBehaviour final : public BattlePassWidget {
public:
    void UpdateInfo() override;
    RECORD(BattlePassStashBehaviour)

private:
    engine::Handle<ZRText> _resourcesInStashCount, _stashDesc, _maxStashResourcesCount;
};

/// Announces that a level is available.
class BattlePassLevelUnlockedBehaviour final : public UIBehaviourBase {
public:
    void SetInfo(int32_t level);
    RECORD(BattlePassLevelUnlockedBehaviour)

private:
    engine::Handle<ZRText> _text;
};

/// Shown after the last available level: the time until the next is unlocked, and then a button to pay for it.
class BattlePassSkipLevelBehaviour final : public BattlePassWidget {
public:
    void OnInit() override;
    void UpdateInfo() override;
    /// Returns the text with the time until the next level is unlocked.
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
