#include "client/hud/result/ResultContainer.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/result/StatisticsSubpanel.h"
#include "core/diagnostics/Guards.h"
#include "core/events/ViewSubscriptions.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/data/balance/BattleBalance.h"
#include "game/data/records/RewardContents.h"
#include "game/data/records/Rewards.h"
#include "ui/manager/UIManager.h"

using ZR_Client::Utils::StringUtils;
using ZR_Core::RateAccountType;
using ZR_Core::StatisticsActionType;

DESCRIBE(StatisticsResourceBehaviour, Base<UIBehaviourBase>, m_resourceText, m_inactiveIcon, m_activeIcon)
DESCRIBE(ResultContainer, Base<UIBehaviourBase>, m_playerAvatar, m_name, m_level, m_trophiesOnBattleStart,
         m_detailedStatisticsDummy, m_widthWithoutDetails, m_valor, m_gold, m_silver, m_gainedTrophies, m_metascore,
         m_materials, m_runes, m_kills, m_deaths, m_drakkarsBurned, m_unbrokenDrakkarIcon, m_burnedDrakkarIcon,
         m_disconnectedIcon, m_surrenderedIcon, m_deadIcon, m_localPlayerBackground, m_playerInfoButton,
         m_btnShowLikePanel, m_spriteButtonLike, m_ringIcon, m_playerTypeGroup, m_playerTypeBot,
         _premiumFontReplacementSettings)

// ---- A value with an icon

static void SetWidgetActive(const auto& widget, bool isActive) {
    if (widget) widget->GetObject().SetActive(isActive);
}

void StatisticsResourceBehaviour::SetActive(bool isActive) {
    SetWidgetActive(m_resourceText, isActive);
    SetWidgetActive(m_activeIcon, isActive);
    SetWidgetActive(m_inactiveIcon, !isActive);
}
void StatisticsResourceBehaviour::SetColors(engine::Color color) {
    SetResourceTextColor(color);
    SetActiveIconColor(color);
    SetInactiveIconColor(color);
}
void StatisticsResourceBehaviour::SetResourceTextColor(engine::Color color) { m_resourceText->SetStyleColor(color); }
void StatisticsResourceBehaviour::SetActiveIconColor(engine::Color color) {
    if (m_activeIcon) m_activeIcon->Color = color;
}
void StatisticsResourceBehaviour::SetInactiveIconColor(engine::Color color) {
    if (m_inactiveIcon) m_inactiveIcon->Color = color;
}

// ---- A player's row

namespace {

bool IsFinished() { return Session().SessionState() == BattleSessionState::BattleFinished; }
bool IsRated() { return Session().BattleMode() == BattleMode::Rating; }
bool HasDrakkars() {
    return HasAnyFlag(Session().BattleSettings().WinCondition, ZR_Core::WinCondition::AllDrakkarsDead);
}

}

void ResultContainer::OnInit() {
    m_width = GetObject().Get<engine::Rectangle>()->SizeDelta().X;
    m_subscriptions.Add(StatisticsSubpanel().EventDetailedStatisticsStatusChanged,
                        Method<&ResultContainer::ShowDetails>(this));
    m_subscriptions.Add(m_btnShowLikePanel->EventClick,
                        [this] { EventPlayerChangedForLike.SafeInvoke(*this, *m_player); });
    SubscribeToPanel();
}

void ResultContainer::OnDeInit() { Reset(); }

::StatisticsSubpanel& ResultContainer::StatisticsSubpanel() const {
    return *BX::Core::ObjectGuard::CastWithGuard<::StatisticsSubpanel>(Panel().Get());
}

/// Events of other players don't change this row.
void ResultContainer::OnAppearStart() {
    const auto showOn = [this](auto& event, auto accountOf, void (ResultContainer::*show)()) {
        ViewSubscriptions::Add(m_shownSubscriptions, event, [this, accountOf, show](auto&&... arguments) {
            if (m_player && accountOf(arguments...) == m_player->AccountID) (this->*show)();
        });
    };
    const auto accountOfScore = [](int32_t accountId, auto&&...) { return accountId; };
    const auto accountOfItem = [](const auto& item, auto&&...) { return item.AccountID; };
    const auto accountOfLoot = [](const auto& item, auto&&...) { return item.SessionInfoPlayer->AccountID; };
    ViewSubscriptions::Add(m_shownSubscriptions, Session().EventSessionStateChanged,
                           [this](BattleSessionState) { RefreshInfo(); });
    showOn(Battle().ScoreController->EventScoreChanged, accountOfScore, &ResultContainer::ShowAchievements);
    showOn(Battle().StatisticsController->EventStatisticsChanged, accountOfItem, &ResultContainer::ShowAchievements);
    LootController& loot = *Battle().LootController;
    showOn(loot.EventGoldCountChanged, accountOfLoot, &ResultContainer::ShowGold);
    showOn(loot.EventSilverCountChanged, accountOfLoot, &ResultContainer::ShowBattleSilver);
    showOn(loot.EventLootedMaterialsChanged, accountOfLoot, &ResultContainer::ShowLoot);
    showOn(loot.EventLootedRunesChanged, accountOfLoot, &ResultContainer::ShowLoot);
}

// ---- The player

void ResultContainer::Configure(SessionInfoPlayer& player) {
    Reset();
    m_player = base::Ref(&player);
    m_playerSubscriptions.Add(
        player.EventCurrentStateChanged,
        [this](SessionInfoPlayer&, SessionInfoPlayer::State state) { m_disconnectedIcon->SetActive(IsLeave(state)); });
    m_playerSubscriptions.Add(Session().SessionController->EventCharacterSurrenderChange,
                              [this](Team&, int32_t, bool) { ShowState(); });
    if (const auto ship = Battle().DrakarManager->GetCharacterDrakar(player.AccountID)) {
        m_playerSubscriptions.Add(ship->EventBreakLate, [this] { ShowState(); });
        m_playerSubscriptions.Add(ship->EventCharactersChanged, [this](Drakar&, DrakarCharacterState) { ShowState(); });
    }
    if (const auto ownShip = Battle().DrakarManager->GetCharacterDrakar(Session().AccountID()))
        m_playerSubscriptions.Add(ownShip->EventCharactersChanged,
                                  [this](Drakar&, DrakarCharacterState) { UpdateLikeButtons(); });
    RefreshInfo();
    UpdateLikeButtons();
}

void ResultContainer::Reset() {
    m_playerSubscriptions.Clear();
    m_player = nullptr;
}

bool ResultContainer::IsLocalPlayer() const {
    return m_player && !GameProgram().IsReplay() && m_player->AccountID == Session().AccountID();
}
Team& ResultContainer::OwnTeam() const { return Session().GetTeam(m_player->TeamUID); }
Team& ResultContainer::OtherTeam() const {
    return &OwnTeam() == Session().Team1.Get() ? *Session().Team2 : *Session().Team1;
}

// ---- Contents

void ResultContainer::RefreshInfo() {
    if (!m_player) return;
    ShowIdentity();
    ShowTrophies();
    ShowGold();
    ShowSilver();
    ShowLoot();
    ShowAchievements();
    ShowState();
}

void ResultContainer::ShowIdentity() {
    const auto& account = *Session().PlayersGameplayInfo[m_player->AccountID];
    m_playerAvatar->SetAvatar(account.Avatar.Type, account.Avatar.Url);
    m_level->SetText(base::ToText(account.AccountLevel));
    FontReplacementSettings::ShowPlayerName(*m_name, m_player->Name(), _premiumFontReplacementSettings,
                                            m_player->IsBattlePassPremium, IsLocalPlayer());
    m_localPlayerBackground->SetActive(IsLocalPlayer());

    const bool isBot = m_player->IsBotHACK(); // true if the account belongs to a bot
    m_playerTypeBot->SetActive(isBot && UIManager::IsValidLeagueToShowBotIcon());
    m_playerTypeGroup->SetActive(!isBot && account.BattleGroupID > 0);
    const std::string ring = isBot ? "" : AssetPathProvider::RingIcon(account.VIPRingType);
    m_ringIcon->GetObject().SetActive(!ring.empty());
    if (!ring.empty()) SetSprite(m_ringIcon, ring);
}

void ResultContainer::ShowTrophies() {
    const bool isNovice = ZR_Core::Managers::BalanceManager::Instance().IsPlayerNovice(
        Session().LocalPlayerGameplayInfo().PlayerTotalBattles);
    const auto& account = *Session().PlayersGameplayInfo[m_player->AccountID];
    m_trophiesOnBattleStart->SetText(Numbers::FormatGrouped(account.PlayerTrophies));
    const bool isKnown = account.PlayerTrophies != INT32_MIN; // hosts don't send the trophies of other players
    m_trophiesOnBattleStart->GetObject().SetActive(IsRated() && IsFinished() && isKnown);
    m_gainedTrophies->SetResourceText(
        StringUtils::ToSignedString(OwnTeam().Players[m_player->AccountID]->ReceivedTrophies));
    m_gainedTrophies->GetObject().SetActive(IsRated() && IsFinished() && !isNovice);
    if (m_metascore) m_metascore->GetObject().SetActive(false); // never shown, even if the template contains it
}

static int32_t FindCount(const BXDictionary<ResourceType, int32_t>& resources, ResourceType type) {
    const int32_t* count = resources.Find(type);
    return count ? *count : 0;
}

void ResultContainer::ShowGold() {
    m_gold->SetResourceText(Numbers::FormatGrouped(Battle().LootController->GetCountTotalGold(m_player->AccountID) +
                                                   FindCount(FakeResources, ResourceType::Premium)));
}

void ResultContainer::ShowBattleSilver() {
    m_silver->SetResourceText(Numbers::FormatGrouped(Battle().LootController->GetCountTotalSilver(m_player->AccountID) +
                                                     FindCount(FakeResources, ResourceType::Silver)));
}

/// At the end, the winners get a share of the silver that the losers have looted.
void ResultContainer::ShowSilver() {
    if (!IsFinished()) return ShowBattleSilver();
    const Team& team = OwnTeam();
    const int32_t accountId = m_player->AccountID;
    const LootController& loot = *Battle().LootController;
    const int32_t change =
        team.IsTeamWin ? team.GetWinSilverBonus(Battle(), accountId, loot.GetTotalLootedSilverByTeam(OtherTeam()))
                       : -team.GetLooseSilverPenalty(loot.GetCountTotalSilver(accountId));
    std::string key = team.IsTeamWin ? "lbl_looted_silver_with_bonus" : "lbl_looted_silver_with_penalty";
    if (m_player->TeamUID != LocalTeam()) key += "_red_team";
    m_silver->SetResourceText(StringExt::SetMessageArgs(StringExt::Translate(key),
                                                        team.Players[accountId]->SilverProfit +
                                                            FindCount(FakeResources, ResourceType::Silver),
                                                        StringUtils::ToSignedString(change)));
}

void ResultContainer::ShowLoot() {
    const LootController& loot = *Battle().LootController;
    m_materials->SetResourceText(base::ToText(loot.GetTotalCollectedMaterialsCount(m_player->AccountID)));
    m_runes->SetResourceText(base::ToText(loot.GetTotalCollectedRunesCount(m_player->AccountID)));
}

void ResultContainer::ShowAchievements() {
    const int32_t accountId = m_player->AccountID;
    const auto total = [accountId](StatisticsActionType type) {
        return Numbers::FormatGrouped(
            Battle().StatisticsController->GetTotalStatisticsForAllAccountCharacters(accountId, type));
    };
    m_valor->SetResourceText(Numbers::FormatGrouped(Battle().ScoreController->GetTotalScoreByAccount(accountId)));
    m_kills->SetResourceText(total(StatisticsActionType::TotalKills));
    m_deaths->SetResourceText(total(StatisticsActionType::TotalDeaths));
    m_drakkarsBurned->SetResourceText(total(StatisticsActionType::TotalDrakarsBurns));
    m_drakkarsBurned->GetObject().SetActive(HasDrakkars());
}

void ResultContainer::ShowState() {
    const int32_t accountId = m_player->AccountID;
    const bool isDead = LocalHeroTracker::AreAllDead(accountId);
    m_deadIcon->SetActive(isDead);
    m_surrenderedIcon->SetActive(!isDead && OwnTeam().Players[accountId]->IsSurrendered);
    m_disconnectedIcon->SetActive(!GameProgram().IsReplay() && IsLeave(m_player->CurrentState()));
    const bool isBurned = HasDrakkars() && Battle().IsPlayerDrakkarBurned(accountId);
    m_burnedDrakkarIcon->SetActive(isBurned);
    m_unbrokenDrakkarIcon->SetActive(HasDrakkars() && !isBurned);
}

void ResultContainer::ShowDetails(bool isShown) {
    m_detailedStatisticsDummy->SetActive(isShown);
    auto& row = *GetObject().Get<engine::Rectangle>();
    row.SetSizeDelta({isShown ? m_width : m_widthWithoutDetails, row.SizeDelta().Y});
    if (m_playerInfoButton) m_playerInfoButton->SetActive(isShown);
}

// ---- Ratings and rewards

/// Other players can be rated once the battle is over for the local one.
void ResultContainer::UpdateLikeButtons() {
    const bool isOver = IsFinished() || LocalHeroTracker::AreAllDead(Session().AccountID());
    m_btnShowLikePanel->GetObject().SetActive(GameProgram().CurrentGameState() == GameState::MPBattle && isOver &&
                                              m_player && !IsLocalPlayer());
    if (!m_player) return;
    const RateAccountType* rate = Session().LocalPlayerGameplayInfo().RateAllPlayers.Find(m_player->AccountID);
    ChangeSpriteInButtonShowLikePanel(StatisticsSubpanel().GetSpriteForRate(rate ? *rate : RateAccountType::Neutral));
}

void ResultContainer::ChangeSpriteInButtonShowLikePanel(base::Ref<engine::Sprite> sprite) {
    m_spriteButtonLike->Sprite = std::move(sprite);
}

void ResultContainer::AddFakeReward(const ZR_Core::RewardDesc& reward) {
    if (reward.Type() != RewardType::ChangeResourceCount) return;
    const auto& desc = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc&>(*reward.BalanceDesc);
    FakeResources.GetOrAdd(desc.ResourceType) += desc.ResourceCount;
    if (!m_player) return;
    switch (desc.ResourceType) {
    case ResourceType::Premium: return ShowGold();
    case ResourceType::Silver: return ShowSilver();
    default: BX::Core::Engine::Assert::Throw("Unknown ResourceType " + base::EnumText(desc.ResourceType), this);
    }
}
