#pragma once

#include "base/Json.h"
#include "base/Record.h"
#include "core/collections/BXList.h"
#include "core/events/Event.h"
#include "game/battle/session/ITarget.h"

namespace ZR_Core {

/// A slot in a battle: who controls which character.
class SessionInfo : public base::Object {
public:
    /// Equip: waits for a character. Respawn: it is about to spawn. Fight: it has spawned.
    INNER_ENUM(GameState, uint8_t, Equip, Respawn, Fight)

    SessionInfo() = default;
    SessionInfo(const SessionInfo& other) { CopyFrom(other); }

    int32_t AccountID = -1;
    GameState CurrentGameState = GameState::Equip;
    TeamType TeamUID = TeamType::Neutral;
    uint32_t CharacterUID() const { return m_characterUID; }
    void SetCharacterUID(uint32_t uid);
    /// True from the spawn until the body is removed. CharacterSpawned is only true until the death.
    bool CharacterExist() const { return m_characterExist; }
    void SetCharacterExist(bool exist);
    virtual bool IsBot() const = 0;

    bool CharacterSpawned() const { return CurrentGameState == GameState::Fight; }
    bool CharacterValid() const { return CharacterSpawned() && m_characterUID != NoUID && m_characterExist; }
    /// Decides by the account, unlike IsBot. So it is also true for the companions of bots.
    bool IsBotHACK() const;
    void CopyFrom(const SessionInfo& other);

    virtual void WriteTo(base::BinaryWriter& writer) const;
    virtual void ReadFrom(base::BinaryReader& reader);
    /// As JSON, for logs.
    std::string ToString() const { return Fields().ToString(); }
    virtual base::Json Fields() const;

private:
    uint32_t m_characterUID = NoUID;
    bool m_characterExist = false;
};

/// A player's companion.
class SessionInfoAI : public SessionInfo {
public:
    int32_t SessionInfoIndex = INT32_MAX; ///< index among the player's companions
    bool IsBot() const override { return false; }
    void CopyFrom(const SessionInfoAI& other);
    void WriteTo(base::BinaryWriter& writer) const override;
    void ReadFrom(base::BinaryReader& reader) override;
    base::Json Fields() const override;
};

/// A player, or the bot that replaces one, with their companions.
class SessionInfoPlayer : public SessionInfo {
public:
    /// Leave: disconnected, and may return. Left: has left the battle, and can't return.
    INNER_ENUM(State, uint8_t, Leave, Loading, Loaded, Left)

    SessionInfoPlayer() = default;
    SessionInfoPlayer(const SessionInfoPlayer& other); ///< doesn't copy ProtocolVersion and BundleVersion
    /// Creates a player or bot with maxSlots - 1 companions.
    SessionInfoPlayer(bool isBot, int32_t accountID, TeamType team, int32_t maxSlots);

    ActionNative<SessionInfoPlayer&, State> EventCurrentStateChanged;
    ActionNative<std::string> EventPlayerNameChanged;

    const BXList<base::Ref<SessionInfoAI>>& AIs() const { return m_ais; }
    State CurrentState() const { return m_currentState; }
    void SetCurrentState(State state);
    const std::string& Name() const { return m_name; }
    void SetName(const std::string& name);
    bool IsBot() const override { return m_isBot; }
    void SetIsBot(bool isBot) { m_isBot = isBot; }
    int32_t ConnectionID = 0;
    std::string Platform;
    std::optional<std::string> IP;
    int32_t ProtocolVersion = 0;
    std::optional<std::string> BundleVersion;
    std::string UniqueSessionId;
    bool IsBattlePassPremium = false;
    int32_t CharacterSlotCount() const { return m_ais.Count() + 1; }

    base::Ref<SessionInfoPlayer> Clone() const { return base::Make<SessionInfoPlayer>(*this); }
    /// Applies the host's data about the same player.
    void ApplySync(const SessionInfoPlayer& other);
    void WriteTo(base::BinaryWriter& writer) const override;
    void ReadFrom(base::BinaryReader& reader) override;
    base::Json Fields() const override;

private:
    BXList<base::Ref<SessionInfoAI>> m_ais;
    State m_currentState = State::Loading;
    std::string m_name;
    bool m_isBot = false;
};

inline bool IsLeave(SessionInfoPlayer::State state) { return state == SessionInfoPlayer::State::Leave; }
inline bool IsLoading(SessionInfoPlayer::State state) { return state == SessionInfoPlayer::State::Loading; }
inline bool IsLoaded(SessionInfoPlayer::State state) { return state == SessionInfoPlayer::State::Loaded; }
inline bool IsLeft(SessionInfoPlayer::State state) { return state == SessionInfoPlayer::State::Left; }
inline bool IsAnyLeave(SessionInfoPlayer::State state) { return IsLeave(state) || IsLeft(state); }

}
