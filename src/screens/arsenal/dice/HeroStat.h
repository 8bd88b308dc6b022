#pragma once

#include "screens/arsenal/dice/Dice.h"
#include "screens/shared/items/HeroFigures.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/feedback/AnimatedParameterChangeBehaviour.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Village {

/// One of the four things that dice make better: its figures, its die, and what throws that again.
class HeroStat final : public UIBehaviourBase {
public:
    ActionNative<HeroStat&> EventThrow, EventShowLuck; ///< the player has pressed the button

    void OnInit() override;

    SlotStatsInfoType Slot() const noexcept { return m_slot; }
    UIDiceBehaviour& Die() const { return *m_dice; }

    /// The numbers count up to the figure, unless `isInstant`.
    void ShowFigure(const HeroFigures& figures, bool isInstant);
    /// The die of the hero, which rolls unless at once.
    void ShowDie(const HeroFigures& figures, const ZR_Core::CharacterDesc& hero, bool isInstant);

    // What the dice would bring. It stands there, and flies away when it is taken.
    void ShowGain(const HeroFigures& figures);
    void TakeGain();
    void HideGain();

    /// None: it can't be thrown now. 0: for nothing.
    void ShowThrow(std::optional<Cost> cost);
    /// Empty: there is nothing to tell.
    void ShowLuck(const std::string& luck);
    RECORD(HeroStat)

private:
    using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    using Gain = engine::Handle<Common::AnimatedParameterChangeBehaviour>;
    void OnDisabled() override;
    void OnRolled(bool isBetter);
    void Show(HeroFigures::Figure figure);
    engine::Routine<> Count();

    SlotStatsInfoType m_slot{};
    engine::Handle<engine::Image> m_icon;
    engine::Handle<ZRText> m_name, m_count, m_totalCount;
    Gain m_gain, m_totalGain; // either may be missing
    engine::Handle<UIDiceBehaviour> m_dice;
    engine::Handle<engine::Animation> m_resultAnim;
    std::string m_succesRollStateName = "dice_roll_success", m_failedRollStateName = "dice_roll_fail";
    Button m_throw, m_throwFree, m_luckInfo;
    engine::Handle<PriceBehaviour> m_rethrowCost;
    engine::Handle<ZRText> m_luck;
    float m_timeBeforeUpdateCounter = 1, m_timeToUpdateCounter = 2; // seconds

    std::function<std::string(float)> m_textOf;
    HeroFigures::Figure m_shown, m_target;
};

}
