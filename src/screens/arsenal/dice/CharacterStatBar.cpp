/*
 * Fills the widget with sample content when it appears: both bars go to half, which agrees with
 * the counter text, since the current and maximum values are the constants 1 and 2.
 */
#include "screens/arsenal/dice/CharacterStatBar.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"

namespace ZR_Client::UI::Village {

DESCRIBE(CharacterStatBar, Base<UIBehaviourBase>, m_type, m_smoothBar, m_backBar, m_counter, m_name)
DESCRIBE(CharacterStatsTab, Base<UITabBehaviour>)

/// Shows an example, since no template uses this class yet.
void CharacterStatBar::OnAppearStart() {
    m_smoothBar->SetValue(0.5f);
    m_backBar->SetValue(0.5f);
    m_counter->SetText(
        base::Format("{0} / {1}", Numbers::FormatGrouped(GetCurrentValue()), Numbers::FormatGrouped(GetMaxValue())));
    m_name->SetText(StringExt::Translate("lbl_health"));
}

}
