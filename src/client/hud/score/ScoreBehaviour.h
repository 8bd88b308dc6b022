#pragma once

#include "app/effects/GraphicEffect.h"
#include "client/battle/ViewRegistrySubscriber.h"
#include "client/hud/score/ControlPointsDisplay.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Animation.h"
#include "game/battle/session/ObjectManager.h"
#include "game/battle/signals/FireAlertController.h"
#include "ui/panels/Panel.h"

/// Shows how many torchbearers a team has, with an icon for each, and how close they are to ships.
class FireAlert {
public:
    uint8_t CurrentArrowsCount = 3, CurrentCharactersCount = 3; // the displayed numbers

    void Init();
    /// Shows an arrow for each zone that the torchbearers still have to cross.
    void SetArrowsAndCharactersCount(uint8_t zone, uint8_t characters);
    RECORD(FireAlert)

private:
    using Icons = BXList<engine::Handle<engine::Animation>>;
    bool IsValid(uint8_t zone, uint8_t characters) const;
    void Show(const Icons& icons, uint8_t& shownCount, int32_t count) const;

    Icons m_arrows, m_characters;
    std::string m_appearAnimation = "hud_fire_alert_appear", m_hideAnimation = "hud_fire_alert_hide";
};

/// The score of a battle, at the top of the screen: the valor of both teams, the number of their living heroes, the
/// ships that they have burned, warnings about torches, and which team has Thor's hammer. In arenas with control
/// points, the owners of these points are shown instead of ships and torches.
///
/// ScoreBehaviour.cpp implements valor and ships, and ScoreAlerts.cpp torches, the hammer and living heroes.
class ScoreBehaviour final : public UIBehaviourBase {
public:
    struct ThorHammer {
        bool Enabled = false;
        engine::Handle<engine::SceneObject> AllyDummy, EnemyDummy;
        GraphicEffect AllyEffect, EnemyEffect;
        RECORD(ThorHammer)
    };
    struct CharacterCounter {
        bool Enabled = false;
        engine::Handle<ZRText> AllyCountLabel, EnemyCountLabel;
        RECORD(CharacterCounter)
    };

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    int32_t AllyValor() const;
    int32_t EnemyValor() const;

    const engine::Handle<ZRText>& ValorAllyTeam() const noexcept { return m_valorAllyTeam; }
    const engine::Handle<ZRText>& BurnedAllyTeam() const noexcept { return m_burnedAllyTeam; }

    // When the player earns valor or burns a ship, an effect flies to one of these two objects. AddDelayMyScore or
    // AddDelayMyBurn is called when it arrives.

    const engine::Handle<engine::SceneObject>& TransformAllyPoints() const noexcept { return m_transformAllyPoints; }
    const engine::Handle<engine::SceneObject>& TransformAllyDrakars() const noexcept { return m_transformAllyDrakars; }
    /// Does nothing: the score counts up by itself.
    void AddDelayMyScore() {}
    /// Usually changes nothing, because OnDrakkarDestroyed has already updated the number of burned ships.
    void AddDelayMyBurn();

    GraphicEffect& DrakkarButtonHighlightEffect() noexcept { return m_drakkarButtonHighlightEffect; }
    /// Stops the reaction to the mouse pointer, for replays: there, the score isn't a button.
    void DisableTweeners();
    RECORD(ScoreBehaviour)

private:
    /// Counts up to the score of a team, point by point.
    struct Counter {
        int32_t ShownScore = 0;
        float UntilNextStep = 0; // seconds
        bool IsRunning = false;
    };
    void TickCounter(Counter& counter, int32_t score, ZRText& text) const;
    void StartCounter(Counter& counter, int32_t score) const;
    void ChooseSides();
    void UpdateTexts();
    void UpdateBurned(const engine::Handle<ZRText>& text, TeamType owners);

    void OnScoreChanged(int32_t accountId, int32_t score, ActionType type);
    void OnDrakkarDestroyed(int32_t accountId);
    void OnTeamWin();
    /// Called when the connection to the battle's host is lost, and by OnDeInit: nothing changes any more.
    void OnDisconnected();

    void OnFireAlert(TeamType team, uint8_t zone, uint8_t characters); // updates the icons
    void OnAlertZone(TeamType team, uint8_t zone, uint8_t characters); // updates the warning sound
    void StopSoundAlert();
    void TrackThorHammer();
    void SetHammerHolder(TeamType team, bool isHolder);
    void UpdateCharacterCounter();

    // Set by designers:
    SoundItem m_drakarScoreChangedSound;
    GraphicEffect m_enemy_burned, m_friendly_burned; // played when the team in the name has burned a ship
    engine::Handle<ZRText> m_valorAllyTeam, m_valorEnemyTeam, m_burnedAllyTeam, m_burnedEmemyTeam;
    float m_updateTimeOfCounter = 0.2f; // seconds
    FireAlert m_allyTeamFireAlert, m_ememyTeamFireAlert;
    BXList<SoundItem> m_soundsAlert; // by the zone that enemies have reached
    engine::Handle<engine::SceneObject> m_transformAllyPoints, m_transformAllyDrakars;
    BXList<engine::Handle<engine::SceneObject>> m_keyboardHelps;
    GraphicEffect m_drakkarButtonHighlightEffect;
    ThorHammer _thorHammer;
    CharacterCounter _characterCounter;
    ControlPointsDisplay _controlPoints;
    engine::Handle<UIBehaviourBase> _hoverBehaviour;

    TeamType m_friendlyTeam = TeamType::Neutral, m_enemyTeam = TeamType::Neutral;
    Counter m_allyTeamCounter, m_enemyTeamCounter;
    SoundItem* m_currentSoundAlert = nullptr;
    ViewSubscriptions m_alertSubscriptions; // until a team has won
    ViewRegistrySubscriber<CharacterHuman> m_characters;
};
