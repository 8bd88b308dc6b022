#pragma once

#include "engine/ui/CanvasGroup.h"
#include "ui/devices/CursorController.h"
#include "ui/panels/Panel.h"

enum class PanelType : int32_t;

/// A screen of the game. Designers give it its type, hints that only players with a keyboard see, and whether it lies
/// over the village.
class ZRPanel : public Panel {
public:
    /// Its template may switch off parts that code shows later: their widgets are started too.
    ZRPanel() { _collectInactiveChildrens = true; }

    void Show() override;
    void Hide() override;

    ::PanelType PanelType() const noexcept { return m_panelType; }
    /// The tutorial switches them off while it leads the player.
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
