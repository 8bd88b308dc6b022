/*
 * Reports loading only through the window's title and the log: Show puts the translated text after
 * the game's name, and Hide restores the plain name.
 */
#include "app/loading/LoadingScreenView.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "logging/AotLog.h"
#include "platform/BXInfoHelperCombo.h"

/// As long as no pictures are drawn, the title of the window tells what is being loaded.
class TitleView final : public ZR_Client::Shared::LoadingScreenView {
    // The battle mode makes no difference here. ShowText keeps its empty default, so texts sent
    // there don't reach the title.
    void Show(LoadingScreen::ViewType type, BattleMode) override {
        const bool isVillage = LoadingScreen::GetGroup(type) == LoadingScreen::ViewType::Village;
        const std::string text = StringExt::Translate(isVillage ? "lbl_loading_village" : "lbl_loading_battle");
        engine::Screen::Current().SetTitle(std::string(BXInfoHelperCombo::GameName) + ": " + text);
        Aldermoor::Logging::AotLog::Information("{Text}", text);
    }
    void Hide() override { engine::Screen::Current().SetTitle(BXInfoHelperCombo::GameName); }
    // This view loads no assets, so it has none to release.
    void UnloadInactiveResources() override {}
    void HACKUnloadBack() override {}
    RECORD(TitleView)
};
DESCRIBE(TitleView, Base<engine::Component>)
