/*
 * Shows the daily rewards as a scrolling list and marks the taken ones and the current day. OnInit
 * builds one item for each reward in the balance data, Show fills the items from the player's
 * progress, and ShowFinish scrolls to the current day. Items keep the order of the balance list,
 * so day N is at index N - 1 in both. After a claim, ProcessResourceAnimations sends money or
 * cards to the header.
 */
#include "screens/tasks/DailyRewardsBoard.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "screens/shared/HeaderPanel.h"
#include "ui/scrollviews/ScrollRectExtensions.h"
#include "village/heroes/Arsenal.h"

using ZR_Core::DailyRewardBalanceDesc;
using DailyRewardType = DailyRewardBalanceDesc::RewardType;

DESCRIBE(DailyRewardItem, Base<UIBehaviourBase>, _rewardItem, _dayLabel, _defaultColor, _takenColor, _activeColor,
         _defaultBackground, _goldenBackground, _epicBackground, _takenIcon, _activeEffect, _goldenEffect, _epicEffect,
         _rewardIcon, _activeDaySizeMultiplier, _characterMultiplier, _rewardName, _rewardNameOutline,
         _defaultRewardNameColor, _goldenRewardNameColor)
DESCRIBE(ZRDailyRewardsMessageBoard, Base<ZRMessageBoardPanel>, _dailyRewardItemPrototype, _scrollRect)

// ---- Day

void DailyRewardItem::OnInit() { m_defaultSize = GetObject().LocalScale(); }

// Must come before UpdateInfo and IconSize, which read the stored reward.
void DailyRewardItem::SetDesc(const DailyRewardBalanceDesc& reward) {
    m_reward = reward;
    _rewardItem->SetInfo(reward.Desc);
}

void DailyRewardItem::UpdateInfo(int32_t day, bool isTaken, bool isCurrent) {
    const bool isGolden = m_reward.Type == DailyRewardType::Golden, isEpic = m_reward.Type == DailyRewardType::Epic;
    // Set again on each update, because a character may have turned into money since SetDesc.
    _rewardItem->SetInfo(m_reward.Desc);
    _dayLabel->SetText(base::Format("{0} {1}", StringExt::Translate("Day"), day));
    // Being current takes precedence over being taken: once today's reward is claimed, its label
    // keeps the active colour and the taken icon appears as well.
    _dayLabel->SetStyleColor(isCurrent ? _activeColor : isTaken ? _takenColor : _defaultColor);
    auto style = _rewardName->Style();
    style.Color = isGolden ? _goldenRewardNameColor : _defaultRewardNameColor;
    // Set in both cases, so that an outline from an earlier update doesn't remain.
    style.Material = isGolden ? _rewardNameOutline : nullptr;
    _rewardName->SetStyle(style);
    _defaultBackground->SetActive(!isGolden && !isEpic);
    _goldenBackground->SetActive(isGolden);
    _epicBackground->SetActive(isEpic);
    _takenIcon->SetActive(isTaken);
    _goldenEffect->SetActive(isGolden);
    _epicEffect->SetActive(isEpic);
    _activeEffect->SetActive(isCurrent);
    // Scales from the stored default, not from the present scale. Otherwise a multiplier of 1.2
    // would grow to 1.44 when the board is shown a second time.
    GetObject().SetLocalScale(isCurrent ? m_defaultSize * _activeDaySizeMultiplier : m_defaultSize);
    const float size = IconSize();
    _rewardIcon->SetLocalScale({size, size, size});
}

/// The icons of characters are larger, unless the player gets money instead of the character.
float DailyRewardItem::IconSize() const {
    const auto* const hero = dynamic_cast<const ZR_Core::CharacterRewardDesc*>(m_reward.Desc.BalanceDesc.Get());
    if (!hero) return 1;
    const Arsenal& arsenal = Village().Arsenal();
    // Size 1 needs both conditions: the reward allows money instead, and the arsenal would replace
    // this character. If either is false, the character's multiplier applies.
    return hero->UseResourceEquivalent && arsenal.IsReplacedByMoney(hero->CharacterType) ? 1 : _characterMultiplier;
}

// ---- Board

static const BXList<DailyRewardBalanceDesc>& Rewards() {
    return ZR_Core::Managers::BalanceManager::Instance().DailyRewards->Rewards;
}
static const ZR_Core::DailyRewardsDesc& RewardProgress() { return PlayerSession().PlayerDesc.DailyRewardsDesc; }

void ZRDailyRewardsMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    // The list is emptied before its items are destroyed, so a repeated OnInit neither doubles the
    // days nor leaves handles to old items.
    for (const auto& item : std::exchange(m_dailyRewardItems, {})) {
        // The panel must let go of the behaviours before their object is destroyed.
        RemoveBehavioursImmediate(item->GetObject());
        engine::DestroyNow(item->GetObject());
    }
    for (const DailyRewardBalanceDesc& reward : Rewards()) {
        auto& item = engine::Instantiate(*_dailyRewardItemPrototype, {.Parent = _scrollRect->Content->GetObject()});
        item.SetDesc(reward);
        AddBehaviours(item.GetObject());
        m_dailyRewardItems.Add(item);
    }
}

void ZRDailyRewardsMessageBoard::Show() {
    ZRMessageBoardPanel::Show();
    // RewardsTaken is a count, so it covers all days up to that number. With 3 taken and 4 days
    // passed, days 1 to 3 are taken, day 4 is current and day 5 is neither.
    for (int32_t day = 1; day <= m_dailyRewardItems.Count(); ++day)
        m_dailyRewardItems[day - 1]->UpdateInfo(day, RewardProgress().RewardsTaken >= day,
                                                RewardProgress().DaysPassed == day);
}

void ZRDailyRewardsMessageBoard::ShowFinish() {
    ZRMessageBoardPanel::ShowFinish();
    // Progress can lie outside the list: with 30 items, 0 days scrolls to the first item and 40
    // days to the last.
    const auto& today = m_dailyRewardItems[std::clamp(RewardProgress().DaysPassed, 1, m_dailyRewardItems.Count()) - 1];
    ScrollRectExtensions::ScrollTo(*_scrollRect, *today->GetObject().Get<engine::Rectangle>(), /*axis*/ 0);
}

void ZRDailyRewardsMessageBoard::ProcessResourceAnimations() {
    HeaderPanel* const header = HeaderPanel::Current();
    if (!header) return;
    // The count must already include the reward just claimed: with 4 taken, it is the one at index
    // 3.
    const ZR_Core::RewardDesc& claimedReward = Rewards()[RewardProgress().RewardsTaken - 1].Desc;
    const auto* const money =
        dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(claimedReward.BalanceDesc.Get());
    // Other rewards have no animation towards the header.
    if (!money && claimedReward.Type() != RewardType::Cards) return;
    using enum ResourceAnimationType;
    // Without money, the check above leaves only cards.
    const auto kind = !money ? Cards : money->ResourceType == ResourceType::Premium ? Gold : Silver;
    BXDictionary<ResourceAnimationType, HeaderPanel::ObjectHandle> from;
    // The animation starts from the board's first button.
    from.Add(kind, Buttons()[0]->GetObject());
    header->PlayRewardAnimations(from);
}
