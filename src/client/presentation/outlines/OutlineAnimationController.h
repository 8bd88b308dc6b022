#pragma once

#include "client/presentation/outlines/OutlineObjects.h"
#include "client/presentation/quality/ZRQualitySettings.h"
#include "core/events/Event.h"

#include <memory>

/// Animates the colour and width of the outlines around an object while they are on: first the start animation, then
/// the periodic one repeatedly. An object has one controller for each way of drawing outlines.
class OutlineAnimationControllerBase : public engine::Component {
public:
    /// The look of the outline at the end of the key.
    struct AnimationKey {
        float m_time = 0; // how long the key takes, in seconds
        engine::Color m_color{0, 0, 0, 1};
        float m_widthMultiplyer = 0; // multiplies the outline's normal width
        RECORD(AnimationKey)
    };

    ActionNative<> EventRegistered;

    virtual ::OutlineQuality OutlineType() const = 0;
    bool IsPlaying() const noexcept { return m_mode != Mode::Off; }
    bool IsRegistered() const noexcept { return m_registered; }

    // Called by the manager.

    void Init(OutlineManager& outlineManager);
    void DeInit(OutlineManager& outlineManager);
    void Tick();

    // For things that the object holds for a while, such as weapons. DeInit also removes them.

    void AddRenderer(const engine::Handle<engine::Renderer>& renderer, OutlineManager& outlineManager);
    void RemoveRenderer(const engine::Handle<engine::Renderer>& renderer, OutlineManager& outlineManager);

    /// Restarts with the start animation, or disables the outline.
    void ResetAnimation(bool startPlay);
    void Pause();
    void Resume();
    /// Plays the start animation once; then the outline continues as before, or fades out.
    void PlayStartAnimationOnce() { PlayOnce(/*isStart*/ true); }
    void PlayPeriodicAnimationOnce() { PlayOnce(/*isStart*/ false); }
    RECORD(OutlineAnimationControllerBase)

protected:
    virtual std::unique_ptr<OutlineObjects> CreateContainer(const engine::Handle<engine::Renderer>& forRenderer) = 0;
    /// The designers' choice, or else the result of FindRenderers.
    virtual BXList<OutlineObjects*> OutlineObjectsContainer() = 0;
    /// All renderers on and below the object that have an outline by default.
    BXList<engine::Handle<engine::Renderer>> FindRenderers() const;
    /// Only characters have outlines that are visible through walls, so that players find them in a melee. With
    /// other objects, players couldn't tell what an outline on a wall belongs to.
    bool IsOnCharacter() const;

private:
    /// After Once, the outline is off; after OnceThenOn, it stays on.
    enum class Mode : uint8_t { Off, On, Once, OnceThenOn };

    void RegisterNewContainerForRenderer(const engine::Handle<engine::Renderer>& renderer, OutlineManager& manager);
    template <class F> void ForEachObject(F action);
    const BXList<AnimationKey>& Animation() const {
        return m_firstPlayIteration ? m_animationStart : m_animationPeriodic;
    }
    void PlayOnce(bool isStart);
    void StartAnimation(bool isStart, bool isAfterStart);
    bool PlayFrame();
    const AnimationKey* PreviousKey() const;

    BXList<AnimationKey> m_animationStart{{0.5f, {1, 1, 1, 1}, 2}, {0.5f, {1, 1, 1, 1}, 2}};
    BXList<AnimationKey> m_animationPeriodic{{0.5f, {1, 0, 0, 1}, 3},
                                             {0.5f, {0, 1, 0, 1}, 3},
                                             {0.5f, {1, 0, 0, 1}, 3},
                                             {0.5f, {0, 1, 0, 1}, 3},
                                             {0.1f, {0, 1, 0, 0}, 3}};
    float m_timeFromOncePlay = 1; // seconds in which the outline returns to its original look

    Mode m_mode = Mode::Off;
    bool m_pausedPlaying = false;
    bool m_firstPlayIteration = true;    // the start animation is playing
    bool m_prevAnimFirst = true;         // the previous animation was the start animation
    bool m_nextActionIsPeriodic = false; // otherwise, the outline first returns to its original look
    float m_timePassed = 0;              // in the current key
    int32_t m_animKey = 0;

    bool m_registered = false;
    BXList<OutlineObjects*> m_ownObjects; // empty while the controller isn't registered
    BXList<engine::Handle<engine::Renderer>> m_dynamicRenderers;
    std::vector<std::unique_ptr<OutlineObjects>> m_dynamicOutlineObjects;
};

/// Animates outlines of one type.
template <class TObjects, OutlineQuality Type>
class OutlineAnimationControllerOf : public OutlineAnimationControllerBase {
public:
    ::OutlineQuality OutlineType() const final { return Type; }

protected:
    BXList<TObjects> m_outlineObjects; // if empty, all that have an outline by default

private:
    std::unique_ptr<OutlineObjects> CreateContainer(const engine::Handle<engine::Renderer>& forRenderer) final {
        return std::make_unique<TObjects>(forRenderer);
    }
    BXList<OutlineObjects*> OutlineObjectsContainer() final {
        if (m_outlineObjects.empty())
            for (const auto& renderer : FindRenderers()) m_outlineObjects.Add(TObjects(renderer, IsOnCharacter()));
        BXList<OutlineObjects*> objects;
        for (TObjects& object : m_outlineObjects) objects.Add(&object);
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

/// An object that can have an outline.
struct IOutlineAnimated {
    using Controllers = BXList<engine::Handle<OutlineAnimationControllerBase>>;

    virtual ~IOutlineAnimated() = default;
    virtual Controllers& OutlineControllers() = 0;
    /// True if an outline that is already playing doesn't restart when the object is aimed at.
    virtual bool NotBlink() const = 0;
};

/// The two controllers of an object in a battle. Does nothing without a geometry controller.
class OutlineAnimationControllersPair {
public:
    const auto& OutlineGeometry() const noexcept { return m_outlineGeometry; }
    const auto& OutlinePixel() const noexcept { return m_outlinePixel; }

    /// If designers haven't set a controller, looks for it on the object.
    void Complete(const engine::SceneObject& object);
    void Init();
    void DeInit();
    void ResetAnimation(bool isActiveIndication);
    /// Removes both controllers from the OutlineControllers of an object.
    void RemoveFromOutline(IOutlineAnimated& outline) const;
    RECORD(OutlineAnimationControllersPair)

private:
    engine::Handle<OutlineAnimationControllerGeometry> m_outlineGeometry;
    engine::Handle<OutlineAnimationControllerPixel> m_outlinePixel;
};
