#pragma once

#include "app/effects/GraphicEffect.h"
#include "client/hud/feed/HUDMessage.h"
#include "ui/panels/UIBehaviourPool.h"

/// A place of the feed. It shows one message at a time; a few others wait, the most important first.
class HUDMessageContainer final : public UIBehaviourBase {
public:
    ActionNative<HUDMessageContainer&, HUDMessage&> EventMessageCreated; ///< it starts to show

    bool IsPaused = false;      ///< its messages stand still
    bool IsShowMessages = true; ///< else they pass unseen
    ::FlyTextEffectsController FlyTextEffectsController;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// When too many wait, the least important is dropped. `settings` outlive the container's use.
    void AddMessage(const HUDMessageSettings& settings, base::Ref<HUDMessageArgs> args);
    /// The present one fades out.
    void RemoveMessage(HUDMessageType type);
    /// The present one stays.
    void RemoveAllMessages() { m_messageQueue.Clear(); }
    /// The present one fades out, and none follows.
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
    GraphicEffect m_effectMessage; // around messages that have an animation of their own

    BXDictionary<HUDMessageType, base::Ref<Pool>> m_HUDMessagePool;
    BXList<QueuedHUDMessage> m_messageQueue; // the most important first
    engine::Handle<HUDMessage> m_currentMessage;
};
