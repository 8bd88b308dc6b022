#pragma once

#include "core/events/Event.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"
#include "services/adverts/Advert.h"

/// An advert that covers the whole screen until the player has watched or closed it. Meanwhile the input of all screens
/// is blocked, so this class reads the input devices itself.
class AdvertScreen final : public engine::Component {
public:
    static constexpr char Template[] = "templates/advert";

    void Show(const Advert::Texts& texts, base::Ref<engine::Sprite> picture, base::Ref<engine::AudioClip> sound,
              float volume);
    /// Raised just before the screen closes. True if the player has watched the whole advert.
    ActionNative<bool> EventEnded;
    RECORD(AdvertScreen)

private:
    void OnFrame() override;
    void OnDestroyed() override;
    bool IsClosedEarly() const;
    bool IsOnCloseButton(Vector2f position) const;
    void End(bool isSeen);

    float _seconds = 15;
    engine::Handle<engine::Camera> _camera;
    engine::Handle<engine::Image> _picture;
    engine::Handle<engine::Label> _title, _text, _timeLeft;
    engine::Handle<engine::Rectangle> _progress;
    engine::Handle<engine::Rectangle> _cross; // closes the advert without the reward
    engine::Handle<engine::AudioSource> _sound;
    float m_watchedTime = 0;
};
