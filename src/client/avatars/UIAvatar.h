#pragma once

#include "client/avatars/StreamAvatar.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Village {

class UIAvatar;

/// A panel on which the player chooses among avatars. They tell it of clicks.
struct IAvatarPanel {
    virtual ~IAvatarPanel() = default;
    virtual void OnAvatarClick(UIAvatar& avatar) = 0;
    /// The player has pressed the avatar's own button.
    virtual void OnAvatarApply(UIAvatar& avatar) = 0;
};

/// A player's picture, on a canvas or in the scene. One from a social network comes when it has been downloaded.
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
    void OnAvatarChanged(const ZR_Core::PlayerDesc& player) { ShowWhetherCurrent(player.Avatar); }
    void ShowWhetherCurrent(AvatarType current);
    void ShowSelection(bool isSelected);
    void UpdateApplyButton();

    void TryDeInitAvatar();
    void ShowNetworkPicture();
    void OnAvatarImageLoadFinish(StreamAvatar& avatar);
    SpriteTarget Target() const;
    /// The picture's own size, or that of a downloaded one.
    void FitIcon(const engine::Sprite* downloaded);

    // The first one that is there counts.
    engine::Handle<engine::SpriteRenderer> m_icon;
    engine::Handle<engine::Image> m_image;
    engine::Handle<engine::SceneObject> m_firstSelection;    // none: nobody chooses it
    engine::Handle<engine::SceneObject> m_currentAvatarIcon; // marks the one that the player has
    engine::Handle<engine::SceneObject> m_buttonApply;
    bool m_useHalfResolutionAvatar = false;
    float m_targetFacebookIconResolution = 128; // in pixels, of a downloaded picture in the scene

    base::Ref<StreamAvatar> m_avatar; // none: it comes with the game
    std::optional<Vector3f> m_defaultIconScale;
    std::string m_avatarURL;
    AvatarType m_type{};
    ViewSubscriptions m_download;
};

/// One that the player may choose only when he is logged in at that social network.
class UIAvatarLock final : public UIAvatar {
public:
    void SetAvatar(AvatarType type, const std::string& url) override;
    RECORD(UIAvatarLock)

private:
    engine::Handle<engine::SceneObject> m_lockedIcon;
};

/// The address of the player's own picture at a social network. None unless he is logged in there with the account that
/// belongs to this one.
std::optional<std::string> OwnNetworkPicture(AvatarType type);

}

using ZR_Client::UI::Village::UIAvatar;
using ZR_Client::UI::Village::UIAvatarLock;
