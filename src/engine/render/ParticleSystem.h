#pragma once

#include "engine/assets/Sprite.h"
#include "engine/render/Renderer.h"

namespace engine {

/// Fire, smoke, sparks: many small pictures that always face the camera. They leave a disc around the object's y axis
/// and fly upwards from it. Those of a system stay in the world when its object moves on, unless they are local.
class ParticleSystem final : public Renderer {
public:
    struct Particle {
        Vector3f Position; // in the world, or the object's own space when they are local
        Vector3f Velocity;
        float Age = 0, Lifetime = 1;
        float Size = 1; // when it began
        float Angle = 0, Spin = 0;
        engine::Color Color;
    };

    // ---- How they come

    bool PlaysAutomatically = true; // when its object is switched on
    bool IsLooping = true;
    float Duration = 1; // of the time in which they come
    float StartDelay = 0;
    float Rate = 10;   // a second
    int32_t Burst = 0; // at once, each time that it begins
    int32_t MaxCount = 200;
    float Radius = 0.1f; // of the disc
    float Spread = 20;   // degrees away from straight up, at the most

    // ---- How they begin. Each differs by up to this share.

    float Variation = 0.3f;
    float StartLifetime = 1;
    float StartSpeed = 1;
    float StartSize = 0.2f;
    engine::Color StartColor;

    // ---- How they change

    engine::Color EndColor{1, 1, 1, 0}; // multiplied with that of the start
    float EndSize = 1;                  // as a share of the first
    float Gravity = 0;                  // metres a second, each second, downwards
    float Drag = 0;                     // the share of its speed that one loses in a second
    float Spin = 0;                     // degrees a second
    float Clearance = 0;                // metres round the eye where none is seen: it would fill the picture

    base::Ref<engine::Sprite> Sprite;
    int32_t Seed = 0;    // of what chance decides; 0: each system has its own
    bool IsGlow = false; // they add light to what lies behind
    bool IsLocal = false;
    bool IsFlat = false; // they lie across the object's y axis and don't face the camera: rings on the ground, swings

    /// Begins anew, unless it plays already, or goes on from where Simulate left it. Those that fly stay.
    void Play(bool withChildren = true);
    /// No new ones come. Those that fly go on.
    void Stop(bool withChildren = true);
    void Clear(bool withChildren = true);
    bool IsPlaying() const noexcept { return m_isPlaying; }
    /// Whether any fly, or are still to come.
    bool IsAlive(bool withChildren = true) const;
    /// Makes it look as it does so many seconds after a start, or after now, and leaves it there until it is played.
    void Simulate(float seconds, bool withChildren = true, bool isRestart = true);

    const std::vector<Particle>& Particles() const noexcept { return m_particles; }
    void SetParticles(std::vector<Particle> particles) { m_particles = std::move(particles); }

    /// The renderer calls it in each frame.
    void Advance(float seconds);

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(ParticleSystem)

private:
    void OnEngineEnabled() override;
    void OnEngineDisabled() override;
    template <class F> void ForEach(bool withChildren, F act);
    void Emit(float seconds);
    void Add(int32_t count);
    float Random(); // from 0 to 1

    std::vector<Particle> m_particles;
    bool m_isPlaying = false;
    bool m_isSimulated = false; // and waits to be played
    float m_time = 0;           // since the start
    float m_due = 0;            // the part of a particle that has come already
    uint32_t m_random = 1;
};

}
