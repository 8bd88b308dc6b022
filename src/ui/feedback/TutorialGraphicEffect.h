#pragma once

#include "app/effects/GraphicEffect.h"
#include "ui/panels/UIBehaviour.h"

/// The player's progress in the tutorial. The implementation registers itself as SingletonManual.
struct ITutorialProgress {
    ActionNative<int32_t> EventPackageFinished;
    ActionNative<int32_t, int32_t> EventTutorialScreenPlay; ///< the IDs of a package and of its next screen

    virtual ~ITutorialProgress() = default;
    virtual bool IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const = 0;
};

/// Plays an effect that draws attention to a new feature, from the end of one tutorial package to the start of another.
/// Paused while the tutorial itself is active. Not used by any template yet.
class TutorialGraphicEffect final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    RECORD(TutorialGraphicEffect)

private:
    void OnPanelShown();
    void OnPanelHides();
    void TryPlay();
    void OnPackageFinished(int32_t packageID);
    void OnScreenPlay(int32_t, int32_t) { _effect.StopEffects(); }

    GraphicEffect _effect;
    int32_t _startAfterFinishTutorial = 0, _stopAfterStartTutorial = 0; // package IDs
    Subscriptions m_tutorialSubscriptions;
};
