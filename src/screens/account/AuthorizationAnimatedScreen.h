#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "ui/panels/LoadableUIBehaviour.h"
#include "ui/places/UIAnchorBehaviour.h"

namespace ZR_Client::UI::Authorization {

/// The picture behind the screens of the login, with fire and sound.
class AuthorizationAnimatedScreen final : public LoadableUIBehaviour {
public:
    void Init(engine::Camera& camera);
    void DeInit();
    void Tick();

    // It turns a little when the player goes on or back.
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
    bool m_fogState = false; // as it was before
    BXList<engine::Handle<UIAnchorBehaviour>> m_anchors;
};

}
