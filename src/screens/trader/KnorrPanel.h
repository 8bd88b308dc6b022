#pragma once

#include "screens/shared/BuildingPanel.h"
#include "screens/shared/subpanels/Subpanels.h"

/// The trader's building, with the stores and the exchange.
class KnorrPanel final : public BuildingPanel {
public:
    void Show() override;
    void Hide() override;

    // Called by the template's buttons.

    void OnMaterialsClick();
    void OnRunesClick();
    void OnCardsClick();
    void OnRingsClick();
    void OnAmmunitionClick();
    void OnExchangeClick();
    RECORD(KnorrPanel)

private:
    void ShowHelp() const;

    engine::Handle<engine::SceneObject> m_materialsButton, m_runesButton, m_cardsButton;
    engine::Handle<engine::SceneObject> m_cardsAttention; // there are cards that the player hasn't seen yet
    // Each marks a store until the player has visited it or the next store is unlocked.
    engine::Handle<engine::SceneObject> m_materialsHelp, m_runesHelp;

    Subscriptions m_shownSubscriptions;
};

/// A badge for goods that the player hasn't seen yet.
class KnorrAssortmentNotifier final : public UIBehaviourBase {
public:
    INNER_ENUM(KnorrAssortmentType, int32_t, Ammunition, Glyphs)

    void OnInit() override;
    void UpdateNotification();
    RECORD(KnorrAssortmentNotifier)

private:
    engine::Handle<engine::SceneObject> _dummy; // the badge
    KnorrAssortmentType _knorrAssortmentType{};
};
