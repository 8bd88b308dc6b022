#pragma once

#include "app/effects/GraphicEffect.h"
#include "client/hud/feed/HUDMessage.h"
#include "ui/panels/UIBehaviourPool.h"

/// A slot of the feed. Shows one message at a time; a few others wait, the most important first.
class HUDMessageContainer final : public UIBehaviourBase {
public:
    ActionNative<HUDMessageContainer&, HUDMessage&> EventMessageCreated; ///< a message starts to be shown

    bool IsPaused = false;      ///< its messages are frozen
    bool IsShowMessages = true; ///< if false, messages pass without being shown
    ::FlyTextEffectsController FlyTextEffectsController;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// When too many messages are waiting, the least important one is dropped. `settings` must outlive the container.
    void AddMessage(const HUDMessageSettings& settings, base::Ref<HUDMessageArgs> args);
    /// Removes all messages of this type. The current one fades out.
    void RemoveMessage(HUDMessageType type);
    /// Keeps the current message.
    void RemoveAllMessages() { m_messageQueue.Clear(); }
    /// Fades out the current message and drops all others.
    void EndMessages();

    const engine::Handle<HUDMessage>& CurrentMessage() const noexcept { return m_currentMessage; }
    RECORD(HUDMessageContainer)

private:
    struct QueuedHUDMessage {
        base::Ptr<const HUDMessageSettings> Settings;
        base::Ref<HUDMessageArgs> Args;
    };
    using Pool = UIBehaviourPool<HUDMessage>;

    void CreateMessage(const QueuedHUDMessage& queued);
    void DestroyMessage();
    Pool& PoolOf(const HUDMessageSettings& settings);

    int32_t m_maxQueuedMessagesCount = 2;
    engine::Handle<engine::SceneObject> m_messagePoint;
    GraphicEffect m_effectMessage; // around messages that appear with an animation

    BXDictionary<HUDMessageType, base::Ref<Pool>> m_HUDMessagePool;
    BXList<QueuedHUDMessage> m_messageQueue; // most important first
    engine::Handle<HUDMessage> m_currentMessage;
};
