#pragma once

#include "client/IBattleSessionClient.h"
#include "client/battle/session/IBattleHostConnection.h"
#include "client/input/InputController.h"
#include "protocol/battle/MultiPlayerSessionBase.h"

namespace ZR_MultiplayerCore {
struct CmdConnectAnswerDesc;
}

/// The client's copy of a battle on a host. Most of the player's actions are only sent to the host, but steering also
/// moves the hero immediately. The host answers with messages about everything that happens, and their handlers repeat
/// it in this copy.
class MultiPlayerSessionClient final : public ZR_MultiplayerCore::MultiPlayerSessionBase,
                                       public IBattleSessionClient,
                                       private IInputControllerListener {
public:
    MultiPlayerSessionClient(base::Ref<const BattleSessionSettings> settings, IBattleHostConnection& host);
    ~MultiPlayerSessionClient() override;

    /// Called with the host's answer when it admits the player.
    void OnAdmitted(const ZR_MultiplayerCore::CmdConnectAnswerDesc& answer);
    int32_t BattleID() const override { return m_battleID; }
    /// The host's version of the arena. The local version is SceneController->Version().
    int64_t HostSceneVersion() const noexcept { return m_hostSceneVersion; }

    void Init() override;
    void DeInit() override;
    void GameBegin() override;
    void GameEnd() override;
    /// Clients with a slow connection learn of a throw later, so the flight is shorter for them.
    float CalculateProjectileFlyTime(Vector3f target, Vector3f source, float flyTimeModifier) const override;

    bool IsAnyRespawnSlotAvailable(int32_t accountID) const override {
        return m_respawnControllerClient->IsAnyRespawnSlotAvailable(accountID);
    }
    int32_t GetFreeRespawnSlot(int32_t accountID) const override {
        return m_respawnControllerClient->GetFreeRespawnSlot(accountID);
    }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return m_respawnControllerClient; }

    // For screens.
    ::RespawnControllerClient& RespawnControllerClient() const override { return *m_respawnControllerClient; }
    base::Ptr<::InputController> InputController() const override { return m_inputController; }
    void ActivateGlyph(ZR_Core::Glyph& glyph, const GlyphActivateDesc& activateDesc) override;
    void SetCharacterSurrender(SessionInfoPlayer& player, bool isSurrendered) override;
    void SetAccountRateType(SessionInfoPlayer& player, ZR_Core::RateAccountType rateType) override;
    /// Saves the ratings immediately, because the player may close the game at any moment. The village host gets them
    /// later, and keeps the first rating that arrives: see VillageSessionClient::SendAccountRates.
    void SendAccountRates(BXList<ZR_Core::RateAccountDesc> ratings) override;
    void ActivateMapAction(MapAction& mapAction) override;
    void SelectBattleSmiley(const ZR_Core::BattleMessageDesc& message) override;
    void LeaveBattle(SessionInfoPlayer& player) override;

private:
    void TickBattle() override;
    void LateTickBattle() override;
    void OnSessionStateChanged() override;

    // The player's actions.
    template <class M, class F>
    void Send(F fill, BX::Network::DeliveryMethod method = BX::Network::DeliveryMethod::ReliableOrdered) {
        auto message = BX::Network::CmdDesc::Get<M>();
        fill(*message);
        m_host.Send(std::move(message), method);
    }
    void OnChangeSoul(SessionInfoPlayer& from, SessionInfoAI& to) override;
    void OnSetNextPlayerToSpawn(DrakarCharacter& character, int32_t slot, SessionInfoPlayer& player) override;
    void OnModifySlotPlayerAIMode(int32_t slot, CompanionMode mode, SessionInfoPlayer& player) override;
    void OnSetState(CharacterHuman& human, CharacterAction action, float value) override;
    void OnSetMove(CharacterHuman& human, float moveX, float moveY, bool moveByStick) override;
    void OnBreakAutoAttack(CharacterHuman& human) override;
    void OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, Vector3f point, bool run) override;
    void OnSetPointTarget(CharacterHuman& human, Vector3f point, bool run) override;
    void OnMoveToRobBuilding(CharacterHuman& human, RobBuilding& building) override;
    void OnKeyboardGamepadLockInput(CharacterHuman& human, bool value) override;
    void OnActivateAbility(CharacterHuman& human, ZR_Core::Ability& ability) override;
    void OnActivateFatality(CharacterHuman& human) override;
    void OnRedirectTarget(CharacterHuman& human, ITarget& target, ICharacterEffectTargetRedirection& effect) override;

    IBattleHostConnection& m_host;
    const base::Ref<::InputController> m_inputController;
    const base::Ref<::RespawnControllerClient> m_respawnControllerClient;
    std::optional<PlayerBattleInfoController> m_battleInfoController; // only if the host wants the data
    int32_t m_battleID = 0;
    int32_t m_battleInfoSendInterval = -1; // seconds
    int64_t m_hostSceneVersion = 0;

    // The last movement that was sent to the host. The same movement is sent again now and then, because messages may
    // arrive in the wrong order.
    uint32_t m_movedCharacter = NoUID;
    Vector2f m_lastMove;
    float m_moveSendTime = 0;       // until then, the same movement isn't sent again
    bool m_lastGamepadLock = false; // whether the player held the target lock key
};
