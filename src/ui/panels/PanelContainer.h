#pragma once

#include "core/utils/ITickable.h"
#include "ui/panels/IPanelContainer.h"

#include <deque>

namespace BX::Core::Engine::UILegacy {

/// How a container gets one of its panels, as designers list them.
struct PanelLoadDesc {
    std::string m_panelPath = "templates/scripts/ui/"; ///< of the template, or of a child of the container
    bool m_isLoadAsync = false;
    bool m_isLoadOnStart = false;
    bool m_isUnloadOnHide = false;
    bool m_getFromChildren = false;
    bool m_putInStack = true; ///< Back leads to it
    RECORD(PanelLoadDesc)
};

/// Loads a panel and keeps it.
class PanelGetter : public base::Object {
public:
    PanelGetter(const PanelLoadDesc& desc, engine::SceneObject& parent) : Desc(desc), m_parent(parent) {}

    const PanelLoadDesc Desc;
    ActionNative<PanelGetter&> EventLoad, EventUnload;

    bool IsLoaded() const noexcept { return m_isLoaded; }
    /// None while it isn't loaded.
    const engine::Handle<UILegacy::Panel>& Panel() const noexcept { return m_panel; }

    void Init(engine::Handle<engine::Camera> camera) {
        if (Desc.m_isLoadOnStart) LoadPanelSync(camera);
    }
    void DeInit() {
        if (m_panel) UnloadSync();
    }
    void LoadPanelSync(engine::Handle<engine::Camera> camera);
    void UnloadSync();
    /// The panel that is loaded already, or else as the description says.
    engine::Routine<> LoadPanel(engine::Handle<engine::Camera> camera);
    /// Where the description says so.
    engine::Routine<> UnloadPanel();

private:
    engine::Routine<> LoadPanelAsync(engine::Handle<engine::Camera> camera);
    void Take(engine::Handle<UILegacy::Panel> panel);
    void OnLoadPanel();
    void StartUnload();

    const engine::Handle<engine::SceneObject> m_parent;
    engine::Handle<UILegacy::Panel> m_panel;
    bool m_isLoaded = false;
};

/// A part of the screen that shows one panel at a time, and knows the way back. Switching takes time: the panel hides,
/// another is loaded and shows itself. Whatever fails in between, the switch ends; a panel that can't be loaded leads
/// back to the one before.
class PanelContainer : public engine::Component, public IPanelContainer, public ITickable {
public:
    using Getter = base::Ref<PanelGetter>;
    /// Gets the panel that is shown then; none when nothing is. Not called for a panel that can't be loaded.
    using OnShown = Handler<engine::Handle<Panel>>;

    /// Shows the first panel at once.
    virtual void Init(engine::Handle<engine::Camera> camera);
    virtual void DeInit();
    void Tick() override;

    const engine::Handle<Panel>& CurrentPanel() const noexcept { return m_currPanel; }
    const Getter& CurrentPanelGetter() const noexcept { return m_currGetter; }
    const Getter& NextPanelGetter() const noexcept { return m_nextGetter; }
    bool IsActive() const override { return m_currPanel || m_isNextPanelLoading; }
    /// A switch is under way.
    bool IsNextPanelLoading() const noexcept { return m_isNextPanelLoading; }
    /// Somebody wanted to go back during the switch: what it loads isn't shown.
    bool PanelShowingAborted() const noexcept { return m_isPanelShowingAborted; }
    /// In the order of their descriptions.
    const BXList<Getter>& PanelGetters() const noexcept { return m_getters; }
    /// The way back, the nearest last.
    const std::deque<Getter>& PanelGettersStack() const noexcept { return m_stack; }
    /// None for a path that no description has.
    virtual Getter GetPanelGetter(std::string_view path) const;

    // A switch takes some frames, in which a player may press again. What he asks for then is ignored, and its callback
    // isn't called.

    /// None hides the panel and shows nothing.
    void ShowPanel(Getter next, OnShown callback = nullptr);
    /// Shows what comes by itself, and must be seen: it waits for the end of a switch. The last one to wait counts.
    void ForceShowPanel(Getter next, OnShown callback = nullptr);

    // The way back. The panel that is about to come doesn't show itself; one that comes on the way back does.

    void Back(OnShown callback = nullptr);
    virtual void BackToFirstPanel(OnShown callback = nullptr);
    virtual void HideAllPanels(OnShown callback = nullptr);
    /// Leaves out so many of those on the way.
    virtual void BackToPanel(int32_t count, OnShown callback = nullptr);
    /// Forgets the way, too.
    virtual void HidePanel();
    void ClearPanelStack() { m_stack.clear(); }
    /// Back doesn't lead to it any more, whether it is still loaded or not. Not for the panel that is shown.
    void TryForceUnload(const Getter& getter);
    RECORD(PanelContainer)

protected:
    virtual void ShowStartPanel();
    /// Lets overrides begin with another panel than designers chose. Throws ArgumentOutOfRangeException when there is
    /// none.
    void SetStartPanel(std::string_view path);
    virtual void LoadPanel(const PanelLoadDesc& desc);
    /// Before Init: knows the templates of a folder too. Those that designers don't list are loaded in the background,
    /// and go when they hide.
    void AddPanelsIn(const std::string& folder);
    // Around each switch, however it ends: the place for a UIBlock.
    virtual void OnStartShowPanelAsync() {}
    virtual void OnFinishShowPanelAsync(bool isAborted) { EventOnActivityChanged.SafeInvoke(); }
    virtual engine::Routine<> ShowNextPanelAsync();

    BXList<engine::Handle<Panel>> ShownPanels() const override;
    BXList<LoadedPanel> LoadedPanels() const override;

private:
    class OpenSwitch;
    void StartShowPanel(Getter from, Getter to, OnShown callback);
    void GoBack(OnShown callback);
    engine::Routine<> Switch(Getter from, Getter to, OnShown callback);
    engine::Routine<> Leave(Getter from);
    engine::Routine<> Enter(Getter to);
    void GoOn(const Getter& from, bool hasFailed);
    Getter PopStack();
    void OnLoad(PanelGetter& getter) { EventPanelLoadInternal.SafeInvoke(*this, &getter, *getter.Panel()); }
    void OnUnload(PanelGetter& getter) { EventPanelUnloadInternal.SafeInvoke(*this, &getter, *getter.Panel()); }

    int32_t m_startPanelDescIndex = 0;
    BXList<PanelLoadDesc> m_panelLoadDescs;

    engine::Handle<engine::Camera> m_camera;
    BXList<Getter> m_getters; // by their descriptions
    std::deque<Getter> m_stack;
    engine::Handle<Panel> m_currPanel;
    Getter m_currGetter, m_nextGetter;
    std::function<void()> m_showPanelAction; // waits for the end of the switch
    bool m_isPanelShowingAborted = false;
    bool m_isNextPanelLoading = false;
    bool m_isGoingBack = false;
};

}

using BX::Core::Engine::UILegacy::PanelContainer;
using BX::Core::Engine::UILegacy::PanelGetter;
using BX::Core::Engine::UILegacy::PanelLoadDesc;
