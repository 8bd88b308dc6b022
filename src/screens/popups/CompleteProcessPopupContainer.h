#pragma once

#include "screens/popups/CompleteProcessPopup.h"
#include "ui/panels/UIBehaviourPool.h"

/// Shows what the VillageCompleteProcessClient has to tell, in the order in which it came: some pop-ups below each
/// other, and new ones when the former have gone. Nothing is shown before the player has seen his village.
class CompleteProcessPopupContainer final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    RECORD(CompleteProcessPopupContainer)

private:
    using Args = CompleteProcessArgs::Popup;
    using Popup = engine::Handle<CompleteProcessPopup>;
    using Pool = UIBehaviourPool<CompleteProcessPopup>;

    void OnContinueProcessRegistered(const Args& args);
    void OnContinueProcessDeregistered(const Args& args);
    template <class F> void ForceQuit(F isMeant);
    void OnForceQuitPopups();
    void OnForceQuitPrevPopup(const Args& args, int32_t argNumber);
    void OnForceQuitPopup(int32_t value, int32_t argNumber, CompleteProcessPopupType type);

    bool HasRoom() const;
    const Args* FindNext() const;
    void CreateWaiting();
    void CreatePopup(const Args& args);
    void RepositionElements(const engine::Curve& curve);
    void AdvanceShown();
    void AdvanceDying();

    int32_t m_maxPopupInQueue = 3;
    int32_t m_maxHeightQueue = 5; // together, in units of the scene; the last one may reach beyond it
    BXList<CompleteProcessPopupSettings> m_popupSettings;
    engine::Handle<engine::SceneObject> m_anchor; // the first one hangs on it, and the others below that
    engine::Curve m_elementTransitionCurve;       // how they close a gap

    BXList<Args> m_popupQueue; // waits
    BXDictionary<CompleteProcessPopupType, base::Ref<Pool>> m_pools;
    BXList<Popup> m_currentPopupInQueue;   // the uppermost first
    BXList<Popup> m_waitDestroyPopupQueue; // fade out
};
