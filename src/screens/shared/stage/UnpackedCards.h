#pragma once

#include "screens/shared/rewards/RewardLook.h"
#include "screens/shared/stage/Stage.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/navigation/Navigable.h"
#include "ui/places/BezierCurve.h"

// What comes out of sacks and chests lies as a fan of cards before the camera of a Stage:
//
//     auto& card = m_stage->Put(*m_card, *m_sack).Get<UnpackedResourceCard>();
//     card.SetInfo(material);
//     m_cards->InsertElement(card);

namespace ZR_Client::UI::Village {

/// One of them. Its template is `templates/ui/resource_card`.
class UnpackedResourceCard final : public UIBehaviourBase {
public:
    INNER_ENUM(ExtraCountDisplayMode, int32_t, None, Inactive, Active)

    ActionNative<UnpackedResourceCard&> EventClick; ///< as soon as a finger is on it
    ActionNative<UnpackedResourceCard&> EventRelease, EventStopMoving;
    int32_t Count = 0;
    int32_t ExtraCount = 0; ///< a bonus, which stands behind the count

    void OnInit() override;

    void SetInfo(const ZR_Core::MaterialDesc& material);
    void SetInfo(const ZR_Core::RuneDesc& rune);
    void SetInfo(ResourceType money, int32_t count);
    void SetMaterialSacksInfo(int32_t count);
    void SeRuneSacksInfo(int32_t count);

    ExtraCountDisplayMode DisplayMode() const noexcept { return m_displayMode; }
    void SetDisplayMode(ExtraCountDisplayMode mode);
    /// Called after the counts have changed.
    void RefreshCount();

    /// Sends the card there, in place of where it is going now.
    void MoveTo(const StagePlace& place, const engine::Curve& way);
    RECORD(UnpackedResourceCard)

private:
    void Show(RewardLook look, int32_t count);
    void SetSacksInfo(const std::string& picture, int32_t count);
    void EnableEffect(int32_t index) const;
    engine::Routine<> Glide(StagePlace place, engine::Curve way);

    engine::Handle<ItemView> m_view;
    BXList<engine::Handle<engine::SceneObject>> m_effects; // by quality; for money the same that fits

    RewardLook m_look;
    ExtraCountDisplayMode m_displayMode{};
    engine::RoutineHandle m_glide;
};

/// Lays the cards along a curve, the middle one before the others. Fingers turn the fan by any card, and who only
/// presses one gets it into the middle.
class UnpackedResourceCardsPositionController final : public UIBehaviourBase {
public:
    using Card = engine::Handle<UnpackedResourceCard>;

    void Tick() override;

    /// Before the first card, and before others come: no two fans lie the same way.
    void CreateCurve();
    /// Into the middle.
    void InsertElement(UnpackedResourceCard& card);
    /// The stage takes them away.
    void ClearElements();
    const BXList<Card>& Elements() const noexcept { return m_elements; }
    int32_t CountCards() const noexcept { return m_elements.Count(); }
    /// The one before the others, or none.
    const Card& SelectedCard() const noexcept { return m_selectedCard; }
    RECORD(UnpackedResourceCardsPositionController)

private:
    struct PointInfo {
        Vector3f Position, SelectedPosition;
        Quaternion Rotation;
    };

    int32_t Turned() const { return int32_t(m_offset); }
    const PointInfo& PlaceOf(int32_t card) const;
    void RepositionElements();
    void MoveTo(UnpackedResourceCard& card, Vector3f position, Quaternion rotation, const engine::Curve& way) const;
    void OnCardClick(UnpackedResourceCard& card);
    void OnCardRelease(UnpackedResourceCard& card);

    // What designers set.
    engine::Handle<BezierCurve> m_positionsCurve;
    engine::Handle<engine::SceneObject> m_lookToPoint;        // the hand that holds the fan
    engine::Handle<engine::SceneObject> m_cameraPosition;     // none: that of the stage
    engine::Curve m_repositioningCurve, m_cardSelectionCurve; // how cards go to their places, and the middle one to its
    Vector2f m_randomOffsetRange{0, 0.15f};
    float m_randomRotationAngle = 10;  // degrees
    float m_heightStep = 0.01f;        // how much farther off each card lies than the one before it
    int32_t m_selectedCardOffset = 20; // steps of the middle one to the camera
    float m_cardTargetScale = 1;
    float m_movingSpeedCoefficient = 0; // cards for a pixel

    BXList<PointInfo> m_points;
    BXList<Card> m_elements;
    Card m_selectedCard;
    Subscriptions m_cardSubscriptions;
    float m_offset = 0;                                 // how many cards the fan is turned by
    float m_scrollingStart = 0, m_scrollingPrevPos = 0; // of the finger
    /// Of the card that a finger holds.
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_currentControl;
};

/// The same in a list.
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
