#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "ui/panels/LoadableUIBehaviour.h"
#include "ui/places/UIAnchorBehaviour.h"

namespace ZR_Client::UI::Authorization {

/// The background of the login screens, with music. Its template has no effects or clips yet.
class AuthorizationAnimatedScreen final : public LoadableUIBehaviour {
public:
    void Init(engine::Camera& camera);
    void DeInit();
    void Tick();

    // Called when the player goes to the next panel or back.
    void PlayLeftAnimation() { Play(m_leftAnimName); }
    void PlayRightAnimation() { Play(m_rightAnimName); }
    RECORD(AuthorizationAnimatedScreen)

private:
    void Play(const std::string& clip);

    engine::Handle<engine::Animation> m_animation;
    std::string m_leftAnimName, m_rightAnimName;
    engine::Handle<engine::SpriteRenderer> m_backgroundSprite;
    GraphicEffect m_sparkEffect, m_fireEffect;
    SoundItem m_embientSound;
    float m_playFadeLength = 1, m_stopFadeLength = 1; // seconds

    engine::Handle<engine::Camera> m_camera;
    bool m_fogState = false; // the camera's HasFog before this screen turned it off
    BXList<engine::Handle<UIAnchorBehaviour>> m_anchors;
};

}
