#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace BX::Core::Engine::UILegacy {
class Panel;
}
enum class PanelType : int32_t;

/// What a screen's type says about it. Who names no type includes this alone, and isn't compiled again for a new one.
struct PanelTypeExt {
    /// Where a container has the templates of its screens.
    static std::string GetFolder(std::string_view containerName) {
        return "templates/scripts/ui/panels/" + std::string(containerName);
    }
    /// The path of the template that a container shows for a panel. Designers may have put another in its place, and
    /// the player chooses between those of the joystick panel.
    static std::string GetPanelPath(PanelType type, std::string_view containerName);
    /// The name of the one that the player uses. Throws when there is only one.
    static std::string GetCurrentVariant(PanelType type);
    static bool SupportVariants(PanelType type);
    /// None for all panels but the joystick panel.
    static PanelType ToPanelType(const BX::Core::Engine::UILegacy::Panel* panel);

    // Who usually shows it.
    static constexpr bool IsUIFrontendPanel(PanelType type) { return IsIn(type, 1, 99); }
    static constexpr bool IsUIDebugPanel(PanelType type) { return IsIn(type, 100, 199); }
    static constexpr bool IsUIBattleInScenePanel(PanelType type) { return IsIn(type, 200, 399); }
    static constexpr bool IsUIVillageFrontend(PanelType type) { return IsIn(type, 400, 499); }
    static constexpr bool IsSubpanelContainer(PanelType type) { return IsIn(type, 500, 599); }
    static constexpr bool IsVillageOverlayUpperContainer(PanelType type) { return IsIn(type, 600, 699); }
    static constexpr bool IsUIBattleHeaderContainer(PanelType type) { return IsIn(type, 700, 799); }
    static constexpr bool IsObbDownloaderPanel(PanelType type) { return static_cast<int32_t>(type) >= 800; }

private:
    static constexpr bool IsIn(PanelType type, int32_t first, int32_t last) {
        return static_cast<int32_t>(type) >= first && static_cast<int32_t>(type) <= last;
    }
};
