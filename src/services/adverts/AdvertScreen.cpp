/*
 * Runs an advert on the screen until its time is up or the player closes it. Show fills in the
 * content and starts the sound, then OnFrame counts the time and calls End with the outcome. End
 * and OnDestroyed both empty EventEnded before they raise it, so the listeners hear only one
 * outcome.
 */
#include "services/adverts/AdvertScreen.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"

DESCRIBE(Advert::Texts, Title, Text)
DESCRIBE(Advert, Languages, Picture, Sound)
DESCRIBE(AdvertScreen, Base<engine::Component>, _seconds, _camera, _picture, _progress, _title, _text, _timeLeft,
         _cross, _sound)

void AdvertScreen::Show(const Advert::Texts& texts, base::Ref<engine::Sprite> picture,
                        base::Ref<engine::AudioClip> sound, float volume) {
    _title->SetText(texts.Title);
    _text->SetText(texts.Text);
    _picture->Sprite = std::move(picture);
    _sound->Clip = std::move(sound);
    _sound->Volume = volume;
    _sound->Play();
}

void AdvertScreen::OnFrame() {
    m_watchedTime += engine::Time::RealFrameTime();
    // After 6 of 15 seconds the bar is at 0.4. The limit of 1 keeps the last frame from
    // overshooting.
    _progress->SetAnchorMax({std::min(m_watchedTime / _seconds, 1.0f), 1});
    _timeLeft->SetText(StringExt::SetMessageArgs(StringExt::Translate("advert_time_left"),
                                                 int32_t(std::ceil(std::max(_seconds - m_watchedTime, 0.0f)))));
    // Tested before the close button, so a tap in the very frame in which the time runs out still
    // counts as seen.
    if (m_watchedTime >= _seconds)
        End(/*isSeen*/ true);
    else if (IsClosedEarly())
        End(/*isSeen*/ false);
}

bool AdvertScreen::IsClosedEarly() const {
    const auto& input = engine::Input::Current();
    const auto isCloseTap = [this](const engine::Touch& touch) {
        return touch.Phase == engine::TouchPhase::Began && IsOnCloseButton(touch.Position);
    };
    return input.RawAxis("Escape") != 0 || std::ranges::any_of(input.Touches(), isCloseTap) ||
           (input.Mouse().WentDown(engine::MouseButton::Left) && IsOnCloseButton(input.MousePosition()));
}

bool AdvertScreen::IsOnCloseButton(Vector2f position) const {
    // Takes two opposite corners as the lower and upper bounds on the screen, which fits a button
    // that isn't rotated. The edges count as inside.
    const auto corners = _cross->WorldCorners();
    const Vector3f low = _camera->WorldToScreen(corners[0]), high = _camera->WorldToScreen(corners[2]);
    return low.X <= position.X && position.X <= high.X && low.Y <= position.Y && position.Y <= high.Y;
}

void AdvertScreen::End(bool isSeen) {
    // Has to come before Destroy: otherwise OnDestroyed could find the handlers still attached and
    // report false as well.
    const auto ended = std::exchange(EventEnded, {});
    engine::Destroy(&GetObject());
    ended.SafeInvoke(isSeen);
}

/// Raises the event if the scene is destroyed before the advert has ended.
void AdvertScreen::OnDestroyed() { std::exchange(EventEnded, {}).SafeInvoke(false); }
