#pragma once

#include "client/battle/ViewRegistrySubscriber.h"
#include "client/hud/emotes/BattleSmileyBoard.h"
#include "client/hud/feed/HUDMessagesController.h"
#include "client/hud/header/UITaskEdit.h"
#include "client/hud/header/VoiceChatIndicatorSlot.h"
#include "client/hud/score/ScoreBehaviour.h"
#include "game/battle/score/StatisticsController.h"
#include "ui/screens/ZRPanel.h"

/// The header of a battle's screens: the score, the feed, the current objective, the player's kills, deaths and gold,
/// and indicators for speaking team members. The score also opens the menu.
class BattleHeaderPanel final : public ZRPanel, public IScoreOwner {
public:
    /// Arenas have different scores.
    struct ScoreBehaviourPreset {
        INNER_ENUM(Mode, int32_t, Drakkars, ThorHammer, ControlPoints)
        Mode Mode{};
        base::Ref<engine::SceneObject> Template; // a template with a ScoreBehaviour
        RECORD(ScoreBehaviourPreset)
    };

    float DebugSpeedEffectFly = 10; // of gains that fly to the score, in units per second

    void OnInit() override;
    void OnDeInit() override;

    /// The template for the arena of this battle. Throws ArgumentOutOfRangeException for an unknown arena.
    static base::Ref<engine::SceneObject> GetScoreBehavior(const BXList<ScoreBehaviourPreset>& presets);

    const engine::Handle<UITaskEdit>& TaskMessageBoard() const noexcept { return m_taskMessageBoard; }
    const engine::Handle<::HUDMessagesController>& HUDMessagesController() const noexcept {
        return m_HUDMessagesController;
    }
    const engine::Handle<BattleSmileyBoard>& SmileyBoard() const noexcept { return m_smileyBoard; }
    const engine::Handle<::ScoreBehaviour>& ScoreBehaviour() const noexcept { return m_scoreBehaviour; }

    void OnShowStatisticsButtonClick();
    void OnMapButtonClick();
    void OnEscapeButtonClick();

    std::optional<Flight> ValorFlight() const override;
    std::optional<Flight> DrakkarFlight() const override;
    RECORD(BattleHeaderPanel)

private:
    void CreateScore();
    void AssignSpeechIndicators();
    std::optional<Flight> FlightTo(const engine::Handle<engine::SceneObject>& target, Handler<> onArrival) const;
    void SubscribeToCharacter(CharacterHuman& character, ViewSubscriptions& subscriptions);
    void OnCharacterDeregistered(CharacterHuman& character);
    /// Updates the statistics if the player controls the character.
    void RegisterLocalPlayer(Character& character);
    void OnStatisticsChanged(StatisticsItem& item);
    void UpdateStatistics();
    void OnSessionStateChanged(BattleSessionState state);
    void OnPanelShown(engine::Handle<Panel> panel);
    /// Lights up the score, which is also the button that opens and closes the menu.
    void HighlightDrakkarButton(bool isOn);
    bool IsMenuShown() const;

    engine::Handle<UITaskEdit> m_taskMessageBoard;
    engine::Handle<::HUDMessagesController> m_HUDMessagesController;
    engine::Handle<BattleSmileyBoard> m_smileyBoard;
    // Opens the emotes for players with a gamepad, which has no free button for them during a fight.
    engine::Handle<engine::SceneObject> m_emotesFromMenu;
    // A warning about a slow connection, and the player's kills, deaths and gold.
    engine::Handle<engine::SceneObject> m_pingDummy, m_statsDummy;
    engine::Handle<ZRText> m_localPlayerKillsCount, m_localPlayerDeathCount;
    engine::Handle<engine::SceneObject> m_scoreHolder; // the parent of the score; null: the panel
    BXList<ScoreBehaviourPreset> _scoreBehavioursPresets;
    BXList<engine::Handle<VoiceChatIndicatorSlot>> _speechIndicators;

    engine::Handle<::ScoreBehaviour> m_scoreBehaviour;
    ViewRegistrySubscriber<CharacterHuman> m_characters;
};
