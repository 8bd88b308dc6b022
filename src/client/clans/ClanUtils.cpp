/*
 * Turns the outcome of clan requests into messages for the player, checks the texts and prices
 * that the player enters, and translates the clans' enumeration values. An awaited request that
 * fails is matched by exception type or by the reason in the service's answer, and a table gives
 * the message to show. TryClanRequest wraps HandleClanRequest and deals with the errors that the
 * latter lets through. The checks return a ClanError, which ShowError can turn into a message for
 * names and missing resources.
 */
#include "client/clans/ClanUtils.h"

#include "app/texts/ObsceneCensorManager.h"
#include "app/texts/StringExt.h"
#include "app/web/RequestFailure.h"
#include "base/Text.h"
#include "client/clans/ClanExceptions.h"
#include "client/connection/WebRequestControllerBase.h"
#include "client/village/MissingMoney.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "logging/AotLog.h"
#include "ui/boards/UIMessageBoard.h"

namespace ZR_Client::Clans {

using Aldermoor::Logging::AotLog;
using ClanRecords::Failure;
using Duskel::Async::Task;
using Board = UIMessageBoardType;

// ---- Error responses

template <class E> static bool Is(const ClanException& error) { return dynamic_cast<const E*>(&error); }

// Matched by dynamic_cast, so a row also covers classes derived from its exception. The first
// match wins: a derived class that needs its own message must stand above its base.
static constexpr struct {
    bool (*Is)(const ClanException& error);
    Board Shown;
} Refusals[] = {
    {Is<AlreadyInClanException>, Board::AlreadyInClan},
    {Is<PlayerInClanException>, Board::CanNotJoinToClan},
    {Is<NotInClanException>, Board::NotInClan},
    {Is<ClanNotFoundException>, Board::ClanNotFound},
    {Is<InviteNotFoundException>, Board::InviteNotFound},
    {Is<MemberNotFoundException>, Board::MemberNotFound},
    {Is<NotHaveRequiredRolesException>, Board::NotHaveRequiredRoles},
    {Is<ClanNotEmptyException>, Board::ClanIsNotEmpty},
};
// Several reasons may share a message, as NeedWait and JoinRequestUnanswered do. A reason without
// a row shows nothing, and `onClosed` isn't called for it.
static constexpr struct {
    Failure Reason;
    Board Shown;
} Failures[] = {
    {Failure::PlayerIsNotFound, Board::PlayerIsNotFound},
    {Failure::PlayerIsAlreadyInClan, Board::AlreadyInClan},
    {Failure::ClanIsNotFound, Board::ClanNotFound},
    {Failure::ClanIsClosed, Board::ClanIsClosed},
    {Failure::ClanIsFull, Board::ClanIsFull},
    {Failure::ClanIsNotEmpty, Board::ClanIsNotEmpty},
    {Failure::InviteIsNotFound, Board::InviteNotFound},
    {Failure::InviteAlreadyExists, Board::InviteAlreadyExists},
    {Failure::RankIsOutOfRange, Board::ClanRankIsOutOfRange},
    {Failure::NotEnoughTrophies, Board::ClanNotEnoughTrophies},
    {Failure::NeedWait, Board::ClanNeedWait},
    {Failure::JoinRequestUnanswered, Board::ClanNeedWait},
    {Failure::Blocked, Board::FailedToAddFriendBlacklisted},
};

static void Show(Board board, const Handler<>& onClosed, MessageBoardArgs args = {}) {
    // Captures a copy of the handler, because the button is pressed long after this function and
    // its caller's reference are gone.
    const auto close = [onClosed] {
        // Hidden before the callback runs. In the other order, a message that the callback opens
        // on the same board would be closed at once.
        UIMessageBoard::Instance().HidePanel();
        onClosed.SafeInvoke();
    };
    UIMessageBoard::Instance().ShowMessage(board, {.FirstButtonCallback = close, .Args = std::move(args)});
}

/// Shows the player why the request failed, except for PlayerIsNotInClan.
static void ShowFailure(const ClanResponseException& error, const Handler<>& onClosed) {
    AotLog::Warning("The clan service has rejected a request: {Reason}", error.Message());
    // The answer may be a quoted JSON string: "ClanIsFull" with its quotes becomes the bare name,
    // which the enumeration can parse.
    const auto reason = base::TryParseEnum<Failure>(base::Trim(base::Replace(error.Message(), "\"", "")));
    // An answer that names no known reason still gets the general message, so the player isn't
    // left without an explanation.
    if (!reason) return Show(Board::ClanException, onClosed);
    for (const auto& row : Failures)
        if (row.Reason == *reason) Show(row.Shown, onClosed);
}

static void ShowValidationErrors(const ClanValidationException& error, const Handler<>& onClosed) {
    const auto errors = JsonSerializer::FromJson<ClanRecords::ValidationErrors>(error.Message());
    // With no errors to list there is no message to close, so the callback runs right away and the
    // screen can carry on.
    if (errors.Errors.empty()) return onClosed.SafeInvoke();
    AotLog::Error("{Errors}", errors.ToString());
    Show(Board::InvalidSymbolsError, onClosed, {errors.ToString()});
}

Task<bool> ClanUtils::HandleClanRequest(Task<> request, Handler<> onClosed) {
    try {
        // The result doesn't wait for the player: after a refusal, false is returned while the
        // message may still be open. What must follow the closing belongs in `onClosed`.
        co_await std::move(request);
        co_return true;
    } catch (const ClanValidationException& error) {
        ShowValidationErrors(error, onClosed);
    } catch (const ClanResponseException& error) {
        ShowFailure(error, onClosed);
    } catch (const ClanException& error) {
        const auto* row = std::ranges::find_if(Refusals, [&](const auto& refusal) { return refusal.Is(error); });
        // Rethrows the same exception with its own type, so that callers such as TryClanRequest
        // can still tell the errors apart.
        if (row == std::end(Refusals)) throw;
        Show(row->Shown, onClosed);
    }
    co_return false;
}

Task<bool> ClanUtils::TryClanRequest(Task<> request, Handler<> onClosed) {
    try {
        // `onClosed` is copied, not moved, because the general message below may still need it.
        co_return co_await HandleClanRequest(std::move(request), onClosed);
    } catch (const ResponseCodeException&) {
        // This handler stands before the general one, so such an error reaches the message below
        // without being tested by IsRequestFailure.
        AotLog::Error(std::current_exception(), "The clan service has rejected a request for an unknown reason.");
    } catch (...) {
        // Ends without a message and without calling `onClosed`, so a caller can rely only on the
        // returned false here.
        if (ZR_Client::IsRequestFailure(std::current_exception())) co_return false;
        AotLog::Error(std::current_exception(), "A request to the clan service failed.");
    }
    Show(Board::ClanException, onClosed);
    co_return false;
}

// ---- Texts of clans

ClanError ClanUtils::AppropriateClanName(std::string_view name) {
    // The first check that fails decides the error. A name with spaces at both ends that passes
    // this line is reported for the space at the beginning.
    if (ClanRecords::ClanNameInvalid(name)) return ClanError::WrongClanName;
    if (name.starts_with(' ')) return ClanError::WrongClanNameWhiteSpaceAtTheBeginning;
    if (name.ends_with(' ')) return ClanError::WrongClanNameWhiteSpaceAtTheEnd;
    return ObsceneCensorManager::Instance().HasBadWords(name) ? ClanError::WrongClanNameObsceneWords : ClanError::None;
}
ClanError ClanUtils::AppropriateClanMessage(std::string_view text) {
    return ClanRecords::ContainsForbiddenSymbols(text) ? ClanError::WrongClanMessage : ClanError::None;
}

static ClanError CheckNameAndCost(std::string_view name, ResourceType type, int32_t cost) {
    const ClanError error = ClanUtils::AppropriateClanName(name);
    // A bad name hides a lack of money: the price is looked at once the name is fine.
    if (error != ClanError::None) return error;
    const auto& village = Village();
    return village.HasResourceCount(type, cost) ? ClanError::None : ClanError::NotEnoughMoney;
}
ClanError ClanUtils::CanCreateClan(const ClanCreateModel& model) {
    return CheckNameAndCost(*model.Name, model.CreateClanResourceType, model.CreateClanCost);
}
ClanError ClanUtils::CanRenameClan(const CurrentClanModel& model) {
    return CheckNameAndCost(*model.Name, model.RenameResourceType, model.RenameCost);
}

void ClanUtils::ShowError(ClanError error, ResourceType type, int32_t cost, const std::string& source, Handler<> pay) {
    static constexpr std::pair<ClanError, Board> Mistakes[] = {
        {ClanError::WrongClanName, Board::WrongClanName},
        {ClanError::WrongClanNameWhiteSpaceAtTheBeginning, Board::WrongClanNameWhiteSpaceAtTheBeginning},
        {ClanError::WrongClanNameWhiteSpaceAtTheEnd, Board::WrongClanNameWhiteSpaceAtTheEnd},
        {ClanError::WrongClanNameObsceneWords, Board::WrongClanNameObsceneWords},
    };
    auto& boards = UIMessageBoard::Instance();
    // None and WrongClanMessage have no row and aren't NotEnoughMoney, so nothing is shown for
    // them. A caller that checks a clan message has to show that error itself.
    for (const auto& [nameError, board] : Mistakes)
        if (nameError == error) boards.ShowMessage(board);
    // Passes on the missing part, not the whole price: at a cost of 500 with 120 in the village,
    // it is 380.
    if (error == ClanError::NotEnoughMoney)
        ShowNotEnoughResourceMessage(type, cost - Village().GetResourceCount(type), source, std::move(pay));
}

// ---- Names of values

template <class E> static std::string TranslateValue(const char* prefix, E value) {
    // The key is built from the value's name, so Open with the prefix "invite_policy_" gives
    // "invite_policy_open". Renaming an enumeration value therefore requires renaming its text as
    // well.
    return StringExt::Translate(prefix + base::ToLower(base::EnumText(value)));
}
std::string TranslateUtils::Translate(ClanRecords::ClanInvitePolicyDto policy) {
    return TranslateValue("invite_policy_", policy);
}
std::string TranslateUtils::TranslateColored(ClanRecords::ClanInvitePolicyDto policy) {
    return TranslateValue("invite_policy_colored_", policy);
}
// Ranks have no prefix, so the key is just the name in lower case, such as "coleader".
std::string TranslateUtils::Translate(ClanRankType rank) { return TranslateValue("", rank); }
std::string TranslateUtils::Translate(ClanRecords::ClanBankTransferType type) {
    return TranslateValue("clan_treasure_log_", type);
}
std::string TranslateUtils::Translate(ClanRecords::ClanActivity activity) {
    return TranslateValue("clan_activity_", activity);
}

}
