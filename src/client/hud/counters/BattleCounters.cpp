/*
 * Feeds small battle widgets with the remaining time, a message, the gold and the key. Each widget
 * reads its starting state when it is initialised or shown, and then follows events of the battle
 * or counts in Tick. Timer and gold don't write texts themselves: they raise an event when their
 * value may have changed, and the listener fetches the text with GetTime or GetScore.
 */
#include "client/hud/counters/BattleCounters.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/balance/BattleBalance.h"

DESCRIBE(TimerBehaviour, Base<UIBehaviourBase>, m_tickTimerSound, EventTimeChanged, OPERATION(GetTime))
DESCRIBE(InfoAreaBehaviour, Base<UIBehaviourBase>, m_text)
DESCRIBE(GoldScoreBehaviour, Base<UIBehaviourBase>, EventScoreChanged, OPERATION(GetScore))
DESCRIBE(KeyBehaviour, Base<UIBehaviourBase>, m_anim)

// ---- Time

void TimerBehaviour::OnInit() {
    BattleSessionBase& session = *GameProgram().Session();
    // The event only reports later changes, so the current state is read here, in case the battle
    // is already running.
    m_stoped = session.SessionState() != BattleSessionState::Battle;
    ViewSubscriptions::Add(m_subscriptions, session.EventSessionStateChanged,
                           Method<&TimerBehaviour::OnSessionStateChanged>(this));
    SetTime(int32_t(GameProgram().BattleSettings()->BattleTime));
}

void TimerBehaviour::OnSessionStateChanged(BattleSessionState state) {
    m_stoped = state != BattleSessionState::Battle;
    if (GameProgram().Session()->HasJustBegun()) m_tickTimerSound.TryPlay(this);
}

void TimerBehaviour::Tick() {
    if (m_stoped) return;
    const auto& settings = *GameProgram().BattleSettings();
    // BattleTime is in seconds and TimeToStartBattle in milliseconds. With 300 and 5000 the end is
    // at 305; at a battle time of 15.4 that leaves 289.6, rounded to 290 and shown as "04:50".
    const float end = settings.BattleTime + float(settings.TimeToStartBattle) / 1000;
    SetTime(int32_t(std::nearbyint(end - GameProgram().BattleController()->CurrBattleTime())));
}

void TimerBehaviour::SetTime(int32_t seconds) {
    const int32_t left = std::max(seconds, 0);
    // Tick calls this each frame, but the event is raised only when the whole second changes. As
    // m_time starts at -1 and the new value is at least 0, the first call raises it too.
    if (std::exchange(m_time, left) != left) EventTimeChanged.SafeInvoke();
}
std::string TimerBehaviour::GetTime() const { return base::Format("{0:D2}:{1:D2}", m_time / 60, m_time % 60); }

// ---- A line of text

void InfoAreaBehaviour::SetShown(bool isShown) { GetObject().SetActive(isShown); }
void InfoAreaBehaviour::ShowMessage(std::string text, float seconds) {
    Show();
    m_messageText = std::move(text);
    m_timerValue = seconds;
    UpdateText();
}
void InfoAreaBehaviour::Tick() {
    // NoTimer is far below zero, so a message without a countdown stops here and keeps the text
    // that ShowMessage has set.
    if (m_timerValue <= 0) return;
    m_timerValue -= engine::Time::FrameTime();
    UpdateText();
}
void InfoAreaBehaviour::UpdateText() {
    // The last step of a countdown can pass zero: 0.02 seconds left and a frame of 0.03 give
    // -0.01, which is shown as 0. The line then stays visible until it is hidden.
    m_text->SetText(StringExt::SetMessageArgs(m_messageText, base::ToText(std::max(m_timerValue, 0.0f), "F0")));
}

// ---- Gold and key

void GoldScoreBehaviour::OnInit() {
    m_accountID = GameProgram().Session()->AccountID();
    ViewSubscriptions::Add(m_subscriptions, GameProgram().BattleController()->LootController->EventGoldCountChanged,
                           [this](auto&, int32_t) { EventScoreChanged.SafeInvoke(); });
    // Raised once without a change, so that listeners also show gold collected before this widget
    // existed.
    EventScoreChanged.SafeInvoke();
}
std::string GoldScoreBehaviour::GetScore() const {
    return Numbers::FormatGrouped(GameProgram().BattleController()->LootController->GetCountTotalGold(m_accountID));
}

int32_t KeyBehaviour::AccountID() { return GameProgram().Session()->AccountID(); }

void KeyBehaviour::OnInit() {
    LootController& loot = *GameProgram().BattleController()->LootController;
    // Only for keys that were found before the player joined. A new key flies to the icon first: see JoystickPanel.
    ViewSubscriptions::Add(m_subscriptions, loot.EventPickUpKey, [this](int32_t accountId, Key&, bool isSynced) {
        if (isSynced && accountId == AccountID()) EnableKeyIcon();
    });
    // Only gates get a subscription. It goes into the list that m_objects hands over, not into
    // m_subscriptions, so OnDeInit has to stop m_objects itself.
    m_objects.Start(*GameProgram().BattleController()->InteractivObjectManager,
                    [this](InteractiveObject& object, ViewSubscriptions& subscriptions) {
                        if (auto* gate = dynamic_cast<KeyGate*>(&object))
                            subscriptions.Add(gate->EventOpened, [this](KeyGate&) { OnGateOpened(); });
                    });
    GetObject().SetActive(!loot.GetCollectedKeys(AccountID()).empty());
}
void KeyBehaviour::OnDeInit() { m_objects.Stop(); }
void KeyBehaviour::OnGateOpened() {
    if (!m_anim) return;
    m_anim->Stop();
    // Stop ends only the current run. This keeps the animation from starting by itself later.
    m_anim->PlaysAutomatically = false;
}
