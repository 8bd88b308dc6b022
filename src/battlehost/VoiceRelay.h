#pragma once

#include "battlehost/BattlePort.h"
#include "battlehost/IVoiceService.h"
#include "core/utils/Singleton.h"

/// Forwards the voice of each player in a battle to their team. Clients need a token that this class has created for
/// them, and can use it only once.
class VoiceRelay final : public IVoiceService {
public:
    explicit VoiceRelay(const BattlePort& port = {});
    VoiceRelay(const VoiceRelay&) = delete;
    ~VoiceRelay() override;

    std::string MakeLoginToken(const std::string& user) override;
    std::string MakeJoinToken(const std::string& user, const std::string& channel) override;

private:
    class VoiceRoom;
    const base::Ref<VoiceRoom> m_room;
    const base::Ref<BX::Network::Rudp::RudpTransportHost> m_listener;
    const BX::Core::Registered<IVoiceService> m_service{*this};
};
