#pragma once

#include "game/data/records/PlayerRecords.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Village {

/// A player's picture, on a canvas or in the scene.
class UIAvatar : public UIBehaviourBase {
public:
    virtual void SetAvatar(AvatarType type, const std::string& url);
    RECORD(UIAvatar)

private:
    // The first one that is there counts.
    engine::Handle<engine::SpriteRenderer> m_icon;
    engine::Handle<engine::Image> m_image;
    bool m_useHalfResolutionAvatar = false;
};

}

using ZR_Client::UI::Village::UIAvatar;
