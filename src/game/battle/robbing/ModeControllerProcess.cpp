#include "game/battle/robbing/ModeControllerProcess.h"

ModeControllerProcess::ModeControllerProcess(Step processFunction, Handler<> onBreaked)
    : m_processFunction(std::move(processFunction)) {
    if (onBreaked) m_onBreaked += onBreaked;
}

void ModeControllerProcess::EndProcess() {
    if (!Finished) OnBreaked();
    Finished = true;
}

bool ModeControllerProcess::Process() {
    const bool usesTick = m_processFunction();
    Finished = !usesTick;
    return usesTick;
}

ProcessRobbing::ProcessRobbing(Step processStart, Step processEnd, Step processInRobbing)
    : ModeControllerProcess(std::move(processStart)), m_processEnd(std::move(processEnd)),
      m_processInRobbing(std::move(processInRobbing)) {}

bool ProcessRobbing::Process() { return ModeControllerProcess::Process() || m_processEnd() || m_processInRobbing(); }
