#pragma once

#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI {

/// Shows one of several values. Two buttons switch to the next and the previous one, and wrap around at the ends.
class FlippingLabelBehaviour : public UIBehaviourBase {
public:
    /// Takes the texts of the values, such as the names of an enum, and shows the first. Throws
    /// ArgumentOutOfRangeException for an empty list.
    void SetValues(BXList<std::string> values);
    const std::string& CurrentObject() const noexcept { return m_currentObject; }
    /// Shows another text. This doesn't change which values the buttons show next.
    void SetCurrentObject(std::string value);

    void OnNextButtonClick() { Flip(1); }
    void OnPrevButtonClick() { Flip(-1); }
    RECORD(FlippingLabelBehaviour)

protected:
    engine::Handle<ZRText> m_label;
    std::string m_localization_id; // the prefix of the localisation keys; if empty, the values aren't translated

private:
    void Flip(int32_t step);

    BXList<std::string> m_values;
    int32_t m_index = 0;
    std::string m_currentObject;
};

}
