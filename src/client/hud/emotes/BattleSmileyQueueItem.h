#pragma once

#include "client/hud/emotes/BattleSmiley.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "engine/animation/Curve.h"
#include "game/battle/session/SessionInfo.h"
#include "game/data/records/BattleMessages.h"
#include "ui/texts/ZRText.h"

/// How long messages are shown, in seconds.
struct BattleSmileySettings {
    float LifeTime() const noexcept { return m_lifeTime; }
    float FadeOutTime() const noexcept { return m_fadeOutTime; }
    RECORD(BattleSmileySettings)

private:
    float m_lifeTime = 5, m_fadeOutTime = 0.15f;
};

/// Shows a message with its sender and recipient.
class BattleSmileyQueueItem final : public UIBehaviourBase {
public:
    /// OutTime: the time is over, and the message fades out.
    INNER_ENUM(State, int32_t, Undefined, FadingIn, Showing, OutTime, ReadyToDestroy)

    ActionNative<State> EventChangeCurrentState;

    void Tick() override;
    /// The sender and the recipient must take part in the battle.
    void SetInfo(const engine::SceneObject& graphic, const BattleSmileySettings& settings,
                 const ZR_Core::BattleMessageDesc& message);
    void RemoveInfo();
    /// Called when the message has been repeated.
    void UpdateLifeTime();

    const ZR_Core::BattleMessageDesc& Desc() const noexcept { return *m_desc; }
    ZR_Core::MessageRecipientType RecipientType() const noexcept { return m_desc->RecipientType; }
    int32_t SenderAccountID() const noexcept { return m_desc->SenderAccountID; }
    int32_t ReceiverAccountID() const noexcept { return m_desc->ReceiverAccountID; }
    State CurrentState() const noexcept { return m_currentState; }
    void SetCurrentState(State state);

    bool IsMove() const noexcept { return m_isMove; }
    /// `curve` maps seconds to the progress of the movement, from 0 to 1. The movement ends at the last key, and the
    /// curve must exist until then. If `isMove` is false, the message stays where it is.
    void MoveTo(Vector3f target, const engine::Curve& curve, bool isMove);
    RECORD(BattleSmileyQueueItem)

private:
    void ShowNames(const SessionInfoPlayer& sender);
    void ShowAction();
    void ChangeOrderInLayer(const engine::SceneObject& graphic) const;
    void AlertOnMap();
    void Move();

    engine::Handle<engine::SceneObject> m_smileyTag, m_receiverTextDummy, m_actionTextDummy;
    engine::Handle<ZRText> m_senderText, m_receiverText, m_actionText;
    int32_t m_addOrderInLayer = 0; // added to the sorting order of the emote's sprites
    engine::Color m_baseColor, m_friendlyColor{0, 0, 1, 1}, m_enemyColor{1, 0, 0, 1},
        m_receiverFriendlyColor{0, 0, 1, 1}, m_receiverEnemyColor{1, 0, 0, 1};

    const BattleSmileySettings* m_settings = nullptr;
    std::unique_ptr<ZR_Core::BattleMessageDesc> m_desc;
    engine::Handle<BattleSmiley> m_battleSmiley;
    engine::Handle<CharacterRenderer> m_senderCharacter; // set while the map marks it because of a command

    // Times are in real time.
    State m_currentState{};
    double m_lastStateSwitchTime = 0;
    float m_lifeTime = 0, m_timeInCurrentState = 0;

    bool m_isMove = false;
    const engine::Curve* m_positionCurve = nullptr;
    float m_timeRemaining = 0;
    Vector3f m_startingPosition, m_targetPosition;
};
