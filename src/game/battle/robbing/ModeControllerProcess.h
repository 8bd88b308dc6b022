#pragma once

#include "core/events/Event.h"
#include "game/battle/Forward.h"

#include <functional>

/// An activity that can control a character for several ticks, such as a throw.
class ModeControllerProcess : public base::Object {
public:
    using Step = std::function<bool()>; ///< returns true if it uses this tick

    explicit ModeControllerProcess(Step processFunction, Handler<> onBreaked = {});

    bool Finished = true;
    base::Ptr<CharacterHuman> Character;

    void StartProcess() { Finished = false; }
    /// Called when the process loses control of the character.
    void EndProcess();
    virtual void OnBreaked() { m_onBreaked.SafeInvoke(); }
    virtual bool Process();

private:
    const Step m_processFunction;
    ActionNative<> m_onBreaked;
};

/// In each tick, tries three steps until one of them uses the tick.
class ProcessRobbing : public ModeControllerProcess {
public:
    ProcessRobbing(Step processStart, Step processEnd, Step processInRobbing);
    bool Process() override;

private:
    const Step m_processEnd;
    const Step m_processInRobbing;
};
