#include "core/utils/Singleton.h"
#include "engine/Headless.h"
#include "game/data/records/PlayerRecords.h"
#include "ui/context/ContextButtonSettingsUtils.h"

#include <gmock/gmock.h>

namespace ZR_Client::UI::ContextMenu::test {

using BX::Core::SingletonManual;
using testing::HasSubstr;

template <class T> Duskel::Async::Task<T> Give(T value) { co_return value; }

/// A clan with twelve members. Each case changes one thing.
struct Village : IClanInvites, IBattleHistory, IAdSpeedUps {
    Village() {
        SingletonManual<IClanInvites>::SetInstance(this);
        SingletonManual<IBattleHistory>::SetInstance(this);
        SingletonManual<IAdSpeedUps>::SetInstance(this);
    }
    ~Village() override {
        SingletonManual<IClanInvites>::SetInstance(nullptr);
        SingletonManual<IBattleHistory>::SetInstance(nullptr);
        SingletonManual<IAdSpeedUps>::SetInstance(nullptr);
    }
    bool InClan() const override { return IsInClan; }
    int32_t ClanID() const override { return 5; }
    int32_t MembersMaxCount() const override { return 30; }
    Task<bool> PlayerHasAccessToClans(int32_t, Token) override {
        if (IsRefused) throw ClanException("no");
        return Give(HasAccess);
    }
    Task<ClanMemberDto> GetCurrentClanMember(Token) override {
        ClanMemberDto self;
        self.Rank = Rank;
        return Give(self);
    }
    Task<BXList<ClanMemberDto>> GetClanMembers(int32_t, Token) override {
        ClanMemberDto member;
        member.AccountId = Member;
        return Give(BXList<ClanMemberDto>{member});
    }
    Task<bool> AlreadyInvited(int32_t, Token) override { return Give(IsInvited); }
    Task<ClanStartPageDto> GetCurrentClanStartInfo(Token) override {
        ClanStartPageDto clan;
        clan.Members.resize(12);
        return Give(clan);
    }
    bool HasActiveOutcomingInvite(int32_t accountId) const override { return Invited == accountId; }
    void SendInvite(int32_t accountId) override { Invited = accountId; }
    bool IsModerator() const override { return Rank == ClanRankType::Leader; }
    void ShowBattles(const ZR_Core::ExtendedPlayerInfo&) override {}
    int32_t InterBattleSpeedUsCount() const override { return SpeedUps; }
    void LogAdBegins(bool) override {}
    bool IsUpgrading(VillageBuildingType) const override { return true; }
    void SpeedUpUpgrade(VillageBuildingType) override {}
    bool IsSmithyProcessRunning(int32_t) const override { return true; }
    void SpeedUpCraft(VillageBuildingType, int32_t) override {}

    bool IsInClan = true, HasAccess = true, IsInvited = false, IsRefused = false;
    ClanRankType Rank = ClanRankType::Recruiter;
    int32_t Member = 1, Invited = 0, SpeedUps = 0;
};

struct SharedOptionsTest : engine::Headless {
    static BXList<ContextButtonSettings> Invite() {
        const auto options = std::make_shared<BXList<ContextButtonSettings>>();
        ContextButtonSettingsUtils::TryAddInviteToClanOption(options, 7, {}).GetResult();
        return *options;
    }
};

TEST_F(SharedOptionsTest, WhoMayInviteIsOfferedIt) {
    const std::vector<std::function<void(Village&)>> refusals = {
        [](Village& village) { village.IsInClan = false; },
        [](Village& village) { village.HasAccess = false; },
        [](Village& village) { village.Rank = ClanRankType::Member; },
        [](Village& village) { village.Member = 7; },
        [](Village& village) { village.IsInvited = true; },
        [](Village& village) { village.IsRefused = true; },
    };
    for (const auto& refuse : refusals) {
        Village village;
        refuse(village);
        EXPECT_TRUE(Invite().empty()) << &refuse - refusals.data();
    }
    Village village;
    const auto options = Invite();
    ASSERT_EQ(options.Count(), 1);
    EXPECT_THAT(options[0].Name, HasSubstr("(12/30)"));
    EXPECT_FALSE(options[0].Locker());
    options[0].Callback();
    EXPECT_TRUE(options[0].Locker()) << "until he has answered";
}

TEST_F(SharedOptionsTest, AnAdvertSavesTimeAsLongAsThereAreSome) {
    Village village;
    const auto option = ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(VillageBuildingType::Smithy, 5400);
    EXPECT_EQ(option.PriceType, ContextItemPriceType::WatchAd);
    EXPECT_TRUE(option.Cost.starts_with("-1"));
    EXPECT_TRUE(option.Locker());
    village.SpeedUps = 1;
    EXPECT_FALSE(option.Locker());
    EXPECT_FALSE(ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings({}));
    village.Rank = ClanRankType::Leader;
    EXPECT_TRUE(ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings({}));
}

}
