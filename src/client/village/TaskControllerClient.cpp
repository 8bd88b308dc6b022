#include "client/village/TaskControllerClient.h"

#include "app/profile/Profile.h"
#include "client/IMainManagerClient.h"
#include "client/village/VillageSessionClient.h"
#include "services/social/SocialNetwork.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

void TaskControllerClient::Init(VillageSessionClient& session) {
    m_session = &session;
    auto& tasks = *session.TaskController;
    m_subscriptions.Add(tasks.EventTaskCompleted, Method<&TaskControllerClient::OnTaskCompleted>(this));
    const auto updateWithout = [this](const Tasks::Task& task, const auto&...) { UpdateAttention(&task); };
    m_subscriptions.Add(tasks.EventTaskRewardTaken, updateWithout);
    m_subscriptions.Add(tasks.EventUnclaimedTaskExpired, updateWithout);
    m_subscriptions.Add(session.EventControllersInited, [this] { UpdateAttention(); });
}
void TaskControllerClient::DeInit() {
    m_subscriptions.Clear();
    m_session = nullptr;
}

// These two show or hide the marks that draw attention to the tasks.

void TaskControllerClient::SetDailyTaskEnabled(bool isEnabled) {
    Profile::Instance().MiscSettings.DailyTaskAttentionEnabled = isEnabled;
    OnlineVillage::NotifyScreens(EventDailyTaskAttentionChanged, isEnabled);
}
void TaskControllerClient::SetGeneralTaskEnabled(bool isEnabled) {
    Profile::Instance().MiscSettings.GeneralTaskAttentionEnabled = isEnabled;
    OnlineVillage::NotifyScreens(EventGeneralTaskAttentionChanged, isEnabled);
}

void TaskControllerClient::OnTaskCompleted(Tasks::Task& task) {
    if (IsDailyTask(task.TaskType())) {
        IsChangingDailyTask = false; // the host ignores requests to exchange completed tasks
        SetDailyTaskEnabled(true);
    } else if (IsGeneralTask(task.TaskType()))
        SetGeneralTaskEnabled(true);
}

/// Turns off the marks of lists without rewards to claim. `removed` is a task that is about to leave its list.
void TaskControllerClient::UpdateAttention(const Tasks::Task* removed) {
    const auto hasReward = [=](const auto& entry) {
        const Tasks::Task& task = *entry.Value;
        return &task != removed && task.IsCompleted() && !task.IsRewardTaken();
    };
    const TaskController& tasks = *m_session->TaskController;
    if (std::ranges::none_of(tasks.DailyTasks(), hasReward)) SetDailyTaskEnabled(false);
    if (std::ranges::none_of(tasks.GeneralTasks(), hasReward)) SetGeneralTaskEnabled(false);
}

static bool HasSocialNetwork() {
    using enum SocialNetwork::AuthorizeType;
    return MainManager::SocialEnable && std::ranges::any_of(std::array{Facebook, Vkontakte, GameCenter},
                                                            [](auto type) { return bool(SocialNetwork::Find(type)); });
}

bool TaskExtensions::IsHidden(const Tasks::Task& task) {
    switch (task.TaskType()) {
    case ZR_Core::TaskType::GeneralTaskTiedMail: return !MainManager::SocialEnable;
    case ZR_Core::TaskType::GeneralTaskConnectSocialNetwork:
    case ZR_Core::TaskType::GeneralTaskInviteSocialFriends: return !HasSocialNetwork();
    default: return false;
    }
}
