/*
 * Loads the servers' real content folder and checks that its entries fit together. FindMistakes
 * follows the references between bots, clans and countries and collects every violation as text,
 * so one run names all the entries to correct. The other checks cover the texts in both languages
 * and compare the village of newcomers with the usual one.
 */
#include "servers/program/ServerContent.h"

#include "TempFolder.h"
#include "servers/village/News.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

/// Returns a description of each mistake, with the name of the affected entry.
std::vector<std::string> FindMistakes(const ServerContent& content) {
    std::vector<std::string> mistakes;
    const auto check = [&](bool isValid, const std::string& mistake) {
        if (!isValid) mistakes.push_back(mistake);
    };
    const auto isCountry = [&](const std::string& code) {
        // The count must be exactly one: an unknown code and a country that is listed twice are
        // both mistakes.
        return std::ranges::count(content.Countries, code, &Country::Code) == 1;
    };
    for (const PlayerCard& bot : content.Bots) {
        check(bot.AccountId >= 1000 && ZR_Core::IsBotAccount(bot.AccountId),
              bot.Name + " needs an ID from 1000 to 9999");
        check(std::ranges::count(content.Bots, bot.AccountId, &PlayerCard::AccountId) == 1,
              bot.Name + " shares its account ID");
        check(isCountry(bot.CountryCode), bot.Name + " has an invalid country");
    }
    // This set spans all clans, so insert() reports a bot again when a second clan, or the same
    // one, lists it.
    std::set<int32_t> members;
    for (const Clan& clan : content.Clans) {
        // The tie holds references, so both names refer to the clan's own fields without copying
        // them.
        const auto& [id, name] = std::tie(clan.Info.Id, clan.Info.Name);
        check(isCountry(clan.Info.CountryCode), name + " has an invalid country");
        check(clan.Members.Count() <= content.ClanRules.MembersMaxCount, name + " is too large");
        // A clan without a leader fails here just like one with two.
        check(std::ranges::count(clan.Members, ClanRankType::Leader, &ClanRecords::ClanMemberDto::Rank) == 1,
              name + " needs one leader");
        for (const auto& member : clan.Members) {
            const std::string memberName = name + ": " + std::to_string(member.AccountId);
            check(std::ranges::count(content.Bots, member.AccountId, &PlayerCard::AccountId) == 1,
                  memberName + " is no bot");
            check(members.insert(member.AccountId).second, memberName + " has two clans");
            // Each member's record repeats the ID of its clan, which has to agree with the clan
            // that lists it.
            check(member.ClanId == id, memberName + " names another clan");
        }
    }
    for (const ClanRankType rank : base::EnumValues<ClanRankType>())
        check(content.ClanRules.HasRole(rank, ClanRecords::ClanMemberRole::SendMessages),
              base::EnumText(rank) + " can't send messages");
    return mistakes;
}

TEST(ServerContent, IsCompleteAndConsistent) {
    const ServerContent content("content/server");
    EXPECT_THAT(FindMistakes(content), testing::ElementsAre());
    EXPECT_FALSE(content.Village.Characters.empty());
    EXPECT_FALSE(content.Village.BattleHosts.empty());
    for (const char* language : {"english", "russian"}) {
        const auto news = GetNews(language, content.News);
        // No news item may be missing in either language; the next line then requires a text for
        // each of them.
        EXPECT_EQ(news.size(), content.News.size());
        for (const auto& item : news) EXPECT_NE(item.NewsContent->Body, "") << language << " " << item.ID;
        EXPECT_EQ(content.Support[language].Pages.Count(), std::ssize(SupportPages::Paths));
        const SocialBotTexts& people = content.SocialBots[language];
        EXPECT_FALSE(people.Talks.empty() || people.Welcomes.empty() || people.Greetings.empty() ||
                     people.Refusals.empty())
            << language;
        // The last answer serves as the fallback for messages that no earlier one fits, so its To
        // must be empty.
        EXPECT_TRUE(people.Answers.Last().To.empty()) << language << ": some messages get no answer";
    }
}

/// Newcomers start with the tutorial. They have the same village as players who start without it, except for the
/// changes that its lessons need.
TEST(ServerContent, NewcomersHaveAWholeVillage) {
    const FirstVillage usualVillage = ServerContent("content/server").Village;
    const FirstVillage newcomersVillage = ServerContent("content/server", /*teachesNewcomers*/ true).Village;
    EXPECT_EQ(newcomersVillage.TutorialData.Count(), usualVillage.TutorialData.Count());
    EXPECT_EQ(newcomersVillage.VillageDesc.Silver, usualVillage.VillageDesc.Silver);
    EXPECT_EQ(newcomersVillage.VillageDesc.SmithyDesc.SmithsCount, usualVillage.VillageDesc.SmithyDesc.SmithsCount);
    // If the texts were equal, the newcomers' changes would have had no effect, and the comparison
    // below would prove nothing.
    EXPECT_NE(base::RecordText(newcomersVillage.VillageDesc), base::RecordText(usualVillage.VillageDesc));

    // Without the changes for the lessons, both villages are the same.
    const TempFolder folder;
    // The test works on a copy because it deletes files. The folder "newcomer" is created again
    // and stays empty, so the content is loaded in teaching mode but without any changes.
    std::filesystem::copy("content/server", folder.Path, std::filesystem::copy_options::recursive);
    std::filesystem::remove_all(folder / "newcomer");
    std::filesystem::create_directory(folder / "newcomer");
    EXPECT_EQ(base::RecordText(ServerContent(folder.Path, /*teachesNewcomers*/ true).Village.VillageDesc),
              base::RecordText(usualVillage.VillageDesc));
}

}
}
