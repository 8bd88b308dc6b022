#include "engine/render/ParticleSystem.h"

#include "base/Describe.h"
#include "engine/render/DrawList.h"
#include "engine/render/Drawing.h"
#include "engine/render/FlatLook.h"
#include "engine/render/Quality.h"
#include "engine/render/SpriteShape.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Limits MaxCount and Rate, since files may contain any number.
constexpr int32_t MaxParticles = 10'000;

DESCRIBE(ParticleSystem, Base<Renderer>, PlaysAutomatically, IsLooping, Duration, StartDelay, Rate, Burst, MaxCount,
         Radius, Spread, Variation, StartLifetime, StartSpeed, StartSize, StartColor, EndColor, EndSize, Gravity, Drag,
         Spin, Clearance, Sprite, Seed, IsGlow, IsLocal, IsFlat)

void ParticleSystem::OnEngineEnabled() {
    Renderer::OnEngineEnabled();
    Drawing::Current().Add(*this);
    if (PlaysAutomatically) Play(/*withChildren*/ false);
}
void ParticleSystem::OnEngineDisabled() {
    Renderer::OnEngineDisabled();
    Drawing::Current().Remove(*this);
    m_isPlaying = m_isSimulated = false;
    m_particles.clear();
}

// ---- Playback

template <class F> static void ForEachInChildren(const SceneObject& object, const F& action) {
    for (const auto& component : object.Components())
        if (auto* system = dynamic_cast<ParticleSystem*>(component.Get())) action(*system);
    for (int32_t i = 0; i < object.ChildCount(); ++i) ForEachInChildren(object.Child(i), action);
}
template <class F> void ParticleSystem::ForEach(bool withChildren, F action) {
    withChildren ? ForEachInChildren(GetObject(), action) : action(*this);
}

void ParticleSystem::Play(bool withChildren) {
    ForEach(withChildren, [](ParticleSystem& system) {
        // Resets nothing if the system is already playing, or if it continues after Simulate.
        if (std::exchange(system.m_isPlaying, true) || std::exchange(system.m_isSimulated, false)) return;
        system.m_time = system.m_pendingCount = 0;
        system.m_random = uint32_t(system.Seed ? system.Seed : system.Id()) * 2654435761u | 1;
    });
}
void ParticleSystem::Stop(bool withChildren) {
    ForEach(withChildren, [](ParticleSystem& system) { system.m_isPlaying = system.m_isSimulated = false; });
}
void ParticleSystem::Clear(bool withChildren) {
    ForEach(withChildren, [](ParticleSystem& system) { system.m_particles.clear(); });
}

bool ParticleSystem::IsAlive(bool withChildren) const {
    bool isAlive = false;
    const_cast<ParticleSystem*>(this)->ForEach(withChildren, [&](const ParticleSystem& system) {
        isAlive |= system.m_isPlaying || !system.m_particles.empty();
    });
    return isAlive;
}

void ParticleSystem::Simulate(float seconds, bool withChildren, bool isRestart) {
    constexpr float Step = 1.0f / 30;
    ForEach(withChildren, [&](ParticleSystem& system) {
        if (isRestart) {
            system.m_particles.clear();
            system.m_isPlaying = system.m_isSimulated = false;
        }
        system.Play(/*withChildren*/ false);
        for (float left = seconds; left > 0; left -= Step) system.Advance(std::min(left, Step));
        system.m_isPlaying = false;
        system.m_isSimulated = true;
    });
}

// ---- Simulation

void ParticleSystem::Advance(float seconds) {
    for (Particle& particle : m_particles) {
        particle.Age += seconds;
        particle.Velocity.Y -= Gravity * seconds;
        particle.Velocity *= std::max(1 - Drag * seconds, 0.0f);
        particle.Position += particle.Velocity * seconds;
        particle.Angle += particle.Spin * seconds;
    }
    std::erase_if(m_particles, [](const Particle& particle) { return particle.Age >= particle.Lifetime; });
    if (m_isPlaying) Emit(seconds);
}

void ParticleSystem::Emit(float seconds) {
    const float before = m_time - StartDelay;
    m_time += seconds;
    const float now = m_time - StartDelay;
    // Includes 0: otherwise, if the game is paused when the system starts, each frame would emit the burst again.
    if (now <= 0) return;
    if (Burst > 0 && (before <= 0 || (IsLooping && std::floor(now / Duration) > std::floor(before / Duration))))
        Add(Burst);
    const float time = std::max(std::min(now, IsLooping ? now : Duration) - std::max(before, 0.0f), 0.0f);
    m_pendingCount = std::min(float(MaxParticles), m_pendingCount + Rate * time);
    if (m_pendingCount >= 1) Add(int32_t(m_pendingCount));
    m_pendingCount -= std::floor(m_pendingCount);
    if (!IsLooping && now >= Duration) m_isPlaying = false;
}

float ParticleSystem::Random() {
    m_random ^= m_random << 13;
    m_random ^= m_random >> 17;
    m_random ^= m_random << 5;
    return float(m_random >> 8) / (1 << 24);
}

void ParticleSystem::Add(int32_t count) {
    const auto vary = [&](float value) { return value * (1 + Variation * (Random() * 2 - 1)); };
    const Transform& object = GetObject();
    const size_t maximum = size_t(std::clamp(MaxCount, 0, MaxParticles));
    const float expectedCount = Burst + Rate * StartLifetime * (1 + Variation) + 1;
    m_particles.reserve(size_t(std::max(std::min(float(maximum), expectedCount), 0.0f)));
    for (; count > 0 && m_particles.size() < maximum; --count) {
        const float turn = Random() * 360, lean = Random() * Spread;
        const Quaternion around = Quaternion::AngleAxis(turn, Vector3f::up);
        const Vector3f outwards = around * Vector3f::right;
        Vector3f position = outwards * (Radius * std::sqrt(Random()));
        Vector3f direction = Quaternion::AngleAxis(lean, Vector3f::Cross(Vector3f::up, outwards)) * Vector3f::up;
        if (!IsLocal) {
            position = object.PointToWorld(position);
            direction = object.DirectionToWorld(direction);
        }
        m_particles.push_back({.Position = position,
                               .Velocity = direction * vary(StartSpeed),
                               .Lifetime = std::max(vary(StartLifetime), 0.01f),
                               .Size = vary(StartSize),
                               .Angle = Spin == 0 ? 0 : Random() * 360,
                               .Spin = vary(Spin),
                               .Color = StartColor});
    }
}

// ---- Drawing

Bounds ParticleSystem::Box() const {
    Bounds box{GetObject().Position(), {}};
    for (const Particle& particle : m_particles) {
        const float reach = particle.Size * std::max(EndSize, 1.0f);
        const Vector3f position = IsLocal ? GetObject().PointToWorld(particle.Position) : particle.Position;
        box.Enclose(Bounds{position, {reach, reach, reach}});
    }
    return box;
}

void ParticleSystem::Draw(DrawList& list) const {
    if (!Sprite) return;
    Tint commonTint = TintOf(Color{}, FirstMaterial(), Block());
    commonTint.IsSoft = Quality::Current().SoftParticles && !IsFlat;
    const Affine& object = GetObject().ToWorld();
    const auto& [right, up] = IsFlat ? DrawList::Axes{object.X, object.Z} : list.Facing();
    const Vector3f eye = list.PixelScale().Eye;
    for (const Particle& particle : m_particles) {
        const float age = particle.Age / particle.Lifetime;
        const float size = particle.Size * (1 + (EndSize - 1) * age);
        const auto at = [&](float Color::*part) {
            return commonTint.Color.*part * particle.Color.*part * (1 + (EndColor.*part - 1) * age);
        };
        Tint tint = commonTint;
        tint.Color = {at(&Color::Red), at(&Color::Green), at(&Color::Blue), at(&Color::Opacity)};
        tint.IsGlow = IsGlow;
        const Vector3f position = IsLocal ? GetObject().PointToWorld(particle.Position) : particle.Position;
        if (Clearance > 0) tint.Color.Opacity *= std::clamp((position - eye).magnitude() / Clearance - 1, 0.0f, 1.0f);
        const float sine = std::sin(particle.Angle / Mathf::Rad2Deg),
                    cosine = std::cos(particle.Angle / Mathf::Rad2Deg);
        const Affine toWorld{(right * cosine + up * sine) * size, (up * cosine - right * sine) * size, {}, position};
        AddSpritePart(list, toWorld, {{-0.5f, -0.5f}, {0.5f, 0.5f}}, *Sprite, tint, {{0, 0}, {1, 1}});
    }
}

}
