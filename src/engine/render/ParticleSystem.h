#pragma once

#include "engine/assets/Sprite.h"
#include "engine/render/Renderer.h"

namespace engine {

/// Fire, smoke, sparks: many small sprites that usually face the camera. They start on a disc around the object's y
/// axis and fly upwards. Unless the system is local, its particles stay where they are in the world when the object
/// moves.
class ParticleSystem final : public Renderer {
public:
    struct Particle {
        Vector3f Position; // in world space, or in object space if the system is local
        Vector3f Velocity;
        float Age = 0, Lifetime = 1;
        float Size = 1; // at the start
        float Angle = 0, Spin = 0;
        engine::Color Color;
    };

    // ---- Emission

    bool PlaysAutomatically = true; // when its object is activated
    bool IsLooping = true;
    float Duration = 1; // of the emission, in seconds
    float StartDelay = 0;
    float Rate = 10;   // per second
    int32_t Burst = 0; // emitted at once at the start of each cycle
    int32_t MaxCount = 200;
    float Radius = 0.1f; // of the disc
    float Spread = 20;   // the maximum angle from the y axis, in degrees

    // ---- Initial values

    float Variation = 0.3f; // lifetime, speed, size and spin vary by up to this fraction
    float StartLifetime = 1;
    float StartSpeed = 1;
    float StartSize = 0.2f;
    engine::Color StartColor;

    // ---- Changes over the lifetime

    engine::Color EndColor{1, 1, 1, 0}; // multiplied by the start colour
    float EndSize = 1;                  // as a fraction of the start size
    float Gravity = 0;                  // in metres per second squared, downwards
    float Drag = 0;                     // the fraction of its speed that a particle loses per second
    float Spin = 0;                     // degrees per second
    float Clearance = 0; // in metres; hides particles this close to the camera: they would fill the picture

    base::Ref<engine::Sprite> Sprite;
    int32_t Seed = 0;    // the random seed; 0: a different one for each system
    bool IsGlow = false; // additive blending
    bool IsLocal = false;
    bool IsFlat = false; // perpendicular to the y axis, not facing the camera: rings on the ground, trails of weapons

    /// Starts from the beginning, or continues from the state that Simulate has created. Does nothing if it is already
    /// playing. Existing particles stay.
    void Play(bool withChildren = true);
    /// Stops the emission. Existing particles stay until the end of their lifetime.
    void Stop(bool withChildren = true);
    void Clear(bool withChildren = true);
    bool IsPlaying() const noexcept { return m_isPlaying; }
    /// True if there are particles, or more will be emitted.
    bool IsAlive(bool withChildren = true) const;
    /// Advances the system by this many seconds at once, from the start or from its current state. Then it emits
    /// nothing until it is played.
    void Simulate(float seconds, bool withChildren = true, bool isRestart = true);

    const std::vector<Particle>& Particles() const noexcept { return m_particles; }
    void SetParticles(std::vector<Particle> particles) { m_particles = std::move(particles); }

    /// Called by the renderer in each frame.
    void Advance(float seconds);

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(ParticleSystem)

private:
    void OnEngineEnabled() override;
    void OnEngineDisabled() override;
    template <class F> void ForEach(bool withChildren, F action);
    void Emit(float seconds);
    void Add(int32_t count);
    float Random(); // from 0 to 1

    std::vector<Particle> m_particles;
    bool m_isPlaying = false;
    bool m_isSimulated = false; // true after Simulate, until the system is played
    float m_time = 0;           // since the start
    float m_pendingCount = 0;   // the fraction of the next particle
    uint32_t m_random = 1;
};

}
