#pragma once

#include "engine/render/SpriteRenderer.h"
#include "game/data/kinds/Items.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Core {
struct MaterialDesc;
struct RuneDesc;
}

namespace ZR_Client::UI::Common {

/// A line that shows the amount of a crafting resource.
class CraftingResourceBehaviour final : public UIBehaviourBase {
public:
    void SetMaterial(const ZR_Core::MaterialDesc& material);
    void SetRune(const ZR_Core::RuneDesc& rune);
    void SetMoney(ResourceType type, int32_t count);
    RECORD(CraftingResourceBehaviour)

private:
    struct Look {
        std::string Background, Icon, Material; // sprite paths; hidden if empty
        std::string Name;
        engine::Color NameColor;
    };
    void Show(const Look& look, int32_t count);

    engine::Handle<engine::SpriteRenderer> m_iconBackground, m_icon, m_iconMaterial;
    engine::Handle<ZRText> m_name, m_count;
};

/// Shows a crafting resource as an item of a scroll list. Not used by any template yet.
class CraftingResourceScrollItem final : public ZRScrollListItem {
public:
    void SetMaterial(const ZR_Core::MaterialDesc& material) const { m_craftingResource->SetMaterial(material); }
    void SetRune(const ZR_Core::RuneDesc& rune) const { m_craftingResource->SetRune(rune); }
    void SetMoney(ResourceType type, int32_t count) const { m_craftingResource->SetMoney(type, count); }
    RECORD(CraftingResourceScrollItem)

private:
    engine::Handle<CraftingResourceBehaviour> m_craftingResource;
};

}
