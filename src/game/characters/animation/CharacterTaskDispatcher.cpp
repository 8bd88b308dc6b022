/*
 * Decides which task a character performs, with one current task and at most one waiting. PlayTask
 * fills or replaces the waiting place; Tick checks whether the current task may give way, then
 * moves on directly or through a transit task, which becomes current while its target keeps
 * waiting. The relation matrix supplies transits, blend times and synchronization for a pair of
 * tasks. Start positions chosen in advance are stored in the task as a request, which StartCurrent
 * consumes. Init has to run before Tick, which doesn't advance the tasks' clocks.
 */
#include "game/characters/animation/CharacterTaskDispatcher.h"

#include "game/characters/locomotion/CharacterLocomotion.h"

CharacterTaskDispatcher::CharacterTaskDispatcher(CharacterLocomotion& locomotion)
    : m_locomotion(&locomotion), m_matrix(locomotion.GetDesc().GetMatrixRelation()) {}

void CharacterTaskDispatcher::Init() {
    m_prevTask = m_curTask = &m_locomotion->GetInitTask();
    m_nextTask = nullptr;
    m_queuedNextTask = true;
    m_state = State::Running;
    m_curTask->Start(0, m_locomotion->Speed(), 0);
    m_locomotion->OnDispatherStateChanged();
    m_locomotion->OnTaskStarted(*m_curTask);
}

// ---- Requests

bool CharacterTaskDispatcher::PlayTask(CharacterTask& task, bool queued) {
    // A repeated request can turn a queued one into an immediate one, but not the reverse.
    if (m_nextTask == &task) {
        if (!queued) m_queuedNextTask = false;
        return true;
    }
    if (m_curTask == &task) return true;
    if (m_nextTask && !CanReplaceNext(task, queued)) {
        task.ConsumeStartRequest(); // otherwise, the request would apply to a later start
        return false;
    }
    if (m_nextTask) m_nextTask->ConsumeStartRequest();
    m_nextTask = &task;
    m_queuedNextTask = queued;
    m_locomotion->OnDispatherStateChanged();
    m_locomotion->OnTaskQueued(task);
    return true;
}

// Needs a waiting task. A higher priority replaces it, an equal one only if the request isn't
// queued, and a lower one only if breaking is allowed as well. For Normal against Normal, a queued
// request is refused and an unqueued one accepted.
bool CharacterTaskDispatcher::CanReplaceNext(const CharacterTask& task, bool queued) const {
    if (task.GetPriority() > m_nextTask->GetPriority()) return true;
    if (queued) return false;
    if (task.GetPriority() == m_nextTask->GetPriority()) return true;
    // While the transit to the waiting task runs, the transit's flag decides instead of that
    // task's.
    const bool isTransitToNext = m_state == State::Transit && m_transitTask->GetToID() == m_nextTask->GetID();
    return isTransitToNext ? m_transitTask->GetCanBreak() : m_nextTask->GetCanBreak();
}

// Switches at once, without consulting the matrix or playing a transit, and drops the waiting
// task. The time is a fraction of the length.
void CharacterTaskDispatcher::ApplySyncData(CharacterTask& task, float normalizedTime) {
    m_prevTask = m_curTask;
    if (m_curTask && m_curTask != &task) m_curTask->Finish();
    m_curTask = &task;
    m_nextTask = nullptr;
    m_queuedNextTask = true;
    m_state = State::Running;
    m_curTask->Start(0, m_locomotion->Speed(), normalizedTime);
    if (m_prevTask) m_locomotion->OnTaskEnd(*m_prevTask);
    m_locomotion->OnDispatherStateChanged();
    m_locomotion->OnTaskStarted(*m_curTask);
}

// ---- Update

base::Ptr<CharacterTask> CharacterTaskDispatcher::Tick() {
    const base::Ptr<CharacterTask> oldTask = m_curTask;
    const base::Ptr<CharacterTask> startedTask = CanProcessQueue() ? ProcessQueue() : nullptr;
    if (m_curTask != oldTask) StartCurrent(oldTask);
    CheckLoopTask();
    return startedTask;
}

void CharacterTaskDispatcher::StartCurrent(base::Ptr<CharacterTask> oldTask) {
    if (oldTask && !oldTask->IsTaskTransit() && !m_curTask->IsTaskTransit()) {
        const TaskRelation& relation = m_matrix.GetRelation(oldTask->GetID(), m_curTask->GetID());
        // Overrides a time requested earlier, such as the synchronized one from ProcessQueue. This
        // has to happen before Start, while the setter still stores a request. Point 0 is ignored.
        if (const int32_t point = relation.GetBlend().m_startPoint; relation.IsBlend() && point > 0)
            m_curTask->SetNormalizedTime(m_curTask->GetMarkers().GetStartPoints()[point]);
    }
    // Before a task runs, SetNormalizedTime and SetSpeed request its start values, for example so that a late task can
    // catch up. The request stores the time in seconds.
    const CharacterTask::StartRequest request = m_curTask->ConsumeStartRequest();
    m_curTask->SetHasOwnSpeed(request.Speed.has_value());
    m_curTask->Start(SwitchingTime(oldTask), request.Speed.value_or(m_locomotion->Speed()),
                     request.Time.value_or(0) / m_curTask->Length());
    // Reported after the new task has started, so handlers already see it as the current one.
    if (oldTask) m_locomotion->OnTaskEnd(*oldTask);
    m_locomotion->OnDispatherStateChanged();
    m_locomotion->OnTaskStarted(*m_curTask);
}

float CharacterTaskDispatcher::SwitchingTime(base::Ptr<const CharacterTask> oldTask) const {
    if (!oldTask) return 0;
    if (!oldTask->IsTaskTransit() || m_transitTask->GetToID() == m_curTask->GetID())
        return m_matrix.GetDamper(oldTask->GetID(), m_curTask->GetID());
    // The transit was interrupted.
    const TaskRelation& relation = m_matrix.GetRelation(m_transitTask->GetFromID(), m_transitTask->GetToID());
    const float* damper = relation.GetTransitSet().m_breakDampers.Find(m_curTask->GetID());
    return damper ? *damper : m_matrix.GetDefaultDamper();
}

bool CharacterTaskDispatcher::CanProcessQueue() const {
    if (!m_curTask) return true;
    if (!m_nextTask) return false;
    if (m_curTask->IsFinished()) return true;
    // A transit gives way at once to a task other than its target. For the target, it waits until
    // near its end: with a damper of 0.2, until less than 0.2 seconds are left.
    if (m_state == State::Transit)
        return m_transitTask->GetToID() != m_nextTask->GetID() ||
               m_curTask->TimeLeftInSeconds() < m_matrix.GetDamper(m_curTask->GetID(), m_nextTask->GetID());
    if (m_state != State::Running) return false;

    const TaskRelation& relation = m_matrix.GetRelation(m_curTask->GetID(), m_nextTask->GetID());
    const float switchingTime =
        relation.IsTransit() ? relation.GetTransitSet().m_damperBegin : relation.GetBlend().m_damper;
    // A looped task has no end to wait for, so even a queued task goes straight to the check of
    // priorities.
    if (m_curTask->GetDesc().m_type != CharacterTaskDesc::Type::Looped) {
        if (m_curTask->TimeLeftInSeconds() < switchingTime) return true; // the blend ends together with the task
        if (m_queuedNextTask) return false;
    }
    return m_curTask->GetCanBreak() || m_nextTask->GetPriority() >= m_curTask->GetPriority();
}

base::Ptr<CharacterTask> CharacterTaskDispatcher::ProcessQueue() {
    if (!m_nextTask) return nullptr;
    if (m_state != State::Transit) {
        const TransitResult result = ExecuteTransitTask();
        if (result == TransitResult::Executed) return m_transitTask;
        // Both tasks stay in place, and the next Tick tries again.
        if (result == TransitResult::WaitZone) return nullptr;
    }
    if (m_curTask) {
        const TaskRelation& relation = m_matrix.GetRelation(m_curTask->GetID(), m_nextTask->GetID());
        // After a transit, the next task keeps the entry point set in ExecuteTransitTask, which
        // synchronizing would overwrite.
        if (m_state != State::Transit && relation.IsBlend() && relation.GetBlend().m_sync) {
            const std::string& name = relation.GetBlend().m_syncName;
            m_nextTask->SetNormalizedTime(name.empty() ? m_curTask->NormalizedTime()
                                                       : CalcSynchronizeFrame(*m_curTask, *m_nextTask, name));
        }
        m_curTask->Finish();
        // Skips transits, so m_prevTask remains the task that the transit came from.
        if (!m_curTask->IsTaskTransit()) m_prevTask = m_curTask;
    }
    m_state = State::Running;
    m_queuedNextTask = true;
    m_curTask = std::exchange(m_nextTask, nullptr);
    return m_curTask;
}

CharacterTaskDispatcher::TransitResult CharacterTaskDispatcher::ExecuteTransitTask() {
    if (!m_curTask) return TransitResult::DontHave;
    const TaskRelation& relation = m_matrix.GetRelation(m_curTask->GetID(), m_nextTask->GetID());
    if (!relation.IsTransit()) return TransitResult::DontHave;
    const auto& transits = relation.GetTransitSet().m_set;
    const auto transit = std::ranges::find_if(
        transits, [this](const auto& candidate) { return m_curTask->CheckIfCanTransitFrom(candidate.m_zone); });
    if (transit == transits.end()) // once the task has finished, no other transit zone can open
        return m_curTask->IsFinished() ? TransitResult::DontHave : TransitResult::WaitZone;

    const auto enter = [](CharacterTask& task, int32_t index, const BXList<float>& points) {
        // An index past the end of the list leaves the start time alone.
        if (index < points.Count()) task.SetNormalizedTime(points[index]);
    };
    m_transitTask = m_locomotion->GetTransitTasks()[transit->m_transitTaskID];
    enter(*m_transitTask, transit->m_transitStart, m_transitTask->GetMarkers().GetStartPoints());
    // Set now but used later: the next task holds this request until the transit gives way to it.
    enter(*m_nextTask, transit->m_point, m_nextTask->GetMarkers().GetFromTransitPoints());
    m_curTask->Finish();
    m_prevTask = m_curTask;
    m_curTask = m_transitTask;
    m_state = State::Transit;
    return TransitResult::Executed;
}

void CharacterTaskDispatcher::CheckLoopTask() {
    const bool isLooped = m_curTask->GetDesc().m_type == CharacterTaskDesc::Type::Looped;
    if (!m_lastLoopTask && !isLooped) return;
    if (m_curTask != m_lastLoopTask) {
        // A loop that has just become current only records its time below, as there is no earlier
        // one to compare.
        m_lastLoopTask = isLooped ? m_curTask : nullptr;
        if (!isLooped) return;
    } else if (m_curTask->NormalizedTime() < m_lastLoopTaskTime) {
        // A lower time than at the last check means a wrap, for example from 0.95 to 0.05.
        m_locomotion->OnLoopTaskLooped(*m_curTask);
    }
    m_lastLoopTaskTime = m_curTask->NormalizedTime();
}

/// Returns the NormalizedTime at which `queued` has to start, so that the same foot is on the ground.
float CharacterTaskDispatcher::CalcSynchronizeFrame(const CharacterTask& current, const CharacterTask& queued,
                                                    const std::string& name) const {
    const AnimMarkers& from = current.GetMarkers();
    const AnimMarkers& to = queued.GetMarkers();
    const int32_t stream = from.GetSyncStreamIDByName(name), queuedStream = to.GetSyncStreamIDByName(name);
    const float frame = current.NormalizedTime();
    // Unless both tasks have the stream, the queued one starts at the fraction that the current
    // one has reached.
    if (stream < 0 || queuedStream < 0) return frame;
    const auto& queuedPoints = to.GetSyncStreams()[queuedStream].m_points;
    const auto& previous = from.GetSyncPoint(stream, from.GetPrevSyncPointGlobalID(stream, frame));
    const auto& next = from.GetSyncPoint(stream, from.GetNextSyncPointGlobalID(stream, frame));
    const int32_t inPhase = from.GetNumSyncPointsInPhase(stream);
    // Point 0 begins the next phase, or the same phase again if the queued task has only one.
    const int32_t target = next.m_id != 0 ? next.m_id : inPhase < queuedPoints.Count() ? inPhase : 0;
    if (previous.m_id >= queuedPoints.Count() || target >= queuedPoints.Count()) return frame;

    // Lets distances cross the end of the animation. With the previous point at 0.8, the next at
    // 0.2 and the frame at 0.1, the last two become 1.2 and 1.1, so the progress is 0.3 / 0.4 =
    // 0.75.
    const auto unwrap = [](float position, float reference) { return position < reference ? position + 1 : position; };
    const float start = queuedPoints[previous.m_id].m_frame;
    const float progress = (unwrap(frame, previous.m_frame) - previous.m_frame) /
                           (unwrap(next.m_frame, previous.m_frame) - previous.m_frame);
    // With a progress of 0.75, a start at 0.75 and a target at 0.25, unwrapped to 1.25, this gives
    // 1.125, which is returned as 0.125.
    const float result = progress * (unwrap(queuedPoints[target].m_frame, start) - start) + start;
    return result > 1 ? result - 1 : result;
}
