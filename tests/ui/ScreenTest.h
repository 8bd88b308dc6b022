#pragma once

#include "engine/template/DesignFile.h"
#include "ui/devices/GamepadTest.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

#include <gmock/gmock.h>

/// A screen in front of the UI camera. A click on the widget "axe" is recorded as "axe". When a finger, the mouse or
/// the gamepad's selection reaches the widget, "axe?" is recorded.
struct ScreenTest : GamepadTest {
    ScreenTest() { Await(UIManager::CreateInstanceAsync(/*sounds*/ nullptr, GetPad(), /*effects*/ nullptr)); }
    ~ScreenTest() override {
        if (Screen) Screen->DeInit();
        Await(UIManager::DisposeInstanceAsync());
    }

    /// Shows a screen with a canvas as its root, and the given components and children.
    void Show(const std::string& components, const std::string& children) {
        engine::DesignFile file{.FindAsset = [](std::string_view path, const std::type_info&) {
            return engine::Resources::Find(path, engine::AssetClass::Of<engine::Object>());
        }};
        const auto design = engine::ReadTemplate(
            R"({ "layer": "UI", "components": [ { "type": "Rectangle" }, { "type": "Canvas", "PlaneDistance": 10 },
                 { "type": "Panel" }, { "type": "SimpleProcessorRegistrator" }, )" +
                components + " ], \"children\": [ " + children + " ] }",
            file);
        EXPECT_THAT(file.Errors, testing::IsEmpty());
        Screen = engine::Instantiate(*design).Get<Panel>();
        Screen->Init(UIManager::Instance().UICamera());
        for (const auto& control : Screen->GetObject().GetAllInChildren<Control>(engine::Inactive::Included)) {
            const std::string name = control->Name();
            control->EventClick += [name] { engine::CallLog::Add(name); };
            control->EventHoverIn += [name] { engine::CallLog::Add(name + "?"); };
        }
        Screen->Show();
        Screen->ShowFinish();
        App->Step(0.02);
    }
    static std::string MakeWidget(const std::string& name, const std::string& kind, Vector2f position,
                                  const std::string& components = "") {
        return R"({ "name": ")" + name + R"(", "template": "templates/ui/)" + kind +
               R"(", "components": [ { "type": "Rectangle", "AnchoredPosition": )" +
               base::Format("[{0}, {1}] }}, ", position.X, position.Y) + components + " ] },";
    }
    template <class T> T& GetComponent(std::string_view name) const {
        return *Screen->GetObject().FindInChildren(name)->Get<T>();
    }
    void Tick() {
        Screen->Tick();
        App->Step(0.02);
    }
    /// Presses the widget with a finger and releases it. Returns the recorded events.
    std::vector<std::string> Tap(std::string_view name) {
        const Vector3f point =
            UIManager::Instance().UICamera()->WorldToScreen(Screen->GetObject().FindInChildren(name)->Position());
        engine::Input::Current().Report(engine::FingerDown{1, {point.X, point.Y}});
        Tick();
        engine::Input::Current().Report(engine::FingerUp{1});
        Tick();
        Tick();
        return engine::CallLog::PopLines();
    }

    using Control = BX::Core::Engine::UILegacy::Control;
    engine::Handle<Panel> Screen;
};
