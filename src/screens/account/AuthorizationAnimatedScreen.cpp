/*
 * Runs the background of the login screens. Init sets up the sprite, effects, sound and anchors
 * for one camera, Tick keeps them fitted to the window, and DeInit reverses Init. Init must come
 * before Tick, which uses the camera without a check.
 */
#include "screens/account/AuthorizationAnimatedScreen.h"

#include "app/utils/Utils.h"
#include "base/Describe.h"
#include "engine/ui/Canvas.h"

namespace ZR_Client::UI::Authorization {

DESCRIBE(AuthorizationAnimatedScreen, Base<LoadableUIBehaviour>, m_animation, m_leftAnimName, m_rightAnimName,
         m_backgroundSprite, m_sparkEffect, m_fireEffect, m_embientSound, m_playFadeLength, m_stopFadeLength)

void AuthorizationAnimatedScreen::Init(engine::Camera& camera) {
    m_camera = &camera;
    SetSprite(m_backgroundSprite, "gui/authorization_screen_2048x2048");
    Utils::AdjustToScreenSize(*m_backgroundSprite, camera);
    GetObject().GetInChildren<engine::Canvas>(engine::Inactive::Included)->Camera = camera;
    for (GraphicEffect* effect : {&m_sparkEffect, &m_fireEffect}) {
        effect->TryInit();
        effect->TryPlayEffect();
    }
    m_embientSound.TryPlay(this);
    m_embientSound.Fade(m_playFadeLength, 0, 1);
    // Remembers the fog setting for DeInit. A second Init without a DeInit in between would
    // remember false and lose the original.
    m_fogState = std::exchange(camera.HasFog, false);
    m_anchors = GetObject().GetAllInChildren<UIAnchorBehaviour>(engine::Inactive::Included);
    for (const auto& anchor : m_anchors) {
        anchor->ManualCamera = m_camera;
        static_cast<UIBehaviour&>(*anchor).Init(); // without a panel, which the anchor's own Init requires
    }
}

void AuthorizationAnimatedScreen::Tick() {
    Utils::AdjustToScreenSize(*m_backgroundSprite, *m_camera); // the window may have been resized
    for (const auto& anchor : m_anchors) anchor->Tick();
}

void AuthorizationAnimatedScreen::DeInit() {
    // The camera is unset if Init hasn't run, and then there is no fog setting to restore.
    if (m_camera) m_camera->HasFog = m_fogState;
    if (m_embientSound.IsPlaying()) m_embientSound.StopWithFade(m_stopFadeLength, 1, 0);
    m_sparkEffect.TryDeInit();
    m_fireEffect.TryDeInit();
    m_backgroundSprite->Sprite = nullptr;
    for (const auto& anchor : m_anchors) anchor->DeInit();
    // Empties the list so that a later Tick doesn't reach anchors that have been shut down.
    m_anchors.Clear();
}

void AuthorizationAnimatedScreen::Play(const std::string& clip) {
    // Skips the call if there is no animation or the clip has no name, which is the default for
    // both names.
    if (m_animation && !clip.empty()) m_animation->Play(clip);
}

}
