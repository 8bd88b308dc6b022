/*
 * Runs one displayed message: its contents, its lifetime and its movement. SetInfo fills a reused
 * item with a fresh copy of the graphic, and RemoveInfo takes that copy away before the item goes
 * back to the pool. In between, Tick leads the item from Showing through OutTime to ReadyToDestroy
 * and carries out the movement begun by MoveTo. The step from FadingIn to Showing is left to the
 * container, which also listens to the state event.
 */
#include "client/hud/emotes/BattleSmileyQueueItem.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "core/math/Mathf.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"
#include "engine/text/MarkedText.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Locks.h"

using ZR_Core::BattleCommandDesc;
using ZR_Core::BattleMessageDesc;
using ZR_Core::MessageRecipientType;

DESCRIBE(BattleSmileySettings, m_lifeTime, m_fadeOutTime)
DESCRIBE(BattleSmileyQueueItem, Base<UIBehaviourBase>, m_smileyTag, m_receiverTextDummy, m_actionTextDummy,
         m_senderText, m_receiverText, m_actionText, m_addOrderInLayer, m_baseColor, m_friendlyColor, m_enemyColor,
         m_receiverFriendlyColor, m_receiverEnemyColor)

// ---- Contents

void BattleSmileyQueueItem::SetInfo(const engine::SceneObject& graphic, const BattleSmileySettings& settings,
                                    const BattleMessageDesc& message) {
    m_settings = &settings;
    // The item needs its own copy, because the container's message is destroyed at the end of
    // ShowNext.
    m_desc = message.Clone();
    engine::SceneObject& copy = engine::Instantiate(graphic, {.Parent = m_smileyTag});
    copy.SetActive(true);
    m_battleSmiley = copy.Get<BattleSmiley>();
    ChangeOrderInLayer(copy);
    ShowNames(*GameProgram().Session()->GetSessionInfoPlayerByAccount(SenderAccountID()));
    ShowAction();
    SetGrey(GetObject(), false); // even if the template is grey
    SetCurrentState(State::FadingIn);
    m_lifeTime = settings.LifeTime();
    m_battleSmiley->Sound().TryPlay(this);
    AlertOnMap();
}

void BattleSmileyQueueItem::ShowNames(const SessionInfoPlayer& sender) {
    const auto show = [](ZRText& label, std::string text, engine::Color color) {
        label.SetStyleColor(color);
        label.SetText(std::move(text));
    };
    // The local player is recognised by address, so the session must hand out the same object in
    // both places. Names are escaped so that markup in them appears as plain text.
    show(*m_senderText, engine::ParsedText::Escape(sender.Name()),
         &sender == &LocalPlayerInfo() ? m_baseColor
         : IsLocalTeam(sender.TeamUID) ? m_friendlyColor
                                       : m_enemyColor);
    m_receiverTextDummy->SetActive(RecipientType() != MessageRecipientType::All);
    if (RecipientType() == MessageRecipientType::Team) {
        show(*m_receiverText, StringExt::Translate("smile_command_entire_team"), m_receiverFriendlyColor);
    } else if (RecipientType() == MessageRecipientType::Player) {
        const SessionInfoPlayer& receiver =
            *GameProgram().Session()->GetSessionInfoPlayerByAccount(ReceiverAccountID());
        show(*m_receiverText, engine::ParsedText::Escape(receiver.Name()),
             IsLocalTeam(receiver.TeamUID) ? m_receiverFriendlyColor : m_receiverEnemyColor);
    }
}

void BattleSmileyQueueItem::ShowAction() {
    const auto* command = dynamic_cast<const BattleCommandDesc*>(m_desc.get());
    m_actionTextDummy->SetActive(command);
    if (!command) return;
    // CarryingKey gives the key smile_command_carryingkey. Commands on the map add their intent in
    // the same way, after another underscore.
    std::string key = "smile_command_" + base::ToLower(base::EnumText(command->Type));
    if (IsCommandOnMap(command->Type)) key += "_" + base::ToLower(base::EnumText(command->IntentKind));
    m_actionText->SetText(StringExt::Translate(key));
}

// Adds to the values that the copy has from its template, so it must run once for a copy. The next
// message brings a new copy.
void BattleSmileyQueueItem::ChangeOrderInLayer(const engine::SceneObject& graphic) const {
    for (const auto& sprite : graphic.GetAllInChildren<engine::SpriteRenderer>(engine::Inactive::Included))
        sprite->SortingOrder += m_addOrderInLayer;
}

/// Marks the sender of a command on the map.
void BattleSmileyQueueItem::AlertOnMap() {
    const auto sender = GameProgram().Session()->GetPlayerByAccountID(SenderAccountID());
    const auto* battle = BattleRenderer::TryInstance();
    if (!sender || !battle || !dynamic_cast<const BattleCommandDesc*>(m_desc.get())) return;
    if (const auto renderer = battle->CharactersRenderer->GetRenderer<CharacterRenderer>(*sender)) {
        m_senderCharacter = *renderer;
        // This is a counter, not a flag: if two commands of one sender are on display, it stays at
        // 1 when the first is removed.
        m_senderCharacter->CountMinimapCommands++;
    }
}

void BattleSmileyQueueItem::RemoveInfo() {
    if (const auto sender = std::exchange(m_senderCharacter, nullptr)) sender->CountMinimapCommands--;
    if (const auto graphic = std::exchange(m_battleSmiley, nullptr)) {
        Panel()->TryRemoveBehavioursImmediate(graphic->GetObject());
        engine::DestroyNow(graphic->GetObject());
    }
}

// ---- Duration

void BattleSmileyQueueItem::SetCurrentState(State state) {
    // Setting the same state again neither restarts its clock nor informs the listeners.
    if (m_currentState == state) return;
    m_currentState = state;
    m_lastStateSwitchTime = engine::Time::SinceStart();
    m_timeInCurrentState = 0;
    EventChangeCurrentState.SafeInvoke(state);
}

void BattleSmileyQueueItem::UpdateLifeTime() {
    // The time already spent is added, since Tick compares the lifetime with the whole time in the
    // state. With a lifetime of 5 s, a repeat after 3 s gives 8, which is 5 more seconds.
    m_lifeTime = m_timeInCurrentState + m_settings->LifeTime();
    if (!m_battleSmiley->Sound().IsPlaying()) m_battleSmiley->Sound().TryPlay(this);
}

void BattleSmileyQueueItem::Tick() {
    m_timeInCurrentState = float(engine::Time::SinceStart() - m_lastStateSwitchTime);
    // A message that is still moving isn't faded out by its own clock until it has arrived.
    if (m_currentState == State::OutTime && m_timeInCurrentState > m_settings->FadeOutTime())
        SetCurrentState(State::ReadyToDestroy);
    else if (m_currentState == State::Showing && m_timeInCurrentState > m_lifeTime && !m_isMove)
        SetCurrentState(State::OutTime);
    if (m_isMove) Move();
}

// ---- Position

void BattleSmileyQueueItem::MoveTo(Vector3f target, const engine::Curve& curve, bool isMove) {
    m_positionCurve = &curve;
    m_timeRemaining = curve.Last().Time;
    // Starts from the current position, so a movement that replaces an unfinished one goes on
    // without a jump.
    m_startingPosition = GetObject().Position();
    m_targetPosition = target;
    m_isMove = isMove; // false: no new movement, and the previous one stops
}

void BattleSmileyQueueItem::Move() {
    // The curve is read at the time that has passed: with the last key at 0.4 s and 0.3 s
    // remaining, it is read at 0.1 s. Clamping keeps the item from overshooting the target.
    const float fraction =
        Mathf::Clamp(m_positionCurve->At(m_positionCurve->Last().Time - m_timeRemaining), 0.0f, 1.0f);
    GetObject().SetPosition(m_startingPosition + (m_targetPosition - m_startingPosition) * fraction);
    m_timeRemaining -= engine::Time::RealFrameTime();
    if (m_timeRemaining > 0) return;
    // Puts the item exactly on the target, even if the curve doesn't end at 1.
    GetObject().SetPosition(m_targetPosition);
    m_isMove = false;
}
