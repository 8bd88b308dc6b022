#pragma once

#include "game/characters/animation/CharacterTask.h"

/// Decides which task of a character runs. One other task can be pending. The pending task starts when the running one
/// ends, or earlier if the running one allows interruptions or doesn't have a higher priority. A short task called a
/// transit may run between the two.
class CharacterTaskDispatcher : public base::Object {
public:
    enum class State : uint8_t { Running, Transit, Number }; // Number: not initialised yet

    explicit CharacterTaskDispatcher(CharacterLocomotion& locomotion);

    void Init();
    /// Returns false if the pending task has precedence. If `queued` is true, the task waits for the running one to
    /// end, unless the running one is looped.
    bool PlayTask(CharacterTask& task, bool queued);
    /// Returns the task that has just started, or null.
    base::Ptr<CharacterTask> Tick();
    void ApplySyncData(CharacterTask& task, float normalizedTime);

    base::Ptr<CharacterTask> GetCurrentTask() const { return m_curTask; }
    base::Ptr<CharacterTask> GetNextTask() const { return m_nextTask; }
    base::Ptr<CharacterTask> GetPrevTask() const { return m_prevTask; }
    base::Ptr<CharacterTaskTransit> GetTransitTask() const { return m_transitTask; }
    State GetState() const { return m_state; }
    bool StateIsTransiting() const { return m_state == State::Transit; }
    // Returns -1 if there is none.
    int32_t GetCurrentTaskID() const { return m_curTask ? m_curTask->GetID() : -1; }
    int32_t GetNextTaskID() const { return m_nextTask ? m_nextTask->GetID() : -1; }
    int32_t GetPrevTaskID() const { return m_prevTask ? m_prevTask->GetID() : -1; }
    int32_t GetTransitTaskFromID() const { return m_transitTask ? m_transitTask->GetFromID() : -1; }
    int32_t GetTransitTaskToID() const { return m_transitTask ? m_transitTask->GetToID() : -1; }

private:
    /// WaitZone: a transit exists, but can't start at the current point of the animation.
    enum class TransitResult : uint8_t { WaitZone, DontHave, Executed };

    bool CanProcessQueue() const;
    base::Ptr<CharacterTask> ProcessQueue();
    TransitResult ExecuteTransitTask();
    bool CanReplaceNext(const CharacterTask& task, bool queued) const;
    void StartCurrent(base::Ptr<CharacterTask> oldTask);
    float SwitchingTime(base::Ptr<const CharacterTask> oldTask) const;
    void CheckLoopTask();
    float CalcSynchronizeFrame(const CharacterTask& current, const CharacterTask& queued,
                               const std::string& name) const;

    State m_state = State::Number;
    const base::Ptr<CharacterLocomotion> m_locomotion;
    const MatrixRelation& m_matrix;
    base::Ptr<CharacterTask> m_prevTask;
    base::Ptr<CharacterTask> m_curTask;
    base::Ptr<CharacterTask> m_nextTask;
    base::Ptr<CharacterTaskTransit> m_transitTask;
    bool m_queuedNextTask = true; // whether the next task waits for the current one to end
    base::Ptr<CharacterTask> m_lastLoopTask;
    float m_lastLoopTaskTime = 0;
};
