/*
 * Turns messages from the host into changes of the player's village. A handler reads the message
 * from Desc, looks up the current session, village or tasks when it is executed, and passes the
 * data on, so it needs no state of its own. CmdChangeEmailAnswer differs: it writes to the profile
 * and then informs its subscribers. VillageHandlers::Register connects the classes to their
 * messages, and has to run before the first of these messages arrives.
 */
#include "client/village/VillageHandlers.h"

#include "app/profile/Profile.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/InvitationCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "services/analytics/IAnalytics.h"
#include "village/buildings/Videzevud.h"
#include "village/session/RaidController.h"
#include "village/tasks/TaskController.h"
#include "village/trade/PersonalOffersController.h"

namespace ZR_MultiplayerCore {

using BX::Network::CmdHandler;

namespace {

// ---- Heroes

struct CmdAddCharacters : CmdHandler<CmdAddCharactersDesc> {
    void Execute() override {
        // One message can bring several heroes. They are added in the order of the message, and an
        // empty list changes nothing.
        for (const auto& info : Desc->CharactersInfo) VillageSession().AddCharacterClient(info);
    }
};

// ---- Tasks, chests, raids, and changes that are decided outside the village, such as battle rewards

struct CmdCreateTask : CmdHandler<CmdCreateTaskDesc> {
    void Execute() override { PlayerTasks().CreateTask(Desc->TaskProgress); }
};
// The task can be gone by the time its progress arrives. The lookup then gives null, and the
// message changes nothing.
struct CmdUpdateProgressTask : CmdHandler<CmdUpdateProgressTaskDesc> {
    void Execute() override {
        if (const auto task = PlayerTasks().GetTaskByID(Desc->ID)) // logs if the task no longer exists
            PlayerTasks().UpdateProgressTask(*task, Desc->CurrentScore, Desc->Failed);
    }
};
// Brings the chests and the bonuses up to date together. VidezevudChestsStateChanged comes last,
// so that code which reacts to it finds both already changed.
struct CmdGenerateVidezevudOfferingsAnswer : CmdHandler<CmdGenerateVidezevudOfferingsAnswerDesc> {
    void Execute() override {
        Village().Videzevud().SyncChestsState(Desc->AllChests, Desc->CountOpenPoints, Desc->UntilNextGenerationTime);
        auto& bonuses = VillageSession().ReceivedBonuses;
        // The gone bonuses are removed after the received ones are stored, so an ID that is in
        // both lists ends up removed. If bonuses 4 and 5 arrive and 4 is also listed as gone, only
        // 5 of the two remains.
        for (const BonusTransmitterDesc& bonus : Desc->Bonuses) bonuses.Set(bonus.ID, bonus);
        for (const int32_t id : Desc->GoneBonuses) bonuses.Remove(id);
        VillageSession().VidezevudChestsStateChanged();
    }
};
struct CmdSyncRaidProgress : CmdHandler<CmdSyncRaidProgressDesc> {
    void Execute() override { VillageSession().RaidController->SetProgress(Desc->RaidProgressListDesc); }
};
struct CmdProcessVillageAction : CmdHandler<CmdProcessVillageActionDesc> {
    void Execute() override { VillageSession().ProcessActions(Desc->Actions); }
};

// ---- Trade

struct CmdRegisterOffer : CmdHandler<CmdRegisterOfferDesc> {
    void Execute() override {
        Village().PersonalOffersController->RegisterOffer(Desc->OfferType, Desc->FinishTime, /*activationRule*/ "");
    }
};
struct CmdDeregisterOffer : CmdHandler<CmdDeregisterOfferDesc> {
    void Execute() override {
        // An offer that goes away unused isn't logged as finished, but it is deregistered all the
        // same.
        if (Desc->HasBeenUsed)
            LogEvent(ZRFirebaseEvents::PersonalOfferFinished, {{"offer", base::EnumText(Desc->OfferType)}});
        Village().PersonalOffersController->DeregisterOffer(Desc->OfferType, Desc->HasBeenUsed);
    }
};
struct CmdUpdateCardsStore : CmdHandler<CmdUpdateCardsStoreDesc> {
    void Execute() override { VillageSession().OnCardStoreUpdate(Desc); }
};

}

void CmdChangeEmailAnswer::Execute() {
    // After an error the profile keeps the address it had, and nothing is saved.
    if (Desc->Error == TextMessage::None) {
        Profile::Instance().AuthenticationSettings.PlayerEmail = Desc->Mail;
        Profile::Instance().SaveAuthenticationSettings();
    }
    // This runs after an error too, so that subscribers learn of the failure. It follows the
    // saving, so after a success they already find the new address in the profile.
    CmdEventHandler::Execute();
}

void VillageHandlers::Register() {
    using namespace BX::Challenges::Core;
    PlayerActions::Answers::RegisterAccount();
    PlayerActions::Answers::RegisterBuildings();
    PlayerActions::Answers::RegisterCards();
    PlayerActions::Answers::RegisterCrafts();
    PlayerActions::Answers::RegisterFriends();
    PlayerActions::Answers::RegisterHeroes();
    PlayerActions::Answers::RegisterTasks();
    PlayerActions::Answers::RegisterTrade();
    // Defining a handler class isn't enough: messages reach it only once its type has been
    // registered. A new handler in this file therefore has to be added to this list as well.
    BX::Network::CmdHandlerContainer::RegisterHandlers<
        CmdAddCardToPlayer, CmdAddChallenge, CmdAddCharacters, CmdAllEpisodesOpened, CmdChallengeSeasonFinishedClient,
        CmdChangeChallengeStatus, CmdChangeEmailAnswer, CmdCreateTask, CmdDeleteCharacterAnswer, CmdDeregisterOffer,
        CmdGenerateVidezevudOfferingsAnswer, CmdGetChallengeLeaderboardAnswer, CmdGetLastChampionsLeaderboardAnswer,
        CmdGetPlaceInSeasonLeaderboardAnswer, CmdGetPlayerInfoAnswer, CmdGetPlayerStatisticInfoAnswer,
        CmdGetSeasonLeaderboardAnswer, CmdInvitedSocialFriendsAnswer, CmdJoinChallengeAnswer, CmdLinkAppleAnswer,
        CmdLinkFacebookAnswer, CmdLinkGameCenterAnswer, CmdLinkVKAnswer, CmdProcessVillageAction,
        CmdRegisterAccountAnswer, CmdRegisterOffer, CmdSyncRaidProgress, CmdUpdateCardsStore,
        CmdUpdateChallengesResults, CmdUpdateProgressTask, CmdVillageStatisticChanged>();
}

}
