/*
 * Checks when two context menu options are offered or locked: inviting a player to a clan, and
 * shortening an upgrade by an advert. The clan test climbs from no clan through plain membership
 * to the right to invite, and asks for the options anew after each change. The advert test keeps
 * one option and changes the session's counters underneath it, so the lock has to be worked out
 * whenever it is queried.
 */
#include "client/village/VillageSessionClient.h"
#include "screens/clans/ClanScreensTest.h"
#include "screens/shared/ContextButtonSettingsUtils.h"
#include "services/adverts/IAdverts.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"

namespace {

using testing::HasSubstr;

struct SharedOptionsTest : ClanScreensTest {
    static constexpr int32_t OtherPlayer = 1008, Beginner = 1050; // levels 9 and 1
    // The options are added by an asynchronous task, hence the shared list, which is copied after
    // the task has ended. An empty result means that inviting isn't offered.
    BXList<ContextButtonSettings> GetInvitationOptions(int32_t player) {
        const auto options = std::make_shared<BXList<ContextButtonSettings>>();
        Await(ContextButtonSettingsUtils::TryAddInviteToClanOption(options, player, {}));
        return *options;
    }
};

TEST_F(SharedOptionsTest, InvitingIsOnlyOfferedIfAllowed) {
    const ZR::MetagameService::Clans::CreateClanRequest wolves{
        .Name = "Wolves", .InvitePolicy = ZR::MetagameService::Clans::ClanInvitePolicyDto::Open, .CountryCode = "gb"};
    EXPECT_TRUE(GetInvitationOptions(OtherPlayer).empty()) << "players without a clan can't invite";
    RunAsBob([&](auto& clans) { return clans.CreateClan(wolves, {}); });
    // Bob's clan now has two members, Bob and the test's own player. The "(2/" in the option's
    // name below depends on this.
    Await(PlayerClans().JoinClan({.ClanId = BobClanController->ClanID()}, {}));
    EXPECT_TRUE(GetInvitationOptions(OtherPlayer).empty()) << "ordinary members can't invite";
    // From here on the player may invite, so the next two refusals must be caused by the invited
    // player and not by a lack of rights.
    RunAsBob([&](auto& clans) { return clans.ChangeClanMemberRank(Ann, {ClanRankType::Recruiter}, {}); });
    EXPECT_TRUE(GetInvitationOptions(Beginner).empty()) << "the player's level is too low for clans";
    EXPECT_TRUE(GetInvitationOptions(987654).empty()) << "there is no player with this ID";

    const auto options = GetInvitationOptions(OtherPlayer);
    ASSERT_EQ(options.Count(), 1);
    EXPECT_THAT(options[0].Name, HasSubstr("(2/")) << "the option shows how many members the clan has";
    EXPECT_FALSE(options[0].Locker());
    options[0].Callback();
    // The lock isn't expected right after the callback, as the invitation may need further steps
    // to complete.
    StepUntil([&] { return options[0].Locker(); });
    EXPECT_TRUE(GetInvitationOptions(OtherPlayer).empty()) << "the player has already been invited";
}

// The fixture is the advert service itself. Showing an advert completes at once with true, so no
// test has to wait for one.
struct AdvertOptionTest : VillageSessionTest, IAdverts {
    AdvertOptionTest() { BX::Core::SingletonManual<IAdverts>::SetInstance(this); }
    ~AdvertOptionTest() override { BX::Core::SingletonManual<IAdverts>::SetInstance(nullptr); }
    Duskel::Async::Task<bool> ShowAdAsync() override { return true; }
    void SetApplicationMuted(bool) override {}
};

TEST_F(AdvertOptionTest, SavesTimeWhileAdvertsAreAvailable) {
    auto& smithy = Village().Smithy();
    smithy.StartUpgrade();
    const auto option = ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(VillageBuildingType::Smithy, 5400);
    EXPECT_TRUE(option.Cost.starts_with("-1")) << "the option shows how much time it saves: 1.5 hours";
    Session->PlayerDesc.AdsDesc.DailySpeedUpsCount = 5;
    // A reference into the session's own data: the assignments below reach the existing option,
    // whose lock must follow from 0 (locked) to 1 (open).
    int32_t& remainingCount = Session->PlayerDesc.AdsDesc.InterBattleSpeedUsCount;
    remainingCount = 0;
    EXPECT_TRUE(option.Locker());
    remainingCount = 1;
    EXPECT_FALSE(option.Locker());
    // Drops what has been sent so far, so that the command found afterwards comes from the
    // callback.
    Host->PopMessages();
    option.Callback();
    RunFrames(5);
    EXPECT_THAT(Host->PopMessages(), testing::Contains(HasSubstr("CmdSpeedUpUpgradeForAdDesc")));
    EXPECT_TRUE(option.Locker());
}

}
