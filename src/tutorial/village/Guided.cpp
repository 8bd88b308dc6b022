/*
 * Runs three lessons on regular screens: finishing a process at once, closing the boards about new
 * levels, and levelling up a hero. Each step starts to track on-screen keys in OnShown; a marker
 * key places an arrow, and in the first and third lessons a click key unlocks its control, until
 * the key is deregistered. The step then waits for its own sign of success: the process stops
 * running, the last board closes, or a hero gains a level. That sign calls StartHide, and Release
 * clears up, for example by closing the confirmation board.
 */
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "screens/popups/AchievementBoards.h"
#include "screens/popups/MessagesController.h"
#include "tutorial/steps/PointingStep.h"
#include "tutorial/steps/UnlockedControls.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/tasks/Task.h"

// Steps that guide the player on regular screens. Arrows point at the right controls, and all others are locked.

ENUM(ProcessType, int32_t, Upgrade, Production)

/// Guides the player to finish a process immediately: the button for it, and then the confirmation.
class FinishProcessTutorialAction final : public PointingStep {
public:
    VillageBuildingType BuildingType() const noexcept { return m_buildingType; }
    ProcessType Type() const noexcept { return m_processType; }
    int32_t ProcessIndex() const noexcept { return m_processIndex; }

    /// The tutorial screen is skipped if there is no process to finish. For production that takes no time, the screen
    /// isn't skipped, but this step ends at once.
    bool IsScreenFinished() const override {
        const bool takesTime = m_processType == ProcessType::Upgrade || m_buildingType == VillageBuildingType::Smithy;
        return takesTime && !FindProcess();
    }
    RECORD(FinishProcessTutorialAction)

private:
    void OnShown() override {
        // The process is looked up once and kept, so TickShown watches this very process even if
        // another one takes its place in the building.
        m_process = FindProcess();
        m_shownKeys.Track(
            [this](const std::string& key, const TutorialKeyTracker::Component& component) {
                // A marker gets an arrow, while a click key lifts the lock on its control. Other
                // keys are ignored.
                if (IsMarker(key)) return PointAt(key, component);
                if (key == m_finishProcessClick || key == m_applyMBClick) m_unlockedControls.Unlock(key, component);
            },
            [this](const std::string& key, const TutorialKeyTracker::Component&) {
                IsMarker(key) ? StopPointingAt(key) : m_unlockedControls.Restore(key);
            });
    }
    void TickShown() override {
        // The step ends when the process stops running, whether the player finished it or its time
        // ran out. A null process ends the step on the first tick.
        if (!m_process || !m_process->IsRunning()) StartHide();
    }
    void Release() override {
        // The confirmation may still be open, for example if the process ended by itself while the
        // player was deciding.
        UIMessageBoard::Instance().HidePanel();
        m_process = nullptr;
    }

    // An upgrade is found by its building, and production by the index of the smith. Production in
    // other buildings gives null.
    base::Ref<VillageProcess> FindProcess() const {
        if (m_processType == ProcessType::Upgrade) return Buildings().GetBuilding(m_buildingType).UpgradeProcess();
        if (m_buildingType != VillageBuildingType::Smithy) return nullptr;
        return Village().Smithy().TryGetProcessByIndex(m_processIndex);
    }
    bool IsMarker(const std::string& key) const { return key == m_finishProcessMarker || key == m_applyMBMarker; }

    std::string m_finishProcessMarker, m_finishProcessClick; // the button
    std::string m_applyMBMarker, m_applyMBClick;             // the button of the confirmation board
    VillageBuildingType m_buildingType = VillageBuildingType::Arsenal;
    ProcessType m_processType = ProcessType::Production;
    int32_t m_processIndex = 0; // the index of the smith

    // Held from OnShown to Release. Null while shown means that there was nothing to finish.
    base::Ref<VillageProcess> m_process;
    UnlockedControls m_unlockedControls;
};
DESCRIBE(FinishProcessTutorialAction, Base<PointingStep>, m_finishProcessMarker, m_finishProcessClick, m_applyMBMarker,
         m_applyMBClick, m_buildingType, m_processType, m_processIndex)

/// Guides the player through the message boards about new levels.
class LevelUpTutorialAction final : public PointingStep {
public:
    /// At level 1, there are no boards to show.
    bool IsScreenFinished() const override { return PlayerLevel() == 1; }
    RECORD(LevelUpTutorialAction)

private:
    void OnShown() override {
        // Level 1 has no board, so a player at level 3 has 3 - 1 = 2 boards to close.
        m_messageBoardsCounter = PlayerLevel() - 1;
        // Set before the collection starts, because OnPanelHide ignores reports while this is
        // false.
        m_isSubscribed = true;
        UIMessageBoard::Instance().StartShowedPanelCollection(Method<&LevelUpTutorialAction::OnPanelShown>(this),
                                                              Method<&LevelUpTutorialAction::OnPanelHide>(this));
        m_shownKeys.Track(
            [this](const std::string& key, const TutorialKeyTracker::Component& component) {
                if (key == m_firstMBMarkerKey) PointAt(key, component);
            },
            [this](const std::string& key, const TutorialKeyTracker::Component&) {
                if (key == m_firstMBMarkerKey) StopPointingAt(key);
            });
        // A level board that is open already counts as the first one, and closing it brings up the
        // next. Otherwise the first one must be shown here.
        if (!engine::As<ZRLevelUpMessageBoard>(UIMessageBoard::Instance().CurrentMessage())) ShowNext();
    }
    /// Shows the next board, since nothing else does so during a lesson. Ends this step if there are none left: the
    /// player may have seen some of them before the lesson.
    void ShowNext() {
        if (!MessagesController::ShowLevelUp()) StartHide();
    }
    /// Stopping the subscription reports each board as hidden, so m_isSubscribed is cleared first.
    void Release() override {
        // The exchange also lets a second Release, or one without OnShown, leave the message board
        // alone.
        if (std::exchange(m_isSubscribed, false))
            UIMessageBoard::Instance().StopShowedPanelCollection(Method<&LevelUpTutorialAction::OnPanelShown>(this),
                                                                 Method<&LevelUpTutorialAction::OnPanelHide>(this));
    }
    // Fills the first of the two callbacks that the collection takes. Nothing is counted here,
    // because the lesson advances when boards close.
    void OnPanelShown(IPanelContainer&, Panel&) {}
    void OnPanelHide(IPanelContainer&, Panel& panel) {
        // Other panels that close must not use up the count of level boards.
        if (!m_isSubscribed || !dynamic_cast<ZRLevelUpMessageBoard*>(&panel)) return;
        // Compares the count before the decrement. With two boards, the first closing sees 2,
        // leaves 1 and shows the next; the second sees 1, leaves 0 and ends the step.
        m_messageBoardsCounter-- == 1 ? StartHide() : ShowNext();
    }
    static int32_t PlayerLevel() { return Balance().GetPlayerLevelByPoints(Village().BattlePoints()); }

    std::string m_firstMBMarkerKey;
    int32_t m_messageBoardsCounter = 0; // boards still to be closed
    bool m_isSubscribed = false;
};
DESCRIBE(LevelUpTutorialAction, Base<PointingStep>, m_firstMBMarkerKey)

/// Guides the player to level up a hero. Some dice are free and others cost something; the last button applies the
/// result.
class IncreaseLevelTutorialAction final : public TutorialAction {
public:
    // Joins the marker where an arrow goes with the click key of the control to unlock. The arrow
    // exists while the marker is registered.
    struct LevelButton {
        const std::string& MarkerKey() const noexcept { return m_markerKey; }
        const std::string& ClickKey() const noexcept { return m_clickKey; }
        bool PaidButton() const noexcept { return m_isPaidButton; }
        const engine::Handle<engine::SceneObject>& ArrowInstance() const noexcept { return m_arrowInstance; }

        void InitMarker(const TutorialMarkerTarget& target) {
            // The arrow is a copy, so the prototype itself stays unchanged. It takes the marker's
            // position once and isn't moved later.
            m_arrowInstance = engine::Instantiate(*m_arrowPrototype);
            m_arrowInstance->SetActive(true);
            m_arrowInstance->SetPosition(target.Tag()->Position());
        }
        void DeInitMarker() {
            // The handle is cleared together with the arrow, so a repeated call does nothing, and
            // UpdateBubbleState sees null instead of an arrow that is gone.
            if (const auto arrow = std::exchange(m_arrowInstance, nullptr)) engine::Destroy(*arrow);
        }
        RECORD(LevelButton)

    private:
        std::string m_markerKey, m_clickKey;
        base::Ref<engine::SceneObject> m_arrowPrototype;
        bool m_isPaidButton = false;
        engine::Handle<engine::SceneObject> m_arrowInstance;
    };

    void Init() override {
        // The bubbles stay hidden until UpdateBubbleState finds that the apply button is there.
        for (const auto& bubble : {m_freeBubble, m_paidBubble, m_applyBubble}) bubble->SetActive(false);
        TutorialAction::Init();
    }
    RECORD(IncreaseLevelTutorialAction)

private:
    void OnShown() override {
        m_shownKeys.Track(Method<&IncreaseLevelTutorialAction::OnComponentRegistered>(this),
                          Method<&IncreaseLevelTutorialAction::OnComponentDeregistered>(this));
        // A level gained by any hero ends the step, because the event's arguments are ignored.
        m_shownSubscriptions.Add(Village().Arsenal().EventCharacterLevelIncreased, [this](auto&&...) { StartHide(); });
    }
    void TickShown() override {
        // Registration only sets a flag, and the bubbles change on the next tick. Buttons that
        // register together can therefore come in any order, and all of them are counted by then.
        if (std::exchange(m_isNeedUpdateBubble, false)) UpdateBubbleState();
    }
    void Release() override { m_applyArrow->SetActive(false); }

    // A marker key ends the search at its first button. A click key doesn't, so a control shared
    // by several entries of m_buttons is counted for each entry.
    void OnComponentRegistered(std::string key, TutorialKeyTracker::Component component) {
        for (LevelButton& button : m_buttons) {
            // One component can serve several keys, so the target is asked for by key. It must be
            // a TutorialMarkerTarget, since the result of the cast is dereferenced directly.
            if (button.MarkerKey() == key)
                return button.InitMarker(*engine::As<TutorialMarkerTarget>(component->GetThis(key)));
            if (button.ClickKey() != key) continue;
            m_unlockedControls.Unlock(key, component);
            Count(button, 1);
        }
    }
    void OnComponentDeregistered(std::string key, TutorialKeyTracker::Component) {
        for (LevelButton& button : m_buttons) {
            if (button.MarkerKey() == key) return button.DeInitMarker();
            if (button.ClickKey() != key) continue;
            // Takes the button off the same counter that registration raised. Otherwise a bubble
            // would be shown for buttons that are gone.
            Count(button, -1);
            m_unlockedControls.Restore(key);
        }
    }
    // The apply button isn't counted as a dice button: it switches m_applyActive and requests an
    // update. Dice buttons only change their count, which the next update reads.
    void Count(const LevelButton& button, int32_t change) {
        if (button.ClickKey() == m_applyClickKey) {
            m_applyActive = change > 0;
            m_isNeedUpdateBubble = true;
        } else
            (button.PaidButton() ? m_paidButtonsCount : m_freeButtonsCount) += change;
    }

    /// m_applyArrow is hidden if there are only buttons for free dice.
    void UpdateBubbleState() {
        m_applyBubble->SetActive(m_applyActive);
        m_freeBubble->SetActive(m_applyActive && m_freeButtonsCount > 0);
        m_paidBubble->SetActive(m_applyActive && m_paidButtonsCount > 0);
        // With 2 free and 0 paid buttons, the arrow is hidden. With 2 free and 1 paid, or with
        // none of either, it is shown, provided that the apply button is there.
        if (!m_applyActive || (m_paidButtonsCount <= 0 && m_freeButtonsCount > 0))
            return m_applyArrow->SetActive(false);
        const auto* const apply =
            m_buttons.Find([this](const LevelButton& button) { return button.ClickKey() == m_applyClickKey; });
        // The position is taken from the arrow at the apply button's marker. Without that arrow,
        // m_applyArrow is left as it is.
        if (!apply || !apply->ArrowInstance()) return;
        m_applyArrow->SetPosition(apply->ArrowInstance()->Position());
        m_applyArrow->SetActive(true);
    }

    // Tells which entry of m_buttons is the apply button: the one with this click key.
    std::string m_applyClickKey;
    BXList<LevelButton> m_buttons;
    engine::Handle<engine::SceneObject> m_freeBubble, m_paidBubble, m_applyBubble, m_applyArrow;
    bool m_isNeedUpdateBubble = false, m_applyActive = false;
    // Dice buttons that are registered at the moment, without the apply button.
    int32_t m_freeButtonsCount = 0, m_paidButtonsCount = 0;
    UnlockedControls m_unlockedControls;
};
DESCRIBE(IncreaseLevelTutorialAction::LevelButton, m_markerKey, m_clickKey, m_arrowPrototype, m_isPaidButton)
DESCRIBE(IncreaseLevelTutorialAction, Base<TutorialAction>, m_applyClickKey, m_buttons, m_freeBubble, m_paidBubble,
         m_applyBubble, m_applyArrow)
