/*
 * Turns a click into a change of a container's screen. Both click classes hold a TransitMessage,
 * which looks up its container at the time of the click and then calls the method for its type.
 */
#include "ui/screens/ZRTransitControl.h"

#include "base/Describe.h"
#include "core/diagnostics/Assert.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/ZRPanelContainer.h"

using BX::Core::Engine::UILegacy::Control;

DESCRIBE(TransitMessage, m_type, m_containerType, m_nextPanel)
DESCRIBE(ZRTransitControl, Base<Control>, m_transitClickMessage)
DESCRIBE(TransitOnClick, Base<UIBehaviourBase>, m_transit)

static engine::Handle<PanelContainer> FindContainer(PanelContainerType type) {
    switch (type) {
    case PanelContainerType::None: return nullptr;
    case PanelContainerType::UIFrontend: return UIManager::UIFrontend.Instance();
    case PanelContainerType::UIDebug: return UIManager::UIDebug.Instance();
    case PanelContainerType::UIBattleInScene: return UIManager::UIBattleInScene.Instance();
    case PanelContainerType::UIVillageFrontend: return UIManager::UIVillageFrontend.Instance();
    case PanelContainerType::SubpanelsContainer: return UIManager::SubpanelsContainer.Instance();
    case PanelContainerType::VillageOverlayUpperContainer: return UIManager::VillageOverlayUpperContainer.Instance();
    case PanelContainerType::UIBattleHeader: return UIManager::UIBattleHeader.Instance();
    }
    // Reached only by values without a case above, such as a number in a template that no longer
    // matches the enum.
    BX::Core::Assert::Throw("Unknown PanelContainerType " + base::EnumText(type));
    return nullptr;
}

void TransitMessage::SafeInvoke() const {
    // Checked before the lookup, so a message that was never set up ignores its container type.
    if (m_type == TransitType::None) return;
    const auto container = FindContainer(m_containerType);
    if (!container) return;
    switch (m_type) {
    case TransitType::ShowPanel:
        // Opening by type needs the IZRPanelContainer interface, which ZRPanelContainer
        // implements. The other transitions work with a plain PanelContainer.
        return engine::As<IZRPanelContainer>(container)->ShowPanel(m_nextPanel, /*callback*/ nullptr);
    case TransitType::Back: return container->Back();
    case TransitType::BackToFirst: return container->BackToFirstPanel();
    case TransitType::HidePanel: return container->HidePanel();
    default: BX::Core::Assert::Throw("Unknown transit type " + base::EnumText(m_type));
    }
}

void ZRTransitControl::SendMessageClick() {
    // The base class handles the click first, so the transition comes after its work.
    Control::SendMessageClick();
    m_transitClickMessage.SafeInvoke();
}

void TransitOnClick::OnInit() {
    // The widget must have a control, since it is used here without a check.
    m_subscriptions.Add(Control()->EventClick, [this] { m_transit.SafeInvoke(); });
}
