/*
 * Checks the panel where a player chooses the regions whose battle hosts may be used. The fixture
 * replaces network pings with fixed times, registers five regions and opens the panel once the
 * first measurement is complete. The tests then toggle regions by their position in the list and
 * compare the panel's state with the stored selection, which must change only when the player
 * applies it. The measured times decide the order of the list.
 */
#include "WaitUntil.h"
#include "app/profile/Profile.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/lobby/BattleHostClustersController.h"
#include "client/village/VillageSessionClient.h"
#include "screens/VillageScreensTest.h"
#include "screens/queue/RegionSelectionPanel.h"
#include "ui/screens/PanelType.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Clusters = BattleHostClustersController;

// Is done as soon as it is made, so a measurement needs no network and depends only on how often
// the pings are ticked.
struct FixedPing final : IPing {
    FixedPing(std::string ip, int32_t time) : m_ip(std::move(ip)), m_time(time) {}
    const std::string& Ip() const override { return m_ip; }
    int32_t Time() const override { return m_time; }
    bool IsDone() override { return true; }

private:
    const std::string m_ip;
    const int32_t m_time;
};

struct RegionSelectionTest : VillageScreensTest {
    RegionSelectionTest() {
        // Looks the time up when the ping is made, so a test can change Times and then measure
        // again. The count shows how many pings a measurement has used.
        Pings().MakePing = [this](const std::string& address) {
            ++PingCount;
            return base::Make<FixedPing>(address, Times[address]);
        };
        Session->BattleHostClustersController->Init({"america", "asia", "europe", "russia", "oceania"});
        SetPingTimes({{"america", 142}, {"asia", 205}, {"europe", 38}, {"russia", 61}, {"oceania", 290}});
        // Starts with automatic choice turned off, so the regions can be toggled one by one.
        Clusters::ModifyBestAvailableCluster(false);
        Screen = ShowSubpanel(PanelType::RegionSelectionPanel);
    }
    // Closes the panel before the selection and the controller that it shows are reset.
    ~RegionSelectionTest() override {
        Subpanels().HideAllPanels();
        WaitForScreens();
        Clusters::DeselectAllClusters();
        Session->BattleHostClustersController->DeInit();
    }
    static BattleHostsPings& Pings() { return MultiPlayerManager::Instance().BattleHostsPings; }
    void SetPingTimes(BXDictionary<std::string, int32_t> times) {
        Times = std::move(times);
        BXDictionary<std::string, std::string> addresses;
        // The name doubles as the address, so the factory above can use the address as the key for
        // Times.
        for (const auto& [name, time] : Times) addresses.Add(name, name);
        Pings().PingBattleHosts(addresses);
        WaitUntil([&] { return Pings().ArePingsReady(); }, [&] { Pings().Tick(); });
    }
    BXList<engine::Handle<RegionPingItem>> Regions() const {
        return Screen->GetObject().GetAllInChildren<RegionPingItem>();
    }
    std::vector<std::string> GetShownNames() const {
        std::vector<std::string> names;
        for (const auto& region : Regions()) names.push_back(region->ClusterName());
        return names;
    }
    // Takes the position in the shown order: with the first times, 0 is "europe" and 4 is
    // "oceania".
    void ToggleRegion(int32_t region) { TapOn(Regions()[region]->SelectionToggle().GetObject()); }
    void TapOn(const engine::SceneObject& object) {
        const Vector3f at = Screen->Camera()->WorldToScreen(object.Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(15);
    }
    void Press(const char* widget) {
        TapOn(*Screen->GetObject().FindInChildren(widget));
        WaitForScreens();
    }

    BXDictionary<std::string, int32_t> Times;
    int32_t PingCount = 0;
    engine::Handle<Panel> Screen;
};

TEST_F(RegionSelectionTest, ThePlayerChoosesThreeRegions) {
    // Sorted from the shortest time to the longest: 38, 61, 142, 205 and 290.
    EXPECT_THAT(GetShownNames(), ElementsAre("europe", "russia", "america", "asia", "oceania"));
    Press("apply");
    EXPECT_TRUE(Subpanels().CurrentPanel()) << "a selection without regions can't be applied";
    // Presses four regions, but the fourth must stay off because three is the limit. Turning off
    // region 0 then makes room for region 3, which leaves "russia", "america" and "asia".
    for (int32_t i = 0; i < 4; ++i) ToggleRegion(i);
    SavePicture("Regions");
    EXPECT_FALSE(Regions()[3]->SelectionToggle().Toggled());
    ToggleRegion(0);
    ToggleRegion(3);
    EXPECT_THAT(Clusters::SelectedBattleHosts(), IsEmpty()) << "the player hasn't confirmed the selection yet";
    Press("apply");
    // Reads the profile again, so the selection passes only if applying has saved it.
    Profile::Instance().Load(); // as after a crash
    EXPECT_THAT(Clusters::SelectedBattleHosts(), testing::UnorderedElementsAre("russia", "america", "asia"));
    EXPECT_FALSE(Subpanels().CurrentPanel());

    Screen = ShowSubpanel(PanelType::RegionSelectionPanel);
    TapOn(*Screen->GetObject().Find("window/best/toggle"));
    // The automatic choice clears the single regions on the screen at once, but cancelling must
    // leave the stored setting as it was.
    EXPECT_FALSE(Regions()[1]->SelectionToggle().Toggled());
    Press("cancel");
    EXPECT_FALSE(Clusters::UseBestAvailableCluster());
    Screen = ShowSubpanel(PanelType::RegionSelectionPanel);
    TapOn(*Screen->GetObject().Find("window/best/toggle"));
    Press("apply");
    EXPECT_TRUE(Clusters::UseBestAvailableCluster());
    EXPECT_THAT(Clusters::SelectedBattleHosts(), IsEmpty());
}

TEST_F(RegionSelectionTest, NewPingsChangeTheOrder) {
    // Changes the times without measuring, unlike SetPingTimes, because the button has to start
    // the measurement.
    Times = {{"america", 10}, {"asia", 99}, {"europe", 200}, {"russia", 100}, {"oceania", -1}};
    PingCount = 0;
    Press("measure");
    Pings().Tick();   // pings the first region
    Press("measure"); // ignored, because a measurement is already running
    WaitUntil([&] { return Pings().ArePingsReady(); }, [&] { Pings().Tick(); });
    // One ping per region shows that the second press didn't start another round.
    EXPECT_EQ(PingCount, Regions().Count());
    EXPECT_THAT(GetShownNames(), ElementsAre("america", "asia", "russia", "europe", "oceania"));
    // The -1 is no valid time and must not sort "oceania" first. Its old 290 is still the longest,
    // after 10, 99, 100 and 200, so it stays last.
    EXPECT_EQ(Regions()[4]->ClusterPing(), 290) << "a region that doesn't answer keeps its last known time";
    RunFrames(3);
    SavePicture("RegionsMeasured");
}

}
