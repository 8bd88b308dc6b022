#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "engine/routine/Routine.h"
#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// A die that rolls. Each face has clips of its own, such as "dice_number6_random1", which end with OnDiceStopped.
class RollingDie : public UIBehaviourBase {
public:
    void OnInit() override { m_effectDice.TryInit(); }
    void OnDeInit() override { m_effectDice.TryDeInit(); }
    virtual void OnDiceStopped() {}
    RECORD(RollingDie)

protected:
    engine::Routine<> RollTo(int32_t face);
    engine::Routine<> PlayToEnd(std::string clip);
    /// Shows the face as if it had been rolled.
    void Lay(int32_t face);

    GraphicEffect m_effectDice; // for a six

private:
    std::string ClipOf(int32_t face) const;

    void OnLate() override;

    engine::Handle<engine::Animation> m_anim;
    engine::Handle<engine::Image> m_picture;
    BXList<base::Ref<engine::Sprite>> m_faces;
    int32_t m_face = 1;  // on which it will lie
    int32_t m_turns = 0; // from one face to another until then; clips count them down
    std::string m_rotateAnimName;
    int32_t m_variantsCount = 2;     // clips for each face
    int32_t m_maxRotationsCount = 3; // before it falls
};

/// One of those that a level lets the player throw. Where a new throw is no better, it shows the old one again.
class UIDiceBehaviour final : public RollingDie {
public:
    ActionNative<bool> OnDiceRollVisualizationComplete; ///< whether it is better than before
    ActionNative<> EventStopped;                        ///< it lies there

    /// None for 0. `step` is what each pip adds, `unit` the text that formats it.
    void SetStatsValue(int32_t value, int32_t prevValue, float step, bool force, const std::string& unit);
    void Clear() { SetStatsValue(0, 0, 0, true, ""); }
    int32_t DiceValue() const noexcept { return m_value; }
    int32_t DicePrevValue() const noexcept { return m_previous; }
    bool IsRolling() const noexcept { return m_isRolling; }
    void OnDiceStopped() override;
    RECORD(UIDiceBehaviour)

private:
    void OnDisabled() override { m_isRolling = false; } // its routine has ended
    engine::Routine<> Roll();

    std::string m_failAnimName;
    engine::Handle<ZRText> m_counter;
    SoundItem m_soundDice, m_soundDiceFinish; // it is thrown; it shows a six

    int32_t m_value = 0, m_previous = 0;
    bool m_isRolling = false;
};

/// One of a level that the player has had, which a card can throw again.
class UIDiceHistoryBehaviour final : public RollingDie {
public:
    /// It rolls to the first and then shows the second, which counts.
    void SetStatsValue(int32_t animatedValue, int32_t finalValue, bool successfulRoll, bool animated);
    void OnDiceStopped() override;
    RECORD(UIDiceHistoryBehaviour)

private:
    engine::Handle<engine::Animation> m_resultAnimation;
    std::string m_succesRollAnimName = "dice_roll_success", m_failedRollAnimName = "dice_roll_fail";

    int32_t m_rolled = 0, m_final = 0;
    bool m_isBetter = false;
};

}
