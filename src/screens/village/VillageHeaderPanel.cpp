#include "screens/village/VillageHeaderPanel.h"

#include "app/assets/AssetPathProvider.h"
#include "app/profile/Profile.h"
#include "app/utils/Utils.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/VillageHandlers.h"
#include "engine/app/Application.h"
#include "protocol/metagame/Account.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/subpanels/BackButton.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "screens/village/FlyingRewards.h"
#include "screens/village/KnorrSacksCounterBehaviour.h"
#include "screens/village/LeagueProgressBehaviour.h"
#include "screens/village/SwitchBuildingBehaviour.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/UIVillageFrontend.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageBuildingsController.h"

using engine::Handle;

DESCRIBE(VillageHeaderPanel, Base<Panel>, m_backButton, m_closeButton, m_showMenuButton, m_placeMenuButton,
         m_escapeInputableButton, m_switchBuildingActiveOnVillage, m_titleButton, m_buttonBackOrExitBlockRules,
         m_switchBuilding, _buildingUpgradeBehaviour, m_playerInfoBlock, m_league, m_resourcesSacksCounter,
         m_flyingRewards, m_communicationsBar, _profileAvatar, _ringIcon, m_syncronizerColors, m_tagMaterialPuckages,
         m_tagRunePuckages, m_playerInfoDummies, m_disableInBuildingsObjects, m_buildingInfoDummy, _profileDummy,
         _profileAvatarDummy, _profileGroupViewDummy, m_drakkarSprite, m_xmasHeader, m_headerUIElementsGroup,
         m_headerOffsetForHideFromScreen, _buildingStartSoundItem, OPERATION(OnBackButtonClick),
         OPERATION(OnCloseButtonClick), OPERATION(OnEscapeButtonClick), OPERATION(OnLevelClick),
         OPERATION(OnLeaguesButtonClick), OPERATION(OnTitleButtonClick), OPERATION(HideElements),
         OPERATION(ShowElements))

static PanelType GetPanelType(const ::Panel* panel) {
    const auto* screen = dynamic_cast<const ZRPanel*>(panel);
    return screen ? screen->PanelType() : PanelType::None;
}
static bool IsOnMain() {
    const auto* screens = UIVillageFrontend::Current();
    return screens && dynamic_cast<const IMainVillagePanel*>(screens->CurrentPanel().Get());
}
static bool HasGamepad() { return CursorController::Inited() && CursorController::Instance().IsGamepadPresent(); }
static void SetActive(const Handle<engine::SceneObject>& object, bool isActive) {
    if (object) object->SetActive(isActive);
}

// ---- Life cycle

void VillageHeaderPanel::OnInit() {
    const auto updateButtons = [this] {
        UpdateNavigationButtons(CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying));
    };
    if (const auto tutorial = BX::Core::SingletonManual<ZR_Client::ITutorialFlow>::Instance())
        m_subscriptions.Add(tutorial->EventPackagePlayingChanged, updateButtons);
    updateButtons();
    SubscribeToScreens();
    SubscribeToPlayer();
    UpdateTitleButton();
    UpdateProfile();
    UIMessageBoard::Instance().Prepare(UIMessageBoardType::QuitGame);
}

void VillageHeaderPanel::SubscribeToScreens() {
    if (auto* screens = UIVillageFrontend::Current())
        screens->StartShowedPanelCollection(Method<&VillageHeaderPanel::OnVillageFrontendPanelShow>(this),
                                            Method<&VillageHeaderPanel::OnVillageFrontendPanelHide>(this));
    if (auto* screens = SubpanelsContainer::Current()) {
        m_subscriptions.Add(screens->EventPanelShown, Method<&VillageHeaderPanel::OnSubpanelShown>(this));
        m_subscriptions.Add(screens->EventStartShow, Method<&VillageHeaderPanel::OnStartSubpanelShow>(this));
    }
    m_subscriptions.Add(m_switchBuilding->EventShow, [this](const auto&) { OnSwitchBuildingMenuChanged(true); });
    m_subscriptions.Add(m_switchBuilding->EventHide, [this](const auto&) { OnSwitchBuildingMenuChanged(false); });
    m_subscriptions.Add(m_switchBuilding->EventNavigationFailed, Method<&VillageHeaderPanel::ClearShortcut>(this));
}

void VillageHeaderPanel::SubscribeToPlayer() {
    m_subscriptions.Add(PlayerEvents().EventAvatarChanged, [this](const auto&) { UpdateProfile(); });
    m_subscriptions.Add(Profile::Instance().MiscSettings.EventVillageTitleDisplayChanged,
                        [this](bool) { UpdateTitleButton(); });
    m_subscriptions.Add(Buildings().Knorr().EventRingSetup, [this](VIPRingType) { UpdateRing(); });
    m_subscriptions.Add(Buildings().EventBuildingUpgradeStarted,
                        [this](VillageBuilding&) { _buildingStartSoundItem.TryPlay(*this); });
    m_subscriptions.Add(ZR_MultiplayerCore::CmdAllEpisodesOpened::EventExecute, [](const auto& command) {
        UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::AllCharacterEpisodesOpened,
                                               {.Args = {ToComicsBundleType(command->Type), /*cost*/ 0}});
    });
}

void VillageHeaderPanel::OnDeInit() {
    ClearShortcut();
    if (auto* screens = UIVillageFrontend::Current())
        screens->StopShowedPanelCollection(Method<&VillageHeaderPanel::OnVillageFrontendPanelShow>(this),
                                           Method<&VillageHeaderPanel::OnVillageFrontendPanelHide>(this));
    for (auto& rule : m_buttonBackOrExitBlockRules) rule.Cancel();
}

void VillageHeaderPanel::Show() {
    Panel::Show();
    for (const auto& button : {m_backButton, m_closeButton}) button->GetObject().SetActive(false);
    OnSwitchBuildingMenuChanged(false);
    ShowMainParts(/*isOnMain*/ true);
    ShowCommunicationsBar(true);
    SetUpgradeOwner(nullptr);
    SetBlockForClicks(false, nullptr, /*isSyncPos*/ false);
    m_playerInfoBlock->RefreshPlayerInfo();
    m_league->UpdateLeague();
    UpdateRing();
}

// ---- Current screen

/// True if another screen covers the village or is about to. If a building opens behind that screen, the header's
/// buttons don't change.
static bool IsVillageCovered() {
    const auto* const screens = SubpanelsContainer::Current();
    return screens && (screens->CurrentPanel() || screens->IsNextPanelLoading());
}

/// The shrine uses all the space below the header.
static bool HasSpaceForMessages(const ::Panel* building) { return GetPanelType(building) != PanelType::ShrinePanel; }

void VillageHeaderPanel::OnVillageFrontendPanelShow(IPanelContainer&, ::Panel& panel) {
    const bool isOnMain = dynamic_cast<const IMainVillagePanel*>(&panel);
    const bool isMenuOpen = m_switchBuilding->IsMenuOpened();
    const bool maySnow = Profile::Instance().MiscSettings.VillageSnowEffectsEnabled();
    SetActive(m_xmasHeader, isOnMain && maySnow && Utils::IsChristmas()); // no snow indoors
    if (!IsVillageCovered()) {
        m_backButton->GetObject().SetActive(false);
        m_closeButton->GetObject().SetActive(!isOnMain);
        m_switchBuildingActiveOnVillage->SetOn(!isOnMain && isMenuOpen);
        m_escapeInputableButton->SetOn(isOnMain && !isMenuOpen);
    }
    ShowMainParts(isOnMain);
    ShowCommunicationsBar(HasSpaceForMessages(&panel));
    SetUpgradeOwner(&panel);
    if (isOnMain) m_playerInfoBlock->RefreshPlayerInfo();
    m_league->UpdateLeague();
    for (const ObjectHandle& object : m_disableInBuildingsObjects) object->SetActive(isOnMain);
    SetActive(m_drakkarSprite,
              GetPanelType(&panel) == PanelType::DrakkarPanel && MultiPlayerManager::Instance().LobbyServerAvailable);
}

void VillageHeaderPanel::ShowMainParts(bool isOnMain) {
    for (const ObjectHandle& part : m_playerInfoDummies) part->SetActive(isOnMain);
    m_buildingInfoDummy->SetActive(!isOnMain);
}

void VillageHeaderPanel::SetUpgradeOwner(::Panel* panel) {
    _buildingUpgradeBehaviour->SetOwner(dynamic_cast<BuildingPanel*>(panel));
}

void VillageHeaderPanel::OnStartSubpanelShow() {
    for (const auto& button : {m_backButton, m_closeButton}) button->GetObject().SetActive(false);
    m_switchBuildingActiveOnVillage->SetOn(false);
    m_escapeInputableButton->SetOn(false);
    ShowCommunicationsBar(false);
}

/// `panel` is null if no screen covers the village any more.
void VillageHeaderPanel::OnSubpanelShown(const Screen& panel, bool) {
    using enum PanelType;
    const PanelType type = GetPanelType(panel.Get());
    const bool isMenuOpen = m_switchBuilding->IsMenuOpened();
    IsBack = false;
    m_closeButton->GetObject().SetActive(!panel && !IsOnMain());
    m_switchBuildingActiveOnVillage->SetOn(!panel && IsOnMain() && isMenuOpen);
    m_escapeInputableButton->SetOn(!panel && IsOnMain() && !isMenuOpen);
    const bool hasOwnBackButton = type == PlayerTitlePanel || type == LeaderboardsPanel || type == BattleSettingsPanel;
    m_backButton->GetObject().SetActive(panel && !hasOwnBackButton);
    const auto* const village = UIVillageFrontend::Current();
    ShowCommunicationsBar(!panel && village && HasSpaceForMessages(village->CurrentPanel().Get()));
    SetActive(_profileDummy, type != VillageSubpanels);
    for (const ObjectHandle& part : {_profileAvatarDummy, _profileGroupViewDummy})
        SetActive(part, !panel || type == BattleSettingsPanel);
    m_league->UpdateLeague();
    UpdateRing();
}

void VillageHeaderPanel::OnSwitchBuildingMenuChanged(bool isOpen) {
    m_switchBuildingActiveOnVillage->SetOn(isOpen);
    m_escapeInputableButton->SetOn(!isOpen);
}

Selectable VillageHeaderPanel::GetMenuButton() const {
    return m_showMenuButton->IsAvailableForSelect() ? m_showMenuButton : m_placeMenuButton;
}

bool VillageHeaderPanel::IsChangingInProgress() const {
    return m_switchBuilding->ChosenBuilding() != VillageBuildingType::Undefined;
}

base::Ptr<VillageBuilding> VillageHeaderPanel::CurrentBuilding() const { return m_switchBuilding->CurrentBuilding(); }

// ---- Shortcuts to buildings

void VillageHeaderPanel::ShowBuilding(VillageBuildingType type, PanelContainer::OnShown callback) {
    if (IsShortcutNow()) return;
    m_showBuildingCallback = std::move(callback);
    m_shortcutSubscriptions.Add(UIVillageFrontend::EventPanelShown, Method<&VillageHeaderPanel::OnShortcutEnd>(this));
    bool isPanelOpening = false;
    // Calls the lambda immediately, or not at all if the current menu can't be closed now.
    HideCurrentMenu([&] { isPanelOpening = m_switchBuilding->BuildingSelected(type); });
    if (!isPanelOpening) ClearShortcut();
}

/// Called when a screen appears. It may be another one that was already loading when the player chose the building.
void VillageHeaderPanel::OnShortcutEnd(const Screen& panel) {
    if (IsChangingInProgress()) return;
    const auto callback = std::move(m_showBuildingCallback);
    ClearShortcut();
    if (!dynamic_cast<const IBuildingPanel*>(panel.Get())) return; // the player has gone back in the meantime
    callback->SafeInvoke(panel);
}

void VillageHeaderPanel::ClearShortcut() {
    m_shortcutSubscriptions.Clear();
    m_showBuildingCallback.reset();
}

// ---- Player

void VillageHeaderPanel::UpdateProfile() {
    const auto& player = PlayerSession().PlayerDesc;
    _profileAvatar->SetAvatar(player.Avatar, player.AvatarUrl);
}

void VillageHeaderPanel::UpdateRing() {
    const std::string path = AssetPathProvider::RingIcon(Buildings().Knorr().CurrentRingType());
    _ringIcon->SetOn(!path.empty());
    if (path.empty())
        _ringIcon->Sprite = nullptr;
    else
        SetSprite(_ringIcon, path);
}

void VillageHeaderPanel::ShowCommunicationsBar(bool isShown) {
    if (m_communicationsBar) m_communicationsBar->SetActive(isShown);
}

void VillageHeaderPanel::PlayRewardAnimations(const BXDictionary<ResourceAnimationType, ObjectHandle>& from) {
    m_flyingRewards->Fly(from);
}

void VillageHeaderPanel::CreateMovingSack(const engine::SceneObject& source, const engine::SceneObject& spawnPoint,
                                          CraftingResourceType type, int32_t amount) {
    m_flyingRewards->FlySack(source, spawnPoint, type, amount,
                             type == CraftingResourceType::Material ? m_resourcesSacksCounter->MaterialsSackPoint()
                                                                    : m_resourcesSacksCounter->RunesSackPoint());
}

// ---- Blocking input

void VillageHeaderPanel::UpdateNavigationButtons(bool isBlocked) {
    for (auto& rule : m_buttonBackOrExitBlockRules) rule.Apply(isBlocked);
}

void VillageHeaderPanel::SetBlockForClicks(bool isBlock, Handle<engine::SpriteRenderer> syncSprites, bool isSyncPos) {
    m_syncronizerColors->GetObject().SetActive(isBlock);
    m_syncronizerColors->SetSyncSprite(std::move(syncSprites), isSyncPos);
    if (!isBlock) m_syncronizerColors->ResetToDefaultState();
}

void VillageHeaderPanel::SetBlockForClicksAllScreen(bool isBlocked) {
    m_syncronizerColors->GetObject().SetActive(isBlocked);
    isBlocked ? m_syncronizerColors->SetScreenRect() : m_syncronizerColors->ResetToDefaultState();
}

void VillageHeaderPanel::MoveElements(float distance) {
    for (const ObjectHandle& element : m_headerUIElementsGroup)
        element->SetPosition(element->Position() + Vector3f{0, distance, 0});
}

// ---- Buttons

void VillageHeaderPanel::UpdateTitleButton() const {
    m_titleButton->SetActive(Profile::Instance().MiscSettings.VillageTitleDisplayEnabled());
}

void VillageHeaderPanel::OnBackButtonClick() {
    auto* const screens = SubpanelsContainer::Current();
    if (!screens) return;
    if (const auto& screen = screens->CurrentPanel(); screen && BackButton::TryGoBack(screen->GetObject())) return;
    IsBack = true;
    screens->Back();
}

/// A click leaves the building. The gamepad's B goes back one step, as everywhere.
void VillageHeaderPanel::OnCloseButtonClick() {
    const auto* const village = UIVillageFrontend::Current();
    const auto building = village ? village->CurrentPanel() : nullptr;
    if (CursorController::Instance().IsNavigating() && building && BackButton::TryGoBack(building->GetObject())) return;
    HideCurrentMenu([] {
        if (auto* const screens = UIVillageFrontend::Current()) screens->BackToFirstPanel();
    });
}

void VillageHeaderPanel::OnLevelClick() {
    HideCurrentMenu(
        [] { VillageSubpanels::Open([](auto& halves) { halves.ShowProfileFull(/*showWithNameArrow*/ false); }); });
}

void VillageHeaderPanel::OnLeaguesButtonClick() {
    SubpanelsContainer::Open<ILeaderboardsPanel>(PanelType::LeaderboardsPanel,
                                                 [](auto& rankings) { rankings.ForceShow(LeaderboardType::Leagues); });
}

void VillageHeaderPanel::OnTitleButtonClick() { SubpanelsContainer::Open(PanelType::PlayerTitlePanel); }

void VillageHeaderPanel::OnEscapeButtonClick() {
    auto& boards = UIMessageBoard::Instance();
    const auto* const screens = SubpanelsContainer::Current();
    if (boards.CurrentMessage() || !screens || (screens->CurrentPanel() && !HasGamepad())) return;
    auto* const overlays = VillageOverlayUpperContainer::Current();
    if (overlays && overlays->CurrentPanel()) return overlays->Back();
    if (IsOnMain() || HasGamepad()) // on gamepads, B goes back, so Start can open this message on any screen
        boards.ShowMessage(UIMessageBoardType::QuitGame, [] { engine::Application::Quit(); });
}
