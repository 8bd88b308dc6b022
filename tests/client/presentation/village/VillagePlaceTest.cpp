/*
 * Runs the real client against a local village and checks what the player gets to see there:
 * exteriors and interiors, cameras, snow, heroes, craftsmen and notifications. The fixture brings
 * the program to the point where the village is shown. After that, a test changes either the
 * presentation through Buildings() or the game state through Owner(), and then reads scene
 * objects, playing animations or logged events. Effects that need time are awaited with RunUntil
 * or Step, so the order of expectations is often the order in which things must happen. The last
 * test needs no running client and checks the model names derived from levels.
 */
#include "app/effects/EffectManager.h"
#include "app/profile/Profile.h"
#include "client/battle/WholeBattle.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/village/CameraVillageCharacter.h"
#include "client/presentation/village/InteriorRenderers.h"
#include "client/presentation/village/VillageBuildingExtentions.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/template/DesignFile.h"
#include "engine/ui/Image.h"
#include "game/balance/BalanceManager.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/UIVillageFrontend.h"
#include "village/TestVillage.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"

namespace {

using testing::ElementsAre;
using enum VillageBuildingType;
using Models = VillageBuildingExtentions;

/// The player is in the village, without servers.
struct VillagePlaceTest : testing::Test, ClientProgram {
    // The flag is set before the first RunUntil, because that call already runs the program. A
    // village that doesn't appear within the limit is only an expectation failure here, so the
    // test body still starts.
    VillagePlaceTest() {
        Village.StartsBattles = false;
        EXPECT_TRUE(RunUntil(60, IsVillageShown));
    }
    // The body of this destructor runs before the ClientProgram base is destroyed, so errors
    // logged at any time during the test can still be read. An error makes the test fail even if
    // its own expectations hold.
    ~VillagePlaceTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }

    static VillageBuildingsRenderer& Buildings() { return *VillageRenderer::Instance()->VillageBuildingsRenderer; }
    // The leading colons are needed: inside the fixture, plain Village names the member whose
    // StartsBattles is set in the constructor, and it hides the global function.
    static VillageControllerClient& Owner() { return ::Village(); }
    // Cameras are told apart by the root object they hang under, so this works for whichever
    // camera is the main one at the moment.
    static std::string ActiveCameraName() {
        return RootOf(CameraManagerVillage::Instance().GetMainCamera()->GetObject()).Name();
    }
    /// Returns the selected building according to the screens.
    static VillageBuildingType SelectedBuildingType() {
        return ZR_Client::UI::UIManager::UIVillageFrontend.As<UIVillageFrontend>()->Navigation.SelectedBuilding;
    }
    // Shows the building and returns its room as the concrete renderer type. The cast is to a
    // reference, so a room of another type throws std::bad_cast instead of yielding null.
    template <class T> static T& EnterBuilding(VillageBuildingType type) {
        Buildings().ShowVillageBuilding(type);
        return dynamic_cast<T&>(*Buildings().ActiveInterior());
    }
    // Instantiated objects carry a suffix such as "(Clone)", so the name is cut at the first
    // parenthesis to get the template name: "great_hall_gen_10(Clone)" becomes
    // "great_hall_gen_10". A name without a parenthesis is returned whole, because substr accepts
    // npos as a length.
    static std::string ShownModelOf(VillageBuildingType type) {
        const std::string name = Buildings().GetBuildingExterior(type)->Name();
        return name.substr(0, name.find('('));
    }
};

TEST_F(VillagePlaceTest, AllBuildingsExistAndCanBeEnteredAndLeft) {
    const auto exteriors = Buildings().ExteriorRenderers();
    EXPECT_EQ(exteriors.Count(), 9) << "all except the arsenal";
    EXPECT_EQ(ActiveCameraName(), "camera_village");
    // The rounds cover two ways of changing buildings. In round 0 the player returns to the
    // village after each visit; in round 1 one building is opened directly from another, without a
    // hide in between. The last building of round 1 is therefore still open after the loop.
    for (int round = 0; round < 2; round++)
        for (const auto& [type, exterior] : exteriors) {
            Buildings().ShowVillageBuilding(type);
            EXPECT_EQ(SelectedBuildingType(), type);
            EXPECT_EQ(ActiveCameraName(), "camera_village_building");
            // The main camera is looked up anew at every poll, because showing a building switches
            // it. The building's name is added to the message, since the loop would otherwise not
            // tell which one failed.
            EXPECT_TRUE(RunUntil(1, [] {
                return CameraManagerVillage::Instance()
                    .GetMainCamera()
                    ->GetObject()
                    .Get<engine::Animation>()
                    ->IsPlaying();
            })) << base::EnumText(type);
            if (round == 0) Buildings().HideActiveBuilding(/*switchToMainCamera*/ true);
        }
    // Closes the building left open by round 1. Afterwards the camera, the active exterior and the
    // selection on the screens must all be back to their neutral state together.
    Buildings().HideActiveBuilding(/*switchToMainCamera*/ true);
    EXPECT_EQ(ActiveCameraName(), "camera_village");
    EXPECT_FALSE(Buildings().ActiveExterior());
    EXPECT_EQ(SelectedBuildingType(), Undefined);
}

TEST_F(VillagePlaceTest, TheHeaderShowsTheIconOfTheBuilding) {
    const auto& header = ZR_Client::UI::UIManager::VillageHeader.Instance()->CurrentPanel();
    // The image is looked up once and its sprite is read after each change, so the header has to
    // update this same image rather than replace it.
    const auto& icon = *header->GetObject().Find("canvas/header/place/icon")->Get<engine::Image>();
    // Only the first element spells out std::pair: the type of the list is deduced from it, and
    // the other braces are converted to that type.
    for (const auto& [building, name] : {std::pair(Smithy, "anvil"), {Drakkar, "drakkar"}, {Knorr, "sack"}}) {
        Buildings().ShowVillageBuilding(building);
        EXPECT_EQ(icon.Sprite->Name(), name);
    }
    Buildings().HideActiveBuilding(/*switchToMainCamera*/ true);
}

TEST_F(VillagePlaceTest, SnowOnlyFallsOutside) {
    const auto& snow = VillageRenderer::Instance()->VillageSettings().SnowDummy();
    auto& settings = Profile::Instance().MiscSettings;
    settings.SetVillageSnowEffectsEnabled(true);
    // No frame is run after the setting is switched on, so the particles must already be there and
    // can't be the result of waiting.
    EXPECT_GT(snow->Get<engine::ParticleSystem>()->Particles().size(), 50u)
        << "it's already snowing when the player sees the village";
    Buildings().ShowVillageBuilding(Smithy);
    EXPECT_FALSE(snow->IsActive());
    // Switching the setting off and on while indoors must not bring the snow back: the setting and
    // the place both have to allow it.
    settings.SetVillageSnowEffectsEnabled(false);
    settings.SetVillageSnowEffectsEnabled(true);
    EXPECT_FALSE(snow->IsActive());
    // Goes straight from the smithy to the open-air place, so the snow has to return without a
    // stop in the village.
    Buildings().ShowVillageBuilding(Ting); // the Assembly is in the open air
    EXPECT_TRUE(snow->IsActive());
    Buildings().HideActiveBuilding(/*switchToMainCamera*/ true);
    EXPECT_TRUE(snow->IsActive());
}

/// Animated birds, fires and people don't count as changes.
TEST_F(VillagePlaceTest, IsNotRedrawnBehindAScreenUntilSomethingChanges) {
    auto& cameras = CameraManagerVillage::Instance();
    cameras.SetActivePostEffects(true); // as if a screen covered the village
    // Runs 200 frames of 0.1 each and counts those in which the main camera was static. A result
    // of 200 means that not a single frame was redrawn.
    const auto countStaticFrames = [&] {
        int32_t count = 0;
        for (int32_t i = 0; i < 200; ++i) {
            Step(0.1);
            count += cameras.GetMainCamera()->IsStatic;
        }
        return count;
    };
    // The count is ignored here. This pass only lets the scene settle, so that latecomers don't
    // spoil the strict count that follows.
    countStaticFrames(); // some objects appear late
    EXPECT_EQ(countStaticFrames(), 200);
    // Looks at exactly one frame, so a change has to cause a redraw in the very next frame after
    // it.
    const auto isRedrawn = [&] {
        Step(0.1);
        return !cameras.GetMainCamera()->IsStatic;
    };
    Profile::Instance().MiscSettings.SetVillageSnowEffectsEnabled(false);
    EXPECT_TRUE(isRedrawn());
    // Lets the redraws caused by the snow setting end. Otherwise the next check could pass without
    // the scaffold.
    countStaticFrames();
    // Only the event is raised and no upgrade is started, so the redraw comes from what the
    // presentation does on the event.
    Owner().Smithy().EventUpgradeStarted.SafeInvoke(Owner().Smithy());
    EXPECT_TRUE(isRedrawn()) << "a scaffold appears";
    cameras.SetActivePostEffects(false);
}

// Writes its calls to the log of the test, so their order relative to the building events can be
// compared. It asks for the smithy only, which is why entering another building must add no
// "listener in". The log is held by reference and must outlive the listener.
struct Listener final : IInteriorListener {
    explicit Listener(std::vector<std::string>& log) : Log(log) {}
    VillageBuildingType InteriorBuilding() const override { return Smithy; }
    void OnInteriorShown(VillageBuildingInteriorRenderer&) override { Log.push_back("listener in"); }
    void OnInteriorHide(VillageBuildingInteriorRenderer&) override { Log.push_back("listener out"); }
    std::vector<std::string>& Log;
};

TEST_F(VillagePlaceTest, ListenersAreNotifiedWhileARoomExists) {
    // Declared first, so it is destroyed last: the subscriptions and both listeners refer to it.
    std::vector<std::string> log;
    const auto makeLogger = [&](const char* event) {
        return [&log, event](VillageBuildingRenderer& building) {
            log.push_back(event + base::EnumText(building.VillageBuilding().BuildingType()));
        };
    };
    Subscriptions subscriptions;
    subscriptions.Add(Buildings().EventBuildingShown, makeLogger("in "));
    subscriptions.Add(Buildings().EventBuildingHided, makeLogger("out of "));
    Listener listener(log), lateListener(log);
    Buildings().AddInteriorListener(listener);
    Buildings().ShowVillageBuilding(Smithy);
    // The room is already open, so the late listener is told at once that it is shown. Removing it
    // while the room still exists must likewise tell it that the room is gone for it.
    Buildings().AddInteriorListener(lateListener);
    Buildings().RemoveInteriorListener(lateListener);
    Buildings().ShowVillageBuilding(Knorr);
    // The third and fourth entries are from the late listener.
    EXPECT_THAT(log, ElementsAre("listener in", "in Smithy", "listener in", "listener out", "listener out",
                                 "out of Smithy", "in Knorr"));
    // The smithy was left before, so this removal adds no entry, unlike that of the late listener.
    Buildings().RemoveInteriorListener(listener);
    Buildings().HideActiveBuilding(/*switchToMainCamera*/ true);
    // The second call finds no open building and must not raise the event again.
    Buildings().HideActiveBuilding(/*switchToMainCamera*/ true);
    EXPECT_EQ(log.size(), 8); // the 7 above and "out of Knorr", only once
}

TEST_F(VillagePlaceTest, BuildingsLookLikeTheirLevels) {
    std::vector<std::string> log;
    const auto makeLogger = [&](char event) {
        return [&log, event](VillageBuildingRenderer& building) {
            log.push_back(event + building.Name().substr(0, building.Name().find('(')));
        };
    };
    Subscriptions subscriptions;
    subscriptions.Add(Buildings().EventBuildingExteriorRegistered, makeLogger('+'));
    subscriptions.Add(Buildings().EventBuildingExteriorDeregistered, makeLogger('-'));
    auto& knorr = Owner().Knorr();
    // Both names are taken before the upgrade. Afterwards the exterior and the level are
    // different, and the old name could no longer be read.
    const std::string oldModel = ShownModelOf(Knorr),
                      newModel = Models::ToTemplateNameWithGen(Knorr, knorr.Level() + 1);
    Buildings().ShowVillageBuilding(Knorr);
    // The exterior is fetched at every call, because finishing an upgrade replaces it. A stored
    // object would belong to the old model.
    const auto trader = [] { return Buildings().GetBuildingExterior(Knorr)->GetObject().Find("trader"); };
    EXPECT_TRUE(trader()->IsActive());
    const auto isUpgrading = [] {
        return Buildings().GetBuildingExterior(Knorr)->GetObject().Find("works")->IsActive();
    };
    EXPECT_FALSE(isUpgrading());
    knorr.StartUpgrade();
    EXPECT_TRUE(isUpgrading());
    knorr.CancelUpgrade(/*changeResources*/ false);
    EXPECT_FALSE(isUpgrading());
    // Starting and cancelling an upgrade only toggles the "works" object; the exterior itself must
    // not be exchanged.
    EXPECT_THAT(log, ElementsAre());
    // Only a finished upgrade swaps the model, and the old exterior is deregistered before the new
    // one is registered.
    knorr.StartUpgrade();
    knorr.FinishUpgradeProcess();
    EXPECT_THAT(log, ElementsAre("-" + oldModel, "+" + newModel));
    EXPECT_FALSE(isUpgrading());
    // The building was open during the swap, so the new exterior has to take over the role of the
    // active one.
    EXPECT_EQ(Buildings().ActiveExterior(), Buildings().GetBuildingExterior(Knorr));
    EXPECT_TRUE(trader()->IsActive()) << "The player is still with the trader.";
    Buildings().HideActiveBuilding(/*switchToMainCamera*/ true);
    EXPECT_FALSE(trader()->IsActive());

    const int32_t hallLevel = Models::GetGreatHallLevel(Owner().Level());
    // Enough points to reach the highest hall model. The hall itself isn't upgraded here: its main
    // model follows the level of the village, and its own level shows in the wings below.
    Owner().AddBattlePoints(1'000'000'000);
    // Makes sure that the hall had a lower model before, as the next expectation would otherwise
    // prove no change.
    EXPECT_LT(hallLevel, 10);
    EXPECT_EQ(ShownModelOf(GreatHall), "great_hall_gen_10");
    const auto upgradeWings = [] {
        Owner().GreatHall().StartUpgrade();
        Owner().GreatHall().FinishUpgradeProcess();
        return Buildings()
            .GetBuildingExterior(GreatHall)
            ->GetObject()
            .Find("wings(Clone)")
            ->Get<engine::MeshRenderer>()
            ->Mesh;
    };
    // Each call performs one more upgrade, so two successive levels are compared. It doesn't
    // matter which argument is evaluated first.
    EXPECT_NE(upgradeWings(), upgradeWings()) << "each level has its own mesh";
}

TEST_F(VillagePlaceTest, MorePremiumTimeLightsNoFurtherTorches) {
    const auto countFires = [] {
        return std::ranges::count_if(EffectManager::Instance().ActiveEffects().LinkedReferences(),
                                     [](const auto& fire) { return fire->Source()->EffectName() == "premium_torch"; });
    };
    Owner().Videzevud().PurchasePremiumAccountTime(24);
    const auto count = countFires();
    // Without this check, the comparison below would also hold if no torch were lit at all.
    EXPECT_GT(count, 0);
    Owner().Videzevud().PurchasePremiumAccountTime(24);
    EXPECT_EQ(countFires(), count);
}

TEST_F(VillagePlaceTest, SmithsWorkWhileAnItemIsForged) {
    auto& smithy = Owner().Smithy();
    auto& room = EnterBuilding<SmithyInteriorRenderer>(Smithy);
    // Waits until the given smith plays the given clip. Smiths are indexed from 0 but their clips
    // are numbered from 1, so smith 0 with "_idle" must play "sm_1_idle".
    const auto isPlaying = [&](int32_t smith, const char* animation) {
        return RunUntil(10, [&] {
            return room.Smiths()[smith]->GetObject().Get<engine::Animation>()->IsPlaying(
                "sm_" + std::to_string(smith + 1) + animation);
        });
    };
    const int32_t smiths = smithy.MaxProcessesCount;
    // A fatal assertion, because the smiths are accessed by index afterwards.
    ASSERT_EQ(room.Smiths().Count(), smiths);
    EXPECT_TRUE(isPlaying(0, "_idle"));
    // The smith is bought while the room is open and must appear without entering it again. The
    // old count serves as the index of the new smith.
    smithy.BuySmith();
    ASSERT_EQ(room.Smiths().Count(), smiths + 1);
    EXPECT_TRUE(isPlaying(smiths, "_idle"));
    RecipeDesc recipe = *smithy.Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Trash; // the player has enough of this material
    smithy.StartProductionProcess(recipe, base::Clock::Device().UtcNow(), 0);
    // The four checks follow the sequence of clips: start, work, end, idle. Work must go on until
    // the process is cancelled, which alone leads to the closing clip.
    EXPECT_TRUE(isPlaying(0, "_work_start"));
    EXPECT_TRUE(isPlaying(0, "_work"));
    smithy.CancelProductionProcess(0);
    EXPECT_TRUE(isPlaying(0, "_work_end"));
    EXPECT_TRUE(isPlaying(0, "_idle"));
}

TEST_F(VillagePlaceTest, TheShamanRestsSoonAfterEachGlyph) {
    auto& room = EnterBuilding<ShrineInteriorRenderer>(Shrine);
    // Searches all animations below the room and collects them again at every poll, so it doesn't
    // depend on which object the shaman is.
    const auto isPlaying = [&](const char* name) {
        return RunUntil(10, [&] {
            const auto animations = room.GetObject().GetAllInChildren<engine::Animation>();
            return std::ranges::any_of(animations, [&](const auto& animation) { return animation->IsPlaying(name); });
        });
    };
    EXPECT_TRUE(isPlaying("sh_idle"));
    // Only the start of crafting is announced, so the shaman must return to rest unprompted. The
    // second pass shows that this works again after the first time.
    for (int glyph = 0; glyph < 2; ++glyph) {
        Owner().Shrine().EventCraftingStarted.SafeInvoke();
        EXPECT_TRUE(isPlaying("sh_work"));
        EXPECT_TRUE(isPlaying("sh_idle"));
    }
}

TEST_F(VillagePlaceTest, TheBestHeroesStandInTheHall) {
    auto& arsenal = Owner().Arsenal();
    BXList<CharacterDesc> heroes;
    for (const int32_t metascore : {50, 80, 81, 20, 90}) {
        CharacterDesc& hero = heroes.Add({});
        hero.DBID = metascore;
        // The integer division rounds down to an even number: 81 / 2 * 2 is 80, the same as for
        // hero 80. The DBID keeps the original number, so the two can still be told apart.
        hero.Metascore = metascore / 2 * 2; // two heroes have the same metascore
        hero.Type = metascore == 90 ? CharacterViewType::Brynhildr : CharacterViewType::Berserk;
    }
    arsenal.SyncCharacters(heroes);
    auto& hall = EnterBuilding<GreatHallInteriorRenderer>(GreatHall);
    std::vector<int32_t> shownHeroes;
    for (int32_t i = 0; i < 100; ++i) Step(); // the heroes appear one after another
    for (const auto& slot : hall.CharacterSlots()) {
        // A slot counts as empty exactly when it has no character description.
        EXPECT_EQ(slot->IsEmpty(), !slot->CharacterDesc);
        if (slot->CharacterDesc) shownHeroes.push_back(slot->CharacterDesc->DBID);
    }
    // Ordered by falling metascore. Heroes 80 and 81 are tied at 80 and keep the order in which
    // they were added; 90 is absent because she isn't placed in these slots.
    std::vector<int32_t> best{80, 81, 50, 20};
    // The hall may have fewer slots than there are heroes. Taking the minimum only ever shortens
    // the list and never pads it with zeros.
    best.resize(std::min(best.size(), hall.CharacterSlots().size()));
    EXPECT_EQ(shownHeroes, best) << "Brynhildr has a slot of her own.";
    const auto isInHall = [&](const char* name) { return bool(engine::Scene::Find(std::string(name) + "(Clone)")); };
    EXPECT_TRUE(isInHall("brynhildr") && !isInHall("hevding")); // she has the chieftain's place
    heroes.RemoveAll([](const CharacterDesc& hero) { return hero.Type == CharacterViewType::Brynhildr; });
    // The hall is still open, so the exchange of Brynhildr for the chieftain has to happen in the
    // existing room, within one frame.
    arsenal.SyncCharacters(heroes);
    Step();
    EXPECT_TRUE(!isInHall("brynhildr") && isInHall("hevding"));
}

TEST_F(VillagePlaceTest, EachHeroAppearsOnceAtTheShip) {
    auto& arsenal = Owner().Arsenal();
    CharacterDesc first, second;
    first.DBID = 1;
    second.DBID = 2;
    first.Type = second.Type = CharacterViewType::Berserk;
    arsenal.SyncCharacters({first});
    auto& ship = EnterBuilding<DrakkarInteriorRenderer>(Drakkar);
    // Newcomers are recognised by an animation that has the state "b_greathall_idle", whether or
    // not it is playing.
    const auto countNewcomers = [&] {
        return std::ranges::count_if(ship.GetObject().GetAllInChildren<engine::Animation>(),
                                     [](const auto& animation) { return bool(animation->State("b_greathall_idle")); });
    };
    arsenal.MoveCharacters(/*toDrakkar*/ {1}, /*fromDrakkar*/ {});
    EXPECT_EQ(countNewcomers(), 0) << "the hero already stood there before joining the crew";
    // This hero wasn't known when the room was entered, so exactly one newcomer must appear.
    arsenal.AddCharacter({.Character = second}, {});
    EXPECT_EQ(countNewcomers(), 1);
}

TEST_F(VillagePlaceTest, HeroesAreShownNextToAScreenAndCanBeTurned) {
    engine::DesignFile file;
    // The rig starts inactive, so that placing a hero has to activate it. Both sides use the same
    // spawn point, which lets one list of children show the heroes of both.
    const auto design = engine::ReadTemplate(R"({ "name": "rig", "active": false, "components": [
        { "type": "CameraVillageCharacter", "m_inertialRotationTime": 0.5,
          "m_characterPositionSettings": [{ "m_characterViewType": "Berserk", "m_characterSpawnPoint": "@place" }],
          "m_characterPositionSettingsLeft": [{ "m_characterViewType": "Spearman", "m_characterSpawnPoint": "@place" }]
        } ], "children": [ { "name": "place", "layer": "UI" } ] })",
                                             file);
    engine::SceneObject& rig = engine::Instantiate(*design);
    CameraVillageCharacter& heroes = *rig.Get<CameraVillageCharacter>();
    // Skips inactive children, because the model of a removed hero can stay under the spawn point,
    // hidden, for later use.
    const auto getShownHeroes = [&] {
        std::vector<std::string> names;
        for (int32_t i = 0; i < rig.Find("place")->ChildCount(); i++)
            if (const auto& hero = rig.Find("place")->Child(i); hero.IsActive()) names.push_back(hero.Name());
        return names;
    };
    heroes.PlaceCharacter(CharacterType::Berserk, PanelSide::Right);
    EXPECT_EQ(getShownHeroes().size(), 1);
    EXPECT_TRUE(rig.IsActive());
    // This reference is used until both sides have been cleared. After that the models are
    // destroyed and it must not be touched.
    const engine::SceneObject& hero = rig.Find("place")->Child(0);
    EXPECT_EQ(hero.Layer(), rig.Find("place")->Layer());
    const auto getAxe = [&] {
        return hero.FindInChildren("hand_weapon_r")->GetInChildren<engine::MeshRenderer>()->Mesh;
    };
    const auto firstAxe = getAxe();
    heroes.ShowWeapons({.Right = 4}, PanelSide::Right);
    EXPECT_NE(getAxe(), firstAxe);
    heroes.PlaceCharacter(CharacterType::Berserk, PanelSide::Right);
    EXPECT_EQ(getAxe(), firstAxe) << "the model is reused, but not the weapon of the previous character";
    heroes.RotateCharacter(10, PanelSide::Right);
    // A positive argument turns the hero towards negative angles. The remainder maps the angle to
    // the range from -180 to 180, so a stored 350 also counts as -10.
    EXPECT_NEAR(std::remainder(hero.LocalEulerAngles().Y, 360.f), -10, 0.01f);
    // The share lost per frame is the frame time divided by m_inertialRotationTime: 0.02 / 0.5 =
    // 0.04. The first inertial turn still has the full 10 degrees, the next one 9.6, which gives
    // -20 and then -29.6.
    Step(0.02); // with this time per frame, the rotation slows down by 4% in each frame
    heroes.RotateCharacterInertially(PanelSide::Right);
    EXPECT_NEAR(std::remainder(hero.LocalEulerAngles().Y, 360.f), -20, 0.01f);
    heroes.RotateCharacterInertially(PanelSide::Right);
    EXPECT_NEAR(std::remainder(hero.LocalEulerAngles().Y, 360.f), -29.6f, 0.01f);
    int frames = 0;
    // The frame time stays at 0.02 because no Step runs in the loop. The turn shrinks as 10 *
    // 0.96^n and falls below 0.001 at n of about 226; the two turns made before the loop are
    // covered by the tolerance.
    for (; heroes.IsInertiaRemaining(PanelSide::Right); frames++) heroes.RotateCharacterInertially(PanelSide::Right);
    EXPECT_NEAR(frames, 225, 10); // until it turns less than 0.001 degrees per frame

    heroes.PlaceCharacter(CharacterType::Spearman, PanelSide::Left);
    heroes.RemoveCharacter(PanelSide::Right);
    EXPECT_EQ(getShownHeroes().size(), 1);
    // The left hero kept the rig in use, so the hidden model on the right is still there and is
    // shown again.
    heroes.PlaceCharacter(CharacterType::Berserk, PanelSide::Right);
    EXPECT_TRUE(hero.IsActive()) << "the model is reused";
    heroes.RemoveCharacter(PanelSide::Left);
    heroes.RemoveCharacter(PanelSide::Right);
    // Only when both sides are empty are the models released and the rig switched off; one frame
    // is run before the children are counted.
    Step();
    EXPECT_EQ(rig.Find("place")->ChildCount(), 0);
    EXPECT_FALSE(rig.IsActive());
    // The value 2 is neither Left nor Right, and a side out of range must be rejected.
    EXPECT_THROW(heroes.RotateCharacter(1, PanelSide(2)), base::ArgumentOutOfRangeException);
}

TEST(VillageBuildingExtentions, ModelNamesDependOnThePlayersLevels) {
    const TestVillage advanced;
    VillageSessionDesc beginner = TestVillage::LoadStored();
    // The lesson that opens the smithy has only begun.
    const int32_t lesson = ZR_Core::Managers::BalanceManager::Instance().GetTutorialPackageIdForOpen(Smithy);
    // Earlier records of this lesson are removed first, so that the one added next is the only one
    // and the lesson can't count as completed.
    beginner.TutorialData.RemoveAll([&](const auto& data) { return data.PackageID == lesson; });
    beginner.TutorialData.Add({.PackageID = lesson, .CurrentScreenID = 1});
    const TestVillage village(beginner);
    auto& owner = *village.VillageController;
    EXPECT_EQ(Models::GetExteriorTemplateName(owner.Drakkar()),
              Models::ToTemplateNameWithGen(Drakkar, owner.Drakkar().Level()));
    // An unopened smithy has a model of its own, whereas the stored village without this edit
    // shows another one.
    EXPECT_EQ(Models::GetExteriorTemplateName(owner.Smithy()), "smithy_gen_00");
    EXPECT_NE(Models::GetExteriorTemplateName(advanced.VillageController->Smithy()), "smithy_gen_00");
    EXPECT_EQ(Models::GetInteriorTemplatePath(ClanHall),
              "templates/objects/player_village/interior/clan_hall_interior");
    struct Case {
        BXList<int32_t> RequiredLevels;
        int32_t VillageLevel, HallLevel;
    };
    const BXList<int32_t> fewLevels{1, 3, 6}, manyLevels{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
    // The hall level is the number of requirements that the village level reaches, kept between 1
    // and 10. With {1, 3, 6}, level 5 reaches 1 and 3 and gives 2. Level 0 reaches none and still
    // gives 1, as does an empty list, and twelve reached requirements give 10.
    for (const Case& example : {Case{fewLevels, 0, 1},
                                {fewLevels, 1, 1},
                                {fewLevels, 2, 1},
                                {fewLevels, 3, 2},
                                {fewLevels, 5, 2},
                                {fewLevels, 6, 3},
                                {fewLevels, 99, 3},
                                {manyLevels, 99, 10},
                                {{}, 5, 1}}) {
        village.Environment->ChangeBalance(&ZR_Core::Managers::BalanceManager::GeneralSettings, [&](auto& settings) {
            settings.GreatHallVillageLevelRequirements = example.RequiredLevels;
        });
        EXPECT_EQ(Models::GetGreatHallLevel(example.VillageLevel), example.HallLevel) << example.VillageLevel;
    }
}

}
