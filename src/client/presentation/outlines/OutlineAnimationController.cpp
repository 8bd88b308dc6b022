/*
 * Plays keyframed colour and width animations on a set of outline containers. Between Init and
 * DeInit, which the manager calls, the set consists of the containers supplied by the subclass and
 * one for each renderer added at run time. Starting an animation only chooses a mode and rewinds
 * to the first key; Tick then advances it by one frame, and PlayFrame blends two neighbouring keys
 * and hands the result to the containers. The pair at the end passes its calls to the manager,
 * which filters the controllers by the quality settings.
 */
#include "client/presentation/outlines/OutlineAnimationController.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "engine/routine/Time.h"
#include "engine/scene/SceneObject.h"
#include "game/characters/Character.h"
#include "logging/Debug.h"

DESCRIBE(OutlineAnimationControllerBase::AnimationKey, m_time, m_color, m_widthMultiplyer)
DESCRIBE(OutlineAnimationControllerBase, Base<engine::Component>, m_animationStart, m_animationPeriodic,
         m_timeFromOncePlay)
DESCRIBE(OutlineAnimationControllerGeometry, Base<OutlineAnimationControllerBase>, m_outlineObjects)
DESCRIBE(OutlineAnimationControllerPixel, Base<OutlineAnimationControllerBase>, m_outlineObjects)
DESCRIBE(OutlineAnimationControllersPair, m_outlineGeometry, m_outlinePixel)

// ---- Renderers with an outline

template <class F> void OutlineAnimationControllerBase::ForEachObject(F action) {
    for (OutlineObjects* const object : m_ownObjects) action(*object);
    for (const auto& dynamic : m_dynamicOutlineObjects) action(*dynamic);
}

void OutlineAnimationControllerBase::Init(OutlineManager& outlineManager) {
    BX::Core::Engine::InitUtils::ValidateInit(*this);
    // These pointers lead into the subclass's own list, so that list must not change until DeInit
    // drops them.
    m_ownObjects = OutlineObjectsContainer();
    for (OutlineObjects* const object : m_ownObjects) object->Init(outlineManager);
    // Renderers added before registration have been waiting in this list without a container.
    for (const auto& renderer : m_dynamicRenderers) RegisterNewContainerForRenderer(renderer, outlineManager);
    // Set before the event is raised, so that a handler calling AddRenderer gets a container at
    // once.
    m_registered = true;
    EventRegistered.SafeInvoke();
}
void OutlineAnimationControllerBase::DeInit(OutlineManager& outlineManager) {
    BX::Core::Engine::InitUtils::ValidateDeInit(*this);
    m_registered = false;
    // Must come before the clearing below, which destroys the dynamic containers. The subclass
    // keeps its own list, so the next Init reuses those containers instead of searching again.
    ForEachObject([&](OutlineObjects& object) { object.DeInit(outlineManager); });
    m_ownObjects.Clear();
    m_dynamicOutlineObjects.clear();
    m_dynamicRenderers.Clear();
}

void OutlineAnimationControllerBase::AddRenderer(const engine::Handle<engine::Renderer>& renderer,
                                                 OutlineManager& outlineManager) {
    m_dynamicRenderers.Add(renderer);
    if (m_registered) RegisterNewContainerForRenderer(renderer, outlineManager);
}
void OutlineAnimationControllerBase::RemoveRenderer(const engine::Handle<engine::Renderer>& renderer,
                                                    OutlineManager& outlineManager) {
    m_dynamicRenderers.Remove(renderer);
    const auto found =
        std::ranges::find(m_dynamicOutlineObjects, renderer, [](const auto& o) { return o->Renderer(); });
    // Without registration there is no container; taking the renderer off the list is then enough
    // to keep Init from creating one.
    if (found == m_dynamicOutlineObjects.end()) return;
    (*found)->Reset();
    (*found)->DeInit(outlineManager);
    m_dynamicOutlineObjects.erase(found);
}
void OutlineAnimationControllerBase::RegisterNewContainerForRenderer(const engine::Handle<engine::Renderer>& renderer,
                                                                     OutlineManager& manager) {
    m_dynamicOutlineObjects.push_back(CreateContainer(renderer));
    m_dynamicOutlineObjects.back()->Init(manager);
}

bool OutlineAnimationControllerBase::IsOnCharacter() const {
    // Looks at the parent only: the controller has to be on a direct child of the object with the
    // RendererObject.
    const auto parent = GetObject().Parent();
    const auto renderer = parent ? parent->Get<RendererObject>() : nullptr;
    return renderer && renderer->GetRuntime<Character>();
}
BXList<engine::Handle<engine::Renderer>> OutlineAnimationControllerBase::FindRenderers() const {
    const bool isCharacter = IsOnCharacter();
    return GetObject()
        .GetAllInChildren<engine::Renderer>(engine::Inactive::Included)
        .FindAll([&](const auto& renderer) {
            // The icon test comes first and applies to characters too: "mesh_solid_icon" is
            // rejected although its prefix fits. On other objects, "flag" passes for the geometry
            // controller but not for the pixel one.
            const std::string& name = renderer->GetObject().Name();
            if (name.ends_with("_icon")) return false;
            if (isCharacter) return name.starts_with("mesh_solid");
            return name != "sail" && (name != "flag" || OutlineType() == OutlineQuality::Geometry);
        });
}

// ---- The start animation and the periodic one

void OutlineAnimationControllerBase::ResetAnimation(bool startPlay) {
    // If true, the start animation runs straight into the periodic one, without the fade to the
    // original look in PlayFrame.
    m_nextActionIsPeriodic = startPlay;
    m_mode = startPlay ? Mode::On : Mode::Off;
    if (startPlay) return StartAnimation(/*isStart*/ true, /*isAfterStart*/ false);
    // Tick ignores a controller that is off, so the original look has to be restored here.
    ForEachObject([](OutlineObjects& object) { object.Reset(); });
}
void OutlineAnimationControllerBase::Pause() {
    // Must be read before ResetAnimation, which sets the mode to Off.
    m_pausedPlaying = IsPlaying();
    ResetAnimation(false);
}
// Playback begins again with the start animation, not at the key where Pause stopped it.
void OutlineAnimationControllerBase::Resume() { ResetAnimation(std::exchange(m_pausedPlaying, false)); }

void OutlineAnimationControllerBase::PlayOnce(bool isStart) {
    // OnceThenOn counts as on, so another single animation during the first one doesn't lose the
    // return to On.
    const bool staysOn = m_mode == Mode::On || m_mode == Mode::OnceThenOn;
    // Decides both ends of a single periodic animation. If the outline stays on, it begins at the
    // last periodic key and ends without a fade; otherwise it begins at the original look and
    // fades back to it.
    if (!isStart) m_nextActionIsPeriodic = staysOn;
    m_mode = staysOn ? Mode::OnceThenOn : Mode::Once;
    StartAnimation(isStart, /*isAfterStart*/ false);
}
void OutlineAnimationControllerBase::StartAnimation(bool isStart, bool isAfterStart) {
    m_firstPlayIteration = isStart;
    m_prevAnimFirst = isAfterStart;
    m_timePassed = 0;
    m_animKey = 0;
}

void OutlineAnimationControllerBase::Tick() {
    if (m_mode == Mode::Off || !PlayFrame()) return;
    if (m_mode != Mode::On) {
        m_mode = m_mode == Mode::OnceThenOn ? Mode::On : Mode::Off;
        m_nextActionIsPeriodic = false;
    }
    // The argument is read before StartAnimation overwrites the flag, so it tells whether the
    // animation that has just ended was the start one. PreviousKey needs this to continue from the
    // right key.
    if (m_mode == Mode::On) StartAnimation(/*isStart*/ false, m_firstPlayIteration);
}

/// Returns true when the animation is over.
bool OutlineAnimationControllerBase::PlayFrame() {
    const BXList<AnimationKey>& keys = Animation();
    // An empty animation is over at once, so without start keys the same Tick moves on to the
    // periodic animation.
    if (keys.empty()) return true;
    // Time left over from a finished key counts towards the next, and a long frame can skip keys.
    // With keys of 0.5 s, 0.4 s passed and a frame of 0.7 s, 1.1 s remain to be used: two keys are
    // finished and the third is 0.1 s in, so its part is 0.2.
    m_timePassed += engine::Time::FrameTime();
    while (m_animKey < keys.Count() && m_timePassed > keys[m_animKey].m_time) m_timePassed -= keys[m_animKey++].m_time;

    // Null while the outline returns to its original look.
    const AnimationKey* const key = m_animKey < keys.Count() ? &keys[m_animKey] : nullptr;
    // After the last key, m_timePassed goes on counting for the fade, unless a periodic animation
    // follows directly.
    if (!key && (m_nextActionIsPeriodic || m_timePassed > m_timeFromOncePlay)) {
        if (!m_nextActionIsPeriodic) ForEachObject([](OutlineObjects& object) { object.Reset(); });
        return true;
    }
    const AnimationKey* const previousKey = PreviousKey();
    const float length = key ? key->m_time : m_timeFromOncePlay;
    // A length of zero gives 0 instead of a division by zero.
    const float part = length > 0 ? std::clamp(m_timePassed / length, 0.0f, 1.0f) : 0;
    const auto mix = [part](float a, float b) { return a + (b - a) * part; };
    ForEachObject([&](OutlineObjects& object) {
        // Built per container because each has its own colour. The multiplier 1 means normal
        // width: halfway from 1 to 3, the outline is twice as wide as normal.
        const AnimationKey initialKey{0, object.Color(), 1};
        const AnimationKey &from = previousKey ? *previousKey : initialKey, &to = key ? *key : initialKey;
        const engine::Color &a = from.m_color, &b = to.m_color;
        object.SetParams({mix(a.Red, b.Red), mix(a.Green, b.Green), mix(a.Blue, b.Blue), mix(a.Opacity, b.Opacity)},
                         mix(from.m_widthMultiplyer, to.m_widthMultiplyer) * object.Width());
    });
    return false;
}
/// Returns null if the animation starts from the original look.
const OutlineAnimationControllerBase::AnimationKey* OutlineAnimationControllerBase::PreviousKey() const {
    // Also serves the fade: m_animKey then equals the number of keys, so this is the last one.
    if (m_animKey > 0) return &Animation()[m_animKey - 1];
    if (m_firstPlayIteration) return nullptr;
    if (m_prevAnimFirst) return m_animationStart.empty() ? nullptr : &m_animationStart.Last();
    // The list can't be empty here: it is the current animation, and PlayFrame returns early
    // without keys.
    return m_nextActionIsPeriodic ? &m_animationPeriodic.Last() : nullptr;
}

// ---- The two controllers of an object

template <class T>
static void FindIfMissing(engine::Handle<T>& controller, const engine::SceneObject& object, const std::string& field) {
    if (controller) return;
    controller = object.Get<T>();
    // Logged even if the search finds nothing.
    Debug::LogError("Autoconfig " + field + ", but can be wrong! on " + object.Name());
}
void OutlineAnimationControllersPair::Complete(const engine::SceneObject& object) {
    FindIfMissing(m_outlineGeometry, object, "m_outlineGeometry");
    FindIfMissing(m_outlinePixel, object, "m_outlinePixel");
}

void OutlineAnimationControllersPair::Init() {
    if (!m_outlineGeometry) return;
    OutlineManager& manager = *OutlineManager::Instance();
    // Register skips a controller whose type the quality settings don't select. The two types
    // differ, so under unchanged settings at most one of the two is registered.
    manager.Register(*m_outlineGeometry);
    if (m_outlinePixel) manager.Register(*m_outlinePixel);
}
void OutlineAnimationControllersPair::DeInit() {
    if (!m_outlineGeometry) return;
    OutlineManager& manager = *OutlineManager::Instance();
    // Deregistering doesn't depend on the quality settings, so it still works if they have changed
    // since Init.
    if (m_outlinePixel) manager.Deregister(*m_outlinePixel);
    manager.Deregister(*m_outlineGeometry);
}
void OutlineAnimationControllersPair::ResetAnimation(bool isActiveIndication) {
    if (!m_outlineGeometry) return;
    OutlineManager& manager = *OutlineManager::Instance();
    manager.ResetAnimation(*m_outlineGeometry, isActiveIndication, /*force*/ false);
    if (m_outlinePixel) manager.ResetAnimation(*m_outlinePixel, isActiveIndication, /*force*/ false);
}
void OutlineAnimationControllersPair::RemoveFromOutline(IOutlineAnimated& outline) const {
    if (!m_outlineGeometry) return;
    outline.OutlineControllers().Remove(m_outlineGeometry);
    outline.OutlineControllers().Remove(m_outlinePixel);
}
