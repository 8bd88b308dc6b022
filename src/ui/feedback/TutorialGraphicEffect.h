#pragma once

#include "app/effects/GraphicEffect.h"
#include "ui/panels/UIBehaviour.h"

/// How far the player has come with the tutorial. Whoever keeps that registers itself as SingletonManual.
struct ITutorialProgress {
    ActionNative<int32_t> EventPackageFinished;
    ActionNative<int32_t, int32_t> EventTutorialScreenPlay; ///< a screen of a package is to be shown

    virtual ~ITutorialProgress() = default;
    virtual bool IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const = 0;
};

/// Points at something new: it plays on a shown panel from the end of one package of the tutorial to the start of
/// another, but not while the tutorial itself shows something. No template has one yet.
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
    int32_t _startAfterFinishTutorial = 0, _stopAfterStartTutorial = 0; // packages
    Subscriptions m_tutorialSubscriptions;
};
