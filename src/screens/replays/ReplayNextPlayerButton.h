#pragma once

#include "client/avatars/UIAvatar.h"
#include "client/presentation/camera/CameraTarget.h"
#include "core/collections/BXDictionary.h"
#include "ui/texts/ZRText.h"

/// Shows the name of the watched player and switches to the next one.
class ReplayNextPlayerButton final : public UIBehaviourBase {
public:
    void OnInit() override;

    void OnClick() { Spectate(); }
    /// Switches to the next player. After the last one, starts again with the first.
    void Spectate();
    void SetSelection(bool isSelected) { m_selectionDummy->SetActive(isSelected); }
    RECORD(ReplayNextPlayerButton)

private:
    void SetCurrentPlayerInfo();
    void OnCharacterDead(Character& character);

    BXDictionary<int32_t, base::Ref<PointCameraTarget>> m_deadCharacters; // by account: the latest place of death
    engine::Handle<UIAvatar> m_playerAvatar;
    engine::Handle<ZRText> m_playerName;
    engine::Handle<engine::SceneObject> m_selectionDummy;
};

/// The part of the replay controls that contains this button.
class ReplaySpectatorControlsBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ReplaySpectatorControlsBehaviour)

private:
    engine::Handle<ReplayNextPlayerButton> _spectateButton;
};
