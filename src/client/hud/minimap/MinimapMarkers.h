#pragma once

#include "client/presentation/characters/CharacterRenderer.h"
#include "client/presentation/objects/interactives/ControlPointRenderer.h"
#include "client/presentation/objects/ships/DrakarRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Animation.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/TextMesh.h"
#include "game/battle/signals/MapActionController.h"
#include "ui/panels/Panel.h"

class UIMinimap;

/// The map of an arena, as far as markers need it.
class MinimapRenderer final : public engine::Component {
public:
    /// The position itself, or the nearest one on the edge of the map.
    Vector3f GetNearestValidPosition(Vector3f position) const;
    RECORD(MinimapRenderer)

private:
    engine::Handle<engine::Collider> m_collider; // covers the map
};

/// Marks something on the minimap. The marker is in the battle's scene, at the position of what it marks, but only the
/// minimap's camera shows it.
class UIMinimapBase : public UIBehaviourBase {
public:
    void OnInit() override;
    /// True if the marker is visible.
    bool EnableViewHolder() const noexcept { return m_isVisible; }
    void SetEnableViewHolder(bool isVisible);
    /// Called when the camera has turned.
    void UpdateCameraRotation();
    /// Updates the marker to the current state of what it represents.
    virtual void UpdateMarker() {}
    const engine::Handle<engine::SceneObject>& ViewHolder() const noexcept { return m_viewHolder; }
    RECORD(UIMinimapBase)

protected:
    static engine::SceneObject& Camera();
    void UpdatePosition(Vector3f position);
    /// Turns the marker towards the camera. If `identity` is false, also turns it by `rotation`.
    void UpdateRotation(Quaternion rotation, bool identity);
    Quaternion CameraRotation() const noexcept { return m_cameraRotation; }

    engine::Handle<::MinimapRenderer> Map; // null while the marker is unused
    engine::Handle<engine::SceneObject> m_viewHolder;

private:
    // "Corrected" means without the rotation around the vertical axis.
    Quaternion m_cameraRotation = Quaternion::identity, m_cameraRotationCorrected = Quaternion::identity;
    bool m_isVisible = true;
};

/// Marks an object that is rendered in the battle.
class UIMinimapRendererObject : public UIMinimapBase {
public:
    virtual void PostInit(engine::Component& renderer, UIMinimap& minimap);
    virtual void PreDeInit();
    void UpdateMarker() override;
    RECORD(UIMinimapRendererObject)

protected:
    engine::Handle<engine::Component> m_renderer;
    bool m_identityRotation = true;
    ViewSubscriptions m_objectSubscriptions;
};

/// A character. Enemies are visible while a member of the player's team sees them.
class UIMinimapCharacter : public UIMinimapRendererObject {
public:
    void OnInit() override;
    void Tick() override;
    void PostInit(engine::Component& renderer, UIMinimap& minimap) override;
    void PreDeInit() override;
    void UpdateVisibility();
    void UpdateCommandAlertAnimation();
    void SetActiveFireSceneObject(bool isActive);
    RECORD(UIMinimapCharacter)

protected:
    void PlaceBeside(const engine::Handle<engine::SceneObject>& object, Vector3f offset) const;

    base::Ptr<CharacterHuman> _character;
    engine::Handle<::CharacterRenderer> CharacterRenderer;

private:
    static TeamType TeamUID(); ///< the local player's team, even if the marker shows an enemy
    bool IsNearPlayersDrakkar() const;

    engine::Handle<engine::SceneObject> m_fireSceneObject, m_thorHammerSceneObject; // what the character carries
    engine::Handle<engine::Animation> m_fireAlert, m_battleCommandAlert;
    Vector3f _localFirePosition, _localThorHammerPosition;
    float _drakarDetectDistanceSqr = 0;
    int32_t _countMinimapCommands = 0;
};

/// An ally; shows the name if the map shows names.
class UIMinimapAlly final : public UIMinimapCharacter {
public:
    void OnInit() override;
    void Tick() override;
    void PostInit(engine::Component& renderer, UIMinimap& minimap) override;
    void PreDeInit() override;
    RECORD(UIMinimapAlly)

private:
    engine::Handle<engine::TextMesh> _nameLabel;
    Vector3f m_localNamePosition;
};

class UIMinimapDrakar final : public UIMinimapRendererObject {
public:
    void Tick() override;
    void PostInit(engine::Component& renderer, UIMinimap& minimap) override;
    RECORD(UIMinimapDrakar)

private:
    void UpdateVisibility();
    engine::Handle<engine::SpriteRenderer> m_allyTeamRenderer, m_enemyTeamRenderer;
    base::Ptr<Drakar> m_drakar;
};

class UIMinimapFireplace final : public UIMinimapRendererObject {
public:
    void PostInit(engine::Component& renderer, UIMinimap& minimap) override;
    RECORD(UIMinimapFireplace)

private:
    engine::Handle<engine::SpriteRenderer> m_burningIcon, m_notBurningIcon;
};

class UIMinimapKeyGate final : public UIMinimapRendererObject {
public:
    void PostInit(engine::Component& renderer, UIMinimap& minimap) override;
    RECORD(UIMinimapKeyGate)

private:
    engine::Handle<engine::SpriteRenderer> m_openedGateIcon, m_closedGateIcon;
};

class UIMinimapControlPoint final : public UIMinimapRendererObject {
public:
    void Tick() override;
    RECORD(UIMinimapControlPoint)

private:
    engine::Handle<engine::SpriteRenderer> _icon;
};

/// A temporary marker.
class UIMinimapSign : public UIMinimapBase {
public:
    void OnInit() override;
    int32_t SortingOrderOffSet() const noexcept { return m_sortingOrderOffSet; }
    void SetSortingOrderOffSet(int32_t offset);
    int32_t SortingOrderCount = 0; ///< the number of layers that it needs
    RECORD(UIMinimapSign)

protected:
    void Show(const engine::Handle<::MinimapRenderer>& map);
    void Hide();

private:
    BXList<engine::Handle<engine::SpriteRenderer>> m_spriteRenderers;
    int32_t m_sortingOrderOffSet = 0;
};

/// A player's signal to their team. Later signals are drawn above earlier ones.
class UIMinimapAction final : public UIMinimapSign {
public:
    /// Null: the marker isn't used any more.
    void SetAction(base::Ptr<MapAction> action, const engine::Handle<::MinimapRenderer>& map);
    void UpdateMarker() override;
    RECORD(UIMinimapAction)

private:
    base::Ptr<MapAction> m_mapAction;
};

/// Marks an object of the player's current objective.
class UIMinimapTaskEffect final : public UIMinimapSign {
public:
    void SetTaskEffect(base::Ptr<ISceneObject> object, const engine::Handle<::MinimapRenderer>& map);
    void UpdateMarker() override;
    RECORD(UIMinimapTaskEffect)

private:
    base::Ptr<ISceneObject> m_sceneObject;
};
