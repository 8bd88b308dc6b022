/*
 * Opens a screen of the game when given nothing but the path of its template. Open compares the
 * path with the folders of the village's containers and goes through the matching one, entering a
 * building or filling in content where the screen needs it. A template from any other folder is
 * instantiated directly and kept in Screen. Each call first removes the Screen and the overlay of
 * the previous one, while the header and the overlay container are created on demand.
 */
#pragma once

#include "app/sound/SoundManager.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/data/records/CharacterRecords.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

/// Opens the screens of the game by the paths of their templates.
struct ScreenTemplateTest : VillageScreensTest {
    ScreenTemplateTest() {
        Await(SoundManager::CreateInstanceAsync());
        Await(QualityManager::CreateInstanceAsync());
    }
    // Runs before the destructor of VillageScreensTest, which frees the containers, so Subpanels()
    // and Frontend() still exist here. Panels are hidden and pending work is finished while both
    // managers are still there. The managers then go in the reverse order of their creation.
    ~ScreenTemplateTest() override {
        Subpanels().HideAllPanels();
        WaitForScreens();
        Await(QualityManager::DisposeInstanceAsync());
        Await(SoundManager::DisposeInstanceAsync());
        UIManager::VillageOverlayUpperContainer.Free();
        UIManager::VillageHeader.Free();
    }

    /// Returns the paths of all screens, except those of battles and replays, those for developers, and the episodes of
    /// stories.
    static std::vector<std::string> AllScreens() {
        std::vector<std::string> screens;
        // The filters with a closing slash match a whole folder name, so "/UIFrontend/" doesn't
        // exclude "/UIVillageFrontend/". "/UIBattle" and "/UIReplay" have none and match every
        // name that begins this way.
        for (const std::string& path : engine::Resources::PathsIn("templates/scripts/ui/panels"))
            if (FindTemplatePanel(path) && path.find("/UIFrontend/") == path.npos &&
                path.find("/UIBattle") == path.npos && path.find("/UIReplay") == path.npos &&
                path.find("/UIDebug/") == path.npos && path.find("/ComicsContainer/") == path.npos)
                screens.push_back(path);
        return screens;
    }
    // Returns null if there is no such asset or if it has no Panel. Open relies on a result that
    // isn't null, so give it a path that passes this test, such as one from AllScreens.
    static base::Ref<Panel> FindTemplatePanel(const std::string& path) {
        const auto found = engine::Resources::Find(path, engine::AssetClass::Of<engine::SceneObject>());
        const auto panel = found ? base::As<engine::SceneObject>(found)->Get<Panel>() : nullptr;
        return panel ? base::Ref(&*panel) : nullptr;
    }
    /// Opens a screen by the path of its template. Screens that don't belong to the village are also stored in Screen.
    Panel& Open(const std::string& path) {
        const std::string name = path.substr(path.rfind('/') + 1);
        // Compares the whole path, so a template in a folder nested inside a container's folder
        // doesn't belong to that container.
        const auto isIn = [&](std::string_view container) {
            return path == PanelTypeExt::GetFolder(container) + "/" + name;
        };
        if (Screen) {
            Screen->DeInit();
            engine::DestroyNow(Screen->GetObject());
        }
        // The container doesn't exist until ShowVillage has created it, hence the null check.
        // HideOverlay needs it to exist.
        if (const auto* overlays = VillageOverlayUpperContainer::Current(); overlays && overlays->CurrentPanel())
            HideOverlay();
        // Must come before the branches below, because ShowOverlay and the header's branch use
        // containers that ShowVillage creates.
        if (std::ranges::any_of(std::array{"VillageHeader", "UIVillageFrontend", "SubpanelsContainer",
                                           "VillageSubpanels", "VillageOverlayUpperContainer"},
                                isIn))
            ShowVillage();
        if (isIn("VillageOverlayUpperContainer")) return ShowOverlay(base::ParseEnum<PanelType>(name));
        if (isIn("VillageHeader")) return *UIManager::VillageHeader.Instance()->CurrentPanel();
        if (isIn("UIVillageFrontend")) return OpenVillageScreen(name);
        if (isIn("SubpanelsContainer")) return ShowSubpanel(base::ParseEnum<PanelType>(name));
        if (isIn("VillageSubpanels")) {
            // Must come before GetHalves: OpenVillageScreen hides the panel of the
            // SubpanelsContainer, and that panel is what holds the halves.
            OpenVillageScreen(name);
            // The template itself tells on which side the half belongs. The cast throws if the
            // panel isn't a VillageBuildingSubpanel.
            const PanelSide side = dynamic_cast<const VillageBuildingSubpanel&>(*FindTemplatePanel(path)).PanelSide();
            auto& halves = GetHalves();
            // GetPanel gives access to the half before ShowHalf opens it, so its content is
            // already set by then.
            SetHalfContent(halves.GetPanel(base::ParseEnum<SubpanelType>(name), side));
            auto& half = ShowHalf(base::ParseEnum<SubpanelType>(name), side);
            side == PanelSide::Left ? halves.OnActivateLeftPanel() : halves.OnActivateRightPanel();
            return half;
        }
        // A screen from elsewhere stands alone, so the village's screens are put away first. The
        // next ShowVillage creates the header again.
        Subpanels().HidePanel();
        Frontend().HidePanel();
        WaitForScreens();
        UIManager::VillageHeader.Free();
        Screen = engine::Handle(engine::Instantiate(*FindTemplatePanel(path)));
        Screen->GetObject().SetActive(true);
        Screen->InitSync(UIManager::Instance().UICamera());
        try {
            Screen->Show();
        } catch (const base::Exception&) { // the screen needs data that doesn't exist here, such as a login
            Screen->ForceState(true);
        }
        return *Screen;
    }

private:
    /// Sets what the player has selected before opening this half.
    void SetHalfContent(VillageBuildingSubpanel& half) {
        // The checks aren't exclusive, so a half with several of these interfaces gets the content
        // for each. They take the first item, recipe or hero, so the village must have at least
        // one of what the half needs.
        if (auto* const info = dynamic_cast<IEquipmentInfoSubpanel*>(&half))
            info->SetEquipment({.Item = Village().InventoryEquip->EquipmentItems().begin()->Value});
        if (auto* const craft = dynamic_cast<IEquipmentCraftSubpanel*>(&half))
            craft->SetRecipe(*Village().Smithy().Recipes()[0], /*reforged*/ nullptr);
        if (auto* const works = dynamic_cast<ISmithProcessesSubpanel*>(&half)) {
            // SetProcess takes the first process of the smithy, so at least one must be running by
            // then.
            StartForging();
            works->SetProcess(*base::Ref(Village().Smithy().Processes().begin()->Value));
        }
        if (auto* const page = dynamic_cast<IArsenalCharacterSubpanel*>(&half)) {
            page->SetOpenSource(OpenSourceType::Arsenal, /*isOtherPlayer*/ false);
            page->SetCharacter(*Village().Arsenal().DrakkarCharacters().begin()->Value);
        }
        if (auto* const about = dynamic_cast<IGreatHallCharacterSubpanel*>(&half))
            about->SetCharacter(StoreCharacterInfoUtils::CreateDefault(CharacterType::Witch), CharacterSource::Store);
    }
    /// Makes all smiths work.
    void StartForging() const {
        Smithy& smithy = Village().Smithy();
        RecipeDesc recipe = *smithy.Recipes()[0];
        recipe.Materials[0].Quality = MaterialQuality::Ordinary;
        // Processes that already run count too: with room for three and one running, two are
        // started. The loop ends only because each start adds a process.
        while (smithy.Processes().Count() < smithy.MaxProcessesCount)
            smithy.StartProductionProcess(recipe, Environment->Clock.UtcNow(), /*discount*/ 0);
    }
    Panel& ShowOverlay(PanelType type) {
        Subpanels().HidePanel();
        WaitForScreens();
        auto& overlays = *VillageOverlayUpperContainer::Current();
        // The battle results and the league are set on the opened panel, so they have to wait
        // until it's the current one.
        overlays.ShowPanel(type);
        WaitForOverlays();
        if (!overlays.CurrentPanel()) throw base::Exception(base::EnumText(type) + " doesn't open by itself.");
        if (auto* const results = dynamic_cast<IBattleResultsPanel*>(overlays.CurrentPanel().Get()))
            results->SetBattleResultParams(LastBattleReward(), /*showRaidRewards*/ true);
        if (auto* const bonuses = dynamic_cast<ILeagueBonusPanel*>(overlays.CurrentPanel().Get()))
            bonuses->SetLeague(*Session->LeagueController().League());
        return *overlays.CurrentPanel();
    }
    /// Returns the player's latest battle reward, or a small victory.
    ZR_Core::PlayerBattleRewardDesc LastBattleReward() const {
        if (!Session->BattleResults.empty()) return Session->BattleResults.back();
        ZR_Core::PlayerBattleRewardDesc battle;
        battle.IsWon = true;
        battle.BattleReward = {.Silver = 1480, .PremiumBonusSilver = 370, .Gold = 12, .BattlePoints = 940, .Medals = 3};
        // Uses the arsenal's ids as keys, so that each drakkar hero has an entry in the made-up
        // battle.
        for (const auto& [id, hero] : Village().Arsenal().DrakkarCharacters())
            battle.CharactersValor.Add(id, {hero->Valor, 0});
        return battle;
    }
    void HideOverlay() {
        VillageOverlayUpperContainer::Current()->HideAllPanels();
        WaitForOverlays();
    }
    void WaitForOverlays() {
        // WaitForScreens checks the frontend and the subpanels but not this container, so its
        // loading needs a wait of its own.
        StepUntil([] { return !VillageOverlayUpperContainer::Current()->IsNextPanelLoading(); });
        WaitForScreens();
    }
    /// Shows the village behind the other screens.
    void ShowVillage() {
        if (!UIManager::VillageHeader) UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
        if (!VillageOverlayUpperContainer::Current())
            UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
        if (!Frontend().CurrentPanel()) OpenVillageScreen("MainVillagePanel");
    }
    /// Enters the building that a screen or half belongs to: the great hall for halves with heroes, otherwise the one
    /// whose name starts with the same four letters. If there is none, shows the screen itself, or the village
    /// for a half.
    Panel& OpenVillageScreen(const std::string& screen) {
        Subpanels().HidePanel();
        WaitForScreens();
        // Both conditions matter: a full screen with "Character" in its name isn't a SubpanelType,
        // so it goes on to the search below.
        if (screen.find("Character") != screen.npos && base::TryParseEnum<SubpanelType>(screen))
            return EnterBuilding<Panel>(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
        // For "SmithSchemes" the prefix is "Smit", which fits the building Smithy and the panel
        // SmithPanel. The first matching pair in the order of the enums wins.
        for (const VillageBuildingType building : base::EnumValues<VillageBuildingType>())
            for (const PanelType panel : base::EnumValues<PanelType>())
                if (PanelTypeExt::IsUIVillageFrontend(panel) &&
                    base::EnumText(building).starts_with(screen.substr(0, 4)) &&
                    base::EnumText(panel).starts_with(screen.substr(0, 4)))
                    return EnterBuilding<Panel>(panel, building);
        BX::Core::CallIfRegistered(&IVillageBuildings::HideActiveBuilding, /*switchToMainCamera*/ true);
        // A name that isn't a PanelType, such as that of a half without a building, falls back to
        // MainVillagePanel.
        Frontend().ShowPanel(base::TryParseEnum<PanelType>(screen).value_or(PanelType::MainVillagePanel));
        WaitForScreens();
        return *Frontend().CurrentPanel();
    }
};
