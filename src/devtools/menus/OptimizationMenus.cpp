/*
 * Builds the "Optimization" part of the developer menu, whose items switch objects, effects and
 * settings off and on in the running game and log memory reports. The methods here only assemble
 * menus; the work happens in the lambdas they hand over, which run on a click and look up their
 * targets then. A lambda that must remember something between clicks holds it through a shared
 * pointer, because the locals of the building method are gone by then. Single objects are switched
 * by scene path and remembered by handle, while groups go through a template that records exactly
 * what it switched off, so that the next click restores just that.
 */
#include "app/effects/EffectManager.h"
#include "app/streaming/ZRStreamingManager.h"
#include "client/IMainManagerClient.h"
#include "client/hud/health/CharacterHealthBarBehaviour.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/doors/DoorRenderer.h"
#include "client/presentation/scenery/Water.h"
#include "client/presentation/weapons/WeaponRenderer.h"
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
#include "logging/Logger.h"
#include "screens/village/VillageBuildingBubbleBehaviour.h"
#include "ui/manager/UIManager.h"

// Switches for parts of the scene, to find out what costs frame time, and reports about memory.

using engine::Handle;
using engine::Quality;
using engine::Scene;
using engine::SceneObject;

void ZRDebugMenu::AddOptimizationMenu(Menu& parent) {
    using BX::Core::Engine::BXProfiler;
    Menu& menu = parent.AddMenu("Optimization");
    AddBattleOptimizationMenu(menu);
    AddVillageOptimizationMenu(menu);
    menu.AddMenu("AssetBundles").Add("Create asset bundles from memory On\\Off", [] {
        bool& isOn = ZRStreamingManager::IsCreateAssetArchiveFromMemory;
        isOn = !isOn;
        BX::Core::Logger::LogWarning(base::Format("IsCreateAssetArchiveFromMemory = {0}", isOn));
    });
    AddOptimizationCameraMenu(menu);
    AddIPhoneXMenu(menu);
    AddOptimizationLightMenu(menu);
    Menu& probes = menu.AddMenu("Reflection");
    // Returns the action for a menu item, with `isOn` copied into it because the argument is gone
    // when the item is clicked. The probes are searched on every click, so those loaded after the
    // menu was built are included.
    const auto setProbes = [](bool isOn) {
        return [isOn] {
            for (const auto& probe : Scene::FindAll<engine::ReflectionProbe>()) probe->SetOn(isOn);
        };
    };
    probes.Add("Enable All Probes", setProbes(true));
    probes.Add("Disable All Probes", setProbes(false));
    AddOptimizationMemoryMenu(menu);
    AddOptimizationOtherMenu(menu);
    // This is an ordinary `if`, so both branches must compile whether or not the profiler is built
    // in. Without it, the menu gets an item that has no action and merely shows the reason.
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
    // The label is a function, so it can show the current state. The `&&` keeps it from touching
    // the component before the first click has created it, and it shows false until then.
    menu.Add([this] { return base::Format("DetectLeacks: {0}", _detectLeacks && _detectLeacks->Visible()); },
             [this] {
                 // The component is added only when first needed and then kept in the field, so
                 // later clicks change its visibility and don't add a second one.
                 if (!_detectLeacks) _detectLeacks = GetObject().Add<DetectLeaks>();
                 _detectLeacks->SetVisible(!_detectLeacks->Visible());
             });
    // Reports contain all lines, those with the largest numbers first.
    const auto addReport = [&](const char* name, std::string (*report)(bool, int32_t)) {
        // The inner lambda copies the function pointer and so can outlive this method. The outer
        // one captures `menu` by reference, which is fine only because it is called right here and
        // never stored.
        menu.Add(std::string("ObjectCounter.") + name, [report] { StaticReferencesAnalizer::Log(report(false, -1)); });
    };
    addReport("ToStringType", &ObjectCounter::ToStringType);
    addReport("ToStringMethod", &ObjectCounter::ToStringMethod);
    menu.Add("ObjectCounter.DoShapshot", Method<&ObjectCounter::DoShapshot>());
    addReport("CompareTypeWithShapshot", &ObjectCounter::CompareTypeWithShapshot);
    addReport("CompareMethodWithShapshot", &ObjectCounter::CompareMethodWithShapshot);
}

// ---- Switches for objects

/// Adds an item that switches an object off and on. The object can only be found while it is active.
static void AddObjectSwitch(DebugSubMenu& menu, const std::string& name, const std::string& path) {
    // The handle has to survive between clicks: once the object is switched off, searching for its
    // path would no longer find it. Each item has its own handle, shared by all copies of its
    // lambda.
    menu.Add(name + " On\\Off", [path, object = std::make_shared<Handle<SceneObject>>()] {
        if (!*object) *object = Scene::Find(path);
        // This is also reached if the object exists but was already inactive before the first
        // click, since the search misses it then.
        if (!*object) throw base::InvalidOperationException("The scene doesn't contain " + path + ".");
        (*object)->SetActive(!(*object)->IsActive());
    });
}

using Renderers = BXList<Handle<engine::Renderer>>;

/// Finds the renderers of the terrain's parts whose names start with one of the prefixes.
static Renderers FindTerrainRenderers(std::initializer_list<std::string_view> prefixes) {
    Renderers pieces;
    const auto land = Scene::Find("/land");
    // Without "/land" the condition fails at once and the result is empty. Only the names of
    // direct children are compared; below a matching child all renderers are taken, whatever they
    // are called. An empty prefix matches every child.
    for (int32_t i = 0; land && i < land->ChildCount(); i++)
        if (std::ranges::any_of(prefixes, [&](auto prefix) { return land->Child(i).Name().starts_with(prefix); }))
            pieces.AddRange(land->Child(i).GetAllInChildren<engine::Renderer>(engine::Inactive::Included));
    return pieces;
}

// These overloads let AddGroupSwitch work on renderers, which stop drawing while their object
// stays active, and on whole objects, which are deactivated. They must be declared above the
// template: for types from `engine`, overloads in the global namespace that come later wouldn't be
// found. A new element type needs both functions.
static bool IsOn(const engine::Renderer& renderer) { return renderer.IsOn(); }
static bool IsOn(const SceneObject& object) { return object.IsActive(); }
static void Set(engine::Renderer& renderer, bool isOn) { renderer.SetOn(isOn); }
static void Set(SceneObject& object, bool isOn) { object.SetActive(isOn); }

/// What the button does if there is nothing to switch.
enum class Missing { DoesNothing, TurnsGrey };

/// Adds an item that switches off everything that `find` returns. The next click switches it back on.
template <class Find>
static void AddGroupSwitch(DebugSubMenu& menu, const std::string& name, Find find,
                           Missing missing = Missing::DoesNothing) {
    // Holds what this item has switched off and is the item's only state: if it is empty, the next
    // click switches off, otherwise it switches back on.
    const auto switchedOff = std::make_shared<decltype(find())>();
    const auto change = [=] {
        const bool switchesOn = !switchedOff->empty();
        // Switching on empties the list before the loop, so the click after that searches the
        // scene afresh and picks up objects created meanwhile.
        const auto group = switchesOn ? std::exchange(*switchedOff, {}) : find();
        for (const auto& item : group) {
            // Skips items destroyed since they were found and those already in the wanted state.
            // If 5 renderers are found and 2 are already off, 3 are switched off and recorded, and
            // the next click switches on only those 3.
            if (!item || IsOn(*item) == switchesOn) continue;
            Set(*item, switchesOn);
            if (!switchesOn) switchedOff->Add(item);
        }
    };
    // The recorded list is checked first, so the item stays usable for switching back on even when
    // `find` returns nothing any more. Otherwise each check runs a full search.
    const auto canSwitch = [=] { return !switchedOff->empty() || !find().empty(); };
    menu.Add(name + " On\\Off", change, missing == Missing::TurnsGrey ? canSwitch : DebugSubMenu::Condition());
}

/// Finds the renderers of all effects that have been created, whether they are playing or not.
static Renderers EffectRenderers() {
    Renderers renderers;
    // Checked first so that the manager's instance is requested only once it has been set up. The
    // empty result makes a switch do nothing or turn grey.
    if (!EffectManager::Inited()) return renderers;
    for (const auto& container : EffectManager::Instance().EffectContainers())
        for (const auto& effect : container.EffectInfos)
            if (effect)
                renderers.AddRange(effect->GetObject().GetAllInChildren<engine::Renderer>(engine::Inactive::Included));
    return renderers;
}

// Returns the objects that carry the components, so that AddGroupSwitch deactivates them whole. An
// object with two such components is listed twice, which does no harm: at the second entry it is
// already off and is skipped.
template <class T> static BXList<Handle<SceneObject>> FindObjectsWith() {
    BXList<Handle<SceneObject>> objects;
    for (const auto& component : Scene::FindAll<T>()) objects.Add(component->GetObject());
    return objects;
}

// ---- Battle

static Renderers FindCharacterRenderers() {
    Renderers renderers;
    // Either root may be absent; the renderers of whichever are found go into one list.
    for (const char* root : {"/Characters", "/CharactersControllers"})
        if (const auto object = Scene::Find(root))
            renderers.AddRange(object->GetAllInChildren<engine::Renderer>(engine::Inactive::Included));
    return renderers;
}

static void SwitchHealthBars() {
    // The flag is static and shared by all bars. It is flipped before the loop so that ShowParts
    // already runs with the new value.
    bool& isOn = CharacterHealthBarBehaviour::EnableHealthBar;
    isOn = !isOn;
    for (const auto& bar : Scene::FindAll<CharacterHealthBarBehaviour>()) bar->ShowParts();
}

/// Switches an effect in the current graphics settings. Only logs `missing` if the main camera has no such effect.
template <class Effect> static void SwitchEffect(bool Quality::*isOn, const char* missing) {
    const auto& camera = ZRDebugMenu::GetBattleRenderer().CameraManager().GetMainCamera();
    // Inactive children count too, so an effect on a deactivated object isn't reported as missing.
    // If there is none, the setting stays as it was.
    if (!camera->GetObject().GetInChildren<Effect>(engine::Inactive::Included)) return Debug::LogError(missing);
    bool& setting = Quality::Current().*isOn;
    setting = !setting;
}

void ZRDebugMenu::AddBattleOptimizationMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Battle");

    Menu& interactive = menu.AddMenu("Interactive Environment");
    AddObjectSwitch(interactive, "Breakables", "/Breakables");
    // Only the renderers are switched, so the characters stay active and are just not drawn. Doors
    // and weapons below are deactivated as whole objects.
    AddGroupSwitch(interactive, "Characters", &FindCharacterRenderers);
    interactive.Add("Characters Health Bars On\\Off", [] { SwitchHealthBars(); });
    AddGroupSwitch(interactive, "Doors", &FindObjectsWith<DoorRenderer>);
    interactive.Add("Drawing Path On\\Off", [] {
        auto& drawer = GetBattleRenderer().PathDrawerController();
        drawer.Enable = !drawer.Enable;
    });
    AddObjectSwitch(interactive, "Interactives", "/Interactivs");
    AddObjectSwitch(interactive, "Houses", "/houses");
    AddGroupSwitch(interactive, "Weapons", &FindObjectsWith<WeaponRenderer>);
    AddOptimizationStaticEnvironmentMenu(menu);

    Menu& effects = menu.AddMenu("Camera Effects");
    effects.Add("SSAO on/off", [] {
        SwitchEffect<engine::PostProcessing>(&Quality::HasPostProcessing,
                                             "Missing ScreenSpaceAmbientOcclusion form main camera!");
    });
    effects.Add("SunShafts on/off", [] {
        SwitchEffect<engine::SunShaftsEffect>(&Quality::HasSunShafts, "Missing SunShafts form main camera!");
    });
    effects.Add("Pixel outline on/off", [] {
        // Outlines are a property of the camera, so this reaches the main camera alone, unlike the
        // two items above, which change the quality settings.
        const auto& camera = GetBattleRenderer().CameraManager().GetMainCamera();
        camera->HasOutlines = !camera->HasOutlines;
    });

    Menu& other = menu.AddMenu("Other(Effects, UI...)");
    other.Add("Disable Tick On\\Off", [] { GameProgram().Disable = !GameProgram().Disable; });
    AddGroupSwitch(other, "Effects", &EffectRenderers);
    other.Add("MinimapCamera On\\Off", [] {
        // The camera is reached through UIManager and not by a scene search, so it can be found
        // again after it was switched off and no handle has to be kept.
        auto& camera = UIManager::Instance().MinimapCamera()->GetObject();
        camera.SetActive(!camera.IsActive());
    });
}

/// Our arenas have no floors, so the items for floors switch the ground, the grass and the trees. Ledges, rocks, walls
/// and other static objects are merged, so their items all switch the same renderers.
void ZRDebugMenu::AddOptimizationStaticEnvironmentMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Static Environment");
    constexpr std::pair<const char*, std::string_view> Parts[] = {
        {"1-st_floor", "ground_"}, {"2-nd_floor", "grass_"},      {"3-d_floor", "trees_"}, {"Ledges", "block_"},
        {"Rocks", "block_"},       {"UnsortedObjects", "block_"}, {"Walls", "block_"}};
    // The prefixes view string literals, so the copies in the lambdas stay valid. Every item
    // records separately what it switched off: after "Ledges" has switched off the "block_"
    // renderers, "Rocks" finds them already off and does nothing, and only "Ledges" brings them
    // back.
    for (const auto& [name, prefix] : Parts)
        AddGroupSwitch(menu, name, [prefix] { return FindTerrainRenderers({prefix}); });
}

void ZRDebugMenu::AddVillageOptimizationMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Village", &ZRDebugMenu::InVillageValidator);
    // Inactive bubbles must be included, or those hidden by one click couldn't be shown by the
    // next. Each bubble is flipped on its own, so a mixed set stays mixed.
    menu.Add("Village building bubbles On\\Off", [] {
        for (const auto& bubble : Scene::FindAll<VillageBuildingBubbleBehaviour>(engine::Inactive::Included))
            bubble->GetObject().SetActive(!bubble->GetObject().IsActive());
    });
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
    // Every choice sets both values, so they can be picked in any order. The lambda copies the
    // choice because the list ends with the loop.
    for (const Choice& choice : {Choice{"No shadows", 0, 0}, {"Medium shadows", 2, 20}, {"High shadows", 4, 100}})
        menu.Add(choice.Name, [choice] {
            engine::Quality::Current().ShadowCascades = choice.Cascades;
            engine::Quality::Current().ShadowDistance = choice.Distance;
        });
}

void ZRDebugMenu::AddOptimizationOtherMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Other");
    AddShadowsMenu(menu);
    // Each click goes one level down and wraps from 0 to the highest. With 4 levels, starting at
    // 2, the clicks give 1, 0, 3, 2.
    menu.Add([] { return "Change Quality. Current: " + Quality::Current().Name; },
             [] { Quality::SetLevel(Quality::Level() > 0 ? Quality::Level() - 1 : Quality::LevelCount() - 1); });
    menu.Add("Fog On\\Off", [] {
        for (const auto& camera : Scene::FindAll<engine::Camera>()) camera->HasFog = !camera->HasFog;
    });
    // The component type is passed as an empty tag argument, from which T is deduced, because
    // naming it explicitly in a call to a generic lambda is clumsy.
    const auto addSwitch = [&]<class T>(const char* name, std::type_identity<T>) {
        // Remembers the component between clicks, like AddObjectSwitch, but switches just the
        // component and leaves its object active.
        menu.Add(name, [found = std::make_shared<Handle<T>>()] {
            if (!*found) *found = Scene::FindFirst<T>();
            if (!*found) throw base::InvalidOperationException("There is no such object in the scene.");
            (*found)->SetOn(!(*found)->IsOn());
        });
    };
    addSwitch("Terrain On\\Off", std::type_identity<engine::Terrain>());
    const auto trees = [] { return FindTerrainRenderers({"trees_", "crown_"}); };
    AddGroupSwitch(menu, "Trees", trees, Missing::TurnsGrey);
    // Flips each tree separately and needs no record, as the current value is read from the
    // renderer itself.
    menu.Add("Trees Draw Instanced On\\Off", [trees] {
        for (const auto& tree : trees()) tree->IsInstanced = !tree->IsInstanced;
    });
    AddGroupSwitch(
        menu, "Location", [] { return FindTerrainRenderers({""}); }, Missing::TurnsGrey); // all parts
    AddGroupSwitch(menu, "Effects", &EffectRenderers, Missing::TurnsGrey);
    addSwitch("Water On\\Off", std::type_identity<Water>());
}
