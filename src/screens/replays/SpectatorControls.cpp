/*
 * Lets a player without a character watch their teammates. SpectatorControlsBehaviour gives each
 * teammate a free button, as long as there is one. The button follows that player's state and
 * hero, and after a change RefreshSpectatingAvailability works out anew whether the camera may
 * follow them and, if not, which icon tells why. A successful click turns the camera and raises
 * EventClicked, on which the behaviour selects this button and deselects the others. The behaviour
 * hides the buttons' common parent when the local player gets a hero.
 */
#include "screens/replays/SpectatorControls.h"

#include "base/Describe.h"
#include "client/presentation/camera/CameraManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

DESCRIBE(SpectatorButton, Base<UIBehaviourBase>, m_playerAvatar, m_playerName, m_selectionDummy, m_disconnectedIcon,
         m_surrenderedIcon, m_currentCharacterDeadIcon, m_allCharactersDeadIcon, OPERATION(OnClick))
DESCRIBE(SpectatorControlsBehaviour, Base<UIBehaviourBase>, m_dummy, m_spectateButtons)

// ---- Teammate

void SpectatorButton::OnInit() {
    SetSelection(false);
    SetActiveStatusIcon(nullptr);
    // This is subscribed before the button has a player. Until SetPlayer is called, the refresh
    // returns at once.
    ViewSubscriptions::Add(m_subscriptions, Session().SessionController->EventCharacterSurrenderChange,
                           [this](Team&, int32_t, bool) { RefreshSpectatingAvailability(); });
    Panel()->AddBehaviour(*m_playerAvatar);
}

void SpectatorButton::OnDeInit() {
    m_sessionInfoPlayer = nullptr;
    m_hero.Stop();
}

// Call this once per button: it adds subscriptions to the player without removing those to an
// earlier one.
void SpectatorButton::SetPlayer(SessionInfoPlayer& player) {
    // Has to be set first, because both the refresh and the filter passed to m_hero read it.
    m_sessionInfoPlayer = &player;
    const auto& avatar = Session().PlayersGameplayInfo[player.AccountID]->Avatar;
    m_playerAvatar->SetAvatar(avatar.Type, avatar.Url);
    ViewSubscriptions::Add(m_subscriptions, player.EventCurrentStateChanged,
                           [this](SessionInfoPlayer&, SessionInfoPlayer::State) { RefreshSpectatingAvailability(); });
    ViewSubscriptions::Add(m_subscriptions, player.EventPlayerNameChanged,
                           [this](const std::string& name) { m_playerName->SetText(name); });
    m_playerName->SetText(player.Name());
    RefreshSpectatingAvailability();
    m_hero.Start( // calls back immediately if the player already has a character
        [this](CharacterHuman& hero, ViewSubscriptions& subscriptions) {
            RefreshSpectatingAvailability();
            // The event belongs to the character, so each new hero of the player needs its own
            // subscription.
            subscriptions.Add(hero.EventDead,
                              [this](Character&, const PunchInfo&) { RefreshSpectatingAvailability(); });
        },
        [this](CharacterHuman&) { RefreshSpectatingAvailability(); },
        [this](const CharacterHuman& hero) { return hero.IsPlayer() && hero.AccountID() == Player()->AccountID; });
}

void SpectatorButton::RefreshSpectatingAvailability() {
    if (!m_sessionInfoPlayer) return;
    const SessionInfoPlayer& player = *m_sessionInfoPlayer;
    // The surrender is noted in the team's entry, not in the player's session info. A player
    // without an entry counts as not surrendered.
    const auto* teamMember = Session().GetTeam(player.TeamUID).Players.Find(player.AccountID);
    const bool hasHero = player.CharacterValid();
    const auto refuse = [this](const engine::Handle<engine::SceneObject>& icon) {
        SetActiveStatusIcon(icon);
        SetSpectatingAbility(false);
    };
    // The first reason that applies wins. A player who left after losing all characters gets
    // m_disconnectedIcon, not m_allCharactersDeadIcon. The missing hero comes last, because it can
    // also accompany the other reasons.
    if (IsAnyLeave(player.CurrentState())) return refuse(m_disconnectedIcon);
    if (teamMember && (*teamMember)->IsSurrendered) return refuse(m_surrenderedIcon);
    if (LocalHeroTracker::AreAllDead(player.AccountID)) return refuse(m_allCharactersDeadIcon);
    if (!hasHero) return refuse(m_currentCharacterDeadIcon);
    SetActiveStatusIcon(nullptr);
    SetSpectatingAbility(true);
}

void SpectatorButton::SetSpectatingAbility(bool canSpectate) {
    m_canSpectate = canSpectate;
    SetGrey(GetObject(), !canSpectate);
    // Turning off the control keeps clicks away from a grey button, while m_canSpectate also stops
    // direct calls of Spectate.
    Control()->GetObject().SetActive(canSpectate);
}

void SpectatorButton::SetActiveStatusIcon(const engine::Handle<engine::SceneObject>& icon) {
    for (const auto& each :
         {m_disconnectedIcon, m_surrenderedIcon, m_currentCharacterDeadIcon, m_allCharactersDeadIcon})
        each->SetActive(each == icon);
}

void SpectatorButton::Spectate() {
    // A selected button ignores further clicks, so the camera target isn't created again and
    // EventClicked isn't repeated.
    if (!m_canSpectate || m_selectionDummy->IsActive() || !m_sessionInfoPlayer->CharacterExist()) return;
    const auto hero = Battle().CharacterManager->TryGetCharacterHuman(m_sessionInfoPlayer->CharacterUID());
    // The session says that the character exists, but the character manager doesn't find it. The
    // mismatch is logged, and the camera and the selection stay as they are.
    if (!hero) {
        GameProgram().SaveClientCrashLog("SpectatorButton.Spectate: " + GetSpectateLog());
        return RefreshSpectatingAvailability();
    }
    CameraManager::Instance()->SetTargetCharacter(base::Make<HumanCharacterCameraTarget>(*hero));
    EventClicked.SafeInvoke(*this);
}

std::string SpectatorButton::GetSpectateLog() const {
    const auto flag = [](bool value) { return value ? "True" : "False"; };
    std::string log = "SessionInfo: " + m_sessionInfoPlayer->ToString() +
                      " Everyone died: " + flag(LocalHeroTracker::AreAllDead(m_sessionInfoPlayer->AccountID));
    // Comes from the tracker, not from the character manager whose lookup has just failed, so the
    // log shows whether the two disagree.
    const auto hero = m_hero.Get();
    if (!hero) return log + " Player: None";
    return log + " Player: Registered: " + flag(hero->IsRegistered()) + " Alive: " + flag(!hero->Dead()) +
           " Valid: " + flag(hero->IsValid());
}

// ---- Team

void SpectatorControlsBehaviour::OnInit() {
    for (const auto& button : m_spectateButtons) {
        Panel()->AddBehaviour(*button);
        m_subscriptions.Add(button->EventClicked, [this](SpectatorButton& chosen) { Select(&chosen); });
        button->GetObject().SetActive(false);
    }
    // Players may be reported during this call, so it has to follow the loop, which would
    // otherwise hide buttons already in use.
    Session().StartCollectionSessionInfoPlayer(ViewMethod<&SpectatorControlsBehaviour::OnPlayerAdded>(this),
                                               ViewMethod<&SpectatorControlsBehaviour::OnPlayerRemoved>(this));
    ViewSubscriptions::Add(m_subscriptions, Session().EventSessionStateChanged,
                           Method<&SpectatorControlsBehaviour::OnSessionStateChanged>(this));
    m_hero.Start(
        [this](CharacterHuman&, ViewSubscriptions&) {
            // Without this, the button chosen earlier would still be selected when the controls
            // appear again, and Spectate would ignore a click on it.
            Select(nullptr);
            m_dummy->SetActive(false);
        },
        [this](CharacterHuman&) { m_dummy->SetActive(true); });
}

void SpectatorControlsBehaviour::OnDeInit() {
    m_hero.Stop();
    // Has to name the same two handlers that OnInit passed to StartCollectionSessionInfoPlayer.
    Session().StopCollectionSessionInfoPlayer(ViewMethod<&SpectatorControlsBehaviour::OnPlayerAdded>(this),
                                              ViewMethod<&SpectatorControlsBehaviour::OnPlayerRemoved>(this));
}

void SpectatorControlsBehaviour::OnPlayerAdded(SessionInfoPlayer& player) {
    if (player.AccountID == Session().AccountID() || !IsLocalTeam(player.TeamUID)) return;
    // Buttons are taken in the order of the list and aren't freed when a player leaves: after two
    // teammates, the third button is next. A teammate who finds none free isn't shown.
    const auto* const unusedButton = m_spectateButtons.Find([](const auto& button) { return !button->Player(); });
    if (!unusedButton) return;
    (*unusedButton)->SetPlayer(player);
    (*unusedButton)->GetObject().SetActive(true);
}

void SpectatorControlsBehaviour::OnSessionStateChanged(BattleSessionState state) {
    const bool isFight = state == BattleSessionState::Battle || state == BattleSessionState::BattleFinishing;
    // Covers changes of state that come without a hero event, such as a fight that starts before
    // the local player has a character.
    m_dummy->SetActive(isFight && !LocalPlayerInfo().CharacterValid());
}

void SpectatorControlsBehaviour::Select(const SpectatorButton* chosen) {
    // A null `chosen` equals no button and so clears the selection.
    for (const auto& button : m_spectateButtons) button->SetSelection(button.Get() == chosen);
}
