#pragma once

#include "protocol/metagame/FriendCommands.h"
#include "ui/panels/UISpin.h"

#include <optional>

/// Requests player cards from the village host, and passes them to a function when they arrive. Player cards are
/// the profiles that lists of players show. Without an answer, waiting ends with Stop, or with the first Tick after the
/// host has disconnected.
class PlayerCardRequests {
public:
    using List = ZR_MultiplayerCore::FriendListType;
    using Cards = BXList<ZR_Core::ExtendedPlayerInfo>;
    using OnCards = std::function<void(const Cards&)>;

    /// Each list of a screen gets its own answers.
    PlayerCardRequests(List list, OnCards onCards) : m_list(list), m_onCards(std::move(onCards)) {}
    PlayerCardRequests(const PlayerCardRequests&) = delete;
    /// Requests the cards and blocks input until they arrive.
    void Request(BXList<int32_t> accounts);
    /// Requests the cards of players that are already shown, without blocking input. Returns false if nothing was
    /// requested.
    bool Refresh(BXList<int32_t> accounts);
    bool IsWaiting() const noexcept { return m_pendingAnswers > 0; }
    /// True if the cards should be refreshed, because levels and online status change over time.
    bool AreOutdated() const;
    void Tick();
    void Stop();

private:
    void OnAnswer(const base::Ref<ZR_MultiplayerCore::CmdGetAdditionalInfoFriendAnswerDesc>& answer);

    const List m_list;
    const OnCards m_onCards;
    int32_t m_pendingAnswers = 0;
    float m_age = 0; // in seconds since the last request
    std::optional<UIBlock> m_block;
    Subscriptions m_subscriptions;
};
