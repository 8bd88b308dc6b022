#pragma once

#include "async/Task.h"
#include "screens/shared/VillageBuildingSubpanel.h"
#include "ui/screens/SubpanelContainer.h"
#include "ui/toggles/UITabBehaviour.h"

/// The screen with two halves side by side, on which the village's buildings show what the player does there. It loads
/// each half when it is first asked for, and lets it go when it hides.
///
/// A half is a template in templates/scripts/ui/panels/VillageSubpanels/ that is named as its SubpanelType. No other
/// list knows it.
///
///     ShowSubPanel(PanelSide::Right, SubpanelType::SmithSchemes);
///     GetPanel<EquipmentInfoSubpanel>(SubpanelType::SmithEquipmentInfo, PanelSide::Left).SetItem(item);
///     ShowSubpanelAsync<KnorrCardsStoreSubpanel>(SubpanelType::KnorrCardsStore, PanelSide::Right);
class VillageSubpanels final : public SubpanelContainer, public IBuildingPanel {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using FireAndForget = Duskel::Async::FireAndForget;
    using Half = VillageBuildingSubpanel;

    ActionNative<Half&> EventSubpanelDeInited;
    engine::Handle<Half> LastSubpanel; ///< that was hidden last

    // ---- The halves. The same type can be there once for each side.

    /// False until somebody has made it: a button that leads there isn't shown.
    static bool Exists(SubpanelType type);
    /// Loads it now, unless it is there. Throws ArgumentException when it doesn't exist, std::bad_cast when it is no T.
    template <class T = Half> T& GetPanel(SubpanelType type, PanelSide side) {
        return dynamic_cast<T&>(Get(type, side));
    }
    /// In the background, while input is blocked. None when it was cancelled, or there was no answer.
    template <class T = Half>
    Task<engine::Handle<T>> GetPanelAsync(SubpanelType type, PanelSide side, base::CancellationToken token) {
        co_return engine::As<T>(co_await GetAsync(type, side, std::move(token)));
    }
    /// Shows it as soon as it is loaded, and then calls back.
    template <class T = Half>
    void ShowSubpanelAsync(SubpanelType type, PanelSide side, std::function<void(T&)> callback = nullptr) {
        CheckExists(type);
        ShowLater(type, side, [callback](Half& half) {
            if (callback) callback(dynamic_cast<T&>(half));
        });
    }
    void ShowSubPanel(PanelSide side, SubpanelType type) {
        TryShowSubpanel(GetHolderBySide(side), GetPanel(type, side));
    }
    using SubpanelContainer::ShowSubPanel;
    void ShowSubPanel(engine::SceneObject& holder, Subpanel& subpanel) override;
    /// Unless it is to be seen already.
    void TryShowSubpanel(engine::SceneObject& holder, Subpanel& subpanel);

    engine::SceneObject& GetHolderBySide(PanelSide side) const {
        return side == PanelSide::Right ? *m_rightHolder : *m_leftHolder;
    }
    /// None in an empty holder.
    engine::Handle<Subpanel> GetCurrentSubpanel(PanelSide side) const { return CurrentSubpanel(GetHolderBySide(side)); }

    // ---- The building

    base::Ptr<VillageBuilding> Building() const override { return m_currentBuilding; }
    void SetBuilding(base::Ptr<VillageBuilding> building);

    // ---- The screen

    void Show() override;
    void Hide() override;
    /// Those above the halves.
    void HideAllTabs();
    /// The whole screen goes.
    void ExternalHide();
    const engine::Handle<GamepadPanelBehaviour>& Gamepad() const noexcept { return m_gamepad; }
    // The gamepad begins in that half.
    void OnActivateLeftPanel() { ActivateSubpanel(*m_leftHolder); }
    void OnActivateRightPanel() { ActivateSubpanel(*m_rightHolder); }
    RECORD(VillageSubpanels)

private:
    using Key = std::pair<SubpanelType, PanelSide>;

    void OnInit() override;
    void DeInitSubpanel(Subpanel& subpanel) override;
    void OnSetNextPanel(engine::SceneObject& holder, Subpanel& subpanel) override;

    static void CheckExists(SubpanelType type);
    Half* Find(SubpanelType type, PanelSide side) const;
    Half& Get(SubpanelType type, PanelSide side);
    Task<engine::Handle<Half>> GetAsync(SubpanelType type, PanelSide side, base::CancellationToken token);
    Task<engine::Handle<Half>> Load(SubpanelType type, PanelSide side, base::CancellationToken token);
    FireAndForget ShowLater(SubpanelType type, PanelSide side, std::function<void(Half&)> callback);
    void Place(Half& half, SubpanelType type, PanelSide side);
    void OnSubpanelLoaded(Half& half);
    void OnSubpanelBehaviourRegistered(::Panel& panel, UIBehaviourBase& behaviour);
    void OnSubpanelBehaviourDeregistered(::Panel& panel, UIBehaviourBase& behaviour);

    void ActivateSubpanel(engine::SceneObject& holder);
    void UpdateArsenalTabs(const engine::SceneObject& holder, const Subpanel& next);
    bool HasArsenalTabs(const Subpanel& next) const;
    void OnBuildingChanged() { EventBuildingChanged.SafeInvoke(*this); }

    engine::Handle<GamepadPanelBehaviour> m_gamepad;
    engine::Handle<engine::SceneObject> m_leftHolder, m_rightHolder;
    engine::Handle<engine::SceneObject> m_panelDummy; // comes with the first half, and stays
    engine::Handle<UITabGroupBehaviour> m_arsenalLeftTabGroup, m_arsenalRightTabGroup;
    engine::Handle<UIToggleGroupBehaviour> _knorrToggleGroupBehaviour, _profileToggleGroupBehaviour;

    BXList<engine::Handle<Half>> m_subpanels;          // that were loaded since the screen is shown
    std::map<Key, Task<engine::Handle<Half>>> m_loads; // under way, or done
    base::Ptr<VillageBuilding> m_currentBuilding;
    engine::Handle<engine::SceneObject> m_needSelectHolder; // its next half gets the gamepad
};
