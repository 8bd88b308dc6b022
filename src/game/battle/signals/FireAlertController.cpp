/*
 * Keeps a list of torchbearers per team and regularly turns it into an alert level. Character and
 * weapon events maintain the lists, and Tick takes the lowest zone among a team's torchbearers.
 * UpdateFireAlert then informs the listeners and stores the values that the getters return.
 */
#include "game/battle/signals/FireAlertController.h"

#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/SceneServices.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::Controllers {

constexpr float UpdatePeriod = 0.5f;

void FireAlertController::Init(BattleController& battleController) {
    // Makes the first Tick that gets past the replay and host check update at once.
    m_currentTime = 0;
    m_characters.Start(
        *battleController.CharacterManager,
        [this](CharacterHuman& character, Subscriptions& subscriptions) {
            // Without subscriptions, NPCs never enter the lists, so their torches raise no alert.
            if (character.IsNPC()) return;
            subscriptions.Add(character.EventAttachWeapon, [this](CharacterHuman& human, Weapon& weapon, bool) {
                if (weapon.IsTorch()) AddCharacter(human);
            });
            subscriptions.Add(character.EventBeforeDetachWeapon, [this](CharacterHuman& human, Weapon& weapon) {
                if (weapon.IsTorch()) RemoveCharacter(human);
            });
            // A torch that the character already holds was attached before the subscription above,
            // so its event can't be relied on.
            if (character.HasTorch()) AddCharacter(character);
        },
        [this](CharacterHuman& character) {
            // A character can disappear with the torch still in hand, without a detach event
            // having removed it from the list.
            if (!character.IsNPC() && character.HasTorch()) RemoveCharacter(character);
        });
}

void FireAlertController::DeInit() {
    m_characters.Stop();
    m_alerts = {};
}

void FireAlertController::AddCharacter(CharacterHuman& character) {
    Alert(character.TeamUID()).Characters.Add(&character);
}

void FireAlertController::RemoveCharacter(CharacterHuman& character) {
    Alert(character.TeamUID()).Characters.Remove(base::Ptr<CharacterHuman>(&character));
}

void FireAlertController::Tick() {
    // In an online battle, the host sends the values. Replays calculate them again.
    if (!GameProgram().IsReplay() && !GameProgram().IsLocalBattleLogic()) return;
    m_currentTime -= TimeManager::DeltaTime;
    if (m_currentTime > 0) return;
    for (const TeamType team : {TeamType::Team1, TeamType::Team2}) {
        const TeamFireAlert& alert = Alert(team);
        UpdateFireAlert(team, alert.FindZone(), static_cast<uint8_t>(alert.Characters.Count()));
    }
    // Adding the period instead of assigning it carries the overshoot over: an update that comes
    // 0.01 s late is followed by a wait of 0.49 s.
    m_currentTime += UpdatePeriod;
}

/// Returns 0 if a torchbearer is next to the enemy's ships, but also if there are no torchbearers.
uint8_t FireAlertController::TeamFireAlert::FindZone() const {
    int32_t zone = Characters.empty() ? 0 : MaxFireAlarmLevel;
    auto& zones = GameProgram().SceneController()->ScenarioManager()->Zones();
    for (const auto& character : Characters)
        zone = std::min(zone, zones.GetFireAlarmLevel(character->HostPosition(), character->TeamUID()));
    return static_cast<uint8_t>(zone);
}

void FireAlertController::UpdateFireAlert(TeamType teamType, uint8_t alertZone, uint8_t charactersCount) {
    EventChangeFireAlert.SafeInvoke(teamType, alertZone, charactersCount);
    TeamFireAlert& alert = Alert(teamType);
    // If the last torchbearer was next to the ships, the zone was 0 and remains 0. The zone alone
    // wouldn't show that the danger is over, so the count is compared too.
    const bool isLastGone = alertZone == 0 && charactersCount == 0 && alert.Count != 0;
    if (alertZone != alert.Zone || isLastGone) EventChangeAlertZone.SafeInvoke(teamType, alertZone, charactersCount);
    // Stored after the events, so a listener that calls GetZone or GetCharactersCount still gets
    // the previous values.
    alert.Zone = alertZone;
    alert.Count = charactersCount;
}

}
