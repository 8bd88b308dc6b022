/*
 * Fills the "Battle" branch of the developer menu with items that read or change the running
 * battle. The builder functions only create items; their lambdas run later, when an item is drawn
 * or clicked, and fetch the camera, renderer or session at that moment instead of holding it.
 * Settings that the game can't report back, such as the magnet speed, are kept in the menu object
 * and sent on with a click. The two battle info texts are static functions that serve as labels.
 * The experimental items step through the panel variants of a configuration and reopen the
 * affected panels.
 */
#include "app/loading/LoadingScreen.h"
#include "arena/bridge/SceneController.h"
#include "base/Format.h"
#include "client/IMainManagerClient.h"
#include "client/battle/session/MultiPlayerSessionClient.h"
#include "client/hud/health/CharacterHealthBarBehaviour.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/quality/QualityManager.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "engine/scene/Scene.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffect.h"
#include "game/effects/formulas/DamageCalculator.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/ZRPanel.h"
#include "ui/screens/ZRPanelContainer.h"

// Goes through the battle renderer on every call, so no menu item holds a reference to a renderer
// from an earlier battle. A battle renderer has to exist when this is called.
static CharactersRenderer& GetCharactersRenderer() { return *ZRDebugMenu::GetBattleRenderer().CharactersRenderer; }

void ZRDebugMenu::AddBattleMenu(Menu& parent) {
    CharacterHealthBarBehaviour::EnableHealthBar = true; // may still be off if the game has restarted in this process
    // The validator disables the button that leads into this submenu. The items inside have no
    // such check of their own and use battle objects directly.
    Menu& menu = parent.AddMenu("Battle", &ZRDebugMenu::InBattleValidator);
    // "Testing Room", "Cheat Menu" and "Quick End" have no items.
    menu.AddMenu("Testing Room");
    menu.AddMenu("Cheat Menu");
    AddCameraMenu(menu);
    menu.AddMenu("Quick End");

    Menu& misc = menu.AddMenu("Misc");
    misc.Add("Apply Benchmark Settings", [] {
        QualityManager::Instance().ApplyPendingSettings();
        QualityManager::Instance().SavePendingSettings();
    });
    misc.AddSwitch("Suspend Battle Start: ", LoadingScreen::DebugSuspendBattleStarting);
    AddMagnetMenu(misc);
    Menu& info = misc.AddMenu("View Battle Info");
    // Passed as a function, not as text, so the versions are read again whenever the label is
    // drawn.
    info.Add(&ZRDebugMenu::SceneVersionDrawer);
    info.AddMenu("Move flags").Add(&ZRDebugMenu::MoveFlags);
    info.AddSwitch("DamageCalculator.Print: ", CharacterDamageCalculator::DebugPrintFormula);
    info.AddSwitch("CharacterEffects.Print: ", CharacterEffect::DebugEffects);

    AddExperimentalMenu(menu);
}

// ---- The camera

void ZRDebugMenu::AddCameraMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Camera Menu");
    // Makes a click handler that remembers its speed. The camera controller is searched for at the
    // click, and without one the click has no effect.
    const auto setSpeed = [](float speed) {
        return [speed] {
            if (const auto camera = engine::Scene::FindFirst<IntellectualCameraController>())
                camera->ChangeSoulSpeed = speed;
        };
    };
    menu.Add("Slow Soul Change", setSpeed(0.1f));
    menu.Add("Restore Soul Change", setSpeed(1));
    for (const CameraInputType type : base::EnumValues<CameraInputType>())
        menu.Add(base::Format("Set Camera To: {0}", type), [type] {
            const auto camera = GetBattleRenderer().CameraManager().GetMainCamera();
            // The input component is searched for from the camera's object up through its parents.
            // If the camera or the component is missing, the click does nothing.
            if (const auto input = camera ? camera->GetObject().GetInParents<FollowCameraInput>() : nullptr)
                input->SetInputType(type);
        });
    using Type = CameraManager::CameraType;
    // The type to return to is behind a shared pointer, because the call operator of the lambda is
    // const and copies of the handler must see the same value. Starting from Intellectual, the
    // first click stores Intellectual and switches to Free, and the second switches back. If Free
    // is already the main camera at the first click, the initial value Intellectual is used.
    menu.Add("Switch Free View", [previousType = std::make_shared<Type>(Type::Intellectual)] {
        CameraManager& cameras = GetBattleRenderer().CameraManager();
        // Has to come before the assignment below. Otherwise Free would be stored as the previous
        // type and the item could no longer leave the free view.
        if (cameras.IsMain(Type::Free)) return cameras.SetMainCamera(*previousType);
        *previousType = cameras.MainCameraInfo->CameraType;
        cameras.SetMainCamera(Type::Free, /*copyTransformFromPrevCamera*/ true);
    });
}

// ---- Characters

/// The magnet moves characters to their positions on the battle host. The spirit is the mesh of a character's physics
/// object, if it has one.
void ZRDebugMenu::AddMagnetMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Renderer Magnet");
    menu.Add([this] { return "Magnet speed: " + base::ToText(_magnetSpeed); });
    // The field counts every step, but the renderer receives only values from 0 upwards. One step
    // down from 0 shows -0.5 while the renderer keeps its last speed; the next step up gives 0,
    // which is sent again.
    const auto change = [this](float step) {
        return [this, step] {
            _magnetSpeed += step;
            if (_magnetSpeed >= 0) GetCharactersRenderer().SetMagnetSpeed(_magnetSpeed);
        };
    };
    menu.Add("+ 0.5", change(0.5f));
    menu.Add("-0.5", change(-0.5f));
    menu.Add("Spirit on/off", [this] {
        // The menu flips its own flag and sends the result. It doesn't ask the renderer for its
        // current state.
        _physicRendererEnable = !_physicRendererEnable;
        GetCharactersRenderer().TurnPhysicRenderer(_physicRendererEnable);
    });
    menu.Add("Fight radius on/off", [this] { FightRadiusEnable = !FightRadiusEnable; }); // nothing draws it
}

// Writes one paragraph for each player character and skips other characters. Each paragraph starts
// with a line break, and without players the text is empty.
std::string ZRDebugMenu::MoveFlags() {
    std::string text;
    for (const auto& character : Battle().CharacterManager->Objects) {
        if (!character->IsPlayer()) continue;
        const auto& state = character->StateController();
        const auto target = character->Target();
        const std::string targetText = target ? target->ToString() : "";
        const Quaternion rotation = character->Rotation();
        // A character may have no agent, in which case both NavAgent values are false. They tell
        // whether the agent updates position and rotation, and aren't coordinates.
        const auto agent = character->Locomotion().GetNavMeshAgent();
        text += base::Format("\nUID = {0} Name = {1} IsLocal = {2} IsRunTotarget = {3} MoveX = {4} MoveY = {5} "
                             "Target = {6} TargetDirection = {7} Rotation = ({8}, {9}, {10}, {11}) "
                             "NavAgent pos = {12} NavAgent rot = {13} Target = {6}",
                             character->UID(), character->Name, character->IsLocalPlayer(), state.IsRunToTarget,
                             state.StateMoveX(), state.StateMoveY(), targetText, character->TargetDirection, rotation.X,
                             rotation.Y, rotation.Z, rotation.W, agent && agent->UpdatePosition(),
                             agent && agent->UpdateRotation());
    }
    return text;
}

/// Reports whether host and client use the same version of the arena.
std::string ZRDebugMenu::SceneVersionDrawer() {
    const int64_t version = GameProgram().SceneController()->Version();
    // The type of the session decides the case: any session that isn't a MultiPlayerSessionClient
    // counts as local and has just one version to show.
    const auto* const onlineSession = dynamic_cast<const MultiPlayerSessionClient*>(GameProgram().Session().Get());
    if (!onlineSession) return base::Format("Local Battle. Scene version is the same: {0}", version);
    return base::Format("Client Scene Version : {0}\nServer Scene Version : {1}", version,
                        onlineSession->HostSceneVersion());
}

// ---- Screens for designers to try out

static BXList<engine::Handle<PanelContainer>> ContainersShowing(PanelType type) {
    auto containers = engine::Scene::FindAll<PanelContainer>();
    // Keeps the containers whose current panel is a ZRPanel of the wanted type. A container
    // without a panel is dropped too, since the cast of a null pointer gives null.
    containers.RemoveAll([&](const auto& container) {
        const auto* const panel = dynamic_cast<const ZRPanel*>(container->CurrentPanel().Get());
        return !panel || panel->PanelType() != type;
    });
    return containers;
}

void ZRDebugMenu::AddExperimentalMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Experimental");
    const auto& config = UIManager::Instance().ExperimentalUIConfig();
    // Without a configuration the submenu stays empty except for its "Back" item.
    if (!config) return;
    // The lambdas below keep references to these items, so the list must stay in place as long as
    // the menu exists.
    for (auto& item : config->Items()) {
        const auto name = [&item] {
            // The index counts from 0 and the text from 1, so index 0 reads "Variant : 1".
            return base::Format("{0} - Variant : {1}", item.PanelType, item.CurrentVariantIndex() + 1);
        };
        // Selects the next variant before the panels are shown again, so that they can open with
        // it. If no container shows this panel type, the click only changes the selection.
        const auto showNextVariant = [config, &item] {
            item.NextVariant();
            for (const auto& container : ContainersShowing(item.PanelType))
                if (auto* const screens = dynamic_cast<IZRPanelContainer*>(container.Get()))
                    screens->ShowPanel(item.PanelType, nullptr);
        };
        // The button is disabled while a container showing this panel type is still loading its
        // next panel, so clicks can't pile up. This searches the scene whenever the item is drawn.
        menu.Add(name, showNextVariant, [&item] {
            return !ContainersShowing(item.PanelType).Exists([](const auto& container) {
                return container->IsNextPanelLoading();
            });
        });
    }
}
