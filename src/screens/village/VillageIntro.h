#pragma once

#include "engine/animation/Animation.h"
#include "ui/screens/ZRPanelContainer.h"
#include "ui/touch/Clickers.h"

/// Some flights over the village, for who sees it for the first time. A touch ends them.
class VillageIntroPanel final : public Panel {
public:
    ActionNative<> EventIntroHasFinishedPlaying;

    void OnDeInit() override;
    void Show() override;
    void OnClick();
    RECORD(VillageIntroPanel)

private:
    void PlayNextFlight();
    void OnFlight(engine::Animation& animation, const std::string& name);
    void BeginEnd();
    void ShowVillage();
    void OnVillageSeen();
    void RemoveClicker();

    int32_t m_animCounts = 3, m_maxAnimsCount = 6; ///< how many are played, of how many
    float m_fadeTime = 0.5f;
    float m_waitInFadeTime = 1; // the village is to be seen then, and nothing happens yet
    engine::Handle<engine::SceneObject> m_buttonSkip;
    BX::Core::Engine::UILegacy::RaycastClicker::Desc m_clickerDesc;

    int32_t m_currentAnimIndex = 0;
    BXList<int32_t> m_animIndexes; // that are still to come
    bool m_isFadeInStarted = false;
    base::Ref<BX::Core::Engine::UILegacy::IClicker> m_clicker;
};

/// Others wait for its end.
class VillageIntroContainer final : public ZRPanelContainer<VillageIntroContainer> {
public:
    ActionNative<> EventIntroHasFinishedPlaying;
    RECORD(VillageIntroContainer)

private:
    void ShowStartPanel() override;

    Subscriptions m_subscriptions;
};
