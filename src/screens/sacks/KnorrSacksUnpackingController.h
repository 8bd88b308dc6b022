#pragma once

#include "app/sound/SoundItem.h"
#include "screens/sacks/UnpackableSack.h"

/// The stage on which sacks are opened: one sack in the middle, and the cards that come out of it. The next one flies
/// in from the village's header.
class KnorrSacksUnpackingController final : public UIBehaviourBase {
public:
    ActionNative<> EventSackUnpackingStarted; ///< the host has been asked
    ActionNative<> EventSackEmptied;          ///< and its cards lie there

    void OnInit() override;

    void PlaceCenterSack(CraftingResourceType type);
    /// Shows a sack in place of the last one and its cards.
    void UnpackNextSack(CraftingResourceType type);
    /// Opens so many, or lets all come out that is still in there.
    void UnpackEntireSack(int32_t count);
    void ClearSubscene();
    RECORD(KnorrSacksUnpackingController)

private:
    void OnHideStart() override;

    /// None for what has no sacks.
    engine::Handle<UnpackableSack> InstantiateSack(CraftingResourceType type);
    StagePlace Center() const;
    Vector3f PlaceInHeader(CraftingResourceType type) const;
    engine::Routine<> TransitSack(engine::Handle<UnpackableSack> sack);
    engine::Routine<> ResetDepthLater();

    void OnSackUnpacked(UnpackableSack& sack, int32_t count);
    void OnSackPullout(UnpackableSack& sack);
    void PullOutCard(UnpackableSack& sack);
    void OnStopMoving(UnpackedResourceCard& card);
    void TellWhenEmptied();
    template <class Sack> void OnAnswer(const auto& contents);

    // What designers set.
    engine::Handle<Stage> m_stage;
    engine::Handle<UnpackedResourceCardsPositionController> m_cardsPositionController;
    engine::Handle<engine::SceneObject> m_blockCollider; // takes all taps while a sack flies
    engine::Handle<engine::SceneObject> m_cardsSpawnPoint, m_sackCenterPoint;
    base::Ref<engine::SceneObject> m_materialsSackPrototype, m_runesSackPrototype, m_resourceCardPrototype;
    engine::Curve m_transitionCurve;
    SoundItem m_swishSack, m_unpackOne, m_unpackAll, m_unpackOneCompleted, m_unpackAllCompleted;
    float m_centerSackScale = 0.35f, m_cardSpawnScale = 0.3f;
    float m_depthResetTime = 0.25f; // the share of its way that a sack flies before the header

    engine::Handle<UnpackableSack> m_currentlyUnpackedSack;
    bool m_unpackingEntireSack = false; // all cards come at once
    bool m_isEmptied = false;
    int32_t m_flyingCards = 0;
};
