#include "screens/village/VillageBuildingBubbleBehaviour.h"

#include "app/assets/AssetProvider.h"
#include "app/effects/EffectManager.h"
#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/ITutorialFlow.h"
#include "client/presentation/village/VillageBuildingsRenderer.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/CardActions.h"
#include "game/data/util/ITimeController.h"
#include "screens/shared/DisableBehaviours.h"
#include "screens/shared/Notifications.h"
#include "screens/shared/prices/BuildingLevels.h"
#include "screens/village/LockBuildingBehaviour.h"
#include "screens/village/MainVillagePanel.h"
#include "screens/village/VillageBuildingBehaviour.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/session/GameTime.h"
#include "village/session/TutorialController.h"

using engine::Handle;
using engine::SceneObject;

DESCRIBE(VillageBuildingBubbleBehaviour::BuildigIcon, Type, Icon)
DESCRIBE(VillageBuildingBubbleBehaviour, Base<UIBehaviourBase>, m_buildingName, m_buildingNameDisable, m_buildingLevel,
         m_timeRemaining, m_upgradeBar, m_progressBarDummy, m_premiumAccountDummy, m_enabledDummy, m_waitDummy,
         m_hideDummy, m_showDummy, m_premiumTimeTimer, m_smithyProcessIconPath, m_shrineProcessIconPath,
         m_shipyardProcessIconPath, m_lockedProcessIconPath, _greatHallCharacterLevelUpIconPath,
         m_knorrCardStoreUpdateIconPath, m_processIcons, m_buildigIcons, m_buildigIconsDisable, m_eventIcon, m_news,
         m_button, OPERATION(OnClick))

void VillageBuildingBubbleBehaviour::OnDeInit() {
    UnsetBuilding();
    SetEffect(false);
}

// ---- Every frame

void VillageBuildingBubbleBehaviour::Tick() {
    UpdatePosition();
    if (m_building && m_building->IsUpgrading()) ShowRemainingTime();
    if (m_building && GameTime() > m_nextOffersTime) UpdateKnorrEvents();
}

/// Converts between two cameras: one shows the building, the other the bubble.
void VillageBuildingBubbleBehaviour::UpdatePosition() {
    const auto villageCamera = CallIfRegistered(&ZR_Client::UI::IVillageCamera::GetMainCamera);
    if (!villageCamera || !m_buildingRenderer) return;
    const Vector3f point = villageCamera->WorldToViewport(m_buildingRenderer->BubbleSpawnPoint()->Position());
    const auto& panelCamera = *Panel()->Camera();
    const float depth = panelCamera.WorldToViewport(GetObject().Position()).Z;
    const bool isBehind = point.Z <= 0; // then the bubble is moved off the screen
    const Vector3f position = panelCamera.ViewportToWorld({isBehind ? 2 : point.X, point.Y, depth});
    constexpr float MinChange = 0.001f; // a tenth of a canvas unit
    if (Vector3f::Distance(position, GetObject().Position()) > MinChange) GetObject().SetPosition(position);
}

void VillageBuildingBubbleBehaviour::ShowRemainingTime() {
    const UpgradeProcess& upgrade = *m_building->UpgradeProcess();
    m_upgradeBar->Fill = upgrade.GetCompletionPercentage();
    const int32_t seconds = std::max(0, int32_t(upgrade.TimeRemaining()));
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    m_timeRemaining->SetText(ZR_Client::Utils::StringUtils::Duration(std::chrono::seconds(seconds)));
}

// ---- Building

void VillageBuildingBubbleBehaviour::SetBuilding(VillageBuildingRenderer& exterior) {
    UnsetBuilding();
    m_buildingRenderer = exterior;
    VillageBuilding& building = exterior.VillageBuilding();
    const VillageBuildingType type = building.BuildingType();
    // The shipyard's bubble shows the shipyard's name, but otherwise describes the ship.
    m_building = type == VillageBuildingType::Shipyard
                     ? base::Ref<VillageBuilding>(&Buildings().GetBuilding(VillageBuildingType::Drakkar))
                     : base::Ref<VillageBuilding>(&building);
    m_effectId = EffectManager::Inited()
                     ? EffectManager::Instance().GetEffectId("effect_event_" + base::ToLower(base::EnumText(type)))
                     : -1;
    ShowName(type);
    ShowLevel();
    SubscribeToUpgrades();
    SubscribeToEvents();
    SubscribeToPremiumTime();
    GetObject().SetActive(true);
}

void VillageBuildingBubbleBehaviour::UnsetBuilding() {
    if (!m_building) return;
    SetEffect(false);
    m_buildingSubscriptions.Clear();
    m_processSubscriptions.Clear();
    m_nextOffersTime = base::DateTime::MaxValue;
    for (Icons* icons : {&m_processRunningIcons, &m_processLockedIcons})
        for (const auto& icon : std::exchange(*icons, {}))
            if (icon) engine::Destroy(*icon);
    m_building = nullptr;
    m_buildingRenderer = nullptr;
    GetObject().SetActive(false);
}

void VillageBuildingBubbleBehaviour::ShowName(VillageBuildingType type) {
    for (const auto& label : {m_buildingName, m_buildingNameDisable}) label->SetText(TextProvider::Get(type));
    for (const auto* icons : {&m_buildigIcons, &m_buildigIconsDisable})
        for (const BuildigIcon& icon : *icons) icon.Icon->SetActive(icon.Type == m_building->BuildingType());
}

/// The level of the ship is shown on its own screen.
void VillageBuildingBubbleBehaviour::ShowLevel() {
    const VillageBuildingType type = m_building->BuildingType();
    const bool hasLevels = type != VillageBuildingType::Drakkar && HasLevels(type);
    m_buildingLevel->GetObject().SetActive(hasLevels && !m_building->IsUpgrading());
    if (hasLevels)
        m_buildingLevel->SetText(
            StringExt::SetMessageArgs(StringExt::Translate("building_level"), m_building->Level()));
    m_progressBarDummy->SetActive(m_building->IsUpgrading());
    m_waitDummy->SetActive(m_building->IsUpgrading());
}

void VillageBuildingBubbleBehaviour::SubscribeToUpgrades() {
    m_shownSeconds = -1;
    m_buildingSubscriptions.Add(m_building->EventUpgradeStarted, [this](VillageBuilding&) { ShowLevel(); });
    m_buildingSubscriptions.Add(m_building->EventUpgradeFinished, [this](VillageBuilding&, bool) { ShowLevel(); });
}

void VillageBuildingBubbleBehaviour::SubscribeToPremiumTime() {
    m_premiumAccountDummy->SetActive(false);
    if (m_building->BuildingType() != VillageBuildingType::Videzevud) return;
    const auto show = [this](bool isPremium, base::DateTime endTime) {
        if (isPremium) m_premiumTimeTimer->SetFinishTime(endTime);
        m_premiumAccountDummy->SetActive(isPremium);
        m_waitDummy->SetActive(isPremium);
    };
    m_buildingSubscriptions.Add(Buildings().Videzevud().EventPremiumAccountStatusUpdated, show);
    const auto& village = Village();
    if (village.IsPremiumAccount()) show(true, village.PremiumAccountEndTime());
}

// ---- Events in the building

void VillageBuildingBubbleBehaviour::SubscribeToEvents() {
    SetWorkerCount(0);
    m_eventIcon->SetActive(false);
    m_news->SetActive(false);
    switch (m_building->BuildingType()) {
    case VillageBuildingType::GreatHall: return SubscribeToGreatHall();
    case VillageBuildingType::Smithy: return SubscribeToSmithy();
    case VillageBuildingType::Shrine: return SubscribeToShrine();
    case VillageBuildingType::Drakkar: return SubscribeToDrakkar();
    case VillageBuildingType::Knorr: return SubscribeToKnorr();
    case VillageBuildingType::Videzevud: return SubscribeToChests();
    case VillageBuildingType::Ting: return SubscribeToChallenges();
    default: return;
    }
}

void VillageBuildingBubbleBehaviour::SubscribeToGreatHall() {
    if (!HasEventIcon()) MakeIcon(_greatHallCharacterLevelUpIconPath, *m_eventIcon);
    auto& arsenal = Buildings().Arsenal();
    const auto update = [this, &arsenal](const auto&...) { SetEventShown(arsenal.HasCharactersWithLevelUp()); };
    m_buildingSubscriptions.Add(arsenal.EventCharacterLevelIncreased, update);
    m_buildingSubscriptions.Add(arsenal.EventCharacterValorChanged, update);
    m_buildingSubscriptions.Add(arsenal.EventCharactersChanged, update);
    update();
}

/// Shows the badge if the tutorial has unlocked the building and the player hasn't visited it yet.
void VillageBuildingBubbleBehaviour::SubscribeToFirstVisit() {
    const auto update = [this] { m_news->SetActive(NewBuilding::IsNew(m_building->BuildingType())); };
    m_buildingSubscriptions.Add(Panel()->EventAppearStart, update);
    update();
}

void VillageBuildingBubbleBehaviour::SubscribeToSmithy() {
    SubscribeToFirstVisit();
    m_processRunningIcons = MakeIcons(m_smithyProcessIconPath);
    m_processLockedIcons = MakeIcons(m_lockedProcessIconPath);
    auto& smithy = Buildings().Smithy();
    const auto update = [this](const auto&...) { UpdateSmithWorkingIcons(); };
    m_buildingSubscriptions.Add(smithy.EventProductionProcessStarted, update);
    m_buildingSubscriptions.Add(smithy.EventProductionProcessFinished, update);
    UpdateSmithWorkingIcons();
}

void VillageBuildingBubbleBehaviour::UpdateSmithWorkingIcons() {
    const auto& smithy = Buildings().Smithy();
    const int32_t iconCount = m_processIcons.Count();
    SetWorkerCount(smithy.Processes().Count());
    m_processSubscriptions.Clear();
    bool isWorking = false;
    int32_t index = 0;
    for (const auto& entry : smithy.Processes()) {
        SmithingProcess& process = *entry.Value;
        m_processSubscriptions.Add(process.EventRunningStateChanged,
                                   [this](VillageProcess&, bool) { UpdateSmithWorkingIcons(); });
        isWorking |= process.IsRunning();
        if (index == iconCount) continue; // all icons are in use
        m_processRunningIcons[index]->SetActive(process.IsRunning());
        m_processLockedIcons[index]->SetActive(!process.IsRunning() && !Village().InventoryEquip->HasAvailableSlot());
        ++index;
    }
    SetEffect(isWorking);
}

void VillageBuildingBubbleBehaviour::SubscribeToShrine() {
    SubscribeToFirstVisit();
    if (!std::exchange(m_hasIcons, true)) MakeIcons(m_shrineProcessIconPath);
    auto& shrine = Buildings().Shrine();
    const auto showCrafting = [this](bool isCrafting) {
        SetEventShown(isCrafting);
        SetWorkerCount(isCrafting);
    };
    m_buildingSubscriptions.Add(shrine.EventCraftingStarted, [showCrafting] { showCrafting(true); });
    m_buildingSubscriptions.Add(shrine.EventGlyphCreated, [showCrafting](const auto&...) { showCrafting(false); });
}

void VillageBuildingBubbleBehaviour::SubscribeToDrakkar() {
    if (!std::exchange(m_hasIcons, true)) MakeIcons(m_shipyardProcessIconPath);
    const auto update = [this](const auto&...) {
        SetWorkerCount(m_building->IsUpgrading());
        SetEffect(m_building->IsUpgrading());
    };
    m_buildingSubscriptions.Add(m_building->EventUpgradeStarted, update);
    m_buildingSubscriptions.Add(m_building->EventUpgradeFinished, update);
    update();
}

void VillageBuildingBubbleBehaviour::SubscribeToKnorr() {
    if (!HasEventIcon()) MakeIcon(m_knorrCardStoreUpdateIconPath, *m_eventIcon);
    const auto update = [this](const auto&...) { UpdateKnorrEvents(); };
    m_buildingSubscriptions.Add(PlayerEvents().EventCardStoreUpdate, update);
    m_buildingSubscriptions.Add(PlayerEvents().EventShowCardStore, update);
    m_buildingSubscriptions.Add(PlayerEvents().EventShowAssortment, update);
    UpdateKnorrEvents();
}

/// Checks for goods that the player hasn't seen yet and is allowed to buy.
void VillageBuildingBubbleBehaviour::UpdateKnorrEvents() {
    const auto& tutorial = PlayerTutorial();
    const auto& settings = Profile::Instance().MiscSettings;
    const base::DateTime now = GameTime();
    // LastRefresh is the time when the equipment that the player saw last is replaced.
    const bool hasNewArms = now > settings.KnorrEquipmentAssortmentLastRefresh;
    m_nextOffersTime = hasNewArms ? base::DateTime::MaxValue : settings.KnorrEquipmentAssortmentLastRefresh;
    SetEventShown((hasNewArms && tutorial.IsBuildingAvailable(VillageBuildingType::Smithy)) ||
                  (!PlayerActions::HasViewedNewCards() && tutorial.IsCardsAvailable()));
}

/// Shows the badge if a chest can be opened.
void VillageBuildingBubbleBehaviour::SubscribeToChests() {
    const auto update = [this] { m_news->SetActive(Buildings().Videzevud().AllChests().Exists(CanOpen)); };
    m_buildingSubscriptions.Add(Buildings().Videzevud().EventChestsStateUpdated, update);
    update();
}

/// Shows the badge if there is news about a challenge that the player has joined or can join.
void VillageBuildingBubbleBehaviour::SubscribeToChallenges() {
    const auto update = [this](auto&&...) {
        const auto& challenges = PlayerChallenges();
        m_news->SetActive(challenges.Challenges().Keys().Exists([&](int32_t id) {
            return challenges.CheckViewChallenge(id) &&
                   (challenges.IsJoined(id) || challenges.CanJoin(id) == ChallengeJoiningResult::Success);
        }));
    };
    m_buildingSubscriptions.Add(PlayerChallenges().EventChallengeViewChanged, update);
    m_buildingSubscriptions.Add(Panel()->EventAppearStart, update);
    update();
}

void VillageBuildingBubbleBehaviour::SetEventShown(bool isOn) {
    m_eventIcon->SetActive(isOn);
    SetEffect(isOn);
}

void VillageBuildingBubbleBehaviour::SetEffect(bool isOn) {
    const bool isPlaying = m_eventEffect && m_eventEffect->IsValid();
    if (isOn && !isPlaying && m_effectId >= 0 && m_buildingRenderer)
        m_eventEffect =
            EffectManager::Instance().PlayEffect(m_effectId, m_buildingRenderer->EffectSpawnPoint(), m_eventEffect);
    if (!isOn && isPlaying) m_eventEffect->Unlink();
}

void VillageBuildingBubbleBehaviour::SetWorkerCount(int32_t count) {
    for (int32_t i = 0; i < m_processIcons.Count(); ++i) m_processIcons[i]->SetActive(i < count);
}

VillageBuildingBubbleBehaviour::Icons VillageBuildingBubbleBehaviour::MakeIcons(const std::string& path) const {
    Icons icons;
    for (const auto& parent : m_processIcons) icons.Add(MakeIcon(path, *parent));
    return icons;
}

Handle<SceneObject> VillageBuildingBubbleBehaviour::MakeIcon(const std::string& path, SceneObject& parent) {
    const auto icon = AssetProvider::Instance().LoadSceneObject(path);
    icon->SetParent(parent, engine::Keep::LocalTransform);
    return icon;
}

// ---- Clicks

void VillageBuildingBubbleBehaviour::OnClick() {
    const auto* const screens = UIVillageFrontend::Current();
    const bool isOnMainScreen = screens && dynamic_cast<const MainVillagePanel*>(screens->CurrentPanel().Get());
    if (!m_buildingRenderer || !m_isInteractable || !isOnMainScreen || (m_button && !m_button->IsOn())) return;
    const auto building = m_buildingRenderer->GetObject().GetInChildren<VillageBuildingBehaviour>();
    if (!building || building->Disabled()) return;
    if (LockBuildingBehaviour) return LockBuildingBehaviour->ShowLockMessage();
    if (const auto& lock = TutorialDisableBuildingBehaviour; lock && !lock->IsTutorialConditionsComplete())
        return lock->OnShowPrompt();
    if (!CallIfRegistered(&ZR_Client::ITutorialFlow::IsBlockingBuildingAccess)) building->ShowBuilding();
}
