#pragma once

#include "async/Task.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "ui/navigation/GamepadFrames.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/screens/SubpanelContainer.h"

namespace ZR_MultiplayerCore {
struct CmdGetPlayerStatisticInfoAnswerDesc;
}
class VillageProcess;

/// The screen with two halves side by side, used by most buildings of the village. Each half is loaded when it is first
/// needed, and unloaded when the screen is hidden.
///
/// The template of a half is in templates/scripts/ui/panels/VillageSubpanels/ and has the name of its SubpanelType.
/// Halves needn't be registered anywhere else.
///
///     VillageSubpanels::Open([](VillageSubpanels& halves) { halves.ShowStartSmith(); });
class VillageSubpanels final : public SubpanelContainer, public IBuildingPanel {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using FireAndForget = Duskel::Async::FireAndForget;
    using Half = VillageBuildingSubpanel;

    /// Returns null if the screen isn't shown.
    static VillageSubpanels* Current();
    /// Opens the screen, then calls `show`.
    static void Open(std::function<void(VillageSubpanels&)> show);
    /// Takes the player to the building from any screen, then opens the halves and calls `show`.
    static void OpenIn(VillageBuildingType building, std::function<void(VillageSubpanels&)> show);
    static void OpenTrader(KnorrPanelState state) {
        OpenIn(VillageBuildingType::Knorr, [state](VillageSubpanels& subpanels) { subpanels.ShowStartKnorr(state); });
    }

    ActionNative<Half&> EventSubpanelDeInited;
    engine::Handle<Half> LastSubpanel; ///< the half that was hidden last

    // ---- Halves. Each type can exist once per side.

    /// The folder of the templates.
    static inline std::string Folder = PanelTypeExt::GetFolder("VillageSubpanels");
    /// Loads the half synchronously if necessary. Throws std::bad_cast if it isn't a T.
    template <class T = Half> T& GetPanel(SubpanelType type, PanelSide side) {
        return dynamic_cast<T&>(Get(type, side));
    }
    /// Loads the half in the background, with input blocked. Returns null if the request was cancelled or failed.
    template <class T = Half>
    Task<engine::Handle<T>> GetPanelAsync(SubpanelType type, PanelSide side, base::CancellationToken token) {
        co_return engine::As<T>(co_await GetAsync(type, side, std::move(token)));
    }
    /// Loads and shows the half, then calls `callback`.
    template <class T = Half>
    void ShowSubpanelAsync(SubpanelType type, PanelSide side,
                           std::type_identity_t<std::function<void(T&)>> callback = nullptr) {
        LoadAndShow(type, side, [callback](Half& half) {
            if (callback) callback(dynamic_cast<T&>(half));
        });
    }
    /// Shows the half if it isn't visible yet.
    void ShowSubPanel(PanelSide side, SubpanelType type) {
        TryShowSubpanel(GetHolderBySide(side), GetPanel(type, side));
    }
    using SubpanelContainer::ShowSubPanel;
    void ShowSubPanel(engine::SceneObject& holder, Subpanel& subpanel) override;
    void TryShowSubpanel(engine::SceneObject& holder, Subpanel& subpanel);

    engine::SceneObject& GetHolderBySide(PanelSide side) const {
        return side == PanelSide::Right ? *m_rightHolder : *m_leftHolder;
    }
    /// Returns null if the holder is empty.
    engine::Handle<Subpanel> GetCurrentSubpanel(PanelSide side) const { return CurrentSubpanel(GetHolderBySide(side)); }

    // ---- Operations, by building. Templates can call those without arguments: see SubpanelOpener.

    void ShowStartSmith();
    void ShowEquipment(PanelSide side); ///< the inventory; always called with Left
    void SmithRecipeSelected(const ZR_Core::RecipeDesc& recipe);
    void SmithEquipmentItemSelected(const ZR_Core::EquipmentItemDesc& reforged);
    /// Does nothing if it isn't a smithing process.
    void ShowProcess(VillageProcess* process);
    void ShrineRuneSelected(); ///< only reports an error, because the shrine has no halves

    void ShowStartKnorr(KnorrPanelState state);
    void ShowKnorrMaterialsStore() { ShowSubPanel(PanelSide::Right, SubpanelType::KnorrMaterialStore); }
    void ShowKnorrRunesStore() { ShowSubPanel(PanelSide::Right, SubpanelType::KnorrRunesStore); }
    KnorrPanelState CurrentKnorrToggleState() const noexcept { return m_currentKnorrState; }

    void ShowStartShipyard(ShipyardPanelState state);
    void ShowShipyardHeadsStore();
    void ShowShipyardDrakkarStore();
    void ForceChangeShipyardState(); ///< selects the tab of the ship

    void ShowStartArsenalFrom(CharactersSubpanelOpenSourceType source);
    void ShowStartArsenal() { ShowStartArsenalFrom(CharactersSubpanelOpenSourceType::None); }
    void ShowStartArsenalRaid();
    void ShowStartArsenalForEquip();
    /// Shows the half of the selected tab in the great hall. If this side describes a character, returns to the half
    /// that was shown before.
    void ShowActiveTab(PanelSide side);
    /// Shows the list of a tab. If the other half shows the same list, that half switches to its other tab.
    void ShowArsenalTab(PanelSide side, SubpanelType list);
    void ShowCharacter(const ZR_Core::CharacterDesc& character, PanelSide side);
    /// For heroes on a statistics page, which can be the local player's own: `isOtherPlayer` is false then.
    void ShowOtherCharacter(const ZR_Core::CharacterDesc& character, const base::Ref<PlayerHeroes>& heroes,
                            bool isOtherPlayer);
    void ShowCharacterView(const ZR_Core::ICharacterInfo& character, PanelSide side, CharacterSource source);
    void ShowOtherCharacterView(const ZR_Core::CharacterDesc& character, const base::Ref<PlayerHeroes>& heroes);
    void ShowStoreCharacter(const ZR_Core::StoreCharacterInfo& character);
    /// Throws AssertionException for the bundle of all characters if the player already has them.
    void ShowComicsBundleInfo(ComicsBundleType bundle);
    /// Does nothing while a tutorial is running.
    void ShowEquipmentInfo(const ShownEquipment& equipment, PanelSide side);
    /// Returns from the item info to the previous half.
    void ShowGlyphInfoPreviousPanel(Half& previous, PanelSide side) { ShowSubPanel(GetHolderBySide(side), previous); }

    void ShowProfileFull(bool showWithNameArrow);
    void ShowProfile();
    void ShowAccount();
    void ForceShowAccount(bool showWithMailArrow);
    void ShowChangeAvatar();
    void ShowChangePassword(ChangePasswordState state);
    ProfileTabType CurrentProfileTabType() const noexcept { return m_currentProfileTab; }

    /// Shows the local player's statistics. Closing them opens `closedPanel`.
    void ShowPlayerStatistics(ClosedPanelType closedPanel);
    void ShowPlayerStatistics(StatisticsOpenerType opener) { ShowPlayerStatistics(GetClosedPanelByOpenerType(opener)); }
    /// Shows the statistics of the player in the answer.
    void ShowStatistics(StatisticsOpenerType opener,
                        const ZR_MultiplayerCore::CmdGetPlayerStatisticInfoAnswerDesc& answer);
    void ShowStartStatistics(const ShownStatistics& statistics, const base::Ref<PlayerHeroes>& heroes,
                             ClosedPanelType closedPanel);
    void ShowPlayerStatisticsSubpanel(const ShownStatistics& statistics, ClosedPanelType closedPanel);
    void ShowArsenalOtherCharacters(const base::Ref<PlayerHeroes>& heroes, bool isOtherPlayer);
    /// Shows the statistics that were loaded last.
    void ShowPlayerStatisticsSubpanel();
    void SetClosedStatisticPanel(ClosedPanelType type);
    static ClosedPanelType GetClosedPanelByOpenerType(StatisticsOpenerType opener);
    /// Loads the statistics from the host, with input blocked. Does nothing if the request fails.
    static void ShowStatistics(Panel& source, StatisticsOpenerType opener, int32_t accountID,
                               std::function<void()> onLoaded = nullptr);
    /// Like ShowStatistics, but the caller can wait for the result and handle errors.
    static Task<> ShowStatisticsAsync(int32_t playerID, StatisticsOpenerType opener, base::CancellationToken token);

    // ---- Building

    base::Ptr<VillageBuilding> Building() const override { return m_currentBuilding; }
    void SetBuilding(base::Ptr<VillageBuilding> building);

    // ---- Screen

    void Show() override;
    void Hide() override;
    /// Hides the tabs above the halves.
    void HideAllTabs();
    /// Closes the whole screen.
    void ExternalHide();
    const engine::Handle<GamepadPanelBehaviour>& Gamepad() const noexcept { return m_gamepad; }
    /// Called when a half has appeared. If the gamepad hasn't selected anything yet, selects the start item of the
    /// right half, or else that of the left half.
    void SelectGamepadPanel();
    // Moves the gamepad's selection to this half.
    void OnActivateLeftPanel() { ActivateSubpanel(*m_leftHolder); }
    void OnActivateRightPanel() { ActivateSubpanel(*m_rightHolder); }
    RECORD(VillageSubpanels)

private:
    using Key = std::pair<SubpanelType, PanelSide>;

    void OnInit() override;
    void DeInitSubpanel(Subpanel& subpanel) override;
    void OnSetNextPanel(engine::SceneObject& holder, Subpanel& subpanel) override;

    void ShowShipyardStore(ShipyardPanelState state, SubpanelType store);
    static bool IsFirstItemForRaid();
    void OnKnorrToggleChanged(UIToggleBehaviour& toggle);
    void OnProfileToggleChanged(UIToggleBehaviour& toggle);

    /// Shows the half even if it is already visible, which refreshes it.
    void Reopen(PanelSide side, SubpanelType type);
    Half* Find(SubpanelType type, PanelSide side) const;
    Half& Get(SubpanelType type, PanelSide side);
    Task<engine::Handle<Half>> GetAsync(SubpanelType type, PanelSide side, base::CancellationToken token);
    Task<engine::Handle<Half>> Load(SubpanelType type, PanelSide side, base::CancellationToken token);
    FireAndForget LoadAndShow(SubpanelType type, PanelSide side, std::function<void(Half&)> callback);
    void Place(Half& half, SubpanelType type, PanelSide side);
    void OnSubpanelLoaded(Half& half);

    void ActivateSubpanel(engine::SceneObject& holder);
    void ShowTabs(const engine::Handle<UIToggleGroupBehaviour>& tabs, bool areShown);
    void UpdateTitles();
    void UpdateArsenalTabs(const engine::SceneObject& holder, const Subpanel& next);
    static bool HasArsenalTabs(const Subpanel& next);
    void OnBuildingChanged() { EventBuildingChanged.SafeInvoke(*this); }

    engine::Handle<GamepadPanelBehaviour> m_gamepad;
    engine::Handle<engine::SceneObject> m_leftHolder, m_rightHolder;
    engine::Handle<engine::SceneObject> m_panelDummy; // the dark background, shown with the first half
    engine::Handle<ZR_Client::UI::Common::GamepadTabGroup> m_arsenalLeftTabGroup, m_arsenalRightTabGroup;
    engine::Handle<UIToggleGroupBehaviour> _knorrToggleGroupBehaviour, _profileToggleGroupBehaviour;

    GamepadFrames m_frames{m_gamepad};
    BXList<engine::Handle<Half>> m_subpanels;              // loaded since the screen was opened
    std::map<Key, Task<engine::Handle<Half>>> m_loadTasks; // running or completed
    base::Ptr<VillageBuilding> m_currentBuilding;
    engine::Handle<engine::SceneObject> m_needSelectHolder; // its next half gets the gamepad's selection
    KnorrPanelState m_currentKnorrState{};                  // of the tab that was selected last
    ProfileTabType m_currentProfileTab{};                   // of the tab that was selected last
};
