#pragma once

#include "engine/animation/Animation.h"
#include "ui/screens/ZRPanelContainer.h"
#include "ui/touch/Clickers.h"

/// Camera flights over the village, shown on the player's first visit. A click skips them.
class VillageIntroPanel final : public Panel {
public:
    ActionNative<> EventIntroHasFinishedPlaying;

    void OnDeInit() override;
    void Show() override;
    void OnClick();
    RECORD(VillageIntroPanel)

private:
    void PlayNextFlight();
    void OnFlight(engine::Animation& animation, const std::string& name); ///< called in every frame of a flight
    void StartFadeIn();
    void ShowVillage();
    void OnVillageSeen();
    void RemoveClicker();

    int32_t m_animCounts = 3, m_maxAnimsCount = 6; ///< how many are played, and how many exist
    float m_fadeTime = 0.5f;
    float m_waitInFadeTime = 1; // the wait after the fade, when the village is already visible
    engine::Handle<engine::SceneObject> m_buttonSkip;
    BX::Core::Engine::UILegacy::RaycastClicker::Desc m_clickerDesc;

    int32_t m_currentAnimIndex = 0;
    BXList<int32_t> m_animIndexes; // not played yet
    bool m_isFadeInStarted = false;
    base::Ref<BX::Core::Engine::UILegacy::IClicker> m_clicker;
};

/// Notifies others when the intro ends.
class VillageIntroContainer final : public ZRPanelContainer<VillageIntroContainer> {
public:
    ActionNative<> EventIntroHasFinishedPlaying;
    RECORD(VillageIntroContainer)

private:
    void ShowStartPanel() override;

    Subscriptions m_subscriptions;
};
