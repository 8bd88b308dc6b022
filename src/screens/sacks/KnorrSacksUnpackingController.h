#pragma once

#include "app/sound/SoundItem.h"
#include "screens/sacks/UnpackableSack.h"

/// The stage where sacks are opened: one sack in the middle, and the cards from it. The next sack flies in from the
/// village's header.
class KnorrSacksUnpackingController final : public UIBehaviourBase {
public:
    ActionNative<> EventSackUnpackingStarted; ///< the host has been notified
    ActionNative<> EventSackEmptied;          ///< all cards are in place

    void OnInit() override;

    // These replace the current sack and its cards with a new sack, which is still closed.
    void PlaceCenterSack(CraftingResourceType type);
    void UnpackNextSack(CraftingResourceType type); ///< the sack flies in from the header

    /// Opens `count` sacks, or takes out all remaining contents of an open one.
    void UnpackEntireSack(int32_t count);
    void ClearSubscene();
    RECORD(KnorrSacksUnpackingController)

private:
    void OnHideStart() override;

    /// Returns null unless the type is Material or Rune.
    engine::Handle<UnpackableSack> InstantiateSack(CraftingResourceType type);
    StageTransform Center() const;
    Vector3f GetHeaderPosition(CraftingResourceType type) const;
    engine::Routine<> TransitSack(engine::Handle<UnpackableSack> sack);
    engine::Routine<> ResetDepthLater();

    void OnSackUnpacked(UnpackableSack& sack, int32_t count);
    void OnSackPullout(UnpackableSack& sack);
    void PullOutCard(UnpackableSack& sack);
    void OnStopMoving(UnpackedResourceCard& card);
    void NotifyIfEmptied();
    template <class Sack> void OnAnswer(const auto& contents);

    // Set by designers.
    engine::Handle<Stage> m_stage;
    engine::Handle<UnpackedResourceCardsPositionController> m_cardsPositionController;
    engine::Handle<engine::SceneObject> m_blockCollider; // blocks all taps while a sack is flying
    engine::Handle<engine::SceneObject> m_cardsSpawnPoint, m_sackCenterPoint;
    base::Ref<engine::SceneObject> m_materialsSackPrototype, m_runesSackPrototype, m_resourceCardPrototype;
    engine::Curve m_transitionCurve;
    // m_swishSack is played when a sack has arrived in the middle.
    SoundItem m_swishSack, m_unpackOne, m_unpackAll, m_unpackOneCompleted, m_unpackAllCompleted;
    float m_centerSackScale = 0.35f, m_cardSpawnScale = 0.3f;
    float m_depthResetTime = 0.25f; // how long the sack stays in front of the header, as a fraction of its flight

    engine::Handle<UnpackableSack> m_currentlyUnpackedSack;
    bool m_unpackingEntireSack = false;   // all cards appear at once
    bool m_isNotificationPending = false; // the sack is empty, but EventSackEmptied waits for the last cards
    int32_t m_flyingCards = 0;
};
