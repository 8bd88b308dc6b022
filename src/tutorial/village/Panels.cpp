/*
 * Moves the player between village screens and quiets notifications during lessons. Steps that
 * open a building call Enter in OnShown; TickShown then tries until the building opens, and
 * ShowPanel goes on from there, often through VillageSubpanels::Open, before StartHide ends the
 * step. The instant steps do their work in a single Do call. The override steps at the end change
 * a setting in Apply and put it back in Revert.
 */
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/GroupActions.h"
#include "client/workflow/ClientWorkflow.h"
#include "engine/routine/Time.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "screens/shrine/ShrinePanel.h"
#include "screens/village/MainVillagePanel.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/village/BestHero.h"
#include "ui/screens/UIVillageFrontend.h"
#include "ui/screens/ZRTransitControl.h"
#include "village/buildings/SmithingProcess.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

// Steps that open screens in the village, and control what they show.

// ---- Opening screens

/// Enters a building. Retries while that isn't possible because another screen is opening.
class EnterBuildingStep : public TutorialAction {
public:
    RECORD(EnterBuildingStep)

protected:
    // Only schedules the attempt. With a time of 0, the next TickShown makes it at once, since 0
    // minus the frame time isn't above 0.
    void Enter(VillageBuildingType building) {
        m_building = building;
        m_timeToRetry = 0;
    }
    /// Called when the player is in the building.
    virtual void ShowPanel(const engine::Handle<Panel>& screen) = 0;

private:
    void TickShown() override {
        // With frames of 0.25 seconds, a wait of 1 second goes through 0.75, 0.5 and 0.25, and the
        // fourth tick tries again.
        if (!m_timeToRetry || (*m_timeToRetry -= engine::Time::FrameTime()) > 0) return;
        // Set before the call, because the callback clears it. If the callback ran during the call
        // and this line came later, the attempts would start again.
        m_timeToRetry = 1;
        BuildingPanel::Enter(m_building, [self = engine::Handle(*this)](const engine::Handle<Panel>& screen) {
            // Several attempts may be pending, and the exchange lets only the first successful one
            // through to ShowPanel. The handle and IsShown stop a callback that arrives after the
            // step is gone or hidden.
            if (self && self->IsShown() && std::exchange(self->m_timeToRetry, std::nullopt)) self->ShowPanel(screen);
        });
    }
    // Without a time, TickShown makes no more attempts, and a late callback does nothing.
    void Release() override { m_timeToRetry.reset(); }

    VillageBuildingType m_building{};
    std::optional<float> m_timeToRetry; // seconds; nullopt if there is nothing to open
};
DESCRIBE(EnterBuildingStep, Base<TutorialAction>)

class OpenPanelTutorialAction : public EnterBuildingStep {
public:
    RECORD(OpenPanelTutorialAction)

protected:
    // The building's screen is all that this step needs. Derived classes override this to open
    // more before they end the step.
    void ShowPanel(const engine::Handle<Panel>&) override { StartHide(); }

private:
    // If the player is in the building already, the step ends without a call to ShowPanel, so
    // whatever a derived class does there is left out too.
    void OnShown() override { BuildingPanel::IsIn(m_buildingType) ? StartHide() : Enter(m_buildingType); }

    VillageBuildingType m_buildingType{};
};
DESCRIBE(OpenPanelTutorialAction, Base<EnterBuildingStep>, m_buildingType)

/// Enters a building and opens a subpanel: the trader's materials, unless a derived class chooses another one. Opens
/// nothing if the player is in the building already.
class ShowVillageSubpanelsTutorialAction : public OpenPanelTutorialAction {
public:
    RECORD(ShowVillageSubpanelsTutorialAction)

protected:
    // Runs when the subpanels are open, and just before the step ends, so an override doesn't call
    // StartHide itself.
    virtual void ShowSubpanel(VillageSubpanels& subpanels) { subpanels.ShowStartKnorr(KnorrPanelState::Materials); }

private:
    // The step ends inside the callback rather than right after Open, so that the next step finds
    // the subpanel in place.
    void ShowPanel(const engine::Handle<Panel>&) override {
        VillageSubpanels::Open([self = engine::Handle(*this)](VillageSubpanels& subpanels) {
            if (!self || !self->IsShown()) return;
            self->ShowSubpanel(subpanels);
            self->StartHide();
        });
    }
};
DESCRIBE(ShowVillageSubpanelsTutorialAction, Base<OpenPanelTutorialAction>)

/// Shows the unused equipment next to a hero who can wear the first item.
class ShowWearerTutorialAction final : public EnterBuildingStep {
public:
    bool IsScreenFinished() const override { return !Wearer(); }
    RECORD(ShowWearerTutorialAction)

private:
    // Takes the first hero, in the order of the arsenal, who isn't on trial and can equip the
    // first unused item. Null if there are no unused items or nobody can wear that one; the
    // tutorial screen is then skipped.
    static base::Ref<ZR_Core::CharacterDesc> Wearer() {
        const auto& items = Village().InventoryEquip->Inventory();
        if (items.empty()) return nullptr;
        for (const auto& [id, hero] : Village().Arsenal().Characters())
            if (!hero->IsTrial() && Balance().CanEquipItem(*items.begin()->Value, hero->CharacterType())) return hero;
        return nullptr;
    }
    // Unlike OpenPanelTutorialAction, this doesn't check whether the player is inside already,
    // because the subpanels must be shown in either case.
    void OnShown() override { Enter(VillageBuildingType::GreatHall); }
    void ShowPanel(const engine::Handle<Panel>&) override {
        VillageSubpanels::Open([self = engine::Handle(*this)](VillageSubpanels& subpanels) {
            if (!self || !self->IsShown()) return;
            subpanels.ShowEquipment(PanelSide::Left);
            // Looked up again, since the items and heroes may have changed while the building was
            // opening. If nobody fits any more, the equipment is shown alone.
            if (const auto hero = Wearer()) subpanels.ShowCharacter(*hero, PanelSide::Right);
            self->StartHide();
        });
    }
};
DESCRIBE(ShowWearerTutorialAction, Base<EnterBuildingStep>)

/// Shows the unused equipment next to the current subpanel.
class ShowEquipmentTutorialAction final : public InstantStep {
    void Do() override {
        // Without open subpanels there is nothing to place the equipment next to, so the step does
        // nothing.
        if (auto* const subpanels = VillageSubpanels::Current()) subpanels->ShowEquipment(PanelSide::Left);
    }
    RECORD(ShowEquipmentTutorialAction)
};
DESCRIBE(ShowEquipmentTutorialAction, Base<InstantStep>)

/// Waits until the player has entered a building, by any means.
class ShowBuildingPanelTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_shownSubscriptions.Add(VillageRenderer::Instance()->VillageBuildingsRenderer->EventBuildingShown,
                                 [this](VillageBuildingRenderer& renderer) {
                                     // Other buildings don't end the step, so the player may look
                                     // into them on the way.
                                     if (renderer.VillageBuilding().BuildingType() == m_type) StartHide();
                                 });
    }
    RECORD(ShowBuildingPanelTutorialAction)

private:
    VillageBuildingType m_type{};
};
DESCRIBE(ShowBuildingPanelTutorialAction, Base<TutorialAction>, m_type)

class ShowMainVillagePanelTutorialAction final : public InstantStep {
    void Do() override {
        // Overlays and subpanels are closed first, since they are separate containers that going
        // back to the first panel doesn't address. Any of the three may be missing.
        if (auto* const overlays = VillageOverlayUpperContainer::Current()) overlays->HideAllPanels();
        if (auto* const screens = SubpanelsContainer::Current()) screens->HideAllPanels();
        auto* const village = UIVillageFrontend::Current();
        // Goes back unless the main panel is already current. If there is no current panel, the
        // cast gives null, and this goes back as well.
        if (village && !dynamic_cast<MainVillagePanel*>(village->CurrentPanel().Get())) village->BackToFirstPanel();
    }
    RECORD(ShowMainVillagePanelTutorialAction)
};
DESCRIBE(ShowMainVillagePanelTutorialAction, Base<InstantStep>)

/// Opens the panel where this tutorial screen starts. Players who have just finished the previous tutorial screen are
/// already there.
class ForceOpenPanelsTutorialAction final : public EnterBuildingStep {
public:
    // Names without a number continue from the one before, so ShrineShowLocket is 43 and
    // GreatHallShowStartArsenalForEquip is 45. A name inserted in between would shift those after
    // it. The number doesn't tell the building; Destinations does.
    INNER_ENUM(OpenType, int32_t, Shipyard = 1, ShipyardShowDrakkarHeads, Smithy = 11, SmithyShowSmithProcess,
               SmithyShowStartSmith, GreatHall = 21, Shrine = 31, ShrineShowStartShrine, ShrineShowShrineProcess,
               GreatHallShowBestCharacter = 42, ShrineShowLocket, ShrineShowEnchant, GreatHallShowStartArsenalForEquip,
               Knorr = 51, KnorrShowAmmunition)

private:
    struct Destination {
        OpenType Type;
        VillageBuildingType Building;
        // A plain function pointer, so the lambdas in Destinations must not capture anything.
        void (*Show)(VillageSubpanels& subpanels) = nullptr; // null: shows only the building's screen
    };
    // Needs a row for every OpenType that a lesson uses: without one, OnShown enters no building.
    static const std::vector<Destination> Destinations;

    // The player must have a hero, because BestHero throws otherwise.
    static void ShowBestCharacter(VillageSubpanels& subpanels) {
        subpanels.ShowEquipment(PanelSide::Left);
        subpanels.ShowCharacter(BestHero(), PanelSide::Right);
    }
    static void ShowSmithProcess(VillageSubpanels& subpanels) {
        // Null if nothing is being forged. The player then gets the screen for starting work
        // instead of the first process.
        const auto* const process = Village().Smithy().Processes().Find(0);
        process ? subpanels.ShowProcess(process->Get()) : subpanels.ShowStartSmith();
    }

    void OnShown() override {
        if (Tutorial()->IsAnyScreenFinished) return StartHide();
        if (const Destination* const destination = FindDestination()) Enter(destination->Building);
    }
    const Destination* FindDestination() const {
        const auto destination = std::ranges::find(Destinations, m_openType, &Destination::Type);
        return destination == Destinations.end() ? nullptr : &*destination;
    }
    void ShowPanel(const engine::Handle<Panel>& screen) override {
        const auto shrine = engine::As<ZR_Client::UI::Village::ShrinePanel>(screen);
        // Enchanting is a view of the shrine's own panel and not a subpanel, so it is chosen here,
        // and its row in Destinations has no Show function.
        if (shrine && m_openType == OpenType::ShrineShowEnchant) shrine->ShowEnchantView();
        // Can't be null here: ShowPanel is reached only through Enter, which OnShown calls only
        // when a row was found.
        const auto show = FindDestination()->Show;
        if (!show) return StartHide();
        // The function pointer is copied into the callback, which may run later, when this call
        // has long returned.
        VillageSubpanels::Open([self = engine::Handle(*this), show](VillageSubpanels& subpanels) {
            if (!self || !self->IsShown()) return;
            show(subpanels);
            self->StartHide();
        });
    }
    RECORD(ForceOpenPanelsTutorialAction)

    OpenType m_openType{};
};
const std::vector<ForceOpenPanelsTutorialAction::Destination> ForceOpenPanelsTutorialAction::Destinations = {
    {OpenType::Shipyard, VillageBuildingType::Shipyard},
    {OpenType::ShipyardShowDrakkarHeads, VillageBuildingType::Shipyard,
     [](auto& subpanels) { subpanels.ShowStartShipyard(ShipyardPanelState::Heads); }},
    {OpenType::Smithy, VillageBuildingType::Smithy},
    {OpenType::SmithyShowSmithProcess, VillageBuildingType::Smithy, ShowSmithProcess},
    {OpenType::SmithyShowStartSmith, VillageBuildingType::Smithy, [](auto& subpanels) { subpanels.ShowStartSmith(); }},
    {OpenType::GreatHall, VillageBuildingType::GreatHall},
    {OpenType::GreatHallShowBestCharacter, VillageBuildingType::GreatHall, ShowBestCharacter},
    {OpenType::GreatHallShowStartArsenalForEquip, VillageBuildingType::GreatHall,
     [](auto& subpanels) { subpanels.ShowStartArsenalForEquip(); }},
    {OpenType::Shrine, VillageBuildingType::Shrine},
    {OpenType::ShrineShowStartShrine, VillageBuildingType::Shrine},
    {OpenType::ShrineShowShrineProcess, VillageBuildingType::Shrine},
    {OpenType::ShrineShowLocket, VillageBuildingType::Shrine},
    {OpenType::ShrineShowEnchant, VillageBuildingType::Shrine},
    {OpenType::Knorr, VillageBuildingType::Knorr},
    {OpenType::KnorrShowAmmunition, VillageBuildingType::Knorr,
     [](auto& subpanels) { subpanels.ShowStartKnorr(KnorrPanelState::Ammunition); }},
};
DESCRIBE(ForceOpenPanelsTutorialAction, Base<EnterBuildingStep>, m_openType)

/// Performs any other transition between screens.
class TransitMessageTutorialAction final : public InstantStep {
    void Do() override { m_message.SafeInvoke(); }
    RECORD(TransitMessageTutorialAction)

private:
    TransitMessage m_message;
};
DESCRIBE(TransitMessageTutorialAction, Base<InstantStep>, m_message)

/// Returns to the village after a battle.
class LoadVillageTutorialAction final : public InstantStep {
    void Do() override { MainManager::Instance()->Workflow().LoadVillageAfterTutorial(); }
    RECORD(LoadVillageTutorialAction)
};
DESCRIBE(LoadVillageTutorialAction, Base<InstantStep>)

class ForceLeaveBattleGroupTutorialAction final : public InstantStep {
    void Do() override {
        if (Village().IsInBattleGroup()) PlayerActions::LeaveBattleGroup();
    }
    RECORD(ForceLeaveBattleGroupTutorialAction)
};
DESCRIBE(ForceLeaveBattleGroupTutorialAction, Base<InstantStep>)

// ---- Hiding notifications

/// Hides pop-ups about completed processes.
class HideCompletedProcessPopupTutorialAction final : public OverrideStep {
    void Apply() override {
        // New pop-ups are turned off before the open ones are closed, so that none can appear in
        // between.
        PlayerPopups().IsNeedCreatePopup = false;
        PlayerPopups().ForceQuitPopups();
    }
    void Revert() override {
        // The village may be gone by now, for example after a change to a battle. The flag is set
        // to true whatever it was before Apply.
        if (HasVillage()) PlayerPopups().IsNeedCreatePopup = true;
    }
    RECORD(HideCompletedProcessPopupTutorialAction)
};
DESCRIBE(HideCompletedProcessPopupTutorialAction, Base<OverrideStep>)

/// Hides the arrow that points at the tasks.
class TaskWindowEffectTutorialAction final : public OverrideStep {
    void Apply() override {
        const auto* const village = UIVillageFrontend::Current();
        // The panel is remembered, so that Revert changes the same one even if another is current
        // by then. If the main panel isn't current now, both methods change nothing.
        _affectedMainPanel = village ? engine::As<MainVillagePanel>(village->CurrentPanel()) : nullptr;
        if (_affectedMainPanel) _affectedMainPanel->SetNeedShowTaskWindowEffect(false);
    }
    void Revert() override {
        // Clears the handle, so a second Revert without a new Apply does nothing.
        const auto panel = std::exchange(_affectedMainPanel, nullptr);
        if (UIVillageFrontend::Current() && panel) panel->SetNeedShowTaskWindowEffect(true);
    }
    RECORD(TaskWindowEffectTutorialAction)

private:
    engine::Handle<MainVillagePanel> _affectedMainPanel;
};
DESCRIBE(TaskWindowEffectTutorialAction, Base<OverrideStep>)
