/*
 * Animates rewards on their way to the header, in two ways. Fly creates an effect for each kind of
 * resource and leaves them to Play, a background task that waits for their arrival and destroys
 * them. FlySack has no task; the sack's own events lead to its removal. Both convert start
 * positions with ToHeaderView, because the rewards may lie on screens with another camera.
 */
#include "screens/village/FlyingRewards.h"

#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "engine/template/Instantiate.h"
#include "screens/village/MovableSack.h"
#include "ui/panels/PanelExtentions.h"

using Duskel::Async::Task;
using engine::Handle;
using engine::SceneObject;

DESCRIBE(FlyingRewards::ResourceAnimationSettings, ResourceAnimationType, Template, Target)
DESCRIBE(FlyingRewards, Base<UIBehaviourBase>, _resourceAnimationSound, _soundTime, _resourceAnimationSettingses)

Vector3f FlyingRewards::ToHeaderView(const SceneObject& object) const {
    const auto screen = object.GetInParents<::Panel>(engine::Inactive::Included);
    // Without a camera to convert from, the position is used as it is.
    if (!screen || !screen->Camera()) return object.Position();
    // Goes through viewport coordinates: an object in the middle of its own camera's view, at
    // (0.5, 0.5), ends up in the middle of the header's.
    return Panel()->Camera()->ViewportToWorld(screen->Camera()->WorldToViewport(object.Position()));
}

// ---- Resources

void FlyingRewards::Fly(const BXDictionary<ResourceAnimationType, HeaderPanel::ObjectHandle>& from) {
    std::vector<std::pair<FlyingEffect, HeaderPanel::ObjectHandle>> flights;
    for (const auto& [kind, start] : from) {
        const auto* settings =
            _resourceAnimationSettingses.Find([&](const auto& entry) { return entry.ResourceAnimationType == kind; });
        // Kinds without settings or without a starting object are skipped.
        if (!settings || !start) continue;
        SceneObject& flight = engine::Instantiate(*settings->Template, {.Position = ToHeaderView(*start)});
        flights.emplace_back(flight.Get<ParticleLinearController>(), settings->Target);
    }
    PanelExtentions::ProcessBackgroundTaskAsync(
        *Panel(), [=, self = Handle(*this)](Token token) { return self->Play(flights, std::move(token)); });
}

Task<> FlyingRewards::Play(std::vector<std::pair<FlyingEffect, HeaderPanel::ObjectHandle>> flights, Token token) {
    std::exception_ptr error;
    try {
        std::vector<Task<>> arrivals;
        for (const auto& [flight, target] : flights) arrivals.push_back(flight->MoveTo(target, token));
        _resourceAnimationSound.TryPlay(*this);
        // The setting is in seconds, so 1.5 becomes 1500 ms.
        co_await Duskel::Async::Delay(std::chrono::milliseconds(int32_t(_soundTime * 1000)), token);
        _resourceAnimationSound.Stop();
        for (auto& arrival : arrivals) co_await std::move(arrival);
    } catch (...) {
        // Keeps the error, which may be a cancellation, so that the effects are destroyed and the
        // sound stopped before it is passed on.
        error = std::current_exception();
    }
    for (const auto& [flight, target] : flights)
        if (flight) engine::Destroy(flight->GetObject());
    _resourceAnimationSound.Stop();
    if (error) std::rethrow_exception(error);
}

// ---- Sacks

void FlyingRewards::FlySack(const SceneObject& original, const SceneObject& spawnPoint, CraftingResourceType type,
                            int32_t amount, const HeaderPanel::ObjectHandle& target) {
    // The copy becomes a sibling of the target, so the target must exist.
    SceneObject& object = engine::Instantiate(
        original,
        {.Parent = target->Parent(), .Position = ToHeaderView(spawnPoint), .Rotation = spawnPoint.Rotation()});
    object.SetActive(true);
    MovableSack& sack = *object.Get<MovableSack>();
    Panel()->AddBehaviours(object);
    sack.SetResource(type, amount);
    // Subscribed before the move starts, so that its end can't be missed.
    sack.EventMoveFinished += Method<&FlyingRewards::OnSackMoveFinished>(this);
    sack.MoveTo(target);
}

void FlyingRewards::OnSackMoveFinished(MovableSack& sack) {
    sack.EventMoveFinished -= Method<&FlyingRewards::OnSackMoveFinished>(this);
    // The sack is destroyed only after it has been deinitialised. This subscription must precede
    // RemoveBehaviour, which may trigger the event immediately.
    sack.EventDeInited += Method<&FlyingRewards::OnSackDeInited>(this);
    Panel()->RemoveBehaviour(sack);
}

void FlyingRewards::OnSackDeInited(UIBehaviourBase& sack) {
    sack.EventDeInited -= Method<&FlyingRewards::OnSackDeInited>(this);
    engine::Destroy(sack.GetObject());
}
