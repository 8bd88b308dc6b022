#pragma once

#include "core/events/Event.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"
#include "services/adverts/Advert.h"

/// An advert over all else, for as long as it takes to earn the reward. Screens hear nothing meanwhile, so this one
/// looks at the player's devices itself.
class AdvertScreen final : public engine::Component {
public:
    static constexpr char Template[] = "templates/advert";

    void Show(const Advert::Words& words, base::Ref<engine::Sprite> picture, base::Ref<engine::AudioClip> sound,
              float volume);
    /// It is about to go. The player has seen it to its end, or not.
    ActionNative<bool> EventEnded;
    RECORD(AdvertScreen)

private:
    void OnFrame() override;
    void OnDestroyed() override;
    bool IsGivenUp() const;
    bool IsOnCross(Vector2f place) const;
    void End(bool isSeen);

    float _seconds = 15;
    engine::Handle<engine::Camera> _camera;
    engine::Handle<engine::Image> _picture;
    engine::Handle<engine::Label> _title, _text, _timeLeft;
    engine::Handle<engine::Rectangle> _progress;
    engine::Handle<engine::Rectangle> _cross; // leads out, without the reward
    engine::Handle<engine::AudioSource> _sound;
    float m_seen = 0;
};
