/*
 * Lists the VIP titles from the balance, shows the player's own title with the progress to the
 * next one, and fills a second list with the bonuses of the selected title. Selecting an item
 * raises its event, and OnTitleSelected then deselects the previous item, stores the new one in
 * m_currentTitle and refills the bonus list. Hide drops that selection and Show selects the
 * player's title again. A change of the VIP points refreshes the player's title, the bonuses and
 * the selection together.
 */
#include "screens/rankings/PlayerTitlePanel.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/SubpanelsContainer.h"

using ZR_Client::Utils::StringUtils;
using ZR_Core::BalanceRecord;
using ZR_Core::VIPStatus;
using ZR_Core::VIPStatusDesc;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(TitleSign, Base<engine::Component>, m_icons)
DESCRIBE(PlayerTitleScrollItem, Base<ZRScrollListItem>, m_selection, m_titleIcon, m_titleName, m_vipPoints)
DESCRIBE(PlayerTitleInfoScrollItem, Base<ZRScrollListItem>, m_titleName, m_titleDescription, m_myTitleLabel,
         m_titleIcon)
DESCRIBE(PlayerTitleBonusScrollItem::BonusIcon, m_type, m_image)
DESCRIBE(PlayerTitleBonusScrollItem, Base<ZRScrollListItem>, m_bonusName, m_bonusDescription, m_bonusValue,
         m_bonusIcons, m_image)
DESCRIBE(PlayerTitlePanel, Base<VillagePanel>, m_titlesScrollList, m_scrollList, m_titlePrototype,
         _titleHeaderScoreItemPrototype, _titleBonusScoreItemPrototype, m_titleIcon, m_titleName, m_progressBar,
         m_nextVipStatusTitle, m_nextVipStatusTitleHeader, m_vipPointsCount, m_playerTitleDescription, m_needFindMe,
         OPERATION(OnFindMeButtonClick), OPERATION(OnCloseClick))

static VIPStatus PlayerStatus() { return BalanceManager::Instance().GetVIPStatusByVIPPoints(Village().VIPPoints()); }
static std::string FormatPoints(int32_t number) { return StringUtils::FormatNumberByDigitNumber(number, 3); }

// ---- Title

void PlayerTitleScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    m_selection->SetActive(false);
    m_subscriptions.Add(Control()->EventClick, [this] { SetSelected(true); });
}

void PlayerTitleScrollItem::SetTitle(const BalanceRecord<VIPStatusDesc>& title) {
    // Status() reads m_title, so this must come before the icon and the name are set.
    m_title = title;
    m_titleIcon->Show(Status());
    m_vipPoints->SetText(FormatPoints(title->VIPPointsCount));
    SetIsPlayerTitle(false);
}

void PlayerTitleScrollItem::SetSelected(bool isSelected) {
    m_selection->SetActive(isSelected);
    // Deselecting raises no event, which lets OnTitleSelected deselect the previous item without
    // being called again.
    if (isSelected) EventTitleSelected.SafeInvoke(*this);
}

void PlayerTitleScrollItem::SetIsPlayerTitle(bool isPlayerTitle) {
    const std::string name = TextProvider::GetVIPStatusTitle(Status());
    m_titleName->SetText(isPlayerTitle ? name + " \n" + StringExt::Translate("lbl_is_my_title") : name);
}

// ---- Description

void PlayerTitleInfoScrollItem::SetInfo(VIPStatus title) {
    m_titleName->SetText(TextProvider::GetVIPStatusTitle(title));
    m_titleDescription->SetText(TextProvider::GetVIPStatusTitleDescription(title));
    m_myTitleLabel->SetActive(title == PlayerStatus());
    m_titleIcon->Show(title);
}

// ---- Bonuses

static bool HasValue(PlayerTitleBonusType type) { return type != PlayerTitleBonusType::InfiniteDailyTasksChanges; }

std::string GetVIPBonusName(PlayerTitleBonusType type) { return TextProvider::Named("vip_bonus_", type); }
std::string GetVIPBonusDescription(PlayerTitleBonusType type, float value) {
    const std::string description = TextProvider::Named("vip_bonus_", type, "_description");
    // `value` goes into the text as it is, so the caller passes it in its displayed form, such as
    // 7.5 for a share of 0.075.
    return HasValue(type) ? StringExt::SetMessageArgs(description, value) : description;
}

void PlayerTitleBonusScrollItem::SetInfo(PlayerTitleBonusType type, float value) {
    // Relies on the order of the enum: the types from 1 to 4 hold fractions, the later ones plain
    // numbers. A new type has to go on the matching side.
    const bool isPercentage = type <= PlayerTitleBonusType::SmithyCraftMaterialsCount;
    // Turns a fraction into a percentage with at most two decimals: 0.12344 becomes 1234.4, is
    // rounded to 1234 and shown as 12.34.
    const float displayedValue = isPercentage ? std::round(value * 10000) / 100 : value;
    m_bonusName->SetText(GetVIPBonusName(type));
    m_bonusDescription->SetText(GetVIPBonusDescription(type, displayedValue));
    m_bonusValue->GetObject().SetActive(HasValue(type));
    m_bonusValue->SetText(base::ToText(displayedValue) + (isPercentage ? "%" : ""));
    ShowIcon(type);
}

void PlayerTitleBonusScrollItem::SetInfo(VIPStatus title) {
    m_bonusName->SetText(StringExt::Translate("vip_bonus_ring"));
    m_bonusValue->GetObject().SetActive(false);
    ShowIcon({});
    // ShowIcon has just turned the ring's picture on, so it is hidden again here. Returning early
    // also skips the ring lookup and leaves the description unchanged.
    if (title == VIPStatus::Karl) return m_image->GetObject().SetActive(false);
    // A title with the value 3 gives the ring type 30, so the values of both enums must keep this
    // spacing.
    const auto ring = VIPRingType(int32_t(title) * 10); // the first of the rings for this title
    SetSprite(m_image, AssetPathProvider::RingIcon(ring));
    m_bonusDescription->SetText(TextProvider::GetVIPBonusRingDescription(ring));
}

/// Shows the ring if `type` is empty.
void PlayerTitleBonusScrollItem::ShowIcon(std::optional<PlayerTitleBonusType> type) {
    // An empty `type` equals no icon's type, so all bonus icons are hidden and only the ring's
    // picture stays.
    for (const BonusIcon& icon : m_bonusIcons) icon.m_image->SetActive(icon.m_type == type);
    m_image->GetObject().SetActive(!type);
}

// ---- Panel

void PlayerTitlePanel::OnInit() {
    VillagePanel::OnInit();
    const auto& titles = BalanceManager::Instance().VIPStatuses;
    auto next = titles.begin();
    // `next` is a local captured by reference and moves on by one entry per item, so the callback
    // must run before OnInit returns, once for each title.
    m_titlesScrollList->AddItems<PlayerTitleScrollItem>(
        *m_titlePrototype, titles.Count(), [&](PlayerTitleScrollItem& item) {
            item.SetTitle((next++)->Value);
            m_subscriptions.Add(item.EventTitleSelected, Method<&PlayerTitlePanel::OnTitleSelected>(this));
            // Keeps the order of the visible list, because scrolling works with indexes into
            // m_titles.
            m_titles.Add(item);
        });
    UpdateCurrentTitle();
    m_subscriptions.Add(Village().EventVIPPointsChanged, Method<&PlayerTitlePanel::OnVIPPointsChanged>(this));
}

void PlayerTitlePanel::OnDeInit() {
    m_titles.Clear();
    VillagePanel::OnDeInit();
}

void PlayerTitlePanel::Show() {
    VillagePanel::Show();
    UpdateSelection();
    HostLog::SendLogEventToHost("title_panel_opened");
}

void PlayerTitlePanel::Hide() {
    if (m_currentTitle) m_currentTitle->SetSelected(false);
    // Without this reset, selecting the same title at the next Show would count as a repeat, and
    // OnTitleSelected would return without refilling the list cleared below.
    m_currentTitle = nullptr;
    m_scrollList->Clear();
    VillagePanel::Hide();
}

void PlayerTitlePanel::OnVIPPointsChanged(int32_t) {
    // Refilled explicitly because UpdateSelection may select the title that is already current,
    // which doesn't refill the list, and the label for the player's own title could then be
    // outdated.
    FillScrollList();
    UpdateCurrentTitle();
    UpdateSelection();
}

void PlayerTitlePanel::OnCloseClick() { SubpanelsContainer::Close(); }

// ---- Player's title (m_currentTitle is the selected one)

void PlayerTitlePanel::UpdateCurrentTitle() {
    const int32_t points = Village().VIPPoints();
    const auto next = BalanceManager::Instance().TryGetNextVIPStatusDescByVIPPoints(points);
    m_titleIcon->Show(PlayerStatus());
    m_titleName->SetText(TextProvider::GetVIPStatusTitle(PlayerStatus()));
    // `next` is empty once no higher title is left. The header then says so, and the parts about
    // the next title are hidden.
    m_nextVipStatusTitleHeader->SetText(StringExt::Translate(next ? "lbl_next_title" : "lbl_max_available_title_desc"));
    for (const auto& part :
         {&m_nextVipStatusTitle->GetObject(), &m_progressBar->GetObject(), m_playerTitleDescription.Get()})
        part->SetActive(bool(next));
    m_vipPointsCount->SetText(FormatPoints(points) + (next ? " / " + FormatPoints(next->VIPPointsCount) : ""));
    if (!next) return;
    m_nextVipStatusTitle->SetText(TextProvider::GetVIPStatusTitle(next->VIPStatus));
    // The share counts from zero, not from the threshold of the current title: 150 points with the
    // next title at 200 give 0.75, even if the current title starts at 100.
    m_progressBar->SetValue(float(points) / float(next->VIPPointsCount));
}

void PlayerTitlePanel::UpdateSelection() {
    m_titlesScrollList->SetValue(0);
    m_titlesScrollList->UpdateItemsPositions();
    // Every item is set, not just the new one, so that the former title loses its mark.
    for (const auto& title : m_titles) title->SetIsPlayerTitle(title->Status() == PlayerStatus());
    OnFindMeButtonClick();
}

void PlayerTitlePanel::OnFindMeButtonClick() {
    // Selecting comes first, because its event sets m_currentTitle, which FindCurrentLeague reads.
    GetItem(PlayerStatus()).SetSelected(true);
    FindCurrentLeague();
}

PlayerTitleScrollItem& PlayerTitlePanel::GetItem(VIPStatus status) const {
    // Returns a reference and can't report a missing title, so the balance must contain each
    // status that is asked for.
    return **m_titles.Find([status](const auto& title) { return title->Status() == status; });
}

// ---- Selected title

void PlayerTitlePanel::OnTitleSelected(PlayerTitleScrollItem& title) {
    // SetSelected raises the event even for the selected title. The bonuses are already shown
    // then, so at most the pending scroll is done.
    if (m_currentTitle.Get() == &title) {
        if (m_needFindMe) FindMe();
        return;
    }
    // Must happen before m_currentTitle is replaced, or the old item would keep its selection
    // mark.
    if (m_currentTitle) m_currentTitle->SetSelected(false);
    m_currentTitle = title;
    FillScrollList();
}

// Gives each bonus as a number, where 0 means that the title lacks it and FillScrollList skips the
// line. A glyph multiplier of 1 changes nothing and so becomes 0, while 3 stays 3; the flag for
// daily tasks becomes 1 or 0.
static BXDictionary<PlayerTitleBonusType, float> GetBonuses(const VIPStatusDesc& title) {
    using enum PlayerTitleBonusType;
    return {{PremiumBonus, title.PremiumModifier},
            {BuildingUpdate, title.BuildingUpgradeModifier},
            {SmithyCraftTime, title.SmithyCraftTimeModifier},
            {SmithyCraftMaterialsCount, title.SmithyCraftMaterialsModifier},
            {GlyphCraftMultiplier, title.GlyphMultiplier == 1 ? 0.f : float(title.GlyphMultiplier)},
            {RethrowDices, float(title.RethrowDecesCount)},
            {InfiniteDailyTasksChanges, title.InfiniteDailyTasksChanges ? 1.f : 0.f}};
}

void PlayerTitlePanel::FillScrollList() {
    // Cleared before the check, so the list ends up empty when no title is selected.
    m_scrollList->Clear();
    if (!m_currentTitle) return;
    const BalanceRecord<VIPStatusDesc> title = m_currentTitle->Title();
    m_scrollList->AddItems<PlayerTitleInfoScrollItem>(*_titleHeaderScoreItemPrototype, 1,
                                                      [=](auto& header) { header.SetInfo(title->VIPStatus); });
    // The number of arguments picks the SetInfo overload: a type with its value makes a bonus
    // line, a status alone makes the ring's line.
    const auto addBonus = [this](auto... what) {
        m_scrollList->AddItems<PlayerTitleBonusScrollItem>(
            *_titleBonusScoreItemPrototype, 1, [=](PlayerTitleBonusScrollItem& line) { line.SetInfo(what...); });
    };
    for (const auto& [type, value] : GetBonuses(*title))
        if (value != 0) addBonus(type, value);
    if (title->VIPStatus != VIPStatus::Karl) addBonus(title->VIPStatus); // its ring
    if (m_needFindMe) FindMe();
}

// FindCurrentLeague and FindMe count from different ends of the list. This hardly matters: the list has room for all
// titles, so it barely scrolls.

void PlayerTitlePanel::FindCurrentLeague() { ScrollTitlesTo(m_titles.Count() - 1 - m_titles.IndexOf(m_currentTitle)); }

void PlayerTitlePanel::FindMe() {
    ScrollTitlesTo(m_titles.IndexOf(m_currentTitle));
    // Makes this a one-time scroll, so later selections leave the list where the player put it.
    m_needFindMe = false;
}

void PlayerTitlePanel::ScrollTitlesTo(int32_t index) {
    const int32_t count = m_titles.Count();
    // With five titles, index 1 gives 0.2 and index 3 gives 0.6. The last one would give only 0.8,
    // so it is set to 1 to reach the end.
    m_titlesScrollList->SetValue(index < count - 1 ? float(index) / float(count) : 1);
}
