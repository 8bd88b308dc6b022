#pragma once

#include "client/battle/session/RespawnControllerClient.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleMessages.h"
#include "game/effects/Abilities.h"

class InputController;
class MapAction;

/// The battle as screens need it, whether it runs here or on a host.
struct IBattleSessionClient {
    virtual ~IBattleSessionClient() = default;
    /// The ID of the battle on its host, or -1 if it runs on this device.
    virtual int32_t BattleID() const { return -1; }
    virtual ::RespawnControllerClient& RespawnControllerClient() const = 0;
    /// Null before the battle has started.
    virtual base::Ptr<::InputController> InputController() const = 0;
    virtual void ActivateGlyph(ZR_Core::Glyph& glyph, const GlyphActivateDesc& activateDesc) = 0;
    virtual void SetCharacterSurrender(SessionInfoPlayer& player, bool isSurrendered) = 0;
    /// Rates another player of this battle.
    virtual void SetAccountRateType(SessionInfoPlayer& player, ZR_Core::RateAccountType rateType) = 0;
    /// Called by SetAccountRateType in online battles. Saves the ratings, to send them to the village host later.
    virtual void SendAccountRates(BXList<ZR_Core::RateAccountDesc> ratings) = 0;
    /// Sends teammates a signal on the map.
    virtual void ActivateMapAction(MapAction& mapAction) = 0;
    virtual void SelectBattleSmiley(const ZR_Core::BattleMessageDesc& message) = 0;
    virtual void LeaveBattle(SessionInfoPlayer& player) = 0;
};
