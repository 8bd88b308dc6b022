#pragma once

#include "client/hud/feed/HUDMessage.h"

// Messages that show more than text. Designers choose the class for each message type.

/// Replaces "{timer_value}" in its text with the remaining seconds.
class HUDMessageWithTimerBase : public HUDMessage {
public:
    void Tick() override;
    RECORD(HUDMessageWithTimerBase)

protected:
    void StartTimer(float seconds);
    virtual std::string TimerText(int32_t secondsLeft) const { return base::ToText(secondsLeft); }
    float SecondsLeft() const { return m_targetTimerTime - Now(); }

private:
    void ShowTime(int32_t seconds);

    float m_targetTimerTime = 0; // battle time at which the countdown ends
    std::string m_localizedTextWithoutTimerValue;
};

class HUDMessageWithTimer final : public HUDMessageWithTimerBase {
public:
    void SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) override;
    RECORD(HUDMessageWithTimer)
};

/// A countdown whose last seconds have another colour. It stays for a while after the end.
class HUDMessageWithTimerExtended final : public HUDMessageWithTimerBase {
public:
    void SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) override;
    RECORD(HUDMessageWithTimerExtended)

private:
    std::string TimerText(int32_t secondsLeft) const override;

    engine::Color m_importantColor{1, 0, 0, 1};
    float m_importantTime = 0;
};

/// Shows money, materials and runes that a player has gained or lost.
class HUDMessageWithResourceIcon : public HUDMessage {
public:
    void SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) override;
    RECORD(HUDMessageWithResourceIcon)

private:
    engine::Handle<engine::SceneObject> m_goldDummy, m_silverDummy, m_materialDummy, m_runeDummy;
    engine::Handle<ZRText> m_goldCounter, m_silverCounter, m_materialCounter, m_runeCounter;
};

class HUDMessageKillWithThorHammer final : public HUDMessageWithResourceIcon {
public:
    void SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) override;
    RECORD(HUDMessageKillWithThorHammer)

private:
    void PlayValorFlyEffect() override { FlyValor(nullptr, _flyEffectOverride); }

    std::string _flyEffectOverride = "effect_score_thor_hammer_kill";
    engine::Handle<engine::Animation> _flyEffectAnimation;
};

/// If the player has burned the ship, a picture of it flies to the score, just like the valor.
class HUDMessageDrakkarBurned final : public HUDMessage {
public:
    void SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) override;
    RECORD(HUDMessageDrakkarBurned)

private:
    void PlayValorFlyEffect() override;

    engine::Handle<engine::SceneObject> m_drakar;
    bool m_isNeedFlyDrakarEffect = false;
};

/// Receives the icon of a found key, which flies from its message to the player's controls. The panel with the controls
/// is registered as SingletonManual<IKeyIconReceiver> while it is shown.
struct IKeyIconReceiver {
    virtual ~IKeyIconReceiver() = default;
    virtual void EnableKeyIcon(engine::SceneObject& flyingIcon) = 0;
};

class HUDMessageOnKeyFound final : public HUDMessage {
public:
    RECORD(HUDMessageOnKeyFound)

private:
    void OnCurrentStateChanged() override;

    engine::Handle<engine::SceneObject> m_movedKeyIcon;
};
