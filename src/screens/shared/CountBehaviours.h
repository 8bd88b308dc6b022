#pragma once

#include "engine/animation/Curve.h"
#include "engine/ui/InputField.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// A number that counts up or down to its new value, in real time.
class IncrementalCounterBehaviour : public UIBehaviourBase {
public:
    using Number = double; // can represent all amounts of money exactly

    /// A running animation overwrites the value.
    void SetCounterInstant(Number value);
    void SetCounter(Number targetValue) { SetCounter(targetValue, m_currentValue); }
    void SetCounter(Number targetValue, Number startValue);
    void Tick() override;
    RECORD(IncrementalCounterBehaviour)

private:
    void Update();
    void WriteText();

    float m_updatePeriod = 1; // duration of the animation, in seconds; 0 disables it
    std::string m_formatString = "F0";
    std::string m_numberGroupSeparator = "\u00A0";
    engine::Handle<ZRText> m_counterLabel;

    Number m_startValue = 0, m_currentValue = 0, m_targetValue = 0;
    double m_startTime = 0;
    bool m_updating = false;
};

/// A number that the player sets with plus and minus buttons, which repeat while they are pressed, or by typing it.
class ChangeableCountBehaviour : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventOnCountChanged;

    void OnInit() override;
    void Tick() override;

    int32_t Count() const noexcept { return m_count; }
    int32_t MaxCount() const noexcept { return m_maxCount; }
    /// Invokes the event for a change only if `notify` is true.
    void SetCount(int32_t count, int32_t maxCount, bool notify);
    void UpdateCount(int64_t value, bool notify);
    RECORD(ChangeableCountBehaviour)

private:
    void OnInput(const std::string& text);
    void Press(int32_t direction);
    void Step(int64_t count) { UpdateCount(m_count + m_direction * count, /*notify*/ true); }

    engine::Handle<ZRText> _countLabel;
    engine::Handle<engine::InputField> _countInput; // optional; the label isn't used if this is set
    engine::Handle<BX::Core::Engine::UILegacy::Control> _incrementButton, _decrementButton;
    engine::Curve _automaticEnrollmentCurve; // steps per second, by how long the button has been pressed

    int32_t m_count = 0, m_maxCount = 0;
    int32_t m_direction = 0;  // 1 while plus is pressed, -1 for minus, otherwise 0
    float m_time = 0;         // how long the button has been pressed
    float m_stepFraction = 0; // the fraction of the next step
};

}

using ZR_Client::UI::Village::ChangeableCountBehaviour;
using ZR_Client::UI::Village::IncrementalCounterBehaviour;
