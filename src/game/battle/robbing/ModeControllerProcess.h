#pragma once

#include "core/events/Event.h"
#include "game/battle/Forward.h"

#include <functional>

/// An activity that may own a character for a tick.
class ModeControllerProcess : public base::Object {
public:
    using Step = std::function<bool()>; ///< whether it wants this tick

    explicit ModeControllerProcess(Step processFunction, Handler<> onBreaked = {});

    bool Finished = true;
    base::Ptr<CharacterHuman> Character;

    void StartProcess() { Finished = false; }
    /// Somebody else owns him now.
    void EndProcess();
    virtual void OnBreaked() { m_onBreaked.SafeInvoke(); }
    virtual bool Process();

private:
    const Step m_processFunction;
    ActionNative<> m_onBreaked;
};

/// Owns him by any of three steps, of which only the first can be broken.
class ProcessRobbing : public ModeControllerProcess {
public:
    ProcessRobbing(Step processStart, Step processEnd, Step processInRobbing);
    bool Process() override;

private:
    const Step m_processEnd;
    const Step m_processInRobbing;
};
