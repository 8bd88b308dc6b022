/*
 * Carries emotes and commands from their arrival to their removal from the screen. OnAddSmiley
 * either lengthens a matching message that is on display or puts a copy in the waiting queue. Tick
 * moves waiting messages to the display one at a time and returns finished items to the pool.
 * Items report their state through an event, and the count of fading items kept from these reports
 * holds back the next message. The end of the battle, or a change of the local session info,
 * empties both lists.
 */
#include "client/hud/emotes/BattleSmileyContainer.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/AssetProvider.h"
#include "base/Describe.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Rectangle.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/signals/BattleSmileyController.h"

using ZR_Core::BattleCommandDesc;
using ZR_Core::BattleMessageDesc;
using ZR_Core::BattleSmileyDesc;
using ZR_Core::MessageRecipientType;

DESCRIBE(BattleSmileyContainer, Base<UIBehaviourBase>, m_maxSmileyInQueue, m_smileySettings, m_positionsCurve,
         m_elementTransitionCurve, _queueItemPrototype, _speakItemPrototype)

void BattleSmileyContainer::OnInit() {
    m_battleSmileyPool.Init(*_queueItemPrototype, Panel(), 1);
    BattleSessionBase& session = *GameProgram().Session();
    ViewSubscriptions::Add(m_subscriptions, GameProgram().BattleController()->BattleSmileyController->EventAddSmiley,
                           Method<&BattleSmileyContainer::OnAddSmiley>(this));
    ViewSubscriptions::Add(m_subscriptions, session.EventSessionStateChanged,
                           Method<&BattleSmileyContainer::OnSessionStateChanged>(this));
    ViewSubscriptions::Add(m_subscriptions, session.EventLocalSessionInfoChanged,
                           Method<&BattleSmileyContainer::OnLocalSessionInfoChanged>(this));
}

void BattleSmileyContainer::OnDeInit() {
    // Must run before the pool is shut down, because the items on display go back to it.
    ForceDeregisterSmileys();
    m_battleSmileyPool.DeInit();
}

// ---- Received messages

/// Messages from other clients can contain anything. If a player sends more than can be shown, the rest is dropped.
void BattleSmileyContainer::OnAddSmiley(const BattleMessageDesc& message) {
    if (!ArePlayersInBattle(message) || UpdateSmiley(message)) return;
    const auto isSameSender = [&](const auto& waiting) { return waiting->SenderAccountID == message.SenderAccountID; };
    // The limit applies to one sender's waiting messages, so a busy player can't use up the places
    // of others. With a limit of 3, a fourth waiting message from the same sender is dropped,
    // while another player's is still accepted.
    if (std::ranges::count_if(m_smileyQueue, isSameSender) < m_maxSmileyInQueue)
        m_smileyQueue.push_back(message.Clone());
}

/// Checks the sender and the recipient, who may have left since the message was sent.
bool BattleSmileyContainer::ArePlayersInBattle(const BattleMessageDesc& message) {
    const BattleSessionBase& session = *GameProgram().Session();
    return session.GetSessionInfoPlayerByAccount(message.SenderAccountID) &&
           (message.RecipientType != MessageRecipientType::Player ||
            session.GetSessionInfoPlayerByAccount(message.ReceiverAccountID));
}

/// True if a player repeats a message to the same recipients. A command to a single player also counts as repeated
/// if it is then sent to another player.
static bool IsRepeated(const BattleMessageDesc& previous, const BattleMessageDesc& message) {
    if (previous.SenderAccountID != message.SenderAccountID || previous.RecipientType != message.RecipientType)
        return false;
    if (const auto* command = dynamic_cast<const BattleCommandDesc*>(&message)) {
        const auto* other = dynamic_cast<const BattleCommandDesc*>(&previous);
        return other && other->Type == command->Type && other->IntentKind == command->IntentKind;
    }
    const auto* emote = dynamic_cast<const BattleSmileyDesc*>(&message);
    const auto* other = dynamic_cast<const BattleSmileyDesc*>(&previous);
    return emote && other && other->Type == emote->Type &&
           (message.RecipientType != MessageRecipientType::Player ||
            previous.ReceiverAccountID == message.ReceiverAccountID);
}

bool BattleSmileyContainer::UpdateSmiley(const BattleMessageDesc& message) {
    for (const auto& item : BXList(m_currentSmileyInQueue)) {
        if (!IsRepeated(item->Desc(), message)) continue;
        // Relies on the order of the enumerators: FadingIn and Showing come before OutTime, so a
        // message in these states can still be prolonged.
        if (item->CurrentState() < Item::State::OutTime) {
            item->UpdateLifeTime();
            return true;
        }
        item->SetCurrentState(Item::State::ReadyToDestroy); // it is fading out, and will be shown again
    }
    return false;
}

// ---- Displayed messages

void BattleSmileyContainer::Tick() {
    const auto isMoving = [](const auto& item) { return item->IsMove(); };
    // Waits until no item is fading out or moving, so that one change of the display is over
    // before the next begins.
    if (!m_smileyQueue.empty() && m_countOfFadeOutItems == 0 && std::ranges::none_of(m_currentSmileyInQueue, isMoving))
        ShowNext();
    bool isAnyDestroyed = false;
    // Goes through a copy of the list, because DestroySmiley removes items from the list itself.
    for (const auto& item : BXList(m_currentSmileyInQueue))
        if (item->CurrentState() == Item::State::ReadyToDestroy) {
            DestroySmiley(*item);
            isAnyDestroyed = true;
        }
    if (isAnyDestroyed) UpdateStartPositions();
}

void BattleSmileyContainer::ShowNext() {
    const auto message = std::move(m_smileyQueue[0]);
    m_smileyQueue.RemoveAt(0);
    // Checked a second time because players may have left while the message waited, and SetInfo
    // needs the session info of both.
    const auto graphic = ArePlayersInBattle(*message) ? GraphicOf(*message) : nullptr;
    if (!graphic) return;
    // The last item is the oldest. It stays in the list while it fades, so the list is longer than
    // the limit for a moment, and the count of fading items holds back the next message.
    if (m_currentSmileyInQueue.Count() >= m_maxSmileyInQueue)
        m_currentSmileyInQueue.Last()->SetCurrentState(Item::State::OutTime);
    CreateSmiley(*message, *graphic);
    UpdateStartPositions();
}

void BattleSmileyContainer::CreateSmiley(const BattleMessageDesc& message, const engine::SceneObject& graphic) {
    Item& item = m_battleSmileyPool.GetFromPool();
    item.EventChangeCurrentState += ViewMethod<&BattleSmileyContainer::OnChangeCurrentState>(this);
    item.GetObject().SetParent(m_positionsCurve->GetObject(), engine::Keep::LocalTransform);
    item.GetObject().SetLocalPosition(Vector3f::zero);
    item.GetObject().SetLocalRotation(Quaternion::identity);
    if (const auto rectangle = item.GetObject().Get<engine::Rectangle>())
        rectangle->Rebuild(); // sets the position from which it moves
    item.SetInfo(graphic, m_smileySettings, message);
    m_currentSmileyInQueue.Insert(0, item);
    Panel()->AddBehaviours(item.GetObject());
}

base::Ref<engine::SceneObject> BattleSmileyContainer::GraphicOf(const BattleMessageDesc& message) {
    const auto* emote = dynamic_cast<const BattleSmileyDesc*>(&message);
    if (!emote) return _speakItemPrototype;
    // A null entry also counts as found, so a file that is missing isn't looked for again at the
    // next emote of this type.
    if (const auto* cached = m_emotes.Find(emote->Type)) return *cached;
    // In spite of its name, EmojiDeprecated is the path for battles.
    auto graphic = AssetProvider::Instance().LoadAsset<engine::SceneObject>(
        AssetPathProvider::EmojiDeprecated(emote->Type), LoadingParams::DefaultUnimportant);
    m_emotes.Add(emote->Type, graphic);
    return graphic;
}

void BattleSmileyContainer::DestroySmiley(Item& item) {
    m_currentSmileyInQueue.Remove(item);
    // Items are reused. If the handler stayed, the next CreateSmiley would add a second one, and a
    // fade-out would be counted twice.
    item.EventChangeCurrentState -= ViewMethod<&BattleSmileyContainer::OnChangeCurrentState>(this);
    item.RemoveInfo();
    Panel()->TryRemoveBehavioursImmediate(item.GetObject()); // the item returns to the pool
}

// Counts the items between OutTime and ReadyToDestroy. Tick shows nothing new unless the count is
// 0, so a state change that goes unreported here could block the queue.
void BattleSmileyContainer::OnChangeCurrentState(Item::State state) {
    if (state == Item::State::OutTime) m_countOfFadeOutItems++;
    if (state == Item::State::ReadyToDestroy) m_countOfFadeOutItems--;
}

void BattleSmileyContainer::OnSessionStateChanged(BattleSessionState state) {
    if (state == BattleSessionState::BattleFinished) ForceDeregisterSmileys();
}

void BattleSmileyContainer::ForceDeregisterSmileys() {
    m_smileyQueue.clear();
    while (!m_currentSmileyInQueue.empty()) DestroySmiley(*m_currentSmileyInQueue.Last());
    // Items removed in the middle of their fade-out no longer report ReadyToDestroy, so their
    // share of the count has to be cleared here.
    m_countOfFadeOutItems = 0;
}

// ---- Positions

void BattleSmileyContainer::UpdateStartPositions() {
    RepositionElements(m_currentSmileyInQueue.Count() != 1);
    // An item's own Tick doesn't leave FadingIn. Without this step a new message would not start
    // its lifetime and would stay on display.
    for (const auto& item : m_currentSmileyInQueue)
        if (item->CurrentState() == Item::State::FadingIn) item->SetCurrentState(Item::State::Showing);
}

void BattleSmileyContainer::RepositionElements(bool useTransitionCurve) {
    for (int32_t i = 0; i < m_currentSmileyInQueue.Count(); i++) {
        Item& item = *m_currentSmileyInQueue[i];
        // The place on the curve is the index divided by the limit. With a limit of 3, items 0, 1
        // and 2 are at 0, 0.33 and 0.67, and a fourth one that is still in the list is at 1.
        item.MoveTo(GetElementPosition(i), m_elementTransitionCurve, useTransitionCurve);
        if (!useTransitionCurve) item.GetObject().SetPosition(GetElementPosition(i));
    }
}
