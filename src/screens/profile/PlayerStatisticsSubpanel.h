#pragma once

#include "screens/profile/PlayerPage.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"

namespace ZR_Client::UI::Village {

/// A statistic of the village or of battles, or a heading.
class VillageStatisticScrollItem final : public ZRScrollListItem {
public:
    INNER_ENUM(StatisticType, int32_t, Village, Battle, Other)

    // Shows the local player's value.
    void SetStatistic(ZR_Core::VillageStatisticsActionType type);
    void SetStatistic(ZR_Core::StatisticsActionType type);
    /// Shows a heading with this text ID.
    void SetStatistic(const std::string& key);

    void UpdateStatistic(int64_t value);
    /// Shows the value of any player.
    void UpdateStatistic(const ShownStatistics& player);
    bool IsStatistic(ZR_Core::VillageStatisticsActionType type) const {
        return m_statisticType == StatisticType::Village && m_villageStatisticType == type;
    }

    /// "99 999", "100K", "5 000M"
    static std::string StatisticValueDefaultFormat(int64_t value);
    static std::string BattleStatisticValueFormat(ZR_Core::StatisticsActionType type, int64_t value);
    RECORD(VillageStatisticScrollItem)

private:
    StatisticType m_statisticType = StatisticType::Village;
    ZR_Core::VillageStatisticsActionType m_villageStatisticType{};
    ZR_Core::StatisticsActionType m_battleStatisticType{};
    engine::Handle<ZRText> m_name, m_count;
};

/// A player's statistics.
class PlayerStatisticsSubpanel final : public PlayerPage, public IPlayerStatisticsSubpanel {
public:
    void Show() override;
    void Hide() override;
    void SetClosedPanel(ClosedPanelType type) override { m_closedPanel = type; }
    void LoadPlayerStatistic(const ShownStatistics& statistics) override;
    bool IsLocalPlayer() const override { return m_isLocalPlayer; }
    RECORD(PlayerStatisticsSubpanel)

private:
    void OnInit() override;
    void FillScrollList();
    /// Adds a row, a copy of the template `source`, at the end of the list.
    void AddRow(const base::Ref<engine::SceneObject>& source, auto statistic);
    int64_t GetRank(const ShownStatistics& player) const;
    void UpdateTrophies(int32_t count);
    void OnLocalTrophiesUpdated();
    void OnStatisticsChanged(ZR_Core::VillageStatisticsActionType type, int64_t value);

    engine::Handle<ZRScrollList> m_scrollList;
    engine::Handle<ZRText> _trophiesCount;
    base::Ref<engine::SceneObject> m_totalScoreItemPrototype, m_scoreItemPrototype, m_separatorItemPrototype;

    BXList<engine::Handle<VillageStatisticScrollItem>> m_items; // without headings
    ClosedPanelType m_closedPanel{};                            // where closing the panel leads
    bool m_isLocalPlayer = false;
};

}
