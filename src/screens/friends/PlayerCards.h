#pragma once

#include "protocol/metagame/FriendCommands.h"
#include "ui/panels/UISpin.h"

#include <optional>

/// Asks the village's host for the cards of players, which come as an event. It ends with Stop, and with the first Tick
/// after the host has gone.
class PlayerCards {
public:
    using List = ZR_MultiplayerCore::FriendListType;
    using Cards = BXList<ZR_Core::ExtendedPlayerInfo>;
    using OnCards = std::function<void(const Cards&)>;

    /// Each list of a screen has its own answers.
    PlayerCards(List list, OnCards onCards) : m_list(list), m_onCards(std::move(onCards)) {}
    PlayerCards(const PlayerCards&) = delete;
    /// Input is blocked until they come.
    void Ask(BXList<int32_t> accounts);
    /// Of players who are shown already, while the player goes on. False when nobody is asked.
    bool Renew(BXList<int32_t> accounts);
    bool IsWaiting() const noexcept { return m_waitingFor > 0; }
    /// Levels rise and friends come and go while the player looks at them.
    bool AreOld() const;
    void Tick();
    void Stop();

private:
    void OnAnswer(const base::Ref<ZR_MultiplayerCore::CmdGetAdditionalInfoFriendAnswerDesc>& answer);

    const List m_list;
    const OnCards m_onCards;
    int32_t m_waitingFor = 0; // answers
    float m_age = 0;          // seconds since they were asked for
    std::optional<UIBlock> m_block;
    Subscriptions m_subscriptions;
};
