#pragma once

#include "client/connection/ApiGateway.h"
#include "client/connection/WebRequestControllerBase.h"
#include "game/data/records/EquipmentRecords.h"
#include "village/session/VillageSessionBase.h"

namespace ZR_Client {

/// Requests that are sent to the game's web service, and not as messages to the village host. They throw
/// ResponseCodeException if the service refuses them.
class MetagameRequestController final : public WebRequestControllerBase {
public:
    static constexpr int32_t MinLevelForClanAccess = 5; ///< of the player's village
    using Token = base::CancellationToken;

    std::string Url() const override { return ApiGateway::Url("metagame"); }

    Task<bool> AccountIsOnline(int32_t accountId, Token token);
    Task<bool> PlayerHasAccessToClans(int32_t accountId, Token token);

    // The battle group. The first two functions do nothing if the member has already left.
    Task<void> SetBattleGroupAdmin(int32_t accountId, Token token);
    Task<void> ExpelBattleGroupMember(int32_t accountId, Token token);
    Task<void> RejectIncomingBattleGroupInvite(int32_t inviterAccountId, int32_t battleGroupId, Token token);
    Task<void> RecallOutcomingBattleGroupInvite(int32_t destAccountId, Token token);

    Task<ExchangeResult> ExchangeResources(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to,
                                           Token token);
    /// Starts to enchant an item.
    Task<ZR_Core::GlyphSlotResponse> SpellEquipment(int32_t equipmentItemId, CharacterEffectType glyphType,
                                                    int32_t existingSlotIndex, Token token);
    /// Applies one of the offered effects.
    Task<ZR_Core::GlyphSlotResponse> ConfirmSpellEquipment(int32_t equipmentItemId, int32_t optionSlotIndex,
                                                           Token token);

private:
    Task<void> PostMemberAction(std::string action, int32_t accountId, Token token);
};

}

namespace ZR_Client::Controllers {

struct CountryData {
    std::string Code, Name, RegionGroup;
    RECORD(CountryData)
    static CountryData Default() { return {"de", "Germany", "Europe"}; }
};

/// The countries of the world, and the player's country.
class CountriesController final : public WebRequestControllerBase {
public:
    std::string Url() const override { return ApiGateway::Url("metagame/countries"); }

    std::optional<BXList<CountryData>> Countries; ///< set after the first request
    CountryData CurrentCountry;

    Task<BXList<CountryData>> GetCountries(base::CancellationToken token);
    /// Sets CurrentCountry: to the default if the service can't be reached or doesn't know the player's country. After
    /// other errors, it stays as it is.
    Task<void> GetCurrentCountry(base::CancellationToken token);
};

}
