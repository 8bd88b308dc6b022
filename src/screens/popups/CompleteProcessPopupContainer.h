#pragma once

#include "screens/popups/CompleteProcessPopup.h"
#include "ui/panels/UIBehaviourPool.h"

/// Shows the notifications of the VillageCompleteProcessClient in order: several pop-ups below each other, and the next
/// ones when there is space again. Shows no new ones during tutorials, stories and the village's intro.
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
    // Hide pop-ups early. VillageCompleteProcessClient.h explains these events.
    template <class F> void ForceQuit(F matches);
    void OnForceQuitPopups();
    void OnForceQuitPrevPopup(const Args& args, int32_t argNumber);
    void OnForceQuitPopup(int32_t value, int32_t argNumber, CompleteProcessPopupType type);

    bool HasSpace() const;
    const Args* FindNext() const;
    void CreateQueuedPopups();
    void CreatePopup(const Args& args);
    void RepositionElements(const engine::Curve& curve);
    void UpdateShownPopups();
    void UpdateFadingPopups();

    int32_t m_maxPopupInQueue = 3; // pop-ups that are shown at the same time
    int32_t m_maxHeightQueue = 5;  // their total height, in scene units; the last pop-up may exceed it
    BXList<CompleteProcessPopupSettings> m_popupSettings;
    engine::Handle<engine::SceneObject> m_anchor; // parent of the first pop-up; the others are below it
    engine::Curve m_elementTransitionCurve;       // for closing a gap

    BXList<Args> m_popupQueue; // waiting to be shown
    BXDictionary<CompleteProcessPopupType, base::Ref<Pool>> m_pools;
    BXList<Popup> m_currentPopupInQueue;   // shown, from top to bottom
    BXList<Popup> m_waitDestroyPopupQueue; // fading out
};
