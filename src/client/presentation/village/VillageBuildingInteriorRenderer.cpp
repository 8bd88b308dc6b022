/*
 * Takes the player into a building's interior and out again. Show gives heroes to the character
 * slots, changes the sound, shadows, lights and fog of the shared village scene, and starts a
 * routine that loads the heroes' models. Hide tests the same flags to revert those changes, so the
 * flags must not change while the interior is open. Init has to come before Show, which uses the
 * village and building stored there.
 */
#include "client/presentation/village/VillageBuildingInteriorRenderer.h"

#include "app/sound/SoundManager.h"
#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "client/connection/OnlineVillage.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/TaskActions.h"
#include "engine/routine/VisualRoutine.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/session/TutorialController.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(VillageBuildingInteriorRenderer, Base<engine::Component>, m_startCameraPoint, m_stopMainTheme,
         m_stopEmbientSounds, m_characterSlots, m_people, m_disableVillageLightsOnEnter, m_disableFog)

void VillageBuildingInteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                           ::VillageBuilding& building) {
    InitUtils::ValidateInit(*this);
    m_villageRenderer = &village;
    m_buildingsRenderer = &buildings;
    m_villageBuilding = base::Ref(&building);
    for (const auto& slot : m_characterSlots) slot->Init();
}
void VillageBuildingInteriorRenderer::DeInit() {
    InitUtils::ValidateDeInit(*this);
    // Subscriptions end first, so that no handler can reach slots already torn down or the
    // building reference that becomes null below.
    m_subscriptions.Clear();
    for (const auto& slot : m_characterSlots) slot->DeInit();
    m_villageBuilding = nullptr;
}

// ---- Entering and leaving

void VillageBuildingInteriorRenderer::Show(VillageBuildingRenderer&) {
    GetObject().SetActive(true);
    // This must come before ShowHeroes starts, as that routine skips slots without a hero.
    if (ShouldDistributeCharacters() && !m_characterSlots.empty())
        DistributeCharacters(m_villageBuilding->VillageController().Arsenal().Characters());
    VillageSettings& settings = VillageRenderer().VillageSettings();
    if (m_stopMainTheme) SoundManager::Instance().StopVillageMainTheme(settings.MainThemeFadeLenght());
    if (m_stopEmbientSounds) settings.StopEmbientSounds();
    VillageRenderer().SetShadowDistance(&ShadowSettings::InteriorShadowDistance);
    StartRoutine(engine::VisualRoutine(ShowHeroes()));
    if (m_disableVillageLightsOnEnter) VillageRenderer().SetVillageLightsActivity(false);
    m_camera = CameraManagerVillage::Instance().GetMainCamera();
    // The earlier value is kept for Hide, so a camera that had no fog before the visit has none
    // after it.
    if (m_disableFog) m_hadFog = std::exchange(m_camera->HasFog, false);
    VillageRenderer().SetOutside(!m_disableFog); // only closed rooms disable the fog
    if (m_villageBuilding->BuildingType() == VillageBuildingType::GreatHall) StartRoutine(PlayTutorial());
}

/// Starts the lesson of the great hall when the player enters it for the first time. If another lesson has led the
/// player there, it starts after that one.
engine::Routine<> VillageBuildingInteriorRenderer::PlayTutorial() {
    constexpr int32_t package = TutorialController::GreatHallPackageID;
    // The instance is fetched again on each check, since the wait can last many frames. No flow
    // counts as no running tutorial.
    const auto isTutorialRunning = [] {
        const auto flow = BX::Core::SingletonManual<ZR_Client::ITutorialFlow>::Instance();
        return flow && (flow->IsPackagePlaying() || !flow->CanBeginLesson());
    };
    while (!PlayerTutorial().IsFree() || isTutorialRunning()) co_await engine::NextFrame();
    // Checked after the wait, so a lesson finished in the meantime isn't started again.
    if (PlayerTutorial().HasTutorialPackage(package) &&
        !PlayerTutorial().IsTutorialFinished(package, /*inProgress*/ false))
        PlayerActions::PlayTutorialPackage(package);
}

void VillageBuildingInteriorRenderer::Hide(VillageBuildingRenderer&) {
    // A new source is in place before the old one is cancelled, so tasks of the next visit don't
    // start with a cancelled token.
    std::exchange(m_cancellation, {}).Cancel(); // stops tasks that use Token()
    GetObject().SetActive(false);
    for (const auto& slot : m_characterSlots) slot->DestroyCharacterRenderer();
    if (m_stopMainTheme) SoundManager::Instance().PlayVillageMainTheme(0);
    if (m_stopEmbientSounds) VillageRenderer().VillageSettings().PlayEmbientSounds(/*isVillageIntro*/ false);
    VillageRenderer().SetShadowDistance(&ShadowSettings::VillageShadowDistance);
    if (m_disableVillageLightsOnEnter) VillageRenderer().SetVillageLightsActivity(true);
    // Show sets both m_camera and m_hadFog, so without a camera there is nothing to restore.
    if (m_disableFog && m_camera) m_camera->HasFog = m_hadFog;
    VillageRenderer().SetOutside(true);
}

// ---- The player's heroes

/// Loads them one after another, since their models are large.
engine::Routine<> VillageBuildingInteriorRenderer::ShowHeroes() {
    for (const auto& slot : m_characterSlots) {
        if (!slot->CharacterDesc) continue;
        const auto model = slot->LoadAsync();
        co_await model;
        slot->CreateCharacterRenderer();
        // The pause keeps two renderers from being created in the same frame.
        co_await engine::NextFrame();
    }
}

/// The best heroes get the slots. Brynhildr has her own in the great hall.
void VillageBuildingInteriorRenderer::DistributeCharacters(const Heroes& heroes) const {
    BXList<base::Ref<CharacterDesc>> best;
    for (const auto& [id, hero] : heroes)
        if (hero->Type != CharacterViewType::Brynhildr) best.Add(hero);
    // Highest Metascore first; equal scores keep their order in the collection. With scores of 50,
    // 80 and 80 and two slots, both 80s get in and the 50 is left out.
    std::ranges::stable_sort(best, std::greater(), [](const auto& hero) { return hero->Metascore; });
    for (int32_t i = 0; i < m_characterSlots.Count(); i++) {
        VillageCharacterSlot& slot = *m_characterSlots[i];
        // With three slots and two heroes, the slot at index 2 loses its renderer and gets a null
        // hero, so ShowHeroes skips it.
        if (i >= best.Count()) slot.DestroyCharacterRenderer();
        slot.SetCharacter(VillageCharacterType::Other, i < best.Count() ? best[i] : nullptr);
    }
}
