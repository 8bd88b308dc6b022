#pragma once

#include "client/avatars/UIAvatar.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"
#include "ui/bars/UIProgressBarBase.h"
#include "ui/texts/FontReplacementSettings.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// The common part of the profile and the statistics page.
class PlayerPage : public VillageBuildingSubpanel {
public:
    RECORD(PlayerPage)

protected:
    void ShowName(const std::string& name, bool isBattlePassPremium);
    /// Shows the player's fame: the level and the progress to the next one.
    void ShowFame(int32_t battlePoints);
    void ShowLikes(int32_t count);
    void ShowRing(VIPRingType ring);
    /// Returns the local player's ring.
    static VIPRingType GetOwnRing();

    engine::Handle<UIAvatar> m_avatar;

private:
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_progressBar; // full at the highest level
    // Two old names: m_valorCount shows the fame, and m_honor the likes.
    engine::Handle<ZRText> m_level, m_nextLevel, m_valorCount, m_honor, m_playerName;
    engine::Handle<engine::Image> m_ringIcon;
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;
};

}
