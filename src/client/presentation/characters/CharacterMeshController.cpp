/*
 * Switches a character between a solid body and a set of separate parts, and throws off the parts
 * that are cut. Init creates the parts, finds their objects in the model and applies the look.
 * Disassemble chooses a set by name, gives its parts their states and, at the first cut, removes
 * the solid body; Assemble reverses this. These calls share m_currGore, the index of the set in
 * use, which is negative while the body is whole. Each part loads a mesh when it enters the state
 * that shows it and unloads it when it leaves.
 */
#include "client/presentation/characters/CharacterMeshController.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "core/utils/RandomUtils.h"
#include "engine/routine/Time.h"
#include "engine/routine/VisualRoutine.h"

DESCRIBE(Chest::Part, m_type, m_cutoff, m_precut)
DESCRIBE(Chest::Gore, m_name, m_parts)
DESCRIBE(Chest, m_solidMeshes, m_solidMaterialsPathes, m_goreMeshes, m_cutoffMaterialPath)
DESCRIBE(CharacterMeshController, m_rigidbodyDragHead, m_rigidbodyAgularDragHead, m_rigidbodyDrag,
         m_rigidbodyAgularDrag, m_chest)

using GoreType = BodyPart::GoreType;

// ---- A part

void BodyPart::Prepare(const engine::SceneObject& rootMesh, const engine::SceneObject& gore) {
    // The model's object names follow from the part's type: Head needs tag_head and head_precut,
    // and may have head_cutoff.
    const std::string name = base::ToLower(base::EnumText(m_partType));
    m_tag = rootMesh.FindInChildren("tag_" + name);
    const auto precut = gore.Find(name + "_precut");
    m_precutRenderer = StreamSkinnedMeshRenderer(precut->Get<engine::SkinnedMeshRenderer>());
    precut->SetActive(false);
    m_cutoff = gore.Find(name + "_cutoff");
    if (m_cutoff) {
        m_cutoffRenderer = StreamMeshRenderer(m_cutoff->Get<engine::MeshRenderer>());
        m_cutoff->SetActive(false);
        m_orient = Orientation::Of(*m_cutoff);
        // Hangs the piece on the tag for a moment to measure its offset from it. ThrowOff uses
        // this offset to start the piece where the limb is in the current pose.
        const auto holder = m_cutoff->Parent();
        m_cutoff->SetParent(m_tag);
        m_deltaOrient = Orientation::Of(*m_cutoff);
        m_cutoff->SetParent(holder);
    }
    if (EffectManager::Inited()) m_effectId = EffectManager::Instance().GetEffectId(m_effectName);
}

void BodyPart::SetGoreType(GoreType type) {
    const GoreType last = m_goreType;
    if (type == last && last != GoreType::None) return; // in the state None, preloaded meshes may have to be unloaded
    if (last == GoreType::None && m_effect && m_effect->IsValid()) m_effect->Unlink(); // blood from an earlier cut
    if (type == GoreType::Precut) {
        m_precutRenderer.Load();
        m_precutRenderer.SceneObject().SetActive(true);
    }
    // Only allowed for a part with a cutoff object, because m_cutoff is used without a check from
    // here on.
    if (type == GoreType::Cuttoff) {
        m_cutoffRenderer.Load();
        m_cutoff->SetActive(true);
        if (m_owner->CharacterRenderer().IsRenderVisible() && EffectManager::Inited())
            m_effect = EffectManager::Instance().PlayEffect(m_effectId, m_tag, m_effect);
        ThrowOff();
    }
    // The new mesh is already visible, so there is no gap. Cuttoff can't follow Cuttoff here,
    // because of the early return above, so this never takes back the piece just thrown.
    LeaveState(last, type);
    m_goreType = type;
    // Comes after the change of state, which decides which renderer is coloured. A colour set
    // while this mesh wasn't shown reaches it only now.
    UpdateColor();
}

/// Unloads the meshes that the next state no longer shows.
void BodyPart::LeaveState(GoreType last, GoreType next) {
    if (last == GoreType::Cuttoff) Reattach();
    if (next != GoreType::Precut) {
        m_precutRenderer.Unload();
        m_precutRenderer.SceneObject().SetActive(false);
    }
    if (next != GoreType::Cuttoff && m_cutoff) {
        m_cutoffRenderer.Unload();
        m_cutoff->SetActive(false);
    }
}

static void SetLoose(engine::SceneObject& piece, bool isLoose) {
    // The collider is optional, but the piece must have a body.
    if (const auto collider = piece.Get<engine::Collider>()) collider->SetOn(isLoose);
    piece.Get<engine::Body>()->SetGravity(isLoose);
}

void BodyPart::Reattach() {
    // Otherwise Fly would go on changing the drag of a piece that is back in place.
    m_cutoffRoutine.Stop();
    if (!m_cutoff) return;
    m_orient.Apply(*m_cutoff);
    SetLoose(*m_cutoff, true); // undoes Stop, so that the part can fall when it is cut off again
    m_cutoff->SetParent(m_tag);
}

void BodyPart::Stop() {
    if (m_goreType != GoreType::Cuttoff) return;
    // Gravity goes together with the collider: without a collider, the piece would sink through
    // the ground.
    SetLoose(*m_cutoff, false);
    m_cutoff->Get<engine::Body>()->Sleep();
}

static Vector3f RandomNear(Vector3f center, float range) {
    // The axes vary independently: a range of 0.2 around (0, 1, 0) gives X and Z from -0.2 to 0.2
    // and Y from 0.8 to 1.2.
    const auto vary = [range](float value) {
        return BX::Core::RandomUtils::GetRandomNumber(value - range, value + range);
    };
    return {vary(center.X), vary(center.Y), vary(center.Z)};
}

void BodyPart::ThrowOff() {
    constexpr float Range = 0.2f; // how much the direction varies
    constexpr float MaxSpin = 7;  // radians per second; faster parts would leap off the ground
    BattleRenderer& battle = BattleRenderer::Instance();
    // Placed relative to the tag, then moved to the holder, so that the piece no longer follows
    // the limb.
    m_cutoff->SetParent(m_tag);
    m_deltaOrient.Apply(*m_cutoff);
    m_cutoff->SetParent(battle.CharactersRenderer->PartsHolder);

    const Vector3f front = m_tag->Forward();
    // The lean goes from straight up towards the tag's front, or towards its back if negative, but
    // not beyond them. With a level tag, the limits are -90 and 90, so 15 stays 15. If the tag
    // points 10 degrees away from straight up, the front limit is 10, and 15 becomes 10.
    const float lean =
        std::clamp(m_angle, -Vector3f::Angle(Vector3f::up, -front), Vector3f::Angle(Vector3f::up, front));
    const Vector3f axis = Vector3f::Cross(Vector3f::up, front).normalized();
    const Vector3f direction = Quaternion::AngleAxis(lean, axis) * Vector3f::up;
    engine::Body& body = *m_cutoff->Get<engine::Body>();
    body.Sleep(); // ends any earlier movement
    // Normalised after the variation, so only the direction is random, and the strength is exactly
    // m_force.
    body.AddImpulse(RandomNear(direction, Range).normalized() * m_force);
    body.AddTorqueImpulse(RandomNear({}, m_torque));
    const Vector3f spin = body.AngularVelocity();
    if (spin.magnitude() > MaxSpin) body.SetAngularVelocity(spin.normalized() * MaxSpin);
    m_cutoffRoutine = battle.StartRoutine(engine::VisualRoutine(Fly()));
}

/// The part falls, slows down and leaves blood where it comes to rest.
engine::Routine<> BodyPart::Fly() {
    const engine::Handle<engine::Body> body = m_cutoff->Get<engine::Body>();
    const bool isHead = m_partType == CharacterPart::Head;
    const engine::Curve drag = isHead ? m_owner->m_rigidbodyDragHead : m_owner->m_rigidbodyDrag;
    const engine::Curve turning = isHead ? m_owner->m_rigidbodyAgularDragHead : m_owner->m_rigidbodyAgularDrag;
    // The longer curve decides: with curves of 2 and 3 seconds, the drag is updated for 3 seconds.
    const float length = std::max(drag.Last().Time, turning.Last().Time);
    bool isBloody = false;
    for (float time = 0; time < length && body; time += engine::Time::FrameTime()) {
        body->SetDrag(drag.At(time));
        body->SetAngularDrag(turning.At(time));
        // The first pass is left out, since a piece that has only just been thrown could pass for
        // one at rest. The limit is a squared speed: 0.01 means 0.1 units per second.
        if (!isBloody && time > 0 && body->Velocity().sqrMagnitude() < 0.01f) {
            isBloody = true;
            BattleRenderer::Instance().DecalManager.CreateBloodFromPart(body->GetObject());
        }
        co_await engine::NextFrame();
    }
}

void BodyPart::SetColor(engine::PropertyBlock::Key property, engine::Color color) {
    m_colorProperty = property;
    m_color = color;
    UpdateColor();
}

void BodyPart::UpdateColor() {
    // The number 0 means that no colour has been set yet.
    if (m_colorProperty.Number == 0) return;
    if (m_goreType == GoreType::Precut)
        RendererUtils::SetColor(*m_precutRenderer.SkinnedMeshRenderer, m_colorProperty, m_color);
    if (m_goreType == GoreType::Cuttoff)
        RendererUtils::SetColor(*m_cutoffRenderer.MeshRenderer, m_colorProperty, m_color);
}

// ---- The whole body

void CharacterMeshController::Init(CharacterHuman& character, CharacterRendererHuman& renderer) {
    m_character = &character;
    m_renderer = renderer;
    // Without a set, the loops over m_gores do nothing, so the models and looks of these
    // characters don't need any gore meshes.
    if (!IsCharacterWithoutGore()) {
        const auto makePart = [this](CharacterPart type, const char* effect, float force, float torque, float angle) {
            return base::Make<BodyPart>(*this, type, effect, force, torque, angle);
        };
        AddGore({"generic",
                 /*Transform*/ nullptr,
                 {makePart(CharacterPart::Head, "blood_cut_off", 4, 20, -15),
                  makePart(CharacterPart::LeftArm, "blood_cut_off_part", 4, 50, 15),
                  makePart(CharacterPart::RightArm, "blood_cut_off_part", 4, 50, 15),
                  makePart(CharacterPart::LeftLeg, "blood_cut_off_part", 3, 30, 30),
                  makePart(CharacterPart::RightLeg, "blood_cut_off_part", 3, 30, 30),
                  makePart(CharacterPart::Body, "blood_cut_off_part", 3, 20, 0)}});
    }
    RagdollController.Init(renderer);
    // Has to come before the next two calls, which work on the renderers found here.
    PrepareParts();
    UseOnlyFirstRenderer();
    ApplyChest(m_chest, /*loadGore*/ false);
}

void CharacterMeshController::DeInit() {
    RagdollController.DeInit();
    for (StreamSkinnedMeshRenderer& body : m_solidMeshRenderers) body.Unload();
    ForEachPart([](BodyPart& part) { part.SetGoreType(GoreType::None); });
    m_solidMeshRenderers.Clear();
    m_character = nullptr;
    m_renderer = nullptr;
}

bool CharacterMeshController::IsCharacterWithoutGore() const { return !IsCanGore(m_character->ViewType); }

template <class F> void CharacterMeshController::ForEachPart(F action) {
    for (const Gore& gore : m_gores)
        for (const auto& part : gore.Parts) action(*part);
}

void CharacterMeshController::AddGore(Gore gore) {
    m_gores.Add(std::move(gore));
    // A set that is added after SetColor would otherwise appear without the character's colour.
    if (m_colorProperty.Number != 0)
        for (const auto& part : m_gores.Last().Parts) part->SetColor(m_colorProperty, m_color);
}

void CharacterMeshController::SetColor(engine::PropertyBlock::Key property, engine::Color color) {
    m_colorProperty = property;
    m_color = color;
    ForEachPart([&](BodyPart& part) { part.SetColor(property, color); });
}

void CharacterMeshController::PrepareParts() {
    m_rootMesh = m_renderer->GetTransform().Find("mesh");
    if (!m_rootMesh) m_rootMesh = m_renderer->GetTransform().Find("Mesh");
    m_solidMeshRenderers.Clear();
    auto body = m_rootMesh->Find("mesh_solid");
    // Looks for mesh_solid, then mesh_solid_lod_01, mesh_solid_lod_02 and so on, and stops at the
    // first gap: without 01, an existing 02 is ignored.
    for (int32_t lod = 1; body; lod++) {
        m_solidMeshRenderers.Add(StreamSkinnedMeshRenderer(body->Get<engine::SkinnedMeshRenderer>()));
        body = m_rootMesh->Find("mesh_solid_lod_0" + std::to_string(lod));
    }
    for (Gore& gore : m_gores) {
        gore.Transform = m_rootMesh->Find("mesh_gore_" + gore.Name);
        for (const auto& part : gore.Parts) part->Prepare(*m_rootMesh, *gore.Transform);
    }
}

/// The first renderer draws the full and the simplified mesh, so that code that colours or fades a character only has
/// to change that one.
void CharacterMeshController::LoadBody() {
    for (StreamSkinnedMeshRenderer& body : m_solidMeshRenderers) body.Load();
    // Needs both meshes in memory, which is why the inactive renderers are loaded, too.
    if (m_solidMeshRenderers.Count() > 1)
        m_solidMeshRenderers[0].SkinnedMeshRenderer->SimpleMesh = m_solidMeshRenderers[1].SkinnedMeshRenderer->Mesh;
}

void CharacterMeshController::UseOnlyFirstRenderer() {
    for (int32_t i = 1; i < m_solidMeshRenderers.Count(); i++) m_solidMeshRenderers[i].SceneObject().SetActive(false);
}

// ---- Cutting off parts

GoreType CharacterMeshController::GoreTypeFor(CharacterPart part, CharacterPart cutoff, CharacterPart precut,
                                              CharacterPart hide) const {
    const auto isPartIn = [part](CharacterPart set) { return (set & part) == part; };
    // The order is the priority: a part named in several sets is hidden rather than cut off, and
    // cut off rather than precut.
    if (isPartIn(hide)) return GoreType::Hide;
    if (isPartIn(cutoff)) return GoreType::Cuttoff;
    return isPartIn(precut) ? GoreType::Precut : GoreType::None;
}

void CharacterMeshController::Disassemble(std::string_view goreName, CharacterPart cutoff, CharacterPart precut,
                                          CharacterPart hide) {
    if (!m_character->RenderVisible() || IsCharacterWithoutGore() || goreName.empty()) return;
    // Only the first cut chooses the set. Later cuts stay with it, whatever name they pass. An
    // unknown name leaves the body whole.
    const bool isFirst = m_currGore < 0;
    if (isFirst)
        for (int32_t i = 0; i < m_gores.Count() && m_currGore < 0; i++)
            if (m_gores[i].Name == goreName) m_currGore = i;
    if (m_currGore < 0) return;

    const BXList<base::Ref<BodyPart>>& parts = m_gores[m_currGore].Parts;
    bool isChanged = false;
    for (const auto& part : parts) {
        const GoreType type = GoreTypeFor(part->PartType(), cutoff, precut, hide);
        // None means that this call doesn't concern the part, so the result of an earlier cut
        // stays.
        if (type == GoreType::None) continue;
        isChanged = true;
        part->SetGoreType(type);
        OnDisassemblePart(*part);
    }
    if (!isChanged) m_currGore = -1;
    if (!isChanged || !isFirst) return;
    // The solid body is about to disappear, so the untouched parts have to be drawn one by one. If
    // the first cut takes off the right arm of the generic set, the other five parts become
    // Precut.
    for (const auto& part : parts)
        if (part->State() == GoreType::None) part->SetGoreType(GoreType::Precut);
    for (StreamSkinnedMeshRenderer& body : m_solidMeshRenderers) {
        body.Unload();
        body.SceneObject().SetActive(false);
    }
}

/// A character that loses an arm loses what it held.
void CharacterMeshController::OnDisassemblePart(const BodyPart& part) {
    // A precut arm is still attached and keeps its weapon; a hidden one loses it just like one
    // that is cut off.
    if (part.State() == GoreType::Precut) return;
    if (part.PartType() == CharacterPart::RightArm) m_renderer->DetachWeapon(m_character->RightWeapon);
    if (part.PartType() == CharacterPart::LeftArm) m_renderer->DetachWeapon(m_character->LeftWeapon);
}

void CharacterMeshController::Assemble() {
    if (!IsCharacterWithoutGore() && IsGore())
        for (const auto& part : m_gores[m_currGore].Parts)
            if (part->State() != GoreType::None) part->SetGoreType(GoreType::None);
    LoadBody();
    // Also switches on the simplified meshes, so UseOnlyFirstRenderer has to follow.
    for (StreamSkinnedMeshRenderer& body : m_solidMeshRenderers) body.SceneObject().SetActive(true);
    m_currGore = -1;
    UseOnlyFirstRenderer();
}

void CharacterMeshController::StopGore() {
    if (!IsGore() || IsCharacterWithoutGore()) return;
    for (const auto& part : m_gores[m_currGore].Parts) part->Stop();
}

// ---- Replacing the meshes

void CharacterMeshController::ApplyChest(const Chest& chest, bool loadGore) {
    // The old meshes are released before the paths change. This also brings back parts that were
    // cut off.
    ForEachPart([](BodyPart& part) { part.SetGoreType(GoreType::None); });
    for (StreamSkinnedMeshRenderer& body : m_solidMeshRenderers) body.Unload();
    // Meshes, materials and renderers are matched by index: the look mustn't have more solid
    // meshes than the model has renderers, and each mesh needs a material path.
    for (int32_t i = 0; i < chest.m_solidMeshes.Count(); i++)
        m_solidMeshRenderers[i].SetData(*m_rootMesh, chest.m_solidMeshes[i], chest.m_solidMaterialsPathes[i]);
    for (const Gore& gore : m_gores) {
        const auto meshes = std::ranges::find(chest.m_goreMeshes, gore.Name, &Chest::Gore::m_name);
        // The look must cover each set and each part that the character has; additional ones in
        // the look are ignored.
        if (meshes == chest.m_goreMeshes.end())
            throw base::Exception("A character's look (Chest) lacks the gore meshes " + gore.Name);
        for (const auto& part : gore.Parts) {
            const auto mesh = std::ranges::find(meshes->m_parts, part->PartType(), &Chest::Part::m_type);
            if (mesh == meshes->m_parts.end())
                throw base::Exception("A character's look (Chest) lacks the part " + base::EnumText(part->PartType()));
            // An empty name means that the part has no cutoff mesh. The precut meshes all take the
            // first solid material.
            if (!mesh->m_cutoff.empty()) part->Cutoff().SetData(mesh->m_cutoff, chest.m_cutoffMaterialPath, "");
            part->Precut().SetData(*m_rootMesh, mesh->m_precut, chest.m_solidMaterialsPathes[0]);
        }
    }
    LoadBody();
    if (!loadGore) return;
    // Loads the meshes ahead without changing the parts' state. That is why SetGoreType has to
    // unload even when a part goes from None to None.
    ForEachPart([](BodyPart& part) {
        part.Precut().Load();
        if (part.HasCutoff()) part.Cutoff().Load();
    });
}

ICharacterRenderer::Resources CharacterMeshController::GetResourcesForPreload() const {
    // Covers only the solid body of m_chest, the look that Init applies. Gore meshes are loaded by
    // a cut or by ApplyChest with loadGore.
    ICharacterRenderer::Resources resources{{}, m_chest.m_solidMaterialsPathes};
    for (const MeshUtils::SkinnedMeshPath& mesh : m_chest.m_solidMeshes) resources.Meshes.Add(mesh.m_meshPath);
    return resources;
}
