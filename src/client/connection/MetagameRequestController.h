#pragma once

#include "client/connection/ApiGateway.h"
#include "client/connection/WebRequestControllerBase.h"
#include "game/data/records/EquipmentRecords.h"
#include "village/session/VillageSessionBase.h"

namespace ZR_Client {

/// What the metagame service does without the village's host. ResponseCodeException says no.
class MetagameRequestController final : public WebRequestControllerBase {
public:
    static constexpr int32_t MinLevelForClanAccess = 5; ///< of his village
    using Token = base::CancellationToken;

    std::string Url() const override { return ApiGateway::Url("metagame"); }

    Task<bool> AccountIsOnline(int32_t accountId, Token token);
    Task<bool> PlayerHasAccessToClans(int32_t accountId, Token token);

    // The battle group. Who has left it already is no error.
    Task<void> SetBattleGroupAdmin(int32_t accountId, Token token);
    Task<void> ExpelBattleGroupMember(int32_t accountId, Token token);
    Task<void> RejectIncomingBattleGroupInvite(int32_t inviterAccountId, int32_t battleGroupId, Token token);
    Task<void> RecallOutcomingBattleGroupInvite(int32_t destAccountId, Token token);

    Task<ExchangeResult> ExchangeResources(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to,
                                           Token token);
    /// Begins to enchant an item.
    Task<ZR_Core::GlyphSlotResponse> SpellEquipment(int32_t equipmentItemId, CharacterEffectType glyphType,
                                                    int32_t existingSlotIndex, Token token);
    /// The player takes one of the effects that came up.
    Task<ZR_Core::GlyphSlotResponse> ConfirmSpellEquipment(int32_t equipmentItemId, int32_t optionSlotIndex,
                                                           Token token);

private:
    Task<void> PostToMember(std::string action, int32_t accountId, Token token);
};

}

namespace ZR_Client::Controllers {

struct CountryData {
    std::string Code, Name, RegionGroup;
    RECORD(CountryData)
    static CountryData Default() { return {"de", "Germany", "Europe"}; }
};

/// The countries of the world, and that of the player.
class CountriesController final : public WebRequestControllerBase {
public:
    std::string Url() const override { return ApiGateway::Url("metagame/countries"); }

    std::optional<BXList<CountryData>> Countries; ///< once they were asked for
    CountryData CurrentCountry;

    Task<BXList<CountryData>> GetCountries(base::CancellationToken token);
    /// The default one when nobody knows.
    Task<void> GetCurrentCountry(base::CancellationToken token);
};

}
