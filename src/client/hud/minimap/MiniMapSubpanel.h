#pragma once

#include "client/avatars/UIAvatar.h"
#include "client/hud/minimap/MinimapPointer.h"
#include "engine/ui/Toggle.h"
#include "game/battle/session/SessionInfo.h"
#include "game/data/records/BattleMessages.h"
#include "ui/screens/Subpanel.h"
#include "ui/texts/ZRText.h"
#include "ui/touch/PointerClicker.h"

/// Selects the recipient of a signal: a team member or the whole team. Players can also select themselves, to tell
/// their team what they are doing.
class CommandTargetItem final : public UIBehaviourBase {
public:
    ActionNative<CommandTargetItem&> EventToggled; ///< the recipient was selected
    int32_t TargetId = -1;                         ///< an account ID; -1 for the team
    ZR_Core::MessageIntentKind IntentKind{};

    void OnInit() override;
    /// Removes the first player from the list and shows them as the recipient. Hides itself if the list is empty. The
    /// item for the whole team is always shown.
    void UpdateTarget(BXList<base::Ptr<SessionInfoPlayer>>& teamPlayers);
    void ToggleOn() { _toggle->SetChecked(true); }
    RECORD(CommandTargetItem)

private:
    engine::Handle<UIAvatar> _avatar;
    engine::Handle<ZRText> _nameLabel;
    engine::Handle<engine::Toggle> _toggle;
    bool _teamCommand = false;
};

/// The full-screen map. The player selects a signal and its recipient, and places it on the map; then the page closes.
class MiniMapSubpanel final : public Subpanel {
public:
    void OnInit() override;
    void Show() override;
    void Hide() override;
    void OnTick() override;
    void Exit();
    void ShowPointer();

    MapActionType SelectedMapActionType() const noexcept { return m_selectedMapActionType; }
    void SetSelectedMapActionType(MapActionType type);

    struct CommandContainer {
        MapActionType m_commandType{};
        engine::Handle<engine::Toggle> m_toggleButton;
        engine::Handle<engine::Image> m_cooldownProgressBar;
        RECORD(CommandContainer)
    };
    /// The clickable area of an arena's map. Without it, the whole map can be clicked.
    struct MaximapColliderSettings {
        ::ArenaType ArenaType{};
        engine::Handle<engine::SceneObject> Colliders;
        RECORD(MaximapColliderSettings)
    };
    RECORD(MiniMapSubpanel)

private:
    void ChooseTarget();
    void TrackCooldown();
    void ShowCommands();
    void OnPointerClick(Vector3f screenPosition, engine::Handle<engine::Camera> camera);
    void PlaceSignal(Vector3f position);
    void OnCommandTargetToggled(CommandTargetItem& item);
    void SetupCooldownProgress(float fraction);
    void ToggleAllOff();

    BXList<CommandContainer> m_commands;
    BXList<engine::Handle<CommandTargetItem>> m_commandTargets;
    BXList<MaximapColliderSettings> m_maximapColliderSettings;
    engine::Handle<PointerClicker> m_pointerClicker;
    engine::Handle<ZRText> m_header, m_help;
    float m_exitDelay = 1; // seconds

    engine::Handle<CommandTargetItem> m_selectedTarget;
    engine::Handle<MinimapPointer> m_minimapPointer; // while the page is shown
    engine::Handle<engine::SceneObject> m_colliders; // of the current arena
    MapActionType m_selectedMapActionType{};
    float m_currentExitDelay = 0; // 0: the page stays open
    Subscriptions m_shownSubscriptions;
};
