#pragma once

#include "screens/arsenal/dice/Dice.h"
#include "screens/shared/items/HeroStats.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/feedback/AnimatedParameterChangeBehaviour.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Village {

/// One of a character's four stats that dice can improve: its values, its die and the button that throws the die again.
class HeroStat final : public UIBehaviourBase {
public:
    ActionNative<HeroStat&> EventThrow, EventShowLuck; ///< the player has pressed the button for this

    void OnInit() override;

    SlotStatsInfoType Slot() const noexcept { return m_slot; }
    UIDiceBehaviour& Die() const { return *m_dice; }

    /// Counts up to the new value, unless `isInstant`.
    void ShowValue(const HeroStats& stats, bool isInstant);
    /// Shows how the die rolls, or only its result if `isInstant`.
    void ShowDie(const HeroStats& stats, const ZR_Core::CharacterDesc& hero, bool isInstant);

    // Shows how much the dice would add. The text flies away when the player accepts the result.
    void ShowGain(const HeroStats& stats);
    void PlayGainApplied();
    void HideGain();

    /// Nullopt if the die can't be thrown now. A cost of 0 means that the throw is free.
    void ShowRethrowButton(std::optional<Cost> cost);
    /// Hidden if empty.
    void ShowLuck(const std::string& luck);
    RECORD(HeroStat)

private:
    using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    using Gain = engine::Handle<Common::AnimatedParameterChangeBehaviour>;
    void OnDisabled() override;
    void OnRolled(bool isBetter);
    void Show(HeroStats::StatValue value);
    engine::Routine<> Count();

    SlotStatsInfoType m_slot{};
    engine::Handle<engine::Image> m_icon;
    // The totals include the hero's equipment.
    engine::Handle<ZRText> m_name, m_count, m_totalCount;
    Gain m_gain, m_totalGain; // both are optional
    engine::Handle<UIDiceBehaviour> m_dice;
    engine::Handle<engine::Animation> m_resultAnim;
    std::string m_succesRollStateName = "dice_roll_success", m_failedRollStateName = "dice_roll_fail";
    Button m_throw, m_throwFree, m_luckInfo;
    engine::Handle<PriceBehaviour> m_rethrowCost;
    engine::Handle<ZRText> m_luck;
    float m_timeBeforeUpdateCounter = 1, m_timeToUpdateCounter = 2; // seconds: the delay, and the duration

    std::function<std::string(float)> m_formatValue;
    HeroStats::StatValue m_shownValue, m_target;
};

}
