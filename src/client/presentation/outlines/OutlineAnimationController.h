#pragma once

#include "client/presentation/outlines/OutlineObjects.h"
#include "client/presentation/quality/ZRQualitySettings.h"
#include "core/events/Event.h"

#include <memory>

/// Lets the lines around an object change their colour and width while the outline is on: first the start animation,
/// then the periodic one again and again. An object has one controller for each way of drawing.
class OutlineAnimationControllerBase : public engine::Component {
public:
    /// What the line looks like when the time of the key is over.
    struct AnimationKey {
        float m_time = 0; // in seconds
        engine::Color m_color{0, 0, 0, 1};
        float m_widthMultiplyer = 0; // of the width without an animation
        RECORD(AnimationKey)
    };

    ActionNative<> EventRegistered;

    virtual ::OutlineQuality OutlineType() const = 0;
    bool IsPlaying() const noexcept { return m_mode != Mode::Off; }
    bool IsRegistered() const noexcept { return m_registered; }

    // What the manager calls.

    void Init(OutlineManager& outlineManager);
    void DeInit(OutlineManager& outlineManager);
    void Tick();

    // Something that the object holds for a while, such as a weapon, until it is removed or the controller ends.

    void AddRenderer(const engine::Handle<engine::Renderer>& renderer, OutlineManager& outlineManager);
    void RemoveRenderer(const engine::Handle<engine::Renderer>& renderer, OutlineManager& outlineManager);

    /// Begins again with the start animation, or switches the outline off.
    void ResetAnimation(bool startPlay);
    void Pause();
    void Resume();
    /// Shows the beginning once; then the outline goes on as before, or fades away.
    void PlayStartAnimationOnce() { PlayOnce(true); }
    void PlayPeriodicAnimationOnce() { PlayOnce(false); }
    RECORD(OutlineAnimationControllerBase)

protected:
    virtual std::unique_ptr<OutlineObjects> CreateContainer(const engine::Handle<engine::Renderer>& forRenderer) = 0;
    /// What designers chose, or else what FindRenderers finds.
    virtual BXList<OutlineObjects*> OutlineObjectsContainer() = 0;
    /// All at and below the object that usually have an outline.
    BXList<engine::Handle<engine::Renderer>> FindRenderers() const;
    /// Fighters are looked for in a melee. Lines of things would lie over walls, and nobody would know whose they are.
    bool IsOfFighter() const;

private:
    /// One that plays once ends the outline, or leaves it on.
    enum class Mode : uint8_t { Off, On, Once, OnceThenOn };

    void RegisterNewContainerForRenderer(const engine::Handle<engine::Renderer>& renderer, OutlineManager& manager);
    template <class F> void ForEachObject(F action);
    const BXList<AnimationKey>& Animation() const {
        return m_firstPlayIteration ? m_animationStart : m_animationPeriodic;
    }
    void PlayOnce(bool isStart);
    void StartAnimation(bool isStart, bool isAfterStart);
    bool PlayFrame();
    const AnimationKey* KeyBefore() const;

    BXList<AnimationKey> m_animationStart{{0.5f, {1, 1, 1, 1}, 2}, {0.5f, {1, 1, 1, 1}, 2}};
    BXList<AnimationKey> m_animationPeriodic{{0.5f, {1, 0, 0, 1}, 3},
                                             {0.5f, {0, 1, 0, 1}, 3},
                                             {0.5f, {1, 0, 0, 1}, 3},
                                             {0.5f, {0, 1, 0, 1}, 3},
                                             {0.1f, {0, 1, 0, 0}, 3}};
    float m_timeFromOncePlay = 1; // how long the line takes back to its own look

    Mode m_mode = Mode::Off;
    bool m_pausedPlaying = false;
    bool m_firstPlayIteration = true; // the start animation plays
    bool m_prevAnimFirst = true;      // it played before this one
    bool m_nextActionIsPeriodic = false;
    float m_timePassed = 0; // in the present key
    int32_t m_animKey = 0;

    bool m_registered = false;
    BXList<OutlineObjects*> m_ownObjects; // while it is registered
    BXList<engine::Handle<engine::Renderer>> m_dynamicRenderers;
    std::vector<std::unique_ptr<OutlineObjects>> m_dynamicOutlineObjects;
};

/// Moves lines of one kind.
template <class TObjects, OutlineQuality Type>
class OutlineAnimationControllerOf : public OutlineAnimationControllerBase {
public:
    ::OutlineQuality OutlineType() const final { return Type; }

protected:
    BXList<TObjects> m_outlineObjects; // without any, all that usually have an outline

private:
    std::unique_ptr<OutlineObjects> CreateContainer(const engine::Handle<engine::Renderer>& forRenderer) final {
        return std::make_unique<TObjects>(forRenderer);
    }
    BXList<OutlineObjects*> OutlineObjectsContainer() final {
        if (m_outlineObjects.empty())
            for (const auto& renderer : FindRenderers()) m_outlineObjects.Add(TObjects(renderer, IsOfFighter()));
        BXList<OutlineObjects*> objects;
        for (TObjects& one : m_outlineObjects) objects.Add(&one);
        return objects;
    }
};

class OutlineAnimationControllerGeometry final
    : public OutlineAnimationControllerOf<OutlineObjectsGeometry, OutlineQuality::Geometry> {
public:
    RECORD(OutlineAnimationControllerGeometry)
};

class OutlineAnimationControllerPixel final
    : public OutlineAnimationControllerOf<OutlineObjectsPixel, OutlineQuality::PixelAndGeometry> {
public:
    RECORD(OutlineAnimationControllerPixel)
};

/// What can have an outline.
struct IOutlineAnimated {
    using Controllers = BXList<engine::Handle<OutlineAnimationControllerBase>>;

    virtual ~IOutlineAnimated() = default;
    virtual Controllers& OutlineControllers() = 0;
    /// An outline that plays already doesn't begin again when the object is aimed at.
    virtual bool NotBlink() const = 0;
};

/// Both controllers of one object of a battle. Without one by materials it does nothing.
class OutlineAnimationControllersPair {
public:
    const auto& OutlineGeometry() const noexcept { return m_outlineGeometry; }
    const auto& OutlinePixel() const noexcept { return m_outlinePixel; }

    /// Looks on the object for those that designers didn't choose.
    void Complete(const engine::SceneObject& object);
    void Init();
    void DeInit();
    void ResetAnimation(bool isActiveIndication);
    void RemoveFromOutline(IOutlineAnimated& outline) const;
    RECORD(OutlineAnimationControllersPair)

private:
    engine::Handle<OutlineAnimationControllerGeometry> m_outlineGeometry;
    engine::Handle<OutlineAnimationControllerPixel> m_outlinePixel;
};
