#pragma once

#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "game/data/balance/Challenges.h"

/// The picture of a challenge.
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

/// Also tells how long it goes.
class ChallengeRegularityIcon final : public ChallengeIcon {
public:
    void SetChallenge(const ZR_Core::ChallengeBalanceDesc& challenge) override;
    RECORD(ChallengeRegularityIcon)

private:
    BXList<PeriodTypeIcon> m_periodIcons;
};

/// Which picture each kind has.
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

    /// The first one that fits, or none.
    base::Ref<ChallengeIcon> Find(const ZR_Core::ChallengeBalanceDesc& challenge) const;
    /// Puts it below `root`, in place of the one there.
    void Show(const ZR_Core::ChallengeBalanceDesc& challenge, engine::SceneObject& root) const;
};
