#pragma once

#include "base/DateTime.h"
#include "base/Enum.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/PointerEvents.h"
#include "game/data/kinds/CardTypes.h"

/// The icon that shows what an option costs. Only Premium, Silver and Card have one.
ENUM(ContextItemPriceType, int32_t, None, Premium, Silver, Card, ClanChallenges, ClanChat, ClanBank, ClanDuel, ClanWar,
     ClanDevelopment, ClanMembers, WatchAd)

namespace ZR_Client::UI::ContextMenu {

class ContextMenuBase;

/// An option of a context menu.
struct ContextButtonSettings {
    std::string Name;
    Handler<> Callback;
    std::string Cost;
    ContextItemPriceType PriceType = ContextItemPriceType::None;
    ::CardQuality CardQuality = ::CardQuality::Ordinary; // for the icon, if the option costs a card
    bool IsEnable = true;                                // selects the icon of the card; doesn't prevent clicks
    std::function<base::DateTime()> UnlockTimeGetter;    // empty: not locked by time
    std::function<bool()> Locker;                        // locked while it returns true
};

/// A button for an option. While it is locked, it can't be clicked, and shows the remaining time if that is known.
class ContextButton : public engine::Component, public engine::IPointerEnter, public engine::IPointerExit {
public:
    virtual void Init(ContextMenuBase& menu, const ContextButtonSettings& settings, bool isLast);
    bool Locked() const noexcept { return m_locked; }
    /// Called by the template for clicks with the mouse or a finger. Ignores the second click of a double click if the
    /// first one has opened the menu.
    void OnPress();
    /// Called directly when the option is chosen with a gamepad or the arrow keys.
    void OnClick();
    void OnPointerEnter(engine::PointerEvent&) override { SetEntered(true); }
    void OnPointerExit(engine::PointerEvent&) override { SetEntered(false); }
    RECORD(ContextButton)

protected:
    engine::Handle<engine::Label> m_name;

private:
    void OnFrame() override;
    void SetEntered(bool isEntered);
    void UpdateLock();
    void UpdateColor();

    engine::Handle<engine::SceneObject> m_separator; // hidden for the last option
    engine::Color m_unselectedColor{1, 1, 1, 1}, m_selectedColor{1, 235 / 255.0f, 4 / 255.0f, 1},
        m_lockedColor{0.5f, 0.5f, 0.5f, 1};
    engine::Handle<ContextMenuBase> m_menu;
    ContextButtonSettings m_settings;
    bool m_locked = false, m_pointerEntered = false;
    float m_shownSeconds = 0; // since the button appeared
    Subscriptions m_subscriptions;
};

/// Also shows the price.
class ContextButtonWithExtendedPrice final : public ContextButton {
public:
    struct ExtendedPrice {
        ContextItemPriceType m_type{};
        engine::Handle<engine::SceneObject> m_icon;
        RECORD(ExtendedPrice)
    };
    struct CardContextIcon {
        CardQuality m_quality = CardQuality::Ordinary;
        base::Ref<engine::Sprite> m_icon;
        RECORD(CardContextIcon)
    };

    void Init(ContextMenuBase& menu, const ContextButtonSettings& settings, bool isLast) override;
    RECORD(ContextButtonWithExtendedPrice)

private:
    engine::Handle<engine::Label> m_cost;
    BXList<ExtendedPrice> m_prices;
    BXList<CardContextIcon> m_activeCardIcon, m_inactiveCardItem;
};

}

using ZR_Client::UI::ContextMenu::ContextButtonSettings;
