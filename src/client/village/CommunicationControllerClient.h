#pragma once

#include "village/session/CommunicationController.h"

#include <set>

/// The player's chats, as the screens show them.
class CommunicationControllerClient : public CommunicationController {
public:
    using CommunicationController::CommunicationController;

    void Init(const VillageSessionDesc& desc, VillageSessionBase& session) override {
        CommunicationController::Init(desc, session);
        m_locallyBannedMessages.clear();
    }
    void DeInit() override {
        m_locallyBannedMessages.clear();
        CommunicationController::DeInit();
    }

    /// Called when the player, as a moderator, has banned the message. It is hidden without waiting for the host.
    void MarkMessageAsLocallyBanned(int32_t messageId) { m_locallyBannedMessages.insert(messageId); }
    bool IsLocallyBanned(int32_t messageId) const { return m_locallyBannedMessages.contains(messageId); }

private:
    std::set<int32_t> m_locallyBannedMessages;
};
