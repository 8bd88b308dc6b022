#pragma once

#include "core/events/ViewSubscriptions.h"
#include "engine/animation/StateMachine.h"
#include "engine/render/Rect.h"
#include "engine/ui/Rectangle.h"

/// Well-known objects of scenes.
struct SceneObjectPath {
    static constexpr const char* TerrainShadow = "Terrain/Terrain_shadow";
    static constexpr const char* ForTutorial = "/for_tutorial";
    static constexpr const char* VillageDecorationEffects = "/VillageDecorationEffects";
    static constexpr const char* Sunshaft = "Light/sunshaft";
    static constexpr const char* BattleSettings = "/BattleSettings";
    static constexpr const char* SceneOptimizationConfig = "/SceneOptimizationConfig";
    static constexpr const char* WaterHolder = "/WaterHolder";
    static constexpr const char* Effects = "/Effects";
    static constexpr const char* Light = "/Light";
};

/// The positions of the two ends of an object at one moment. Nothing uses this.
struct Point {
    float TimeCreated = 0;
    Vector3f BasePosition, TipPosition;
};

/// On the same object as a state machine: sets one of its flags after it has been in a state for some time. Not used by
/// any template yet.
class SetBoolTimerBehaviour final : public engine::Component {
public:
    RECORD(SetBoolTimerBehaviour)

private:
    void OnCreated() override;

    std::string _stateName; // empty: any
    std::string _parameterName;
    float _waitTime = 0; // in seconds
    float _timeLeft = 0;
    ViewSubscriptions m_subscriptions;
};

/// For scene objects that follow a widget.
struct RectTransformExtensions {
    /// The rectangle in world space, without its depth.
    static engine::Rect GetWorldSpaceRect(const engine::Rectangle& rectangle);
};
