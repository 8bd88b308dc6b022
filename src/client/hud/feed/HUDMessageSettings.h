#pragma once

#include "app/sound/SoundItem.h"
#include "core/collections/BXDictionary.h"
#include "game/data/kinds/HUDMessages.h"
#include "game/data/kinds/Robbery.h"
#include "game/data/records/PlayerRecords.h"

/// How messages of one type are shown. Designers list these settings in the template of the feed.
class HUDMessageSettings {
public:
    HUDMessageContainerType ContainerType() const noexcept { return m_containerType; }
    HUDMessageType Type() const noexcept { return m_type; }
    /// A template with a HUDMessage.
    const base::Ref<engine::SceneObject>& Prototype() const noexcept { return m_prototype; }
    bool ShowAnim() const noexcept { return m_showAnim; }    ///< whether messages appear with an animation and effects
    int32_t Priority() const noexcept { return m_priority; } ///< higher values come first
    // In seconds.
    float LifeTime() const noexcept { return m_lifeTime; }
    float FadeInTime() const noexcept { return m_fadeInTime; }
    float FadeOutTime() const noexcept { return m_fadeOutTime; }
    // Battle icons, used if the message has none of its own.
    const std::string& LeftSpriteName() const noexcept { return m_leftSpriteName; }
    const std::string& RightSpriteName() const noexcept { return m_rightSpriteName; }
    SoundItem& OnAppearSound() const noexcept { return m_onAppearSound; }
    RECORD(HUDMessageSettings)

private:
    HUDMessageContainerType m_containerType{};
    HUDMessageType m_type{};
    base::Ref<engine::SceneObject> m_prototype;
    bool m_showAnim = false;
    int32_t m_priority = 0;
    float m_lifeTime = 3, m_fadeInTime = 0.5f, m_fadeOutTime = 0.5f;
    std::string m_leftSpriteName, m_rightSpriteName;
    mutable SoundItem m_onAppearSound; // mutable because it plays
};

/// The contents of a message. Some types need the derived classes below.
struct HUDMessageArgs : base::Object {
    std::vector<std::string> MessageArgs; ///< for {0}, {1} and so on in the text
    /// True if the valor is added to that of other kills, and not shown in the message.
    bool UseIndependentValorContainer = false;
    int32_t ReceivedValor = 0; ///< by the local player
    std::optional<ZR_Core::PlayerAvatarDesc> LeftAvatar, RightAvatar;
    std::string LeftSprite, RightSprite; ///< battle icons
    std::string TrailEffectName;         ///< follows the valor as it flies to the score
};

struct HUDMessageWithTimerArgs : HUDMessageArgs {
    float LifeTime = 0;     // seconds
    float CreationTime = 0; ///< battle time at which it was created: it may have to wait for other messages
};
struct HUDMessageWithTimerExtendedArgs : HUDMessageArgs {
    // In seconds. The countdown changes colour when less than ImportantTime is left.
    float TimeLeftToEnd = 0, ImportantTime = 0, LifeAfterTimerEnded = 0;
    float CreationTime = 0; ///< battle time at which it was created: it may have to wait for other messages
};
/// Negative counts are losses.
struct HUDMessageWithResourceIconArgs : HUDMessageArgs {
    int32_t GoldCount = 0, SilverCount = 0, MaterialCount = 0, RuneCount = 0;
};
struct HUDMessageDrakkarBurnedArgs : HUDMessageArgs {
    bool IsPlayerBurned = false; ///< the local player has burned the ship
};
struct RobbedGoodAmount {
    int32_t Amount = 0;    ///< without CardBonus
    int32_t CardBonus = 0; ///< added by effects, such as those of cards
};
struct HUDMessageOnBuildingRobbedArgs : HUDMessageArgs {
    BXDictionary<RobbedGoodType, RobbedGoodAmount> RobbedGoods;
};
