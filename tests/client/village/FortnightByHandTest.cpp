#include "base/RowOf.h"
#include "client/village/QuickHands.h"
#include "standin/village/HostVillage.h"
#include "ui/screens/PanelType.h"
#include "village/player/RandomBattle.h"

#include <iostream>

namespace {

const Errand Gifts[] = {
    {"CmdTakeTaskRewardDesc", GoTo<PanelType::DailyTasksPanel>, "take/button"},
    base::RowOf(Errands, &Errand::Word, "CmdTakeBattlePassRewardDesc"),
    base::RowOf(Errands, &Errand::Word, "CmdCollectVidezevudOfferingsDesc"),
    base::RowOf(Errands, &Errand::Word, "CmdUnpackResourcesDesc"),
    base::RowOf(Errands, &Errand::Word, "CmdIncreaseLevelDesc"),
};
const Errand Wishes[] = {
    {"CmdUpgradeBuildingDesc", GoToShipwright<ShipyardPanelState::Drakkar>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", GoInto<VillageBuildingType::GreatHall>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", GoInto<VillageBuildingType::Smithy>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", GoInto<VillageBuildingType::Shrine>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", GoInto<VillageBuildingType::Knorr>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", GoInto<VillageBuildingType::Videzevud>, "upgrade/start yes"},
    base::RowOf(Errands, &Errand::Word, "CmdStartSmithingProcessDesc"),
    base::RowOf(Errands, &Errand::Word, "CmdEquipItemDesc"),
};
const Errand GreatWishes[] = {
    base::RowOf(Errands, &Errand::Word, "CmdBuyCharacterDesc"),
    base::RowOf(Errands, &Errand::Word, "CmdBuyEquipmentDesc"),
    base::RowOf(Errands, &Errand::Word, "CmdBuyDrakkarHeadDesc"),
};

/// Counts the messages of a host, for as long as the host exists.
struct Words {
    std::map<std::string, int> Heard;
};

/// A new player who plays for an hour a day: six battles, after which they claim everything they can and buy what they
/// can afford. Fortnight in test_village does the same without screens.
struct FortnightByHandTest : private Words, QuickHands {
    FortnightByHandTest() : QuickHands(14) {
        BX::Core::RandomUtils::Seed(uint32_t(Wish("SEED", 1)));
        IsThrifty = true;
        Servers->Village->Connection->UseMiddleware(
            [words = static_cast<Words*>(this)](const auto& message, const auto& next) {
                ++words->Heard[std::string(message->TypeInfo().Name())];
                return next(message);
            });
    }

    void PlayDay(int day) {
        Done.clear();
        Earned = Spent = 0;
        Subscriptions purse;
        purse.Add(Village().EventSilverChanged,
                  [this](int32_t, int32_t change, const auto&) { (change > 0 ? Earned : Spent) += std::abs(change); });
        PressAll();
        for (int battle = 0; battle < 6; ++battle) {
            Servers->Realm->Villages->Book({PlayersSession().AccountID, DrawBattle(PlayersSession()).End});
            PressAll();
        }
        TakeGifts();
        for (const Errand& wish : Wishes)
            for (int tries = 0; tries < 4 && !Do(wish); ++tries) { // not every item fits every hero
            }
        if (day % 3 == 0) // the player saves money on the other days
            for (const Errand& wish : GreatWishes) Do(wish);
        TakeGifts();
    }

    int32_t Earned = 0, Spent = 0;       ///< silver, on the current day
    std::map<std::string, int32_t> Done; ///< by the host's messages

private:
    void TakeGifts() {
        for (const Errand& gift : Gifts)
            for (int i = 0; i < 10 && Do(gift); ++i) {
            }
    }
    /// Returns false if it isn't possible.
    bool Do(const Errand& errand) {
        const std::string word(errand.Word);
        const int before = Heard[word];
        Run(errand);
        if (Seen().starts_with("NotEnough")) PressEscape();
        PressAll();
        GoHome();
        if (Heard[word] == before) return false;
        ++Done[word];
        return true;
    }
};

/// Environment: DAYS=14 plays the full two weeks, which takes minutes; SEED=2 plays as another player.
TEST_F(FortnightByHandTest, BringsARewardAndAWishEachDay) {
    std::cout << "day | level | silver earned | spent | left | gold | what he has done\n";
    for (int day = 1; day <= Wish("DAYS", 1); ++day) {
        SCOPED_TRACE(day);
        PlayDay(day);
        const auto& owner = Village();
        std::cout << day << " | " << owner.Level() << " | " << Earned << " | " << Spent << " | " << owner.Silver()
                  << " | " << owner.Gold() << " |";
        for (const auto& [deed, count] : Done) std::cout << " " << deed << " " << count << ",";
        std::cout << std::endl;
        const auto has = [&](const Errand& errand) { return Done.contains(std::string(errand.Word)); };
        EXPECT_TRUE(has(Gifts[0]));
        EXPECT_TRUE(std::ranges::any_of(Wishes, has) || std::ranges::any_of(GreatWishes, has));
        ExpectEqualVillages();
        StayAway(std::chrono::hours(23));
    }
}

}
