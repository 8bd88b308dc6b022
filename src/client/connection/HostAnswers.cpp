#include "client/connection/HostAnswers.h"

#include "app/profile/Profile.h"
#include "client/connection/MultiPlayerManager.h"
#include "engine/scene/Component.h"
#include "logging/AotLog.h"
#include "protocol/metagame/VillageData.h"

namespace ZR_MultiplayerCore {

/// True for screens, and for listeners without a known target. Their errors don't end the connection.
static bool IsObserver(const BX::Core::AnyHandler& listener) {
    const auto target = listener.Target();
    return !target || dynamic_cast<const engine::Component*>(target.Get());
}

void HostAnswers::Register() {
    MessageObservers::IsObserver = &IsObserver;
    BX::Network::CmdHandlerContainer::RegisterHandlers<
        CmdAuthorizeAnswer, CmdCommunicationServerAvailable, CmdConnectHostAnswer, CmdConnectLobbyServerAnswer,
        CmdDisconnect, CmdGetProfile, CmdGetVillageAnswer, CmdSyncGameTime, CmdSyncGameTimeHost>();
}

void CmdAuthorizeAnswer::Execute() {
    Aldermoor::Logging::AotLog::Information("Authorization: Received authorization answer! Error: {Error}",
                                            Desc->Error);
    CmdEventHandler::Execute();
}

void CmdGetProfile::Execute() {
    auto answer = CmdDesc::Get<CmdGetProfileAnswerDesc>();
    answer->BinaryProfile = Profile::Instance().ToByteArray();
    MultiPlayerManager::Instance().SendToHost(std::move(answer));
}

}
