/*
 * Runs the stage on which one sack at a time is opened, from its arrival to its last card. Opening
 * a sack sends an action through PlayerActions; the contents come back as a player event, and
 * OnAnswer puts them into the waiting sack. Pulling something out creates a card that moves to its
 * place. EventSackEmptied needs both an empty sack and no card in flight, tracked by
 * m_isNotificationPending and m_flyingCards. ClearSubscene resets both, so placing a new sack
 * begins with it.
 */
#include "screens/sacks/KnorrSacksUnpackingController.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/TradeActions.h"
#include "core/diagnostics/Assert.h"
#include "engine/routine/Time.h"
#include "screens/shared/HeaderPanel.h"
#include "ui/panels/Panel.h"

using SackState = UnpackableSack::State;

DESCRIBE(KnorrSacksUnpackingController, Base<UIBehaviourBase>, m_stage, m_cardsPositionController, m_blockCollider,
         m_cardsSpawnPoint, m_sackCenterPoint, m_materialsSackPrototype, m_runesSackPrototype, m_resourceCardPrototype,
         m_transitionCurve, m_swishSack, m_unpackOne, m_unpackAll, m_unpackOneCompleted, m_unpackAllCompleted,
         m_centerSackScale, m_cardSpawnScale, m_depthResetTime)

static constexpr float DepthBeforeHeader = 50; // draws the stage in front of the header

void KnorrSacksUnpackingController::OnInit() {
    auto& events = PlayerEvents();
    m_subscriptions.Add(events.EventMaterialsUnpacked,
                        [this](const auto& materials) { OnAnswer<UnpackableMaterialsSack>(materials); });
    m_subscriptions.Add(events.EventRunesUnpacked, [this](const auto& runes) { OnAnswer<UnpackableRunesSack>(runes); });
    SubscribeToPanel();
}

void KnorrSacksUnpackingController::OnHideStart() {
    ClearSubscene();
    m_swishSack.Stop();
}

void KnorrSacksUnpackingController::ClearSubscene() {
    // Also drops a pending EventSackEmptied, so that a sack removed early isn't reported as
    // emptied.
    m_unpackingEntireSack = m_isNotificationPending = false;
    m_flyingCards = 0;
    m_cardsPositionController->ClearElements();
    m_stage->Clear();
    m_stage->ResetDepth(); // a sack may have been moving
    // TransitSack may not have reached the line that lifts the block.
    m_blockCollider->SetActive(false);
}

// ---- Sacks

engine::Handle<UnpackableSack> KnorrSacksUnpackingController::InstantiateSack(CraftingResourceType type) {
    if (type != CraftingResourceType::Material && type != CraftingResourceType::Rune) {
        BX::Core::Assert::Throw("Unknown resource type: " + base::EnumText(type));
        // PlaceCenterSack and UnpackNextSack check for this empty handle.
        return {};
    }
    const auto& source = type == CraftingResourceType::Material ? m_materialsSackPrototype : m_runesSackPrototype;
    UnpackableSack& sack = *m_stage->AddCopy(*source, *m_sackCenterPoint).Get<UnpackableSack>();
    sack.GetObject().SetLocalScale({m_centerSackScale, m_centerSackScale, m_centerSackScale});
    sack.EventUnpacked += Method<&KnorrSacksUnpackingController::OnSackUnpacked>(this);
    sack.EventPullout += Method<&KnorrSacksUnpackingController::OnSackPullout>(this);
    sack.EventEmptied += [this](UnpackableSack&) {
        // If no card is flying, NotifyIfEmptied raises the event at once. Otherwise the last card
        // to arrive does it.
        m_isNotificationPending = true;
        NotifyIfEmptied();
    };
    sack.EventClicked += [this](UnpackableSack&) { m_swishSack.Stop(); };
    m_cardsPositionController->CreateCurve(); // for the cards from this sack
    sack.StartIdle();
    return sack;
}

void KnorrSacksUnpackingController::PlaceCenterSack(CraftingResourceType type) {
    ClearSubscene();
    m_currentlyUnpackedSack = InstantiateSack(type);
    if (m_currentlyUnpackedSack) m_currentlyUnpackedSack->SetCurrentState(SackState::Packed);
}

void KnorrSacksUnpackingController::UnpackNextSack(CraftingResourceType type) {
    ClearSubscene();
    m_currentlyUnpackedSack = InstantiateSack(type);
    if (!m_currentlyUnpackedSack) return;
    // InstantiateSack puts the sack in the middle, so it has to be moved to the header before the
    // flight starts.
    m_currentlyUnpackedSack->GetObject().SetPosition(GetHeaderPosition(type));
    m_unpackOne.TryPlay(*this);
    m_stage->Play(TransitSack(m_currentlyUnpackedSack));
}

StageTransform KnorrSacksUnpackingController::Center() const {
    return {m_sackCenterPoint->Position(), m_sackCenterPoint->Rotation(), m_centerSackScale};
}

/// Converts the position between the cameras of the header and of the stage. Without a header, the sack starts in the
/// middle.
Vector3f KnorrSacksUnpackingController::GetHeaderPosition(CraftingResourceType type) const {
    const Vector3f center = m_sackCenterPoint->Position();
    const HeaderPanel* const header = HeaderPanel::Current();
    if (!header) return center;
    const auto& sackButton =
        type == CraftingResourceType::Rune ? header->GetRunePackagesPosition() : header->GetMaterialPackagesPosition();
    Vector3f point = sackButton->GetInParents<::Panel>(engine::Inactive::Included)
                         ->Camera()
                         ->WorldToViewport(sackButton->Position());
    // The depth seen by the header's camera doesn't fit the stage's camera, so the depth of the
    // middle replaces it. A header point of (0.8, 0.95, 12) with the middle at depth 5 becomes
    // (0.8, 0.95, 5), and the sack starts at the depth of its target.
    point.Z = m_stage->Camera()->WorldToViewport(center).Z;
    return m_stage->Camera()->ViewportToWorld(point);
}

engine::Routine<> KnorrSacksUnpackingController::TransitSack(engine::Handle<UnpackableSack> sack) {
    m_blockCollider->SetActive(true);
    m_stage->SetDepth(DepthBeforeHeader);
    // Runs alongside the flight, because the depth is reset at its own time and not on arrival.
    m_stage->Play(ResetDepthLater());
    co_await GlideTo(sack->GetObject(), Center(), m_transitionCurve);
    m_blockCollider->SetActive(false);
    // UnpackEntireSack calls Unpack just in this state, so it is set after the arrival.
    sack->SetCurrentState(SackState::Packed);
    m_unpackOne.Stop();
    m_swishSack.TryPlay(*this);
}

engine::Routine<> KnorrSacksUnpackingController::ResetDepthLater() {
    // With a fraction of 0.25 and a curve whose last key is at 0.8, the depth is reset after 0.2.
    const double end = engine::Time::SinceStart() + m_depthResetTime * m_transitionCurve.Last().Time;
    while (engine::Time::SinceStart() < end) co_await engine::NextFrame();
    m_stage->ResetDepth();
}

// ---- Contents

void KnorrSacksUnpackingController::UnpackEntireSack(int32_t count) {
    if (!m_currentlyUnpackedSack) return;
    // Set before the state is checked, because it matters later too: if the sack is still waiting
    // for its contents, this method returns below, and the Pullout in OnAnswer then takes out
    // everything.
    m_unpackingEntireSack = true;
    m_unpackAll.TryPlay(*this);
    if (m_currentlyUnpackedSack->CurrentState() == SackState::Unpacked) return m_currentlyUnpackedSack->Pullout();
    if (m_currentlyUnpackedSack->CurrentState() != SackState::Packed) return;
    m_swishSack.Stop();
    m_currentlyUnpackedSack->Unpack(count);
}

void KnorrSacksUnpackingController::OnSackUnpacked(UnpackableSack& sack, int32_t count) {
    // The action goes first, because EventSackUnpackingStarted promises its listeners that the
    // host has been notified.
    PlayerActions::UnpackResourcesSacks(sack.CraftingResourceType(), count);
    EventSackUnpackingStarted.SafeInvoke();
}

/// Fills the waiting sack. If there is none any more, does nothing, because the player already owns the contents.
template <class Sack> void KnorrSacksUnpackingController::OnAnswer(const auto& contents) {
    // The cast also filters by type, so runes don't end up in a materials sack. The state check
    // ignores a late answer if the sack has been replaced by one that is still closed.
    auto* const sack = dynamic_cast<Sack*>(m_currentlyUnpackedSack.Get());
    if (!sack || sack->CurrentState() != SackState::WaitForUnpack) return;
    sack->SetContents(contents);
    if (sack->CurrentState() == SackState::Unpacked) sack->Pullout();
}

void KnorrSacksUnpackingController::OnSackPullout(UnpackableSack& sack) {
    // Takes out one card, or with m_unpackingEntireSack one after another within this call, until
    // the sack is no longer Unpacked. UnpackEntireSack has already played a sound for that case,
    // so the one for a single card is left out.
    do PullOutCard(sack);
    while (m_unpackingEntireSack && sack.CurrentState() == SackState::Unpacked);
    if (!m_unpackingEntireSack) m_unpackOne.TryPlay(*this);
}

void KnorrSacksUnpackingController::PullOutCard(UnpackableSack& sack) {
    auto& card = *m_stage->AddCopy(*m_resourceCardPrototype, *m_cardsSpawnPoint).Get<UnpackedResourceCard>();
    card.GetObject().SetLocalScale({m_cardSpawnScale, m_cardSpawnScale, m_cardSpawnScale});
    // Subscribing and counting come before InsertElement, so that the card's arrival can't be
    // missed or counted too early.
    card.EventStopMoving += Method<&KnorrSacksUnpackingController::OnStopMoving>(this);
    ++m_flyingCards;
    m_cardsPositionController->InsertElement(card);
    sack.PullRandomInto(card); // last, because it may raise EventEmptied, which has to wait for this card
}

void KnorrSacksUnpackingController::OnStopMoving(UnpackedResourceCard& card) {
    // Each card counts once: if it moves and stops again, it must not lower m_flyingCards a second
    // time.
    card.EventStopMoving -= Method<&KnorrSacksUnpackingController::OnStopMoving>(this);
    // When many cards land close together, the sound for the whole sack isn't restarted while it
    // is still playing.
    if (!m_unpackingEntireSack)
        m_unpackOneCompleted.TryPlay(*this);
    else if (!m_unpackAllCompleted.IsPlaying())
        m_unpackAllCompleted.TryPlay(*this);
    --m_flyingCards;
    NotifyIfEmptied();
}

/// Waits until all cards have arrived, so that the player sees them before they can continue.
void KnorrSacksUnpackingController::NotifyIfEmptied() {
    // The exchange is evaluated only when no card is flying, so the flag survives until then. If
    // the sack is empty with 3 cards in flight, the count goes to 2, 1 and 0, and the third
    // arrival raises the event. The flag is cleared before that, so the sack is reported once.
    if (m_flyingCards == 0 && std::exchange(m_isNotificationPending, false)) EventSackEmptied.SafeInvoke();
}
