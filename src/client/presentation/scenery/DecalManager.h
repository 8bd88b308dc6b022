#pragma once

#include "engine/render/Projector.h"
#include "engine/scene/SceneObject.h"

/// Puts stains on the ground where fighters are hit. How many there may be, the player's quality settings say; the
/// oldest give way to new ones.
class DecalManager {
public:
    INNER_ENUM(DecalType, int32_t, Small, Big)

    struct BloodTypeParameters {
        float m_chanceGeneration = 1; // that a blow leaves any
        int32_t m_minCountDecals = 2, m_maxCountDecals = 4;
        int32_t m_countBigDecals = 1;
        int32_t m_delayTime = 100;                                // from one to the next, in milliseconds
        float m_minRadiusOffSet = 0.5f, m_maxRadiusOffSet = 1.5f; // of all but the first
        RECORD(BloodTypeParameters)
    };
    using Place = engine::Handle<engine::SceneObject>;

    void Init();
    void DeInit();
    void Tick();

    /// Where the object is now.
    void CreateWeakBlood(const Place& transform) { CreateBloodDecal(m_weakBloodParameters, transform, true); }
    void CreateStrongBlood(const Place& transform) { CreateBloodDecal(m_strongBloodParameters, transform, true); }
    /// Along the way of something that flies, until it is gone.
    void CreateBloodFromPart(const Place& transform) { CreateBloodDecal(m_bloodFromPartParameters, transform, false); }
    /// The place of one of the five pictures: the big one, or any of the small ones.
    static int32_t GetUVRectangleIndexByDecalType(DecalType decalType);

    const BXList<engine::Handle<engine::Projector>>& Stains() const noexcept { return m_stains; }
    RECORD(DecalManager)

private:
    using Stain = engine::Handle<engine::Projector>;
    struct Fading {
        Stain Projector;
        float LifeTime; // in seconds
    };

    void CreateBloodDecal(const BloodTypeParameters& parameters, const Place& transform, bool inPlace);
    void CreateDecalOnTerrain(Vector3f point, DecalType type);
    void RemoveOldest();
    Stain NewProjector() const;
    Stain TakeProjector();
    void PutBack(const Stain& stain);

    std::string m_decalsTemplatePath = "decals/blood_decals"; // one big picture, and four small ones beside it
    float m_decalProjectorOffset = 0.5f;                      // above the ground
    Vector3f m_decalProjectorScale{1, 1, 1};
    float m_cullingAngle = 80; // degrees
    float m_meshOffset = 0.02f;
    BloodTypeParameters m_weakBloodParameters, m_strongBloodParameters, m_bloodFromPartParameters;
    float m_disappearingTime = 1, m_appearingTime = 1; // in seconds

    Place m_root;
    std::array<base::Ref<engine::Sprite>, 5> m_pictures;
    BXList<Stain> m_stains; // the oldest first
    BXList<Stain> m_idle;
    BXList<Fading> m_appearing, m_disappearing;
};
