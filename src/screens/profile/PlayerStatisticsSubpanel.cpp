/*
 * Builds a list of statistic rows once and reuses them for each player shown. FillScrollList
 * creates the rows with the local player's values, and LoadPlayerStatistic replaces these with the
 * given player's. Each row remembers its kind and type, which decide where its value comes from
 * and how it is formatted. Events update the values only while the local player's own data is
 * shown. When the panel hides, it can arrange for the previous panel to open again after the
 * switch.
 */
#include "screens/profile/PlayerStatisticsSubpanel.h"

#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/FriendActions.h"
#include "core/utils/CallIfRegistered.h"
#include "game/data/kinds/ChatChannels.h"
#include "protocol/metagame/StatisticCommands.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/manager/UIServices.h"
#include "ui/screens/PanelType.h"

namespace ZR_Client::UI::Village {

using Utils::StringUtils;
using ZR_Core::StatisticGroup;
using ZR_Core::StatisticsActionType;
using ZR_Core::VillageStatisticsActionType;

DESCRIBE(VillageStatisticScrollItem, Base<ZRScrollListItem>, m_name, m_count)
DESCRIBE(PlayerStatisticsSubpanel, Base<PlayerPage>, m_scrollList, _trophiesCount, m_totalScoreItemPrototype,
         m_scoreItemPrototype, m_separatorItemPrototype)

// ---- Row

void VillageStatisticScrollItem::SetStatistic(VillageStatisticsActionType type) {
    // Kind and type have to be set before UpdateStatistic, which chooses the format by them.
    m_statisticType = StatisticType::Village;
    m_villageStatisticType = type;
    m_name->SetText(TextProvider::Get(type));
    UpdateStatistic(::Village().PlayerVillageStatisticDesc.GetStatisticsValue(type));
}
/// Returns 0 for the favourite ability if the player hasn't used any yet, because the record then contains a default
/// ability.
static int64_t ValueOf(const ZR_Core::PlayerStatisticDesc& battles, StatisticsActionType type) {
    const bool hasNoFavourite = type == StatisticsActionType::TotalLikeAbility &&
                                battles.GetStatisticValue(StatisticsActionType::TotalUsedAbilities) == 0;
    return hasNoFavourite ? 0 : battles.GetStatisticValue(type);
}

void VillageStatisticScrollItem::SetStatistic(StatisticsActionType type) {
    m_statisticType = StatisticType::Battle;
    m_battleStatisticType = type;
    m_name->SetText(TextProvider::Get(type));
    UpdateStatistic(ValueOf(::Village().PlayerStatisticDesc, type));
}
void VillageStatisticScrollItem::SetStatistic(const std::string& key) {
    m_statisticType = StatisticType::Other;
    m_name->SetText(StringExt::Translate(key));
    // A heading has no value, so its counter is hidden.
    m_count->GetObject().SetActive(false);
}

void VillageStatisticScrollItem::UpdateStatistic(int64_t value) {
    // For a heading neither condition holds, and the call changes nothing.
    if (m_statisticType == StatisticType::Village) m_count->SetText(StatisticValueDefaultFormat(value));
    if (m_statisticType == StatisticType::Battle)
        m_count->SetText(BattleStatisticValueFormat(m_battleStatisticType, value));
}
void VillageStatisticScrollItem::UpdateStatistic(const ShownStatistics& player) {
    UpdateStatistic(m_statisticType == StatisticType::Village
                        ? player.Village.GetStatisticsValue(m_villageStatisticType)
                        : ValueOf(player.Battles, m_battleStatisticType));
}

std::string VillageStatisticScrollItem::StatisticValueDefaultFormat(int64_t value) {
    // GetRank returns -1 for a missing rank, which is shown this way.
    if (value < 0) return "–"; // unknown
    struct Unit {
        int64_t From, Size;
        const char* Suffix;
    };
    // The units run from large to small, and the first one whose From is reached is used. From is
    // 100 times Size, so at least three digits remain, and the division drops the rest: 99999
    // stays in full, 1234567 becomes "1 234K" and 123456789 becomes "123M".
    static constexpr Unit Units[] = {
        {100'000'000'000, 1'000'000'000, "B"}, {100'000'000, 1'000'000, "M"}, {100'000, 1'000, "K"}};
    for (const Unit& unit : Units)
        if (value >= unit.From) return StringUtils::FormatNumberByDigitNumber(value / unit.Size, 3) + unit.Suffix;
    return StringUtils::FormatNumberByDigitNumber(value, 3);
}

std::string VillageStatisticScrollItem::BattleStatisticValueFormat(StatisticsActionType type, int64_t value) {
    switch (type) {
        using enum StatisticsActionType;
    case TotalPercentOfWins:
    case TotalPercentOfLosses: return base::ToText(value) + "%";
    case TotalTimeInGame: return StringUtils::Duration(std::chrono::seconds(value));
    // There is no favourite before the first battle.
    case TotalLikeAbility: return value == 0 ? "–" : TextProvider::Get(CharacterEffectType(value));
    case TotalLikeCharacter: return value == 0 ? "–" : TextProvider::GetCharacterName(CharacterViewType(value));
    // Shown in thousands, so 12500 becomes 12.5. Dividing as double before narrowing to float
    // keeps large totals exact for longer.
    case TotalMetersMoved: return StringUtils::FormatNumberByDigitNumber(float(double(value) / 1000), 3, 2);
    default: return StatisticValueDefaultFormat(value);
    }
}

// ---- List

void PlayerStatisticsSubpanel::OnInit() {
    PlayerPage::OnInit();
    // The rows must exist before anything loads a player, because LoadPlayerStatistic accesses
    // m_items[0] without checking for an empty list.
    FillScrollList();
    m_subscriptions.Add(PlayerLeague().EventTrophiesChanged,
                        Method<&PlayerStatisticsSubpanel::OnLocalTrophiesUpdated>(this));
    m_subscriptions.Add(ZR_MultiplayerCore::CmdVillageStatisticChanged::EventExecute,
                        Method<&PlayerStatisticsSubpanel::OnStatisticsChanged>(this));
}

void PlayerStatisticsSubpanel::AddRow(const base::Ref<engine::SceneObject>& source, auto statistic) {
    m_scrollList->AddItems<VillageStatisticScrollItem>(*source, 1, [&](VillageStatisticScrollItem& row) {
        row.SetStatistic(statistic);
        // A string makes a heading, while the two enumerations make rows with values. Headings
        // stay out of m_items, since an update for a player would look up a battle value for them
        // in vain.
        if constexpr (!std::same_as<decltype(statistic), std::string>) m_items.Add(row);
    });
}

static BXList<StatisticsActionType> GetOrderedStatistics(StatisticGroup group) {
    auto counters = ZR_Core::CountersOf(group);
    // The sort is stable, so counters with the same GroupOrder keep the order in which CountersOf
    // returns them.
    std::ranges::stable_sort(counters, {}, ZR_Core::GroupOrder);
    return counters;
}

void PlayerStatisticsSubpanel::FillScrollList() {
    const auto addVillage = [this](bool isMain) {
        for (const auto type : base::EnumValues<VillageStatisticsActionType>())
            if (IsMainGroup(type) == isMain && type != VillageStatisticsActionType::TotalFests) // always 0
                AddRow(m_scoreItemPrototype, type);
    };
    // The main village statistics come before all else, because LoadPlayerStatistic expects the
    // general rank in the first row.
    addVillage(true);
    for (const StatisticGroup group : base::EnumValues<StatisticGroup>()) {
        // Other has to be the last value of the enumeration: its group gets no separator, so a
        // group after it would follow without a gap.
        const bool isLast = group == StatisticGroup::Other;
        if (isLast) {
            // This group opens with a heading of its own, then takes the remaining village
            // statistics, and its battle counters come last.
            AddRow(m_totalScoreItemPrototype, std::string("lbl_statistic_Other"));
            addVillage(false);
        }
        for (const StatisticsActionType type : GetOrderedStatistics(group))
            AddRow(IsGroupHeader(type) ? m_totalScoreItemPrototype : m_scoreItemPrototype, type);
        if (!isLast) m_scrollList->AddItems<ZRScrollListItem>(*m_separatorItemPrototype, 1, nullptr);
    }
}

void PlayerStatisticsSubpanel::LoadPlayerStatistic(const ShownStatistics& statistics) {
    const ZR_Core::PlayerDesc& player = statistics.Player;
    m_isLocalPlayer = &player == &PlayerSession().PlayerDesc; // false for a copy from the host, even of this player
    ShowName(player.Name, statistics.IsBattlePassPremium);
    ShowFame(player.BattlePoints);
    ShowLikes(statistics.LikesCount);
    // Here the account ID decides and not the address, so the player's own ring is read from the
    // village even if the statistics are a copy from the host.
    ShowRing(player.AccountID == PlayerSession().PlayerDesc.AccountID ? GetOwnRing() : player.CurrentRingType);
    m_avatar->SetAvatar(player.Avatar, player.AvatarUrl);
    UpdateTrophies(player.LeagueDesc.Trophies);
    for (const auto& row : m_items) row->UpdateStatistic(statistics);
    // This has to follow the loop, which has just written the plain counter into the same row.
    m_items[0]->UpdateStatistic(GetRank(statistics)); // the first row is TotalBestGeneralRank
}

/// Returns the player's latest rank among all players. If the statistics lack it, returns the better one of the last
/// two ranks in the host's answer, or -1 if there is none.
int64_t PlayerStatisticsSubpanel::GetRank(const ShownStatistics& player) const {
    // For the player's own account the local counters are used, even if the host's copy was passed
    // in.
    const bool isOwnAccount = player.Player.AccountID == PlayerSession().PlayerDesc.AccountID;
    const auto& counters = isOwnAccount ? ::Village().PlayerVillageStatisticDesc : player.Village;
    if (counters.TotalBestGeneralRank >= 1) return counters.TotalBestGeneralRank; // the latest, despite its name
    const auto& answer = PlayerActions::LastPlayerStatisticAnswer();
    // The last answer may belong to a player viewed earlier, so it counts only if the ID matches.
    if (!answer || answer->GlobalPlayerLeaderboardPosition.ID != player.Player.AccountID) return -1;
    const auto& position = answer->GlobalPlayerLeaderboardPosition;
    const auto [best, worst] = std::minmax(position.CurPosition, position.LastPosition);
    // Ranks start at 1 and a lower one is better. Positions 7 and 9 give 7, 0 and 12 give 12, and
    // 0 and 0 give -1.
    return best >= 1 ? best : worst >= 1 ? worst : -1; // the player may be missing in the current or previous ranking
}

void PlayerStatisticsSubpanel::UpdateTrophies(int32_t count) {
    _trophiesCount->SetText(StringUtils::FormatNumberByDigitNumber(count, 3));
}

// Changes in the local player's village don't affect other players' statistics.
void PlayerStatisticsSubpanel::OnLocalTrophiesUpdated() {
    if (m_isLocalPlayer) UpdateTrophies(PlayerLeague().Trophies());
}
void PlayerStatisticsSubpanel::OnStatisticsChanged(VillageStatisticsActionType type, int64_t value) {
    if (!m_isLocalPlayer) return;
    for (const auto& row : m_items)
        if (row->IsStatistic(type)) row->UpdateStatistic(value);
}

// ---- Closing the statistics

namespace {

void ReOpenPreviousPanel(ClosedPanelType closed) {
    const auto showChat = [](std::optional<ChatChannelType> channel) {
        SubpanelsContainer::Open<ICommunicationsPanel>(PanelType::CommunicationsPanel,
                                                       [=](auto& chats) { chats.OpenChatSubpanel(channel); });
    };
    // The page is passed as a pointer to a member function, so the three challenge cases differ
    // only in this argument.
    const auto showChallenges = [](void (IChallengesPanel::*show)()) {
        SubpanelsContainer::Open<IChallengesPanel>(PanelType::ChallengesPanel,
                                                   [=](auto& challenges) { (challenges.*show)(); });
    };
    switch (closed) {
        using enum ClosedPanelType;
    case None: return;
    case Friend:
    case CommunicationFriend: return showChat(ChatChannelType::FriendList);
    case CommunicationChat: return showChat({});
    case LeaderBoard:
        return SubpanelsContainer::Open<ILeaderboardsPanel>(PanelType::LeaderboardsPanel,
                                                            [](auto&) {}); // the tab is remembered
    case ChallengeLeaderboards: return showChallenges(&IChallengesPanel::ShowLeaders);
    case ChallengeLastChampions: return showChallenges(&IChallengesPanel::ShowLastChampions);
    case ChallengeSeasons: return showChallenges(&IChallengesPanel::ShowSeasons);
    }
}

/// Called while the statistics close. Waits until they are hidden: EventPanelShown is invoked at the end of each
/// switch between panels.
void ReopenAfterHiding(ClosedPanelType closed) {
    auto* const screens = SubpanelsContainer::Current();
    if (!screens) return; // no panel to return to
    // The handler has to end its own subscription, so it shares ownership of it. This also keeps
    // the subscription alive after the function returns, until Clear breaks the cycle.
    const auto subscription = std::make_shared<Subscriptions>();
    subscription->Add(screens->EventPanelShown, [subscription, closed](const engine::Handle<Panel>&, bool) {
        // Clear can destroy the handler's captures, so a local copy holds the subscriptions while
        // Clear runs.
        const auto keepAlive = subscription;
        // This comes before reopening, which starts another switch between panels: its
        // EventPanelShown would otherwise open the panel again.
        keepAlive->Clear();
        ReOpenPreviousPanel(closed);
    });
}

}

void PlayerStatisticsSubpanel::Show() {
    PlayerPage::Show();
    // Hide turns the input on again, so the two calls have to stay paired.
    CallIfRegistered(&IVillageCamera::SetInputEnabled, false);
    // The rows are kept between showings, so the scroll position of the last one has to be reset.
    m_scrollList->SetValue(0);
}

void PlayerStatisticsSubpanel::Hide() {
    const auto* const header = HeaderPanel::Current();
    // Only the back button leads to the previous panel.
    if (header && (!header->IsBack || header->IsShortcutNow())) m_closedPanel = ClosedPanelType::None;
    // Subscribing before the base class hides the panel makes sure that the end of this switch
    // isn't missed. The value is reset as it is read, so each SetClosedPanel leads back at most
    // once.
    if (m_closedPanel != ClosedPanelType::None) ReopenAfterHiding(std::exchange(m_closedPanel, ClosedPanelType::None));
    CallIfRegistered(&IVillageCamera::SetInputEnabled, true);
    PlayerPage::Hide();
}

}
