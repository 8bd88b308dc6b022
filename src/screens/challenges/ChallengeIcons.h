#pragma once

#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "game/data/balance/Challenges.h"

/// The icon of a challenge.
class ChallengeIcon : public engine::Component {
public:
    virtual void SetChallenge(const ZR_Core::ChallengeBalanceDesc&) {}
    RECORD(ChallengeIcon)
};

struct PeriodTypeIcon {
    ZR_Core::RegularChallengePeriodType Type = ZR_Core::RegularChallengePeriodType::Daily;
    engine::Handle<engine::SceneObject> Image;
    RECORD(PeriodTypeIcon)
};

/// An icon that also shows the duration of the challenge.
class ChallengeRegularityIcon final : public ChallengeIcon {
public:
    void SetChallenge(const ZR_Core::ChallengeBalanceDesc& challenge) override;
    RECORD(ChallengeRegularityIcon)

private:
    BXList<PeriodTypeIcon> m_periodIcons;
};

/// The icons for each type of challenge.
struct ChallengeIcons {
    struct Regular {
        ZR_Core::RegularChallengeType Type{};
        base::Ref<ChallengeIcon> Icon;
        RECORD(Regular)
    };
    struct Specific {
        ZR_Core::SpecificChallengeType Type{};
        base::Ref<ChallengeIcon> Icon;
        RECORD(Specific)
    };
    BXList<Regular> m_challengeRegularityIcons;
    BXList<Specific> m_challengeSpecificIcons;
    RECORD(ChallengeIcons)

    /// Returns the first matching icon, or null.
    base::Ref<ChallengeIcon> Find(const ZR_Core::ChallengeBalanceDesc& challenge) const;
    /// Replaces the icon under `root`.
    void Show(const ZR_Core::ChallengeBalanceDesc& challenge, engine::SceneObject& root) const;
};
