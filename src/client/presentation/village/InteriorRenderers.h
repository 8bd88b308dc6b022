#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "client/presentation/village/VillageBuildingInteriorRenderer.h"
#include "core/events/ViewSubscriptions.h"

namespace ZR_Client::Controllers {
class ClanController;
}

// The interiors of the buildings, and what happens in them.

/// The player's heroes stand on the pier next to the ship.
class DrakkarInteriorRenderer final : public VillageBuildingInteriorRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    void Show(VillageBuildingRenderer& exterior) override;
    /// Inside, the player still sees the ship's exterior, but can't tap it.
    void OnExteriorReplaced(VillageBuildingRenderer& exterior) override;
    void Hide(VillageBuildingRenderer& exterior) override;
    RECORD(DrakkarInteriorRenderer)

private:
    struct Sailor {
        engine::Handle<engine::Animation> Animation;
        base::Ref<CharacterDesc> Hero;
    };

    bool ShouldDistributeCharacters() const override { return true; }
    void OnCharactersCountChanged(const Heroes& heroes);
    void InstantiateCharacter(engine::SceneObject& spawnPoint, const base::Ref<CharacterDesc>& hero);
    static void Idle(const Sailor& sailor);

    BXList<engine::Handle<engine::SceneObject>> m_characterSpawnPoints;
    engine::Handle<engine::SceneObject> m_headBubbleTransform; // the sign above the figurehead
    SoundItem m_seaSound;

    BXList<Sailor> m_characters;
};

/// A smith for each slot of the smithy. A smith works while an item is being made in the slot.
class SmithyInteriorRenderer final : public VillageBuildingInteriorRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    void Show(VillageBuildingRenderer& exterior) override;
    void Hide(VillageBuildingRenderer& exterior) override;
    void DeInit() override;

    const BXList<engine::Handle<SmithRenderer>>& Smiths() const noexcept { return m_smiths; } ///< by slot
    RECORD(SmithyInteriorRenderer)

private:
    void InstantiateSmith(int32_t slot);
    void TrackProcess(int32_t slot, VillageProcess& process);

    BXList<engine::Handle<engine::SceneObject>> m_SmithsSpawnPoints; // one for each possible slot
    GraphicEffect m_smithyFires, m_effectSmithyCandle;
    SoundItem m_embientSound;

    BXList<engine::Handle<SmithRenderer>> m_smiths;
};

/// The skald plays music. The hevding (the chieftain) feasts until Brynhildr takes that place.
class GreatHallInteriorRenderer final : public VillageBuildingInteriorRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    void Show(VillageBuildingRenderer& exterior) override;
    void Hide(VillageBuildingRenderer& exterior) override;
    void DeInit() override;

    // Raised for characters with a bubble: heroes that can be hired. At the moment, none of them wait here.
    ActionNative<VillageCharacterSlot&> EventCharacterWithBubbleAppeared, EventCharacterWithBubbleDisappeared;
    // Add handlers to these two events, and remove them.
    void StartCharactersCollection(const Handler<VillageCharacterSlot&>& add,
                                   const Handler<VillageCharacterSlot&>& remove);
    void StopCharactersCollection(const Handler<VillageCharacterSlot&>& add,
                                  const Handler<VillageCharacterSlot&>& remove);
    RECORD(GreatHallInteriorRenderer)

private:
    bool ShouldDistributeCharacters() const override { return true; }
    void InstantiateGreatHallCharacter(VillageCharacterType type, VillageCharacterSlot& slot,
                                       base::Ref<CharacterDesc> hero = nullptr);
    void DestroyGreatHallCharacter(VillageCharacterSlot& slot);
    void SpawnBrynhildrOrHevding();

    engine::Handle<VillageCharacterSlot> m_skaldSlot, m_hevdingSlot, m_brynhildrSlot;
    float m_mainCameraFOV = 60; // in degrees
    GraphicEffect m_effectGreathallHaze, m_greathallFires, m_effectGreathallCandle, m_effectCharacterAppear;
    SoundItem m_greathallThemeSound, m_greathallEmbient;

    float m_defaultFieldOfView = 0; // the camera's field of view before the player entered
};

/// The shaman starts to work when the player makes a glyph.
class ShrineInteriorRenderer final : public VillageBuildingInteriorRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    void Show(VillageBuildingRenderer& exterior) override;
    void Hide(VillageBuildingRenderer& exterior) override;
    void DeInit() override;
    RECORD(ShrineInteriorRenderer)

private:
    void InstantiateShaman();
    void OnCraftingStarted();
    engine::Routine<> EndWork();
    template <class F> void ForEachGlyphEffect(F action);

    engine::Handle<engine::SceneObject> m_shamanSpawnPoint;
    // Unlit and lit versions of the rune tables. The lit ones are always hidden.
    BXList<engine::Handle<engine::SceneObject>> m_disabledRunetables, m_enabledRunetables;
    GraphicEffect m_effectShrineSmoke;
    BXList<GraphicEffect> m_effectsGlyphProductionStart, m_effectsGlyphProduction;
    SoundItem m_embientIdleSound;
    float m_embientIdleSoundFadeTime = 6;
    SoundItem m_embientWorkSound;
    float m_embientWorkSoundFadeTime = 1;
    SoundItem m_startWorkSound, m_finishWorkSound, m_diffusionDustSound;
    float m_workEndCrossfadeTime = 0.5f;

    engine::Handle<engine::Animation> m_shaman;
    ViewSubscriptions m_crafting; // while the interior is shown
    engine::RoutineHandle m_work;
};

/// The shipman works while the ship is being upgraded.
class ShipyardInteriorRenderer final : public VillageBuildingInteriorRenderer {
public:
    void Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings, ::VillageBuilding& building) override;
    void Show(VillageBuildingRenderer& exterior) override;
    void Hide(VillageBuildingRenderer& exterior) override;
    void DeInit() override;
    RECORD(ShipyardInteriorRenderer)

private:
    engine::Handle<ShipmanRenderer> m_shipman;
    SoundItem m_upgradingSound;
};

/// Full of people if the player has a clan.
class ClanHallInteriorRenderer final : public VillageBuildingInteriorRenderer {
public:
    void Show(VillageBuildingRenderer& exterior) override;
    void Hide(VillageBuildingRenderer& exterior) override;
    static ZR_Client::Controllers::ClanController& ClanController();
    RECORD(ClanHallInteriorRenderer)

private:
    void OnClanRefresh();

    engine::Handle<engine::SceneObject> _charactersDummy;
    ViewSubscriptions m_clan; // while the interior is shown
};

class KnorrInteriorRenderer final : public VillageBuildingInteriorRenderer {
public:
    void Show(VillageBuildingRenderer& exterior) override;
    void Hide(VillageBuildingRenderer& exterior) override;
    RECORD(KnorrInteriorRenderer)

private:
    SoundItem m_seaSound;
};

class TingInteriorRenderer final : public VillageBuildingInteriorRenderer {
public:
    void Show(VillageBuildingRenderer& exterior) override;
    void Hide(VillageBuildingRenderer& exterior) override;
    RECORD(TingInteriorRenderer)

private:
    bool ShouldDistributeCharacters() const override { return true; }

    SoundItem m_tingThemeSound;
};
