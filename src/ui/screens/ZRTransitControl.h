#pragma once

#include "ui/panels/UIBehaviour.h"
#include "ui/touch/Control.h"

enum class PanelContainerType : int32_t;
enum class PanelType : int32_t;

/// What designers let a click do with the screens of a container.
struct TransitMessage {
    INNER_ENUM(TransitType, int32_t, None = -1, ShowPanel, Back, BackToFirst, HidePanel)

    TransitType m_type = TransitType::None;
    PanelContainerType m_containerType{};
    PanelType m_nextPanel{}; ///< to be shown

    /// Nothing while there is no such container.
    void SafeInvoke() const;
    RECORD(TransitMessage)
};

/// A control whose click leads to another screen. No template has one yet.
class ZRTransitControl final : public BX::Core::Engine::UILegacy::Control {
public:
    TransitMessage& TransitClickMessage() noexcept { return m_transitClickMessage; }
    RECORD(ZRTransitControl)

protected:
    void SendMessageClick() override;

private:
    TransitMessage m_transitClickMessage;
};

/// The same for a button that has a control already.
class TransitOnClick final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(TransitOnClick)

private:
    TransitMessage m_transit;
};
