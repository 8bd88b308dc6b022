#pragma once

#include "client/avatars/UIAvatar.h"
#include "game/battle/session/SessionInfo.h"
#include "ui/texts/ZRText.h"

/// A member of the team, whom the player can mute.
class VoiceChatParticipantSlot final : public UIBehaviourBase {
public:
    void OnInit() override;
    void SetParticipant(SessionInfoPlayer& player);
    void HideParticipant() { GetObject().SetActive(false); }
    const base::Ref<SessionInfoPlayer>& ParticipantSessionInfo() const noexcept { return m_participant; }
    RECORD(VoiceChatParticipantSlot)

private:
    void ShowMuted(bool isMuted);
    void SwitchMuted();

    engine::Handle<UIAvatar> _avatar;
    engine::Handle<ZRText> _name;
    engine::Handle<engine::SceneObject> _speechIcon, _muteIcon;
    base::Ref<SessionInfoPlayer> m_participant; // null until the slot is used
};
