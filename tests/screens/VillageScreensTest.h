#pragma once

#include "client/connection/MultiPlayerManager.h"
#include "client/village/VillageSessionTest.h"
#include "logging/Debug.h"
#include "protocol/metagame/CharacterCommands.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/screens/PanelType.h"

/// A player who uses the village's screens, without the village scene:
///
///     auto& smithy = EnterBuilding<SmithPanel>(PanelType::SmithPanel, VillageBuildingType::Smithy);
///     auto& schemes = ShowHalf<SmithSchemesSubpanel>(SubpanelType::SmithSchemes, PanelSide::Right);
///     Tap(schemes, "content/ready/tabs/helmets");
struct VillageScreensTest : VillageSessionTest, ZR_Client::UI::IVillageBuildings {
    explicit VillageScreensTest(const VillageSessionDesc& village = TestVillage::LoadStored())
        : VillageSessionTest(village) {
        m_log.Add(Debug::EventLog, [this](const std::string& text, const base::Object*, engine::LogType type) {
            if (type == engine::LogType::Error || type == engine::LogType::Exception) m_errors += "\n" + text;
        });
        Await(MultiPlayerManager::CreateInstanceAsync());
        BX::Core::SingletonManual<IVillageBuildings>::SetInstance(this);
        UIManager::UIVillageFrontend.Create(UIManager::Instance().UICamera());
        UIManager::SubpanelsContainer.Create(UIManager::Instance().UICamera());
        WaitForScreens();
    }
    ~VillageScreensTest() override {
        UIManager::SubpanelsContainer.Free();
        UIManager::UIVillageFrontend.Free();
        Await(MultiPlayerManager::DisposeInstanceAsync());
        BX::Core::SingletonManual<IVillageBuildings>::SetInstance(nullptr);
    }

    static ::UIVillageFrontend& Frontend() { return *UIManager::UIVillageFrontend.As<::UIVillageFrontend>(); }
    static ::SubpanelsContainer& Subpanels() { return *::SubpanelsContainer::Current(); }

    /// Waits until all containers have finished switching their screens, and pending work is done.
    void WaitForScreens() {
        const auto isReady = [] {
            return !Frontend().IsNextPanelLoading() && !Subpanels().IsNextPanelLoading() && IsInputFree();
        };
        // Steps at least once each time, because new work may begin in the next frames.
        for (int32_t quietFrames = 0; quietFrames < 15; ++quietFrames)
            StepUntil([&, hasStepped = false]() mutable { return std::exchange(hasStepped, true) && isReady(); });
    }
    template <class T = BuildingPanel> T& EnterBuilding(PanelType type, VillageBuildingType building) {
        Frontend().ShowBuildingPanel(type, building);
        WaitForScreens();
        return GetOpened<T>(Frontend().CurrentPanel());
    }
    /// Opens a screen of the SubpanelsContainer, such as the OptionsPanel. For halves, use ShowHalf.
    template <class T = Panel> T& ShowSubpanel(PanelType type) {
        Subpanels().ShowPanel(type);
        WaitForScreens();
        return GetOpened<T>(Subpanels().CurrentPanel());
    }
    VillageSubpanels& GetHalves() {
        if (auto* subpanels = VillageSubpanels::Current()) return *subpanels;
        return ShowSubpanel<VillageSubpanels>(PanelType::VillageSubpanels);
    }
    template <class T = VillageBuildingSubpanel> T& ShowHalf(SubpanelType type, PanelSide side) {
        VillageSubpanels& subpanels = GetHalves();
        subpanels.ShowSubPanel(side, type);
        WaitForScreens();
        return subpanels.GetPanel<T>(type, side);
    }
    /// Sends the host's answer to hiring a hero.
    void AddHiredHero(CharacterViewType type, int32_t id = 4711) {
        Host->SendToClient<ZR_MultiplayerCore::CmdBuyCharacterAnswerDesc>([=](auto& answer) {
            auto& hero = answer.CharacterInfo;
            hero.Character.DBID = hero.Equipment.CharacterID = hero.DefaultEquipment.CharacterID = id;
            hero.Character.Type = type;
            hero.Character.Name = base::EnumText(type);
        });
        WaitForBoard();
    }
    static std::string GetText(const Panel& screen, std::string_view path) {
        return screen.GetObject().Find(path)->Get<ZRText>()->Text();
    }
    void HideAll() {
        Boards().HidePanel();
        Subpanels().HideAllPanels();
        WaitForScreens();
    }

    using VillageSessionTest::Tap;
    /// Taps a widget of the screen by its path.
    void Tap(const Panel& screen, std::string_view path) { TapOn(screen, *screen.GetObject().Find(path)); }
    void TapOn(const Panel& screen, const engine::SceneObject& widget) {
        const Vector3f point = screen.Camera()->WorldToScreen(widget.Position());
        engine::Input::Current().Report(engine::FingerDown{1, {point.X, point.Y}});
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(3);
    }

private:
    /// If the screen didn't open, the log contains the reason, such as a mistake in its template.
    template <class T> T& GetOpened(const engine::Handle<Panel>& screen) const {
        if (!screen) throw base::Exception("The screen hasn't opened." + m_errors);
        return dynamic_cast<T&>(*screen);
    }

    // There is no village scene, so only the screens learn that the player has entered a building.
    void ShowVillageBuilding(VillageBuildingType building) override {
        Frontend().Navigation.SelectedBuilding = building;
    }
    void HideActiveBuilding(bool) override {}

    std::string m_errors; // from the log
    Subscriptions m_log;
};
