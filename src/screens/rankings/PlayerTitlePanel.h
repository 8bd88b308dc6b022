#pragma once

#include "engine/ui/Image.h"
#include "game/balance/BalanceRecords.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/players/VIPStatusIcon.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"

/// The icon of a title.
class TitleSign final : public engine::Component {
public:
    void Show(ZR_Core::VIPStatus status) { VIPStatusIcon::Show(m_icons, status); }
    RECORD(TitleSign)

private:
    BXList<VIPStatusIcon> m_icons;
};

/// A title in the list.
class PlayerTitleScrollItem final : public ZRScrollListItem {
public:
    ActionNative<PlayerTitleScrollItem&> EventTitleSelected;

    void OnInit() override;
    void SetTitle(const ZR_Core::BalanceRecord<ZR_Core::VIPStatusDesc>& title);
    const ZR_Core::BalanceRecord<ZR_Core::VIPStatusDesc>& Title() const noexcept { return m_title; }
    ZR_Core::VIPStatus Status() const { return m_title->VIPStatus; }
    /// If `isSelected`, raises EventTitleSelected, even if the title was already selected.
    void SetSelected(bool isSelected);
    void SetIsPlayerTitle(bool isPlayerTitle);
    RECORD(PlayerTitleScrollItem)

private:
    engine::Handle<engine::SceneObject> m_selection;
    engine::Handle<TitleSign> m_titleIcon;
    engine::Handle<ZRText> m_titleName, m_vipPoints;

    ZR_Core::BalanceRecord<ZR_Core::VIPStatusDesc> m_title;
};

/// The description of a title.
class PlayerTitleInfoScrollItem final : public ZRScrollListItem {
public:
    void SetInfo(ZR_Core::VIPStatus title);
    RECORD(PlayerTitleInfoScrollItem)

private:
    engine::Handle<ZRText> m_titleName, m_titleDescription;
    engine::Handle<engine::SceneObject> m_myTitleLabel;
    engine::Handle<TitleSign> m_titleIcon;
};

ENUM(PlayerTitleBonusType, int32_t, PremiumBonus = 1, BuildingUpdate, SmithyCraftTime, SmithyCraftMaterialsCount,
     GlyphCraftMultiplier, RethrowDices, InfiniteDailyTasksChanges)
std::string GetVIPBonusName(PlayerTitleBonusType type);
/// Includes the value if the bonus has one.
std::string GetVIPBonusDescription(PlayerTitleBonusType type, float value);

/// A bonus of a title.
class PlayerTitleBonusScrollItem final : public ZRScrollListItem {
public:
    void SetInfo(PlayerTitleBonusType type, float value);
    /// Shows the ring that comes with the title. The lowest title, Karl, has none.
    void SetInfo(ZR_Core::VIPStatus title);
    RECORD(PlayerTitleBonusScrollItem)

    struct BonusIcon {
        PlayerTitleBonusType m_type = PlayerTitleBonusType::PremiumBonus;
        engine::Handle<engine::SceneObject> m_image;
        RECORD(BonusIcon)
    };

private:
    void ShowIcon(std::optional<PlayerTitleBonusType> type);

    engine::Handle<ZRText> m_bonusName, m_bonusDescription, m_bonusValue;
    BXList<BonusIcon> m_bonusIcons;
    engine::Handle<engine::Image> m_image; // the picture of the ring
};

/// The player's title, and the list of all titles with their bonuses.
class PlayerTitlePanel final : public VillagePanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    // Called by the template's buttons.

    void OnFindMeButtonClick();
    void OnCloseClick();
    RECORD(PlayerTitlePanel)

private:
    void OnVIPPointsChanged(int32_t);
    void OnTitleSelected(PlayerTitleScrollItem& title);
    void UpdateCurrentTitle(); ///< shows the player's own title, unlike m_currentTitle
    void UpdateSelection();
    void FillScrollList();
    PlayerTitleScrollItem& GetItem(ZR_Core::VIPStatus status) const;
    // Scroll to the selected title. This hardly moves the list, because it has room for all titles.
    void FindCurrentLeague(); ///< counts from the end of the list
    void FindMe();            ///< counts from the start of the list
    void ScrollTitlesTo(int32_t index);

    engine::Handle<ZRScrollList> m_titlesScrollList, m_scrollList; // all titles, and the bonuses of the selected one
    base::Ref<engine::SceneObject> m_titlePrototype, _titleHeaderScoreItemPrototype, _titleBonusScoreItemPrototype;
    engine::Handle<TitleSign> m_titleIcon;
    engine::Handle<ZRText> m_titleName;
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBehaviour> m_progressBar;
    engine::Handle<ZRText> m_nextVipStatusTitle, m_nextVipStatusTitleHeader, m_vipPointsCount;
    engine::Handle<engine::SceneObject> m_playerTitleDescription; // explains how to get the next title
    bool m_needFindMe = false; // set by the template, so that the first selection calls FindMe

    BXList<engine::Handle<PlayerTitleScrollItem>> m_titles;
    engine::Handle<PlayerTitleScrollItem> m_currentTitle; // the selected title, if any
};
