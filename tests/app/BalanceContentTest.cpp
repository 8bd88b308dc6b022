/*
 * Follows the references inside the balance: from rewards to cards, from tasks to other tasks and
 * tutorials, from recipes to icons, and from everything that players see to its text in both
 * languages. The tests share the fixture's loaded balance and only read it. Most checks walk a
 * collection and make the lookup that belongs to each entry, so a missing target shows up as an
 * exception or an empty result. The first test differs: it reads the files a second time, with
 * itself as the receiver of the loader's complaints.
 */
#include "app/BalanceContent.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextManager.h"
#include "app/texts/TextProvider.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "game/data/balance/TaskSettings.h"
#include "game/data/records/RewardContents.h"

// Checks that the balance is complete, and that everything it refers to exists, including pictures and texts.

namespace ZR_Core {

using base::EnumText;
using base::EnumValues;
using base::Format;

/// Finds unreadable content in a file, and members that its records lack.
struct BalanceFiles : BalanceContent, base::IDesignFile {
    // Called for a reference written as text. Throwing turns the text into an error of the file
    // that is being read, since nothing here could supply the object.
    void ResolveReference(const base::ReferenceAccess&, void*, std::string_view text) override {
        throw base::JsonException("\"" + std::string(text) + "\" doesn't refer to an object.");
    }
    // The mistake itself doesn't name its file, so File must be set before loading starts.
    void Report(std::string mistake) override { Mistakes.push_back(File + mistake); }

    std::string File;
};

// The fixture has already loaded the balance when this runs. The second pass passes this object as
// Design, and its results are dropped: only the reports matter.
TEST_F(BalanceFiles, HaveOnlyFieldsOfTheirRecords) {
    for (const BalanceFileInfo& info : Managers::BalanceManager::FileInfos()) {
        File = info.FileName();
        GameSettingsLoader().LoadDescs(info, Folder(), {.Design = this});
    }
}

TEST_F(BalanceContent, RewardsGiveThingsThatExist) {
    // T is deduced from the record, and it selects both the member list to walk and the file name
    // in the message. The same lambda therefore serves single settings objects and the entries of
    // a map.
    const auto check = [&]<class T>(const T& record) {
        ForEach<RewardDesc>(base::ValueTypeOf<T>, &record, GetBalanceDescFileName<T>() + ": ",
                            [&](const RewardDesc& reward, const std::string& where) {
                                // Only a cards reward names a card, by quality and ID together.
                                // For other kinds of rewards the cast gives null, and just the
                                // count below is checked.
                                if (const auto* card = dynamic_cast<const CardsRewardDesc*>(reward.BalanceDesc.Get()))
                                    CheckLookup(where,
                                                [&] { return Balance.HasCard(card->Quality, card->SettingsID); });
                                ExpectThat(reward.RewardCount() > 0, where + " gives nothing");
                            });
    };
    // These four records contain their rewards at various depths, which is why ForEach searches
    // them instead of a loop over a known list.
    check(*Balance.LeagueDesc);
    check(*Balance.BattlePass);
    check(*Balance.DailyRewards);
    check(*Balance.WeeklyBattleModsSettings);
    for (const auto& [id, reward] : Balance.Rewards) check(*reward);
    for (const auto& [id, package] : Balance.TutorialPackageDescs) check(*package);
    for (const auto& [id, task] : Balance.GeneralTaskDescs) check(*task);
    // Daily rewards are repeated each month, and a player can't get the same ring or emote again.
    for (const auto& day : Balance.DailyRewards->Rewards)
        ExpectThat(day.Desc.Type() != RewardType::Ring && day.Desc.Type() != RewardType::Smiley,
                   "daily_rewards.json: players who already have this ring or emote get nothing");

    // Challenges name their rewards by ID instead of containing them, so ForEach wouldn't find
    // these. The IDs are resolved through the manager.
    const ChallengesSettingsDesc& challenges = *Balance.ChallengesSettings;
    for (const auto& [id, challenge] : Balance.Challenges) {
        const std::string where = Format("challenges.json: {0}", id);
        for (const auto& rewardsByPlace : {challenge->ChampionReward, challenge->GuaranteedReward})
            for (const auto& [place, rewards] : rewardsByPlace)
                CheckLookup(where, [&] { Balance.GetRewardDescs(rewards); });
        // The lambda returns nothing, so only an exception reports a missing entry. The value
        // found isn't judged.
        CheckLookup(where, [&] { challenges.TokensSettingsDescs[challenge->TokensSettingsID]; });
    }
    // Each season is followed by another one, in every year.
    const auto& seasons = challenges.CommonSettings.HallOfGlorySeasonsPeriods;
    // Dates are compared as text without the year. A season that finishes on 03-01 00:00:00 needs
    // one that starts on 03-01 00:00:00, in whatever year the file gives. A difference of one
    // second is already a gap.
    const auto withoutYear = [](base::DateTime date) { return Format("{0:MM-dd HH:mm:ss}", date); };
    for (const auto& [season, period] : seasons)
        ExpectThat(
            std::ranges::any_of(
                seasons, [&](const auto& next) { return withoutYear(next.Value.Start) == withoutYear(period.Finish); }),
            "challenges.json: no season follows " + EnumText(season));
}

/// Each type that the game implements occurs in the balance.
TEST_F(BalanceContent, EveryTypeOccurs) {
    // The unnamed parameter only tells the lambda which enum to go through. A value passes if the
    // balance contains it or if the game can't make it. Values that are put into a set beforehand,
    // such as None, count as present and so aren't demanded.
    const auto check = [&]<class E>(const char* mistake, const auto& types, E, const auto& isImplemented) {
        for (const E type : EnumValues<E>())
            ExpectThat(types.contains(type) || !isImplemented(type), mistake + EnumText(type));
    };
    // Some types are only names, without an implementation.
    const auto canMake = [](const auto& make) {
        // Asks the game's own factory: if it throws for a type, that type has no implementation. A
        // type that is implemented later is thus demanded from the balance without a change here.
        return [&make](auto type) {
            try {
                make(type);
                return true;
            } catch (const base::Exception&) {
                return false;
            }
        };
    };
    // For a super win, the player has to defeat three knights, but no battle has that many.
    std::set<TaskType> tasks{TaskType::None, TaskType::TimeLimitedSuperWin};
    // Tasks are spread over three collections, and a type may occur in whichever of them. The
    // daily ones are grouped by quality, hence the extra loop.
    for (const auto* descs : {&Balance.GeneralTaskDescs, &Balance.NotificationTaskDescs})
        for (const auto& [id, task] : *descs) tasks.insert(task->TaskType());
    for (const auto& [quality, descs] : Balance.DailyTaskDescs)
        for (const auto& [id, task] : descs) tasks.insert(task->TaskType());
    check("tasks.json lacks ", tasks, TaskType(), canMake([](TaskType type) { CreateTaskSettings(type); }));

    std::set<RewardType> rewards;
    for (const auto& [id, reward] : Balance.Rewards) rewards.insert(reward->Type());
    check("rewards.json lacks ", rewards, RewardType(),
          canMake([](RewardType type) { CreateRewardBalanceDesc(type); }));

    std::set<CardType> cards{CardType::None};
    for (const auto& card : Balance.CardsSettings) cards.insert(card->Type());
    check("cards.json lacks ", cards, CardType(), canMake([](CardType type) { CardQualities(type).NewItem(); }));

    // Heads, offers and mods are checked without asking a factory, so a new value in one of these
    // enums fails the test until the balance contains it.
    std::set<DrakkarHeadType> heads;
    for (const auto& head : Balance.DrakkarHeads) heads.insert(head->Type);
    std::set<PersonalOfferType> offers{PersonalOfferType::None};
    for (const auto& [type, offer] : Balance.PersonalOffers) offers.insert(type);
    std::set<BattleModType> mods;
    for (const auto& map : Balance.WeeklyBattleModsSettings->WeeklyMaps)
        for (const auto& mod : map.Mods) mods.insert(mod.ModType);
    const auto always = [](auto) { return true; };
    check("drakkar_heads.json lacks ", heads, DrakkarHeadType(), always);
    check("personal_offers.json lacks ", offers, PersonalOfferType(), always);
    check("weekly_battle_mods.json lacks ", mods, BattleModType(), always);
}

/// Each equipment card gives an item that has a recipe.
TEST_F(BalanceContent, CardsReferToExistingItems) {
    // The recipes of the card's rank are searched for one that makes the same type of item and
    // shares at least one character with the card. A recipe of another rank doesn't help, even if
    // the rest matches.
    for (const auto& card : Balance.CardsSettings)
        for (const auto& [quality, settings] : card->Qualities)
            if (const auto* item = dynamic_cast<const EquipmentCardSettings*>(settings.Get()))
                ExpectThat(std::ranges::any_of(Balance.RankedCraftingRecipes[item->Rank],
                                               [&](const auto& recipe) {
                                                   return recipe->ItemType == item->EquipmentItemType &&
                                                          HasAnyFlag(recipe->CharacterViewTypes,
                                                                     item->CharacterViewType);
                                               }),
                           Format("cards.json: {0}, {1}", card->ID, EnumText(quality)));
}

TEST_F(BalanceContent, TasksAndTutorialsReferToExistingOnes) {
    const auto& tutorials = Balance.TutorialPackageDescs;
    // The code refers to these packages: see TutorialController.
    for (const int32_t id : {5, 19, 21, 27, 30}) CheckLookup("tutorial_packages.json", [&] { return tutorials[id]; });
    // Follows the screens from the first one through NextID until -1 ends the chain. Each step is
    // a lookup, so a NextID that leads nowhere is reported under the tutorial's ID, and the rest
    // of that tutorial is skipped.
    for (const auto& [id, tutorial] : tutorials) {
        CheckLookup(Format("tutorial_packages.json: {0}", id), [&] {
            for (int32_t screen = tutorial->StartScreenID; screen != -1;)
                screen = tutorial->TutorialScreenDict[screen].NextID;
            if (tutorial->RequiredTask != -1) Balance.GetTaskDescByID(tutorial->RequiredTask);
        });
    }
    // A building refers to a package and to a screen within it. Both lookups are in one
    // expression, and either of them can fail.
    for (const auto& [building, access] : Balance.VillageBuildingAccess)
        CheckLookup("building_access.json: " + EnumText(building),
                    [&] { tutorials[access->TutorialPackageID]->TutorialScreenDict[access->TutorialScreenID]; });

    // General, notification and daily tasks share this check. What they refer to is looked up
    // among the general tasks, even if the task itself comes from another collection.
    const auto check = [&](const TaskDesc& task) {
        const std::string where = Format("tasks.json: {0}", task.ID);
        ExpectPositive(where, task, {"GoalScore"});
        ExpectThat(!task.RewardsWeight.empty(), where + " gives nothing");
        CheckLookup(where, [&] {
            // Only this kind of settings lists other tasks as its goal. For the others the cast
            // gives null and there is nothing to look up.
            if (const auto* others = dynamic_cast<const CompleteOthersTaskSettings*>(task.AdditionalSettings.Get()))
                for (const int32_t id : others->TasksIDs) Balance.GeneralTaskDescs[id];
            for (const int32_t tutorial : task.RequiredTutorials) tutorials[tutorial];
            for (const auto& group : task.RequiredTasks)
                for (const int32_t id : group) Balance.GeneralTaskDescs[id];
        });
    };
    for (const auto& [id, task] : Balance.GeneralTaskDescs) check(*task);
    for (const auto& [id, task] : Balance.NotificationTaskDescs) check(*task);

    // Each general task can be reached: the tasks that it requires can be reached, or it doesn't require any.
    std::set<int32_t> reached;
    const auto isReached = [&](int32_t id) { return reached.contains(id); };
    // Tasks may come in an order where a requirement follows the task that needs it, so one pass
    // isn't enough. If 3 needs 2, 2 needs 1, and they are stored as 3, 2, 1, the rounds reach 1,
    // then 2, then 3. A round that adds nothing means that later ones won't either, so as many
    // rounds as tasks suffice. Tasks that require each other in a circle stay unreached.
    for (int32_t round = 0; round < Balance.GeneralTaskDescs.Count(); ++round)
        for (const auto& [id, task] : Balance.GeneralTaskDescs)
            if (task->RequiredTasks.empty() || std::ranges::any_of(task->RequiredTasks, [&](const auto& group) {
                    // The groups are alternatives, but within a group all tasks are required. With
                    // {{1, 2}, {3}}, reaching 3 is enough, while reaching only 1 isn't.
                    return std::ranges::all_of(group, isReached);
                }))
                reached.insert(id);
    for (const auto& [id, task] : Balance.GeneralTaskDescs)
        ExpectThat(isReached(id), Format("tasks.json: {0} can't be reached", id));

    // There must be enough daily tasks of each quality, because those of the previous days aren't repeated.
    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    for (const auto& [quality, tasks] : Balance.DailyTaskDescs) {
        for (const auto& [id, task] : tasks) check(*task);
        // Each daily setting is combined with each premium one, because a player may draw from
        // both on the same day.
        for (const DailyTaskQualityDesc& day : general.DailyTaskQuality)
            for (const DailyTaskQualityDesc& premium : general.PremiumBattlePassTaskQuality) {
                const auto drawnCount =
                    std::ranges::count(day.QualityTypes, quality) + std::ranges::count(premium.QualityTypes, quality);
                // Example: if a quality is drawn twice a day and once more with the premium pass,
                // and CountNotAvalibleDailyTask is 2, then 3 * (2 + 1) = 9 tasks are needed: three
                // for today and six that are blocked.
                ExpectThat(tasks.Count() >= drawnCount * (general.CountNotAvalibleDailyTask + 1),
                           "tasks.json: too few daily tasks: " + EnumText(quality));
            }
    }
}

TEST_F(BalanceContent, EquipmentHasItsPictures) {
    for (const auto& [id, recipe] : Balance.AllRecipes) {
        // The name comes from the game's own function, so the test looks for the same picture as
        // the game. It is searched among the generated resources, so those must be built before
        // this test runs.
        const std::string icon = AssetPathProvider::EquipmentItemIcon(recipe->ResourceItemType, recipe->ViewType);
        ExpectThat(exists(engine::Folders::Generated() / "resources" / (icon + ".png")),
                   Format("recipes.json: {0} has no {1}.png", id, icon));
    }
}

TEST_F(BalanceContent, EverythingShownToPlayersHasATextWithItsValues) {
    const engine::Application application(engine::ApplicationOptions{.IsHeadless = true});
    using BX::Core::Engine::TextManager;
    for (const std::string language : {"english", "russian"}) {
        // The language is state of the shared TextManager. It must be set before the lookups
        // below, which don't take a language themselves.
        TextManager::Instance().SetCurrentLanguage(language);
        // An unknown text is its key, as in ">key<". Each [Member] in a text is a member of the effect.
        const auto expect = [&](const std::string& text, const EffectBalanceDesc& effect = {}) {
            ExpectThat(!text.starts_with('>'), language + " lacks " + text);
            // For "[Damage] for [Time]", the first round finds brackets at 0 and 7 and takes the 6
            // characters between them, and the search goes on from 7. If a bracket isn't closed,
            // the rest of the text is taken as the name and the loop ends. Callers without an
            // effect are checked against the members of a plain EffectBalanceDesc.
            for (size_t from = text.find('['), to; from != std::string::npos; from = text.find('[', to)) {
                to = text.find(']', from);
                ExpectThat(effect.AsRecord().Type.FindMember(text.substr(from + 1, to - from - 1)),
                           language + " names a member that the record lacks: " + text);
            }
        };
        for (const auto& name : Balance.CharacterNames) expect(StringExt::Translate("character_name_" + name->Name));
        // The unique name is demanded only for recipes that aren't a default item; the ordinary
        // name is demanded for all.
        for (const auto& [id, recipe] : Balance.AllRecipes)
            for (const bool isUnique : {false, true})
                if (!isUnique || !recipe->DefaultItem) expect(TextProvider::GetEquipmentItem(id, isUnique));
        for (const auto& ability : Balance.Abilities) {
            expect(TextProvider::Get(ability->AbilityType()));
            // The effect is passed along because the description may name its members in brackets.
            // The name of the ability above needs none.
            expect(TextProvider::GetDescription(ability->AbilityType()), *ability->Effect);
        }
        for (const auto& [activity, glyphs] : Balance.GlyphTypes)
            for (const CharacterEffectType glyph : glyphs) {
                expect(TextProvider::Get(ProductType::Glyph, glyph));
                // Both descriptions have the same signature, so they are called through a function
                // pointer. Level 1 is enough here, since only the names of the members matter and
                // not their values.
                for (const auto describe : {TextProvider::GetShortDescription, TextProvider::GetMinimizedDescription})
                    expect(describe(ProductType::Glyph, glyph), *Balance.GetGlyphEffect(glyph, 1));
            }
        for (const auto& head : Balance.DrakkarHeads) {
            expect(TextProvider::GetDrakkarHeadName(head->Type));
            // This text comes with its values filled in. A brace that is left over shows that a
            // value was missing.
            const std::string text = TextProvider::GetDrakkarHeadFullDescription(*head);
            expect(text);
            ExpectThat(text.find('{') == text.npos, language + " has a placeholder without a value: " + text);
        }
        // Goes through the registered record types instead of the abilities, so a labelled member
        // is checked even if no ability in the balance uses it. Members with a null or empty label
        // aren't shown and are skipped.
        for (const base::RecordType* type : base::RecordType::All())
            for (const base::Member& member : type->Members())
                if (member.Label && *member.Label) { // a value of an ability; the label begins with its unit's text ID
                    expect(StringExt::Translate("ab_stat_" + std::string(member.Name)));
                    expect(StringExt::Translate(base::Split(std::string_view(member.Label), " ")[0]));
                }
        for (const auto& [league, level] : Balance.BattleLevels) expect(TextProvider::GetLeagueName(league));
        for (const auto& [status, rings] : Balance.VIPRings)
            for (const VIPRingDesc& ring : rings->VIPRings) expect(TextProvider::GetVIPRingName(ring.RingType));
        // Season numbers begin at 1 but the list begins at 0, so season 1 reads Seasons[0].
        // SeasonRing() is null if the season has no ring.
        for (int32_t season = 1; season <= Balance.BattlePass->Seasons.Count(); ++season) {
            expect(TextProvider::GetSeasonName(season));
            if (const RingRewardDesc* ring = Balance.BattlePass->Seasons[season - 1].SeasonRing())
                expect(TextProvider::GetVIPRingName(ring->RingType));
        }
        for (const auto& [id, challenge] : Balance.Challenges) expect(TextProvider::GetChallengeName(*challenge));

        // Important general tasks are requested as tutorial texts. The argument is a sample value
        // for texts that contain one.
        const auto expectTask = [&](const TaskDesc& task) {
            const auto* general = dynamic_cast<const GeneralTaskSettings*>(task.AdditionalSettings.Get());
            expect(TextProvider::GetTask(task, {.IsTutorial = general && general->IsImportant, .Args = {"glyph"}}));
        };
        for (const auto& [id, task] : Balance.GeneralTaskDescs) expectTask(*task);
        for (const auto& [id, task] : Balance.NotificationTaskDescs) expectTask(*task);
        for (const auto& [quality, tasks] : Balance.DailyTaskDescs)
            for (const auto& [id, task] : tasks) expectTask(*task);
    }
    // The application is a local object of this test, so it still exists when the texts are freed.
    TextManager::FreeInstance();
}

}
