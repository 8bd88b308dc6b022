#include "client/hud/feed/HUDMessagesController.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/balance/BattleBalance.h"

using BX::Core::Engine::Assert;

DESCRIBE(HUDMessagesController::UniqueMessage, m_ignoredArenas, m_timeLeft, m_messageText)
DESCRIBE(HUDMessagesController::TimeLeftTimer, m_timeLeft, m_importantTimeLeft, m_lifeAfterTimerEnded)
DESCRIBE(HUDMessagesController, Base<UIBehaviourBase>, m_messageSettingsList, m_minKillStreakKills,
         m_minDeathStreakDeaths, m_reportsOfTheBattleEnded, m_timeLeftTimer, m_importantMessagesContainer,
         m_unimportantMessagesContainer, m_headerMessagesContainer, m_messageValorContainer, m_friendlyTeamColor,
         m_enemyTeamColor, m_npcColor)

void HUDMessagesController::OnInit() {
    PreloadResources();
    const auto& settings = *GameProgram().BattleSettings();
    m_endTime = settings.BattleTime + float(settings.TimeToStartBattle) / 1000;

    std::ranges::sort(m_reportsOfTheBattleEnded, std::greater(), &UniqueMessage::TimeLeft);
    while (!m_reportsOfTheBattleEnded.empty() && m_reportsOfTheBattleEnded[0].TimeLeft() >= TimeLeft())
        m_reportsOfTheBattleEnded.RemoveAt(0);
    for (const HUDMessageSettings& kind : m_messageSettingsList) m_messageSettings.Add(kind.Type(), &kind);

    BattleSessionBase& session = *GameProgram().Session();
    OnSessionStateChanged(session.SessionState());
    m_needShowTimeLeftTimerMessage = session.BattleMode() != BattleMode::Tutorial;
    ViewSubscriptions::Add(m_subscriptions, session.EventSessionStateChanged,
                           Method<&HUDMessagesController::OnSessionStateChanged>(this));
    ViewSubscriptions::Add(m_subscriptions, session.BattleController->ScoreController->EventScoringActionHappened,
                           [this](int32_t, int32_t score, Character& actor, const base::Ptr<Character>& target,
                                  ActionType type) { OnScoringActionHappened(score, actor, target, type); });
}

void HUDMessagesController::OnDeInit() {
    StopReceiveBattleEvents();
    m_messageSettings.Clear();
}

/// Preloads the images of messages, so that fights don't have to wait for them. Avatars aren't preloaded.
void HUDMessagesController::PreloadResources() const {
    const auto preload = [](const std::string& icon) {
        if (!icon.empty()) SpriteLoading::LoadSprite(icon);
    };
    for (const RobbedGoodType type : base::EnumValues<RobbedGoodType>())
        preload(AssetPathProvider::RobbedGoodIcon(type));
    for (const CharacterViewType type : base::EnumValues<CharacterViewType>())
        if (!IsDisabled(type)) preload(AssetPathProvider::BattleIcon(AssetPathProvider::CharacterLogIcon(type)));
    for (const HUDMessageSettings& settings : m_messageSettingsList)
        for (const std::string& icon : {settings.LeftSpriteName(), settings.RightSpriteName()})
            if (!icon.empty()) preload(AssetPathProvider::BattleIcon(icon));
}

float HUDMessagesController::TimeLeft() const { return m_endTime - GameProgram().BattleController()->CurrBattleTime(); }

/// After a pause, the state is Battle again, but the feed is already running.
void HUDMessagesController::OnSessionStateChanged(BattleSessionState state) {
    if (state == BattleSessionState::BattleFinishing) {
        RemoveMessage(HUDMessageType::BattleTimerLeftTimer);
        StopReceiveBattleEvents();
    } else if (state == BattleSessionState::BattleFinished) {
        for (const auto& container : Containers()) container->EndMessages(); // they would cover the result
    } else if (state == BattleSessionState::Battle && !m_isStartedReceiveBattlleEvents) {
        if (GameProgram().CurrentGameState() != GameState::TutorialBattle && GameProgram().Session()->HasJustBegun())
            ShowMessage(HUDMessageType::BattleStarted, base::Make<HUDMessageArgs>());
        StartReceiveBattleEvents();
    }
}

bool HUDMessagesController::ShowMessage(HUDMessageType type, base::Ref<HUDMessageArgs> args) {
    const auto* settings = m_messageSettings.Find(type);
    if (!settings) {
        Assert::Throw("Settings have not been found for HUD message of type = " + base::EnumText(type), this);
        return false;
    }
    m_messageValorContainer->HandleMessage(type, *args);
    ContainerOf(**settings).AddMessage(**settings, std::move(args));
    return true;
}

void HUDMessagesController::RemoveMessage(HUDMessageType type) {
    if (const auto* settings = m_messageSettings.Find(type)) ContainerOf(**settings).RemoveMessage(type);
}

std::array<engine::Handle<HUDMessageContainer>, 3> HUDMessagesController::Containers() const {
    return {m_importantMessagesContainer, m_unimportantMessagesContainer, m_headerMessagesContainer};
}

HUDMessageContainer& HUDMessagesController::ContainerOf(const HUDMessageSettings& settings) const {
    switch (settings.ContainerType()) {
    case HUDMessageContainerType::Header: return *m_headerMessagesContainer;
    case HUDMessageContainerType::Unimportant: return *m_unimportantMessagesContainer;
    case HUDMessageContainerType::Important: return *m_importantMessagesContainer;
    default: break;
    }
    throw base::Exception("Container for messages of importance = " + base::EnumText(settings.ContainerType()) +
                          " has not been implemented");
}

void HUDMessagesController::SetActiveMessages(bool isActive) {
    for (const auto& container : Containers()) container->IsShowMessages = isActive;
    m_messageValorContainer->IsShowMessages = isActive;
}

// ---- The end of the battle approaches

void HUDMessagesController::Tick() {
    if (!m_needShowTimeLeftTimerMessage || GameProgram().Session()->SessionState() != BattleSessionState::Battle)
        return;
    const float timeLeft = TimeLeft();
    ShowTimeReports(timeLeft);
    if (timeLeft <= 1 || timeLeft > m_timeLeftTimer.TimeLeft()) return;
    m_needShowTimeLeftTimerMessage = false;
    const auto args = base::Make<HUDMessageWithTimerExtendedArgs>();
    args->TimeLeftToEnd = timeLeft;
    args->CreationTime = GameProgram().BattleController()->CurrBattleTime();
    args->ImportantTime = m_timeLeftTimer.ImportantTimeLeft();
    args->LifeAfterTimerEnded = m_timeLeftTimer.LifeAfterTimerEnded();
    ShowMessage(HUDMessageType::BattleTimerLeftTimer, args);
}

void HUDMessagesController::ShowTimeReports(float timeLeft) {
    if (m_reportsOfTheBattleEnded.empty()) return;
    const UniqueMessage& next = m_reportsOfTheBattleEnded[0];
    const bool isIgnored = next.IsIgnoredForArenaType(GameProgram().Session()->ArenaType());
    if (!isIgnored && timeLeft > next.TimeLeft()) return;
    const UniqueMessage report = next;
    m_reportsOfTheBattleEnded.RemoveAt(0);
    if (isIgnored) return;
    const auto args = base::Make<HUDMessageArgs>();
    args->MessageArgs = {StringExt::Translate(report.MessageText())};
    ShowMessage(HUDMessageType::BattleTimeLeft, args);
}
