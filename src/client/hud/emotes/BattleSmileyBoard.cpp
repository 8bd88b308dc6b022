/*
 * Runs the board from which players send emotes and commands and adjust voice chat. Opening it
 * fills the recipients, then the emotes, and brings the cooldown display up to date; choosing an
 * emote or command addresses it to the current recipient, sends it or opens the map, and closes
 * the board. The cooldown controller belongs to the battle and is shared state: its events switch
 * the display between waiting and ready, and Tick only counts down the seconds. The voice controls
 * write straight to the sound manager.
 */
#include "client/hud/emotes/BattleSmileyBoard.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/AssetProvider.h"
#include "app/sound/SoundManager.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/IBattleSessionClient.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/hud/header/UIBattleHeader.h"
#include "client/hud/joystick/JoystickPanel.h"
#include "client/input/InputController.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/navigation/GamepadPanelBehaviour.h"

using ZR_Core::BattleCommandDesc;
using ZR_Core::BattleMessageDesc;
using ZR_Core::BattleSmileyDesc;
using ZR_Core::MessageRecipientType;

DESCRIBE(BattleSmileyBoard, Base<UIBehaviourBase>, m_scrollList, _battleSmileyScrollItemPrototype, m_cooldownText,
         m_smileyRecipients, m_smileyCommandBehaviours, m_battleCommand, m_voice, m_voiceSlots,
         m_voiceIncomingEnabledToggle, m_voiceOutcomingEnabledToggle, m_voiceIncomingVolumeSlider,
         m_voiceOutcomingVolumeSlider, m_backgroundControl)

void BattleSmileyBoard::OnInit() {
    GetObject().SetActive(false);
    // Gives the board a controller from the start, as Tick and the handlers use it without a null
    // check.
    TrackCooldown();
    for (const auto& recipient : m_smileyRecipients)
        m_subscriptions.Add(recipient->EventSelected, Method<&BattleSmileyBoard::OnRecipientSelected>(this));
    for (const auto& command : m_smileyCommandBehaviours)
        m_subscriptions.Add(command->EventCommandSelected, Method<&BattleSmileyBoard::OnCommandSelected>(this));
    m_subscriptions.Add(m_backgroundControl->EventClick, Method<&BattleSmileyBoard::OnBackgroundClick>(this));
    m_subscriptions.Add(m_voiceIncomingEnabledToggle->EventToggleStateChanged,
                        [this](bool isOn, Toggle&) { OnVoiceIncomingToggled(isOn); });
    m_subscriptions.Add(m_voiceOutcomingEnabledToggle->EventToggleStateChanged,
                        [this](bool isOn, Toggle&) { OnVoiceOutcomingToggled(isOn); });
    m_subscriptions.Add(m_voiceIncomingVolumeSlider->EventValueChanged,
                        Method<&BattleSmileyBoard::OnVoiceIncomingVolumeChanged>(this));
    m_subscriptions.Add(m_voiceOutcomingVolumeSlider->EventValueChanged,
                        Method<&BattleSmileyBoard::OnVoiceOutcomingVolumeChanged>(this));
}

void BattleSmileyBoard::OnDeInit() {
    m_menuSubscription.Clear();
    // The subscriptions end before the reference to their controller is given up.
    m_cooldownSubscriptions.Clear();
    m_cooldownController = nullptr;
}

// ---- Opening and closing

/// With a gamepad, players open the board from the battle's menu. Returns true if the menu has to close first; the
/// board opens after that.
bool BattleSmileyBoard::CloseMenuFirst() {
    // Makes the subscription below work once: when the event calls ShowSmileyBoard, this line
    // removes it, and with the menu gone the board opens.
    m_menuSubscription.Clear();
    if (!Frontend() || !Frontend()->IsMenuShown()) return false;
    // Subscribed before the HUD is requested, so that the event can't be missed if it is raised
    // during that call.
    m_menuSubscription.Add(Frontend()->EventPanelShown, [this](engine::Handle<::Panel>) { ShowSmileyBoard(); });
    Frontend()->ShowMainHUD();
    return true;
}

void BattleSmileyBoard::ShowSmileyBoard() {
    // The order matters: after the end of a battle, the request is dropped without closing the
    // menu.
    if (IsAnyFinish(Session().SessionState()) || CloseMenuFirst()) return;
    PlayerInput().SetBattleSmileyBoardVisible(true);
    // By default, closing the board brings back the feed that is hidden here. A command on the map
    // can change this.
    m_needShowHUDMessages = true;
    UIBattleHeader::ShowFeed(false);
    if (auto* const controls = JoystickPanel::Current()) controls->HideCharactersChoiceList();
    ShowVoice();
    GetObject().SetActive(true);
    // Comes before anything can be sent, because it chooses the default recipient that messages
    // are addressed to.
    FillRecipients();
    TrackCooldown(); // players who rejoin the battle get a new cooldown
    FillScrollList();
    // Repeated although TrackCooldown may have done it: that call returns early for a known
    // controller, and the emotes just created still need their colour.
    ShowCooldown(!m_cooldownController->CanAddAction());
    // With a gamepad, the focus starts on the current recipient or, if there is none yet, on the
    // first in the list.
    if (const auto gamepad = GetObject().Get<ZR_Client::UI::Common::GamepadPopUp>())
        gamepad->SelectItem(engine::As<ISelectableItem>(
            (m_currentRecipient ? m_currentRecipient : m_smileyRecipients[0])->GetObject().Get<ISelectableItem>()));
}

void BattleSmileyBoard::HideSmileyBoard() {
    // Without this check, a second call would show the feed again, even while the map is meant to
    // keep it hidden.
    if (!IsShown()) return;
    PlayerInput().SetBattleSmileyBoardVisible(false);
    if (m_needShowHUDMessages) UIBattleHeader::ShowFeed(true);
    ClearScrollList();
    GetObject().SetActive(false);
}

// ---- Recipients

void BattleSmileyBoard::FillRecipients() {
    SessionInfoPlayer& me = LocalPlayerInfo();
    BXList<base::Ptr<SessionInfoPlayer>> friends, enemies;
    // Sorts the other players by team. The local player is in neither list.
    for (const auto& player : Session().SessionInfoPlayers)
        if (player.Get() != &me) (player->TeamUID == me.TeamUID ? friends : enemies).Add(player.Get());
    // Must run before the loop below, which takes players out of the list. With 3 slots and 2
    // teammates, slots 0 and 1 are filled and slot 2 is hidden.
    for (int32_t i = 0; i < m_voiceSlots.Count(); i++)
        i < friends.Count() ? m_voiceSlots[i]->SetParticipant(*friends[i]) : m_voiceSlots[i]->HideParticipant();

    // Counted now for the same reason. A team of two needs no team recipient, since the single
    // teammate has an entry already.
    const bool hasSeveralTeammates = friends.Count() > 1;
    for (const auto& recipient : m_smileyRecipients) {
        if (recipient->Type() == MessageRecipientType::Player) {
            auto& players = recipient->Friendly() ? friends : enemies;
            if (players.empty()) {
                recipient->HideRecipient();
                continue;
            }
            // Takes the first player left and removes them, so the next entry of that side gets
            // the next player. Entries beyond the number of players are hidden.
            recipient->SetRecipient(*players[0]);
            players.RemoveAt(0);
            // The entry stays selected when the board is filled again, though it may now stand for
            // a different player.
            if (recipient == m_currentRecipient) OnRecipientSelected(*recipient);
        } else if (recipient->Type() == MessageRecipientType::All) {
            // Messages to everybody or to the team must name a player, too. It doesn't matter which one.
            recipient->SetRecipient(me);
            // Everyone is the default on the first opening. Later openings keep the player's last
            // choice.
            if (!m_currentRecipient) OnRecipientSelected(*recipient);
        } else if (hasSeveralTeammates) { // the recipient is the team
            recipient->SetRecipient(me);
        } else {
            recipient->HideRecipient();
        }
    }
}

void BattleSmileyBoard::OnRecipientSelected(SmileyRecipient& selected) {
    // Set before the loop, which compares each entry with it. This leaves the selected entry as
    // the only one highlighted.
    m_currentRecipient = selected;
    for (const auto& recipient : m_smileyRecipients)
        recipient == m_currentRecipient ? recipient->SetFirstSelection() : recipient->ResetSelection();
}

// ---- Emotes and commands

void BattleSmileyBoard::FillScrollList() {
    // The index used below is the number of items made so far, so the count has to start at 0.
    ClearScrollList();
    // Holds only the emotes that could be loaded. The list therefore gets as many items as there
    // are images, and no item is without one.
    BXList<base::Ref<engine::SceneObject>> emotes;
    // In spite of its name, EmojiDeprecated is the path for battles.
    for (const SmileyType type : Session().PlayersGameplayInfo[Session().AccountID()]->Smileys)
        if (auto emote = AssetProvider::Instance().LoadAsset<engine::SceneObject>(
                AssetPathProvider::EmojiDeprecated(type), LoadingParams::DefaultUnimportant))
            emotes.Add(std::move(emote));
    m_scrollList->AddItems<BattleSmileyScrollItem>(
        *_battleSmileyScrollItemPrototype, emotes.Count(), [this, emotes](BattleSmileyScrollItem& item) {
            // The first item finds a count of 0 and takes emote 0, the second takes emote 1, and
            // so on. That is why the item is added to the list only after this line.
            item.SetSmiley(*emotes[m_scrollItems.Count()]);
            item.EventSmileySelected += Method<&BattleSmileyBoard::OnSmileySelected>(this);
            m_scrollItems.Add(item);
        });
}

void BattleSmileyBoard::ClearScrollList() {
    // Drops the handles together with the items they refer to, so that ShowCooldown doesn't touch
    // removed ones.
    m_scrollItems.Clear();
    m_scrollList->Clear();
}

void BattleSmileyBoard::SetSenderAndRecipient(BattleMessageDesc& message) const {
    // Needs a current recipient. The type tells whether the message goes to one player or a group;
    // the receiver's account is filled in either way.
    message.RecipientType = m_currentRecipient->Type();
    message.SenderAccountID = Session().AccountID();
    message.ReceiverAccountID = m_currentRecipient->RecipientInfo->AccountID;
}

void BattleSmileyBoard::OnSmileySelected(SmileyType type) {
    // Counts the emote towards the limit for messages.
    m_cooldownController->AddAction();
    m_needShowHUDMessages = true;
    BattleSmileyDesc message;
    message.Type = type;
    SetSenderAndRecipient(message);
    MainManager::Instance()->SessionClient()->SelectBattleSmiley(message);
    HideSmileyBoard();
}

void BattleSmileyBoard::OnCommandSelected(CommandType type) {
    // The feed stays hidden while the map is shown. Once the battle is decided, the map doesn't open.
    m_needShowHUDMessages = !IsCommandOnMap(type) || IsAnyFinish(Session().SessionState());
    // A command on the map isn't sent yet: the map opens with the matching action, and the player
    // goes on from there. Hence no action is counted in this branch.
    if (IsCommandOnMap(type)) {
        const bool hasSingleRecipient = m_currentRecipient->Type() == MessageRecipientType::Player;
        if (Frontend()) // the map's signals go to one player, or to the team (-1)
            Frontend()->ShowMiniMap(ToMapActionType(type),
                                    hasSingleRecipient ? m_currentRecipient->RecipientInfo->AccountID : -1);
    } else {
        // Other commands are complete at this point, so they are counted and sent like emotes.
        m_cooldownController->AddAction();
        BattleCommandDesc message;
        message.Type = type;
        SetSenderAndRecipient(message);
        MainManager::Instance()->SessionClient()->SelectBattleSmiley(message);
    }
    // Comes last because it reads m_needShowHUDMessages: for a map command during the battle it is
    // false, and the feed stays hidden.
    HideSmileyBoard();
}

// ---- Cooldown

void BattleSmileyBoard::TrackCooldown() {
    auto& controller =
        GameProgram().BattleController()->MapActionController->GetActionCooldownController(Session().AccountID());
    // The same controller keeps its subscriptions, so calling this on each opening doesn't add
    // handlers twice.
    if (m_cooldownController.Get() == &controller) return;
    m_cooldownController = base::Ref(&controller);
    // Events of a former controller must no longer change the display.
    m_cooldownSubscriptions.Clear();
    m_cooldownSubscriptions.Add(controller.EventCooldownEnded, Method<&BattleSmileyBoard::OnCooldownEnded>(this));
    m_cooldownSubscriptions.Add(controller.EventCooldownStarted, Method<&BattleSmileyBoard::OnCooldownStarted>(this));
    // The new controller may already be in the middle of a cooldown, for which no start event
    // would come. It has to be stored by now, since the text reads it.
    ShowCooldown(!controller.CanAddAction());
}

void BattleSmileyBoard::OnCooldownStarted(ActionCooldownController&) { ShowCooldown(/*isWaiting*/ true); }
void BattleSmileyBoard::OnCooldownEnded(ActionCooldownController&) { ShowCooldown(/*isWaiting*/ false); }

void BattleSmileyBoard::ShowCooldown(bool isWaiting) {
    m_cooldownText->GetObject().SetActive(isWaiting);
    m_battleCommand->SetActive(!isWaiting);
    // Covers the items that exist now. Items created later need another call.
    for (const auto& item : m_scrollItems) item->SetDesaturation(isWaiting);
    // No cooldown has -1 seconds left, so the next update is sure to write the text.
    m_shownSeconds = -1;
    if (isWaiting) UpdateCooldownText();
}

void BattleSmileyBoard::Tick() {
    // Start and end are handled by the events; only the seconds in between need a tick, and only
    // while the board is visible.
    if (IsShown() && !m_cooldownController->CanAddAction()) UpdateCooldownText();
}

void BattleSmileyBoard::UpdateCooldownText() {
    // Cuts off the fraction, so 4.9 and 4.2 both show 4.
    const auto seconds = int32_t(m_cooldownController->CurrentCooldown);
    // Stores the new value and compares the old one. Going from 5 to 4 writes the text once, and
    // further ticks within that second return here without translating it again.
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    m_cooldownText->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_smile_board_cooldown"),
                                                      m_cooldownController->MaxActionsCount,
                                                      m_cooldownController->CooldownTime, seconds));
}

// ---- Voices

void BattleSmileyBoard::ShowVoice() {
    // Voice chat is available only while a controller for it exists. This is checked on each
    // opening, since it can change between two of them.
    m_voice->SetActive(bool(BX::Core::SingletonManual<IBattleVoiceController>::Instance()));
    if (!m_voice->IsActive()) return;
    const SoundManager& sounds = SoundManager::Instance();
    m_voiceIncomingEnabledToggle->SetInitialToggleValue(sounds.VoiceIncomingEnabled());
    // Speaking is shown as on only if listening is on as well: with speaking stored as on and
    // listening as off, the toggle shows off.
    m_voiceOutcomingEnabledToggle->SetInitialToggleValue(sounds.VoiceOutcomingEnabled() &&
                                                         sounds.VoiceIncomingEnabled());
    m_voiceIncomingVolumeSlider->SetValue(sounds.VoiceIncomingVolume());
    m_voiceOutcomingVolumeSlider->SetValue(sounds.VoiceOutcomingVolume());
    // Has to follow the toggles, as it derives the enabled controls from them and not from the
    // settings.
    UpdateVoiceControls();
}

/// Players who don't hear their team don't speak to it either.
void BattleSmileyBoard::OnVoiceIncomingToggled(bool isOn) {
    SoundManager::Instance().SetVoiceIncomingEnabled(isOn);
    // Switched off before the controls are updated, so that the volume for speaking is disabled in
    // the same step.
    if (!isOn) m_voiceOutcomingEnabledToggle->SetInitialToggleValue(false);
    UpdateVoiceControls();
}
void BattleSmileyBoard::OnVoiceOutcomingToggled(bool isOn) {
    SoundManager::Instance().SetVoiceOutcomingEnabled(isOn);
    UpdateVoiceControls();
}
void BattleSmileyBoard::OnVoiceIncomingVolumeChanged(float volume) {
    SoundManager::Instance().SetVoiceIncomingVolume(volume);
}
void BattleSmileyBoard::OnVoiceOutcomingVolumeChanged(float volume) {
    SoundManager::Instance().SetVoiceOutcomingVolume(volume);
}

void BattleSmileyBoard::UpdateVoiceControls() {
    const bool isListening = m_voiceIncomingEnabledToggle->Toggled();
    // Stays enabled in every case, because it is the only way to turn listening on again.
    m_voiceIncomingEnabledToggle->SetIsEnabled(true);
    m_voiceOutcomingEnabledToggle->SetIsEnabled(isListening);
    m_voiceIncomingVolumeSlider->SetIsEnabled(isListening);
    // Depends on the toggle for speaking alone. That covers listening too, as the toggle is set to
    // off whenever listening is off.
    m_voiceOutcomingVolumeSlider->SetIsEnabled(m_voiceOutcomingEnabledToggle->Toggled());
}
