/*
 * Keeps the state of a battle slot for players and companions, copies it, and turns it into binary
 * records and JSON. A derived WriteTo or ReadFrom runs the base version first and then handles its
 * own fields, so the two must keep the same order. Reading and syncing change the UID, state and
 * name through setters, which log or raise events. A player owns its companions and writes them
 * inside its own record.
 */
#include "game/battle/session/SessionInfo.h"

#include "base/Guid.h"
#include "base/Text.h"
#include "base/Wire.h"
#include "game/data/records/AccountRecords.h"
#include "logging/Logger.h"

namespace ZR_Core {

using base::wire::As;
using base::wire::ReadFields;
using base::wire::WriteFields;

namespace {

constexpr std::string_view LogLayer = "ZR-9200"; // the number of an old issue

/// Puts a name on one line, short enough to be displayed above a character. Hosts can send any name.
std::string ToOneLine(std::string_view name) {
    constexpr int32_t MaxLetters = 16; // players can choose up to 13
    std::string line;
    // Counts decoded characters, not bytes, and a replaced control character counts too. A name of
    // 20 letters is cut to its first 16.
    for (int32_t count = 0; !name.empty() && count < MaxLetters; count++) {
        const char32_t letter = base::PopCharacter(name);
        const bool isControl =
            letter < U' ' || (letter >= 0x7F && letter < 0xA0) || letter == 0x2028 || letter == 0x2029;
        base::AppendCharacter(line, isControl ? U' ' : letter);
    }
    return line;
}
}

// ---- Players and companions

void SessionInfo::SetCharacterUID(uint32_t uid) {
    BX::Core::Logger::Log(LogLayer, base::Format("{0}. CharacterUID {0} => {1}", m_characterUID, uid));
    m_characterUID = uid;
}

void SessionInfo::SetCharacterExist(bool exist) {
    BX::Core::Logger::Log(LogLayer,
                          base::Format("{0}. CharacterExist {1} => {2}", m_characterUID, m_characterExist, exist));
    m_characterExist = exist;
}

bool SessionInfo::IsBotHACK() const { return IsBotAccount(AccountID); }

void SessionInfo::CopyFrom(const SessionInfo& other) {
    AccountID = other.AccountID;
    SetCharacterUID(other.m_characterUID);
    CurrentGameState = other.CurrentGameState;
    TeamUID = other.TeamUID;
    SetCharacterExist(other.m_characterExist);
}

// CharacterExist isn't sent, so the reading object keeps the value it had.
void SessionInfo::WriteTo(base::BinaryWriter& writer) const {
    WriteFields(writer, this, AccountID, m_characterUID, As<uint8_t>(CurrentGameState), TeamUID);
}

void SessionInfo::ReadFrom(base::BinaryReader& reader) {
    uint32_t uid = 0;
    ReadFields(reader, this, AccountID, uid, As<uint8_t>(CurrentGameState), TeamUID);
    SetCharacterUID(uid);
}

base::Json SessionInfo::Fields() const {
    return base::Json::Object{{"AccountID", AccountID},
                              {"CurrentGameState", static_cast<int32_t>(CurrentGameState)},
                              {"TeamUID", static_cast<int32_t>(TeamUID)},
                              {"CharacterUID", m_characterUID},
                              {"CharacterExist", m_characterExist}};
}

// ---- Companions

void SessionInfoAI::CopyFrom(const SessionInfoAI& other) {
    SessionInfo::CopyFrom(other);
    SessionInfoIndex = other.SessionInfoIndex;
}

void SessionInfoAI::WriteTo(base::BinaryWriter& writer) const {
    SessionInfo::WriteTo(writer);
    writer.Write(SessionInfoIndex);
}

void SessionInfoAI::ReadFrom(base::BinaryReader& reader) {
    SessionInfo::ReadFrom(reader);
    SessionInfoIndex = reader.Read<int32_t>();
}

base::Json SessionInfoAI::Fields() const {
    base::Json fields = SessionInfo::Fields();
    fields.Set("SessionInfoIndex", SessionInfoIndex);
    return fields;
}

// ---- Players

SessionInfoPlayer::SessionInfoPlayer(const SessionInfoPlayer& other)
    : SessionInfo(other), ConnectionID(other.ConnectionID), Platform(other.Platform), IP(other.IP),
      UniqueSessionId(other.UniqueSessionId), IsBattlePassPremium(other.IsBattlePassPremium),
      m_currentState(other.m_currentState), m_name(other.m_name), m_isBot(other.m_isBot) {
    // Companions are copied one by one, so that changes to a clone don't reach the original's.
    // Event subscriptions stay with the original.
    for (const auto& ai : other.m_ais) m_ais.Add(base::Make<SessionInfoAI>(*ai));
}

SessionInfoPlayer::SessionInfoPlayer(bool isBot, int32_t accountID, TeamType team, int32_t maxSlots)
    : ConnectionID(-1), UniqueSessionId(base::Format(".{0}.{1}.", accountID, base::Guid::NewGuid())), m_isBot(isBot) {
    AccountID = accountID;
    TeamUID = team;
    // The player takes one slot itself: a maxSlots of 3 gives companions 0 and 1, and 1 or less
    // gives none.
    for (int32_t i = 0; i < maxSlots - 1; i++) {
        const auto ai = base::Make<SessionInfoAI>();
        ai->SessionInfoIndex = i;
        ai->AccountID = accountID;
        ai->TeamUID = team;
        m_ais.Add(ai);
    }
}

void SessionInfoPlayer::SetCurrentState(State state) {
    // The new state is stored before the event is raised, so listeners already see it in the
    // player. Setting the same state again raises nothing.
    if (std::exchange(m_currentState, state) != state) EventCurrentStateChanged.SafeInvoke(*this, state);
}

void SessionInfoPlayer::SetName(const std::string& name) {
    std::string line = ToOneLine(name);
    // Compares the shortened line, so names that differ only after the 16th letter raise no event.
    if (line == m_name) return;
    m_name = std::move(line);
    EventPlayerNameChanged.SafeInvoke(m_name);
}

// Updates the existing objects in place and leaves the player's own account, team, name and
// connection alone. The state event is raised before the companions are updated.
void SessionInfoPlayer::ApplySync(const SessionInfoPlayer& other) {
    m_isBot = other.m_isBot;
    SetCharacterUID(other.CharacterUID());
    CurrentGameState = other.CurrentGameState;
    SetCurrentState(other.m_currentState);
    SetCharacterExist(other.CharacterExist());
    // Pairs companions by position up to the end of the shorter list: with 2 here and 3 there, the
    // third is ignored.
    for (int32_t i = 0; i < std::min(m_ais.Count(), other.m_ais.Count()); i++) m_ais[i]->CopyFrom(*other.m_ais[i]);
}

// Platform, IP, ProtocolVersion and BundleVersion aren't sent, and ReadFrom leaves them as they
// are.
void SessionInfoPlayer::WriteTo(base::BinaryWriter& writer) const {
    SessionInfo::WriteTo(writer);
    WriteFields(writer, this, UniqueSessionId, m_isBot, ConnectionID, m_name, As<uint8_t>(m_currentState));
    writer.Write(m_ais.Count());
    for (const auto& ai : m_ais) ai->WriteTo(writer);
    writer.Write(IsBattlePassPremium);
}

void SessionInfoPlayer::ReadFrom(base::BinaryReader& reader) {
    SessionInfo::ReadFrom(reader);
    std::string name;
    State state{};
    ReadFields(reader, this, UniqueSessionId, m_isBot, ConnectionID, name, As<uint8_t>(state));
    // Name and state come through locals so that the setters can shorten the name and raise events
    // for changes. Listeners run before the companions and IsBattlePassPremium are read.
    SetName(name);
    SetCurrentState(state);
    m_ais.Clear();
    // The account takes 4, the UID 4, the game state 1 and the index 4, which leaves 4 for
    // TeamUID. It has to change with the fields that a companion writes.
    constexpr size_t CompanionSize = 17; // in bytes
    for (size_t left = reader.ReadCount(CompanionSize); left > 0; left--) {
        m_ais.Add(base::Make<SessionInfoAI>());
        m_ais[m_ais.Count() - 1]->ReadFrom(reader);
    }
    IsBattlePassPremium = reader.Read<bool>();
}

base::Json SessionInfoPlayer::Fields() const {
    base::Json fields = SessionInfo::Fields();
    base::Json::Array companions;
    for (const auto& ai : m_ais) companions.push_back(ai->Fields());
    fields.Set("AIs", companions);
    fields.Set("CurrentState", static_cast<int32_t>(m_currentState));
    fields.Set("Name", m_name);
    fields.Set("IsBot", m_isBot);
    fields.Set("ConnectionID", ConnectionID);
    fields.Set("Platform", Platform);
    fields.Set("IP", IP ? base::Json(*IP) : base::Json());
    fields.Set("ProtocolVersion", ProtocolVersion);
    fields.Set("BundleVersion", BundleVersion ? base::Json(*BundleVersion) : base::Json());
    fields.Set("UniqueSessionId", UniqueSessionId);
    fields.Set("IsBattlePassPremium", IsBattlePassPremium);
    return fields;
}

}
