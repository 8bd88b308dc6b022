#include "client/avatars/UIAvatar.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"

namespace ZR_Client::UI::Village {

DESCRIBE(UIAvatar, Base<UIBehaviourBase>, m_icon, m_image, m_useHalfResolutionAvatar)

void UIAvatar::SetAvatar(AvatarType type, const std::string&) {
    std::string path;
    if (type == AvatarType::Facebook)
        path = AssetPathProvider::DefaultFacebookAvatar(m_useHalfResolutionAvatar);
    else if (type == AvatarType::VK)
        path = AssetPathProvider::DefaultVKAvatar(m_useHalfResolutionAvatar);
    else if (type >= AvatarType::Unknown && type <= AvatarType::Default25)
        path = AssetPathProvider::DefaultAvatar(type, m_useHalfResolutionAvatar);
    else
        return BX::Core::Engine::Assert::Throw("AvatarType '" + base::EnumText(type) + "' not supported now!", this);
    if (m_icon)
        SetSprite(m_icon, path);
    else if (m_image)
        SetSprite(m_image, path);
}

}
