/*
 * Stands in for a panel container: it is registered while it exists, and tells listeners about the
 * panels that a test adds or takes.
 */
#pragma once

#include "ui/ScreenTest.h"

/// A part of the screen whose panels a test shows.
struct TestPlace final : engine::Component, IPanelContainer {
    TestPlace() { PanelContainerRegistrator::Instance().RegisterPanelContainer({this, this}); }
    ~TestPlace() override { PanelContainerRegistrator::Instance().DeregisterPanelContainer({this, this}); }

    BXList<engine::Handle<Panel>> Panels;

    void Add(Panel& panel) {
        Panels.Add(panel);
        EventPanelShowInternal.SafeInvoke(*this, panel);
    }
    void Take(Panel& panel) {
        // The event comes before the removal, so a listener still finds the panel in
        // ShownPanels().
        EventPanelHideInternal.SafeInvoke(*this, panel);
        Panels.Remove(panel);
    }
    bool IsActive() const override { return !Panels.empty(); }
    BXList<engine::Handle<Panel>> ShownPanels() const override { return Panels; }
    BXList<LoadedPanel> LoadedPanels() const override { return {}; }
};
