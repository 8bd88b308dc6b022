#pragma once

#include "async/Task.h"
#include "async/TaskCompletionSource.h"
#include "game/data/records/EquipmentRecords.h"
#include "screens/shrine/GlyphView.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UIToggleBehaviour.h"

namespace ZR_Client::UI::Village {

/// A glyph that an item may get.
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

/// Lets the player choose what an item gets. In the automatic mode it takes the best by itself, after he has had a
/// look.
class ShrineEnchantConfirmationView final : public UIBehaviourBase {
public:
    template <class T> using Task = Duskel::Async::Task<T>;
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    void OnInit() override;
    void OnDeInit() override { Hide(); }

    /// Shows an item whose effect the player chooses by hand.
    void Show(const ZR_Core::EquipmentItemDesc& item);
    /// Hides it. A caller who waits for a choice gets none.
    void Hide();
    /// Gives the place of the choice. None when it was taken back.
    Task<std::optional<int32_t>> ConfirmEnchantment(Item item, bool isAuto, base::CancellationToken token);
    /// The player wants the next ones to be chosen for him, too.
    bool AutostartActive() const noexcept { return m_isAuto; }

    // What its buttons do.
    void OnConfirmationButtonClick();
    void OnAutostartButtonClick();
    void OnAutostopButtonClick();
    RECORD(ShrineEnchantConfirmationView)

private:
    using Slot = engine::Handle<ShrineEnchantOptionSlot>;

    void OnOptionSelected(ShrineEnchantOptionSlot& slot);
    void ResetOptionSelection();
    void CancelEnchantment();
    void CancelAutoEnchant();
    void RefreshControls();
    int32_t ConfirmOption();
    Task<int32_t> ChooseBest(base::CancellationToken token);

    engine::Handle<engine::SceneObject> _confirmationInfo;
    engine::Handle<engine::SceneObject> m_ask; // to choose one, until the player has
    engine::Handle<ZRText> _confirmationDesc;  // what the chosen one does
    engine::Handle<engine::SceneObject> _confirmationButton, _autoStartButton, _autoStopButton;
    engine::Handle<engine::SceneObject> m_maxEffectDummy;
    engine::Handle<UIToggleBehaviour> _maxEffectToggle; // the automatic mode ends with the best that there is
    int32_t _minGlyphsToAutostart = 2;
    float _autoSelectionDecisionTime = 0.8f, _autoSelectionShowTime = 0.8f; // in seconds
    BXList<Slot> _optionSlots;
    engine::Handle<engine::SceneObject> m_covered; // isn't to be seen meanwhile

    std::optional<Duskel::Async::TaskCompletionSource<bool>> m_decision;
    std::optional<base::CancellationSource> m_autoSelection;
    Slot m_selected;
    bool m_isAutoAvailable = false, m_isAuto = false;
};

}
