/*
 * Flies one graphic effect per target along a chain: from the staff to the first target, then from
 * each target to the next. An activation of the area effect resets the list of spirits to one null
 * entry per target and stores the start position. Tick then starts each spirit after its target's
 * StartTime and moves it until the target counts as reached. One of the two renderers also follows
 * changes of weapon, while the other handles targets that were there before its Init.
 */
#include "base/Describe.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/characters/effects/CharacterEffectRendererAnimated.h"
#include "game/battle/session/TimeManager.h"
#include "game/effects/kinds/Spirits.h"

// Spirits that fly from a staff to one target after another.

template <class Base> class SpiritFlights : public Base {
public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        Base::Init(effect, renderer);
        this->m_subscriptions.Add(Spirits().EventAreaEffectActivated,
                                  Method<&SpiritFlights::OnAreaEffectActivated>(this));
    }
    void DeInit() override {
        _visualSpirits.clear();
        Base::DeInit();
    }
    void Tick() override {
        Base::Tick();
        // Spirits and targets are matched by index, so after a change of count nothing moves until
        // the next activation fills the list anew.
        const auto& targets = Spirits().AffectedTargets;
        // The targets may have changed since the spirits were sent.
        if (_visualSpirits.size() != size_t(targets.Count())) return;
        for (int32_t i = 0; i < targets.Count(); i++)
            if (!targets[i].IsReached && TimeManager::BattleHostTime() > targets[i].StartTime) Move(i);
    }

protected:
    using View = engine::Handle<WeaponRenderer>;

    virtual void OnAreaEffectActivated(CharacterEffectArea& area) {
        _visualSpirits.assign(size_t(Spirits().AffectedTargets.Count()), nullptr);
        // Stored once, so the path of the first spirit doesn't swing with the staff. Without a
        // tag, the owner's position serves.
        _sourcePosition = _staffTag ? _staffTag->Position() : area.Owner()->Position();
    }
    CharacterEffectSpirit& Spirits() const { return *this->template GetCharacterEffect<CharacterEffectSpirit>(); }
    /// Prefers the right hand.
    void FindStaffTag() {
        // Cleared first, so a character without a tagged weapon isn't left with the tag of an
        // earlier one.
        _staffTag = nullptr;
        for (const View& weapon : {this->CharacterRenderer->RightWeapon(), this->CharacterRenderer->LeftWeapon()})
            if (!_staffTag && weapon && !weapon->EffectTags().empty()) _staffTag = weapon->EffectTags()[0];
    }

    GraphicEffect _spiritEffect;
    float _spiritFlyHeight = 5;
    float _spiritDeviation = 0.5f; // to each side
    int32_t _deviationLoopCount = 3;
    GraphicEffect::Tag _staffTag;

private:
    struct Pose {
        Vector3f Position;
        Quaternion Rotation;
    };

    static base::Ptr<::CharacterRenderer> RendererOf(const ITarget& target) {
        return CharactersRenderer::Instance()->GetRenderer<::CharacterRenderer>(target);
    }
    static Vector3f PositionOf(const ITarget& target) {
        const auto renderer = RendererOf(target);
        return renderer && renderer->TagTarget ? renderer->TagTarget->Position() : target.Position();
    }

    void Move(int32_t index) {
        const CharacterEffectSpirit::AffectedTarget& target = Spirits().AffectedTargets[index];
        GraphicEffect::PlayedEffect& spirit = _visualSpirits[size_t(index)];
        const auto [position, rotation] = PoseOf(index, target);
        if (!spirit) {
            const auto targetRenderer = RendererOf(*target.Target);
            // Either end in view is enough. Otherwise the entry stays null and the next tick tries
            // again, so a spirit can appear in the middle of its flight.
            if (!this->IsVisible() && !(targetRenderer && targetRenderer->IsRenderVisible())) return;
            const auto played = _spiritEffect.PlayEffectInPos(position, rotation);
            // Once set, the entry stays until the next activation or DeInit, so a spirit whose
            // graphic effect ends early isn't started again.
            if (played && played->IsValid()) spirit = played;
        } else if (spirit->IsValid()) {
            engine::SceneObject& object = spirit->Source()->GetObject();
            object.SetPosition(position);
            object.SetRotation(rotation);
        }
    }

    /// Where the spirit is now. It flies in an arc, and sways from side to side.
    Pose PoseOf(int32_t index, const CharacterEffectSpirit::AffectedTarget& target) const {
        // With a StartTime of 10, a travel time of 2 and a host time of 11, t is 0.5. The clamp
        // holds a late spirit at its target.
        const float t =
            Mathf::Clamp01((TimeManager::BattleHostTime() - target.StartTime) / Spirits().SpiritTravelTime());
        const Vector3f from = index == 0 ? _sourcePosition : PositionOf(*Spirits().AffectedTargets[index - 1].Target);
        const Vector3f to = PositionOf(*target.Target), rise = Vector3f::up * _spiritFlyHeight;
        const float rest = 1 - t;
        // A cubic Bezier curve whose two inner points lie above the ends. Halfway, the weights are
        // 1/8, 3/8, 3/8 and 1/8, so a fly height of 5 lifts the spirit by 3.75.
        const Vector3f curve = from * (rest * rest * rest) + (from + rise) * (3 * t * rest * rest) +
                               (to + rise) * (3 * t * t * rest) + to * (t * t * t);
        const Quaternion rotation = Quaternion::LookRotation(to - from);
        // A whole number of half waves, so the sway is zero at both ends. With 3 loops and a
        // deviation of 0.5, it is 0.5 to the right at t = 1/6 and 0.5 to the left at t = 1/2.
        const float sway = std::sin(t * std::numbers::pi_v<float> * float(_deviationLoopCount)) * _spiritDeviation;
        return {curve + rotation * Vector3f::right * sway, rotation};
    }

    Vector3f _sourcePosition;
    std::vector<GraphicEffect::PlayedEffect> _visualSpirits; // one per target; null until the spirit starts
};

/// Spirits that a character sends at regular intervals.
class CharacterEffectRendererSpirit final : public SpiritFlights<CharacterEffectRenderer> {
    GraphicEffect _activationEffect;

    Slots GetSlots() override {
        FindStaffTag();
        return {{_spiritEffect, OwnTags, Never}, {_activationEffect, Added, Never}};
    }
    void UpdateWeaponTags() {
        FindStaffTag();
        // The tags are rebuilt from both hands; without clearing, those of a removed weapon would
        // stay and the others would be doubled.
        _activationEffect.EffectTags().Clear();
        for (const View& weapon : {CharacterRenderer->RightWeapon(), CharacterRenderer->LeftWeapon()})
            AddTagsOf(weapon, _activationEffect);
    }
    void OnAttachWeapon(CharacterHuman&, Weapon&, bool) { UpdateWeaponTags(); }
    void OnAreaEffectActivated(CharacterEffectArea& area) override {
        if (IsVisible() && Spirits().HasTargetsNearby()) _activationEffect.PlayAllEffects();
        SpiritFlights::OnAreaEffectActivated(area);
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        SpiritFlights::Init(effect, renderer);
        UpdateWeaponTags();
        m_subscriptions.Add(renderer.Character().EventAttachWeapon,
                            Method<&CharacterEffectRendererSpirit::OnAttachWeapon>(this));
    }
    RECORD(CharacterEffectRendererSpirit)
};
// SpiritFlights has no description of its own, so its fields are listed here, and the base named
// is the one above it.
DESCRIBE(CharacterEffectRendererSpirit, Base<CharacterEffectRenderer>, _spiritEffect, _activationEffect,
         _spiritFlyHeight, _spiritDeviation, _deviationLoopCount)

/// Spirits that an ability sends once. The ability lasts until they have arrived.
class CharacterEffectRendererValiantSpirit final : public SpiritFlights<CharacterEffectRendererAnimated> {
    GraphicEffect _castEffect;

    Slots GetSlots() override {
        FindStaffTag();
        if (_staffTag) _castEffect.EffectTags().Add(_staffTag);
        return {{_spiritEffect, OwnTags, Never, InPlace, Keep}, {_castEffect, Added, TaskStart}};
    }

public:
    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override {
        SpiritFlights::Init(effect, renderer);
        // The targets may be there before the subscription. Without this call the list of spirits
        // would stay empty until another activation, and Tick would return early.
        if (!Spirits().AffectedTargets.empty()) OnAreaEffectActivated(Spirits());
    }
    RECORD(CharacterEffectRendererValiantSpirit)
};
DESCRIBE(CharacterEffectRendererValiantSpirit, Base<CharacterEffectRendererAnimated>, _spiritEffect, _castEffect,
         _spiritFlyHeight, _spiritDeviation, _deviationLoopCount)
