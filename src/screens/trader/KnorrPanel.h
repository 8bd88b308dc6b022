#pragma once

#include "screens/shared/BuildingPanel.h"
#include "screens/shared/halves/Halves.h"

/// The trader: his stores, and the exchange.
class KnorrPanel final : public BuildingPanel {
public:
    void Show() override;
    void Hide() override;

    // What the template's buttons do.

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
    engine::Handle<engine::SceneObject> m_cardsAttention; // he has others than those that the player has seen
    // The player hasn't been there yet, and knows of no other store.
    engine::Handle<engine::SceneObject> m_materialsHelp, m_runesHelp;

    Subscriptions m_shown;
};

/// There are other goods than those that the player has seen.
class KnorrAssortmentNotifier final : public UIBehaviourBase {
public:
    INNER_ENUM(KnorrAssortmentType, int32_t, Ammunition, Glyphs)

    void OnInit() override;
    void UpdateNotification();
    RECORD(KnorrAssortmentNotifier)

private:
    engine::Handle<engine::SceneObject> _dummy;
    KnorrAssortmentType _knorrAssortmentType{};
};
