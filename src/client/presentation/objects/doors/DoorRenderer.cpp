/*
 * Shows the robbery of one building at its door. Tick decides whether the door glows; the handlers
 * that Init subscribes to the building's events move the camera, turn off the door, play the clip,
 * sound and effect of the robbery, and finally fade the building back to its idle pose. That pose
 * is recorded on the first Init, before a robbery has moved the parts. The bubbles depend on whom
 * the camera follows, so they are checked on entering the house, when the robbery camera starts
 * and when the soul changes.
 */
#include "client/presentation/objects/doors/DoorRenderer.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "client/presentation/camera/CameraManager.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/RandomUtils.h"
#include "engine/render/MeshRenderer.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/ChangeSoulController.h"

using ZR_Core::RobberyType;
using ZR_Core::Rob::RobbingState;

DESCRIBE(DoorRenderer, Base<RendererObject>, m_tagProgressBar, m_animation, m_blinkColor, m_blinkTime,
         m_selectedBlinkColor, m_selectedBlinkTime, m_collider, m_visibleObjectHouse, m_tagCamera, m_effectRobbing,
         m_standartRobbingSound, m_massacreRobbingSound, m_violationRobbingSound, m_interactiveZone,
         m_fadeToIdleAnimationTime, m_robbingBubblesTag, m_distanceForShowIndicator)

static constexpr const char* IdleClip = "idle_generated";
static ::CameraManager& Cameras() { return *CameraManager::Instance(); }

void DoorRenderer::Init(ZR_Core::Rob::RobBuilding& building, ::BattleController& battleController) {
    // Created before the base class is initialised, which needs it as its target; DeInit releases
    // it only after the base class has finished.
    m_target = base::Make<RobDoorTarget>(building);
    RendererObject::Init(*m_target);
    m_robBuilding = &building;
    m_battleController = &battleController;
    m_effectRobbing.Init();
    m_subscriptions.Add(building.EventDoorBreak, Method<&DoorRenderer::OnDoorBreak>(this));
    m_subscriptions.Add(building.EventRobbingHouseEnter, Method<&DoorRenderer::OnRobbingHouseEnter>(this));
    m_subscriptions.Add(building.EventHouseLeave, Method<&DoorRenderer::OnHouseLeave>(this));
    m_subscriptions.Add(building.EventStartFinishingRobbingBuilding,
                        Method<&DoorRenderer::OnStartFinishingRobbingBuilding>(this));
    m_subscriptions.Add(building.EventStartRobbingBuilding, Method<&DoorRenderer::OnStartRobbingBuilding>(this));
    m_subscriptions.Add(battleController.ChangeSoulController->EventSoulChanged,
                        Method<&DoorRenderer::OnSoulChanged>(this));
    // The glow starts from and returns to the door's own emission, not to black.
    m_pulse.StartColor = Renderer()->FirstMaterial()->ColorOf("_EmissionColor");
    SetDoorActive(true);
    // Only generated once: when the buildings are reset, Init is called again, but a robbery may have moved the parts.
    if (!m_animation->State(IdleClip)) m_animation->AddClip(GenerateIdleAnimation(), IdleClip);
}

void DoorRenderer::DeInit() {
    m_subscriptions.Clear();
    m_effectRobbing.DeInit();
    // May still write the start colour to the renderers, so it runs before the DeInit of the base
    // class.
    SetActiveIndication(false);
    m_robBuilding = nullptr;
    m_battleController = nullptr;
    // Uses only the effect reference, so it can run after the building has been cleared.
    HideRobbingBubblesIfShown();
    RendererObject::DeInit();
    m_target = nullptr;
}

/// Creates a clip that holds the parts of the building in their current positions. Played after a robbery, the clip
/// puts them back.
base::Ref<engine::AnimationClip> DoorRenderer::GenerateIdleAnimation() const {
    const engine::SceneObject& house = m_animation->GetObject();
    // A skinned building is posed through its bones; otherwise each child with a mesh counts as a
    // part. The house object itself is left out, so the clip does not pin the whole building in
    // place.
    const auto skinned = house.GetInChildren<engine::SkinnedMeshRenderer>(engine::Inactive::Included);
    BXList<engine::Handle<engine::SceneObject>> bones;
    if (skinned)
        bones = skinned->Bones;
    else // a building without bones consists of rigid parts
        for (const auto& part : house.GetAllInChildren<engine::MeshRenderer>(engine::Inactive::Included))
            if (&part->GetObject() != &house) bones.Add(part->GetObject());

    using Channel = engine::BoneTrack::Channel;
    std::vector<engine::BoneTrack> pose;
    for (const auto& bone : bones) {
        // Stops at the first bone outside the house. The clip is still created, but holds only the
        // bones before it.
        if (!bone->IsPartOf(house)) {
            BX::Core::Assert::Throw("Wrong bones hierarchy in template, name = " + house.Name()); // only logs
            break;
        }
        const Vector3f position = bone->LocalPosition();
        // Each channel has a single key at time 0, with four values even for a position, whose
        // last one is filled with 0. Scale gets no track, so the clip does not restore it.
        pose.push_back({bone->Name(), Channel::Position, {0}, {{position.X, position.Y, position.Z, 0}}});
        pose.push_back({bone->Name(), Channel::Rotation, {0}, {bone->LocalRotation()}});
    }
    const auto idle = base::Make<engine::AnimationClip>(std::move(pose));
    idle->SetName(IdleClip);
    // As all keys are at time 0, the pose is the same over the whole length, and Hold keeps it
    // afterwards.
    idle->Length = 1;
    idle->Wrap = engine::WrapMode::Hold;
    return idle;
}

// ---- Glow while the player can rob the building

void DoorRenderer::Tick(const CharacterHuman& player, Vector3f playerPosition) {
    // While the door is out of view, its glow keeps its last state and the robbery check is
    // skipped.
    if (!Renderer()->IsVisible()) return;
    if (ActiveIndication()) ShowIndication();
    const float distance = m_distanceForShowIndicator;
    // Compares squares to avoid a root: with a limit of 15, a distance of 12 passes as 144 against
    // 225. The controller is only asked when the player is near enough.
    SetActiveIndication((DoorPosition() - playerPosition).sqrMagnitude() <= distance * distance &&
                        m_battleController->RobBuildingController->IsCanRobBuilding(player, *m_robBuilding));
}
void DoorRenderer::SetActiveIndication(bool isActive) {
    // A change to inactive is shown as well, because the colour has been reset to the start colour
    // and must reach the renderers to end the glow.
    if (m_pulse.SetActive(isActive)) ShowIndication();
}
void DoorRenderer::ShowIndication() {
    m_pulse.Tick(m_blinkColor, m_blinkTime);
    if (!BlinkActive) RestoreOverrided(); // applies the glow, which pauses while the door flashes
}

void DoorRenderer::SetActiveInteractZone(bool isActive) { m_interactiveZone->GetObject().SetActive(isActive); }
// Collider, renderer and interaction zone change together. In this class only Init turns the door
// on, so a broken door stays off until the building is initialised again.
void DoorRenderer::SetDoorActive(bool isActive) {
    m_collider->GetObject().SetActive(isActive);
    Renderer()->SetOn(isActive);
    SetActiveInteractZone(isActive);
}

// ---- A robbery, from its start to its end

void DoorRenderer::OnStartRobbingBuilding(ZR_Core::Rob::RobBuilding&, Character& robber) {
    // Other viewers keep their camera when someone else starts a robbery.
    if (Cameras().IsTargetPlayer(robber)) RunCameraRobbing();
}
void DoorRenderer::RunCameraRobbing() {
    // The start clip is chosen by the building's name: for a building named "barn" it is
    // "camera_robbery_barn".
    Cameras().SetMainCamera({.CameraType = CameraManager::CameraType::Robbing,
                             .StartClip = "camera_robbery_" + m_robBuilding->Desc->Name(),
                             .Tag = m_tagCamera});
    // Set on the Intellectual camera although the Robbing camera has just been chosen;
    // OnHouseLeave later switches to the Intellectual one.
    Cameras().IntellectualCameraController()->TargetSceneObject = base::Make<RobDoorTarget>(*m_robBuilding);
    // The viewer may start to watch the robber during the robbery.
    if (m_robBuilding->CurrentState == RobbingState::Robbing) ShowRobbingBubblesIfHidden(m_robBuilding->RobberyType);
}

void DoorRenderer::OnDoorBreak() { SetDoorActive(false); }

void DoorRenderer::OnRobbingHouseEnter(ZR_Core::Rob::RobBuilding& building) {
    if (m_visibleObjectHouse) m_visibleObjectHouse->RecalcGeometry();
    const struct {
        RobberyType Type;
        const char* Clip;
        SoundItem* Sound;
    } robberies[] = {{RobberyType::Standart, "_standard", &m_standartRobbingSound},
                     {RobberyType::Massacre, "_smash", &m_massacreRobbingSound},
                     {RobberyType::Violation, "_violation", &m_violationRobbingSound}};
    for (const auto& robbery : robberies) {
        if (robbery.Type != building.RobberyType) continue;
        // The clip name joins the building and the type of robbery: a Massacre in "barn" plays
        // "robbery_barn_smash".
        m_animation->Play("robbery_" + building.Desc->Name() + robbery.Clip);
        // Remembered so that OnStartFinishingRobbingBuilding can stop the same sound.
        m_currentRobbingSound = robbery.Sound;
    }
    if (m_currentRobbingSound) m_currentRobbingSound->TryPlay(*this, GetObject());
    m_effectRobbing.PlayEffect();
    if (IsRobbedByViewer()) ShowRobbingBubblesIfHidden(building.RobberyType);
}

void DoorRenderer::OnHouseLeave(ZR_Core::Rob::RobBuilding&, Character&) {
    // Asks the building for its robber instead of using the event's character, so the camera only
    // switches back while the building still has one.
    if (IsRobbedByViewer()) Cameras().SetMainCamera(CameraManager::CameraType::Intellectual);
}

void DoorRenderer::OnStartFinishingRobbingBuilding() {
    m_effectRobbing.StopEffects();
    HideRobbingBubblesIfShown();
    // Has no further effect if OnDoorBreak has already turned the door off.
    SetDoorActive(false);
    // Blends from the last pose of the robbery to the recorded one, so the parts do not jump back.
    m_animation->CrossFade(IdleClip, m_fadeToIdleAnimationTime);
    if (m_currentRobbingSound) m_currentRobbingSound->Stop();
    if (m_visibleObjectHouse) m_visibleObjectHouse->RecalcGeometry();
}

// ---- Bubbles, shown if the battle is seen from the robber's point of view

bool DoorRenderer::IsRobbedByViewer() const {
    // Without a robber the result is false, and the camera is not asked.
    return m_robBuilding->Character && Cameras().IsTargetPlayer(*m_robBuilding->Character);
}

void DoorRenderer::OnSoulChanged(base::Ptr<CharacterHuman>, CharacterHuman& character) {
    // Changes of characters that the camera does not follow leave the bubbles as they are.
    if (!Cameras().IsTargetPlayer(character)) return;
    // The bubbles follow the viewed character: they appear if it is now the robber of this
    // building, and are hidden if it is another one or the robbery is in another state.
    if (m_robBuilding->CurrentState == RobbingState::Robbing && m_robBuilding->Character == &character)
        ShowRobbingBubblesIfHidden(m_robBuilding->RobberyType);
    else
        HideRobbingBubblesIfShown();
}

void DoorRenderer::ShowRobbingBubblesIfHidden(RobberyType type) {
    // A reference can outlive its effect, so both checks are needed: an effect that has ended does
    // not block a new one.
    if (m_robbingBubblesEffect && m_robbingBubblesEffect->IsValid()) return;
    EffectManager& effects = EffectManager::Instance();
    // Matched as a part of the effect names, so one type of robbery can have several variants, of
    // which one is picked at random.
    const std::string name = "effect_robbing_bubbles_" + base::ToLower(base::EnumText(type));
    std::vector<int32_t> fitting;
    for (int32_t id = 0; id < effects.EffectProperties().Count(); id++)
        if (effects.EffectProperties()[id].EffectName().find(name) != std::string::npos) fitting.push_back(id);
    // Without a matching effect there are no bubbles, and the random choice never gets an empty
    // list.
    if (fitting.empty()) return;
    m_robbingBubblesEffect = effects.PlayEffect(BX::Core::RandomUtils::GetRandomElement(fitting), m_robbingBubblesTag,
                                                m_robbingBubblesEffect);
}
void DoorRenderer::HideRobbingBubblesIfShown() {
    if (m_robbingBubblesEffect && m_robbingBubblesEffect->IsValid()) m_robbingBubblesEffect->Unlink();
}
