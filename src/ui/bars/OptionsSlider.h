#pragma once

#include "ui/navigation/GamepadWidgets.h"
#include "ui/texts/ZRText.h"

/// A slider that shows its value as a number, and is grey while disabled.
class OptionsSlider final : public SliderAdapter {
public:
    void OnInit() override;
    bool IsEnabled() const noexcept { return m_isEnabled; }
    void SetIsEnabled(bool isEnabled);
    RECORD(OptionsSlider)

protected:
    void OnValueChanged(float value) override;
    bool IsCanMoveByGamepad() const override { return SliderAdapter::IsCanMoveByGamepad() && m_isEnabled; }

private:
    void ShowValue();

    bool m_percentageFormat = true;
    bool m_applyDesaturation = true; // false: doesn't turn grey while disabled
    engine::Handle<ZRText> m_valueText;
    bool m_isEnabled = true;
};
