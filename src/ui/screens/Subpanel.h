#pragma once

#include "ui/screens/ZRPanel.h"

/// A part of a screen that is a panel itself. A SubpanelContainer has several, and can show some of them side by side.
class Subpanel : public ZRPanel {
public:
    engine::Handle<ZRPanel> Parent; ///< the container; set between Init and DeInit

    /// The subpanel that was last shown next to this one.
    const engine::Handle<Subpanel>& OtherSubpanel() const noexcept { return m_otherSubpanel; }
    void OtherSubpanelShown(Subpanel& other) {
        m_otherSubpanel = other;
        OnOtherSubpanelShown(other);
    }
    /// Clears what the player has selected.
    virtual void ResetSelection() {}
    RECORD(Subpanel)

protected:
    /// Includes inactive widgets.
    void CollectAndAddBehaviours() override { AddBehaviours(GetObject()); }
    virtual void OnOtherSubpanelShown(Subpanel& other) {}

private:
    engine::Handle<Subpanel> m_otherSubpanel;
};
