/*
 * Runs the full-screen battle map, where a signal button, a recipient and a click on the map
 * together make one signal. Show() deals the local team's members out to the recipient items,
 * picks a recipient and, outside replays, prepares the buttons and the gamepad pointer. Mouse
 * clicks and pointer choices meet in OnPointerClick(), which closes the page, ignores the click or
 * calls PlaceSignal(). Subscriptions from OnInit() stay in place, while those made in Show() last
 * until Hide().
 */
#include "client/hud/minimap/MiniMapSubpanel.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/hud/header/UIBattleHeader.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/CameraManager.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/physics/Physics.h"
#include "engine/routine/Time.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/signals/MapActionController.h"
#include "ui/devices/CursorController.h"
#include "ui/manager/UIManager.h"

using ZR_Core::BattleCommandDesc;
using ZR_Core::MessageIntentKind;

DESCRIBE(CommandTargetItem, Base<UIBehaviourBase>, _avatar, _nameLabel, _toggle, _teamCommand)
DESCRIBE(MiniMapSubpanel::CommandContainer, m_commandType, m_toggleButton, m_cooldownProgressBar)
DESCRIBE(MiniMapSubpanel::MaximapColliderSettings, ArenaType, Colliders)
DESCRIBE(MiniMapSubpanel, Base<Subpanel>, m_commands, m_commandTargets, m_maximapColliderSettings, m_pointerClicker,
         m_header, m_help, m_exitDelay, OPERATION(Exit), OPERATION(ShowPointer))

namespace {
MapActionController& Signals() { return *GameProgram().BattleController()->MapActionController; }
}

// ---- Recipients of signals

void CommandTargetItem::OnInit() {
    m_subscriptions.Add(_toggle->EventChanged, [this](bool isOn) {
        if (isOn) EventToggled.SafeInvoke(*this);
    });
}

void CommandTargetItem::UpdateTarget(BXList<base::Ptr<SessionInfoPlayer>>& teamPlayers) {
    // Returns before touching the list, so the team's item doesn't use up a player that another
    // item should show.
    if (_teamCommand) {
        TargetId = -1;
        IntentKind = MessageIntentKind::EntireTeam;
        return GetObject().SetActive(true);
    }
    // The items draw from one list: with two players and three player items, the third finds it
    // empty and hides. It keeps its old TargetId, so ChooseTarget() must look at active items
    // only.
    GetObject().SetActive(!teamPlayers.empty());
    if (teamPlayers.empty()) return;
    const SessionInfoPlayer& player = *teamPlayers[0];
    TargetId = player.AccountID;
    IntentKind = TargetId == Session().AccountID() ? MessageIntentKind::Self : MessageIntentKind::OtherPlayer;
    const auto& avatar = Session().PlayersGameplayInfo[TargetId]->Avatar;
    _avatar->SetAvatar(avatar.Type, avatar.Url);
    _nameLabel->SetText(engine::ParsedText::Escape(player.Name()));
    teamPlayers.RemoveAt(0);
}

// ---- The page

void MiniMapSubpanel::OnInit() {
    for (const auto& arena : m_maximapColliderSettings) {
        arena.Colliders->SetActive(false);
        if (arena.ArenaType == Session().ArenaType()) m_colliders = arena.Colliders;
    }
    if (m_colliders) m_colliders->SetActive(true); // only now, because arenas may share them
    for (const auto& item : m_commandTargets)
        m_subscriptions.Add(item->EventToggled, Method<&MiniMapSubpanel::OnCommandTargetToggled>(this));
    // The type is captured by value, since the loop variable no longer exists when the handler
    // runs.
    for (const auto& command : m_commands)
        m_subscriptions.Add(command.m_toggleButton->EventChanged, [this, type = command.m_commandType](bool isOn) {
            if (!isOn) return;
            SetSelectedMapActionType(type);
            if (CursorController::Instance().IsGamepadPresent()) ShowPointer();
        });
}

// The order matters: ChooseTarget() needs the items that UpdateTarget() has filled, and
// ToggleAllOff() must come before ShowCommands(), which checks the button of a preselected signal.
// In a replay ShowCommands() is skipped, so there is no pointer and ShowPointer() does nothing.
void MiniMapSubpanel::Show() {
    Subpanel::Show();
    BXList<base::Ptr<SessionInfoPlayer>> teamPlayers;
    for (const auto& player : Session().SessionInfoPlayers)
        if (IsLocalTeam(player->TeamUID)) teamPlayers.Add(player.Get());
    for (const auto& item : m_commandTargets) item->UpdateTarget(teamPlayers);
    ChooseTarget();
    m_currentExitDelay = 0;
    m_shownSubscriptions.Add(m_pointerClicker->EventPointerClick, Method<&MiniMapSubpanel::OnPointerClick>(this));
    CameraManager::Instance()->EnableInput(false);
    ToggleAllOff();
    TrackCooldown();
    if (!GameProgram().IsReplay()) ShowCommands();
}

/// Selects the recipient that the player chose before opening the map, or last time; otherwise the first one.
void MiniMapSubpanel::ChooseTarget() {
    const auto chosenTarget = Frontend() ? Frontend()->SignalTarget : std::nullopt;
    if (m_selectedTarget && !chosenTarget) return;
    // An empty ID matches the first active item, while a given ID must match exactly.
    const auto find = [this](std::optional<int32_t> id) {
        return m_commandTargets.Find(
            [id](const auto& item) { return item->GetObject().IsActive() && (!id || item->TargetId == *id); });
    };
    const auto* const chosen = find(chosenTarget); // null for an enemy, who can't get signals
    const auto* const target = chosen ? chosen : find({});
    if (!target) return;
    // Selects the item directly rather than relying on the toggle to raise its event; if the event
    // comes as well, it only repeats the same selection.
    OnCommandTargetToggled(**target);
    (*target)->ToggleOn();
}

void MiniMapSubpanel::TrackCooldown() {
    // Cooldowns of other players are dropped here. The end of a cooldown counts as fraction 0,
    // which unlocks the buttons.
    const auto show = [this](int32_t accountId, float fraction) {
        if (accountId == Session().AccountID()) SetupCooldownProgress(fraction);
    };
    ViewSubscriptions::Add(m_shownSubscriptions, Signals().EventCooldownProgressChange, show);
    ViewSubscriptions::Add(m_shownSubscriptions, Signals().EventCooldownEnded,
                           [show](int32_t accountId) { show(accountId, 0); });
}

void MiniMapSubpanel::ShowCommands() {
    UIBattleHeader::ShowFeed(false);
    const MapActionType action = Frontend() ? Frontend()->MapActionType : MapActionType::None;
    SetupCooldownProgress(0);
    // Without events, because the toggle's handler would select the signal and might call
    // ShowPointer() before the pointer has been fetched.
    for (const auto& command : m_commands)
        command.m_toggleButton->SetCheckedWithoutEvent(command.m_commandType == action);
    m_minimapPointer = UIManager::Instance().MinimapCamera()->GetObject().GetInChildren<MinimapPointer>();
    if (m_minimapPointer) UIManager::Instance().Processors()->RegisterOwner(m_minimapPointer);
    if (Frontend()) Frontend()->BattleSubpanelsSubpanelShown = true;
    SetSelectedMapActionType(action);
    ShowPointer();
}

void MiniMapSubpanel::Hide() {
    UIBattleHeader::ShowFeed(true);
    // Stops a running countdown, so that OnTick() can't call Exit() for a page that is already
    // hidden.
    m_currentExitDelay = 0;
    if (!GameProgram().IsReplay() && Frontend()) Frontend()->BattleSubpanelsSubpanelShown = false;
    if (const auto pointer = std::exchange(m_minimapPointer, nullptr)) {
        pointer->Hide();
        UIManager::Instance().Processors()->DeregisterOwner(pointer);
    }
    // Without this, each further Show() would add another click handler and one click would be
    // handled several times.
    m_shownSubscriptions.Clear();
    if (BattleRenderer* battle = BattleRenderer::TryInstance()) battle->CameraManager().EnableInput(true);
    Subpanel::Hide();
}

void MiniMapSubpanel::OnTick() {
    if (m_minimapPointer) m_minimapPointer->Tick();
    // Counts only while the delay is above 0, so Exit() is called once per countdown. With a delay
    // of 1 and frames of 0.25 seconds, the fourth frame reaches 0 and closes the page.
    if (m_currentExitDelay > 0 && (m_currentExitDelay -= engine::Time::RealFrameTime()) <= 0) Exit();
}

void MiniMapSubpanel::Exit() {
    if (GameProgram().IsReplay()) return UIManager::UIReplayFrontend.Instance()->BackToFirstPanel();
    if (Frontend()) Frontend()->ShowMainHUD();
}

// ---- Signals

void MiniMapSubpanel::SetSelectedMapActionType(MapActionType type) {
    m_selectedMapActionType = type;
    // The lower-case enum names become part of the text keys, so a new type needs a help text and
    // a header for each intent. None has an empty header but still looks up
    // "map_command_help_none".
    const std::string name = base::ToLower(base::EnumText(type));
    const auto intent = m_selectedTarget ? m_selectedTarget->IntentKind : MessageIntentKind::Self;
    m_header->SetText(type == MapActionType::None ? ""
                                                  : StringExt::Translate("map_command_header_" + name + "_" +
                                                                         base::ToLower(base::EnumText(intent))));
    m_help->SetText(StringExt::Translate("map_command_help_" + name));
}

/// For gamepads: while a signal is selected, the player moves a pointer on the map. While none is selected, they move
/// between the buttons of the page.
void MiniMapSubpanel::ShowPointer() {
    if (!m_minimapPointer || m_selectedMapActionType == MapActionType::None) return;
    // After a choice the pointer is shown again unless a signal was placed: PlaceSignal() sets the
    // delay to m_exitDelay, while a refused click leaves it at 0. Vector3f::forward is the agreed
    // value for cancelling, not a position.
    m_minimapPointer->Show([this](Vector3f position) {
        if (position == Vector3f::forward) return Exit(); // the player has cancelled
        OnPointerClick(position, /*camera*/ nullptr);
        if (m_currentExitDelay <= 0) ShowPointer();
    });
}

void MiniMapSubpanel::OnCommandTargetToggled(CommandTargetItem& item) {
    m_selectedTarget = item;
    // Sets the unchanged type again because the header's wording depends on the recipient.
    SetSelectedMapActionType(m_selectedMapActionType);
}

void MiniMapSubpanel::ToggleAllOff() {
    for (const auto& command : m_commands) command.m_toggleButton->SetCheckedWithoutEvent(false);
}

void MiniMapSubpanel::SetupCooldownProgress(float fraction) {
    // All signals share one cooldown: at 0.4 every bar is filled to 0.4 and every button is
    // locked; at 0 all are free.
    for (const auto& command : m_commands) {
        command.m_cooldownProgressBar->Fill = fraction;
        command.m_toggleButton->SetInteractable(fraction <= 0);
    }
}

/// A click beside the map closes the page.
void MiniMapSubpanel::OnPointerClick(Vector3f screenPosition, engine::Handle<engine::Camera>) {
    const engine::Camera& camera = *UIManager::Instance().MinimapCamera();
    const engine::SceneObject& eye = camera.GetObject();
    // The ray starts one step behind the clicked point, so that a collider lying exactly there is
    // still hit. The shift turns the layer's number into a mask bit, for example 5 into 32.
    const auto hit = engine::Physics::CastRay({.Origin = camera.ScreenToWorld(screenPosition) - eye.Forward(),
                                               .Direction = eye.Forward(),
                                               .Layers = {1u << engine::Layers::Number("Minimap")}});
    if (!hit || (m_colliders && !hit->Collider->GetObject().IsPartOf(*m_colliders))) return Exit();
    // With no signal selected, or while the controller refuses a new one, a click on the map has
    // no effect and the page stays open.
    if (m_selectedMapActionType != MapActionType::None && Signals().CanAddMapAction(Session().AccountID()))
        PlaceSignal(hit->Point);
}

void MiniMapSubpanel::PlaceSignal(Vector3f position) {
    const int32_t accountId = Session().AccountID();
    const MessageIntentKind intent = m_selectedTarget->IntentKind;
    Signals().DoMapAction(m_selectedMapActionType, intent, position, accountId, m_selectedTarget->TargetId);
    IBattleSessionClient& client = *MainManager::Instance()->SessionClient();
    MapAction action(m_selectedMapActionType, intent, position, accountId, m_selectedTarget->TargetId,
                     GameProgram().BattleController()->CurrBattleTime());
    client.ActivateMapAction(action);

    BattleCommandDesc announcement;
    announcement.Type = ToCommandType(m_selectedMapActionType);
    announcement.SenderAccountID = accountId;
    // Self and EntireTeam both go to the team; the receiver's ID is then the sender's own or -1.
    announcement.RecipientType = intent == MessageIntentKind::OtherPlayer ? ZR_Core::MessageRecipientType::Player
                                                                          : ZR_Core::MessageRecipientType::Team;
    announcement.ReceiverAccountID = m_selectedTarget->TargetId;
    announcement.IntentKind = intent;
    client.SelectBattleSmiley(announcement); // commands are sent like emotes

    // Done last, since the code above still reads the type. Resetting it keeps further clicks
    // during the countdown from placing the signal again.
    SetSelectedMapActionType(MapActionType::None);
    ToggleAllOff();
    m_currentExitDelay = m_exitDelay;
}
