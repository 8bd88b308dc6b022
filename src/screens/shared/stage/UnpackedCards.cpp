/*
 * Fills cards with rewards and lays them out as a fan that turns under the player's finger.
 * CreateCurve computes 24 slots; GetSlot maps a card's index and the current turn to one of them,
 * and RepositionElements sends the cards there through UnpackedResourceCard::MoveTo. Inserting,
 * tapping and dragging change m_elements or m_offset and then call RepositionElements, which also
 * picks the selected card. Touches arrive through the card's EventClick and EventRelease, and Tick
 * reads the finger in between.
 */
#include "screens/shared/stage/UnpackedCards.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "core/utils/RandomUtils.h"
#include "engine/render/ParticleSystem.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Village {

DESCRIBE(UnpackedResourceCard, Base<UIBehaviourBase>, m_view, m_effects)
DESCRIBE(UnpackedResourceCardsPositionController, Base<UIBehaviourBase>, m_positionsCurve, m_lookToPoint,
         m_cameraPosition, m_repositioningCurve, m_cardSelectionCurve, m_randomOffsetRange, m_randomRotationAngle,
         m_heightStep, m_selectedCardOffset, m_cardTargetScale, m_movingSpeedCoefficient)
DESCRIBE(UnpackedResourceScrollItem, Base<ZRScrollListItem>, m_view)

static std::string CountText(int32_t count) {
    return StringExt::SetMessageArgs(StringExt::Translate("lbl_count"),
                                     Utils::StringUtils::FormatNumberByDigitNumber3(count));
}

// ---- Card

void UnpackedResourceCard::OnInit() {
    m_subscriptions.Add(Control()->EventDown, [this] { EventClick.SafeInvoke(*this); });
    m_subscriptions.Add(Control()->EventRelease, [this] { EventRelease.SafeInvoke(*this); });
}

void UnpackedResourceCard::SetInfo(const ZR_Core::MaterialDesc& material) {
    Show(RewardLook::Of(material), material.Count);
    EnableEffect(int32_t(material.Quality));
}
void UnpackedResourceCard::SetInfo(const ZR_Core::RuneDesc& rune) {
    Show(RewardLook::Of(rune), rune.Count);
    EnableEffect(int32_t(rune.Type) - 1); // the types start at 1
}
void UnpackedResourceCard::SetInfo(ResourceType money, int32_t count) {
    Show(RewardLook::Of(money, count), count);
    EnableEffect(int32_t(money) + 1); // silver has the second effect, gold the third
}
void UnpackedResourceCard::SetMaterialSacksInfo(int32_t count) {
    SetSacksInfo(AssetPathProvider::MaterialSacksIcon(), count);
}
void UnpackedResourceCard::SeRuneSacksInfo(int32_t count) { SetSacksInfo(AssetPathProvider::RuneSacksIcon(), count); }
void UnpackedResourceCard::SetSacksInfo(const std::string& picture, int32_t count) {
    Show(RewardLook::Of(StringExt::Translate("lbl_bags_reward"), count, picture, ItemQuality::Green), count);
}

void UnpackedResourceCard::Show(RewardLook look, int32_t count) {
    m_look = std::move(look);
    Count = count;
    RefreshCount();
}

void UnpackedResourceCard::SetDisplayMode(ExtraCountDisplayMode mode) {
    m_displayMode = mode;
    RefreshCount();
}

void UnpackedResourceCard::RefreshCount() {
    using Utils::StringUtils;
    const auto& colors = UIManager::Instance().ColorSettings();
    // Rebuilt from Count each time, so repeated calls don't append the bonus twice. With
    // ExtraCount 2, a coloured "(+2)" follows the count.
    m_look.Count = CountText(Count);
    if (m_displayMode != ExtraCountDisplayMode::None)
        m_look.Count += StringUtils::GetStringColorRepresentationSdfText(m_displayMode == ExtraCountDisplayMode::Active
                                                                             ? colors.ActiveRewardColor()
                                                                             : colors.InactiveRewardColor()) +
                        "(+" + Numbers::FormatGrouped(ExtraCount) + ")</color>";
    m_view->Show(m_look);
}

void UnpackedResourceCard::EnableEffect(int32_t index) const {
    if (index >= m_effects.Count()) return;
    for (const auto& particles : m_effects[index]->GetAllInChildren<engine::ParticleSystem>(engine::Inactive::Included))
        particles->Play();
}

void UnpackedResourceCard::MoveTo(const StageTransform& transform, const engine::Curve& curve) {
    // Two glides at once would both set the card's transform. The one stopped here doesn't get to
    // invoke EventStopMoving, so the event marks completed movements.
    if (m_glide.IsRunning()) m_glide.Stop();
    m_glide = StartRoutine(Glide(transform, curve));
}

// The parameters are taken by value because the routine outlives the call to MoveTo, whose
// references may be gone by the next frame.
engine::Routine<> UnpackedResourceCard::Glide(StageTransform transform, engine::Curve curve) {
    co_await GlideTo(GetObject(), transform, std::move(curve));
    EventStopMoving.SafeInvoke(*this);
}

// ---- Fan of cards

/// Enough for a card for each type of material in each quality. There are twice as many slots, so that each card can
/// reach the middle.
static constexpr int32_t MaxCards = 12, SlotCount = 2 * MaxCards;

void UnpackedResourceCardsPositionController::CreateCurve() {
    using BX::Core::RandomUtils;
    const auto around = [](float range) { return RandomUtils::GetRandomNumber(-range, range); };
    const auto stage = GetObject().GetInParents<Stage>(engine::Inactive::Included);
    const Vector3f eye = (m_cameraPosition ? *m_cameraPosition : stage->Camera()->GetObject()).Position(),
                   hand = m_lookToPoint->Position();
    m_offset = 0;
    m_points.Clear();
    for (int32_t i = 0; i < SlotCount; ++i) {
        const float x = around(m_randomOffsetRange.X), y = around(m_randomOffsetRange.Y);
        const float angle = around(m_randomRotationAngle);
        const Vector3f pointOnCurve = m_positionsCurve->GetPosition((float(i) + 0.5f) / float(SlotCount));
        // Points away from the camera, so positive steps push a card back. Slots 10 to 14 get 2,
        // -1, 0, 1 and 2 steps.
        const Vector3f step = (pointOnCurve - eye).normalized() * m_heightStep, shift(x, y, 0);
        // The card left of the middle is nearer to the camera than the one on the right.
        const int32_t steps = i == MaxCards - 1 ? -1 : std::abs(MaxCards - i);
        const Vector3f position = pointOnCurve + step * float(steps) + shift, up = position - hand;
        // The angle between the vertical and the line from the pivot, so that the card leans
        // outwards. For up = (1, 1), atan2 gives 45 degrees and the tilt is -45. The random angle
        // is added afterwards.
        const float tilt = -std::atan2(up.X, up.Y) * 180 / std::numbers::pi_v<float>;
        // The selected position ignores the slot's own steps and lies nearer to the camera than
        // the curve: with the default values, 20 steps of 0.01 make 0.2 units.
        m_points.Add({position, pointOnCurve - step * float(m_selectedCardOffset) + shift,
                      Quaternion::AngleAxis(tilt + angle, Vector3f::forward)});
    }
}

const UnpackedResourceCardsPositionController::PointInfo&
UnpackedResourceCardsPositionController::GetSlot(int32_t card) const {
    // Slot 12 is the middle. With 5 cards and no turn, card 2 gets 2 + 0 + 12 - 2 = 12, while
    // cards 0 and 4 get 10 and 14. A turn of 1 brings card 1 to slot 12. With more than 12 cards,
    // the clamp can put several into an end slot.
    return m_points[std::clamp(card + GetTurnedCount() + MaxCards - CountCards() / 2, 0, SlotCount - 1)];
}

void UnpackedResourceCardsPositionController::InsertElement(UnpackedResourceCard& card) {
    const int32_t count = CountCards();
    // With 3 cards the new one gets index 2, which is also the middle (4 / 2) of the 4 cards
    // afterwards. So while the fan isn't turned, a new card is selected at once.
    m_elements.Insert(count / 2 + count % 2, card);
    card.GetObject().SetParent(m_positionsCurve->GetObject(), engine::Keep::WorldTransform);
    RepositionElements();
    m_cardSubscriptions.Add(card.EventClick, Method<&UnpackedResourceCardsPositionController::OnCardClick>(this));
    m_cardSubscriptions.Add(card.EventRelease, Method<&UnpackedResourceCardsPositionController::OnCardRelease>(this));
}

void UnpackedResourceCardsPositionController::ClearElements() {
    m_cardSubscriptions.Clear();
    m_elements.Clear();
    m_selectedCard = nullptr;
    // Otherwise Tick would go on reading the control of a card that is no longer in the fan.
    m_currentControl = nullptr;
    m_offset = 0;
}

void UnpackedResourceCardsPositionController::MoveTo(UnpackedResourceCard& card, Vector3f position, Quaternion rotation,
                                                     const engine::Curve& curve) const {
    card.MoveTo({position, rotation, m_cardTargetScale}, curve);
}

void UnpackedResourceCardsPositionController::RepositionElements() {
    // Needs at least one card, or the clamp's upper bound is below 0.
    const int32_t middle = std::clamp(CountCards() / 2 - GetTurnedCount(), 0, CountCards() - 1);
    const Card previousCard = std::exchange(m_selectedCard, m_elements[middle]);
    for (int32_t i = 0; i < CountCards(); ++i) {
        const PointInfo& slot = GetSlot(i);
        if (i != middle)
            MoveTo(*m_elements[i], slot.Position, slot.Rotation,
                   m_elements[i] == previousCard ? m_cardSelectionCurve : m_repositioningCurve);
    }
    const PointInfo& front = m_points[MaxCards];
    MoveTo(*m_selectedCard, front.SelectedPosition, front.Rotation, m_cardSelectionCurve);
}

// ---- Input

void UnpackedResourceCardsPositionController::OnCardClick(UnpackedResourceCard& card) {
    m_currentControl = card.Control();
    m_scrollingStart = m_scrollingPrevPos = m_currentControl->Touch.ScreenPosition.X;
}

void UnpackedResourceCardsPositionController::OnCardRelease(UnpackedResourceCard& card) {
    m_currentControl = nullptr;
    constexpr float MaxTapDistance = 10; // in pixels; a longer movement rotates the fan
    if (std::abs(m_scrollingPrevPos - m_scrollingStart) > MaxTapDistance || m_selectedCard == Card(card)) return;
    // With 5 cards, tapping the last one gives 2 - 4 = -2, and RepositionElements then finds 2 + 2
    // = 4 as the middle. A fraction left from dragging is dropped.
    m_offset = float(CountCards() / 2 - m_elements.IndexOf(card));
    RepositionElements();
}

/// Turns the fan with the finger, until the last card on either side has reached the middle.
void UnpackedResourceCardsPositionController::Tick() {
    if (!m_currentControl) return;
    const float x = m_currentControl->Touch.ScreenPosition.X;
    const float offset = m_offset + (x - std::exchange(m_scrollingPrevPos, x)) * m_movingSpeedCoefficient;
    const int32_t count = CountCards();
    // With 5 cards the offset stays between -3 and just below 3. Beyond a limit only
    // m_scrollingPrevPos advances, so the fan responds at once when the finger turns back.
    if (offset >= float(count / 2 + 1) || offset < -float((count + 1) / 2)) return;
    const int32_t previousTurnedCount = GetTurnedCount();
    m_offset = offset;
    // The cards move only when the whole number changes; otherwise each frame of a drag would
    // restart their glides.
    if (GetTurnedCount() != previousTurnedCount) RepositionElements();
}

// ---- List item

void UnpackedResourceScrollItem::SetElement(const ZR_Core::MaterialDesc& material) {
    m_view->Show(RewardLook::Of(material, CountText(material.Count)));
}
void UnpackedResourceScrollItem::SetElement(const ZR_Core::RuneDesc& rune) {
    m_view->Show(RewardLook::Of(rune, CountText(rune.Count)));
}

}
