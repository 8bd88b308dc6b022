#pragma once

#include "screens/shared/rewards/RewardLook.h"
#include "screens/shared/stage/Stage.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/navigation/Navigable.h"
#include "ui/places/BezierCurve.h"

// Shows the contents of sacks and chests as a fan of cards in front of a Stage's camera:
//
//     auto& card = *m_stage->AddCopy(*m_card, *m_sack).Get<UnpackedResourceCard>();
//     card.SetInfo(material);
//     m_cards->InsertElement(card);

namespace ZR_Client::UI::Village {

/// A card of the fan. Its template is `templates/ui/resource_card`.
class UnpackedResourceCard final : public UIBehaviourBase {
public:
    /// Inactive: the player could have the extra count, but doesn't get it.
    INNER_ENUM(ExtraCountDisplayMode, int32_t, None, Inactive, Active)

    ActionNative<UnpackedResourceCard&> EventClick; ///< invoked as soon as the card is touched
    ActionNative<UnpackedResourceCard&> EventRelease, EventStopMoving;
    int32_t Count = 0;
    int32_t ExtraCount = 0; ///< a bonus, shown after the count

    void OnInit() override;

    void SetInfo(const ZR_Core::MaterialDesc& material);
    void SetInfo(const ZR_Core::RuneDesc& rune);
    void SetInfo(ResourceType money, int32_t count);
    void SetMaterialSacksInfo(int32_t count);
    void SeRuneSacksInfo(int32_t count);

    ExtraCountDisplayMode DisplayMode() const noexcept { return m_displayMode; }
    void SetDisplayMode(ExtraCountDisplayMode mode);
    /// Call this after changing the counts.
    void RefreshCount();

    /// Moves the card smoothly. Replaces the current movement.
    void MoveTo(const StageTransform& transform, const engine::Curve& curve);
    RECORD(UnpackedResourceCard)

private:
    void Show(RewardLook look, int32_t count);
    void SetSacksInfo(const std::string& picture, int32_t count);
    void EnableEffect(int32_t index) const;
    engine::Routine<> Glide(StageTransform transform, engine::Curve curve);

    engine::Handle<ItemView> m_view;
    BXList<engine::Handle<engine::SceneObject>> m_effects; // by quality; silver uses the second, gold the third

    RewardLook m_look;
    ExtraCountDisplayMode m_displayMode{};
    engine::RoutineHandle m_glide;
};

/// Arranges the cards along a curve, with the selected one in front. Players rotate the fan by dragging any card, or
/// tap a card to move it to the middle.
class UnpackedResourceCardsPositionController final : public UIBehaviourBase {
public:
    using Card = engine::Handle<UnpackedResourceCard>;

    void Tick() override;

    /// Chooses new random positions for the cards. Call this before adding the first card of each fan.
    void CreateCurve();
    /// Adds the card in the middle.
    void InsertElement(UnpackedResourceCard& card);
    /// Removes the cards from the fan. The stage destroys them.
    void ClearElements();
    const BXList<Card>& Elements() const noexcept { return m_elements; }
    int32_t CountCards() const noexcept { return m_elements.Count(); }
    /// The card in front, or null.
    const Card& SelectedCard() const noexcept { return m_selectedCard; }
    RECORD(UnpackedResourceCardsPositionController)

private:
    struct PointInfo {
        Vector3f Position, SelectedPosition;
        Quaternion Rotation;
    };

    int32_t GetTurnedCount() const { return int32_t(m_offset); }
    const PointInfo& GetSlot(int32_t card) const;
    void RepositionElements();
    void MoveTo(UnpackedResourceCard& card, Vector3f position, Quaternion rotation, const engine::Curve& curve) const;
    void OnCardClick(UnpackedResourceCard& card);
    void OnCardRelease(UnpackedResourceCard& card);

    // Set by designers.
    engine::Handle<BezierCurve> m_positionsCurve;
    engine::Handle<engine::SceneObject> m_lookToPoint;        // the fan's pivot, where the cards' lower ends point
    engine::Handle<engine::SceneObject> m_cameraPosition;     // null for the stage's camera
    engine::Curve m_repositioningCurve, m_cardSelectionCurve; // for the movement of all cards, and of the selected one
    Vector2f m_randomOffsetRange{0, 0.15f};
    float m_randomRotationAngle = 10;  // in degrees
    float m_heightStep = 0.01f;        // the additional distance of each card from the camera
    int32_t m_selectedCardOffset = 20; // how much closer the selected card is, in height steps
    float m_cardTargetScale = 1;
    float m_movingSpeedCoefficient = 0; // cards per pixel

    BXList<PointInfo> m_points;
    BXList<Card> m_elements;
    Card m_selectedCard;
    Subscriptions m_cardSubscriptions;
    float m_offset = 0;                                 // how far the fan is turned, in cards
    float m_scrollingStart = 0, m_scrollingPrevPos = 0; // positions of the touch
    /// The control of the card that is being dragged.
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_currentControl;
};

/// A card as a list item.
class UnpackedResourceScrollItem final : public ZRScrollListItem {
public:
    void SetElement(const ZR_Core::MaterialDesc& material);
    void SetElement(const ZR_Core::RuneDesc& rune);
    RECORD(UnpackedResourceScrollItem)

private:
    engine::Handle<ItemView> m_view;
};

}

using ZR_Client::UI::Village::UnpackedResourceCard;
using ZR_Client::UI::Village::UnpackedResourceCardsPositionController;
using ZR_Client::UI::Village::UnpackedResourceScrollItem;
