/*
 * Shows a player's avatar, and drives the marks and the button with which players choose one.
 * SetAvatar releases the former picture, shows a sprite that comes with the game and, for social
 * networks, asks AvatarManager for a shared StreamAvatar. The widget holds that avatar through its
 * use count and reference count until TryDeInitAvatar gives both back. When the picture is there,
 * OnAvatarImageLoadFinish replaces the placeholder. The apply button depends on both marks, so a
 * change of either mark ends in UpdateApplyButton.
 */
#include "client/avatars/UIAvatar.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/profile/Profile.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/avatars/AvatarManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageEvents.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "game/data/util/ZRStringUtils.h"
#include "services/social/SocialNetwork.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Village {

DESCRIBE(UIAvatar, Base<UIBehaviourBase>, m_icon, m_image, m_firstSelection, m_currentAvatarIcon, m_buttonApply,
         m_useHalfResolutionAvatar, m_targetFacebookIconResolution, OPERATION(OnApplyClick))
DESCRIBE(UIAvatarLock, Base<UIAvatar>, m_lockedIcon)

// ---- Choosing an avatar

void UIAvatar::OnInit() {
    // Outside such a panel the widget just shows a picture. OnClick uses the panel without a
    // check, because it is only subscribed after this test.
    if (engine::As<IAvatarPanel>(Panel())) {
        if (Control()) m_subscriptions.Add(Control()->EventClick, Method<&UIAvatar::OnClick>(this));
        if (HasVillage())
            m_subscriptions.Add(PlayerEvents().EventAvatarChanged, Method<&UIAvatar::OnAvatarChanged>(this));
    }
    ResetSelection();
}

// Without this, the counts would stay above 0 and AvatarManager::Prune would keep the avatar.
void UIAvatar::OnDeInit() { TryDeInitAvatar(); }

void UIAvatar::OnClick() { engine::As<IAvatarPanel>(Panel())->OnAvatarClick(*this); }

void UIAvatar::OnApplyClick() {
    const auto panel = engine::As<IAvatarPanel>(Panel());
    if (panel && m_buttonApply && m_buttonApply->IsActive()) panel->OnAvatarApply(*this);
}

void UIAvatar::ShowSelection(bool isSelected) {
    // Without this mark the avatar can't be chosen: IsFirstSelected stays false, and so the apply
    // button is not shown.
    if (!m_firstSelection) return;
    m_firstSelection->SetActive(isSelected);
    UpdateApplyButton();
}

void UIAvatar::UpdateCurrentMark(AvatarType current) {
    if (!m_currentAvatarIcon) return;
    m_currentAvatarIcon->SetActive(current == m_type);
    UpdateApplyButton();
}

// The button is only offered where it would change something: a selected avatar that is already
// the current one has none.
void UIAvatar::UpdateApplyButton() {
    const bool isCurrent = m_currentAvatarIcon && m_currentAvatarIcon->IsActive();
    if (m_buttonApply) m_buttonApply->SetActive(IsFirstSelected() && !isCurrent);
}

/// The avatar of the local player.
static AvatarType CurrentAvatar() {
    const auto main = BX::Core::SingletonManual<IMainManager>::Instance();
    // During a battle, the session's own data about the player counts, not the village's.
    if (main && IsBattle(main->CurrentGameState())) return main->Session()->LocalPlayerGameplayInfo().Avatar.Type;
    return HasVillage() ? PlayerSession().PlayerDesc.Avatar : AvatarType::Unknown;
}

// ---- The picture

SpriteTarget UIAvatar::Target() const {
    if (m_icon) return m_icon;
    return m_image;
}

void UIAvatar::FitIcon(const engine::Sprite* downloaded) {
    if (!m_icon) return;
    engine::SceneObject& icon = m_icon->GetObject();
    // The scale is remembered before the first change, so the icon can return to it. SetAvatar
    // ensures this by calling FitIcon with null before any picture arrives.
    if (!m_defaultIconScale) m_defaultIconScale = icon.LocalScale();
    const float size = m_targetFacebookIconResolution;
    // Each side is scaled on its own. With a target of 128, a picture of 256 x 64 gets the scale
    // 0.5 x 2, so it fills the square but loses its proportions.
    icon.SetLocalScale(downloaded ? Vector3f(size / downloaded->Size.X, size / downloaded->Size.Y, 1)
                                  : *m_defaultIconScale);
}

void UIAvatar::SetAvatar(AvatarType type, const std::string& url) {
    // The former avatar goes first, so that its download can't replace the new picture later on.
    TryDeInitAvatar();
    m_avatarURL = url;
    m_type = type;
    FitIcon(nullptr);
    const bool isFromNetwork = type == AvatarType::Facebook || type == AvatarType::VK;
    if (isFromNetwork)
        SetSprite(Target(), AvatarManager::GetDefaultSpritePath(type, m_useHalfResolutionAvatar));
    else if (type >= AvatarType::Unknown && type <= AvatarType::Default25)
        SetSprite(Target(), AssetPathProvider::DefaultAvatar(type, m_useHalfResolutionAvatar));
    else
        BX::Core::Engine::Assert::Throw("AvatarType '" + base::EnumText(type) + "' not supported now!", this);
    if (m_currentAvatarIcon) UpdateCurrentMark(CurrentAvatar());
    // This comes last, because a picture that is already loaded is shown at once, and the
    // placeholder would otherwise cover it.
    if (isFromNetwork) ShowNetworkPicture();
}

void UIAvatar::TryDeInitAvatar() {
    m_download.Clear();
    // The exchange leaves null behind, so a second call doesn't lower the counts again.
    if (const auto avatar = std::exchange(m_avatar, nullptr)) {
        avatar->DecRefCount();
        avatar->DecUseCount();
    }
}

void UIAvatar::ShowNetworkPicture() {
    if (!ZR_Core::Utils::ZRStringUtils::IsUrl(m_avatarURL)) return;
    m_avatar = AvatarManager::Instance().GetAvatar(m_type, m_avatarURL, m_useHalfResolutionAvatar);
    // The use count keeps the avatar in the manager's list, and the reference count makes the
    // manager download its picture. TryDeInitAvatar must undo both.
    m_avatar->IncUseCount();
    m_avatar->IncRefCount();
    if (m_avatar->IsLoaded())
        OnAvatarImageLoadFinish(*m_avatar);
    else
        m_download.Add(m_avatar->EventImageLoadFinish, Method<&UIAvatar::OnAvatarImageLoadFinish>(this));
}

/// Keeps waiting after a failed download, because it is tried again.
void UIAvatar::OnAvatarImageLoadFinish(StreamAvatar& avatar) {
    const auto& picture = avatar.GetData();
    if (!picture) return;
    m_download.Clear();
    if (m_icon)
        m_icon->Sprite = picture;
    else if (m_image)
        m_image->Sprite = picture;
    FitIcon(picture.Get());
}

// ---- Social networks

void UIAvatarLock::SetAvatar(AvatarType type, const std::string& url) {
    UIAvatar::SetAvatar(type, url);
    const bool isFromNetwork = !ZR::MetagameService::IsDefault(type);
    // The lock appears if there is neither an address nor a login to take one from. For example,
    // Facebook with an empty address is locked until the player logs in with the linked account.
    if (m_lockedIcon) m_lockedIcon->SetActive(isFromNetwork && url.empty() && !OwnNetworkPictureUrl(type));
}

std::optional<std::string> OwnNetworkPictureUrl(AvatarType type) {
    using enum SocialNetwork::AuthorizeType;
    // Any type but VK selects Facebook here, even a default avatar. The next line sorts those out.
    const auto network = SocialNetwork::Find(type == AvatarType::VK ? Vkontakte : Facebook);
    if (ZR::MetagameService::IsDefault(type) || !network || !network->IsLoggedIn()) return std::nullopt;
    const auto& stored = Profile::Instance().AuthenticationSettings;
    const SocialNetwork::Player player = network->CurrentPlayer();
    // Being logged in isn't enough: with another account than the stored one, the result is
    // nullopt as well.
    if (player.ID != (type == AvatarType::VK ? stored.PlayerVK : stored.PlayerFacebook)) return std::nullopt;
    return player.AvatarURL;
}

}
