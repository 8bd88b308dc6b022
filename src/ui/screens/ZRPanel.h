#pragma once

#include "engine/ui/CanvasGroup.h"
#include "ui/devices/CursorController.h"
#include "ui/panels/Panel.h"

enum class PanelType : int32_t;

/// A screen of the game. Designers set its type, the hints that are shown only to players with a keyboard, and whether
/// it overlays the village.
class ZRPanel : public Panel {
public:
    /// Inactive widgets are initialised too, since code can show parts of the template later.
    ZRPanel() { _collectInactiveChildrens = true; }

    void Show() override;
    void Hide() override;

    ::PanelType PanelType() const noexcept { return m_panelType; }
    /// The tutorial disables these groups while it guides the player.
    const BXList<engine::Handle<engine::CanvasGroup>>& ParentCanvasGroups() const noexcept {
        return m_parentCanvasGroups;
    }
    RECORD(ZRPanel)

protected:
    void Prepare(engine::Handle<engine::Camera> camera) override;
    void CleanUp() override;

private:
    void OnLastInputChanged(CursorController::InputType inputType);

    ::PanelType m_panelType{};
    BXList<engine::Handle<engine::SceneObject>> m_keyboardHelps;
    BXList<engine::Handle<engine::CanvasGroup>> m_parentCanvasGroups;
    bool _isOverlay = false;
};
