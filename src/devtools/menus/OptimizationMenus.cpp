#include "client/hud/health/CharacterHealthBarBehaviour.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/doors/DoorRenderer.h"
#include "client/presentation/scenery/Water.h"
#include "client/presentation/weapons/WeaponRenderer.h"
#include "client/workflow/IMainManagerClient.h"
#include "devtools/memory/DetectLeaks.h"
#include "devtools/memory/ObjectCounter.h"
#include "devtools/memory/StaticReferencesAnalizer.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "devtools/profiler/BXProfiler.h"
#include "engine/render/PictureEffect.h"
#include "engine/render/PostProcessing.h"
#include "engine/render/Quality.h"
#include "engine/render/ReflectionProbe.h"
#include "engine/render/Terrain.h"
#include "engine/scene/Scene.h"
#include "logging/Debug.h"
#include "ui/manager/UIManager.h"

// Parts of the scene that are switched off and on, to find what costs time.

using engine::Handle;
using engine::Scene;
using engine::SceneObject;

void ZRDebugMenu::AddOptimizationMenu(Menu& parent) {
    using BX::Core::Engine::BXProfiler;
    Menu& menu = parent.AddMenu("Optimization");
    AddBattleOptimizationMenu(menu);
    AddVillageOptimizationMenu(menu);
    AddOptimizationCameraMenu(menu);
    AddIPhoneXMenu(menu);
    AddOptimizationLightMenu(menu);
    Menu& probes = menu.AddMenu("Reflection");
    const auto setProbes = [](bool isOn) {
        return [isOn] {
            for (const auto& probe : Scene::FindAll<engine::ReflectionProbe>()) probe->SetOn(isOn);
        };
    };
    probes.Add("Enable All Probes", setProbes(true));
    probes.Add("Disable All Probes", setProbes(false));
    AddOptimizationMemoryMenu(menu);
    AddOptimizationOtherMenu(menu);
    if (BXProfiler::IsBuiltIn)
        BXProfiler::Instance().BuildDebugMenu(menu);
    else
        menu.Add("Profiler. USE_BX_PROFILER is disabled", nullptr);
    AddOptimizationRenderersMenu(menu);
    StaticReferencesAnalizer::BuildDebugMenu(menu);
}

// ---- Memory

void ZRDebugMenu::AddOptimizationMemoryMenu(Menu& parent) {
    using BX::Core::ObjectCounter;
    Menu& menu = parent.AddMenu("Memory");
    menu.Add([this] { return base::Format("DetectLeacks: {0}", _detectLeacks && _detectLeacks->Visible()); },
             [this] {
                 if (!_detectLeacks) _detectLeacks = GetObject().Add<DetectLeaks>();
                 _detectLeacks->SetVisible(!_detectLeacks->Visible());
             });
    const auto addReport = [&](const char* name, std::string (*report)(bool, int32_t)) {
        menu.Add(std::string("ObjectCounter.") + name, [report] { StaticReferencesAnalizer::Log(report(false, -1)); });
    };
    addReport("ToStringType", &ObjectCounter::ToStringType);
    addReport("ToStringMethod", &ObjectCounter::ToStringMethod);
    menu.Add("ObjectCounter.DoShapshot", Method<&ObjectCounter::DoShapshot>());
    addReport("CompareTypeWithShapshot", &ObjectCounter::CompareTypeWithShapshot);
    addReport("CompareMethodWithShapshot", &ObjectCounter::CompareMethodWithShapshot);
}

// ---- Things by their names

namespace {
/// Found when somebody first asks, also after the last one has gone. It can only be found while it is switched on.
struct NamedObject : base::Object {
    explicit NamedObject(std::string path) : Path(std::move(path)) {}
    const Handle<SceneObject>& Find() {
        if (!m_found) m_found = Scene::Find(Path);
        return m_found;
    }
    const std::string Path;

private:
    Handle<SceneObject> m_found;
};
enum class Missing { Fails, TurnsGrey };
}

static void AddObjectSwitch(DebugSubMenu& menu, const std::string& name, const std::string& path,
                            Missing missing = Missing::Fails) {
    const auto object = base::Make<NamedObject>(path);
    menu.Add(
        name + " On\\Off", [object] { object->Find()->SetActive(!object->Find()->IsActive()); },
        missing == Missing::Fails ? DebugSubMenu::Condition() : [object] { return bool(object->Find()); });
}

/// Those that were there at the first click.
template <class T> static void AddSetSwitch(DebugSubMenu& menu, const std::string& name) {
    struct Set {
        std::optional<BXList<Handle<T>>> All;
        bool IsOn = true;
    };
    menu.Add(name + " On\\Off", [set = std::make_shared<Set>()] {
        if (!set->All) set->All = Scene::FindAll<T>();
        set->IsOn = !set->IsOn;
        for (const auto& renderer : *set->All)
            if (renderer) renderer->GetObject().SetActive(set->IsOn);
    });
}

// ---- A battle

static void SwitchCharacters(bool isOn) {
    for (const char* root : {"/Characters", "/CharactersControllers"})
        if (const auto object = Scene::Find(root))
            for (const auto& renderer : object->GetAllBelow<engine::Renderer>(engine::Inactive::Included))
                renderer->SetOn(isOn);
}

static void SwitchHealthBars() {
    bool& isOn = CharacterHealthBarBehaviour::EnableHealthBar;
    isOn = !isOn;
    for (const auto& bar : Scene::FindAll<CharacterHealthBarBehaviour>())
        for (int32_t i = 0; i < bar->GetObject().ChildCount(); i++) bar->GetObject().Child(i).SetActive(isOn);
}

template <class Effect> static void SwitchEffect(const char* missing) {
    const auto& camera = BattleRenderer::Instance().CameraManager().GetMainCamera();
    if (const auto effect = camera->GetObject().GetBelow<Effect>(engine::Inactive::Included))
        effect->SetOn(!effect->IsOn());
    else
        Debug::LogError(missing);
}

void ZRDebugMenu::AddBattleOptimizationMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Battle");

    Menu& interactive = menu.AddMenu("Interactive Environment");
    AddObjectSwitch(interactive, "Breakables", "/Breakables");
    interactive.Add("Characters On\\Off", [isOn = std::make_shared<bool>(true)] {
        *isOn = !*isOn;
        SwitchCharacters(*isOn);
    });
    interactive.Add("Characters Health Bars On\\Off", [] { SwitchHealthBars(); });
    AddSetSwitch<DoorRenderer>(interactive, "Doors");
    interactive.Add("Drawing Path On\\Off", [] {
        auto& drawer = BattleRenderer::Instance().PathDrawerController();
        drawer.Enable = !drawer.Enable;
    });
    AddObjectSwitch(interactive, "Interactives", "/Interactivs");
    AddObjectSwitch(interactive, "Houses", "/houses");
    AddSetSwitch<WeaponRenderer>(interactive, "Weapons");

    Menu& effects = menu.AddMenu("Camera Effects");
    effects.Add("SSAO on/off",
                [] { SwitchEffect<engine::PostProcessing>("Missing ScreenSpaceAmbientOcclusion form main camera!"); });
    effects.Add("SunShafts on/off",
                [] { SwitchEffect<engine::SunShaftsEffect>("Missing SunShafts form main camera!"); });

    Menu& other = menu.AddMenu("Other(Effects, UI...)");
    other.Add("Disable Tick On\\Off", [] { Main().Disable = !Main().Disable; });
    other.Add("MinimapCamera On\\Off", [] {
        auto& camera = UIManager::Instance().MinimapCamera()->GetObject();
        camera.SetActive(!camera.IsActive());
    });
}

void ZRDebugMenu::AddVillageOptimizationMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Village", &ZRDebugMenu::InVillageValidator);
    menu.Add("Header Blur On\\Off", [] {
        const auto blur = UIManager::Instance().HeaderCamera()->GetObject().Get<engine::BlurEffect>();
        blur->SetOn(!blur->IsOn());
    });
}

// ---- Any scene

void ZRDebugMenu::AddShadowsMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Shadows");
    struct Choice {
        const char* Name;
        int32_t Cascades;
        float Distance;
    };
    for (const Choice& choice : {Choice{"No shadows", 0, 0}, {"Medium shadows", 2, 20}, {"High shadows", 4, 100}})
        menu.Add(choice.Name, [choice] {
            engine::Quality::Current().ShadowCascades = choice.Cascades;
            engine::Quality::Current().ShadowDistance = choice.Distance;
        });
}

void ZRDebugMenu::AddOptimizationOtherMenu(Menu& parent) {
    using engine::Quality;
    Menu& menu = parent.AddMenu("Other");
    AddShadowsMenu(menu);
    menu.Add([] { return "Change Quality. Current: " + Quality::Current().Name; },
             [] { Quality::SetLevel(Quality::Level() > 0 ? Quality::Level() - 1 : Quality::LevelCount() - 1); });
    menu.Add("Fog On\\Off", [] {
        for (const auto& camera : Scene::FindAll<engine::Camera>()) camera->HasFog = !camera->HasFog;
    });
    const auto addSwitch = [&]<class T>(const char* name, std::type_identity<T>) {
        menu.Add(name, [found = std::make_shared<Handle<T>>()] {
            if (!*found) *found = Scene::FindFirst<T>();
            (*found)->SetOn(!(*found)->IsOn());
        });
    };
    addSwitch("Terrain On\\Off", std::type_identity<engine::Terrain>());
    AddObjectSwitch(menu, "Trees", "Trees", Missing::TurnsGrey);
    AddObjectSwitch(menu, "Location", "Location", Missing::TurnsGrey);
    AddObjectSwitch(menu, "Effects", "Effects", Missing::TurnsGrey);
    addSwitch("Water On\\Off", std::type_identity<Water>());
}
