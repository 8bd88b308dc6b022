#pragma once

#include "app/effects/GraphicEffect.h"
#include "game/data/records/Rewards.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/panels/LoadableUIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// Shows a reward in a piece of the kit, such as templates/ui/kit/reward, and what a piece alone can't: an emote that
/// moves, or the way to a hero whom one can hire.
///
///     item->SetInfo(reward);
///     item->SetInfo(ResourceType::Silver, 150); // and all else that RewardLook knows
class UIRewardItem : public LoadableUIBehaviour {
public:
    template <class... A> void SetInfo(const A&... reward) { Show(RewardLook::Of(reward...)); }
    void SetBlessingInfo(int32_t hours) { Show(RewardLook::OfBlessing(hours)); }
    void SetTropheisInfo(int32_t count) { Show(RewardLook::OfTrophies(count)); }
    void SetValorInfo(std::string count) { Show(RewardLook::OfValor(std::move(count))); }
    void SetSacksInfo(int32_t count) { Show(RewardLook::OfSacks(count)); }
    /// Its words stay.
    void SetRewardIconSprite(ResourceType money);
    /// Keeps its picture when the look has none.
    virtual void Show(RewardLook look);

    std::string CountText; ///< how many; what players see of it may say more
    virtual std::string GetCount() const { return CountText; }
    void UpdateCount();

    /// Leaves it as it was before it was filled.
    virtual void Clean();
    void HideAdditionalBackground();
    void DisableName();
    /// The template's button for more calls this.
    void OnInfoButtonClick();
    RECORD(UIRewardItem)

protected:
    ItemView& View() const;
    const RewardLook& Look() const noexcept { return m_look; }

private:
    void ShowEmote();
    void ClearEmote();

    // Each is there or not.
    engine::Handle<engine::Image> m_additionalImage; // for the symbol
    engine::Handle<engine::SceneObject> m_additionalBack;
    engine::Handle<engine::SceneObject> _additionalHolder; // of an emote
    engine::Handle<engine::SceneObject> m_infoButton;      // shown while there is more to tell

    RewardLook m_look;
    bool m_hasName = true;
};

/// Also tells how many more there are, or could be: "5(+2)".
class UIRewardItemExtra : public UIRewardItem {
public:
    INNER_ENUM(DisplayMode, int32_t, None, Inactive, Active)

    // Both need an UpdateCount.
    DisplayMode ExtraRewardDisplayMode = DisplayMode::None;
    int32_t ExtraCount = 0;

    std::string GetCount() const override;
    RECORD(UIRewardItemExtra)
};

/// A weapon or armour that came out of a card, with its figures. No template has one yet.
class UIRewardRandomEquipment : public UIRewardItem {
public:
    using UIRewardItem::SetInfo;
    void SetInfo(std::string reward, CardType card, const ZR_Core::EquipmentItemDesc& item);
    RECORD(UIRewardRandomEquipment)

private:
    // Each is there or not.
    engine::Handle<engine::Image> m_secondWeaponIcon; // of a pair
    engine::Handle<engine::Image> m_rankIcon;
    engine::Handle<ZRText> m_effect, m_glyph;
    engine::Handle<engine::SceneObject> m_glyphDummy, m_weaponIcon, m_armorIcon;
};

/// A reward of the tutorial: its picture, "+20", and an effect.
class RewardItem : public LoadableUIBehaviour {
public:
    void Init(const ZR_Core::RewardDesc& reward);
    void DeInit() { m_effect.TryDeInit(); }
    RECORD(RewardItem)

private:
    engine::Handle<ZRText> m_rewardText;
    engine::Handle<engine::Image> m_rewardIcon;
    engine::Handle<engine::Image> m_runeSymbolIcon; // or none
    GraphicEffect m_effect;                         // or none
};

/// A widget for that much gold or more.
struct UIRewardGoldIcon {
    int32_t MinCount = 0;
    base::Ref<UIRewardItem> Icon;
    RECORD(UIRewardGoldIcon)
};

/// Which widget a screen has for a type of reward.
struct RewardItemDesc {
    std::optional<RewardType> m_type; ///< none: for all others. It stands last.
    base::Ref<UIRewardItem> m_rewardItem;
    RECORD(RewardItemDesc)

    /// A new one below `parent`. Throws Exception where the screen has none for that type.
    static UIRewardItem& Create(const BXList<RewardItemDesc>& items, RewardType type, engine::SceneObject& parent);
    /// With the reward in it. `gold` goes from little to much, and comes before the other widgets.
    static void Create(const BXList<RewardItemDesc>& items, const BXList<UIRewardGoldIcon>& gold,
                       const ZR_Core::RewardDesc& reward, engine::SceneObject& parent);
};

}

using ZR_Client::UI::Village::RewardItem;
using ZR_Client::UI::Village::RewardItemDesc;
using ZR_Client::UI::Village::UIRewardItem;
using ZR_Client::UI::Village::UIRewardItemExtra;
