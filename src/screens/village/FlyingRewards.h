#pragma once

#include "app/effects/EffectBehaviours.h"
#include "app/sound/SoundItem.h"
#include "screens/shared/HeaderPanel.h"

class MovableSack;

/// Animates new rewards flying to their places in the header.
class FlyingRewards final : public UIBehaviourBase {
public:
    struct ResourceAnimationSettings {
        ::ResourceAnimationType ResourceAnimationType{};
        base::Ref<engine::SceneObject> Template; // has a ParticleLinearController
        HeaderPanel::ObjectHandle Target;
        RECORD(ResourceAnimationSettings)
    };

    void Fly(const BXDictionary<ResourceAnimationType, HeaderPanel::ObjectHandle>& from);
    /// Moves a copy of `original` from `spawnPoint` to `target`.
    void FlySack(const engine::SceneObject& original, const engine::SceneObject& spawnPoint, CraftingResourceType type,
                 int32_t amount, const HeaderPanel::ObjectHandle& target);
    RECORD(FlyingRewards)

private:
    using Token = base::CancellationToken;
    using FlyingEffect = engine::Handle<ParticleLinearController>;

    Duskel::Async::Task<> Play(std::vector<std::pair<FlyingEffect, HeaderPanel::ObjectHandle>> flights, Token token);
    /// Returns the position in front of the header's camera that appears at the same point of the screen as the object.
    Vector3f ToHeaderView(const engine::SceneObject& object) const;
    void OnSackMoveFinished(MovableSack& sack);
    void OnSackDeInited(UIBehaviourBase& sack);

    SoundItem _resourceAnimationSound;
    float _soundTime = 1; // the sound stops after this many seconds
    BXList<ResourceAnimationSettings> _resourceAnimationSettingses;
};
