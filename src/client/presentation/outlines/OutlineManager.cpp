/*
 * Keeps the list of registered outline controllers, drives them each Tick, and swaps materials for
 * the containers that need it. Registration passes through a check of the current quality setting,
 * while deregistration doesn't. A controller is initialised when it enters the list and
 * deinitialised when it is deregistered; in between, its containers call back here to replace a
 * material and later to restore it. Init has to run before the first replacement, because
 * materials are matched against the originals that it loads.
 */
#include "client/presentation/outlines/OutlineManager.h"

#include "app/assets/AssetProvider.h"
#include "base/Describe.h"
#include "core/utils/Singleton.h"

DESCRIBE(OutlineManager::MaterialAlternaitveOutline, m_originalPath, m_outlineAlternativePath)
DESCRIBE(OutlineManager, m_useOutlineMaterials, m_alternaitveOutlines)

// ---- Materials

void OutlineManager::MaterialAlternaitveOutline::Init() {
    m_originalMaterial = AssetProvider::Instance().LoadAsset<engine::Material>(m_originalPath, LoadingParams::Default);
}
void OutlineManager::MaterialAlternaitveOutline::ApplyOutlineSharedMaterial(engine::Renderer& renderer) {
    // Loaded on first need rather than in Init, so replacements that no renderer uses aren't
    // loaded.
    m_outlineAlternativeMaterial =
        AssetProvider::Instance().LoadAsset<engine::Material>(m_outlineAlternativePath, LoadingParams::Default);
    renderer.Materials[0] = m_outlineAlternativeMaterial;
}
void OutlineManager::MaterialAlternaitveOutline::RestoreOriginalSharedMaterial(
    engine::Renderer& renderer, const base::Ref<engine::Material>& original) {
    m_outlineAlternativeMaterial = nullptr;
    renderer.Materials[0] = original;
}

OutlineManager::MaterialAlternaitveOutline*
OutlineManager::FindAlternative(const base::Ref<engine::Material>& original) {
    if (!m_useOutlineMaterials) return nullptr;
    // Matches the original material, not the one now on the renderer. A caller that restores must
    // therefore have kept the original, since the renderer holds the replacement by then.
    return m_alternaitveOutlines.Find([&](const auto& pair) { return pair.Original() == original; });
}
bool OutlineManager::ApplyOutlineSharedMaterial(engine::Renderer& renderer,
                                                const base::Ref<engine::Material>& original) {
    const auto pair = FindAlternative(original);
    if (pair) pair->ApplyOutlineSharedMaterial(renderer);
    return pair;
}
bool OutlineManager::RestoreOriginalSharedMaterial(engine::Renderer& renderer,
                                                   const base::Ref<engine::Material>& original) {
    const auto pair = FindAlternative(original);
    if (pair) pair->RestoreOriginalSharedMaterial(renderer, original);
    return pair;
}
void OutlineManager::SetAlternativeOutlineSharedMaterial(std::string originalPath, std::string alternativePath) {
    // Only the paths are stored here. Until Init loads the original, the entry matches no
    // renderer's material.
    m_alternaitveOutlines.Add({std::move(originalPath), std::move(alternativePath)});
}

// ---- Controllers

static OutlineQuality Quality() {
    const auto settings = BX::Core::SingletonManual<IOutlineQuality>::Instance();
    return settings ? settings->Outline() : OutlineQuality::Geometry;
}

void OutlineManager::Init() {
    for (MaterialAlternaitveOutline& pair : m_alternaitveOutlines) pair.Init();
}
void OutlineManager::DeInit() {
    // Controllers should be deregistered before this: once the originals are released,
    // FindAlternative no longer matches and a replaced material stays on its renderer.
    for (MaterialAlternaitveOutline& pair : m_alternaitveOutlines) pair.DeInit();
}

/// Also removes destroyed controllers from the list.
template <class F> void OutlineManager::ForEachRegistered(F action) {
    // Has to come first, as the loop dereferences each handle. Destroyed controllers are dropped
    // without DeInit.
    m_controllersList.RemoveAll([](const auto& controller) { return !controller; });
    // The count is read again at each step, so a controller that the action adds is visited in the
    // same pass.
    for (int32_t i = 0; i < m_controllersList.Count(); i++) action(*m_controllersList[i]);
}
void OutlineManager::Tick() {
    ForEachRegistered([](auto& controller) { controller.Tick(); });
}
void OutlineManager::PauseAll() {
    ForEachRegistered([](auto& controller) { controller.Pause(); });
}
void OutlineManager::ResumeAll() {
    ForEachRegistered([](auto& controller) { controller.Resume(); });
}

void OutlineManager::Register(IOutlineAnimated& outline) {
    for (const auto& controller : outline.OutlineControllers()) Register(*controller);
}
void OutlineManager::Deregister(IOutlineAnimated& outline) {
    for (const auto& controller : outline.OutlineControllers()) Deregister(*controller);
}
void OutlineManager::Register(OutlineAnimationControllerBase& controller) {
    if (controller.OutlineType() == Quality()) RegisterImmidiate(controller);
}
void OutlineManager::RegisterImmidiate(OutlineAnimationControllerBase& controller) {
    // Prevents a second list entry and a repeated Init.
    if (controller.IsRegistered()) return;
    // Added before Init, which raises EventRegistered, so handlers already find the controller in
    // the list.
    m_controllersList.Add(controller);
    controller.Init(*this);
}
void OutlineManager::DeregisterImmidiate(OutlineAnimationControllerBase& controller) {
    // Does no harm to a controller that was skipped by Register, so callers needn't know which one
    // was chosen.
    m_controllersList.Remove(controller);
    if (controller.IsRegistered()) controller.DeInit(*this);
}

void OutlineManager::ResetAnimation(IOutlineAnimated& outline, bool startPlay, bool force) {
    for (const auto& controller : outline.OutlineControllers()) ResetAnimation(*controller, startPlay, force);
}
void OutlineManager::ResetAnimation(OutlineAnimationControllerBase& controller, bool startPlay, bool force) {
    const OutlineQuality quality = Quality();
    const bool isForced = force && quality == OutlineQuality::None; // overrides the settings, which turn outlines off
    // With the setting None, a forced call goes on for the geometry controller only. An unforced
    // one stops here for both types.
    if (controller.OutlineType() != (isForced ? OutlineQuality::Geometry : quality)) return;
    // Register has skipped this controller because of the settings, so it has no containers to
    // animate until now.
    if (isForced && startPlay) RegisterImmidiate(controller);
    controller.ResetAnimation(startPlay);
    // Comes after the reset, which needs the containers that DeInit lets go of. The controller
    // then leaves the list again, as the settings demand.
    if (isForced && !startPlay) DeregisterImmidiate(controller);
}
