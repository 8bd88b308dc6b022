/*
 * Keeps the display of one stat in step with its die. ShowValue sets a target and either jumps to
 * it or counts towards it in a routine, while ShowDie hands the throw to the die, which reports
 * back through OnRolled. The gain texts have their own cycle: ShowGain prepares them at their
 * first frame and PlayGainApplied sets them in motion. Button presses are only passed on as
 * events, so the owner decides what a throw or a request for luck does.
 */
#include "screens/arsenal/dice/HeroStat.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"

namespace ZR_Client::UI::Village {

DESCRIBE(HeroStat, Base<UIBehaviourBase>, m_slot, m_icon, m_name, m_count, m_totalCount, m_gain, m_totalGain, m_dice,
         m_resultAnim, m_succesRollStateName, m_failedRollStateName, m_throw, m_throwFree, m_luckInfo, m_rethrowCost,
         m_luck, m_timeBeforeUpdateCounter, m_timeToUpdateCounter)

void HeroStat::OnInit() {
    // Both buttons raise the same event, as ShowRethrowButton shows at most one of them and the
    // listener needn't know which.
    for (const auto& button : {m_throw, m_throwFree})
        m_subscriptions.Add(button->EventClick, [this] { EventThrow.SafeInvoke(*this); });
    m_subscriptions.Add(m_luckInfo->EventClick, [this] { EventShowLuck.SafeInvoke(*this); });
    m_subscriptions.Add(m_dice->OnDiceRollVisualizationComplete, Method<&HeroStat::OnRolled>(this));
}

// ---- Value

void HeroStat::ShowValue(const HeroStats& stats, bool isInstant) {
    SetSprite(m_icon, stats.GetIcon(m_slot));
    m_name->SetText(stats.GetName(m_slot));
    // The unit is translated once and kept in the formatter, so the count doesn't look it up in
    // each frame.
    m_formatValue = [unit = StringExt::Translate(stats.GetUnit(m_slot)), slot = m_slot](float value) {
        return HeroStats::FormatValue(slot, unit, value);
    };
    m_target = stats.GetValue(m_slot);
    // An unfinished count is stopped where it is. The new one starts from m_shownValue, so the
    // number doesn't jump when the target changes midway.
    StopAllRoutines();
    if (isInstant || !GetObject().IsActiveInHierarchy())
        Show(m_target);
    else
        StartRoutine(Count());
}

void HeroStat::Show(HeroStats::StatValue value) {
    m_shownValue = value;
    m_count->SetText(m_formatValue(value.Base));
    m_totalCount->SetText(m_formatValue(value.Total));
}

/// Counts up from the displayed value after the text with the gain has flown away.
engine::Routine<> HeroStat::Count() {
    // A copy is needed because Show overwrites m_shownValue in each frame, while the interpolation
    // must keep a fixed start.
    const HeroStats::StatValue start = m_shownValue;
    co_await engine::Seconds(m_timeBeforeUpdateCounter);
    // With a duration of 2 seconds, a count from 100 to 180 shows 120 after 0.5 seconds, at
    // fraction 0.25. A duration of 0 skips the loop and so never divides by zero.
    for (float elapsed = 0; elapsed < m_timeToUpdateCounter; elapsed += engine::Time::RealFrameTime()) {
        const float fraction = elapsed / m_timeToUpdateCounter;
        Show({std::lerp(start.Base, m_target.Base, fraction), std::lerp(start.Total, m_target.Total, fraction)});
        co_await engine::NextFrame();
    }
    // The loop ends before the fraction reaches 1, so the exact target is set here.
    Show(m_target);
}

/// Hiding the stat ends the count, so show the final value immediately.
void HeroStat::OnDisabled() {
    // The formatter is empty until the first ShowValue, and calling an empty std::function throws.
    if (m_formatValue) Show(m_target);
}

// ---- The die

void HeroStat::ShowDie(const HeroStats& stats, const ZR_Core::CharacterDesc& hero, bool isInstant) {
    const int32_t value = HeroStats::GetDie(hero, m_slot);
    m_dice->SetStatsValue(value, HeroStats::GetPreviousDie(hero, m_slot), stats.GetAveragePipValue(m_slot, value),
                          isInstant, stats.GetUnit(m_slot));
}

/// The first throw counts as neither better nor worse.
void HeroStat::OnRolled(bool isBetter) {
    if (m_dice->DicePrevValue() > 0) m_resultAnim->Play(isBetter ? m_succesRollStateName : m_failedRollStateName);
}

void HeroStat::ShowRethrowButton(std::optional<Cost> cost) {
    // Without a cost both buttons are hidden, a count of 0 shows the free one, and a count of 5
    // shows the other with its price.
    const bool isFree = cost && cost->Count == 0;
    m_throwFree->GetObject().SetActive(isFree);
    m_throw->GetObject().SetActive(cost && !isFree);
    if (cost && !isFree) m_rethrowCost->SetInfo(cost->Count, cost->Type, /*useEnoughResourceColor*/ true);
}

void HeroStat::ShowLuck(const std::string& luck) {
    m_luckInfo->GetObject().SetActive(!luck.empty());
    m_luck->SetText(luck);
}

// ---- Dice gain

void HeroStat::ShowGain(const HeroStats& stats) {
    const std::string format = StringExt::Translate("anim_" + stats.GetUnit(m_slot));
    const HeroStats::StatValue gain = stats.GetDiceGain(m_slot);
    // These two are shown without decimals. The cast cuts off the fraction, so a gain of 12.9
    // appears as 12.
    const bool isWholeNumber = m_slot == SlotStatsInfoType::Health || m_slot == SlotStatsInfoType::Damage;
    for (const auto& [widget, value] : {std::pair(m_gain, gain.Base), std::pair(m_totalGain, gain.Total)}) {
        if (!widget) continue;
        if (isWholeNumber)
            widget->SetValueInt(int32_t(value), format);
        else
            widget->SetValueFloat(value, format);
        // Puts the text into the first frame of its animation and holds it there until
        // PlayGainApplied. Sampling has to come before stopping, so that the rewound pose is
        // applied.
        widget->Animation()->Rewind();
        widget->Animation()->Sample();
        widget->Animation()->Stop();
    }
}

void HeroStat::PlayGainApplied() {
    for (const auto& widget : {m_gain, m_totalGain})
        if (widget) widget->Animation()->Play();
}

void HeroStat::HideGain() {
    for (const auto& widget : {m_gain, m_totalGain})
        if (widget) widget->TryDisable();
}

}
