#include "client/hud/header/BattleHeaderPanel.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/hud/header/UIBattleHeader.h"
#include "client/hud/joystick/JoystickPanel.h"
#include "client/hud/menu/BattleSubpanels.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/app/Application.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/Arenas.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

using ZR_Core::StatisticsActionType;

DESCRIBE(BattleHeaderPanel::ScoreBehaviourPreset, Mode, Template)
DESCRIBE(BattleHeaderPanel, Base<ZRPanel>, m_taskMessageBoard, m_HUDMessagesController, m_smileyBoard, m_emotesFromMenu,
         m_pingDummy, m_statsDummy, m_localPlayerKillsCount, m_localPlayerDeathCount, m_scoreHolder,
         _scoreBehavioursPresets, _speechIndicators, DebugSpeedEffectFly, OPERATION(OnShowStatisticsButtonClick),
         OPERATION(OnMapButtonClick), OPERATION(OnEscapeButtonClick))

namespace {
int32_t LocalAccount() { return Profile::Instance().AuthenticationSettings.PlayerID; }
}

void BattleHeaderPanel::OnInit() {
    BattleController& battle = *GameProgram().BattleController();
    m_characters.Start(
        *battle.CharacterManager,
        [this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
            SubscribeToCharacter(character, subscriptions);
        },
        [this](CharacterHuman& character) { OnCharacterDeregistered(character); });
    ViewSubscriptions::Add(m_subscriptions, battle.StatisticsController->EventStatisticsChanged,
                           Method<&BattleHeaderPanel::OnStatisticsChanged>(this));
    ViewSubscriptions::Add(m_subscriptions, GameProgram().Session()->EventSessionStateChanged,
                           Method<&BattleHeaderPanel::OnSessionStateChanged>(this));
    if (UIFrontend* frontend = Frontend())
        m_subscriptions.Add(frontend->EventPanelShown, Method<&BattleHeaderPanel::OnPanelShown>(this));
    UpdateStatistics();
    CreateScore();
    AssignSpeechIndicators();
    UIMessageBoard::Instance().Prepare(UIMessageBoardType::LeaveBattle);
}

void BattleHeaderPanel::OnDeInit() { m_characters.Stop(); }

// ---- The score

void BattleHeaderPanel::CreateScore() {
    engine::SceneObject& score =
        engine::Instantiate(*GetScoreBehavior(_scoreBehavioursPresets),
                            {.Parent = m_scoreHolder ? m_scoreHolder : engine::Handle(GetObject())});
    m_scoreBehaviour = score.Get<::ScoreBehaviour>();
    AddBehaviours(score);
    if (const auto control = m_scoreBehaviour->Control())
        m_subscriptions.Add(control->EventClick, Method<&BattleHeaderPanel::OnShowStatisticsButtonClick>(this));
}

base::Ref<engine::SceneObject> BattleHeaderPanel::GetScoreBehavior(const BXList<ScoreBehaviourPreset>& presets) {
    using Mode = enum ScoreBehaviourPreset::Mode;
    const ArenaType arena = GameProgram().Session()->ArenaType();
    const auto modeOf = [arena] {
        switch (arena) {
        case ArenaType::Lindisfarne:
        case ArenaType::Trollheim: return Mode::Drakkars;
        case ArenaType::Breendalen:
        case ArenaType::Ting: return Mode::ThorHammer;
        case ArenaType::Nemeton:
        case ArenaType::Paris:
        case ArenaType::TestingRoom: return Mode::ControlPoints;
        default: throw base::ArgumentOutOfRangeException("arenaType", base::EnumText(arena));
        }
    };
    const auto* preset =
        presets.Find([mode = modeOf()](const ScoreBehaviourPreset& each) { return each.Mode == mode; });
    if (!preset) throw base::Exception("The header has no score widget for " + base::EnumText(arena));
    return preset->Template;
}

// ---- The player's gains, which fly to the score

std::optional<IScoreOwner::Flight> BattleHeaderPanel::ValorFlight() const {
    if (!m_scoreBehaviour) return {};
    return FlightTo(m_scoreBehaviour->TransformAllyPoints(),
                    Method<&::ScoreBehaviour::AddDelayMyScore>(m_scoreBehaviour.Get()));
}
std::optional<IScoreOwner::Flight> BattleHeaderPanel::DrakkarFlight() const {
    if (!m_scoreBehaviour) return {};
    return FlightTo(m_scoreBehaviour->TransformAllyDrakars(),
                    Method<&::ScoreBehaviour::AddDelayMyBurn>(m_scoreBehaviour.Get()));
}
std::optional<IScoreOwner::Flight> BattleHeaderPanel::FlightTo(const engine::Handle<engine::SceneObject>& target,
                                                               Handler<> onArrival) const {
    if (!target || !target->IsActiveInHierarchy()) return {};
    return Flight{.Target = target->Position(), .Speed = DebugSpeedEffectFly, .OnArrival = std::move(onArrival)};
}

// ---- The player's statistics

void BattleHeaderPanel::SubscribeToCharacter(CharacterHuman& character, ViewSubscriptions& subscriptions) {
    subscriptions.Add(character.EventChangeSoul, [this](Character& body, bool) { RegisterLocalPlayer(body); });
    RegisterLocalPlayer(character);
}
void BattleHeaderPanel::RegisterLocalPlayer(Character& character) {
    if (character.IsLocalPlayer())
        OnStatisticsChanged(
            GameProgram().BattleController()->StatisticsController->GetItemByCharacterDBID(character.DBID));
}
void BattleHeaderPanel::OnCharacterDeregistered(CharacterHuman& character) {
    if (character.IsLocalPlayer() && LocalHeroTracker::AreAllDead(character.AccountID()) && m_taskMessageBoard)
        m_taskMessageBoard->HideTaskPanel();
}
void BattleHeaderPanel::OnStatisticsChanged(StatisticsItem& item) {
    if (item.AccountID == LocalAccount()) UpdateStatistics();
}
void BattleHeaderPanel::UpdateStatistics() {
    const auto total = [](StatisticsActionType type) {
        return base::ToText(
            GameProgram().BattleController()->StatisticsController->GetTotalStatisticsForAllAccountCharacters(
                LocalAccount(), type));
    };
    m_localPlayerKillsCount->SetText(total(StatisticsActionType::TotalKills));
    m_localPlayerDeathCount->SetText(total(StatisticsActionType::TotalDeaths));
}

// ---- Voice indicators

/// The local player comes last.
void BattleHeaderPanel::AssignSpeechIndicators() {
    SessionInfoPlayer& local = LocalPlayerInfo();
    BXList<base::Ptr<SessionInfoPlayer>> team;
    for (const auto& player : GameProgram().Session()->SessionInfoPlayers)
        if (player->TeamUID == local.TeamUID && player.Get() != &local) team.Add(player.Get());
    team.Add(&local);
    for (size_t i = 0; i < _speechIndicators.size(); i++)
        i < team.size() ? _speechIndicators[i]->SetParticipant(*team[i]) : _speechIndicators[i]->HideParticipant();
}

// ---- Opening and closing the menu

/// A menu that is still opening counts as shown, so that players who change their mind can close it immediately. The
/// exception is when all their heroes are dead, because they need the menu then.
bool BattleHeaderPanel::IsMenuShown() const {
    const auto* const menu = Frontend() ? dynamic_cast<BattleSubpanels*>(Frontend()->CurrentPanel().Get()) : nullptr;
    return menu &&
           (Frontend()->IsMenuShown() || (IsShowing(menu->State()) && !LocalHeroTracker::AreAllDead(LocalAccount())));
}

void BattleHeaderPanel::OnShowStatisticsButtonClick() {
    if (!IsBattle(GameProgram().CurrentGameState()) || UIMessageBoard::Instance().CurrentMessage()) return;
    if (GameProgram().Session()->SessionState() == BattleSessionState::BattleFinished) {
        if (auto* header = UIManager::UIBattleHeader.As<UIBattleHeader>())
            header->EventDrakkarButtonClicked.SafeInvoke(); // switches between the result and the statistics
    } else if (IsMenuShown()) {
        Frontend()->BackToFirstPanel();
    } else if (Frontend()) {
        Frontend()->ShowBattleMenu();
    }
}

/// Opens and closes the map. Gamepads have no button for the statistics, so these follow when the map closes.
void BattleHeaderPanel::OnMapButtonClick() {
    if (!IsBattle(GameProgram().CurrentGameState()) || IsAnyFinish(GameProgram().Session()->SessionState()) ||
        !Frontend() || UIMessageBoard::Instance().CurrentMessage())
        return;
    const auto* menu = IsMenuShown() ? dynamic_cast<BattleSubpanels*>(Frontend()->CurrentPanel().Get()) : nullptr;
    if (!menu)
        Frontend()->ShowMiniMap(MapActionType::None);
    else if (menu->IsMapShown() && CursorController::Instance().IsGamepadPresent())
        Frontend()->ShowStatistics(/*force*/ false);
    else
        Frontend()->BackToFirstPanel();
}

/// False for players who have already surrendered: they can only withdraw that, in the menu. Lessons can't be
/// surrendered.
static bool CanSurrender() {
    const BattleSessionBase& session = Session();
    return session.SessionState() == BattleSessionState::Battle && session.BattleMode() != BattleMode::Tutorial &&
           Battle().CanSurrender() && !Session().GetPlayerTeam().Players[session.AccountID()]->IsSurrendered;
}

static void Surrender() {
    UIMessageBoard::Instance().HidePanel(UIMessageBoardType::LeaveBattle);
    if (!IsBattle(GameProgram().CurrentGameState()) || !CanSurrender()) return; // it may be too late by now
    BattleClient().SetCharacterSurrender(LocalPlayerInfo(), true);
    if (Frontend()) Frontend()->ShowStatistics(/*force*/ false);
}

static void ConfirmLeaving() {
    const auto quit = [] { engine::Application::Quit(); };
    UIMessageBoard& boards = UIMessageBoard::Instance();
    if (CanSurrender())
        boards.ShowMessage(UIMessageBoardType::LeaveBattle,
                           {.FirstButtonCallback = quit, .ThirdButtonCallback = [] { Surrender(); }});
    else
        boards.ShowMessage(UIMessageBoardType::QuitGame, quit);
}

static bool CloseLineupList() {
    auto* const controls = JoystickPanel::Current();
    return controls && controls->CloseLineupList();
}

void BattleHeaderPanel::OnEscapeButtonClick() {
    UIMessageBoard& boards = UIMessageBoard::Instance();
    if (!IsBattle(GameProgram().CurrentGameState()) || boards.CurrentMessage()) return;
    if (GameProgram().Session()->SessionState() == BattleSessionState::BattleFinished)
        return OnShowStatisticsButtonClick();
    if (m_smileyBoard && m_smileyBoard->IsShown())
        m_smileyBoard->HideSmileyBoard();
    else if (IsMenuShown())
        Frontend()->BackToFirstPanel();
    else if (!CloseLineupList())
        ConfirmLeaving();
}

void BattleHeaderPanel::OnPanelShown(engine::Handle<Panel> panel) {
    const bool isMenu = dynamic_cast<BattleSubpanels*>(panel.Get());
    HighlightDrakkarButton(isMenu);
    m_emotesFromMenu->SetActive(isMenu);
    if (m_taskMessageBoard) m_taskMessageBoard->GetObject().SetActive(!isMenu); // the map would cover half of it
    // The valor counter and the speech indicators would cover the menu's first row.
    m_HUDMessagesController->ShowValorCounter(!isMenu);
    if (!_speechIndicators.empty()) _speechIndicators[0]->GetObject().Parent()->SetActive(!isMenu);
}

/// The Drakkar button is the score, which opens and closes the menu.
void BattleHeaderPanel::HighlightDrakkarButton(bool isOn) {
    if (!m_scoreBehaviour) return;
    GraphicEffect& effect = m_scoreBehaviour->DrakkarButtonHighlightEffect();
    if (!isOn)
        effect.StopEffects();
    else if (!effect.IsPlaying())
        effect.TryPlayEffect();
}

void BattleHeaderPanel::OnSessionStateChanged(BattleSessionState state) {
    if (state == BattleSessionState::BattleFinishing) {
        for (const auto question : {UIMessageBoardType::LeaveBattle, UIMessageBoardType::QuitGame})
            UIMessageBoard::Instance().HidePanel(question); // so that the player sees the end
        if (m_smileyBoard) m_smileyBoard->HideSmileyBoard();
        if (m_statsDummy) m_statsDummy->SetActive(false);
        return;
    }
    HighlightDrakkarButton(state == BattleSessionState::Battle && IsMenuShown());
    if (state != BattleSessionState::BattleFinished) return;
    if (m_taskMessageBoard) m_taskMessageBoard->HideTaskPanel();
    for (const auto& area : {m_pingDummy, m_statsDummy})
        if (area) area->SetActive(false);
}
