#pragma once

#include "ui/screens/ZRPanel.h"

/// A part of a screen that is itself one. A SubpanelContainer has several, and shows some of them side by side.
class Subpanel : public ZRPanel {
public:
    engine::Handle<ZRPanel> Parent; ///< the container, from Init to DeInit

    /// The half that was last shown beside it.
    const engine::Handle<Subpanel>& OtherSubpanel() const noexcept { return m_otherSubpanel; }
    void OtherSubpanelShown(Subpanel& other) {
        m_otherSubpanel = other;
        OnOtherSubpanelShown(other);
    }
    /// Nothing is chosen any more, for players with a gamepad.
    virtual void ResetSelection() {}
    RECORD(Subpanel)

protected:
    /// Widgets that are switched off belong to it, too.
    void CollectAndAddBehaviours() override { AddBehaviours(GetObject()); }
    virtual void OnOtherSubpanelShown(Subpanel& other) {}

private:
    engine::Handle<Subpanel> m_otherSubpanel;
};
