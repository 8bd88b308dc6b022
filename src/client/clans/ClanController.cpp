/*
 * Sends clan requests over HTTP, turns refusals into clan exceptions, and keeps a local copy of
 * the player's clan, its chat and its outgoing invitations. A request typically passes through
 * HandleRefusals, which looks up the status code in a table made for that request and throws the
 * matching exception. Stored data is assigned after the awaited answer, so a refused request
 * doesn't overwrite the value it was meant to replace. CurrentClan changes only through SetClan,
 * which also drops data belonging to the previous clan. Between Init and DeInit, update messages
 * start ReloadClan, which runs one load at a time.
 */
#include "client/clans/ClanController.h"

#include "app/web/RequestFailure.h"
#include "base/Describe.h"
#include "client/clans/ClanExceptions.h"
#include "client/clans/ClanUtils.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/PlayersVillage.h"
#include "logging/AotLog.h"
#include "protocol/metagame/ClanCommands.h"

namespace ZR_Client::Controllers {

using namespace Clans;
using namespace ZR::MetagameService::Clans;
using base::Format;
using Duskel::Async::Task;
using enum base::HttpStatusCode;

DESCRIBE(ClanController::OutgoingInvite, Base<ClanInviteOfPlayerDto>, AccountId)

static constexpr const char* PatchMethod = "PATCH";
static constexpr const char* AllClansPath = "/"; // the list of all clans

// The paths given to the request functions, such as "/current", are relative to this address.
std::string ClanController::Url() const { return ApiGateway::Url("metagame/clans"); }

// ---- The meaning of error responses

namespace {
// The meaning of this status depends on the request, so there is no shared exception for it:
// CreateRefusals reads it as already being in a clan, TransferRefusals as a missing member.
constexpr int64_t Unprocessable = 422;

// Links one status code to the function that throws its exception. Throw may also return normally,
// which means that it doesn't recognise the reason; HandleRefusals then carries on with the
// search.
struct RefusalHandler {
    int64_t Code;
    void (*Throw)(const ResponseCodeException& refusal);
};
// For refusals whose status code says enough; the body is ignored.
template <class E> void Throw(const ResponseCodeException&) { throw E(); }
// For refusals whose reason is in the body. The text is copied into the exception as its message.
template <class E> void ThrowText(const ResponseCodeException& refusal) { throw E(std::string(refusal.BodyText())); }

/// Clients can't read the body of a response to DELETE, so the service repeats it in this header.
std::string BodyCopy(const ResponseCodeException& refusal) {
    // Without the header the result is empty. Leaving a clan then fails with the original
    // exception, while rejecting a join request gives a ClanResponseException with an empty
    // message.
    const std::string* copy = refusal.Response.Headers.Find("X-Body-Copy");
    return copy ? *copy : "";
}

/// One of the lists below, such as LeaveRefusals.
struct RefusalHandlers {
    // Implicit on purpose: an array such as JoinRefusals can be passed directly to HandleRefusals,
    // and N gives its length.
    template <size_t N>
    constexpr RefusalHandlers(const RefusalHandler (&handlers)[N]) : First(handlers), Last(handlers + N) {}
    // Points into the array without copying it. HandleRefusals reads it after the request has
    // finished, so the array must outlive the task; the lists below do, because they are constants
    // at namespace scope.
    const RefusalHandler* First;
    const RefusalHandler* Last;
    const RefusalHandler* begin() const { return First; }
    const RefusalHandler* end() const { return Last; }
};
// The body has the validation errors, so it is passed on as the message.
constexpr RefusalHandler Invalid{int64_t(BadRequest), ThrowText<ClanValidationException>};
constexpr RefusalHandler NoRole{int64_t(Forbidden), Throw<NotHaveRequiredRolesException>};
// NotInClan and NoSuchMember both stand for 404, so a list has just one of them: NoSuchMember
// where the path names a member, NotInClan where 404 is about the player's own clan. In a list
// with both, the first would win.
constexpr RefusalHandler NotInClan{int64_t(NotFound), Throw<NotInClanException>};
constexpr RefusalHandler NoSuchMember{int64_t(NotFound), Throw<MemberNotFoundException>};
constexpr RefusalHandler Failed{Unprocessable, ThrowText<ClanResponseException>};

constexpr RefusalHandler ClanRefusals[] = {{int64_t(NotFound), Throw<ClanNotFoundException>}};
constexpr RefusalHandler OwnClanRefusals[] = {NotInClan};
constexpr RefusalHandler CreateRefusals[] = {Invalid, {Unprocessable, Throw<AlreadyInClanException>}};
constexpr RefusalHandler JoinRefusals[] = {Failed};
// The second handler throws only for ClanIsNotEmpty. For another reason it returns, and the caller
// gets the original ResponseCodeException. The reason comes from the header because leaving is a
// DELETE request.
constexpr RefusalHandler LeaveRefusals[] = {NotInClan, {Unprocessable, [](const ResponseCodeException& refusal) {
                                                            if (BodyCopy(refusal) == "ClanIsNotEmpty")
                                                                throw ClanNotEmptyException();
                                                        }}};
constexpr RefusalHandler ChangeRefusals[] = {Invalid, NoRole, NotInClan};
constexpr RefusalHandler RankRefusals[] = {NoRole, NoSuchMember, Failed};
constexpr RefusalHandler ExpulsionRefusals[] = {NoRole, NoSuchMember};
constexpr RefusalHandler InviteListRefusals[] = {NoRole, NotInClan};
constexpr RefusalHandler TransferRefusals[] = { // of gold or leadership, to a player who may just have left
    NoRole,
    NotInClan,
    {Unprocessable, Throw<MemberNotFoundException>}};
/// PlayerIsAlreadyInClan is about the player who is being invited or admitted, not about this client's player.
void ThrowInvitationRefusal(const ResponseCodeException& refusal) {
    // Searches for the name instead of comparing the whole body, so text around it doesn't matter.
    // A body without it becomes the message of a ClanResponseException.
    if (refusal.BodyText().find("PlayerIsAlreadyInClan") != std::string_view::npos) throw PlayerInClanException();
    ThrowText<ClanResponseException>(refusal);
}
constexpr RefusalHandler InvitationRefusals[] = {NoRole, NotInClan, {Unprocessable, ThrowInvitationRefusal}};
constexpr RefusalHandler RejectionRefusals[] = {
    NoRole, NotInClan, {Unprocessable, [](const ResponseCodeException& refusal) {
                            // Rejecting is a DELETE request, so the reason is taken from the
                            // header copy, unlike in ThrowInvitationRefusal, which reads the body.
                            throw ClanResponseException(BodyCopy(refusal));
                        }}};
constexpr RefusalHandler InviteRemovalRefusals[] = {{int64_t(NotFound), Throw<InviteNotFoundException>}};
constexpr RefusalHandler JoinRequestRefusals[] = {{int64_t(Forbidden), Throw<InvalidClanOperationException>},
                                                  {Unprocessable, Throw<InvalidClanOperationException>}};

/// Errors without a handler are thrown unchanged.
template <class T> Task<T> HandleRefusals(Task<T> answer, RefusalHandlers handlers) {
    // The answer has to be awaited inside the try block. If the task were only returned, its
    // exception would surface in the caller and the handlers would never see it.
    try {
        co_return co_await std::move(answer);
    } catch (const ResponseCodeException& refusal) {
        // Handlers are tried in order, and the first one that throws ends the search. For example,
        // a 404 with LeaveRefusals throws NotInClanException from the first entry.
        for (const RefusalHandler& handler : handlers)
            if (handler.Code == refusal.ResponseCode()) handler.Throw(refusal);
        // Reached if no handler has the code, or if those that have it returned without throwing.
        throw;
    }
}
/// Returns no value if nothing was found.
template <class T> Task<std::optional<T>> IfFound(Task<T> answer) {
    try {
        co_return co_await std::move(answer);
    } catch (const ResponseCodeException& refusal) {
        // Only 404 counts as "nothing found". Other codes go on to the caller, or to
        // HandleRefusals if it wraps this task.
        if (refusal.ResponseCode() != int64_t(NotFound)) throw;
    }
    co_return std::nullopt;
}
}

// ---- While the player is in their village

void ClanController::Init(Token session) {
    // Stored before subscribing, because a reload started by a message uses this token.
    m_session = std::move(session);
    m_subscriptions.Add(ZR_MultiplayerCore::CmdUpdateClan::EventExecute,
                        [this](const auto& update) { OnClanUpdated(update->UpdateKind); });
}
// Ends the subscription only. The stored clan stays, and a reload that is already running isn't
// stopped here.
void ClanController::DeInit() { m_subscriptions.Clear(); }

/// One action often causes several of these messages. All that arrive while the clan is loading cause one more reload.
void ClanController::OnClanUpdated(ClanUpdateKind kind) {
    // Other kinds of update don't cause a reload.
    if (kind != ClanUpdateKind::Clan && kind != ClanUpdateKind::Members) return;
    // Set even during a reload: the loop in ReloadClan checks this flag again before it ends.
    m_isOutdated = true;
    if (!m_isReloading) ReloadClan();
}
Duskel::Async::FireAndForget ClanController::ReloadClan() {
    // Set before the first co_await, so that a message arriving during the load can't start a
    // second loop.
    m_isReloading = true;
    // The flag is cleared before loading, not after. A message that arrives during the load sets
    // it again and causes another pass; clearing it afterwards would lose that change. For
    // example, three messages during one load lead to one more load.
    while (std::exchange(m_isOutdated, false)) {
        try {
            // Read before the load, because GetCurrentClan may replace or remove the chat.
            const std::optional<int32_t> channel = ChatChannelId();
            co_await GetCurrentClan(m_session);
            // GetCurrentClan raises the event before it loads the chat.
            if (ChatChannelId() != channel) EventOnClanRefresh.SafeInvoke();
        } catch (...) {
            // Nothing may escape from the loop: m_isReloading would stay true, and later messages
            // would never start a reload. Failed requests are expected and aren't logged.
            if (!ZR_Client::IsRequestFailure(std::current_exception()))
                Aldermoor::Logging::AotLog::Warning(std::current_exception(), "Failed to update the clan.");
        }
    }
    m_isReloading = false;
}

Duskel::Async::FireAndForget ClanController::SendInvite(int32_t accountId) {
    // The braces make an InviteToClanRequest, which selects the other overload. The invitation is
    // recorded only if the request succeeded.
    if (!co_await ClanUtils::TryClanRequest(SendInvite({accountId}, m_session), /*onClosed*/ nullptr)) co_return;
    OutgoingInvite sent;
    // Only the account is known here, so the other fields keep their defaults until
    // GetCurrentClanInvites replaces the list. The account is what HasActiveOutcomingInvite
    // compares.
    sent.AccountId = accountId;
    OutgoingInvites.Add(std::move(sent));
}

// ---- The player's clan

/// If the player has changed clans, also removes the chat and the invitations of the previous clan.
void ClanController::SetClan(std::optional<ClanDto> clan) {
    // Must run before CurrentClan is overwritten, since it compares the old and new Ids. A reload
    // of the same clan, say Id 7 after Id 7, keeps the chat and invitations; going from 7 to 9, or
    // to no clan, clears them.
    if (!clan || !CurrentClan || clan->Id != CurrentClan->Id) {
        CurrentChat = std::nullopt;
        OutgoingInvites.Clear();
    }
    CurrentClan = std::move(clan);
}
Task<> ClanController::EnterClan(ClanDto clan, Token token) {
    SetClan(std::move(clan));
    // The player is already in the clan at this point, so a failure to load the chat is logged and
    // not reported as a failure to create or join.
    try {
        co_await GetCurrentClanChat(std::move(token));
    } catch (const base::Exception&) {
        Aldermoor::Logging::AotLog::Warning(std::current_exception(), "Failed to load the new clan's chat.");
    }
    // Raised after the attempt to load the chat, so listeners find the chat already there if it
    // could be loaded.
    EventOnClanRefresh.SafeInvoke();
}

Task<> ClanController::LoadConfiguration(Token token) {
    ConfigurationData =
        co_await GetRequest<ClanConfigurationData>("/configuration", std::move(token), {}, Authorization::None);
}
Task<std::optional<ClanDto>> ClanController::GetCurrentClan(Token token) {
    // A 404 means that the player has no clan, and SetClan then clears the stored one. Other
    // errors are thrown before SetClan is called. The token is copied because the chat request
    // needs it too.
    SetClan(co_await IfFound(GetRequest<ClanDto>("/current", token)));
    // Listeners are told before the chat arrives, so CurrentChat may still be empty after a change
    // of clan. ReloadClan raises the event again if the channel turns out to be different.
    EventOnClanRefresh.SafeInvoke();
    if (InClan()) co_await GetCurrentClanChat(token);
    co_return CurrentClan;
}
Task<> ClanController::GetCurrentClanChat(Token token) {
    // The assignment happens only after a successful answer; a refusal leaves the previous chat in
    // place.
    CurrentChat = co_await HandleRefusals(GetRequest<ClanChatDto>("/current/chat", std::move(token)), OwnClanRefusals);
}
Task<ClanMemberDto> ClanController::GetCurrentClanMember(Token token) {
    return HandleRefusals(GetRequest<ClanMemberDto>("/current/members/current", std::move(token)), OwnClanRefusals);
}
Task<ClanStartPageDto> ClanController::GetCurrentClanStartInfo(Token token) {
    return HandleRefusals(GetRequest<ClanStartPageDto>("/current/start", std::move(token)), OwnClanRefusals);
}
Task<> ClanController::LeaveFromClan(Token token) {
    co_await HandleRefusals(DeleteRequest("/current", std::move(token)), LeaveRefusals);
    // Runs only once the service has agreed, and also removes the chat and the outgoing
    // invitations.
    SetClan(std::nullopt);
    EventOnClanRefresh.SafeInvoke();
}

// ---- All clans

Task<BXList<DetailedClanDto>> ClanController::GetClans(Parameters parameters, Token token) {
    // No refusals are translated here; errors reach the caller as they are.
    return GetRequest<BXList<DetailedClanDto>>(AllClansPath, std::move(token), std::move(parameters));
}
Task<ClanDto> ClanController::GetClan(int32_t clanId, Token token) {
    return HandleRefusals(GetRequest<ClanDto>(Format("/{0}", clanId), std::move(token)), ClanRefusals);
}
Task<DetailedClanDto> ClanController::GetClanDetailed(int32_t clanId, Token token) {
    return HandleRefusals(GetRequest<DetailedClanDto>(Format("/{0}/detailed", clanId), std::move(token)), ClanRefusals);
}
Task<BXList<ClanMemberDto>> ClanController::GetClanMembers(int32_t clanId, Token token) {
    return HandleRefusals(GetRequest<BXList<ClanMemberDto>>(Format("/{0}/members", clanId), std::move(token)),
                          ClanRefusals);
}
Task<BXList<DetailedClanMemberDto>> ClanController::GetClanDetailedMembers(int32_t clanId, Token token) {
    return HandleRefusals(
        GetRequest<BXList<DetailedClanMemberDto>>(Format("/{0}/members/detailed", clanId), std::move(token)),
        ClanRefusals);
}
Task<ClanStartPageDto> ClanController::GetClanStartInfo(int32_t clanId, Token token) {
    return HandleRefusals(GetRequest<ClanStartPageDto>(Format("/{0}/start", clanId), std::move(token)), ClanRefusals);
}

Task<> ClanController::CreateClan(CreateClanRequest request, Token token) {
    // The token is copied, not moved, because EnterClan uses it afterwards.
    const Response answer = co_await HandleRefusals(Send(AllClansPath, PostMethod, request, token), CreateRefusals);
    co_await EnterClan(GetFromRequest<ClanDto>(answer), token);
}
Task<> ClanController::JoinClan(JoinToClanRequest request, Token token) {
    const Response answer = co_await HandleRefusals(Send("/current", PostMethod, request, token), JoinRefusals);
    // The code is 202 if the clan has to admit the player first.
    if (answer.Code == int64_t(Created)) co_await EnterClan(GetFromRequest<ClanDto>(answer), token);
}

// ---- Managing the player's clan

Task<> ClanController::ChangeClan(ModifyClanRequest request, Token token) {
    // Send writes the request as JSON before it returns, so the returned task doesn't refer to the
    // parameter, which is gone by the time the task is awaited.
    return HandleRefusals(Send("/current", PatchMethod, request, std::move(token)), ChangeRefusals);
}
Task<> ClanController::ChangeClanMemberRank(int32_t accountId, ClanMemberModifyDto rank, Token token) {
    return HandleRefusals(Send(Format("/current/members/{0}", accountId), PatchMethod, rank, std::move(token)),
                          RankRefusals);
}
Task<> ClanController::RemovePlayerFromClan(int32_t accountId, Token token) {
    // A 422 has no entry in this list and is thrown unchanged, unlike when changing a rank.
    return HandleRefusals(DeleteRequest(Format("/current/members/{0}", accountId), std::move(token)),
                          ExpulsionRefusals);
}
Task<> ClanController::TransferClanLeader(ChangeLeaderRequest request, Token token) {
    return HandleRefusals(Send("/current/members/leader", PostMethod, request, std::move(token)), TransferRefusals);
}
Task<ClanBankDto> ClanController::GetBank(Token token) {
    return HandleRefusals(GetRequest<ClanBankDto>("/current/bank", std::move(token)), OwnClanRefusals);
}
Task<> ClanController::DistributeGold(ClanBankTransactionDto transaction, Token token) {
    return HandleRefusals(Send("/current/bank/distributions", PostMethod, transaction, std::move(token)),
                          TransferRefusals);
}

// ---- Invitations and requests to join

Task<BXList<ClanInviteOfPlayerDto>> ClanController::GetClanInvites(Token token) {
    // A 404 gives an empty list, so callers needn't tell "none" from "not found".
    auto invites = co_await IfFound(GetRequest<BXList<ClanInviteOfPlayerDto>>("/invites", std::move(token)));
    co_return std::move(invites).value_or(BXList<ClanInviteOfPlayerDto>());
}
Task<ClanInviteDto> ClanController::GetClanInvites(int32_t accountId, Token token) {
    return HandleRefusals(GetRequest<ClanInviteDto>(Format("/invites/by-account/{0}", accountId), std::move(token)),
                          ClanRefusals);
}
Task<BXList<ClanController::OutgoingInvite>> ClanController::GetCurrentClanInvites(Token token) {
    // Replaces the whole list, including entries that SendInvite(accountId) added locally. The
    // caller gets a copy.
    OutgoingInvites = co_await HandleRefusals(GetRequest<BXList<OutgoingInvite>>("/current/invites", std::move(token)),
                                              InviteListRefusals);
    co_return OutgoingInvites;
}
Task<> ClanController::SendInvite(InviteToClanRequest request, Token token) {
    // Doesn't touch OutgoingInvites; the overload for menus adds the entry itself.
    return HandleRefusals(Send("/current/invites", PostMethod, request, std::move(token)), InvitationRefusals);
}
Task<bool> ClanController::AlreadyInvited(int32_t accountId, Token token) {
    try {
        // Only success matters; the invitation in the answer is discarded, and OutgoingInvites
        // isn't extended.
        co_await GetRequest<ClanInviteDto>(Format("/current/invites/by-account/{0}", accountId), std::move(token));
        co_return true;
    } catch (const ResponseCodeException& refusal) {
        // A 404 has two meanings here: with an empty body the invitation doesn't exist and the
        // result is false, with a text the question itself was refused.
        if (refusal.ResponseCode() != int64_t(NotFound)) throw;
        // If there is a text, it isn't the invitation that is missing. For example, the player isn't in a clan.
        if (!refusal.BodyText().empty()) ThrowText<ClanResponseException>(refusal);
    }
    // The service has no such invitation, so a local entry is outdated, for instance because it
    // was answered or withdrawn. Without this, HasActiveOutcomingInvite would keep returning true.
    OutgoingInvites.RemoveAll([=](const OutgoingInvite& invite) { return invite.AccountId == accountId; });
    co_return false;
}
Task<> ClanController::RemoveInvite(int64_t inviteId, Token token) {
    return HandleRefusals(DeleteRequest(Format("/invites/{0}", inviteId), std::move(token)), InviteRemovalRefusals);
}
Task<> ClanController::AcceptRequest(int64_t joinRequestId, Token token) {
    return HandleRefusals(
        Request(Format("/current/join-requests/accepted/{0}", joinRequestId), PostMethod, {}, std::move(token)),
        InvitationRefusals);
}
Task<> ClanController::RejectRequest(int64_t joinRequestId, Token token) {
    return HandleRefusals(DeleteRequest(Format("/current/join-requests/{0}", joinRequestId), std::move(token)),
                          RejectionRefusals);
}
Task<std::optional<bool>> ClanController::RequestWasAccepted(int64_t joinRequestId, Token token) {
    const auto answer =
        co_await HandleRefusals(IfFound(GetRequest<ClanJoinRequestResponseDto>(
                                    Format("/current/join-requests/accepted/{0}", joinRequestId), std::move(token))),
                                JoinRequestRefusals);
    // Three results: true for accepted, false for rejected, and no value while there is no answer.
    // Callers must not treat the last two alike.
    co_return answer ? std::optional(answer->Accepted) : std::nullopt;
}

}
