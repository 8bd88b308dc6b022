/*
 * Requests the player's emotes and changes to them from the host, and updates the lists of the
 * base class from the answers. The three actions all go through AskAsync and change their data
 * after it has returned, so an exception from a request leaves the emotes and the gold as they
 * were.
 */
#include "client/village/SmileyControllerClient.h"

#include "client/connection/OnlineVillage.h"
#include "client/village/VillageControllerClient.h"
#include "logging/AotLog.h"
#include "protocol/metagame/SmileyCommands.h"

using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using BX::Network::CmdDesc;
using Duskel::Async::Task;

/// Logs the beginning and the end of each request as warnings, although nothing is wrong.
template <class T>
Task<base::Ref<typename T::Response>> SmileyControllerClient::AskAsync(base::Ref<T> request, const char* operation,
                                                                       Token token) {
    // The base class knows the session by a more general type, but requests need OnlineVillage.
    auto& session = static_cast<OnlineVillage&>(*m_session);
    const std::string name = std::string("ProfileCollectionSubpanel:SmileyController.") + operation;
    AotLog::Warning(name + ".Start");
    auto answer = co_await session.RequestAsync(std::move(request), std::move(token));
    // Skipped if the request throws, so a start without an end in the log means that a request
    // failed or is still running.
    AotLog::Warning(name + ".End");
    co_return answer;
}

Task<> SmileyControllerClient::GetSmileysAsync(Token token) {
    const auto answer = co_await AskAsync(CmdDesc::Get<CmdGetSmileysDesc>(), "GetSmileysAsync", std::move(token));
    // The answer replaces the three lists completely; nothing is merged with the earlier contents.
    AllPlayerSmileys = answer->AllPlayerSmileys;
    UsedPlayerSmileys = answer->UsedPlayerSmileys;
    BuyableSmileys = answer->BuyableSmileys;
}

Task<> SmileyControllerClient::BuyAsync(SmileyType smiley, Token token) {
    auto request = CmdDesc::Get<CmdBuySmileyDesc>();
    request->Smiley = smiley;
    const auto answer = co_await AskAsync(std::move(request), "BuyAsync", std::move(token));
    // Paid in the client once the host has agreed: at a price of 30, the gold changes by -30.
    m_session->VillageController->ChangeResourceCountClient(ResourceType::Premium, -SmileyPrice(),
                                                            ResourceChangeReason::BuySmiley);
    // Takes the emote from the answer, not from the argument.
    Add(answer->Smiley);
}

Task<> SmileyControllerClient::AddWithReplacementToSmileysUsedInBattleAsync(SmileyType additionSmiley,
                                                                            SmileyType replaceableSmiley, Token token) {
    auto request = CmdDesc::Get<CmdAddWithReplacementToSmileysUsedInBattleDesc>();
    request->AdditionSmiley = additionSmiley;
    request->ReplaceableSmiley = replaceableSmiley;
    co_await AskAsync(std::move(request), "AddWithReplacementToSmileysUsedInBattleAsync", std::move(token));
    // Checked after the wait, because the list may have changed in the meantime. If the new emote
    // is already in use, nothing is replaced, so it can't appear twice.
    if (!UsedPlayerSmileys.Contains(additionSmiley)) ReplaceUsed(replaceableSmiley, additionSmiley);
}
