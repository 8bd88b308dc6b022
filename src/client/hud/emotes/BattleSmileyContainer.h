#pragma once

#include "client/hud/emotes/BattleSmileyQueueItem.h"
#include "game/battle/BattleKinds.h"
#include "ui/panels/UIBehaviourPool.h"
#include "ui/places/BezierCurve.h"

/// Shows the players' messages, the latest first. Repeated messages are shown longer, other ones wait for their turn.
class BattleSmileyContainer final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    void OnAddSmiley(const ZR_Core::BattleMessageDesc& message);
    RECORD(BattleSmileyContainer)

private:
    using Item = BattleSmileyQueueItem;
    using Message = ZR_Core::BattleMessageDesc;

    void OnSessionStateChanged(BattleSessionState state);
    void OnLocalSessionInfoChanged() { ForceDeregisterSmileys(); }
    void OnChangeCurrentState(Item::State state);
    static bool ArePlayersInBattle(const Message& message);
    /// If the message is already shown, shows it longer and returns true.
    bool UpdateSmiley(const Message& message);
    void ShowNext();
    void CreateSmiley(const Message& message, const engine::SceneObject& graphic);
    void DestroySmiley(Item& item);
    void ForceDeregisterSmileys();
    base::Ref<engine::SceneObject> GraphicOf(const Message& message);
    void UpdateStartPositions();
    void RepositionElements(bool useTransitionCurve);
    Vector3f GetElementPosition(int32_t index) const {
        return m_positionsCurve->GetPosition(GetElementPositionOnCurve(index));
    }
    float GetElementPositionOnCurve(int32_t index) const { return float(index) / float(m_maxSmileyInQueue); }

    int32_t m_maxSmileyInQueue = 3;
    BattleSmileySettings m_smileySettings;
    engine::Handle<BezierCurve> m_positionsCurve;
    engine::Curve m_elementTransitionCurve;
    base::Ref<engine::SceneObject> _queueItemPrototype;
    base::Ref<engine::SceneObject> _speakItemPrototype; // for commands

    BXList<std::unique_ptr<Message>> m_smileyQueue;      // waiting messages, the oldest first
    BXList<engine::Handle<Item>> m_currentSmileyInQueue; // messages that are shown, the latest first
    UIBehaviourPool<Item> m_battleSmileyPool;
    int32_t m_countOfFadeOutItems = 0;
    BXDictionary<SmileyType, base::Ref<engine::SceneObject>> m_emotes; // loaded so far; null if the file is missing
};
