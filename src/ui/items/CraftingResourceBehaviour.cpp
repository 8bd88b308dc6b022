#include "ui/items/CraftingResourceBehaviour.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "game/data/records/Stacks.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Common {

using Paths = AssetPathProvider;

DESCRIBE(CraftingResourceBehaviour, Base<UIBehaviourBase>, m_iconBackground, m_icon, m_iconMaterial, m_name, m_count)
DESCRIBE(CraftingResourceScrollItem, Base<ZRScrollListItem>, m_craftingResource)

void CraftingResourceBehaviour::SetMaterial(const ZR_Core::MaterialDesc& material) {
    Show({.Material = Paths::Material(material.Type, material.Quality),
          .Name = TextProvider::Get(material.Type, material.Quality),
          .NameColor = UIManager::Instance().ColorSettings().GetMaterialColor(material.Quality)},
         material.Count);
}

void CraftingResourceBehaviour::SetRune(const ZR_Core::RuneDesc& rune) {
    Show({.Background = Paths::RuneStone(rune.Type),
          .Icon = Paths::RuneIcon(rune.Type),
          .Name = TextProvider::Get(rune.Type),
          .NameColor = UIManager::Instance().ColorSettings().GetRuneNameColor(rune.Type)},
         rune.Count);
}

void CraftingResourceBehaviour::SetMoney(ResourceType type, int32_t count) {
    Show({.Icon = Paths::ReturnedMoneyIcon(type), .Name = TextProvider::GetRewardName(type)}, count);
}

void CraftingResourceBehaviour::Show(const Look& look, int32_t count) {
    const auto show = [](const engine::Handle<engine::SpriteRenderer>& sprite, const std::string& path) {
        sprite->GetObject().SetActive(!path.empty());
        if (!path.empty()) SetSprite(sprite, path);
    };
    show(m_iconBackground, look.Background);
    show(m_icon, look.Icon);
    show(m_iconMaterial, look.Material);
    m_name->SetText(look.Name);
    m_name->Color = look.NameColor;
    m_count->SetText(Numbers::FormatGrouped(count));
}

}
