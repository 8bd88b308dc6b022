#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace BX::Core::Engine::UILegacy {
class Panel;
}
enum class PanelType : int32_t;

/// Information about screens by their type. Code that doesn't name a type includes only this file, and isn't recompiled
/// when a type is added.
struct PanelTypeExt {
    /// Returns the folder that contains the templates of a container's screens.
    static std::string GetFolder(std::string_view containerName) {
        return "templates/scripts/ui/panels/" + std::string(containerName);
    }
    /// Returns the path of the template that a container uses for a panel. Designers can set an experimental template
    /// instead. The joystick panel has several variants, from which the player chooses.
    static std::string GetPanelPath(PanelType type, std::string_view containerName);
    /// Returns the name of the variant that the player has chosen. Throws for all panels except the joystick panel.
    static std::string GetCurrentVariant(PanelType type);
    static bool SupportVariants(PanelType type);
    /// Returns None for all panels except the joystick panel.
    static PanelType ToPanelType(const BX::Core::Engine::UILegacy::Panel* panel);

    // These return true if the container that they are named after usually shows the panel.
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
