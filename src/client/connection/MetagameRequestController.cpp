/*
 * Turns calls into requests to the web service and converts the answers into values. Ids go into
 * the path, while exchanging and enchanting send named parameters; the caller's token is passed on
 * with each request. Most errors reach the caller, but PostMemberAction and GetCurrentCountry
 * handle some themselves. CountriesController also keeps its answers in its public fields, so
 * later readers need no request.
 */
#include "client/connection/MetagameRequestController.h"

#include "app/web/ConnectionException.h"
#include "base/Describe.h"
#include "base/Format.h"
#include "game/data/metagame/GroupsAndMail.h"

namespace ZR_Client {

using base::Format;
using Duskel::Async::Task;
using namespace ZR::MetagameService;
using ZR_Core::GlyphSlotResponse;

static constexpr const char* PutMethod = "PUT";
static constexpr int64_t NotFound = 404;

Task<bool> MetagameRequestController::AccountIsOnline(int32_t accountId, Token token) {
    co_return (co_await GetRequest<AccountStatus>(Format("/sessions/is-online/{0}", accountId), token)).IsOnline;
}

Task<bool> MetagameRequestController::PlayerHasAccessToClans(int32_t accountId, Token token) {
    const auto player = co_await GetRequest<PlayerInfoDto>(Format("/player/{0}", accountId), token);
    // The minimum itself is enough: a village of level 5 has access, one of level 4 doesn't.
    co_return player.VillageLevel >= MinLevelForClanAccess;
}

// The action is taken by value because the callers return the task without awaiting it. A
// reference to their temporary string would dangle by the time the coroutine resumes. For "expel"
// and account 7, the path is /battle-group/expel/7.
Task<> MetagameRequestController::PostMemberAction(std::string action, int32_t accountId, Token token) {
    try {
        co_await Request(Format("/battle-group/{0}/{1}", action, accountId), PostMethod, {}, token);
    } catch (const ResponseCodeException& error) {
        if (error.ResponseCode() != NotFound) throw; // NotFound: the member has already left
    }
}
Task<> MetagameRequestController::SetBattleGroupAdmin(int32_t accountId, Token token) {
    return PostMemberAction("set-admin", accountId, token);
}
Task<> MetagameRequestController::ExpelBattleGroupMember(int32_t accountId, Token token) {
    return PostMemberAction("expel", accountId, token);
}

Task<> MetagameRequestController::RejectIncomingBattleGroupInvite(int32_t inviterAccountId, int32_t battleGroupId,
                                                                  Token token) {
    // Unlike in PostMemberAction, a NotFound answer reaches the caller here, and also when an
    // invitation is recalled.
    co_await DeleteRequest(Format("/battle-group/invite/reject-incoming/{0}/{1}", inviterAccountId, battleGroupId),
                           token);
}
Task<> MetagameRequestController::RecallOutcomingBattleGroupInvite(int32_t destAccountId, Token token) {
    co_await DeleteRequest(Format("/battle-group/invite/recall-outcoming/{0}", destAccountId), token);
}

/// The answer is the name of an enum value in quotes.
Task<ExchangeResult> MetagameRequestController::ExchangeResources(int32_t amount, CraftingCurrencyType from,
                                                                  CraftingCurrencyType to, Token token) {
    const Response response = co_await Request(
        "/player/exchange-resources", PutMethod, {}, token,
        {{"amount", base::ToText(amount)}, {"from", base::EnumText(from)}, {"to", base::EnumText(to)}});
    // This is only a view, so the response has to stay in its variable until the name has been
    // parsed and, if necessary, reported.
    const std::string_view name = response.Text();
    // Cuts off the first and last character without checking that they are quotes: "Abc" with its
    // quotes has 5 characters, so 3 are taken from position 1. Shorter texts are left whole,
    // because substr would throw for an empty one.
    const auto result = base::TryParseEnum<ExchangeResult>(name.size() < 2 ? name : name.substr(1, name.size() - 2));
    // Callers that handle only ResponseCodeException don't catch this one.
    if (!result) throw ConnectionException(Format("Unknown result {0}.", name));
    co_return *result;
}

Task<GlyphSlotResponse> MetagameRequestController::SpellEquipment(int32_t equipmentItemId,
                                                                  CharacterEffectType glyphType,
                                                                  int32_t existingSlotIndex, Token token) {
    co_return GetFromRequest<GlyphSlotResponse>(
        co_await Request("/player/start-item-enchantment", PutMethod, {}, token,
                         {{"equipmentItemId", base::ToText(equipmentItemId)},
                          {"glyphType", base::EnumText(glyphType)},
                          {"existingSlotIndex", base::ToText(existingSlotIndex)}}));
}

// Follows SpellEquipment for the same item; optionSlotIndex selects among the effects offered
// there.
Task<GlyphSlotResponse> MetagameRequestController::ConfirmSpellEquipment(int32_t equipmentItemId,
                                                                         int32_t optionSlotIndex, Token token) {
    co_return GetFromRequest<GlyphSlotResponse>(co_await Request(
        "/player/apply-item-enchantment", PutMethod, {}, token,
        {{"equipmentItemId", base::ToText(equipmentItemId)}, {"optionSlotIndex", base::ToText(optionSlotIndex)}}));
}

}

namespace ZR_Client::Controllers {

using Duskel::Async::Task;

DESCRIBE(CountryData, Code, Name, RegionGroup)

Task<BXList<CountryData>> CountriesController::GetCountries(base::CancellationToken token) {
    // If the request throws, Countries stays empty and the next call tries again. Calls that
    // overlap before the first answer each send a request.
    if (!Countries)
        Countries = co_await GetRequest<BXList<CountryData>>("", token, /*parameters*/ {}, Authorization::None);
    co_return *Countries;
}

Task<> CountriesController::GetCurrentCountry(base::CancellationToken token) {
    try {
        CurrentCountry = co_await GetRequest<CountryData>("/current", token);
    } catch (const ConnectionException&) {
        CurrentCountry = CountryData::Default();
    } catch (const ResponseCodeException& error) {
        // The caller isn't told about the error: after 404 it finds the default, after 500 the
        // previous value.
        if (error.ResponseCode() == NotFound) CurrentCountry = CountryData::Default(); // other errors don't change it
    }
}

}
