#pragma once

#include "screens/shared/Timers.h"
#include "screens/shared/halves/Halves.h"
#include "screens/shared/prices/Prices.h"
#include "ui/kit/ItemView.h"
#include "ui/lists/ZRScrollListItem.h"

/// A badge that counts those of the player's heroes who can throw dice.
class CharacterLevelUpNotifier final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(CharacterLevelUpNotifier)

private:
    void UpdateInfo() const;

    engine::Handle<engine::SceneObject> _dummy;
    engine::Handle<ZRText> _lvlCount;
    CharactersDisplayType _charactersDisplayType{}; // which of them
};

/// A premium hero with his story, or all whom the player lacks, for sale. Whoever has the list does the selling.
class ComicsBundleScrollItem final : public ZRScrollListItemOf<ComicsBundleScrollItem> {
public:
    ActionNative<ComicsBundleScrollItem&> EventDoubleClicked; ///< only of one that can be bought

    void OnInit() override;
    void SetItem(ComicsBundleType bundle);
    ComicsBundleType BundleType() const noexcept { return m_bundle; }
    bool AlreadyBought() const noexcept { return m_isBought; }
    /// Nobody can buy it yet.
    bool ComingSoon() const noexcept { return m_isComing; }

    void SetFirstSelected() override { m_view->SetState(ItemState::Chosen); }
    void ResetSelection() override { m_view->SetState(m_isComing ? ItemState::Off : ItemState::Usual); }
    RECORD(ComicsBundleScrollItem)

private:
    void ShowAll();
    void ShowHero(PremiumCharacterType type);
    void ShowOffer(CharacterType type) const;

    engine::Handle<ItemView> m_view;
    engine::Handle<engine::SceneObject> m_costLabelDummy, m_alreadyBoughtDummy, m_comingSoonDummy; // one of them
    engine::Handle<StoreDescCostBehaviour> m_price;
    engine::Handle<ZRText> m_discountLabel;           // of all together
    engine::Handle<engine::SceneObject> m_offerDummy; // while he is cheaper: the full price, how much that is, how long
    engine::Handle<PriceBehaviour> m_fullPrice;
    engine::Handle<ZRText> m_offerPersentLabel;
    engine::Handle<VillageTimerBehaviour> m_timer;

    ComicsBundleType m_bundle{};
    bool m_isBought = false, m_isComing = false;
};
