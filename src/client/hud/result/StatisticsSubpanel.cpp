#include "client/hud/result/StatisticsSubpanel.h"

#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/hud/header/UIBattleHeader.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/balance/BattleBalance.h"
#include "logging/Debug.h"
#include "ui/manager/UIManager.h"

using ZR_Core::RateAccountType;

DESCRIBE(StatisticsSubpanel, Base<Subpanel>, m_animation, m_overlaySpriteVictory, m_overlaySpriteDefeat,
         m_resultScreenDummy, m_victoryRibbon, m_defeatRibbon, m_resultScreenHeader, m_battleEndReasonLabel,
         m_firstTeamContainer, m_secondTeamContainer, m_panelLike, m_likeSprite, m_dislikeSprite, m_neutralLike,
         m_trophiesChangedCount, m_noviceLeagueBehaviour, m_replayCloseControlDummy, m_ratedModeDummy,
         m_noviceLeagueModeDummy, m_shipsNote, OPERATION(OnOverlaySpriteClick),
         OPERATION(OnOverlaySpriteHideAnimationFinish), OPERATION(OnClosePanelColliderClick))

namespace {

bool IsOver() { return Session().SessionState() == BattleSessionState::BattleFinished; }

void EnableCamera(bool isEnabled) {
    if (BattleRenderer* battle = BattleRenderer::TryInstance()) battle->CameraManager().EnableInput(isEnabled);
}

}

void StatisticsSubpanel::OnInit() {
    SessionController& controller = *Session().SessionController;
    ViewSubscriptions::Add(m_subscriptions, controller.EventTeamWin,
                           [this](const base::Ptr<Team>&, BattleEndReason reason) { ShowEndReason(reason); });
    ShowEndReason(controller.EndReason);
    for (const auto& table : {m_firstTeamContainer, m_secondTeamContainer})
        m_subscriptions.Add(table->EventPlayerChangedForLike,
                            Method<&StatisticsSubpanel::OnShowPanelLikeByPlayer>(this));
    m_shipsNote->SetActive(HasAnyFlag(Session().BattleSettings().WinCondition, ZR_Core::WinCondition::AllDrakkarsDead));
    m_panelLike->Init();
    m_subscriptions.Add(m_panelLike->EventLikeClick, Method<&StatisticsSubpanel::OnLikeSelected>(this));
}

void StatisticsSubpanel::OnDeInit() {
    m_panelLike->DeInit();
    m_likeSprite = m_dislikeSprite = m_neutralLike = nullptr;
}

void StatisticsSubpanel::Show() {
    Subpanel::Show();
    EnableCamera(false);
    RefreshControlStates();
    if (!GameProgram().IsReplay()) {
        if (auto* header = UIManager::UIBattleHeader.As<UIBattleHeader>())
            m_shownSubscriptions.Add(header->EventDrakkarButtonClicked,
                                     Method<&StatisticsSubpanel::OnBattleHeaderButtonClicked>(this));
        if (Frontend()) Frontend()->BattleSubpanelsSubpanelShown = true;
    }
    ViewSubscriptions::Add(m_shownSubscriptions, Session().EventSessionStateChanged,
                           Method<&StatisticsSubpanel::OnSessionStateChanged>(this));
    m_panelLike->Hide();
}

void StatisticsSubpanel::Hide() {
    if (!GameProgram().IsReplay() && Frontend()) Frontend()->BattleSubpanelsSubpanelShown = false;
    Subpanel::Hide();
    EnableCamera(true);
    m_shownSubscriptions.Clear();
    m_panelLike->Hide();
}

// ---- The result

void StatisticsSubpanel::ShowEndReason(BattleEndReason reason) {
    const bool hasWon = Session().GetTeamByAccount(Session().AccountID()).IsTeamWin;
    m_battleEndReasonLabel->SetText(TextProvider::Get(reason, hasWon));
}

void StatisticsSubpanel::RefreshControlStates() {
    m_replayCloseControlDummy->SetActive(!IsOver() && GameProgram().IsReplay());
    m_resultScreenDummy->SetActive(IsOver());
    if (!IsOver()) return OnDetailedStatisticsChanged(true);
    SetDetailedStatistics(/*isDetailed*/ false, /*isAnimated*/ false, Session().GetPlayerTeam().IsTeamWin);
    ShowResult();
    m_animation->Play("result_screen_first_appear");
}

void StatisticsSubpanel::OnSessionStateChanged(BattleSessionState state) {
    if (state != BattleSessionState::BattleFinished) return;
    m_replayCloseControlDummy->SetActive(false);
    m_resultScreenDummy->SetActive(true);
    ShowResult();
    SetDetailedStatistics(/*isDetailed*/ false, /*isAnimated*/ true, Session().GetPlayerTeam().IsTeamWin);
}

void StatisticsSubpanel::ShowResult() {
    const bool hasWon = Session().GetPlayerTeam().IsTeamWin, isDraw = Session().IsDraw();
    m_resultScreenHeader->SetText(StringExt::Translate(isDraw ? "lbl_draw" : hasWon ? "lbl_victory" : "lbl_defeat"));
    m_victoryRibbon->SetActive(hasWon && !isDraw); // in a draw, both teams count as winners
    m_defeatRibbon->SetActive(!hasWon);
    const BattleRenderer* const battle = BattleRenderer::TryInstance();
    if (const auto arena = battle ? battle->BattleSettings() : nullptr) arena->StopEmbientSounds();
    SoundManager::Instance().PlayWinOrLoseTheme(hasWon);
}

void StatisticsSubpanel::SetDetailedStatistics(bool isDetailed, bool isAnimated, bool hasLocalPlayerWon) {
    if (m_animation->IsPlaying()) return;
    if (isDetailed) {
        if (isAnimated) m_animation->Play("result_screen_hide"); // ends with OnOverlaySpriteHideAnimationFinish
        return;
    }
    m_overlaySpriteVictory->SetActive(hasLocalPlayerWon);
    m_overlaySpriteDefeat->SetActive(!hasLocalPlayerWon);
    m_battleEndReasonLabel->GetObject().SetActive(true);
    ShowTrophies();
    ShowNoviceLeague();
    if (isAnimated) m_animation->Play("result_screen_appear");
    OnDetailedStatisticsChanged(false);
}

void StatisticsSubpanel::ShowTrophies() {
    const bool isShown = !GameProgram().IsReplay() && Session().BattleMode() == BattleMode::Rating;
    m_ratedModeDummy->SetActive(isShown);
    if (!isShown) return;
    const int32_t trophies = Session().GetPlayerTeam().Players[Session().AccountID()]->ReceivedTrophies;
    m_trophiesChangedCount->SetStyleColor(trophies < 0 ? engine::Color{1, 0, 0, 1} : engine::Color{0, 1, 0, 1});
    m_trophiesChangedCount->SetText(ZR_Client::Utils::StringUtils::ToSignedString(trophies));
}

void StatisticsSubpanel::ShowNoviceLeague() {
    const auto& league = ZR_Core::Managers::BalanceManager::Instance().LastNoviceLeague;
    const int64_t battles = Session().LocalPlayerGameplayInfo().PlayerTotalBattles;
    const bool isShown = !GameProgram().IsReplay() && Session().BattleMode() == BattleMode::RealtimeMultiplayer &&
                         league && battles < league->Value.MaxCount;
    m_noviceLeagueModeDummy->SetActive(isShown);
    const auto progress = engine::As<INoviceLeagueProgress>(m_noviceLeagueBehaviour);
    if (isShown && progress) progress->SetLeagueProgress(battles, league->Value.MaxCount);
}

void StatisticsSubpanel::OnOverlaySpriteHideAnimationFinish() {
    for (const auto& part : {m_overlaySpriteVictory, m_overlaySpriteDefeat, m_ratedModeDummy, m_noviceLeagueModeDummy})
        part->SetActive(false);
    m_battleEndReasonLabel->GetObject().SetActive(false);
    OnDetailedStatisticsChanged(true);
}

void StatisticsSubpanel::OnDetailedStatisticsChanged(bool isShown) {
    m_showDetailedStatistics = isShown;
    EventDetailedStatisticsStatusChanged.SafeInvoke(isShown);
}

// ---- Switching between the result and the tables, and leaving

void StatisticsSubpanel::OnBattleHeaderButtonClicked() {
    SetDetailedStatistics(!m_showDetailedStatistics, /*isAnimated*/ true, Session().GetPlayerTeam().IsTeamWin);
}

void StatisticsSubpanel::OnClosePanelColliderClick() {
    if (IsOver() && !m_showDetailedStatistics) return OnOverlaySpriteClick();
    if (IsAnyFinish(Session().SessionState())) return;
    const auto& frontend = GameProgram().IsReplay() ? UIManager::UIReplayFrontend : UIManager::UIFrontend;
    if (frontend) frontend.Instance()->Back();
}

// ---- Rating other players

void StatisticsSubpanel::OnShowPanelLikeByPlayer(ResultContainer& row, SessionInfoPlayer& player) {
    m_selectedResultContainer = row;
    if (player.AccountID != Session().AccountID()) m_panelLike->Show(player);
}

void StatisticsSubpanel::OnLikeSelected(base::Ptr<SessionInfoPlayer> player, RateAccountType rate) {
    ChangeRate(player, rate);
    m_selectedResultContainer->ChangeSpriteInButtonShowLikePanel(GetSpriteForRate(rate));
}

void StatisticsSubpanel::ChangeRate(base::Ptr<SessionInfoPlayer> player, RateAccountType rate) {
    if (!player) return Debug::LogWarning("Rate for null player");
    MainManager::Instance()->SessionClient()->SetAccountRateType(*player, rate);
}

BXList<ZR_Core::RateAccountDesc> StatisticsSubpanel::GetRateAccounts() const {
    const int32_t battleId = MainManager::Instance()->SessionClient()->BattleID();
    BXList<ZR_Core::RateAccountDesc> ratings;
    for (const auto& [accountId, type] : Session().LocalPlayerGameplayInfo().RateAllPlayers)
        ratings.Add({.BattleID = battleId, .ReceiverAccountID = accountId, .Type = type});
    return ratings;
}

base::Ref<engine::Sprite> StatisticsSubpanel::GetSpriteForRate(RateAccountType rateType) const {
    if (rateType == RateAccountType::Neutral) return m_neutralLike;
    if (rateType >= RateAccountType::LikeStrongPlayer && rateType <= RateAccountType::Like) return m_likeSprite;
    if (rateType >= RateAccountType::DislikeWeakBattle && rateType <= RateAccountType::DislikeWithoutExplanation)
        return m_dislikeSprite;
    throw base::ArgumentOutOfRangeException("rateType", base::EnumText(rateType));
}
