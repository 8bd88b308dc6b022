/*
 * Opens the options over the village and lets a test work them through simulated fingers. Setup
 * creates the sound and quality managers, then shows the panel; teardown goes the other way,
 * hiding the panel and waiting before the managers are disposed. Open switches pages by their tab,
 * and the path version of TapOn searches the page that is then current.
 */
#pragma once

#include "app/sound/SoundManager.h"
#include "client/presentation/quality/QualityManager.h"
#include "screens/VillageScreensTest.h"
#include "screens/options/OptionsPanel.h"
#include "ui/screens/PanelType.h"

/// A player in the options, with one page open.
struct OptionsTest : VillageScreensTest {
    OptionsTest() {
        Await(SoundManager::CreateInstanceAsync());
        Await(QualityManager::CreateInstanceAsync());
        Options = ShowSubpanel<OptionsPanel>(PanelType::OptionsPanel);
    }
    ~OptionsTest() override {
        Subpanels().HideAllPanels();
        WaitForScreens();
        Await(QualityManager::DisposeInstanceAsync());
        Await(SoundManager::DisposeInstanceAsync());
    }

    OptionsScrollItem& FindTab(OptionsSubpanelType type) const {
        // Inactive objects are included, so a hidden tab is found too.
        for (const auto& tab : Options->GetObject().GetAllInChildren<OptionsScrollItem>(engine::Inactive::Included))
            if (tab->OptionsType() == type) return *tab;
        throw base::ArgumentException("There is no tab " + base::EnumText(type));
    }
    Subpanel& GetPage() const { return *Options->CurrentSubpanels()[0]; }
    /// Opens a page by its tab, even if the tab is scrolled out of view.
    Subpanel& Open(OptionsSubpanelType type) {
        FindTab(type).Control()->Down();
        FindTab(type).Control()->ClickAndRelease();
        WaitForScreens();
        RunFrames(10);
        return GetPage();
    }
    void TapOn(const engine::SceneObject& object) {
        // Fingers are reported in screen coordinates, so the object's position goes through the
        // panel's own camera first.
        const Vector3f at = Options->Camera()->WorldToScreen(object.Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(12);
    }
    void TapOn(std::string_view path) { TapOn(*GetPage().GetObject().Find(path)); }

    engine::Handle<OptionsPanel> Options;
};
