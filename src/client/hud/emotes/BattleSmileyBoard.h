#pragma once

#include "client/hud/emotes/BoardWidgets.h"
#include "client/hud/emotes/VoiceChatParticipantSlot.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/signals/MapActionController.h"
#include "ui/bars/OptionsSlider.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

/// A board over the battle. It has emotes and short commands for everyone, the player's team or a single player, and
/// the settings of the team's voice chat. Players who send too many messages in a short time have to wait; signals on
/// the map count, too.
class BattleSmileyBoard final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    void ShowSmileyBoard();
    void HideSmileyBoard();
    bool IsShown() const { return GetObject().IsActive(); }

    void OnRecipientSelected(SmileyRecipient& recipient);
    void OnSmileySelected(SmileyType type);
    void OnCommandSelected(CommandType type);
    void OnBackgroundClick() { HideSmileyBoard(); }
    void OnCooldownStarted(ActionCooldownController& controller);
    void OnCooldownEnded(ActionCooldownController& controller);
    void OnVoiceIncomingToggled(bool isOn);
    void OnVoiceOutcomingToggled(bool isOn);
    void OnVoiceIncomingVolumeChanged(float volume);
    void OnVoiceOutcomingVolumeChanged(float volume);
    RECORD(BattleSmileyBoard)

private:
    using Toggle = ZR_Client::UI::Common::UISlideableToggleBehaviour;

    bool CloseMenuFirst();
    void TrackCooldown();
    void ShowCooldown(bool isWaiting);
    void UpdateCooldownText();
    void FillRecipients();
    void FillScrollList();
    void ClearScrollList();
    void ShowVoice();
    void UpdateVoiceControls();
    void SetSenderAndRecipient(ZR_Core::BattleMessageDesc& message) const;

    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> _battleSmileyScrollItemPrototype;
    engine::Handle<ZRText> m_cooldownText;
    BXList<engine::Handle<SmileyRecipient>> m_smileyRecipients;
    BXList<engine::Handle<BattleSmileyCommandBehaviour>> m_smileyCommandBehaviours;
    engine::Handle<engine::SceneObject> m_battleCommand; // parent of all commands
    // The parent of everything for the voice chat. Hidden if voice chat isn't available.
    engine::Handle<engine::SceneObject> m_voice;
    BXList<engine::Handle<VoiceChatParticipantSlot>> m_voiceSlots;
    engine::Handle<Toggle> m_voiceIncomingEnabledToggle, m_voiceOutcomingEnabledToggle;
    engine::Handle<OptionsSlider> m_voiceIncomingVolumeSlider, m_voiceOutcomingVolumeSlider;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_backgroundControl;

    BXList<engine::Handle<BattleSmileyScrollItem>> m_scrollItems;
    engine::Handle<SmileyRecipient> m_currentRecipient;
    base::Ref<ActionCooldownController> m_cooldownController;
    ViewSubscriptions m_cooldownSubscriptions, m_menuSubscription;
    int32_t m_shownSeconds = -1;       // of the cooldown
    bool m_needShowHUDMessages = true; // when the board closes
};
