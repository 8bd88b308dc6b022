#pragma once

#include "ui/ScreenTest.h"

/// A panel container whose panels are shown by the test.
struct TestPanelContainer final : engine::Component, IPanelContainer {
    // {this, this} is a handle: the interface, and the component that has it.
    TestPanelContainer() { PanelContainerRegistrator::Instance().RegisterPanelContainer({this, this}); }
    ~TestPanelContainer() override { PanelContainerRegistrator::Instance().DeregisterPanelContainer({this, this}); }

    BXList<engine::Handle<Panel>> Panels;

    void AddPanel(Panel& panel) {
        Panels.Add(panel);
        EventPanelShowInternal.SafeInvoke(*this, panel);
    }
    void RemovePanel(Panel& panel) {
        EventPanelHideInternal.SafeInvoke(*this, panel);
        Panels.Remove(panel);
    }
    bool IsActive() const override { return !Panels.empty(); }
    BXList<engine::Handle<Panel>> ShownPanels() const override { return Panels; }
    BXList<LoadedPanel> LoadedPanels() const override { return {}; }
};
