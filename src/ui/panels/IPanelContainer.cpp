/*
 * Lets a collector follow shown panels, loaded panels or containers through a pair of handlers.
 * Starting a collection subscribes both handlers and then reports what already exists; stopping
 * reports what still exists as gone and then unsubscribes. The panel lists come from the concrete
 * container, which also raises the panel events, while the registrator keeps its own list and
 * raises its events itself.
 */
#include "ui/panels/IPanelContainer.h"

namespace BX::Core::Engine::UILegacy {

void IPanelContainer::StartShowedPanelCollection(const OnPanel& show, const OnPanel& hide) {
    EventPanelShowInternal += show;
    EventPanelHideInternal += hide;
    for (const auto& panel : ShownPanels()) show.SafeInvoke(*this, *panel);
}

void IPanelContainer::StopShowedPanelCollection(const OnPanel& show, const OnPanel& hide) {
    // The handler is called directly and not through the event, so other collectors don't hear of
    // a panel that is still shown.
    for (const auto& panel : ShownPanels()) hide.SafeInvoke(*this, *panel);
    EventPanelShowInternal -= show;
    EventPanelHideInternal -= hide;
}

void IPanelContainer::StartLoadedPanelCollection(const OnLoadedPanel& load, const OnLoadedPanel& unload) {
    EventPanelLoadInternal += load;
    EventPanelUnloadInternal += unload;
    for (const LoadedPanel& loaded : LoadedPanels()) load.SafeInvoke(*this, loaded.Getter, *loaded.Panel);
}

void IPanelContainer::StopLoadedPanelCollection(const OnLoadedPanel& load, const OnLoadedPanel& unload) {
    for (const LoadedPanel& loaded : LoadedPanels()) unload.SafeInvoke(*this, loaded.Getter, *loaded.Panel);
    EventPanelLoadInternal -= load;
    EventPanelUnloadInternal -= unload;
}

/// After a failure, a scene can be unloaded without its containers being deregistered.
static BXList<PanelContainerRegistrator::Container>
ExistingContainers(BXList<PanelContainerRegistrator::Container>& containers) {
    // The parameter refers to the registrator's own list, so empty handles are dropped there for
    // good. The caller gets a copy, which handlers can't disturb by registering or deregistering
    // containers.
    containers.RemoveAll([](const auto& container) { return !container; });
    return containers;
}

void PanelContainerRegistrator::RegisterPanelContainer(Container container) {
    m_panelContainers.Add(container);
    EventPanelContainerRegistered.SafeInvoke(container);
}

void PanelContainerRegistrator::DeregisterPanelContainer(Container container) {
    // A container that was never added, or was already removed, raises no event.
    if (!m_panelContainers.Contains(container)) return;
    EventPanelContainerDeregistered.SafeInvoke(container);
    m_panelContainers.Remove(container);
}

void PanelContainerRegistrator::StartContainersCollection(const Handler<Container>& add,
                                                          const Handler<Container>& remove) {
    EventPanelContainerRegistered += add;
    EventPanelContainerDeregistered += remove;
    for (const Container& container : ExistingContainers(m_panelContainers)) add.SafeInvoke(container);
}

void PanelContainerRegistrator::StopContainersCollection(const Handler<Container>& add,
                                                         const Handler<Container>& remove) {
    for (const Container& container : ExistingContainers(m_panelContainers)) remove.SafeInvoke(container);
    EventPanelContainerRegistered -= add;
    EventPanelContainerDeregistered -= remove;
}

}
