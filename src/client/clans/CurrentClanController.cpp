/*
 * Keeps a screen's model of the player's own clan in step with the clan service, and sends the
 * player's changes to it. Refresh loads the start page and the membership, and UpdateModel spreads
 * them over the model and the saved values. Those saved values are what the model falls back to
 * when an edit is refused. Between SubscribeUpdates and UnsubscribeUpdates, commands from the host
 * start the same refreshes. Requests suspend, so whatever is needed afterwards is held in local
 * variables or references.
 */
#include "client/clans/CurrentClanController.h"

#include "app/web/RequestFailure.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/clans/ClanUtils.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "logging/AotLog.h"
#include "protocol/metagame/ClanCommands.h"
#include "ui/boards/UIMessageBoard.h"

namespace ZR_Client::Clans {

using ClanRecords::ClanMemberRole;
using Duskel::Async::Task;

/// Returns the controller, and keeps it alive during a request, because the player may log out in the meantime.
static base::Ref<Controllers::ClanController> OwnClans() { return base::Ref(&PlayerClans()); }

// ---- The model

void CurrentClanController::UpdateModel(const ClanRecords::ClanStartPageDto& page,
                                        const ClanRecords::ClanMemberDto& player,
                                        const ClanRecords::ClanConfigurationData& configuration) {
    const auto hasRole = [&](ClanMemberRole role) { return configuration.HasRole(player.Rank, role); };
    const auto& clan = page.Clan;
    m_model.ClanExist = true;
    // These three are set before Members, because its handlers read them.
    m_model.PlayerClanData = player;
    m_model.CanEditName = hasRole(ClanMemberRole::ChangeClanName);
    m_model.CanEditEmblem = hasRole(ClanMemberRole::ChangeClanEmblem);

    // Has the type of the request that ChangeClan sends, so a successful change can replace it as
    // a whole.
    m_savedValues = {.Name = clan.Name,
                     .EmblemGuid = clan.EmblemGuid,
                     .InvitePolicy = clan.InvitePolicy,
                     .WelcomeMessage = clan.WelcomeMessage,
                     .CountryCode = clan.CountryCode,
                     .MinTrophies = clan.MinTrophies};
    // Overwrites what the player has edited but not saved, also when the refresh was started by
    // the host.
    ApplySavedValues();
    // The reference for detecting a new name: ValidateChange and ChangeClan compare Name with it.
    m_model.NameAtServer = clan.Name;
    m_model.Members = page.Members;
    m_model.MemberCount = clan.MembersCount;
    m_model.Trophies = clan.Trophies;
    m_model.MinTrophiesMaxCount = configuration.MinTrophiesMaxCount;
    m_model.RenameCost = configuration.RenameClanCost;
    m_model.RenameResourceType = static_cast<ResourceType>(configuration.RenameClanResourceType);
    m_model.CanEditClan = hasRole(ClanMemberRole::ChangeClanProperties);
    m_model.CanInviteToClan = hasRole(ClanMemberRole::Invite);
    m_model.CanDistribute = hasRole(ClanMemberRole::HandleBank);
    m_model.CanLeaveClan = player.Rank != ClanRankType::Leader;
    // The leader can't leave, and can destroy the clan once nobody else is in it.
    m_model.CanDestroyClan =
        player.Rank == ClanRankType::Leader && !ClanRecords::HasOtherPlayers(page.Members, player.AccountId);
}

/// Also clears the saved values, because ChangeClan restores them if it is refused, for example after the player was
/// expelled. The other properties keep their values until the next refresh.
void CurrentClanController::ClearClan() {
    m_model.ClanExist = false;
    // Emptied together with Name, so that the two stay equal and no rename is seen.
    m_model.NameAtServer = "";
    m_savedValues.Name = m_savedValues.WelcomeMessage = "";
    m_savedValues.EmblemGuid = base::Guid();
    ApplySavedValues();
}

void CurrentClanController::ApplySavedValues() {
    // The saved fields are optional, so a missing one becomes a plain default in the model.
    m_model.Name = m_savedValues.Name.value_or("");
    m_model.EmblemGuid = m_savedValues.EmblemGuid.value_or(base::Guid());
    m_model.InvitePolicy = m_savedValues.InvitePolicy.value_or(ClanRecords::ClanInvitePolicyDto());
    m_model.WelcomeMessage = m_savedValues.WelcomeMessage.value_or("");
    m_model.MinTrophies = m_savedValues.MinTrophies.value_or(0);
    m_model.CountryCode = m_savedValues.CountryCode.value_or("");
}

Task<> CurrentClanController::Refresh(Token token) {
    const auto clans = OwnClans();
    try {
        const auto page = co_await clans->GetCurrentClanStartInfo(token);
        const auto player = co_await clans->GetCurrentClanMember(token);
        // The model is touched after both requests have succeeded. If the second one fails, it
        // doesn't end up with a new page and an old membership.
        UpdateModel(page, player, clans->ConfigurationData);
    } catch (const NotInClanException&) {
        ClearClan();
    }
}
Task<> CurrentClanController::RefreshExist(Token token) {
    const auto clans = OwnClans();
    // The answer itself isn't used. The controller is asked afterwards whether there is a clan,
    // which is why a reference to it is held across the wait.
    co_await clans->GetCurrentClan(std::move(token));
    if (clans->InClan())
        m_model.ClanExist = true;
    else
        ClearClan();
}
Task<> CurrentClanController::RefreshTreasury(Token token) {
    const auto bank = co_await OwnClans()->GetBank(std::move(token));
    m_model.TreasuryCache = bank.Balance;
    m_model.TreasuryLogsData = bank.Transfers;
}

// ---- Updates from the host

void CurrentClanController::SubscribeUpdates() {
    // A source that UnsubscribeUpdates has cancelled would hand out cancelled tokens, so
    // subscribing again needs a fresh one.
    m_updates = {};
    m_subscriptions.Add(ZR_MultiplayerCore::CmdUpdateClan::EventExecute,
                        [this](const auto& update) { OnClanUpdated(update); });
}
void CurrentClanController::UnsubscribeUpdates() {
    // Unsubscribes before cancelling, so that no new refresh starts while the running ones are
    // stopped.
    m_subscriptions.Clear();
    m_updates.Cancel();
}

Duskel::Async::FireAndForget
CurrentClanController::OnClanUpdated(base::Ref<ZR_MultiplayerCore::CmdUpdateClanDesc> update) {
    using enum ClanRecords::ClanUpdateKind;
    try {
        // The command is held by a reference of the coroutine's own, because its kind is read
        // again after this wait. A change of members reloads the whole clan, one of the bank just
        // the treasury.
        if (update->UpdateKind == Clan || update->UpdateKind == Members) co_await Refresh(m_updates.Token());
        if (update->UpdateKind == Bank) co_await RefreshTreasury(m_updates.Token());
    } catch (const NotInClanException&) { // the player has been expelled in the meantime
        // Refresh catches this exception itself, so it arrives here from RefreshTreasury.
        ClearClan();
    } catch (...) {
        // Nobody awaits this coroutine, so errors have to end here. Request failures, such as the
        // cancellation by UnsubscribeUpdates, aren't worth a warning.
        if (ZR_Client::IsRequestFailure(std::current_exception())) co_return;
        Aldermoor::Logging::AotLog::Warning(std::current_exception(), "Failed to update the clan.");
    }
}

// ---- What the player does

Task<> CurrentClanController::AcceptRequest(int64_t joinRequestId, Token token) {
    co_await OwnClans()->AcceptRequest(joinRequestId, token);
    // An error from this reload also reaches the caller, although the join request has been
    // accepted by then.
    co_await Refresh(token);
}
Task<> CurrentClanController::RejectRequest(int64_t joinRequestId, Token token) {
    return OwnClans()->RejectRequest(joinRequestId, std::move(token));
}
Task<std::optional<bool>> CurrentClanController::RequestWasAccepted(int64_t joinRequestId, Token token) {
    return OwnClans()->RequestWasAccepted(joinRequestId, std::move(token));
}

/// Returns whether the change is allowed. If not, a message explains why.
bool CurrentClanController::ValidateChange() const {
    // An unchanged name is neither checked nor paid for, so a player without the money can still
    // edit the other values.
    const bool isRenamed = *m_model.Name != *m_model.NameAtServer;
    const ClanError error = isRenamed ? ClanUtils::CanRenameClan(m_model) : ClanError::None;
    if (error != ClanError::None) {
        // No `pay` handler: the change isn't resumed once the player has the resource, and they
        // have to enter the name again, because ChangeClan resets the model.
        ClanUtils::ShowError(error, m_model.RenameResourceType, m_model.RenameCost, "ChangeClan", nullptr);
        return false;
    }
    if (ClanUtils::CanChangeClanMessages(m_model) != ClanError::WrongClanMessage) return true;
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::WrongClanMessage);
    return false;
}

/// Values that were refused must not stay in the model: they would be sent again with the next change, which would then
/// fail too.
Task<> CurrentClanController::ChangeClan() {
    if (!ValidateChange()) {
        ApplySavedValues();
        co_return;
    }
    // The name, the request, the price and whether this is a rename are fixed before the wait. A
    // refresh in the meantime may change the model, including NameAtServer, and the charge must
    // match what was sent.
    const std::string name = m_model.Name;
    const bool isRenamed = name != *m_model.NameAtServer;
    const ClanRecords::ModifyClanRequest request = {.Name = name,
                                                    .EmblemGuid = *m_model.EmblemGuid,
                                                    .InvitePolicy = *m_model.InvitePolicy,
                                                    .WelcomeMessage = *m_model.WelcomeMessage,
                                                    .CountryCode = *m_model.CountryCode,
                                                    .MinTrophies = *m_model.MinTrophies};
    const base::Ref<VillageControllerClient> village(&Village());
    const ResourceType type = m_model.RenameResourceType;
    const int32_t cost = m_model.RenameCost;
    try {
        // Uses the session's token instead of a screen's, so the request ends with the session and
        // not with the screen.
        co_await OwnClans()->ChangeClan(request, PlayerSession().CancellationTokenSource.Token());
    } catch (...) {
        // Restores the latest saved values, which a refresh may have replaced during the wait, and
        // then lets the caller handle the error.
        ApplySavedValues();
        throw;
    }
    m_savedValues = request;
    if (!isRenamed) co_return;
    // Reached after a successful rename: at a price of 500, the village's count changes by -500.
    village->ChangeResourceCountClient(type, -cost, ResourceChangeReason::Clan);
    // Without this, the next save would take the same name for another rename and charge for it
    // again.
    m_model.NameAtServer = name;
}

Task<> CurrentClanController::DistributeGold(ClanRecords::ClanBankTransactionDto gifts, Token token) {
    co_await OwnClans()->DistributeGold(std::move(gifts), token);
    // The transfer alters the balance and the log, and both are loaded again.
    co_await RefreshTreasury(token);
}

Task<> CurrentClanController::LeaveFromClan(Token token) {
    co_await OwnClans()->LeaveFromClan(std::move(token));
    // Skipped if the request throws, so a player who couldn't leave still sees the clan.
    ClearClan();
}

}
