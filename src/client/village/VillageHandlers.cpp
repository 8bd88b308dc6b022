#include "client/village/VillageHandlers.h"

#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "app/texts/TextProvider.h"
#include "app/utils/Assert.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageServices.h"
#include "client/village/VillageSessionClient.h"
#include "logging/Logger.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/InvitationCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "services/analytics/ZRFirebaseAnalytics.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/ResourceConverter.h"
#include "village/buildings/Videzevud.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryJunk.h"
#include "village/session/RaidController.h"
#include "village/tasks/TaskController.h"
#include "village/trade/PersonalOffersController.h"

namespace ZR_MultiplayerCore {

using BX::Core::Engine::Assert;
using BX::Network::CmdHandler;
using ZR_Client::UI::UIManager;

namespace {

void Pay(ResourceType type, int32_t count, ResourceChangeReason reason) {
    Village().ChangeResourceCountClient(type, -count, reason);
}
void Refund(ResourceType type, int32_t count, ResourceChangeReason reason) {
    Village().ChangeResourceCountClient(type, count, reason);
}

// ---- Buildings. The client has done it already, and these settle the money.

struct CmdCancelUpgradeAnswer : CmdHandler<CmdCancelUpgradeAnswerDesc> {
    void Execute() override {
        if (Desc->CanceledSuccessfully)
            Refund(Desc->ReturnedResourceType, Desc->ReturnedResourceCount,
                   ResourceChangeReason::BuildingUpgradeCancel);
    }
};
struct CmdInstantFinishUpgradeAnswer : CmdHandler<CmdInstantFinishUpgradeAnswerDesc> {
    void Execute() override {
        UIManager::UnblockUI();
        if (Desc->FinishedInstantly)
            Pay(Desc->ResourceType, Desc->ResourceCount, ResourceChangeReason::BuildingUpgradeFinish);
    }
};
struct CmdFinishProductionProcessInstantlyAnswer : CmdHandler<CmdFinishProductionProcessInstantlyAnswerDesc> {
    void Execute() override {
        UIManager::UnblockUI();
        if (!Desc->FinishedInstantly) return;
        Pay(Desc->ResourceType, Desc->ResourceCount,
            Desc->BuildingType == VillageBuildingType::Smithy ? ResourceChangeReason::SmithyProcessFinish
                                                              : ResourceChangeReason::ShrineProcessFinish);
        LogEvent(ZRFirebaseEvents::InstantProcessFinish, {{"building", base::EnumText(Desc->BuildingType)}});
    }
};

// ---- What comes back for things that are given up. A board tells of it.

void Show(UIMessageBoardType board, MessageBoardArgs arguments) {
    UIMessageBoard::Instance().ShowMessage(board, {.Args = std::move(arguments)});
}

struct CmdSmithingProcessCancelledAnswer : CmdHandler<CmdSmithingProcessCancelledDesc> {
    void Execute() override {
        UIManager::UnblockUI(true);
        if (!Desc->CanceledSuccessfully) return;
        const auto& materials = Desc->ReturnedMaterials;
        Refund(Desc->ReturnedResourceType, Desc->ReturnedResourceCount, ResourceChangeReason::SmithyProcessCancel);
        Village().InventoryJunk->AddMaterials(materials);
        if (!materials.empty() || Desc->ReturnedResourceCount >= 1)
            Show(UIMessageBoardType::ResourcesReceivedAfterSmithingCancelled,
                 {CraftingResourceType::Material, materials, Desc->ReturnedResourceType, Desc->ReturnedResourceCount});
    }
};
struct CmdDestroyEquipmentItemAnswer : CmdHandler<CmdDestroyEquipmentItemAnswerDesc> {
    void Execute() override {
        UIManager::UnblockUI(true);
        LogEvent(ZRFirebaseEvents::EquipmentItemDestroyed, {{"item_balance_id", Desc->ItemBalanceID}});
        Village().InventoryJunk->AddMaterials(Desc->ReturnedMaterials);
        Refund(Desc->ReturnedResoucesType, Desc->ReturnedResourceCount, ResourceChangeReason::DestroyEquipment);
        Show(UIMessageBoardType::MaterialsReceivedAfterItemDestroy,
             {CraftingResourceType::Material, Desc->ReturnedMaterials, Desc->ReturnedResoucesType,
              Desc->ReturnedResourceCount, TextProvider::GetEquipmentItem(Desc->ItemBalanceID, Desc->IsUnique)});
    }
};
struct CmdDestroyGlyphAnswer : CmdHandler<CmdDestroyGlyphAnswerDesc> {
    void Execute() override {
        Village().InventoryJunk->AddRunes(Desc->ReturnedRunes);
        Show(UIMessageBoardType::RunesReceivedAfterGlyphDestroy,
             {CraftingResourceType::Rune, Desc->ReturnedRunes, ResourceType::Silver, 0,
              TextProvider::Get(ProductType::Glyph, Desc->GlyphID)});
    }
};

// ---- Heroes

struct CmdAddCharacters : CmdHandler<CmdAddCharactersDesc> {
    void Execute() override {
        for (const auto& info : Desc->CharactersInfo) PlayersVillage().AddCharacterClient(info);
    }
};
/// The client has raised him already.
struct CmdIncreaseLevelAnswer : CmdHandler<CmdIncreaseLevelAnswerDesc> {
    void Execute() override {}
};

struct Die {
    ThrowMode Mode;
    void (Arsenal::*Set)(int32_t dbid, int32_t value);
    int32_t CmdThrowDiceAnswerDesc::*Thrown;
    int32_t CmdThrowDiceAnswerDesc::*PreviousThrown;
    int32_t ZR_Core::CharacterDesc::*Previous;
};
constexpr Die Dice[] = {
    {ThrowMode::Health, &Arsenal::SetHealthDiceValue, &CmdThrowDiceAnswerDesc::HealthDice,
     &CmdThrowDiceAnswerDesc::HealthPrev, &ZR_Core::CharacterDesc::PreviousHealthDiceValue},
    {ThrowMode::Damage, &Arsenal::SetDamageDiceValue, &CmdThrowDiceAnswerDesc::DamageDice,
     &CmdThrowDiceAnswerDesc::DamagePrev, &ZR_Core::CharacterDesc::PreviousDamageDiceValue},
    {ThrowMode::Ability1, &Arsenal::SetAbility1DiceValue, &CmdThrowDiceAnswerDesc::Ability1Dice,
     &CmdThrowDiceAnswerDesc::Ability1Prev, &ZR_Core::CharacterDesc::PreviousAbility1DiceValue},
    {ThrowMode::Ability2, &Arsenal::SetAbility2DiceValue, &CmdThrowDiceAnswerDesc::Ability2Dice,
     &CmdThrowDiceAnswerDesc::Ability2Prev, &ZR_Core::CharacterDesc::PreviousAbility2DiceValue},
};

struct CmdThrowDiceAnswer : CmdHandler<CmdThrowDiceAnswerDesc> {
    void Execute() override {
        UIManager::UnblockUI();
        Arsenal& arsenal = Village().Arsenal();
        const auto* known = arsenal.Characters().Find(Desc->CharacterDBID);
        if (!known) return BX::Core::Logger::LogWarning("The hero has gone who was to throw dice.");
        const base::Ref<ZR_Core::CharacterDesc> character = *known;
        const bool isRethrow = character->IsDicesThrown();
        --character->CurThrowDicesAttemptsCount;
        if (isRethrow) TakeBack(arsenal);
        for (const Die& die : Dice) *character.*die.Previous = *Desc.*die.PreviousThrown;
        for (const Die& die : Dice) (arsenal.*die.Set)(Desc->CharacterDBID, *Desc.*die.Thrown);
    }

private:
    /// Screens so hear of each die that is thrown anew, also when it shows the same.
    void TakeBack(Arsenal& arsenal) {
        if (Desc->PaidRethrow) {
            ++arsenal.TotalPaidThrowDicesAttempts;
            LogEvent(ZRFirebaseEvents::PaidDiceRethrow);
        }
        if (base::EnumName(Desc->Mode).empty()) Assert::Throw("Unknown ThrowNode " + base::EnumText(Desc->Mode));
        for (const Die& die : Dice)
            if (Desc->Mode == die.Mode || Desc->Mode == ThrowMode::All) (arsenal.*die.Set)(Desc->CharacterDBID, 0);
    }
};

// ---- Tasks, chests, and what others have decided

struct CmdCreateTask : CmdHandler<CmdCreateTaskDesc> {
    void Execute() override { PlayersTasks().CreateTask(Desc->TaskProgress); }
};
struct CmdUpdateProgressTask : CmdHandler<CmdUpdateProgressTaskDesc> {
    void Execute() override {
        if (const auto task = PlayersTasks().GetTaskByID(Desc->ID)) // or it has gone, which is logged
            PlayersTasks().UpdateProgressTask(*task, Desc->CurrentScore, Desc->Failed);
    }
};
struct CmdGenerateVidezevudOfferingsAnswer : CmdHandler<CmdGenerateVidezevudOfferingsAnswerDesc> {
    void Execute() override {
        Village().Videzevud().SyncChestsState(Desc->AllChests, Desc->CountOpenPoints, Desc->UntilNextGenerationTime);
        PlayersVillage().VidezevudChestsStateChanged();
    }
};
struct CmdSyncRaidProgress : CmdHandler<CmdSyncRaidProgressDesc> {
    void Execute() override { PlayersVillage().RaidController->SetProgress(Desc->RaidProgressListDesc); }
};
struct CmdProcessVillageAction : CmdHandler<CmdProcessVillageActionDesc> {
    void Execute() override { PlayersVillage().ProcessActions(Desc->Actions); }
};

// ---- Trade

struct CmdRegisterOffer : CmdHandler<CmdRegisterOfferDesc> {
    void Execute() override {
        Village().PersonalOffersController->RegisterOffer(Desc->OfferType, Desc->FinishTime, "");
    }
};
struct CmdDeregisterOffer : CmdHandler<CmdDeregisterOfferDesc> {
    void Execute() override {
        if (Desc->HasBeenUsed)
            LogEvent(ZRFirebaseEvents::PersonalOfferFinished, {{"offer", base::EnumText(Desc->OfferType)}});
        Village().PersonalOffersController->DeregisterOffer(Desc->OfferType, Desc->HasBeenUsed);
    }
};
struct CmdUpdateCardsStore : CmdHandler<CmdUpdateCardsStoreDesc> {
    void Execute() override { PlayersVillage().OnCardStoreUpdate(Desc); }
};
struct CmdApplyCardAnswerClient : CmdApplyCardAnswer {
    void Execute() override {
        UIManager::UnblockUI();
        CmdApplyCardAnswer::Execute();
    }
};
struct CmdBuyCardAnswerClient : CmdBuyCardAnswer {
    void Execute() override {
        UIManager::UnblockUI();
        PlayersCards().InPurchase.End(Desc->StoreCardID);
        if (Desc->Answer != CardBoughtResultType::Allowed) return;
        PlayersCards().BuyCard(Desc->StoreCardID, Desc->CardDesc, Desc->CostMode);
        CmdBuyCardAnswer::Execute();
    }
};
struct CmdConvertResourceAnswerClient : CmdConvertResourceAnswer {
    void Execute() override {
        const int32_t source =
            Village().ResourceConverter->ConvertResource(Desc->ResourceConversionPair, "", Desc->TargetResourceAmount);
        if (Desc->ResourceConversionPair == ResourceConversionPair::SilverForGold &&
            source >= ZRFirebaseAnalytics::SilverConvertionLogThreshold)
            LogEvent(ZRFirebaseEvents::SilverGoldConvertion, {{"silver", source}});
        CmdConvertResourceAnswer::Execute();
    }
};

// ---- The account

struct CmdDeleteAccountAnswer : CmdHandler<CmdDeleteAccountAnswerDesc> {
    void Execute() override {
        auto& boards = UIMessageBoard::Instance();
        boards.HidePanel();
        switch (Desc->DisallowReason) {
        case DeleteAccountDisallowReason::None: return BeginAnew();
        case DeleteAccountDisallowReason::InBattleGroup:
            return boards.ShowMessage(UIMessageBoardType::FailedToDeleteAccountBattleGroup);
        case DeleteAccountDisallowReason::ClanLeader:
            return boards.ShowMessage(UIMessageBoardType::FailedToDeleteAccountClanLeader);
        }
    }

private:
    /// The player logs in by himself, or leaves it.
    static void BeginAnew() {
        Profile& profile = Profile::Instance();
        profile.Reset();
        profile.AuthenticationSettings.IsAutoRegistrationSkipped = true;
        profile.Save();
        ZRApplication::BeginRestart();
    }
};

}

void CmdChangeEmailAnswer::Execute() {
    if (Desc->Error == TextMessage::None) {
        Profile::Instance().AuthenticationSettings.PlayerEmail = Desc->Mail;
        Profile::Instance().SaveAuthenticationSettings();
    }
    CmdEventHandler::Execute();
}

void VillageHandlers::Register() {
    using namespace BX::Challenges::Core;
    BX::Network::CmdHandlerContainer::RegisterHandlers<
        CmdAddCardToPlayer, CmdAddChallenge, CmdAddCharacters, CmdAllEpisodesOpened, CmdApplyCardAnswerClient,
        CmdBuyCardAnswerClient, CmdBuyCharacterAnswer, CmdCancelUpgradeAnswer, CmdChallengeSeasonFinishedClient,
        CmdChangeChallengeStatus, CmdChangeDailyTaskAnswer, CmdChangeEmailAnswer, CmdChangeNameAnswer,
        CmdChangePasswordAnswer, CmdConvertResourceAnswerClient, CmdCreateTask, CmdDeleteAccountAnswer,
        CmdDeleteCharacterAnswer, CmdDeregisterOffer, CmdDestroyEquipmentItemAnswer, CmdDestroyGlyphAnswer,
        CmdFinishProductionProcessInstantlyAnswer, CmdForgotPasswordAnswer, CmdGenerateVidezevudOfferingsAnswer,
        CmdGetChallengeLeaderboardAnswer, CmdGetLastChampionsLeaderboardAnswer, CmdGetPlaceInSeasonLeaderboardAnswer,
        CmdGetPlayerInfoAnswer, CmdGetPlayerStatisticInfoAnswer, CmdGetSeasonLeaderboardAnswer, CmdIncreaseLevelAnswer,
        CmdInstantFinishUpgradeAnswer, CmdInvitedSocialFriendsAnswer, CmdJoinChallengeAnswer, CmdLinkAppleAnswer,
        CmdLinkFacebookAnswer, CmdLinkGameCenterAnswer, CmdLinkMailAnswer, CmdLinkVKAnswer,
        CmdPlayerEquipmentItemCreated, CmdPlayerEquipmentItemCreatedInSmithy, CmdProcessVillageAction,
        CmdRegisterAccountAnswer, CmdRegisterOffer, CmdRenameCharacterAnswer, CmdSmithingProcessCancelledAnswer,
        CmdThrowDiceAnswer, CmdSyncRaidProgress, CmdUnpackResourcesAnswer, CmdUpdateCardsStore,
        CmdUpdateChallengesResults, CmdUpdateDailyTasks, CmdUpdateProgressTask, CmdVillageStatisticChanged>();
}

}
