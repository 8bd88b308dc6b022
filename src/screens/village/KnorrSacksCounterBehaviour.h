#pragma once

#include "engine/animation/Animation.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"
#include "village/Forward.h"

/// Shows how many cards and unopened sacks the player has. When a count grows, its icon plays an effect. A click on a
/// kind of sack shows the player's sacks, or the trader if there are none. A click on the cards shows the trader.
class KnorrSacksCounterBehaviour final : public UIBehaviourBase {
public:
    using Place = engine::Handle<engine::SceneObject>;

    void OnInit() override;

    // The points to which new sacks fly.
    const Place& MaterialsSackPoint() const noexcept { return m_materialsSackPoint; }
    const Place& RunesSackPoint() const noexcept { return m_runesSackPoint; }

    void OnClick();
    void OnRunesClick();
    void OnCardsClick();
    RECORD(KnorrSacksCounterBehaviour)

private:
    void OnMaterialsSacksCountChanged(Knorr& knorr);
    void OnRunesSacksCountChanged(Knorr& knorr);
    void RefreshCardsCount();

    engine::Handle<ZRText> m_materialsSacksCount, m_runesSacksCount, m_cardsCount;
    Place m_materialsSackPoint, m_runesSackPoint;
    engine::Handle<engine::Animation> m_materialsSackBuyEffect, m_runesSackBuyEffect, m_cardsBuyEffect;

    int32_t m_currentMaterialsSacksCount = 0, m_currentRunesSacksCount = 0;
};
