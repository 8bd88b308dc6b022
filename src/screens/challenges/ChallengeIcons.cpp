/*
 * Chooses an icon prefab by the kind of a challenge and places a copy of it in the scene. The
 * class of the regularity settings decides which list is searched, and the new icon then adapts
 * itself to the challenge through SetChallenge.
 */
#include "screens/challenges/ChallengeIcons.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "engine/template/Instantiate.h"

using namespace ZR_Core;

DESCRIBE(ChallengeIcon, Base<engine::Component>)
DESCRIBE(PeriodTypeIcon, Type, Image)
DESCRIBE(ChallengeRegularityIcon, Base<ChallengeIcon>, m_periodIcons)
DESCRIBE(ChallengeIcons::Regular, Type, Icon)
DESCRIBE(ChallengeIcons::Specific, Type, Icon)
DESCRIBE(ChallengeIcons, m_challengeRegularityIcons, m_challengeSpecificIcons)

void ChallengeRegularityIcon::SetChallenge(const ChallengeBalanceDesc& challenge) {
    // The cast gives null for a challenge that isn't regular, and then all period images are
    // switched off.
    const auto* const regular = dynamic_cast<const ChallengeRegularSettings*>(challenge.RegularitySettings.Get());
    for (const PeriodTypeIcon& icon : m_periodIcons) icon.Image->SetActive(regular && regular->PeriodType == icon.Type);
}

// The cast serves as the test for the kind: if the settings are of another class, the list isn't
// searched and the result is null.
template <class Settings, class Icons>
static base::Ref<ChallengeIcon> FindIcon(const ChallengeBalanceDesc& challenge, const Icons& icons) {
    const auto* const settings = dynamic_cast<const Settings*>(challenge.RegularitySettings.Get());
    const auto* const icon =
        settings ? icons.Find([&](const auto& one) { return one.Type == settings->ChallengeType; }) : nullptr;
    return icon ? icon->Icon : nullptr;
}

base::Ref<ChallengeIcon> ChallengeIcons::Find(const ChallengeBalanceDesc& challenge) const {
    const auto regular = FindIcon<ChallengeRegularSettings>(challenge, m_challengeRegularityIcons);
    return regular ? regular : FindIcon<ChallengeSpecificSettings>(challenge, m_challengeSpecificIcons);
}

// Children must be destroyed immediately, since the loop waits for the count to fall. If no icon
// matches, the root stays empty.
void ChallengeIcons::Show(const ChallengeBalanceDesc& challenge, engine::SceneObject& root) const {
    while (root.ChildCount() > 0) engine::DestroyNow(root.Child(0));
    if (const auto icon = Find(challenge)) engine::Instantiate(*icon, {.Parent = root}).SetChallenge(challenge);
}
