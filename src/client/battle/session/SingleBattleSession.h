/*
 * Declares the session for battles without a host: LocalBattleSession runs the battle, and
 * IBattleSessionClient is what screens see of it. The class adds the input controller and the
 * respawn controller for the local player, and answers the screens' questions from them. Actions
 * that only matter to a host do nothing here.
 */
#pragma once

#include "arena/session/LocalBattleSession.h"
#include "client/IBattleSessionClient.h"
#include "client/input/InputController.h"

/// A battle that runs on this device, with the local player.
class SingleBattleSession : public LocalBattleSession, public IBattleSessionClient {
public:
    explicit SingleBattleSession(base::Ref<const BattleSessionSettings> settings);
    ~SingleBattleSession() override;

    void GameBegin() override;
    void GameEnd() override;

    // Both slot queries ask the controller that TickBattle updates, so they are only meaningful
    // between GameBegin and GameEnd.
    bool IsAnyRespawnSlotAvailable(int32_t accountID) const override {
        return m_respawnControllerClient->IsAnyRespawnSlotAvailable(accountID);
    }
    int32_t GetFreeRespawnSlot(int32_t accountID) const override {
        return m_respawnControllerClient->GetFreeRespawnSlot(accountID);
    }
    // The same object as RespawnControllerClient(), but seen through its base class.
    base::Ptr<RespawnControllerBase> RespawnController() const override { return m_respawnControllerClient; }

    // For screens.
    ::RespawnControllerClient& RespawnControllerClient() const override { return *m_respawnControllerClient; }
    base::Ptr<::InputController> InputController() const override { return m_inputController; }
    void ActivateGlyph(ZR_Core::Glyph& glyph, const GlyphActivateDesc& activateDesc) override;
    void SetCharacterSurrender(SessionInfoPlayer& player, bool isSurrendered) override;
    void SetAccountRateType(SessionInfoPlayer& player, ZR_Core::RateAccountType rateType) override;
    void SendAccountRates(BXList<ZR_Core::RateAccountDesc>) override {} // only needed online
    void ActivateMapAction(MapAction&) override {}                      // only needed online
    void SelectBattleSmiley(const ZR_Core::BattleMessageDesc& message) override;
    void LeaveBattle(SessionInfoPlayer& player) override;

protected:
    // Overrides must call this version, or reserved slots are never released.
    void TickBattle() override;
    /// Sends a bot's next hero into the battle, and updates the respawn slots that screens show.
    void OnRespawnPlayer(SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) override;

private:
    // Both controllers are created with the session and never replaced, so screens get the same
    // objects throughout. GameBegin initializes them, and GameEnd takes them down.
    const base::Ref<::InputController> m_inputController;
    const base::Ref<::RespawnControllerClient> m_respawnControllerClient;
};
