/*
 * Builds the menus that inspect and change cameras, lights, materials and renderers of the current
 * scene, and the quality settings of the device. Lists of components are filled when they are
 * opened, and each row reads its component again for its label and its click, so a component
 * destroyed in between does no harm. Device settings are edited in place and then applied to the
 * engine by the same click. Where many objects may hold different values, the menu keeps its own
 * last choice in a shared structure and writes that to all of them. Items that change materials
 * keep no record of the old ones.
 */
#include "base/Format.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/presentation/scenery/ZRLightmapSettings.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/PostProcessing.h"
#include "engine/render/Quality.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "logging/Logger.h"

// Menus for the cameras, lights and renderers of the current scene, and for the graphics quality.

using BX::Core::Logger;
using engine::Handle;
using engine::Light;
using engine::Scene;
using engine::ShadowQuality;

namespace {
// Lists whose rows switch the component itself need All: with Active, a camera that was switched
// off would be left out at the next opening and couldn't be switched on again.
enum class Which { All, Active };
}

/// Adds a menu with an item for each component in the scene. The list is rebuilt whenever the menu is opened.
template <class T>
static void AddList(DebugSubMenu& parent, const char* name, Which which, std::string (*describe)(const T&),
                    void (*change)(T&)) {
    const auto list = base::Make<DebugSubMenu>(parent.Parent, name); // Parent is the whole developer menu
    // The callback is stored in the list itself, so it holds a plain pointer to it; an owning
    // reference would be a cycle that keeps the list alive. The other captures are copies, as the
    // arguments are gone when the menu is opened.
    list->OnClickCallback = [=, menu = list.Get()] {
        // Without this, every opening would append the whole list again.
        menu->Clear();
        for (const Handle<T>& found : Scene::FindAll<T>()) {
            // Tested only while the list is being filled, so a row stays until the next opening
            // even if its component is disabled meanwhile.
            if (which == Which::Active && !found->IsActiveAndEnabled()) continue;
            // Each row copies the handle and tests it on every use, because the component may be
            // destroyed while the list is open. The row then reads "gone" and clicking it does
            // nothing.
            menu->Add([=] { return found ? found->Name() + " " + describe(*found) : "gone"; },
                      [=] {
                          if (found) change(*found);
                      });
        }
    };
    parent.Add(list);
}

static std::string OnOff(bool isOn) { return isOn ? "ON" : "OFF"; }

void ZRDebugMenu::AddOptimizationCameraMenu(Menu& parent) {
    using engine::Camera;
    Menu& menu = parent.AddMenu("Camera");
    // The type is given explicitly because it can't be deduced from lambdas. They capture nothing,
    // which is what lets them convert to the function pointers that AddList takes.
    AddList<Camera>(
        menu, "Cameras", Which::All, [](const Camera& camera) { return OnOff(camera.IsOn()); },
        [](Camera& camera) { camera.SetOn(!camera.IsOn()); });
    AddList<Camera>(
        menu, "Occlusion Culling", Which::Active,
        [](const Camera& camera) { return OnOff(camera.UsesOcclusionCulling); },
        [](Camera& camera) { camera.UsesOcclusionCulling = !camera.UsesOcclusionCulling; });
    AddList<Camera>(
        menu, "Spehrical Per-Layer Culling", Which::Active,
        [](const Camera& camera) { return OnOff(camera.AreDistancesSpherical); },
        [](Camera& camera) { camera.AreDistancesSpherical = !camera.AreDistancesSpherical; });
}

// ---- Lights

static std::string ShadowName(ShadowQuality shadows) {
    return shadows == ShadowQuality::Off ? "None" : base::EnumText(shadows);
}

void ZRDebugMenu::AddOptimizationLightMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Light");
    AddList<Light>(
        menu, "Lights", Which::All, [](const Light& light) { return OnOff(light.IsOn()); },
        [](Light& light) { light.SetOn(!light.IsOn()); });
    // Clicks step through the numeric values 0, 1, 2 and back to 0, starting from the light's own
    // setting, so lights can be set independently.
    AddList<Light>(
        menu, "Light Shadows", Which::Active,
        [](const Light& light) { return "Shadows: " + ShadowName(light.Shadows); },
        [](Light& light) { light.Shadows = ShadowQuality((int32_t(light.Shadows) + 1) % 3); });
    AddList<Light>(
        menu, "Light Mask", Which::All,
        [](const Light& light) { return "Mask: " + base::ToText(int32_t(light.Layers.Bits)); },
        [](Light& light) {
            // Any mask that isn't empty becomes empty, and an empty one becomes the single layer
            // "Renderer". A light that had several layers therefore doesn't get them back with the
            // second click.
            light.Layers = light.Layers.Bits ? engine::LayerMask() : engine::LayerMask::Of({"Renderer"});
        });
}

// ---- Quality settings of the device

/// The ambient occlusion of the first battle camera, or null outside of battles.
static engine::AmbientOcclusion* FindAmbientOcclusion() {
    auto* const battle = BattleRenderer::TryInstance();
    if (!battle) return nullptr;
    // Relies on a battle having at least one camera entry with at least one camera, and on that
    // camera having post-processing somewhere below it.
    const auto& camera = battle->CameraManager().Cameras()[0]->Cameras[0];
    // The result points into the camera's profile, so callers fetch it anew on each click and
    // don't keep it.
    return &camera->GetObject()
                .GetInChildren<engine::PostProcessing>(engine::Inactive::Included)
                ->Profile->AmbientOcclusion;
}

// Gives write access to the manager's own settings, which it hands out as const. Writing here
// doesn't notify the manager, so each item that changes a value also applies it.
static ZRQualitySettings& DeviceQuality() {
    return const_cast<ZRQualitySettings&>(QualityManager::Instance().Settings());
}

/// Adds a switch for an effect that the engine applies to all cameras.
static void AddEffectSwitch(DebugSubMenu& menu, const char* name, bool PostEffectsQuality::*flag,
                            bool engine::Quality::*engineFlag) {
    menu.Add([=] { return base::Format("{0}{1}", name, DeviceQuality().PostEffects.*flag); },
             [=] {
                 bool& isOn = DeviceQuality().PostEffects.*flag;
                 // Assigns from right to left: the device flag is flipped and the engine receives
                 // the result, so both agree afterwards. If "SSAO on/off" had turned off just the
                 // engine's flag while the device flag was true, this click makes both false.
                 engine::Quality::Current().*engineFlag = isOn = !isOn;
             });
}

static void AddAmbientOcclusionItems(DebugSubMenu& menu) {
    // The starting values are the menu's own and aren't read from the camera, so a label may
    // differ from the real state until its item is first clicked in a battle.
    struct Choices {
        size_t SampleLevel = 1; // the index in the table below
        bool IsDownsampled = false, HasHighPrecision = true;
    };
    static constexpr std::pair<const char*, int32_t> SampleCounts[] = {
        {"Lowest", 3}, {"Low", 6}, {"Medium", 10}, {"High", 16}};
    const auto chosen = std::make_shared<Choices>();
    menu.Add([=] { return std::string("Ambient Occlusion sampleCount ") + SampleCounts[chosen->SampleLevel].first; },
             [=] {
                 engine::AmbientOcclusion* const occlusion = FindAmbientOcclusion();
                 // Leaves before the level advances, so clicks outside of battles don't move the
                 // label away from what was last applied. In a battle the first click goes from
                 // index 1 to 2, which is "Medium" with 10 samples.
                 if (!occlusion) return;
                 chosen->SampleLevel = (chosen->SampleLevel + 1) % std::size(SampleCounts);
                 occlusion->SampleCount = SampleCounts[chosen->SampleLevel].second;
             });
    const auto addSwitch = [&](const char* name, bool Choices::*choice, bool engine::AmbientOcclusion::*field) {
        menu.Add([=] { return base::Format("{0}{1}", name, (*chosen).*choice); },
                 [=] {
                     // Flips the remembered choice and writes it to the camera, whatever the
                     // camera had before. Outside of battles neither changes.
                     if (engine::AmbientOcclusion* const occlusion = FindAmbientOcclusion())
                         occlusion->*field = (*chosen).*choice = !((*chosen).*choice);
                 });
    };
    addSwitch("Ambient Occlusion downsampling ", &Choices::IsDownsampled, &engine::AmbientOcclusion::IsDownsampled);
    addSwitch("Ambient Occlusion highPrecision ", &Choices::HasHighPrecision,
              &engine::AmbientOcclusion::HasHighPrecision);
}

template <class F> static void ForEachSceneLight(F action) {
    // Lights on inactive objects are included, so they have the chosen value when they are
    // activated. Lights kept across scenes are left out, as a change to them would outlast this
    // scene.
    for (const auto& light : Scene::FindAll<Light>(engine::Inactive::Included))
        if (!light->GetObject().IsKeptAcrossScenes()) action(*light);
}

static void AddLightItems(DebugSubMenu& menu) {
    struct Choices {
        ShadowQuality Shadows = ShadowQuality::Off;
        engine::LightRenderMode RenderMode{};
    };
    // Shared by both items below. Lights loaded after a click keep their own values until the next
    // one.
    const auto chosen = std::make_shared<Choices>();
    menu.Add([=] { return "LightShadows  " + ShadowName(chosen->Shadows); },
             [=] {
                 // Adding 2 modulo 3 walks backwards through the values: 0, 2, 1, 0. "Light
                 // Shadows" in the "Light" menu adds 1 and so goes through them the other way.
                 chosen->Shadows = ShadowQuality((int32_t(chosen->Shadows) + 2) % 3); // none, soft, hard
                 ForEachSceneLight([&](Light& light) { light.Shadows = chosen->Shadows; });
             });
    menu.Add([=] { return "LightRenderMode " + base::EnumText(chosen->RenderMode); },
             [=] {
                 chosen->RenderMode = engine::LightRenderMode((int32_t(chosen->RenderMode) + 1) % 3);
                 ForEachSceneLight([&](Light& light) { light.RenderMode = chosen->RenderMode; });
             });
}

/// Works on all devices, in spite of its name.
void ZRDebugMenu::AddIPhoneXMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("iPhoneX");
    AddEffectSwitch(menu, "EnginePostProcessingStack ", &PostEffectsQuality::EnableEnginePostProcessingStack,
                    &engine::Quality::HasPostProcessing);
    AddEffectSwitch(menu, "Sunshafts ", &PostEffectsQuality::EnableSunshafts, &engine::Quality::HasSunShafts);
    menu.Add([] { return "Lightmap Quality " + base::EnumText(DeviceQuality().Lightmap); },
             [] {
                 // A reference, so that the new value is stored in the settings and the label
                 // shows it. High becomes Middle, and any other value becomes High.
                 LightmapQuality& lightmap = DeviceQuality().Lightmap;
                 lightmap = lightmap == LightmapQuality::High ? LightmapQuality::Middle : LightmapQuality::High;
                 ZRLightmapSettings::LoadAndApply(lightmap, /*isBattleScene*/ false);
             });
    AddAmbientOcclusionItems(menu);
    AddLightItems(menu);
}

// ---- Renderers

using Renderers = BXList<Handle<engine::Renderer>>;

// Calls the action once per filled material slot, so a renderer with two materials is visited
// twice. The slot is passed by reference and may be replaced or set to null, but the action must
// not resize `Materials`, which is being iterated.
template <class F> static void ForEachMaterial(F action) {
    for (const auto& renderer : Scene::FindAll<engine::Renderer>())
        for (auto& material : renderer->Materials)
            if (material) action(*renderer, material);
}

/// Switches off 50 renderers at a time: the groups that speed up the game most are the most expensive.
static void SwitchNextGroup(Renderers& all, int32_t& next) {
    constexpr int32_t GroupSize = 50;
    // The scene is searched on the first click and the list is kept, so that the positions of the
    // groups stay the same from click to click.
    if (all.empty()) {
        all = Scene::FindAll<engine::Renderer>();
        Logger::Log("ZRDebugMenu: count renderers = " + base::ToText(all.Count()));
    }
    const auto forGroup = [&](int32_t from, auto action) {
        // Clamps the range at both ends and skips renderers destroyed since the search. With 120
        // renderers the first click has no earlier group (-50 to 0) and switches off 0 to 49; the
        // third restores 50 to 99 and switches off 100 to 119; the fourth only restores those last
        // 20.
        for (int32_t i = std::max(from, 0); i < std::min(from + GroupSize, all.Count()); i++)
            if (all[i]) action(*all[i]);
    };
    // The previous group comes back first, so one group at most is off because of this item, and a
    // change in speed can be put down to the names logged below. Its renderers are all switched
    // on, whatever state they had before.
    forGroup(next - GroupSize, [](engine::Renderer& renderer) { renderer.SetOn(true); });
    Logger::Log("ZRDebugMenu: disable renderers - ");
    forGroup(next, [](engine::Renderer& renderer) {
        Logger::Log(renderer.Name());
        renderer.SetOn(false);
    });
    next += GroupSize;
}

void ZRDebugMenu::AddOptimizationRenderersMenu(Menu& parent) {
    // Static, so the lambdas below can use both names without capturing them.
    static constexpr const char *Diffuse = "Mobile/Diffuse", *Opaque = "Sprites/Opaque";
    using engine::Material;
    Menu& menu = parent.AddMenu("Renderers");
    menu.Add("Disable diffuse renderers", [] {
        // One matching material is enough to switch off the whole renderer, including its other
        // materials.
        ForEachMaterial([](engine::Renderer& renderer, const base::Ref<Material>& material) {
            if (material->Shader() == Diffuse) renderer.SetOn(false);
        });
    });
    menu.Add("Set diffuse material to all renderers", [] {
        // A single material without a texture is shared by all slots. Filling keeps the number of
        // slots and also fills empty ones.
        const auto diffuse = base::Make<Material>(Diffuse);
        for (const auto& renderer : Scene::FindAll<engine::Renderer>()) std::ranges::fill(renderer->Materials, diffuse);
    });
    menu.Add("Set diffuse material with texture to all renderers", [] {
        ForEachMaterial([](engine::Renderer&, base::Ref<Material>& material) {
            // The texture must be read before the slot is overwritten in the next line, which
            // drops this reference to the old material. Each slot gets a material of its own here,
            // since the textures differ.
            const auto texture = material->TextureOf("_MainTex");
            material = base::Make<Material>(Diffuse);
            material->SetTexture("_MainTex", texture);
        });
    });
    menu.Add("Set diffuse shader to all renderers", [] {
        // Changes the material object and not the slot, so everything that shares the material
        // changes with it.
        ForEachMaterial([](engine::Renderer&, const base::Ref<Material>& material) { material->SetShader(Diffuse); });
    });
    menu.Add("Set opaque shader to all sprite renderers/UI", [] {
        const auto opaque = base::Make<Material>(Opaque);
        for (const auto& image : Scene::FindAll<engine::Image>())
            if (image->Material)
                image->Material->SetShader(Opaque);
            else
                image->Material = opaque;
        // Only these two shaders are replaced on renderers; other materials stay as they are. A
        // shared material no longer matches after its first visit and is then skipped.
        ForEachMaterial([](engine::Renderer&, const base::Ref<Material>& material) {
            if (material->Shader() == "Sprites/Default" || material->Shader() == "ZR/Sprites/ProgressBar")
                material->SetShader(Opaque);
        });
    });
    struct Groups {
        Renderers All;
        int32_t Next = 0;
    };
    menu.Add("Renderers group switch",
             [groups = std::make_shared<Groups>()] { SwitchNextGroup(groups->All, groups->Next); });
    menu.Add("Delete standard materials", [] {
        // Empties the slot but keeps it in the list, so the other materials keep their positions.
        // ForEachMaterial passes over empty slots from then on.
        ForEachMaterial([](engine::Renderer&, base::Ref<Material>& material) {
            if (material->Shader() == "Standard") material = nullptr;
        });
    });
    // Sets a fixed value and doesn't flip it, so all renderers end up alike even if they differed
    // before.
    const auto setInstanced = [](bool isInstanced) {
        return [isInstanced] {
            for (const auto& renderer : Scene::FindAll<engine::Renderer>()) renderer->IsInstanced = isInstanced;
        };
    };
    menu.Add("GPU Instance Off", setInstanced(false));
    menu.Add("GPU Instance On", setInstanced(true));
}
