/*
 * Shows queued messages one after another in a single slot. AddMessage files requests by priority;
 * Tick takes the first when the slot is free, has it built from the pool of its type, and takes it
 * down once it reports ReadyToDestroy. Fading is left to the message: this class only asks for it
 * and then waits for that state.
 */
#include "client/hud/feed/HUDMessageContainer.h"

#include "base/Describe.h"

DESCRIBE(HUDMessageContainer, Base<UIBehaviourBase>, m_maxQueuedMessagesCount, m_messagePoint, m_effectMessage)

void HUDMessageContainer::OnInit() {
    m_effectMessage.TryInit();
    IsPaused = false;
    IsShowMessages = true;
}

void HUDMessageContainer::OnDeInit() {
    FlyTextEffectsController.Dispose();
    m_currentMessage = nullptr;
    m_messageQueue.Clear();
    for (const auto& [type, pool] : m_HUDMessagePool) pool->DeInit();
    m_HUDMessagePool.Clear();
    m_effectMessage.TryDeInit();
}

void HUDMessageContainer::Tick() {
    if (IsPaused) return;
    // A message destroyed below leaves the slot empty until the next Tick, because filling comes
    // first. The entry is copied, since RemoveAt ends the life of the original.
    if (!m_currentMessage && !m_messageQueue.empty()) {
        const QueuedHUDMessage next = m_messageQueue[0];
        m_messageQueue.RemoveAt(0);
        CreateMessage(next);
    }
    if (m_currentMessage && m_currentMessage->CurrentState() == HUDMessage::State::ReadyToDestroy) DestroyMessage();
    FlyTextEffectsController.Tick();
}

void HUDMessageContainer::AddMessage(const HUDMessageSettings& settings, base::Ref<HUDMessageArgs> args) {
    // Finds the first entry with a lower priority, so equals keep their order of arrival: 5 added
    // to 5, 3 goes to index 1. The limit then cuts the tail, which can be the new message itself:
    // with a limit of 2, adding 1 to 5, 3 drops the 1.
    const auto position = std::ranges::upper_bound(m_messageQueue, settings.Priority(), std::greater(),
                                                   [](const auto& queued) { return queued.Settings->Priority(); });
    m_messageQueue.Insert(position - m_messageQueue.begin(), {&settings, std::move(args)});
    if (m_messageQueue.Count() > m_maxQueuedMessagesCount) m_messageQueue.RemoveAt(m_messageQueue.size() - 1);
}

void HUDMessageContainer::RemoveMessage(HUDMessageType type) {
    if (m_currentMessage && m_currentMessage->MessageType() == type) m_currentMessage->ForceMessageToFadeOutState();
    m_messageQueue.RemoveAll([type](const QueuedHUDMessage& queued) { return queued.Settings->Type() == type; });
}

void HUDMessageContainer::EndMessages() {
    RemoveAllMessages(); // except the current one
    if (m_currentMessage) m_currentMessage->ForceMessageToFadeOutState();
}

void HUDMessageContainer::CreateMessage(const QueuedHUDMessage& queued) {
    HUDMessage& message = PoolOf(*queued.Settings).GetFromPool();
    m_currentMessage = message;
    message.GetObject().Attach(m_messagePoint);
    Panel()->AddBehaviours(message.GetObject());
    message.SetContainer(*this);
    message.SetInfo(*queued.Settings, queued.Args);
    if (queued.Settings->ShowAnim()) {
        m_effectMessage.EffectTags() = message.TagEffects();
        m_effectMessage.PlayAllEffects();
    }
    EventMessageCreated.SafeInvoke(*this, message);
}

/// Removing the message from the panel also returns it to its pool.
void HUDMessageContainer::DestroyMessage() {
    // The slot is cleared first, so CurrentMessage is already null while the panel removes the
    // object.
    const engine::Handle<HUDMessage> message = std::exchange(m_currentMessage, nullptr);
    message->SetContainer(nullptr);
    Panel()->TryRemoveBehavioursImmediate(message->GetObject());
}

HUDMessageContainer::Pool& HUDMessageContainer::PoolOf(const HUDMessageSettings& settings) {
    constexpr uint32_t InitialCapacity = 3;
    // Only the first settings of a type supply the prototype; later ones of that type share its
    // pool.
    if (const auto* pool = m_HUDMessagePool.Find(settings.Type())) return **pool;
    const auto pool = base::Make<Pool>();
    pool->Init(*settings.Prototype(), Panel(), InitialCapacity);
    m_HUDMessagePool.Add(settings.Type(), pool);
    return *pool;
}
