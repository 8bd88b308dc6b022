/*
 * Connects a battle on this device with the player's input and screens. GameBegin and GameEnd set
 * up and take down the input and respawn controllers around the base session, and TickBattle keeps
 * the respawn timers going. The screens' actions go straight to the battle's own controllers,
 * since there is no host to ask.
 */
#include "client/battle/session/SingleBattleSession.h"

#include "app/profile/Profile.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/effects/fatality/FatalityController.h"

SingleBattleSession::SingleBattleSession(base::Ref<const BattleSessionSettings> settings)
    : LocalBattleSession(std::move(settings)), m_inputController(base::Make<::InputController>(*BattleController)),
      m_respawnControllerClient(base::Make<::RespawnControllerClient>()) {
    BattleController->FatalityController->FatalityEnabled =
        Profile::Instance().MiscSettings.AccountExtra.FatalityEnabled;
}

SingleBattleSession::~SingleBattleSession() = default;

void SingleBattleSession::GameBegin() {
    SetLocalPlayerSessionState(SessionInfoPlayer::State::Loaded);
    // The local player must have been added to the session by now, because the respawn controller
    // keeps a pointer to this info until DeInit.
    m_respawnControllerClient->Init(*BattleController, BattleSettings(), GetLocalPlayerSessionInfo());
    LocalBattleSession::GameBegin();
    m_inputController->Init(*this, BattleSettings());
}

void SingleBattleSession::GameEnd() {
    // Takes things down in the reverse order of GameBegin, so input stops while the battle it acts
    // on still exists.
    m_inputController->DeInit();
    LocalBattleSession::GameEnd();
    m_respawnControllerClient->DeInit();
}

void SingleBattleSession::TickBattle() {
    LocalBattleSession::TickBattle();
    // Runs after the battle's own tick, so the slots are checked against the timers of this tick.
    m_respawnControllerClient->Tick();
}

void SingleBattleSession::OnRespawnPlayer(SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) {
    m_inputController->SetNextPlayerToSpawn(player, character, slot, /*fromBot*/ true, /*changeSoulIfNeeded*/ false);
}

// ---- For screens

void SingleBattleSession::ActivateGlyph(ZR_Core::Glyph& glyph, const GlyphActivateDesc& activateDesc) {
    glyph.Activate(activateDesc);
}
void SingleBattleSession::SetCharacterSurrender(SessionInfoPlayer& player, bool isSurrendered) {
    SessionController->SetCharacterSurrender(player.AccountID, isSurrendered);
}
void SingleBattleSession::SetAccountRateType(SessionInfoPlayer& player, ZR_Core::RateAccountType rateType) {
    // The first account is the one that rates, the second the one that is rated.
    SessionController->SetAccountRateType(AccountID(), player.AccountID, rateType);
}
void SingleBattleSession::SelectBattleSmiley(const ZR_Core::BattleMessageDesc& message) {
    BattleController->BattleSmileyController->AddSmiley(message);
}
void SingleBattleSession::LeaveBattle(SessionInfoPlayer& player) { SessionController->SetLeaveBattle(player); }
