#pragma once

#include "screens/shared/Timers.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "ui/kit/ItemView.h"
#include "ui/lists/ZRScrollListItem.h"

/// A badge with the number of characters that have dice to throw.
class CharacterLevelUpNotifier final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(CharacterLevelUpNotifier)

private:
    void UpdateInfo() const;

    engine::Handle<engine::SceneObject> _dummy;
    engine::Handle<ZRText> _lvlCount;
    CharactersDisplayType _charactersDisplayType{}; // which characters to count
};

/// A bundle for sale: a premium character with its story, or all such characters that the player doesn't have. No
/// screen lists bundles yet. One that does has to handle the purchase.
class ComicsBundleScrollItem final : public ZRScrollListItemOf<ComicsBundleScrollItem> {
public:
    ActionNative<ComicsBundleScrollItem&> EventDoubleClicked; ///< only for items that can be bought

    void OnInit() override;
    void SetItem(ComicsBundleType bundle);
    ComicsBundleType BundleType() const noexcept { return m_bundleType; }
    bool AlreadyBought() const noexcept { return m_isBought; }
    /// True if the item can't be bought yet.
    bool ComingSoon() const noexcept { return m_isComingSoon; }

    void SetFirstSelected() override { m_view->SetState(ItemState::Chosen); }
    void ResetSelection() override { m_view->SetState(m_isComingSoon ? ItemState::Off : ItemState::Usual); }
    RECORD(ComicsBundleScrollItem)

private:
    void ShowAllCharacters();
    void ShowHero(PremiumCharacterType type);
    void ShowOffer(CharacterType type) const;

    engine::Handle<ItemView> m_view;
    engine::Handle<engine::SceneObject> m_costLabelDummy, m_alreadyBoughtDummy, m_comingSoonDummy; // only one is shown
    engine::Handle<StoreDescCostBehaviour> m_price;
    engine::Handle<ZRText> m_discountLabel;           // for the bundle of all characters
    engine::Handle<engine::SceneObject> m_offerDummy; // full price, discount and time left
    engine::Handle<PriceBehaviour> m_fullPrice;
    engine::Handle<ZRText> m_offerPersentLabel;
    engine::Handle<VillageTimerBehaviour> m_timer;

    ComicsBundleType m_bundleType{};
    bool m_isBought = false, m_isComingSoon = false;
};
