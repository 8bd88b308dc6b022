#pragma once

#include "async/Task.h"
#include "screens/shared/halves/Halves.h"
#include "ui/navigation/GamepadFrames.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/screens/SubpanelContainer.h"

namespace ZR_MultiplayerCore {
struct CmdGetPlayerStatisticInfoAnswerDesc;
}
class VillageProcess;

/// The screen with two halves side by side, on which the village's buildings show what the player does there. It loads
/// each half when it is first asked for, and lets it go when it hides.
///
/// A half is a template in templates/scripts/ui/panels/VillageSubpanels/ that is named as its SubpanelType. No other
/// list knows it.
///
///     VillageSubpanels::Open([](VillageSubpanels& halves) { halves.ShowStartSmith(); });
class VillageSubpanels final : public SubpanelContainer, public IBuildingPanel {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using FireAndForget = Duskel::Async::FireAndForget;
    using Half = VillageBuildingSubpanel;

    /// None while another screen is shown, or none.
    static VillageSubpanels* Current();
    /// Shows it, and then calls back.
    static void Open(std::function<void(VillageSubpanels&)> show);
    /// The same in that building. The player is led there first, from wherever he is.
    static void OpenIn(VillageBuildingType building, std::function<void(VillageSubpanels&)> show);
    static void OpenTrader(KnorrPanelState state) {
        OpenIn(VillageBuildingType::Knorr, [state](VillageSubpanels& halves) { halves.ShowStartKnorr(state); });
    }

    ActionNative<Half&> EventSubpanelDeInited;
    engine::Handle<Half> LastSubpanel; ///< that was hidden last

    // ---- The halves. The same type can be there once for each side.

    /// Where their templates lie.
    static inline std::string Folder = PanelTypeExt::GetFolder("VillageSubpanels");
    /// Loads it now, unless it is there. Throws std::bad_cast when it is no T.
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
    void ShowSubpanelAsync(SubpanelType type, PanelSide side,
                           std::type_identity_t<std::function<void(T&)>> callback = nullptr) {
        ShowLater(type, side, [callback](Half& half) {
            if (callback) callback(dynamic_cast<T&>(half));
        });
    }
    /// Shows a half, unless it is to be seen already.
    void ShowSubPanel(PanelSide side, SubpanelType type) {
        TryShowSubpanel(GetHolderBySide(side), GetPanel(type, side));
    }
    using SubpanelContainer::ShowSubPanel;
    void ShowSubPanel(engine::SceneObject& holder, Subpanel& subpanel) override;
    void TryShowSubpanel(engine::SceneObject& holder, Subpanel& subpanel);

    engine::SceneObject& GetHolderBySide(PanelSide side) const {
        return side == PanelSide::Right ? *m_rightHolder : *m_leftHolder;
    }
    /// None in an empty holder.
    engine::Handle<Subpanel> GetCurrentSubpanel(PanelSide side) const { return CurrentSubpanel(GetHolderBySide(side)); }

    // ---- The ways in, by building. Those without arguments are for templates too: see SubpanelOpener.

    void ShowStartSmith();
    void ShowEquipment(PanelSide side);
    void SmithRecipeSelected(const ZR_Core::RecipeDesc& recipe);
    void SmithEquipmentItemSelected(const ZR_Core::EquipmentItemDesc& reforged);
    /// Nothing for one that is no smith's.
    void ShowProcess(VillageProcess* process);
    void ShrineRuneSelected();

    void ShowStartKnorr(KnorrPanelState state);
    void ShowKnorrMaterialsStore() { ShowSubPanel(PanelSide::Right, SubpanelType::KnorrMaterialStore); }
    void ShowKnorrRunesStore() { ShowSubPanel(PanelSide::Right, SubpanelType::KnorrRunesStore); }
    KnorrPanelState CurrentKnorrToggleState() const noexcept { return m_currentKnorrState; }

    void ShowStartShipyard(ShipyardPanelState state);
    void ShowShipyardHeadsStore();
    void ShowShipyardDrakkarStore();
    void ForceChangeShipyardState();

    void ShowStartArsenalFrom(CharactersSubpanelOpenSourceType source);
    void ShowStartArsenal() { ShowStartArsenalFrom(CharactersSubpanelOpenSourceType::None); }
    void ShowStartArsenalRaid();
    void ShowStartArsenalForEquip();
    /// The half of the tab that is on, in the great hall.
    void ShowActiveTab(PanelSide side);
    /// Shows the list of a tab. If the other half has the same list, it turns to its other tab.
    void ShowArsenalTab(PanelSide side, SubpanelType list);
    void ShowCharacter(const ZR_Core::CharacterDesc& character, PanelSide side);
    void ShowOtherCharacter(const ZR_Core::CharacterDesc& character, const base::Ref<HeroesOfPlayer>& heroes,
                            bool isOtherPlayer);
    void ShowCharacterView(const ZR_Core::ICharacterInfo& character, PanelSide side, CharacterSource source);
    void ShowOtherCharacterView(const ZR_Core::CharacterDesc& character, const base::Ref<HeroesOfPlayer>& heroes);
    void ShowStoreCharacter(const ZR_Core::StoreCharacterInfo& character);
    /// Throws AssertionException for all heroes when the player has them already.
    void ShowComicsBundleInfo(ComicsBundleType bundle);
    /// Nothing while the tutorial leads the player.
    void ShowEquipmentInfo(const ShownEquipment& equipment, PanelSide side);
    /// Back from an info.
    void ShowGlyphInfoPreviousPanel(Half& previous, PanelSide side) { ShowSubPanel(GetHolderBySide(side), previous); }

    void ShowProfileFull(bool showWithNameArrow);
    void ShowProfile();
    void ShowAccount();
    void ForceShowAccount(bool showWithMailArrow);
    void ShowChangeAvatar();
    void ShowChangePassword(ChangePasswordState state);
    ProfileTabType CurrentProfileTabType() const noexcept { return m_currentProfileTab; }

    // The player's own statistics, and somebody's.
    void ShowPlayerStatistics(ClosedPanelType closedPanel);
    void ShowPlayerStatistics(StatisticsOpenerType opener) { ShowPlayerStatistics(GetClosedPanelByOpenerType(opener)); }
    void ShowStatistics(StatisticsOpenerType opener,
                        const ZR_MultiplayerCore::CmdGetPlayerStatisticInfoAnswerDesc& answer);
    void ShowStartStatistics(const ShownStatistics& statistics, const base::Ref<HeroesOfPlayer>& heroes,
                             ClosedPanelType closedPanel);
    void ShowPlayerStatisticsSubpanel(const ShownStatistics& statistics, ClosedPanelType closedPanel);
    void ShowArsenalOtherCharacters(const base::Ref<HeroesOfPlayer>& heroes, bool isOtherPlayer);
    /// Shows them once more, as they were loaded.
    void ShowPlayerStatisticsSubpanel();
    void SetClosedStatisticPanel(ClosedPanelType type);
    static ClosedPanelType GetClosedPanelByOpenerType(StatisticsOpenerType opener);
    /// Asks the host, while input is blocked. A request that fails changes nothing.
    static void ShowStatistics(Panel& source, StatisticsOpenerType opener, int32_t accountID,
                               std::function<void()> onLoaded = nullptr);
    /// Shows them to a caller who waits, and hears of failures.
    static Task<> ShowStatisticsAsync(int32_t playerID, StatisticsOpenerType opener, base::CancellationToken token);

    // ---- The building

    base::Ptr<VillageBuilding> Building() const override { return m_currentBuilding; }
    void SetBuilding(base::Ptr<VillageBuilding> building);

    // ---- The screen

    void Show() override;
    void Hide() override;
    /// Hides the tabs above the halves.
    void HideAllTabs();
    /// The whole screen goes.
    void ExternalHide();
    const engine::Handle<GamepadPanelBehaviour>& Gamepad() const noexcept { return m_gamepad; }
    /// A half has come. Where nobody has chosen one for the gamepad, it begins in the right one.
    void PlaceGamepad();
    // The gamepad begins in that half.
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

    /// Shows a half anew, also one that is to be seen already.
    void ShowAnew(PanelSide side, SubpanelType type);
    Half* Find(SubpanelType type, PanelSide side) const;
    Half& Get(SubpanelType type, PanelSide side);
    Task<engine::Handle<Half>> GetAsync(SubpanelType type, PanelSide side, base::CancellationToken token);
    Task<engine::Handle<Half>> Load(SubpanelType type, PanelSide side, base::CancellationToken token);
    FireAndForget ShowLater(SubpanelType type, PanelSide side, std::function<void(Half&)> callback);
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
    engine::Handle<engine::SceneObject> m_panelDummy; // comes with the first half, and stays
    engine::Handle<ZR_Client::UI::Common::GamepadTabGroup> m_arsenalLeftTabGroup, m_arsenalRightTabGroup;
    engine::Handle<UIToggleGroupBehaviour> _knorrToggleGroupBehaviour, _profileToggleGroupBehaviour;

    GamepadFrames m_frames{m_gamepad};
    BXList<engine::Handle<Half>> m_subpanels;          // that were loaded since the screen is shown
    std::map<Key, Task<engine::Handle<Half>>> m_loads; // under way, or done
    base::Ptr<VillageBuilding> m_currentBuilding;
    engine::Handle<engine::SceneObject> m_needSelectHolder; // its next half gets the gamepad
    KnorrPanelState m_currentKnorrState{};                  // of the tab that was chosen last
    ProfileTabType m_currentProfileTab{};                   // the same
};
