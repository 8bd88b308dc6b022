#pragma once

#include "client/avatars/UIAvatar.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/session/SessionInfo.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

/// Shows a member of the player's team while they speak: see IBattleVoiceController. Always hidden without voice chat.
class VoiceChatIndicatorSlot final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void SetParticipant(SessionInfoPlayer& player);
    void HideParticipant();
    const base::Ptr<SessionInfoPlayer>& ParticipantSessionInfo() const noexcept { return m_participant; }
    RECORD(VoiceChatIndicatorSlot)

private:
    void UpdateVisibility();

    engine::Handle<UIAvatar> _avatar;
    engine::Handle<ZRText> _name;
    base::Ptr<SessionInfoPlayer> m_participant; // null: the slot is empty
    ViewSubscriptions m_participantSubscriptions;
};
