#pragma once

#include "core/utils/Singleton.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::UILegacy {

class PanelGetter;

/// A container of panels, for code that tracks the panels of all containers: the tutorial, and messages that wait until
/// nothing is open.
class IPanelContainer : public IPanelDummy {
public:
    using OnPanel = Handler<IPanelContainer&, Panel&>;
    /// The getter has loaded the panel. It is null for containers that load panels without getters.
    using OnLoadedPanel = Handler<IPanelContainer&, PanelGetter*, Panel&>;

    ActionNative<> EventOnActivityChanged;
    /// True if a panel is visible or about to be shown.
    virtual bool IsActive() const = 0;

    /// Calls `show` for each panel that is already shown, and for each that is shown later. Calls `hide` whenever one
    /// is hidden.
    void StartShowedPanelCollection(const OnPanel& show, const OnPanel& hide);
    /// Calls `hide` for each panel that is still shown, and then removes both handlers.
    void StopShowedPanelCollection(const OnPanel& show, const OnPanel& hide);
    // For loaded panels:
    void StartLoadedPanelCollection(const OnLoadedPanel& load, const OnLoadedPanel& unload);
    void StopLoadedPanelCollection(const OnLoadedPanel& load, const OnLoadedPanel& unload);

protected:
    struct LoadedPanel {
        PanelGetter* Getter;
        engine::Handle<UILegacy::Panel> Panel;
    };
    virtual BXList<engine::Handle<Panel>> ShownPanels() const = 0;
    virtual BXList<LoadedPanel> LoadedPanels() const = 0;

    ActionNative<IPanelContainer&, Panel&> EventPanelShowInternal, EventPanelHideInternal;
    ActionNative<IPanelContainer&, PanelGetter*, Panel&> EventPanelLoadInternal, EventPanelUnloadInternal;
};

/// Tracks all containers of the client.
class PanelContainerRegistrator : public Singleton<PanelContainerRegistrator> {
public:
    using Container = engine::Handle<IPanelContainer>;

    ActionNative<Container> EventPanelContainerRegistered, EventPanelContainerDeregistered;

    void RegisterPanelContainer(Container container);
    void DeregisterPanelContainer(Container container);
    void StartContainersCollection(const Handler<Container>& add, const Handler<Container>& remove);
    void StopContainersCollection(const Handler<Container>& add, const Handler<Container>& remove);

private:
    BXList<Container> m_panelContainers;
};

}

using BX::Core::Engine::UILegacy::IPanelContainer;
using BX::Core::Engine::UILegacy::PanelContainerRegistrator;
