#pragma once

#include "engine/render/Projector.h"
#include "engine/scene/SceneObject.h"

/// Puts blood decals on the ground where characters are hit. The player's quality settings limit their number; new ones
/// replace the oldest.
class DecalManager {
public:
    INNER_ENUM(DecalType, int32_t, Small, Big)

    struct BloodTypeParameters {
        float m_chanceGeneration = 1; // probability that a hit leaves decals
        int32_t m_minCountDecals = 2, m_maxCountDecals = 4;
        int32_t m_countBigDecals = 1;
        int32_t m_delayTime = 100; // milliseconds between two decals
        // Distance from the object. The first decal is directly below it.
        float m_minRadiusOffSet = 0.5f, m_maxRadiusOffSet = 1.5f;
        RECORD(BloodTypeParameters)
    };
    using ObjectHandle = engine::Handle<engine::SceneObject>;

    void Init();
    void DeInit();
    void Tick();

    /// At the object's current position.
    void CreateWeakBlood(const ObjectHandle& transform) {
        CreateBloodDecal(m_weakBloodParameters, transform, /*isAtStartPosition*/ true);
    }
    void CreateStrongBlood(const ObjectHandle& transform) {
        CreateBloodDecal(m_strongBloodParameters, transform, /*isAtStartPosition*/ true);
    }
    /// For a body part that was cut off. Each decal appears where the part is at that moment, and none after the part
    /// is destroyed.
    void CreateBloodFromPart(const ObjectHandle& transform) {
        CreateBloodDecal(m_bloodFromPartParameters, transform, /*isAtStartPosition*/ false);
    }
    /// The index of one of the five parts of the texture: the large one, or a random small one.
    static int32_t GetUVRectangleIndexByDecalType(DecalType decalType);

    const BXList<engine::Handle<engine::Projector>>& Stains() const noexcept { return m_stains; }
    RECORD(DecalManager)

private:
    using Stain = engine::Handle<engine::Projector>;
    struct Fading {
        Stain Projector;
        float LifeTime; // in seconds; increases while appearing, decreases while disappearing
    };

    void CreateBloodDecal(const BloodTypeParameters& parameters, const ObjectHandle& transform, bool isAtStartPosition);
    void CreateDecalOnTerrain(Vector3f point, DecalType type);
    void RemoveOldest();
    Stain CreateProjector() const;
    Stain AcquireProjector();
    void ReleaseProjector(const Stain& stain);

    std::string m_decalsTemplatePath = "decals/blood_decals"; // a texture: a large decal, four small ones beside it
    float m_decalProjectorOffset = 0.5f;                      // of the projector above the ground
    Vector3f m_decalProjectorScale{1, 1, 1};
    float m_cullingAngle = 80;  // in degrees; steeper ground gets no blood
    float m_meshOffset = 0.02f; // of the blood above the ground
    BloodTypeParameters m_weakBloodParameters, m_strongBloodParameters, m_bloodFromPartParameters;
    float m_disappearingTime = 1, m_appearingTime = 1; // in seconds

    ObjectHandle m_root;
    std::array<base::Ref<engine::Sprite>, 5> m_pictures;
    BXList<Stain> m_stains; // oldest first
    BXList<Stain> m_idleStains;
    BXList<Fading> m_appearing, m_disappearing;
};
