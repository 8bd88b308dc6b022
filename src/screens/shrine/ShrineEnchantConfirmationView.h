#pragma once

#include "async/Task.h"
#include "async/TaskCompletionSource.h"
#include "game/data/records/EquipmentRecords.h"
#include "screens/shrine/GlyphView.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UIToggleBehaviour.h"

namespace ZR_Client::UI::Village {

/// A glyph that can be chosen for an item.
class ShrineEnchantOptionSlot final : public UIBehaviourBase {
public:
    ActionNative<ShrineEnchantOptionSlot&> EventSelected;

    void OnInit() override;

    void SetOption(const base::Ref<ZR_Core::GlyphSlot>& option);
    const base::Ref<ZR_Core::GlyphSlot>& Option() const noexcept { return m_option; }
    void SetSelection(bool isSelected) const { m_view->SetState(isSelected ? ItemState::Chosen : ItemState::Usual); }
    void SetInteractable(bool isInteractable);
    RECORD(ShrineEnchantOptionSlot)

private:
    engine::Handle<GlyphView> m_view;

    base::Ref<ZR_Core::GlyphSlot> m_option;
};

/// Lets the player choose one of several glyphs for an item. In automatic mode, selects the best one after a short
/// delay.
class ShrineEnchantConfirmationView final : public UIBehaviourBase {
public:
    template <class T> using Task = Duskel::Async::Task<T>;
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    void OnInit() override;
    void OnDeInit() override { Hide(); }

    /// Shows the view in manual mode. Offers the automatic mode if the player has enough glyphs for the item.
    void Show(const ZR_Core::EquipmentItemDesc& item);
    /// Hides the view and cancels a pending selection.
    void Hide();
    /// Returns the index of the selected option, or nullopt if the selection was cancelled. If the view is
    /// hidden during an automatic selection, throws OperationCanceledException instead.
    Task<std::optional<int32_t>> ConfirmEnchantment(Item item, bool isAuto, base::CancellationToken token);
    /// True if the following selections should be automatic as well.
    bool AutostartActive() const noexcept { return m_isAutomatic; }

    // Button handlers.
    void OnConfirmationButtonClick();
    void OnAutostartButtonClick();
    void OnAutostopButtonClick();
    RECORD(ShrineEnchantConfirmationView)

private:
    using Slot = engine::Handle<ShrineEnchantOptionSlot>;

    void OnOptionSelected(ShrineEnchantOptionSlot& slot);
    void ResetOptionSelection();
    // These only cancel the selection of an option. The enchantment itself can still be resumed.
    void CancelEnchantment(); // the player's selection
    void CancelAutoEnchant(); // the automatic selection
    void RefreshControls();
    int32_t ConfirmOption();
    Task<int32_t> ChooseBest(base::CancellationToken token);

    engine::Handle<engine::SceneObject> _confirmationInfo;
    engine::Handle<engine::SceneObject> m_ask; // asks the player to select an option; hidden afterwards
    engine::Handle<ZRText> _confirmationDesc;  // the effect of the selected option
    engine::Handle<engine::SceneObject> _confirmationButton, _autoStartButton, _autoStopButton;
    engine::Handle<engine::SceneObject> m_maxEffectDummy; // contains _maxEffectToggle and its text
    engine::Handle<UIToggleBehaviour> _maxEffectToggle;   // ends the automatic mode at the maximum level
    int32_t _minGlyphsToAutostart = 2;
    // Seconds until the automatic mode selects an option, and then until it confirms the selection.
    float _autoSelectionDecisionTime = 0.8f, _autoSelectionShowTime = 0.8f;
    BXList<Slot> _optionSlots;
    engine::Handle<engine::SceneObject> m_covered; // hidden while this view is shown

    std::optional<Duskel::Async::TaskCompletionSource<bool>> m_decision;
    std::optional<base::CancellationSource> m_autoSelection;
    Slot m_selected;
    bool m_isAutoAvailable = false, m_isAutomatic = false;
};

}
