/*
 * Connects panels to input processors in two ways. SimpleProcessorRegistrator forwards to the pair
 * that UIManager shares, and does nothing without UIManager. UniqueProcessorRegistrator owns a
 * pair with its own button and axes, which is created by RegisterOwner and lasts until OnDeInit or
 * the end of the CursorController.
 */
#include "ui/navigation/ProcessorPair.h"

#include "base/Describe.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Common {

DESCRIBE(SimpleProcessorRegistrator, Base<engine::Component>)
DESCRIBE(UniqueProcessorRegistrator, Base<UIBehaviourBase>, m_axisX, m_axisY, m_activateButton)

/// Null before UIManager is created and after it is destroyed.
static ProcessorPair* SharedProcessors() { return UIManager::Inited() ? UIManager::Instance().Processors() : nullptr; }

void SimpleProcessorRegistrator::RegisterOwner(const NavigablePanel& owner) {
    if (ProcessorPair* processors = SharedProcessors()) processors->RegisterOwner(owner);
}
void SimpleProcessorRegistrator::DeregisterOwner(const NavigablePanel& owner) {
    if (ProcessorPair* processors = SharedProcessors()) processors->DeregisterOwner(owner);
}

void UniqueProcessorRegistrator::OnInit() {
    JoystickInputController::Instance().RegisterButton(m_activateButton);
    JoystickInputController::Instance().RegisterJoystick(m_axisX, m_axisY);
    m_subscriptions.Add(CursorController::Instance().EventDeInited,
                        Method<&UniqueProcessorRegistrator::OnCursorDeInited>(this));
}

void UniqueProcessorRegistrator::OnDeInit() {
    // Destroying the pair deinitialises its processors, so this comes before their button and axes
    // are deregistered.
    m_processors.reset();
    if (JoystickInputController::Inited()) {
        JoystickInputController::Instance().DeregisterButton(m_activateButton);
        JoystickInputController::Instance().DeregisterJoystick(m_axisX, m_axisY);
    }
}

void UniqueProcessorRegistrator::RegisterOwner(const NavigablePanel& owner) {
    // After a reset, the next call creates a new pair, which doesn't know the owners registered
    // with the old one.
    if (!m_processors)
        m_processors =
            std::make_unique<ProcessorPair>(JoystickInputController::Instance(), m_activateButton, m_axisX, m_axisY);
    m_processors->RegisterOwner(owner);
}
void UniqueProcessorRegistrator::DeregisterOwner(const NavigablePanel& owner) {
    if (m_processors) m_processors->DeregisterOwner(owner);
}

}
