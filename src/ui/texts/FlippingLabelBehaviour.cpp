/*
 * Keeps a list of raw values and an index into it, and writes the current value to the label,
 * translated if there is a key prefix.
 */
#include "ui/texts/FlippingLabelBehaviour.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "game/data/util/TypeNames.h"

namespace ZR_Client::UI {

DESCRIBE(FlippingLabelBehaviour, Base<UIBehaviourBase>, m_label, m_localization_id, OPERATION(OnNextButtonClick),
         OPERATION(OnPrevButtonClick))

void FlippingLabelBehaviour::SetValues(BXList<std::string> values) {
    m_values = std::move(values);
    m_index = 0;
    SetCurrentObject(m_values[0]);
}

void FlippingLabelBehaviour::SetCurrentObject(std::string value) {
    m_currentObject = std::move(value);
    // Only the label gets the translation; m_currentObject keeps the raw value for callers.
    m_label->SetText(m_localization_id.empty()
                         ? m_currentObject
                         : StringExt::Translate(m_localization_id +
                                                ZR_Core::Utils::ToLowerInvariantWithUnderscores(m_currentObject)));
}

void FlippingLabelBehaviour::Flip(int32_t step) {
    if (m_values.empty()) return;
    // Adding the count keeps the index from going negative: with 3 values, a step of -1 from 0
    // gives (0 - 1 + 3) % 3 = 2.
    m_index = (m_index + step + m_values.Count()) % m_values.Count();
    SetCurrentObject(m_values[m_index]);
}

}
