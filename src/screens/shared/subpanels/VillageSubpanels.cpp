/*
 * Loads the two halves of the village screen on demand, shows them and moves the gamepad's
 * selection between them. A request looks for a loaded half by type and side, then loads its
 * template, places it under the holder of its side, initializes it and registers it. Showing goes
 * through ShowSubPanel, which updates the tabs before the base class switches halves, and
 * OnSetNextPanel finishes the titles and the selection. The list of halves and the map of loading
 * tasks live from one opening of the screen to its hiding.
 */
#include "screens/shared/subpanels/VillageSubpanels.h"

#include "app/assets/AssetProvider.h"
#include "app/singletons/EngineAsync.h"
#include "app/web/RequestFailure.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/subpanels/SubpanelTabs.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/FirstError.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"

using engine::Handle;
using Half = VillageBuildingSubpanel;

DESCRIBE(VillageSubpanels, Base<SubpanelContainer>, m_gamepad, m_leftHolder, m_rightHolder, m_panelDummy,
         m_arsenalLeftTabGroup, m_arsenalRightTabGroup, _knorrToggleGroupBehaviour, _profileToggleGroupBehaviour,
         OPERATION(OnActivateLeftPanel), OPERATION(OnActivateRightPanel), OPERATION(ExternalHide),
         // Operations that a SubpanelOpener can call.
         OPERATION(ShowStartSmith), OPERATION(ShowKnorrMaterialsStore), OPERATION(ShowKnorrRunesStore),
         OPERATION(ShowShipyardHeadsStore), OPERATION(ShowShipyardDrakkarStore), OPERATION(ForceChangeShipyardState),
         OPERATION(ShowStartArsenal), OPERATION(ShowStartArsenalRaid), OPERATION(ShowStartArsenalForEquip),
         OPERATION(ShowProfile), OPERATION(ShowAccount), OPERATION(ShowChangeAvatar), OPERATION(HideAllTabs))

static std::string PathOf(SubpanelType type) { return VillageSubpanels::Folder + "/" + base::EnumText(type); }

// ---- Screen

VillageSubpanels* VillageSubpanels::Current() {
    const auto* const container = ::SubpanelsContainer::Current();
    return container ? dynamic_cast<VillageSubpanels*>(container->CurrentPanel().Get()) : nullptr;
}

void VillageSubpanels::Open(std::function<void(VillageSubpanels&)> show) {
    auto* const container = ::SubpanelsContainer::Current();
    if (!container) return;
    container->ShowPanel(PanelType::VillageSubpanels, [show](const Handle<::Panel>& panel) {
        auto* const halves = dynamic_cast<VillageSubpanels*>(panel.Get());
        if (!halves) return;
        show(*halves);
        // An asynchronous request leaves the screen inactive for now but puts a task into
        // m_loadTasks, so the screen stays open for it. Completed tasks stay in the map too, until
        // Hide clears it.
        if (!halves->IsActive() && halves->m_loadTasks.empty()) halves->ExternalHide(); // nothing was opened
    });
}

void VillageSubpanels::OpenIn(VillageBuildingType building, std::function<void(VillageSubpanels&)> show) {
    // Each step waits for the callback of the one before: the overlay is cleared, the building is
    // entered, and then the halves are opened.
    VillageOverlayUpperContainer::Clear([building, show = std::move(show)] {
        BuildingPanel::Enter(building, [show](const Handle<::Panel>&) { Open(show); });
    });
}

void VillageSubpanels::OnInit() {
    HideAllTabs();
    const auto subscribe = [this](const Handle<UIToggleGroupBehaviour>& tabs, Handler<UIToggleBehaviour&> onChange) {
        if (tabs) m_subscriptions.Add(tabs->EventSelectedToggleChange, onChange);
    };
    subscribe(_knorrToggleGroupBehaviour, Method<&VillageSubpanels::OnKnorrToggleChanged>(this));
    subscribe(_profileToggleGroupBehaviour, Method<&VillageSubpanels::OnProfileToggleChanged>(this));
    // A clicked tab opens itself, but the triggers of a gamepad only select a tab.
    for (const auto& tabs : {m_arsenalLeftTabGroup, m_arsenalRightTabGroup})
        subscribe(tabs, [tabs](UIToggleBehaviour& tab) {
            if (tabs->IsToggledByTrigger()) tab.GetObject().Get<ArsenalTab>()->Open();
        });
}

void VillageSubpanels::Show() {
    LastSubpanel = nullptr;
    // The building is set before the base class shows anything, so a half that appears from there
    // can already ask for it.
    SetBuilding(SelectedBuilding());
    SubpanelContainer::Show();
}

void VillageSubpanels::Hide() {
    // Both collections are emptied first, so a later Find can't return a half of this session. The
    // building goes last, because halves that are being hidden may still call Building().
    m_subpanels.Clear();
    m_loadTasks.clear();
    HideAllTabs();
    SubpanelContainer::Hide();
    SetBuilding(nullptr);
}

void VillageSubpanels::SetBuilding(base::Ptr<VillageBuilding> building) {
    // The exchange returns the old building, so setting the same one again raises no event.
    if (std::exchange(m_currentBuilding, building) != building) OnBuildingChanged();
}

void VillageSubpanels::HideAllTabs() {
    for (const Handle<UIToggleGroupBehaviour>& tabs :
         {Handle<UIToggleGroupBehaviour>(m_arsenalLeftTabGroup), Handle<UIToggleGroupBehaviour>(m_arsenalRightTabGroup),
          _knorrToggleGroupBehaviour, _profileToggleGroupBehaviour})
        ShowTabs(tabs, /*areShown*/ false);
}

void VillageSubpanels::ShowTabs(const Handle<UIToggleGroupBehaviour>& tabs, bool areShown) {
    if (!tabs) return;
    tabs->GetObject().SetActive(areShown);
    UpdateTitles();
}

/// Shows the title of each half that has no tabs above it. If a half never has a title, its template disables the
/// title's text.
void VillageSubpanels::UpdateTitles() {
    const auto areShown = [](const auto& tabs) { return tabs && tabs->GetObject().IsActive(); };
    // The side is used as an index below, so this order must match the values of PanelSide. The
    // trader's and profile tabs lie above the right half: if just the trader's tabs are shown, the
    // array is {false, true} and only the right title is hidden.
    const bool hasTabs[] = {areShown(m_arsenalLeftTabGroup), areShown(m_arsenalRightTabGroup) ||
                                                                 areShown(_knorrToggleGroupBehaviour) ||
                                                                 areShown(_profileToggleGroupBehaviour)};
    for (const ::PanelSide side : {::PanelSide::Left, ::PanelSide::Right})
        if (const auto half = GetCurrentSubpanel(side))
            if (const auto title = half->GetObject().Find("title"))
                title->SetActive(!hasTabs[int32_t(side)] && title->Find("text")->IsActive());
}

void VillageSubpanels::ExternalHide() {
    if (UIManager::SubpanelsContainer) UIManager::SubpanelsContainer.Instance()->HidePanel();
}

// ---- Loading

VillageBuildingSubpanel* VillageSubpanels::Find(::SubpanelType type, ::PanelSide side) const {
    const auto* found = m_subpanels.Find(
        [&](const auto& half) { return half && half->SubpanelType() == type && half->PanelSide() == side; });
    return found ? found->Get() : nullptr;
}

static void Discard(const Handle<Half>& half, FirstError& errors) {
    if (!half) return;
    // A half whose initialization failed may not be inited, so DeInit is conditional. An exception
    // from it is kept in errors, and the object is destroyed all the same.
    if (half->IsInited()) errors.Try([&] { half->DeInit(); });
    engine::Destroy(half->GetObject());
}

VillageBuildingSubpanel& VillageSubpanels::Get(::SubpanelType type, ::PanelSide side) {
    if (Half* loaded = Find(type, side)) return *loaded;
    const auto half = AssetProvider::Instance().LoadSceneObject<Half>(PathOf(type), {}, {.Enabled = false});
    FirstError errors;
    // Place comes before InitSync because Prepare reads Parent. The half is registered last, so
    // Find never returns one that failed to initialize. After a failure the half is discarded and
    // Throw reports the first error, so the return is reached only on success.
    if (!errors.Try([&] {
            Place(*half, type, side);
            half->InitSync(Camera());
            OnSubpanelLoaded(*half);
        }))
        Discard(half, errors);
    errors.Throw();
    return *half;
}

/// If the half is already loading, returns the same task.
VillageSubpanels::Task<Handle<Half>> VillageSubpanels::GetAsync(::SubpanelType type, ::PanelSide side,
                                                                base::CancellationToken token) {
    if (Half* loaded = Find(type, side)) return Handle<Half>(*loaded);
    const auto load = m_loadTasks.find({type, side});
    // Only a running task is shared, and it keeps the token of its first caller. A completed task
    // whose half isn't found, for example after a failed request, is replaced by a new load, so
    // the player can try again.
    if (load != m_loadTasks.end() && !load->second.IsCompleted()) return load->second;
    return m_loadTasks.insert_or_assign({type, side}, Load(type, side, std::move(token))).first->second;
}

VillageSubpanels::Task<Handle<Half>> VillageSubpanels::Load(::SubpanelType type, ::PanelSide side,
                                                            base::CancellationToken token) {
    const UIBlock block(UISpin::Mode::Immediate);
    Handle<Half> half;
    std::exception_ptr error;
    try {
        half = co_await AssetProvider::Instance().LoadSceneObjectAsync<Half>(PathOf(type), {}, {.Enabled = false});
        // The token is checked after each wait, because the request may have been cancelled
        // meanwhile. The exception leads to the catch below, and the half is discarded there
        // instead of being registered.
        token.ThrowIfCancellationRequested();
        Place(*half, type, side);
        co_await EngineAsync::Run(half->InitAsync(Camera()));
        token.ThrowIfCancellationRequested();
        if (!Find(type, side)) { // it may have been loaded synchronously by now
            OnSubpanelLoaded(*half);
            co_return half;
        }
    } catch (...) {
        error = std::current_exception();
    }
    FirstError errors;
    // Reached after an error, or when a synchronous Get registered the same type and side during
    // the wait. In the second case this copy is dropped and the registered half is returned.
    Discard(half, errors);
    if (!error) co_return Find(type, side);
    // A request failure becomes null, on which LoadAndShow falls back to the other half. Anything
    // else goes on to whoever awaits the task.
    if (!ZR_Client::IsRequestFailure(error)) std::rethrow_exception(error);
    co_return nullptr;
}

void VillageSubpanels::Place(Half& half, ::SubpanelType type, ::PanelSide side) {
    // Type and side form the key that Find compares, so they must be set before the half is
    // registered.
    half._subpanelType = type;
    half.m_panelSide = side;
    half.Parent = *this;
    half.GetObject().SetParent(GetHolderBySide(side), engine::Keep::LocalTransform);
}

void VillageSubpanels::OnSubpanelLoaded(Half& half) {
    AddSubpanel(half);
    m_frames.AddSubpanel(half);
    m_subpanels.Add(half);
}

void VillageSubpanels::DeInitSubpanel(Subpanel& subpanel) {
    // The frames let go of the half before the base class deinitializes it.
    m_frames.RemoveSubpanel(subpanel);
    SubpanelContainer::DeInitSubpanel(subpanel);
}

// ---- Gamepad

void VillageSubpanels::ActivateSubpanel(engine::SceneObject& holder) {
    if (const auto half = engine::As<Half>(CurrentSubpanel(holder)); half && m_gamepad)
        half->SelectStartItem(*m_gamepad);
}

/// Does nothing until all halves are loaded and shown.
void VillageSubpanels::SelectGamepadPanel() {
    const auto isAppearing = [](const auto& half) { return !IsShow(half->State()); };
    // Runs each time a half finishes appearing. With two halves, the first call normally stops
    // here because the other isn't shown yet, and the last one gets through.
    if (!m_gamepad || IsNextSubpanelExists() || CurrentSubpanels().Exists(isAppearing)) return;
    // A half that is still loading will lead back here, either when it has appeared or from
    // LoadAndShow when its load gives null.
    if (std::ranges::any_of(m_loadTasks, [](const auto& load) { return !load.second.IsCompleted(); })) return;
    const auto getStartItem = [this](const Handle<engine::SceneObject>& holder) {
        const auto half = engine::As<Half>(CurrentSubpanel(*holder));
        return half ? half->StartGamepad() : nullptr;
    };
    // The declarations are evaluated from left to right, so start can use right. The left half is
    // asked only if the right one is absent or has no start item.
    const auto right = getStartItem(m_rightHolder), start = right ? right : getStartItem(m_leftHolder);
    m_gamepad->SetStartItem(start);
    // The start item is updated in any case, but an item that the player has already selected
    // isn't taken away.
    if (!UIManager::Instance().Processors()->Joystick->CurrentItem()) m_gamepad->SelectItem(start);
}

// ---- Showing

Duskel::Async::FireAndForget VillageSubpanels::LoadAndShow(::SubpanelType type, ::PanelSide side,
                                                           std::function<void(Half&)> callback) {
    const auto token = Token();
    const auto half = co_await GetAsync(type, side, token);
    // GetAsync can return a half even though this token was cancelled, for example when it joined
    // a load with another token. Nothing may be shown then.
    if (token.IsCancellationRequested()) co_return;
    if (!half) co_return SelectGamepadPanel(); // select the other half
    TryShowSubpanel(GetHolderBySide(side), *half);
    callback(*half);
}

void VillageSubpanels::Reopen(::PanelSide side, ::SubpanelType type) {
    ShowSubPanel(GetHolderBySide(side), GetPanel(type, side));
}

void VillageSubpanels::TryShowSubpanel(engine::SceneObject& holder, Subpanel& subpanel) {
    // A visible half is left as it is. Reopen calls ShowSubPanel directly to get around this
    // check.
    if (!IsVisible(subpanel.State())) ShowSubPanel(holder, subpanel);
}

/// If the gamepad is in the old half, it moves to the new one.
void VillageSubpanels::ShowSubPanel(engine::SceneObject& holder, Subpanel& subpanel) {
    UpdateArsenalTabs(holder, subpanel);
    if (m_panelDummy) m_panelDummy->SetActive(true);
    // The old half must be examined before the base class replaces it. The holder is remembered
    // because the new half can take the selection only in OnSetNextPanel.
    const auto current = engine::As<Half>(CurrentSubpanel(holder));
    if (current && current->IsGamepadSelected()) {
        m_needSelectHolder = holder;
        if (m_gamepad) m_gamepad->SelectItem(nullptr);
    }
    SubpanelContainer::ShowSubPanel(holder, subpanel);
}

void VillageSubpanels::OnSetNextPanel(engine::SceneObject& holder, Subpanel& subpanel) {
    SubpanelContainer::OnSetNextPanel(holder, subpanel);
    UpdateTitles();
    // A switch on the other side leaves the request pending. If the gamepad was in the left half,
    // a new right half doesn't take the selection.
    if (m_needSelectHolder != Handle(holder)) return;
    m_needSelectHolder = nullptr;
    const auto* half = dynamic_cast<const Half*>(&subpanel);
    if (const auto start = half ? half->StartGamepad() : nullptr; start && m_gamepad) m_gamepad->SelectItem(start);
}

// ---- Tabs of the great hall

void VillageSubpanels::UpdateArsenalTabs(const engine::SceneObject& holder, const Subpanel& next) {
    // The holder is compared by address, and any holder other than the left one counts as the
    // right.
    const auto& tabs = &holder == m_leftHolder.Get() ? m_arsenalLeftTabGroup : m_arsenalRightTabGroup;
    ShowTabs(tabs, HasArsenalTabs(next));
}

bool VillageSubpanels::HasArsenalTabs(const Subpanel& next) {
    if (!BuildingPanel::IsIn(VillageBuildingType::GreatHall)) return false;
    // ArsenalCharacter, for example, gets no tabs, while ArsenalCharacters goes on to the check
    // below. A subpanel that isn't a VillageBuildingSubpanel passes too.
    if (const auto* half = dynamic_cast<const Half*>(&next); half && !half->HasArsenalTabs()) return false;
    const auto& village = Village();
    // Tabs need a raid that is available or at least one raid character. With no raid and a count
    // of 0 they stay hidden.
    return village.IsRaidAvalible() || village.VillageBuildingsController->Arsenal().RaidCharactersCount() > 0;
}
