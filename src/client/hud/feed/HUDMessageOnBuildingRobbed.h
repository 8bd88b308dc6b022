#pragma once

#include "app/effects/EffectManager.h"
#include "client/hud/feed/HUDMessage.h"
#include "ui/places/BezierCurve.h"

/// Shows how much of one resource a robbery has brought so far. Hidden until it first reaches its place.
class HUDSubmessageRobbedGood final : public UIBehaviourBase {
public:
    int32_t Count = 0;
    int32_t CardBonus = 0; ///< from cards, and not included in Count

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    ::RobbedGoodType RobbedGoodType() const noexcept { return m_robbedGoodType; }
    void SetRobbedGood(::RobbedGoodType type, int32_t count, int32_t cardBonus);
    void UpdateCount(int32_t count, int32_t cardBonus);
    void UpdateDisplay();
    void PlayCountChangeEffect();
    void MoveTo(Vector3f position) { m_targetPosition = position; }
    RECORD(HUDSubmessageRobbedGood)

private:
    engine::Handle<engine::SceneObject> m_dummy; // the parent of everything visible
    engine::Handle<engine::Image> m_icon;
    engine::Handle<ZRText> m_text;
    std::string m_countChangeEffectName;
    engine::Handle<engine::SceneObject> m_countChangeEffectTag;
    float m_positionChangeSpeed = 6; // units per second
    engine::Color m_cardBonusColor{1, 235 / 255.0f, 4 / 255.0f, 1};

    ::RobbedGoodType m_robbedGoodType{};
    EffectManager::Reference m_countChangeEffect;
    Vector3f m_targetPosition;
};

/// Shows the loot of a building piece by piece, as if it was being found at that moment.
class HUDMessageOnBuildingRobbed final : public HUDMessage {
public:
    void OnDeInit() override;
    void Tick() override;
    void SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) override;

    /// A part of a resource, and when it is shown, in seconds after the start of the message.
    struct RobbedGoodSubmessage {
        ::RobbedGoodType RobbedGoodType{};
        int32_t Count = 0, CardBonus = 0;
        float ShowTime = 0;
    };
    /// Divides the goods into random parts, and sorts them by time. The valor isn't divided, and comes last.
    static BXList<RobbedGoodSubmessage> DivideGoods(const BXDictionary<::RobbedGoodType, RobbedGoodAmount>& goods,
                                                    int32_t pieceLimit, float firstTime, float lastTime);
    RECORD(HUDMessageOnBuildingRobbed)

private:
    void Reveal(const RobbedGoodSubmessage& piece);
    void PlaceCounters();

    base::Ref<engine::SceneObject> m_submessagePrototype;
    engine::Handle<BezierCurve> m_submessagesPositionsCurve;
    SoundItem m_successfulRobSound;
    int32_t m_maxGoodsFractionsCount = 8; // exclusive

    BXList<RobbedGoodSubmessage> m_robbedGoodsSubmessages;         // still to be shown
    BXList<engine::Handle<HUDSubmessageRobbedGood>> m_submessages; // the counters on the screen
};
