/*
 * Shows one option of a context menu and reports its click to the menu. Pointer events and the
 * Control both end in SetEntered and OnClick, so mouse, fingers and gamepad share one highlight
 * and one lock check. The lock is worked out anew in each frame from the callbacks in the
 * settings, which lets a button open by itself when its time is up. The derived class adds the
 * cost and the icon for its kind of price.
 */
#include "ui/context/ContextButton.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "game/data/util/ITimeController.h"
#include "ui/context/ContextMenu.h"

namespace ZR_Client::UI::ContextMenu {

DESCRIBE(ContextButton, Base<engine::Component>, m_name, m_separator, m_unselectedColor, m_selectedColor, m_lockedColor,
         OPERATION(OnPress))
DESCRIBE(ContextButtonWithExtendedPrice::ExtendedPrice, m_type, m_icon)
DESCRIBE(ContextButtonWithExtendedPrice::CardContextIcon, m_quality, m_icon)
DESCRIBE(ContextButtonWithExtendedPrice, Base<ContextButton>, m_cost, m_prices, m_activeCardIcon, m_inactiveCardItem)

void ContextButton::Init(ContextMenuBase& menu, const ContextButtonSettings& settings, bool isLast) {
    m_menu = menu;
    m_settings = settings;
    if (m_separator) m_separator->SetActive(!isLast);
    // Only for the gamepad and the arrow keys. The mouse and fingers use OnPointerEnter and OnPress.
    if (const auto control = GetObject().Get<BX::Core::Engine::UILegacy::Control>()) {
        m_subscriptions.Add(control->EventHoverIn, [this] { SetEntered(true); });
        m_subscriptions.Add(control->EventHoverOut, [this] { SetEntered(false); });
        m_subscriptions.Add(control->EventClick, Method<&ContextButton::OnClick>(this));
    }
    UpdateLock();
    // Needed although UpdateLock can set the colour: it does so only when the lock changes, and an
    // option that starts unlocked changes nothing.
    UpdateColor();
}

void ContextButton::UpdateLock() {
    // Starts from the name in the settings each time, so the remaining time is replaced and not
    // appended again and again.
    std::string name = m_settings.Name;
    bool isLocked = m_settings.Locker && m_settings.Locker();
    if (m_settings.UnlockTimeGetter) {
        const base::TimeSpan left =
            m_settings.UnlockTimeGetter() - BX::Core::SingletonManual<ITimeController>::Instance()->UtcNow();
        // The time lock adds to Locker and can't lift it. With 90 seconds left the button is
        // locked and shows them after the name; at zero or below, only Locker counts.
        if (left > base::TimeSpan()) {
            isLocked = true;
            name += " " + Utils::StringUtils::Duration(left);
        }
    }
    // Runs in every frame, so the label is touched only when its text differs, which for a
    // countdown is when the shown duration changes.
    if (m_name->Text() != name) m_name->SetText(name);
    if (std::exchange(m_locked, isLocked) != isLocked) UpdateColor();
}

void ContextButton::UpdateColor() {
    // The lock goes before the highlight: a locked button stays in its locked colour under the
    // pointer.
    m_name->Color = m_locked ? m_lockedColor : m_pointerEntered ? m_selectedColor : m_unselectedColor;
}

void ContextButton::SetEntered(bool isEntered) {
    m_pointerEntered = isEntered;
    UpdateColor();
}

void ContextButton::OnFrame() {
    // Real time, to match the speed of the player's fingers.
    m_shownSeconds += engine::Time::RealFrameTime();
    UpdateLock();
}

void ContextButton::OnPress() {
    constexpr float DoubleClickTime = 0.35f; // the first click of a double click may have opened the menu
    // A press 0.2 seconds after the button appeared is dropped, one after 0.4 seconds counts.
    // Clicks through the Control go straight to OnClick and don't wait.
    if (m_shownSeconds >= DoubleClickTime) OnClick();
}
void ContextButton::OnClick() {
    if (!m_locked) m_menu->OnButtonClick(m_settings);
}

// ---- ContextButtonWithExtendedPrice

void ContextButtonWithExtendedPrice::Init(ContextMenuBase& menu, const ContextButtonSettings& settings, bool isLast) {
    ContextButton::Init(menu, settings, isLast);
    m_name->GetObject().SetActive(!settings.Name.empty());
    m_cost->SetText(settings.Cost);
    for (const ExtendedPrice& price : m_prices) {
        price.m_icon->SetActive(price.m_type == settings.PriceType);
        // Each icon is switched on or off above, but only the Card icon of an option that costs a
        // card goes on to get a sprite for its quality.
        if (price.m_type != ContextItemPriceType::Card || settings.PriceType != price.m_type) continue;
        const auto& icons = settings.IsEnable ? m_activeCardIcon : m_inactiveCardItem;
        const auto* icon = icons.Find([&](const auto& card) { return card.m_quality == settings.CardQuality; });
        // Without an entry for this quality, the icon keeps the sprite it had.
        if (icon) price.m_icon->Get<engine::Image>()->Sprite = icon->m_icon;
    }
}

}
