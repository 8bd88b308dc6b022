#pragma once

#include "client/hud/health/CharacterHealthBarBehaviour.h"
#include "client/hud/health/HealthChangePlate.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "client/presentation/objects/breakables/BreakableRenderer.h"
#include "client/presentation/objects/interactives/InteractivObjectRenderer.h"
#include "client/presentation/objects/ships/DrakarRenderer.h"
#include "game/battle/combat/Capabilities.h"
#include "game/battle/signals/MapActionController.h"
#include "ui/panels/UIBehaviourPool.h"

/// The plates in the scene of a battle: bars above characters, barrels and buildings that are being robbed, the damage
/// of hits, and the signals of allies.
///
/// BattlePanel.cpp implements the plates of objects, and BattlePanelFighters.cpp those of characters.
class BattlePanel final : public Panel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void OnTick() override;
    RECORD(BattlePanel)

private:
    /// A scene object with widgets.
    using Plate = engine::Handle<engine::SceneObject>;
    Plate MakePlate(const std::string& path, const engine::Handle<engine::SceneObject>& holder, Vector3f offset = {});
    void RemovePlate(const Plate& plate);

    // ---- Characters

    void AddCharacter(CharacterRenderer& renderer);
    void RemoveCharacter(CharacterRenderer& renderer);
    void MakeHealthBar(CharacterRenderer& renderer);
    /// Moves health bars apart, so that they can be read in a melee.
    void SpaceHealthBars();
    void OnHealthChanged(CharacterRenderer& renderer, float change, base::Ptr<const PunchInfo> punch);
    void OnTakeHit(CharacterRenderer& renderer, const PunchInfo& punch);
    void OnEffectChanged(CharacterRenderer& renderer, CharacterEffect& effect, bool isAdded);
    /// Called when an effect starts to animate its character.
    void OnStartCharacterTask(const CharacterEffect& effect);
    void ShowEffect(CharacterRenderer& renderer, const CharacterEffect& effect, engine::Color color);
    struct LastText { // the text or number that was shown last
        engine::Handle<HealthChangePlate> Plate;
        int32_t Weight = 0; // texts with a lower weight don't replace it
        bool IsShown() const { return Plate && Plate->GetObject().IsActive(); }
    };
    HealthChangePlate* AcquirePlate(LastText& text, int32_t weight);
    void CreateHealthChangePlate(std::string text, CharacterRenderer& renderer, engine::Color color);

    // ---- Objects

    void AddBreakable(BreakableRenderer& renderer);
    void RemoveBreakable(BreakableRenderer& renderer);
    void AddDrakar(DrakarRenderer& renderer);
    void RemoveDrakar(DrakarRenderer& renderer) { m_drakkars.erase(&renderer); }
    void AddInteractive(InteractivObjectRenderer& renderer) { AddBehaviours(renderer.GetObject()); }
    void RemoveInteractive(InteractivObjectRenderer& renderer) { TryRemoveBehavioursImmediate(renderer.GetObject()); }
    void StartRobbing(RobBuilding& building);
    void FinishRobbing(RobBuilding& building);
    void AddMapAction(MapAction& action);
    void RemoveMapAction(MapAction& action);

    // Set by designers:
    std::string m_healthBarPath, m_breakableHealthBarPath, m_robBuildingBarPath, m_healthChangePlatePath;
    std::string m_attackActionMarkerItemPath, m_avoidActionMarkerItemPath, m_onMyWayActionMarkerItemPath,
        m_getTogetherActionMarkerItemPath;
    int32_t m_maxHealthPlateAnimsCount = 3;   // the number of animations that a HealthChangePlate has
    engine::Color m_ownLossColor{1, 0, 0, 1}; // for losses of the player's hero
    Vector3f m_healthOffset;                  // for the bars of objects
    SoundItem m_unsuccessfulRobSound;

    struct CharacterPlates {
        Plate HealthBar;
        engine::Handle<CharacterHealthBarBehaviour> BarWidget;
        Subscriptions Events;
        std::map<const CharacterEffect*, Subscriptions> Effects;
    };
    struct ObjectBar {
        Plate Bar;
        Subscriptions Events;
    };
    std::map<const CharacterRenderer*, CharacterPlates> m_characterPlates;
    LastText m_heroText, m_enemyText;
    struct Bar {
        CharacterHealthBarBehaviour* Widget;
        float Distance; // to the camera
    };
    std::vector<Bar> m_bars; // of this frame, nearest first; kept to reuse their memory
    std::vector<engine::Rect> m_barAreas;
    std::map<const BreakableRenderer*, ObjectBar> m_breakables;
    std::map<const DrakarRenderer*, Subscriptions> m_drakkars;
    std::map<const RobBuilding*, Plate> m_robberies;
    std::map<const MapAction*, Plate> m_mapActions;
    BXList<base::Ref<engine::SceneObject>> m_templates; // kept loaded, since new plates are created during fights
    base::Ref<UIBehaviourPool<HealthChangePlate>> m_plates;
};
