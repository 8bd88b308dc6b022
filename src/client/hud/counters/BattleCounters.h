#pragma once

#include "app/sound/SoundItem.h"
#include "client/battle/ViewRegistrySubscriber.h"
#include "engine/animation/Animation.h"
#include "game/battle/BattleKinds.h"
#include "game/battle/session/ObjectManager.h"
#include "game/battle/world/InteractiveObject.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

// Small widgets that each show one value of a battle. In templates, a UIDynamicTextBehaviour can show the results of
// GetTime and GetScore.

/// The remaining time.
class TimerBehaviour final : public UIBehaviourBase {
public:
    ActionNative<> EventTimeChanged;

    void OnInit() override;
    void Tick() override;
    /// The time as "04:50".
    std::string GetTime() const;
    RECORD(TimerBehaviour)

private:
    void OnSessionStateChanged(BattleSessionState state);
    void SetTime(int32_t seconds);

    SoundItem m_tickTimerSound; // played when the fight begins
    int32_t m_time = -1;
    bool m_stoped = true;
};

/// A line of text that can contain a countdown in seconds.
class InfoAreaBehaviour final : public UIBehaviourBase {
public:
    static constexpr float NoTimer = std::numeric_limits<float>::lowest();

    void Tick() override;
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    /// {0} in the text is replaced by the remaining seconds.
    void ShowMessage(std::string text, float seconds = NoTimer);
    RECORD(InfoAreaBehaviour)

private:
    void SetShown(bool isShown);
    void UpdateText();

    engine::Handle<ZRText> m_text;
    float m_timerValue = NoTimer;
    std::string m_messageText;
};

/// The gold that the player has found.
class GoldScoreBehaviour final : public UIBehaviourBase {
public:
    ActionNative<> EventScoreChanged;

    void OnInit() override;
    std::string GetScore() const;
    RECORD(GoldScoreBehaviour)

private:
    int32_t m_accountID = -1;
};

/// Shows that the player has a key.
class KeyBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void EnableKeyIcon() { GetObject().SetActive(true); }
    static int32_t AccountID();
    RECORD(KeyBehaviour)

private:
    void OnGateOpened();

    engine::Handle<engine::Animation> m_anim; // plays until a gate is opened
    ViewRegistrySubscriber<InteractiveObject> m_objects;
};
