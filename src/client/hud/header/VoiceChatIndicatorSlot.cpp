/*
 * Keeps one slot's avatar and name in step with its assigned player. Speech events from the voice
 * controller and state events from the player both lead to UpdateVisibility, which works out the
 * result from the current state instead of trusting the event's arguments.
 */
#include "client/hud/header/VoiceChatIndicatorSlot.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/text/MarkedText.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(VoiceChatIndicatorSlot, Base<UIBehaviourBase>, _avatar, _name)

static base::Ptr<IBattleVoiceController> Voices() {
    return BX::Core::SingletonManual<IBattleVoiceController>::Instance();
}

void VoiceChatIndicatorSlot::OnInit() {
    if (const auto voices = Voices())
        ViewSubscriptions::Add(m_subscriptions, voices->EventSpeechDetected, [this](SessionInfoPlayer& player, bool) {
            if (&player == m_participant.Get()) UpdateVisibility();
        });
}

void VoiceChatIndicatorSlot::OnDeInit() { HideParticipant(); }

void VoiceChatIndicatorSlot::SetParticipant(SessionInfoPlayer& player) {
    // A slot can pass straight from one player to another, so the subscription to the former one
    // has to end here.
    m_participantSubscriptions.Clear();
    m_participant = &player;
    m_participantSubscriptions.Add(player.EventCurrentStateChanged,
                                   [this](SessionInfoPlayer&, SessionInfoPlayer::State) { UpdateVisibility(); });
    const auto& avatar = GameProgram().Session()->PlayersGameplayInfo[player.AccountID]->Avatar;
    _avatar->SetAvatar(avatar.Type, avatar.Url);
    // Escaped, so that a name with markup characters is shown as typed.
    _name->SetText(engine::ParsedText::Escape(player.Name()));
    UpdateVisibility();
}

void VoiceChatIndicatorSlot::HideParticipant() {
    m_participantSubscriptions.Clear();
    m_participant = nullptr;
    UpdateVisibility();
}

void VoiceChatIndicatorSlot::UpdateVisibility() {
    const auto voices = Voices();
    // The two null checks come first because the later conditions dereference both pointers.
    // Players who have left or are muted stay hidden even if speech is detected.
    GetObject().SetActive(m_participant && voices && !IsAnyLeave(m_participant->CurrentState()) &&
                          voices->IsSpeechDetected(*m_participant) && !voices->IsPlayerMuted(*m_participant));
}
