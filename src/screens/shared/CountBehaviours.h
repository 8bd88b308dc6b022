#pragma once

#include "engine/animation/Curve.h"
#include "engine/ui/InputField.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// A number that runs to its new value, by real time.
class IncrementalCounterBehaviour : public UIBehaviourBase {
public:
    using Number = double; // holds every amount of money exactly

    /// A run that goes on writes over it.
    void SetCounterInstant(Number value);
    void SetCounter(Number targetValue) { SetCounter(targetValue, m_currentValue); }
    void SetCounter(Number targetValue, Number startValue);
    void Tick() override;
    RECORD(IncrementalCounterBehaviour)

private:
    void Update();
    void WriteText();

    float m_updatePeriod = 1; // seconds that it runs; 0: none
    std::string m_formatString = "F0";
    std::string m_numberGroupSeparator = "\u00A0";
    engine::Handle<ZRText> m_counterLabel;

    Number m_startValue = 0, m_currentValue = 0, m_targetValue = 0;
    double m_startTime = 0;
    bool m_updating = false;
};

/// A number that the player chooses: with a plus and a minus, which go on while he holds them, or by writing it.
class ChangeableCountBehaviour : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventOnCountChanged;

    void OnInit() override;
    void Tick() override;

    int32_t Count() const noexcept { return m_count; }
    int32_t MaxCount() const noexcept { return m_maxCount; }
    /// Tells of a change if `notify` is true.
    void SetCount(int32_t count, int32_t maxCount, bool notify);
    void UpdateCount(int64_t value, bool notify);
    RECORD(ChangeableCountBehaviour)

private:
    void OnInput(const std::string& text);
    void Press(int32_t direction);
    void Step(int64_t count) { UpdateCount(m_count + m_direction * count, true); }

    engine::Handle<ZRText> _countLabel;
    engine::Handle<engine::InputField> _countInput; // in its place
    engine::Handle<BX::Core::Engine::UILegacy::Control> _incrementButton, _decrementButton;
    engine::Curve _automaticEnrollmentCurve; // steps a second, by how long it is held

    int32_t m_count = 0, m_maxCount = 0;
    int32_t m_direction = 0; // of the button that is held
    float m_time = 0;        // for so long
    float m_due = 0;         // the part of the next step that has passed
};

}

using ZR_Client::UI::Village::ChangeableCountBehaviour;
using ZR_Client::UI::Village::IncrementalCounterBehaviour;
