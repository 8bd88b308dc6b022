/*
 * Switches a container from one panel to the next. A PanelGetter loads, initialises and unloads
 * the panel of one description; the container holds the getters, the current getter with its
 * panel, and a stack of getters to go back to. Requests such as ShowPanel and Back lead to
 * StartShowPanel, whose routine Switch hides and unloads the old panel and then loads and shows
 * the new one. While m_isNextPanelLoading is set, a request is dropped, postponed or noted as an
 * abort, and OnSwitchEnded acts on what was noted. Failures are collected along the way and thrown
 * at the end, so that the state stays consistent.
 */
#include "ui/panels/PanelContainer.h"

#include "app/assets/AssetProvider.h"
#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "engine/render/Renderer.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Time.h"
#include "logging/AotLog.h"
#include "ui/panels/FirstError.h"

namespace BX::Core::Engine::UILegacy {

using Aldermoor::Logging::AotLog;
using engine::Handle;
using engine::Routine;

DESCRIBE(PanelLoadDesc, m_panelPath, m_isLoadAsync, m_isLoadOnStart, m_isUnloadOnHide, m_getFromChildren, m_putInStack)
DESCRIBE(PanelContainer, Base<engine::Component>, m_startPanelDescIndex, m_panelLoadDescs)

// ---- Loading

void PanelGetter::SetPanel(Handle<UILegacy::Panel> panel) {
    if (!panel) throw base::Exception("There is no panel at \"" + Desc.m_panelPath + "\"");
    m_panel = panel;
    // A panel taken from the children is already below the container.
    if (!Desc.m_getFromChildren) panel->GetObject().SetParent(m_parent);
}

void PanelGetter::OnLoadPanel() {
    m_isLoaded = true;
    EventLoad.SafeInvoke(*this);
}

void PanelGetter::StartUnload() {
    // The event is raised only if OnLoadPanel has run before, so a panel whose initialisation
    // failed is never reported as unloaded.
    if (std::exchange(m_isLoaded, false)) EventUnload.SafeInvoke(*this);
}

void PanelGetter::LoadPanelSync(Handle<engine::Camera> camera) {
    if (Desc.m_getFromChildren) {
        const auto child = m_parent->Find(Desc.m_panelPath);
        SetPanel(child ? child->Get<UILegacy::Panel>() : nullptr);
    } else {
        const auto source = engine::Resources::Load<UILegacy::Panel>(Desc.m_panelPath);
        SetPanel(source ? Handle(engine::Instantiate(*source)) : nullptr);
    }
    FirstError errors;
    if (!errors.Try([&] { m_panel->InitSync(camera); })) {
        errors.Try([&] { UnloadSync(); }); // so that the next attempt creates a new panel
        errors.Throw();
    }
    engine::Resources::ReleaseUnused();
    OnLoadPanel();
}

void PanelGetter::UnloadSync() {
    FirstError errors;
    errors.Try([&] { StartUnload(); });
    // The member is cleared first, so the getter counts as empty and can load again even if
    // DeInitSync throws.
    const auto panel = std::exchange(m_panel, nullptr);
    if (panel && panel->IsInited()) errors.Try([&] { panel->DeInitSync(); });
    if (panel) panel->GetObject().SetActive(false);
    // A panel that belongs to the container's own children is only deactivated, so that the next
    // load can find it again.
    if (panel && !Desc.m_getFromChildren) engine::Destroy(panel->GetObject());
    engine::Resources::ReleaseUnused();
    errors.Throw();
}

Routine<> PanelGetter::LoadPanel(Handle<engine::Camera> camera) {
    // A panel that was kept after hiding is reused, without another initialisation or EventLoad.
    if (m_panel) co_return;
    if (Desc.m_isLoadAsync)
        co_await LoadPanelAsync(camera);
    else
        LoadPanelSync(camera);
}

/// Hides the renderers of a container while one of its panels is being initialised.
class HiddenRenderers {
public:
    explicit HiddenRenderers(const engine::SceneObject& object) {
        for (const auto& renderer : object.GetAllInChildren<engine::Renderer>())
            if (renderer->IsOn()) {
                // Only renderers that are on are switched off and remembered, so the destructor
                // doesn't turn on one that was off before.
                renderer->SetOn(false);
                m_renderers.Add(renderer);
            }
    }
    HiddenRenderers(const HiddenRenderers&) = delete;
    ~HiddenRenderers() {
        // Renderers can be destroyed while the routine waits, so each handle is checked.
        for (const auto& renderer : m_renderers)
            if (renderer) renderer->SetOn(true);
    }

private:
    BXList<Handle<engine::Renderer>> m_renderers;
};

Routine<> PanelGetter::LoadPanelAsync(Handle<engine::Camera> camera) {
    SetPanel(co_await AssetProvider::Instance().LoadSceneObjectAsyncIterator<UILegacy::Panel>(
        Desc.m_panelPath, LoadingParams::Default, {.Enabled = false}));
    // The panel arrives disabled and is activated once SetPanel has put it below its parent. It
    // must be active for its widgets to be collected; Prepare deactivates it again.
    m_panel->GetObject().SetActive(true);
    FirstError errors;
    bool isReady = false;
    {
        // The new panel is below m_parent by now, so its own renderers are hidden too. The scope
        // ends before the error handling, so they are restored in either case.
        const HiddenRenderers hiddenRenderers(*m_parent);
        isReady = co_await errors.TryAll(m_panel->InitAsync(camera));
    }
    if (!isReady) {
        errors.Try([&] { UnloadSync(); });
        errors.Throw();
    }
    co_await engine::Resources::ReleaseUnused();
    OnLoadPanel();
}

Routine<> PanelGetter::UnloadPanel() {
    // Without m_isUnloadOnHide the panel stays loaded, and the next LoadPanel returns at once.
    if (!Desc.m_isUnloadOnHide || !m_panel) co_return;
    if (!Desc.m_isLoadAsync) {
        UnloadSync();
        co_return;
    }
    FirstError errors;
    errors.Try([&] { StartUnload(); });
    // A failure here is kept until the object has been destroyed, so a faulty panel doesn't stay
    // in memory.
    co_await errors.TryAll(m_panel->DeInitAsync());
    engine::Destroy(std::exchange(m_panel, nullptr)->GetObject());
    co_await engine::Resources::ReleaseUnused();
    errors.Throw();
}

// ---- Lifecycle of the container

void PanelContainer::Init(Handle<engine::Camera> camera) {
    InitUtils::ValidateInit(*this);
    m_camera = camera;
    m_stack.clear();
    // The getters are created in the order of the descriptions, which lets ShowStartPanel use
    // m_startPanelDescIndex for m_getters.
    for (const PanelLoadDesc& desc : m_panelLoadDescs) LoadPanel(desc);
    ShowStartPanel();
    // Registered last, so collectors that hear of the container find its start panel already
    // showing.
    PanelContainerRegistrator::Instance().RegisterPanelContainer(*this);
}

void PanelContainer::DeInit() {
    InitUtils::ValidateDeInit(*this);
    // Comes first, while the panels still exist and collectors can be told about them.
    PanelContainerRegistrator::Instance().DeregisterPanelContainer(*this);
    StopAllRoutines();
    // Stopping a switch ends its SwitchScope, but that leaves m_isPanelShowingAborted as it is.
    m_isNextPanelLoading = m_isPanelShowingAborted = m_isGoingBack = false;
    m_showPanelAction = nullptr;
    FirstError errors;
    for (const Getter& getter : std::exchange(m_getters, {})) {
        // The handlers are removed after DeInit, so the container still receives the unload events
        // that this causes.
        errors.Try([&] { getter->DeInit(); });
        getter->EventLoad -= Method<&PanelContainer::OnLoad>(this);
        getter->EventUnload -= Method<&PanelContainer::OnUnload>(this);
    }
    errors.Throw();
}

void PanelContainer::Tick() {
    if (m_currPanel) m_currPanel->Tick();
}

void PanelContainer::LoadPanel(const PanelLoadDesc& desc) {
    const auto getter = base::Make<PanelGetter>(desc, GetObject());
    getter->EventLoad += Method<&PanelContainer::OnLoad>(this);
    getter->EventUnload += Method<&PanelContainer::OnUnload>(this);
    m_getters.Add(getter);
    getter->Init(m_camera);
}

void PanelContainer::AddPanelsIn(const std::string& folder) {
    // Takes only files directly in the folder, which must be given without a trailing slash. For
    // "ui/a" with length 4, "ui/a/x" has its last slash at 4 and is added; "ui/a/b/x" has it at 6
    // and is skipped. Paths that already have a description keep it.
    for (const std::string& path : engine::Resources::PathsIn(folder))
        if (path.rfind('/') == folder.size() &&
            !m_panelLoadDescs.Exists([&](const auto& desc) { return desc.m_panelPath == path; }))
            m_panelLoadDescs.Add({.m_panelPath = path, .m_isLoadAsync = true, .m_isUnloadOnHide = true});
}

/// Waits until the panel is loaded, so it has to load quickly.
void PanelContainer::ShowStartPanel() {
    constexpr double MaxLoadTime = 10; // seconds
    const Getter getter = m_getters[m_startPanelDescIndex];
    Routine<> load = getter->LoadPanel(m_camera);
    // A synchronous load ends with the first Step and never reaches the time check. Any other is
    // stepped in this loop without returning to the caller, and fails after 10 seconds.
    for (const double start = engine::Time::SinceStart(); load.Step();)
        if (engine::Time::SinceStart() - start > MaxLoadTime) throw base::Exception("Start panel must be sync!!!");
    m_currGetter = getter;
    m_currPanel = getter->Panel();
    // Doesn't wait for waiters, and leaves the panel in Showing until the container's Tick
    // completes it.
    m_currPanel->Show();
    EventPanelShowInternal.SafeInvoke(*this, *m_currPanel);
}

void PanelContainer::SetStartPanel(std::string_view path) {
    const auto found = std::ranges::find(m_panelLoadDescs, path, &PanelLoadDesc::m_panelPath);
    if (found == m_panelLoadDescs.end()) throw base::ArgumentOutOfRangeException("path", std::string(path));
    m_startPanelDescIndex = int32_t(found - m_panelLoadDescs.begin());
}

PanelContainer::Getter PanelContainer::GetPanelGetter(std::string_view path) const {
    const Getter* found = m_getters.Find([&](const Getter& getter) { return getter->Desc.m_panelPath == path; });
    if (!found) AotLog::Warning("{Container} has no panel at {Path}.", Name(), path);
    return found ? *found : nullptr;
}

BXList<Handle<Panel>> PanelContainer::ShownPanels() const {
    // A panel that is being hidden doesn't count, although it is still the current one.
    if (m_currPanel && IsAppeared(m_currPanel->State())) return {m_currPanel};
    return {};
}

BXList<IPanelContainer::LoadedPanel> PanelContainer::LoadedPanels() const {
    BXList<LoadedPanel> loaded;
    for (const Getter& getter : m_getters)
        if (getter->IsLoaded()) loaded.Add({getter.Get(), getter->Panel()});
    return loaded;
}

// ---- Requests

void PanelContainer::ShowPanel(Getter next, OnShown callback) {
    // The request is dropped and its callback isn't called. ForceShowPanel postpones it instead.
    if (m_isNextPanelLoading) return AotLog::Information("{Container} is already loading another panel.", Name());
    const bool isOtherPanel = m_currPanel && m_currGetter != next; // otherwise Back would lead to the current panel
    // If A and B both have m_putInStack, going from A to B and then to C leaves A, B in the stack,
    // and Back leads to B. A getter that is already on top isn't added twice.
    if (isOtherPanel && m_currGetter->Desc.m_putInStack && (m_stack.empty() || m_stack.back() != m_currGetter))
        m_stack.push_back(m_currGetter);
    StartShowPanel(m_currGetter, std::move(next), std::move(callback));
}

void PanelContainer::ForceShowPanel(Getter next, OnShown callback) {
    if (!m_isNextPanelLoading) return ShowPanel(std::move(next), std::move(callback));
    // There is room for one request, so a later one replaces it. OnSwitchEnded runs it.
    m_showPanelAction = [this, next, callback] { ShowPanel(next, callback); };
}

void PanelContainer::Back(OnShown callback) {
    if (!m_isGoingBack) BackToPanel(0, std::move(callback));
}

void PanelContainer::BackToFirstPanel(OnShown callback) {
    if (m_isGoingBack && m_stack.empty()) return;
    // One entry is left for GoBack to take. With A, B, C in the stack the count is 2, so C and B
    // are dropped and A is shown. An empty stack gives -1, which drops nothing, and the current
    // panel is just hidden.
    BackToPanel(static_cast<int32_t>(m_stack.size()) - 1, std::move(callback));
}

void PanelContainer::HideAllPanels(OnShown callback) {
    // Drops every entry, so GoBack finds no next panel and only hides the current one.
    BackToPanel(static_cast<int32_t>(m_stack.size()), std::move(callback));
}

void PanelContainer::BackToPanel(int32_t count, OnShown callback) {
    while (count-- > 0) PopStack();
    // The entries are already gone from the stack at this point; OnSwitchEnded calls GoBack later,
    // without this callback.
    if (m_isNextPanelLoading)
        m_isPanelShowingAborted = true;
    else
        GoBack(std::move(callback));
}

void PanelContainer::GoBack(OnShown callback) {
    m_isGoingBack = true;
    StartShowPanel(m_currGetter, PopStack(), std::move(callback));
}

void PanelContainer::HidePanel() {
    // During a switch only the stack is cleared, and the switch itself goes on.
    if (m_currGetter && !m_isNextPanelLoading) StartShowPanel(m_currGetter, /*to*/ nullptr, /*callback*/ nullptr);
    m_stack.clear();
}

void PanelContainer::TryForceUnload(const Getter& getter) {
    if (!getter) return;
    // Removes all occurrences, since a getter can be in the stack repeatedly, as in A, B, A.
    std::erase(m_stack, getter);
    if (getter->Panel()) getter->UnloadSync();
}

PanelContainer::Getter PanelContainer::PopStack() {
    // Null tells StartShowPanel to hide the current panel without showing another.
    if (m_stack.empty()) return nullptr;
    Getter last = std::move(m_stack.back());
    m_stack.pop_back();
    return last;
}

// ---- Switching panels

void PanelContainer::StartShowPanel(Getter from, Getter to, OnShown callback) {
    const auto pathOf = [](const Getter& getter) { return getter ? getter->Desc.m_panelPath : ""; };
    AotLog::Information("StartShowPanel PanelContainer = {0} currentPanelGetter = {1} nextPanelGetter {2}",
                        base::TypeName(typeid(*this)), pathOf(from), pathOf(to));
    StartRoutine(Switch(std::move(from), std::move(to), std::move(callback)));
}

/// Sets the flags of a switch, and resets them when its routine ends or is stopped.
class PanelContainer::SwitchScope {
public:
    SwitchScope(PanelContainer& container, const Getter& next) : m_container(container) {
        container.m_isNextPanelLoading = true;
        container.m_nextGetter = next;
    }
    SwitchScope(const SwitchScope&) = delete;
    ~SwitchScope() {
        // A destructor must not throw, so a failure in OnFinishShowPanelAsync is dropped here.
        // Switch calls End itself in order to keep it.
        FirstError ignored;
        End(ignored);
    }
    /// The container may have been deinitialised in the meantime.
    bool IsOpen() const { return !m_hasEnded && InitUtils::IsInited(&m_container); }
    void End(FirstError& errors) {
        if (std::exchange(m_hasEnded, true)) return;
        // Reset before OnFinishShowPanelAsync, so that it can already request another panel. The
        // abort flag is left for OnSwitchEnded.
        m_container.m_isNextPanelLoading = m_container.m_isGoingBack = false;
        m_container.m_nextGetter = nullptr;
        errors.Try([&] { m_container.OnFinishShowPanelAsync(m_container.m_isPanelShowingAborted); });
    }

private:
    PanelContainer& m_container;
    bool m_hasEnded = false;
};

/// Continues after every failure, since otherwise the player would be stuck with an unresponsive screen.
Routine<> PanelContainer::Switch(Getter from, Getter to, OnShown callback) {
    SwitchScope scope(*this, to);
    FirstError errors;
    errors.Try([&] { OnStartShowPanelAsync(); });
    if (from) co_await errors.TryAll(HideAndUnload(from));
    if (!scope.IsOpen()) co_return;
    // Cleared even if hiding has failed. LoadAndShow sets both again once the next panel is
    // loaded.
    m_currPanel = nullptr;
    m_currGetter = nullptr;

    if (to) co_await errors.TryAll(LoadAndShow(to));
    if (!scope.IsOpen()) co_return;
    // Null means that loading has failed. A panel that was loaded but failed while showing is kept
    // as the current one.
    const bool hasFailed = to && !m_currPanel;
    // Ends the switch before the callback, which could otherwise not show another panel.
    scope.End(errors);
    if (!hasFailed) errors.Try([&] { callback.SafeInvoke(m_currPanel); });
    errors.Try([&] { OnSwitchEnded(from, hasFailed); });
    errors.Throw();
}

Routine<> PanelContainer::HideAndUnload(Getter from) {
    FirstError errors;
    const auto panel = m_currPanel;
    // A panel whose showing was aborted after loading is still in state Hide, so it is unloaded
    // without a transition or a hide event. One that is stuck in ShowingAsync is hidden by
    // ForceState below.
    if (panel && IsVisible(panel->State())) {
        Routine<> hiding = panel->HideAsync();
        errors.Try([&] { EventPanelHideInternal.SafeInvoke(*this, *panel); });
        co_await errors.TryAll(std::move(hiding));
    }
    if (panel && !IsHide(panel->State())) panel->ForceState(/*isShown*/ false);
    co_await errors.TryAll(from->UnloadPanel());
    errors.Throw();
}

Routine<> PanelContainer::LoadAndShow(Getter to) {
    co_await to->LoadPanel(m_camera);
    m_currPanel = to->Panel();
    m_currGetter = to;
    // Back was called during loading. The panel becomes the current one without being shown, so
    // that GoBack can unload it.
    if (m_isPanelShowingAborted) co_return;
    FirstError errors;
    co_await errors.TryAll(ShowNextPanelAsync());
    // If the transition failed halfway, the panel is shown at once, so the player can still use
    // it.
    if (m_currPanel && !IsShow(m_currPanel->State())) m_currPanel->ForceState(/*isShown*/ true);
    errors.Throw();
}

Routine<> PanelContainer::ShowNextPanelAsync() {
    FirstError errors;
    Routine<> showing = m_currPanel->ShowAsync();
    // A failing handler is recorded, and the panel is shown nevertheless.
    errors.Try([&] { EventPanelShowInternal.SafeInvoke(*this, *m_currPanel); });
    co_await errors.TryAll(std::move(showing));
    errors.Throw();
}

/// Runs the request that was postponed during the switch, if any. Otherwise, returns to the previous panel if the next
/// one couldn't be loaded or Back has prevented it from being shown.
void PanelContainer::OnSwitchEnded(const Getter& from, bool hasFailed) {
    // Both requests are taken out of their members first, since the calls below can start a new
    // switch that sets them again. A postponed panel takes precedence over an abort.
    const bool isAborted = std::exchange(m_isPanelShowingAborted, false);
    if (const auto action = std::exchange(m_showPanelAction, nullptr)) return action();
    if (m_isNextPanelLoading) return; // the callback has started another switch
    if (isAborted) return GoBack(nullptr);
    if (!hasFailed || !from) return;
    // ShowPanel may have put `from` in the stack. It is about to become the current panel again,
    // so Back must not lead to it.
    if (!m_stack.empty() && m_stack.back() == from) m_stack.pop_back();
    // Passes no old panel, so if this switch fails as well, the check of `from` above ends the
    // attempts.
    StartShowPanel(/*from*/ nullptr, from, /*callback*/ nullptr);
}

}
