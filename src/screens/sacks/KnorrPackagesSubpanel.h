#pragma once

#include "screens/sacks/KnorrSacksUnpackingController.h"
#include "screens/shared/CountBehaviours.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/VillagePanel.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/toggles/UITabBehaviour.h"

/// Where the player opens his sacks of materials and of runes: one by a tap, or as many at once as he chooses.
class KnorrPackagesSubpanel final : public VillagePanel, public ISacksPanel {
public:
    void OnInit() override;
    void Show() override;
    void ShowRunes() override;
    /// Back to where he came from.
    void ExternalHide();
    RECORD(KnorrPackagesSubpanel)

private:
    CraftingResourceType Type() const;
    int32_t SacksCount() const;
    int32_t TabWithSacks() const;
    void OnTabToggled();
    void OfferSacks();
    void RefreshPackagesInfo();
    void OnCountChanged();

    void OnUnpackAllButtonClick();
    void OnSackUnpackingStarted();
    void OnSackEmptied();
    void OnDoneButtonClick();

    engine::Handle<KnorrSacksUnpackingController> m_sacksUnpackingController;
    engine::Handle<UITabGroupBehaviour> m_toggleGroup; // materials, runes
    engine::Handle<ZRText> m_materialsSacksCornerCountLabel, m_runesSacksCornerCountLabel;
    // While there is something in a sack, after that, and behind both.
    engine::Handle<engine::SceneObject> m_unpackingInProgressDummy, m_unpackingFinishedDummy, m_blackoutDummy;
    engine::Handle<engine::SceneObject> m_selectSackToUnpackLabel, m_noAvailableSacksLabel;
    engine::Handle<ChangeableCountBehaviour> m_chooser; // how many at once
    engine::Handle<engine::SceneObject> m_addButton, m_subtractButton;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_unpackAllButton, m_doneButton;
    engine::Handle<ZRText> m_unpackingCountLabel; // what the first does
    engine::Handle<GamepadPanelBehaviour> m_gamepadPanel;

    bool m_isUnpack = false;
    bool m_isUnpackAll = false; // by the button
};
