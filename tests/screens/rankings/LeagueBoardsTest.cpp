#include "screens/rankings/LeagueBoards.h"

#include "base/RecordJson.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageSessionTest.h"
#include "protocol/metagame/SeasonCommands.h"
#include "services/adverts/IAdverts.h"
#include "ui/manager/UIServices.h"

namespace {

using namespace ZR_Core;
using testing::ElementsAre;
using testing::HasSubstr;

struct LeagueBoardsTest : VillageSessionTest, IAdverts {
    using enum UIMessageBoardType;
    LeagueBoardsTest() {
        const auto season = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetSeasonAnswerDesc>();
        season->BattlePassCommandDesc.SeasonID = season->BattlePassCommandDesc.SeasonNumber = 1;
        season->LeagueCommandDesc.Trophies = 640;
        PlayerSeason().Refresh(*season);
        BX::Core::SingletonManual<IAdverts>::SetInstance(this);
    }
    ~LeagueBoardsTest() override { BX::Core::SingletonManual<IAdverts>::SetInstance(nullptr); }

    static std::string TextAt(const char* name) {
        return Board().GetObject().FindInChildren(name)->Get<ZRText>()->Text();
    }
    static std::vector<std::string> GetRewardCounts() {
        std::vector<std::string> counts;
        for (const auto& item : Board().GetObject().GetAllInChildren<UIRewardItemExtra>())
            counts.push_back(ZRText::RemoveTags(item->GetObject().Find("count")->Get<ZRText>()->Text()));
        return counts;
    }

    Duskel::Async::Task<bool> ShowAdAsync() override { return true; }
    void SetApplicationMuted(bool) override {}
};

const auto WonReward = base::FromJson<LeagueRewardDesc>(R"({ "LeagueNumber": 3, "Silver": 100, "ExtraSilver": 40,
    "Materials": [ { "Type": "Wood", "Quality": "Trash", "Count": 1 },
                   { "Type": "Metal", "Quality": "Ordinary", "Count": 2, "ExtraCount": 1 },
                   { "Type": "Wood", "Quality": "Trash", "Count": 3, "ExtraCount": 2 } ],
    "Runes": [ { "Type": "Ordinary", "Count": 1, "ExtraCount": 5 }, { "Type": "Ordinary", "Count": 1 } ] })");

TEST_F(LeagueBoardsTest, AVictoryPaysOnceAndAnAdvertAddsToIt) {
    const int32_t silver = Village().Silver();
    PlayerSession().PlayerDesc.AdsDesc.DailyExtraLeagueRewards = 0;
    ShowBoard(LeagueReward, {WonReward});
    EXPECT_THAT(GetRewardCounts(), ElementsAre("100", "2", "4", "2"));
    EXPECT_FALSE(Board().GetObject().FindInChildren("watch")->IsActive());
    Hide();

    PlayerSession().PlayerDesc.AdsDesc.DailyExtraLeagueRewards = 2;
    auto& board = ShowBoard<LeagueRewardMessageBoard>(LeagueReward, {WonReward});
    // Stacks of the same kind are added up. Runes only have an extra count if all of their stacks have one.
    EXPECT_THAT(GetRewardCounts(), ElementsAre("100(+40)", "2(+1)", "4(+2)", "2(+0)"));
    Host->PopMessages();
    Tap(*board.GetObject().FindInChildren("watch"));
    EXPECT_FALSE(board.GetObject().FindInChildren("watch")->IsActive());
    const auto messages = Host->PopMessages();
    ASSERT_THAT(messages, ElementsAre(HasSubstr("CmdProcessExtraLeagueRewardDesc {\"AdViewed\":true")))
        << "the player may close the game before they collect the reward";
    Tap(0);
    board.OnCollectButtonClicked(); // a second tap doesn't pay again
    EXPECT_EQ(Village().Silver(), silver + 140);
    EXPECT_THAT(Host->PopMessages(), testing::IsEmpty());
    // These 60 characters contain the league and the silver.
    EXPECT_THAT(messages[0], HasSubstr(base::RecordText(WonReward).substr(1, 60)))
        << "the host finds the reward by its content";
}

TEST_F(LeagueBoardsTest, ThePlayerSeesTheirLeague) {
    ShowBoard(LeagueChanged);
    EXPECT_EQ(TextAt("number"), std::to_string(PlayerLeague().LeagueNumber()));
    EXPECT_THAT(TextAt("message"), testing::EndsWith("!")); // after the name of the league
    Hide();
    ShowBoard(LeagueReset, {350});
    EXPECT_EQ(Board().GetObject().FindInChildren("silver")->Find("number")->Get<ZRText>()->Text(), "350");
    EXPECT_EQ(Board().GetObject().FindInChildren("trophies")->Find("number")->Get<ZRText>()->Text(), "640");
    Hide();
    ShowBoard(LeagueStart);
    EXPECT_FALSE(Board().GetObject().FindInChildren("reset")->IsActive()) << "only for players of the best league";
    Hide();
}

}
