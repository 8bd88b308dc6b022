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
    m_subscriptions.Add(tasks.EventTaskRewardTaken, Method<&TaskControllerClient::OnTaskRewardTaken>(this));
    m_subscriptions.Add(tasks.EventUpdateAllDailyTasks, Method<&TaskControllerClient::UpdateDailyTaskAttention>(this));
    m_subscriptions.Add(session.EventControllersInited, Method<&TaskControllerClient::UpdateDailyTaskAttention>(this));
}
void TaskControllerClient::DeInit() {
    m_subscriptions.Clear();
    m_session = nullptr;
}

void TaskControllerClient::SetDailyTaskEnabled(bool isEnabled) {
    Profile::Instance().MiscSettings.DailyTaskAttentionEnabled = isEnabled;
    OnlineVillage::NotifyScreens(EventDailyTaskAttentionChanged, isEnabled);
}
void TaskControllerClient::SetGeneralTaskEnabled(bool isEnabled) {
    Profile::Instance().MiscSettings.GeneralTaskAttentionEnabled = isEnabled;
    OnlineVillage::NotifyScreens(EventGeneralTaskAttentionChanged, isEnabled);
}

void TaskControllerClient::OnTaskCompleted(Tasks::Task& task) {
    if (IsDailyTask(task.TaskType()))
        SetDailyTaskEnabled(true);
    else if (IsGeneralTask(task.TaskType()))
        SetGeneralTaskEnabled(true);
}

void TaskControllerClient::OnTaskRewardTaken(Tasks::Task& task, const BXList<ZR_Core::RewardDesc>&) {
    const auto hasAnother = [&](const TaskController::TasksById& tasks) {
        return std::ranges::any_of(tasks, [&](const auto& other) {
            return other.Key != task.ID() && other.Value->IsCompleted() && !other.Value->IsRewardTaken();
        });
    };
    if (IsDailyTask(task.TaskType())) {
        if (!hasAnother(m_session->TaskController->DailyTasks())) SetDailyTaskEnabled(false);
    } else if (IsGeneralTask(task.TaskType())) {
        if (!hasAnother(m_session->TaskController->GeneralTasks())) SetGeneralTaskEnabled(false);
    }
}

/// Tasks of the previous day that have been replaced need no more attention.
void TaskControllerClient::UpdateDailyTaskAttention() {
    const auto isWaiting = [](const auto& task) { return task.Value->IsCompleted() && !task.Value->IsRewardTaken(); };
    if (std::ranges::none_of(m_session->TaskController->DailyTasks(), isWaiting)) SetDailyTaskEnabled(false);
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
