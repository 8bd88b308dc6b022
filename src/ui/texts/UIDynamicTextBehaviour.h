#pragma once

#include "base/RecordType.h"
#include "engine/ui/Label.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/SpriteText.h"

namespace BX::Core::Engine::UILegacy {

/// Shows the result of a component's function. The text is updated when the panel appears, and whenever a certain event
/// of a component is raised. Designers set the names of the function and the event. The classes of the components must
/// describe both.
class UIDynamicTextBehaviourBase : public UIBehaviourBase {
public:
    /// The name of the event can be empty. Throws an exception if the component has no event with this name.
    void OnInit() override;
    void OnDeInit() override;
    virtual void UpdateText() = 0;

    const engine::Handle<engine::Component>& GetterComponent() const noexcept { return m_getterComponent; }
    void SetGetterComponent(engine::Handle<engine::Component> component) { m_getterComponent = std::move(component); }
    const std::string& GetterName() const noexcept { return m_getterName; }
    void SetGetterName(std::string name) { m_getterName = std::move(name); }
    const engine::Handle<engine::Component>& EventComponent() const noexcept { return m_eventComponent; }
    void SetEventComponent(engine::Handle<engine::Component> component) { m_eventComponent = std::move(component); }
    const std::string& EventName() const noexcept { return m_eventName; }
    void SetEventName(std::string name) { m_eventName = std::move(name); }
    RECORD(UIDynamicTextBehaviourBase)

protected:
    /// Throws if the function doesn't exist.
    std::string Value() const;

private:
    engine::Handle<engine::Component> m_getterComponent, m_eventComponent;
    std::string m_getterName, m_eventName;

    const base::Operation* m_valueGetter = nullptr;
    // The event to which OnInit has subscribed, even if EventComponent and EventName have changed since.
    engine::Handle<engine::Component> m_subscribedComponent;
    std::string m_subscribedEvent;
};

class UIDynamicTextBehaviour : public UIDynamicTextBehaviourBase {
public:
    void UpdateText() override { m_text->SetText(Value()); }
    RECORD(UIDynamicTextBehaviour)

private:
    engine::Handle<engine::Label> m_text;
};

class UIDynamicSpriteTextBehaviour : public UIDynamicTextBehaviourBase {
public:
    void UpdateText() override { m_text->SetText(Value()); }
    void FillSample() override;
    RECORD(UIDynamicSpriteTextBehaviour)

private:
    engine::Handle<SpriteText> m_text;
};

}
