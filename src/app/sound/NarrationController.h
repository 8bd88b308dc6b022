#pragma once

#include "app/sound/NarrationItem.h"
#include "game/data/kinds/Metagame.h"

/// The announcer of a battle: plays one narration at a time, the most important one first, and none after the one about
/// the end of the battle.
class NarrationController {
public:
    /// The waiting narrations, lowest priority number first.
    class Queue final : public INarrationQueue {
    public:
        explicit Queue(NarrationController& controller) : m_controller(controller) {}
        void Tick();
        bool EnqueueNarration(NarrationItem& narration) override;
        void DequeueNarrations(const Predicate& predicate) override;
        void DequeueNarrations(const BXList<base::Ref<NarrationItem>>& narrations) override;
        void CancelNarrations(const Predicate& predicate) override;

    private:
        NarrationController& m_controller;
        BXList<base::Ref<NarrationItem>> m_queuedNarrations;
    };

    static bool IsActiveFor(BattleMode battleMode) { return battleMode != BattleMode::Tutorial; }
    /// The sound scheme of the current language.
    std::string NarrationSoundScheme() const;

    void Init();
    void DeInit();
    void Tick();
    void StopActiveNarration();

    bool IsActive() const noexcept { return m_isActive; }
    bool IsPlayingNarration() const;
    /// The last narration that was started. It may have ended.
    const base::Ref<NarrationItem>& ActiveNarration() const noexcept { return m_activeNarration; }
    const base::Ref<NarrationItem>& GameEndingNarration() const noexcept { return _gameEndingNarration; }
    Queue* NarrationQueue() noexcept { return m_queue ? &*m_queue : nullptr; }
    RECORD(NarrationController)

private:
    BXList<base::Ref<NarrationItem>> _narrations;
    base::Ref<NarrationItem> _gameEndingNarration;
    bool m_isActive = false;
    base::Ref<NarrationItem> m_activeNarration;
    std::optional<Queue> m_queue;
};
