#pragma once

#include "screens/sacks/KnorrSacksUnpackingController.h"
#include "screens/shared/CountBehaviours.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/VillagePanel.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/toggles/UITabBehaviour.h"

/// Opens the player's sacks of materials and runes: one at a time with a tap, or several at once.
class KnorrPackagesSubpanel final : public VillagePanel, public ISacksPanel {
public:
    void OnInit() override;
    void Show() override;
    void ShowRunes() override;
    /// Returns to the previous screen.
    void ExternalHide();
    RECORD(KnorrPackagesSubpanel)

private:
    CraftingResourceType Type() const;
    int32_t SacksCount() const;
    int32_t FindTabWithSacks() const;
    void OnTabToggled();
    void ShowSackSelection();
    void RefreshPackagesInfo();
    void OnCountChanged();

    void OnUnpackAllButtonClick();
    void OnSackUnpackingStarted();
    void OnSackEmptied();
    void OnDoneButtonClick();

    engine::Handle<KnorrSacksUnpackingController> m_sacksUnpackingController;
    engine::Handle<UITabGroupBehaviour> m_toggleGroup; // materials, runes
    engine::Handle<ZRText> m_materialsSacksCornerCountLabel, m_runesSacksCornerCountLabel;
    engine::Handle<engine::SceneObject> m_unpackingInProgressDummy; // shown until the sack is empty
    engine::Handle<engine::SceneObject> m_unpackingFinishedDummy;   // shown after that
    engine::Handle<engine::SceneObject> m_blackoutDummy;            // behind both
    engine::Handle<engine::SceneObject> m_selectSackToUnpackLabel, m_noAvailableSacksLabel;
    engine::Handle<ChangeableCountBehaviour> m_chooser; // the number of sacks to open at once
    engine::Handle<engine::SceneObject> m_addButton, m_subtractButton;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_unpackAllButton, m_doneButton;
    engine::Handle<ZRText> m_unpackingCountLabel; // the text on m_unpackAllButton
    engine::Handle<GamepadPanelBehaviour> m_gamepadPanel;

    bool m_isUnpack = false;    // a sack is open and still has contents
    bool m_isUnpackAll = false; // the player has pressed m_unpackAllButton
};
