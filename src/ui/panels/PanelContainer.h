#pragma once

#include "core/utils/ITickable.h"
#include "ui/panels/IPanelContainer.h"

#include <deque>

namespace BX::Core::Engine::UILegacy {

/// How a container loads one of its panels, as configured by designers.
struct PanelLoadDesc {
    std::string m_panelPath = "templates/scripts/ui/"; ///< the path of the template, or of a child of the container
    bool m_isLoadAsync = false;
    bool m_isLoadOnStart = false;
    bool m_isUnloadOnHide = false;
    bool m_getFromChildren = false;
    bool m_putInStack = true; ///< whether Back can return to this panel
    RECORD(PanelLoadDesc)
};

/// Loads a panel and holds it.
class PanelGetter : public base::Object {
public:
    PanelGetter(const PanelLoadDesc& desc, engine::SceneObject& parent) : Desc(desc), m_parent(parent) {}

    const PanelLoadDesc Desc;
    ActionNative<PanelGetter&> EventLoad, EventUnload;

    bool IsLoaded() const noexcept { return m_isLoaded; }
    /// Null while the panel isn't loaded.
    const engine::Handle<UILegacy::Panel>& Panel() const noexcept { return m_panel; }

    void Init(engine::Handle<engine::Camera> camera) {
        if (Desc.m_isLoadOnStart) LoadPanelSync(camera);
    }
    void DeInit() {
        if (m_panel) UnloadSync();
    }
    void LoadPanelSync(engine::Handle<engine::Camera> camera);
    void UnloadSync();
    /// Loads the panel as the description says, unless it is loaded already.
    engine::Routine<> LoadPanel(engine::Handle<engine::Camera> camera);
    /// Does nothing if the description says that the panel stays loaded.
    engine::Routine<> UnloadPanel();

private:
    engine::Routine<> LoadPanelAsync(engine::Handle<engine::Camera> camera);
    void SetPanel(engine::Handle<UILegacy::Panel> panel);
    void OnLoadPanel();
    void StartUnload();

    const engine::Handle<engine::SceneObject> m_parent;
    engine::Handle<UILegacy::Panel> m_panel;
    bool m_isLoaded = false;
};

/// A part of the screen that shows one panel at a time and keeps a history. Switching takes several frames: the current
/// panel hides, and the next one is loaded and shown. A switch is always completed, whatever fails; if the next panel
/// can't be loaded, the previous one is shown again.
class PanelContainer : public engine::Component, public IPanelContainer, public ITickable {
public:
    using Getter = base::Ref<PanelGetter>;
    /// Receives the new panel, or null if there is none. Also called if Back has prevented the new panel from being
    /// shown, but not if it couldn't be loaded.
    using OnShown = Handler<engine::Handle<Panel>>;

    /// Shows the first panel immediately.
    virtual void Init(engine::Handle<engine::Camera> camera);
    virtual void DeInit();
    void Tick() override;

    const engine::Handle<Panel>& CurrentPanel() const noexcept { return m_currPanel; }
    const Getter& CurrentPanelGetter() const noexcept { return m_currGetter; }
    const Getter& NextPanelGetter() const noexcept { return m_nextGetter; }
    bool IsActive() const override { return m_currPanel || m_isNextPanelLoading; }
    /// True during a switch.
    bool IsNextPanelLoading() const noexcept { return m_isNextPanelLoading; }
    /// True if Back was called during the switch, so the panel that is being loaded won't be shown.
    bool PanelShowingAborted() const noexcept { return m_isPanelShowingAborted; }
    /// In the order of their descriptions.
    const BXList<Getter>& PanelGetters() const noexcept { return m_getters; }
    /// The history, the latest panel last.
    const std::deque<Getter>& PanelGettersStack() const noexcept { return m_stack; }
    /// Null if no description has this path.
    virtual Getter GetPanelGetter(std::string_view path) const;

    // Switching takes several frames, in which the player may press again. Requests during that time are ignored, and
    // their callbacks aren't called.

    /// Null hides the panel and shows nothing.
    void ShowPanel(Getter next, OnShown callback = nullptr);
    /// For panels that aren't requested by the player but must be seen: waits for the end of the current switch. Only
    /// the latest waiting request is kept.
    void ForceShowPanel(Getter next, OnShown callback = nullptr);

    // History. If one of the next four functions is called during a switch, its callback isn't called, and the panel
    // that is being loaded isn't shown. Back does nothing while the container is already going back.

    void Back(OnShown callback = nullptr);
    virtual void BackToFirstPanel(OnShown callback = nullptr);
    virtual void HideAllPanels(OnShown callback = nullptr);
    /// Like Back, but first skips this number of panels in the history.
    virtual void BackToPanel(int32_t count, OnShown callback = nullptr);
    /// Hides the current panel and clears the history. During a switch, it only clears the history.
    virtual void HidePanel();
    void ClearPanelStack() { m_stack.clear(); }
    /// Unloads the panel if it is loaded, and removes it from the history. Not for the current panel.
    void TryForceUnload(const Getter& getter);
    RECORD(PanelContainer)

protected:
    virtual void ShowStartPanel();
    /// Lets derived classes override the start panel that designers have set. Throws ArgumentOutOfRangeException if
    /// there is no panel with this path.
    void SetStartPanel(std::string_view path);
    /// Adds the panel. Only loads it if designers have set m_isLoadOnStart.
    virtual void LoadPanel(const PanelLoadDesc& desc);
    /// Adds the templates in a folder that designers haven't configured as panels. These panels are loaded
    /// asynchronously and unloaded when they are hidden. Must be called before Init.
    void AddPanelsIn(const std::string& folder);
    // Called before and after each switch, whether it succeeds or not: the right place for a UIBlock.
    virtual void OnStartShowPanelAsync() {}
    virtual void OnFinishShowPanelAsync(bool isAborted) { EventOnActivityChanged.SafeInvoke(); }
    virtual engine::Routine<> ShowNextPanelAsync();

    BXList<engine::Handle<Panel>> ShownPanels() const override;
    BXList<LoadedPanel> LoadedPanels() const override;

private:
    class SwitchScope;
    void StartShowPanel(Getter from, Getter to, OnShown callback);
    void GoBack(OnShown callback);
    engine::Routine<> Switch(Getter from, Getter to, OnShown callback);
    engine::Routine<> HideAndUnload(Getter from);
    engine::Routine<> LoadAndShow(Getter to);
    void OnSwitchEnded(const Getter& from, bool hasFailed);
    Getter PopStack();
    void OnLoad(PanelGetter& getter) { EventPanelLoadInternal.SafeInvoke(*this, &getter, *getter.Panel()); }
    void OnUnload(PanelGetter& getter) { EventPanelUnloadInternal.SafeInvoke(*this, &getter, *getter.Panel()); }

    int32_t m_startPanelDescIndex = 0;
    BXList<PanelLoadDesc> m_panelLoadDescs;

    engine::Handle<engine::Camera> m_camera;
    BXList<Getter> m_getters; // in the order of their descriptions
    std::deque<Getter> m_stack;
    engine::Handle<Panel> m_currPanel;
    Getter m_currGetter, m_nextGetter;
    std::function<void()> m_showPanelAction; // postponed until the switch ends
    bool m_isPanelShowingAborted = false;
    bool m_isNextPanelLoading = false;
    bool m_isGoingBack = false;
};

}

using BX::Core::Engine::UILegacy::PanelContainer;
using BX::Core::Engine::UILegacy::PanelGetter;
using BX::Core::Engine::UILegacy::PanelLoadDesc;
