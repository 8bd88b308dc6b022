#pragma once

#include "client/avatars/UIAvatar.h"
#include "client/presentation/camera/CameraTarget.h"
#include "core/collections/BXDictionary.h"
#include "ui/texts/ZRText.h"

/// Names the player whom a recorded battle shows, and leads to the next one.
class ReplayNextPlayerButton final : public UIBehaviourBase {
public:
    void OnInit() override;

    void OnClick() { Spectate(); }
    /// The next one of the battle, and after the last the first.
    void Spectate();
    void SetSelection(bool isSelected) { m_selectionDummy->SetActive(isSelected); }
    RECORD(ReplayNextPlayerButton)

private:
    void SetCurrentPlayerInfo();
    void OnCharacterDead(Character& character);

    BXDictionary<int32_t, base::Ref<PointCameraTarget>> m_deadCharacters; // where each account has lost its last hero
    engine::Handle<UIAvatar> m_playerAvatar;
    engine::Handle<ZRText> m_playerName;
    engine::Handle<engine::SceneObject> m_selectionDummy;
};

/// The part of the screen that has that button.
class ReplaySpectatorControlsBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ReplaySpectatorControlsBehaviour)

private:
    engine::Handle<ReplayNextPlayerButton> _spectateButton;
};
