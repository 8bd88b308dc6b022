/*
 * Holds two independent widgets. One shows how many heroes can be improved and recounts whenever
 * the arsenal reports a change. The other is a store entry for one premium hero or for all of
 * them: SetItem works out whether it is bought or coming soon, and these two flags then decide
 * what is visible and whether a double click is passed on.
 */
#include "screens/hall/HeroOffers.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/trade/PersonalOffersController.h"

DESCRIBE(CharacterLevelUpNotifier, Base<UIBehaviourBase>, _dummy, _lvlCount, _charactersDisplayType)
DESCRIBE(ComicsBundleScrollItem, Base<ZRScrollListItem>, m_view, m_costLabelDummy, m_alreadyBoughtDummy,
         m_comingSoonDummy, m_price, m_discountLabel, m_offerDummy, m_fullPrice, m_offerPersentLabel, m_timer)

// ---- Level-ups

void CharacterLevelUpNotifier::OnInit() {
    const auto update = [this](const auto&...) { UpdateInfo(); };
    m_subscriptions.Add(Village().Arsenal().EventCharacterLevelIncreased, update);
    m_subscriptions.Add(Village().Arsenal().EventCharacterValorChanged, update);
    m_subscriptions.Add(Village().Arsenal().EventCharactersChanged, update);
    // The events report only later changes, so the first count is made here.
    UpdateInfo();
}

static const Arsenal::Heroes& GetHeroes(CharactersDisplayType type) {
    switch (type) {
    case CharactersDisplayType::Raid: return Village().Arsenal().RaidCharacters();
    case CharactersDisplayType::Drakkar: return Village().Arsenal().DrakkarCharacters();
    case CharactersDisplayType::All: return Village().Arsenal().Characters();
    }
    // Reached only by a value outside the enumeration's three cases, such as a wrong number in the
    // described data.
    throw base::Exception(base::Format("Unknown {0} - {1}", "CharactersDisplayType", base::EnumText(type)));
}

void CharacterLevelUpNotifier::UpdateInfo() const {
    // Counts heroes, not possible improvements: heroes with 0, 3 and 1 give 2.
    const auto count = std::ranges::count_if(GetHeroes(_charactersDisplayType),
                                             [](const auto& hero) { return hero.Value->CanIncreaseParamsCount > 0; });
    _dummy->SetActive(count > 0);
    _lvlCount->SetText(base::ToText(count));
}

// ---- Character and story bundles

void ComicsBundleScrollItem::OnInit() {
    ZRScrollListItemOf::OnInit();
    // The flags are read at the time of the click, so the handler stays right when SetItem gives
    // this entry another bundle.
    m_subscriptions.Add(Control()->EventDoubleClick, [this] {
        if (!m_isBought && !m_isComingSoon) EventDoubleClicked.SafeInvoke(*this);
    });
}

void ComicsBundleScrollItem::SetItem(ComicsBundleType bundle) {
    // The length is 4, so "gui/a/b" becomes "a/b". Without the cut, the prefix would be there
    // twice.
    constexpr size_t PrefixLength = std::string_view("gui/").size(); // ItemView adds this prefix
    m_bundleType = bundle;
    m_view->Show({.Picture = AssetPathProvider::ComicsBundleIcon(bundle).substr(PrefixLength),
                  .Quality = ItemQuality::Gold,
                  .Name = TextProvider::GetComicsBundleName(bundle)});
    // Hidden first, because the methods below only switch these on, and the entry may have shown
    // another bundle before.
    m_offerDummy->SetActive(false);
    m_discountLabel->GetObject().SetActive(false);
    if (bundle == ComicsBundleType::AllCharacters)
        ShowAllCharacters();
    else
        ShowHero(ToPremiumCharacterType(bundle));
    // Exactly one of these three is visible, since m_isBought is never set together with
    // m_isComingSoon.
    m_comingSoonDummy->SetActive(m_isComingSoon);
    m_alreadyBoughtDummy->SetActive(m_isBought);
    m_costLabelDummy->SetActive(!m_isBought && !m_isComingSoon);
    ResetSelection();
}

void ComicsBundleScrollItem::ShowAllCharacters() {
    const auto& hall = Village().GreatHall();
    m_isComingSoon = false;
    m_isBought = hall.IsAllPremiumCharactersBought();
    // Set even if everything is bought; SetItem hides the cost in that case.
    m_price->SetDesc(hall.GetAllCharactersBundlePrice(), ResourceType::Premium);
    if (hall.GetMissingPremiumCharacters().Count() < 2) return; // a single character isn't cheaper
    m_discountLabel->GetObject().SetActive(true);
    m_discountLabel->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_comics_bundle_discount"),
                                                       Balance().GeneralSettings->AllCharactersComicsBundleDiscount));
}

void ComicsBundleScrollItem::ShowHero(PremiumCharacterType type) {
    // This check takes precedence: a type that can't be bought appears as coming soon, even if the
    // player has it. The price is then left as it was, because SetItem hides it.
    m_isComingSoon = !PlayerSession().IsCharacterAllowedToBuy(type);
    m_isBought = !m_isComingSoon && Village().GreatHall().IsPremiumCharacterBought(type);
    if (!m_isComingSoon && !m_isBought) ShowOffer(ToCharacterType(type));
}

void ComicsBundleScrollItem::ShowOffer(CharacterType type) const {
    const auto& hall = Village().GreatHall();
    // Decides whether the old price and the percentage appear: 20 gives "-20%", while 0 or less
    // leaves just the price, with the offer part hidden as SetItem left it.
    const int32_t percent = hall.GetOfferPercent(type);
    m_price->SetDesc(hall.GetPrice(type, /*level*/ 1, /*withDiscount*/ true, /*withPersonalOffer*/ true),
                     ResourceType::Premium);
    if (percent <= 0) return;
    m_offerDummy->SetActive(true);
    // Both prices include a personal offer, because the percentage is only that of the discount.
    m_fullPrice->SetInfo(hall.GetPrice(type, /*level*/ 1, /*withDiscount*/ false, /*withPersonalOffer*/ true),
                         ResourceType::Premium, /*useEnoughResourceColor*/ false);
    m_offerPersentLabel->SetText(base::Format("-{0}%", percent));
    // The timer is for the personal offer, not for the discount.
    const auto offer = Village().PersonalOffersController->TryGetPersonalOffer(
        Balance().GetCharacterBalance(ToCharacterViewType(type))->OfferType);
    // A discount without a personal offer shows its percentage but no timer.
    m_timer->GetObject().SetActive(bool(offer));
    if (offer) m_timer->SetFinishTime(offer->FinishTime);
}
