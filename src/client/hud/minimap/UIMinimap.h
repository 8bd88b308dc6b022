#pragma once

#include "client/hud/minimap/MinimapMarkers.h"
#include "client/presentation/objects/interactives/InteractivObjectRenderer.h"
#include "engine/physics/Collider2D.h"

/// The types of markers on the map. Each has a template that is named after it.
ENUM(UIMinimapType, int32_t, Player, PlayerAI, AllyPlayer, AllyPlayerAI, EnemyPlayer, EnemyPlayerAI, NPC, Lancelot,
     Priest, Drakar = 50, KeyGate = 60, Fireplace, ThorHammer, AttackAction = 100, AvoidAction, OnMyWayAction,
     GetTogetherAction, TaskEffect = 120, ControlPoint = 200)

/// A round window with a radius of one metre, which shows one of the map's layers.
class MinimapWindow final : public engine::Renderer {
public:
    engine::Handle<engine::SpriteRenderer> Layer; // disabled, so that it is only visible in the window

    engine::Bounds Box() const override;
    void Draw(engine::DrawList& list) const override;
    RECORD(MinimapWindow)
};

/// The visible range of a character or ship of the player's team, around its marker. The map is clear there, and
/// covered by fog elsewhere. Overlapping areas share one border, since all clear parts are drawn on top of all borders.
class MinimapSightArea final : public engine::Component {
public:
    INNER_ENUM(SightSource, int32_t, Character, Drakar)
    void Init(SightSource source, uint32_t uid);
    void DeInit() { _uid = 0; }
    void SetLayers(const engine::Handle<engine::SpriteRenderer>& map,
                   const engine::Handle<engine::SpriteRenderer>& border);
    RECORD(MinimapSightArea)

private:
    void OnFrame() override;
    std::optional<float> FindRadius() const;

    engine::Handle<engine::SceneObject> _sightCircle, _borderSightCircle; // each has a MinimapWindow
    float _borderFactor = 0.05f;                                          // fraction of the radius
    uint32_t _uid = 0;                                                    // 0: unused
    SightSource _sightSource{};
    float _radius = 0;
};

/// The map of a battle: a small round one beside the player's controls, or one that fills the screen. The map and its
/// markers are in the battle's scene, where only the minimap's camera sees them. Both maps share that camera: the one
/// whose screen is shown uses it.
class UIMinimap final : public UIBehaviourBase {
public:
    /// The settings of an arena's map.
    struct MinimapArenaTypeSettings {
        // Paths of sprites. For fog and border, an empty path means MaterialPath.
        std::string MaterialPath, FogMaterialPath, BorderMaterialPath;
        ::ArenaType ArenaType{};
        Vector3f Position, Rotation, Scale{1, 1, 1}; // of the map
        // The camera's position and rotation, for the large map and the small one.
        Vector3f CameraFullPosition, CameraFullRotation;
        float CameraFullOrthographicSize = 175;
        Vector3f CameraMiniPosition, CameraMiniRotation;
        float CameraMiniOrthographicSize = 260;
        float RenderersScale = 1; // of markers
        RECORD(MinimapArenaTypeSettings)
    };

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    const engine::Handle<MinimapRenderer>& Map() const noexcept { return m_map; }
    bool ShowPlayerNames() const noexcept { return m_showPlayerNames; }
    bool EnableCamera() const noexcept { return m_isCameraOn; }
    static UIMinimapType GetMinimapCharacter(const Character& character);
    RECORD(UIMinimap)

private:
    void OnAppearStart() override;
    void OnHideStart() override { SetEnableCamera(false); }
    void ShowMap();
    void SetEnableCamera(bool isOn);
    void PlaceCamera(Vector3f position, Vector3f rotation, float size) const;
    void PlaceFullMap() const;
    /// Sets up the camera for the small map, unless the screen's aspect ratio has hardly changed since the last time.
    void SetMinimapCamera(float currentAspect, float nextAspect);
    void RecalcMinimapCamera();
    template <class F> void ForEachMark(F action) const;

    template <class M> M& CreateMinimapObject(UIMinimapType type);
    void DestroyMinimapObject(UIMinimapBase& mark);
    void CreateMinimapRendererObject(engine::Component& object, UIMinimapType type);
    void RemoveMinimapRendererObject(engine::Component& object);
    void TryAddSightArea(engine::Component& object, MinimapSightArea::SightSource source, TeamType team, uint32_t uid);

    void AddCharacter(CharacterRenderer& renderer);
    void MarkCharacter(CharacterRenderer& renderer);
    void RemoveCharacter(CharacterRenderer& renderer);
    void AddDrakar(DrakarRenderer& renderer);
    void AddInteractive(InteractivObjectRenderer& renderer);
    void AddAction(MapAction& action);
    void RemoveAction(MapAction& action);
    void AddTaskEffect(ISceneObject& object, bool showOnMinimap);
    void RemoveTaskEffect(ISceneObject& object, bool showOnMinimap);
    void OnLocalSessionInfoChanged();
    void AddToOrderList(UIMinimapAction& mark);
    void RemoveFromOrderList(UIMinimapAction& mark);
    void UpdateSortingOrderOffSet(size_t first);
    void UnsubscribeFromBattle();

    // Set by designers:
    engine::Handle<engine::CircleCollider2D> m_minimapControlCollider; // the area of the small map on its screen
    Vector2f m_cameraRectCorner, m_cameraRectSize{1, 1};               // of the large map
    bool m_recalculateCameraRect = false;                              // true for the small map
    float m_cameraDepth = 10;                                          // the large map has more, to be above its page
    bool m_showPlayerNames = false;
    std::string m_templatePathMinimap = "templates/minimap/mini_map", m_templatePathLocation = "templates/minimap/";
    engine::Handle<engine::SpriteRenderer> m_mapMeshRenderer, m_borderMapMeshRenderer; // show the visible areas
    engine::Handle<engine::SpriteRenderer> m_fogMapMeshRenderer;                       // the parent of the other two
    BXList<MinimapArenaTypeSettings> m_minimapArenaSettings;
    base::Ref<engine::SceneObject> m_minimapSightArea;

    const MinimapArenaTypeSettings* m_currentSettings = nullptr; // null: the arena has no map
    engine::Handle<MinimapRenderer> m_map;
    std::map<const engine::Component*, engine::Handle<UIMinimapRendererObject>> m_rendererObjects;
    std::map<const MapAction*, engine::Handle<UIMinimapAction>> m_mapActions;
    BXList<engine::Handle<UIMinimapAction>> m_orderList; // the last one is drawn on top
    std::map<const ISceneObject*, engine::Handle<UIMinimapTaskEffect>> m_taskEffects;
    std::map<const engine::Component*, Subscriptions> m_soulChanges;
    float m_currentAspect = -1; // of the screen, when the small map was last positioned
    Vector3f m_colliderPosition;
    bool m_isCameraOn = false;
};
