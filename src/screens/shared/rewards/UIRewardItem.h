#pragma once

#include "app/effects/GraphicEffect.h"
#include "game/data/records/Rewards.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/panels/LoadableUIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// Shows a reward with an ItemView, such as templates/ui/kit/reward. Adds what the view alone can't show: animated
/// emotes, and a link to a character that can be hired.
///
///     item->SetInfo(reward);
///     item->SetInfo(ResourceType::Silver, 150); // and everything else that RewardLook supports
class UIRewardItem : public LoadableUIBehaviour {
public:
    template <class... A> void SetInfo(const A&... reward) { Show(RewardLook::Of(reward...)); }
    void SetBlessingInfo(int32_t hours) { Show(RewardLook::OfBlessing(hours)); }
    void SetTropheisInfo(int32_t count) { Show(RewardLook::OfTrophies(count)); }
    void SetValorInfo(std::string count) { Show(RewardLook::OfValor(std::move(count))); }
    void SetSacksInfo(int32_t count) { Show(RewardLook::OfSacks(count)); }
    /// Replaces the picture and keeps the texts.
    void SetRewardIconSprite(ResourceType money);
    /// Keeps the current picture if `look` has none.
    virtual void Show(RewardLook look);

    std::string CountText; ///< the bare count; the displayed text may contain more
    virtual std::string GetCount() const { return CountText; }
    void UpdateCount();

    /// Resets the item to its state before SetInfo.
    virtual void Clean();
    void HideAdditionalBackground();
    void DisableName();
    /// Called by the template's info button.
    void OnInfoButtonClick();
    RECORD(UIRewardItem)

protected:
    ItemView& View() const;
    const RewardLook& Look() const noexcept { return m_look; }

private:
    void ShowEmote();
    void ClearEmote();

    // All parts are optional.
    engine::Handle<engine::Image> m_additionalImage; // for RewardLook::Symbol
    engine::Handle<engine::SceneObject> m_additionalBack;
    engine::Handle<engine::SceneObject> _additionalHolder; // parent of an animated emote
    engine::Handle<engine::SceneObject> m_infoButton;      // for a character that can be hired

    RewardLook m_look;
    bool m_hasName = true;
};

/// Also shows an actual or possible bonus: "5(+2)".
class UIRewardItemExtra : public UIRewardItem {
public:
    INNER_ENUM(DisplayMode, int32_t, None, Inactive, Active)

    // Call UpdateCount after changing these.
    DisplayMode ExtraRewardDisplayMode = DisplayMode::None;
    int32_t ExtraCount = 0;

    std::string GetCount() const override;
    RECORD(UIRewardItemExtra)
};

/// A weapon or a piece of armour from a card, with its stats. Not used by any template yet.
class UIRewardRandomEquipment : public UIRewardItem {
public:
    using UIRewardItem::SetInfo;
    void SetInfo(std::string amount, CardType card, const ZR_Core::EquipmentItemDesc& item);
    RECORD(UIRewardRandomEquipment)

private:
    // All parts are optional.
    engine::Handle<engine::Image> m_secondWeaponIcon; // for pairs
    engine::Handle<engine::Image> m_rankIcon;
    engine::Handle<ZRText> m_effect; // the damage or health
    engine::Handle<ZRText> m_glyph;
    engine::Handle<engine::SceneObject> m_glyphDummy, m_weaponIcon, m_armorIcon;
};

/// A tutorial reward with its picture, a count such as "+20", and an effect.
class RewardItem : public LoadableUIBehaviour {
public:
    void Init(const ZR_Core::RewardDesc& reward);
    void DeInit() { m_effect.TryDeInit(); }
    RECORD(RewardItem)

private:
    engine::Handle<ZRText> m_rewardText;
    engine::Handle<engine::Image> m_rewardIcon;
    engine::Handle<engine::Image> m_runeSymbolIcon; // optional
    GraphicEffect m_effect;                         // optional
};

/// The widget for `MinCount` or more gold.
struct UIRewardGoldIcon {
    int32_t MinCount = 0;
    base::Ref<UIRewardItem> Icon;
    RECORD(UIRewardGoldIcon)
};

/// The widget for a type of reward.
struct RewardItemDesc {
    std::optional<RewardType> m_type; ///< nullopt matches all other types and must come last
    base::Ref<UIRewardItem> m_rewardItem;
    RECORD(RewardItemDesc)

    /// Creates a widget under `parent`. Throws Exception if `items` has no widget for this type.
    static UIRewardItem& Create(const BXList<RewardItemDesc>& items, RewardType type, engine::SceneObject& parent);
    /// Creates a widget that shows the reward. `gold` is sorted by count and takes precedence over `items`.
    static void Create(const BXList<RewardItemDesc>& items, const BXList<UIRewardGoldIcon>& gold,
                       const ZR_Core::RewardDesc& reward, engine::SceneObject& parent);
};

}

using ZR_Client::UI::Village::RewardItem;
using ZR_Client::UI::Village::RewardItemDesc;
using ZR_Client::UI::Village::UIRewardItem;
using ZR_Client::UI::Village::UIRewardItemExtra;
