#pragma once

#include "client/avatars/StreamAvatar.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Village {

class UIAvatar;

/// A panel where the player chooses an avatar. The avatars notify it of clicks.
struct IAvatarPanel {
    virtual ~IAvatarPanel() = default;
    virtual void OnAvatarClick(UIAvatar& avatar) = 0;
    /// Called when the player has pressed the avatar's own button.
    virtual void OnAvatarApply(UIAvatar& avatar) = 0;
};

/// A player's picture, on a canvas or in the scene. Pictures from social networks appear when they have been
/// downloaded.
class UIAvatar : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;

    virtual void SetAvatar(AvatarType type, const std::string& url);
    AvatarType Type() const noexcept { return m_type; }
    const std::string& AvatarURL() const noexcept { return m_avatarURL; }

    void SetFirstSelected() { ShowSelection(true); }
    void ResetSelection() { ShowSelection(false); }
    bool IsFirstSelected() const { return m_firstSelection && m_firstSelection->IsActive(); }
    void OnApplyClick();
    RECORD(UIAvatar)

private:
    void OnClick();
    void OnAvatarChanged(const ZR_Core::PlayerDesc& player) { UpdateCurrentMark(player.Avatar); }
    void UpdateCurrentMark(AvatarType current);
    void ShowSelection(bool isSelected);
    void UpdateApplyButton();

    void TryDeInitAvatar();
    void ShowNetworkPicture();
    void OnAvatarImageLoadFinish(StreamAvatar& avatar);
    SpriteTarget Target() const;
    /// Uses the icon's own size, or the size for downloaded pictures.
    void FitIcon(const engine::Sprite* downloaded);

    // The first of these two that is set shows the picture.
    engine::Handle<engine::SpriteRenderer> m_icon;
    engine::Handle<engine::Image> m_image;

    engine::Handle<engine::SceneObject> m_firstSelection;    // marks the chosen one; null if players can't choose
    engine::Handle<engine::SceneObject> m_currentAvatarIcon; // marks the player's current avatar
    engine::Handle<engine::SceneObject> m_buttonApply;
    bool m_useHalfResolutionAvatar = false;
    float m_targetFacebookIconResolution = 128; // downloaded pictures in the scene are scaled to this size

    base::Ref<StreamAvatar> m_avatar; // null for pictures that come with the game
    std::optional<Vector3f> m_defaultIconScale;
    std::string m_avatarURL;
    AvatarType m_type{};
    ViewSubscriptions m_download;
};

/// An avatar that players can only choose when they are logged in to its social network.
class UIAvatarLock final : public UIAvatar {
public:
    void SetAvatar(AvatarType type, const std::string& url) override;
    RECORD(UIAvatarLock)

private:
    engine::Handle<engine::SceneObject> m_lockedIcon;
};

/// The address of the player's own picture in a social network, or nullopt if they aren't logged in there with the
/// account that is linked to their account in the game.
std::optional<std::string> OwnNetworkPictureUrl(AvatarType type);

}

using ZR_Client::UI::Village::UIAvatar;
using ZR_Client::UI::Village::UIAvatarLock;
