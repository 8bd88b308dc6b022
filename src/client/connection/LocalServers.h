#pragma once

#include "base/ChildProcess.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"

/// The servers for who plays on this machine: a program of its own, which the game starts and which ends with the game,
/// however that ends.
class LocalServers final : public BX::Core::Singleton<LocalServers> {
public:
    /// What they keep. It lies beside the player's own folder: who empties that comes as from a new device, and finds
    /// his village again.
    static std::filesystem::path Folder();

    /// Lets the servers begin to start, so that who needs them soon waits less. Does nothing while they run.
    void Launch();
    /// Until they can be reached, however long that takes. Does nothing while they run and answer. Throws
    /// base::Exception with a sentence that says why they can't start.
    Duskel::Async::Task<> StartAsync();
    /// What takes them so long: "check" or "repair" for their files, "save" for the servers of the last game. Mostly
    /// empty.
    const std::string& Work() const noexcept { return m_work; }
    ActionNative<> EventWorkChanged;
    void Stop();

    /// The address of this machine at which friends join, set before the servers start; empty: the player plays alone.
    std::string FriendsAddress;
    /// Friends can join now, with this link.
    ActionNative<const std::string&> EventOpenToFriends;

    /// Empty while there are none.
    const std::string& Url() const noexcept { return m_url; }
    int32_t ProcessId() const noexcept { return m_process ? m_process->Id() : 0; }

private:
    void DeInit() override { Stop(); }
    Duskel::Async::Task<bool> AnswerAsync() const;
    void SetWork(std::string work);
    void TellLink() const;

    std::string m_url;
    std::string m_work;
    base::Ref<base::ChildProcess> m_process;
};
