#pragma once

#include "app/effects/EffectManager.h"
#include "arena/bridge/ICharacterRenderer.h"
#include "client/presentation/characters/CharacterRagdollController.h"
#include "client/presentation/characters/StreamedMeshes.h"
#include "engine/animation/Curve.h"
#include "engine/routine/StartedRoutine.h"
#include "game/battle/combat/PunchInfo.h"

class CharacterHuman;
class CharacterMeshController;
class CharacterRendererHuman;

/// The look of a character's body: the paths of its meshes and materials.
struct Chest {
    struct Part {
        CharacterPart m_type{};
        std::string m_cutoff; // empty for a part that can't be cut off
        MeshUtils::SkinnedMeshPath m_precut;
        RECORD(Part)
    };
    /// The meshes for the CharacterMeshController::Gore with the same name.
    struct Gore {
        std::string m_name;
        BXList<Part> m_parts;
        RECORD(Gore)
    };
    BXList<MeshUtils::SkinnedMeshPath> m_solidMeshes; // the most detailed first
    BXList<std::string> m_solidMaterialsPathes;       // one for each mesh
    BXList<Gore> m_goreMeshes;
    std::string m_cutoffMaterialPath;
    RECORD(Chest)
};

/// A body part that can be cut off. Until a character loses its first part, a single mesh shows the whole body.
class BodyPart final : public base::Object {
public:
    /// None: shown by the whole body's mesh. Cuttoff: has flown off. Precut: shown by its own mesh. Hide: invisible.
    INNER_ENUM(GoreType, int32_t, None, Cuttoff, Precut, Hide)

    /// `force` is in newton seconds. `torque` limits the random impulse that makes the part spin. `angle`: how far the
    /// direction leans from straight up towards the front of the joint, in degrees.
    BodyPart(CharacterMeshController& owner, CharacterPart type, std::string effectName, float force, float torque,
             float angle)
        : m_owner(&owner), m_partType(type), m_effectName(std::move(effectName)), m_force(force), m_torque(torque),
          m_angle(angle) {}

    CharacterPart PartType() const noexcept { return m_partType; }
    GoreType State() const noexcept { return m_goreType; }
    StreamMeshRenderer& Cutoff() noexcept { return m_cutoffRenderer; }
    StreamSkinnedMeshRenderer& Precut() noexcept { return m_precutRenderer; }
    bool HasCutoff() const { return bool(m_cutoff); }

    void Prepare(const engine::SceneObject& rootMesh, const engine::SceneObject& gore);
    void SetGoreType(GoreType type);
    void SetColor(engine::PropertyBlock::Key property, engine::Color color);
    /// A loose part stays where it lies.
    void Stop();

private:
    struct Orientation {
        Vector3f m_position;
        Quaternion m_rotation = Quaternion::identity;
        static Orientation Of(const engine::SceneObject& object) {
            return {object.LocalPosition(), object.LocalRotation()};
        }
        void Apply(engine::SceneObject& object) const {
            object.SetLocalRotation(m_rotation);
            object.SetLocalPosition(m_position);
        }
    };
    void LeaveState(GoreType last, GoreType next);
    void Reattach();
    void ThrowOff();
    void UpdateColor();
    engine::Routine<> Fly();

    const base::Ptr<CharacterMeshController> m_owner;
    const CharacterPart m_partType;
    GoreType m_goreType = GoreType::None;
    const std::string m_effectName;
    int32_t m_effectId = -1;
    engine::Handle<engine::SceneObject> m_tag; // the joint that it is attached to
    EffectManager::Reference m_effect;
    engine::Handle<engine::SceneObject> m_cutoff; // the loose piece
    const float m_force, m_torque, m_angle;
    Orientation m_orient, m_deltaOrient; // of the piece: as set by designers, and relative to its joint
    StreamMeshRenderer m_cutoffRenderer;
    StreamSkinnedMeshRenderer m_precutRenderer;
    engine::RoutineHandle m_cutoffRoutine;
    engine::PropertyBlock::Key m_colorProperty{0};
    engine::Color m_color;
};

/// The designers' settings for a CharacterMeshController.
struct CharacterMeshSettings {
    // Drag, by the seconds since the part was cut off.
    engine::Curve m_rigidbodyDragHead{{{0, 0}, {3, 0}, {10, 99}}}, m_rigidbodyAgularDragHead = m_rigidbodyDragHead;
    engine::Curve m_rigidbodyDrag{{{0, 0}, {3, 0}, {10, 100}}}, m_rigidbodyAgularDrag = m_rigidbodyDrag;
    Chest m_chest;
};

/// The meshes of a character: the whole body, and the parts that can be cut off.
class CharacterMeshController : public CharacterMeshSettings {
public:
    /// A set of parts into which a hit can divide the body. Hits refer to it by name.
    struct Gore {
        std::string Name;
        engine::Handle<engine::SceneObject> Transform;
        BXList<base::Ref<BodyPart>> Parts;
    };

    CharacterMeshController() = default;
    /// Copies the designers' settings.
    CharacterMeshController(const CharacterMeshController& other) : CharacterMeshSettings(other) {}
    CharacterMeshController& operator=(const CharacterMeshController& other) {
        CharacterMeshSettings::operator=(other);
        return *this;
    }

    CharacterRagdollController RagdollController;

    void Init(CharacterHuman& character, CharacterRendererHuman& renderer);
    void DeInit();

    /// Sets the team colour.
    void SetColor(engine::PropertyBlock::Key property, engine::Color color);
    void AddGore(Gore gore);
    /// Cuts off the parts that the hit severs. Does nothing if the character isn't drawn, or if its type never loses
    /// parts.
    void Disassemble(const PunchInfo& punch) {
        Disassemble(punch.m_goreName, punch.m_partCutoff, punch.m_partPrecut, punch.m_partHide);
    }
    void Disassemble(std::string_view goreName, CharacterPart cutoff, CharacterPart precut, CharacterPart hide);
    /// Restores the whole body.
    void Assemble();
    void StopGore();
    /// True while the body is divided into parts.
    bool IsGore() const noexcept { return m_currGore >= 0; }
    /// True if characters of this type never lose parts.
    bool IsCharacterWithoutGore() const;

    /// Replaces the meshes.
    void ApplyChest(const Chest& chest, bool loadGore);
    /// The resources of the whole body.
    ICharacterRenderer::Resources GetResourcesForPreload() const;

    /// The whole body: the most detailed mesh first, then simpler ones.
    const BXList<StreamSkinnedMeshRenderer>& GetSolidMeshRenderers() const noexcept { return m_solidMeshRenderers; }
    CharacterRendererHuman& CharacterRenderer() const { return *m_renderer; }
    RECORD(CharacterMeshController)

private:
    friend class BodyPart;
    void PrepareParts();
    void LoadBody();
    void UseOnlyFirstRenderer();
    template <class F> void ForEachPart(F action);
    BodyPart::GoreType GoreTypeFor(CharacterPart part, CharacterPart cutoff, CharacterPart precut,
                                   CharacterPart hide) const;
    void OnDisassemblePart(const BodyPart& part);

    base::Ptr<CharacterHuman> m_character;
    engine::Handle<CharacterRendererHuman> m_renderer;
    engine::Handle<engine::SceneObject> m_rootMesh;
    BXList<StreamSkinnedMeshRenderer> m_solidMeshRenderers;
    BXList<Gore> m_gores;
    int32_t m_currGore = -1; // index in m_gores; -1 while the body is whole
    engine::PropertyBlock::Key m_colorProperty{0};
    engine::Color m_color;
};
