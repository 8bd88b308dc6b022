#include "app/profile/Profile.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

TEST_F(VillageSessionTest, EachDeedIsToldInItsOwnWords) {
    auto& me = *Session;
    const auto& smithy = Village().Smithy();
    const int32_t hero = Village().Arsenal().Characters().begin()->Key;
    CardDesc card;
    card.SetType(CardType::RethrowDice);
    card.Card->ID = 12;
    ZR_Client::UI::Common::SelectedStorage choice;
    choice.SetSelectedArenaTypes(BXList{ArenaType::Lindisfarne, ArenaType::Nemeton});
    const struct {
        std::function<void()> Do;
        const char* Message;
        bool Waits = false; ///< for the answer: what is paid or comes back
    } cases[] = {
        // Buildings
        {[&] { me.BuildingStartUpgrade(smithy, base::DateTime(2025, 2, 3)); },
         R"(CmdUpgradeBuildingDesc {"BuildingType":"Smithy","Time":"2025-02-03T00:00:00"})"},
        {[&] { me.FinishUpgradeProcessInstantly(smithy); }, R"(CmdInstantFinishUpgradeDesc {"BuildingType":"Smithy"})",
         true},
        {[&] { me.CancelBuildingUpgrade(smithy); }, R"(CmdCancelUpgradeDesc {"BuildingType":"Smithy"})"},
        {[&] { me.CancelProductionProcess(VillageBuildingType::Smithy, 3); },
         R"(CmdCancelProductionProcessDesc {"BuildingType":"Smithy","ProcessIndex":3})", true},
        {[&] { me.FinishProductionProcessInstantly(smithy, 2); },
         R"(CmdFinishProductionProcessInstantlyDesc {"BuildingType":"Smithy","ProcessIndex":2})", true},
        {[&] { me.BuyResourcesSacks(CraftingResourceType::Rune, SackStoreType::Large); },
         R"(CmdBuyResourcesDesc {"CraftingResourceType":"Rune","Type":"Large"})"},
        {[&] { me.UnpackResourcesSacks(CraftingResourceType::Material, 2); },
         R"(CmdUnpackResourcesDesc {"CraftingResourceType":"Material","Count":2})"},
        {[&] { me.BuyDrakkarHead(DrakkarHeadBalanceDesc()); }, R"(CmdBuyDrakkarHeadDesc {"HeadType":"Default"})"},
        {[&] { me.SetupDrakkarHead(DrakkarHeadBalanceDesc()); }, R"(CmdSetupDrakkarHeadDesc {"HeadType":"Default"})"},
        {[&] { me.BuyRing({.RingType = VIPRingType(2)}); }, R"(CmdBuyRingDesc {"RingType":"2"})"},
        {[&] { me.SetupRing({.RingType = VIPRingType(2)}); }, R"(CmdSetupRingDesc {"RingType":"2"})"},
        {[&] { me.PurchasePremiumAccountTime({.ID = 4}); }, R"(CmdPurchasePremiumTimeDesc {"PurchaseDescID":4})"},
        // Heroes
        {[&] { me.BuyAllCharactersBundle(); }, R"(CmdBuyAllCharactersBundleDesc {"Time":"2026-03-14T15:09:26Z"})",
         true},
        {[&] { me.RenameCharacter(hero, "Bo"); },
         R"(CmdRenameCharacterDesc {"CharacterDBID":20101,"NewCharacterName":"Bo"})"},
        {[&] { me.SetGlyph(1, nullptr); }, R"(CmdSetGlyphDesc {"SlotID":1,"GlyphType":"None"})"},
        {[&] { me.BuyCard(7, CardCostType::Silver); }, R"(CmdBuyCardDesc {"StoreCardID":7,"CostMode":"Silver"})", true},
        {[&] { me.ApplyCard(card, nullptr); },
         R"(CmdApplyCardDesc {"CardID":12,"CardType":"RethrowDice","DataForApply":null})", true},
        {[&] { me.AcceptBonuses(); }, R"(CmdAcceptBonusesDesc {"Bonuses":[]})"},
        {[&] { me.TakeTaskReward(-5); }, R"(CmdTakeTaskRewardDesc {"TaskID":-5})"},
        {[&] { me.ChangeDailyTask(6); }, R"(CmdChangeDailyTaskDesc {"TaskID":6})"},
        {[&] { me.ConfirmChangeVIPStatus(); }, R"(CmdConfirmChangeVIPStatusDesc {})"},
        {[&] { me.SetCurrentRaidProgress(3); }, R"(CmdSetRaidProgressDesc {"RaidBalanceID":3})"},
        // The account
        {[&] { me.ForgotPassword("a@b.c"); }, R"(CmdForgotPasswordDesc {"Mail":"a@b.c"})"},
        {[&] { me.ChangeName("Bo"); }, R"(CmdChangeNameDesc {"NewName":"Bo"})"},
        {[&] { me.ChangeInputType(InputType::First); }, R"(CmdChangeInputTypeDesc {"Type":"First"})"},
        {[&] { me.ChangeCameraInputType(CameraInputType::Second); },
         R"(CmdChangeCameraInputTypeDesc {"Type":"Second"})"},
        {[&] { me.ChangeAvatar(AvatarType::Facebook, "url"); },
         R"(CmdChangeAvatarDesc {"Type":"Facebook","AvatarUrl":"url"})"},
        {[&] { me.DeleteAccount(AccountDeletionReason::WantToFreeEmail); },
         R"(CmdDeleteAccountDesc {"AccountDeletionReason":"WantToFreeEmail"})"},
        {[&] { me.GetPlayerInfo(70001); }, R"(CmdGetPlayerInfoDesc {"AccountID":70001})"},
        // Friends and chats
        {[&] { me.GetFriendsByName("Bo"); }, R"(CmdFindFriendsByNameDesc {"FindSymbols":"Bo"})"},
        {[&] { me.GetFriendsByLastBattle(); }, R"(CmdFindFriendsByBattleDesc {})"},
        {[&] {
             me.GetFriendInfoByIDs({1, 2}, FriendListType::Search);
         },
         R"(CmdGetAdditionalInfoFriendDesc {"ListType":"Search","AccountIDs":[1,2]})"},
        {[&] { me.RejectFriend(70001); }, R"(CmdRejectFriendDesc {"AccountID":70001})"},
        {[&] { me.RemoveFriendFromClient(70001, "Bo"); }, R"(CmdRemoveFriendDesc {"AccountID":70001})"},
        {[&] { me.UpdateVKInviteFriendsCount(); },
         R"(CmdUpdateVKInviteFriendsCountDesc {"Count":1,"UpdateTime":"0001-01-01T00:00:00"})"},
        {[&] { me.SendChatMessage(ChatChannelType::Clan, 9, "Hi"); },
         R"(CmdSendChannelChatMessageDesc {"ChannelID":9,"Text":"Hi"})"},
        {[&] { me.BanPlayerChat(70001, base::DateTime(2025, 2, 3)); },
         R"(CmdBanPlayerDesc {"AccountID":70001,"BanEndDate":"2025-02-03T00:00:00"})"},
        {[&] { me.BanRegionalChatMessage(5); }, R"(CmdBanMessageDesc {"MessageId":5})"},
        {[&] { me.CautionPlayerChat(70001, "Bo"); }, R"(CmdCautionPlayerDesc {"AccountID":70001,"PlayerName":"Bo"})"},
        {[&] { me.AddToBlackList(70001); }, R"(CmdAddToBlackListDesc {"AccountID":70001})"},
        {[&] { me.RemoveFromBlackList(70001); }, R"(CmdRemoveFromBlackListDesc {"AccountID":70001})"},
        // The battle group
        {[&] { me.CreateNewBattleGroup(); },
         R"(CmdCreateBattleGroupDesc {"ArenaTypes":[],"BattleMode":"RealtimeMultiplayer"})"},
        {[&] { me.LeaveBattleGroup(); }, R"(CmdLeaveBattleGroupDesc {})"},
        {[&] { me.AcceptInviteInBattleGroup(70001, 8); },
         R"(CmdAcceptInviteInBattleGroupDesc {"IniciatorInviteAccountID":70001,"BattleGroupID":8})"},
        {[&] { me.LeaveFromBattleGroupQueue(70001, 8); },
         R"(CmdPlayerReadyForBattleInBattleGroupDesc {"IsReady":"Leave","BattleGroupID":8})"},
        {[&] { me.SendCmdChangeArenaTypeBattleGroup(choice); },
         R"(CmdChangeSettingsBattleGroupDesc {"ArenaTypes":["Lindisfarne","Nemeton"],"BattleMode":"RealtimeMultiplayer"})"},
    };
    for (const auto& [deed, message, waits] : cases) {
        deed();
        EXPECT_THAT(Host->Told(), ElementsAre(message));
        EXPECT_EQ(IsInputFree(), !waits) << message;
        if (waits) UIManager::UnblockUI(true);
    }
}

}
