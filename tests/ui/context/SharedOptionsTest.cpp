#include "app/AsyncHeadless.h"
#include "game/data/records/PlayerRecords.h"
#include "net/connections/NetworkConnection.h"
#include "protocol/metagame/StoredReplays.h"
#include "services/adverts/IAdverts.h"
#include "ui/context/ContextButtonSettingsUtils.h"
#include "ui/manager/UIManager.h"

#include <gmock/gmock.h>

namespace ZR_Client::UI::ContextMenu::test {

using BX::Core::SingletonManual;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

template <class T> Duskel::Async::Task<T> Give(T value) { co_return value; }

/// Writes down what it is told, and answers who asks for replays.
struct Host final : BX::Network::NetworkConnection {
    base::DateTime ConnectTimestamp() const override { return {}; }
    const std::string& Url() const override { return Address; }
    void Disconnect(BX::Network::NetTransportCloseStatus, std::optional<std::string>) override {}
    void OnNotHandled(const BX::Network::CmdDesc&) override {}
    bool OnHandleFailed(const BX::Network::CmdDesc&, std::exception_ptr,
                        const BX::Network::HandleFailure::Rejected*) override {
        return false;
    }
    Duskel::Async::Task<> DoSendAsync(base::Ref<BX::Network::CmdDesc> message, base::CancellationToken,
                                      Outcome) override {
        using namespace ZR_MultiplayerCore;
        engine::Diary::Add(message->ToString("json"));
        if (const auto* request = dynamic_cast<const CmdGetPlayerReplayInfosRequestDesc*>(message.Get())) {
            auto answer = BX::Network::CmdDesc::Get<CmdGetPlayerReplayInfosAnswerDesc>();
            answer->SetRequestID(request->RequestID());
            TryRaiseConnectionHandlersAndResponses(answer);
        }
        co_return;
    }
    const std::string Address;
};

/// A clan with twelve members. Each case changes one thing.
struct Village : IClanInvites, IBattleHistory, IAdSpeedUps, IVillageHost, IAdverts {
    Village() {
        SingletonManual<IVillageHost>::SetInstance(this);
        SingletonManual<IAdverts>::SetInstance(this);
        SingletonManual<IClanInvites>::SetInstance(this);
        SingletonManual<IBattleHistory>::SetInstance(this);
        SingletonManual<IAdSpeedUps>::SetInstance(this);
    }
    ~Village() override {
        SingletonManual<IVillageHost>::SetInstance(nullptr);
        SingletonManual<IAdverts>::SetInstance(nullptr);
        SingletonManual<IClanInvites>::SetInstance(nullptr);
        SingletonManual<IBattleHistory>::SetInstance(nullptr);
        SingletonManual<IAdSpeedUps>::SetInstance(nullptr);
    }
    bool InClan() const override { return IsInClan; }
    int32_t ClanID() const override { return 5; }
    int32_t MembersMaxCount() const override { return 30; }
    Task<bool> PlayerHasAccessToClans(int32_t, Token) override {
        if (IsRefused) throw base::Exception("no");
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
    int32_t InterBattleSpeedUsCount() const override { return SpeedUps; }
    void LogAdBegins(bool isUpgrade) override { engine::Diary::Add(isUpgrade ? "upgrade" : "craft"); }
    void HastenUpgrade(VillageBuildingType building) override { engine::Diary::Add(base::EnumText(building)); }
    void HastenForging(int32_t processId) override { engine::Diary::Add(std::to_string(processId)); }
    BX::Network::NetworkConnection& Connection() override { return *Server; }
    Duskel::Async::Task<bool> ShowAdAsync() override { return Give(true); }
    void SetApplicationMuted(bool) override {}

    const base::Ref<Host> Server = base::Make<Host>();
    bool IsInClan = true, HasAccess = true, IsInvited = false, IsRefused = false;
    ClanRankType Rank = ClanRankType::Recruiter;
    int32_t Member = 1, Invited = 0, SpeedUps = 0;
};

struct SharedOptionsTest : AsyncHeadless {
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
    const auto upgrade = ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(VillageBuildingType::Ting, 5400);
    const auto craft = ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(VillageBuildingType::Smithy, 3, 60);
    EXPECT_EQ(upgrade.PriceType, ContextItemPriceType::WatchAd);
    EXPECT_TRUE(upgrade.Cost.starts_with("-1"));
    EXPECT_TRUE(upgrade.Locker());
    village.SpeedUps = 2;
    EXPECT_FALSE(upgrade.Locker());
    const auto choose = [this](const ContextButtonSettings& option) {
        option.Callback();
        for (int i = 0; i < 5; ++i) App->Step(0.02);
        return engine::Diary::Take();
    };
    EXPECT_THAT(choose(upgrade), ElementsAre("upgrade", "Ting"));
    EXPECT_THAT(choose(craft), ElementsAre("craft", "3"));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(SharedOptionsTest, ModeratorsSeeTheBattlesOfOthers) {
    Village village;
    ZR_Core::ExtendedPlayerInfo player;
    player.AccountId = 7;
    EXPECT_FALSE(ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings(player));
    village.Rank = ClanRankType::Leader;
    const auto option = ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings(player);
    ASSERT_TRUE(option);
    option->Callback();
    EXPECT_THAT(engine::Diary::Take(), ElementsAre(HasSubstr(R"("PlayerID": 7)")));
    App->Step(0.02);
    EXPECT_THAT(Errors, IsEmpty());
}

}
