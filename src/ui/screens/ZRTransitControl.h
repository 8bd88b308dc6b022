#pragma once

#include "ui/panels/UIBehaviour.h"
#include "ui/touch/Control.h"

enum class PanelContainerType : int32_t;
enum class PanelType : int32_t;

/// A change of a container's screen that designers assign to a click.
struct TransitMessage {
    INNER_ENUM(TransitType, int32_t, None = -1, ShowPanel, Back, BackToFirst, HidePanel)

    TransitType m_type = TransitType::None;
    PanelContainerType m_containerType{};
    PanelType m_nextPanel{}; ///< the screen to show

    /// Does nothing if the container doesn't exist.
    void SafeInvoke() const;
    RECORD(TransitMessage)
};

/// A control that opens another screen when it is clicked. Not used by any template yet.
class ZRTransitControl final : public BX::Core::Engine::UILegacy::Control {
public:
    TransitMessage& TransitClickMessage() noexcept { return m_transitClickMessage; }
    RECORD(ZRTransitControl)

protected:
    void SendMessageClick() override;

private:
    TransitMessage m_transitClickMessage;
};

/// Like ZRTransitControl, but for a button that already has a control.
class TransitOnClick final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(TransitOnClick)

private:
    TransitMessage m_transit;
};
