/*
 * Finds the template path of a screen from its type and container. An experiment configured in
 * UIManager takes precedence; otherwise the path is the folder plus the type's name, with the
 * player's variant appended for the joystick panel.
 */
#include "ui/screens/PanelTypeExt.h"

#include "app/profile/Profile.h"
#include "base/Format.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/ZRPanel.h"

// Null without a UIManager, without a configuration, or if no item has this type.
static const ExperimentalUIConfig::Item* FindExperiment(PanelType type) {
    const auto config = UIManager::Inited() ? UIManager::Instance().ExperimentalUIConfig() : nullptr;
    return config ? config->Items().Find([&](const auto& item) { return item.PanelType == type; }) : nullptr;
}

std::string PanelTypeExt::GetPanelPath(PanelType type, std::string_view containerName) {
    // This path is complete, so neither folder nor variant is added.
    if (const auto* experiment = FindExperiment(type)) return experiment->CurrentVariantPath();
    std::string path = base::Format("{0}/{1}", GetFolder(containerName), type);
    // For example, JoystickPanel becomes JoystickPanelClassic if that variant is chosen.
    if (SupportVariants(type)) path += GetCurrentVariant(type);
    return path;
}

bool PanelTypeExt::SupportVariants(PanelType type) { return type == PanelType::JoystickPanel; }

std::string PanelTypeExt::GetCurrentVariant(PanelType type) {
    if (!SupportVariants(type))
        throw base::Exception(base::Format("Panel variants for panel type {0} not supported", type));
    return base::EnumText(Profile::Instance().MiscSettings.JoystickPanelVariant);
}

PanelType PanelTypeExt::ToPanelType(const Panel* panel) {
    // The cast gives null for a null panel or one that isn't a ZRPanel, and the result is then
    // None.
    const auto* screen = dynamic_cast<const ZRPanel*>(panel);
    return screen && screen->PanelType() == PanelType::JoystickPanel ? PanelType::JoystickPanel : PanelType::None;
}
