/*
 * Checks the texts and picture paths that the app derives from game values such as effects, cards,
 * rewards, tasks and arenas. The fixture chooses English, so the expected strings are the game's
 * English texts. A missing text comes back as its key in ">" and "<", and an unfilled placeholder
 * keeps its "[", which lets tests scan whole enums for gaps. The paths need no texts, so their
 * test runs without the fixture.
 */
#include "app/texts/TextProvider.h"

#include "app/assets/AssetPathProvider.h"
#include "app/loading/LoadingScreen.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextManager.h"
#include "base/RecordJson.h"
#include "core/utils/Singleton.h"
#include "engine/Headless.h"
#include "game/data/balance/TaskSettings.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/kinds/RewardTypes.h"
#include "game/data/records/PlayerRecords.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::Not;

/// Uses the game's own texts.
struct TextProviderTest : engine::Headless {
    TextProviderTest() { BX::Core::Engine::TextManager::Instance().SetCurrentLanguage("english"); }
    // The language is state of a shared object. Freeing it keeps the choice from reaching other
    // tests.
    ~TextProviderTest() override { BX::Core::Engine::TextManager::FreeInstance(); }
};

/// The values replace placeholders such as "[Duration]".
TEST_F(TextProviderTest, DescriptionsOfEffectsContainTheirValues) {
    // Goes through the whole enum, so a new effect is checked as soon as it has a text under one
    // of the two keys.
    for (const CharacterEffectType type : base::EnumValues<CharacterEffectType>()) {
        const std::string name = base::EnumText(type);
        const bool isAbility = StringExt::HasTranslate("CharacterEffectType_" + name + "_Desc");
        const bool isGlyph = StringExt::HasTranslate("Product_Glyph_" + name + "_desc_short");
        // Without this, a type that has no text would pass unnoticed, because a key shown as
        // ">key<" contains no "[".
        if (!isAbility && !isGlyph) continue;
        const auto effect = ZR_Core::CreateEffectBalanceDesc(type);
        if (isAbility)
            EXPECT_THAT(TextProvider::ProcessCharacterEffectDesc(TextProvider::GetDescription(type), *effect),
                        Not(HasSubstr("[")))
                << name;
        if (isGlyph) EXPECT_THAT(TextProvider::GetCreatedGlyphDescription(*effect), Not(HasSubstr("["))) << name;
    }
}

TEST_F(TextProviderTest, DescriptionsRoundTheirValues) {
    const auto effect = ZR_Core::CreateEffectBalanceDesc(CharacterEffectType::Valhalla);
    // Replaces the two named values and leaves the rest of the effect as it was created. The extra
    // digits of 0.96000004 are typical of a float and must not reach the player.
    base::Populate(effect->AsRecord(), R"({ "Duration": 10, "DamagePercentagePerHealthMissing": 0.96000004 })", {});
    EXPECT_THAT(TextProvider::GetCreatedGlyphDescription(*effect), HasSubstr("For 10 s, 0.96% more damage"));
}

TEST_F(TextProviderTest, FindsTheNamesOfValues) {
    EXPECT_EQ(TextProvider::GetCharacterName(CharacterType::Berserk), "Berserker");
    EXPECT_EQ(TextProvider::GetLeagueName(300), ">lbl_league_name_300<"); // a missing text is shown as its key
    EXPECT_EQ(TextProvider::GetComicsEpisodeName(97), ">comics_episode_97_name<");
    // The key is made in lower case: "NoSuch" becomes "nosuch".
    EXPECT_EQ(TextProvider::GetChatChannelName("NoSuch"), ">channel_name_nosuch<");
    // A missing text would appear as its key with a ">", so this finds a reason that lacks the
    // text for a victory or a defeat. The next loop does the same for the looks of characters.
    for (const BattleEndReason reason : base::EnumValues<BattleEndReason>())
        for (const bool isWin : {true, false}) EXPECT_THAT(TextProvider::Get(reason, isWin), Not(HasSubstr(">")));
    for (const CharacterViewType type : base::EnumValues<CharacterViewType>())
        EXPECT_THAT(TextProvider::Get(type), Not(HasSubstr(">")));

    ZR_Core::CharacterDesc hero;
    hero.Name = "Berserk"; // chosen by the player, so it isn't translated to "Berserker"
    hero.UseCustomName = true;
    EXPECT_EQ(TextProvider::GetCharacterName(hero), "Berserk");
    hero.Name = "Orm the Bold";
    EXPECT_EQ(TextProvider::GetCharacterName(hero), "Orm the Bold");

    ZR_Core::ExtendedPlayerInfo other;
    // Both states hold at once. The result lists them in a fixed order, the battle with its arena
    // first and then the group, joined by a comma.
    other.IsInBattle = other.IsInGroup = true;
    other.ArenaType = ArenaType::Lindisfarne;
    EXPECT_EQ(ZR_Client::Utils::StringUtils::ConvertToLocation(other), "In a battle: Lindisfarne, in a group");
}

TEST_F(TextProviderTest, CardsAndRewardsSayWhatTheyGive) {
    EXPECT_EQ(TextProvider::GetCardName(CardType::AddValor, {}), "Valour");
    // The first argument is the extra share, so 0.5 is shown as 1 + 0.5 = 1.5 times. The second is
    // in hours: 26 = 24 + 2 gives "1d 2h".
    EXPECT_EQ(TextProvider::GetCardDescription(CardType::FastExpirience, {0.5f, 26}), "1.5 times the valour for 1d 2h.");
    // The order counts: material, quality, then the smallest and the largest number. The name uses
    // the first two, and the description adds "3 to 7".
    const std::vector<TextProvider::CardArgument> material{ZR_Core::MaterialType::Metal, MaterialQuality::Brilliant, 3,
                                                           7};
    const std::string name = TextProvider::Get(ZR_Core::MaterialType::Metal, MaterialQuality::Brilliant);
    EXPECT_EQ(TextProvider::GetCardName(CardType::Material, material), name);
    EXPECT_EQ(TextProvider::GetCardDescription(CardType::Material, material), name + ": 3 to 7");
    // An argument is a variant that must hold the expected type. Plain numbers in place of the
    // material and its quality throw instead of being converted.
    EXPECT_THROW(TextProvider::GetCardName(CardType::Material, {1, 2}), std::bad_variant_access);

    EXPECT_EQ(TextProvider::GetLeagueRewardName({0, RewardType::VillageValor}), "0 fame");
    EXPECT_EQ(TextProvider::GetLeagueRewardName({0, RewardType::ChangeResourceCount}), "0 silver");
    ZR_Core::ChallengeBalanceDesc challenge;
    // A new challenge has neither an owner nor a regularity, and asking for its name throws. Once
    // both are set, the two remaining parts of the key read "default".
    EXPECT_THROW(TextProvider::GetChallengeName(challenge), base::Exception);
    challenge.SetOwnerType(ZR_Core::ChallengeOwnerType::Personal);
    challenge.SetRegularityType(ZR_Core::ChallengeRegularityType::Regular);
    EXPECT_EQ(TextProvider::GetChallengeName(challenge), ">challenge_personal_regular_default_default<");
}

TEST_F(TextProviderTest, TasksShowThePlayersProgress) {
    using ZR_Core::TaskDesc, ZR_Core::TaskType;
    const auto text = [](const TaskDesc& task, const TextProvider::TaskState& state) {
        return TextProvider::GetTask(task, state);
    };
    // The first argument is the ID of the task, which matters for the repeatable task below, where
    // the count is looked up by it.
    const TaskDesc wins(2, TaskType::GeneralTaskWinBattles);
    EXPECT_EQ(text(wins, {.GoalScore = 5, .CurrentScore = 3}), "Win battles: 3 of 5");
    EXPECT_EQ(text(wins, {.GoalScore = 5, .CurrentScore = 5, .IsCompleted = true}), "Win battles: 5 of 5 (done)");
    // A tutorial task shows a hint without any score.
    EXPECT_EQ(text(TaskDesc(1, TaskType::GeneralTaskPlayBattles), {.IsTutorial = true}), "Fight beside others");

    const TaskDesc building(3, TaskType::GeneralTaskUpgradeBuilding);
    // The task type decides which settings the constructor creates. Casting to a reference throws
    // std::bad_cast if they are of another type, where a pointer would become null.
    dynamic_cast<ZR_Core::UpgradeBuildingTaskSettings&>(*building.AdditionalSettings).VillageBuildingType =
        VillageBuildingType::Smithy;
    EXPECT_EQ(text(building, {.GoalScore = 4}), "Raise the smithy to level 4");
    EXPECT_EQ(text(TaskDesc(4, TaskType::GeneralTaskChallengeSeasonTopN), {}),
              ">task_GeneralTaskChallengeSeasonTopN_0_0<");

    struct TestTaskRepeats : ITaskRepeats {
        // Returns the ID as the count, so the 6 in the expected texts shows that the right ID was
        // passed on.
        int32_t GetTaskRepeatCount(int32_t taskID) const override { return taskID; }
    } repeats;
    BX::Core::SingletonManual<ITaskRepeats>::SetInstance(&repeats);
    const TaskDesc adverts(6, TaskType::RepeatableTaskAdvertisementView); // without a limit, which is shown as 0
    // The count is the 6 from `repeats`, plus 1 while the task is completed and its reward not yet
    // taken: 6, then 7, then 6 again.
    EXPECT_THAT(text(adverts, {}), HasSubstr("Watch adverts: 6 of 0"));
    EXPECT_THAT(text(adverts, {.IsCompleted = true}), HasSubstr("Watch adverts: 7 of 0"))
        << "a completion counts before its reward is taken";
    EXPECT_THAT(text(adverts, {.IsCompleted = true, .IsRewardTaken = true}), HasSubstr("Watch adverts: 6 of 0"));
    // The singleton points to a local object, so it must be reset before that object goes out of
    // scope.
    BX::Core::SingletonManual<ITaskRepeats>::SetInstance(nullptr);
}

TEST(AssetPathProvider, FindsPicturesByTheNamesOfValues) {
    using Paths = AssetPathProvider;
    for (const auto& [path, expected] : {
             // The first entry names std::pair, from which the type of the list is deduced; the
             // entries in plain braces are converted to it. Note the padding of numbers: rank 7
             // becomes "07", while chest 3 stays "3".
             std::pair(Paths::MoneyIcon(ResourceType::Silver), "gui/village/money/money_silver"),
             {Paths::RankIcon(7), "gui/village/rank_icons/icon_rank_07"},
             {Paths::ChestIcon(3), "gui/village/chests/Chest3_1"},
             {Paths::DefaultAvatar(AvatarType::Default1, /*halfResolution*/ false),
              "gui/village/default_avatars/avatar_default_1"},
             {Paths::CharacterBigIcon(CharacterType::Gunnar), "gui/hud/characters/character_gunnar_big"},
             {Paths::ChatPlayerPlate(VIPRingType::Moderator), "gui/village/chat_icons/name_plates/btn_moderator"},
             {Paths::ChatChannelIcon(ChatChannelType::FriendList), "gui/village/chat_icons/chat_icon_FriendList"},
             {Paths::LoadginScreen(LoadingScreen::ViewType::Battle, ArenaType::Paris), // shows that of Breendalen
              "gui/loading_screen_battle/loading_screen_background_breendalen"},
             {Paths::LoadginScreen(LoadingScreen::ViewType::TutorialFirstBattle, ArenaType::Paris),
              "gui/battle_loading_screen_2048x2048"},
         })
        EXPECT_EQ(path, expected);
    // This method refuses a value that DefaultAvatar accepts, and throws rather than return a path
    // without a picture.
    EXPECT_THROW(Paths::DefaultSNAvatar(AvatarType::Default1, false), base::Exception);
}

}
