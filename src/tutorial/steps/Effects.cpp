/*
 * Tutorial steps that play sounds and effects, darken the picture, show the frame rate and log
 * events. Sounds and plain events happen at once in Do, while the longer steps start something in
 * OnShowing or OnShown and finish it in Release, when hiding begins. Both event steps also
 * override OnForceScreenFinished, so that a skipped screen still reports them. The steps share no
 * state with each other.
 */
#include "app/effects/EffectManager.h"
#include "app/sound/SoundItem.h"
#include "app/utils/FPSCounter.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/battle/session/HostLog.h"
#include "game/data/util/ITimeController.h"
#include "tutorial/steps/Bases.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/manager/UIManager.h"
#include "ui/texts/ZRText.h"

// Steps for sounds and visual effects, and for analytics events.

class PlaySoundTutorialAction final : public InstantStep {
    void Do() override { _soundItem.Play(nullptr, _soundTarget); }
    RECORD(PlaySoundTutorialAction)

private:
    SoundItem _soundItem;
    engine::Handle<engine::SceneObject> _soundTarget; // null: not positional
};
DESCRIBE(PlaySoundTutorialAction, Base<InstantStep>, _soundItem, _soundTarget)

/// Plays a recorded voice in the player's language.
class PlayLocalizedSoundTutorialAction final : public InstantStep {
    void Do() override { _soundItem.Play(nullptr, _soundTarget); }
    RECORD(PlayLocalizedSoundTutorialAction)

private:
    SoundItemLocalized _soundItem;
    engine::Handle<engine::SceneObject> _soundTarget;
};
DESCRIBE(PlayLocalizedSoundTutorialAction, Base<InstantStep>, _soundItem, _soundTarget)

/// Plays an effect at a widget or position whenever that exists.
class PlayEffectTutorialAction final : public TutorialActionWithHideSettings {
    void OnShown() override {
        // The first callback runs when a marker with this key is there, the second when it goes
        // away. A marker that comes back therefore starts the effect again.
        m_shownKeys.Track<TutorialMarkerTarget>(
            m_uniqueKey,
            [this](const auto& marker) {
                EffectManager& effects = EffectManager::Instance();
                m_currentEffect = effects.PlayEffect(effects.GetEffectId(m_effectName), marker->Tag(), m_currentEffect);
            },
            [this] { Stop(); });
    }
    void Release() override { Stop(); }
    void Stop() {
        // Called when the marker disappears and again from Release, so there may be no effect, or
        // one that is no longer valid.
        if (m_currentEffect && m_currentEffect->IsValid()) m_currentEffect->Unlink();
    }
    RECORD(PlayEffectTutorialAction)

private:
    std::string m_uniqueKey, m_effectName;
    EffectManager::Reference m_currentEffect;
};
DESCRIBE(PlayEffectTutorialAction, Base<TutorialActionWithHideSettings>, m_uniqueKey, m_effectName)

/// Fades the picture out while the step is showing, and back in at the end.
class FadeTutorialAction final : public TutorialActionWithHideSettings {
    // With the default values, darkness goes from 0 to 1 during ShowingTime, and Release takes it
    // from 1 back to 0 during HidingTime. Release starts from m_startFadeIn, not from the current
    // darkness, so a value other than m_finishFadeOut makes the picture jump.
    void OnShowing() override { UIManager::Instance().Fade(m_startFadeOut, m_finishFadeOut, ShowingTime(), 0); }
    void Release() override { UIManager::Instance().Fade(m_startFadeIn, m_finishFadeIn, HidingTime(), 0); }
    RECORD(FadeTutorialAction)

private:
    float m_startFadeOut = 0, m_finishFadeOut = 1, m_startFadeIn = 1, m_finishFadeIn = 0; // 1: completely dark
};
DESCRIBE(FadeTutorialAction, Base<TutorialActionWithHideSettings>, m_startFadeOut, m_finishFadeOut, m_startFadeIn,
         m_finishFadeIn)

/// Shows the number of frames per second.
class FPSCounterTutorialAction final : public TutorialActionWithHideSettings {
    void OnShown() override {
        _fpsCounter.Begin();
        m_shownSubscriptions.Add(_fpsCounter.EventFPSChanged, [this] { OnFPSChanged(); });
    }
    void TickShown() override { _fpsCounter.Tick(); }
    void Release() override { _fpsLabel->GetObject().SetActive(false); }
    void OnFPSChanged() {
        // The label is activated with a measurement, not in OnShown, when there is no number to
        // show yet.
        _fpsLabel->GetObject().SetActive(true);
        const float fps = _fpsCounter.FPS;
        // Without a usable value, the label keeps its last text and colour.
        if (fps <= 0) return;
        _fpsLabel->SetText(base::ToText(fps, "N0"));
        // With the default limits, 14 gets _lowColor, 15 and 24 get _normalColor, and 25 gets
        // _highColor. The low limit is tested first, so _normalColor only appears if _lowFps is
        // below _normalFps.
        _fpsLabel->SetStyleColor(fps < float(_lowFps)      ? _lowColor
                                 : fps < float(_normalFps) ? _normalColor
                                                           : _highColor);
    }
    RECORD(FPSCounterTutorialAction)

private:
    engine::Handle<ZRText> _fpsLabel;
    engine::Color _normalColor, _highColor, _lowColor;
    int32_t _lowFps = 15, _normalFps = 25;
    FPSCounter _fpsCounter{1};
};
DESCRIBE(FPSCounterTutorialAction, Base<TutorialActionWithHideSettings>, _fpsLabel, _normalColor, _highColor, _lowColor,
         _lowFps, _normalFps)

// ---- Analytics events, which are also sent if the tutorial screen is skipped

class SendEventTutorialAction final : public InstantStep {
public:
    // Sends the same event as a normal run, so the log doesn't tell whether the step was skipped.
    void OnForceScreenFinished() override { Do(); }
    RECORD(SendEventTutorialAction)

private:
    void Do() override { HostLog::SendLogEventToHost("tutorial_action", {{"result", m_eventID}}); }

    std::string m_eventID;
};
DESCRIBE(SendEventTutorialAction, Base<InstantStep>, m_eventID)

/// Reports the time until another step ends this one.
class SendEventWithDurationTutorialAction final : public TutorialActionWithHideSettings {
public:
    // A skipped screen reports 0 seconds, even if the step had already been running for a while.
    void OnForceScreenFinished() override { SendEvent(0); }
    RECORD(SendEventWithDurationTutorialAction)

private:
    // UTC keeps the difference correct if the time zone or daylight saving changes during the
    // step.
    static base::DateTime Now() { return BX::Core::SingletonManual<ITimeController>::Instance()->UtcNow(); }
    // The duration includes the time for showing but not for hiding. For example, 1 second of
    // sliding in and 4 seconds on screen are reported as 5.
    void OnShowing() override { m_startTime = Now(); }
    void Release() override { SendEvent((Now() - m_startTime).TotalSeconds()); }
    void SendEvent(double seconds) const {
        HostLog::SendLogEventToHost("tutorial_action_duration", {{"result", m_eventID}, {"duration", seconds}});
    }

    std::string m_eventID;
    base::DateTime m_startTime;
};
DESCRIBE(SendEventWithDurationTutorialAction, Base<TutorialActionWithHideSettings>, m_eventID)
