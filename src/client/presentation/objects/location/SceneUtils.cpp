/*
 * Sets a state machine's flag once a matching state has lasted for the wait time, and flattens a
 * widget's world rectangle. The three handlers share _timeLeft: entering starts it, updates count
 * it down, and leaving zeroes it, which cancels the wait.
 */
#include "client/presentation/objects/location/SceneUtils.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"

DESCRIBE(SetBoolTimerBehaviour, Base<engine::Component>, _stateName, _parameterName, _waitTime)

void SetBoolTimerBehaviour::OnCreated() {
    const auto animator = GetObject().Get<engine::StateMachine>();
    const auto matches = [this](const std::string& state) { return _stateName.empty() || state == _stateName; };
    m_subscriptions.Add(animator->EventEntered, [this, matches](const std::string& state) {
        if (matches(state)) _timeLeft = _waitTime;
    });
    m_subscriptions.Add(animator->EventLeft, [this, matches](const std::string& state) {
        if (matches(state)) _timeLeft = 0;
    });
    m_subscriptions.Add(animator->EventUpdated, [this, matches, animator](const std::string& state) {
        if (!matches(state) || _timeLeft <= 0) return;
        _timeLeft -= engine::Time::FrameTime();
        // Happens at most once per entry, since the check above returns as soon as _timeLeft is
        // used up.
        if (_timeLeft <= 0) animator->SetFlag(_parameterName, true);
    });
}

engine::Rect RectTransformExtensions::GetWorldSpaceRect(const engine::Rectangle& rectangle) {
    const auto corners = rectangle.WorldCorners();
    return {{corners[0].X, corners[0].Y}, {corners[2].X, corners[2].Y}};
}
