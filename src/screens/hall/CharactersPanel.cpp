/*
 * Fills a carousel with one item for each character type that isn't disabled and keeps the details
 * of the focused one current. InitSync or InitAsync creates the items, and Show then hands them to
 * the curve controller. A focus event leads to UpdateCharacter, which rebuilds m_offer; the price,
 * the buttons, the highlight and the hire and info buttons work from that offer. Hide saves the
 * choice in a static, from which the next Show restores it.
 */
#include "screens/hall/CharactersPanel.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/presentation/village/CameraVillageCharacter.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/routine/Time.h"
#include "screens/hall/CharacterTabs.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/panels/ShowEither.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/trade/PersonalOffersController.h"

DESCRIBE(CharacterItem, Base<BezierCurveItem>, _activeAnimationDelay, _activeAnimationBlendTime,
         _passiveAnimationBlendTime, _checkDummy, _namePlate, _nameLabel, _characterDummy)
DESCRIBE(CharacterOrderSettings, CharacterType, Order)
DESCRIBE(CharactersPanel, Base<VillagePanel>, m_stage, _characterBezierCurveController, _characterItemTemplate,
         _orderSettings, _characterNameLabel, _descriptionLabel, _hireDummy, m_owned, m_all, m_allText, m_price,
         m_hireEffect, OPERATION(OnHireButtonClick), OPERATION(OnInfoButtonClick), OPERATION(OnAllButtonClick))

// ---- Character

void CharacterItem::OnInit() {
    BezierCurveItem::OnInit();
    const auto update = [this](const auto&...) { UpdateName(); };
    m_subscriptions.Add(Village().Arsenal().EventCharacterAdded, update);
    SubscribeToPanel();
}

void CharacterItem::SetItem(const std::any& item) {
    // Throws std::bad_any_cast unless the value holds exactly a CharacterType. AddCharacter passes
    // one.
    m_characterType = std::any_cast<::CharacterType>(item);
    HeroModel hero = HeroModel::Load(m_characterType);
    engine::SceneObject& model = engine::Instantiate(*hero.Source, {.Parent = _characterDummy});
    // Puts the model and its children on the item's own layer, whatever layer the model's source
    // has.
    model.SetLayerWithChildren(GetObject().Layer());
    m_animation = model.GetInChildren<engine::Animation>(engine::Inactive::Included);
    m_passiveClip = std::move(hero.Passive);
    m_activeClip = std::move(hero.Active);
    UpdateName();
}

/// Marks premium characters that are already hired, because a player can have only one of each type.
void CharacterItem::UpdateName() const {
    _nameLabel->SetText(TextProvider::GetCharacterName(m_characterType));
    _namePlate->SetActive(IsPremium(m_characterType));
    _checkDummy->SetActive(Village().GreatHall().IsPremiumCharacterBought(m_characterType));
}

// Focus starts the countdown that Tick runs down; losing focus sets -1, which cancels a
// demonstration that hasn't begun. A character without an active clip keeps 0, so Tick does
// nothing for it.
void CharacterItem::SetFocused(bool isFocused) {
    BezierCurveItem::SetFocused(isFocused);
    _nameLabel->GetObject().Parent()->SetActive(!isFocused);
    if (!m_activeClip.empty()) m_activeAnimationDelayLeft = isFocused ? _activeAnimationDelay : -1;
}

void CharacterItem::Tick() {
    if (m_activeAnimationDelayLeft <= 0) return;
    m_activeAnimationDelayLeft -= engine::Time::RealFrameTime();
    if (m_activeAnimationDelayLeft > 0 || m_animation->IsPlaying(m_activeClip)) return;
    m_animation->CrossFade(m_activeClip, _activeAnimationBlendTime);
    // Queued behind the active clip, so that the model returns to its passive animation by itself.
    m_animation->CrossFadeQueued(m_passiveClip, _passiveAnimationBlendTime);
}

// ---- Carousel

BXList<CharacterType> CharactersPanel::CharacterTypes() const {
    auto types = BX::Core::ToBXList(base::EnumValues<CharacterType>());
    types.RemoveAll([](CharacterType type) { return PlayerSession().IsCharacterDisabled(type); });
    // Listed and unlisted types share one scale: a type with Order 2 comes before an unlisted type
    // whose number is 3. Equal keys keep their sequence from EnumValues, because the sort is
    // stable.
    std::ranges::stable_sort(types, {}, [this](CharacterType type) {
        const auto* order = _orderSettings.Find([type](const auto& one) { return one.CharacterType == type; });
        return order ? order->Order : int32_t(type);
    });
    return types;
}

void CharactersPanel::AddCharacter(CharacterType type) {
    // The copy becomes a child of the curve controller's object. Items are appended in the
    // sequence of the calls, so m_characterItems has the order of CharacterTypes, and the start
    // index in Show refers to that order.
    const auto& copy = m_stage->AddCopy(*_characterItemTemplate, _characterBezierCurveController->GetObject());
    m_characterItems.Add(copy.Get<CharacterItem>())->SetItem(type);
}

void CharactersPanel::InitSync(engine::Handle<engine::Camera> camera) {
    Init(std::move(camera));
    for (const CharacterType type : CharacterTypes()) AddCharacter(type);
}
/// Loads all models in parallel, because they are large, and adds one per frame.
engine::Routine<> CharactersPanel::InitAsync(engine::Handle<engine::Camera> camera) {
    Init(std::move(camera));
    std::vector<engine::LoadRequest<engine::SceneObject>> models;
    // Creates the requests for all models before the first co_await, so that they don't wait for
    // each other.
    for (const CharacterType type : CharacterTypes()) models.push_back(HeroModel::LoadAsync(type));
    // This second call of CharacterTypes runs before the routine first suspends, so it gives the
    // same list as the loop above, and models[i] belongs to the i-th type.
    for (size_t i = 0; const CharacterType type : CharacterTypes()) {
        co_await models[i++];
        // SetItem gets the model through the synchronous HeroModel::Load, so this has to come
        // after the wait for the same model.
        AddCharacter(type);
        co_await engine::NextFrame();
    }
}

void CharactersPanel::Show() {
    VillagePanel::Show();
    m_allText->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_bundle_discount"),
                                                 Rules().AllCharactersComicsBundleDiscount));
    auto& offers = *Village().PersonalOffersController;
    const auto updatePrice = [this](const auto&...) { UpdatePrice(); };
    m_shownSubscriptions.Add(Village().Arsenal().EventCharacterAdded, [this](const auto&...) { UpdateButtons(); });
    m_shownSubscriptions.Add(offers.EventOfferRegistered, updatePrice);
    m_shownSubscriptions.Add(offers.EventOfferViewed, updatePrice);
    m_shownSubscriptions.Add(offers.EventOfferDeregistered, updatePrice);
    // Subscribed before InitializeSlots below, so that a focus event raised while the slots are
    // filled isn't missed. The cast throws std::bad_cast for an item that isn't a CharacterItem.
    m_shownSubscriptions.Add(_characterBezierCurveController->EventItemFocused, [this](BezierCurveItem& item) {
        UpdateCharacter(dynamic_cast<CharacterItem&>(item).CharacterType());
    });
    constexpr int32_t StartIndex = 2; // this character has others on both sides
    // With ten characters this is 2; with only two it is 1, the last one.
    int32_t index = std::min(StartIndex, m_characterItems.Count() - 1);
    // m_isOnDrakkar is restored before any item is focused, because UpdateCharacter copies it into
    // the offer. If the saved character is no longer in the carousel, the default index stays.
    if (const auto choice = s_lastChoice.Restore()) {
        m_isOnDrakkar = choice->IsOnDrakkar;
        if (const auto* const item = FindItem(choice->Character)) index = m_characterItems.IndexOf(*item);
    }
    _characterBezierCurveController->InitializeSlots(m_characterItems, index);
}

void CharactersPanel::Hide() {
    s_lastChoice.Save(Choice{m_offer.CharacterType, m_isOnDrakkar});
    // Comes before RemoveAllItems, so that focus changes during the removal don't reach
    // UpdateCharacter and replace the offer.
    m_shownSubscriptions.Clear();
    m_characterToHighlight.reset();
    _characterBezierCurveController->RemoveAllItems(); // the stage destroys them
    VillagePanel::Hide();
}

// ---- Selected character

void CharactersPanel::UpdateCharacter(CharacterType type) {
    // A new offer has the default destination, so a choice that the player has made must be copied
    // into it again. Without a choice, the default stays.
    m_offer = StoreCharacterInfoUtils::CreateDefault(type);
    if (m_isOnDrakkar) m_offer.OnDrakkar = *m_isOnDrakkar;
    _characterNameLabel->SetText(TextProvider::GetCharacterName(type));
    _descriptionLabel->SetText(HeroIntroduction::GetDescription(type));
    UpdatePrice();
    UpdateHighlightEffect();
}

void CharactersPanel::UpdatePrice() {
    // Works on the current m_offer, so UpdateCharacter must have set its character before.
    StoreCharacterInfoUtils::UpdatePrice(m_offer);
    m_price->SetDesc(m_offer.Price, m_offer.ResourceType);
    UpdateButtons();
}

void CharactersPanel::UpdateButtons() const {
    // With two missing characters the bundle is shown; with one it is hidden, because the normal
    // hire button already covers that case.
    m_all->SetActive(Village().GreatHall().GetMissingPremiumCharacters().Count() > 1);
    ShowEither(Village().GreatHall().IsPremiumCharacterBought(m_offer.CharacterType), m_owned, _hireDummy);
}

void CharactersPanel::UpdateHighlightEffect() const {
    // An empty optional equals no character, so the effect stops when nothing is to be
    // highlighted.
    m_characterToHighlight == m_offer.CharacterType ? m_hireEffect->Play() : m_hireEffect->Stop();
}

// Stores the value twice: m_offer is what the hire button buys now, while m_isOnDrakkar carries
// the choice over to characters focused later and to the next Show.
void CharactersPanel::SetOnDrakkarValue(bool isOnDrakkar) {
    m_isOnDrakkar = isOnDrakkar;
    m_offer.OnDrakkar = isOnDrakkar;
}

// The result points into m_characterItems, so don't keep it across changes of that list.
const BezierCurveController::Item* CharactersPanel::FindItem(CharacterType type) const {
    return m_characterItems.Find(
        [type](const auto& one) { return dynamic_cast<CharacterItem&>(*one).CharacterType() == type; });
}

void CharactersPanel::SelectCharacter(CharacterType type) {
    // Set before the carousel moves, so that a focus event caused by the move already sees the new
    // value. The update at the end covers a character that is in the middle already.
    m_characterToHighlight = type;
    if (const auto* const item = FindItem(type))
        _characterBezierCurveController->CenteredItem(**item); // moves it to the middle
    UpdateHighlightEffect();
}

void CharactersPanel::OnHireButtonClick() { StoreCharacterInfoUtils::TryBuy(m_offer); }
void CharactersPanel::OnInfoButtonClick() {
    // Captures a copy of the offer, so that the subpanel gets the character of this click even if
    // the carousel moves on.
    VillageSubpanels::Open([hero = m_offer](VillageSubpanels& subpanels) { subpanels.ShowStoreCharacter(hero); });
}
/// Heroes are sold together with their stories, as "comics bundles".
void CharactersPanel::OnAllButtonClick() {
    VillageSubpanels::Open(
        [](VillageSubpanels& subpanels) { subpanels.ShowComicsBundleInfo(ComicsBundleType::AllCharacters); });
}
