/*
 * Fills the widgets that display rewards and chooses which widget a reward gets.
 * UIRewardItem::Show stores a RewardLook, spreads it over the optional parts and lets UpdateCount
 * pass a copy on to the ItemView. Subclasses change the displayed count by overriding GetCount, or
 * fill parts of their own after Show. RewardItem stands apart from that chain and sets its own
 * text and images from the look. The RewardItemDesc functions clone a template widget under a
 * parent, and the one that takes a reward also fills the clone.
 */
#include "screens/shared/rewards/UIRewardItem.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/AssetProvider.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/ShowEither.h"

namespace ZR_Client::UI::Village {

using Utils::StringUtils;

DESCRIBE(UIRewardItem, Base<LoadableUIBehaviour>, m_additionalImage, m_additionalBack, _additionalHolder, m_infoButton,
         OPERATION(OnInfoButtonClick))
DESCRIBE(UIRewardItemExtra, Base<UIRewardItem>)
DESCRIBE(UIRewardRandomEquipment, Base<UIRewardItem>, m_secondWeaponIcon, m_rankIcon, m_effect, m_glyph, m_glyphDummy,
         m_weaponIcon, m_armorIcon)
DESCRIBE(RewardItem, Base<LoadableUIBehaviour>, m_rewardText, m_rewardIcon, m_runeSymbolIcon, m_effect)
DESCRIBE(RewardItemDesc, m_type, m_rewardItem)
DESCRIBE(UIRewardGoldIcon, MinCount, Icon)

static void ShowPicture(const engine::Handle<engine::Image>& image, const std::string& path) {
    // An empty path switches the whole image object off, so callers clear a picture by passing "".
    // A null image is skipped, which lets templates omit the part.
    if (!image) return;
    image->GetObject().SetActive(!path.empty());
    if (!path.empty()) SpriteLoading::SetSprite(image, path);
}
static void SetActive(const engine::Handle<engine::SceneObject>& object, bool isActive) {
    if (object) object->SetActive(isActive);
}

// ---- Basic item

ItemView& UIRewardItem::View() const { return *GetObject().Get<ItemView>(); }

// The order matters: CountText must be set before UpdateCount, because GetCount builds the
// displayed text from it. ShowEmote must come before UpdateCount too, because a loaded emote
// removes the picture from m_look.
void UIRewardItem::Show(RewardLook look) {
    if (look.Picture.empty()) look.Picture = View().Look().Picture;
    m_look = std::move(look);
    CountText = m_look.Count;
    ShowPicture(m_additionalImage, m_look.Symbol);
    SetActive(m_infoButton, m_look.HeroForSale.has_value());
    ShowEmote();
    UpdateCount();
}

void UIRewardItem::SetRewardIconSprite(ResourceType money) {
    RewardLook look = m_look;
    // The amount 0 isn't displayed, since only the picture of this temporary look is used. Show
    // then sets CountText back to m_look.Count, so a text assigned directly to CountText is lost.
    look.Picture = RewardLook::Of(money, 0).Picture;
    Show(std::move(look));
}

void UIRewardItem::UpdateCount() {
    // Works on a copy, so that m_look keeps the bare count and the name. Repeated calls therefore
    // don't add a bonus twice: "5" becomes "5(+2)" each time.
    ItemLook look = m_look;
    look.Count = GetCount();
    if (!m_hasName) look.Name.clear();
    View().Show(look);
}

void UIRewardItem::ShowEmote() {
    // Runs even if the new look has no emote, so that the emote of the previous reward goes away.
    ClearEmote();
    if (m_look.Emote.empty() || !_additionalHolder) return;
    const auto emote = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject(
        m_look.Emote, LoadingParams::DefaultUnimportant, {.Parent = _additionalHolder, .WorldPositionStays = false});
    // Otherwise the view would show the still picture together with the emote. If loading returns
    // null, the picture stays as a substitute.
    if (emote) m_look.Picture.clear();
}
void UIRewardItem::ClearEmote() {
    if (!_additionalHolder) return;
    for (int32_t i = 0; i < _additionalHolder->ChildCount(); ++i) engine::Destroy(_additionalHolder->Child(i));
}

void UIRewardItem::Clean() {
    ClearEmote();
    m_look = {};
    m_hasName = true;
    CountText.clear();
    ShowPicture(m_additionalImage, "");
    SetActive(m_infoButton, false);
    // Goes straight to the view, because Show would replace the empty picture with the one on
    // display.
    View().Show({});
}

void UIRewardItem::HideAdditionalBackground() { SetActive(m_additionalBack, false); }

void UIRewardItem::DisableName() {
    // Stays in force through later Show calls, until Clean sets it back.
    m_hasName = false;
    UpdateCount();
}

void UIRewardItem::OnInfoButtonClick() {
    if (!m_look.HeroForSale) return;
    // The type is copied into the lambda, so the callback depends neither on this item nor on its
    // current look.
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [type = *m_look.HeroForSale](VillageSubpanels& subpanels) {
        subpanels.ShowStoreCharacter(StoreCharacterInfoUtils::CreateDefault(type));
    });
}

// ---- Bonus amounts

std::string UIRewardItemExtra::GetCount() const {
    const auto& colors = UIManager::Instance().ColorSettings();
    const auto appendExtraCount = [this](engine::Color color) {
        // A CountText of "5" and an ExtraCount of 2 give "5", the colour code and "(+2)", in that
        // order. A bonus of 0 isn't left out here; DisplayMode::None does that.
        return base::Format("{0}{1}(+{2})", CountText, StringUtils::GetStringColorRepresentation(color),
                            StringUtils::FormatNumberByDigitNumber3(ExtraCount));
    };
    switch (ExtraRewardDisplayMode) {
    case DisplayMode::None: return CountText;
    case DisplayMode::Inactive: return appendExtraCount(colors.InactiveRewardColor());
    case DisplayMode::Active: return appendExtraCount(colors.ActiveRewardColor());
    }
    // Reached only if the mode holds a number that is none of the enumerators.
    throw base::ArgumentOutOfRangeException("ExtraRewardDisplayMode");
}

// ---- Equipment

void UIRewardRandomEquipment::SetInfo(std::string amount, CardType card, const ZR_Core::EquipmentItemDesc& item) {
    const EquipmentLook equipment = EquipmentLook::Of(item);
    RewardLook look = RewardLook::Of(card, std::move(amount), item);
    // Has to be set before Show, which hands the name to the view.
    look.Name = equipment.Name;
    Show(look);
    ShowPicture(m_rankIcon, AssetPathProvider::RankIcon(equipment.Rank));
    ShowPicture(m_secondWeaponIcon, equipment.IsPair ? "gui/" + equipment.Picture : "");
    // Only the first glyph is displayed. NoEffect also stands for an empty list, so one test
    // covers both cases.
    const CharacterEffectType glyph = equipment.Glyphs.empty() ? NoEffect : equipment.Glyphs[0]->GlyphType;
    if (m_glyph && glyph != NoEffect)
        m_glyph->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_equipment_glyph"),
                                                   TextProvider::Get(ProductType::Glyph, glyph)));
    SetActive(m_glyphDummy, glyph != NoEffect);
    if (m_effect) m_effect->SetText(equipment.Count); // the damage or health
    ShowEither(equipment.IsWeapon, m_weaponIcon, m_armorIcon);
}

// ---- Tutorial rewards

void RewardItem::Init(const ZR_Core::RewardDesc& reward) {
    m_effect.TryInit();
    m_effect.TryPlayEffect();
    const RewardLook look = RewardLook::Of(reward);
    // Unlike the images, the text is used without a null check, so a template must have it.
    m_rewardText->SetText("+" + look.Count);
    ShowPicture(m_rewardIcon, "gui/" + look.Picture);
    ShowPicture(m_runeSymbolIcon, look.Symbol); // a complete path, unlike Picture
}

// ---- Choosing the widget

static UIRewardItem& AddCopy(const UIRewardItem& widget, engine::SceneObject& parent) {
    UIRewardItem& item = engine::Instantiate(widget, {.Parent = engine::Handle(parent)});
    item.HideAdditionalBackground();
    return item;
}

UIRewardItem& RewardItemDesc::Create(const BXList<RewardItemDesc>& items, RewardType type,
                                     engine::SceneObject& parent) {
    // An entry without a type is compared as if it had the requested one, so it matches
    // everything, and the first match wins. With {T, A} before {nullopt, B}, type T gets A and the
    // others get B; in the reverse order, T would get B as well.
    const auto found =
        std::ranges::find_if(items, [&](const RewardItemDesc& item) { return item.m_type.value_or(type) == type; });
    if (found == items.end()) throw base::Exception("There are no UIRewardItem for type " + base::EnumText(type));
    return AddCopy(*found->m_rewardItem, parent);
}

void RewardItemDesc::Create(const BXList<RewardItemDesc>& items, const BXList<UIRewardGoldIcon>& gold,
                            const ZR_Core::RewardDesc& reward, engine::SceneObject& parent) {
    // Null if the reward doesn't change a resource count; such rewards skip the gold list and use
    // `items`.
    const auto* const money = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get());
    const UIRewardItem* widget = nullptr;
    // The loop doesn't stop at the first match, so the last one wins, which is why the list must
    // be ascending. With minimums of 1, 100 and 500, a count of 250 gets the widget for 100. A
    // count below the smallest minimum falls back to `items`.
    if (money && money->ResourceType == ResourceType::Premium)
        for (const UIRewardGoldIcon& icon : gold)
            if (icon.MinCount <= money->ResourceCount) widget = icon.Icon.Get();
    (widget ? AddCopy(*widget, parent) : Create(items, reward.Type(), parent)).SetInfo(reward);
}

}
