/*
 * Supplies the values that message boards need to open in a test without the events that normally
 * cause them. GetArguments picks a factory by the board's template and passes it the board and the
 * village. Boards that share a template can still differ, because several factories also look at
 * the board's type. The values are passed by position, so their order and types must match what
 * the board expects. Simple values are constants, and nested rewards are read from JSON.
 */
#pragma once

#include "base/RecordJson.h"
#include "client/clans/CurrentClanController.h"
#include "client/connection/OnlineVillage.h"
#include "engine/resources/Resources.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/NewsRecords.h"
#include "game/data/records/RewardContents.h"
#include "screens/replays/ShareReplayMessageBoard.h"
#include "screens/shared/items/CardItem.h"
#include "screens/shared/items/CardPanelState.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "tutorial/comics/ComicsManager.h"
#include "ui/boards/BoardTypes.h"
#include "ui/boards/MessageBoardArgs.h"
#include "village/cards/CardsHelper.h"
#include "village/tasks/TaskController.h"

/// Typical arguments for each type of board, with long names and large amounts.
struct BoardArguments {
    using BoardType = ZR_Client::UI::BoardType;
    static constexpr const char *Name = "Ragnhild of Hrafnsta", *Clan = "The Wolves of Winter";
    static constexpr int32_t Amount = 1'250'000;

    /// Returns false if the template is only loaded together with the screen that needs it.
    static bool IsTemplateAvailable(const BoardType& board) {
        return bool(engine::Resources::Find(board.AssetPath(), engine::AssetClass::Of<engine::SceneObject>()));
    }
    // The result is built anew on each call, so a board can't change the arguments of the next
    // one. A template without an entry in the map gets a general set: a name and three numbers.
    static MessageBoardArgs GetArguments(const BoardType& board, const OnlineVillage& village) {
        using ArgumentsFactory = MessageBoardArgs (*)(const BoardType&, const OnlineVillage&);
        // Built once, on the first call. The lambdas capture nothing, which allows them to be
        // stored as plain function pointers. What depends on the call has to come in through the
        // two parameters.
        static const std::map<std::string_view, ArgumentsFactory> factories{
            {"payment",
             [](auto&, auto&) {
                 // The type is written out because a lambda without a declared return type can't
                 // return a bare list in braces. The helper functions below declare theirs and
                 // can.
                 return MessageBoardArgs{ResourceType::Premium, Amount, Name, 12, 12};
             }},
            {"building_upgrade", [](auto& board, auto&) { return UpgradeArguments(board); }},
            {"item_destroyed", [](auto&, auto&) { return DestroyedItemArguments(); }},
            {"resources_received", [](auto& board, auto&) { return ReceivedResourcesArguments(board); }},
            {"unique_reward", [](auto&, auto&) { return UniqueRewardArguments(); }},
            {"rename_character", [](auto& board, auto&) { return RenameArguments(board); }},
            {"select_with_buttons",
             [](auto& board, auto&) {
                 // The boards with this template share the same options. Just the one for the
                 // clan's invitation policy has a message for each value.
                 const bool hasMessagePerValue = board.Type == UIMessageBoardType::SelectClanInvitePolicy;
                 return MessageBoardArgs{1, GetOptions(), /*isCircular*/ false, hasMessagePerValue};
             }},
            {"select_string",
             [](auto&, auto&) {
                 return MessageBoardArgs{1, GetOptions()};
             }},
            {"small_input_field",
             [](auto&, auto&) {
                 return MessageBoardArgs{Clan, Amount, ResourceType::Premium};
             }},
            {"big_input_field", [](auto&, auto&) { return MessageBoardArgs{"We row at dawn."}; }},
            {"move_to_building",
             [](auto&, auto&) {
                 return MessageBoardArgs{engine::Resources::Load<engine::Sprite>("gui/icons/helmet"), Name};
             }},
            {"share_replay",
             [](auto&, auto&) { return MessageBoardArgs{base::Make<ShareReplayMessageBoardSettings>()}; }},
            {"level_up",
             [](auto&, auto& village) {
                 // Uses the first task of the session, so the village must have at least one.
                 return MessageBoardArgs{village.TaskController->NotificationTask().begin()->Value};
             }},
            {"league_reward",
             [](auto&, auto&) {
                 return MessageBoardArgs{base::FromJson<ZR_Core::LeagueRewardDesc>(LeagueRewardJson)};
             }},
            {"league_reset", [](auto&, auto&) { return MessageBoardArgs{Amount}; }},
            {"artifacts_card",
             [](auto&, auto&) {
                 // Does nothing when the card is used. The variable gives the argument the type
                 // CardAction, where a lambda written in the list would bring a type of its own.
                 const CardAction use = [](int32_t) {};
                 // The card is made from the first entry of the balance settings, which therefore
                 // mustn't be empty.
                 const auto card = CardsHelper::CreateCard(1, Balance().CardsSettings[0]->ID, CardQuality::Ordinary);
                 return MessageBoardArgs{use, CardPanelState::CardInventoryInfo, card, /*isOpenFromKnorr*/ true};
             }},
            {"knorr_exchange",
             [](auto&, auto&) {
                 return MessageBoardArgs{CraftingCurrencyType::RuneCommon, 10, CraftingCurrencyType::WoodRare, 5};
             }},
            {"hire_character",
             [](auto&, auto&) {
                 return MessageBoardArgs{StoreCharacterInfoUtils::CreateDefault(CharacterType::Berserk)};
             }},
            {"news", [](auto&, auto&) { return NewsArguments(); }},
            {"personal_offer", [](auto&, auto&) { return PersonalOfferArguments(); }},
            {"battle_pass_chest_reward",
             [](auto&, auto&) {
                 return MessageBoardArgs{ZR_Core::VidezevudChest{.MaterialsSackCount = 12,
                                                                 .RunesSackCount = 12,
                                                                 .Silver = Amount,
                                                                 .Gold = 250,
                                                                 .Level = 2,
                                                                 .State = ChestState::Closed}};
             }},
            {"building_unavailable",
             [](auto&, auto&) {
                 return MessageBoardArgs{VillageBuildingType::Smithy, /*completeTaskToAccess*/ true, "Win a battle"};
             }},
            {"battle_pass_reward", [](auto&, auto&) { return MessageBoardArgs{MakeSilverReward()}; }},
            {"battle_pass_choice_reward",
             [](auto&, auto&) {
                 return MessageBoardArgs{base::FromJson<ZR_Core::ChoiceRewardDesc>(ChoiceRewardJson)};
             }},
            {"battle_pass_skip",
             [](auto&, auto&) {
                 return MessageBoardArgs{Amount, ResourceType::Premium};
             }},
            {"distribute_clan_gold", [](auto&, auto&) { return TreasuryArguments(); }},
            {"title_earned", [](auto&, auto&) { return MessageBoardArgs{"Karl"}; }},
            {"comics_episode_not_available",
             [](auto& board, auto&) {
                 // The full story is about all heroes.
                 const bool isAll = board.Type == UIMessageBoardType::FullStoryUnavailableOneCharacterNotBought;
                 // Two types are special. The board for the full story gets the bundle of all
                 // heroes with the normal amount, and the one for episodes that are already open
                 // gets Brynhildr's bundle with 0. Any other type with this template gets
                 // Brynhildr's bundle and 1,250,000.
                 return MessageBoardArgs{isAll ? ComicsBundleType::AllCharacters : ComicsBundleType::Brynhildr,
                                         board.Type == UIMessageBoardType::AllCharacterEpisodesOpened ? 0 : Amount,
                                         "The saga of Brynhildr", "Brynhildr"};
             }},
            {"load_story", [](auto&, auto&) { return MessageBoardArgs{ComicsInfoParsingItem()}; }},
        };
        const auto factory = factories.find(board.Template);
        // The board for the clan's image is decided by its type, before the result of the search
        // is used. Its single argument is a default ID, whatever its template.
        if (board.Type == UIMessageBoardType::SelectClanImage) return {base::Guid()};
        return factory == factories.end() ? MessageBoardArgs{Name, 12, 12, 12} : factory->second(board, village);
    }

private:
    using RewardDesc = ZR_Core::RewardDesc;

    static MessageBoardArgs UpgradeArguments(const BoardType& board) {
        // The building is recognized by its name inside the name of the board's type: a type whose
        // name contains "Smithy" gets the smithy. If several names fit, the first in the order of
        // the enumeration counts. If none fits, the smithy is used as well.
        for (const VillageBuildingType building : base::EnumValues<VillageBuildingType>())
            if (base::EnumText(board.Type).find(base::EnumText(building)) != std::string::npos)
                return {ResourceType::Silver, Amount, building, 12, 12};
        return {ResourceType::Silver, Amount, VillageBuildingType::Smithy, 12, 12};
    }
    static MessageBoardArgs DestroyedItemArguments() {
        using namespace ZR_Core;
        // The list's type has to be named, as the braces alone wouldn't tell which list is meant.
        // The second material leaves its quality at the default.
        return {CraftingResourceType::Material,
                BXList<MaterialDesc>{{MaterialType::Metal, MaterialQuality::Trash, 2}, {MaterialType::Wood, {}, 1}},
                ResourceType::Silver, Amount, Name};
    }
    // The fields of BalanceDesc depend on Type: a resource and its count here, a number of
    // attempts in UniqueRewardArguments. The JSON names the type together with the matching
    // fields.
    static RewardDesc MakeSilverReward() {
        return base::FromJson<RewardDesc>(
            R"({ "Type": "ChangeResourceCount", "BalanceDesc": { "ResourceType": "Silver", "ResourceCount": 12500 } })");
    }
    static MessageBoardArgs ReceivedResourcesArguments(const BoardType& board) {
        const RewardDesc silver = MakeSilverReward();
        // This type takes a plain list of rewards, and the same reward twice makes it a list with
        // more than one row. The other types with this template need a reason and a list of
        // bonuses instead.
        if (board.Type == UIMessageBoardType::ResourcesReceived) return {BXList<RewardDesc>{silver, silver}};
        ZR_Core::BonusTransmitterDesc bonus;
        // The bonus uses the content of the silver reward and adds a count of its own.
        bonus.BalanceDesc = silver.BalanceDesc;
        bonus.Count = 4;
        return {ReasonType::NewYear, BXList<ZR_Core::BonusTransmitterDesc>{bonus}};
    }
    static MessageBoardArgs UniqueRewardArguments() {
        const auto dice = base::FromJson<RewardDesc>(
            R"({ "Type": "ThrowDicesAttempt", "BalanceDesc": { "AddThrowDicesAttemptsCount": 3 } })");
        return {dice};
    }
    /// The repeated numbers at the end are for the board's text.
    static MessageBoardArgs RenameArguments(const BoardType& board) {
        // The two forms have different lengths: renaming the player also involves a currency and
        // an amount, renaming a hero doesn't.
        if (board.Type == UIMessageBoardType::RenameCharacter) return {Name, 20, /*isPlayer*/ false, 20};
        return {Name, 20, /*isPlayer*/ true, ResourceType::Premium, 250, 20, 250};
    }
    static MessageBoardArgs NewsArguments() {
        ZR_Core::NewsLocalizedDesc news;
        // Must come before the next line, which expects content of the kind that belongs to this
        // type. The cast to a reference throws if the content is of another kind.
        news.SetNewsType(ZR_Core::NewsType::MessageBoard);
        auto& content = dynamic_cast<ZR_Core::NewsContentMessageBoard&>(*news.NewsContent);
        content.Header = "Snow in Trollheim";
        content.Body = "Warm clothes are on sale.";
        return {news};
    }
    static MessageBoardArgs PersonalOfferArguments() {
        const auto offer = base::Make<ZR_Core::PersonalOfferProgressDesc>();
        offer->OfferType = ZR_Core::PersonalOfferType::PremiumCharacterRurik;
        return {offer, 48, Name, "20%"};
    }
    static MessageBoardArgs TreasuryArguments() {
        // The controller's model is filled by hand, so the board has a treasury and members to
        // show without an answer from the clan service.
        const auto clan = base::Make<CurrentClanController>();
        clan->Model().TreasuryCache = Amount;
        BXList<ClanRecords::DetailedClanMemberDto> members;
        ClanRecords::DetailedClanMemberDto member;
        member.Name = Name;
        // Three members with the same long name, which fills several rows. The list is completed
        // before it is put into the model.
        for (int32_t i = 0; i < 3; ++i) members.Add(member);
        clan->Model().Members = members;
        return {clan};
    }
    static BXList<std::string> GetOptions() { return {"Everybody", "On invitation", "Nobody"}; }

    // Two rewards, so that there is something to choose between. They differ in card and quality,
    // but not in count.
    static constexpr const char* ChoiceRewardJson = R"({ "ChoiceRewards": [
        { "Type": "Cards", "BalanceDesc": { "SettingsID": 2, "Quality": "Special", "Count": 12 } },
        { "Type": "Cards", "BalanceDesc": { "SettingsID": 4, "Quality": "Legendary", "Count": 12 } } ] })";
    // Covers entries with and without an extra: the wood has no ExtraCount, while the metal and
    // the runes have one.
    static constexpr const char* LeagueRewardJson = R"({ "LeagueNumber": 3, "Silver": 12500, "ExtraSilver": 4000,
        "Materials": [ { "Type": "Wood", "Quality": "Trash", "Count": 1 },
                       { "Type": "Metal", "Quality": "Ordinary", "Count": 2, "ExtraCount": 1 } ],
        "Runes": [ { "Type": "Ordinary", "Count": 1, "ExtraCount": 5 } ] })";
};
