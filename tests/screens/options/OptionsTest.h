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

    OptionsScrollItem& Tab(OptionsSubpanelType type) const {
        for (const auto& tab : Options->GetObject().GetAllBelow<OptionsScrollItem>(engine::Inactive::Included))
            if (tab->OptionsType() == type) return *tab;
        throw base::ArgumentException("There is no tab " + base::EnumText(type));
    }
    Subpanel& Page() const { return *Options->CurrentSubpanels()[0]; }
    /// Opens a page by tapping its tab, wherever the list was scrolled to.
    Subpanel& Open(OptionsSubpanelType type) {
        Tab(type).Control()->Down();
        Tab(type).Control()->Lift();
        WaitForScreens();
        Frames(10);
        return Page();
    }
    void TapOn(const engine::SceneObject& object) {
        const Vector3f at = Options->Camera()->WorldToScreen(object.Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        Frames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        Frames(12);
    }
    void TapOn(std::string_view path) { TapOn(*Page().GetObject().Find(path)); }

    engine::Handle<OptionsPanel> Options;
};
