#include "client/village/VillageSessionTest.h"

#include "client/connection/HostAnswers.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageHandlers.h"
#include "client/village/VillageSessionClient.h"
#include "protocol/metagame/SocialHandlers.h"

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
    chats.RegionChannel = {{1, true}};
    chats.Channels = {{{{1, true}}, {{1, Session->AccountID}}}};
    Session->InitCommunicationController(chats);
    Session->PostInitControllers();
    // He is told of the season before he sees his village.
    Session->SeasonController->SetSeasonNumber(village.VillageDesc.SeasonDesc.Number);
    Host->Told();
}
VillageSessionTest::~VillageSessionTest() {
    if (VillageSessionClient::Current()) Session->DeInit();
    EXPECT_THAT(Host->Failures, testing::IsEmpty());
}

VillageControllerClient& VillageSessionTest::Village() const { return ::Village(); }
