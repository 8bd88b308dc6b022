/*
 * Builds a village session without real servers: the constructor feeds a stored village through
 * the client's own initialization, with a TestVillageHost as the connection, and the destructor
 * checks that no message handler has failed.
 */
#include "client/village/VillageSessionTest.h"

#include "client/connection/HostAnswers.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageHandlers.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "protocol/metagame/SocialHandlers.h"

// Handlers are registered first, then the controllers are initialized from an answer that holds
// the village. Friends and chats follow, and PostInitControllers runs once they exist.
VillageSessionTest::VillageSessionTest(const VillageSessionDesc& village)
    : Session(base::Make<VillageSessionClient>()) {
    ZR_MultiplayerCore::VillageHandlers::Register();
    ZR_MultiplayerCore::SocialHandlers::Register();
    ZR_MultiplayerCore::HostAnswers::Register();
    Session->Init(*Host, village.AccountInfo.ID);
    const auto answer = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetVillageAnswerDesc>();
    static_cast<VillageSessionDesc&>(*answer) = village;
    Session->InitControllers(*answer);
    Session->InitFriends(village);
    VillageSessionDesc chats;
    // The region's chat has the ID 1, and the player takes part in it.
    chats.RegionChannel = {{1, true}};
    chats.Channels = {{{{1, true}}, {{1, Session->AccountID}}}};
    Session->InitCommunicationController(chats);
    Session->PostInitControllers();
    // The season is sent before the village is shown.
    Session->SeasonController->SetSeasonNumber(village.VillageDesc.SeasonDesc.Number);
    // Drops what the setup has sent, so that tests see just their own messages.
    Host->PopMessages();
}
VillageSessionTest::~VillageSessionTest() {
    // A test may have ended the session itself.
    if (VillageSessionClient::Current()) Session->DeInit();
    EXPECT_THAT(Host->Failures, testing::IsEmpty());
}

VillageControllerClient& VillageSessionTest::Village() const { return ::Village(); }

int32_t VillageSessionTest::AddCardOffer() {
    for (const auto money : {ResourceType::Silver, ResourceType::Premium})
        Village().ChangeResourceCount(money, 100'000, ResourceChangeReason::Tutorial);
    for (const auto& kind : Balance().CardsSettings)
        for (const auto& [quality, settings] : kind->Qualities) {
            // Offers nine cards of one kind and quality for nine hours, and tries the next
            // combination until one can be bought for silver. That offer stays in the store.
            PlayerCardList().UpdateStoreCards({{.SettingsID = kind->ID, .Quality = quality, .Count = 9}},
                                              Environment->UtcNow().AddHours(9), 0);
            const int32_t card = PlayerCardList().StoreCards().begin()->Key;
            if (PlayerCardList().CanBuyCard(card, ZR_Core::CardCostType::Silver)) return card;
        }
    throw base::Exception("No card costs silver.");
}
