#pragma once

#include "app/effects/EffectBehaviours.h"
#include "app/sound/SoundItem.h"
#include "screens/shared/HeaderPanel.h"

class MovableSack;

/// Lets what the player gets fly to its place in the header.
class FlyingRewards final : public UIBehaviourBase {
public:
    struct ResourceAnimationSettings {
        ::ResourceAnimationType ResourceAnimationType{};
        base::Ref<engine::SceneObject> Template; // with a ParticleLinearController
        HeaderPanel::Place Target;
        RECORD(ResourceAnimationSettings)
    };

    void Fly(const BXDictionary<ResourceAnimationType, HeaderPanel::Place>& from);
    /// The sack counts as a widget of the header until it has landed.
    void FlySack(const engine::SceneObject& source, const engine::SceneObject& spawnPoint, CraftingResourceType type,
                 int32_t amount, const HeaderPanel::Place& target);
    RECORD(FlyingRewards)

private:
    using Token = base::CancellationToken;
    using Flight = engine::Handle<ParticleLinearController>;

    Duskel::Async::Task<> Play(std::vector<std::pair<Flight, HeaderPanel::Place>> flights, Token token);
    /// Each camera sees a part of the world of its own.
    Vector3f PlaceInHeader(const engine::SceneObject& object) const;
    void OnSackMoveFinished(MovableSack& sack);
    void OnSackDeInited(UIBehaviourBase& sack);

    SoundItem _resourceAnimationSound;
    float _soundTime = 1; // seconds
    BXList<ResourceAnimationSettings> _resourceAnimationSettingses;
};
