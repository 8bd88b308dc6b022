/*
 * Checks how dates are mapped to seasons and how periods are added to dates. The expected values
 * assume the seasons of the test balance, which the fixture's environment can change. Seasons form
 * a chain without gaps unless the balance leaves one.
 */
#include "village/challenges/ChallengeSeasons.h"

#include "village/TestVillage.h"
#include "village/challenges/ChallengePeriods.h"

namespace {

using ZR_Core::Managers::BalanceManager;
using enum ChallengeSeasonType;

std::string FormatPeriod(const BX::Core::DateTimePeriod& period) {
    return period.Start.ToString("yyyy-MM-dd") + " " + period.Finish.ToString("yyyy-MM-dd");
}

struct ChallengeSeasonsTest : testing::Test {
    // The village itself is gone after this line, but the shared pointer keeps its environment for
    // the tests.
    const std::shared_ptr<TestEnvironment> Environment = TestVillage().Environment;
};

/// Winter lasts from the first of December to the first of March. For the rest of the year, GetSeasonPeriods returns
/// the next winter, and GetPeriod the previous one.
TEST_F(ChallengeSeasonsTest, WinterSpansTwoYears) {
    EXPECT_EQ(FormatPeriod(GetSeasonPeriods(Winter, {2021, 1, 15})), "2020-12-01 2021-03-01");
    EXPECT_EQ(FormatPeriod(GetSeasonPeriods(Winter, {2021, 12, 15})), "2021-12-01 2022-03-01");
    EXPECT_EQ(FormatPeriod(GetSeasonPeriods(Winter, {2021, 3, 10})), "2021-12-01 2022-03-01");
    EXPECT_EQ(FormatPeriod(GetPeriod(Winter, {2021, 1, 15})), "2020-12-01 2021-03-01");
    EXPECT_EQ(FormatPeriod(GetPeriod(Winter, {2021, 12, 15})), "2021-12-01 2022-03-01");
    EXPECT_EQ(FormatPeriod(GetPeriod(Winter, {2021, 7, 1})), "2020-12-01 2021-03-01");
}

TEST_F(ChallengeSeasonsTest, FollowEachOther) {
    auto season = ChallengeSeasonUtils::GetCurrentSeason({2021, 1, 1});
    // A season bears the year in which it starts, so January 2021 still belongs to the winter of
    // 2020.
    EXPECT_EQ(season.SeasonYear(), 2020);
    // Winter comes twice, so that the step from autumn into the next winter is covered.
    for (const auto type : {Winter, Spring, Summer, Autumn, Winter}) {
        EXPECT_EQ(season.SeasonType, type);
        EXPECT_EQ(season, ChallengeSeasonUtils::GetCurrentSeason(season.Start));
        const auto next = season.GetNext();
        // The start belongs to a season, but the finish is already the first moment of the next
        // one.
        EXPECT_EQ(next, ChallengeSeasonUtils::GetCurrentSeason(season.Finish));
        EXPECT_EQ(next.GetPrev(), season);
        season = next;
    }
    // The default type has no place in the cycle.
    EXPECT_THROW(GetNext(Default), base::Exception);
}

TEST_F(ChallengeSeasonsTest, ThereMayBeNoCurrentSeason) {
    Environment->ChangeBalance(&BalanceManager::ChallengesSettings, [](auto& settings) {
        // Winter ends on March 1 and spring now starts on March 5, so March 4 lies in neither.
        settings.CommonSettings.HallOfGlorySeasonsPeriods[Spring].Start = {2021, 3, 5};
    });
    EXPECT_THROW(ChallengeSeasonUtils::GetCurrentSeason({2021, 3, 4}), base::Exception);
}

TEST(AddPeriod, KnowsTheCalendar) {
    const base::DateTime january(2021, 1, 31);
    // February has no 31st, so the date moves back to the last day of the month.
    EXPECT_EQ(AddPeriod(january, ChallengePeriodType::Month, 1), base::DateTime(2021, 2, 28));
    EXPECT_EQ(AddPeriod(january, ChallengePeriodType::Week, 1), base::DateTime(2021, 2, 7));
    EXPECT_EQ(AddPeriod(january, ChallengePeriodType::Year, -1), base::DateTime(2020, 1, 31));
    // The zero value names no period.
    EXPECT_THROW(AddPeriod(january, {}, 1), base::Exception);
}

}
