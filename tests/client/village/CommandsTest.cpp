#include "app/profile/Profile.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "client/village/actions/AccountActions.h"
#include "client/village/actions/BuildingActions.h"
#include "client/village/actions/CardActions.h"
#include "client/village/actions/ChatActions.h"
#include "client/village/actions/CraftActions.h"
#include "client/village/actions/FriendActions.h"
#include "client/village/actions/GroupActions.h"
#include "client/village/actions/HeroActions.h"
#include "client/village/actions/RewardActions.h"
#include "client/village/actions/TaskActions.h"
#include "client/village/actions/TradeActions.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/FriendCommands.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;

namespace {

TEST_F(VillageSessionTest, EachActionHasItsOwnMessage) {
    Smithy& smithy = Village().Smithy();
    for (const auto money : {ResourceType::Silver, ResourceType::Premium})
        Village().ChangeResourceCount(money, 1'000'000, ResourceChangeReason::Tutorial);
    Village().Knorr().SetMaterialsSackCount(2);
    RecipeDesc recipe = *smithy.Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Trash; // chosen by the player
    const auto& head = *Balance().DrakkarHeads.Find([&](const auto& candidate) {
        Knorr::NotAllowedToBuyHeadReason reason{};
        return !Village().Knorr().IsHeadOwned(*candidate) &&
               Village().Knorr().IsBuyDrakkarHeadAllowed(*candidate, reason);
    });
    const std::string headType = " {\"HeadType\":\"" + base::EnumText(head->Type) + "\"}";
    const VIPRingDesc ring{.RingType = VIPRingType(2)};
    TaskController& tasks = *Session->TaskController;
    tasks.CreateTask(tasks.CreateProgress(*Balance().GeneralTaskDescs[2], /*premium*/ false));
    tasks.GetTaskByID(2)->Progress.CurrentScore = tasks.GetTaskByID(2)->GoalScore();
    const auto& daily = Balance().DailyTaskDescs.begin()->Value.begin()->Value;
    tasks.UpdateAllDailyTasks({}, {tasks.CreateProgress(*daily, /*premium*/ false)}, /*updateChangeCounter*/ true);
    const int32_t storeCard = AddCardOffer();
    for (int32_t i = 0; i < 20; ++i)
        Village().AddAdditionalCharacterSlot(/*isDrakkarSlot*/ true); // room for all heroes
    const int32_t hero = Village().Arsenal().Characters().begin()->Key;
    CardDesc card;
    card.SetType(CardType::RethrowDice);
    card.Card->ID = 12;
    ZR_Client::UI::Common::SelectedStorage choice;
    choice.SetSelectedArenaTypes(BXList{ArenaType::Lindisfarne, ArenaType::Nemeton});
    const struct {
        std::function<void()> Action;
        std::string Message;
        bool BlocksInput = false; ///< until the answer arrives
    } cases[] = {
        // Buildings
        {[&] { PlayerActions::BuildingStartUpgrade(smithy); },
         R"(CmdUpgradeBuildingDesc {"BuildingType":"Smithy","Time":"2026-03-14T15:09:26Z"})"},
        {[&] { PlayerActions::FinishUpgradeProcessInstantly(smithy); },
         R"(CmdInstantFinishUpgradeDesc {"BuildingType":"Smithy"})", true},
        {[&] {
             smithy.StartUpgrade();
             PlayerActions::CancelBuildingUpgrade(smithy);
         },
         R"(CmdCancelUpgradeDesc {"BuildingType":"Smithy"})"},
        {[&] {
             smithy.StartProductionProcess(recipe, Environment->UtcNow(), 0);
             PlayerActions::CancelProductionProcess(0);
         },
         R"(CmdCancelProductionProcessDesc {"BuildingType":"Smithy","ProcessIndex":0})", true},
        {[&] {
             smithy.StartProductionProcess(recipe, Environment->UtcNow(), 0);
             PlayerActions::FinishProductionProcessInstantly(0);
         },
         R"(CmdFinishProductionProcessInstantlyDesc {"BuildingType":"Smithy","ProcessIndex":0})", true},
        {[&] { PlayerActions::BuyResourcesSacks(CraftingResourceType::Rune, SackStoreType::Large); },
         R"(CmdBuyResourcesDesc {"CraftingResourceType":"Rune","Type":"Large"})"},
        {[&] { PlayerActions::UnpackResourcesSacks(CraftingResourceType::Material, 2); },
         R"(CmdUnpackResourcesDesc {"CraftingResourceType":"Material","Count":2})"},
        {[&] { PlayerActions::BuyDrakkarHead(head); }, "CmdBuyDrakkarHeadDesc" + headType},
        {[&] { PlayerActions::SetupDrakkarHead(head); }, "CmdSetupDrakkarHeadDesc" + headType},
        {[&] { PlayerActions::BuyRing(VIPStatus::Karl, ring); }, R"(CmdBuyRingDesc {"RingType":"2"})"},
        {[&] { PlayerActions::SetupRing(ring); }, R"(CmdSetupRingDesc {"RingType":"2"})"},
        {[&] { PlayerActions::PurchasePremiumAccountTime({.ID = 4}); },
         R"(CmdPurchasePremiumTimeDesc {"PurchaseDescID":4})"},
        // Heroes, cards and tasks
        {[&] { PlayerActions::BuyAllCharactersBundle(); },
         R"(CmdBuyAllCharactersBundleDesc {"Time":"2026-03-14T15:09:26Z"})", true},
        {[&] { PlayerActions::RenameCharacter(hero, "Bo"); },
         R"(CmdRenameCharacterDesc {"CharacterDBID":20101,"NewCharacterName":"Bo"})"},
        {[&] { PlayerActions::SetGlyph(1, nullptr); }, R"(CmdSetGlyphDesc {"SlotID":1,"GlyphType":"None"})"},
        {[&] { PlayerActions::BuyCard(storeCard, CardCostType::Silver); },
         R"(CmdBuyCardDesc {"StoreCardID":)" + base::ToText(storeCard) + R"(,"CostMode":"Silver"})", true},
        {[&] { PlayerActions::ApplyCard(card, nullptr); },
         R"(CmdApplyCardDesc {"CardID":12,"CardType":"RethrowDice","DataForApply":null})", true},
        {[&] { PlayerActions::AcceptBonuses(); }, R"(CmdAcceptBonusesDesc {"Bonuses":[]})"},
        {[&] { PlayerActions::TakeTaskReward(2); }, R"(CmdTakeTaskRewardDesc {"TaskID":2})"},
        {[&] { PlayerActions::ChangeDailyTask(daily->ID); },
         R"(CmdChangeDailyTaskDesc {"TaskID":)" + base::ToText(daily->ID) + "}"},
        {[&] { PlayerActions::ConfirmChangeVIPStatus(); }, R"(CmdConfirmChangeVIPStatusDesc {})"},
        {[&] { PlayerActions::SetCurrentRaidProgress(3); }, R"(CmdSetRaidProgressDesc {"RaidBalanceID":3})"},
        // The account
        {[&] { PlayerActions::ForgotPassword("a@b.c"); }, R"(CmdForgotPasswordDesc {"Mail":"a@b.c"})"},
        {[&] { PlayerActions::ChangeName("Bo"); }, R"(CmdChangeNameDesc {"NewName":"Bo"})"},
        {[&] { PlayerActions::ChangeInputType(InputType::First); }, R"(CmdChangeInputTypeDesc {"Type":"First"})"},
        {[&] { PlayerActions::ChangeCameraInputType(CameraInputType::Second); },
         R"(CmdChangeCameraInputTypeDesc {"Type":"Second"})"},
        {[&] { PlayerActions::ChangeAvatar(AvatarType::Facebook, "url"); },
         R"(CmdChangeAvatarDesc {"Type":"Facebook","AvatarUrl":"url"})"},
        {[&] { PlayerActions::DeleteAccount(AccountDeletionReason::WantToFreeEmail); },
         R"(CmdDeleteAccountDesc {"AccountDeletionReason":"WantToFreeEmail"})"},
        {[&] { PlayerActions::GetPlayerInfo(70001); }, R"(CmdGetPlayerInfoDesc {"AccountID":70001})"},
        // Friends and chats
        {[&] { PlayerActions::GetFriendsByName("Bo"); }, R"(CmdFindFriendsByNameDesc {"FindSymbols":"Bo"})"},
        {[&] { PlayerActions::GetFriendsByLastBattle(); }, R"(CmdFindFriendsByBattleDesc {})"},
        {[&] {
             PlayerActions::GetFriendInfoByIDs({1, 2}, FriendListType::Search);
         },
         R"(CmdGetAdditionalInfoFriendDesc {"ListType":"Search","AccountIDs":[1,2]})"},
        {[&] { PlayerActions::RejectFriend(70001); }, R"(CmdRejectFriendDesc {"AccountID":70001})"},
        {[&] { PlayerActions::RemoveFriendFromClient(70001, "Bo"); }, R"(CmdRemoveFriendDesc {"AccountID":70001})"},
        {[&] { PlayerActions::UpdateVKInviteFriendsCount(); },
         R"(CmdUpdateVKInviteFriendsCountDesc {"Count":1,"UpdateTime":"0001-01-01T00:00:00"})"},
        {[&] { PlayerActions::SendChatMessage(ChatChannelType::Clan, 9, "Hi"); },
         R"(CmdSendChannelChatMessageDesc {"ChannelID":9,"Text":"Hi"})"},
        {[&] { PlayerActions::BanPlayerChat(70001, base::DateTime(2025, 2, 3)); },
         R"(CmdBanPlayerDesc {"AccountID":70001,"BanEndDate":"2025-02-03T00:00:00"})"},
        {[&] { PlayerActions::BanRegionalChatMessage(5); }, R"(CmdBanMessageDesc {"MessageId":5})"},
        {[&] { PlayerActions::CautionPlayerChat(70001, "Bo"); },
         R"(CmdCautionPlayerDesc {"AccountID":70001,"PlayerName":"Bo"})"},
        {[&] { PlayerActions::AddToBlackList(70001); }, R"(CmdAddToBlackListDesc {"AccountID":70001})"},
        {[&] { PlayerActions::RemoveFromBlackList(70001); }, R"(CmdRemoveFromBlackListDesc {"AccountID":70001})"},
        // The battle group
        {[&] { PlayerActions::CreateNewBattleGroup(); },
         R"(CmdCreateBattleGroupDesc {"ArenaTypes":[],"BattleMode":"RealtimeMultiplayer"})"},
        {[&] { PlayerActions::LeaveBattleGroup(); }, R"(CmdLeaveBattleGroupDesc {})"},
        {[&] { PlayerActions::AcceptInviteInBattleGroup(70001, 8); },
         R"(CmdAcceptInviteInBattleGroupDesc {"IniciatorInviteAccountID":70001,"BattleGroupID":8})"},
        {[&] { PlayerActions::LeaveFromBattleGroupQueue(70001, 8); },
         R"(CmdPlayerReadyForBattleInBattleGroupDesc {"IsReady":"Leave","BattleGroupID":8})"},
        {[&] { PlayerActions::SendCmdChangeArenaTypeBattleGroup(choice); },
         R"(CmdChangeSettingsBattleGroupDesc {"ArenaTypes":["Lindisfarne","Nemeton"],"BattleMode":"RealtimeMultiplayer"})"},
    };
    for (const auto& [action, message, blocksInput] : cases) {
        action();
        EXPECT_THAT(Host->PopMessages(), ElementsAre(message));
        EXPECT_EQ(IsInputFree(), !blocksInput) << message;
        if (blocksInput) UIManager::UnblockUI(/*unlock*/ true);
    }
}

}
