#include "ui/feedback/TutorialGraphicEffect.h"

#include "base/Describe.h"
#include "core/utils/Singleton.h"
#include "ui/panels/Panel.h"

using Tutorial = BX::Core::SingletonManual<ITutorialProgress>;

DESCRIBE(TutorialGraphicEffect, Base<UIBehaviourBase>, _effect, _startAfterFinishTutorial, _stopAfterStartTutorial)

void TutorialGraphicEffect::OnInit() {
    _effect.Init();
    m_subscriptions.Add(Panel()->EventAppearFinish, Method<&TutorialGraphicEffect::OnPanelShown>(this));
    m_subscriptions.Add(Panel()->EventHideStart, Method<&TutorialGraphicEffect::OnPanelHides>(this));
    if (IsShow(Panel()->State())) OnPanelShown();
}

void TutorialGraphicEffect::OnDeInit() {
    OnPanelHides();
    _effect.DeInit();
}

void TutorialGraphicEffect::OnPanelShown() {
    const auto tutorial = Tutorial::Instance();
    if (!tutorial) return;
    m_tutorialSubscriptions.Clear();
    m_tutorialSubscriptions.Add(tutorial->EventPackageFinished,
                                Method<&TutorialGraphicEffect::OnPackageFinished>(this));
    m_tutorialSubscriptions.Add(tutorial->EventTutorialScreenPlay, Method<&TutorialGraphicEffect::OnScreenPlay>(this));
    TryPlay();
}

void TutorialGraphicEffect::OnPanelHides() {
    _effect.StopEffects();
    m_tutorialSubscriptions.Clear();
}

void TutorialGraphicEffect::TryPlay() {
    const auto tutorial = Tutorial::Instance();
    if (_effect.IsPlaying() ||
        !tutorial->IsPackageCompletedOrInProgress(_startAfterFinishTutorial, /*includeInProgress*/ false))
        return;
    if (!tutorial->IsPackageCompletedOrInProgress(_stopAfterStartTutorial, /*includeInProgress*/ true))
        _effect.PlayEffect();
}

void TutorialGraphicEffect::OnPackageFinished(int32_t packageID) {
    if (packageID == _startAfterFinishTutorial)
        _effect.PlayEffect();
    else
        TryPlay();
}
