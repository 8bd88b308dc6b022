/*
 * Sends the player's chat messages, shared battles and moderators' orders to the host. Sharing in
 * the region's chat is a request whose answer starts the local timeout; the other actions send a
 * command and don't wait for a result. Banning a message also marks it locally at once.
 */
#include "client/village/actions/ChatActions.h"

#include "app/utils/Assert.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/ChatCommands.h"
#include "village/session/GameTime.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;

void SendChatMessage(ChatChannelType channelType, int32_t channelID, std::string text) {
    using enum ChatChannelType;
    // Any other type ends here with nothing sent. The type isn't part of the message, which names
    // the channel by its ID alone.
    if (channelType != Region && channelType != BattleGroup && channelType != Clan)
        return BX::Core::Engine::Assert::Throw("Unknown chat channel type: " + base::EnumText(channelType));
    VillageSession().SendAction<CmdSendChannelChatMessageDesc>([&](auto& message) {
        message.ChannelID = channelID;
        message.Text = std::move(text);
    });
}

Task<> SharedReplay(std::string message, int32_t battleID) {
    // The callback below holds its own Ref to the session, because it runs after this function has
    // returned.
    VillageSessionClient& session = VillageSession();
    auto request = BX::Network::CmdDesc::Get<CmdShareReplayRegionChatRequestDesc>();
    request->Message = std::move(message);
    request->BattleID = battleID;
    return session.RequestAndWait(WaitMode::Default, std::move(request), session.CancellationTokenSource.Token(),
                                  [session = base::Ref(&session)](const auto& answer) {
                                      // Without a new timeout, nothing was shared: the player may be banned.
                                      if (answer.ReplayRegionChatTimeout <= GameTime()) return;
                                      // The new end is calculated from the local clock and the
                                      // balance, not copied from the answer: at 12:00, a balance
                                      // value of 5 gives 12:05.
                                      session->UpdateReplayRegionChatTimeout(
                                          GameTime().AddMinutes(Balance().Replays->ReplayRegionChatTimeout));
                                  });
}
void ShareReplayWithGroup(std::string message, int32_t battleID) {
    VillageSession().SendAction<CmdShareReplayChannelChatDesc>([&](auto& share) {
        share.Message = std::move(message);
        share.BattleID = battleID;
        // The caller can't choose the channel: it is that of the player's current group.
        share.ChannelID = VillageSession().BattleGroup.ChannelID;
    });
}

// ---- Moderators

void BanPlayerChat(int32_t accountID, base::DateTime banEndDate) {
    VillageSession().SendAction<CmdBanPlayerDesc>([&](auto& message) {
        message.AccountID = accountID;
        message.BanEndDate = banEndDate;
    });
}
void BanRegionalChatMessage(int32_t messageID) {
    VillageSession().SendAction<CmdBanMessageDesc>([&](auto& message) { message.MessageId = messageID; });
    // Doesn't wait for the host, so the moderator's own client shows the ban immediately.
    PlayerChats().MarkMessageAsLocallyBanned(messageID);
}
void CautionPlayerChat(int32_t accountID, std::string playerName) {
    VillageSession().SendAction<CmdCautionPlayerDesc>([&](auto& message) {
        message.AccountID = accountID;
        message.PlayerName = std::move(playerName);
    });
}

}
