/*
 * Moves the replay on to the next player in the session's list. Spectate makes that player's
 * account the watched one and then picks a view: the living hero, else the account's last known
 * place of death, else the spectator camera. Places of death are collected from the battle's
 * events from OnInit on, so earlier ones aren't known.
 */
#include "screens/replays/ReplayNextPlayerButton.h"

#include "base/Describe.h"
#include "client/battle/session/ReplayBattleSession.h"
#include "client/presentation/camera/CameraManager.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/characters/CharacterManager.h"
#include "ui/panels/Panel.h"

DESCRIBE(ReplayNextPlayerButton, Base<UIBehaviourBase>, m_playerAvatar, m_playerName, m_selectionDummy,
         OPERATION(OnClick))
DESCRIBE(ReplaySpectatorControlsBehaviour, Base<UIBehaviourBase>, _spectateButton)

void ReplaySpectatorControlsBehaviour::OnInit() { Panel()->AddBehaviour(*_spectateButton); }

void ReplayNextPlayerButton::OnInit() {
    SetSelection(false);
    Panel()->AddBehaviour(*m_playerAvatar);
    SetCurrentPlayerInfo();
    ViewSubscriptions::Add(m_subscriptions, Battle().CharacterManager->EventCharacterDead,
                           [this](Character& character, const PunchInfo&) { OnCharacterDead(character); });
}

void ReplayNextPlayerButton::SetCurrentPlayerInfo() {
    const SessionInfoPlayer& watched = Session().GetLocalPlayerSessionInfo();
    const auto& avatar = Session().PlayersGameplayInfo[watched.AccountID]->Avatar;
    m_playerAvatar->SetAvatar(avatar.Type, avatar.Url);
    m_playerName->SetText(watched.Name());
}

/// Uses HostPosition, because Position follows it with a delay.
void ReplayNextPlayerButton::OnCharacterDead(Character& character) {
    if (!character.IsPlayer()) return;
    const int32_t account = character.AccountID();
    // Recorded at the moment of death, because Spectate may need the place when the character can
    // no longer be found.
    m_deadCharacters.Set(account,
                         base::Make<PointCameraTarget>(character.HostPosition(), account, character.Rotation()));
}

/// Returns the next player. After the last one, or if the watched player isn't in the list, returns the first.
static const SessionInfoPlayer& NextPlayer() {
    const auto& players = Session().SessionInfoPlayers;
    const auto isWatched = [](const auto& player) { return player->AccountID == Session().AccountID(); };
    const auto watched = std::ranges::find_if(players, isWatched);
    // With players A, B and C, B is followed by C, and C by A, since one step further is the end.
    // A single player is followed by themselves. The list must not be empty, because its first
    // element is then read.
    const bool isLast = watched == players.end() || watched + 1 == players.end();
    return isLast ? *players[0] : **(watched + 1);
}

void ReplayNextPlayerButton::Spectate() {
    // Has to come before SetAccountID, because the search starts from the account that is still
    // being watched.
    const SessionInfoPlayer& next = NextPlayer();
    dynamic_cast<ReplayBattleSession&>(Session()).SetAccountID(next.AccountID);
    CameraManager& cameras = *CameraManager::Instance();
    const auto hero = Battle().CharacterManager->TryGetCharacterHuman(next.CharacterUID());
    // A hero that is found may already be dead. The camera then goes to the place of death
    // instead.
    if (hero && !hero->Dead())
        cameras.SetTargetCharacter(base::Make<HumanCharacterCameraTarget>(*hero));
    else if (const auto* placeOfDeath = m_deadCharacters.Find(next.AccountID))
        cameras.SetTargetCharacter(*placeOfDeath);
    else
        cameras.SetMainCamera(CameraManager::CameraType::Spectator);
    // Reads the watched player from the session, so it has to follow SetAccountID.
    SetCurrentPlayerInfo();
}
