#include "base/Describe.h"
#include "client/hud/score/ScoreBehaviour.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"

DESCRIBE(FireAlert, CurrentArrowsCount, CurrentCharactersCount, m_arrows, m_characters, m_appearAnimation,
         m_hideAnimation)

// ---- Torches: an icon for each torchbearer of a team, and an arrow for each zone between them and the ships

void FireAlert::Init() {
    for (const auto* icons : {&m_arrows, &m_characters})
        for (const auto& icon : *icons) icon->SetOn(false);
}

void FireAlert::SetArrowsAndCharactersCount(uint8_t zone, uint8_t characters) {
    const BattleMode mode = GameProgram().Session()->BattleMode();
    if (mode == BattleMode::Tutorial || mode == BattleMode::Benchmark) return;
    if (!IsValid(zone, characters))
        return GameProgram().SaveClientCrashLog(base::Format(
            "ZR-12496: Invalid fire alert info! Zone: {0} Counter: {1} Max: {2} Characters: {3} Counter: {4} Max: {5}",
            int32_t(zone), int32_t(CurrentArrowsCount), m_arrows.Count(), int32_t(characters),
            int32_t(CurrentCharactersCount), m_characters.Count()));
    Show(m_arrows, CurrentArrowsCount, zone);
    Show(m_characters, CurrentCharactersCount, uint8_t(std::min<int32_t>(characters, m_characters.Count())));
}

/// False if Show would need an icon that doesn't exist.
bool FireAlert::IsValid(uint8_t zone, uint8_t characters) const {
    const size_t arrows = m_arrows.size();
    if (zone > CurrentArrowsCount && (CurrentArrowsCount >= arrows || zone > arrows)) return false;
    if (zone < CurrentArrowsCount && CurrentArrowsCount > arrows) return false;
    return characters >= CurrentCharactersCount || CurrentCharactersCount <= m_characters.size();
}

void FireAlert::Show(const Icons& icons, uint8_t& shownCount, int32_t count) const {
    const auto play = [](engine::Animation& icon, const std::string& clip) {
        icon.SetOn(true);
        icon.Rewind();
        icon.Play(clip);
    };
    while (shownCount < count) play(*icons[shownCount++], m_appearAnimation);
    while (shownCount > count) play(*icons[--shownCount], m_hideAnimation);
}

void ScoreBehaviour::OnFireAlert(TeamType team, uint8_t zone, uint8_t characters) {
    if (team == m_friendlyTeam) m_allyTeamFireAlert.SetArrowsAndCharactersCount(zone, characters);
    if (team == m_enemyTeam) m_ememyTeamFireAlert.SetArrowsAndCharactersCount(zone, characters);
}

void ScoreBehaviour::OnAlertZone(TeamType team, uint8_t zone, uint8_t characters) {
    if (team != m_enemyTeam) return;
    StopSoundAlert();
    if ((zone == 0 && characters == 0) || zone >= m_soundsAlert.size()) return;
    m_currentSoundAlert = &m_soundsAlert[zone];
    m_currentSoundAlert->TryPlay(this);
}

void ScoreBehaviour::StopSoundAlert() {
    if (SoundItem* const playing = std::exchange(m_currentSoundAlert, nullptr)) playing->Stop();
}

// ---- Thor's hammer

void ScoreBehaviour::TrackThorHammer() {
    m_characters.Stop();
    for (const TeamType team : {m_friendlyTeam, m_enemyTeam}) SetHammerHolder(team, false);
    m_characters.Start(*GameProgram().BattleController()->CharacterManager, [this](CharacterHuman& character,
                                                                                   ViewSubscriptions& subscriptions) {
        if (character.HasEffect(CharacterEffectType::ThorHammerAura)) SetHammerHolder(character.TeamUID(), true);
        subscriptions.Add(character.EventCharacterEffectChanged,
                          [this](Punchable& owner, CharacterEffect& effect, bool isAdded) {
                              if (effect.CharacterEffectType() == CharacterEffectType::ThorHammerAura)
                                  SetHammerHolder(dynamic_cast<Character&>(owner).TeamUID(), isAdded);
                          });
    });
}

void ScoreBehaviour::SetHammerHolder(TeamType team, bool isHolder) {
    if (team == TeamType::Neutral) return;
    const bool isOwn = team == m_friendlyTeam;
    (isOwn ? _thorHammer.AllyDummy : _thorHammer.EnemyDummy)->SetActive(isHolder);
    GraphicEffect& effect = isOwn ? _thorHammer.AllyEffect : _thorHammer.EnemyEffect;
    if (isHolder == effect.IsPlaying()) return;
    if (isHolder)
        effect.TryPlayEffect();
    else
        effect.StopEffects();
}

// ---- Living heroes

void ScoreBehaviour::UpdateCharacterCounter() {
    int32_t allies = 0, enemies = 0;
    for (const auto& drakkar : GameProgram().BattleController()->DrakarManager->Objects)
        (drakkar->TeamType == m_friendlyTeam ? allies : enemies) += drakkar->AliveCharacterCount();
    _characterCounter.AllyCountLabel->SetText(base::ToText(allies));
    _characterCounter.EnemyCountLabel->SetText(base::ToText(enemies));
}
