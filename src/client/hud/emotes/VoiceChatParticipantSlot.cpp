/*
 * Shows a member of the voice chat and mutes or unmutes that person at a press. The mute icon
 * doubles as the slot's state: SetParticipant sets it from the voice service, and SwitchMuted
 * flips it and then tells the service.
 */
#include "client/hud/emotes/VoiceChatParticipantSlot.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "engine/text/MarkedText.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/touch/Control.h"

DESCRIBE(VoiceChatParticipantSlot, Base<UIBehaviourBase>, _avatar, _name, _speechIcon, _muteIcon)

static base::Ptr<IBattleVoiceController> Voices() {
    // Can be null, so callers test the result before they use it.
    return BX::Core::SingletonManual<IBattleVoiceController>::Instance();
}

void VoiceChatParticipantSlot::OnInit() {
    m_subscriptions.Add(Control()->EventDown, Method<&VoiceChatParticipantSlot::SwitchMuted>(this));
}

void VoiceChatParticipantSlot::SetParticipant(SessionInfoPlayer& player) {
    m_participant = base::Ref(&player);
    GetObject().SetActive(true);
    const auto& avatar = GameProgram().Session()->PlayersGameplayInfo[player.AccountID]->Avatar;
    _avatar->SetAvatar(avatar.Type, avatar.Url);
    _name->SetText(engine::ParsedText::Escape(player.Name()));
    // For the local player and for bots the service isn't asked, and the slot starts as unmuted.
    const bool isOtherPerson = &player != &LocalPlayerInfo() && !player.IsBot();
    ShowMuted(isOtherPerson && Voices() && Voices()->IsPlayerMuted(player));
}

void VoiceChatParticipantSlot::ShowMuted(bool isMuted) {
    _muteIcon->SetActive(isMuted);
    _speechIcon->SetActive(!isMuted);
}

void VoiceChatParticipantSlot::SwitchMuted() {
    // Without a service the icon must stay as it is, or it would show a mute that isn't in force.
    if (!m_participant || !Voices()) return;
    // Asks the icon, not IsPlayerMuted, because SetParticipant shows even muted bots as unmuted.
    const bool isMuted = !_muteIcon->IsActive();
    ShowMuted(isMuted);
    Voices()->MutePlayer(*m_participant, isMuted);
}
