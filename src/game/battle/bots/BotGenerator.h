#pragma once

#include "game/battle/queue/QueueClient.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/SessionInfo.h"
#include "game/data/balance/Bots.h"

#include <atomic>

namespace ZR_Core {

/// IDs for generated objects: 1001 to 9999, then starting over. The IDs of what players own are outside of this range.
class GeneratedIds {
public:
    static constexpr int32_t Start = 1000;
    static constexpr int32_t End = 9999;

    /// Thread-safe.
    int32_t Next();
    /// Throws Exception if the ID is in the range of generated IDs.
    static void ValidatePlayerId(int32_t id);

private:
    std::atomic<int32_t> m_lastId = Start;
};

/// Creates bots for the battle queue.
class BotClientGenerator {
public:
    int32_t NextAccountID() { return m_accountIds.Next(); }
    base::Ref<QueueClient> CreateBotQueueClient(int32_t connectionID);
    static std::string GetRandomName(); ///< for a player
    static AvatarType GetRandomAvatar();
    /// Returns a random metascore that differs from `metascore` by up to 5%.
    static int32_t GenerateRandomMetascoreForBot(int32_t metascore);
    static void ValidatePlayerAccountID(int32_t accountID) { GeneratedIds::ValidatePlayerId(accountID); }

private:
    GeneratedIds m_accountIds;
};

/// Creates bots for the battle that this program runs, each with a ship, characters and a locket of glyphs, and adds
/// them to the session. At most `maxSlots` of a bot's characters fight at the same time. Without an account ID, a bot
/// gets a new one.
class BotGenerator : public BotClientGenerator {
public:
    /// Bots don't get premium characters from later battle pass seasons.
    explicit BotGenerator(int32_t seasonNumber) : m_seasonNumber(seasonNumber) {}

    /// Creates a bot with one character of every available type.
    void CreateSessionInfoBot(TeamType teamUID, int32_t maxSlots, int32_t drakkarLevel);
    void CreateSessionInfoBot(TeamType teamUID,
                              const BotGenerationDifficultyDesc::GenerationSettings& generationSettings,
                              AvatarType avatar, int32_t maxSlots, int32_t drakkarLevel, int32_t accountID = 0);
    void CreateSessionInfoBot(TeamType teamUID, const BXList<CharacterViewType>& characterTypes, int32_t maxSlots,
                              int32_t drakkarLevel);
    void CreateBotByTypes(TeamType teamUID, AvatarType avatar, const BXList<CharacterViewType>& characterViewTypes,
                          int32_t maxSlots, int32_t drakkarLevel, int32_t accountID = 0);
    /// Creates a bot with the characters of another player.
    void CreateMirrorBot(TeamType teamUID, AvatarType avatar, const AccountGameplayInfo& other, int32_t maxSlots);

    bool IsGenerationDisabled(CharacterViewType characterViewType) const;
    static std::string GetRandomName(); ///< for a character
    static void ValidatePlayerCharacterID(int32_t characterID) { GeneratedIds::ValidatePlayerId(characterID); }
    static void ValidatePlayerEquipmentItemID(int32_t equipmentID) { GeneratedIds::ValidatePlayerId(equipmentID); }

private:
    struct Bot {
        base::Ref<SessionInfoPlayer> Player;
        base::Ref<AccountGameplayInfo> Gameplay;
    };
    Bot NewBot(TeamType teamUID, AvatarType avatar, int32_t maxSlots, int32_t accountID = 0);
    static void AddToSession(Bot bot, int32_t trophies);
    void CreateCharacterDesc(AccountGameplayInfo& gameplayInfo, CharacterViewType viewType, int32_t level);
    void CloneCharacterDesc(AccountGameplayInfo& gameplayInfo, const AccountGameplayInfo& other,
                            const CharacterDesc& otherCharacter);

    const int32_t m_seasonNumber;
    GeneratedIds m_characterIds;
    GeneratedIds m_equipmentIds;
};

}
