/*
 * Adds keyboard hints and overlay effects to the life cycle of a panel. The hints follow the last
 * used input device, and the effects are on between Show and Hide.
 */
#include "ui/screens/ZRPanel.h"

#include "base/Describe.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/FirstError.h"
#include "ui/screens/PanelType.h"

DESCRIBE(ZRPanel, Base<Panel>, m_panelType, m_keyboardHelps, m_parentCanvasGroups, _isOverlay)

void ZRPanel::Prepare(engine::Handle<engine::Camera> camera) {
    Panel::Prepare(camera);
    if (m_keyboardHelps.empty()) return;
    CursorController& cursor = CursorController::Instance();
    // The event reports only later changes, so the current device is applied by hand first.
    OnLastInputChanged(cursor.LastInputType());
    m_subscriptions.Add(cursor.EventLastInputChanged, Method<&ZRPanel::OnLastInputChanged>(this));
}

void ZRPanel::CleanUp() {
    FirstError errors;
    // A failed Hide is reported only after the base class has cleaned up.
    if (IsVisible(State())) errors.Try([&] { Hide(); });
    errors.Try([&] { Panel::CleanUp(); });
    errors.Throw();
}

void ZRPanel::Show() {
    Panel::Show();
    if (_isOverlay) UIManager::Instance().EnableOverlayPanelEffects(true);
}

void ZRPanel::Hide() {
    if (_isOverlay) UIManager::Instance().EnableOverlayPanelEffects(false);
    Panel::Hide();
}

void ZRPanel::OnLastInputChanged(CursorController::InputType inputType) {
    for (const auto& help : m_keyboardHelps) help->SetActive(inputType == CursorController::InputType::MouseKeyboard);
}
