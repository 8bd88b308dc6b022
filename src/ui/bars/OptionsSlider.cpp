/*
 * Keeps the number beside a slider up to date and switches the slider between usable and disabled.
 */
#include "ui/bars/OptionsSlider.h"

#include "base/Describe.h"
#include "ui/touch/Locks.h"

DESCRIBE(OptionsSlider, Base<SliderAdapter>, m_percentageFormat, m_applyDesaturation, m_valueText, m_isEnabled)

void OptionsSlider::OnInit() {
    SliderAdapter::OnInit();
    ShowValue();
}

void OptionsSlider::SetIsEnabled(bool isEnabled) {
    // Stores the new state and stops if it is the same as before.
    if (std::exchange(m_isEnabled, isEnabled) == isEnabled) return;
    Slider()->SetInteractable(isEnabled);
    if (m_applyDesaturation)
        SetLocked(Control()->GetObject(), GetObject(), !isEnabled);
    else
        SetTouchable(Control()->GetObject(), GetObject(), isEnabled);
}

void OptionsSlider::OnValueChanged(float value) {
    SliderAdapter::OnValueChanged(value);
    ShowValue();
}

void OptionsSlider::ShowValue() {
    // In the percentage format, 0.5 appears as 50; "N0" leaves out decimals.
    m_valueText->SetText(base::ToText(m_percentageFormat ? Value() * 100 : Value(), "N0"));
}
