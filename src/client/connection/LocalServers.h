#pragma once

#include "base/ChildProcess.h"
#include "base/DateTime.h"
#include "base/File.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"

/// The servers for players who play on this machine. They are a separate program, which the game starts. It ends with
/// the game, even if the game crashes.
class LocalServers final : public BX::Core::Singleton<LocalServers> {
public:
    /// The servers' data. It isn't in the player's own folder, so players who delete that one can still log in to their
    /// village.
    static std::filesystem::path Folder();

    /// Starts the servers in the background, so that the player has to wait less when they are needed. Does nothing if
    /// they are running.
    void Launch();
    /// Starts the servers if they aren't running or don't answer. Waits until they can be reached, however long they
    /// check and repair their files. Throws base::Exception with a sentence that explains why they can't start.
    Duskel::Async::Task<> StartAsync();
    /// The reason why starting takes long: "check" or "repair" for checking or repairing their files, "save" if the
    /// servers of the previous game are still saving. Usually empty.
    const std::string& StartupStep() const noexcept { return m_startupStep; }
    ActionNative<> EventStartupStepChanged;
    /// If friends are still in a battle, the servers finish it first.
    void Stop();
    /// Asks servers that have only finished a battle of friends to exit, so that the next ones can start. Repeat it
    /// until it returns a file, and keep that until they have exited.
    static std::optional<base::File> RequestFolder();
    /// How long StartAsync waits for the servers of the previous game, which may be saving to a slow disk. If the data
    /// is still in use after that, other servers are running that won't end by themselves.
    static inline base::TimeSpan SavingTimeout = std::chrono::minutes(2);

    /// The address of this machine for friends who want to join, set before the servers start. If it is empty, the
    /// player plays alone.
    std::string FriendsAddress;
    /// Raised with the link when friends can join.
    ActionNative<const std::string&> EventOpenToFriends;

    /// Empty if no servers are running.
    const std::string& Url() const noexcept { return m_url; }
    int32_t ProcessId() const noexcept { return m_process ? m_process->Id() : 0; }

private:
    void DeInit() override { Stop(); }
    Duskel::Async::Task<bool> IsRespondingAsync() const;
    void SetStartupStep(std::string step);
    void NotifyOpenToFriends() const;

    std::string m_url;
    std::string m_startupStep;
    base::Ref<base::ChildProcess> m_process;
};
