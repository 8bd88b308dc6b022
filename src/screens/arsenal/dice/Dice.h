#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "engine/routine/Routine.h"
#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// A rolling die. Each face has its own clips, such as "dice_number6_random1", which call OnDiceStopped at the end.
class RollingDie : public UIBehaviourBase {
public:
    void OnInit() override { m_effectDice.TryInit(); }
    void OnDeInit() override { m_effectDice.TryDeInit(); }
    virtual void OnDiceStopped() {}
    RECORD(RollingDie)

protected:
    engine::Routine<> RollTo(int32_t face);
    engine::Routine<> PlayToEnd(std::string clip);
    /// Shows the face without rolling.
    void ShowFace(int32_t face);

    GraphicEffect m_effectDice; // played for a six

private:
    std::string ClipOf(int32_t face) const;

    void OnLate() override;

    engine::Handle<engine::Animation> m_anim;
    engine::Handle<engine::Image> m_picture;
    BXList<base::Ref<engine::Sprite>> m_faces;
    int32_t m_face = 1;  // shown after the remaining turns; also set by the clips
    int32_t m_turns = 0; // remaining turns; counted down by the clips
    std::string m_rotateAnimName;
    int32_t m_variantsCount = 2;     // clips for each face
    int32_t m_maxRotationsCount = 3; // before the result
};

/// A die of the current level. If a new throw isn't better, the die shows the previous result again.
class UIDiceBehaviour final : public RollingDie {
public:
    ActionNative<bool> OnDiceRollVisualizationComplete; ///< true if the result is better than before
    ActionNative<> EventStopped;                        ///< the die has stopped

    /// Zero hides the die. `step` is the value of each pip, and `unit` is the ID of the text for its unit, such as
    /// "unit_points". With `force`, shows the result without rolling.
    void SetStatsValue(int32_t value, int32_t prevValue, float step, bool force, const std::string& unit);
    void Clear() { SetStatsValue(0, 0, 0, /*force*/ true, ""); }
    int32_t DiceValue() const noexcept { return m_value; }
    int32_t DicePrevValue() const noexcept { return m_previousValue; }
    bool IsRolling() const noexcept { return m_isRolling; }
    void OnDiceStopped() override;
    RECORD(UIDiceBehaviour)

private:
    void OnDisabled() override { m_isRolling = false; } // hiding has ended the routine
    engine::Routine<> Roll();

    std::string m_failAnimName;
    engine::Handle<ZRText> m_counter;
    SoundItem m_soundDice, m_soundDiceFinish; // for the throw; for a six

    int32_t m_value = 0, m_previousValue = 0;
    bool m_isRolling = false;
};

/// A die of an earlier level, which a card can throw again.
class UIDiceHistoryBehaviour final : public RollingDie {
public:
    /// With `animated`, first rolls to `animatedValue`. Then shows `finalValue`, which is the previous result if the
    /// new throw wasn't better.
    void SetStatsValue(int32_t animatedValue, int32_t finalValue, bool successfulRoll, bool animated);
    void OnDiceStopped() override;
    RECORD(UIDiceHistoryBehaviour)

private:
    engine::Handle<engine::Animation> m_resultAnimation;
    std::string m_succesRollAnimName = "dice_roll_success", m_failedRollAnimName = "dice_roll_fail";

    int32_t m_rolledValue = 0, m_finalValue = 0;
    bool m_isBetter = false;
};

}
